// A groomed piste is flat across its width. This draws the ground near each piste toward the
// height of its axis. It is slow: the workshop bakes it into an image, and the game computes it
// only when that image is missing.

import { clampv, lerpv } from '../../commun/calcul';
import { enCarte, wX, wZ } from '../../commun/coordonnees';
import { muet } from '../../commun/muet';
import { PT_FONDU, PT_FONDU_L, PT_LARGE, PT_LONG, pumptrackLocal } from '../formes/pumptrack';
import { demiVisible } from '../pistes/bord-piste-visible';
import { largSeg, nomPiste, type PointPiste, type TracePiste } from '../pistes/pistes';
import { pistesLues } from '../pistes/pistes-lues';
import { ssm } from './noise';

/** Share of the way toward the axis height; the rest are lengths in metres. */
export const RELIEF_PISTES = {
  force: 0.7,
  accotement: 28,
  extremites: 55,
  pas: 6,
  voisinage: 24,
  sommet: 140,
  fonduSommet: 55,
} as const;

const CASE_M = 64;

/** One sample of a trace: place, direction, half-width, distance from the start. */
interface Station {
  x: number;
  z: number;
  tx: number;
  tz: number;
  demi: number;
  s: number;
}

interface Trace {
  id: number;
  nom: string;
  longueur: number;
  stations: Station[];
}

/** A piste as seen from a point: its foot there, its weight, how far along it. */
export interface Repere {
  id: number;
  x: number;
  z: number;
  poids: number;
  distance: number;
  demi: number;
  s: number;
  garde: number;
}

type SolNu = (u: number, v: number, metres: number) => number;

/** 0 around the summit and on the pumptrack, which no piste may reshape; 1 elsewhere. */
export function protectionReliefPistes(x: number, z: number): number {
  const sommet = ssm((Math.hypot(x, z) - RELIEF_PISTES.sommet) / RELIEF_PISTES.fonduSommet);
  if (sommet <= 0) return 0;
  const { t, s } = pumptrackLocal(x, z);
  const lateral = Math.abs(s) - (PT_LARGE / 2 + PT_FONDU + 10);
  const long = Math.max(-t, t - PT_LONG) - PT_FONDU_L - 10;
  return sommet * ssm(Math.max(lateral, long) / 28);
}

/** Point of a trace at distance s from its start, with the width there. */
function pointA(trace: TracePiste, cumuls: number[], s: number): [number, number, number] {
  const d = clampv(s, 0, cumuls[cumuls.length - 1]);
  let k = 1;
  while (k < cumuls.length - 1 && cumuls[k] < d) k++;
  const [a, b]: PointPiste[] = [trace[k - 1], trace[k]];
  const t = (d - cumuls[k - 1]) / (cumuls[k] - cumuls[k - 1] || 1);
  return [lerpv(a[0], b[0], t), lerpv(a[1], b[1], t), largSeg(a, b, t)];
}

function releve(trace: TracePiste, id: number): Trace | null {
  if (trace.length < 2 || nomPiste(trace) === 'Le pumptrack') return null;
  const cumuls = [0];
  for (let k = 1; k < trace.length; k++) {
    const l = Math.hypot(trace[k][0] - trace[k - 1][0], trace[k][1] - trace[k - 1][1]);
    cumuls.push(cumuls[k - 1] + l);
  }
  const longueur = cumuls[cumuls.length - 1];
  if (!(longueur > 0)) return null;
  const m = Math.ceil(longueur / RELIEF_PISTES.pas);
  const stations: Station[] = [];
  for (let k = 0; k <= m; k++) {
    const s = (k * longueur) / m;
    const [x, z, w] = pointA(trace, cumuls, s);
    const [ax, az] = pointA(trace, cumuls, s - 12);
    const [bx, bz] = pointA(trace, cumuls, s + 12);
    const l = Math.hypot(bx - ax, bz - az);
    if (l > 0)
      stations.push({ x, z, tx: (bx - ax) / l, tz: (bz - az) / l, demi: demiVisible(w), s });
  }
  return { id, nom: nomPiste(trace) || 'Liaison sans nom', longueur, stations };
}

/** Stations of one trace that reach into a cell. */
interface Passage {
  trace: Trace;
  stations: Station[];
}

function cle(i: number, k: number): number {
  return (i + 2048) * 4096 + k + 2048;
}

function indexe(traces: Trace[]): Map<number, Passage[]> {
  const cases = new Map<number, Passage[]>();
  for (const trace of traces) {
    for (const st of trace.stations) {
      const portee = st.demi + RELIEF_PISTES.accotement + RELIEF_PISTES.voisinage;
      for (let i = Math.floor((st.x - portee) / CASE_M); i * CASE_M <= st.x + portee; i++) {
        for (let k = Math.floor((st.z - portee) / CASE_M); k * CASE_M <= st.z + portee; k++) {
          const passages = cases.get(cle(i, k)) ?? [];
          cases.set(cle(i, k), passages);
          let passage = passages[passages.length - 1];
          if (passage?.trace !== trace) passages.push((passage = { trace, stations: [] }));
          passage.stations.push(st);
        }
      }
    }
  }
  return cases;
}

/** The piste of a cell as seen from x, z, or null when it is too far. */
function repere({ trace, stations }: Passage, x: number, z: number, garde: number): Repere | null {
  const { accotement, voisinage, extremites } = RELIEF_PISTES;
  let somme = 0;
  let px = 0;
  let pz = 0;
  let demi = 0;
  let s = 0;
  for (const st of stations) {
    const dx = x - st.x;
    const dz = z - st.z;
    const a = dx * st.tx + dz * st.tz;
    const q = Math.abs(a) / voisinage;
    if (q >= 1) continue;
    const bord = 1 - ssm((Math.abs(dz * st.tx - dx * st.tz) - st.demi) / accotement);
    if (bord <= 0) continue;
    const w = (1 - q * q) ** 3 * bord;
    somme += w;
    px += w * (st.x + a * st.tx);
    pz += w * (st.z + a * st.tz);
    demi += w * st.demi;
    s += w * (st.s + a);
  }
  if (somme < 1e-12) return null;
  px /= somme;
  pz /= somme;
  demi /= somme;
  s /= somme;
  const distance = Math.hypot(x - px, z - pz);
  const poids =
    (1 - ssm((distance - demi) / accotement)) *
    ssm(s / extremites) *
    ssm((trace.longueur - s) / extremites);
  return poids > 0 ? { id: trace.id, x: px, z: pz, poids, distance, demi, s, garde } : null;
}

/** The flattening that a set of traces asks for. */
export interface DomainePistes {
  traces: Trace[];
  reperes(x: number, z: number): Repere[];
  /** Height h at a map point after the flattening; `solNu` is the ground without it. */
  sol(h: number, u: number, v: number, metres: number, solNu: SolNu): number;
}

export function creeReliefPistes(
  pistes: readonly TracePiste[],
  protection = protectionReliefPistes,
): DomainePistes {
  const traces = pistes.map(releve).filter((t) => t !== null);
  const cases = indexe(traces);
  const reperes = (x: number, z: number): Repere[] => {
    const passages = cases.get(cle(Math.floor(x / CASE_M), Math.floor(z / CASE_M)));
    const garde = passages ? protection(x, z) : 0;
    if (!passages || garde <= 0) return [];
    return passages.map((p) => repere(p, x, z, garde)).filter((r) => r !== null);
  };
  return {
    traces,
    reperes,
    sol(h, u, v, metres, solNu) {
      let haut = 0;
      let bas = 0;
      let garde = 0;
      for (const r of reperes(wX(u, metres), wZ(v, metres))) {
        const cible = solNu(enCarte(r.x, metres), enCarte(r.z, metres), metres);
        haut += r.poids ** 3 * (cible - h);
        bas += r.poids ** 2;
        garde = r.garde;
      }
      return bas > 0 ? h + (RELIEF_PISTES.force * garde * haut) / bas : h;
    },
  };
}

let domaine = creeReliefPistes([]);

/** Replaces the pistes that flatten the ground. */
export function reliefPistesTrace(pistes: readonly TracePiste[]): void {
  domaine = creeReliefPistes(pistes);
}

/** Height h at a map point with the pistes flattened; `solNu` is the ground without it. */
export function reliefPistesSol(
  h: number,
  u: number,
  v: number,
  metres: number,
  solNu: SolNu,
): number {
  return domaine.sol(h, u, v, metres, solNu);
}

export function reliefPistesEtat(): { pistes: number; stations: number } {
  const { traces } = domaine;
  return { pistes: traces.length, stations: traces.reduce((n, t) => n + t.stations.length, 0) };
}

async function charge(): Promise<void> {
  try {
    reliefPistesTrace(await pistesLues());
  } catch (e) {
    muet(e, 'tracés du relief');
  }
}

let pret: Promise<void> | null = null;

/** Reads the piste traces once; without them no piste is flattened. Never rejects. */
export function reliefPistesCharge(): Promise<void> {
  pret ??= charge();
  return pret;
}
