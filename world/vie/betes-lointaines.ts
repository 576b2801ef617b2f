// What far animals still show. One of them is judged in each image: none of this is urgent.

import type { Object3D } from 'three';
import { lerpv } from '../../commun/calcul';
import { enCarte } from '../../commun/coordonnees';
import { muet } from '../../commun/muet';
import { etatVue } from '../../etat/etat-vue';
import { omEclaire } from '../../render/ombres/horizon-lune';
import { jugeBete } from '../../render/ombres/ombres-casteurs';
import { type Mobile, pastilleSous } from '../../render/ombres/ombres-pastilles';
import { pourChaqueMesh } from '../../ride/modeles/models';
import { hU } from '../../terrain/hauteurs/elevation';

/** An animal as seen from afar. */
export interface Silhouette {
  root: Object3D;
  /** Height of its back in metres. */
  haut: number;
  /** Near enough to leave prints, and to move its legs. */
  traces: boolean;
  anime: boolean;
  ombre: boolean;
  pastille: Mobile;
}

/** All animals and the dog, as they arrive. */
export const animalShadowRigs: Silhouette[] = [];

export function ajouteSilhouette(root: Object3D, hauteur: number): Silhouette {
  const haut = Math.max(1, hauteur);
  const pastille = pastilleSous(root, haut, 1.7 * haut);
  const vue = { root, haut, traces: true, anime: true, ombre: true, pastille };
  animalShadowRigs.push(vue);
  return vue;
}

let _omAnimTour = 0;

/** Metres from which the ground may hide an animal: a nearer one could step out between two turns. */
const CRETE_M = 150;
const PAS_M = 15;

/** Whether a crest stands between the camera and a point: each animal is drawn by itself. */
function derriereUneCrete(x: number, y: number, z: number): boolean {
  const oeil = etatVue.camera.position;
  const distance = Math.hypot(x - oeil.x, z - oeil.z);
  if (distance < CRETE_M) return false;
  for (let d = PAS_M; d < distance; d += PAS_M) {
    const t = d / distance;
    const u = enCarte(lerpv(oeil.x, x, t));
    const v = enCarte(lerpv(oeil.z, z, t));
    if (hU(u, v) > lerpv(oeil.y, y, t)) return true;
  }
  return false;
}

function juge(bete: Silhouette): void {
  const { root, haut } = bete;
  const { x, y, z } = root.position;
  const { camera, rider } = etatVue;
  const vu = jugeBete({
    hauteur: haut,
    distance: camera.position.distanceTo(root.position),
    auLugeur: Math.hypot(x - rider.position.x, z - rider.position.z),
    parMetre: innerHeight / 2 / Math.tan((camera.fov * Math.PI) / 360),
    eclairee: omEclaire(x, y + haut, z),
    visible: root.visible,
  });
  root.visible = vu.visible && !derriereUneCrete(x, y + haut, z);
  bete.traces = vu.traces;
  bete.anime = vu.anime;
  if (bete.ombre !== vu.ombre) {
    bete.ombre = vu.ombre;
    pourChaqueMesh(root, (mesh) => {
      mesh.castShadow = vu.ombre;
    });
  }
  bete.pastille.sansOmbre = vu.pastille;
}

/** Each image, once the animals have moved. */
export function betesLoinMaj(): void {
  if (animalShadowRigs.length === 0) return;
  _omAnimTour = (_omAnimTour + 1) % animalShadowRigs.length;
  try {
    juge(animalShadowRigs[_omAnimTour]);
  } catch (e) {
    muet(e, 'betes:loin');
  }
}
