// Why does the sled not leave the snow, how long does it fly down each slope, and what is a flight
// worth?
import { arrondi } from '../../commun/calcul';
import { worldMeters } from '../../commun/coordonnees';
import { reglages as confettis } from '../../effects/particules/confettis';
import { etatLuge, lugeEcrite, VITESSE_MS } from '../../etat/etat-luge';
import {
  AIR_GARDE,
  airLog,
  reglages as chaineReglages,
  etatChaine,
} from '../../ride/figures/chaine-tricks';
import { trickRecordNeuf } from '../../ride/figures/score-tricks';
import {
  AIR_MIN_S,
  AIR_SOLO_S,
  chaine,
  type Figure,
  pointsAir,
  pointsFigure,
} from '../../ride/figures/tricks';
import { LAND_COMP_READY } from '../../ride/vol/ollie-reglages';
import { plancherEnvol, reglages as vol } from '../../ride/vol/pas-vertical';
import { POST_AXES, POST_NOMS } from '../../terrain/formes/versants';
import { contexteConsole } from '../contexte-console';
import { type Commandes, champs, entier, type Genre, mot, nombre, oui, prend } from '../prend';
import { essaie, lance, UTILE_M } from './essai';
import { dlR } from './journal-luge';
import { mediane, quantile } from './mesures';

/**
 * Thirty seconds of play, since steps are turned into seconds here by dividing by 60. It also
 * stands in for a step count of 0 or NaN.
 */
const PAS = 1800;
/** A push of 69 km/h: the summit is flat, and a sled at rest would stay there. */
const ELAN = 0.4;
/**
 * In the unit of etatLuge.s, which VITESSE_MS turns into metres per second. A sled at exactly this
 * speed counts as moving.
 */
export const ARRET = 0.05;
/** Map units from the summit to where a slope's run begins: 500 m. */
const DEPART = 0.1;
/**
 * The bound itself is excluded: a slope needs at least 201 rounded metres to enter the totals.
 */
const VERSANT_UTILE_M = 200;

/** Starts a sled that stands still. */
export function elance(): void {
  // A moving sled is left wholly alone, so a flight under way isn't cut short by the airborne:
  // false below.
  if (etatLuge.s >= ARRET) return;
  Object.assign(lugeEcrite, { started: true, retenue: false, airborne: false, s: ELAN });
}

const somme = (v: readonly number[]): number => v.reduce((a, b) => a + b, 0);
const kmh = (): number => etatLuge.s * VITESSE_MS * 3.6;

function decollage(forme?: 'raz' | { k?: number }) {
  if (forme === 'raz') {
    // The counters are zeroed in place: dlR is one shared record, and an import can't be
    // reassigned.
    for (const cle of Object.keys(dlR) as (keyof typeof dlR)[]) dlR[cle] = 0;
    console.log('🛫 compteurs de décollage remis à zéro');
    return null;
  }
  // No take-off comes from the ground's curve alone any more: its margin is only read back.
  if (forme?.k !== undefined) {
    console.log(`🛫 décollage par courbure : OFF · marge ${Number(forme.k)}`);
  }
  const d = dlR;
  const seuil = plancherEnvol();
  // Without samples the mean is null, not NaN, so that "nothing measured" can't be taken for a
  // mean of 0.
  const moyenne = (total: number, n: number, decimales = 4): number | null =>
    n ? arrondi(total / n, decimales) : null;
  // The fourth refusal is derived, not counted: 40 computed speeds with 12 take-offs give 28, and
  // the floor keeps it from going below 0. The lip that is needed is the threshold divided by the
  // gain; the 1e-6 keeps a gain of 0 from dividing by zero.
  const r = {
    occasions: d.cretes,
    decolle: d.ok,
    dont_par_courbure: 0,
    courbure_active: false,
    refus: {
      '1_temps_de_descente': d.refusTRun,
      '2_sur_un_rail': d.refusSlide,
      '3_compression_de_reception': d.refusLand,
      '4_vy_trop_faible': Math.max(0, d.vyN - d.ok),
    },
    seuil_vy: arrondi(seuil, 4),
    gain: vol.LAUNCH_VY_GAIN,
    lip_qu_il_faut: arrondi(seuil / Math.max(1e-6, vol.LAUNCH_VY_GAIN), 4),
    vy_calcule: { n: d.vyN, moyen: moyenne(d.vySom, d.vyN), max: arrondi(d.vyMax, 4) },
    lip_a_la_levre: { n: d.lipN, moyen: moyenne(d.lipSom, d.lipN), max: arrondi(d.lipMax, 4) },
    compression: {
      seuil: LAND_COMP_READY,
      moyenne: moyenne(d.landSom, d.landN, 3),
      max: arrondi(d.landMax, 3),
    },
    sol_qui_monte_pct: moyenne(100 * d.gvPos, d.gvN, 1),
    sol_qui_se_derobe: {
      n: d.cnN,
      moyen: moyenne(d.cnSom, d.cnN, 3),
      max: arrondi(d.cnMax, 3),
      au_dessus_de_1: d.cnPasse,
    },
    si_la_levre_etait_la_bosse: {
      n: d.bpN,
      moyen: moyenne(d.bpSom, d.bpN),
      max: arrondi(d.bpMax, 4),
      decolleraient: d.bpPasse,
    },
  };
  if (d.cretes === 0) {
    console.warn(
      '⚠️ AUCUNE occasion de décoller depuis le dernier raz — ⛔ ce n’est pas « ça refuse », c’est « le lugeur n’a pas descendu » (fenêtre masquée = 0 image, ou il est à l’arrêt)',
    );
  }
  console.log('🛫 pourquoi on décolle (ou pas) :', r);
  return r;
}

function vols() {
  // Half-open ranges, so that neighbouring ones share no flight: one of exactly 1 s belongs to 1-2
  // s. The two counts up to infinity do overlap and mustn't be added together.
  const entre = (a: number, b: number): number => airLog.filter((s) => s >= a && s < b).length;
  const q = (p: number): number => arrondi(quantile(airLog, p) || 0);
  const r = {
    vols: airLog.length,
    seuil_s: AIR_MIN_S,
    seuil_seul_s: AIR_SOLO_S,
    comptent_accompagnes: entre(AIR_MIN_S, Number.POSITIVE_INFINITY),
    comptent_seuls: entre(AIR_SOLO_S, Number.POSITIVE_INFINITY),
    mediane_s: q(0.5),
    p90_s: q(0.9),
    max_s: q(1),
    sous_seuil: entre(0, AIR_MIN_S),
    '0.45-1s': entre(AIR_MIN_S, 1),
    '1-2s': entre(1, 2),
    plus_de_2s: entre(2, 99),
    bareme: Object.fromEntries([0.5, 1, 1.5, 2, 3].map((s) => [`${s}s`, pointsAir(s)])),
    en_vol_s: arrondi(etatLuge.airT),
  };
  console.log('⏱️ vols :', r);
  return r;
}

/** Rides on without a hand on the controls but the player's. */
function descend(pas: number) {
  // Plain numbers are copied here, so the start stays put while the steps move etatLuge.
  const { rx, rz } = etatLuge;
  const vitesses: number[] = [];
  /** Steps of each flight. */
  const enVol: number[] = [];
  // Starting from false makes a sled that is already airborne after the first step open a flight
  // of its own.
  let vole = false;
  // A full log forgets a flight for each new one: from none on, its length tells how many came.
  const avant = airLog.splice(0);
  for (let i = 0; i < pas; i++) {
    contexteConsole.pas();
    vitesses.push(kmh());
    const { airborne } = etatLuge;
    // A flight opens at 0 on the change from snow to air, and the next line counts that same step.
    // Ground, air, air, ground, air gives [2, 1]. A flight still under way at the end is in the
    // list too.
    if (airborne && !vole) enVol.push(0);
    if (airborne) enVol[enVol.length - 1]++;
    vole = airborne;
  }
  // Must be read before the older flights go back in, while the log holds the new ones alone.
  const ajoutes = airLog.length;
  // The oldest flights make room: with a limit of 50, 48 old and 5 new, the slice starts at 3 and
  // 45 old ones return in front of the new.
  airLog.unshift(...avant.slice(Math.max(0, avant.length + ajoutes - AIR_GARDE)));
  // Straight line from start to end, not the length of the track: a sled that circles back scores
  // almost nothing.
  const metres = worldMeters * Math.hypot(etatLuge.rx - rx, etatLuge.rz - rz);
  return { metres, vitesses, enVol, ajoutes };
}

function essaiVols(n = PAS) {
  // 0, NaN and fractions below 1 fall back to PAS; a negative count becomes a single step. At
  // least one step is needed, or the maximum of the speeds would be -Infinity.
  const pas = Math.max(1, Math.trunc(n) || PAS);
  const { metres, vitesses, enVol, ajoutes } = essaie(
    () => {
      // Pushed within the trial, so that a ride that throws gives the sled its former speed back
      // too.
      elance();
      return descend(pas);
    },
    { reste: true },
  );
  // A short ride still counts if it brought a flight into the log.
  const exploitable = metres >= UTILE_M || ajoutes > 0;
  console.log(
    `⏱️ ${pas} pas de simulation (${(pas / 60).toFixed(1)} s) · ${Math.round(metres)} m · ${ajoutes} vol(s) ajouté(s)`,
  );
  if (!exploitable) {
    console.warn(
      '⚠️ air(essai) n a presque rien mesuré — luge immobile ou départ trop plat, chiffres non exploitables',
    );
  }
  const images_vol = somme(enVol);
  const essai = {
    pas,
    secondes: arrondi(pas / 60, 1),
    distance_m: Math.round(metres),
    vitesse_max_kmh: Math.round(Math.max(...vitesses)),
    images_sol: pas - images_vol,
    images_vol,
    vols_ajoutes: ajoutes,
    exploitable,
  };
  // With `reste` the log keeps the new flights, so these figures cover the older ones as well;
  // only `essai` describes this ride alone.
  return { ...vols(), essai };
}

function versant(axe: number, i: number, pas: number) {
  const [x, z] = [Math.cos(axe), Math.sin(axe)];
  // The heading has x as its sine and z as its cosine. For an axis of 0 the sled starts at u 0.6,
  // v 0.5 with a heading of a quarter turn, facing away from the summit.
  lance(0.5 + DEPART * x, 0.5 + DEPART * z, Math.atan2(x, z), ELAN);
  const { metres, vitesses, enVol } = descend(pas);
  const durees = enVol.map((n) => n / 60);
  // Six flights in 1500 m give 4 per km. A sled that hasn't moved divides by zero here, but the
  // result is used from 50 m on only.
  const parKm = (1000 * enVol.length) / metres;
  return {
    versant: POST_NOMS[i] ?? `axe${i}`,
    parcouru_m: Math.round(metres),
    vols: enVol.length,
    par_km: metres < 50 ? null : arrondi(parKm, 1),
    duree_med_s: arrondi(mediane(durees) || 0),
    duree_max_s: arrondi(Math.max(0, ...durees)),
    kmh_med: Math.round(mediane(vitesses)),
    kmh_max: Math.round(Math.max(...vitesses)),
  };
}

function descentes(n = PAS) {
  const pas = Math.max(120, Math.trunc(n) || PAS);
  // One trial holds all the slopes, each ride starting afresh through `lance`. The log is copied
  // inside it because `essaie` puts the former log back on the way out.
  const { lignes, journal } = essaie(() => ({
    lignes: POST_AXES.map((axe, i) => versant(axe, i, pas)),
    journal: airLog.slice(),
  }));
  // These flights are what was asked for: other trials leave none behind.
  airLog.splice(0, airLog.length, ...journal);
  const valides = lignes.filter((l) => l.parcouru_m > VERSANT_UTILE_M);
  console.log(`⏱️🏔️ ${Math.round(pas / 60)} s par versant, depuis r=0,20 :`);
  for (const ligne of lignes) console.log('  ', ligne);
  if (valides.length < lignes.length) {
    console.warn(
      `⚠️ ${lignes.length - valides.length} versant(s) n ont pas descendu 200 m — ⛔ leurs chiffres ne valent RIEN, le lugeur n a pas bougé`,
    );
  }
  const vols_total = somme(valides.map((l) => l.vols));
  // Flights and kilometres come from the same valid slopes: 4 and 5 flights over 900 and 600 m
  // give 9 / 1.5 = 6 per km. One valid slope already exceeds 0.2 km, so the rate is null just when
  // there is none.
  const km = somme(valides.map((l) => l.parcouru_m)) / 1000;
  return {
    lignes,
    versants_valides: valides.length,
    vols_total,
    km_total: arrondi(km),
    vols_par_km: km > 0.2 ? arrondi(vols_total / km, 1) : null,
  };
}

/** How long the last flights were; 'essai' rides on from here, 'descentes' down each slope. */
function air(forme?: 'raz' | 'essai' | 'descentes', n?: number) {
  if (forme === 'essai') return essaiVols(n);
  if (forme === 'descentes') return descentes(n);
  // Goes on to the report below, which then shows an empty log.
  if (forme === 'raz') {
    airLog.length = 0;
    console.log('⏱️ journal vidé');
  }
  return vols();
}

/** What the open chain of tricks is worth, or a chain given as a list. */
function tricks(figures?: readonly Figure[]) {
  // A given list is reckoned without the switch flag and without reading the open chain.
  if (Array.isArray(figures)) {
    const r = chaine(figures);
    console.log(`🏆 simulation : ${r.nom} = ${r.base} ×${r.mult} → ${r.total} pts`);
    return r;
  }
  const { combo, comboSw, comboT } = etatChaine;
  const { score, scoreRecord } = etatLuge;
  // An empty chain gives null, which the message and the returned record both pass on.
  const enCours = combo.length > 0 ? chaine(combo, { switch: comboSw }) : null;
  const suite = enCours
    ? `en cours : ${enCours.nom} (vaudra ${enCours.total})`
    : 'aucune chaîne en cours';
  console.log(`🏆 score : ${score} pts · ${suite}`);
  const rotations = [1, 2, 3, 4].map(
    (demi) => `${180 * demi}=${pointsFigure({ type: 'rot', demi })}`,
  );
  const slide = (angle: number): number => pointsFigure({ type: 'slide', m: 32, angle });
  console.log(
    `   barème : ${rotations.join(' · ')} · grind 32 m=${slide(0)} · boardslide 90° 32 m=${slide(90)} · gestes variés : crans entiers · répétition : demi-crans · switch +30 %`,
  );
  console.log(`   record de figures : ${scoreRecord} pts`);
  return {
    actif: chaineReglages.ENABLE_TRICK_SCORE,
    score,
    record: scoreRecord,
    record_neuf: trickRecordNeuf(),
    confettis_armes: confettis.ENABLE_CONFETTIS_RECORD,
    en_cours: enCours,
    grace_restante_s: arrondi(comboT),
  };
}

/** What each kind of trick is counted by. */
const COMPTES: Record<Figure['type'], readonly string[]> = {
  rot: ['demi'],
  slide: ['m', 'angle'],
  air: ['s'],
  gap: ['m', 'n'],
  plaq: ['ecart'],
  piquet: ['n'],
};
const FIGURES: Genre = {
  dit: "une liste de figures comme { type: 'rot', demi: 2 }",
  // An unknown type has no entry in COMPTES and is refused, as is a missing count or one given as
  // text: { type: 'slide', m: 32 } fails for want of its angle. An empty list passes.
  va: (v) =>
    Array.isArray(v) &&
    v.every((f) => f && COMPTES[f.type as Figure['type']]?.every((c) => Number.isFinite(f[c]))),
};

/**
 * 36,000 steps are ten minutes of play. The 0 that the range admits means the default length, not
 * an empty ride.
 */
export const commandes = {
  decollage: prend([[mot('raz')], [champs({ k: nombre(), on: oui })]], decollage),
  air: prend([[mot('raz')], [mot('essai', 'descentes'), entier(0, 36_000, 'des pas')]], air),
  tricks: prend(FIGURES, tricks),
} satisfies Commandes;
