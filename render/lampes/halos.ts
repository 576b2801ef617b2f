// Soft glows in the air around windows and lanterns, all of them drawn at once.
import { Box3, Color, type ColorRepresentation, Sphere, Vector3, type Vector3Like } from 'three';
import { etatVue } from '../../etat/etat-vue';
import { creeNuee, type Nuee } from '../scene/nuee';
import { flaquesAllumees, glowTex } from './eclairage';

export interface Halo {
  place: Vector3Like;
  /** Width in metres. */
  taille: number;
  force: number;
  couleur: ColorRepresentation;
}

/** Every glow, by what gives it. */
const nuees = new Map<string, Nuee>();
const _couleur = new Color();
const _p = new Vector3();

/**
 * Hangs these glows in the air in place of the last ones of `source`. `auSol`: they reach down to the
 * snow.
 */
export function halosPoses(source: string, halos: readonly Halo[], auSol = false): void {
  const avant = nuees.get(source)?.objet;
  avant?.removeFromParent();
  avant?.geometry.dispose();
  nuees.delete(source);
  if (!halos.length) return;
  const nuee = creeNuee(halos.length, glowTex(), { rang: 3, penche: auSol ? 2.5 : 0 });
  for (const [i, { place, taille, force, couleur }] of halos.entries()) {
    nuee.pose(i, place.x, place.y, place.z, force, taille);
    nuee.teinte(i, _couleur.set(couleur));
  }
  nuee.envoie();
  // A forest of lamps behind the camera costs nothing.
  const lieu = new Box3();
  for (const { place } of halos) lieu.expandByPoint(_p.copy(place));
  nuee.objet.geometry.boundingSphere = lieu.getBoundingSphere(new Sphere());
  nuee.objet.geometry.boundingSphere.radius += 10;
  nuee.objet.frustumCulled = true;
  nuee.objet.name = 'halos';
  nuee.objet.userData.lampe = true;
  etatVue.scene.add(nuee.objet);
  nuees.set(source, nuee);
}

/** Each image: by day nothing glows. */
export function halosMaj(): void {
  const on = flaquesAllumees();
  for (const { objet } of nuees.values()) objet.visible = on;
}
