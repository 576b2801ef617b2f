// The figures of a start, and the cause of a burst of programs.
import { expect, test } from 'vitest';
import { clesChangees, type ImageDemarrage, resumeDemarrage } from './journal-demarrage';

/**
 * Only image 3 made programs, four of them, and each made one texture, so the sums over the images
 * can be told apart.
 */
const image = (i: number, ms: number): ImageDemarrage => ({
  i,
  ms,
  programmes: i === 3 ? 4 : 0,
  textures: 1,
  geometries: 0,
  tuiles: '',
  intro: 0,
});

// Since 7 and 240 share no factor, the durations are 1 to 240, each once and out of order: 120 and
// 121 lie in the middle, and 51 to 240 make 190 above 50 ms.
test('the median is the upper of the two in the middle, and the worst come first', () => {
  const images = Array.from({ length: 240 }, (_, i) => image(i, ((i * 7) % 240) + 1));
  const r = resumeDemarrage({ total: 5 }, images)!;
  expect(r).toMatchObject({
    mediane_ms: 121,
    images_de_plus_de_50ms: 190,
    programmes_compiles_apres_le_clic: 4,
    textures_envoyees: 240,
  });
  expect(r.pires.map(({ ms }) => ms)).toEqual([240, 239, 238, 237, 236, 235, 234, 233]);
  expect(resumeDemarrage({}, [])).toBeNull();
});

test('a new program is held against the older one of its name', () => {
  const programme = (name: string, cacheKey: string) => ({ name, cacheKey });
  // With rank 2 the last two are new: `chien` has no older namesake and gives no entry.
  const tous = [
    programme('neige', 'a,1,x'),
    programme('sapin', 'b'),
    programme('neige', 'a,2,x,z'),
    programme('chien', 'c'),
  ];
  expect(clesChangees(tous, 2)).toEqual([
    { matiere: 'neige', differences: ['1: 1 -> 2', '3: undefined -> z'] },
  ]);
});
