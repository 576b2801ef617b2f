// Bakes what still things hide of the moon and of the sky: 64 tiles of shadows over the whole mountain.
// Each has a mark of its own, so that whoever moves a house bakes the tiles around it and no others.

import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { BufferGeometry, Matrix4 } from 'three';
import { clampv } from '../commun/calcul';
import { worldMeters } from '../commun/coordonnees';
import { ENABLE_CATCH_VOIX, setCatchVoix } from '../commun/muet';
import { assemble } from '../outils/lot.mjs';
import { moonDir } from '../render/ciel/lumiere-nuit';
import { balayeHorizon } from '../render/ombres/horizon-lune';
import { grilleSol, hDessine } from '../terrain/dessin/sol-dessine';
import { minE } from '../terrain/hauteurs/elevation';
import { chargeDecor } from '../tests/outils/decor';
import { poseVillagePines } from '../world/decor/sapins-village';
import { chaqueBaliseCuite, chaqueCasteurCuit } from '../world/hors-jeu/casteurs-cuits';
import type { Ecris } from './atelier';
import { surTousLesCoeurs } from './coeurs';
import { chargeMontagne } from './montagne';
import type { Travail } from './ombres-travail';
import {
  creeForme,
  type Forme,
  type Neige,
  PAR_POSE,
  regardsCiel,
  type Sol,
  type Table,
  TUILE_M,
  TUILE_PX,
  TUILES,
} from './ombres-tuile';
import { DOSSIER } from './produits';

const TRAVAIL = 'atelier/ombres-travail.ts';
/** Baked tiles by their marks. */
const RESERVE = '.cache/ombres';
const OMBRES = 'en-ligne/assets/relief/img/Ombres';
const FICHE = `${OMBRES}/ombres.json`;

const NUMEROS = Array.from({ length: TUILES * TUILES }, (_, k) => ({
  x: k % TUILES,
  z: Math.floor(k / TUILES),
}));
const fichierDe = ({ x, z }: { x: number; z: number }): string => `${OMBRES}/ombres-${x}${z}.webp`;

export const entrees = [DOSSIER, 'en-ligne/edits', 'en-ligne/assets/models'];
export const sorties = [...NUMEROS.map(fichierDe), FICHE];

/** Metres around a tile from which a shadow may reach it. */
const MARGE_M = 100;
/** Distance between the points of the ground's own shadow, and of its sky, in metres. */
const PAS_LUNE = 2;
const PAS_CIEL = 9;

function table(pas: number): Table {
  const n = Math.ceil(worldMeters / pas) + 1;
  const v = new Float32Array(new SharedArrayBuffer(4 * n * n));
  for (let j = 0; j < n; j++) {
    for (let i = 0; i < n; i++) {
      v[j * n + i] = hDessine((i * pas) / worldMeters, (j * pas) / worldMeters);
    }
  }
  return { v, n, pas };
}

/** What the ground hides from itself. */
function mesureSol(): Sol {
  const { x: axes, h } = grilleSol();
  const neige: Neige = { axes, sol: Float32Array.from(h, (y) => y - minE) };
  const horizon = table(PAS_LUNE);
  horizon.v.set(balayeHorizon(horizon.v, horizon.n, PAS_LUNE, moonDir));
  const ciel = table(PAS_CIEL);
  const sol = ciel.v.slice();
  const regards = regardsCiel();
  ciel.v.fill(0);
  for (const regard of regards) {
    const h = balayeHorizon(sol, ciel.n, PAS_CIEL, regard);
    for (let k = 0; k < h.length; k++) {
      ciel.v[k] += clampv(sol[k] - h[k] + 0.5, 0, 1) / regards.length;
    }
  }
  return { neige, horizon, ciel };
}

interface Releve {
  formes: Forme[];
  /** Places of the casters around each tile. */
  poses: Float32Array[];
  objets: number;
}

/** Everything on the mountain that stands still and throws a shadow. */
function releveCasteurs(): Releve {
  const formes: Forme[] = [];
  const rangs = new Map<BufferGeometry, number>();
  const poses: number[][] = NUMEROS.map(() => []);
  let objets = 0;

  const rangDe = (geo: BufferGeometry): number => {
    let rang = rangs.get(geo);
    if (rang === undefined) {
      const { position } = (geo.index ? geo.toNonIndexed() : geo).attributes;
      const coins = new Float32Array(3 * position.count);
      for (let k = 0; k < position.count; k++) {
        coins.set([position.getX(k), position.getY(k), position.getZ(k)], 3 * k);
      }
      rangs.set(geo, (rang = formes.push(creeForme(coins)) - 1));
    }
    return rang;
  };
  const ajoute = (geo: BufferGeometry, { elements: e }: Matrix4): void => {
    const pose = [rangDe(geo), ...[0, 4, 8, 12].flatMap((c) => [e[c], e[c + 1], e[c + 2]])];
    const loin = (t: number, m: number): boolean =>
      Math.abs(m + worldMeters / 2 - (t + 0.5) * TUILE_M) > TUILE_M / 2 + MARGE_M;
    NUMEROS.forEach(({ x, z }, k) => {
      if (!loin(x, e[12]) && !loin(z, e[14])) poses[k].push(...pose);
    });
    objets++;
  };
  chaqueCasteurCuit(ajoute);
  chaqueBaliseCuite(ajoute);
  return { formes, poses: poses.map((p) => Float32Array.from(p)), objets };
}

const somme = (...morceaux: (string | ArrayBufferView)[]): string => {
  const h = createHash('sha256');
  for (const m of morceaux) {
    h.update(typeof m === 'string' ? m : Buffer.from(m.buffer, m.byteOffset, m.byteLength));
  }
  return h.digest('hex').slice(0, 24);
};

/** The rows of a table that a tile reads, as far as it reads them. */
function lignesLues({ v, n, pas }: Table, x: number, z: number): Float32Array[] {
  const [de, a] = [x, z].map((t) => Math.floor((t * TUILE_M) / pas));
  const [fin, b] = [x, z].map((t) => Math.min(n, Math.ceil(((t + 1) * TUILE_M) / pas) + 1));
  return Array.from({ length: b - a }, (_, j) => v.subarray((a + j) * n + de, (a + j) * n + fin));
}

/** Builds the mountain by the game's own functions. What it misses without a page says nothing here. */
async function dresse(): Promise<void> {
  const voix = ENABLE_CATCH_VOIX;
  const { log, warn } = console;
  setCatchVoix(false);
  console.log = console.warn = () => {};
  try {
    await chargeMontagne();
    await chargeDecor();
    poseVillagePines();
  } finally {
    setCatchVoix(voix);
    Object.assign(console, { log, warn });
  }
}

/** A machine that lost its power may have kept half a tile, which says how long it was. */
function estEntiere(fichier: string): boolean {
  if (!existsSync(fichier)) return false;
  const octets = readFileSync(fichier);
  return octets.length > 8 && octets.readUInt32LE(4) + 8 === octets.length;
}

/** Counts the tiles that are there, where somebody watches; answers how to stop. */
function annonce(fichiers: readonly string[]): () => void {
  if (!process.stdout.isTTY) return () => {};
  const dis = (): void => {
    const faites = fichiers.filter((f) => existsSync(f)).length;
    // What comes next is written over it.
    process.stdout.write(`\rOmbres : ${faites}/${fichiers.length}`);
  };
  dis();
  const montre = setInterval(dis, 1000);
  return () => clearInterval(montre);
}

export async function fabrique(ecris: Ecris): Promise<void> {
  await dresse();
  const sol = mesureSol();
  const { formes, poses, objets } = releveCasteurs();
  const code = (await assemble(TRAVAIL)).marque;
  const marques = formes.map(({ coins, faces }) => somme(coins, faces));
  const sommets = table(PAS_LUNE);
  const tuiles: Travail['tuiles'] = NUMEROS.map(({ x, z }, k) => {
    const siennes = [...new Set(poses[k].filter((_, i) => i % PAR_POSE === 0))];
    const marque = somme(
      `${code} ${Object.values(moonDir)} ${siennes.map((f) => marques[f])}`,
      poses[k],
      ...[sommets, sol.horizon, sol.ciel].flatMap((t) => lignesLues(t, x, z)),
    );
    return { x, z, poses: poses[k], fichier: join(RESERVE, `${marque}.webp`) };
  });

  mkdirSync(RESERVE, { recursive: true });
  const manquent = tuiles.filter(({ fichier }) => !estEntiere(fichier));
  // The fullest first: no core is left with a forest at the end.
  manquent.sort((a, b) => b.poses.length - a.poses.length);
  const { x, y, z } = moonDir;
  if (manquent.length) {
    const travail: Travail = { formes, sol, lune: { x, y, z }, tuiles: manquent };
    const tais = annonce(tuiles.map(({ fichier }) => fichier));
    await surTousLesCoeurs(TRAVAIL, travail).finally(tais);
  }

  const images = tuiles.map(({ fichier }) => readFileSync(fichier));
  NUMEROS.forEach((numero, k) => {
    ecris(fichierDe(numero), images[k]);
  });
  const arrondi = (v: number): number => +v.toFixed(6);
  const fiche = {
    v: Number.parseInt(somme(...images).slice(0, 12), 16),
    tuiles: TUILES,
    n: TUILE_PX,
    tuile_m: TUILE_M,
    metres_par_pixel: +(TUILE_M / TUILE_PX).toFixed(4),
    lune: { x: arrondi(x), y: arrondi(y), z: arrondi(z) },
    elevation_deg: +((Math.asin(y) * 180) / Math.PI).toFixed(2),
    objets,
    canaux: 2,
    format: 'webp',
  };
  ecris(FICHE, `${JSON.stringify(fiche)}\n`);
  const gardees = new Set(tuiles.map(({ fichier }) => fichier));
  for (const nom of readdirSync(RESERVE)) {
    if (!gardees.has(join(RESERVE, nom))) rmSync(join(RESERVE, nom));
  }
}
