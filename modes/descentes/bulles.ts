// Speech bubbles of the characters, at the right edge of the screen. One exchange at a time: whoever
// asks for another meanwhile isn't heard.

import { applyPadGlyphs, hasPad } from '../../commandes/pad-glyphes';
import { element } from '../../commun/elements';
import { muet } from '../../commun/muet';
import { etatJeu } from '../../etat/etat-jeu';

export const reglages = { ENABLE_NPC_BUBBLES: true };

const VU = 'crivane.firstPlayDone';
const VIGNETTES = './assets/img/Vignette-';

/** Portrait and name of each character; the rider is tobrik. */
const PERSONNAGES: Record<string, { vignette: string; nom: string }> = {
  tobrik: { vignette: 'Tobrik', nom: 'Tobrik' },
  mavine: { vignette: 'Mavine', nom: 'Mavine' },
  rudo: { vignette: 'rudo', nom: 'Rudo' },
  pellan: { vignette: 'Pellan', nom: 'Pellan' },
  oskel: { vignette: 'oskel', nom: 'Oskel' },
};

/** Before "!" and "?" stands a space that never breaks the line. */
const NPC_LINES = [
  'Merci Tobrik\u00a0!',
  'Bonne journée Tobrik\u00a0!',
  'À demain Tobrik\u00a0!',
  'Do a kickflip Tobrik\u00a0!',
  'Salut Tobrik\u00a0!',
  'Bonne descente Tobrik\u00a0!',
];
const TOBRIK_LINES = [
  'Merci {n}\u00a0!',
  'Bonne journée {n}\u00a0!',
  'À plus {n}\u00a0!',
  'À demain {n}\u00a0!',
  'Salut {n}\u00a0!',
];

let colonne: HTMLElement | null = null;
let _npcBubbleBusy = false;
/** Number of the exchange on screen; the steps of an older one do nothing. */
let _npcToken = 0;

const auHasard = <T>(liste: readonly T[]): T => liste[Math.floor(Math.random() * liste.length)];
const nomDe = (qui: string): string => PERSONNAGES[qui]?.nom ?? qui;

/** The column of the bubbles, made when somebody first speaks. */
export function npcBox(): HTMLElement {
  if (!colonne) {
    colonne = document.createElement('div');
    colonne.id = 'npcBubbles';
    document.body.append(colonne);
  }
  return colonne;
}

/** A hidden bubble: portrait of `qui` and his words; `reponse` is the rider's side. */
export function npcMakeBubble(qui: string, texte: Replique['texte'], reponse = false): HTMLElement {
  const bulle = document.createElement('div');
  bulle.className = reponse ? 'npcBubble reply' : 'npcBubble';
  const connu = PERSONNAGES[qui];
  if (connu) {
    const portrait = document.createElement('img');
    portrait.className = 'npcVign';
    portrait.alt = '';
    portrait.src = `${VIGNETTES}${connu.vignette}.png`;
    bulle.append(portrait);
  }
  bulle.append(element('div', 'npcTxt', ...[texte].flat()));
  return bulle;
}

/** Lets a bubble slide in, once the page knows where it comes from. */
export function npcShow(bulle: HTMLElement): void {
  requestAnimationFrame(() => requestAnimationFrame(() => bulle.classList.add('show')));
}

interface Replique {
  /** Milliseconds of play from the start of the exchange. */
  a: number;
  qui: string;
  texte: string | (string | Node)[];
  /** Called once the words are on the screen. */
  dite?: () => void;
}

/** Bits of time that a pause takes out of an exchange. */
const TIC_MS = 100;

/** Plays lines in turn; false when somebody speaks already. Nobody speaks or leaves during a pause. */
function echange(repliques: Replique[], fin: number): boolean {
  if (!reglages.ENABLE_NPC_BUBBLES || _npcBubbleBusy) return false;
  _npcBubbleBusy = true;
  const jeton = ++_npcToken;
  const boite = npcBox();
  boite.replaceChildren();
  const puis = (ms: number, fait: () => void): void => {
    const debut = performance.now();
    setTimeout(
      () => {
        if (jeton !== _npcToken) return;
        const reste = etatJeu.paused ? Math.max(ms, TIC_MS) : ms - (performance.now() - debut);
        if (reste > 0) puis(reste, fait);
        else fait();
      },
      Math.min(ms, TIC_MS),
    );
  };
  for (const { a, qui, texte, dite } of repliques) {
    puis(a, () => {
      const bulle = npcMakeBubble(qui, texte, qui === 'tobrik');
      boite.append(bulle);
      npcShow(bulle);
      dite?.();
      applyPadGlyphs();
    });
  }
  puis(fin, () => {
    for (const bulle of boite.children) bulle.classList.remove('show');
  });
  puis(fin + 500, () => {
    boite.replaceChildren();
    _npcBubbleBusy = false;
  });
  return true;
}

/** Ends the exchange at once, whoever is speaking. */
export function npcTais(): void {
  _npcToken++;
  _npcBubbleBusy = false;
  colonne?.replaceChildren();
}

/** What the rider answers to a greeting. */
export function reponseA(qui: string, salut: string): string {
  if (/kickflip/i.test(salut)) return 'Switch tré\u00a0!';
  if (qui === 'mavine' && /^Salut\b/.test(salut)) return 'Salut Mavine';
  return auHasard(TOBRIK_LINES).replace('{n}', nomDe(qui));
}

/** The character `qui` and the rider greet each other. `dite` is called once he was heard. */
export function npcExchange(qui: string, dite?: () => void): void {
  const salut = auHasard(
    qui === 'mavine' ? NPC_LINES.filter((ligne) => !ligne.startsWith('Merci')) : NPC_LINES,
  );
  echange(
    [
      { a: 0, qui, texte: salut, dite },
      { a: 900, qui: 'tobrik', texte: reponseA(qui, salut) },
    ],
    4600,
  );
}

/** Rudo and the rider greet each other. `dite` is called once Rudo was heard. */
export function npcExchangeRudo(dite?: () => void): void {
  echange(
    [
      { a: 0, qui: 'tobrik', texte: 'Yo Rudo\u00a0!' },
      { a: 1000, qui: 'rudo', texte: 'Ça va Tobrik\u00a0! T’as pas vu Vesko\u00a0?', dite },
      { a: 2400, qui: 'tobrik', texte: 'À Hawaï, je crois.' },
    ],
    6200,
  );
}

/** The control that fires the boost: a button of the pad, or a key. */
function commandeBoost(): Node {
  if (!hasPad()) {
    const touche = document.createElement('kbd');
    touche.textContent = 'Maj';
    return touche;
  }
  const bouton = document.createElement('img');
  bouton.className = 'padGlyph';
  bouton.dataset.g = 'rb';
  bouton.alt = 'RB';
  bouton.src = './assets/img/Icn/Xbox/right-bumper.svg';
  return bouton;
}

function dejaVu(): boolean {
  try {
    return localStorage.getItem(VU) === '1';
  } catch (e) {
    muet(e, 'bulles:vu');
    return false;
  }
}

/** Welcome of a player's very first game: what makes a sled fast. */
export function firstPlayHello(): void {
  if (dejaVu()) return;
  const qui = auHasard(['rudo', 'pellan', 'oskel']);
  const merci = `Merci à toi ${nomDe(qui)} ! Et je n’oublie pas les boosts\u00a0`;
  const joue = echange(
    [
      { a: 0, qui, texte: 'Pompe bien Tobrik, tu gagneras de la vitesse !' },
      { a: 1500, qui: 'tobrik', texte: [merci, commandeBoost()] },
    ],
    6400,
  );
  if (!joue) return;
  try {
    localStorage.setItem(VU, '1');
  } catch (e) {
    muet(e, 'bulles:vu');
  }
}
