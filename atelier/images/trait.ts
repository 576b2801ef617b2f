// The common hand of every icon: flat shapes on a 24-unit grid, one dark outline round the figure.

export const COULEURS = {
  contour: '#141c2e',
  clair: '#e4dcff',
  moyen: '#c7b6ff',
  sombre: '#a99cd0',
  or: '#ffdf9e',
  blanc: '#ffffff',
  vert: '#2ec77a',
  rouge: '#cf2233',
  nuit: '#15233f',
  bleu: '#7fb4ff',
  corail: '#ff8078',
  rose: '#f0a0dc',
  laine: '#e0474f',
  veste: '#f3e3bd',
  peau: '#eab596',
} as const;

export type Teinte = keyof typeof COULEURS;

/** One shape of an icon. With `trait` the path is a line of that width, else a filled surface. */
export interface Forme {
  d: string;
  teinte: Teinte;
  trait?: number;
  /** Drawn over the others without widening the outline (marks inside a shape). */
  dedans?: boolean;
  /** SVG transform of the shape. */
  pose?: string;
}

/** Width of the outline around the whole figure. */
const CONTOUR = 1.5;
/** Filled shapes get corners of this radius. */
const ARRONDI = 0.5;

const nombre = (n: number) => String(Math.round(n * 1000) / 1000);

/** Filled surface. */
export const plein = (d: string, teinte: Teinte = 'clair'): Forme => ({ d, teinte });
/** Line with round ends. */
export const ligne = (d: string, trait: number, teinte: Teinte = 'clair'): Forme => ({
  d,
  teinte,
  trait,
});
/** The same shapes moved, turned or scaled by an SVG transform. */
export const pose = (transform: string, formes: Forme[]): Forme[] =>
  formes.map((f) => ({ ...f, pose: transform }));
/** Mark inside another shape. */
export const marque = (forme: Forme): Forme => ({ ...forme, dedans: true });

export const rond = (x: number, y: number, r: number) =>
  `M${nombre(x - r)} ${nombre(y)}a${nombre(r)} ${nombre(r)} 0 1 0 ${nombre(2 * r)} 0a${nombre(r)} ${nombre(r)} 0 1 0 ${nombre(-2 * r)} 0z`;

export const boite = (x: number, y: number, l: number, h: number, r = 0) =>
  r
    ? `M${nombre(x + r)} ${nombre(y)}h${nombre(l - 2 * r)}a${r} ${r} 0 0 1 ${r} ${r}v${nombre(h - 2 * r)}a${r} ${r} 0 0 1 ${-r} ${r}h${nombre(2 * r - l)}a${r} ${r} 0 0 1 ${-r} ${-r}v${nombre(2 * r - h)}a${r} ${r} 0 0 1 ${r} ${-r}z`
    : `M${nombre(x)} ${nombre(y)}h${nombre(l)}v${nombre(h)}h${nombre(-l)}z`;

/** Star with `n` points, one of them up. */
export function etoile(x: number, y: number, r: number, creux = 0.5, n = 5): string {
  const points = [];
  for (let i = 0; i < 2 * n; i++) {
    const a = (i * Math.PI) / n;
    const d = i % 2 ? r * creux : r;
    points.push(`${nombre(x + Math.sin(a) * d)} ${nombre(y - Math.cos(a) * d)}`);
  }
  return `M${points.join('L')}z`;
}

function element(f: Forme, couleur: string, marge: number): string {
  const largeur = (f.trait ?? 2 * ARRONDI) + 2 * marge;
  const fond = f.trait ? 'none' : couleur;
  const ou = f.pose ? ` transform="${f.pose}"` : '';
  return `<path${ou} d="${f.d}" fill="${fond}" stroke="${couleur}" stroke-width="${nombre(largeur)}"/>`;
}

/** The figure with its outline, without the svg element around it. */
export function figure(formes: Forme[]): string {
  const dessous = formes
    .filter((f) => !f.dedans)
    .map((f) => element(f, COULEURS.contour, CONTOUR))
    .join('');
  const dessus = formes.map((f) => element(f, COULEURS[f.teinte], 0)).join('');
  return `<g fill-rule="evenodd" stroke-linecap="round" stroke-linejoin="round">${dessous}${dessus}</g>`;
}

/** A whole SVG file. `cadre` is its viewBox. */
export const svg = (contenu: string, cadre = '0 0 24 24') =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${cadre}">${contenu}</svg>\n`;
