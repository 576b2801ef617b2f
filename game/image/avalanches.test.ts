// Rides onto the slabs of the finished mountain, with the game's own steps.
import '../../tests/outils/sans-page';
import type { Mesh } from 'three';
import { beforeAll, expect, test, vi } from 'vitest';
import { chargeMontagne } from '../../atelier/montagne';
import { enCarte, worldMeters, wX, wZ } from '../../commun/coordonnees';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge, lugeEcrite, VITESSE_MS } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { buildObstacleGrid, OBSTACLES } from '../../ride/chocs/obstacles';
import { reglages as reglagesEmport } from '../../ride/glisse/emport';
import { lugePosee } from '../../ride/glisse/remise-luge';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { avalancheBlocs, COLS, RANGS } from '../../world/avalanches/avalanche-blocs';
import { avalanchePierresObstacles } from '../../world/avalanches/avalanche-pierres';
import { AVAL } from '../../world/avalanches/avalanche-reglages';
import { VAGUES_MAX } from '../../world/avalanches/avalanche-volume';
import {
  avalancheArme,
  avalancheDeclenche,
  avalancheInstalle,
  avalanchesContexte,
  partis,
  plaquesPas,
  updateAvalanches,
} from '../../world/avalanches/avalanches';
import {
  hauteurPlaques,
  type Plaque,
  plaquesPosees,
  reglages,
  vaguesVives,
} from '../../world/avalanches/plaques-fragiles';
import { pasEssai } from './pas-simulation';

/** Ends the sound of an avalanche. */
const silence = vi.hoisted(() => vi.fn());
// The rest of the sound module stays real; only the distant sound is replaced, and what it returns
// is the spy that stops it. Vitest lifts this call above the ordinary constants, so the spy has to
// come from vi.hoisted.
vi.mock('../../audio/audio-jeu', async (vrai) => ({
  ...(await vrai<object>()),
  playDistant: vi.fn(() => silence),
}));

beforeAll(async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.spyOn(console, 'log').mockReturnValue();
  etatJeu.arriveeOuverte = true;
  await chargeMontagne();
  await avalancheInstalle();
});

/** Sets the sled some metres above a slab, on its way down. */
function lance(p: Plaque, vitesse: number, metres = 24): void {
  // Arming makes the slabs whole again and clears stones and releases, so that each launch starts
  // alike whatever the trial before has left.
  avalancheArme();
  // The start lies p.b + metres back from (p.x, p.z), against the direction (p.dx, p.dz). The same
  // direction gives the heading, so the sled faces the slab. Positions are reckoned in metres and
  // turned into map units by enCarte.
  const d = p.b + metres;
  const ou = (c: number, sens: number): number => enCarte(c - sens * d);
  lugePosee(ou(p.x, p.dx), ou(p.z, p.dz), Math.atan2(p.dx, p.dz));
  // The speed comes in metres per second; the state keeps it divided by VITESSE_MS.
  lugeEcrite.s = vitesse / VITESSE_MS;
  lugeEcrite.started = true;
}

/** Rides for some seconds at so many images each. */
function vit(secondes: number, images: number, chaque = (_t: number): void => {}): void {
  // Steps of the ride that are due but not yet made; the rest is carried from image to image.
  let du = 0;
  for (let i = 1; i <= secondes * images; i++) {
    // The ride runs at 60 steps a second whatever the image rate. At 30 images each one makes 2
    // steps; at 144 each adds 0.417, so the third reaches 1.25, makes one step and leaves 0.25.
    // The bound is 0.999 and not 1, or a sum that rounds to just under 1 would delay its step by
    // an image.
    for (du += 60 / images; du > 0.999; du--) pasEssai();
    updateAvalanches(1 / images);
    chaque(i / images);
  }
}

/** The sled stays where it is, and time goes on. */
function attend(secondes: number): void {
  // Only the avalanches advance here, in tenths of a second; no step of the ride is made.
  lugeEcrite.started = false;
  for (let i = 0; i < secondes * 10; i++) updateAvalanches(0.1);
}

/** Until every block has stopped, and until none is left. */
const ARRET_S = AVAL.VIE_MAX + 1;
const FONTE_S = AVAL.DEPOT + 1;

/**
 * Text makes two runs comparable at a glance: the blocks must agree in order, place and speed to
 * six decimals.
 */
const neige = (): string =>
  JSON.stringify(avalancheBlocs().map(({ x, z, v }) => [x, z, v].map((c) => c.toFixed(6))));

test('every slab breaks, flows, comes to rest, and is whole and silent at the next start', () => {
  for (const p of plaquesPosees()) {
    // Slow and near: a fast sled may fly over the edge, and the slab with it.
    lance(p, 8, 3);
    // Read while the slab is whole: the last line of the loop wants exactly this height back after
    // arming.
    const haut = hauteurPlaques(p.x, p.z, 0);
    expect(haut).toBeGreaterThan(0);
    // At most 120 steps, two seconds of riding; p.temps stays negative until the slab breaks.
    for (let k = 0; k < 120 && p.temps < 0; k++) pasEssai();
    expect([...partis], p.c.rep).toEqual([p.i]);
    vit(1, 60);
    // One second after the break, more than an eighth of the grid of blocks must be moving faster
    // than 3.
    expect(avalancheBlocs().filter((b) => b.v > 3).length, p.c.rep).toBeGreaterThan(
      (COLS * RANGS) / 8,
    );
    attend(ARRET_S);
    expect(avalancheBlocs().every((b) => b.arret > 0)).toBe(true);
    attend(FONTE_S);
    expect([avalancheBlocs().length, vaguesVives().length]).toEqual([0, 0]);
    // Forgets earlier calls, so that the one counted below can only come from arming.
    silence.mockClear();
    avalancheArme();
    expect(silence).toHaveBeenCalledOnce();
    expect([p.temps, partis.size, avalanchePierresObstacles().length]).toEqual([-1, 0, 0]);
    expect(hauteurPlaques(p.x, p.z, 0)).toBe(haut);
  }
});

/** Where the corners of the snow's surface are that are drawn now. */
function coinsVus(): [x: number, y: number, z: number][] {
  // The index is cut at the draw range, because the buffer may hold more triangles than are shown.
  // Triangles share corners, so the set keeps each corner once. A hidden mesh gives an empty list.
  const { geometry, visible } = etatVue.scene.getObjectByName('Front de neige') as Mesh;
  const { position } = geometry.attributes;
  const rangs = visible ? geometry.index!.array.slice(0, geometry.drawRange.count) : [];
  return [...new Set(rangs)].map((k) => [position.getX(k), position.getY(k), position.getZ(k)]);
}

test('flowing snow is one mass without holes or towers, and the camera stands on what one sees', () => {
  for (const i of [0, 5, 7, 15]) {
    avalancheArme();
    avalancheDeclenche(i);
    for (let s = 1; s <= 12; s++) {
      attend(1);
      for (const [x, y, z] of coinsVus()) {
        const haut = y - hDessineXZ(x, z);
        expect(haut).toBeLessThan(4.5);
        // A corner may lie below the drawn ground; there the height that the camera asks for must
        // be nought, within a hundredth.
        expect(Math.abs(Math.max(0, haut) - hauteurPlaques(x, z, 0))).toBeLessThan(0.01);
      }
      // Later it may tear.
      if (s > 3) continue;
      const blocs = avalancheBlocs();
      // Blocks lie row by row, so k + COLS is the same column in the next row. The first and last
      // rows and both edge columns are left out, since the snow thins out there. The point halfway
      // between two rows is tested too, where a hole would open first.
      for (let k = COLS + 1; k < (RANGS - 2) * COLS; k++) {
        const [a, b] = [blocs[k], blocs[k + COLS]];
        if (k % COLS === 0 || k % COLS === COLS - 1) continue;
        for (const part of [0, 0.5]) {
          const [x, z] = [a.x + part * (b.x - a.x), a.z + part * (b.z - a.z)];
          expect(hauteurPlaques(x, z, 0), `${i} ${s} s`).toBeGreaterThan(0);
        }
      }
    }
  }
});

test('it hides neither rider nor stones nor rocks', () => {
  const p = plaquesPosees()[15];
  const rocher = { x: p.x + 12 * p.px, z: p.z + 12 * p.pz, h: 1.5 };
  // The grid has to be built again after the list changes, or the new rock wouldn't be found when
  // the snow is laid around it.
  OBSTACLES.push({ u: enCarte(rocher.x), v: enCarte(rocher.z), rad: 1.5, h: rocher.h });
  buildObstacleGrid();
  avalancheArme();
  avalancheDeclenche(15, { hit: p, passage: { ...p, v: 18 } });
  // No step of the ride runs here, so rider and camera are set by hand, nine metres apart along
  // the flow.
  const { rider, camera } = etatVue;
  rider.position.set(p.x, 0, p.z);
  camera.position.set(p.x - 9 * p.dx, 0, p.z - 9 * p.dz);
  for (let s = 0; s < 3; s += 0.5) {
    attend(0.5);
    // The stones have gone on since the snow was drawn.
    updateAvalanches(0);
    // Three points on the line from rider to camera: snow must lie there, but too low to cover the
    // rider.
    for (const m of [0, 4, 8]) {
      const haut = hauteurPlaques(p.x - m * p.dx, p.z - m * p.dz, 0);
      expect(haut).toBeGreaterThan(0);
      expect(haut).toBeLessThan(0.9);
    }
    for (const b of avalanchePierresObstacles()) {
      expect(hauteurPlaques(b.x, b.z, 0)).toBeLessThan(0.7 * b.taille);
    }
    expect(hauteurPlaques(rocher.x, rocher.z, 0)).toBeLessThan(0.5 * rocher.h);
  }
  // Takes the rock out again and puts both figures back, because the later tests share this state.
  OBSTACLES.pop();
  buildObstacleGrid();
  rider.position.set(0, 0, 0);
  camera.position.set(0, 0, 0);
});

/** Metres from one end to the other of the longest flow that one sees. */
const etendue = (): number =>
  Math.max(...vaguesVives().map((v) => Math.hypot(v.x1 - v.x0, v.z1 - v.z0)));

test('snow that has nearly come to rest stays there when another slab breaks', () => {
  avalancheArme();
  avalancheDeclenche(0);
  // Half the time to a full stop: the first snow is slow by now, but its blocks aren't free yet.
  attend(ARRET_S / 2);
  expect(avalancheDeclenche(1)).toBe(true);
  attend(1);
  // Counted first, because without any flow the greatest length is -Infinity and would pass the
  // next check.
  expect(vaguesVives()).toHaveLength(2);
  expect(etendue()).toBeLessThan(500);
});

test('one avalanche too many waits for the blocks of the others, and draws no snow out between them', () => {
  avalancheArme();
  for (let i = 0; i < VAGUES_MAX; i++) avalancheDeclenche(i);
  expect(avalancheDeclenche(VAGUES_MAX)).toBe(false);
  // The release is tried again after each second and ends the loop as soon as it is accepted. The
  // limit is the time in which all earlier snow has stopped and melted.
  for (let s = 0; s < ARRET_S + FONTE_S && !avalancheDeclenche(VAGUES_MAX); s++) attend(1);
  attend(1);
  expect(vaguesVives().some(({ plaque }) => plaque.i === VAGUES_MAX)).toBe(true);
  expect(etendue()).toBeLessThan(500);
});

test('the same crossing brings down the same snow and the same stones', () => {
  const [p] = plaquesPosees().slice(15);
  const essais = [1, 2].map(() => {
    lance(p, 18);
    vit(5, 60);
    return [neige(), avalanchePierresObstacles().map(({ x, y, z }) => [x, y, z])];
  });
  expect(essais[0]).toEqual(essais[1]);
  // Two empty lists would be equal as well, so the stones must be there.
  expect(avalanchePierresObstacles()).not.toHaveLength(0);
});

test('hits and carries are alike at 30 and at 144 images a second', () => {
  const vus = [30, 144].map((images) => {
    lance(plaquesPosees()[15], 18);
    let touche = 0;
    let lache = 0;
    vit(8, images, (t) => {
      // The hit is the first image with time left on avalT, the release the first one after it
      // with none.
      if (!touche && etatLuge.avalT > 0) touche = t;
      if (touche && !lache && etatLuge.avalT <= 0) lache = t;
    });
    return { touche, tenu: lache - touche, v: etatLuge.avalV };
  });
  expect(vus[0].touche).toBeGreaterThan(1);
  // Times are read once an image, which at 30 images is every 0.033 s; 0.08 leaves room for about
  // two of them.
  expect(Math.abs(vus[0].touche - vus[1].touche)).toBeLessThan(0.08);
  expect(vus[0].tenu).toBeCloseTo(reglagesEmport.AVAL_EMPORT, 1);
  expect(Math.abs(vus[0].v - vus[1].v)).toBeLessThan(0.5);
});

test.each([60, 240])('at %i images a second a stone beside the sled brakes it once', (images) => {
  lance(plaquesPosees().find((p) => p.i === 8)!, 50);
  const chocs: number[] = [];
  let avant = etatLuge.s;
  vit(4, images, (t) => {
    // A shock is a loss of more than 30 % between two images: from 50 down to 34 counts, down to
    // 36 doesn't.
    if (etatLuge.s < 0.7 * avant) chocs.push(t);
    avant = etatLuge.s;
  });
  expect(chocs.length).toBeGreaterThan(0);
  // The first shock is measured from the launch, the others from the one before. A stone that
  // braked again at each step would give gaps far below 0.3 s.
  chocs.forEach((t, i) => void expect(t - (chocs[i - 1] ?? 0)).toBeGreaterThan(0.3));
});

test('stones come past who keeps his line', () => {
  const p = plaquesPosees()[15];
  lance(p, 18);
  let derriere = 0;
  let devant = 0;
  vit(5, 60, () => {
    const { rx, rz, tyaw } = etatLuge;
    // Stones whose delay hasn't run out are left out.
    const avance = avalanchePierresObstacles()
      .filter((b) => b.t > b.delai)
      .map((b) => {
        const x = b.x - wX(rx);
        const z = b.z - wZ(rz);
        // Projection on the heading: positive is ahead of the sled, negative behind. At heading 0
        // only z counts, so a stone 3 m short in z gives -3.
        return x * Math.sin(tyaw) + z * Math.cos(tyaw);
      });
    derriere = Math.max(derriere, avance.filter((a) => a < 0).length);
    devant = Math.max(devant, avance.filter((a) => a > 5).length);
  });
  const pierres = avalanchePierresObstacles().length;
  expect(derriere).toBeGreaterThan(pierres / 3);
  expect(devant).toBeGreaterThan(pierres / 3);
});

test('the way leads around a stone that lies still, or over it', () => {
  const { i, dx, dz } = plaquesPosees()[15];
  avalancheArme();
  avalancheDeclenche(i);
  const pierres = avalanchePierresObstacles();
  while (pierres.some((b) => !b.arret)) attend(1);
  for (const b of pierres) {
    const loin = (): number => Math.hypot(wX(etatLuge.rx) - b.x, wZ(etatLuge.rz) - b.z);
    /** How near the sled comes to its middle, on the snow or so high above it. */
    const passe = (tour: number, vol = 0): number => {
      const cap = Math.atan2(dx, dz) + tour;
      const [airVx, airVz] = [Math.sin(cap), Math.cos(cap)];
      // The start turns with the heading, four metres before the stone, so every angle aims
      // straight at its middle.
      lugePosee(enCarte(b.x - 4 * airVx), enCarte(b.z - 4 * airVz), cap);
      Object.assign(lugeEcrite, { started: true, moving: true, s: 12 / VITESSE_MS });
      if (vol) Object.assign(lugeEcrite, { airborne: true, ry: b.y + vol, airVx, airVz });
      let pres = loin();
      // The way is 4 m to the stone and 4.5 m beyond it: 8.5 m at 12 m/s take about 43 steps, so
      // 60 leave room for a detour.
      for (let n = 0; loin() < 4.5; n++) {
        pasEssai();
        pres = Math.min(pres, loin());
        // Nothing holds it there.
        expect(n).toBeLessThan(60);
      }
      return pres;
    };
    for (const tour of [-0.2, -0.1, 0, 0.1, 0.2]) {
      expect(passe(tour)).toBeGreaterThan(0.45 * b.taille);
    }
    // Four metres above the stone nothing turns the sled aside, so it passes right over the
    // middle.
    expect(passe(0, 4)).toBeLessThan(0.2);
    // As long as it rolls, a hit is all that one feels of it.
    b.arret = 0;
    expect(passe(0)).toBeLessThan(0.2);
  }
});

test('a jump over a slab leaves it whole, and so does the race on the pumptrack', () => {
  const p = plaquesPosees()[15];
  const passe = (): number => {
    // Feigns one step of the ride: the sled was a metre away in u and is now at the slab's centre.
    // The result is -1 for a whole slab and 0 for one that has just broken.
    lugeEcrite.prevU = lugeEcrite.rx = enCarte(p.x);
    lugeEcrite.prevV = lugeEcrite.rz = enCarte(p.z);
    lugeEcrite.prevU -= 1 / worldMeters;
    plaquesPas();
    return p.temps;
  };
  lance(p, 18);
  lugeEcrite.airborne = true;
  // The crossings that must do nothing come first, since a broken slab stays broken until the next
  // arming. The last one shows that the same crossing does break it.
  expect(passe()).toBe(-1);
  lugeEcrite.airborne = false;
  avalanchesContexte({ course: () => ({ nom: 'Le Pumptrack' }) });
  expect(passe()).toBe(-1);
  avalanchesContexte({ course: () => ({ nom: 'MACBA' }) });
  expect(passe()).toBe(0);
});

test('without slabs, who comes near a corridor releases it; in the air he does not', () => {
  // With slabs off, releases come from updateAvalanches alone, so no step of the ride is needed.
  // The switch is shared and goes back on at the end.
  reglages.ENABLE_PLAQUE_FRAGILE = false;
  lance(plaquesPosees()[15], 18);
  lugeEcrite.airborne = true;
  updateAvalanches(1 / 60);
  expect(partis.size).toBe(0);
  lugeEcrite.airborne = false;
  updateAvalanches(1 / 60);
  expect([...partis]).toEqual([15]);
  expect(avalancheBlocs()).toHaveLength(AVAL.N_BLOCS);
  reglages.ENABLE_PLAQUE_FRAGILE = true;
});
