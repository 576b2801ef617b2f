// Lines of riders who came down before: 20 on each slope, whose turns get tighter where it is steep.
// Nothing paints them. Benches ask for them as rides that are always the same.
import { clampv, lerpv } from '../../commun/calcul';
import { enCarte, worldMeters } from '../../commun/coordonnees';
import { POST_AXES } from '../../terrain/formes/versants';
import { elevAt } from '../../terrain/hauteurs/elevation';
import { creeTirage } from '../../terrain/hauteurs/noise';

export const TRK_PAR_AXE = 20;
/** Degrees at which turns cross the slope at most; makes them this high for their length. */
const TRK_TRAVERS = 16;
const TRK_AMPL_RATIO = Math.tan((TRK_TRAVERS * Math.PI) / 180) / (2 * Math.PI);
/** Metres: no line leaves its slope farther, two points lie so far apart, both ends fade so long. */
const TRK_LAT_MAX = 135;
const PAS_M = 3;
const TRK_FONDU_M = 40;
/** Metres from the summit to the foot of a slope, and to the end of the lowest line. */
const PIED_M = 2500;
const FIN_M = 2350;

/** Slow sway of a line, `d` metres from the summit. */
function meandre(d: number, phase: number): number {
  const part = Math.min(1, d / PIED_M);
  return 110 * Math.sin(((2 * Math.PI * 1.35) / PIED_M) * d + phase) * Math.sin(Math.PI * part);
}

/** Length of a turn in metres, by the slope at a place. */
function longueurVirage(x: number, z: number): number {
  const e = 6 / worldMeters;
  const u = enCarte(x);
  const v = enCarte(z);
  const hx = (elevAt(u + e, v) - elevAt(u - e, v)) / 12;
  const hz = (elevAt(u, v + e) - elevAt(u, v - e)) / 12;
  const pente = (Math.atan(Math.hypot(hx, hz)) * 180) / Math.PI;
  return lerpv(330, 115, clampv((pente - 8) / 22, 0, 1));
}

function ligne(alea: () => number, axe: number): Float32Array {
  const [cu, cv] = [Math.cos(POST_AXES[axe]), Math.sin(POST_AXES[axe])];
  const debut = 120 + 1500 * alea();
  const fin = Math.min(FIN_M, debut + 130 + 120 * alea());
  const biais = 60 * (alea() - 0.5);
  const large = 1 + 0.7 * alea();
  let phase = 6.2832 * alea();
  const sinueux = 1.9 * axe + 6.2832 * alea();
  const points: number[] = [];
  let onde = 0;
  for (let d = debut; d <= fin; d += PAS_M) {
    const milieu = meandre(d, sinueux) + biais;
    const voulue = large * longueurVirage(cu * d - cv * milieu, cv * d + cu * milieu);
    // Over 50 m: a turn never tightens from one point to the next.
    onde = onde ? lerpv(onde, voulue, PAS_M / 50) : voulue;
    phase += (2 * Math.PI * PAS_M) / onde;
    const cote = milieu + onde * TRK_AMPL_RATIO * Math.sin(phase);
    const lat = TRK_LAT_MAX * Math.tanh(cote / TRK_LAT_MAX);
    points.push(cu * d - cv * lat, cv * d + cu * lat);
  }
  return Float32Array.from(points);
}

let _trkCurves: Float32Array[] | null = null;

/** The lines, x and z of each point in turn, in metres. Made once. */
export function trkBuildCurves(): readonly Float32Array[] {
  if (_trkCurves) return _trkCurves;
  const alea = creeTirage(90210);
  const n = TRK_PAR_AXE * POST_AXES.length;
  _trkCurves = Array.from({ length: n }, (_, k) => ligne(alea, Math.floor(k / TRK_PAR_AXE)));
  return _trkCurves;
}

/** 0 at both ends of a line of `n` numbers, 1 in the middle; `i` is a number's rank. */
export function trkFade(i: number, n: number): number {
  const d = (i / 2) * PAS_M;
  return clampv(Math.min(d, (n / 2 - 1) * PAS_M - d) / TRK_FONDU_M, 0, 1);
}
