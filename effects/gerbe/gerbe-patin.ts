// Snow that a runner throws: how much, and what it is made of.
import {
  creeRepere,
  type EtatGerbe,
  ejectionPrepare,
  glissement,
  type Point,
  partCarre,
  partLabouree,
  pointEjection,
  vitesseEjection,
  vitesseMorceau,
} from './gerbe-ejection';
import { G3 } from './gerbe-reglages';
import { type GerbeV3, GRAIN, type Matiere, MORCEAU, NUAGE, POUDRE, vieNuage } from './gerbe-v3';

/** Puffs owed by each runner: a weak jet still lets one go now and then. */
const du = [0, 0];
let leanAvant = 0;
/** Seconds since the lean last changed. */
let depuisLean = 0;
/** Puffs a second of the burst under way, its side, and the seconds that it has left. */
const salve = { debit: 0, cote: 1, reste: 0, du: 0 };

const repere = creeRepere();
const lieu: Point = { x: 0, y: 0, z: 0 };
const vitesse: Point = { x: 0, y: 0, z: 0 };

/** What a puff is made of; `morceaux` and `grains` are their shares. */
export function tireMatiere(morceaux: number, grains: number): Matiere {
  if (Math.random() < morceaux) return MORCEAU;
  if (Math.random() < grains) return GRAIN;
  return Math.random() < G3.NU_PART ? NUAGE : POUDRE;
}

/** How much more a runner breaks loose on its edge than flat. */
const appuiCarre = (carre: number): number => 0.35 + 0.65 * carre;

/** Share of chunks in what a runner throws while it slips at `slip` m/s. */
export function partMorceaux(st: EtatGerbe, slip: number): number {
  return G3.MOTTE * partLabouree(st, slip) * appuiCarre(partCarre(st.lean));
}

/** Throws `n` puffs from one runner. */
function lance(
  gerbe: GerbeV3,
  st: EtatGerbe,
  n: number,
  side: number,
  intensity: number,
  vMul = 1,
  phiMul = 1,
): void {
  if (gerbe.lance) {
    gerbe.lance(st, n, side, intensity, vMul, phiMul);
    return;
  }
  const e = ejectionPrepare(st, side, repere, vMul, phiMul);
  const carre = appuiCarre(e.edge);
  const morceaux = partMorceaux(st, e.slip);
  const dens = 0.55 + 0.45 * intensity;
  const vie = vieNuage(st.v);
  for (let k = 0; k < n; k++) {
    const matiere = tireMatiere(morceaux, G3.GRAIN * carre);
    pointEjection(st, e, (k + Math.random()) / n, (Math.random() - 0.28) * G3.EDGE_LEN, lieu);
    if (matiere === MORCEAU) vitesseMorceau(e, Math.random(), vitesse);
    else {
      const part = matiere === GRAIN ? 1.25 : matiere === NUAGE ? G3.NU_VEJ : 0.72;
      vitesseEjection(e, part * Math.random(), 0.6 + 0.85 * Math.random(), vitesse);
    }
    gerbe.nait(matiere, lieu, vitesse, dens, st.gnd, vie);
  }
}

/** Share of the full rate that a runner throws. No factor silences the others. */
export function debitPatin(st: EtatGerbe, intensity: number): number {
  if (!(intensity > G3.RATE_MIN && st.v > 0.4)) return 0;
  return (
    (0.35 + 0.65 * Math.min(1, intensity)) *
    (0.55 + 0.45 * Math.min(1, glissement(st) / 5.5)) *
    (0.6 + 0.4 * partCarre(st.lean)) *
    (0.35 + 0.65 * Math.min(1, st.v / 22))
  );
}

/** What one runner throws in `dt` seconds. */
export function emetPatin(
  gerbe: GerbeV3,
  st: EtatGerbe,
  side: number,
  intensity: number,
  scale: number,
  dt: number,
): void {
  const k = side > 0 ? 1 : 0;
  du[k] += G3.RATE * debitPatin(st, intensity) * scale * dt;
  const n = Math.floor(du[k]);
  if (n <= 0) return;
  du[k] -= n;
  lance(gerbe, st, n, side, Math.min(1, intensity));
}

/** Whether the sled has just gone over to its other edge, quickly. */
function passeCarre(st: EtatGerbe, dt: number): boolean {
  depuisLean += dt;
  const avant = leanAvant;
  // On a fast screen the ride moves in some images only.
  if (st.lean === avant) return false;
  const vite = Math.abs(st.lean - avant) > G3.CHECK_D * depuisLean;
  leanAvant = st.lean;
  depuisLean = 0;
  return vite && st.v > G3.CHECK_V && avant * st.lean < 0;
}

/** Ends the burst under way. */
export function finitSalve(): void {
  salve.reste = 0;
}

/**
 * Each image: a quick change of edge throws a flat, wide fan. Thrown at once, it would hang behind the
 * sled as a ball.
 */
export function changeCarre(gerbe: GerbeV3, st: EtatGerbe, dt: number): void {
  if (passeCarre(st, dt)) {
    salve.debit = (G3.CHECK_N * Math.min(1, st.v / 18)) / G3.CHECK_S;
    salve.cote = st.lean > 0 ? -1 : 1;
    salve.reste = G3.CHECK_S;
  }
  if (salve.reste <= 0) return;
  salve.du += salve.debit * Math.min(dt, salve.reste);
  salve.reste -= dt;
  const n = Math.floor(salve.du);
  salve.du -= n;
  if (n > 0) lance(gerbe, st, n, salve.cote, 1, 1.35, 0.55);
}
