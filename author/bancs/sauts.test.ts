/*
 * Checks the jump panel's text and the kicker's boost, with flights written straight into the
 * shared `etatSauts` instead of being ridden.
 */
import { expect, test, vi } from 'vitest';

vi.mock('../../terrain/dessin/sol-dessine', () => ({ hDessine: () => 0 }));

import { etatSauts, type JumpRecord } from '../../ride/vol/journal-sauts';
import { graviteEssai } from '../../ride/vol/ollie-reglages';
import { commandes, texteSauts } from './sauts';

const saute = (gravite: number, hauteur_m: number, portee_mesuree_m: number): void => {
  etatSauts.sautDernier = { gravite, hauteur_m, portee_mesuree_m, duree_s: 1 } as JumpRecord;
};

test('the panel keeps the best height and length of each flight weight', () => {
  expect(texteSauts()).toBe('🌍 gravité ×1,5\n🛫 saute pour mesurer\n🏅 max  H 0.00 m   L 0.0 m');
  saute(1.5, 3, 10);
  // Bests are only updated when the text is read: without this call the next flight would replace
  // the 3 m one before it counted.
  texteSauts();
  saute(1.5, 2, 20);
  expect(texteSauts()).toBe(
    '🌍 gravité ×1,5\n🛫 H 2.00 m   L 20.0 m   1.00 s\n🏅 max  H 3.00 m   L 20.0 m',
  );
  // The last flight was made at 1.5, so under weight 1 it is not shown and the best starts from
  // zero.
  graviteEssai(1);
  expect(texteSauts()).toBe(
    '🌍 gravité Normale  (essai)\n🛫 saute pour mesurer\n🏅 max  H 0.00 m   L 0.0 m',
  );
  graviteEssai(1.5);
  expect(texteSauts()).toContain('max  H 3.00 m');
});

test('tools that draw jumps know what a kicker adds', () => {
  vi.spyOn(console, 'log').mockReturnValue();
  expect(commandes.saut('boost')).toEqual({ jeu_kmh: 44.9, editeur_kmh: 45, ok: true });
});
