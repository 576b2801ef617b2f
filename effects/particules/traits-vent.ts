// Streaks of a gust around the rider. The wind blows evenly, so they stay out of the picture.
import { Group, Sprite, SpriteMaterial } from 'three';
import { etatVue } from '../../render/scene/scene';
import { etatLuge } from '../../ride/glisse/etat-luge';
import { hU } from '../../terrain/hauteurs/elevation';
import { getSoftGlowTexture } from '../../world/neige/textures';
import { etatAir } from './vent';

const groupe = new Group();
groupe.name = 'traits-vent';
groupe.visible = false;

export const WIND_STREAKS: Sprite[] = [];

export function buildWindStreaks(): void {
  while (WIND_STREAKS.length < 12) {
    const mat = new SpriteMaterial({
      map: getSoftGlowTexture(),
      color: 0xeaf4ff,
      opacity: 0,
      depthWrite: false,
      toneMapped: false,
    });
    WIND_STREAKS.push(new Sprite(mat));
  }
  groupe.add(...WIND_STREAKS);
  etatVue.scene.add(groupe);
}

export function updateWindStreaks(): void {
  etatAir._windGustEnv = 0;
  if (!groupe.visible) return;
  const { x, z } = etatVue.rider.position;
  groupe.position.set(x, hU(etatLuge.rx, etatLuge.rz), z);
  groupe.rotation.y = etatLuge.ryaw;
  for (const trait of WIND_STREAKS) trait.material.opacity = 0;
}
