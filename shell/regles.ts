// What the window refuses, whichever program draws it.
import { adresseDuJeu } from './fichiers';

/** Players never see the frame counter. */
export const CSS_JOUEUR = '#fpsBox { display: none !important; }';

/** The game compiles its shaders in one go. Where that takes long, the browser would take the card
 * for hung, end what draws, and after two such times refuse to draw again: a white window. */
export const OPTIONS_CARTE = [
  '--disable-gpu-watchdog',
  '--disable-domain-blocking-for-3d-apis',
  // Without a card, each shader would be worked out anew whenever something else was drawn before it.
  '--disable-angle-features=supportsVertexInputDynamicState',
  // Laptops with two cards would draw with the weak one.
  '--force_high_performance_gpu',
];

/** By itself the browser puts what a page stores on the disk five seconds later, or minutes later once
 * much was written, and forgets the rest when its window closes. */
export const OPTIONS_PARTIES = ['--enable-aggressive-domstorage-flushing'];

/** Electron's window ends so once it has said why no window can open: another program wouldn't help. */
export const CODE_REFUS = 73;

export interface Frappe {
  key: string;
  shift?: boolean;
  control?: boolean;
  meta?: boolean;
  alt?: boolean;
}

/** Keys that would open developer tools; they never reach the page. */
export function toucheRefusee({ key, shift, control, meta }: Frappe): boolean {
  const touche = key.toLowerCase();
  if (touche === 'f12') return true;
  return !!shift && (!!control || !!meta) && ['i', 'j', 'c'].includes(touche);
}

/** Keys with which a browser would do something of its own: reload, close, search, zoom… `ecrit`:
 * the player is typing into a field. It runs inside the page too, so it uses nothing around it. */
export function toucheDuNavigateur(
  { key, shift, control, meta, alt }: Frappe,
  ecrit: boolean,
): boolean {
  const touche = key.toLowerCase();
  // The system's own ways to leave stay the player's.
  if ((alt && touche === 'f4') || (meta && /^[qhm]$/.test(touche))) return false;
  // Tab leads out of the page, which pauses the game, or to buttons behind the panel in front.
  if (/^(f\d+|tab|browser\w+)$/.test(touche)) return true;
  if (touche === 'escape') return !!shift;
  if (!control && !meta && !alt) return false;
  if (!ecrit) return true;
  // Alt writes the characters that a keyboard has no key for.
  if (alt && /^[^a-z0-9]$/.test(touche)) return false;
  return !/^([acvxyz]|arrow\w+|home|end|backspace|delete|insert)$/.test(touche);
}

/** The page may only move within the game. */
export const navigationPermise = adresseDuJeu;
