// First script of the page. It runs without the game and says, in French, why nothing starts.
// An ordinary script: whatever the game module does, this one has already run.

import { fenetreJoueur } from '../../commun/mode-auteur';

const ENABLE_BOOT_GUARD = true;

/** An error during loading is fatal when the bar stands still for so long afterwards. */
const ATTENTE_MS = 3000;

declare global {
  interface Window {
    /** Ends the start: nothing but this screen is left. By itself it says how to try again. */
    __crivaneBootGuard?: (titre: string, detail?: string) => void;
  }
}

function saitDessiner(): boolean {
  try {
    const toile = document.createElement('canvas');
    const gl = (toile.getContext('webgl2') ??
      toile.getContext('webgl') ??
      toile.getContext('experimental-webgl')) as WebGLRenderingContext | null;
    // Engines cap the number of live contexts: this one must not take the game's place.
    gl?.getExtension('WEBGL_lose_context')?.loseContext();
    return gl !== null;
  } catch {
    return false;
  }
}

function ligne(classe: string, texte: string): HTMLElement {
  const el = document.createElement('div');
  el.className = classe;
  el.textContent = texte;
  return el;
}

const REESSAYER = fenetreJoueur(location)
  ? 'Réessaie. Si l’écran revient, ferme le jeu et relance-le.'
  : 'Recharge la page (Ctrl + F5). Si l’écran revient, essaie un autre navigateur ou un autre appareil.';

/** In the player's window there is no browser to change. */
const SANS_3D: [string, string] = fenetreJoueur(location)
  ? [
      'Cet ordinateur n’arrive pas à afficher la 3D.',
      'Mets à jour le pilote de la carte graphique, puis relance Crivane.',
    ]
  : [
      'Ton navigateur ne peut pas afficher la 3D.',
      'Crivane a besoin de la 3D (WebGL). Essaie Chrome, Edge ou Firefox à jour, et vérifie dans leurs réglages que l’accélération graphique (ou matérielle) est bien activée. Sur un ordinateur d’entreprise, elle est parfois désactivée par l’administrateur.',
    ];

/** The player's window has no key that loads the page anew. */
function reessaie(): HTMLElement {
  const bouton = document.createElement('button');
  bouton.className = 'tbtn';
  bouton.textContent = 'Réessayer';
  bouton.onclick = () => location.reload();
  return bouton;
}

function garde(overlay: HTMLElement): void {
  let shown = false;

  function fatal(titre: string, detail = REESSAYER): void {
    if (shown) return;
    shown = true;
    overlay.hidden = false;
    overlay.classList.remove('is-hidden');
    const panneau = ligne('loadingFatal', '');
    panneau.id = 'loadingPanel';
    panneau.append(
      ligne('loadingTitle', 'Crivane'),
      ligne('fatalTitre', titre),
      ligne('fatalDetail', detail),
    );
    overlay.replaceChildren(panneau);
    if (!fenetreJoueur(location)) return;
    const bouton = reessaie();
    panneau.append(bouton);
    bouton.focus();
  }

  const stillLoading = (): boolean => !overlay.hidden && !overlay.classList.contains('is-hidden');
  const avancement = (): string => overlay.textContent ?? '';

  // A bar that moves on after the error is a start that lives: ask again later.
  function armerFilet(): void {
    const avant = avancement();
    setTimeout(() => {
      if (shown || !stillLoading()) return;
      if (avancement() !== avant) return armerFilet();
      fatal('Le jeu n’a pas réussi à se lancer.');
    }, ATTENTE_MS);
  }

  window.__crivaneBootGuard = fatal;
  if (!saitDessiner()) {
    fatal(...SANS_3D);
    return;
  }
  // On the way down: what can't be loaded says so to its own element alone. A picture isn't missed.
  window.addEventListener(
    'error',
    (e) => {
      if (e.message || e.target instanceof HTMLScriptElement) armerFilet();
    },
    true,
  );
  window.addEventListener('unhandledrejection', armerFilet);
}

const overlay = document.getElementById('loadingOverlay');
if (ENABLE_BOOT_GUARD && overlay) garde(overlay);
