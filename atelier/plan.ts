// The whole mountain from above, for whoever works on it: shaded ground with all that the table of
// places puts on it.

import { Resvg } from '@resvg/resvg-js';
import { clampv } from '../commun/calcul';
import { enCarte, worldMeters } from '../commun/coordonnees';
import { hSolDessine } from '../terrain/dessin/sol-dessine';
import { FEATURES } from '../terrain/formes/terrain-features';
import { POST_AXES, POST_NOMS } from '../terrain/formes/versants';
import { couleurPiste, nomPiste, type TracePiste } from '../terrain/pistes/pistes';
import { COULOIRS } from '../world/avalanches/avalanche-couloirs';
import { formePlaque, panneauPlaque } from '../world/avalanches/plaque-forme';
import type { Course } from './courses';
import { ecrisPng } from './images/png';
import { GLACE } from './lieux';
import { lisMaisons } from './maisons';

const W = worldMeters;
/** Half of the side that the picture shows, in metres, and its pixels a side. */
const DEMI = 2620;
/**
 * Pixels of the finished picture: 5240 m over 2000 pixels is about 0.38 pixel a metre, so a stroke
 * 9 wide comes out some 3.4 pixels thick.
 */
const COTE = 2000;
/**
 * Pixels along one side of the shaded ground: 5240 m / 1310 makes one height every 4 m.
 */
const OMBRE = 1310;

const COULEURS: Record<string, string> = {
  vert: '#2f9e55',
  bleu: '#2f6fd6',
  rouge: '#d6303c',
  noir: '#23252e',
  '': '#14a0a8',
};

/** Ground lit from the moon's side, with a line every 50 m of height. */
function ombrage(): string {
  const px = new Uint8Array(3 * OMBRE * OMBRE);
  const pas = (2 * DEMI) / OMBRE;
  // One row and one column more than the pixels, so that the last pixel too has a neighbour to the
  // right and one below for its slope.
  const h = new Float64Array((OMBRE + 1) ** 2);
  for (let k = 0; k < h.length; k++) {
    const x = (k % (OMBRE + 1)) * pas - DEMI;
    const z = Math.floor(k / (OMBRE + 1)) * pas - DEMI;
    h[k] = hSolDessine(enCarte(x), enCarte(z));
  }
  for (let j = 0; j < OMBRE; j++) {
    for (let i = 0; i < OMBRE; i++) {
      const k = j * (OMBRE + 1) + i;
      const gx = (h[k + 1] - h[k]) / pas;
      const gz = (h[k + OMBRE + 1] - h[k]) / pas;
      // The ground's normal (-gx, 1, -gz), brought to length 1, times the light (0.33, 0.75,
      // 0.62). Level ground gets 0.75; a slope that climbs 1 m a metre towards +x gets 0.42 /
      // 1.41, about 0.3. That light is slightly longer than 1, so the clamp below is needed at the
      // top as well as for slopes turned away.
      const lumiere = (0.75 - 0.33 * gx - 0.62 * gz) / Math.hypot(1, gx, gz);
      const niveau = Math.floor(h[k] / 50);
      // A height line passes where the next point right or below lies in another 50 m step: 149.8
      // and 150.1 give 2 and 3.
      const ligne =
        niveau !== Math.floor(h[k + 1] / 50) || niveau !== Math.floor(h[k + OMBRE + 1] / 50);
      const gris = clampv(lumiere, 0, 1) * (ligne ? 0.82 : 1);
      // Grey runs from 0 to 1, so the channels stay between 33 and 255 and never wrap round in a
      // byte.
      px.set([205 * gris + 45, 208 * gris + 42, 222 * gris + 33], 3 * (j * OMBRE + i));
    }
  }
  return Buffer.from(ecrisPng(px, OMBRE, 3)).toString('base64');
}

/**
 * Further members are allowed, so a piste with widths passes as it is.
 */
type Points = readonly (readonly [number, number, ...unknown[]])[];

const ligne = (points: Points): string => `M${points.map(([x, z]) => `${x} ${z}`).join('L')}`;

/** Two points a width: the band of a piste as one outline. */
function bande(piste: TracePiste): string {
  // Moves each point sideways by half its width, across the line between its two neighbours; an
  // end uses itself as the missing one. With neighbours 30 m apart along x and a width of 20, d is
  // 1/3 and the point moves 10 m in z. Where the neighbours coincide, the 1 avoids dividing by
  // zero.
  const bord = (cote: number): Points =>
    piste.map(([x, z, w = 0], k) => {
      const [ax, az] = piste[Math.max(0, k - 1)];
      const [bx, bz] = piste[Math.min(piste.length - 1, k + 1)];
      const d = (cote * w) / 2 / (Math.hypot(bx - ax, bz - az) || 1);
      return [x - (bz - az) * d, z + (bx - ax) * d];
    });
  // The second side runs backwards, so that the outline goes round the band without crossing
  // itself.
  return `${ligne([...bord(1), ...bord(-1).toReversed()])}z`;
}

const texte = (x: number, z: number, t: string | number, taille: number, style = ''): string =>
  `<text x="${x}" y="${z}" font-size="${taille}" ${style}>${t}</text>`;

function dessinePistes(pistes: readonly TracePiste[]): string {
  return pistes
    .map((piste, i) => {
      const couleur = COULEURS[couleurPiste(piste)];
      const voie = `<path d="${bande(piste)}" fill="${couleur}" fill-opacity=".62"/>`;
      if (!nomPiste(piste)) return voie;
      // Letters follow the direction of their path: one that ends left of its start is turned
      // round, or the name would stand on its head.
      const axe = piste[0][0] > piste[piste.length - 1][0] ? piste.toReversed() : piste;
      return `${voie}<path id="p${i}" d="${ligne(axe)}" fill="none"/><text font-size="44" fill="${couleur}" class="nom" dy="-22"><textPath href="#p${i}" startOffset="58%">${nomPiste(piste)}</textPath></text>`;
    })
    .join('');
}

function dessineCouloirs(): string {
  return COULOIRS.map((c, i) => {
    const p = formePlaque(c, hSolDessine, W);
    // SVG turns by degrees, atan2 answers in radians.
    const cap = (Math.atan2(p.pz, p.px) * 180) / Math.PI;
    const s = panneauPlaque(p, c);
    return `<ellipse rx="${p.a}" ry="${p.b}" transform="translate(${p.x} ${p.z}) rotate(${cap})" class="plaque"/><path d="M${s.x} ${s.z - 11}l10 18h-20z" class="panneau"/>${texte(p.x, p.z + 11, i, 32)}`;
  }).join('');
}

function dessineLieux(etoiles: readonly [number, number][]): string {
  const rond = (x: number, z: number, r: number, classe: string): string =>
    `<circle cx="${x}" cy="${z}" r="${r}" class="${classe}"/>`;
  // Text is centred on its point, so 2250 leaves 370 m to the frame for half a name.
  const noms = POST_AXES.map((a, i) =>
    texte(Math.cos(a) * 2250, Math.sin(a) * 2560 + 12, POST_NOMS[i], 58, 'class="versant"'),
  );
  // What comes later covers what comes before.
  return [
    ...FEATURES.map((f) => rond(f.cx, f.cz, f.Lat * 0.7, 'bosse')),
    ...GLACE.map(([x, z, r]) => rond(x, z, r, 'glace')),
    ...lisMaisons().map(([x, z]) => `<path d="M${x - 8} ${z - 8}h16v16h-16z" class="maison"/>`),
    ...etoiles.map(([x, z]) => rond(x, z, 8, 'etoile')),
    rond(0, 0, 75, 'cercle'),
    rond(0, 0, 2462.5, 'cercle'),
    ...noms,
  ].join('');
}

/**
 * The class names are those written in the markup above. With paint-order the white edge goes
 * under the letters and does not eat into them.
 */
const STYLE = `
text { font-family: Poppins, 'DejaVu Sans', sans-serif; font-weight: 600; text-anchor: middle; fill: #2b1237; }
.nom { paint-order: stroke; stroke: #fff; stroke-width: 9; stroke-linejoin: round; }
.versant { paint-order: stroke; stroke: #fff; stroke-width: 12; fill: #15233f; }
.course { fill: none; stroke: #ffb000; stroke-width: 9; stroke-dasharray: 30 18; }
.plaque { fill: #e39bff; fill-opacity: .75; stroke: #8a1fb5; stroke-width: 4; }
.panneau { fill: #ffd400; stroke: #23252e; stroke-width: 3; }
.bosse { fill: none; stroke: #0d7f86; stroke-width: 4; }
.glace { fill: #8fe3ff; fill-opacity: .8; stroke: #1787ad; stroke-width: 3; }
.maison { fill: #7a4a1e; }
.etoile { fill: #ffd84d; stroke: #6b5200; stroke-width: 3; }
.cercle { fill: none; stroke: #15233f; stroke-width: 5; }`;

/** PNG bytes. The ground must be final. */
export function dessinePlan(
  pistes: readonly TracePiste[],
  courses: readonly Course[],
  etoiles: readonly [number, number][],
): Uint8Array {
  // The frame is in world metres with the summit at its middle, so shapes take their x and z
  // unchanged.
  const cadre = `x="${-DEMI}" y="${-DEMI}" width="${2 * DEMI}" height="${2 * DEMI}"`;
  const epreuves = courses.map(({ nom, chemins, depart: [x, z] }) => {
    return `<path d="${ligne(chemins[0])}" class="course"/>${texte(x, z - 20, nom, 40, 'class="nom"')}`;
  });
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${-DEMI} ${-DEMI} ${2 * DEMI} ${2 * DEMI}">
<style>${STYLE}</style><image ${cadre} href="data:image/png;base64,${ombrage()}"/>
${dessinePistes(pistes)}${epreuves.join('')}${dessineCouloirs()}${dessineLieux(etoiles)}</svg>`;
  return new Resvg(svg, { fitTo: { mode: 'width', value: COTE } }).render().asPng();
}
