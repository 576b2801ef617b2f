// Paints the snow by its shape (key H): yellow where a crest throws the sled into the air at full
// speed, blue where a hollow can be pumped. A box tells what the sled feels meanwhile.
import type { BufferAttribute, BufferGeometry } from 'three';
import { enCarte, worldMeters } from '../commun/coordonnees';
import { element } from '../commun/elements';
import { etatLuge, MAX_SPEED, VITESSE_MS } from '../etat/etat-luge';
import { etatVue } from '../etat/etat-vue';
import { G_WORLD } from '../ride/vol/saut';
import { elevAt } from '../terrain/hauteurs/elevation';
import { sondeLuge } from './bancs/journal-luge';

/** Steps in metres over which the ground is measured: a hollow, a crest, the slope that carries it. */
const FIN_M = 1.5;
const CRETE_M = 8;
const PENTE_M = 50;

/** Curvature in 1/m from which a crest throws at full speed, and that of a full mark. */
const K_SAUT = G_WORLD / (MAX_SPEED * VITESSE_MS) ** 2;
const K_PLEIN = 0.02;
const K_CREUX = 0.0008;
const K_CREUX_PLEIN = 0.022;

const JAUNE = [1, 0.87, 0];
const BLEU = [0.21, 0.88, 1];

export interface Forme {
  /** Curvatures in 1/m, negative on a crest: of the way down, and the sharpest in any direction. */
  fine: number;
  crete: number;
  /** Slope of the bump alone, positive where one rides up to its crest. */
  montee: number;
}

/** Shape of the ground at x, z, metres from the summit; null on the summit itself. */
export function formeSol(
  x: number,
  z: number,
  sol: (x: number, z: number) => number,
): Forme | null {
  const r = Math.hypot(x, z);
  if (r < 0.001 * worldMeters) return null;
  const [dx, dz] = [x / r, z / r];
  const h = sol(x, z);
  const en = (m: number, ax = dx, az = dz): number => sol(x + m * ax, z + m * az);
  const courbure = (m: number, ax = dx, az = dz): number =>
    (en(m, ax, az) + en(-m, ax, az) - 2 * h) / m ** 2;
  const pente = (m: number): number => (en(m) - en(-m)) / (2 * m);
  const obliques = [1, 2, 3].map((k) => (k * Math.PI) / 4);
  return {
    fine: courbure(FIN_M),
    crete: Math.min(
      courbure(CRETE_M),
      ...obliques.map((a) => courbure(CRETE_M, Math.cos(a), Math.sin(a))),
    ),
    montee: pente(CRETE_M) - pente(PENTE_M),
  };
}

/** Which colour a shape gets, and how much of it; null leaves the snow as it is. */
export function teinteForme({
  fine,
  crete,
  montee,
}: Forme): { teinte: number[]; part: number } | null {
  if (crete < 0 && montee > -0.04) {
    const saut = (-crete - K_SAUT) / (K_PLEIN - K_SAUT);
    return saut > 0 ? { teinte: JAUNE, part: 0.32 + 0.58 * Math.min(1, saut) } : null;
  }
  if (fine <= K_CREUX) return null;
  return { teinte: BLEU, part: Math.min(0.85, (fine / K_CREUX_PLEIN) * 0.85) };
}

interface Halo {
  geo: BufferGeometry;
  /** Colours without the halo. */
  base: Float32Array;
  /** Version of the colours that the halo has painted: a newer one is somebody else's. */
  version: number;
}

let halo: Halo | null = null;
let boite: HTMLElement | undefined;

const couleurs = (geo: BufferGeometry): BufferAttribute =>
  geo.getAttribute('color') as BufferAttribute;

function peint(geo: BufferGeometry): Halo {
  const attribut = couleurs(geo);
  const c = attribut.array as Float32Array;
  const base = c.slice();
  const pos = geo.getAttribute('position').array;
  const sol = (x: number, z: number): number => elevAt(enCarte(x), enCarte(z));
  for (let k = 0; k < c.length; k += 3) {
    const [x, z] = [pos[k], pos[k + 2]];
    // Nobody rides beyond, and it is half of the vertices.
    if (Math.max(Math.abs(x), Math.abs(z)) > worldMeters / 2) continue;
    const forme = formeSol(x, z, sol);
    const marque = forme && teinteForme(forme);
    if (!marque) continue;
    for (let i = 0; i < 3; i++) c[k + i] += (marque.teinte[i] - c[k + i]) * marque.part;
  }
  attribut.needsUpdate = true;
  return { geo, base, version: attribut.version };
}

/** Shows or removes the halo. The first look takes seconds. */
export function setPumpHalo(on: boolean): void {
  const geo = etatVue.terrainMesh?.geometry;
  if (!geo || on === !!halo) return;
  if (!boite) {
    boite = element('div');
    boite.id = 'pumpdbg';
    boite.style.cssText =
      'position:fixed;left:14px;top:94px;z-index:560;padding:6px 10px;border-radius:8px;' +
      'background:#120e22cc;color:#fff;font:12px monospace,Symboles;white-space:pre;pointer-events:none';
    document.body.append(boite);
  }
  boite.hidden = !on;
  if (on) {
    halo = peint(geo);
    return;
  }
  const { base, version } = halo!;
  const attribut = couleurs(geo);
  if (geo === halo!.geo && attribut.version === version) {
    (attribut.array as Float32Array).set(base);
    attribut.needsUpdate = true;
  }
  halo = null;
}

export const basculeHalo = (): void => setPumpHalo(!halo);

/** Each image. */
export function haloMaj(): void {
  const geo = etatVue.terrainMesh?.geometry;
  if (!halo || !geo || !boite) return;
  // The ground was built anew, and its colours with it.
  if (geo !== halo.geo || couleurs(geo).version !== halo.version) halo = peint(geo);
  const { s, airborne, landAlign } = etatLuge;
  const { centri, gN, bumpVel, launchKind } = sondeLuge;
  const v = s * VITESSE_MS;
  boite.textContent = [
    `v=${v.toFixed(1)}m/s`,
    `K=${(v > 0.1 ? -centri / v ** 2 : 0).toFixed(4)}`,
    `aN=${(gN - centri).toFixed(1)}(saut si<0)`,
    `climb=${(60 * bumpVel).toFixed(1)}`,
    airborne ? 'AIR' : 'sol',
    launchKind,
    `plat=${Math.trunc(100 * landAlign)}%`,
  ].join('  ');
}
