// Reads the placed objects before the decor is seeded, so that nothing grows inside them.
import { worldMeters } from '../../commun/coordonnees';
import { decorExperiments } from '../../terrain/secteurs/decors-experimentaux';
import { _placedObjs, type objetPose } from './etat-objets';
import { rayonEvitementM } from './evitement';
import { _edMigreTypes, MAP_FILE, objetsLus } from './fichier-montagne';

/** Objects of an edit file, in their current types. Fails when the file can't be had or read. */
export async function litMontagne(nom: string): Promise<objetPose[]> {
  const reponse = await fetch(`./edits/${encodeURIComponent(nom)}`, { cache: 'no-store' });
  if (!reponse.ok) throw new Error(`HTTP ${reponse.status}`);
  const fichier: { objects?: unknown; secteursEdites?: unknown } | null = await reponse.json();
  if (!Array.isArray(fichier?.objects)) return [];
  return _edMigreTypes(decorExperiments(objetsLus(fichier.objects), fichier.secteursEdites));
}

/** Fills `_placedObjs` from the mountain's edit file. Never fails; call it before the world is built. */
export async function chargeObjetsPoses(): Promise<void> {
  _placedObjs.length = 0;
  try {
    for (const { t, u, v, s = 1 } of await litMontagne(MAP_FILE)) {
      _placedObjs.push({ u, v, t, s, _r: rayonEvitementM(t, s) / worldMeters });
    }
  } catch (e) {
    console.warn('[évitement / terrassement] préchargement incomplet', e);
  }
}
