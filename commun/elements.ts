// Short ways to make page elements. Text stays text: nothing is ever read as markup.

/**
 * French signs stay with their words, and units with their numbers: no line ends in a lonely «, none
 * begins with a ! or an m. An apostrophe is a printer's.
 */
export const soude = (texte: string): string =>
  texte
    .replace(/« /g, '«\u00a0')
    .replace(/ (?=[»;:!?%])|(?<=\d) (?=(?:m|s|pts)(?!\p{L}))/gu, '\u00a0')
    .replace(/(?<=\p{L})'(?=\p{L})/gu, '’');

export function element(balise: string, classe = '', ...contenu: (Node | string)[]): HTMLElement {
  const el = document.createElement(balise);
  if (classe) el.className = classe;
  el.append(...contenu.map((c) => (typeof c === 'string' ? soude(c) : c)));
  return el;
}

/** A text that the styles put in capitals: its units stay small. */
export const enCapitales = (texte: string): (Node | string)[] =>
  soude(texte)
    .split(/(?<=\d\u00a0)(m|s|pts)(?!\p{L})/u)
    .map((morceau, i) => (i % 2 ? element('span', 'unite', morceau) : morceau));

/** A picture; without `alt` it only decorates. */
export function image(src: string, alt = ''): HTMLImageElement {
  const img = document.createElement('img');
  img.src = src;
  img.alt = alt;
  return img;
}
