// The moon's edge light on rider and decor, and the light's direction as shaders need it.
import type { Material, Mesh } from 'three';
import { etatVue } from '../scene/scene';
import { dirLumiere } from './lumiere-nuit';
import { _rimU, greffeContreJour } from './lune-greffes';

export const reglages = { ENABLE_RIM_DECOR: true };

let _rimTick = 0;

/** Puts the moon's edge light on a material; `decor` true lets it fade with distance. */
export function applyRimLune(mat: Material | null | undefined, decor = false): void {
  greffeContreJour(mat, decor, _rimU);
}

function greffeMaille(o: { material?: Material | Material[] } & object): void {
  if (!(o as Mesh).isMesh || !o.material) return;
  if (Array.isArray(o.material)) for (const m of o.material) applyRimLune(m);
  else applyRimLune(o.material);
}

/** Each image: turns the light's direction into view space. */
export function rimLuneMaj(): void {
  _rimU.dir.value.copy(dirLumiere()).transformDirection(etatVue.camera.matrixWorldInverse);
  // The rider's model arrives late and changes with the player's choice, so look again at times.
  if (_rimTick++ % 30 === 0) etatVue.rider.traverse(greffeMaille);
}
