// Streaks of a gust around the rider. The wind blows evenly, so they stay out of the picture.

import { Group, Sprite, SpriteMaterial } from 'three';
import { hasardEntre } from '../../commun/hasard';
import { etatLuge } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { etatAir } from '../../etat/vent';
import { getSoftGlowTexture } from '../../render/scene/textures';
import { hU } from '../../terrain/hauteurs/elevation';

/** Side of the rider that the wind comes from. */
const _windSide = 1;

const groupe = new Group();
groupe.name = 'traits-vent';
groupe.visible = false;

export const WIND_STREAKS: Sprite[] = [];

/** Gives a streak a new place beside the rider, in metres, a new size and a new phase. */
function _seedWind(st: Sprite): void {
  st.position.set(-_windSide * hasardEntre(13, 20), hasardEntre(0.6, 2.6), hasardEntre(-3.5, 3.5));
  st.scale.set(hasardEntre(10, 20), hasardEntre(1.8, 4.6), 1);
  st.userData.ph = hasardEntre(0, 0.6);
}

export function buildWindStreaks(): void {
  while (WIND_STREAKS.length < 12) {
    const mat = new SpriteMaterial({
      map: getSoftGlowTexture(),
      color: 0xeaf4ff,
      opacity: 0,
      depthWrite: false,
      toneMapped: false,
    });
    const trait = new Sprite(mat);
    _seedWind(trait);
    trait.userData.jamaisVu = true;
    WIND_STREAKS.push(trait);
  }
  groupe.add(...WIND_STREAKS);
  etatVue.scene.add(groupe);
}

export function updateWindStreaks(): void {
  etatAir.windGustEnv = 0;
  if (!groupe.visible) return;
  const { x, z } = etatVue.rider.position;
  groupe.position.set(x, hU(etatLuge.rx, etatLuge.rz), z);
  groupe.rotation.y = etatLuge.ryaw;
  for (const trait of WIND_STREAKS) trait.material.opacity = 0;
}
