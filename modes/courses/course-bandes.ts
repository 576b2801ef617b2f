// The two lines that mark a race on the snow while it runs, and the ground that its marks stand on.

import {
  BufferAttribute,
  BufferGeometry,
  DataTexture,
  DoubleSide,
  LinearFilter,
  LinearMipmapLinearFilter,
  Mesh,
  MeshBasicMaterial,
  RepeatWrapping,
  SRGBColorSpace,
} from 'three';
import { lerpv, smooth } from '../../commun/calcul';
import { hachage } from '../../commun/hasard';

import type { Chemin } from '../../etat/etat-descente';
import { solSurSurfaces } from '../../ride/appuis/surfaces-portantes';
import { surfacesKicker } from '../../ride/appuis/tremplins-poses';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { type Couloir, decaleCourse, directionEn, reechantillonneCourse } from './course-couloir';
import { pixelsPeintureCourse, pixelsPeintureOrange } from './course-peinture';

export const reglages = {
  ENABLE_COURSE_BANDES: true,
  /** Mean width of a line, and how much it breathes. */
  COURSE_BANDE_LARG: 1.5,
  COURSE_BANDE_VAR: 0.55,
  /** Metres above the snow, and between two points of a line. */
  COURSE_BANDE_H: 0.005,
  COURSE_BANDE_PAS: 1,
  /** Metres of line that one picture of the paint covers. */
  COURSE_SPRAY_M: 7,
};

/** How far a line meanders, and how far inside the edge of the corridor it lies. */
const TRACE = { onde: 1.7, retrait: 0 };
/** On the pumptrack its whole width must lie on the bumps. */
const TRACE_PUMPTRACK = { onde: 0.18, retrait: 2.2 };

/** Height of snow, kickers and bumps at x, z, in metres. */
export function crSolReel(x: number, z: number): number {
  const neige = hDessineXZ(x, z);
  return solSurSurfaces(surfacesKicker(), x, z, neige);
}

/** Smooth noise from -1 to 1 of a place, in waves of about `ech` metres: the same at every start. */
export function crBruit(x: number, z: number, ech: number): number {
  const i = Math.floor(x / ech);
  const j = Math.floor(z / ech);
  const sx = smooth(0, 1, x / ech - i);
  const rang = (k: number): number => lerpv(hachage(i, k), hachage(i + 1, k), sx);
  return 2 * lerpv(rang(j), rang(j + 1), smooth(0, 1, z / ech - j)) - 1;
}

function texturePeinture(pixels: Uint8ClampedArray<ArrayBuffer>, largeur: number): DataTexture {
  const map = new DataTexture(pixels, largeur, pixels.length / 4 / largeur);
  map.colorSpace = SRGBColorSpace;
  map.wrapT = RepeatWrapping;
  map.magFilter = LinearFilter;
  map.minFilter = LinearMipmapLinearFilter;
  map.generateMipmaps = true;
  map.anisotropy = 8;
  map.needsUpdate = true;
  return map;
}

let peinture: MeshBasicMaterial | null = null;

/** For authors: brushed orange in the place of the blue spray. */
export function peintureOrange(orange: boolean): void {
  const mat = matierePeinture();
  mat.map?.dispose();
  mat.map = orange
    ? texturePeinture(pixelsPeintureOrange(), 64)
    : texturePeinture(pixelsPeintureCourse(), 512);
  mat.color.set(orange ? 0xff7a1a : 0xffffff);
}

function matierePeinture(): MeshBasicMaterial {
  if (peinture) return peinture;
  peinture = new MeshBasicMaterial({
    name: 'peinture-course',
    map: texturePeinture(pixelsPeintureCourse(), 512),
    transparent: true,
    depthWrite: false,
    side: DoubleSide,
    forceSinglePass: true,
    // It lies on the snow: height alone would let it flicker from afar.
    polygonOffset: true,
    polygonOffsetFactor: -6,
    polygonOffsetUnits: -6,
  });
  return peinture;
}

/** Both edges of a corridor, painted; one mesh. */
export function crRuban(couloir: Couloir, pumptrack: boolean): Mesh {
  const mesh = new Mesh(formeRuban(couloir, pumptrack), matierePeinture());
  mesh.name = 'bandes-course';
  mesh.visible = false;
  return mesh;
}

/** Their shape on the ground as it is now. */
export function formeRuban({ morceaux, demi }: Couloir, pumptrack: boolean): BufferGeometry {
  const { onde, retrait } = pumptrack ? TRACE_PUMPTRACK : TRACE;
  const ecart = Math.max(6, demi - retrait);
  const formes = { sommets: [] as number[], uvs: [] as number[], faces: [] as number[] };
  for (const morceau of morceaux) {
    for (const cote of [-1, 1]) {
      const bord = decaleCourse(morceau, ecart * cote);
      bande(reechantillonneCourse(bord, reglages.COURSE_BANDE_PAS), onde, formes);
    }
  }
  return new BufferGeometry()
    .setAttribute('position', new BufferAttribute(new Float32Array(formes.sommets), 3))
    .setAttribute('uv', new BufferAttribute(new Float32Array(formes.uvs), 2))
    .setIndex(formes.faces);
}

interface Formes {
  sommets: number[];
  uvs: number[];
  faces: number[];
}

function bande(ligne: Chemin, onde: number, { sommets, uvs, faces }: Formes): void {
  const r = reglages;
  let s = 0;
  ligne.forEach(([x, z], i) => {
    const [dx, dz] = directionEn(ligne, i);
    const cote = crBruit(x, z, 55) * onde;
    const mx = x - dz * cote;
    const mz = z + dx * cote;
    const demi = (r.COURSE_BANDE_LARG + crBruit(mx + 900, mz - 400, 22) * r.COURSE_BANDE_VAR) / 2;
    if (i > 0) s += Math.hypot(x - ligne[i - 1][0], z - ligne[i - 1][1]);
    const k = sommets.length / 3;
    for (const [u, bord] of [
      [0, demi],
      [1, -demi],
    ]) {
      const px = mx - dz * bord;
      const pz = mz + dx * bord;
      sommets.push(px, crSolReel(px, pz) + r.COURSE_BANDE_H, pz);
      uvs.push(u, s / r.COURSE_SPRAY_M);
    }
    if (i > 0) faces.push(k - 2, k - 1, k, k - 1, k + 1, k);
  });
}
