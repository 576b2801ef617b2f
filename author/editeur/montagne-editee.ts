// What an author does to the mountain from inside the game: he raises and digs the ground, places, moves
// and removes objects, and saves them. The rest of the game learns of it when he is done.

import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { editObjects, type recObjet } from '../../etat/etat-objets';
import { marquesReposees } from '../../modes/courses/courses-chargement';
import { preloadNatureModels } from '../../ride/modeles/models';
import {
  rebuildTerrain,
  resetSculpt,
  sculptApplyRegion,
} from '../../terrain/dessin/geometrie-terrain';
import { SCULPTS, saveSculpts, sculptsLus, sculptsSans } from '../../terrain/hauteurs/sculptures';
import { solMeta } from '../../terrain/hauteurs/sol';
import { estTremplin } from '../../terrain/objets/tremplin';
import { bougeRacine, retireRacine } from '../../world/decor/decor-regroupe';
import { reseatSummitDecor } from '../../world/decor/decor-sommet';
import { edPlaceRec } from '../../world/objets/assise-objets';
import { loadMountainFile, objetsChanges } from '../../world/objets/chargement-montagne';
import { MAP_FILE, saveEditorObjects } from '../../world/objets/fichier-montagne';
import { edLoadCustom } from '../../world/objets/modeles-custom';
import { edDeleteRec, spawnEditorObject } from '../../world/objets/objets-poses';
import { litFichier } from '../../world/objets/objets-precharges';
import { fichiersDuType } from '../../world/objets/objets-types';
import { habilleTremplins } from '../../world/objets/tremplins-neige';
import { nonEnregistre } from '../travail';
import { enregistreCouche } from './enregistrement-editeur';
import { type FichierEdite, fichierASauver, suitFichier } from './fichier-edite';

/** The file whose objects stand on the mountain. Nothing can be saved before it was read. */
let fichier: FichierEdite | null = null;

/** Something has changed that the rest of the game doesn't know yet. */
let perime = false;

function change(): void {
  perime = true;
  nonEnregistre('editeur', true);
}

/**
 * Lets the game go on among what has changed: walls, rails, smoke, what is drawn in lots, and what stands
 * or hangs on something else.
 */
export function montagneReprise(): void {
  if (!perime) return;
  objetsChanges();
  marquesReposees();
  perime = false;
}

/** Raises the ground by `str` metres at a map point, and less up to `r` metres around; negative digs. */
export function sculptDab(u: number, v: number, r: number, str: number): void {
  SCULPTS.push({ wx: wX(u), wz: wZ(v), r2: r * r, str, u, v, r });
  sculptApplyRegion(wX(u), wZ(v), r);
}

/** Ends a stroke: light, store and what stands on the summit follow the new ground. */
export function sculptFinish(): void {
  rebuildTerrain();
  saveSculpts();
  reseatSummitDecor();
}

function assied(rec: recObjet): void {
  edPlaceRec(rec);
  bougeRacine(rec.root);
  rec.emprise = undefined;
}

/** One whole stroke, with all that stands on it. */
export function sculpte(u: number, v: number, r: number, str: number): void {
  sculptDab(u, v, r, str);
  sculptFinish();
  const pres = (o: recObjet): boolean => Math.hypot(o.u - u, o.v - v) * worldMeters < 3 * r;
  editObjects.filter(pres).forEach(assied);
  habilleTremplins();
  change();
}

/** Sets an object where and how its record says now. */
export function objetBouge(rec: recObjet): void {
  assied(rec);
  // The snow of ramps is a piece of the terrain.
  if (estTremplin(rec.type)) habilleTremplins();
  fichier?.touches.add(rec);
  change();
}

export function objetRetire(rec: recObjet): void {
  edDeleteRec(rec);
  retireRacine(rec.root);
  if (estTremplin(rec.type)) habilleTremplins();
  change();
}

/** Loads what objects of a type are copied from. */
export async function modelesPrets(types: readonly string[]): Promise<void> {
  await Promise.all([...types.flatMap(fichiersDuType).map(edLoadCustom), preloadNatureModels()]);
}

/** A new object on the mountain; null when its model can't be had. */
export function objetPlace(
  t: string,
  place: { u: number; v: number },
  s: number,
  r = 0,
  k = 0,
): recObjet | null {
  const rang = editObjects.length;
  spawnEditorObject({ t, ...place, s, r, k });
  // Characters join the others by themselves.
  const rec = editObjects[rang];
  if (!rec) return null;
  if (estTremplin(t)) habilleTremplins();
  change();
  return rec;
}

/** Replaces all that stands on the mountain by what a file holds. Fails when it can't be read. */
export async function montagneChargee(nom: string): Promise<void> {
  const lu = await litFichier(nom);
  if (SCULPTS.length) resetSculpt();
  const sculpts = sculptsSans(sculptsLus(lu.sculpts), solMeta()?.sculpts);
  for (const { u, v, r, str } of sculpts) sculptDab(u, v, r, str);
  if (sculpts.length) sculptFinish();
  await loadMountainFile(nom);
  fichier = suitFichier(lu);
  perime = true;
  nonEnregistre('editeur', false);
}

/** Reads the game's own mountain, which stands already. Fails when that can't be done. */
export async function montagneSuivie(): Promise<void> {
  fichier ??= suitFichier(await litFichier(MAP_FILE));
  // Somebody has written it meanwhile.
  if (!fichier) await montagneChargee(MAP_FILE);
}

/** Saves the mountain under a name without ".json". Fails with the reason when it isn't safe on the disk. */
export async function montagneSauvee(nom: string): Promise<void> {
  // What couldn't be read isn't empty: saving would erase it.
  if (!fichier) throw new Error(`${MAP_FILE} n’a pas pu être lu`);
  const { lu, lignes, touches } = fichier;
  saveEditorObjects();
  const savedAt = new Date().toISOString();
  await enregistreCouche({
    url: `./api/editor-save?name=${encodeURIComponent(nom)}`,
    encode: () => JSON.stringify(fichierASauver({ lu, lignes, touches }, savedAt)),
    confirme: (inchange) => nonEnregistre('editeur', !inchange),
  });
}
