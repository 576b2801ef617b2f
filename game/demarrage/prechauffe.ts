// Compiles every shader and hands every shape to the graphics card before play: what is done
// during a descent freezes the picture.
import type {
  BufferGeometry,
  InstancedMesh,
  Material,
  MeshDepthMaterial,
  Object3D,
  WebGLRenderer,
} from 'three';
import { contexteConsole } from '../../author/contexte-console';
import { muet } from '../../commun/muet';
import { confettisRodes } from '../../effects/particules/confettis';
import { effetsRodes } from '../../effects/particules/effets-jeu';
import { etatVue } from '../../etat/etat-vue';
import { coursesPretes } from '../../modes/courses/courses-chargement';
import { moonLight } from '../../render/ciel/lumiere-nuit';
import { ombreFeuPrepare } from '../../render/lampes/reserve';
import type { Precompile } from '../hors-jeu/rendu-webgpu';
import { decorVivant } from './construction-decor';

/** Objects as the warm-up found them. */
interface Avant {
  o: Object3D;
  visible: boolean;
  castShadow: boolean;
  frustumCulled: boolean;
  /** Of instances. */
  count?: number;
}

let faite = false;

/** Objects that it showed for a moment, and had cast. */
const reveles = { objets: 0, casteurs: 0 };

/** Casters that have had a shadow program chosen for them, by what it depends on. */
const ombresChoisies = new Set<string>();

/**
 * All casters share one shadow material. Its program depends on the side and the picture of the
 * caster's own, but is chosen anew only where another kind of mesh follows: whichever comes first then
 * decides. In a ride others come first, so here each has its own chosen.
 */
function choisitOmbre(o: Object3D, matiere: Material): void {
  const { isInstancedMesh, instanceColor } = o as Partial<InstancedMesh>;
  const { id, side, map } = matiere as MeshDepthMaterial;
  const cle = [id, side, !!map, o.type, isInstancedMesh, !!instanceColor].join();
  if (ombresChoisies.has(cle)) return;
  ombresChoisies.add(cle);
  matiere.needsUpdate = true;
}

/**
 * Calls `fait` with every object under `racine` in view, as a shadow caster, with a single triangle to
 * draw, once, and puts all of it back. Lights stay as they are: their number is part of every program.
 */
function toutDevoile<T>(racine: Object3D, fait: () => T): T {
  const objets: Avant[] = [];
  const formes = new Map<BufferGeometry, number>();
  racine.traverse((o) => {
    if ('isLight' in o) return;
    const { visible, castShadow, frustumCulled } = o;
    const avant: Avant = { o, visible, castShadow, frustumCulled };
    if ('isInstancedMesh' in o) avant.count = (o as InstancedMesh).count;
    objets.push(avant);
    const forme = (o as { geometry?: BufferGeometry }).geometry;
    if (forme?.drawRange) formes.set(forme, forme.drawRange.count);
  });
  reveles.objets = objets.filter((a) => !a.visible).length;
  reveles.casteurs = objets.filter((a) => 'isMesh' in a.o && !a.castShadow).length;
  for (const { o, count } of objets) {
    o.visible = true;
    o.castShadow = 'isMesh' in o;
    o.frustumCulled = false;
    const { onBeforeShadow } = o;
    o.onBeforeShadow = (...a) => {
      choisitOmbre(o, a[5]);
      onBeforeShadow.apply(o, a);
    };
    if (count) {
      // Measured while one copy shows, it would be out of view for good.
      if (!(o as InstancedMesh).boundingSphere) (o as InstancedMesh).computeBoundingSphere();
      (o as InstancedMesh).count = 1;
    }
  }
  for (const forme of formes.keys()) forme.drawRange.count = 3;
  try {
    return fait();
  } finally {
    for (const { o, ...avant } of objets) {
      Object.assign(o, avant);
      // The one of its class holds again.
      Reflect.deleteProperty(o, 'onBeforeShadow');
    }
    for (const [forme, count] of formes) forme.drawRange.count = count;
  }
}

/** Draws everything once, into a single pixel behind the loading screen. */
function dessineTout(renderer: WebGLRenderer): void {
  renderer.setScissor(0, 0, 1, 1);
  renderer.setScissorTest(true);
  try {
    renderer.render(etatVue.scene, etatVue.camera);
  } finally {
    renderer.setScissorTest(false);
  }
}

/** The same for the rider alone, who comes when all else is ready. */
function dessineLugeur(renderer: WebGLRenderer): void {
  const { scene, rider } = etatVue;
  const autres = scene.children.filter((o) => o.visible && o !== rider && !('isLight' in o));
  for (const o of autres) o.visible = false;
  try {
    toutDevoile(rider, () => dessineTout(renderer));
  } finally {
    for (const o of autres) o.visible = true;
  }
}

/** Has the next image draw both shadows, though the moon's would wait for the fire's. */
function ombresPrepare(): void {
  ombreFeuPrepare();
  moonLight.shadow.needsUpdate = true;
}

/** The GPU back end must mend the scene before it can compile it. */
function compile(renderer: WebGLRenderer & Partial<Precompile>): Promise<unknown> {
  const { scene, camera } = etatVue;
  return renderer.precompileScene?.(scene, camera) ?? renderer.compileAsync(scene, camera);
}

/** Reports every program that doesn't link: its material would vanish without a word. */
function verifieLiens(renderer: WebGLRenderer): void {
  const gl = renderer.getContext();
  for (const { program, name } of renderer.info.programs ?? []) {
    if (program && !gl.getProgramParameter(program, gl.LINK_STATUS)) {
      muet(gl.getProgramInfoLog(program), `shader:${name}`);
    }
  }
}

function bilan(ms: number, avant: number, apres: number): void {
  const { objets, casteurs } = reveles;
  reveles.objets = reveles.casteurs = 0;
  contexteConsole.prechauffe = `⚙️ précompilation : ${Math.round(ms)} ms · ${objets} objets dévoilés · ${casteurs} casteurs · programmes ${avant} → ${apres} (+${apres - avant})`;
  console.info(`[shaders] ${contexteConsole.prechauffe}`);
}

/** Whole the first time, at the end of loading; later only what has come since. Never fails. */
export async function _prepareShaders(): Promise<void> {
  const { renderer } = etatVue;
  if (!renderer) return;
  const debut = performance.now();
  const avant = renderer.info.programs?.length ?? 0;
  try {
    ombresPrepare();
    if (faite) {
      await compile(renderer);
      dessineLugeur(renderer);
      ombresPrepare();
    } else {
      await Promise.all([effetsRodes(), confettisRodes(), coursesPretes, decorVivant.pret]);
      // Revealed twice, for a moment each: decor still arrives between the two.
      await toutDevoile(etatVue.scene, () => compile(renderer));
      toutDevoile(etatVue.scene, () => dessineTout(renderer));
      faite = true;
    }
    verifieLiens(renderer);
    bilan(performance.now() - debut, avant, renderer.info.programs?.length ?? 0);
  } catch (e) {
    muet(e, 'shaders:precompilation');
  }
}
