// Where the fifty stars stand: at the places of `etoiles.json`, or of a seeded draw while a place is
// missing there. They are numbered from the summit down.
import { lerpv } from '../../commun/calcul';
import { worldMeters } from '../../commun/coordonnees';
import { placedObjs } from '../../etat/etat-objets';
import { creeTirage } from '../../terrain/hauteurs/noise';
import { iceMesure, iceSurRocher } from '../../world/neige/glace';
import { presDunPose } from '../../world/objets/evitement';
import { etoilesPosees } from './etoiles-dessin';
import { indiceDe, type PlaceEtoile } from './etoiles-indices';
import { CHASSE_TOTAL, reglages } from './etoiles-trouvees';
import { hudChasseMaj } from './hud-etoiles';
import { ecrisJson } from './stockage';

/** The seeded draw. Distances in metres, `de` and `a` as shares of the way down. */
const SEMIS = {
  graine: 20260802,
  tirages: 1600,
  de: 0.12,
  a: 0.94,
  /** Around a star: even snow, and room beside what stands there. */
  rayon: 6,
  marge: 3,
  roche: 0.05,
  crete: 0.45,
  /** Between two stars; less in each pass that finds no room for all. */
  ecart: 200,
  resserre: 0.6,
  passes: 6,
};

/** Place and riddle of each star, by its number. */
export const CHASSE_POS: PlaceEtoile[] = [];

/** What the player is told of star `i`. */
export function chasseIndice(i: number): string {
  return CHASSE_POS[i] ? indiceDe(CHASSE_POS[i]) : '—';
}

let _etoilesData: readonly unknown[] = [];

/** Reads the places and riddles. Never fails: without them the stars are drawn by chance. */
export async function etoilesReady(): Promise<void> {
  const reponse = await fetch('./edits/etoiles.json', { cache: 'no-store' }).catch(() => null);
  const lu = reponse?.ok ? await reponse.json().catch(() => null) : null;
  _etoilesData = Array.isArray(lu?.stars) ? lu.stars : [];
}

const metres = (a: PlaceEtoile, b: PlaceEtoile): number =>
  Math.hypot((a.u - b.u) * worldMeters, (a.v - b.v) * worldMeters);

/** How far from even a place is; null where no star may stand. */
export function noteEtoile(u: number, v: number): number | null {
  if (Math.min(u, v) <= 0.03 || Math.max(u, v) >= 0.97) return null;
  const { roc, crete } = iceMesure(u, v, SEMIS.rayon);
  if (crete > SEMIS.crete || roc > SEMIS.roche) return null;
  if (iceSurRocher(u, v, SEMIS.marge) || presDunPose(placedObjs, u, v, SEMIS.marge)) return null;
  return 10 * roc + Math.max(0, crete);
}

/** Draws the places. Stones and placed objects must be known. */
function semeEtoiles(): PlaceEtoile[] {
  const tire = creeTirage(SEMIS.graine);
  const candidates: { u: number; v: number; note: number }[] = [];
  for (let k = 0; k < SEMIS.tirages; k++) {
    const cap = 6.283185 * tire();
    // Even by area: by radius they would crowd near the summit.
    const r = Math.sqrt(lerpv(SEMIS.de ** 2, SEMIS.a ** 2, tire()));
    const [u, v] = [0.5 + (r / 2) * Math.cos(cap), 0.5 + (r / 2) * Math.sin(cap)];
    const note = noteEtoile(u, v);
    if (note !== null) candidates.push({ u, v, note });
  }
  candidates.sort((a, b) => a.note - b.note);
  const places: PlaceEtoile[] = [];
  for (let passe = 0; passe < SEMIS.passes; passe++) {
    const ecart = SEMIS.ecart * SEMIS.resserre ** passe;
    for (const { u, v } of candidates) {
      if (places.length === CHASSE_TOTAL) break;
      if (places.every((p) => metres(p, { u, v }) >= ecart)) places.push({ u, v });
    }
  }
  const sommet = { u: 0.5, v: 0.5 };
  return places.sort((a, b) => metres(a, sommet) - metres(b, sommet));
}

/** What the file says of a star, without what is no number and no text. */
function lisEtoile(lu: unknown): Partial<PlaceEtoile> {
  const { u, v, txt } = (lu ?? {}) as Partial<PlaceEtoile>;
  return {
    ...(Number.isFinite(u) && { u }),
    ...(Number.isFinite(v) && { v }),
    ...(typeof txt === 'string' && txt && { txt }),
  };
}

/** Stands the stars, once the stones of the slopes lie. */
export function buildChasseEtoiles(): void {
  hudChasseMaj();
  if (!reglages.ENABLE_CHASSE) return;
  const lues = Array.from({ length: CHASSE_TOTAL }, (_, i) => lisEtoile(_etoilesData[i]));
  const complet = lues.every(({ u, v }) => u !== undefined && v !== undefined);
  // The draw measures a thousand places: it is spared when nobody needs it.
  const places = complet ? lues : semeEtoiles().map((p, i) => ({ ...p, ...lues[i] }));
  CHASSE_POS.splice(0, CHASSE_POS.length, ...(places as PlaceEtoile[]));
  if (!complet) ecrisJson('crivane.etoilesAuto', CHASSE_POS);
  if (places.length < CHASSE_TOTAL) {
    console.warn(`[chasse] seulement ${places.length}/${CHASSE_TOTAL} emplacements valides`);
  }
  etoilesPosees(CHASSE_POS);
}
