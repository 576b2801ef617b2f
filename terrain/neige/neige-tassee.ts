// Snow that feet have packed: the sled neither sinks into it nor digs. No such place exists yet.
import { clampv, smooth } from '../../commun/calcul';
import { vnoise } from '../hauteurs/noise';

/** Metres from the summit. */
interface Zone {
  cx: number;
  cz: number;
  R: number;
}

/** Share of the radius that is packed whole, how far the rim wavers, and the length of its waves. */
const COEUR = 0.75;
const BORD = 0.35;
const BORD_M = 14;

/** The place itself; null as long as nobody walks on the snow. */
const etatTassee: { zone: Zone | null } = { zone: null };

/** How packed the snow is at `part` of the radius, 1 to 0. */
export function pietineForme(part: number, x: number, z: number): number {
  const festons = Math.max(0, 2 * vnoise(x / BORD_M, z / BORD_M) - 1);
  return 1 - smooth(COEUR, 1, clampv(part * (1 + BORD * festons), 0, 1));
}

/** Packed share of the snow at x, z in metres from the summit. */
export function surPietine(x: number, z: number): number {
  const { zone } = etatTassee;
  if (!zone) return 0;
  const part = Math.hypot(x - zone.cx, z - zone.cz) / zone.R;
  return part >= 1 ? 0 : pietineForme(part, x, z);
}
