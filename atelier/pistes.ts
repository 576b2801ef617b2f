// Draws the pistes and the races from the table of places: their files, what flattens the ground
// under them, and the map that the snow reads. Checks that the mountain can be ridden.
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { worldMeters } from '../commun/coordonnees';
import { elevAt } from '../terrain/hauteurs/mountain';
import { reliefPistesCuitInjecte } from '../terrain/hauteurs/relief-pistes-cuit';
import { largeursSures } from '../world/pistes/largeur';
import { poseMetaPiste, type TracePiste } from '../world/pistes/pistes';
import { lapAt, pentePlateAt, rocheAt } from '../world/roche/roche';
import { dessineCarte } from './carte-pistes';
import { surTousLesCoeurs } from './coeurs';
import { controle } from './controle-pistes';
import { dessineCourses } from './courses';
import { dessineFilets } from './filets';
import { dessineForet } from './foret';
import { ecrisPng } from './images/png';
import { GLACE, LIAISON, PISTES, PUMPTRACK, type Route, trace } from './lieux';
import { chargeSol, type SolPartage } from './montagne';
import { dessineSillons } from './neige-damee';
import { dessinePlan } from './plan';
import { DOSSIER, ecrisImage } from './produits';
import { doux } from './relief';
import { AMPLITUDE, N, type TravailRelief } from './relief-pistes';

const SILLONS = 'en-ligne/assets/img/Textures/Neige-damee/1K-snow_4_normal.png';
const PLAN = '.cache/montagne.png';
export const nom = 'pistes';
export const entrees = ['sol.png', 'sol.json'].map((f) => `${DOSSIER}/${f}`);
const FICHIERS = [
  'pistes.json',
  'courses.json',
  'filets-gomme.json',
  'glace.json',
  'pistes.png',
  'foret.png',
  'relief-pistes-cuit.png',
  'relief-pistes-cuit.json',
];
export const sorties = [...FICHIERS.map((f) => `${DOSSIER}/${f}`), SILLONS, PLAN];

/** Narrowest piste, and width of the way through the start arches. */
const ETROIT = 19;

function roche(x: number, z: number): boolean {
  const u = x / worldMeters + 0.5;
  const v = z / worldMeters + 0.5;
  const pente = pentePlateAt(elevAt, u, v, worldMeters);
  return rocheAt(Math.hypot(x, z) / 2500, pente, lapAt(elevAt, u, v, worldMeters)) > 0.5;
}

/** Widths of a named piste: as in the table where the ground allows, narrow at its top. */
function largeurs(traces: TracePiste[], i: number, max: number): number[] {
  const points = traces[i];
  const reglages = { max, min: Math.min(ETROIT, max) };
  const sures = largeursSures(
    elevAt,
    worldMeters,
    traces,
    i,
    0,
    points.length - 1,
    roche,
    reglages,
  );
  let s = 0;
  return sures.map((w, k) => {
    if (k) s += Math.hypot(points[k][0] - points[k - 1][0], points[k][1] - points[k - 1][1]);
    return w <= ETROIT ? w : ETROIT + (w - ETROIT) * doux((s - 120) / 130);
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

/** One trace, race or disc a line: a moved point shows as one changed line. */
function ecrisJson(fichier: string, lignes: readonly unknown[]): void {
  const texte = lignes.map((l) => JSON.stringify(l)).join(',\n');
  writeFileSync(`${DOSSIER}/${fichier}.json`, `[\n${texte}\n]\n`);
}

/** Writes the correction of the ground under the pistes, and installs it. */
async function cuitRelief(sol: SolPartage, pistes: TracePiste[]): Promise<void> {
  const travail: TravailRelief = { sol, pistes, sortie: new SharedArrayBuffer(2 * N * N) };
  await surTousLesCoeurs('atelier/relief-pistes-travail.ts', travail);
  const delta = new Int16Array(travail.sortie);
  const px = new Uint8Array(3 * N * N);
  let [min, max] = [0, 0];
  for (let k = 0; k < delta.length; k++) {
    const code = delta[k] + 32768;
    px[3 * k] = code >> 8;
    px[3 * k + 1] = code & 255;
    min = Math.min(min, delta[k]);
    max = Math.max(max, delta[k]);
  }
  const metres = (code: number): number => +((code * AMPLITUDE) / 32767).toFixed(3);
  ecrisImage('relief-pistes-cuit', px, {
    amp: AMPLITUDE,
    min: metres(min),
    max: metres(max),
    version: 'relief-definitif',
  });
  reliefPistesCuitInjecte(delta, N, AMPLITUDE);
}

function plaqueDeGlace([x, z, rad]: (typeof GLACE)[number]) {
  const place = (m: number): number => +(0.5 + m / worldMeters).toFixed(5);
  return { u: place(x), v: place(z), rad };
}

export async function fabrique(): Promise<void> {
  reliefPistesCuitInjecte(null, 0, 0);
  const sol = await chargeSol();
  const pistes = dessinePistes();
  const courses = dessineCourses();
  ecrisJson('pistes', pistes);
  ecrisJson('courses', courses);
  ecrisJson('filets-gomme', dessineFilets(pistes, courses));
  ecrisJson('glace', GLACE.map(plaqueDeGlace));

  await cuitRelief(sol, pistes);
  const releve = controle(pistes, courses);
  const carte = dessineCarte(pistes);
  mkdirSync(dirname(SILLONS), { recursive: true });
  writeFileSync(SILLONS, dessineSillons());
  writeFileSync(`${DOSSIER}/pistes.png`, ecrisPng(carte.px, carte.n, 4));
  writeFileSync(`${DOSSIER}/foret.png`, dessineForet(pistes, courses));
  writeFileSync(PLAN, dessinePlan(pistes, courses, releve.etoiles));
  console.log(releve.texte);
}
