// Clears the tracks at a start.
import { gerbeRaz } from '../gerbe/gerbe-jeu';
import { _chocs } from '../gerbe/neige-atterrissage';

/** Neutral: no track. Snow that flew or lay around the rider is gone already. */
export function resetTrace(): void {
  gerbeRaz();
  _chocs.length = 0;
}
