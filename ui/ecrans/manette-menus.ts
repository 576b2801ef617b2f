// The one reader of the gamepad in menus, and what happens when it is unplugged.

import { creeAppuis } from '../../commandes/appuis';
import { type Ecran, ecranDevant } from '../../commandes/devant';
import { etatManette } from '../../commandes/manette';
import { applyPadGlyphs } from '../../commandes/pad-glyphes';
import { lacheLesTouches } from '../../commandes/touches';
import { pauseAuto } from './pause-actions';
import { toggleFullscreen } from './reglages';

export const reglages = {
  /** Unplugging the pad that is being read pauses the game. */
  ENABLE_PAUSE_MANETTE: true,
};

const appuis = creeAppuis();
let precedent: Ecran | undefined;

/** Once an image: hands the presses to the screen in front. */
export function pollMenuPad(): void {
  const devant = ecranDevant();
  // The press that opened or closed a screen must not act in the next one.
  if (devant !== precedent) appuis.retient();
  precedent = devant;
  if (!appuis.lit(undefined, devant?.gardeManche) || !devant) return;
  if (!devant.gardeY && appuis.presse('y')) toggleFullscreen();
  devant.manette?.(appuis);
}

function perdue(e: GamepadEvent): void {
  applyPadGlyphs();
  if (!reglages.ENABLE_PAUSE_MANETTE || e.gamepad.index !== etatManette.padActifIdx) return;
  etatManette.padActifIdx = -1;
  lacheLesTouches();
  pauseAuto();
  console.log(`[pause] la manette lue (index ${e.gamepad.index}) s'est débranchée`);
}

export function manetteInstalle(): void {
  window.addEventListener('gamepadconnected', applyPadGlyphs);
  window.addEventListener('gamepaddisconnected', perdue);
  applyPadGlyphs();
}
