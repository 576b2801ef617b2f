// Pictures of the gamepad's buttons, in the family of the pad in use. Hints and close buttons
// switch between keyboard and gamepad with it.
import { padChoisi } from './manette';

const ICONES = './assets/img/Icn/';

/** Action of a hint (`data-g`): picture for Xbox pads, picture for PlayStation pads. */
export const PAD_GLYPHES: Record<string, [xbox: string, playstation: string]> = {
  tourner: ['Xbox/Tourner.svg', 'Playstation/direction-L.svg'],
  pomper: ['Xbox/Pomper.svg', 'Playstation/direction-R.svg'],
  freiner: ['Xbox/left-joystick-down.svg', 'Xbox/left-joystick-down.svg'],
  rb: ['Xbox/right-bumper.svg', 'Playstation/outline-R1.svg'],
  lb: ['Xbox/left-bumper.svg', 'Playstation/outline-L1.svg'],
  lt: ['Xbox/left-trigger.svg', 'Playstation/outline-L2.svg'],
  rt: ['Xbox/right-trigger.svg', 'Playstation/outline-R2.svg'],
  menu: ['Xbox/menu.svg', 'Playstation/plain-small-option.svg'],
  a: ['Xbox/a-filled-green.svg', 'Playstation/outline-blue-cross.svg'],
  b: ['Xbox/b-filled%20red.svg', 'Playstation/outline-red-circle.svg'],
  y: ['Xbox/y-filled-yellow.svg', 'Playstation/outline-green-triangle.svg'],
  dpad: ['Xbox/dpad.svg', 'Xbox/dpad.svg'],
  ls: ['Xbox/left-joystick-all.svg', 'Xbox/left-joystick-all.svg'],
  x: ['Xbox/x-filled-blue.svg', 'Playstation/outline-purple-square.svg'],
  view: ['Xbox/view.svg', 'Playstation/outline-share.svg'],
};

export function hasPad(): boolean {
  return padChoisi() !== null;
}

/** Family of the pad in use; Xbox letters for any that doesn't say otherwise. */
export function padBrand(): 'xbox' | 'playstation' {
  const id = padChoisi()?.id ?? '';
  return /054c|dualsense|dualshock|playstation/i.test(id) ? 'playstation' : 'xbox';
}

/** Call it when a pad comes or goes, and when a screen with hints opens. */
export function applyPadGlyphs(): void {
  const famille = padBrand() === 'playstation' ? 1 : 0;
  for (const img of document.querySelectorAll<HTMLImageElement>('img.padGlyph')) {
    const fichier = PAD_GLYPHES[img.dataset.g ?? '']?.[famille];
    if (fichier) img.src = ICONES + fichier;
  }
  updateCloseAffordance();
}

/** Shows what belongs to the keyboard, or what belongs to the pad. */
export function updateCloseAffordance(): void {
  const pad = hasPad();
  for (const el of document.querySelectorAll<HTMLElement>('.icX, .kbdOnly')) el.hidden = pad;
  for (const el of document.querySelectorAll<HTMLElement>('.icPad, .padOnly')) el.hidden = !pad;
  for (const el of document.querySelectorAll('.icPad')) {
    el.parentElement?.classList.toggle('padmode', pad);
  }
}
