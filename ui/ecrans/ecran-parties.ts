// Saves screen: resume, rename or delete a saved game, or start anew. Opened from the title.
import { etatJeu } from '../../commun/etat-jeu';
import { getSaves, setSaves } from '../../modes/progres/parties';
import { litParties, PARTIES_MAX } from '../../modes/progres/sauvegarde-locale';
import { applyPadGlyphs } from '../commandes/pad-glyphes';
import { _hiFollow } from './cadre-selection';
import { type Ecran, joueTouche, type Touches } from './devant';
import { _titlePlayResume } from './lancement';
import { creeGestionParties, type GestionParties } from './parties-interface';
import { ligneHtml, nommeParties, renommePartie } from './parties-liste';

/** Rows: the saved games, the new game, then the actions. */
let _savesSel = 0;
/** Game whose name is being written; the list then waits. */
let _savesRen: number | null = null;

let _gestionParties: GestionParties | undefined;

/** The one keeper of deletions and messages of this screen. */
export function gestionParties(): GestionParties {
  _gestionParties ??= creeGestionParties({
    lit: () => litParties(localStorage),
    ecrit: setSaves,
    redessine: () => {
      if (etatJeu._savesOpen) renderSaves();
    },
  });
  return _gestionParties;
}

export function _msgPartiesPleines(): string {
  return `Tu as déjà ${PARTIES_MAX} parties\u00a0: supprime-en une pour en commencer une nouvelle.`;
}

const liste = (): HTMLElement | null => document.getElementById('savesList');
const rangs = (): HTMLElement[] => [...(liste()?.querySelectorAll<HTMLElement>('.svRow') ?? [])];

export function openSaves(): void {
  etatJeu._savesOpen = true;
  _savesSel = 0;
  _savesRen = null;
  const parties = getSaves();
  if (nommeParties(parties)) setSaves(parties);
  montre();
  renderSaves();
  applyPadGlyphs();
}

/** Stays open while a name is being written. */
export function closeSaves(): void {
  if (_savesRen !== null) return;
  gestionParties().ferme();
  etatJeu._savesOpen = false;
  montre();
}

function montre(): void {
  const ecran = document.getElementById('savesModal');
  if (ecran) ecran.style.display = etatJeu._savesOpen ? 'flex' : 'none';
}

function renderSaves(): void {
  const boite = liste();
  if (!boite) return;
  const parties = getSaves();
  boite.replaceChildren(
    ...parties.map((p, i) => ligneHtml(p, { sel: i === _savesSel, edition: p.id === _savesRen })),
    ligneNouvelle(_savesSel === parties.length),
  );
  gestionParties().peint(boite);
  _savesSel = Math.min(_savesSel, rangs().length - 1);
  _hiFollow(boite, () => rangs()[_savesSel]);
}

function ligneNouvelle(sel: boolean): HTMLElement {
  const ligne = document.createElement('button');
  ligne.type = 'button';
  ligne.className = sel ? 'svRow svNew sel' : 'svRow svNew';
  const icone = new Image();
  icone.src = './assets/img/Icn/Ajouter.png';
  icone.alt = '';
  ligne.append(icone, 'Nouvelle partie');
  return ligne;
}

export function savesNav(d: number): void {
  if (_savesRen !== null) return;
  const n = rangs().length;
  _savesSel = (_savesSel + d + n) % n;
  renderSaves();
  rangs()[_savesSel]?.scrollIntoView({ block: 'nearest' });
}

/** Resumes, starts anew or runs an action: what the selected row says. */
export function savesActivate(): void {
  if (_savesRen !== null) return;
  const parties = getSaves();
  const partie = parties[_savesSel] ?? null;
  if (_savesSel > parties.length) {
    gestionParties().active(_savesSel - parties.length - 1);
  } else if (!partie && parties.length >= PARTIES_MAX) {
    gestionParties().annonce(_msgPartiesPleines());
  } else {
    closeSaves();
    _titlePlayResume(partie);
  }
}

export function savesDelete(): void {
  const partie = getSaves()[_savesSel];
  if (partie && _savesRen === null) gestionParties().efface(partie.id);
}

/** Opens the name of the selected game for writing. */
export function savesRename(): void {
  const partie = getSaves()[_savesSel];
  if (!partie || _savesRen !== null) return;
  _savesRen = partie.id;
  renderSaves();
  const champ = liste()?.querySelector<HTMLInputElement>('.svNom');
  if (champ) ecoute(champ);
  else _savesRenFin();
}

function ecoute(champ: HTMLInputElement): void {
  champ.addEventListener('blur', () => _savesRenFin(champ.value));
  champ.addEventListener('keydown', (e) => {
    if (e.key === 'Enter' && !e.repeat) _savesRenFin(champ.value);
    if (e.key === 'Escape') _savesRenFin();
  });
  champ.focus();
  champ.select();
}

/** Ends the writing; without a name nothing changes. */
function _savesRenFin(nom?: string): void {
  if (_savesRen === null) return;
  const id = _savesRen;
  // First of all: redrawing takes the focus away, which ends the writing once more.
  _savesRen = null;
  const parties = getSaves();
  if (nom !== undefined && renommePartie(parties, id, nom)) setSaves(parties);
  renderSaves();
}

function annule(): void {
  gestionParties().annule();
}

const TOUCHES: Touches = {
  F2: savesRename,
  ArrowUp: () => savesNav(-1),
  ArrowDown: () => savesNav(1),
  Enter: savesActivate,
  Delete: savesDelete,
  Backspace: savesDelete,
  Escape: closeSaves,
};

export const ecranParties: Ecran = {
  installe: () => liste()?.addEventListener('click', clic),
  ouvert: () => etatJeu._savesOpen,
  gardeY: true,
  touche(e) {
    if (!(e.ctrlKey || e.metaKey) || e.key.toLowerCase() !== 'z') return joueTouche(TOUCHES, e);
    if (!e.repeat) annule();
    return true;
  },
  manette(appuis) {
    const dy = appuis.dy();
    if (dy) savesNav(dy);
    if (appuis.presse('a')) savesActivate();
    else if (appuis.presse('x')) savesDelete();
    else if (appuis.presse('b')) closeSaves();
  },
};

function clic(e: Event): void {
  const cible = e.target as Element;
  const i = rangs().findIndex((r) => r.contains(cible));
  if (i < 0 || _savesRen !== null) return;
  _savesSel = i;
  if (cible.closest('.svDel')) savesDelete();
  else if (cible.closest('.svRen')) savesRename();
  else savesActivate();
}
