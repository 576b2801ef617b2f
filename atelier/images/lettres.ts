// Letters of the game's signs, cut with straight strokes.

export type Point = [number, number];
/**
 * A closed ring whose first point isn't repeated at the end. `rebords` in logo.ts joins the last
 * point to the first itself, and a repeated one would cut a run of snow there.
 */
export type Contour = Point[];

/**
 * Reads 'x,y' pairs parted by exactly one space; a double space would yield a point without y. The
 * width `l` is given, not measured: E has 66.
 */
const lis = (l: number, ...contours: string[]) => ({
  l,
  contours: contours.map((c) => c.split(' ').map((p): Point => p.split(',').map(Number) as Point)),
});

/** 100 units high, from the top at y = 0. The first contour is the body, others are holes. */
export const LETTRES: Record<string, { l: number; contours: Contour[] }> = {
  C: lis(
    80,
    '24,0 60,0 80,17 80,39 52,39 52,31 47,27 35,27 29,33 29,67 35,73 47,73 52,69 52,61 80,61 80,83 60,100 24,100 0,79 0,21',
  ),
  R: lis(
    80,
    '0,0 56,0 76,16 76,46 64,58 80,100 48,100 37,67 29,67 29,100 0,100',
    '29,25 29,45 42,45 47,41 47,29 42,25',
  ),
  I: lis(30, '0,0 30,0 30,100 0,100'),
  V: lis(90, '0,0 32,0 45,58 58,0 90,0 62,100 28,100'),
  A: lis(92, '30,0 62,0 92,100 60,100 56,83 36,83 32,100 0,100', '46,31 40,60 52,60'),
  N: lis(80, '0,0 28,0 51,46 51,0 80,0 80,100 52,100 29,54 29,100 0,100'),
  D: lis(78, '0,0 54,0 78,22 78,78 54,100 0,100', '29,26 29,74 43,74 49,68 49,32 43,26'),
  P: lis(
    76,
    '0,0 56,0 76,17 76,52 57,68 29,68 29,100 0,100',
    '29,25 29,45 42,45 47,41 47,29 42,25',
  ),
  T: lis(74, '0,0 74,0 74,27 52,27 52,100 22,100 22,27 0,27'),
  O: lis(
    84,
    '24,0 60,0 84,21 84,79 60,100 24,100 0,79 0,21',
    '35,26 29,33 29,67 35,74 49,74 55,67 55,33 49,26',
  ),
  U: lis(80, '0,0 29,0 29,67 35,74 45,74 51,67 51,0 80,0 80,79 57,100 23,100 0,79'),
  Z: lis(74, '2,0 74,0 74,25 38,74 74,74 74,100 0,100 0,75 36,26 2,26'),
  L: lis(66, '0,0 29,0 29,74 66,74 66,100 0,100'),
  H: lis(80, '0,0 29,0 29,37 51,37 51,0 80,0 80,100 51,100 51,63 29,63 29,100 0,100'),
  E: lis(66, '0,0 64,0 64,26 29,26 29,38 58,38 58,61 29,61 29,74 66,74 66,100 0,100'),
};

/** A word as one SVG path, 100 units high, with its width. An acute accent may follow a letter. */
export function mot(texte: string, ecart = 12): { d: string; l: number } {
  let x = 0;
  let d = '';
  const trace = (c: Contour) => {
    d += `M${c.map(([px, py]) => `${px + x} ${py}`).join('L')}z`;
  };
  // NFD splits É into E and U+0301, so the table needs only bare capitals. A sign it lacks, even a
  // space, throws.
  for (const signe of texte.normalize('NFD')) {
    if (signe === '\u0301') {
      // The pen has already passed the letter, so go back by the width of an E, 66, plus the gap.
      // Over a wider letter such as A, 92, the accent would sit 26 too far right.
      x -= 66 + ecart;
      trace([
        [28, -12],
        [40, -36],
        [66, -36],
        [48, -12],
      ]);
      x += 66 + ecart;
      continue;
    }
    LETTRES[signe].contours.forEach(trace);
    x += LETTRES[signe].l + ecart;
  }
  // No gap after the last letter: 'TU' gives 74 + 12 + 80 = 166. An empty text gives -`ecart`.
  return { d, l: x - ecart };
}
