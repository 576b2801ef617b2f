// Looks that the star hunt unlocks, one every ten stars.
import { etoilesAcquises } from './etoiles-trouvees';

export interface Apparence {
  key: string;
  name: string;
  /** Colour of the neon, and of the tile that offers it. */
  col: number;
  /** Stars that unlock it. */
  need: number;
  /** Picture of the sled; the day has none. */
  img?: string;
  /** Beside a neon colour, of which only one is worn, these two are switches of their own. */
  seul?: 'glass' | 'jour';
}

const IMAGES = './assets/img/Luges-neon/';

export const NEON_PALETTE: readonly Apparence[] = [
  { key: 'green', name: 'Vert', col: 0x36e05a, need: 10, img: `${IMAGES}luge-neon-vert.png` },
  { key: 'yellow', name: 'Jaune', col: 0xffdc2b, need: 20, img: `${IMAGES}luge-neon-jaune.png` },
  { key: 'pink', name: 'Rose', col: 0xff56c8, need: 30, img: `${IMAGES}luge-neon-rose.png` },
  {
    key: 'glass',
    name: 'Verre',
    col: 0xbfe6ff,
    need: 40,
    img: `${IMAGES}luge-vitre.png`,
    seul: 'glass',
  },
  { key: 'jour', name: 'Le jour', col: 0xffd98a, need: 50, seul: 'jour' },
];

export function neonUnlocked(key: string): boolean {
  const apparence = NEON_PALETTE.find((a) => a.key === key);
  return apparence !== undefined && etoilesAcquises() >= apparence.need;
}
