// A picture of the marks in the snow, as tall and wide as what lies around the rider. It is made
// of tiles that stay where they are in the world: when he rides on, the tile that he leaves behind
// is painted anew for the snow ahead. So only small pieces ever travel to the graphics card, and
// no mark moves.
import {
  FramebufferTexture,
  LinearFilter,
  LinearMipmapLinearFilter,
  RepeatWrapping,
  Texture,
  Vector2,
  type WebGLRenderer,
} from 'three';
import { etatVue } from '../../etat/etat-vue';

/**
 * Paints the snow around cx, cz into a square canvas of S pixels that shows `fen` metres, and says
 * how many marks it found there. Red digs, green heaps up, blue digs deeper (landings).
 */
export type Peintre = (
  g: CanvasRenderingContext2D,
  cx: number,
  cz: number,
  fen: number,
  S: number,
) => number;

/** Side of a tile in pixels. */
export const TUILE_PX = 256;

interface Tuile {
  /** Which square of the world it shows, counted from the summit; none before its first paint. */
  i: number;
  j: number;
  vide: boolean;
  /** Snow has changed here since it was painted. */
  due: boolean;
}

export interface Toile {
  /** Side of a tile in metres, and tiles along a side of the picture. */
  cote: number;
  n: number;
  tex: FramebufferTexture;
  tuiles: Tuile[];
  /** Metres around the rider in which the snow changes. */
  autour: number;
  /** Shows changes at once; else a tile waits until the rider has left it. */
  vif: boolean;
  /** Tiles looked at again in each image, in turn: marks fade, clods roll. */
  ronde: number;
  suivante: number;
  /** Where the rider was in the last image. */
  x: number;
  z: number;
  /** How the card reads and writes each size of the picture, once that is needed. */
  entrees?: Entree[];
}

type Entree = WebGLFramebuffer | null;

export function creeToile(
  o: Pick<Toile, 'cote' | 'n' | 'autour' | 'vif' | 'ronde'> & { loin: boolean },
): Toile {
  const tex = new FramebufferTexture(o.n * TUILE_PX, o.n * TUILE_PX);
  tex.flipY = false;
  tex.wrapS = tex.wrapT = RepeatWrapping;
  tex.magFilter = LinearFilter;
  tex.minFilter = o.loin ? LinearMipmapLinearFilter : LinearFilter;
  const { loin: _, ...reste } = o;
  return {
    ...reste,
    tex,
    tuiles: Array.from({ length: o.n * o.n }, () => ({ i: NaN, j: NaN, vide: true, due: false })),
    suivante: 0,
    x: 1e9,
    z: 1e9,
  };
}

/** Metres from the rider to the end of what the picture surely shows. */
export const porteeToile = (t: Toile): number => (t.n / 2 - 0.5) * t.cote;

/** Everything is painted anew in the next image. */
export function oublieToile(t: Toile): void {
  t.x = t.z = 1e9;
}

const modulo = (a: number, n: number): number => ((a % n) + n) % n;

/** Something has marked the snow within `r` metres of x, z: the tiles that show it are painted anew. */
export function toileMarquee(t: Toile, x: number, z: number, r: number): void {
  const { n, cote } = t;
  for (let i = Math.floor((x - r) / cote); i <= Math.floor((x + r) / cote); i++) {
    for (let j = Math.floor((z - r) / cote); j <= Math.floor((z + r) / cote); j++) {
      const tuile = t.tuiles[modulo(i, n) + n * modulo(j, n)];
      if (tuile.i === i && tuile.j === j) tuile.due = true;
    }
  }
}

/** Metres from a stretch `a`…`b` to a tile that begins at `bord`. */
const ecart = (a: number, b: number, bord: number, cote: number): number =>
  Math.max(bord - Math.max(a, b), Math.min(a, b) - bord - cote);

/** Metres beside the sled that its furrow takes. */
const SILLON_M = 0.6;
/** Images between two looks at what else may change around the rider. */
const ALENTOUR_TOUS_LES = 4;

export type Pose = (t: Toile, i: number, j: number) => void;

/**
 * Once an image, with the rider at x, z: paints what is due, for `budget` milliseconds at most.
 * After a jump to another place all of it is due at once.
 */
export function majToile(
  t: Toile,
  x: number,
  z: number,
  peint: Peintre,
  budget: number,
  g = pinceau(),
  pose: Pose = envoie,
): void {
  const { n, cote, autour } = t;
  const saut = Math.abs(x - t.x) + Math.abs(z - t.z) > cote * 2;
  const [x0, z0] = saut ? [x, z] : [t.x, t.z];
  const bouge = x !== x0 || z !== z0;
  t.x = x;
  t.z = z;
  const debut = performance.now();
  const bi = Math.round(x / cote) - n / 2;
  const bj = Math.round(z / cote) - n / 2;
  for (let k = 0; k < n * n; k++) {
    const i = bi + (k % n);
    const j = bj + Math.floor(k / n);
    const rang = modulo(i, n) + n * modulo(j, n);
    const tuile = t.tuiles[rang];
    const loin = Math.max(ecart(x0, x, i * cote, cote), ecart(z0, z, j * cote, cote));
    const ici = loin < autour;
    if (ici) tuile.due = true;
    const sillon = bouge && loin < SILLON_M;
    const attend = ici && !(t.vif && (sillon || (rang + t.suivante) % ALENTOUR_TOUS_LES === 0));
    const tour = modulo(rang - t.suivante, n * n) < t.ronde;
    const autre = tuile.i !== i || tuile.j !== j;
    if (!saut && !autre && !tour && !(tuile.due && !attend)) continue;
    if (!saut && !ici && performance.now() - debut > budget) continue;
    tuile.i = i;
    tuile.j = j;
    tuile.due = ici && !t.vif;
    const marques = peint(g, (i + 0.5) * cote, (j + 0.5) * cote, cote, TUILE_PX);
    if (!marques && tuile.vide) continue;
    tuile.vide = !marques;
    pose(t, modulo(i, n), modulo(j, n));
  }
  t.suivante = modulo(t.suivante + t.ronde, n * n);
}

let _g: CanvasRenderingContext2D | null = null;
let _source: Texture | null = null;

/** A canvas of one tile that stays in the processor's memory, where the small strokes are cheap. */
export function toileTuile(): CanvasRenderingContext2D {
  const cv = document.createElement('canvas');
  cv.width = cv.height = TUILE_PX;
  const g = cv.getContext('2d', { willReadFrequently: true });
  if (!g) throw new Error('Pas de dessin 2D pour les traces');
  return g;
}

function pinceau(): CanvasRenderingContext2D {
  if (!_g) {
    _g = toileTuile();
    _source = new Texture(_g.canvas);
    // As the canvas holds it: the browser need not convert each pixel.
    _source.premultiplyAlpha = true;
  }
  return _g;
}

const _place = new Vector2();

function envoie(t: Toile, i: number, j: number): void {
  const { renderer } = etatVue;
  if (!_source || !renderer) return;
  _place.set(i * TUILE_PX, j * TUILE_PX);
  renderer.copyTextureToTexture(_source, t.tex, null, _place);
  if (t.tex.minFilter !== LinearFilter) reduit(renderer, t, i, j);
}

/** One entrance for each size of the picture, the largest first. */
function tailles(gl: WebGL2RenderingContext, texture: WebGLTexture, cote: number): Entree[] {
  const entrees: Entree[] = [];
  for (let k = 0; cote >> k; k++) {
    const entree = gl.createFramebuffer();
    gl.bindFramebuffer(gl.FRAMEBUFFER, entree);
    gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, gl.TEXTURE_2D, texture, k);
    entrees.push(entree);
  }
  gl.bindFramebuffer(gl.FRAMEBUFFER, null);
  return entrees;
}

/**
 * Refreshes a tile in the smaller copies of the picture, which are read from afar. All of them at once
 * would be millions of pixels: without a card a tenth of a second.
 */
function reduit(renderer: WebGLRenderer, t: Toile, i: number, j: number): void {
  const gl = renderer.getContext() as WebGL2RenderingContext;
  if (!('blitFramebuffer' in gl)) return;
  // The renderer must know that nothing stays bound.
  renderer.state.bindFramebuffer(gl.FRAMEBUFFER, null);
  if (!t.entrees) {
    const { __webglTexture } = renderer.properties.get(t.tex) as { __webglTexture: WebGLTexture };
    t.entrees = tailles(gl, __webglTexture, t.n * TUILE_PX);
  }
  let x = i * TUILE_PX;
  let z = j * TUILE_PX;
  let cote = TUILE_PX;
  for (let k = 1; k < t.entrees.length; k++) {
    gl.bindFramebuffer(gl.READ_FRAMEBUFFER, t.entrees[k - 1]);
    gl.bindFramebuffer(gl.DRAW_FRAMEBUFFER, t.entrees[k]);
    x >>= 1;
    z >>= 1;
    // In the smallest copies a pixel shows several tiles.
    cote = Math.max(1, cote >> 1);
    const [x2, z2] = [x + cote, z + cote];
    const { COLOR_BUFFER_BIT, LINEAR } = gl;
    gl.blitFramebuffer(2 * x, 2 * z, 2 * x2, 2 * z2, x, z, x2, z2, COLOR_BUFFER_BIT, LINEAR);
  }
  gl.bindFramebuffer(gl.FRAMEBUFFER, null);
}
