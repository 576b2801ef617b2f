// What the author's panels are made of. Rows read their setting in each image while their panel shows:
// whatever changes it, the panel tells how things stand.
import { contexteConsole } from './contexte-console';

const STYLE = `.hudPanel {
  position: fixed; left: 16px; bottom: 78px; z-index: 561; box-sizing: border-box;
  width: 380px; max-width: 90vw; max-height: 78vh; overflow: hidden auto; padding: 14px;
  border-radius: 12px; background: #120e22e6; color: #fff; font-size: 13px;
}
.hudPanel[hidden] { display: none; }
.hudPanel h4 { margin: 14px 0 6px; padding-top: 10px; border-top: 1px solid #fff3; font-size: 13px; }
.hudPanel label { display: flex; align-items: center; gap: 8px; margin: 7px 0; }
.hudPanel label > span { flex: 1 1 0; }
.hudPanel input[type="range"] { flex: 0 1 110px; min-width: 0; }
.hudPanel output { flex: 0 0 54px; text-align: right; }
.hudPanel button {
  margin: 3px 4px 3px 0; padding: 5px 10px; border: 0; border-radius: 8px; background: #ffffff26;
  color: #fff; cursor: pointer;
}
.hudPanel button:hover { background: #ffffff40; }`;

/**
 * Adds a sheet at each call without looking for an equal one, so callers see to it that theirs
 * comes once.
 */
export function feuille(css: string): void {
  const style = new CSSStyleSheet();
  style.replaceSync(css);
  document.adoptedStyleSheets.push(style);
}

export function ajoute<K extends keyof HTMLElementTagNameMap>(
  parent: HTMLElement,
  nom: K,
  proprietes: Partial<HTMLElementTagNameMap[K]> = {},
): HTMLElementTagNameMap[K] {
  // These are DOM properties, not attributes: `className` and `textContent` work, `class` doesn't.
  // They are set before the element enters the page.
  const element = Object.assign(document.createElement(nom), proprietes);
  parent.append(element);
  return element;
}

export interface Panneau {
  boite: HTMLElement;
  /** Rows that show their setting anew. */
  rangs: (() => void)[];
}

/**
 * All panels share one sheet, which the first of them brings in.
 */
let habille = false;

/** An empty panel, hidden. */
export function creePanneau(id: string, titre: string): Panneau {
  if (!habille) feuille(STYLE);
  habille = true;
  const boite = ajoute(document.body, 'div', { id, className: 'hudPanel', hidden: true });
  ajoute(boite, 'b', { textContent: titre });
  // The task below holds this very array, and rows join it after the panel is returned. They must
  // be pushed: a new array put in its place would never be read.
  const rangs: (() => void)[] = [];
  contexteConsole.chaqueImage({
    nom: `auteur:${id}`,
    si: () => !boite.hidden,
    fait: () => {
      for (const montre of rangs) montre();
    },
  });
  // A field keeps the keyboard to itself: keys belong to the game again once it is set.
  boite.addEventListener('change', ({ target }) => {
    // `change` bubbles, so one listener serves rows added later too. Text fields are left out and
    // keep their focus.
    const champ = target as HTMLInputElement;
    if (champ.type !== 'text') champ.blur();
  });
  return { boite, rangs };
}

export interface Coche {
  id: string;
  texte: string;
  lis(): boolean;
  regle(on: boolean): void;
}

export function coche({ boite, rangs }: Panneau, { id, texte, lis, regle }: Coche): void {
  const rang = ajoute(boite, 'label');
  const case_ = ajoute(rang, 'input', { id, type: 'checkbox' });
  ajoute(rang, 'span', { textContent: texte });
  // Setting `checked` from a script fires no event, so the refresh below can't call `regle` by
  // itself.
  case_.addEventListener('change', () => regle(case_.checked));
  rangs.push(() => {
    case_.checked = lis();
  });
}

export interface Curseur {
  id: string;
  texte: string;
  min: number;
  max: number;
  pas: number;
  lis(): number;
  regle(v: number): void;
  /** Decimals shown, as many as the step has if not given; and what follows the number. */
  decimales?: number;
  unite?: string;
}

/**
 * Counts the digits after the point: 0.02 gives 2, 0.5 gives 1, and 1 has no point and gives 0.
 */
const decimalesDe = (pas: number): number => `${pas}`.split('.')[1]?.length ?? 0;

/** Gives its row, to be marked or hidden. */
export function curseur({ boite, rangs }: Panneau, c: Curseur): HTMLElement {
  const { id, texte, min, max, pas, lis, regle, unite = '' } = c;
  const rang = ajoute(boite, 'label');
  ajoute(rang, 'span', { textContent: texte });
  const reglette = ajoute(rang, 'input', { id, type: 'range' });
  // Bounds and step come before any value, because a range input forces its value into the bounds
  // it has at that moment.
  Object.assign(reglette, { min: `${min}`, max: `${max}`, step: `${pas}` });
  const valeur = ajoute(rang, 'output');
  reglette.addEventListener('input', () => regle(Number(reglette.value)));
  rangs.push(() => {
    const v = lis();
    // The browser clamps the thumb, but the text shows the setting itself: 3 on a slider that ends
    // at 2 puts the thumb at the end beside "3.00" if the step is 0.02.
    reglette.value = `${v}`;
    valeur.textContent = v.toFixed(c.decimales ?? decimalesDe(pas)) + unite;
  });
  return rang;
}

/** A colour as #rrggbb. */
export function couleur(
  { boite, rangs }: Panneau,
  { id, texte, lis, regle }: { id: string; texte: string; lis(): string; regle(v: string): void },
): void {
  const rang = ajoute(boite, 'label');
  ajoute(rang, 'span', { textContent: texte });
  const champ = ajoute(rang, 'input', { id, type: 'color' });
  // `input` fires while the author is still choosing, so the scene follows at once.
  champ.addEventListener('input', () => regle(champ.value));
  rangs.push(() => {
    champ.value = lis();
  });
}

export function titre({ boite }: Panneau, texte: string): void {
  ajoute(boite, 'h4', { textContent: texte });
}

export function bouton({ boite }: Panneau, texte: string, clic: () => void): HTMLButtonElement {
  const b = ajoute(boite, 'button', { type: 'button', textContent: texte });
  b.addEventListener('click', () => {
    // A click fires no `change`, so the panel's listener doesn't free the keyboard here. The
    // button gives up focus itself, or the space bar would press it again.
    clic();
    b.blur();
  });
  return b;
}
