import { expect, test } from 'vitest';
import { adresseTuileOmbre, detacheTuileOmbre } from './ombre-tuile-url';
import { OT_FORMES, otAncre, otForme } from './ombres-tuiles-forme';

/** What the shader's text says of a tile, `d` away from the anchor. */
function glsl(texte: string, x: number, y: number): unknown {
  return new Function('_d', 'abs', `return ${texte}`)({ x, y }, Math.abs);
}

test.each(Object.keys(OT_FORMES).map(Number))(
  'loader and shader agree on where the tiles of shape %i lie',
  (voisins) => {
    const { n, off, garde, couche } = otForme(voisins);
    expect(new Set(off.map(([, , c]) => c)).size).toBe(n);
    for (let dx = -2; dx <= 2; dx++) {
      for (let dz = -2; dz <= 2; dz++) {
        const tenue = off.find(([x, z]) => x === dx && z === dz);
        expect(glsl(garde, dx, dz)).toBe(!!tenue);
        if (tenue) expect(glsl(couche, dx, dz)).toBe(tenue[2]);
      }
    }
  },
);

test.each([
  [4, -2500, 0],
  [4, 2499, 6],
  [4, -312.5, 3],
  [4, -468.75, 2],
  [9, -2600, -1],
])('shape %i is held around tile %i m from the summit', (voisins, x, attendu) => {
  expect(otAncre(voisins, x, 0, 625, 5000, 8)[0]).toBe(attendu);
});

test('a tile baked again by hand is the one that is shown', () => {
  const adresse = (fiche: Parameters<typeof adresseTuileOmbre>[1]) =>
    adresseTuileOmbre('./assets/', fiche, 2, 7, 'http://localhost/');
  const fiche = { v: 5, format: 'webp' };
  expect(adresse(fiche)).toBe('http://localhost/assets/ombres-27.webp?t=5');
  const neuve = detacheTuileOmbre(fiche, 2, 7, 6);
  expect(adresse(neuve)).toBe('http://localhost/assets/ombres-27.png?t=6');
});
