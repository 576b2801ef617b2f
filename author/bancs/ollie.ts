// The jump that the rider makes with the body: how high it goes, and whether a gesture that isn't
// one sets it off. The gestures lean the body like a player: what they reach, he can reach.
import { arrondi } from '../../commun/calcul';
import { worldMeters } from '../../commun/coordonnees';
import { etatLuge } from '../../etat/etat-luge';
import { hGlisseU } from '../../ride/appuis/sol-jouable';
import { pasLuge } from '../../ride/glisse/pas-luge';
import { poidsImpose } from '../../ride/glisse/physique-lugeur';
import { POP_MAX, reglages as pompage } from '../../ride/glisse/pompage';
import { hauteurDeVy, volDeVy } from '../../ride/vol/ollie';
import {
  OLLIE_CREST_MAX,
  OLLIE_H_MAX,
  OLLIE_K,
  reglages as ollies,
  POP_CURV_BLOCK,
  POP_JUMP_GAIN,
  vyPop,
} from '../../ride/vol/ollie-reglages';
import { PORTEE, reglages as vol } from '../../ride/vol/pas-vertical';
import { reglages as rotations } from '../../ride/vol/rotations';
import { VGRAV } from '../../ride/vol/vol';
import { hU } from '../../terrain/hauteurs/elevation';
import { RAIL_DESSUS_M } from '../../terrain/objets/pose-decor';
import { contexteConsole } from '../contexte-console';
import { autre, type Commandes, champs, entier, mot, prend, requis, soit, U, V } from '../prend';
import { essaie, lance } from './essai';
import { sondeLuge } from './journal-luge';
import { quantile } from './mesures';

/** Curvature of a crest that gives all that a crest can. */
const cretePleine = (): number => POP_CURV_BLOCK * ollies.OLLIE_CRETE_PLEIN;
/**
 * Rounded for reading. Where a height is compared or its maximum kept, as in `joueGeste` and
 * `pompe`, `hauteurDeVy` is called directly, so rounding can't tip the result.
 */
const hauteur = (vy: number): number => arrondi(hauteurDeVy(vy, VGRAV));

/**
 * Worked out from the settings alone: no step is run and the sled isn't touched.
 */
function calibrage() {
  const vy = POP_JUMP_GAIN * OLLIE_CREST_MAX;
  const vyRail = vy * OLLIE_K;
  /** Seconds for a spin that speeds up, then slows down. */
  const tour = (part: number): number => arrondi(2 * Math.sqrt(part / rotations.TRICK_ACCEL));
  // Half of a spin is spent speeding up: ½·a·t² = part/2 gives t = √(part/a), and slowing down
  // takes as long. A half-turn therefore needs 1/√2 of the time of a full turn, about 71 %, not 50
  // %.
  const bilan = {
    actif: ollies.ENABLE_OLLIE_PARTOUT,
    plafond_vise_m: OLLIE_H_MAX,
    dessus_du_rail_m: RAIL_DESSUS_M,
    marge_m: arrondi(OLLIE_H_MAX - RAIL_DESSUS_M),
    hauteur_plat_pleine_charge_m: hauteur(vy),
    hauteur_sur_crete_m: hauteur(vyPop(OLLIE_CREST_MAX, 1, cretePleine())),
    bonus_crete_pct: Math.round(100 * ollies.OLLIE_CRETE_K),
    pop_gain: arrondi(POP_JUMP_GAIN, 5),
    sortie_rail_k: arrondi(OLLIE_K, 3),
    sortie_rail_hauteur_m: hauteur(vyRail),
    sortie_rail_vol_s: arrondi(volDeVy(vyRail, VGRAV)),
    demi_tour_demande_s: tour(0.5),
    tour_complet_demande_s: tour(1),
    flick_atteint: OLLIE_CREST_MAX,
    flick_plafond: POP_MAX,
    seuil_flick: ollies.POP_JUMP_THRESH,
    plancher_vitesse_du_geste: pompage.FLICK_RATE_FLOOR,
  };
  console.log('🦘 ollie :', bilan);
  console.log('   trois gestes joués : __M.ollie("essai")  ·  courbures : __M.ollie("crete")');
  return bilan;
}

function coyote() {
  const { coyoteArme, coyoteT } = etatLuge;
  // The time since the lip is capped: 9 means nine seconds or more.
  return {
    on: vol.ENABLE_COYOTE,
    fenetre_s: vol.COYOTE_S,
    arme: coyoteArme,
    depuis_la_levre_s: arrondi(Math.min(9, coyoteT), 3),
    a_servi: sondeLuge.coyoteN,
    dernier_gain_vy: arrondi(60 * sondeLuge.coyoteVy),
    note: 'a_servi = nombre d ollies rattrapés après la lèvre depuis le chargement',
  };
}

/** Is the mountain bent enough for the bonus of a crest? */
function cretes(points = 3000) {
  // At least 200 points, so that the first percentile rests on two or more of them.
  const n = Math.max(200, points);
  const d = PORTEE * worldMeters;
  const courbures = Array.from({ length: n }, (_, i) => {
    const a = (2 * Math.PI * i) / n;
    // The angle goes round once while the radius jumps by the golden ratio, which spreads the
    // points without chance: the same `n` gives the same points. Point 1 has r = 0.06 + 0.42 ×
    // 0.618 ≈ 0.32, point 2 about 0.16. As r stays under 0.48, u and v stay between 0.02 and 0.98.
    const r = 0.06 + 0.42 * ((i * 0.6180339887) % 1);
    const u = 0.5 + r * Math.cos(a);
    const v = 0.5 + r * Math.sin(a);
    // Second difference along u alone, in 1/m. Crests come out negative: neighbours 0.1 m lower on
    // both sides at d = 2 m give -0.2 / 4 = -0.05.
    return (hU(u + PORTEE, v) - 2 * hU(u, v) + hU(u - PORTEE, v)) / (d * d);
  });
  const part = (jusque: number): string =>
    `${arrondi((100 * courbures.filter((c) => c < jusque).length) / n, 1)} %`;
  const q = (p: number): number => arrondi(quantile(courbures, p), 5);
  const pleine = cretePleine();
  const bilan = {
    points: n,
    seuil_crete: POP_CURV_BLOCK,
    crete_pleine_a: arrondi(pleine, 5),
    p01: q(0.01),
    p05: q(0.05),
    mediane: q(0.5),
    p95: q(0.95),
    part_au_dela_du_seuil: part(POP_CURV_BLOCK),
    part_bonus_plein: part(pleine),
  };
  // Crests are the low end of the range, so when p01 is still above `pleine`, only about one point
  // in a hundred at best is bent enough for the full bonus.
  if (bilan.p01 > pleine) {
    console.log(
      '⛔ LA CRÊTE PLEINE EST HORS DE LA PLAGE DU TERRAIN : personne ne touchera le bonus entier.',
    );
  }
  console.log('📐 courbure du terrain :', bilan);
  return bilan;
}

/** One step with the body leaned by `poids`, -1 fully back to 1 fully forward. */
function pas(poids: number): void {
  // Written before the step so that the step runs with it; the value then holds until it is
  // written again.
  poidsImpose.fp = poids;
  contexteConsole.pas();
}

/**
 * Steps spent leaning back before the flick: at 60 a second, 18 are 0.3 s and 48 are 0.8 s.
 */
const GESTES = [
  ['sans charge', 0],
  ['charge courte', 18],
  ['charge pleine', 48],
] as const;

/**
 * Run-up, charge, three steps forward, then watching until the first landing. It moves the sled
 * itself, so it is called from within `essaie`.
 */
function joueGeste(geste: string, charges: number, u: number, v: number) {
  lance(u, v, 0, 0.45);
  for (let i = 0; i < 30; i++) pas(0);
  // A sled that already flies would give a take-off that the gesture didn't cause, so there is
  // nothing to measure.
  if (etatLuge.airborne) {
    return { geste, note: '⛔ déjà en l air après l élan — mesure impossible ici' };
  }
  for (let i = 0; i < charges; i++) pas(-1);
  const charge = arrondi(etatLuge.pPopCharge);
  let [vy, haut, duree, courbure, flick] = [0, 0, 0, 0, 0];
  // Two seconds at most: a longer flight is cut there. Without a take-off the zeros stand and
  // `decolle` is false.
  for (let i = 0; i < 120; i++) {
    // Read before the step: comparing it with the state afterwards is what tells take-off and
    // landing apart.
    const auSol = !etatLuge.airborne;
    pas(i < 3 ? 1 : 0);
    if (auSol) flick = Math.max(flick, pasLuge.flick);
    if (!etatLuge.airborne) {
      // On the ground before and after: still waiting for the jump. In the air before and on the
      // ground now: landed, and a bounce must not be added to the flight.
      if (auSol) continue;
      break;
    }
    // The step that takes off: speed and curvature are noted here, before later steps can change
    // them.
    if (auSol) [vy, courbure] = [sondeLuge.vy, pasLuge.courbureNez];
    duree++;
    // Measured from the ground now below the sled, not from the take-off point: where the slope
    // falls away it can exceed `hauteur_physique_m`, which comes from the speed alone.
    haut = Math.max(haut, etatLuge.ry - hGlisseU(etatLuge.rx, etatLuge.rz));
  }
  return {
    geste,
    charge,
    flick: arrondi(flick, 3),
    courbure_au_decollage: arrondi(courbure, 5),
    decolle: vy > 0,
    vy: arrondi(vy, 4),
    hauteur_physique_m: hauteur(vy),
    hauteur_vue_m: arrondi(haut),
    vol_s: arrondi(duree / 60),
    franchit_le_rail: hauteurDeVy(vy, VGRAV) >= RAIL_DESSUS_M,
  };
}

/** Three jumps, charged more and more. */
function gestes({ u, v } = { u: 0.5, v: 0.5 }) {
  const lignes = essaie(() => GESTES.map(([nom, n]) => joueGeste(nom, n, u, v)));
  console.table(lignes);
  console.log(
    `   dessus d un railslide : ${RAIL_DESSUS_M.toFixed(2)} m — « franchit_le_rail » doit être VRAI à pleine charge et FAUX sans charge`,
  );
  return lignes;
}

/** Once a second the body goes back for 24 steps, then forward in so many. */
const MONTEES = {
  appuye: ['pump appuyé (montée en 0,2 s)', 12],
  claque: ['ollie claqué (montée en 1 image)', 0],
  lent: ['pump lent (montée en 0,5 s)', 30],
} as const;

interface Pompe {
  pas?: number;
  geste?: keyof typeof MONTEES;
}

/** Does a minute of pumping set off jumps that nobody asked for? */
function pompe(o: number | Pompe = {}) {
  // A bare number is short for the count of steps: `pompe(1200)` means `{ pas: 1200 }` with the
  // default gesture.
  const { pas: demandes = 3600, geste = 'appuye' } = typeof o === 'number' ? { pas: o } : o;
  const n = Math.max(600, demandes);
  const [nom, montee] = MONTEES[geste] ?? MONTEES.appuye;
  const ligne = essaie(() => {
    lance(0.5, 0.5, 0, 0.4);
    for (let i = 0; i < 30; i++) pas(0);
    const { rx, rz } = etatLuge;
    // Within this callback `ollies` is a counter and hides the imported settings of the same name.
    let [ollies, sauts, max] = [0, 0, 0];
    for (let i = 0; i < n; i++) {
      const t = i % 60;
      const auSol = !etatLuge.airborne;
      // With a rise of 12 the body is at -1 on t = 24, at 0 on t = 30 and at 1 from t = 36 on. A
      // rise of 0 is handled apart, since 0 / 0 on t = 24 would lean the body by NaN.
      pas(t < 24 ? -1 : montee === 0 ? 1 : Math.min(1, -1 + (2 * (t - 24)) / montee));
      // Only the step that leaves the ground counts, so a long flight is still one jump.
      if (!auSol || !etatLuge.airborne) continue;
      if (sondeLuge.launchKind === 'POP') {
        ollies++;
        max = Math.max(max, hauteurDeVy(sondeLuge.vy, VGRAV));
      } else sauts++;
    }
    // 3600 steps make a minute: 2 ollies in 600 steps are 12 a minute. The distance is the
    // straight line from the end of the run-up, not the path ridden.
    return {
      geste: nom,
      secondes: Math.round(n / 60),
      ollies,
      sauts_du_terrain: sauts,
      ollies_par_minute: arrondi((3600 * ollies) / n, 1),
      hauteur_ollie_max_m: arrondi(max),
      parcouru_m: Math.round(Math.hypot(etatLuge.rx - rx, etatLuge.rz - rz) * worldMeters),
    };
  });
  console.table([ligne]);
  if (montee === MONTEES.appuye[1]) {
    console.log(
      ligne.ollies === 0
        ? '   ✅ un pump appuyé ne déclenche AUCUN ollie — le geste rapide reste le seul à faire sauter'
        : `   ⚠️ le pump appuyé déclenche ${ligne.ollies} ollie(s) : à surveiller en descente (monter FLICK_RATE_FLOOR si ça gêne)`,
    );
  }
  return [ligne];
}

/**
 * What an ollie is worth. `essai` plays three, `pump` a minute of pumping, `crete` looks for crests
 * all over the mountain, `coyote` tells of jumps asked for too late.
 */
function ollie(
  mode?: 'coyote' | 'crete' | 'essai' | 'pump',
  o?: number | Pompe | { u: number; v: number },
) {
  if (mode === 'coyote') return coyote();
  if (mode === 'crete') return cretes(o as number);
  if (mode === 'essai') return gestes(o as { u: number; v: number });
  return mode === 'pump' ? pompe(o as Pompe) : calibrage();
}

/**
 * Small counts are accepted here because `pompe` raises them to 600 itself.
 */
const PAS = entier(0, 36_000, 'des pas');

export const commandes = {
  ollie: prend(
    [
      [mot('coyote')],
      [mot('crete'), entier(0, 1e6, 'des points')],
      [mot('essai'), champs({ u: requis(U), v: requis(V) })],
      [mot('pump'), soit(PAS, champs({ pas: PAS, geste: mot(...Object.keys(MONTEES)) }))],
      [autre],
    ],
    ollie,
  ),
} satisfies Commandes;
