// What the window refuses, whichever program draws it.
import { adresseDuJeu } from './fichiers';

/** Players never see the frame counter. */
export const CSS_JOUEUR = '#fpsBox { display: none !important; }';

export interface Frappe {
  key: string;
  shift?: boolean;
  control?: boolean;
  meta?: boolean;
}

/** Keys that would open developer tools; they never reach the page. */
export function toucheRefusee({ key, shift, control, meta }: Frappe): boolean {
  const touche = key.toLowerCase();
  if (touche === 'f12') return true;
  return !!shift && (!!control || !!meta) && ['i', 'j', 'c'].includes(touche);
}

/** The page may only move within the game. */
export const navigationPermise = adresseDuJeu;
