// Line of the trick score, under the result of a descent or of a race.
import { element, image } from '../../commun/elements';
import { MED_ICONE, MED_NOM, medailleScore, medScoreProchaine } from './medailles';

export interface ResultatFigures {
  actif: boolean;
  /** Points of this descent. */
  score: number;
  /** Record of the game, which may already hold this score. */
  record: number;
  /** This descent beat the record that stood at its start, or equalled it. */
  neuf: boolean;
  egal?: boolean;
}

/** Writes the line into `el`, and hides it when there is nothing to tell. */
export function afficheResultatFigures(el: HTMLElement | null, r: ResultatFigures): void {
  if (!el) return;
  const meilleur = Math.max(r.record, r.score);
  const visible = r.actif && meilleur > 0;
  el.style.display = visible ? '' : 'none';
  el.replaceChildren();
  if (!visible) return;

  const icone = image('./assets/img/Icn/tricks.png');
  el.append(icone, 'Figures\u00a0: ', element('b', 'fgScore', String(r.score)), ' pts');

  const medaille = medailleScore(r.score);
  if (medaille) {
    el.append(' · ', image(MED_ICONE[medaille]), element('b', 'fgScore', MED_NOM[medaille]));
  }

  const ancien = r.egal ? 'RECORD ÉGALÉ' : `record\u00a0: ${meilleur}`;
  const record = r.neuf
    ? element('b', 'fgRecord neuf', 'NOUVEAU RECORD')
    : element('span', 'fgRecord', ancien);
  el.append(' · ', record);

  const prochaine = medScoreProchaine(r.score);
  if (!medaille && prochaine && r.score > 0) {
    const nom = MED_NOM[prochaine.nom].toLowerCase();
    el.append(element('div', 'fgReste', `${prochaine.reste} pts avant le ${nom}`));
  }
}
