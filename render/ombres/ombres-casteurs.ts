// Which decor throws a live shadow: what stands near enough to the rider, and sees the moon. The
// ground casts nothing into the live map, so the shadow of what a ridge hides would cross the ridge.
import { Box3, type Object3D } from 'three';
import { _omEclaire } from './horizon-lune';
import { presetOmbre } from './ombres-lune';

export const reglages = {
  /** Far animals stop casting, then stop being drawn. */
  ENABLE_BETES_LOIN: true,
  /** Height on the screen in pixels below which an animal is hidden. */
  BETE_CULL_PX: 2.2,
  /** Metres within which an animal marks the snow, moves its legs, and has a spot below it. */
  BETE_TRACES_M: 260,
  BETE_ANIM_M: 520,
  BETE_BLOB_M: 1100,
};

/**
 * Each image: moves stand-ins for trees that cast nothing themselves.
 * Neutral: decor casts for itself.
 */
export function updateShadowCasters(): void {}

/** Metres around the rider within which a shadow may reach the live map. */
export function porteeCasteurs(): number {
  return presetOmbre().m * Math.SQRT2 + 30;
}

export interface Bete {
  /** Of its back, in metres. */
  hauteur: number;
  /** Metres to the camera, and to the rider on the map. */
  distance: number;
  auLugeur: number;
  /** Pixels that a metre takes at a distance of one metre. */
  parMetre: number;
  /** Its back sees the moon. */
  eclairee: boolean;
  /** Whether it is drawn now. */
  visible: boolean;
}

/** What an animal still shows from so far away. */
export function jugeBete({ hauteur, distance, auLugeur, parMetre, eclairee, visible }: Bete) {
  const { ENABLE_BETES_LOIN, BETE_CULL_PX, BETE_TRACES_M, BETE_ANIM_M, BETE_BLOB_M } = reglages;
  const taille = (hauteur * parMetre) / Math.max(1, distance);
  // One on the verge of vanishing must not blink.
  const vue = ENABLE_BETES_LOIN ? taille > BETE_CULL_PX * (visible ? 0.88 : 1) : visible;
  const ombre = vue && eclairee && (!ENABLE_BETES_LOIN || auLugeur < porteeCasteurs());
  return {
    visible: vue,
    ombre,
    traces: distance < BETE_TRACES_M,
    anime: distance < BETE_ANIM_M,
    pastille: vue && !ombre && distance < BETE_BLOB_M,
  };
}

const boite = new Box3();

/**
 * Takes the shadow from placed objects that never see the moon. Call it when each stands in its last
 * place, before lots are made of them.
 */
export function _ombresPoseesMaj(roots: readonly Object3D[]): void {
  for (const root of roots) {
    const haut = boite.setFromObject(root).max.y;
    if (!Number.isFinite(haut) || _omEclaire(root.position.x, haut, root.position.z)) continue;
    root.traverse((o) => {
      o.castShadow = false;
    });
  }
}
