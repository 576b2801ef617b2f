// The skeleton that all seated figures share, standing with its arms spread.
import type { Os } from './ecriture';
import type { Vec } from './formes';

/** From the soles to the top of the skull, in units of the file. */
export const TAILLE = 0.62;

type Reperes = Pick<Os, 'x' | 'y' | 'z'>;
const D = Math.SQRT1_2;
// The game's pose turns each bone about its own axes and only works with these.
const DROIT: Reperes = { x: [-1, 0, 0], y: [0, 1, 0], z: [0, 0, -1] };
const PENCHE: Reperes = { x: [-1, 0, 0], y: [0, D, -D], z: [0, -D, -D] };
const RENVERSE: Reperes = { x: [-1, 0, 0], y: [0, -1, 0], z: [0, 0, 1] };
const bras = (cote: number): Reperes => ({ x: [0, -cote, 0], y: [cote, 0, 0], z: [0, 0, 1] });

/** Name, parent, place as a share of the height, axes. */
const TRONC: [string, string | null, number, Reperes][] = [
  ['Pelvis', null, 0.5, DROIT],
  ['Waist', 'Pelvis', 0.53, DROIT],
  ['Spine01', 'Waist', 0.59, RENVERSE],
  ['Spine02', 'Spine01', 0.67, PENCHE],
  ['Neck', 'Spine02', 0.81, DROIT],
  ['Head', 'Neck', 0.855, DROIT],
];
/** The same for the left side, with the place across. */
const MEMBRES: [string, string, number, number, boolean][] = [
  ['Clavicle', 'Spine02', 0.04, 0.78, true],
  ['Upperarm', 'Clavicle', 0.13, 0.78, true],
  ['Forearm', 'Upperarm', 0.29, 0.78, true],
  ['ForearmTwist01', 'Forearm', 0.335, 0.78, true],
  ['ForearmTwist02', 'Forearm', 0.385, 0.78, true],
  ['Hand', 'Forearm', 0.43, 0.78, true],
  ['Thigh', 'Pelvis', 0.055, 0.5, false],
  ['Calf', 'Thigh', 0.055, 0.27, false],
  ['Foot', 'Calf', 0.055, 0.05, false],
];

export function squelette(): Os[] {
  const place = (x: number, y: number): Vec => [x * TAILLE, y * TAILLE, 0];
  const os: Os[] = TRONC.map(([nom, parent, y, axes]) => ({
    nom,
    parent,
    place: place(0, y),
    ...axes,
  }));
  for (const [cote, signe] of [
    ['L_', 1],
    ['R_', -1],
  ] as const) {
    for (const [nom, parent, x, y, estBras] of MEMBRES) {
      const duTronc = TRONC.some(([n]) => n === parent);
      os.push({
        nom: cote + nom,
        parent: duTronc ? parent : cote + parent,
        place: place(signe * x, y),
        ...(estBras ? bras(signe) : RENVERSE),
      });
    }
  }
  return os;
}
