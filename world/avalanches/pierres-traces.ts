// Furrows and dents that the stones of avalanches leave in the snow.
import type { Peintre } from '../../effects/traces/toile';
import { neigeMarquee } from '../../effects/traces/traces-neige';

const TRACE = {
  /** Metres that a stone rolls between two marks, and how many marks last. */
  PAS_M: 0.28,
  MAX: 16_000,
  /** How deep they are, as a share of the deepest. */
  FORCE: 0.22,
};

/** Half a mark's width as a share of the stone's size: rolling, and where it struck. */
const ROULE = 0.065;
const IMPACT = 0.14;
/** The snow that a mark heaps up is wider than what it digs. */
const BOURRELET = 1.4;
/**
 * A mark from its rim to its bottom: colour (see `Peintre`) and share of the width. It is round, for the
 * low moon draws any edge as a line.
 */
const COUPE = [
  ['rgb(0,50,0)', BOURRELET],
  ['rgb(0,100,0)', 1.25],
  ['rgb(0,50,0)', 1.1],
  ['rgb(50,0,0)', 1],
  ['rgb(130,0,0)', 0.8],
  ['rgb(190,0,0)', 0.6],
  ['rgb(230,0,0)', 0.4],
  ['rgb(255,0,0)', 0.2],
] as const;
/** Metres from the end of a mark to its farthest edge, for the largest and fastest stone. */
const PORTEE_M = 1.5;
/** Numbers of a mark: its end, its start, half its width. */
const N = 5;
/** Marks that one box holds, so that painters skip those far away. */
const LOT = 64;

interface Marqueuse {
  x: number;
  z: number;
  taille: number;
  /** End of its last mark; null when its furrow is closed. */
  dernier: { x: number; z: number } | null;
}

const marques = new Float32Array(TRACE.MAX * N);
const boites = new Float32Array(Math.ceil(TRACE.MAX / LOT) * 4);
let total = 0;

export const nombreMarques = (): number => Math.min(total, TRACE.MAX);

export function marquesRaz(): void {
  total = 0;
}

/** Adds a mark from the stone's last one to where it is; an impact stands alone. */
export function marquePierre(b: Marqueuse, impact: boolean): void {
  const de = (!impact && b.dernier) || b;
  const roule = Math.hypot(b.x - de.x, b.z - de.z);
  if (de !== b && roule < TRACE.PAS_M) return;
  const i = total++ % TRACE.MAX;
  const r = b.taille * (impact ? IMPACT : ROULE);
  marques.set([b.x, b.z, de.x, de.z, r], N * i);
  const o = 4 * Math.floor(i / LOT);
  const neuve = i % LOT === 0;
  boites[o] = Math.min(neuve ? b.x : boites[o], b.x);
  boites[o + 1] = Math.max(neuve ? b.x : boites[o + 1], b.x);
  boites[o + 2] = Math.min(neuve ? b.z : boites[o + 2], b.z);
  boites[o + 3] = Math.max(neuve ? b.z : boites[o + 3], b.z);
  neigeMarquee(b.x, b.z, roule + BOURRELET * r);
  b.dernier = impact ? null : { x: b.x, z: b.z };
}

const ici: number[] = [];

/** Marks whose end lies within `demi` metres of cx, cz, into `ici`. */
function cherche(cx: number, cz: number, demi: number): void {
  ici.length = 0;
  const n = nombreMarques();
  for (let lot = 0; lot * LOT < n; lot++) {
    const o = 4 * lot;
    if (boites[o] > cx + demi || boites[o + 1] < cx - demi) continue;
    if (boites[o + 2] > cz + demi || boites[o + 3] < cz - demi) continue;
    for (let k = lot * LOT; k < Math.min(n, (lot + 1) * LOT); k++) {
      const x = marques[N * k];
      const z = marques[N * k + 1];
      if (Math.abs(x - cx) <= demi && Math.abs(z - cz) <= demi) ici.push(N * k);
    }
  }
}

/** From the narrowest to the widest. */
const parLargeur = (a: number, b: number): number => marques[a + 4] - marques[b + 4];

const toiles = new Map<number, CanvasRenderingContext2D>();

function toile(S: number): CanvasRenderingContext2D {
  let t = toiles.get(S);
  if (!t) {
    const canvas = document.createElement('canvas');
    canvas.width = canvas.height = S;
    // In the processor's memory, as the canvas that it is copied to.
    t = canvas.getContext('2d', { willReadFrequently: true })!;
    t.lineCap = t.lineJoin = 'round';
    toiles.set(S, t);
  }
  return t;
}

/** Paints the stones' marks around cx, cz. All at once, so that none adds up with the next. */
export const avalanchePierresPeint: Peintre = (g, cx, cz, fen, S) => {
  cherche(cx, cz, fen / 2 + PORTEE_M);
  if (!ici.length) return 0;
  ici.sort(parLargeur);
  const t = toile(S);
  const ech = S / fen;
  t.clearRect(0, 0, S, S);
  for (const [couleur, part] of COUPE) {
    t.strokeStyle = couleur;
    let r = 0;
    let x = NaN;
    let z = NaN;
    for (const k of ici) {
      if (marques[k + 4] !== r) {
        if (r) t.stroke();
        r = marques[k + 4];
        t.lineWidth = Math.max(1, 2 * r * ech * part);
        t.beginPath();
        x = NaN;
      }
      // A furrow is one line: piece by piece its edge would be frayed, and take twice the time.
      if (marques[k + 2] !== x || marques[k + 3] !== z) {
        t.moveTo((marques[k + 2] - cx) * ech + S / 2, (marques[k + 3] - cz) * ech + S / 2);
      }
      x = marques[k];
      z = marques[k + 1];
      // A dot needs a length to show.
      t.lineTo((x - cx) * ech + S / 2 + 0.001, (z - cz) * ech + S / 2);
    }
    t.stroke();
  }
  g.globalAlpha = TRACE.FORCE;
  g.drawImage(t.canvas, 0, 0);
  g.globalAlpha = 1;
  return ici.length;
};
