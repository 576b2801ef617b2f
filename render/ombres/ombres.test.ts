import {
  BoxGeometry,
  InstancedMesh,
  Matrix4,
  MeshBasicMaterial,
  Object3D,
  ShaderChunk,
  Vector3,
  type WebGLRenderer,
} from 'three';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { prefGet } from '../../commun/preferences';
import { etatVue } from '../../etat/etat-vue';
import { moonDir, moonLight } from '../ciel/lumiere-nuit';
import { shadowEtat } from '../scene/scene';
import { galbe } from './galbe-sol';
import { balayeHorizon, reglages as reglagesHorizon } from './horizon-lune';
import { lumiereLuneInstalle } from './lumiere-lune';
import { majOmbreLocale } from './ombre-locale';
import { ombreCale, ombreProcheRegle, opPasse } from './ombres-cadrage';
import { jugeBete, scPlace, updateShadowCasters } from './ombres-casteurs';
import {
  applyShadowEtat,
  ombreSuivante,
  ombreVoisine,
  reglages as reglagesOmbres,
  SHADOW_ETATS,
} from './ombres-lune';
import { blobMaj, pastilleSous } from './ombres-pastilles';

beforeEach(() => {
  const shadowMap = { enabled: true, needsUpdate: false };
  etatVue.renderer = { shadowMap } as unknown as WebGLRenderer;
  applyShadowEtat(2);
});
afterEach(() => {
  etatVue.renderer = null;
});

test('the levels go round from off to the finest; the arrows stop at both ends', () => {
  applyShadowEtat(-1);
  // The list only sets the number of steps: one per level, so that the last step comes back to -1.
  const vus = SHADOW_ETATS.map(() => {
    applyShadowEtat(ombreSuivante());
    return shadowEtat();
  });
  expect(vus).toEqual([2, 1, 0, -1]);
  expect(ombreVoisine(-1)).toBe(-1);
  // The arrows run through -1, 2, 1, 0, so 0 is the upper end although its number is smaller than
  // 2.
  applyShadowEtat(0);
  expect(ombreVoisine(1)).toBe(0);
});

test('a level that the game chooses by itself is not stored', () => {
  applyShadowEtat(1);
  applyShadowEtat(-1, false);
  expect(prefGet('shadowQ')).toBe(1);
  expect(etatVue.SHADOW_PRESET).toBe(1);
  applyShadowEtat(7);
  expect(moonLight.shadow.mapSize.x).toBe(512);
});

test('without shadows none stays on the snow, and no material is compiled again', () => {
  const o = lot(0);
  const mat = o.material as MeshBasicMaterial;
  applyShadowEtat(-1);
  expect(moonLight.shadow.intensity).toBe(0);
  // three.js raises a material's version when it is marked for an update, so an equal number means
  // that no new compile was asked for.
  const { version } = mat;
  applyShadowEtat(2);
  expect(moonLight.shadow.intensity).toBe(1);
  expect(mat.version).toBe(version);
  etatVue.scene.remove(o);
});

test('the shadow map follows the rider in whole texels only', () => {
  const t = 120 / 2048;
  const a = ombreCale(new Vector3(100, 50, 100)).clone();
  // A point already on the grid must stay where it is, or the map would creep at each call.
  expect(ombreCale(a).distanceTo(a)).toBeLessThan(1e-6);
  for (let x = 100; x < 101; x += 0.013) {
    const d = ombreCale(new Vector3(x, 50, 100))
      .clone()
      .sub(a);
    // What moves along the light leaves the picture as it is.
    const lateral = d.addScaledVector(moonDir, -d.dot(moonDir)).length() / t;
    // A move of a and b whole texels along the two axes of the map has a squared length of a² +
    // b². That is whole, while the length itself may not be: one texel each way gives √2.
    const pas = lateral ** 2;
    expect(Math.abs(pas - Math.round(pas))).toBeLessThan(1e-3);
  }
});

// The flags stand in the order visible, ombre, traces, anime, pastille. The two specks differ only
// in the state they come with, and each keeps it at this size.
test.each([
  ['near', { distance: 50, auLugeur: 50 }, [true, true, true, true, false]],
  ['beyond the live shadows', { distance: 300, auLugeur: 300 }, [true, false, false, true, true]],
  ['behind a ridge', { distance: 50, eclairee: false }, [true, false, true, true, true]],
  ['a speck', { distance: 900, visible: false }, [false, false, false, false, false]],
  ['a speck that is seen already', { distance: 900 }, [true, false, false, false, false]],
])('an animal %s keeps what can be seen of it', (_nom, cas, attendu) => {
  // 2 px high at 900 m.
  const bete = { hauteur: 2, parMetre: 900, auLugeur: 0, eclairee: true, visible: true };
  // A row without its own auLugeur takes its distance, so the one behind a ridge gets 50. What a
  // row does give wins, because it is spread last.
  const auLugeur = cas.distance;
  const vu = jugeBete({ ...bete, auLugeur, ...cas });
  expect([vu.visible, vu.ombre, vu.traces, vu.anime, vu.pastille]).toEqual(attendu);
});

test('without live shadows, what moves has a spot on the ground right below it', () => {
  const luge = new Object3D();
  luge.position.set(100, 60, 200);
  etatVue.scene.add(luge);
  // Ground that rises by half a metre a metre toward +x.
  pastilleSous(luge, 1, 2, (x) => x / 2);
  // The mesh enters the scene with the first call of pastilleSous, so it can't be looked up before
  // that.
  const lot = etatVue.scene.getObjectByName('pastilles') as InstancedMesh;
  const vue = (): boolean => {
    blobMaj();
    return lot.visible;
  };
  expect(vue()).toBe(false);
  etatVue.ombresLune = false;
  expect(vue()).toBe(true);
  const m = lot.instanceMatrix.array;
  // The ground at x = 100 is 50 high and the spot lies 0.06 above it. The 60 of the object itself
  // plays no part.
  expect([...m.slice(12, 15)].map((v) => +v.toFixed(2))).toEqual([100, 50.06, 200]);
  // First column of the matrix: width 1 without a turn, and a rise of 50.5 - 50 = 0.5 over one
  // metre. The third number is minus the width times sine 0, and toEqual tells -0 from 0.
  expect([...m.slice(0, 3)]).toEqual([1, 0.5, -0]);
  luge.visible = false;
  expect(vue()).toBe(false);
  etatVue.ombresLune = true;
});

test('simple forms cast for the nearest trees when these cast nothing, and only then', () => {
  // The mesh of the spots is in this scene too, but it doesn't count: the test before left it
  // invisible.
  const doublures = () =>
    (etatVue.scene.children as InstancedMesh[]).filter((o) => o.isInstancedMesh && o.visible);
  // Pushed from the farthest to the nearest, while copy 0 is expected at x = 0: the order must
  // come from the distance, not from the list.
  for (let x = 0; x < 500; x++) {
    scPlace.push({ x: 499 - x, y: 500, z: 0, h: 5, ry: 0, arbre: true });
  }
  updateShadowCasters();
  expect(doublures()).toEqual([]);
  reglagesOmbres.ENABLE_OMBRES_TOUT = false;
  // The whole mountain's horizon takes seconds.
  reglagesHorizon.ENABLE_OMBRE_MASQUEE = false;
  updateShadowCasters();
  const m = new Matrix4();
  // The preset reaches 171 m: the last stand-ins have nothing to stand for.
  const hauteurs = [0, 171, 172].map((i) => {
    doublures()[0].getMatrixAt(i, m);
    return [m.elements[12], +m.elements[5].toFixed(2)];
  });
  expect(hauteurs).toEqual([
    [0, 5],
    [171, 5],
    [0, 0],
  ]);
  reglagesOmbres.ENABLE_OMBRES_TOUT = reglagesHorizon.ENABLE_OMBRE_MASQUEE = true;
  updateShadowCasters();
  expect(doublures()).toEqual([]);
  scPlace.length = 0;
});

/**
 * The place is in the instance matrix and the object stays at the origin, so code that reads only
 * its position would misjudge it. The caller removes it from the scene.
 */
function lot(x: number, casts = true): InstancedMesh {
  const o = new InstancedMesh(new BoxGeometry(2, 2, 2), new MeshBasicMaterial(), 1);
  o.setMatrixAt(0, new Matrix4().makeTranslation(x, 0, 0));
  o.castShadow = casts;
  etatVue.scene.add(o);
  return o;
}

test('decor casts near the rider, keeps on a little longer, and never starts by itself', () => {
  const o = lot(131);
  const herbe = lot(0, false);
  // The order of calls matters. At 6 the box is 125 m away and starts; at -50 its 181 m are still
  // below 185; at -56 its 187 m end it. Back at 0, 131 m is too far to start again.
  const vu = (x: number) => {
    etatVue.rider.position.x = x;
    opPasse();
    return o.castShadow;
  };
  // The preset reaches 100 m, with a margin of 25 m and 60 m more before it stops.
  expect([0, 6, -50, -56, 0, 6].map(vu)).toEqual([false, true, true, false, false, true]);
  expect(herbe.castShadow).toBe(false);
  // From its old place, 131 m away, it would go on casting. Only a pass that reads the new matrix
  // stops it.
  o.setMatrixAt(0, new Matrix4().makeTranslation(900, 0, 0));
  o.instanceMatrix.needsUpdate = true;
  expect(vu(0)).toBe(false);
  // With the rule off it gets its own castShadow back, even 900 m away.
  ombreProcheRegle(false);
  expect(o.castShadow).toBe(true);
  ombreProcheRegle(true);
  etatVue.rider.position.x = 0;
  etatVue.scene.remove(o, herbe);
});

test('a ridge hides the moon from the ground behind it, as far as its shadow reaches', () => {
  const n = 32;
  const sol = new Float32Array(n * n);
  for (let i = 0; i < n; i++) sol[20 * n + i] = 50;
  // 10 m cells, moon 45° high towards +z: a 50 m ridge shades 50 m.
  const h = balayeHorizon(sol, n, 10, { x: 0, y: 1, z: 1 });
  const sous = (j: number) => h[j * n + 16];
  // The shadow's edge sinks 10 m per cell: one cell behind the ridge it is 50 - 10 = 40 above the
  // ground, four cells behind 10, six cells behind below it. Row 21 lies on the moon's side.
  expect(sous(19)).toBeCloseTo(40);
  expect(sous(16)).toBeCloseTo(10);
  expect(sous(14)).toBeLessThan(0);
  expect(sous(21)).toBeLessThan(0);
  // The same ridge across the other axis, with the moon towards -x.
  const travers = new Float32Array(n * n);
  for (let j = 0; j < n; j++) travers[j * n + 10] = 50;
  const hx = balayeHorizon(travers, n, 10, { x: -1, y: 1, z: 0 });
  expect(hx[16 * n + 11]).toBeCloseTo(40);
  expect(hx[16 * n + 9]).toBeLessThan(0);
});

test('the form of the ground tells ridges from hollows, however steep the slope', () => {
  const n = 64;
  // Each ground has the same slope of 4 per row, so only the bump can change the result. It is
  // read at row 32, where the ridge peaks at 8.
  const pente = (bosse: (j: number) => number) =>
    galbe(
      Float32Array.from({ length: n * n }, (_, k) => {
        const j = Math.floor(k / n);
        return 4 * j + bosse(j);
      }),
      n,
    )[32 * n + 32];
  const arete = (j: number) => 8 * Math.max(0, 1 - Math.abs(j - 32) / 4);
  expect(pente(() => 0)).toBeCloseTo(0);
  expect(pente(arete)).toBeGreaterThan(0.5);
  expect(pente((j) => -arete(j))).toBeLessThan(-0.5);
});

test('the shadow of a lamp out of reach is drawn once, then rests', () => {
  const ombre = { autoUpdate: true, needsUpdate: false, intensity: 1, map: null as never };
  // Round 3 is no multiple of 8, yet it asks for a drawing, because there is no map yet.
  majOmbreLocale(ombre, false, 8, 3);
  expect(ombre).toMatchObject({ autoUpdate: false, needsUpdate: true, intensity: 0 });
  ombre.map = {} as never;
  // Clearing the flag stands for the renderer, which does so once it has drawn the map.
  const tours = [...Array(17).keys()].filter((tour) => {
    ombre.needsUpdate = false;
    majOmbreLocale(ombre, true, 8, tour);
    return ombre.needsUpdate;
  });
  expect(tours).toEqual([0, 8, 16]);
});

test('every lit material knows what it sees of the moon, also after a second call', () => {
  lumiereLuneInstalle();
  // A copy, since the install changes ShaderChunk in place and the object would otherwise be
  // compared with itself.
  const une = { ...ShaderChunk };
  lumiereLuneInstalle();
  expect(ShaderChunk).toEqual(une);
  // The dot doesn't match a line break, so the product must stand on the line right after the
  // minimum.
  expect(ShaderChunk.lights_fragment_begin).toMatch(/gLuneVue = min\(.*\n.*color \*= gLuneVue/);
});
