// Clears the tracks at a start.
import { gerbeRaz } from '../gerbe/gerbe-jeu';

/** Neutral: no track. Snow that flew or lay around the rider is gone already. */
export function resetTrace(): void {
  gerbeRaz();
}
