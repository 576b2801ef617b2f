// How clean are landings, and how long does a crooked one skid? The game keeps both journals; a run
// fills them without waiting for the author to ride.
import { recRoulis } from '../../camera/camera-suivi';
import { arrondi } from '../../commun/calcul';
import { drapeaux } from '../../commun/drapeaux';
import { etatLuge, lugeEcrite, VITESSE_MS } from '../../etat/etat-luge';
import {
  ENABLE_TRICK_PARFAIT,
  PLAQ_TOL_DEG,
  PLAQ_TOL_LEAN_DEG,
  PLAQ_TOL_PENTE_DEG,
  PLAQ_TOL_TOURS,
} from '../../ride/figures/tricks';
import { RECEP, receptionAutorite, receptionDuree, recJournal } from '../../ride/glisse/reception';
import { quitteAppui } from '../../ride/vol/pas-vertical';
import { PLAQ_GARDE, plaqLog } from '../../ride/vol/rotation-verdict';
import { contexteConsole } from '../contexte-console';
import { autre, type Commandes, mot, nombre, prend } from '../prend';
import { parNombre } from '../probes/world/lieux';
import { ARRET, elance } from './envols';
import { essaie } from './essai';
import { mediane, tableau } from './mesures';
import { lanceSur, tremplins } from './tremplins';

const DEG = 180 / Math.PI;
const DERNIERS = 8;

const PLAQ_N = 40;
/** Steps of 400 s. */
const PLAQ_PAS = 24_000;
/** Speed in km/h over the first kicker, and how much faster the sled comes to each of them the next time. */
const PLAQ_KMH = [60, 15] as const;

function medMax(valeurs: readonly number[]) {
  if (valeurs.length === 0) return { med: null, max: null };
  return { med: arrondi(mediane(valeurs), 1), max: Math.max(...valeurs) };
}

function receptions() {
  const propres = plaqLog.filter((r) => r.propre);
  return {
    regle: ENABLE_TRICK_PARFAIT
      ? 'active'
      : '⛔ ENABLE_TRICK_PARFAIT=false : aucune réception n’est parfaite, même après un demi-tour',
    receptions: plaqLog.length,
    parfaits: propres.length,
    /** What no test of a clean landing looks at. */
    parfaits_vs_pente_deg: medMax(propres.map((r) => r.vs_pente_deg)),
    parfaits_axe_deg: medMax(propres.map((r) => r.axe_deg)),
    refus: parNombre(plaqLog.flatMap((r) => r.refus ?? [])),
    seuils: {
      axe_deg: PLAQ_TOL_DEG,
      tours_s: PLAQ_TOL_TOURS,
      lean_deg: PLAQ_TOL_LEAN_DEG,
      vs_pente_deg: PLAQ_TOL_PENTE_DEG,
    },
    derniers: plaqLog.slice(-DERNIERS),
  };
}

/**
 * Rides until there are `n` judged landings. One descent meets few jumps: after its first landing, or at
 * its end, the sled goes over one kicker after the other.
 */
function descendPlaq(n: number): void {
  const sauts = tremplins();
  const [kmh, plus] = PLAQ_KMH;
  elance();
  for (let i = 0, k = 0, jugees = 0; i < PLAQ_PAS && plaqLog.length < n; i++) {
    if (sauts.length && (etatLuge.s < ARRET || plaqLog.length > jugees)) {
      lanceSur(sauts[k % sauts.length], kmh + plus * Math.floor(k / sauts.length));
      jugees = plaqLog.length;
      k++;
    }
    contexteConsole.pas();
  }
}

/** Judged landings, refusals included; 'essai' rides on until there are `n`. */
function plaq(forme?: 'raz' | 'essai', n = PLAQ_N) {
  if (forme === 'raz' || forme === 'essai') plaqLog.length = 0;
  if (forme === 'raz') return 'journal vidé';
  if (forme === 'essai') {
    const voulues = Math.max(10, Math.trunc(n) || PLAQ_N);
    essaie(() => descendPlaq(voulues), { reste: true });
    if (plaqLog.length < voulues) {
      console.warn(`⚠️ ${plaqLog.length} réception(s) jugée(s) sur ${voulues} en 400 s de descente`);
    }
  }
  return receptions();
}

const ELAN_PAS = 45;
const GLISSE_PAS = 240;
const CHUTE_M = 1.5;

/** Drops the rolling sled `deg` degrees off its runners, and follows the skid. */
function travers(deg: number, kmh: number) {
  elance();
  for (let i = 0; i < ELAN_PAS; i++) contexteConsole.pas();
  const e = lugeEcrite;
  const cap = deg / DEG;
  e.started = true;
  e.s = kmh / 3.6 / VITESSE_MS;
  e.ryaw = e.tyaw = e.carveLean = e.spin = e.spinV = 0;
  quitteAppui(0, Math.sin(cap), Math.cos(cap));
  e.ry = e.prevGroundY + CHUTE_M;

  const avant = recJournal.at(-1);
  let [n, uMax, skidMax] = [0, 0, 0];
  let debut: [number, number] | null = null;
  let fin: [number, number] | null = null;
  for (let i = 0; i < GLISSE_PAS && (n === 0 || e.recU > 0); i++) {
    contexteConsole.pas();
    if (e.recU <= 0) continue;
    n++;
    uMax = Math.max(uMax, e.recU);
    skidMax = Math.max(skidMax, e.rtSkid);
    fin = [e.rx, e.rz];
    debut ??= fin;
  }
  const note = recJournal.at(-1);
  const deplacement =
    debut && fin && n > 1 ? Math.atan2(fin[0] - debut[0], fin[1] - debut[1]) * DEG : null;
  return {
    // An older landing proves nothing about this one.
    note: note === avant ? undefined : note,
    duree: n > 0 && e.recU <= 0 ? n / 60 : null,
    ...{ uMax, skidMax, deplacement },
  };
}

function essaiRecep(deg = 60, kmh = 90) {
  const { note, duree, uMax, skidMax, deplacement } = essaie(() => travers(deg, kmh), {
    reste: true,
  });
  return {
    fabrique:
      '⚠️ ce banc pose le travers à la main — il prouve la loi et les signes, pas qu’on le rencontre',
    demande: { ecart_deg: deg, kmh },
    arme: note !== undefined,
    ecart_vu_deg: note?.ecart_deg ?? null,
    v_lat: note?.v_lat ?? null,
    duree_calculee_s: note?.duree_calc_s ?? null,
    duree_observee_s: duree === null ? null : arrondi(duree, 3),
    u_max: arrondi(uMax),
    rtSkid_max: arrondi(skidMax),
    /** Where the skid went: between the runners, at 0, and the flight. */
    deplacement_deg: deplacement === null ? null : arrondi(deplacement, 1),
    temoin:
      'duree_observee ≈ duree_calculee, et rtSkid_max > 0 = la gerbe et le son ont bien été nourris',
  };
}

/** Skids after crooked landings; 'essai' makes one, `deg` off the runners at `kmh`. */
function recep(forme?: 'essai' | 'voir', deg?: number, kmh?: number) {
  if (forme === 'essai') return essaiRecep(deg, kmh);
  const notes = recJournal.toReversed();
  if (forme === 'voir') {
    tableau(
      `🛬 les ${notes.length} dernières réceptions (la plus récente en haut)`,
      [
        ['écart °', 'km/h', 'v_lat m/s', 'durée calculée', 'durée vue'],
        ...notes.map((r) => [r.ecart_deg, r.kmh, r.v_lat, r.duree_calc_s, r.duree_vue_s ?? '—']),
      ],
      [-8, -7, -11, -16, -11],
    );
  }
  const e = etatLuge;
  const loi = [30, 60, 90].flatMap((angle) =>
    [60, 100].map((v) => {
      const s = receptionDuree((v / 3.6) * Math.sin(angle / DEG));
      return `${angle}° à ${v} km/h ${s.toFixed(2)} s`;
    }),
  );
  return {
    on: drapeaux.ENABLE_RECEP_GLISSE,
    rattrapage: drapeaux.ENABLE_RECEP_RATTRAPAGE,
    mu_lat: RECEP.MU_LAT,
    g: RECEP.G,
    en_cours: e.recU > 0,
    u: arrondi(e.recU, 3),
    ecart_deg: arrondi(e.recEcart * DEG, 1),
    v_lat: arrondi(e.recV),
    duree_s: arrondi(e.recDuree, 3),
    t_s: arrondi(e.recT, 3),
    autorite_stick: arrondi(receptionAutorite(e.recU)),
    roulis_deg: arrondi(recRoulis * DEG),
    receptions: notes.length,
    dernieres: notes.slice(0, DERNIERS),
    banc: `durées calculées : ${loi.join(' · ')}`,
  };
}

export const commandes = {
  plaq: prend(
    [[mot('raz')], [mot('essai'), nombre(1, PLAQ_GARDE, 'des atterrissages')], [autre]],
    plaq,
  ),
  recep: prend(
    [
      [mot('essai'), nombre(-180, 180, 'des degrés'), nombre(1, 300, 'des km/h')],
      [mot('voir')],
      [autre],
    ],
    recep,
  ),
} satisfies Commandes;
