// Rows of the plan's lists: places to travel to, and riddles. Each carries its number in `data-k`.
import { element, image } from '../../commun/elements';
import {
  carteCoursesListe,
  type Destination,
  medDeVoyage,
  voyIcone,
} from '../../modes/descentes/voyages';
import { CHASSE_POS, chasseIndice } from '../../modes/progres/etoiles-placement';
import { etatChasse } from '../../modes/progres/etoiles-trouvees';
import { ETOILE_ICN } from '../../modes/progres/hud-etoiles';
import { MED_ICONE, MED_NOM } from '../../modes/progres/medailles';

const ICONES = './assets/img/Icn/';

const FAMILLES: Record<Destination['fam'], string> = {
  course: '🏁 Courses',
  sommet: '🏔️ Downhills',
};

function rang(classe: string, k: number, ...contenu: (Node | string)[]): HTMLElement {
  const bouton = element('button', classe, ...contenu);
  bouton.dataset.k = `${k}`;
  // The arrows choose; a row that the mouse has pressed must not answer Enter as well.
  bouton.tabIndex = -1;
  return bouton;
}

/** "Voyage rapide": every destination with its medal and best time. */
export function lignesVoyage(): HTMLElement[] {
  return carteCoursesListe().map((e, k) => {
    const ligne = rang('vRow', k, image(voyIcone(e)), element('span', '', e.nom));
    const medaille = medDeVoyage(e);
    if (medaille) {
      const img = image(MED_ICONE[medaille], MED_NOM[medaille]);
      img.title = `Médaille : ${MED_NOM[medaille]}`;
      ligne.append(img);
    }
    if (e.rec) ligne.append(element('small', '', e.rec));
    return ligne;
  });
}

/** The same places while a time runs, by family. */
export function lignesCourses(): HTMLElement[] {
  return carteCoursesListe().flatMap((e, k, tous) => {
    const nom = element('span', '', e.nom, element('small', '', e.detail));
    const rec = e.rec
      ? element('b', '', image(`${ICONES}ghost-96.png`), e.rec)
      : element('i', '', 'aucun temps');
    const ligne = rang('cRow', k, image(voyIcone(e)), nom, rec);
    return tous[k - 1]?.fam === e.fam ? [ligne] : [element('h4', '', FAMILLES[e.fam]), ligne];
  });
}

/** Numbers of the stars, those still to be found first. */
export function carteOrdre(masque: string): number[] {
  const tous = [...masque].map((_, i) => i);
  return [...tous.filter((i) => masque[i] !== '1'), ...tous.filter((i) => masque[i] === '1')];
}

export function lignesIndices(): HTMLElement[] {
  const masque = etatChasse.chasseMask;
  return carteOrdre(masque).flatMap((i) => {
    if (!CHASSE_POS[i]) return [];
    const texte = element('span', '', chasseIndice(i));
    const ligne = rang('cRow indice', i, element('b', '', `${i + 1}`), texte);
    if (masque[i] === '1') {
      ligne.classList.add('trouve');
      ligne.append(image(ETOILE_ICN, 'trouvée'));
    }
    return [ligne];
  });
}
