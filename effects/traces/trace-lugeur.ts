// The line that the rider leaves in the snow: where the sled touched it since the last start, how
// deep, and on which edge. Painters draw its furrows from here.
import { clampv, lerpv } from '../../commun/calcul';
import { wX, wZ } from '../../commun/coordonnees';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge, leanMax, surNeige, VITESSE_MS } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { contexteTraces } from './contexte';
import { enfoncementM, etatEnfoncement } from './enfoncement';

export const reglages = {
  ENABLE_PLAYER_TRAIL: true,
  ENABLE_SPAWN_TRACKS: true,
  /** Landings dig. */
  ENABLE_CUVETTE: true,
  /** Metres between two points, and how many are kept: 9 km. */
  PP_STEP: 1.5,
  PP_MAX: 6000,
  /** A wider gap is a jump to another place. */
  PP_SAUT: 25,
  /** Higher above the snow, the sled stands on something else. */
  RT_GROUND_TOL: 0.45,
  /** Depth on groomed snow. */
  TRACE_PISTE_PROF: 0.4,
  /** Depth that a landing adds, and the share of it that is left at the next point. */
  CHOC_GAIN: 1.8,
  CHOC_DECROIT: 0.55,
};

/** Metres, x and z of each point in turn, the oldest first; a pair of NaN interrupts the line. */
export const ppath: number[] = [];
/** Depth and edge of each point; 1 is a sled that sinks fully, and the rider's left edge. */
export const ppProf: number[] = [];
export const ppPenche: number[] = [];

/** Where the sled touches the snow now. */
const _vif = { x: 0, z: 0, prof: 1, penche: 0, pose: false };
/** What is left of the last landing, 1 to 0. */
let _chargeChoc = 0;
let surNeigeAvant = true;

function ajoute(x: number, z: number, prof: number, penche: number): void {
  ppath.push(x, z);
  ppProf.push(prof);
  ppPenche.push(penche);
}

/** Metres from the last point to the sled; 0 when the line begins here. */
function depuisDernier(): number {
  const n = ppath.length;
  return n ? Math.hypot(_vif.x - ppath[n - 2], _vif.z - ppath[n - 1]) : 0;
}

/** Edge that carries the sled, -1 to 1; 1 is the rider's left. */
export const pencheIci = (): number => clampv(-etatLuge.carveLean / leanMax(), -1, 1);

/** How deep the runners dig here: 1 at rest in powder, more where a flight ends. */
export function profTraceIci(): number {
  const r = reglages;
  const { POWDER_SINK, sinkDamLisse } = etatEnfoncement;
  const v = Math.abs(etatLuge.s) * VITESSE_MS;
  const part = POWDER_SINK > 0 ? enfoncementM(v, pencheIci(), 0) / POWDER_SINK : 1;
  const base = lerpv(clampv(part, 0.15, 1.3), r.TRACE_PISTE_PROF, clampv(sinkDamLisse, 0, 1));
  return Math.min(3, base + (r.ENABLE_CUVETTE ? r.CHOC_GAIN * _chargeChoc : 0));
}

function fixe(): void {
  ajoute(_vif.x, _vif.z, _vif.prof, _vif.penche);
  const r = reglages;
  _chargeChoc = _chargeChoc > 0.001 ? _chargeChoc * r.CHOC_DECROIT : 0;
  if (ppProf.length <= r.PP_MAX) return;
  ppath.splice(0, 2);
  ppProf.shift();
  ppPenche.shift();
}

/** Each image: records the line. */
export function updateTrace(): void {
  const r = reglages;
  if (etatJeu.paused || !r.ENABLE_PLAYER_TRAIL) return;
  const neige = surNeige();
  if (neige && !surNeigeAvant && etatLuge.started) _chargeChoc = 1;
  surNeigeAvant = neige;
  const { RX, RZ, RY } = etatVue;
  if (!neige || contexteTraces.hauteurReliefU(RX, RZ, RY) >= r.RT_GROUND_TOL) {
    // The furrow ends where the runners left the snow, not at the last whole step before.
    if (_vif.pose && depuisDernier() > 0) fixe();
    _vif.pose = false;
    return;
  }
  const vole = !_vif.pose;
  _vif.pose = true;
  _vif.x = wX(RX);
  _vif.z = wZ(RZ);
  _vif.prof = profTraceIci();
  _vif.penche = pencheIci();
  const d = depuisDernier();
  if (ppath.length && d > (vole ? r.PP_STEP : r.PP_SAUT)) {
    ajoute(Number.NaN, Number.NaN, 0, 0);
    fixe();
  } else if (!ppath.length || d >= r.PP_STEP) fixe();
}

/** Lets `peint` see the line up to the sled itself, which is never a whole step behind. */
export function jusquALaLuge<T>(peint: () => T): T {
  if (!_vif.pose) return peint();
  ajoute(_vif.x, _vif.z, _vif.prof, _vif.penche);
  try {
    return peint();
  } finally {
    ppath.length -= 2;
    ppProf.length--;
    ppPenche.length--;
  }
}

/** The furrow reaches under the sled. */
export const lugePoseeIci = (): boolean => _vif.pose;

export function oublieLigne(): void {
  ppath.length = ppProf.length = ppPenche.length = 0;
  _vif.pose = false;
  _chargeChoc = 0;
  surNeigeAvant = true;
}

/**
 * Lays a short line behind a sled that has just been set down. Call it after the pose. It thins out, for
 * whoever turns on the spot sees its end.
 */
export function seedSpawnTrace(): void {
  if (!reglages.ENABLE_SPAWN_TRACKS || ppath.length) return;
  const { rx, rz, ryaw } = etatLuge;
  for (let k = 8; k >= 0; k--) {
    // Any deeper, its two grooves would close into an arrowhead behind the sled.
    const prof = Math.min(0.55, 1 - k / 8);
    ajoute(wX(rx) - 0.8 * k * Math.sin(ryaw), wZ(rz) - 0.8 * k * Math.cos(ryaw), prof, 0);
  }
}
