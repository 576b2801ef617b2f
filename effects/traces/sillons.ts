// Furrows of the runners. Load changes how wide they are, never how dark: on the snow a wide groove
// has a longer wall, and reads as a deeper one.
import { clampv, doux, longueur } from '../../commun/calcul';
import { LUGE_SEAT_HALFW } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { TUILE_PX, toileTuile } from './toile';
import { lugePoseeIci, ppath, ppPenche, ppProf } from './trace-lugeur';
import { type Trait, traceAlpha, trkTraits } from './traces-neige';

export const reglages = {
  ENABLE_FUSION_SILLONS: true,
  /** Depth up to which the two grooves are apart, and from which they are one trench. */
  FUS_V0: 0.55,
  FUS_V1: 1.05,
  ENABLE_LEAN_TRACK: true,
  /** In a turn the outer groove gets narrower by this share, the inner one wider. */
  LEAN_TRACK_AMT: 0.55,
  ENABLE_LOAD_GROOVE: true,
  LOAD_DEEP: 0.6,
  /** Below 1 a slight lean already shows. */
  LEAN_TRACK_GAMMA: 0.45,
  /** Metres that a landing adds to a groove, and to the heap on each side. */
  CHOC_LARG: 0.25,
  CHOC_BOURR: 0.4,
  /** A shorter piece has no direction. */
  TRV2_SEG_MIN: 0.25,
};

/** 0: two grooves, 1: one trench as wide as the sled. */
export function fusSillons(prof: number): number {
  const { ENABLE_FUSION_SILLONS, FUS_V0, FUS_V1 } = reglages;
  if (!ENABLE_FUSION_SILLONS) return 0;
  return doux((prof - FUS_V0) / Math.max(0.01, FUS_V1 - FUS_V0));
}

/** Width of a runner's groove in a turn; `cote` and `penche` of one sign: it carries the sled. */
export function facteurPatinVirage(penche: number, cote: number): number {
  const r = reglages;
  const a = Math.min(1, Math.abs(penche)) ** r.LEAN_TRACK_GAMMA;
  if (!(a > 0)) return 1;
  if (penche * cote > 0) return r.ENABLE_LOAD_GROOVE ? 1 + r.LOAD_DEEP * a : 1;
  return r.ENABLE_LEAN_TRACK ? Math.max(0.15, 1 - r.LEAN_TRACK_AMT * a) : 1;
}

/** Width of a stroke in pixels; `dw` metres are added, `virage` scales what one runner makes. */
export function largeurTrait(T: Trait, prof: number, ech: number, dw = 0, virage = 1): number {
  const { CHOC_LARG, CHOC_BOURR } = reglages;
  const choc = clampv((prof - 1.3) / 1.8, 0, 1);
  const trou = (CHOC_LARG + (T.bourrelet ? 2 * CHOC_BOURR : 0)) * choc;
  return Math.max(1, T.w * (0.65 + 0.55 * Math.min(1.3, prof)) * virage + (dw + trou) * ech);
}

/** Pieces of the line, by their first point, that reach into the canvas. */
const dedans: number[] = [];
/** Metres that a furrow reaches beside the line. */
const LARGE = 1;

function cherche(cx: number, cz: number, demi: number): void {
  dedans.length = 0;
  for (let i = 0; i + 1 < ppProf.length; i++) {
    const x = ppath[2 * i] - cx;
    const z = ppath[2 * i + 1] - cz;
    const x2 = ppath[2 * i + 2] - cx;
    const z2 = ppath[2 * i + 3] - cz;
    if ((x > demi && x2 > demi) || (x < -demi && x2 < -demi)) continue;
    if ((z > demi && z2 > demi) || (z < -demi && z2 < -demi)) continue;
    if (!Number.isNaN(x + x2)) dedans.push(i);
  }
}

const coupe = { dx: 0, dz: 1, ax: 0, az: 0, bx: 0, bz: 0 };

/** Direction of the line at point `i`: that of the sled where it stands, else past its neighbours. */
function oriente(i: number): void {
  const fin = ppProf.length - 1;
  const a = Number.isNaN(ppath[2 * i - 2] ?? Number.NaN) ? i : i - 1;
  const b = Number.isNaN(ppath[2 * i + 2] ?? Number.NaN) ? i : i + 1;
  const dx = ppath[2 * b] - ppath[2 * a];
  const dz = ppath[2 * b + 1] - ppath[2 * a + 1];
  const l = longueur(dx, dz);
  // Over a few centimetres only the sled itself knows its direction.
  const luge = (i === fin && lugePoseeIci()) || l < reglages.TRV2_SEG_MIN;
  coupe.dx = luge ? Math.sin(etatVue.RYAW) : dx / l;
  coupe.dz = luge ? Math.cos(etatVue.RYAW) : dz / l;
}

/** Both sides of a groove or heap where it passes point `i`, in pixels. */
function tranche(i: number, T: Trait, cote: number, o: Vue): void {
  const prof = clampv(ppProf[i], 0.15, 3);
  const fus = fusSillons(prof);
  const lat = cote * (LUGE_SEAT_HALFW * (T.bourrelet ? 1 : 1 - fus) + T.dec) * o.ech;
  const dw = T.bourrelet ? 0 : 2 * fus * LUGE_SEAT_HALFW;
  const demi = largeurTrait(T, prof, o.ech, dw, facteurPatinVirage(ppPenche[i], cote)) / 2;
  oriente(i);
  const { dx, dz } = coupe;
  const x = (ppath[2 * i] - o.cx) * o.ech + o.S / 2;
  const z = (ppath[2 * i + 1] - o.cz) * o.ech + o.S / 2;
  // Side 1 is the rider's left.
  coupe.ax = x + (lat + demi) * dz;
  coupe.az = z - (lat + demi) * dx;
  coupe.bx = x + (lat - demi) * dz;
  coupe.bz = z - (lat - demi) * dx;
}

let _trav: CanvasRenderingContext2D | null = null;

/** One groove or heap as a band whose width follows the line: pieces of one path have no joints. */
function bande(g: CanvasRenderingContext2D, T: Trait, cote: number, o: Vue): void {
  g.beginPath();
  for (const i of dedans) {
    tranche(i, T, cote, o);
    g.moveTo(coupe.bx, coupe.bz);
    g.lineTo(coupe.ax, coupe.az);
    tranche(i + 1, T, cote, o);
    const { ax, az, bx, bz } = coupe;
    g.lineTo(ax, az);
    if (i + 2 === ppProf.length && lugePoseeIci()) {
      // On to the tips of the runners.
      const [px, pz] = [coupe.dx * AVANT_M * o.ech, coupe.dz * AVANT_M * o.ech];
      g.lineTo(ax + px, az + pz);
      g.lineTo(bx + px, bz + pz);
    }
    g.lineTo(bx, bz);
    g.closePath();
  }
  g.fill();
}

/** Metres over which a line begins: the wide trench of a landing would show a square edge. */
const NAISSANCE_M = 1.3;
let _naissance: CanvasGradient | null = null;

/** Lets a line that begins at point `i` come in softly. */
function adoucit(g: CanvasRenderingContext2D, i: number, { cx, cz, ech, S }: Vue): void {
  if (!_naissance) {
    _naissance = g.createLinearGradient(0, 0, 1, 0);
    _naissance.addColorStop(0, 'rgb(0,0,0)');
    _naissance.addColorStop(1, 'rgba(0,0,0,0)');
  }
  oriente(i);
  const [dx, dz] = [coupe.dx * ech, coupe.dz * ech];
  const [x, z] = [(ppath[2 * i] - cx) * ech + S / 2, (ppath[2 * i + 1] - cz) * ech + S / 2];
  g.save();
  g.setTransform(NAISSANCE_M * dx, NAISSANCE_M * dz, -dz, dx, x, z);
  g.globalCompositeOperation = 'destination-out';
  g.fillStyle = _naissance;
  g.fillRect(-0.1, -LARGE, 1.1, 2 * LARGE);
  g.restore();
}

/** From the middle of the sled to where its runners meet the snow. */
const AVANT_M = 0.4;

interface Vue {
  cx: number;
  cz: number;
  ech: number;
  S: number;
}
const _vue: Vue = { cx: 0, cz: 0, ech: 1, S: TUILE_PX };

/**
 * Paints the furrows around cx, cz (see `Peintre`). They are drawn at full strength on their own
 * and laid on the canvas once, or they would darken where they cross.
 */
export function peintSillons(
  g: CanvasRenderingContext2D,
  cx: number,
  cz: number,
  fen: number,
  S: number,
  trav = (_trav ??=
    toileTuile()),
): number {
  cherche(cx, cz, fen / 2 + LARGE);
  if (!dedans.length) return 0;
  const vue = _vue;
  vue.cx = cx;
  vue.cz = cz;
  vue.S = S;
  vue.ech = S / fen;
  trav.clearRect(0, 0, S, S);
  for (const T of trkTraits(vue.ech)) {
    trav.fillStyle = T.couleur;
    bande(trav, T, -1, vue);
    bande(trav, T, 1, vue);
  }
  for (const i of dedans) {
    if (Number.isNaN(ppath[2 * i - 2] ?? Number.NaN)) adoucit(trav, i, vue);
  }
  g.globalAlpha = traceAlpha();
  g.drawImage(trav.canvas, 0, 0);
  g.globalAlpha = 1;
  return dedans.length;
}
