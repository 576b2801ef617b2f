// Chain of tricks of a descent. It opens with the first figure, stays open in the air and on a
// rail, and is banked once the sled has ridden on the snow for a moment. A hit loses what is open,
// never what is banked.
import { playPoof } from '../../audio/sons-luge';
import { duPas } from '../../commun/essai';
import { showSaveToast } from '../../commun/message';
import { muet } from '../../commun/muet';
import { compteS, etatLuge, lugeEcrite } from '../../etat/etat-luge';
import { oeAllume, oeEteint } from '../vol/ollie-effet';
import { etatGap, gapRaz, reglages as reglagesGap } from './gap-jeu';
import {
  airCompte,
  chaine,
  type Figure,
  nomFigures,
  pointsFigure,
  pointsGap,
  type ResultatChaine,
} from './tricks';

export const reglages = {
  /** Off, nothing scores and the counter is hidden. */
  ENABLE_TRICK_SCORE: true,
  /** Seconds on the snow after which the chain is banked. */
  COMBO_GRACE: 0.9,
  /** A score above the record is saved with the game. */
  ENABLE_RECORD_FIGURES_SAUVE: true,
};

/** Where the store keeps the record, as decimal text. */
export const CLE_RECORD = 'crivane.tricksBest';

export const etatChaine = duPas({
  combo: [] as Figure[],
  /** Seconds on the snow until the chain is banked. */
  comboT: 0,
  /** One of its figures was made backwards. */
  comboSw: false,
  /** For the pop-up, until the next image. */
  aMontrer: null as { r: ResultatChaine; fini: boolean } | null,
});

export const AIR_GARDE = 60;
/** Seconds of the last flights, for authors. */
export const airLog: number[] = [];

/** What the chain needs of the saved game. */
export interface ContexteChaine {
  /** The game holds something that isn't saved. */
  aSauver(): void;
}

let contexte: ContexteChaine | undefined;

export function chaineInstalle(c: ContexteChaine): void {
  contexte = c;
}

function videChaine(): void {
  etatChaine.combo.length = 0;
  etatChaine.comboSw = false;
  etatChaine.comboT = 0;
}

/** Adds a figure to the open chain; one that is worth nothing changes nothing. */
export function trickAjoute(f?: Figure | null): void {
  const points = pointsFigure(f);
  if (!reglages.ENABLE_TRICK_SCORE || !f || points === 0) return;
  const c = etatChaine;
  c.combo.push(f);
  c.comboT = reglages.COMBO_GRACE;
  if (etatLuge.switchOn) c.comboSw = true;
  trickPopMaj(chaine(c.combo, { switch: c.comboSw }), false);
  console.log(`[trick] ${nomFigures(f)} → ${points} pts (chaîne de ${c.combo.length})`);
}

/** At a landing, on snow or a rail: pays the obstacles cleared in the flight. */
export function trickGap(): void {
  const { gapM: m, gapN: n, gapEffet: effet, gapBigAir } = etatGap;
  const paye = reglagesGap.ENABLE_GAP_BONUS && n > 0 && !etatLuge.volGache && !gapBigAir;
  gapRaz();
  if (!paye || pointsGap(m) === 0) return;
  trickAjoute({ type: 'gap', m, n });
  if (effet) oeAllume(effet.u, effet.v, effet.sommet);
}

/** Then its time; a rotation of the same landing must be in the chain by now. */
export function trickAir(): void {
  const { started, airT: s, volGache } = etatLuge;
  if (!started || s === 0) return;
  // Paid once, although a flight on a rail ends there and again on the snow.
  lugeEcrite.airT = 0;
  if (volGache) return;
  if (airLog.length >= AIR_GARDE) airLog.shift();
  airLog.push(Math.round(s * 1000) / 1000);
  if (airCompte(s, etatChaine.combo.length === 0, comboDemiTours())) {
    trickAjoute({ type: 'air', s });
  }
}

/** Half-turns that the open chain holds. */
export function comboDemiTours(): number {
  let somme = 0;
  for (const f of etatChaine.combo) if (f.type === 'rot') somme += Math.abs(Math.trunc(f.demi));
  return somme;
}

/** Each step: in the air and on a rail the chain waits, on the snow it runs out. */
export function chainePas(): void {
  const c = etatChaine;
  if (!reglages.ENABLE_TRICK_SCORE || c.combo.length === 0) return;
  if (etatLuge.airborne || etatLuge.slide) c.comboT = reglages.COMBO_GRACE;
  else c.comboT = compteS(c.comboT, -1);
  if (c.comboT <= 0) trickFerme();
}

/** Banks the open chain; `silence`: without pop-up and sound. */
export function trickFerme(silence = false): void {
  const c = etatChaine;
  if (c.combo.length === 0) {
    c.comboSw = false;
    return;
  }
  const r = chaine(c.combo, { switch: c.comboSw });
  videChaine();
  lugeEcrite.score += r.total;
  const { score, scoreRecord } = etatLuge;
  if (reglages.ENABLE_RECORD_FIGURES_SAUVE && score > scoreRecord) contexte?.aSauver();
  if (silence) {
    console.log(`[trick] chaîne close au retour : +${r.total} pts · total ${score}`);
    return;
  }
  const bonus = r.bonus ? ` +${Math.round(r.bonus * 100)}%` : '';
  console.log(`[trick] ${r.nom} = ${r.base} ×${r.mult}${bonus} → ${r.total} pts · total ${score}`);
  trickPopMaj(r, true);
  try {
    playPoof(0.35);
  } catch (e) {
    muet(e, 'tricks:son');
  }
}

/** The next image shows what the chain is worth; `fini`: it is banked. */
export function trickPopMaj(r: ResultatChaine, fini: boolean): void {
  etatChaine.aMontrer = { r, fini };
}

/** Stores the score where it beats the record; false when the store is full. */
export function trickSauveRecord(): boolean {
  const { score, scoreRecord } = etatLuge;
  if (!reglages.ENABLE_TRICK_SCORE || score <= scoreRecord) return true;
  try {
    localStorage.setItem(CLE_RECORD, String(score));
  } catch (e) {
    muet(e, 'tricks.record.ecriture');
    showSaveToast('Record de figures non enregistré', false);
    return false;
  }
  lugeEcrite.scoreRecord = score;
  return true;
}

/** End of a descent: nothing that was earned is lost. */
export function trickBanque(): void {
  if (!reglages.ENABLE_TRICK_SCORE) return;
  trickFerme(true);
  trickSauveRecord();
}

/** Banks the descent's tricks and starts from no score. */
export function trickRepart(): void {
  trickBanque();
  videChaine();
  lugeEcrite.score = 0;
  lugeEcrite.scoreRecordDebut = etatLuge.scoreRecord;
}

/** A hit: the flight under way pays nothing and the open chain is lost. */
export function trickCasse(): void {
  gapRaz();
  oeEteint();
  lugeEcrite.airT = 0;
  lugeEcrite.volGache = true;
  const n = etatChaine.combo.length;
  if (n === 0) return;
  console.log(`[trick] chaîne perdue (${n} figure(s))`);
  videChaine();
}
