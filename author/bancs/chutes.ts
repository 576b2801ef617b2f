// Falls: none starts in play, so this is where they are tried; and the survey of sideways speeds
// that their threshold was set by.

import { arrondi } from '../../commun/calcul';
import { etatLuge, PAS_S } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import * as CHUTE from '../../ride/hors-jeu/chute';
import {
  chuteDeclenche,
  chuteMaj,
  chutePose,
  chuteRaz,
  chuteRendu,
  type EtatChute,
  etatChutes,
} from '../../ride/hors-jeu/chute-jeu';
import { etatLugeur } from '../../ride/lugeur/lugeur';
import { gestes } from '../../ride/lugeur/lugeur-corps';
import { applyVeskoSeatedPose } from '../../ride/lugeur/lugeur-pose';
import { reglages as atterrissage } from '../../ride/vol/atterrissage';
import { G_WORLD } from '../../ride/vol/saut';
import { autre, type Commandes, champs, entier, mot, nombre, prend, tout } from '../prend';
import { capHorsEcran } from '../prises/captures';
import { essaie } from './essai';
import { sondeLuge } from './journal-luge';
import { quantile } from './mesures';

const DEG = 180 / Math.PI;
const { VLAT } = CHUTE;
const PAS_MAX = 1200;

const enCours = (): EtatChute | null => etatLuge.chute as EtatChute | null;

function declenche(kmh: number, deg: number): boolean {
  const v = kmh / 3.6;
  const ecart = deg / DEG;
  chuteRaz();
  return chuteDeclenche(CHUTE.vitesseLaterale(v, ecart), ecart, v);
}

/** Plays a fall to its end: at `kmh`, with the runners `deg` degrees off the path. */
function tombe(kmh: number, deg: number) {
  if (!declenche(kmh, deg)) {
    return {
      tombe: false,
      vlat: arrondi(CHUTE.vitesseLaterale(kmh / 3.6, deg / DEG), 1),
      seuil: VLAT,
      pourquoi: 'sous le seuil — le ripage suffit',
    };
  }
  let n = 0;
  let roulis = 0;
  for (; enCours() && n < PAS_MAX; n++) {
    chuteMaj(PAS_S);
    if (enCours()) roulis = Math.max(roulis, Math.abs(etatLuge.chuteRoulis));
  }
  return {
    tombe: true,
    ...etatChutes.chuteDerniere,
    duree_reelle_s: arrondi(n * PAS_S),
    roulis_total_tours: arrondi(roulis / (2 * Math.PI)),
    sortie_switch: !!etatLuge.switchOn,
    boule_a_la_fin: arrondi(etatLuge.chuteBoule),
  };
}

/** Photographs a fall at 110 km/h after `pas` steps. */
function voit(pas: number) {
  const { rider, camera } = etatVue;
  const bones = etatLugeur.riderBones;
  if (!bones) throw new Error('lugeur pas construit');
  rider.rotation.set(0, etatLuge.ryaw, 0);
  declenche(110, 90);
  for (let i = 0; i < pas; i++) chuteMaj(PAS_S);
  applyVeskoSeatedPose(bones, etatLugeur.posePerso);
  const os_plies = chutePose();
  chuteRendu();
  rider.updateMatrixWorld(true);
  const { x, y, z } = rider.position;
  camera.position.set(x + 5.95, y + 2.2, z + 3.5);
  camera.lookAt(x, y + 0.5, z);
  camera.updateMatrixWorld();
  // Drawn within this call, sent afterwards.
  const capture = capHorsEcran(`chute-${pas}pas`, 900, 560, camera).catch(
    (e: Error) => `capture impossible : ${e.message}`,
  );
  const vue = {
    os_plies,
    boule: arrondi(etatLuge.chuteBoule),
    roulis_deg: Math.round(etatLuge.chuteRoulis * DEG),
    omega: arrondi(enCours()?.om ?? 0, 1),
    capture,
  };
  applyVeskoSeatedPose(bones, etatLugeur.posePerso, gestes);
  return vue;
}

/** The landing that a body turned by `deg` degrees in the air would give, half-turns taken out. */
function trick(deg: number, kmh: number) {
  const brut = deg / DEG;
  const ecart = brut - Math.PI * Math.round(brut / Math.PI);
  const vlat = CHUTE.vitesseLaterale(kmh / 3.6, ecart);
  const om = CHUTE.omega0(CHUTE.exces(vlat));
  const { roulis, lacet, tangage } = CHUTE.parts(ecart);
  const pct = (part: number): number => Math.round(100 * part);
  return {
    rotation_deg: deg,
    kmh,
    ecart_apres_demi_tours_deg: Math.round(ecart * DEG),
    vlat: arrondi(vlat, 1),
    seuil: VLAT,
    tombe: om > 0,
    axe: { tonneau_pct: pct(roulis), tete_a_queue_pct: pct(lacet), pique_pct: pct(tangage) },
    tours: arrondi((om * om) / (2 * CHUTE.alpha(G_WORLD)) / (2 * Math.PI)),
  };
}

/** From which angle to the fall line a straight landing would count as a fall. */
function seuils() {
  const pente_k = atterrissage.CHUTE_PENTE_K;
  const angle = (kmh: number): number | null => {
    const r = VLAT / ((kmh / 3.6) * Math.max(1e-6, pente_k));
    return r < 1 ? Math.round(Math.asin(r ** 0.25) * DEG) : null;
  };
  return {
    pente_k,
    seuil_m_s: VLAT,
    par_vitesse: [60, 80, 100, 120, 140, 160].map((kmh) => ({
      kmh,
      angle_qui_fait_tomber_deg: angle(kmh),
    })),
    note: 'angle avec la LIGNE DE PENTE au-dela duquel une reception droite tombe · null = ce terme ne peut pas declencher',
  };
}

/** Sideways speeds in m/s, each with the speed of the sled in km/h. */
interface Travers {
  v: number;
  kmh: number;
}
const sol: Travers[] = [];
const receptions: (Travers & { ecart_deg: number })[] = [];
/** Entries that each list keeps: 55 minutes on the snow. */
const GARDE = 200_000;

/** The oldest entry gives way. */
function garde<T>(liste: T[], entree: T): void {
  if (liste.push(entree) > GARDE) liste.shift();
}

function note(landing: boolean, v: number): void {
  const kmh = v * 3.6;
  if (!landing) {
    garde(sol, { v: etatLuge.vLat, kmh });
  } else {
    const ecart_deg = Math.round(etatLuge.dyawLand * DEG);
    garde(receptions, { v: etatLuge.vLatLand, kmh, ecart_deg });
  }
}

function releve(on: boolean): void {
  sondeLuge.fNote = on ? note : null;
  if (on) sol.length = receptions.length = 0;
}

/** Quantiles of a list by their names; null when nothing was gathered. */
function repartition(valeurs: number[], parts: Record<string, number>) {
  const q = Object.entries(parts).map(([nom, p]) => [
    nom,
    valeurs.length ? arrondi(quantile(valeurs, p)) : null,
  ]);
  return { n: valeurs.length, ...Object.fromEntries(q) };
}

const QUANTILES_SOL = { p50: 0.5, p90: 0.9, p99: 0.99, max: 1 };

function bilanReleve() {
  return {
    sol: repartition(
      sol.map((l) => l.v),
      QUANTILES_SOL,
    ),
    receptions: repartition(
      receptions.map((l) => l.v),
      { p90: 0.9, max: 1 },
    ),
    seuil: VLAT,
    note: 'si le max AU SOL approche le seuil, la glisse a changé : re-poser VLAT',
  };
}

function etat() {
  const { vLat, chuteLacet, chuteRoulis, chuteBoule } = etatLuge;
  return {
    actif: false,
    en_chute: !!enCours(),
    chutes_cette_descente: etatChutes.chuteN,
    seuil_m_s: VLAT,
    seuil_km_h_de_travers: Math.round(VLAT * 3.6),
    amorti_rad_s2: arrondi(CHUTE.alpha(G_WORLD), 1),
    instant: {
      vLat_sol: arrondi(vLat),
      lacet_deg: Math.round(chuteLacet * DEG),
      roulis_deg: Math.round(chuteRoulis * DEG),
      boule: arrondi(chuteBoule),
      omega: arrondi(enCours()?.om ?? 0, 1),
    },
    derniere: etatChutes.chuteDerniere,
    il_faut_pour_tomber: [60, 100, 160].map((kmh) => ({
      kmh,
      ecart_deg: Math.round(Math.asin(Math.min(1, (3.6 * VLAT) / kmh)) * DEG),
    })),
  };
}

/**
 * Falls. `essai` plays one at `a` km/h, `b` degrees off the path; `arme` tells how one would begin; `voir`
 * photographs one after `a` steps; `trick` tells what a spin of `a` degrees at `b` km/h would give.
 * `mesure` and `stop` survey a descent.
 */
function chute(
  mode?: 'essai' | 'arme' | 'voir' | 'trick' | 'mesure' | 'stop' | 'off' | Pente,
  a?: number,
  b?: number,
) {
  if (typeof mode === 'object') {
    if (mode.pente !== undefined) atterrissage.CHUTE_PENTE_K = mode.pente;
    return mode.seuils ? seuils() : { pente_k: atterrissage.CHUTE_PENTE_K };
  }
  switch (mode) {
    case 'essai':
      return essaie(() => tombe(a || 100, b ?? 90));
    case 'arme':
      // Left pending, it would keep the player's flights from paying.
      return essaie(() => ({
        arme: declenche(a || 100, b ?? 90),
        ...etatChutes.chuteDerniere,
      }));
    case 'voir':
      return essaie(() => voit(a ?? 18));
    case 'trick':
      return trick(a ?? 450, b ?? 100);
    case 'mesure':
      releve(true);
      return 'releve ARME — descends, puis __M.chute("stop")';
    case 'stop':
    case 'off':
      releve(false);
      return bilanReleve();
    default:
      return etat();
  }
}

interface Pente {
  /** How much landing across the slope counts as landing across. */
  pente?: number;
  seuils?: boolean | number;
}

/** The same survey in detail: also how hard the edges brake sideways speed. */
function faute(mode?: 'on' | 'off') {
  if (mode) {
    releve(mode === 'on');
    return mode === 'on' ? 'releve ARME' : 'releve ARRETE';
  }
  const freinages = sol.slice(1).flatMap((l, i) => {
    const dec = (sol[i].v - l.v) * 60;
    return dec > 0 ? [{ dec, kmh: l.kmh, vlat: sol[i].v }] : [];
  });
  return {
    sol: bilanReleve().sol,
    freinage_lateral_m_s2: {
      ...repartition(
        freinages.map((f) => f.dec),
        { p50: 0.5, p90: 0.9, p99: 0.99, p999: 0.999, max: 1 },
      ),
      pires: [...freinages]
        .sort((x, y) => y.dec - x.dec)
        .slice(0, 6)
        .map((f) => ({
          dec: Math.round(f.dec),
          kmh: Math.round(f.kmh),
          vlat: arrondi(f.vlat, 1),
        })),
    },
    receptions: {
      ...repartition(
        receptions.map((l) => l.v),
        { p50: 0.5, p90: 0.9, max: 1 },
      ),
      detail: receptions.slice(-12).map((l) => ({
        vlat: arrondi(l.v, 1),
        kmh: Math.round(l.kmh),
        ecart_deg: l.ecart_deg,
      })),
    },
    arme: sondeLuge.fNote !== null,
    instant: {
      vLat_sol: arrondi(etatLuge.vLat),
      vLat_derniere_reception: arrondi(etatLuge.vLatLand),
    },
  };
}

const DEGRES = nombre(-360, 360, 'des degrés');
const KMH_DIT = nombre(0, 500, 'des km/h');

export const commandes = {
  chute: prend(
    [
      [mot('mesure', 'stop', 'off')],
      [mot('essai', 'arme'), KMH_DIT, DEGRES],
      [mot('trick'), nombre(-3600, 3600, 'des degrés'), KMH_DIT],
      [mot('voir'), entier(0, 600, 'des pas')],
      [champs({ pente: nombre(), seuils: tout })],
    ],
    chute,
  ),
  faute: prend([[mot('on', 'off')], [autre]], faute),
} satisfies Commandes;
