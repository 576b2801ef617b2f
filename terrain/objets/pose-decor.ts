// How anything stands on the snow: what counts as its base, how wide its foot is, and which
// ground it rests on. Game and editing tools share these rules, so that both show one mountain.

import { Box3, type Mesh, type Object3D, Vector3 } from 'three';
import { lerpv } from '../../commun/calcul';

/** Largest tilt of a placed object, 35°, and the steps of a hand that tilts it, in radians. */
export const TILT_MAX = 0.61;
export const TILT_STEP = 0.087;
export const TILT_FINE = 0.026;
/** Objects may roll over completely. */
export const ROLL_MAX = Math.PI;

/** So much of a rail stands out of the snow, in metres, however thick it is. */
export const RAIL_DESSUS_M = 0.8;

/** World height at which clouds float. */
export const NUAGE_ALT = 500;

/** Models of the hedge; objects may name "a hedge" without naming its file. */
export const HAIE_VARIANTS: readonly string[] = ['Haie.glb'];

/** Scale factor of one pack of models that were made too small … */
export const RPGPP_MULT = 1.5625;
/** … and of single models. Both act on every object, those already placed included. */
export const MODEL_SCALE_MULT: Readonly<Record<string, number>> = { 'glb:Arbuste-neige.glb': 2 };

/** Scale that an object has when a hand places it; objects read from a file keep theirs. */
export const EDIT_DEFAULT_SCALE: Readonly<Record<string, number>> = {
  'glb:Rocks-neige-01.glb': 5.4,
  'glb:Nuage.glb': 960,
};

/** Whether an object, or anything it hangs on, has such a name. */
export function porteNom(objet: Object3D, nom: RegExp): boolean {
  for (let o: Object3D | null = objet; o; o = o.parent) if (nom.test(o.name)) return true;
  return false;
}

export function estNeigeParNom(objet: Object3D): boolean {
  return porteNom(objet, /neige|snow/i);
}

const _boiteMesh = new Box3();

/**
 * World box of an object's solid parts: without snow, which hangs over roofs and would lift or
 * widen a building. Empty when all is snow.
 */
function boiteSolide(objet: Object3D, boite: Box3): Box3 {
  objet.updateWorldMatrix(true, true);
  boite.makeEmpty();
  objet.traverse((o) => {
    const mesh = o as Mesh;
    if (!mesh.isMesh || !mesh.geometry || estNeigeParNom(mesh)) return;
    boite.union(_boiteMesh.setFromObject(mesh, true));
  });
  return boite;
}

const _boite = new Box3();

/** World height of the lowest point that an object stands on; 0 when nothing of it shows. */
export function basePoseModele(objet: Object3D): number {
  if (boiteSolide(objet, _boite).isEmpty()) _boite.setFromObject(objet, true);
  return _boite.isEmpty() ? 0 : _boite.min.y;
}

const _p = new Vector3();
const _o = new Vector3();

function rayonPied(racine: Object3D, part: number, garde: (mesh: Mesh) => boolean): number {
  racine.updateWorldMatrix(true, true);
  racine.getWorldPosition(_o);
  const points: [rayon: number, hauteur: number][] = [];
  let bas = Number.POSITIVE_INFINITY;
  let haut = Number.NEGATIVE_INFINITY;
  racine.traverse((o) => {
    const mesh = o as Mesh;
    const position = mesh.isMesh && garde(mesh) && mesh.geometry.getAttribute('position');
    if (!position) return;
    for (let i = 0; i < position.count; i++) {
      _p.fromBufferAttribute(position, i).applyMatrix4(mesh.matrixWorld);
      points.push([Math.hypot(_p.x - _o.x, _p.z - _o.z), _p.y]);
      bas = Math.min(bas, _p.y);
      haut = Math.max(haut, _p.y);
    }
  });
  const limite = lerpv(bas, haut, part);
  return points.reduce((r, [rayon, h]) => (h <= limite ? Math.max(r, rayon) : r), 0);
}

/** Radius of a tree's foot in metres, measured on its trunk; 0 when no material is a trunk. */
export function rayonPiedTronc(racine: Object3D, part = 0.2): number {
  return rayonPied(racine, part, (mesh) =>
    [mesh.material].flat().some((m) => /tronc/i.test(m?.name ?? '')),
  );
}

/** The same for trees that are nothing but trunk and branches. */
export function rayonPiedModele(racine: Object3D, part = 0.05): number {
  return rayonPied(racine, part, () => true);
}

/**
 * Lowest ground under a foot of `rayonM` metres. On a slope, a trunk set on the height of its
 * middle shows its downhill side in the air; some trunk buried uphill is never seen.
 */
export function solSousPied(
  sol: (u: number, v: number) => number,
  u: number,
  v: number,
  rayonM: number,
  worldMeters: number,
): number {
  let h = sol(u, v);
  if (!(rayonM > 0)) return h;
  const d = rayonM / worldMeters;
  for (let k = 0; k < 8; k++) {
    const a = (k * Math.PI) / 4;
    h = Math.min(h, sol(u + Math.cos(a) * d, v + Math.sin(a) * d));
  }
  return h;
}

/**
 * Slope in degrees where something is to grow or lie: that of the place itself, which shows a break,
 * or that over `longM` metres up and down, which shows a long steep stretch, whichever is steeper.
 */
export function penteDeg(
  sol: (u: number, v: number) => number,
  worldMeters: number,
  u: number,
  v: number,
  longM = 14,
): number {
  const e = 2 / worldMeters;
  const gu = sol(u + e, v) - sol(u - e, v);
  const gv = sol(u, v + e) - sol(u, v - e);
  const g = Math.hypot(gu, gv);
  if (!(g > 1e-9)) return 0;
  const du = ((gu / g) * longM) / worldMeters;
  const dv = ((gv / g) * longM) / worldMeters;
  const longue = Math.abs(sol(u + du, v + dv) - sol(u - du, v - dv)) / (2 * longM);
  return (Math.atan(Math.max(g / 4, longue)) * 180) / Math.PI;
}

/**
 * Line that fits the ground under a long straight object: its height at the middle and its slope.
 * The fit spreads the gaps; joining the ends would leave the middle in the air or buried.
 */
export function penteLeLong(hLe: (d: number) => number, demi: number): { mH: number; sA: number } {
  let somme = 0;
  let produits = 0;
  let carres = 0;
  // The nine places lie evenly around 0, so their mean drops out of the sums.
  for (let i = -4; i <= 4; i++) {
    const t = (i * demi) / 4;
    const h = hLe(t);
    somme += h;
    produits += t * h;
    carres += t * t;
  }
  return { mH: somme / 9, sA: carres > 1e-6 ? produits / carres : 0 };
}
