// Bakes what pistes and races need: level ground under them, the map that the snow reads, and the
// forest around them. Checks that the mountain can be ridden.
import { reliefPistesCuitInjecte } from '../terrain/hauteurs/relief-pistes-cuit';
import { plaquesLues } from '../terrain/neige/glace-facteur';
import { type TracePiste, tracesLues } from '../terrain/pistes/pistes';
import type { Ecris } from './atelier';
import { dessineCarte } from './carte-pistes';
import { surTousLesCoeurs } from './coeurs';
import { controle } from './controle-pistes';
import { lisCourses } from './courses';
import { dessineForet, ETOILES, lisEtoiles } from './foret';
import { ecrisPng } from './images/png';
import { MAISONS } from './maisons';
import { chargeSol, lisJson, type SolPartage } from './montagne';
import { dessinePlan } from './plan';
import { DOSSIER, ecrisImage } from './produits';
import { TREMPLINS } from './receptions';
import { AMPLITUDE, N, type TravailRelief } from './relief-pistes';

const PLAN = '.cache/montagne.png';
const LUS = ['sol.png', 'sol.json', 'pistes.json', 'courses.json', 'glace.json'];
export const entrees = [...LUS.map((f) => `${DOSSIER}/${f}`), MAISONS, TREMPLINS, ETOILES];
const FICHIERS = ['pistes.png', 'foret.png', 'relief-pistes-cuit.png', 'relief-pistes-cuit.json'];
export const sorties = [...FICHIERS.map((f) => `${DOSSIER}/${f}`), PLAN];

/** Writes the correction of the ground under the pistes, and installs it. */
async function cuitRelief(ecris: Ecris, sol: SolPartage, pistes: TracePiste[]): Promise<void> {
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
  ecrisImage(ecris, 'relief-pistes-cuit', px, {
    amp: AMPLITUDE,
    min: metres(min),
    max: metres(max),
    version: 'relief-definitif',
  });
  reliefPistesCuitInjecte(delta, N, AMPLITUDE);
}

export async function fabrique(ecris: Ecris): Promise<void> {
  reliefPistesCuitInjecte(null, 0, 0);
  const sol = await chargeSol();
  const pistes = tracesLues(lisJson('pistes'));
  const courses = lisCourses();

  await cuitRelief(ecris, sol, pistes);
  const releve = controle(pistes, courses, plaquesLues(lisJson('glace')));
  const carte = dessineCarte(pistes);
  ecris(`${DOSSIER}/pistes.png`, ecrisPng(carte.px, carte.n, 4));
  ecris(`${DOSSIER}/foret.png`, dessineForet(pistes, courses, lisEtoiles()));
  ecris(PLAN, dessinePlan(pistes, courses, releve.etoiles));
  console.log(releve.texte);
  // Whoever moved a piste by hand still gets to ride it; `npm test` is what refuses it.
  if (releve.fautes.length) console.warn(`  À revoir :\n    ${releve.fautes.join('\n    ')}`);
}
