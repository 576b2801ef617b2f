// Plates of bare ice: those of `glace.json`, or a seeded draw while that file holds none. They lie on
// even snow, away from rock and ridges.
import { lerpv } from '../../commun/calcul';
import { worldMeters } from '../../commun/coordonnees';
import { muet } from '../../commun/muet';
import { FOG_BANK_RADIUS, FOG_BANKS } from '../../render/ciel/bancs-brume';
import { OBSTACLES } from '../../ride/chocs/obstacles';
import { featuresAt } from '../../terrain/formes/terrain-features';
import { hU } from '../../terrain/hauteurs/elevation';
import { creeTirage } from '../../terrain/hauteurs/noise';
import { type PlaqueGlace, plaquesLues } from '../../terrain/neige/glace-facteur';
import { glacePosee } from '../../terrain/neige/glace-ici';
import { lapAt, pentePlateAt, rocheAt } from '../roche/roche';
import { applyIceTint } from './glace-aspect';

/** The seeded draw. Distances in metres. */
const SEMIS = {
  graine: 2025,
  tirages: 900,
  plaques: 16,
  /** Between two plates; halved, at most `passes` times, while there is no room for all. */
  ecart: 260,
  passes: 5,
  /** Below the summit and above the flat of the arrivals, as shares of the way down. */
  de: 0.14,
  a: 0.94,
  rayon: [22, 20],
  /** Most rock, and highest ridge, under a plate. */
  roche: 0.05,
  crete: 0.45,
};

/** Share of a plate's radius that may not lie on a landform, and the height that counts as one. */
const COEUR = 0.35;
const BOSSE_M = 0.5;

let _glacePeinte: readonly unknown[] = [];

/** Reads the painted plates. Never fails: without them the ice is drawn by chance. */
export async function chargeGlace(): Promise<void> {
  const reponse = await fetch('./assets/img/Relief/glace.json', { cache: 'no-store' }).catch(
    () => null,
  );
  const lu: unknown = reponse?.ok ? await reponse.json().catch(() => null) : null;
  _glacePeinte = Array.isArray(lu) ? lu : [];
}

/** Lays the ice. Obstacles and fog banks must stand, for the draw keeps away from them. */
export function buildIcePatches(): void {
  glacePosee(_glacePeinte.length ? plaquesLues(_glacePeinte) : semeGlace());
  applyIceTint();
}

/** Keeps what was drawn for the author, in the form of `glace.json`. */
function gardeSemis(plaques: readonly PlaqueGlace[]): void {
  const place = (t: number): number => Number(t.toFixed(5));
  const liste = plaques.map(({ u, v, rad }) => ({
    u: place(u),
    v: place(v),
    rad: Math.round(rad),
  }));
  try {
    localStorage.setItem('crivane.glaceAuto', JSON.stringify(liste));
  } catch (e) {
    muet(e, 'glace:semis');
  }
}

/** Distance in metres between two map points. */
const ecart = (a: PlaqueGlace, b: { u: number; v: number }): number =>
  Math.hypot(a.u - b.u, a.v - b.v) * worldMeters;

/** Plates where the snow is most even, far from each other. */
export function semeGlace(): PlaqueGlace[] {
  const tire = creeTirage(SEMIS.graine);
  const candidates: (PlaqueGlace & { note: number })[] = [];
  for (let k = 0; k < SEMIS.tirages; k++) {
    const cap = 6.283185 * tire();
    // Even by area: by radius they would crowd near the summit.
    const r = Math.sqrt(lerpv(SEMIS.de ** 2, SEMIS.a ** 2, tire()));
    const rad = SEMIS.rayon[0] + tire() * SEMIS.rayon[1];
    const p = { u: 0.5 + (r / 2) * Math.cos(cap), v: 0.5 + (r / 2) * Math.sin(cap), rad };
    if (FOG_BANKS.some((b) => ecart(p, b) < 0.8 * FOG_BANK_RADIUS + rad)) continue;
    if (iceSurRocher(p.u, p.v, rad) || surBosse(p, cap)) continue;
    const { roc, crete } = iceMesure(p.u, p.v, rad);
    if (roc > SEMIS.roche || crete > SEMIS.crete) continue;
    candidates.push({ ...p, note: 10 * roc + Math.max(0, crete) });
  }
  candidates.sort((a, b) => a.note - b.note);
  const plaques: PlaqueGlace[] = [];
  for (let passe = 0; passe < SEMIS.passes; passe++) {
    for (const { u, v, rad } of candidates) {
      if (plaques.length === SEMIS.plaques) break;
      const p = { u, v, rad };
      if (plaques.every((q) => ecart(p, q) >= SEMIS.ecart / 2 ** passe)) plaques.push(p);
    }
  }
  gardeSemis(plaques);
  return plaques;
}

/** Does anything solid but a tree stand within `rad` metres? */
export function iceSurRocher(u: number, v: number, rad: number): boolean {
  return OBSTACLES.some(
    (o) => !o.tree && Math.hypot(o.u - u, o.v - v) * worldMeters < rad + (o.rad || 0),
  );
}

/** Does the middle of a plate lie on a jump? Looked for along the way down and across it. */
function surBosse({ u, v, rad }: PlaqueGlace, cap: number): boolean {
  const r = (COEUR * rad) / worldMeters;
  const x = r * Math.cos(cap);
  const z = r * Math.sin(cap);
  const points = [
    [0, 0],
    [x, z],
    [-x, -z],
    [-z, x],
    [z, -x],
  ];
  return points.some(([du, dv]) => featuresAt(u + du, v + dv) > BOSSE_M);
}

/** The centre, then eight points around it, as shares of the radius. */
const POINTS = [
  [0, 0],
  [1, 0],
  [-1, 0],
  [0, 1],
  [0, -1],
  [0.7, 0.7],
  [0.7, -0.7],
  [-0.7, 0.7],
  [-0.7, -0.7],
];

/** Most rock (0 to 1) and highest ridge (metres) within `rad` metres of a map point. */
export function iceMesure(u: number, v: number, rad: number): { roc: number; crete: number } {
  let roc = 0;
  let crete = -9;
  for (const [x, z] of POINTS) {
    const pu = u + (x * rad) / worldMeters;
    const pv = v + (z * rad) / worldMeters;
    const lap = lapAt(hU, pu, pv, worldMeters);
    const pente = pentePlateAt(hU, pu, pv, worldMeters);
    crete = Math.max(crete, lap);
    roc = Math.max(roc, rocheAt(2 * Math.hypot(pu - 0.5, pv - 0.5), pente, lap));
  }
  return { roc, crete };
}
