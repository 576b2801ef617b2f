// The mountain is lit by three lights and nothing else of the sky: the moon, the sky as a whole
// and a weak cold light from the other side. One law, `applyNight`, writes their strengths, so
// that the night can fall without dimming a single lamp.
import { Color, DirectionalLight, HemisphereLight, MathUtils, Vector3 } from 'three';
import { clampv } from '../../commun/calcul';
import { etatJeu } from '../../etat/etat-jeu';
import { etatVue } from '../../etat/etat-vue';
import { ECLAIRAGE_NUIT } from './eclairage-nuit';
import { AMB_WARM } from './lune-greffes';

export { AMB_WARM };
/** Lavender of the sky light. */
export const AMB_SKY = new Color(0xc7b6ff);
/** What the sky light throws up from below where there is no snow. */
export const AMB_GROUND = new Color(0x2a1d52);
/** Warm tint of snow on objects and of thrown snow. */
export const AMB_SNOW = AMB_SKY.clone().lerp(AMB_WARM, 0.38).lerp(new Color(0xffffff), 0.42);

const REBOND_NEIGE_GAIN = 3.0;
/** Light thrown back by lit snow, brighter than white. */
export const REBOND_NEIGE_COL = AMB_SKY.clone()
  .lerp(AMB_WARM, 0.3)
  .multiplyScalar(0.8 * REBOND_NEIGE_GAIN);

/** Elevation of the moon above the horizon, in degrees. */
const LUNE_HAUTE_DEG = 45;

export const etatNuit = {
  /** 0 leaves the natural light whole, 1 is almost black. */
  NIGHT: 0.2,
  /** Strength of the sky light before the night level. */
  HEMI_BASE: ECLAIRAGE_NUIT.ciel,
  /** Strength of the moon before the night level. */
  moonTotal: ECLAIRAGE_NUIT.lune,
  expoUI: 1.05,
  REBOND_NEIGE_K: 1,
};

const FILL = 0.06;

export const hemiLight = new HemisphereLight(AMB_SKY, AMB_GROUND, ECLAIRAGE_NUIT.ciel);
/** The moon (the sun by day), the only light with shadows over the mountain. */
export const moonLight = new DirectionalLight(AMB_WARM, ECLAIRAGE_NUIT.lune);
/** Weak light from the other side. */
export const fill = new DirectionalLight(0x6172ff, FILL);

/** Unit vector from the ground to the moon. It never moves. */
export const moonDir = (() => {
  const cap = Math.atan2(0.84, 0.45);
  const site = MathUtils.degToRad(LUNE_HAUTE_DEG);
  return new Vector3(
    Math.cos(cap) * Math.cos(site),
    Math.sin(site),
    Math.sin(cap) * Math.cos(site),
  );
})();

/** The same to the sun of the day mode, which comes from the other side. */
export const SOLEIL_JOUR = new Vector3(-0.45, 1.25, -0.62).normalize();

/** Unit vector towards what lights the mountain now. Read it each image. */
export function dirLumiere(): Vector3 {
  return etatJeu.ENABLE_MODE_JOUR ? SOLEIL_JOUR : moonDir;
}

/** Writes the strength of the three lights, the exposure and the sky behind everything. */
export function applyNight(): void {
  const f = Math.max(0, 1 - etatNuit.NIGHT) ** 2;
  hemiLight.intensity = etatNuit.HEMI_BASE * f;
  moonLight.intensity = etatNuit.moonTotal * f;
  fill.intensity = FILL * f;
  if (etatVue.renderer) etatVue.renderer.toneMappingExposure = etatNuit.expoUI;
  etatVue.scene.backgroundIntensity = Math.max(0.02, f);
}

export function setMoonIntensity(total: number): void {
  etatNuit.moonTotal = total;
  applyNight();
}

/** Share (0 to 1) of the light that lit snow throws up under things. */
export function rebondNeigeApplique(k?: number) {
  if (k != null) etatNuit.REBOND_NEIGE_K = clampv(k, 0, 1);
  hemiLight.groundColor.copy(AMB_GROUND).lerp(REBOND_NEIGE_COL, etatNuit.REBOND_NEIGE_K);
  return { k: etatNuit.REBOND_NEIGE_K, sol: `#${hemiLight.groundColor.getHexString()}` };
}

/** Puts the lights into the scene. Called once, after the scene has its renderer. */
export function lumiereNuitInstalle(): void {
  moonLight.position.set(-0.6, 0.5, -0.8).multiplyScalar(20_000);
  fill.position.set(1, 0.5, 0.4).multiplyScalar(20_000);
  etatVue.scene.add(hemiLight, moonLight, moonLight.target, fill);
  rebondNeigeApplique();
  applyNight();
}
