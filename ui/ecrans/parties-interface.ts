// Status line and actions under the list of saved games: deletion, and its undo.
import { element } from '../../commun/elements';
import { muet } from '../../commun/muet';
import { creeAnnulationParties, DELAI_ANNULATION_MS } from '../../modes/progres/parties-portables';
import type { Partie } from '../../modes/progres/sauvegarde-locale';

export interface ContexteGestion {
  /** The stored list; throws when it can't be read. */
  lit(): Partie[];
  /** False when the list couldn't be stored. */
  ecrit(parties: Partie[]): boolean;
  redessine(): void;
}

export interface GestionParties {
  /** Says something in the status line. */
  annonce(texte: string): void;
  efface(id: number): void;
  annule(): void;
  /** The screen closes: forgets the message, not the undo. */
  ferme(): void;
  /** Runs the action of row `i`. */
  active(i: number): void;
  /** Adds status line and action rows to the list, where they show however long it is. */
  peint(liste: HTMLElement): void;
}

export function creeGestionParties(ctx: ContexteGestion): GestionParties {
  const annulation = creeAnnulationParties(ctx);
  let message = '';

  function annonce(texte: string): void {
    message = texte;
    ctx.redessine();
  }

  function tente(fn: () => void): void {
    try {
      fn();
    } catch (e) {
      muet(e, 'parties-interface');
      annonce((e instanceof Error && e.message) || 'Opération impossible');
    }
  }

  const annule = (): void =>
    tente(() => {
      if (annulation.annule()) annonce('Partie restaurée.');
    });

  const actions = (): { libelle: string; action: () => void }[] =>
    annulation.disponible() ? [{ libelle: 'Annuler la suppression', action: annule }] : [];

  return {
    annonce,
    annule,
    efface(id) {
      tente(() => {
        if (!annulation.efface(id)) return;
        annonce('Partie supprimée. Annulation possible pendant 10 secondes.');
        setTimeout(() => {
          if (!annulation.disponible()) annonce('');
        }, DELAI_ANNULATION_MS + 20);
      });
    },
    ferme() {
      message = '';
    },
    active: (i) => actions()[i]?.action(),
    peint(liste) {
      const pied = element('div', 'svPied');
      if (message) {
        const ligne = element('div', '', message);
        ligne.id = 'savesMessage';
        ligne.setAttribute('role', 'status');
        pied.append(ligne);
      }
      for (const { libelle } of actions()) {
        const rang = document.createElement('button');
        rang.type = 'button';
        rang.className = 'svRow svAction';
        rang.textContent = libelle;
        pied.append(rang);
      }
      if (pied.hasChildNodes()) liste.append(pied);
    },
  };
}
