// Board of the avalanche signs. The upper half shows its front and its back, as one reads them; the
// lower half is the plain colour of its rim.
import { mot } from './lettres';

const JAUNE = '#ffc928';
const NOIR = '#15161c';
const RIVE = '#e9eaee';
const COTE = 512;

/** The disc touches the borders of its quarter. */
function face(x: number): string {
  const { d, l } = mot('AVALANCHE', 10);
  const k = 300 / l;
  const lettres = `<path transform="translate(106 346) scale(${k.toFixed(4)} .56)" d="${d}" fill="${NOIR}" fill-rule="evenodd"/>`;
  // A steep slope, and three blocks that slide down it toward somebody's feet.
  const bloc = (bx: number, by: number, c: number, a: number): string =>
    `<rect x="${-c / 2}" y="${-c / 2}" width="${c}" height="${c}" rx="${c / 7}" transform="translate(${bx} ${by}) rotate(${a})" fill="${NOIR}"/>`;
  const blocs = bloc(206, 128, 46, 20) + bloc(284, 168, 62, 48) + bloc(372, 238, 74, 12);
  return `<g transform="translate(${x} 0)"><circle cx="256" cy="256" r="262" fill="${NOIR}"/><circle cx="256" cy="256" r="228" fill="${JAUNE}"/><path d="M84 150L128 110L402 318H84z" fill="${NOIR}"/>${blocs}${lettres}</g>`;
}

export function panneauAvalanche(): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${2 * COTE} ${2 * COTE}"><rect width="${2 * COTE}" height="${2 * COTE}" fill="${RIVE}"/>${face(0)}${face(COTE)}<rect y="${COTE}" width="${2 * COTE}" height="${COTE}" fill="${RIVE}"/></svg>`;
}
