// The editor's panel: tools, what can be placed, and the numbers of the chosen object. It is drawn anew
// at each change; its buttons say in their data what they do.
import { element } from '../../commun/elements';
import type { recObjet } from '../../etat/etat-objets';
import { feuille } from '../panneau';

/**
 * The message lets clicks through to the picture beneath it. The rules for `hidden` are written
 * out so that no weaker rule that sets `display` can bring a hidden panel back.
 */
const STYLE = `#editeur {
  position: fixed; right: 12px; top: 12px; z-index: 720; width: 308px; max-height: 92vh;
  box-sizing: border-box; overflow-y: auto; padding: 14px; border-radius: 12px;
  background: #120e22e6; color: #fff; font-size: 13px; line-height: 1.4; user-select: none;
}
#editeur[hidden], #editeurMot[hidden] { display: none; }
#editeur header { display: flex; justify-content: space-between; align-items: center; }
#editeur h3 { margin: 12px 0 6px; font-size: 13px; }
#editeur p { margin: 6px 0; opacity: 0.75; font-size: 12px; }
#editeur nav { display: flex; flex-wrap: wrap; gap: 6px; margin: 6px 0; }
#editeur button {
  padding: 6px 10px; border: 1px solid #ffffff2e; border-radius: 8px; background: #ffffff14;
  color: inherit; font: inherit; cursor: pointer; overflow-wrap: anywhere;
}
#editeur button:hover { background: #ffffff2e; }
#editeur button.choisi { border-color: #ffdf9e; color: #ffdf9e; }
#editeur button[data-act="del"] { color: #ffb4b4; border-color: #ffb4b480; }
#editeur button[data-fichier] { width: 100%; text-align: left; }
#editeurMot {
  position: fixed; left: 50%; bottom: 84px; transform: translateX(-50%); z-index: 720;
  padding: 8px 14px; border-radius: 10px; background: #120e22e6; color: #fff; font-size: 13px;
  pointer-events: none;
}`;

/**
 * `outil` is compared with the first member of the pairs in the lists, so for a model it must be
 * `glb:` and its path, not the path alone.
 */
export interface VueEditeur {
  outil: string;
  /** Paths of models that anybody may place. */
  modeles: readonly string[];
  choisi: recObjet | null;
}

/** What a button does: takes a tool, opens a file or acts. */
export type Ordre = { outil?: string; fichier?: string; act?: string };

/**
 * Two rows, because the panel prints a note under each and takes them by index; a third row would
 * not be drawn by itself.
 */
const OUTILS: [outil: string, texte: string][][] = [
  [
    ['select', '👆 Sélection'],
    ['sculpt', '⛏ Sculpter'],
  ],
  [
    ['line:mur', '🧱 Ligne murs'],
    ['line:path', '🛤 Ligne chemins'],
    ['erase', '🧽 Gomme'],
  ],
];

/**
 * Object types travel as `outil`, like the tools above. A type named like a tool would light both
 * buttons and give the same order.
 */
const OBJETS: [type: string, texte: string][] = [
  ['tree', '🌲 Sapin'],
  ['rock', '🪨 Rocher'],
  ['streetlamp2', '🏮 Réverbère'],
  ['mavine', '🧍 Mavine'],
  ['rudo', '🧍 Rudo'],
];

const FIN = '(Maj = pas fin)';
/**
 * The first member goes out as `act`; `del` is also what the style sheet looks for to colour its
 * button red.
 */
const GESTES: [act: string, texte: string, titre: string][] = [
  ['rotL', '⟲', 'Tourner à gauche'],
  ['rotR', '⟳', 'Tourner à droite'],
  ['tiltF', '⭯', `Pencher en avant ${FIN}`],
  ['tiltB', '⭮', `Pencher en arrière ${FIN}`],
  ['rollL', '◐', `Rouler à gauche ${FIN}`],
  ['rollR', '◑', `Rouler à droite ${FIN}`],
  ['tilt0', '⊥', 'Tout redresser (penché + roulis)'],
  ['smaller', '–', 'Plus petit'],
  ['bigger', '+', 'Plus grand'],
  ['del', '🗑 Supprimer', ''],
];

/**
 * The order becomes data attributes: `{ act: 'save' }` gives `data-act="save"`. Callers leave out
 * the keys they don't use, since a dataset turns an undefined value into the text "undefined".
 */
function bouton(texte: string, ordre: Ordre, titre = ''): HTMLElement {
  const b = element('button', '', texte);
  Object.assign(b.dataset, ordre);
  b.title = titre;
  return b;
}

const rangee = (...boutons: HTMLElement[]): HTMLElement => element('nav', '', ...boutons);
const titre = (texte: string): HTMLElement => element('h3', '', texte);
const note = (...texte: (Node | string)[]): HTMLElement => element('p', '', ...texte);

/** File name without folders and ending; one from a subfolder is a landmark of its own. */
function nomModele(chemin: string): string {
  // The first pattern is greedy and cuts up to the last slash: `roches/pic.GLB` gives `pic`.
  const nom = chemin.replace(/^.*\//, '').replace(/\.glb$/i, '');
  return `${chemin.includes('/') ? '🪨' : '📦'} ${nom}`;
}

function partChoix({ outil }: VueEditeur): (liste: [string, string][]) => HTMLElement {
  return (liste) =>
    rangee(
      ...liste.map(([type, texte]) => {
        const b = bouton(texte, { outil: type });
        b.classList.toggle('choisi', type === outil);
        return b;
      }),
    );
}

/**
 * 57.3 is close to 180/π, and the cut goes towards zero: 0.5 rad is 28.65 and shows 28°, -0.5
 * shows -28°.
 */
const degres = (angle: number): string => `${Math.trunc(angle * 57.3)}°`;

function partObjet(choisi: recObjet | null): HTMLElement[] {
  if (!choisi) return [note('Clique un objet pour le sélectionner.')];
  const { type, scale, rotY, tilt, roll } = choisi;
  const mesures = [
    `taille ${scale.toFixed(2)}`,
    `rot ${degres(rotY)}`,
    `penché ${degres(tilt)}`,
    `roulis ${degres(roll)}`,
  ];
  // Folders stay in this title: `glb:roches/pic.glb` reads `roches/pic`, whereas the button that
  // places it says `pic`.
  return [
    titre(`Sélection : ${type.replace(/^glb:/, '').replace(/\.glb$/, '')}`),
    note(mesures.join(' · ')),
    rangee(...GESTES.map(([act, texte, aide]) => bouton(texte, { act }, aide))),
    note('Flèches = déplacer · [ ] = tourner · - + = taille · Suppr = effacer'),
  ];
}

/**
 * Null until the first `panneauMontre`. `liste` and `mot` get their elements at the same moment,
 * so `fichiersMontre` and `ditEditeur` may be called only after it.
 */
let panneau: HTMLElement | null = null;
let liste: HTMLElement;
let mot: HTMLElement;
let minuterie: ReturnType<typeof setTimeout>;

/**
 * Runs once, at the first drawing. The `obeit` given then is the one that stays; the function of a
 * later call isn't taken up, so it must read the current state rather than hold a copy of it.
 */
function installe(obeit: (ordre: Ordre, fin: boolean) => void): HTMLElement {
  feuille(STYLE);
  panneau = element('aside');
  panneau.id = 'editeur';
  // One listener on the panel itself, as its buttons are replaced at each drawing. `closest` also
  // finds the button when the click falls on something inside it, and gives null between buttons.
  panneau.addEventListener('click', (e) => {
    const b = (e.target as Element).closest('button');
    if (!b) return;
    // Space and arrows belong to the editor again.
    b.blur();
    obeit(b.dataset, e.shiftKey);
  });
  mot = element('div');
  mot.id = 'editeurMot';
  mot.setAttribute('role', 'status');
  liste = element('div');
  document.body.append(panneau, mot);
  return panneau;
}

/** Draws the panel anew; `obeit` hears of each button that is pressed, and whether Shift was held. */
export function panneauMontre(vue: VueEditeur, obeit: (ordre: Ordre, fin: boolean) => void): void {
  const p = panneau ?? installe(obeit);
  const choix = partChoix(vue);
  const { modeles } = vue;
  p.hidden = false;
  // Files offered before vanish at each drawing, so `fichiersMontre` has to come after it. `liste`
  // itself is kept and put back in its place below.
  liste.replaceChildren();
  p.replaceChildren(
    element('header', '', element('b', '', '🛠 Éditeur'), bouton('✕', { act: 'close' }, 'Fermer')),
    choix(OUTILS[0]),
    note('Sculpter : clic = relever · Maj+clic = creuser'),
    choix(OUTILS[1]),
    note('Ligne : clic départ → clic arrivée (variantes alternées). Gomme : clic sur un objet.'),
    titre('🧱 Objets du jeu'),
    choix(OBJETS),
    titre('📦 Landmarks perso (GLB)'),
    modeles.length
      ? choix(modeles.map((chemin) => [`glb:${chemin}`, nomModele(chemin)]))
      : note(
          'Aucun .glb perso. Dépose des fichiers dans ',
          element('b', '', 'assets/models/custom/'),
          ' (ou un sous-dossier) puis rouvre l’éditeur.',
        ),
    note('Choisis un objet puis clique sur le terrain pour le poser.'),
    ...partObjet(vue.choisi),
    rangee(bouton('💾 Sauver', { act: 'save' }), bouton('📂 Charger', { act: 'loadlist' })),
    liste,
    note(
      'Caméra : glisser gauche = orbite · glisser droit = déplacer · molette = zoom · effets coupés (FPS).',
    ),
  );
}

/** Offers the files that can be opened. */
export function fichiersMontre(noms: readonly string[]): void {
  liste.replaceChildren(
    ...(noms.length
      ? noms.map((nom) => bouton(`📄 ${nom}`, { fichier: nom }))
      : [note('Aucune sauvegarde.')]),
  );
}

/** Says a word at the bottom of the picture. */
export function ditEditeur(texte: string): void {
  mot.textContent = texte;
  mot.hidden = false;
  // Without this, the timer of an earlier word would cut the new one short: said 2 s after the
  // first, it would vanish after 0.2 s instead of 2.2 s.
  clearTimeout(minuterie);
  minuterie = setTimeout(() => {
    mot.hidden = true;
  }, 2200);
}

export function panneauCache(): void {
  // Before the first drawing `mot` has no element yet, which the test of `panneau` covers.
  if (panneau) panneau.hidden = mot.hidden = true;
}
