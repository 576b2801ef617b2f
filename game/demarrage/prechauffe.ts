// Draws everything once before play: what is compiled or handed to the graphics card during a descent
// freezes the picture. Linked isn't ready, many cards work a program out at its first drawing.
import type {
  BatchedMesh,
  InstancedMesh,
  Mesh,
  Object3D,
  WebGLProgram,
  WebGLRenderer,
} from 'three';
import { contexteConsole } from '../../author/contexte-console';
import { muet } from '../../commun/muet';
import { etatVue } from '../../etat/etat-vue';
import { moonLight } from '../../render/ciel/lumiere-nuit';
import { ombreFeuPrepare } from '../../render/lampes/reserve';
import { peutCaster } from '../../render/ombres/ombres-casteurs';
import { ombresConnues } from '../../render/ombres/ombres-lune';
import { materiauxDe } from '../../ride/modeles/models';
import type { Precompile } from '../hors-jeu/rendu-webgpu';

/** Looks that are drawn before the page may breathe, and how many such groups are compiled ahead. */
const PAR_FOIS = 5;
const AVANCE = 4;
/** Groups that the card may be at, or it would wait for the page after each. */
const EN_VOL = 4;
/** Render layer of what is being drawn for the first time, and of all lights meanwhile. */
const COUCHE = 30;

/** What has been drawn, and how often its materials had changed by then. */
let dessines = new WeakMap<Object3D, number>();
/** Looks of casters that have had their shadow drawn. */
const ombres = new Set<string>();

const version = (o: Mesh): number => materiauxDe(o).reduce((n, m) => n + m.version, 0);

/** Whether two objects of one material need programs of their own. */
function sorteDe(o: Mesh): string {
  const { isInstancedMesh, isBatchedMesh, instanceColor } = o as Partial<
    InstancedMesh & BatchedMesh
  >;
  const normales = 'normal' in o.geometry.attributes;
  return [o.type, isInstancedMesh, isBatchedMesh, !!instanceColor, normales].join();
}

/** The shadow programs of two casters differ by nothing else. */
function ombreDe(o: Mesh): string {
  const [{ side, shadowSide, alphaTest }] = materiauxDe(o);
  return [sorteDe(o), shadowSide ?? side, alphaTest > 0].join();
}

/** What has come since the last time, but for what never shows: often something else is drawn in its place. */
function nouveaux(): Mesh[] {
  const liste: Mesh[] = [];
  etatVue.scene.traverse((o) => {
    if (!('material' in o) || o.userData.jamaisVu) return;
    if (dessines.get(o) === version(o as Mesh)) return;
    dessines.set(o, version(o as Mesh));
    liste.push(o as Mesh);
  });
  return liste;
}

/**
 * Calls `fait` while these objects alone are in view, each with a single triangle of a single copy, and
 * puts all of it back.
 */
function montreSeuls(objets: readonly Mesh[], fait: () => void): void {
  const remets: (() => void)[] = [];
  const change = <T extends object>(o: T, valeurs: Partial<T>): void => {
    const cles = Object.keys(valeurs) as (keyof T)[];
    const avant = Object.fromEntries(cles.map((cle) => [cle, o[cle]]));
    remets.push(() => Object.assign(o, avant));
    Object.assign(o, valeurs);
  };
  const { scene, camera } = etatVue;
  const mask = 1 << COUCHE;
  try {
    scene.traverseVisible((o) => {
      if ('isLight' in o && o.layers.test(camera.layers)) change(o.layers, { mask });
    });
    change(camera.layers, { mask });
    for (const o of objets) {
      for (let p: Object3D | null = o; p; p = p.parent)
        if (!p.visible) change(p, { visible: true });
      change(o.layers, { mask });
      change(o.geometry.drawRange, { count: 3 });
      change(o as Object3D, { frustumCulled: false, castShadow: false });
      if ('isInstancedMesh' in o) {
        // Measured while one copy shows, it would be out of view for good.
        if (!(o as InstancedMesh).boundingSphere) (o as InstancedMesh).computeBoundingSphere();
        change(o as InstancedMesh, { count: 1 });
      }
      if ('isBatchedMesh' in o) remets.push(montrePremiere(o as BatchedMesh));
    }
    fait();
  } finally {
    for (const remet of remets.reverse()) remet();
  }
}

/** Shows the first copy of a batch, wherever it stands; answers what shows the others again. */
function montrePremiere(lot: BatchedMesh): () => void {
  const visibles = Array.from({ length: lot.instanceCount }, (_, id) => lot.getVisibleAt(id));
  const montre = (seule: boolean): void => {
    for (const id of visibles.keys()) lot.setVisibleAt(id, seule ? id === 0 : visibles[id]);
  };
  montre(true);
  return () => montre(false);
}

/** Draws what is in view into a single pixel, behind the title, and shadows only when asked for. */
function dessine(renderer: WebGLRenderer): void {
  const { autoUpdate } = moonLight.shadow;
  moonLight.shadow.autoUpdate = false;
  renderer.setScissor(0, 0, 1, 1);
  renderer.setScissorTest(true);
  try {
    renderer.render(etatVue.scene, etatVue.camera);
  } finally {
    renderer.setScissorTest(false);
    moonLight.shadow.autoUpdate = autoUpdate;
  }
}

/** Has the next image draw both shadows, though the moon's would wait for the fire's. */
function ombresDemandees(): void {
  ombreFeuPrepare();
  moonLight.shadow.needsUpdate = true;
}

/** Draws the shadow of each new look of caster, from the moon and from the fire. */
function dessineOmbres(renderer: WebGLRenderer, objets: readonly Mesh[]): void {
  if (!ombresConnues()) return;
  const casteurs = objets.filter((o) => {
    const cle = ombreDe(o);
    if (!peutCaster(o) || ombres.has(cle)) return false;
    ombres.add(cle);
    return true;
  });
  if (!casteurs.length) return;
  montreSeuls(casteurs, () => {
    for (const o of casteurs) {
      o.castShadow = true;
      const { onBeforeShadow } = o;
      // All casters share one material, whose program is chosen anew only where another kind of mesh
      // follows: whichever came first would decide.
      o.onBeforeShadow = (...a) => {
        a[5].needsUpdate = true;
        onBeforeShadow.apply(o, a);
      };
    }
    try {
      ombresDemandees();
      dessine(renderer);
    } finally {
      // The one of its class holds again.
      for (const o of casteurs) Reflect.deleteProperty(o, 'onBeforeShadow');
    }
  });
}

/** `PAR_FOIS` looks at a time: the first object of a look costs nearly all the time of the others. */
function parAspect(objets: readonly Mesh[]): Mesh[][] {
  const aspects = new Map<string, Mesh[]>();
  for (const o of objets) {
    const cle = `${materiauxDe(o).map((m) => m.id)} ${sorteDe(o)}`;
    const semblables = aspects.get(cle);
    if (semblables) semblables.push(o);
    else aspects.set(cle, [o]);
  }
  // The snow comes to the scene first and takes longest to prepare: meanwhile the card is at the others.
  const listes = [...aspects.values()].reverse();
  const groupes: Mesh[][] = [];
  while (listes.length) groupes.push(listes.splice(0, PAR_FOIS).flat());
  return groupes;
}

/** Asks for the programs of these objects, and doesn't wait: whoever draws at once would. */
function compile(renderer: WebGLRenderer, objets: readonly Mesh[]): WebGLProgram[] {
  const liste = { traverse: (f: (o: Object3D) => void) => objets.forEach(f), traverseVisible() {} };
  const avant = renderer.info.programs?.length ?? 0;
  renderer.compile(liste as unknown as Object3D, etatVue.camera, etatVue.scene);
  return renderer.info.programs?.slice(avant) ?? [];
}

/** Between two looks at the card. */
const respire = (): Promise<void> => new Promise((suite) => setTimeout(suite, 4));

/** Lets the page breathe until these programs are linked: the first image with one would stand still. */
async function lies(programmes: readonly WebGLProgram[]): Promise<void> {
  for (const p of programmes as (WebGLProgram & { isReady(): boolean })[])
    while (!p.isReady()) await respire();
}

/** Lets the page breathe until the graphics card has worked through what it was given. */
async function carteLibre(renderer: WebGLRenderer): Promise<void> {
  const gl = renderer.getContext() as WebGL2RenderingContext;
  const borne = gl.fenceSync(gl.SYNC_GPU_COMMANDS_COMPLETE, 0);
  if (!borne) return;
  gl.flush();
  do await respire();
  while (!gl.isContextLost() && gl.getSyncParameter(borne, gl.SYNC_STATUS) !== gl.SIGNALED);
  gl.deleteSync(borne);
}

/** Reports programs from rank `neufs` on that don't link: their materials would vanish without a word. */
function verifieLiens(renderer: WebGLRenderer, neufs: number): void {
  const gl = renderer.getContext();
  for (const { program, name } of renderer.info.programs?.slice(neufs) ?? []) {
    if (program && !gl.getProgramParameter(program, gl.LINK_STATUS)) {
      muet(gl.getProgramInfoLog(program), `shader:${name}`);
    }
  }
}

function bilan(ms: number, objets: number, avant: number, apres: number): void {
  contexteConsole.prechauffe = `⚙️ précompilation : ${Math.round(ms)} ms · ${objets} objets dessinés · programmes ${avant} → ${apres} (+${apres - avant})`;
  console.info(`[shaders] ${contexteConsole.prechauffe}`);
}

/** Has the next warm-up draw everything again: a light casts that didn't. */
export function oublieDessines(): void {
  dessines = new WeakMap();
}

/** Looks that are drawn together. */
interface Groupe {
  objets: readonly Mesh[];
  /** Programs that were asked for on its behalf. */
  programmes?: WebGLProgram[];
}

/** Groups that wait for their first drawing, from all calls. */
const attente: Groupe[] = [];
/** Ends of the groups that the card still works at. */
const enVol: Promise<void>[] = [];
let enCours: Promise<unknown> = Promise.resolve();
/** Groups asked for since the page stands, and those of them that are done. */
let demandes = 0;
let faits = 0;
/** Hears of each group that is done. */
let suivi = (): void => {};

/**
 * Draws what has come to the scene since the last time, once what came before is drawn. Never fails.
 * `avance` hears how much of both is done, from 0 to 1.
 */
export async function prepareShaders(avance?: (part: number) => void): Promise<void> {
  const objets = nouveaux();
  const groupes = parAspect(objets).map((g): Groupe => ({ objets: g }));
  attente.push(...groupes);
  demandes += groupes.length;
  const [debut, fin] = [faits, demandes];
  if (avance) suivi = () => avance(Math.min(1, (faits - debut) / (fin - debut)));
  // The next call's first groups follow while the card is at the last ones of this one.
  const dessin = enCours.then(() => chauffe(objets, groupes));
  enCours = dessin;
  await (await dessin)?.();
}

/** Gives the card the groups of one call, which are the next; answers what waits for their end. */
async function chauffe(
  objets: readonly Mesh[],
  groupes: readonly Groupe[],
): Promise<(() => Promise<void>) | null> {
  const renderer = etatVue.renderer as (WebGLRenderer & Partial<Precompile>) | null;
  if (!renderer || !objets.length) {
    attente.splice(0, groupes.length);
    return null;
  }
  const debut = performance.now();
  const avant = renderer.info.programs?.length ?? 0;
  try {
    // The GPU back end must mend the scene before it can draw it.
    await renderer.precompileScene?.(etatVue.scene, etatVue.camera);
    // An empty image first: programs depend on how many lights there are, which is counted after shadows.
    if (ombresConnues() && !moonLight.shadow.map) montreSeuls([], () => dessine(renderer));
    dessineOmbres(renderer, objets);
    for (const groupe of groupes) {
      for (const g of attente.slice(0, AVANCE + 1)) g.programmes ??= compile(renderer, g.objets);
      await lies(groupe.programmes!);
      montreSeuls(groupe.objets, () => dessine(renderer));
      attente.shift();
      for (const o of groupe.objets) dessines.set(o, version(o));
      enVol.push(
        carteLibre(renderer).then(() => {
          faits++;
          suivi();
        }),
      );
      if (enVol.length > EN_VOL) await enVol.shift();
    }
  } catch (e) {
    muet(e, 'shaders:precompilation');
  } finally {
    // After a failure the next call's groups come first all the same.
    while (groupes.includes(attente[0])) attente.shift();
  }
  return async () => {
    try {
      await Promise.all(enVol);
      ombresDemandees();
      verifieLiens(renderer, avant);
      bilan(performance.now() - debut, objets.length, avant, renderer.info.programs?.length ?? 0);
    } catch (e) {
      muet(e, 'shaders:precompilation');
    }
  };
}
