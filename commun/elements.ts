// Short ways to make page elements. Text stays text: nothing is ever read as markup.

/** French signs stay with their words: no line ends in a lonely «, none begins with a !. */
export const soude = (texte: string): string =>
  texte.replace(/« /g, '«\u00a0').replace(/ (?=[»;:!?])/g, '\u00a0');

export function element(balise: string, classe = '', ...contenu: (Node | string)[]): HTMLElement {
  const el = document.createElement(balise);
  if (classe) el.className = classe;
  el.append(...contenu.map((c) => (typeof c === 'string' ? soude(c) : c)));
  return el;
}

/** A picture; without `alt` it only decorates. */
export function image(src: string, alt = ''): HTMLImageElement {
  const img = document.createElement('img');
  img.src = src;
  img.alt = alt;
  return img;
}
