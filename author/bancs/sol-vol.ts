// What does it cost in each image that the sled touches the snow: its line, its furrows, what it throws
// up? The same images are lived through on the ground and above it, without riding.
import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { emitSnowSpray, updateSnowSpray } from '../../effects/gerbe/gerbe-jeu';
import { chocs } from '../../effects/gerbe/neige-atterrissage';
import {
  reglages as rubans,
  tgAvance,
  tgBuild,
  tgGeo,
  tgJob,
} from '../../effects/hors-jeu/traces-rubans';
import { updatePowder } from '../../effects/particules/neige-soufflee';
import { ppath, ppPenche, ppProf, updateTrace } from '../../effects/traces/trace-lugeur';
import { updateSkiTracks } from '../../effects/traces/traces-lointaines';
import { trvL } from '../../effects/traces/traces-neige';
import { peintProche, updateTraceV2 } from '../../effects/traces/traces-proches';
import { resetTrace } from '../../effects/traces/traces-remise';
import { etatJeu } from '../../etat/etat-jeu';
import { lugeEcrite, PAS_S, VITESSE_MS } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { hU } from '../../terrain/hauteurs/elevation';
import { type Commandes, prend, rien } from '../prend';
import { photo } from './essai';
import { moyenne, quantile, quantileProche } from './mesures';

const V_MS = 25;
const SOL = { images: 900, r: 0.25, haut: 0.1 };
const VOL = { images: 300, r: 0.47, haut: 3 };

const TRANCHES_MAX = 500;

const GROUPES: [nom: string, fait: (auSol: boolean) => void][] = [
  ['trace', updateTrace],
  [
    'sillons',
    () => {
      updateSkiTracks();
      updateTraceV2();
    },
  ],
  [
    'gerbe',
    (auSol) => {
      if (auSol) {
        emitSnowSpray(1, 0.5, 0.7);
        emitSnowSpray(-1, 0.15, 0.15);
      }
      updateSnowSpray(PAS_S);
      updatePowder(PAS_S);
    },
  ],
];

/** Shows the sled at the distance `r` from the summit, on its way outward. */
function montre(r: number, haut: number): void {
  const [u, v] = [0.5 + r / 2, 0.5];
  const y = hU(u, v) + haut;
  Object.assign(lugeEcrite, { rx: u, rz: v, ry: y });
  Object.assign(etatVue, { RX: u, RZ: v, RY: y });
  etatVue.rider.position.set(wX(u), y, wZ(v));
}

function parcours({ images, r, haut }: typeof SOL): number[][] {
  const auSol = haut < 1;
  lugeEcrite.airborne = !auSol;
  const temps: number[][] = GROUPES.map(() => []);
  for (let i = 0; i < images; i++) {
    montre(r + (i * 2 * V_MS * PAS_S) / worldMeters, haut);
    GROUPES.forEach(([, fait], k) => {
      temps[k].push(chrono(() => fait(auSol)));
    });
  }
  return temps;
}

function stats(ms: readonly number[]): string {
  const [moy, p95, max] = [moyenne(ms), quantileProche(ms, 0.95), quantile(ms, 1)].map((v) =>
    v.toFixed(2),
  );
  return `moy ${moy} · p95 ${p95} · max ${max} ms`;
}

/** Distance from the summit at which the ribbon sees most of the line that was just ridden. */
const MILIEU_R = 0.32;

function chrono(fait: () => void): number {
  const debut = performance.now();
  fait();
  return performance.now() - debut;
}

/** What the ribbon's mesh holds: corners, unreadable numbers, and a sum that any change would show. */
function empreinteRuban() {
  const sommets = tgGeo?.drawRange.count ?? 0;
  const positions = tgGeo?.attributes.position.array ?? [];
  let [somme, nan] = [0, 0];
  for (let i = 0; i < 3 * sommets; i += 7) {
    if (Number.isFinite(positions[i])) somme += positions[i];
    else nan++;
  }
  return { sommets, somme, nan };
}

/** Furrows as a mesh, built at once and in slices, beside one whole painting as the game does it. */
function reconstructions(): void {
  const [x, z] = [wX(0.5 + MILIEU_R / 2), wZ(0.5)];
  const remet = photo(rubans);
  let coup: number;
  try {
    rubans.ENABLE_TG_ETALE = false;
    coup = chrono(() => tgBuild(x, z));
  } finally {
    remet();
  }
  const a = empreinteRuban();
  const { cote, n, tex } = trvL;
  const toile = document.createElement('canvas');
  toile.width = toile.height = tex.image.width;
  const g = toile.getContext('2d')!;
  const peint = chrono(() => void peintProche(g, x, z, cote * n, toile.width));
  console.log(
    `   à-coups périodiques : tgBuild d'un coup (ancien mode, tous les ${rubans.TRK_GEO_PAS} m) = ${coup.toFixed(1)} ms · peintProche (toile ${toile.width}, ${cote * n} m) = ${peint.toFixed(1)} ms`,
  );
  if (!rubans.ENABLE_TG_ETALE) return;
  const tranches = [chrono(() => tgBuild(x, z))];
  while (tgJob && !tgJob.fini && tranches.length < TRANCHES_MAX) {
    tranches.push(chrono(() => tgAvance(rubans.TG_BUDGET_MS)));
  }
  const b = empreinteRuban();
  const pareil = Math.abs(a.somme - b.somme) < 1 && a.nan === b.nan;
  const verdict = pareil
    ? 'IDENTIQUE ✅'
    : `DIFFÉRENTE ⛔ (${a.somme.toFixed(1)} vs ${b.somme.toFixed(1)})`;
  console.log(
    [
      `   tranches (ms) : ${tranches.map((ms) => ms.toFixed(1)).join(' · ')}`,
      `   étalée (mode actuel) : ${tranches.length} tranches · la pire = ${Math.max(...tranches).toFixed(1)} ms (budget ${rubans.TG_BUDGET_MS} ms/image)`,
      `   équivalence : ${a.sommets} sommets d'un coup vs ${b.sommets} étalés · NaN ${a.nan} vs ${b.nan} · somme de contrôle ${a.sommets ? verdict : 'ABSENTE : rien à comparer'}`,
    ].join('\n'),
  );
}

function solVol() {
  const remets = [
    ...[lugeEcrite, etatVue, etatJeu, etatVue.rider.position],
    ...[ppath, ppProf, ppPenche, chocs],
  ].map(photo);
  console.log(
    `🔬 SOL/VOL — ${SOL.images} images simulées au sol (25 m/s, axe 0, r 0,25→0,40) puis ${VOL.images} en vol`,
  );
  try {
    etatJeu.paused = false;
    const cap = Math.PI / 2;
    Object.assign(lugeEcrite, { started: true, s: V_MS / VITESSE_MS, ryaw: cap, tyaw: cap });
    lugeEcrite.slide = null;
    const sol = parcours(SOL);
    const vol = parcours(VOL);
    GROUPES.forEach(([nom], k) => {
      console.log(`   ${nom.padEnd(8)} SOL: ${stats(sol[k])}    VOL: ${stats(vol[k])}`);
    });
    try {
      reconstructions();
    } catch (e) {
      console.log(`   (reconstructions non mesurées : ${(e as Error).message})`);
    }
  } finally {
    tgGeo?.setDrawRange(0, 0);
    // Pictures of the snow and what hangs in the air belong to another place now.
    resetTrace();
    for (const remet of remets) remet();
  }
  return 'fini (détail dans la console)';
}

export const commandes = {
  solVol: prend(rien, solVol),
} satisfies Commandes;
