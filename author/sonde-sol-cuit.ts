// Does the baked ground still hold what its recipe says? At the end of loading an author
// reads it in the console; many differences of a metre mean that the ground workshop must run again.
import { arrondi as a } from '../commun/calcul';
import { worldMeters } from '../commun/coordonnees';
import { muet } from '../commun/muet';
import { editObjects } from '../etat/etat-objets';
import { pumptrackSur } from '../terrain/formes/pumptrack';
import { fnBossesAt } from '../terrain/formes/relief-fin';
import { cuissonEnCours, elevAt, setCuisson } from '../terrain/hauteurs/elevation';
import { creeTirage } from '../terrain/hauteurs/noise';
import { reliefLoaded, reliefReady } from '../terrain/hauteurs/relief';
import { padSampling, type Sculpt, sculptAt, sculptsLus } from '../terrain/hauteurs/sculptures';
import { solAt, solCuit, solHas, solMeta } from '../terrain/hauteurs/sol';
import { estBatiment } from '../terrain/objets/plats';
import { estTremplin } from '../terrain/objets/tremplin';
import { nomCourt } from './probes/world/lieux';

const POINTS = 3000;
const RAYON = 0.98;

/** The same points each time, so that two runs can be compared. */
const GRAINE = 987654321;

/** What the ground workshop bakes, but for the level ground under houses and on the summit. */
function recette(u: number, v: number, sculpts: readonly Sculpt[]): number {
  const h = elevAt(u, v) + sculptAt(u, v, sculpts) + fnBossesAt(u, v, worldMeters);
  return Math.max(0, pumptrackSur(h, u, v, worldMeters));
}

interface Ecart {
  u: number;
  v: number;
  r: number;
  d: number;
}

function mesure(n: number): Ecart[] {
  const cuisson = cuissonEnCours;
  const { lecture } = padSampling;
  const tire = creeTirage(GRAINE);
  const sculpts = sculptsLus(solMeta()?.sculpts);
  setCuisson(true);
  padSampling.lecture = true;
  try {
    return Array.from({ length: n }, () => {
      const a = 2 * Math.PI * tire();
      const r = RAYON * Math.sqrt(tire());
      const u = 0.5 + (r / 2) * Math.cos(a);
      const v = 0.5 + (r / 2) * Math.sin(a);
      return { u, v, r, d: Math.abs(recette(u, v, sculpts) - solAt(u, v)) };
    });
  } finally {
    setCuisson(cuisson);
    padSampling.lecture = lecture;
  }
}

/** Metres around a house, and before or behind a kicker, over which the ground was shaped for it. */
const MAISON_M = 28;
const TREMPLIN_M = 105;

/** For what the ground was shaped here beyond its recipe; null where it should follow it. */
function faconnePour(u: number, v: number): string | null {
  const pres = editObjects.find(({ type, u: ou, v: ov }) => {
    const portee = estBatiment(type) ? MAISON_M : estTremplin(type) ? TREMPLIN_M : 0;
    return worldMeters * Math.hypot(ou - u, ov - v) < portee;
  });
  return pres ? nomCourt(pres.type) : null;
}

const moyenne = (l: readonly Ecart[]): number =>
  l.length ? l.reduce((t, { d }) => t + d, 0) / l.length : 0;

/** Compares both at `n` places; nothing while one of them isn't there. */
export function verifSolCuit(n = POINTS) {
  if (!solHas()) {
    console.log('[sonde sol] pas de montagne cuite — rien à comparer.');
    return undefined;
  }
  if (!reliefLoaded()) {
    console.log('[sonde sol] la recette n’est pas encore lue — redemande dans quelques secondes.');
    return undefined;
  }
  const points = mesure(n || POINTS).sort((x, y) => x.d - y.d);
  const N = points.length;
  const [median, p99] = [0.5, 0.99].map((q) => points[Math.min(N - 1, Math.floor(q * N))].d);
  const pire = points[N - 1];
  const grands = points.filter(({ d }) => d > 0.5).reverse();
  const pires = grands.map(({ u, v, r, d }) => ({
    ...{ u: a(u, 4), v: a(v, 4), rayon: a(r, 3), ecart_m: a(d, 2), pour: faconnePour(u, v) },
  }));
  const cm = (m: number): string => `${(100 * m).toFixed(1)} cm`;
  console.log(
    `[sonde sol] ${N} points contrôlés dans la zone de jeu · écart médian ${cm(median)} · 99e centile ${cm(p99)} · MAX ${cm(pire.d)} (en u=${pire.u.toFixed(4)} v=${pire.v.toFixed(4)}) · moyenne ${cm(moyenne(points))} · image ${solCuit()?.n ?? '?'} px, version ${solMeta()?.date ?? '?'} · autour des maisons et des tremplins le sol est façonné : ${pires.filter(({ pour }) => !pour).length} écart(s) de plus de 50 cm ailleurs`,
  );
  return {
    points: N,
    median,
    p99,
    max: pire.d,
    parRayon: Array.from({ length: 10 }, (_, b) => {
      const bande = points.filter(({ r }) => Math.min(9, Math.floor(10 * r)) === b);
      return {
        rayon: `${(b / 10).toFixed(1)}–${((b + 1) / 10).toFixed(1)}`,
        moy_cm: a(100 * moyenne(bande), 1),
        max_cm: Math.round(100 * (bande.at(-1)?.d ?? 0)),
        n: bande.length,
      };
    }),
    nbSup50cm: grands.length,
    pires: pires.slice(0, 10),
  };
}

/** Once by itself, at the end of loading: before, the recipe's landforms don't stand yet. */
export async function setupSondeSol(): Promise<void> {
  try {
    // Only the recipe reads it.
    await reliefReady();
    if (solHas()) verifSolCuit();
  } catch (e) {
    muet(e, 'sonde-sol');
  }
}
