/*
 * Checks the plain arithmetic of tile shapes, anchors and addresses, without a renderer.
 */
import { expect, test } from 'vitest';
import { adresseTuileOmbre } from './ombre-tuile-url';
import { OT_FORMES, otAncre, otForme } from './ombres-tuiles-forme';

/** What the shader's text says of a tile, `d` away from the anchor. */
function glsl(texte: string, x: number, y: number): unknown {
  // The shape texts use just abs, comparisons and arithmetic, so they are valid JavaScript too and
  // run once _d and abs are passed in.
  return new Function('_d', 'abs', `return ${texte}`)({ x, y }, Math.abs);
}

test.each(Object.keys(OT_FORMES).map(Number))(
  'loader and shader agree on where the tiles of shape %i lie',
  (voisins) => {
    const { n, off, garde, couche, bords } = otForme(voisins);
    const axe = off.map(([x]) => x);
    expect([Math.min(...axe), Math.max(...axe) + 1]).toEqual(bords);
    expect(new Set(off.map(([, , c]) => c)).size).toBe(n);
    // Two tiles each way reach past the edge of each shape, so places that must be refused are
    // tried as well.
    for (let dx = -2; dx <= 2; dx++) {
      for (let dz = -2; dz <= 2; dz++) {
        const tenue = off.find(([x, z]) => x === dx && z === dz);
        expect(glsl(garde, dx, dz)).toBe(!!tenue);
        if (tenue) expect(glsl(couche, dx, dz)).toBe(tenue[2]);
      }
    }
  },
);

// 2499 lies at 7.998 and is clamped to 6, so that the block of four fits; -312.5 gives 3.5 and
// stays at 3, -468.75 gives 3.25 and steps back to 2. Shape 9 isn't clamped.
test.each([
  [4, -2500, 0],
  [4, 2499, 6],
  [4, -312.5, 3],
  [4, -468.75, 2],
  [9, -2600, -1],
])('shape %i is held around tile %i m from the summit', (voisins, x, attendu) => {
  expect(otAncre(voisins, x, 0, 625, 5000, 8)[0]).toBe(attendu);
});

test('a tile has the form that its descriptor gives it, and a new address after each bake', () => {
  const adresse = (fiche: Parameters<typeof adresseTuileOmbre>[1], x: number) =>
    adresseTuileOmbre('./assets/', fiche, x, 7, 'http://localhost/');
  const fiche = { v: 5, format: 'webp', formats: { '3,7': 'png' } };
  expect(adresse(fiche, 2)).toBe('http://localhost/assets/ombres-27.webp?t=5');
  expect(adresse(fiche, 3)).toBe('http://localhost/assets/ombres-37.png?t=5');
});
