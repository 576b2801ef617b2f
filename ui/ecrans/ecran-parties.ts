// Saves screen: resume, rename or delete a saved game, start anew, take all games into a file or out
// of one. Opened from the title.

import { type Ecran, joueTouche, type Touches } from '../../commandes/devant';
import { applyPadGlyphs } from '../../commandes/pad-glyphes';
import { etatJeu } from '../../etat/etat-jeu';
import { CHASSE_TOTAL, chasseCompte } from '../../modes/progres/etoiles-trouvees';
import {
  getSaves,
  lisParties,
  partieSauve,
  setSaves,
  writeSaveSlot,
} from '../../modes/progres/parties';
import { ligneHtml, nommeParties, renommePartie } from '../../modes/progres/parties-liste';
import { PARTIES_MAX } from '../../modes/progres/sauvegarde-locale';
import { hiFollow } from './cadre-selection';
import { clavierOuvre } from './clavier-manette';
import { titlePlayResume } from './lancement';
import { creeGestionParties, type GestionParties } from './parties-interface';

/** Rows: the saved games, the new game, then the actions. */
let _savesSel = 0;
/** Game whose name is being written; the list then waits. */
let _savesRen: number | null = null;

let _gestionParties: GestionParties | undefined;

/** The one keeper of deletions and messages of this screen. */
export function gestionParties(): GestionParties {
  _gestionParties ??= creeGestionParties({
    stockage: () => localStorage,
    lit: lisParties,
    ecrit: setSaves,
    redessine(premiere) {
      if (premiere) _savesSel = getSaves().length + 1;
      // A name that is being written keeps its field; the list is drawn when it is done.
      if (etatJeu.savesOpen && _savesRen === null) renderSaves();
    },
    choisit(id) {
      _savesSel = getSaves().findIndex((p) => p.id === id);
    },
    rafraichit: () => void partieSauve(),
    avantExport: () => !etatJeu.playing || writeSaveSlot(),
    async apresImport() {
      await partieSauve();
      location.reload();
    },
  });
  return _gestionParties;
}

export function msgPartiesPleines(): string {
  return `Tu as déjà ${PARTIES_MAX} parties\u00a0: supprime-en une pour en commencer une nouvelle.`;
}

/** The list waits: a name is being written, or a file read. */
const fige = (): boolean => _savesRen !== null || gestionParties().bloque();

const liste = (): HTMLElement | null => document.getElementById('savesList');
const rangs = (): HTMLElement[] => [...(liste()?.querySelectorAll<HTMLElement>('.svRow') ?? [])];

export function openSaves(): void {
  etatJeu.savesOpen = true;
  _savesSel = 0;
  _savesRen = null;
  const parties = getSaves();
  if (nommeParties(parties)) setSaves(parties);
  montre();
  renderSaves();
  applyPadGlyphs();
}

/** Stays open while a name is being written or a file read. */
export function closeSaves(): void {
  if (fige()) return;
  gestionParties().ferme();
  etatJeu.savesOpen = false;
  montre();
}

function montre(): void {
  const ecran = document.getElementById('savesModal');
  if (ecran) ecran.style.display = etatJeu.savesOpen ? 'flex' : 'none';
}

function renderSaves(): void {
  const boite = liste();
  if (!boite) return;
  const parties = getSaves();
  boite.replaceChildren(
    ...parties.map((p) =>
      ligneHtml(p, {
        edition: p.id === _savesRen,
        etoiles: chasseCompte(p.chasse),
        total: CHASSE_TOTAL,
      }),
    ),
    ligneNouvelle(),
  );
  gestionParties().peint(boite);
  _savesSel = Math.min(_savesSel, rangs().length - 1);
  rangs()[_savesSel].classList.add('sel');
  // The actions and what they say lie over the end of the list.
  const pied = boite.querySelector<HTMLElement>('.svPied')?.offsetHeight ?? 0;
  boite.style.scrollPaddingBottom = `${pied}px`;
  rangs()[_savesSel].scrollIntoView({ block: 'nearest' });
  hiFollow(boite, () => rangs()[_savesSel]);
}

function ligneNouvelle(): HTMLElement {
  const ligne = document.createElement('button');
  ligne.type = 'button';
  ligne.className = 'svRow svNew';
  const icone = new Image();
  icone.src = './assets/img/Icn/Ajouter.png';
  icone.alt = '';
  ligne.append(icone, 'Nouvelle partie');
  return ligne;
}

export function savesNav(d: number): void {
  if (fige()) return;
  const n = rangs().length;
  _savesSel = (_savesSel + d + n) % n;
  renderSaves();
}

/** To the next row on the same line: only actions stand side by side. */
function savesVoisine(d: number): void {
  const lignes = rangs();
  if (lignes[_savesSel + d]?.offsetTop === lignes[_savesSel].offsetTop) savesNav(d);
}

/** Resumes, starts anew or runs an action: what the selected row says. */
export function savesActivate(): void {
  if (fige()) return;
  const parties = getSaves();
  const partie = parties[_savesSel] ?? null;
  if (_savesSel > parties.length) {
    gestionParties().active(_savesSel - parties.length - 1);
  } else if (!partie && parties.length >= PARTIES_MAX) {
    gestionParties().annonce(msgPartiesPleines());
  } else {
    closeSaves();
    titlePlayResume(partie);
  }
}

export function savesDelete(): void {
  const partie = getSaves()[_savesSel];
  if (partie && _savesRen === null) gestionParties().efface(partie.id);
}

/** Opens the name of the selected game for writing; `pad`: with the gamepad. */
export function savesRename(pad = false): void {
  const partie = getSaves()[_savesSel];
  if (!partie || fige()) return;
  _savesRen = partie.id;
  renderSaves();
  const champ = liste()?.querySelector<HTMLInputElement>('.svNom');
  if (!champ) _savesRenFin();
  // However the keyboard closes, what was written is kept.
  else if (pad) clavierOuvre(champ, () => _savesRenFin(champ.value));
  else ecoute(champ);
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
  if (nom !== undefined && renommePartie(parties, id, nom) && setSaves(parties)) {
    void partieSauve();
  }
  renderSaves();
}

function annule(): void {
  gestionParties().annule();
}

const TOUCHES: Touches = {
  F2: () => savesRename(),
  ArrowUp: () => savesNav(-1),
  ArrowDown: () => savesNav(1),
  ArrowLeft: () => savesVoisine(-1),
  ArrowRight: () => savesVoisine(1),
  Enter: savesActivate,
  Delete: savesDelete,
  Backspace: savesDelete,
  Escape: closeSaves,
};

export const ecranParties: Ecran = {
  installe() {
    liste()?.addEventListener('click', clic);
    const voile = document.getElementById('savesModal');
    // Whoever leaves a name by a click beside the panel has only ended its writing.
    let figeait = false;
    voile?.addEventListener('mousedown', () => {
      figeait = fige();
    });
    voile?.addEventListener('click', (e) => {
      if (e.target === voile && !figeait) closeSaves();
    });
  },
  ouvert: () => etatJeu.savesOpen,
  gardeY: true,
  touche(e) {
    if (!(e.ctrlKey || e.metaKey) || e.key.toLowerCase() !== 'z') return joueTouche(TOUCHES, e);
    if (!e.repeat) annule();
    return true;
  },
  manette(appuis) {
    const dy = appuis.dy();
    const dx = appuis.dx();
    if (dy) savesNav(dy);
    else if (dx) savesVoisine(dx);
    if (appuis.presse('a')) savesActivate();
    else if (appuis.presse('x')) savesDelete();
    else if (appuis.presse('y')) savesRename(true);
    else if (appuis.presse('b')) closeSaves();
  },
};

function clic(e: Event): void {
  const cible = e.target as Element;
  const i = rangs().findIndex((r) => r.contains(cible));
  if (i < 0 || fige()) return;
  _savesSel = i;
  if (cible.closest('.svDel')) savesDelete();
  else if (cible.closest('.svRen')) savesRename();
  else savesActivate();
}
