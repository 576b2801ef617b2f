// F8 keeps the tracks of this ride as part of the scenery, Shift and F8 takes the last ones away.

import { arrondi } from '../../commun/calcul';
import { enCarte } from '../../commun/coordonnees';
import { crMsg } from '../../commun/message';
import { serveurLocal } from '../../commun/mode-auteur';
import { muet } from '../../commun/muet';
import {
  type DescenteDecor,
  type DocTraces,
  etatTracesDecor,
  setTracesDecor,
  TRACES_DECOR,
  traceDecorEncode,
  traceDecorLongueur,
  tracesDecorAdopte,
  tracesDecorBilan,
} from '../../effects/hors-jeu/traces-decor';
import { ppath, ppProf } from '../../effects/traces/trace-lugeur';
import { surDamee } from '../../terrain/pistes/pistes-grille';
import { mediane } from '../bancs/mesures';
import { envoie, type Reponse } from '../envoi';
import { type Commandes, champs, type Genre, mot, oui, prend, requis } from '../prend';
import { coutTuiles } from '../probes/world/traces';

/**
 * The tracks are in metres, while `surDamee` is asked in map coordinates.
 */
const estDamee = (x: number, z: number): boolean => surDamee(enCarte(x), enCarte(z));

/** Whether two lines are one ride, of which one is a few points longer. */
function memeDescente({ p: a }: DescenteDecor, { p: b }: DescenteDecor): boolean {
  const commun = Math.min(a.length, b.length);
  // `p` holds two numbers a point, so 40 means twenty points. Lengths of 152 and 182 go on to be
  // compared; 152 and 192 are two rides at once.
  if (Math.abs(a.length - b.length) >= 40) return false;
  // Only the shared beginning counts, and one number that differs makes it another ride.
  for (let i = 0; i < commun; i++) if (a[i] !== b[i]) return false;
  return true;
}

/** Adds the ride of the moment to `doc`, or says why not. */
function ajoute({ descentes }: DocTraces): [texte: string, duree: number] | null {
  const { MAX, LONG_MIN_M } = TRACES_DECOR;
  if (descentes.length >= MAX) {
    return [`🛷 ${MAX} descentes déjà gardées — Maj+F8 retire la dernière`, 3200];
  }
  const t: DescenteDecor = traceDecorEncode(ppath, ppProf, estDamee);
  const long = traceDecorLongueur(t);
  if (long < LONG_MIN_M) {
    // Rounded down, so that a ride just too short doesn't read as long enough: 149.8 gives 149.
    const m = Math.floor(long);
    return [`🛷 Descente trop courte pour le décor (${m} m) — il en faut ${LONG_MIN_M}`, 2600];
  }
  // Only the newest kept ride is compared; with an empty list there is none, and the ride goes in.
  const derniere = descentes.at(-1);
  if (derniere && memeDescente(derniere, t)) return ['🛷 Cette descente est déjà gardée', 2200];
  // Sixteen characters of the ISO form end after the minutes; the time is UTC.
  t.quand = new Date().toISOString().slice(0, 16);
  t.metres = Math.round(long);
  descentes.push(t);
  return null;
}

/**
 * Set before the first wait. Otherwise two quick presses could copy the same document, and the
 * later save would write over the ride of the earlier one.
 */
let enCours = false;

/**
 * Refuses first, then changes a copy, sends it whole, and adopts it once the server has said yes.
 * Each way out gives a text and how long to show it.
 */
async function garde(retire: boolean): Promise<[texte: string, duree: number]> {
  const { ENABLE_TRACES_DECOR, tdEssai, tdDoc } = etatTracesDecor;
  if (!serveurLocal()) {
    return ['⛔ Traces du décor : seulement sur ta machine, avec le programme local', 2600];
  }
  if (!ENABLE_TRACES_DECOR) return ['⛔ Traces du décor éteintes (refusées le 26/09)', 2600];
  // A save sends the whole document, so tracks from a trial could take the place of those in the
  // file.
  if (tdEssai) {
    const conseil = "recharge la page avant d'en garder une";
    return [`⛔ Des traces d'ESSAI sont chargées (sonde) : ${conseil}`, 3200];
  }
  // Without a document that was read, a save would replace a file that may still hold rides with
  // one that has a single ride.
  if (!tdDoc) return ['⛔ Traces du décor illisibles : rien n’est enregistré', 3200];
  // Both `pop` and `ajoute` change the list in place; on a copy, a failed save leaves the loaded
  // tracks as they were.
  const doc = structuredClone(tdDoc);
  if (retire) {
    if (!doc.descentes.pop()) return ['🛷 Aucune descente gardée à retirer', 2200];
  } else {
    const refus = ajoute(doc);
    if (refus) return refus;
  }
  const muette: Reponse = { ok: false, err: 'le programme local ne répond pas' };
  // A call that fails becomes an ordinary refusal, so it gets the same kind of message as a "no"
  // from the server.
  const { ok, err } = await envoie('traces-decor-save', doc).catch(() => muette);
  if (ok !== true) {
    return [`⛔ Traces du décor NON enregistrées : ${err || 'refus du programme local'}`, 3400];
  }
  tracesDecorAdopte(doc);
  const compte = `${doc.descentes.length}/${TRACES_DECOR.MAX}`;
  if (retire) return [`🛷 Dernière descente retirée du décor (${compte})`, 2800];
  return [`🛷 Descente gardée dans le décor (${compte}, ${doc.descentes.at(-1)?.metres} m)`, 2800];
}

/** The key. While the server still writes, a second press does nothing. */
export async function tracesDecorGarde(retire = false): Promise<void> {
  if (enCours) return;
  enCours = true;
  try {
    crMsg(...(await garde(retire)));
  } catch (e) {
    muet(e, 'traces du décor : F8');
  } finally {
    // Also reached after a refusal or an error; otherwise the key would stay dead until the page
    // is loaded again.
    enCours = false;
  }
}

/** Milliseconds that kept tracks add to painting the snow around the sled. */
function mesure() {
  const e = etatTracesDecor;
  if (!e.tdIndex) return 'aucune trace chargée : rien comparé. tracesDecor(true) les charge';
  if (!e.tdDoc?.descentes.length) return 'aucune descente gardée : rien comparé. F8 en garde une';
  const { ENABLE_TRACES_DECOR } = e;
  const ms: Record<'avec' | 'sans', number[]> = { avec: [], sans: [] };
  const peins = (): number => coutTuiles(16).reduce((a, b) => a + b, 0);
  // Three unmeasured rounds first, so that the cost of starting up doesn't fall on the first
  // figures.
  for (let n = 0; n < 3; n++) peins();
  // Neither is always the first.
  for (let n = 0; n < 24; n++) {
    // Goes with, without, without, with, and again: n = 0 to 3 gives 0, 1, 3, 4, of which the even
    // ones paint the tracks. Each side gets 12 rounds, and a slow drift weighs on both alike. The
    // last, n = 23, gives 34 and so paints them.
    e.ENABLE_TRACES_DECOR = (n + (n >> 1)) % 2 === 0;
    ms[e.ENABLE_TRACES_DECOR ? 'avec' : 'sans'].push(peins());
  }
  // Nothing waits between the switching and this line, so no image of the game is drawn with the
  // borrowed setting.
  e.ENABLE_TRACES_DECOR = ENABLE_TRACES_DECOR;
  // The median keeps one slow round from shifting the result; the worst rounds are told apart from
  // it.
  const [avec, sans] = [ms.avec, ms.sans].map((v) => arrondi(mediane(v), 3));
  const pires = { pire_avec: Math.max(...ms.avec), pire_sans: Math.max(...ms.sans) };
  return {
    seize_tuiles_ms: { avec, sans, ...pires },
    ...{ peinture_decor_ms: arrondi(e.tdMs, 3), segments_dans_la_fenetre: e.tdN },
    ...tracesDecorBilan(),
  };
}

/**
 * Shows the kept tracks, hides them, or tries out others that stand in no file. "mesure" says what
 * they cost.
 */
async function tracesDecor(v?: boolean | { essai: DocTraces } | 'mesure') {
  if (v === 'mesure') return mesure();
  // `false` has to be told from no argument: it hides the tracks, while a bare call changes
  // nothing and only reports.
  if (typeof v === 'boolean') await setTracesDecor(v);
  else if (v?.essai) tracesDecorAdopte(v.essai, true);
  // Read after the change, so the answer shows the new state.
  const { ENABLE_TRACES_DECOR: drapeau, tdEssai: essai, tdMs, tdN } = etatTracesDecor;
  return {
    drapeau,
    essai,
    ...tracesDecorBilan(),
    derniere_peinture_ms: arrondi(tdMs, 3),
    segments_dans_la_fenetre: tdN,
    reglages: TRACES_DECOR,
  };
}

const DOCUMENT: Genre = {
  dit: 'des traces comme dans leur fichier',
  // `Object` turns null or undefined into an empty object, so the check answers false instead of
  // throwing. What the list holds isn't looked at.
  va: (v) => Array.isArray(Object(v).descentes),
};

export const commandes = {
  tracesDecor: prend([[oui], [mot('mesure')], [champs({ essai: requis(DOCUMENT) })]], tracesDecor),
} satisfies Commandes;
