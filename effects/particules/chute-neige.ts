// Falling snow: a box of flakes that the camera carries along, so that no sled outruns the snow.
// It thickens and thins out by itself.
import { BufferAttribute, BufferGeometry, Points, PointsMaterial, type WebGLRenderer } from 'three';
import { clampv, lerpv } from '../../commun/calcul';
import { etatLuge } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { etatAir, WIND_DIR } from '../../etat/vent';
import { etatBrume } from '../../render/ciel/bancs-brume';
import { TEINTE_FLOCONS } from '../../render/ciel/couleurs-neige';
import { getSoftGlowTexture } from '../../render/scene/textures';
import { creeAspectFlocons } from './flocons-aspect';
import { creeGrainesFlocons, creeMouvementFlocons, SNOWN } from './flocons-mouvement';
import { cameraMesure, floconsMaj, greffeTraitsFlocons } from './flocons-traits';
import { neigeProcheInstalle, neigeProcheMaj } from './neige-proche';

export const reglages = {
  /** The graphics card places the flakes. */
  ENABLE_FLOCONS_GPU: true,
  /** Showers come and go; off, all flakes fall all the time. */
  ENABLE_NEIGE_VARIABLE: true,
  /** Smallest share that falls. */
  NEIGE_MIN: 0.35,
  /** Periods of the two waves of a shower, in seconds. */
  NEIGE_LENT: 50,
  NEIGE_COURT: 11,
};

export const snowGeo = new BufferGeometry();

export const snowfall = new Points(
  snowGeo,
  new PointsMaterial({
    size: 0.85,
    alphaTest: 0.02,
    transparent: true,
    opacity: 0.85,
    depthWrite: false,
    fog: false,
  }),
);
snowfall.name = 'flocons';

interface Flocons {
  mouvement: ReturnType<typeof creeMouvementFlocons>;
  aspect: ReturnType<typeof creeAspectFlocons>;
}

/** What moves and shapes the flakes, once they are in the scene. */
export let flocons: Flocons | null = null;

/** Puts the snow into the scene, before the warm-up. `adresse` is the page's query. */
export function chuteNeigeInstalle(renderer: WebGLRenderer, adresse: string): void {
  const compatible = !('isWebGPURenderer' in renderer);
  const graines = creeGrainesFlocons();
  const { material } = snowfall;
  snowGeo.setAttribute('position', new BufferAttribute(graines.positions.slice(), 3));
  material.map = getSoftGlowTexture();
  material.color = TEINTE_FLOCONS;
  // In this order: shapes hook into the streaks.
  if (compatible) greffeTraitsFlocons(material);
  const gpu = reglages.ENABLE_FLOCONS_GPU;
  const mouvement = creeMouvementFlocons(snowfall, graines, { gpu, compatible });
  const aspect = creeAspectFlocons(material, { compatible, adresse });
  aspect.installe();
  flocons = { mouvement, aspect };
  if (compatible) neigeProcheInstalle();
  etatVue.scene.add(snowfall);
}

/** Share of the flakes that a shower aims at after `t` seconds. */
export function averse(t: number, rafale: number): number {
  const { NEIGE_MIN, NEIGE_LENT, NEIGE_COURT } = reglages;
  const lent = 0.5 + 0.5 * Math.sin((2 * Math.PI * t) / NEIGE_LENT);
  const court = 0.5 + 0.5 * Math.sin((2 * Math.PI * t) / NEIGE_COURT + 1.7);
  const force = 0.72 * lent + 0.18 * court + 0.3 * Math.min(1, Math.abs(rafale));
  return clampv(lerpv(NEIGE_MIN, 1, force), NEIGE_MIN, 1);
}

let temps = 0;

function respire(dt: number): void {
  if (!reglages.ENABLE_NEIGE_VARIABLE) {
    etatAir.neigeVis = 1;
    return;
  }
  temps += dt;
  const vers = averse(temps, etatAir.windGustEnv);
  etatAir.neigeVis += (vers - etatAir.neigeVis) * Math.min(1, 0.8 * dt);
}

/** Once an image, when the camera stands. With a `dt` of 0 the flakes hang in the air. */
export function majChuteNeige(dt: number): void {
  const { camera, renderer, dtImg, qualiteFlocons } = etatVue;
  const { windNow } = etatLuge;
  respire(dt);
  const part = etatAir.neigeVis * qualiteFlocons;
  const { trajet } = cameraMesure(camera.position, dtImg);
  flocons?.mouvement.laisse(trajet);
  flocons?.mouvement.avance(dt, WIND_DIR, windNow);
  snowGeo.setDrawRange(0, Math.max(1, Math.round(SNOWN * part)));
  snowfall.position.copy(camera.position);
  floconsMaj(WIND_DIR, windNow, renderer);
  neigeProcheMaj(dt, WIND_DIR, windNow, part);
  const { fogInside } = etatBrume;
  snowfall.material.size = Math.min(11, 1.5 + 9 * fogInside);
  snowfall.material.opacity = Math.min(1, 0.82 + 0.18 * fogInside);
}
