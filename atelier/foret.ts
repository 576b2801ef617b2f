// Draws the forest mask: red where woods grow, green where no tree may stand, blue for a single tall tree.
import { enCarte, worldMeters, wX, wZ } from '../commun/coordonnees';
import { hSolDessine } from '../terrain/dessin/sol-dessine';
import { PISTE_MARGE_M } from '../terrain/pistes/degagement';
import { distanceAuxTraces } from '../terrain/pistes/distance';
import type { PointPiste, TracePiste } from '../terrain/pistes/pistes';
import { COULOIRS } from '../world/avalanches/avalanche-couloirs';
import { formePlaque } from '../world/avalanches/plaque-forme';
import { FOR_ABATTU, FOR_DM, FOR_MAILLE_M, FOR_N, FOR_TIGES_HA } from '../world/decor/foret-peinte';
import { creeBois } from './bois';
import { lisFichierJson } from './contenu';
import type { Course } from './courses';
import { ecrisPng } from './images/png';
import { LIBRE, SAUTS, SAUTS_RECENTS } from './lieux';
import { genentVols, lisTremplins } from './receptions';
import { genentSauts, listeSauts } from './sauts';
import { geants, voiesAVisage } from './visages';

/** Place on the map. */
interface Etoile {
  u: number;
  v: number;
}

export const ETOILES = 'en-ligne/edits/etoiles.json';

export const lisEtoiles = (): Etoile[] => (lisFichierJson(ETOILES) as { stars: Etoile[] }).stars;

/** Kept free below a slab, and on each side of the race that leaves the pistes, in metres. */
const AVAL_M = 100;
const COURSE_M = 17;

/** Between a tall tree and groomed snow, in metres: a little more than the game asks. */
const BORD_M = PISTE_MARGE_M + 0.3;

/** Clearing around each star: what stood on one would hide it. */
export const ETOILE_M = 9;

/** Ground that avalanches, the free race and the stars need: bands between two points, as pistes are. */
function bandes(courses: readonly Course[], etoiles: readonly Etoile[]): PointPiste[][] {
  const coulees = COULOIRS.map((c): PointPiste[] => {
    const p = formePlaque(c, hSolDessine, worldMeters);
    const bas = p.b + AVAL_M - p.a;
    const haut = p.a - p.b;
    return [
      [p.x + p.dx * haut, p.z + p.dz * haut, 2 * p.a + 6],
      [p.x + p.dx * bas, p.z + p.dz * bas, 2 * p.a + 6],
    ];
  });
  const libre = courses[LIBRE]?.chemins[0] ?? [];
  const clairieres = etoiles.map(({ u, v }) =>
    [0, 1].map((dx): PointPiste => [wX(u) + dx, wZ(v), 2 * ETOILE_M]),
  );
  return [...coulees, ...clairieres, libre.map(([x, z]): PointPiste => [x, z, 2 * COURSE_M])];
}

/** PNG bytes. The ground must be final. */
export function dessineForet(
  pistes: readonly TracePiste[],
  courses: readonly Course[],
  etoiles: readonly Etoile[],
): Uint8Array {
  const bois = creeBois(pistes);
  const libre = distanceAuxTraces(bandes(courses, etoiles), 1);
  const [saut, recent] = [SAUTS, SAUTS_RECENTS].map((lignes) => genentSauts(listeSauts(lignes)));
  const vol = genentVols(lisTremplins());
  const px = new Uint8Array(3 * FOR_N * FOR_N);
  for (let k = 0; k < FOR_N * FOR_N; k++) {
    const x = wX(((k % FOR_N) + 0.5) / FOR_N);
    const z = wZ((Math.floor(k / FOR_N) + 0.5) / FOR_N);
    px[3 * k] = Math.round((bois(x, z) / FOR_TIGES_HA) * 255);
    if (libre(x, z) <= 0 || saut(x, z) || vol(x, z)) px[3 * k + 1] = 255;
    else if (recent(x, z)) px[3 * k + 1] = FOR_ABATTU;
  }
  const bord = distanceAuxTraces(pistes, BORD_M);
  for (const { x, z, dehors, haut } of geants(voiesAVisage(pistes, courses))) {
    // The middle of its pixel must keep off the snow; another piste may run here, too.
    for (let m = 0; m < 2 * FOR_MAILLE_M; m += FOR_MAILLE_M / 2) {
      const [i, j] = [x + m * dehors[0], z + m * dehors[1]].map((c) =>
        Math.floor(enCarte(c) * FOR_N),
      );
      const k = j * FOR_N + i;
      const [cx, cz] = [wX((i + 0.5) / FOR_N), wZ((j + 0.5) / FOR_N)];
      if (px[3 * k + 1] || bord(cx, cz) < BORD_M) continue;
      px[3 * k + 2] = haut * FOR_DM;
      break;
    }
  }
  return ecrisPng(px, FOR_N, 3);
}
