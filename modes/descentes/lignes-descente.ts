// Lines of the last descents, for the author's tools: they draw what was ridden over what was planned.
// The line is stored in a pause and when its run ends. Each write delays all that the store puts on the
// disk, the saved games too, so a player's page, where nobody reads lines, keeps none.

import { wX, wZ } from '../../commun/coordonnees';
import { estMachineAuteur } from '../../commun/mode-auteur';
import { etatLuge } from '../../etat/etat-luge';
import { ecrisJson, lisJson } from '../progres/stockage';
import { DESC_MAX } from '../progres/temps';

/** Metres between two points. */
const DESC_PAS = 4;
const DESC_CLE = 'crivane.descentes';
/** Lines that the store keeps. */
const DESC_GARDE = 10;

interface LigneDescente {
  /** Start in ms since 1970: the line's identity. */
  debut: number;
  /** When it was stored. */
  quand: number;
  /** Numbers of one point: x and z in metres, and the time in seconds. */
  pas: 3;
  pts: number[];
}

const _descPts: number[] = [];
/** How many of them the store knows. */
let _descEcrits = 0;
let _descLx = 1e9;
let _descLz = 1e9;
let _descDebut = 0;

/** Once per image of the ride, after the track; the sled is at u, v on the map. */
export function descNote(u: number, v: number): void {
  const x = wX(u);
  const z = wZ(v);
  if (Math.hypot(x - _descLx, z - _descLz) < DESC_PAS) return;
  _descLx = x;
  _descLz = z;
  if (_descPts.length >= DESC_MAX) return;
  const s = Math.round(etatLuge.elapsed * 100) / 100;
  _descPts.push(Math.round(x * 10) / 10, Math.round(z * 10) / 10, s);
}

/** The stored lines, newest first. */
export function descLit(): LigneDescente[] {
  const lu = lisJson(DESC_CLE);
  return Array.isArray(lu) ? lu : [];
}

/** Stores the line under way in front of the others. */
export function descRange(): void {
  // One point is where the sled was put down.
  if (_descPts.length <= 3 || _descPts.length === _descEcrits || !estMachineAuteur()) return;
  _descEcrits = _descPts.length;
  const ligne = { debut: _descDebut, quand: Date.now(), pas: 3, pts: _descPts };
  const autres = descLit().filter((l) => l?.debut !== _descDebut);
  ecrisJson(DESC_CLE, [ligne, ...autres].slice(0, DESC_GARDE));
}

/** Closes the line under way and opens the next. */
export function descRepart(): void {
  descRange();
  _descPts.length = _descEcrits = 0;
  _descLx = 1e9;
  _descLz = 1e9;
  _descDebut = Date.now();
}
