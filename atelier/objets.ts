// Draws the first placed objects of the mountain from the tables in `objets/`. Their file is committed,
// and what play reads: whoever places objects by hand does so there.
//   npm run atelier -- objets
import { enCarte } from '../commun/coordonnees';
import type { objetPose } from '../etat/etat-objets';
import { jsonEnLignes } from '../outils/ecriture';
import { tracesLues } from '../terrain/pistes/pistes';
import { SECTEURS_DECOR_ACTIFS } from '../terrain/secteurs/decors-experimentaux';
import type { Ecris } from './atelier';
import { lisCourses } from './courses';
import { FICHIER_OBJETS } from './maisons';
import { chargeMontagne, lisJson } from './montagne';
import { creeFeuille, type Objet } from './objets/feuille';
import { jeu, troncs } from './objets/jeu';
import { nature } from './objets/nature';
import { reperes } from './objets/reperes';
import { ENABLE_TRONCS_SEMES, semeTroncsEtTours } from './objets/semis';
import { sommet } from './objets/sommet';
import { villages } from './objets/villages';
import { voiesAVisage } from './visages';

export const entrees: string[] = [];
export const sorties = [FICHIER_OBJETS];

function enregistrement({ t, x, z, s = 1, r = 0, k }: Objet): objetPose {
  return {
    t,
    u: +enCarte(x).toFixed(7),
    v: +enCarte(z).toFixed(7),
    s: +s.toFixed(7),
    r: +r.toFixed(7),
    ...(k && { k }),
  };
}

export async function fabrique(ecris: Ecris): Promise<void> {
  await chargeMontagne();
  const pistes = tracesLues(lisJson('pistes'));
  const courses = lisCourses();
  const feuille = creeFeuille(pistes, courses);
  // What must stand where it is comes first; what is sown keeps off it.
  reperes(feuille);
  jeu(feuille, pistes, courses);
  sommet(feuille);
  villages(feuille);
  if (ENABLE_TRONCS_SEMES) semeTroncsEtTours(feuille, pistes);
  else troncs(feuille);
  nature(feuille, voiesAVisage(pistes, courses));
  console.log(`${feuille.objets.length} objets`);
  ecris(
    FICHIER_OBJETS,
    jsonEnLignes({
      v: 1,
      savedAt: '2026-09-28T19:07:22.934Z',
      secteursEdites: SECTEURS_DECOR_ACTIFS,
      objects: feuille.objets.map(enregistrement),
    }),
  );
}
