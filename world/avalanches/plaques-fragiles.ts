// Slabs of snow that break under the sled and let an avalanche go. One lies below each corridor's
// break point, with a warning sign above it. To cross the slab or to pass its sign sets it off; a
// jump over it doesn't.
import { BufferAttribute, BufferGeometry, Color, Mesh, MeshBasicMaterial, type Scene } from 'three';
import { enCarte, worldMeters } from '../../commun/coordonnees';
import { etatVue } from '../../etat/etat-vue';
import { changeAuJour } from '../../render/ciel/mode-jour';
import { axeAvant, grilleSol, hDessine, hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { surDamee } from '../../terrain/pistes/pistes-grille';
import { type BlocAvalanche, surPlaque } from './avalanche-blocs';
import { COULOIRS, type Couloir } from './avalanche-couloirs';
import { epaisseurMasse, masseInstalle, masseVit } from './avalanche-masse';
import { souffleVit } from './avalanche-souffle';
import {
  bombePlaque,
  cheminsRupture,
  prepareBosses,
  VAGUES_MAX,
  type Vague,
} from './avalanche-volume';
import { panneauxInstalle, panneauxMontre } from './panneaux-avalanche';
import {
  type ContactPlaque,
  contactPlaque,
  dansPumptrack,
  type FormePlaque,
  formePlaque,
} from './plaque-forme';
import {
  CHUTE_S,
  dresseFissures,
  type Rupture,
  rompt,
  ruptureInstalle,
  ruptureVit,
} from './plaque-rupture';

export const reglages = {
  /** Slabs, signs and what they release. */
  ENABLE_PLAQUE_FRAGILE: true,
  /** Shows the signs; unseen ones still set off their slab. */
  ENABLE_PANNEAUX_AVALANCHE: true,
  /** Snow flows as one deep, heaving mass; off, as a thin sheet from a smaller slab. */
  ENABLE_AVALANCHE_VOLUME: true,
  /** Distance from a sign, in metres, at which its slab breaks. */
  PANNEAU_DECLENCHE_R: 9,
};

/** Cells of a slab's surface across the slope and down it. */
const MAILLES = [24, 20] as const;
const SOMMETS = (MAILLES[0] + 1) * (MAILLES[1] + 1);
/** Depth in metres of a slab's rim, and of a broken slab, which nobody must see. */
const RIVE_M = 0.04;
const ENFOUIE_M = 3;
/** Seconds after a break in which its snow may not show yet. */
const DEBUT_S = 2;
/** The blue of deep shade on snow, by night and by day: black lines would lie on it like wires. */
const FISSURE = new Color(0x262850);
changeAuJour(FISSURE, new Color(0x7f97ba));

interface VaguePlaque extends Vague {
  plaque: Plaque;
  rupture: Rupture;
}

export interface Plaque extends FormePlaque {
  /** Index of its corridor. */
  i: number;
  c: Couloir;
  graine: number;
  /** Seconds since it broke; -1 while it holds. */
  temps: number;
  ancres: Vague['ancres'];
  /** Its sign's place, once the sign stands. */
  panneau: { x: number; z: number } | null;
}

/** What breaks a slab: where, by what, and how the sled came. */
export interface CentreRupture<P> {
  plaque: Plaque;
  hit: { x: number; z: number };
  source: 'plaque' | 'panneau';
  passage: P;
}

/** How the snow of a broken slab looks. */
export interface AspectVague {
  /** Lines along which a slab cracks that breaks at `hit`. */
  chemins(p: Plaque, hit: { x: number; z: number }): { x: number; z: number }[][];
  /** Places all snow on its way; `n` of each flow then tells whether any of it shows. */
  vit: typeof masseVit;
  /** Metres of it that stand on the ground at x, z. */
  epaisseur(v: Vague, x: number, z: number): number;
}

const MASSE: AspectVague = {
  chemins: cheminsRupture,
  vit: masseVit,
  epaisseur: epaisseurMasse,
};
let aspect = MASSE;

const plaques: Plaque[] = [];
/** Snow on its way, and the cracks that no flow uses. */
const vagues: VaguePlaque[] = [];
const ruptures: Rupture[] = [];
let surface: Mesh<BufferGeometry>;
/** Heights of all slabs at rest. */
let repos = new Float32Array(0);

export const plaquesPosees = (): readonly Plaque[] => plaques;
export const vaguesVives = (): readonly Vague[] => vagues;

/** Answers what the terrain's corners carry at a place, so that a slab looks like the snow around. */
function lecteurSol(nom: string): (x: number, z: number) => number {
  const attribut = etatVue.terrainMesh?.geometry.getAttribute(nom);
  if (!attribut) return () => 0;
  const { n, x: axe } = grilleSol();
  return (x, z) => {
    const i = axeAvant(axe, x);
    const j = axeAvant(axe, z);
    const a = (x - axe[i]) / (axe[i + 1] - axe[i]);
    const b = (z - axe[j]) / (axe[j + 1] - axe[j]);
    const ligne = (k: number): number => attribut.getX(k) * (1 - a) + attribut.getX(k + 1) * a;
    return ligne(j * n + i) * (1 - b) + ligne((j + 1) * n + i) * b;
  };
}

/** Colour of the ground's snow for `n` corners. */
export function couleurNeige(n: number): BufferAttribute {
  const sol = etatVue.terrainMesh?.geometry.getAttribute('color');
  const teinte = sol ? [sol.getX(0), sol.getY(0), sol.getZ(0)] : [1, 1, 1];
  return new BufferAttribute(
    Float32Array.from({ length: 3 * n }, (_, k) => teinte[k % 3]),
    3,
  );
}

/** All slabs as one mesh, in the mountain's own snow. */
function formeSurface(): BufferGeometry {
  const total = plaques.length * SOMMETS;
  const [large, long] = MAILLES;
  const places = new Float32Array(3 * total);
  const portes = {
    aConv: new Float32Array(total),
    aGalbe: new Float32Array(total),
    aContre: new Float32Array(total),
    aLune: new Float32Array(total),
  };
  const lus = Object.entries(portes).map(([nom, t]) => ({ t, lis: lecteurSol(nom) }));
  const index: number[] = [];
  const p = { x: 0, z: 0 };
  plaques.forEach((plaque, rang) => {
    for (let j = 0; j <= long; j++) {
      for (let k = 0; k <= large; k++) {
        const n = rang * SOMMETS + j * (large + 1) + k;
        const { x, z } = surPlaque(plaque, (2 * k) / large - 1, (2 * j) / long - 1, p);
        const bombe = bombePlaque(plaque, x, z);
        const y = hDessineXZ(x, z) + bombe - RIVE_M;
        places.set([x, y, z], 3 * n);
        for (const { t, lis } of lus) t[n] = lis(x, z);
        // Wind-packed snow is a little brighter: who knows that sees a slab before it breaks.
        portes.aConv[n] += bombe;
        if (j === long || k === large) continue;
        const d = n + large + 1;
        index.push(n, n + 1, d, n + 1, d + 1, d);
      }
    }
  });
  const geo = new BufferGeometry();
  geo.setIndex(index);
  geo.setAttribute('position', new BufferAttribute(places, 3));
  geo.computeVertexNormals();
  geo.setAttribute('color', couleurNeige(total));
  for (const [nom, valeurs] of Object.entries(portes)) {
    geo.setAttribute(nom, new BufferAttribute(valeurs, 1));
  }
  return geo;
}

/** Once, on the finished ground. Signs come later, when their model has loaded. */
export function plaquesInstalle(scene: Scene): Promise<void> {
  COULOIRS.forEach((c, i) => {
    if (!c.on) return;
    const forme = formePlaque(c, hDessine, worldMeters, reglages.ENABLE_AVALANCHE_VOLUME);
    const ancres = prepareBosses(c.graine);
    plaques.push({ ...forme, i, c, graine: c.graine, temps: -1, ancres, panneau: null });
  });
  surface = new Mesh(formeSurface(), etatVue.snowMat ?? undefined);
  surface.name = 'Plaques fragiles';
  surface.receiveShadow = true;
  surface.frustumCulled = false;
  surface.layers.mask = etatVue.terrainMesh?.layers.mask ?? 1;
  surface.userData.pasDeTri = surface.userData.pasOmbreContact = true;
  repos = Float32Array.from(surface.geometry.attributes.position.array);
  scene.add(surface);
  const mat = new MeshBasicMaterial({ name: 'fissures' });
  mat.color = FISSURE;
  dresseFissures(mat);
  for (let k = 0; k < VAGUES_MAX; k++) ruptures.push(ruptureInstalle(scene, mat));
  masseInstalle(scene, lecteurSol('aConv'), lecteurSol('aGalbe'));
  return panneauxInstalle(scene, plaques);
}

/** Lowers a slab by `m` metres from where it rests. */
function abaisse(p: Plaque, m: number): void {
  const places = surface.geometry.attributes.position as BufferAttribute;
  const debut = plaques.indexOf(p) * SOMMETS;
  for (let n = debut; n < debut + SOMMETS; n++) places.setY(n, repos[3 * n + 1] - m);
  places.addUpdateRange(3 * debut, 3 * SOMMETS);
  places.needsUpdate = true;
}

/** The slab that corridor `i` releases. */
export function plaquePour(i: number): Plaque | null {
  return (reglages.ENABLE_PLAQUE_FRAGILE && plaques.find((p) => p.i === i)) || null;
}

const disque: FormePlaque = { x: 0, z: 0, dx: 0, dz: 1, px: 1, pz: 0, a: 1, b: 1 };

function contactPanneau(p: Plaque, x0: number, z0: number, x1: number, z1: number) {
  if (!p.panneau) return null;
  disque.x = p.panneau.x;
  disque.z = p.panneau.z;
  disque.a = disque.b = reglages.PANNEAU_DECLENCHE_R;
  return contactPlaque(disque, x0, z0, x1, z1);
}

/** Groomed snow holds, and nothing disturbs the pumptrack. */
function tient({ x, z }: ContactPlaque): boolean {
  return dansPumptrack(x, z) || surDamee(enCarte(x), enCarte(z));
}

/**
 * Releases the first slab that a step in metres meets, and answers its corridor's index, or -1.
 * `declenche` may refuse: the slab then holds, and the next step tries again.
 */
export function plaquesPasse<P extends { x: number; z: number }>(
  x0: number,
  z0: number,
  x1: number,
  z1: number,
  passage: P,
  declenche: (i: number, centre: CentreRupture<P>) => boolean,
): number {
  if (!reglages.ENABLE_PLAQUE_FRAGILE) return -1;
  let premier: Plaque | null = null;
  let contact: ContactPlaque | null = null;
  let source: 'plaque' | 'panneau' = 'plaque';
  for (const p of plaques) {
    // Neither slab nor sign is farther from its middle.
    if (!p.c.on || p.temps >= 0 || Math.abs(p.x - x1) + Math.abs(p.z - z1) > 250) continue;
    const la = contactPlaque(p, x0, z0, x1, z1);
    if (la && tient(la)) continue;
    if (la && !(contact && la.t >= contact.t)) {
      [premier, contact, source] = [p, la, 'plaque'];
    }
    const signe = contactPanneau(p, x0, z0, x1, z1);
    if (signe && !(contact && signe.t >= contact.t)) {
      [premier, contact, source] = [p, signe, 'panneau'];
    }
  }
  if (!premier || !contact) return -1;
  const { x, z } = contact;
  const hit = source === 'plaque' ? { x, z } : { x: premier.x, z: premier.z };
  const centre = { plaque: premier, hit, source, passage: { ...passage, x, z } };
  return declenche(premier.i, centre) ? premier.i : -1;
}

/** Breaks a slab at `hit`; its snow goes where `blocs` go. */
export function plaqueRompue(
  p: Plaque,
  hit: { x: number; z: number },
  blocs: readonly BlocAvalanche[],
): void {
  // What still lies somewhere gives way to what flows.
  if (!ruptures.length) finit(vagues[0]);
  const rupture = ruptures.pop()!;
  rompt(rupture, p, hit, aspect.chemins(p, hit));
  p.temps = 0;
  const boite = { rang: 0, n: 0, x0: 0, x1: 0, z0: 0, z1: 0 };
  vagues.push({ plaque: p, rupture, blocs, ancres: p.ancres, ...boite });
}

function finit(v: VaguePlaque): void {
  v.rupture.mesh.visible = false;
  ruptures.push(v.rupture);
  vagues.splice(vagues.indexOf(v), 1);
}

/** Another avalanche has taken some of its blocks: its snow would be drawn out between both. */
function demunie({ plaque, blocs }: VaguePlaque): boolean {
  for (const { zone } of blocs) if (zone !== plaque.i) return true;
  return false;
}

/** Each image; `avance` is the time since the blocks' last step. */
export function plaquesVit(dt: number, avance: number): void {
  if (!vagues.length) return;
  for (let k = vagues.length - 1; k >= 0; k--) if (demunie(vagues[k])) finit(vagues[k]);
  for (const { plaque, rupture, blocs } of vagues) {
    const avant = plaque.temps;
    plaque.temps += dt;
    if (avant <= CHUTE_S) {
      const chute = plaque.temps / CHUTE_S;
      abaisse(plaque, chute > 1 ? ENFOUIE_M : 0.48 * chute);
    }
    ruptureVit(rupture, plaque.temps);
    souffleVit(blocs, dt, etatVue.rider.position);
  }
  aspect.vit(vagues, dt, avance, etatVue.rider.position, etatVue.camera.position);
  for (let k = vagues.length - 1; k >= 0; k--) {
    if (!vagues[k].n && vagues[k].plaque.temps > DEBUT_S) finit(vagues[k]);
  }
}

/** Every slab is whole again, and no snow flows. */
export function plaquesRearme(): void {
  while (vagues.length) finit(vagues[0]);
  for (const p of plaques) {
    if (p.temps < 0) continue;
    p.temps = -1;
    abaisse(p, 0);
  }
  if (surface) aspect.vit(vagues, 0, 0, etatVue.rider.position, etatVue.camera.position);
}

/** Gives the next avalanches another look, or their own one back. What flows now is gone. */
export function vaguesAspect(autre = MASSE): void {
  plaquesRearme();
  aspect = autre;
}

/** Height of the snow at x, z in metres, slabs and flowing snow included, over the ground `sol`. */
export function hauteurPlaques(x: number, z: number, sol: number): number {
  if (!reglages.ENABLE_PLAQUE_FRAGILE) return sol;
  let haut = 0;
  for (let k = 0; k < plaques.length; k++) {
    const p = plaques[k];
    if (p.temps >= 0 || Math.abs(p.x - x) > p.b || Math.abs(p.z - z) > p.b) continue;
    haut = Math.max(haut, bombePlaque(p, x, z));
  }
  for (let k = 0; k < vagues.length; k++) haut = Math.max(haut, aspect.epaisseur(vagues[k], x, z));
  return sol + haut;
}

/** Slabs and signs show as their switches say. */
export function plaquesVisibles(): void {
  const { ENABLE_PLAQUE_FRAGILE, ENABLE_PANNEAUX_AVALANCHE } = reglages;
  surface.visible = ENABLE_PLAQUE_FRAGILE;
  panneauxMontre(ENABLE_PLAQUE_FRAGILE && ENABLE_PANNEAUX_AVALANCHE);
}
