// Every jump, kicker and ramp of the mountain, ridden as it stands.
import '../tests/outils/sans-page';

import { beforeAll, expect, test } from 'vitest';
import { keys } from '../commandes/touches';
import { wX, wZ } from '../commun/coordonnees';
import { lugeEcrite as e, VITESSE_MS } from '../etat/etat-luge';
import { editObjects } from '../etat/etat-objets';
import { pasEssai } from '../game/image/pas-simulation';
import { poseEnAmont } from '../modes/descentes/depart-pose';
import { poseFormes } from '../render/ombres/galbe-sol';
import { solKickU } from '../ride/appuis/sol-jouable';
import { lugePosee } from '../ride/glisse/remise-luge';
import { reglages } from '../ride/vol/atterrissage';
import { buildTerrainGeo } from '../terrain/dessin/geometrie-terrain';
import { axeAvant, grilleSol } from '../terrain/dessin/sol-dessine';
import { estBossePumptrack } from '../terrain/formes/pumptrack';
import { angleProche } from '../terrain/formes/versants';
import { estTremplin } from '../terrain/objets/tremplin';
import { dossierSansPage } from '../tests/outils/decor';
import { descend } from '../tests/outils/pilote';
import { loadMountainFile } from '../world/objets/chargement-montagne';
import { MAP_FILE } from '../world/objets/fichier-montagne';
import { chargeMontagne } from './montagne';
import { listeSauts, type Saut } from './sauts';

// The mountain is loaded once for all tests, which ride one shared sled, `e`; `lance` sets it off
// again before each measured ride.
beforeAll(async () => {
  dossierSansPage();
  await chargeMontagne();
  await loadMountainFile(MAP_FILE);
});

/**
 * Just what a ride needs of a jump: kickers and ramps have no `Saut`, so their tests build this
 * from an object's place and `rotY`.
 */
type Elan = Pick<Saut, 'x' | 'z' | 'dx' | 'dz'>;

/** Point of a jump's axis, `m` metres behind the lip. */
const surAxe = ({ x, z, dx, dz }: Elan, m: number): [number, number] => [x + m * dx, z + m * dz];

interface Chute {
  /** Metres behind the lip at which it left the snow. */
  envol: number;
  /** Degrees between sled and snow where it comes down. */
  degres: number;
  /** Share of the speed that this costs. */
  perte: number;
}

/** Sets the sled in motion `recul` metres before a place. */
function lance(elan: Elan, recul: number): void {
  const { u, v, cap } = poseEnAmont(elan, [elan.dx, elan.dz], recul);
  lugePosee(u, v, cap);
  // It may start on a bump.
  e.ry = e.prevGroundY = solKickU(u, v);
  Object.assign(e, { started: true, moving: true, tRun: 5 });
}

/**
 * Rides straight over a lip at so many km/h, from `recul` metres before it; null without a flight. The
 * rider jumps `pousse` metres before the lip, or not at all.
 */
function saute(saut: Elan, kmh: number, recul: number, pousse = 0): Chute | null {
  // The 300 steps bound the ride. A sled that never lands within them falls out of the loop and
  // yields null, which callers turn into an infinite value that fails their limit.
  const { x, z, dx, dz } = saut;
  lance(saut, recul);
  let vol = 0;
  let envol = 0;
  for (let n = 0; n < 300; n++) {
    // Negative before the lip, positive behind it, measured along the jump's axis only.
    const m = (wX(e.rx) - x) * dx + (wZ(e.rz) - z) * dz;
    const volait = e.airborne;
    // Holds the asked speed up to the lip, so that the climb can't slow the sled: 140 km/h is 38.9
    // m/s, then divided by `VITESSE_MS`, the unit of `e.s`. In the last 5 m it is left alone in
    // the air or on a kicker, and past the lip it runs free, so the loss at landing is the sled's
    // own.
    if (m < -5 || (m < 0 && !volait && !e.surTremplin)) e.s = kmh / 3.6 / VITESSE_MS;
    const [cx, cz] = surAxe(saut, m + 25);
    // Steers at a point of the axis 25 m ahead of the sled, which brings it back to the line
    // gently. Within 0.04 rad, about 2°, no key is held, and none in the air.
    const vers = angleProche(Math.atan2(cx - wX(e.rx), cz - wZ(e.rz)) - e.tyaw);
    keys.ArrowLeft = !volait && vers > 0.04;
    keys.ArrowRight = !volait && vers < -0.04;
    // With `pousse` at 6, down is held until 6 m before the lip, then up until the lip. At 0
    // neither key is ever held.
    keys.ArrowDown = pousse > 0 && m < -pousse;
    keys.ArrowUp = pousse > 0 && m >= -pousse && m < 0;
    // Must be read before the step, since the step that lands the sled also changes its speed.
    vol = e.s;
    pasEssai();
    if (!volait && e.airborne) envol = m;
    // Goes on unless this very step ended a flight. The first touchdown ends the ride, even one
    // before the lip, so an early hop shows as a negative `envol`.
    if (!volait || e.airborne) continue;
    // Turns the alignment back into an angle: 1 gives 0°, 0.5 gives half of `LAND_ALIGN_TOL`,
    // converted from radians.
    const degres = ((1 - e.landAlign) * reglages.LAND_ALIGN_TOL * 180) / Math.PI;
    return { envol, degres, perte: 1 - e.s / vol };
  }
  return null;
}

test('whoever rides straight over a lip flies, and comes down along the snow', () => {
  // Collects a message for each failing ride rather than stopping at the first, so one run names
  // them all.
  const durs = listeSauts().flatMap((saut) =>
    [110, 140, 170].flatMap((kmh) => {
      const degres = saute(saut, kmh, 60)?.degres ?? Infinity;
      return degres < 10 ? [] : [`${saut.nom}, ${saut.s} m, ${kmh} km/h: ${degres.toFixed(0)}°`];
    }),
  );
  expect(durs).toEqual([]);
});

test('whoever jumps on the climb takes off at its lip', () => {
  const perdus = listeSauts().flatMap((saut) =>
    [110, 140, 170].flatMap((kmh) => {
      // Here a missing flight counts as minus infinity, because the limit is a lower one.
      const envol = saute(saut, kmh, 60, 6)?.envol ?? -Infinity;
      return envol > -2 ? [] : [`${saut.nom}, ${saut.s} m, ${kmh} km/h: ${envol.toFixed(1)} m`];
    }),
  );
  expect(perdus).toEqual([]);
});

test('a beginner who brakes whenever he feels fast gets over every lip', () => {
  const bloques = listeSauts().filter((saut) => {
    // Twenty points from 90 m before the lip to 100 m behind it.
    const points = Array.from({ length: 20 }, (_, k) => surAxe(saut, 10 * k - 90));
    return descend({ points }, 'debutant').temps > 60;
  });
  expect(bloques).toEqual([]);
});

test('a straight jump off a kicker or a ramp costs little, thanks to its landing', () => {
  const elans = editObjects.filter((r) => estTremplin(r.type) && !estBossePumptrack(r.type));
  // Keeps the test from passing on an empty list, and asks for a new count when such objects are
  // added or removed.
  expect(elans.length).toBe(12);
  const durs = elans.flatMap(({ type, u, v, rotY }) => {
    const elan = { x: wX(u), z: wZ(v), dx: Math.sin(rotY), dz: Math.cos(rotY) };
    return [110, 130, 150].flatMap((kmh) => {
      const perte = saute(elan, kmh, 12)?.perte ?? Infinity;
      const ici = `${type} ${elan.x.toFixed(0)},${elan.z.toFixed(0)}, ${kmh} km/h`;
      return perte < 0.16 ? [] : [`${ici}: ${(100 * perte).toFixed(0)} %`];
    });
  });
  expect(durs).toEqual([]);
});

test('nobody is thrown into the sky, whatever way he crosses a kicker, a ramp or the pumptrack', () => {
  const lances = editObjects
    .filter((r) => estTremplin(r.type))
    .flatMap(({ type, u, v }) =>
      Array.from({ length: 24 }, (_, k) => (k * Math.PI) / 12).flatMap((cap) => {
        const [dx, dz] = [Math.sin(cap), Math.cos(cap)];
        lance({ x: wX(u), z: wZ(v), dx, dz }, 18);
        let haut = 0;
        for (let n = 0, depart = 0; n < 90; n++) {
          if (!e.airborne) e.s = 130 / 3.6 / VITESSE_MS;
          // Follows the sled while it is on the snow, so `haut` is the rise above the last
          // take-off and not above ground that falls away.
          if (!e.airborne) depart = e.ry;
          pasEssai();
          if (e.airborne) haut = Math.max(haut, e.ry - depart);
        }
        const degres = Math.round((cap * 180) / Math.PI);
        return haut < 5 ? [] : [`${type} ${wX(u)},${wZ(v)}, ${degres}°: ${haut.toFixed(0)} m`];
      }),
    );
  expect(lances).toEqual([]);
});

test('nobody is lifted or pushed by the side or the back of a kicker, a ramp or the pumptrack', () => {
  const leves = editObjects
    .filter((r) => estTremplin(r.type))
    .flatMap(({ type, u, v }) =>
      Array.from({ length: 24 }, (_, k) => (k * Math.PI) / 12).flatMap((cap) => {
        lance({ x: wX(u), z: wZ(v), dx: Math.sin(cap), dz: Math.cos(cap) }, 18);
        // Set once, not at each step as above: a push could not be seen if the speed were held.
        e.s = 60 / 3.6 / VITESSE_MS;
        let haut = 0;
        let elan = 0;
        for (let n = 0, marche = false; n < 120; n++) {
          const { ry, s, airborne } = e;
          pasEssai();
          // `marche` still tells of the step before: a gain in speed counts only just after a sled
          // already on the snow rose by more than 0.3 m in one step.
          if (marche) elan = Math.max(elan, e.s - s);
          // Who lands on a deck is pushed.
          marche = !airborne && e.ry - ry > 0.3;
          haut = Math.max(haut, e.ry - ry);
        }
        const degres = Math.round((cap * 180) / Math.PI);
        return haut < 0.7 && elan < 0.2
          ? []
          : [`${type} ${wX(u)},${wZ(v)}, ${degres}°: ${haut.toFixed(1)} m, ${elan.toFixed(2)}`];
      }),
    );
  expect(leves).toEqual([]);
});

test('by day snow is darker at every lip than on the way to it', () => {
  const geo = buildTerrainGeo();
  poseFormes(geo);
  const contre = geo.getAttribute('aContre');
  const { n, x: axe } = grilleSol();
  /** The strongest of the four corners around a place. */
  const en = (x: number, z: number): number => {
    // Vertices lie row by row along x, `n` to a row: row 2, column 3 is 2n + 3, and adding `n`
    // moves one row along z.
    const k = axeAvant(axe, z) * n + axeAvant(axe, x);
    return Math.max(...[k, k + 1, k + n, k + n + 1].map((c) => contre.getX(c)));
  };
  for (const saut of listeSauts()) {
    // Compared with the way 45 m before the lip, so that a slope dark all over doesn't pass.
    const ressort = en(saut.x, saut.z) - en(...surAxe(saut, -45));
    expect.soft(ressort, `${saut.nom}, ${saut.s} m`).toBeGreaterThan(0.25);
  }
});
