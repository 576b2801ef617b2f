// The quick-settings panel (F9): what an author changes between two runs. Its library loads with it.
import type { Controller, GUI } from 'lil-gui';
import { clampv } from '../commun/calcul';
import { modeAuteurActif } from '../commun/mode-auteur';
import { muet } from '../commun/muet';
import { contexteConsole } from './contexte-console';
import { type Commandes, mot, oui, prend } from './prend';
import { ACTIONS_RAPIDES, REGLAGES_RAPIDES, type ReglageRapide } from './reglages-rapides';

interface PanneauRapide {
  gui: GUI;
  lignes: Controller[];
}

let panneau: Promise<PanneauRapide> | null = null;
let ouvert: PanneauRapide | null = null;
let suivi = false;

/** Within the setting's range; what is no number becomes its least. */
export function borne({ min, max }: Partial<ReglageRapide>, v: number | boolean): number | boolean {
  if (min === undefined || max === undefined) return v;
  return clampv(Number.isFinite(Number(v)) ? Number(v) : min, min, max);
}

function lie(gui: GUI, r: ReglageRapide): Controller {
  const { key, label, liste, min, max, step } = r;
  const lien = {
    get [key]() {
      return r.get();
    },
    set [key](v: number | boolean) {
      try {
        r.set(borne(r, v));
      } catch (e) {
        muet(e, `panneau-rapide:${key}`);
      }
    },
  };
  return (liste ? gui.add(lien, key, liste) : gui.add(lien, key, min, max, step)).name(label);
}

async function construit(): Promise<PanneauRapide> {
  const { GUI } = await import('lil-gui');
  const gui = new GUI({ title: 'Crivane - dev', width: 300 });
  Object.assign(gui.domElement.style, { top: '10px', right: '10px', zIndex: '99999' });
  const reglages = gui.addFolder('Reglages rapides');
  const lignes = REGLAGES_RAPIDES.map((r) => lie(reglages, r));
  const actions = gui.addFolder('Actions');
  const fermer = { title: 'Fermer le panneau', run: () => montre(false) };
  for (const { title, run } of [...ACTIONS_RAPIDES, fermer]) {
    const fait = (): void => {
      try {
        run();
      } catch (e) {
        muet(e, `panneau-rapide:${title}`);
      }
    };
    actions.add({ fait }, 'fait').name(title);
  }
  gui.hide();
  return { gui, lignes };
}

function montre(on: boolean): void {
  ouvert?.gui.show(on);
}

/** Whatever changes a setting, the panel shows it. A field in use is left to its author. */
function suit(): void {
  for (const ligne of ouvert!.lignes) {
    if (!ligne.domElement.contains(document.activeElement)) ligne.updateDisplay();
  }
}

const visible = (): boolean => !!ouvert && !ouvert.gui._hidden;

const MONTRE: unknown[] = [true, 'ouvre', 'show'];
const CACHE: unknown[] = [false, 'ferme', 'cache'];

/** Shows, hides or destroys the panel; without an order, the other of the first two. */
export async function panneauRapideDev(ordre?: unknown) {
  if (!modeAuteurActif()) return { visible: false, note: 'reserve au mode auteur' };
  if (ordre === 'detruit' || ordre === 'dispose') {
    (await panneau)?.gui.destroy();
    panneau = ouvert = null;
    return { visible: false, note: 'panneau detruit' };
  }
  if (!panneau) {
    panneau = construit();
    // A library that didn't come may come the next time.
    panneau.catch(() => {
      panneau = null;
    });
  }
  ouvert = await panneau;
  if (!suivi)
    contexteConsole.chaqueImage({ nom: 'auteur:panneau-rapide', si: visible, fait: suit });
  suivi = true;
  montre(MONTRE.includes(ordre) || (!CACHE.includes(ordre) && !visible()));
  return { visible: visible(), raccourci: 'F9', console: '__M.panneauRapide()' };
}

export const commandes = {
  panneauRapide: prend(
    [[oui], [mot('ouvre', 'ferme', 'cache', 'show', 'detruit', 'dispose')]],
    panneauRapideDev,
  ),
} satisfies Commandes;
