// Light in the air under street lamps: cones within cones, dense in the middle and soft at the edge.
import { type BufferGeometry, CylinderGeometry, type ShaderMaterial } from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import {
  type Flaque,
  LAMPADAIRE_FLAQUE_M,
  LUMIERE_LAMPADAIRE,
  poseLumieres,
} from '../lampes/flaques';
import { mkBeamMat } from '../lampes/phare';

const OPACITE = 0.126;
/** Width of the cones as shares of the pool of light below them. */
const PARTS = [0.62, 0.52, 0.42, 0.32, 0.22, 0.12];
/** Share of the lamp's height that stays free: there its pool shines. */
const BAS = 0.45;
/** Share of a beam over which it fades out at its lower end. */
const FONDU = 0.3;

function cones({ lampe: { x, y, z } }: Flaque): BufferGeometry[] {
  const h = Math.max(1, y - hDessineXZ(x, z)) * (1 - BAS);
  return PARTS.map((part) => {
    const r = Math.max(0.05, (LAMPADAIRE_FLAQUE_M / 2) * part * (1 - BAS));
    return new CylinderGeometry(0, r, h, 22, 1, true).translate(x, y - h / 2, z);
  });
}

function forme(lampes: readonly Flaque[]): BufferGeometry {
  const geo = mergeGeometries(lampes.flatMap(cones));
  geo.computeBoundingSphere();
  return geo;
}

let matiere: ShaderMaterial | null = null;

/** Gives each of these lamps its beam, in place of all earlier ones. */
export function faisceauxPoses(lampes: readonly Flaque[]): void {
  matiere ??= mkBeamMat(LUMIERE_LAMPADAIRE.faisceau, OPACITE, FONDU);
  poseLumieres('faisceaux', lampes, forme, matiere, LAMPADAIRE_FLAQUE_M / 2);
}
