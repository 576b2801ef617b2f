import type { Mesh, ShaderMaterial } from 'three';
import { expect, test, vi } from 'vitest';

vi.hoisted(() => vi.stubGlobal('localStorage', { getItem: () => null }));

import { etatVue } from '../../etat/etat-vue';
import { hU, mesureAltitudes } from '../../terrain/hauteurs/elevation';
import { etoilesMaj, etoilesPosees, PICKUPS, spawnPop } from './etoiles-dessin';

/** Metres from the sled to the eye behind it, and above the snow. */
const OEIL = { loin: 9, haut: 3.5 };

test('the snow cuts off neither the glow of a star nor the burst where it is taken', () => {
  mesureAltitudes();
  etoilesPosees([{ u: 0.6, v: 0.5 }]);
  spawnPop(PICKUPS[0]);
  const { geometry, material } = etatVue.scene.children.at(-1) as Mesh<never, ShaderMaterial>;
  const { aPlace, aTaille } = (geometry as Mesh['geometry']).attributes;
  const penche: number = material.uniforms.uPenche.value;
  let enterres = 0;
  for (let t = 0; t < 0.4; t += 0.05) {
    etoilesMaj(0.05);
    for (let i = 0; i < aPlace.count; i++) {
      const rayon = aTaille.getX(i) / 2;
      const sous = rayon - (aPlace.getY(i) - hU(0.6, 0.5));
      if (!rayon || sous <= 0) continue;
      enterres++;
      // Where the eye meets the snow on its way to the picture's lowest point.
      const devant = (OEIL.loin * sous) / (OEIL.haut + sous);
      expect(penche * rayon).toBeGreaterThan(devant);
    }
  }
  expect(enterres).toBeGreaterThan(5);
});
