// Reads the placed objects before the decor is seeded, so that nothing grows inside them.
import type { Object3D } from 'three';
import { worldMeters } from '../../commun/coordonnees';
import { type objetPose, placedObjs } from '../../etat/etat-objets';
import { retoucheReady } from '../../terrain/hauteurs/retouche';
import { solReady } from '../../terrain/hauteurs/sol';
import { prepareBarresDepuisDonnees } from '../../terrain/rochers/barres-rocheuses';
import { decorExperiments } from '../../terrain/secteurs/decors-experimentaux';
import { rayonEvitementM } from './evitement';
import { edMigreTypes, MAP_FILE, objetsLus } from './fichier-montagne';
import { edLoadCustom } from './modeles-custom';
import { objetsGeneresInjecte } from './objets-generes-editables';

export interface FichierMontagne {
  objects?: unknown;
  secteursEdites?: unknown;
  objetsGeneres?: unknown;
  sculpts?: unknown;
}

/** An edit file as it stands. Fails when it can't be had or read. */
export async function litFichier(nom: string): Promise<FichierMontagne> {
  const reponse = await fetch(`./edits/${encodeURIComponent(nom)}`, { cache: 'no-store' });
  if (!reponse.ok) throw new Error(`HTTP ${reponse.status}`);
  return (await reponse.json()) ?? {};
}

/** Placed objects of an edit file's content, in their current types. */
export function objetsDe({ objects, secteursEdites }: FichierMontagne): objetPose[] {
  if (!Array.isArray(objects)) return [];
  return edMigreTypes(decorExperiments(objetsLus(objects), secteursEdites));
}

/** Objects of an edit file. Fails when the file can't be had or read. */
export async function litMontagne(nom: string): Promise<objetPose[]> {
  return objetsDe(await litFichier(nom));
}

async function litModele(type: string): Promise<Object3D> {
  const modele = await edLoadCustom(type.slice('glb:'.length));
  if (!modele) throw new Error('Terrassement : modèle de carrière illisible');
  return modele;
}

/**
 * Fills `placedObjs` from the mountain's edit file, takes over what it changes on seeded objects, and
 * shapes the ground for its rocks. Never fails; call it before the world is built.
 */
export async function chargeObjetsPoses(): Promise<void> {
  placedObjs.length = 0;
  objetsGeneresInjecte(null);
  try {
    const fichier = await litFichier(MAP_FILE);
    objetsGeneresInjecte(fichier.objetsGeneres);
    const objets = objetsDe(fichier);
    for (const { t, u, v, s = 1 } of objets) {
      placedObjs.push({ u, v, t, s, rayon: rayonEvitementM(t, s) / worldMeters });
    }
    // Rocks shape the ground that they read.
    await Promise.all([solReady(), retoucheReady()]);
    await prepareBarresDepuisDonnees(objets, litModele);
  } catch (e) {
    console.warn('[évitement / terrassement] préchargement incomplet', e);
  }
}
