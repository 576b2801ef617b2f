// What animals cost, and which of them are drawn and cast a shadow from where the camera stands.
import type { Mesh, Object3D } from 'three';
import { crMsg } from '../../../commun/message';
import { etatVue } from '../../../etat/etat-vue';
import { pourChaqueMesh } from '../../../ride/modeles/models';
import { animals } from '../../../world/vie/animaux';
import { animalShadowRigs, betesLoinMaj } from '../../../world/vie/betes-lointaines';
import { photo } from '../../bancs/essai';
import { mediane, tableau } from '../../bancs/mesures';
import { type Commandes, prend, rien } from '../../prend';
import { bancAvecSans, bancImages, IMAGES_BANC } from './banc-cout';

function meshesDe(root: Object3D): Mesh[] {
  const meshes: Mesh[] = [];
  pourChaqueMesh(root, (mesh) => void meshes.push(mesh));
  return meshes;
}

/**
 * Compares the camera with the root's local position, which equals its place in the world as long
 * as no parent moves it. Rounded to whole metres, which later comparisons inherit.
 */
const loin = (root: Object3D): number =>
  Math.round(etatVue.camera.position.distanceTo(root.position));

/** What the choice of animals by their distance saves. */
function betesLoin() {
  if (!animalShadowRigs.length) {
    console.log('🦌 aucune bête chargée');
    return undefined;
  }
  // It judges one of them in each image.
  for (const _ of animalShadowRigs) betesLoinMaj();
  // Taken once the choice is up to date: `vue` is both what gets reported and what is put back
  // later. The rising order by distance is needed below, where the last entry counts as the
  // farthest.
  const betes = animalShadowRigs
    .map(({ root, ombre }) => ({ root, d: loin(root), vue: root.visible, ombre }))
    .sort((a, b) => a.d - b.d);
  // The first image after a change sorts the lots anew, which costs calls of its own.
  bancImages(1);
  const apres = bancImages(1).calls;
  const meshes = betes.flatMap(({ root }) => meshesDe(root));
  // Runs parallel to `meshes`; the restoring loop finds each former value by its index.
  const ombres = meshes.map(({ castShadow }) => castShadow);
  let avant: number;
  try {
    // Undoes the choice by hand, with every animal drawn and every mesh casting. `avant` thus
    // means "without the choice", although it is measured after `apres`.
    for (const { root } of betes) root.visible = true;
    for (const mesh of meshes) mesh.castShadow = true;
    avant = bancImages(1).calls;
  } finally {
    // In `finally`, so that a failed drawing doesn't leave the whole herd visible and casting.
    for (const { root, vue } of betes) root.visible = vue;
    meshes.forEach((mesh, i) => {
      mesh.castShadow = ombres[i];
    });
    // One more image takes in the change back, so that the next measurement doesn't pay for it.
    bancImages(1);
  }
  const vues = betes.filter(({ vue }) => vue);
  const portent = vues.filter(({ ombre }) => ombre);
  // The filter keeps the order by distance, so the last one is the farthest; with none drawn, the
  // distance is 0.
  const dVuMax = vues.at(-1)?.d ?? 0;
  const dOmbMax = portent.at(-1)?.d ?? 0;
  // Being hidden comes first: an animal that isn't drawn gets the dot even if its `ombre` is set.
  const marque = ({ vue, ombre }: (typeof betes)[0]): string => (vue ? (ombre ? '●' : '○') : '·');
  // With 400 calls before and 300 after, the line shows −100 and 25 %. The floor of 1 avoids a
  // division by zero.
  tableau(
    `🦌 ${vues.length}/${betes.length} bêtes dessinées · ${portent.length} portent une ombre`,
    [
      [
        `appels de dessin : ${avant} avant le tri → ${apres} après  (−${avant - apres}, soit ${Math.round((100 * (avant - apres)) / Math.max(1, avant))} %)`,
      ],
      [`dessinées jusqu'à ${dVuMax} m · ombre jusqu'à ${dOmbMax} m`],
      [betes.map((b) => `${b.d}m${marque(b)}`).join(' ')],
      ['(● ombre · ○ dessinée sans ombre · · masquée)'],
    ],
  );
  crMsg(
    `🦌 ${vues.length}/${betes.length} dessinées · ${portent.length} avec ombre\ndessinée jusqu'à ${dVuMax} m · ombre jusqu'à ${dOmbMax} m\nappels de dessin ${avant} → ${apres}`,
    15_000,
  );
  return {
    ...{ n: betes.length, vues: vues.length, ombres: portent.length },
    ...{ dVuMax, dOmbMax, avant, apres },
  };
}

/** Keeps how an animal stands: one that isn't drawn moves on only now and then. */
function poseDe(root: Object3D): (() => void)[] {
  const remets: (() => void)[] = [];
  // The walk goes through the root and all that hangs below it, bones included, and stores one
  // restoring function for each of the five properties.
  root.traverse(({ position, quaternion, rotation, matrix, matrixWorld }) => {
    remets.push(...[position, quaternion, rotation, matrix, matrixWorld].map(photo));
  });
  return remets;
}

/** What an image would gain without any animal, were all of them drawn; and their skeletons alone. */
function coutAnim(N = 30) {
  if (!animals.length) {
    console.log('🔬 aucune bête chargée — lance une partie, puis relance la sonde');
    return undefined;
  }
  const roots = animalShadowRigs.map(({ root }) => root);
  // Saved before the bench, because its switch overwrites the visibility of every root.
  const visibles = roots.map(({ visible }) => visible);
  const {
    avec: tout,
    temoin,
    sans,
    bruit,
  } = bancAvecSans(
    (on) => {
      // "With" means all of them drawn, not the present choice, so the gain is a ceiling and not
      // what the current image spends on animals.
      for (const root of roots) root.visible = on;
    },
    () => {
      roots.forEach((root, i) => {
        root.visible = visibles[i];
      });
    },
    N,
    5,
  );
  // Must come before the mixers run, since `update` writes to the bones even with a step of 0.
  const remets = animals.flatMap(({ root }) => poseDe(root));
  const debut = performance.now();
  // A step of 0 leaves the animations at their present time but still has the mixers work out the
  // poses. Eight rounds smooth the timing, and dividing by 8 gives the cost for one image.
  for (let k = 0; k < 8; k++) for (const { mixer } of animals) mixer.update(0);
  const rig = (performance.now() - debut) / 8;
  // Done after the clock has been read, so restoring isn't counted in `rig`.
  for (const remet of remets) remet();
  // Both runs with animals are averaged: 10.0 and 10.4 ms make 10.2, and against 9.0 without them
  // the gain is 1.2 ms.
  const ms = (tout.ms + temoin.ms) / 2;
  const gain = ms - sans.ms;
  const distances = roots.map(loin);
  const tris = tout.tris - sans.tris;
  // Strictly beyond: since distances are rounded, an animal at 300.4 m reads as 300 and isn't
  // counted past 300.
  const au = (m: number): number => distances.filter((d) => d > m).length;
  // The absolute value matters, as chance can also make the image without animals the slower one.
  const sur =
    Math.abs(gain) <= bruit ? '⚠️ SOUS LE BRUIT (= rien)' : `(${Math.round((100 * gain) / ms)} %)`;
  tableau(
    `🔬 COÛT DES BÊTES — ${N} images par relevé`,
    [
      [
        'image complète',
        `${ms.toFixed(2)} ms · ${tout.calls} appels · ${(tout.tris / 1e6).toFixed(2)} M tri`,
      ],
      ['bruit du banc', `±${bruit.toFixed(2)} ms  ⛔ tout gain plus petit que ça n'existe pas`],
      [
        `les ${roots.length} bêtes`,
        `${gain.toFixed(2)} ms/image ${sur} · ${tout.calls - sans.calls} appels · ${Math.round(tris / 1000)} k tri`,
      ],
      ['squelettes (CPU)', `${rig.toFixed(2)} ms/image`],
      [
        'distances caméra',
        `la plus proche ${Math.min(...distances)} m · médiane ${mediane(distances)} m · la plus loin ${Math.max(...distances)} m · ${au(300)} au-delà de 300 m · ${au(600)} au-delà de 600 m`,
      ],
    ],
    [22],
  );
  crMsg(
    `🔬 image ${ms.toFixed(1)} ms (±${bruit.toFixed(2)})\nbêtes ${gain.toFixed(2)} ms · squelettes ${rig.toFixed(2)} ms`,
    20_000,
  );
  // `betes` is the gain in milliseconds; the number of animals is `n`.
  return {
    ...{ ms, bruit, betes: gain, rig, appels: tout.calls, tris: tout.tris },
    appelsBetes: tout.calls - sans.calls,
    ...{ n: roots.length, dMed: mediane(distances), loin300: au(300), loin600: au(600) },
  };
}

export const commandes = {
  betesLoin: prend(rien, betesLoin),
  coutAnim: prend(IMAGES_BANC, coutAnim),
} satisfies Commandes;
