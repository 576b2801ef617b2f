// Cloth of the tall flags: with the word of a start on the left half of the picture, without it on the
// right half, for villages. Each half is 0.95 m wide from the mast and 3.4 m high; the cloth covers the
// part of it that lies inside its curved edge.
import { mot } from './lettres';

const [L, H] = [256, 1024];
const NUIT = '#1b2a5c';
const OR = '#ffc94a';

/** Free edge of the cloth at the share `s` of its height, in points from the mast. */
const bord = (s: number) => L * s ** 0.35 * Math.sqrt(Math.max(0, 1 - s ** 3));

export function oriflamme(): string {
  const parts = Array.from({ length: 41 }, (_, i) => i / 40);
  const lisere = parts.map((s) => `${(bord(s) - 9).toFixed(1)} ${(H * (1 - s)).toFixed(1)}`);
  // Chequers fill the top, where the cloth leans toward the rider.
  const cote = 44;
  const damier = Array.from({ length: 36 }, (_, i) => [i % 6, Math.floor(i / 6)])
    .filter(([x, y]) => (x + y) % 2 === 0)
    .map(([x, y]) => `<rect x="${x * cote}" y="${y * cote}" width="${cote}" height="${cote}"/>`);
  // One letter under the other, each in the middle of the cloth beside it.
  let y = 318;
  const lettres = [...'DÉPART'].map((lettre) => {
    const { d, l } = mot(lettre);
    y += lettre === 'É' ? 30 : 0;
    const x = bord(1 - (y + 40) / H) / 2 - 4;
    const trace = `<path transform="translate(${x - (l * 1.3) / 2} ${y}) scale(1.3 .78)" d="${d}"/>`;
    y += 96;
    return trace;
  });
  // A village has snow on its cloth.
  const flocons = [400, 530, 660, 780].map((y, i) => {
    const r = 44 - 7 * i;
    const x = bord(1 - y / H) / 2 - 4;
    const branches = [0, 60, 120].map(
      (a) => `<rect x="-5" y="${-r}" width="10" height="${2 * r}" transform="rotate(${a})"/>`,
    );
    return `<g transform="translate(${x} ${y})">${branches.join('')}</g>`;
  });
  const drap = (dessin: string[]) =>
    `<rect width="${L}" height="${H}" fill="${NUIT}"/><g fill="${OR}" fill-rule="evenodd">${dessin.join('')}</g><path d="M${lisere.join('L')}" fill="none" stroke="${OR}" stroke-width="18"/>`;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${2 * L} ${H}">${drap([...damier, ...lettres])}<svg x="${L}" width="${L}" height="${H}">${drap([...damier, ...flocons])}</svg></svg>`;
}
