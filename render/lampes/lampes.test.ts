// Warm lights, as far as numbers tell: which lamp lights the rider, what a pane lets through, which
// panes a house has, and where its light falls.
import {
  BoxGeometry,
  Group,
  Mesh,
  MeshStandardMaterial,
  PlaneGeometry,
  type WebGLRenderer,
} from 'three';
import { beforeEach, expect, test, vi } from 'vitest';

// Vitest hoists this above the imports, so modules that ask for the drawn ground's height get 0
// everywhere.
vi.mock('../../terrain/dessin/sol-dessine', () => ({ hDessineXZ: () => 0 }));

import { etatJeu } from '../../etat/etat-jeu';
import { etatVue } from '../../etat/etat-vue';
import { fenetresPosees } from './fenetres-neige';
import { lpxMaj, lpxSources } from './lumiere-passage';
import { MASQUE_PX, masqueFenetre, type Point } from './masque-fenetre';
import { ombreReverbereMaj, uniformesOmbreReverbere } from './ombre-reverbere';
import { ombreCuiteMaj, ombreCuiteOccupe, tuileOmbreLampe } from './ombre-reverbere-cuite';
import { lumiereFeu, lumierePassage } from './reserve';
import { vitresDe } from './vitres';

// Two tests end by day, so night is restored before each one. Lamp sources and shadow tiles live
// in their modules and carry over from test to test.
beforeEach(() => {
  etatJeu.ENABLE_MODE_JOUR = false;
});

/**
 * Small steps as in play, 60 a second, with the rider standing at `x` throughout.
 */
const vit = (secondes: number, x: number): void => {
  etatVue.rider.position.x = x;
  for (let i = 0; i < secondes * 60; i++) lpxMaj(1 / 60);
};

test('the light goes to the nearest lamp, stays while another is hardly nearer, and sleeps by day', () => {
  for (const x of [0, 20]) lpxSources.push({ x, y: 4, z: 0, teinte: 0xffffff, force: 1 });
  vit(4, 0);
  expect(lumierePassage.position.x).toBe(0);
  expect(lumierePassage.intensity).toBeCloseTo(2.6, 1);
  // At x = 12 the other lamp is 8 m away and this one 12 m. A gain of 4 m is below LPX_GARDE (6),
  // so the light stays. At 14 the gain is 14 - 6 = 8, and it jumps though still bright.
  vit(0.1, 12);
  expect(lumierePassage.position.x).toBe(0);
  vit(0.1, 14);
  expect(lumierePassage.position.x).toBe(20);
  // No lamp lies within 55 m, so the target is 0 and the light fades where it stands.
  vit(5, 200);
  expect(lumierePassage.intensity).toBeLessThan(0.01);
  // Bright again first, so that the drop to 0 in a single image by day proves there is no fade.
  vit(2, 20);
  etatJeu.ENABLE_MODE_JOUR = true;
  lpxMaj(1 / 60);
  expect(lumierePassage.intensity).toBe(0);
});

/**
 * Corners run round the outline, since the fill takes neighbours in the list as its sides.
 */
const carre = (x0: number, x1: number, y0: number, y1: number, w: number): Point[] => [
  [x0, y0, w],
  [x1, y0, w],
  [x1, y1, w],
  [x0, y1, w],
];

test('a bar at the glass stops light, a balcony before it does not', () => {
  const verre = [carre(-1, 1, -1, 1, 0)];
  const au = (masque: Uint8Array, x: number, y: number): number => masque[y * MASQUE_PX + x];
  // Of 62 pixels, number 31 is just right of the middle, within the bar's ±0.1. The balcony covers
  // the lower half, pixel (5, 5) included, but at 2 m it is beyond the 0.25 m that count.
  const masque = masqueFenetre(verre, [carre(-0.1, 0.1, -2, 2, 0.1), carre(-1, 1, -1, 0, 2)], 0.25);
  expect([au(masque, 5, 5), au(masque, 31, 5), au(masque, 56, 56)]).toEqual([255, 0, 255]);
  // A roof that passes through the glass's plane high above stops nothing.
  const pente: Point[] = [
    [-1, -1, 3],
    [1, -1, 3],
    [0, 3, -0.1],
  ];
  expect(au(masqueFenetre(verre, [pente], 0.25), 31, 10)).toBe(255);
});

/** A house 6 m wide with two panes on its front (+z) in one mesh, drawn twice as large. */
function maison(): Group {
  const murs = new Mesh(new BoxGeometry(6, 4, 6).translate(0, 2, 0), new MeshStandardMaterial());
  const vitres = [-1.5, 1.5].map((x) => {
    const vitre = new Mesh(new PlaneGeometry(0.9, 1.2, 3, 4), new MeshStandardMaterial());
    vitre.position.set(x, 2, 3.3);
    return vitre;
  });
  const verre = new Group().add(...vitres);
  verre.name = 'fenetre';
  const groupe = new Group().add(murs, verre);
  // No renderer runs here, so the world matrices must be updated by hand after scaling and
  // turning.
  groupe.scale.setScalar(2);
  groupe.rotation.y = Math.PI / 2;
  groupe.updateMatrixWorld(true);
  return groupe;
}

test('a house has its panes, which look out of it and light the snow in metres of the world', () => {
  const racine = maison();
  const vitres = vitresDe(racine);
  expect(vitres).toHaveLength(2);
  // Measured in the house's own frame: half of 0.9 by 1.2, untouched by the scale of 2 or the
  // quarter turn.
  for (const { dehors, demiLarge, demiHaut, tuile } of vitres) {
    expect([dehors.z, demiLarge, demiHaut].map((x) => +x.toFixed(3))).toEqual([1, 0.45, 0.6]);
    expect(tuile).toBeGreaterThanOrEqual(0);
  }
  fenetresPosees([racine]);
  const nappe = etatVue.scene.getObjectByName('fenetres') as Mesh;
  nappe.geometry.computeBoundingBox();
  const { min, max } = nappe.geometry.boundingBox!;
  // Turned a quarter, its front looks toward +x, 6.6 m from its middle.
  expect([min.x - 6.6, max.x - 6.6].map((x) => +x.toFixed(2))).toEqual([0.3, 8]);
  fenetresPosees([]);
  expect(etatVue.scene.getObjectByName('fenetres')).toBeUndefined();
});

// The picture holds 14 × 14 = 196 tiles, numbered in order of first request, so no earlier test
// may take one.
test('a lamp keeps its shadows where it moves; the 197th has none', () => {
  expect(tuileOmbreLampe({ x: 0, y: 4, z: 0 }, 'a')).toBe(0);
  expect(tuileOmbreLampe({ x: 9, y: 4, z: 0 }, 'a')).toBe(0);
  for (let i = 1; i < 196; i++) expect(tuileOmbreLampe({ x: i, y: 4, z: 9 }, `b${i}`)).toBe(i);
  expect(tuileOmbreLampe({ x: 0, y: 0, z: 0 }, 'c')).toBe(-1);
});

test('the rider throws a shadow by night; his neon does not widen it', () => {
  const rider = new Group();
  const [bassin, tete] = [new Group(), new Group()];
  tete.position.y = 0.6;
  // Counted as body, this plate would stretch the sled's capsule to 2.9 - 0.2 = 2.7 instead of
  // 0.5, and the tube would thicken it to a radius of 0.5.
  const flaque = new MeshStandardMaterial({ transparent: true });
  const tube = new Mesh(new BoxGeometry(1, 1, 3));
  tube.userData.kind = 'neon';
  const luge = new Group().add(
    new Mesh(new BoxGeometry(0.5, 0.2, 1.4), new MeshStandardMaterial()),
    new Mesh(new BoxGeometry(2.3, 0.1, 5.8), flaque),
    tube,
  );
  rider.add(bassin, tete, luge);
  const porteur = { actif: true, rider, os: { bassin, tete }, luge };
  ombreReverbereMaj(porteur);
  expect(uniformesOmbreReverbere.uOrOn.value).toBe(1);
  // The body is 0.5 × 0.2 × 1.4, so the radius is min(0.5, 1.4, 2 × 0.2) / 2 = 0.2, and the axis
  // ends 0.7 - 0.2 = 0.5 along z.
  expect(uniformesOmbreReverbere.uOrA.value[2].w).toBeCloseTo(0.2);
  expect(uniformesOmbreReverbere.uOrB.value[2].z).toBeCloseTo(0.5);
  etatJeu.ENABLE_MODE_JOUR = true;
  ombreReverbereMaj(porteur);
  expect(uniformesOmbreReverbere.uOrOn.value).toBe(0);
});

test('during a ride lamps bake in images of their own, even beside a fire that never rests', () => {
  // The queue must outlast both runs: six baking images of six lamps take 36. After the tile test
  // these calls get -1, and its 196 lamps wait instead.
  for (let i = 0; i < 60; i++) tuileOmbreLampe({ x: 30 * i, y: 4, z: 900 }, `essai:${i}`);
  // Any renderer method missing here becomes a stub that returns 1. One draw call per lamp keeps
  // an image below its limit of 30.
  const dessin = new Proxy({ info: { render: { calls: 1 } } } as unknown as WebGLRenderer, {
    get: (o, nom) => Reflect.get(o, nom) ?? (() => 1),
  });
  const images = (feu: (i: number) => boolean): string =>
    Array.from({ length: 8 }, (_, i) => {
      lumiereFeu.shadow.needsUpdate = feu(i);
      ombreCuiteMaj(dessin, () => {}, true);
      return ombreCuiteOccupe() ? 'x' : '.';
    }).join('');
  etatJeu.playing = true;
  // Normally one image of rest is enough. The fire's update in image 3 demands two, which moves
  // that bake to image 4.
  expect(images((i) => i === 3)).toBe('.x..x.x.');
  expect(images(() => true)).toContain('x..x');
  etatJeu.playing = lumiereFeu.shadow.needsUpdate = false;
});
