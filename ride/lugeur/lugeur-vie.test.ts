// What makes the rider look alive: garments that trail behind him, and what he wears.
import {
  BoxGeometry,
  Group,
  Mesh,
  MeshStandardMaterial,
  PlaneGeometry,
  Texture,
  TextureLoader,
} from 'three';
import { beforeEach, expect, test, vi } from 'vitest';

// Vitest lifts this mock above the imports, so the modules loaded below see flat ground at height
// 0, and `ry` alone is the height above it.
vi.mock('../../terrain/dessin/sol-dessine', () => ({ hDessine: () => 0 }));
const magasin = new Map<string, string>();
// Stands in for the browser's store, which gives null for a missing key; the `??` keeps that,
// since a Map would give undefined.
vi.stubGlobal('localStorage', {
  getItem: (cle: string) => magasin.get(cle) ?? null,
  removeItem: (cle: string) => magasin.delete(cle),
});

import { lugeEcrite as e } from '../../etat/etat-luge';
import { etatGlisseRearme } from '../glisse/remise-luge';
import { setSledGlass } from './luge-aspect';
import { apesanteur, ballantsMaj, ballantsRaz } from './lugeur-ballants';
import {
  applyRiderPartColors,
  applyRiderPartTextures,
  resetRiderPartColor,
  setRiderPartColor,
} from './lugeur-couleurs';
import { echarpeMesure, updatePanWind } from './lugeur-echarpe';
import { uVetements } from './lugeur-vetements';

beforeEach(() => {
  // Sled state, garment offsets and store outlive a test, so each one starts from a reset.
  etatGlisseRearme();
  ballantsRaz();
  magasin.clear();
});

// Height and climb both count. At 3 high the part goes from 1 at `vy` 0 through 0.5 at 0.1 to 0 by
// 0.25, while at 1.4 high even a still top gives 0.
test.each([
  ['a small jump', 1.4, 0, 0],
  ['the top of a big one', 3, 0, 1],
  ['half way to it', 3, 0.1, 0.5],
  ['its take-off', 3, 0.25, 0],
])('the body is weightless: %s', (_nom, hauteur, vy, part) => {
  expect(apesanteur(hauteur, vy)).toBeCloseTo(part, 6);
});

test('bag and body rise in a jump and come back, alike on every screen', () => {
  const saut = (ips: number): number[] => {
    ballantsRaz();
    const corps = new Group();
    corps.position.y = -0.42;
    const vu: number[] = [];
    for (let i = 1; i <= 6 * ips; i++) {
      const t = i / ips;
      e.airborne = t <= 1;
      // One second of flight, peaking at 4 when t is 0.5. `vy` is the slope of that curve per
      // sixtieth of a second, whatever `ips` is: at t = 0.25, `ry` is 3 and `vy` 8/60.
      e.ry = e.airborne ? 16 * t * (1 - t) : 0;
      e.vy = (16 - 32 * t) / 60;
      ballantsMaj(corps, 0, 1 / ips);
      // Samples fall on every half second, so the same index means the same moment at 30, 60 and
      // 144 images/s. `ips` must be even for that. Six seconds give twelve pairs, body first, then
      // bag; the first pair is the top of the jump.
      if (i % (ips / 2) === 0) vu.push(corps.position.y, uVetements.uSacOff.value.z);
    }
    return vu;
  };
  const juste = saut(60);
  expect(juste[0]).toBeGreaterThan(-0.36);
  expect(juste[1]).toBeGreaterThan(0.03);
  expect(juste.at(-2)).toBeCloseTo(-0.42, 4);
  expect(juste.at(-1)).toBeCloseTo(0, 3);
  for (const ips of [30, 144]) {
    saut(ips).forEach((v, i) => {
      expect(Math.abs(v - juste[i]), `${ips} images/s, value ${i}`).toBeLessThan(0.012);
    });
  }
});

test('in the wind the end of the scarf lifts, its knot holds, and it hangs again at rest', () => {
  const mesh = (nom: string, haut: number, y: number): Mesh => {
    // The plane's vertices run row by row from the top, so index 0 sits at the knot and the last
    // one at the free end. The collar's lower edge and the top of the hanging part meet at y =
    // 0.5.
    const forme = new PlaneGeometry(0.06, haut, 1, 8).translate(0, y, -0.05);
    return new Mesh(forme, new MeshStandardMaterial({ name: nom }));
  };
  const lugeur = new Group().add(mesh('Echarpe', 0.04, 0.52), mesh('Pan', 0.2, 0.4));
  // This attribute is read throughout, so the scarf has to move its vertices in place.
  const { position } = (lugeur.children[1] as Mesh).geometry.attributes;
  echarpeMesure(lugeur);
  const vole = (s: number): void => {
    e.s = s;
    // Five seconds, time enough to settle in the wind or back at rest.
    for (let i = 0; i < 300; i++) updatePanWind(1 / 60);
  };
  const noeud = position.getY(0);
  const bout = position.getZ(position.count - 1);
  vole(0.5);
  expect(position.getY(0)).toBeCloseTo(noeud, 2);
  expect(position.getZ(position.count - 1)).toBeLessThan(bout - 0.01);
  vole(0);
  expect(position.getY(0)).toBeCloseTo(noeud, 2);
  expect(Math.abs(position.getZ(position.count - 1) - bout)).toBeLessThan(0.015);
});

test('a stored pattern wins over a colour, a colour over the usual pattern', async () => {
  const charge = vi
    .spyOn(TextureLoader.prototype, 'loadAsync')
    .mockImplementation(async (url) =>
      Object.assign(new Texture<HTMLImageElement>(), { name: url }),
    );
  const noms = ['Veste', 'Sac a dos', 'moufles', 'Bonnet'];
  const lugeur = new Group();
  for (const name of noms) {
    lugeur.add(new Mesh(new BoxGeometry(), new MeshStandardMaterial({ name })));
  }
  const motif = { t: 'data:image/jpeg;base64,AA', r: 40 };
  magasin.set('crivane.moi.partColor.Veste', '#ff0000');
  magasin.set('crivane.moi.partTex.Veste', JSON.stringify(motif));
  magasin.set('crivane.moi.partColor.Sac a dos', '#00ff00');
  // Neither of the cap's entries may be taken: this is no hex colour, and the pattern points to an
  // outside address instead of holding its picture.
  magasin.set('crivane.moi.partColor.Bonnet', 'url(evil)');
  magasin.set('crivane.moi.partTex.Bonnet', '{"t":"https://ailleurs/x.png"}');
  applyRiderPartColors(lugeur, 'moi');
  await applyRiderPartTextures(lugeur, 'moi');
  const vu = lugeur.children.map((o) => {
    const { map, color } = (o as Mesh<BoxGeometry, MeshStandardMaterial>).material;
    return [map?.name, map?.repeat.x, color.getHexString()];
  });
  // Rows follow `noms`. The jacket's repeat of 40 ends at 16, and its red gives way to white,
  // which would otherwise tint the pattern. The mittens have nothing stored and get the usual one.
  expect(vu).toEqual([
    [motif.t, 16, 'ffffff'],
    [undefined, undefined, '00ff00'],
    ['./assets/img/Camouflage.png', 6, 'ffffff'],
    [undefined, undefined, 'ffffff'],
  ]);
  charge.mockRestore();
});

test('a part that was painted gets the colour of its model back', () => {
  const bois = new MeshStandardMaterial({ name: 'Luge', color: '#8a5a2b' });
  const lugeur = new Group().add(new Mesh(new BoxGeometry(), bois));
  // The second round resets a part that isn't painted, which must leave the colour alone.
  for (const peinte of [true, false]) {
    if (peinte) setRiderPartColor(lugeur, 'Luge', '#ff0000');
    resetRiderPartColor(lugeur, 'Luge');
    expect(bois.color.getHexString()).toBe('8a5a2b');
  }
});

test('glass comes and goes, and gives back the very materials', () => {
  const bois = new MeshStandardMaterial();
  const liste = [new MeshStandardMaterial(), new MeshStandardMaterial()];
  const luge = new Group().add(new Mesh(undefined, bois), new Mesh(undefined, liste));
  const [a, b] = luge.children as Mesh[];
  // Taking glass off before it was ever on must do no harm.
  setSledGlass(false, luge);
  // The second round would show glass that had been kept as the sled's own material.
  for (let i = 0; i < 2; i++) {
    setSledGlass(true, luge);
    expect((a.material as MeshStandardMaterial).transparent).toBe(true);
    expect(b.material).toEqual([a.material, a.material]);
    setSledGlass(false, luge);
    expect(a.material).toBe(bois);
    // `toBe` asks for the same array, not a copy with equal materials.
    expect(b.material).toBe(liste);
  }
});
