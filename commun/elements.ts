// Short ways to make page elements. Text stays text: nothing is ever read as markup.

export function element(balise: string, classe = '', ...contenu: (Node | string)[]): HTMLElement {
  const el = document.createElement(balise);
  if (classe) el.className = classe;
  el.append(...contenu);
  return el;
}

/** A picture; without `alt` it only decorates. */
export function image(src: string, alt = ''): HTMLImageElement {
  const img = document.createElement('img');
  img.src = src;
  img.alt = alt;
  return img;
}
