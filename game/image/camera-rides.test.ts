// The camera in wild rides all over the finished mountain, over its kickers and roofs too.

import { Vector3 } from 'three';
import { beforeAll, expect, test, vi } from 'vitest';
import { tirage } from '../../atelier/images/bruit';
import { chargeMontagne } from '../../atelier/montagne';
import { surfaceCamera } from '../../camera/camera-hauteur';
import { cameraSuiviMaj, recalageCameraInstantane } from '../../camera/camera-suivi';
import { clampv } from '../../commun/calcul';
import { enCarte, wX, wZ } from '../../commun/coordonnees';
import { etatJeu } from '../../etat/etat-jeu';
import { lugeEcrite as e, VITESSE_MS } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { barresList, kickList } from '../../ride/appuis/tremplins-poses';
import { RAILS } from '../../ride/figures/rails';
import { lugePosee } from '../../ride/glisse/remise-luge';
import { lugeAffichee } from '../../ride/lugeur/luge-affichee';
import { angleProche } from '../../terrain/formes/versants';
import { chargeDecor } from '../../tests/outils/decor';
import { manette } from '../../tests/outils/sans-page';
import { pasEssai } from './pas-simulation';

/**
 * Each ride lasts at most 480 images, or 8 s, which makes 86,400 images at most for them all.
 */
const RIDES = 180;
const IMAGES = 480;
let t = 1000;
/** Kickers and houses. */
const cibles: [x: number, z: number][] = [];
const { camera, rider } = etatVue;

beforeAll(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  await chargeMontagne();
  await chargeDecor();
  vi.stubGlobal('document', { getElementById: () => null });
  vi.spyOn(performance, 'now').mockImplementation(() => t);
  Object.assign(etatJeu, { playing: true, paused: false, arriveeOuverte: true });
  // A new aspect counts only once the projection matrix is rebuilt, and the test projects the
  // rider with it.
  camera.aspect = 16 / 9;
  camera.updateProjectionMatrix();
  for (const { cx, cz } of kickList) cibles.push([cx, cz]);
  for (const { rec, u, v } of RAILS) if (rec.chalet) cibles.push([wX(u), wZ(v)]);
});

/**
 * Stands in for the loop: one step has been played per image, so the sled's state is copied to the
 * display with nothing in between. The sled is placed before the camera that follows it. The world
 * matrix comes last, because `project` uses its inverse.
 */
function image(): void {
  t += 1000 / 60;
  Object.assign(etatVue, { RX: e.rx, RZ: e.rz, RY: e.ry, RYAW: e.ryaw });
  lugeAffichee(1 / 60);
  cameraSuiviMaj();
  camera.updateMatrixWorld(true);
}

/** Every third ride starts anywhere, the others above a kicker or a house, toward it. */
function depart(n: number, hasard: () => number): void {
  // The start lies 100 to 2000 m from the middle of the map, unless a target replaces it below.
  const cap = 2 * Math.PI * hasard();
  const loin = 100 + 1900 * hasard();
  let x = Math.sin(cap) * loin;
  let z = Math.cos(cap) * loin;
  if (n % 3) {
    const [cx, cz] = cibles[Math.floor(cibles.length * hasard())];
    const r = Math.hypot(cx, cz);
    const avant = 40 + 80 * hasard();
    // Moves the start 40 to 120 m from the target toward the middle of the map. With a target at
    // 1000 m and `avant` at 100, the factor is 0.9 and the ride starts at 900 m. As `part` gets
    // the outward heading, the target lies straight ahead.
    x = cx * (1 - avant / r);
    z = cz * (1 - avant / r);
  }
  part(x, z, Math.atan2(x, z), 0.3 + 0.5 * hasard());
}

function part(x: number, z: number, cap: number, s: number): void {
  lugePosee(enCarte(x), enCarte(z), cap);
  Object.assign(e, { started: true, moving: true, s });
  recalageCameraInstantane();
}

const buste = new Vector3();
const p = new Vector3();

/**
 * Looks for ground or roof on the line from the rider's chest to the camera. It needs `buste` in
 * world coordinates.
 */
function cache(): boolean {
  // The eaves reach over whoever stands at a wall, and hide nothing.
  for (let i = 3; i < 16; i++) {
    // Starts at 3/16 of the way: with the camera 8 m off, the first point lies 1.5 m from the
    // rider.
    p.lerpVectors(buste, camera.position, i / 16);
    if (p.y < surfaceCamera(p.x, p.z)) return true;
  }
  return false;
}

test('it never enters snow, rock or roof, and keeps the rider in view', () => {
  let vues = 0;
  let cachees = 0;
  // One question at the end: in every image, it would take longer than the rides.
  const fautes: string[] = [];
  for (let n = 0; n < RIDES; n++) {
    const hasard = tirage(n + 1);
    depart(n, hasard);
    let virage = 0;
    // Ends the ride early 2450 m from the middle.
    for (let i = 0; i < IMAGES && Math.hypot(wX(e.rx), wZ(e.rz)) < 2450; i++) {
      if (i % 40 === 0) {
        // Drawn anew every 40 images, two thirds of a second: three times in ten a turn of up to
        // full stick, otherwise at most 0.15 of it.
        virage = (hasard() - 0.5) * (hasard() < 0.3 ? 2 : 0.3);
        manette.axes[3] = Math.round(2 * hasard() - 1);
        if (hasard() < 0.2) e.pumpStreak = 3;
      }
      const ecart = angleProche(Math.atan2(wX(e.rx), wZ(e.rz)) - e.tyaw);
      // Once the sled heads more than 1 rad away from straight outward, the stick also steers it
      // back, so that rides keep going down.
      manette.axes[0] = clampv(virage - (Math.abs(ecart) > 1 ? ecart : 0), -1, 1);
      manette.buttons[5].value = i % 2;
      pasEssai();
      image();
      const { x, y, z } = camera.position;
      const dessus = y - surfaceCamera(x, z);
      buste.copy(rider.position).setY(rider.position.y + 0.7);
      vues++;
      if (cache()) cachees++;
      // Overwrites `buste` with screen coordinates, where 1 is the edge of the picture, so `cache`
      // has to be asked before this.
      buste.project(camera);
      if (dessus > 0.3 && Math.abs(buste.x) < 0.9 && Math.abs(buste.y) < 0.95) continue;
      const vu = [dessus, buste.x, buste.y].map((v) => v.toFixed(2));
      fautes.push(`ride ${n}, image ${i}: ${vu[0]} m up, rider at ${vu[1]}, ${vu[2]}`);
    }
  }
  expect(fautes).toEqual([]);
  // Guards against rides that end at once and would pass without having tested anything.
  expect(vues).toBeGreaterThan(20_000);
  // An edge at 230 km/h or a house may hide him for an instant.
  expect(cachees / vues).toBeLessThan(0.001);
});

/** Metres by which the way there misses the middle of what is ridden at. */
const A_COTE = [0, 3, 8, -3, -8];

test.each([
  ['off kickers', kickList, [0]],
  ['beside quarry walls', barresList, A_COTE],
])('%s it never looks down from the sky', (_nom, surfaces, ecarts) => {
  // The stick and the button are shared and still hold what the wild rides left in them.
  manette.axes.fill(0);
  manette.buttons[5].value = 0;
  // With an empty list the loops below would run no ride and find no fault.
  expect(surfaces).not.toEqual([]);
  const fautes: string[] = [];
  for (const { cx, cz, rec } of surfaces) {
    for (const kmh of [25, 60, 110]) {
      for (const [k, ecart] of ecarts.entries()) {
        // Each offset also comes from another side, 1.3 rad further round: the fifth stands at 5.2
        // rad, so the five cover most of the circle.
        const cap = rec!.rotY + 1.3 * k;
        const [dx, dz] = [Math.sin(cap), Math.cos(cap)];
        // Starts 30 m before the middle. `(dz, -dx)` is at right angles to the way, so `ecart`
        // shifts the whole ride sideways. Speed goes from km/h to m/s, then to the sled's own
        // unit.
        part(cx - 30 * dx + ecart * dz, cz - 30 * dz - ecart * dx, cap, kmh / 3.6 / VITESSE_MS);
        let haut = 0;
        for (let i = 0; i < 200; i++) {
          pasEssai();
          image();
          haut = Math.max(haut, camera.position.y - rider.position.y);
        }
        const ici = `${cx.toFixed(0)},${cz.toFixed(0)}, ${kmh} km/h, ${ecart} m beside it`;
        // The height is the greatest of 200 images, a little over 3 s, so a single image too high
        // is enough to fail.
        if (haut > 20) fautes.push(`${ici}: ${haut.toFixed(0)} m`);
      }
    }
  }
  expect(fautes).toEqual([]);
});
