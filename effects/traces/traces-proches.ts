// Sharp marks near the rider: everything that he, animals and snow leave within 25 m.
import { doux } from '../../commun/calcul';
import { wX, wZ } from '../../commun/coordonnees';
import { etatVue } from '../../etat/etat-vue';
import { type Choc, chocs } from '../gerbe/neige-atterrissage';
import { peintContexte } from './contexte';
import {
  type Contour,
  EMPREINTE,
  empreinteContour,
  empreinteDims,
  empreinteFond,
} from './empreinte';
import { blocsNeigePeints, mottesPeintes, pasPeints } from './pas-neige';
import { peintSillons } from './sillons';
import { majToile, type Peintre } from './toile';
import { jusquALaLuge, reglages as reglagesLigne } from './trace-lugeur';
import { montreTraces, tracesActives, trvL } from './traces-neige';

export const reglages = {
  /** Body width in metres, and how much larger than life its hollow is. */
  CHOC_CORPS: 0.62,
  CHOC_TAILLE: 1.8,
  /** The side that took the shock opens wider, and the hollow lies more on it. */
  CHOC_LEAN_ASYM: 0.45,
  CHOC_LEAN_DEC: 0.55,
  /** The hollow deepens smoothly; off, in five steps, whose edges the light shows as rings. */
  ENABLE_CHOC_DEGRADE: true,
};

const BUDGET_MS = 1;

/** Steps by which a gradient follows a smooth curve. */
const PALIERS = 8;

let _bourrelet: CanvasGradient | null = null;
/** Each landing has its own: painted many times, made once. */
const _creux = new WeakMap<Choc, CanvasGradient>();

/** Full within `de` of x, y, then softly less, and nothing at `a` from the middle. */
function pente(
  g: CanvasRenderingContext2D,
  rgb: string,
  de: number,
  a: number,
  x = 0,
  y = 0,
): CanvasGradient {
  const douce = g.createRadialGradient(x, y, de, 0, 0, a);
  for (let i = 0; i <= PALIERS; i++) {
    const u = i / PALIERS;
    douce.addColorStop(u, `rgba(${rgb},${1 - doux(u)})`);
  }
  return douce;
}

let _surface: CanvasRenderingContext2D;
const _versPoint = (x: number, y: number): void => _surface.lineTo(x, y);

function contour(g: CanvasRenderingContext2D, forme: Contour): void {
  _surface = g;
  g.beginPath();
  empreinteContour(forme, _versPoint);
  g.closePath();
}

/** A hollow in its rim of thrown snow. Both end softly: the low moon would draw any edge as a line. */
function creuxLisse(
  g: CanvasRenderingContext2D,
  choc: Choc,
  { Lb, Lf, W, dec = 0 }: Contour,
): void {
  const { BOURRELET, FOND } = EMPREINTE;
  _bourrelet ??= pente(g, '0,255,0', 2 - BOURRELET, BOURRELET);
  let creux = _creux.get(choc);
  if (!creux) {
    creux = pente(g, '255,0,255', FOND, 1, ...empreinteFond(choc));
    _creux.set(choc, creux);
  }
  g.translate((Lf - Lb) / 2, dec);
  g.scale((Lf + Lb) / 2, W);
  g.fillStyle = _bourrelet;
  g.fillRect(-BOURRELET, -BOURRELET, 2 * BOURRELET, 2 * BOURRELET);
  g.fillStyle = creux;
  g.fillRect(-1, -1, 2, 2);
}

/** A rim and a hollow of five steps, each smaller, deeper and nearer to the head than the last. */
function creuxEtages(g: CanvasRenderingContext2D, forme: Contour): void {
  const { BOURRELET, FOND_RECUL, BORD_ALPHA, BRUIT } = EMPREINTE;
  contour(g, { ...forme, gain: BOURRELET, c: 3 });
  g.fillStyle = 'rgb(0,255,0)';
  g.fill();
  for (let t = 0; t < 5; t++) {
    const f = t / 4;
    const dx = -FOND_RECUL * forme.Lb * f;
    contour(g, { ...forme, gain: 1 - 0.74 * f, amp: BRUIT - 0.1 * f, c: 1 + t, dx });
    g.fillStyle = `rgba(255,0,255,${BORD_ALPHA + (1 - BORD_ALPHA) * f})`;
    g.fill();
  }
}

/** Hollows of landings around cx, cz (see `Peintre`). */
export const peintChocs: Peintre = (g, cx, cz, fen, S) => {
  if (!reglagesLigne.ENABLE_CUVETTE) return 0;
  const r = reglages;
  const ech = S / fen;
  let n = 0;
  for (const choc of chocs) {
    const { x, z, yaw, k, elong, lean, profondeur, g: rang } = choc;
    const dims = empreinteDims(r.CHOC_CORPS, k, r.CHOC_TAILLE, ech, elong);
    const portee = fen / 2 + (EMPREINTE.BOURRELET * (dims.Lf + dims.W)) / ech;
    if (Math.abs(x - cx) > portee || Math.abs(z - cz) > portee) continue;
    n++;
    const dec = lean * dims.W * r.CHOC_LEAN_DEC;
    const forme: Contour = { ...dims, lean, asym: r.CHOC_LEAN_ASYM, dec, g: rang };
    const [s, c] = [Math.sin(yaw), Math.cos(yaw)];
    g.save();
    g.globalAlpha = profondeur;
    // x ahead, y to the rider's left.
    g.setTransform(s, c, c, -s, (x - cx) * ech + S / 2, (z - cz) * ech + S / 2);
    if (r.ENABLE_CHOC_DEGRADE) creuxLisse(g, choc, forme);
    else creuxEtages(g, forme);
    g.restore();
  }
  return n;
};

/** All marks around cx, cz (see `Peintre`), from the oldest snow to the newest. */
export const peintProche: Peintre = (g, cx, cz, fen, S) => {
  g.fillStyle = 'rgb(0,0,0)';
  g.fillRect(0, 0, S, S);
  return (
    pasPeints(g, cx, cz, fen, S) +
    mottesPeintes(g, cx, cz, fen, S) +
    blocsNeigePeints(g, cx, cz, fen, S) +
    peintContexte(g, cx, cz, fen, S) +
    peintSillons(g, cx, cz, fen, S) +
    peintChocs(g, cx, cz, fen, S)
  );
};

const peins = (): void => majToile(trvL, wX(etatVue.RX), wZ(etatVue.RZ), peintProche, BUDGET_MS);

/** Time that the last image took, in ms; for authors. */
export let trvMs = 0;

/** Each image. */
export function updateTraceV2(): void {
  montreTraces(wX(etatVue.RX), wZ(etatVue.RZ));
  if (!tracesActives()) return;
  const debut = performance.now();
  jusquALaLuge(peins);
  trvMs = performance.now() - debut;
}
