// What the snow hides from a view. On a mountain most of what lies ahead lies behind an edge of the
// slope: neither its tiles nor its woods need drawing. The ground is felt along rays that leave the eye
// side by side; they know how high the horizon stands before any distance.
import { type Frustum, type Sphere, Vector3 } from 'three';
import { hauteurCase } from './triangle-sol';

const RAYONS = 160;
/** First distance ahead at which the ground is felt, in metres, the ratio to the next, their number. */
const PRES_M = 8;
const RAISON = 1.07;
const PAS = 75;
/** Snow hides a little less than it could, by a height and by a share of its distance. */
const MARGE_M = 0.3;
const MARGE = 0.002;
/** Steepest view, as the level share of its corners, and least height of an eye over the snow. */
const RASANT = 0.2;
const DEBOUT_M = 0.5;

/** Heights of the drawn snow on `n` even axes; the first lies `debut` metres from the summit. */
export interface SolPlat {
  hauteurs: Float32Array;
  n: number;
  debut: number;
  pas: number;
}

let sol: SolPlat | null = null;

/** By distance, then by ray: the steepest rise from the eye to the ground up to there. */
const horizon = new Float32Array(PAS * (RAYONS + 1));
/** Eye and level heading that it belongs to. `large`: how far it reaches to each side of a metre ahead. */
const vue = { x: Number.NaN, y: 0, z: 0, dx: 0, dz: 0, large: 0, libre: true };

/** Call it after each change of the drawn snow. */
export function solCachePose(s: SolPlat | null): void {
  sol = s;
  vue.x = Number.NaN;
}

/** Height of the snow at a place, -Infinity beyond the even grid. */
function hauteur({ hauteurs, n, debut, pas }: SolPlat, x: number, z: number): number {
  const gx = (x - debut) / pas;
  const gz = (z - debut) / pas;
  if (!(gx >= 0 && gz >= 0 && gx < n - 1 && gz < n - 1)) return -Infinity;
  const i = gx | 0;
  const j = gz | 0;
  const a = j * n + i;
  const b = a + n;
  return hauteurCase(hauteurs[a], hauteurs[a + 1], hauteurs[b], hauteurs[b + 1], gx - i, gz - j);
}

function tate(s: SolPlat): void {
  const { x, y, z, dx, dz, large } = vue;
  for (let i = 0; i <= RAYONS; i++) {
    const cote = large * ((2 * i) / RAYONS - 1);
    const rx = dx - cote * dz;
    const rz = dz + cote * dx;
    let monte = -Infinity;
    for (let k = 0, d = PRES_M; k < PAS; k++, d *= RAISON) {
      const m = (hauteur(s, x + d * rx, z + d * rz) - MARGE_M - y) / d - MARGE;
      if (m > monte) monte = m;
      horizon[k * (RAYONS + 1) + i] = monte;
    }
  }
}

const _a = new Vector3();
const _b = new Vector3();
const _c = new Vector3();
const _oeil = new Vector3();

/** Where the sides of a view meet: its eye. Parallel sides, as of a light, give no place. */
function oeilDe({ planes: [p, q, r] }: Frustum): Vector3 {
  _a.crossVectors(q.normal, r.normal);
  _b.crossVectors(r.normal, p.normal);
  _c.crossVectors(p.normal, q.normal);
  const volume = -p.normal.dot(_a);
  _oeil.copy(_a.multiplyScalar(p.constant)).addScaledVector(_b, q.constant);
  return _oeil.addScaledVector(_c, r.constant).divideScalar(volume);
}

/** Makes ready to ask for a view; false when the snow hides nothing of it. */
export function solCacheVue(f: Frustum): boolean {
  if (!sol) return false;
  const { x, y, z } = oeilDe(f);
  const [droite, gauche, bas, haut, fond] = f.planes;
  const l = Math.hypot(fond.normal.x, fond.normal.z);
  const dx = -fond.normal.x / l;
  const dz = -fond.normal.z / l;
  if (x === vue.x && y === vue.y && z === vue.z && dx === vue.dx && dz === vue.dz) {
    return !vue.libre;
  }
  let large = 0;
  for (const cote of [droite, gauche]) {
    for (const bout of [bas, haut]) {
      _a.crossVectors(cote.normal, bout.normal).normalize();
      if (_a.dot(fond.normal) > 0) _a.negate();
      const devant = _a.x * dx + _a.z * dz;
      large =
        devant > RASANT ? Math.max(large, Math.abs(_a.z * dx - _a.x * dz) / devant) : Infinity;
    }
  }
  const libre = !(large < 5 && y - hauteur(sol, x, z) > DEBOUT_M);
  Object.assign(vue, { x, y, z, dx, dz, large, libre });
  if (!libre) tate(sol);
  return !libre;
}

/**
 * Whether the snow stands before a place `pres` metres ahead at least, from `gauche` to `droite` beside
 * each metre ahead, that rises by `monte` at most.
 */
function derriere(pres: number, gauche: number, droite: number, monte: number): boolean {
  const k = Math.min(PAS - 1, Math.floor(Math.log(pres / PRES_M) / Math.log(RAISON)));
  if (!(k >= 0)) return false;
  const parMetre = RAYONS / (2 * vue.large);
  const a = Math.max(0, Math.floor((gauche + vue.large) * parMetre));
  const b = Math.min(RAYONS, Math.ceil((droite + vue.large) * parMetre));
  for (let i = a; i <= b; i++) if (horizon[k * (RAYONS + 1) + i] <= monte) return false;
  return a <= b;
}

/** Does the snow hide all of an upright box from the view that was made ready? */
export function solCacheBoite(x0: number, z0: number, x1: number, z1: number, y: number): boolean {
  const { dx, dz } = vue;
  const mx = (x0 + x1) / 2 - vue.x;
  const mz = (z0 + z1) / 2 - vue.z;
  const [ex, ez] = [(x1 - x0) / 2, (z1 - z0) / 2];
  return cache(
    mx * dx + mz * dz,
    mz * dx - mx * dz,
    ex * Math.abs(dx) + ez * Math.abs(dz),
    ez * Math.abs(dx) + ex * Math.abs(dz),
    y,
  );
}

/** The same for a ball. */
export function solCacheBoule({ center: { x, y, z }, radius }: Sphere): boolean {
  const { dx, dz } = vue;
  const mx = x - vue.x;
  const mz = z - vue.z;
  return cache(mx * dx + mz * dz, mz * dx - mx * dz, radius, radius, y + radius);
}

/** A place `devant` metres ahead and `cote` beside, that reaches `long` and `large` metres from there. */
function cache(devant: number, cote: number, long: number, large: number, y: number): boolean {
  const pres = devant - long;
  if (pres < PRES_M) return false;
  const loin = devant + long;
  const gauche = cote - large;
  const droite = cote + large;
  const haut = y - vue.y;
  return derriere(
    pres,
    gauche / (gauche < 0 ? pres : loin),
    droite / (droite < 0 ? loin : pres),
    haut / (haut < 0 ? loin : pres),
  );
}
