// Clears the tracks at a start.
import { gerbeRaz } from '../gerbe/gerbe-jeu';
import { chocs } from '../gerbe/neige-atterrissage';
import { oublieToile } from './toile';
import { oublieLigne } from './trace-lugeur';
import { trkL, trvL } from './traces-neige';

/** Forgets what the last ride threw up and left in the snow; prints and scars of others stay. */
export function resetTrace(): void {
  gerbeRaz();
  chocs.length = 0;
  oublieLigne();
  oublieToile(trvL);
  oublieToile(trkL);
}
