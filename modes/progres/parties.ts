// Saved games: writes the one being played, resumes another.

import { crMsg, showSaveToast } from '../../commun/message';
import { estMachineAuteur } from '../../commun/mode-auteur';
import { muet } from '../../commun/muet';
import { gardeAttente } from '../../commun/reglages-gardes';
import { etatDescente } from '../../etat/etat-descente';
import { etatJeu, finChargement } from '../../etat/etat-jeu';
import { etatLuge } from '../../etat/etat-luge';
import { trickSauveRecord } from '../../ride/figures/chaine-tricks';
import { scoreRecordCharge, scoreRecordHeritage } from '../../ride/figures/score-tricks';
import { POST_NOMS } from '../../terrain/formes/versants';
import { nomCourse } from '../courses/course';
import { fantEteint } from '../courses/fantomes';
import { applyNeonChoice, etatApparence } from './choix-apparence';
import { creeSauvegardeDisque, type ReponseCopie } from './copie-disque';
import { chasseCharge } from './etoiles';
import { etatChasse } from './etoiles-trouvees';
import { medCharge, medGagnees } from './medailles-jeu';
import { partieMarque, reprendInterrompue } from './partie-interrompue';
import { nommeParties, nomParDefaut } from './parties-liste';
import { records, recordsEcrit, recordsRemplace } from './records';
import {
  distingueParties,
  ecarteIllisibles,
  ecritParties,
  litParties,
  PARTIES_MAX,
  type Partie,
  retireLivraisons,
} from './sauvegarde-locale';
import { type TempsSlot, tempsPourSlot } from './temps';

export const etatParties = {
  /** A game begins or is resumed from the title: its first run starts without progress. */
  partieNeuve: false,
  /** Identity of the game being played, null until it is first written. */
  resumeId: null as number | null,
  /** The one that a new game will have. */
  idPromis: 0,
  /** Game chosen on the title screen; the next reset of the run applies it. */
  pendingResume: null as Partie | null,
  /** Nothing has changed since the last save on request. */
  gameSaved: false,
};

/** What saves need from the title screen. */
export interface ContexteParties {
  refreshTitleContinue(): void;
}

const ILLISIBLE = 'Une sauvegarde illisible a été mise de côté.';

let contexte: ContexteParties | undefined;

/** The author's copy of the whole store. Elsewhere it answers at once that there is none. */
export const copiePartie = creeSauvegardeDisque({
  estLocal: () => estMachineAuteur(),
  stockage: () => localStorage,
  session: () => sessionStorage,
  recharge: () => location.reload(),
  signale: (_e, site) =>
    showSaveToast(
      site === 'écriture' ? 'Copie sur disque non enregistrée' : 'Copie sur disque non restaurée',
      false,
    ),
});

/** Call it after each change worth keeping. Settles when the copy is on the disk; never rejects. */
export function partieSauve(): Promise<ReponseCopie> {
  return copiePartie.sauve();
}

export function partiesInstalle(ctx: ContexteParties): void {
  contexte = ctx;
  try {
    if (ecarteIllisibles(localStorage)) void finChargement.then(() => crMsg(ILLISIBLE, 9000));
    retireLivraisons(localStorage);
    distingueParties(localStorage);
  } catch (e) {
    muet(e, 'parties:ouverture');
  }
  void copiePartie.restaure();
}

/** A game from the title begins, and has no progress yet. */
export function partieCommence(): void {
  etatParties.idPromis = etatParties.resumeId ?? Date.now();
  partieMarque(etatParties.idPromis);
}

/** The stored games, with what an interrupted one had reached. Throws when they can't be read. */
export function lisParties(): Partie[] {
  const parties = litParties(localStorage);
  if (!etatJeu.playing) reprendInterrompue(parties);
  return parties;
}

/** The saved games; none when they can't be read. */
export function getSaves(): Partie[] {
  try {
    return lisParties();
  } catch (e) {
    muet(e, 'parties:lecture');
    return [];
  }
}

/** Stores the list; false, and a message, when it can't. */
export function setSaves(parties: Partie[]): boolean {
  try {
    ecritParties(localStorage, parties);
  } catch (e) {
    muet(e, 'parties:ecriture');
    showSaveToast('Enregistrement local impossible', false);
    return false;
  }
  gardeAttente();
  // Behind a ride nobody sees the title; it looks again when it comes back.
  if (!etatJeu.playing) contexte?.refreshTitleContinue();
  return true;
}

/** "Continuer ma partie" has something to continue. */
export function canContinue(): boolean {
  return getSaves().length > 0;
}

/** Names whose ghosts go into the saved game first: the slope and the race being ridden. */
function fantomesDAbord(): string[] {
  const { versantCible, crEnCours, COURSES } = etatDescente;
  const course = COURSES[crEnCours];
  return [POST_NOMS[versantCible], ...(course ? [nomCourse(course, crEnCours)] : [])];
}

/** The game being played, as it is saved now. */
function partieEnCours(id: number, nom: string): Partie {
  return {
    id,
    ts: Date.now(),
    versant: etatDescente.versantCible,
    neon: etatApparence.neonChoice,
    glass: etatApparence.glassChosen,
    chasse: etatChasse.chasseMask,
    temps: tempsPourSlot(records, fantomesDAbord()),
    medailles: { ...medGagnees },
    tricksBest: etatLuge.scoreRecord,
    nom,
  };
}

/** Writes the game at its place in the list, or in front; false, and a message, when it can't. */
export function writeSaveSlot(): boolean {
  // The game holds the record that the store holds.
  if (!trickSauveRecord()) return false;
  let parties: Partie[];
  try {
    parties = litParties(localStorage);
  } catch (e) {
    // Writing now would replace games that may still be mended.
    muet(e, 'parties:lecture');
    showSaveToast('Parties locales illisibles : enregistrement interrompu', false);
    return false;
  }
  nommeParties(parties);
  const id = etatParties.resumeId ?? (etatParties.idPromis || Date.now());
  const place = parties.findIndex((p) => p.id === id);
  if (place >= 0) {
    parties[place] = partieEnCours(id, parties[place].nom!);
  } else if (parties.length >= PARTIES_MAX) {
    const plein = `${PARTIES_MAX} parties au maximum : supprime une partie pour enregistrer celle-ci`;
    showSaveToast(plein, false);
    return false;
  } else {
    parties.unshift(partieEnCours(id, nomParDefaut(parties)));
  }
  if (!setSaves(parties)) return false;
  etatParties.resumeId = id;
  return true;
}

let _saveTravail: Promise<boolean> | null = null;

/** Saves on request, without a word on success; false when it failed. Asked twice, it saves once. */
export function saveGame(): Promise<boolean> {
  _saveTravail ??= enregistre().finally(() => {
    _saveTravail = null;
  });
  return _saveTravail;
}

async function enregistre(): Promise<boolean> {
  const ecrite = writeSaveSlot();
  const copie = ecrite ? await partieSauve() : null;
  etatParties.gameSaved = copie?.ok === true || copie?.local === false;
  refreshSaveBtns();
  return etatParties.gameSaved;
}

/** `saveGame` with its success message. */
export async function sauveEtConfirme(): Promise<boolean> {
  const ok = await saveGame();
  const ou = estMachineAuteur() ? 'dans sauvegardes/partie.json' : 'sur cet appareil';
  if (ok) showSaveToast(`Enregistré ${ou}`);
  return ok;
}

/** Saves in passing: at a pause, an arrival, a record. Never fails outward. */
export function autoSaveLocal(): void {
  if (!etatJeu.playing) return;
  try {
    writeSaveSlot();
  } catch (e) {
    muet(e, 'parties:auto');
  }
}

/** Gives the game the progress of a saved one. Its slope is the caller's. */
export function applyResume(partie: Partie): void {
  if (partie.neon && typeof partie.neon === 'string') etatApparence.neonChoice = partie.neon;
  etatApparence.glassChosen = partie.glass === true;
  chasseCharge(partie.chasse);
  tempsCharge(partie.temps);
  medCharge();
  scoreRecordCharge(partie.tricksBest ?? scoreRecordHeritage);
  applyNeonChoice();
}

/** Stores the best times and refreshes the saved game; call it after each change of them. */
export function tempsEcrit(): void {
  recordsEcrit();
  autoSaveLocal();
}

/** Replaces the best times by those of a saved game, or by none. */
export function tempsCharge(temps?: TempsSlot): void {
  recordsRemplace(temps);
  // The ghost on the mountain belongs to the game that is left.
  fantEteint();
}

/** Draws the save button of the pause menu. */
export function refreshSaveBtns(): void {
  const sauve = etatParties.gameSaved;
  const bouton = document.getElementById('pauseSaveBtn');
  if (bouton) {
    bouton.style.opacity = sauve ? '0.45' : '';
    bouton.style.pointerEvents = sauve ? 'none' : '';
  }
  const icone = document.querySelector<HTMLImageElement>('#pauseSaveIcon img');
  if (icone) icone.src = `./assets/img/Icn/${sauve ? 'valide' : 'Enregistrer'}.png`;
  const texte = document.getElementById('pauseSaveLabel');
  if (texte) texte.textContent = sauve ? 'Enregistré' : 'Enregistrer';
}
