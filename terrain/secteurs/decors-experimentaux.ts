// Which sectors add objects, and how those join an edit file. Once a file has been saved with a
// sector, its own records are the truth for that sector, even when the author removed them all.

import type { objetPose } from '../../etat/etat-objets';
import { migreMuretAlpage } from '../objets/muret-horizontal';
import { ENABLE_LISIERES_NARRATIVES, lisiereObjets } from './lisieres-narratives';
import {
  ENABLE_CARRIERE,
  ENABLE_CIRQUE_OBSERVATOIRE,
  ENABLE_CRETE_ALPAGE,
  ENABLE_GLACIER_SUSPENDU,
  ENABLE_SECTEUR_DAVORIZ,
  OBJETS_CARRIERE,
  OBJETS_CRETE,
} from './secteurs';

type Ajout = (objets: objetPose[]) => objetPose[];

const rien: Ajout = (objets) => objets;
const lisiere =
  (lieu: string): Ajout =>
  (objets) =>
    lisiereObjets(objets, lieu);

/** Name, whether it is on, what it adds. The order is that of the added objects. */
const SECTEURS: readonly [nom: string, actif: boolean, ajoute: Ajout][] = [
  ['davoriz', ENABLE_SECTEUR_DAVORIZ, rien],
  ['cirque-observatoire', ENABLE_CIRQUE_OBSERVATOIRE, rien],
  ['crete-alpage', ENABLE_CRETE_ALPAGE, (objets) => [...objets, ...OBJETS_CRETE]],
  ['glacier-suspendu', ENABLE_GLACIER_SUSPENDU, rien],
  ['carriere', ENABLE_CARRIERE, (objets) => [...objets, ...OBJETS_CARRIERE]],
  ['lisiere-davoriz', ENABLE_LISIERES_NARRATIVES && ENABLE_SECTEUR_DAVORIZ, lisiere('davoriz')],
  ['lisiere-cirque', ENABLE_LISIERES_NARRATIVES && ENABLE_CIRQUE_OBSERVATOIRE, lisiere('cirque')],
  ['lisiere-alpage', ENABLE_LISIERES_NARRATIVES && ENABLE_CRETE_ALPAGE, lisiere('alpage')],
  ['lisiere-glacier', ENABLE_LISIERES_NARRATIVES && ENABLE_GLACIER_SUSPENDU, lisiere('glacier')],
  ['lisiere-carriere', ENABLE_LISIERES_NARRATIVES && ENABLE_CARRIERE, lisiere('carriere')],
];

/** Names of the sectors that are on; every saved edit file carries them. */
export const SECTEURS_DECOR_ACTIFS: readonly string[] = SECTEURS.filter(([, actif]) => actif).map(
  ([nom]) => nom,
);

const RETIRE = /^glb:alpage-\d+-batiment\.glb$/i;
const ANCIEN_FRONT = 'glb:Carriere-front-building.glb';

/** An author's list without retired models, renamed ones under their new name. */
export function objetsAuteur(objets: unknown): objetPose[] {
  if (!Array.isArray(objets)) return [];
  return (objets as objetPose[])
    .filter((o) => !RETIRE.test(o.t))
    .map((o) => (o.t === ANCIEN_FRONT ? { ...o, t: 'glb:roche.glb' } : migreMuretAlpage(o)));
}

/** Objects of an edit file, with those of every sector that the file has not taken over. */
export function decorExperiments(objets: unknown, secteursEdites?: unknown): objetPose[] {
  let liste = objetsAuteur(objets);
  const edites = new Set<unknown>(Array.isArray(secteursEdites) ? secteursEdites : []);
  for (const { secteur } of liste) if (secteur) edites.add(secteur);
  for (const [nom, actif, ajoute] of SECTEURS) {
    if (actif && !edites.has(nom)) liste = ajoute(liste);
  }
  return liste;
}

/** Models that the sectors place: baked shadows depend on them. */
export const DECOR_SOURCES: readonly { url: string; obligatoire: boolean }[] = [
  'muret-slides.glb',
  'Carriere-paroi-building.glb',
  'Rocks-neige-01.glb',
  'Tas-de-bois-01.glb',
  'Tas-de-bois-02.glb',
].map((nom) => ({ url: `./assets/models/custom/${nom}`, obligatoire: true }));

const OMBRES = /^\.\/assets\/(?=img\/Ombres\/|img\/Relief\/ombres-cuites\.|models\/ciel-objets\.)/;
const CUISSONS =
  /^\/api\/(?=(ombres-tuile-save|ombres-tuiles-meta|ombres-cuites-save|ciel-objets-save)(\?|$))/;

/** Address of a baked-shadow file: shadows follow the relief and lie in its folder. */
export function decorAsset(url: string): string {
  return url.replace(OMBRES, './assets/relief/');
}

/** Address to which the author's tools send a baked shadow. */
export function decorCuisson(url: string): string {
  return url.replace(CUISSONS, '/api/relief/');
}
