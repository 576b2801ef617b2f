// Bakes the ground that the game reads: the recipe with the base relief, and what play doesn't
// add over an image (undulations of the foot, the pumptrack's run, level ground under houses and
// on the summit).
import sharp from 'sharp';
import { smooth } from '../commun/calcul';
import { enCarte, worldMeters } from '../commun/coordonnees';
import { CORE_P, OUTER_EXPO, OUTER_FACT } from '../terrain/dessin/maillage-terrain';
import { pumptrackInjecte, pumptrackLocal, pumptrackSur } from '../terrain/formes/pumptrack';
import { fnBossesAt } from '../terrain/formes/relief-fin';
import { POST_AXES, POST_FOOT } from '../terrain/formes/versants';
import { decode16 } from '../terrain/hauteurs/image-hauteurs';
import { RELIEF_HI, RELIEF_LO, reliefInjecte } from '../terrain/hauteurs/relief';
import { type Sculpt, sculptAt, sculptsLus } from '../terrain/hauteurs/sculptures';
import { type FicheSol, solMetres } from '../terrain/hauteurs/sol';
import { elevAt, setCuisson } from '../terrain/hors-jeu/mountain';
import type { Ecris } from './atelier';
import { chaqueLigne, surTousLesCoeurs } from './coeurs';
import { VAGUES } from './lieux';
import { lisMaisons, lisSculptes, MAISONS, type Maison, SCULPTES } from './maisons';
import { DOSSIER, ecrisImage } from './produits';
import { creeReceptions, lisTremplins, TREMPLINS } from './receptions';
import { PLATEAU_H, PLATEAU_R } from './relief';
import { creeSocles } from './socles';

const RELIEF = `${DOSSIER}/relief.png`;
export const entrees = [RELIEF, MAISONS, SCULPTES, TREMPLINS];
export const sorties = ['png', 'json'].map((type) => `${DOSSIER}/sol.${type}`);

const N = 2048;

const FICHE: FicheSol = {
  world: worldMeters,
  half: worldMeters / 2,
  outer: worldMeters * OUTER_FACT,
  core: CORE_P,
  expo: OUTER_EXPO,
  lo: 0,
  hi: 0,
};

/** Place in metres of each column and row of the image. */
const METRES = Float64Array.from({ length: N }, (_, i) => solMetres(-1 + (2 * i) / (N - 1), FICHE));

async function litRelief(): Promise<Float32Array> {
  const { data } = await sharp(RELIEF).ensureAlpha().raw().toBuffer({ resolveWithObject: true });
  return decode16(new Uint8ClampedArray(data), RELIEF_LO, RELIEF_HI);
}

let sculpts: Sculpt[] = [];

/** Recipe with what authors sculpted, and undulations of the foot. */
function solNu(u: number, v: number): number {
  return elevAt(u, v) + sculptAt(u, v, sculpts) + fnBossesAt(u, v, worldMeters);
}

/** Rise in metres of the snow under a crest of the pumptrack, and how far aside it fades. */
const VAGUE_M = 0.5;
const VAGUE_BORD_M = [10, 25] as const;

/** The bumps lie on waves of snow: runners and rider feel the snow alone, not what lies on it. */
function vague(x: number, z: number): number {
  const { t, s } = pumptrackLocal(x, z);
  const k = (t - VAGUES.premiere) / VAGUES.ecart;
  if (k <= -0.5 || k >= VAGUES.nombre - 0.5) return 0;
  const bord = 1 - smooth(...VAGUE_BORD_M, Math.abs(s));
  return (bord * VAGUE_M * (1 + Math.cos(2 * Math.PI * k))) / 2;
}

function solAvecPumptrack(x: number, z: number): number {
  const u = enCarte(x);
  const v = enCarte(z);
  return Math.max(0, pumptrackSur(solNu(u, v), u, v, worldMeters)) + vague(x, z);
}

/** The summit is level, but for what an author wants there. */
function plateau(x: number, z: number): number {
  return PLATEAU_H + sculptAt(enCarte(x), enCarte(z), sculpts);
}

export interface TravailSol {
  relief: Float32Array;
  /** Baked heights in metres, which all cores fill. */
  sol: Float64Array;
}

/** One core's share of the baked ground. */
export function cuitSol({ relief, sol }: TravailSol): void {
  reliefInjecte(relief, Math.sqrt(relief.length));
  setCuisson(true);
  sculpts = sculptsLus(lisSculptes());
  pumptrackInjecte(solNu, worldMeters);
  const surSocles = creeSocles(lisMaisons(), solAvecPumptrack);
  const receptions = creeReceptions(lisTremplins(), solAvecPumptrack);
  // The game seats the arrival chalets at the height of the foot before them.
  const pied = creeSocles(
    POST_AXES.map((a): Maison => [Math.cos(a) * POST_FOOT * 2500, Math.sin(a) * POST_FOOT * 2500]),
    (x, z) => solAvecPumptrack((x * 2495) / (POST_FOOT * 2500), (z * 2495) / (POST_FOOT * 2500)),
  );
  chaqueLigne(N, (j) => {
    for (let i = 0; i < N; i++) {
      const [x, z] = [METRES[i], METRES[j]];
      const plat = Math.hypot(x, z) <= PLATEAU_R;
      const neige = receptions(solAvecPumptrack(x, z), x, z);
      sol[j * N + i] = plat ? plateau(x, z) : pied(surSocles(neige, x, z), x, z);
    }
  });
}

function maximum(d: ArrayLike<number>): number {
  let max = 0;
  for (let k = 0; k < d.length; k++) if (d[k] > max) max = d[k];
  return max;
}

function code24(d: Float64Array, hi: number): Uint8Array {
  const px = new Uint8Array(d.length * 3);
  for (let k = 0; k < d.length; k++) {
    const code = Math.round((d[k] / hi) * 16777215);
    px[3 * k] = code >> 16;
    px[3 * k + 1] = (code >> 8) & 255;
    px[3 * k + 2] = code & 255;
  }
  return px;
}

export async function fabrique(ecris: Ecris): Promise<void> {
  const lu = await litRelief();
  const relief = new Float32Array(new SharedArrayBuffer(lu.byteLength));
  relief.set(lu);
  const sol = new Float64Array(new SharedArrayBuffer(8 * N * N));
  await surTousLesCoeurs<TravailSol>('atelier/sol-travail.ts', { relief, sol });
  const hi = maximum(sol);
  // The game leaves out the sculpts that this ground holds.
  const sculptes = lisSculptes();
  const fiche: FicheSol = { ...FICHE, hi, ...(sculptes.length && { sculpts: sculptes }) };
  ecrisImage(ecris, 'sol', code24(sol, hi), fiche);
}
