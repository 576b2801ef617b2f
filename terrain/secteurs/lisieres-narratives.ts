// A few objects of a place's own kind on the way to it, so that the place shows before one
// reaches it. They change no height.

import type { objetPose } from '../../etat/etat-objets';
import { type Place, poses } from './secteurs';

export const ENABLE_LISIERES_NARRATIVES = true;

const ARBRES: readonly Place[] = [
  [-250, -900, 0.82, 0.4, 0],
  [-120, -850, 1.04, 1.7, 0],
  [200, -820, 0.76, 2.8, 0],
  [300, -700, 1.1, 4.2, 0],
  [220, -600, 0.88, 5.5, 0],
  [-300, -500, 0.72, 2.1, 0],
  [250, -1100, 0.94, 3.5, 0],
  [340, -1020, 0.68, 0.9, 0],
];
const ROCHES: readonly Place[] = [
  [760, -1120, 3.8, 0.3, 0.12],
  [1410, -1170, 2.6, 2.2, 0.12],
  [780, -1730, 3.2, 4.6, 0.12],
  [1420, -1690, 2.3, 1.4, 0.12],
  [1260, -1840, 2.0, 5.7, 0.12],
  [690, -1370, 2.5, 3.1, 0.12],
];
const MURETS: readonly Place[] = [
  [760, 1040, 0.18225, 0.64, -0.4302],
  [850, 1120, 0.22275, 0.78, -0.5258],
  [1220, 1510, 0.2278125, 2.28, -0.53775],
  [1360, 1650, 0.172125, 2.42, -0.4063],
];

/** Objects by place. A place without a list has no edge. */
export const LISIERES_OBJETS: Readonly<Record<string, readonly objetPose[]>> = {
  davoriz: poses('tree', 'lisiere-davoriz', ARBRES),
  cirque: poses('glb:Rocks-neige-01.glb', 'lisiere-cirque', ROCHES),
  alpage: [
    ...poses('glb:muret-slides.glb', 'lisiere-alpage', MURETS),
    ...poses('glb:Tas-de-bois-01.glb', 'lisiere-alpage', [[690, 1160, 0.82, 2.2, 0.15]]),
    ...poses('glb:Tas-de-bois-02.glb', 'lisiere-alpage', [[1450, 1510, 1.05, 5.1, 0.18]]),
  ],
};

/** `objets` followed by those of a place's edge. */
export function lisiereObjets(objets: objetPose[], lieu: string): objetPose[] {
  const ajouts = ENABLE_LISIERES_NARRATIVES ? LISIERES_OBJETS[lieu] : undefined;
  return ajouts ? [...objets, ...ajouts] : objets;
}
