// What all seeded trees obey: they stand off the pistes, grow in packets with bare snow between
// them, and never on ground too steep to hold snow. Stones keep off the pistes too.

import { rangMorton } from '../../commun/calcul';
import { hachage } from '../../commun/hasard';
import type { placement } from '../../terrain/objets/decor-semis';
import { penteDeg } from '../../terrain/objets/pose-decor';
import type { ContextePistes } from '../../terrain/pistes/degagement';

/** Trees in a packet, as drawn. */
export const PAQUET_MIN = 10;
export const PAQUET_MAX = 20;
/** A packet's radius is this many metres times the square root of its trees. */
export const PAQUET_RAYON_K = 2.6;
/** Trees farther than this from the first one belong to another packet, in metres. */
export const PAQUET_ECART_MAX_M = 220;

/** Steepest ground with trees; above it the mountain shows its rock. */
export const PENTE_MAX_DEG = 34;

/** Tries to find a place beside a piste before a piece of decor is given up. */
export const POUSSE_ESSAIS = 4;

/** Moves what stands on a piste beside it, and leaves out what finds no room. */
export function degagePistes(
  placements: placement[],
  pistes: ContextePistes | null | undefined,
  quoi = 'sapins',
): placement[] {
  if (!pistes || !placements.length) return placements;
  let bouges = 0;
  const restent = placements.filter((p) => {
    if (!pistes.surPiste(p.u, p.v)) return true;
    const libre = horsPiste(p.u, p.v, pistes);
    if (!libre) return false;
    p.u = libre.u;
    p.v = libre.v;
    bouges++;
    return true;
  });
  const retires = placements.length - restent.length;
  if (bouges || retires) {
    const fin = retires ? ` · ${retires} retiré(s) (pas de place)` : '';
    console.log(`[pistes] ${quoi} : ${bouges} déplacé(s) à côté${fin}`);
  }
  return restent;
}

function horsPiste(u: number, v: number, pistes: ContextePistes): { u: number; v: number } | null {
  for (let k = 0; k < POUSSE_ESSAIS; k++) {
    const libre = pistes.pousseHorsPiste(u, v);
    if (libre) return libre;
  }
  return null;
}

/** Place for the middle of a packet off the pistes, or null when there is no room. */
function centreLibre(
  u: number,
  v: number,
  pistes: ContextePistes | null | undefined,
): { u: number; v: number } | null {
  return pistes?.surPiste(u, v) ? horsPiste(u, v, pistes) : { u, v };
}

/**
 * Draws trees together into packets; they move, none is added, and a packet that finds no room
 * beside a piste goes. Lists of fewer than `PAQUET_MIN` trees stay as they are.
 */
export function regroupeEnPaquets(
  arbres: placement[],
  worldMeters: number,
  pistes?: ContextePistes | null,
): placement[] {
  if (arbres.length < PAQUET_MIN) return arbres;
  const ecartMax = PAQUET_ECART_MAX_M / worldMeters;
  const tries = arbres
    .map((p) => ({ p, rang: rangMorton(p.u, p.v) }))
    .sort((a, b) => a.rang - b.rang)
    .map(({ p }) => p);
  const sortie: placement[] = [];
  for (let i = 0, paquet = 0; i < tries.length; paquet++) {
    const reste = tries.length - i;
    let n = PAQUET_MIN + Math.floor(hachage(paquet) * (PAQUET_MAX - PAQUET_MIN + 1));
    if (reste - n < PAQUET_MIN) n = reste;
    const tete = tries[i];
    let fin = i + 1;
    while (fin < i + n && Math.hypot(tries[fin].u - tete.u, tries[fin].v - tete.v) <= ecartMax) {
      fin++;
    }
    const groupe = tries.slice(i, fin);
    i = fin;
    const centre = centreLibre(
      groupe.reduce((s, p) => s + p.u, 0) / groupe.length,
      groupe.reduce((s, p) => s + p.v, 0) / groupe.length,
      pistes,
    );
    if (!centre) continue;
    const rayon = (PAQUET_RAYON_K * Math.sqrt(groupe.length)) / worldMeters;
    groupe.forEach((p, k) => {
      const a = hachage(paquet * 977 + k * 13) * 2 * Math.PI;
      const d = Math.sqrt(hachage(paquet * 613 + k * 29 + 7)) * rayon;
      p.u = centre.u + Math.cos(a) * d;
      p.v = centre.v + Math.sin(a) * d;
      sortie.push(p);
    });
  }
  return sortie;
}

/** Leaves out the trees on ground steeper than `PENTE_MAX_DEG`, over its length or on a break. */
export function retirePentesRaides(
  arbres: placement[],
  sol: (u: number, v: number) => number,
  worldMeters: number,
): placement[] {
  return arbres.filter(({ u, v }) => penteDeg(sol, worldMeters, u, v) <= PENTE_MAX_DEG);
}
