// What makes a good pump, what it brings, and whether its effect shows.
import { arrondi } from '../../commun/calcul';
import { muetSites } from '../../commun/muet';
import { boostPret, reglages as effets, goFlameBurst } from '../../effects/particules/effets-jeu';
import { sondeVfx, vfxLoaded } from '../../effects/particules/lecteur-vfx';
import { etatLuge, leanMax, VITESSE_MS } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { reglages as elans, vitessePompee } from '../../ride/glisse/elans';
import {
  courbureMini,
  DESCENTE_MIN,
  effetPompe,
  GLIDE_PUMP_REQ,
  goArme,
  POUSSEE_MIN,
  reglages as pompage,
  pousse,
  REPOS_S,
} from '../../ride/glisse/pompage';
import { G_JEU } from '../../ride/vol/saut';
import { contexteConsole } from '../contexte-console';
import { autre, type Commandes, champs, mot, nombre, oui, prend } from '../prend';
import { essaie, lance } from './essai';
import { sondeLuge } from './journal-luge';

const KMH = VITESSE_MS * 3.6;
/** Far from pistes and houses, on a slope that goes on for a while. */
const PENTE = { u: 0.68, v: 0.68 };

const kmh = (s: number): number => Math.round(s * KMH);

/** How many pumps fill the gauge. */
function pumpsNecessaires() {
  const pour = (q: number): number => Math.ceil(GLIDE_PUMP_REQ / q);
  if (pompage.ENABLE_PUMP_UN_POUR_UN) return { toute_bosse: pour(1) };
  return { parfait: pour(1), bon: pour(0.6), moyen: pour(0.35), faible: pour(0.15) };
}

/** Lean, as a share of the most, and side load in g of a turn that would count as a full pump. */
const virage = { appui: 0.55, g: 0.3, min: 0.15 };

/** Only bumps pay; how hard the last step turned is told all the same. */
function pumpDeVirage() {
  const { appui, g, min } = virage;
  const { carveLean, yawRate, s } = etatLuge;
  return {
    actif: false,
    qualite: 0,
    il_faut_plus_de: min,
    appui_pour_plein: appui,
    surcharge_g_pour_plein: g,
    appui_relatif: arrondi(Math.min(1, Math.abs(carveLean) / (leanMax() * appui)), 3),
    carve_max: leanMax(),
    surcharge_g_courante: arrondi(Math.abs(yawRate * s * VITESSE_MS) / G_JEU, 3),
  };
}

function etat() {
  const { PUMP_REWARD_SPEED, PUMP_REWARD_CAP, BOOST_GO_GAIN, BOOST_GO_PLAFOND } = elans;
  const { pumpN, pumpFxN } = sondeLuge;
  const gains = [30, 40, 60, 80, 100, 120, 150, 180].map((v) => {
    const s = v / KMH;
    return [`${v} km/h`, `+${kmh(vitessePompee(s, 1) - s)} km/h`];
  });
  return {
    effet_allume: effets.ENABLE_PUMP_FX,
    effet_charge: vfxLoaded('pumpfx'),
    boost_charge: vfxLoaded('boost'),
    regle: {
      au_sol: !etatLuge.airborne,
      en_descente_mini: DESCENTE_MIN,
      poussee_mini: POUSSEE_MIN,
      poussee_actuelle: arrondi(pousse()),
      courbure_mini: arrondi(courbureMini(), 5),
      courbure_pleine: pompage.BUMP_PLEIN,
      delai_entre_deux_s: REPOS_S,
    },
    a_cumuler: GLIDE_PUMP_REQ,
    chaine_actuelle: arrondi(etatLuge.pumpStreak),
    un_pump_vaut: pompage.ENABLE_PUMP_UN_POUR_UN ? 1 : 'sa qualité (bosse × geste)',
    pumps_necessaires: pumpsNecessaires(),
    vitesses: 'en km/h vrais : 30 km/h font 8,3 m par seconde',
    gain_type: elans.ENABLE_PUMP_ENERGIE
      ? 'ÉNERGIE constante (v² + K) — le gain décroît avec la vitesse'
      : 'montant FIXE ajouté à la vitesse',
    gain_selon_vitesse_kmh: Object.fromEntries(gains),
    plafond_de_gain_kmh: kmh(2 * PUMP_REWARD_SPEED),
    gain_pump_kmh: [kmh(PUMP_REWARD_SPEED), kmh(2 * PUMP_REWARD_SPEED)],
    gain_go_kmh: kmh(BOOST_GO_GAIN),
    plafond_pump: PUMP_REWARD_CAP,
    plafond_go: BOOST_GO_PLAFOND,
    boost_arme: goArme(),
    pump_de_virage: pumpDeVirage(),
    pumps_comptes: pumpN,
    effets_lances: pumpFxN,
    effets_rates: pumpN - pumpFxN,
    tours_du_moteur_dfx: sondeVfx.tours,
    pannes_dans_la_boucle: muetSites()
      .map(({ site }) => site)
      .filter((site) => /^(image|decor|hud|pas):/.test(site)),
    un_pump_donne_un_boost: pumpN === 0 ? null : pumpFxN === pumpN,
  };
}

/** Shows both effects on the rider, as the game does, whatever the rule says. */
function joueEffets() {
  const tours = sondeVfx.tours;
  const essaye = (joue: () => boolean): boolean | string => {
    try {
      return joue();
    } catch (e) {
      return `ERR ${(e as Error).message}`;
    }
  };
  return {
    moteur_actif: effets.ENABLE_VFX,
    pumpfx_charge: vfxLoaded('pumpfx'),
    boost_charge: vfxLoaded('boost'),
    BOOST_FX: effets.BOOST_FX,
    effet_pump_allume: effets.ENABLE_PUMP_FX,
    lugeur: etatVue.rider.children.length > 0,
    pump_lance: essaye(() => effetPompe() !== null),
    boost_lance: essaye(() => {
      goFlameBurst();
      return boostPret();
    }),
    tours_du_moteur: tours,
    note: 'relance __M.pump("fx") dans 2 s : `tours_du_moteur` DOIT avoir augmenté',
  };
}

/** Eight seconds down a slope without a touch. The sled stays where they end. */
function descend() {
  return essaie(
    () => {
      lance(PENTE.u, PENTE.v, Math.atan2(PENTE.u - 0.5, PENTE.v - 0.5), 0.06);
      const vitesses = [{ t: 0, kmh: kmh(etatLuge.s) }];
      for (let t = 1; t <= 8; t++) {
        for (let i = 0; i < 60; i++) contexteConsole.pas();
        vitesses.push({ t, kmh: kmh(etatLuge.s) });
      }
      return {
        note: 'aucune commande, aucun pump — la pente seule',
        vitesse_par_seconde: vitesses,
        formule: 'pente + tuck + pump − frottement(v + v² + v³) − frein',
      };
    },
    { reste: true },
  );
}

/**
 * The rule of a good pump and its counters; `fx` plays the effects, `essai` rides without one. A record
 * sets what a turn is held against.
 */
function pump(mode?: 'fx' | 'essai' | Partial<typeof virage>) {
  if (mode === 'fx') return joueEffets();
  if (typeof mode === 'object') {
    const { appui, g, min } = { ...virage, ...mode };
    Object.assign(virage, { appui: Math.max(0.01, appui), g: Math.max(0.01, g) });
    virage.min = Math.max(0, min);
    console.log(
      `🛹 pump de virage : OFF · ${virage.g} g · appui ${virage.appui} · seuil ${virage.min}`,
    );
  }
  return mode === 'essai' ? descend() : etat();
}

export const commandes = {
  pump: prend(
    [
      [mot('fx', 'essai')],
      [champs({ g: nombre(), appui: nombre(), min: nombre(), on: oui })],
      [autre],
    ],
    pump,
  ),
} satisfies Commandes;
