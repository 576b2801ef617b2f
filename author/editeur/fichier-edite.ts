// The mountain's file while an author edits it. Only what he touches is written anew: a line whose object
// doesn't show (its model is missing, a sector is off, a fire burns by itself), and all that only other
// tools know, go back as they were read.

import { editObjects, type objetPose, type recObjet } from '../../etat/etat-objets';
import { SCULPTS, sculptPose, sculptsSans } from '../../terrain/hauteurs/sculptures';
import { genre } from '../../terrain/objets/genres';
import { SECTEURS_DECOR_ACTIFS } from '../../terrain/secteurs/decors-experimentaux';
import { objetExact } from '../../world/objets/fichier-montagne';
import { type FichierMontagne, objetsDe } from '../../world/objets/objets-precharges';

export interface FichierEdite {
  lu: FichierMontagne;
  /** Objects that stand on the mountain, by the line that they were read from. */
  lignes: Map<number, recObjet>;
  /** Those whose line no longer says where and how they stand. */
  touches: Set<recObjet>;
}

const liste = (v: unknown): unknown[] => (Array.isArray(v) ? v : []);

function estPose({ type, u, v }: recObjet, objet: objetPose | undefined): boolean {
  // A sled may have pushed a log meanwhile.
  return objet?.t === type && (genre(type).tronc === true || (objet.u === u && objet.v === v));
}

/**
 * Finds the line of each placed object; null when some stand on the mountain that the file doesn't
 * place, because it has changed since the mountain was built.
 */
export function suitFichier(lu: FichierMontagne): FichierEdite | null {
  const secteursEdites = [...liste(lu.secteursEdites), ...SECTEURS_DECOR_ACTIFS];
  const poses = liste(lu.objects).map((o) => objetsDe({ objects: [o], secteursEdites })[0]);
  // Sectors that the file hasn't taken over yet add theirs behind.
  const ajouts = objetsDe(lu).slice(poses.filter(Boolean).length);
  const lignes = new Map<number, recObjet>();
  let suivante = 0;
  for (const rec of editObjects) {
    const ligne = poses.findIndex((o, i) => i >= suivante && estPose(rec, o));
    if (ligne >= 0) {
      lignes.set(ligne, rec);
      suivante = ligne + 1;
    } else if (!ajouts.some((o) => estPose(rec, o))) return null;
  }
  return { lu, lignes, touches: new Set() };
}

function ligneTouchee(lue: unknown, rec: recObjet): objetPose {
  const { k: _k, p: _p, l: _l, ...reste } = lue as objetPose;
  return { ...reste, ...objetExact(rec) };
}

/** The file as it is to be saved. */
export function fichierASauver({ lu, lignes, touches }: FichierEdite, savedAt: string): object {
  const debout = new Set(editObjects);
  const objects = liste(lu.objects).flatMap((lue, i) => {
    const rec = lignes.get(i);
    if (!rec) return [lue];
    if (!debout.has(rec)) return [];
    return [touches.has(rec) ? ligneTouchee(lue, rec) : lue];
  });
  const connus = new Set(lignes.values());
  const nouveaux = editObjects.filter((rec) => !connus.has(rec)).map(objetExact);
  // Behind the last line, git would also show the comma that it gets.
  objects.splice(Math.max(0, objects.length - 1), 0, ...nouveaux);
  const secteursEdites = [...new Set([...liste(lu.secteursEdites), ...SECTEURS_DECOR_ACTIFS])];
  const sculpts = [...liste(lu.sculpts), ...sculptsSans(SCULPTS, lu.sculpts).map(sculptPose)];
  const ecrit = { savedAt, secteursEdites, ...(sculpts.length && { sculpts }) };
  // Twice: first for their place in the file, then for what they say.
  return { v: 1, ...ecrit, ...lu, ...ecrit, objects };
}
