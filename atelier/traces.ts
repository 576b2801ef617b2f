// Draws pistes, races, nets and ice from the table of places. Their files are committed, and what
// play reads: a person may change them there. The relief and the checks keep following the table,
// so a piste moved in its file alone gets level ground under it and nothing else.
//   npm run atelier -- traces
import { doux, lerpv } from '../commun/calcul';
import { enCarte, worldMeters } from '../commun/coordonnees';
import { jsonEnLignes } from '../outils/ecriture';
import { reliefPistesCuitInjecte } from '../terrain/hauteurs/relief-pistes-cuit';
import { elevAt } from '../terrain/hors-jeu/mountain';
import { poseMetaPiste, type TracePiste } from '../terrain/pistes/pistes';
import { lapAt, pentePlateAt, rocheAt } from '../world/roche/roche';
import type { Ecris } from './atelier';
import { dessineCourses } from './courses';
import { dessineFilets } from './filets';
import { largeursSures } from './largeur';
import { GLACE, LIAISON, PISTES, PUMPTRACK, type Route, trace } from './lieux';
import { chargeSol } from './montagne';
import { DOSSIER } from './produits';
import { lisTremplins, presReceptions } from './receptions';
import { horsSauts } from './sauts';

export const entrees = ['sol.png', 'sol.json'].map((f) => `${DOSSIER}/${f}`);
export const sorties = ['pistes', 'courses', 'filets-gomme', 'glace'].map(
  (f) => `${DOSSIER}/${f}.json`,
);

/** Narrowest piste, and width of the way through the start arches. */
const ETROIT = 19;
/** From so many metres away a landing still looks like a cliff. */
const RECEPTION_M = 40;

function roche(x: number, z: number): boolean {
  const u = enCarte(x);
  const v = enCarte(z);
  const pente = pentePlateAt(elevAt, u, v, worldMeters);
  return rocheAt(Math.hypot(x, z) / 2500, pente, lapAt(elevAt, u, v, worldMeters)) > 0.5;
}

/** Widths of a named piste: as in the table where the ground allows, narrow at its top. */
function largeurs(traces: TracePiste[], i: number, max: number): number[] {
  const points = traces[i];
  const reglages = { max, min: Math.min(ETROIT, max) };
  // Jumps and landings are as wide as their piste: their steep sides must not narrow it.
  const libre = horsSauts();
  const pres = presReceptions(lisTremplins(), RECEPTION_M);
  const sures = points.map(() => max);
  for (let de = 0, a = 0; de < points.length; de = a + 1) {
    const surSaut = (k: number): boolean => {
      const [x, z] = points[k];
      return libre(x, z) < 1 || pres(x, z);
    };
    for (a = de; a < points.length && !surSaut(a); ) a++;
    if (a === de) continue;
    const l = largeursSures(elevAt, worldMeters, traces, i, de, a - 1, roche, reglages);
    sures.splice(de, l.length, ...l);
  }
  let s = 0;
  return sures.map((w, k) => {
    if (k) s += Math.hypot(points[k][0] - points[k - 1][0], points[k][1] - points[k - 1][1]);
    return w <= ETROIT ? w : lerpv(ETROIT, w, doux((s - 120) / 130));
  });
}

/** The traces as their file holds them. The ground must be installed, without pistes. */
export function dessinePistes(): TracePiste[] {
  const routes: Route[] = [...PISTES, PUMPTRACK, LIAISON];
  const traces = routes.map((route) => (route === LIAISON ? trace(route, 1e3) : trace(route)));
  const dixieme = (m: number): number => Math.round(m * 10) / 10 + 0;
  return traces.map((points, i) => {
    const piste = PISTES[i];
    const l = piste ? largeurs(traces, i, piste.largeur) : points.map(() => routes[i].largeur);
    const ecrits: TracePiste = points.map(([x, z], k) => [dixieme(x), dixieme(z), dixieme(l[k])]);
    return poseMetaPiste(ecrits, { nom: routes[i].nom, couleur: piste?.couleur });
  });
}

function plaqueDeGlace([x, z, rad]: (typeof GLACE)[number]) {
  const place = (m: number): number => +enCarte(m).toFixed(5);
  return { u: place(x), v: place(z), rad };
}

export async function fabrique(ecris: Ecris): Promise<void> {
  reliefPistesCuitInjecte(null, 0, 0);
  await chargeSol();
  const pistes = dessinePistes();
  const courses = dessineCourses();
  // One trace, race or disc a line: a moved point shows as one changed line.
  const ecrisJson = (nom: string, lignes: readonly unknown[]): void =>
    ecris(`${DOSSIER}/${nom}.json`, jsonEnLignes(lignes));
  ecrisJson('pistes', pistes);
  ecrisJson('courses', courses);
  ecrisJson('filets-gomme', dessineFilets(pistes, courses));
  ecrisJson('glace', GLACE.map(plaqueDeGlace));
}
