// Held keys. The simulation reads them at every step; keys that act once are elsewhere.
import { muet } from '../commun/muet';

/** Keys by position code (`KeyA`, `ArrowLeft`): true while held. */
export const keys: Record<string, boolean | undefined> = {};

/** -1 while `a` is held, +1 while `b` is, 0 for both or none. */
export function ax(a: string, b: string): number {
  return (keys[b] ? 1 : 0) - (keys[a] ? 1 : 0);
}

/** The event goes to a field where the player writes. */
export function typingInField(e: Event): boolean {
  const cible = e.target as Partial<HTMLElement> | null;
  const nom = cible?.tagName;
  return (
    nom === 'INPUT' || nom === 'SELECT' || nom === 'TEXTAREA' || cible?.isContentEditable === true
  );
}

/** A key released while the window has no focus never says so: forget them all. */
export function lacheLesTouches(): void {
  try {
    for (const code of Object.keys(keys)) delete keys[code];
  } catch (e) {
    muet(e, 'touches:lache');
  }
}

/** Notes a released key, also in a text field. */
export function toucheLachee(e: KeyboardEvent): void {
  // A Mac never says which keys were let go while Cmd was held.
  if (e.key === 'Meta') lacheLesTouches();
  else keys[e.code] = false;
}
