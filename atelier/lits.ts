// Beds: level ground for ways that the mountain's own shapes would spoil. On the steep main pistes
// the jumps of the axis reach from edge to edge, and the race that leaves the pistes never climbs.
import { clampv, lerpv, smooth } from '../commun/calcul';
import { wX, wZ } from '../commun/coordonnees';
import { enChemin } from '../modes/courses/course';
import { creeReliefPistes, type Repere } from '../terrain/hauteurs/relief-pistes';
import { demiBande } from '../terrain/pistes/pistes';
import { COULOIRS } from '../world/avalanches/avalanche-couloirs';
import { COURSES, LIBRE, LITS, trace, voie } from './lieux';
import { creeSauts, type Sol } from './sauts';

/**
 * Steepest fall of a piste that isn't rock, steepest climb that throws nobody onto even snow, and least
 * fall of the free race, metres per metre.
 */
const RAIDE = 0.48;
const MONTEE = 0.1;
const CHUTE = 0.05;
/**
 * Greatest lean of the free race, rise per metre: slow sleds slide off a steeper one. A slab needs
 * more to break: all of it up to the first distance in metres, nothing from the second on.
 */
const DEVERS = 0.06;
const DEVERS_PLAQUE = 0.16;
const PLAQUE_M = [30, 65] as const;
/** Distance between the heights of a profile, in metres. */
const PAS = 2;

/** Greatest lean at a point of the free race. */
function deversEn(x: number, z: number): number {
  const ecarts = COULOIRS.map(({ u, v }) => Math.hypot(wX(u) - x, wZ(v) - z));
  const loin = smooth(...PLAQUE_M, Math.min(...ecarts));
  return lerpv(DEVERS_PLAQUE, DEVERS, loin);
}

/** Metres to add along a way so that it nowhere falls or climbs too steeply: hollows are filled. */
function comble(hauteurs: readonly number[]): number[] {
  const h = [...hauteurs];
  for (let k = h.length - 2; k >= 0; k--) h[k] = Math.max(h[k], h[k + 1] - MONTEE * PAS);
  for (let k = 1; k < h.length; k++) h[k] = Math.max(h[k], h[k - 1] - RAIDE * PAS);
  return h.map((y, k) => y - hauteurs[k]);
}

/** Metres to add along a way so that it falls everywhere: crests are cut, hollows filled. */
function aplanit(hauteurs: readonly number[]): number[] {
  const h = hauteurs.map((y, k) => y + CHUTE * PAS * k);
  const bas = [...h];
  const haut = [...h];
  for (let k = 1; k < h.length; k++) bas[k] = Math.min(bas[k - 1], h[k]);
  for (let k = h.length - 2; k >= 0; k--) haut[k] = Math.max(haut[k + 1], h[k]);
  return h.map((y, k) => (bas[k] + haut[k]) / 2 - y);
}

/** Answers the ground with its beds at x, z, where it was h: there `sol` says so, too. */
function avecLits(sol: Sol): (h: number, x: number, z: number) => number {
  // The width rule looks some metres beyond a piste's band.
  const routes = LITS.map(voie);
  const libre = routes.indexOf(COURSES[LIBRE]);
  const lits = creeReliefPistes(
    routes.map((r, i) =>
      trace(i === libre ? r : { ...r, largeur: 2 * (demiBande(r.largeur) + 2) }),
    ),
  );
  const pentes = lits.traces.map(({ id, longueur, stations }) => {
    const points = stations.map((p): [number, number] => [p.x, p.z]);
    const profil = Array.from({ length: Math.ceil(longueur / PAS) + 1 }, (_, k) => {
      const p = enChemin(points, k * PAS);
      return sol(p.x, p.z);
    });
    return id === libre ? aplanit(profil) : comble(profil);
  });
  const cible = (r: Repere, h: number): number => {
    const pente = pentes[r.id];
    const k = clampv(r.s / PAS, 0, pente.length - 1.001);
    const i = Math.floor(k);
    const nu = sol(r.x, r.z);
    const niveau = nu + pente[i] + (pente[i + 1] - pente[i]) * (k - i);
    if (r.id !== libre) return niveau;
    const devers = deversEn(r.x, r.z) * r.distance;
    return niveau + clampv(h - nu, -devers, devers);
  };
  return (h, x, z) => {
    let somme = 0;
    let poids = 0;
    for (const r of lits.reperes(x, z)) {
      somme += r.garde * r.poids * (cible(r, h) - h);
      poids += r.poids;
    }
    return h + somme / Math.max(1, poids);
  };
}

/** Answers the metres by which beds and jumps change the ground `sol`. */
export function creeLits(sol: Sol): Sol {
  const lits = avecLits(sol);
  const sauts = creeSauts((x, z) => lits(sol(x, z), x, z));
  return (x, z) => {
    const h = sol(x, z);
    return sauts(lits(h, x, z), x, z) - h;
  };
}
