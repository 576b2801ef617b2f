// Which screen is in front. It alone hears keys and gamepad; what it leaves goes to the game's
// own keys. The list of all screens stands in `ecrans.ts`.
import type { Appuis } from './appuis';

export interface Ecran {
  /** Its clicks, those of the buttons that open it among them. Once, when the page stands. */
  installe?(): void;
  /** Its own flag: nobody else decides whether it shows. */
  ouvert(): boolean;
  /** True when the key is used up: nothing else hears it. */
  touche?(e: KeyboardEvent): boolean;
  /** Once an image. What was held when the screen came must be released first. */
  manette?(appuis: Appuis): void;
  /** Reads Y itself; elsewhere Y is full screen. */
  gardeY?: boolean;
  /** Reads the left stick itself; elsewhere it counts as the cross. */
  gardeManche?: boolean;
  /** Hears keys even while the player writes in a field. */
  ecritAussi?: boolean;
}

let ecrans: readonly Ecran[] = [];

/** Takes the list of all screens, foremost first. Once. */
export function ecransPose(liste: readonly Ecran[]): void {
  ecrans = liste;
  for (const ecran of ecrans) ecran.installe?.();
}

/** None while a game loads or starts. */
export function ecranDevant(): Ecran | undefined {
  return ecrans.find((ecran) => ecran.ouvert());
}

export type Touches = Record<string, (() => unknown) | undefined>;

/** Does what a screen's table says for this key; held down, only arrows and pages go on if `repete`. */
export function joueTouche(touches: Touches, e: KeyboardEvent, repete = false): boolean {
  // By its name too: the keypad has an Enter and arrows of its own.
  const action = touches[e.code] ?? touches[e.key];
  if (!action) return false;
  if (!e.repeat || (repete && /^(Arrow|Page)/.test(e.key))) action();
  return true;
}
