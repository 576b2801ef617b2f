// Soft glows in the air around windows and lanterns, all of them drawn at once.
import { Color, type ColorRepresentation, type Vector3Like } from 'three';
import { creeNuee, type Nuee } from '../scene/nuee';
import { etatVue } from '../scene/scene';
import { _glowTex, flaquesAllumees } from './eclairage';

export interface Halo {
  place: Vector3Like;
  /** Width in metres. */
  taille: number;
  force: number;
  couleur: ColorRepresentation;
}

let nuee: Nuee | null = null;
const _couleur = new Color();

/** Hangs these glows in the air in place of the last ones. */
export function halosPoses(halos: readonly Halo[]): void {
  nuee?.objet.removeFromParent();
  nuee?.objet.geometry.dispose();
  nuee = null;
  if (!halos.length) return;
  nuee = creeNuee(halos.length, _glowTex(), { rang: 3 });
  for (const [i, { place, taille, force, couleur }] of halos.entries()) {
    nuee.pose(i, place.x, place.y, place.z, force, taille);
    nuee.teinte(i, _couleur.set(couleur));
  }
  nuee.envoie();
  nuee.objet.name = 'halos';
  nuee.objet.userData.lampe = true;
  etatVue.scene.add(nuee.objet);
}

/** Each image: by day nothing glows. */
export function _halosMaj(): void {
  if (nuee) nuee.objet.visible = flaquesAllumees();
}
