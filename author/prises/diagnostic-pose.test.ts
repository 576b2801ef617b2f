/*
 * Checks the verdict on how an object sits, with plain boxes over made-up ground instead of loaded
 * models. A type string picks the rule, the box's height and the ground function set the gaps, and
 * the state and the gap in metres are compared. The module's switch and its store of corners
 * outlive a single call, and two tests lean on that.
 */
import { BoxGeometry, Group, Mesh } from 'three';
import { expect, test } from 'vitest';
import type { recObjet } from '../../etat/etat-objets';
import { diagnostiquePose, reglages } from './diagnostic-pose';

/** A box of this type and size whose lowest side is `y` metres over flat ground. */
function pose(type: string, y: number, [x, h, z] = [8, 1, 1], nom = ''): recObjet {
  const root = new Group();
  // Sixteen segments put corners every 0.5 m along the 8 m, so some lie over the hollow; end
  // corners alone would miss it.
  const boite = new Mesh(new BoxGeometry(x, h, z, 16, 1, 1).translate(0, h / 2, 0));
  boite.name = nom;
  root.add(boite);
  root.position.y = y;
  return { root, type, muretDessus: y + h } as unknown as recObjet;
}

const plat = (): number => 0;
/** A hollow around the middle of the map, `m` metres deep. */
const creux =
  (m: number) =>
  (u: number): number =>
    Math.abs(u - 0.5) * 5000 < 2 ? -m : 0;

const CHALET = 'glb:Chalets/Chalet-01.glb';
const KICKER = 'glb:kicker-01.glb';
const RAIL = 'glb:rail-droit.glb';
const MURET = 'glb:muret-slides.glb';

// A rail at -1.5 has its top at -0.5, hence 0.5 under. A kicker's ends are read beyond 2.88 m from
// its middle, clear of the hollow.
test.each([
  ['a chalet may hang by a hand', CHALET, 0.1, plat, 'ok', 0],
  ['but no higher', CHALET, 0.13, plat, 'flotte', 0.13],
  ['its foundations may be deep', CHALET, -1.5, plat, 'ok', 0],
  ['but not its whole ground floor', CHALET, -1.7, plat, 'enterre', 1.7],
  ['a kicker bears on its two ends', KICKER, 0, creux(3), 'ok', 0],
  ['a rail everywhere', RAIL, 0, creux(0.2), 'flotte', 0.2],
  ['a rail under the snow', RAIL, -1.5, plat, 'enterre', 0.5],
  ['a wall needs only part of its foot in the snow', MURET, 0, creux(3), 'ok', 0],
  ['and its crown in sight', MURET, -1.4, plat, 'enterre', 0.4],
  ['a stone', 'rock', 0.5, plat, 'flotte', 0.5],
  ['a tree has no rule', 'tree', 5, plat, 'non-evalue', null],
])('%s', (_nom, type, y, sol, etat, ecart) => {
  const verdict = diagnostiquePose(pose(type, y), sol);
  expect(verdict).toMatchObject({ etat });
  if (ecart === null) expect(verdict.ecart).toBeNull();
  else expect(verdict.ecart).toBeCloseTo(ecart);
});

test('what can’t be judged is said, not guessed', () => {
  // As wide as long, it has no sure axis, so even 5 m up it gets no verdict.
  const carre = pose(RAIL, 5, [2, 1, 2]);
  expect(diagnostiquePose(carre, plat)).toMatchObject({ etat: 'non-evalue', famille: 'rail' });
  expect(diagnostiquePose(pose(CHALET, 5), () => Number.NaN).etat).toBe('non-evalue');
  reglages.ENABLE_DIAGNOSTIC_POSE = false;
  expect(diagnostiquePose(pose(CHALET, 5), plat).etat).toBe('non-evalue');
  // The switch is shared, and the next test needs it on.
  reglages.ENABLE_DIAGNOSTIC_POSE = true;
});

test('a moved object is judged where it stands, and snow alone stands for its model', () => {
  const neige = pose(CHALET, 0, [8, 1, 1], 'Neige-toit');
  expect(diagnostiquePose(neige, plat).etat).toBe('ok');
  // The second call reuses the stored corners, so only the fresh world matrix can yield the 2 m.
  neige.root.position.y = 2;
  expect(diagnostiquePose(neige, plat)).toMatchObject({ etat: 'flotte', ecart: 2 });
});
