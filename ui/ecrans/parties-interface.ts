// Status line and actions under the list of saved games: into a file, out of a file, back from a
// deletion or from the last import.
import { element } from '../../commun/elements';
import { muet } from '../../commun/muet';
import { ARCHIVE_MAX, type ArchiveParties, litArchive } from '../../modes/progres/archive-parties';
import {
  archiveAvantImport,
  CLE_AVANT_IMPORT,
  creeAnnulationParties,
  creeArchive,
  DELAI_ANNULATION_MS,
  importeArchive,
} from '../../modes/progres/parties-portables';
import { ErreurParties, type Partie, type Stockage } from '../../modes/progres/sauvegarde-locale';

export interface ContexteGestion {
  stockage(): Stockage;
  /** The stored list; throws when it can't be read. */
  lit(): Partie[];
  /** False when the list couldn't be stored. */
  ecrit(parties: Partie[]): boolean;
  /** `premiere`: the actions are new, and the first of them is what the player came for. */
  redessine(premiere?: boolean): void;
  /** Selects this game at the next drawing. */
  choisit(id: number): void;
  /** The saved games have changed. */
  rafraichit(): void;
  /** False stops an export. */
  avantExport(): boolean;
  /** After it the game starts anew on what was imported. */
  apresImport(): Promise<void>;
}

export interface GestionParties {
  /** A file is being read or imported: the list waits. */
  bloque(): boolean;
  /** Says something in the status line, unless it asks about an import. */
  annonce(texte: string): void;
  efface(id: number): void;
  annule(): void;
  /** The screen closes: forgets message and proposal, not the undo. */
  ferme(): void;
  /** Runs the action of row `i`. */
  active(i: number): void;
  /** Adds status line and action rows to the list, where they show however long it is. */
  peint(liste: HTMLElement): void;
}

const TROP_GROS = 'Fichier trop volumineux (2 Mo maximum)';

/** Time for the browser to fetch what it downloads. */
const LIEN_MS = 10_000;

interface Action {
  id: string;
  libelle: string;
  action(): void;
}

type Enregistre = (options: object) => Promise<FileSystemFileHandle>;

/** Lets the player say where the file goes; null when there is no such dialog here. */
async function demandeOu(nom: string, texte: string): Promise<string | null> {
  const { showSaveFilePicker } = window as { showSaveFilePicker?: Enregistre };
  if (!showSaveFilePicker) return null;
  const types = [{ description: 'Parties Crivane', accept: { 'application/json': ['.json'] } }];
  try {
    const fichier = await showSaveFilePicker.call(window, { suggestedName: nom, types });
    const flux = await fichier.createWritable();
    await flux.write(texte);
    // Only now does the file hold the text.
    await flux.close();
    return `Parties enregistrées dans «\u00a0${fichier.name}\u00a0».`;
  } catch (e) {
    if (e instanceof DOMException && e.name === 'AbortError') return 'Export annulé.';
    // A gamepad's button, for one, may open no dialog.
    muet(e, 'parties-interface:enregistrer-sous');
    return null;
  }
}

function telecharge(nom: string, texte: string): string {
  const lien = document.createElement('a');
  lien.href = URL.createObjectURL(new Blob([texte], { type: 'application/json' }));
  lien.download = nom;
  lien.click();
  setTimeout(() => URL.revokeObjectURL(lien.href), LIEN_MS);
  return `Fichier «\u00a0${nom}\u00a0» placé dans tes téléchargements.`;
}

export function creeGestionParties(ctx: ContexteGestion): GestionParties {
  const annulation = creeAnnulationParties(ctx);
  let message = '';
  let proposition: ArchiveParties | null = null;
  let occupe = false;

  function dit(texte: string, premiere = false): void {
    message = texte;
    ctx.redessine(premiere);
  }

  async function tente(fn: () => unknown): Promise<void> {
    try {
      await fn();
    } catch (e) {
      muet(e, 'parties-interface');
      occupe = false;
      // Any other failure speaks the browser's language.
      dit(e instanceof ErreurParties ? e.message : 'Opération impossible');
    }
  }

  const choix = document.createElement('input');
  choix.type = 'file';
  choix.accept = '.json,application/json';
  choix.hidden = true;
  choix.addEventListener('change', () => {
    const fichier = choix.files?.[0];
    if (fichier) void tente(() => lisFichier(fichier));
    // The same file can be chosen again.
    choix.value = '';
  });
  document.body.append(choix);

  async function lisFichier(fichier: File): Promise<void> {
    occupe = true;
    dit('Lecture du fichier…');
    if (fichier.size > ARCHIVE_MAX) throw new ErreurParties(TROP_GROS);
    propose(litArchive(await fichier.text()));
  }

  function propose(archive: ArchiveParties): void {
    occupe = false;
    proposition = archive;
    const n = archive.donnees.saves.length;
    dit(
      `${n} partie(s) à importer. Les parties actuelles seront remplacées\u00a0; une copie permettra de revenir en arrière.`,
      true,
    );
  }

  async function confirme(): Promise<void> {
    occupe = true;
    dit('Import en cours…');
    // Where there is no room for it, the proposal stays: the file needn't be chosen again.
    importeArchive(ctx.stockage(), proposition);
    proposition = null;
    annulation.oublie();
    dit('Parties importées. Réouverture du jeu…');
    await ctx.apresImport();
  }

  async function exporte(): Promise<void> {
    if (!ctx.avantExport()) return;
    const texte = JSON.stringify(creeArchive(ctx.stockage()));
    if (new Blob([texte]).size > ARCHIVE_MAX) throw new ErreurParties(TROP_GROS);
    const nom = `crivane-${new Date().toISOString().slice(0, 10)}.json`;
    dit((await demandeOu(nom, texte)) ?? telecharge(nom, texte));
  }

  function importe(): void {
    if (navigator.userActivation?.isActive === false) {
      dit('Choisis le fichier avec la souris ou la touche Entrée.');
    } else choix.click();
  }

  function revient(): void {
    const archive = archiveAvantImport(ctx.stockage());
    if (archive) propose(archive);
  }

  function annule(): void {
    if (occupe || proposition) return;
    void tente(() => {
      const rendue = annulation.annule();
      if (rendue === undefined) return;
      ctx.choisit(rendue);
      ctx.rafraichit();
      dit('Partie restaurée.');
    });
  }

  function ferme(): void {
    if (occupe) return;
    proposition = null;
    message = '';
  }

  function renonce(): void {
    ferme();
    ctx.redessine();
  }

  const rang = (id: string, libelle: string, fn: () => unknown): Action => {
    return { id, libelle, action: () => void tente(fn) };
  };

  function actions(): Action[] {
    if (proposition) {
      return [
        rang('confirmer', 'Importer ces parties', confirme),
        rang('annuler-import', 'Annuler l’import', renonce),
      ];
    }
    const liste = [
      rang('exporter', 'Exporter mes parties', exporte),
      rang('importer', 'Importer un fichier', importe),
    ];
    if (annulation.disponible()) {
      liste.unshift(rang('annuler-suppression', 'Annuler la suppression', annule));
    }
    if (ctx.stockage().getItem(CLE_AVANT_IMPORT)) {
      liste.push(rang('avant-import', 'Revenir avant le dernier import', revient));
    }
    return liste;
  }

  /** As they were last drawn: what the player sees is what he gets. */
  let rangees: Action[] = [];

  return {
    bloque: () => occupe,
    annonce(texte) {
      if (!occupe && !proposition) dit(texte);
    },
    annule,
    efface(id) {
      if (occupe || proposition) return;
      void tente(() => {
        if (!annulation.efface(id)) return;
        ctx.rafraichit();
        dit('Partie supprimée. Annulation possible pendant 10 secondes.');
        setTimeout(() => {
          if (!annulation.disponible() && !proposition && !occupe) dit('');
        }, DELAI_ANNULATION_MS + 20);
      });
    },
    ferme,
    active(i) {
      if (!occupe) rangees[i]?.action();
    },
    peint(liste) {
      const pied = element('div', 'svPied');
      if (message) {
        const ligne = element('div', '', message);
        ligne.id = 'savesMessage';
        ligne.setAttribute('role', 'status');
        pied.append(ligne);
      }
      rangees = actions();
      for (const { id, libelle } of rangees) {
        const bouton = document.createElement('button');
        bouton.type = 'button';
        bouton.className = 'svRow svAction';
        bouton.dataset.action = id;
        bouton.disabled = occupe;
        bouton.textContent = libelle;
        pied.append(bouton);
      }
      liste.append(pied);
    },
  };
}
