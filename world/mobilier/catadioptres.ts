// Reflectors on the poles, which flash in the headlight. They send its light back whatever the
// camera does, and cost no light: one number for each pole.
import {
  Color,
  DynamicDrawUsage,
  InstancedBufferAttribute,
  type Material,
  Vector2,
  Vector3,
} from 'three';
import { clampv, doux } from '../../commun/calcul';
import { CELL_M, cleCase } from '../../commun/coordonnees';
import { phare } from '../../render/lampes/reserve';
import { greffe } from '../../render/scene/greffe-cle';
import { BAL_H } from './balises';
import { jalons } from './jalons-chute';
import { DEBOUT, type Piquet } from './piquets';

export const reglages = {
  /** Lower and upper edge of the band, as shares of the pole's height. */
  JAL_CATA_Y0: 0.72,
  JAL_CATA_Y1: 0.8,
  /** Strength of a full flash. */
  JAL_CATA_K: 8,
  /** Colour of the flash; -1 is that of the headlight. */
  JAL_CATA_COUL: -1,
  /** Metres at which it has halved. */
  JAL_CATA_D0: 26,
  /** Cosines of the angle from the beam where a band begins to glow, and glows fully. */
  JAL_CATA_COS0: 0.62,
  JAL_CATA_COS1: 0.9,
  /** Seconds over which it swells and fades: a pole at the rim of the beam must not flicker. */
  JAL_CATA_TAU: 0.06,
};

/** A glow below this is put out. */
const SEUIL = 0.004;

/** The beam that they answer: place, unit direction and reach in metres. */
export interface Faisceau {
  /** Seconds since the last image. */
  dt: number;
  /** Off, lit reflectors fade. */
  actif: boolean;
  x: number;
  y: number;
  z: number;
  dx: number;
  dy: number;
  dz: number;
  portee: number;
}

const uniforms = {
  uCataCol: { value: new Color() },
  uCataK: { value: 0 },
  uCataY: { value: new Vector2() },
};

/** Brings changed settings to the card. */
export function catadioptresRegle(r: Partial<typeof reglages> = {}): void {
  Object.assign(reglages, r);
  const { JAL_CATA_COUL: couleur } = reglages;
  uniforms.uCataCol.value.set(couleur < 0 ? phare.color : couleur);
  uniforms.uCataK.value = reglages.JAL_CATA_K;
  uniforms.uCataY.value.set(reglages.JAL_CATA_Y0, reglages.JAL_CATA_Y1);
}

/** Gives the poles' material its glowing band; their meshes need `lueursDe`. */
export function greffeCatadioptres(mat: Material): void {
  catadioptresRegle();
  greffe(mat, 'catadioptres', (shader) => {
    Object.assign(shader.uniforms, uniforms);
    shader.vertexShader = `attribute float aCata;
varying vec2 vCata;
${shader.vertexShader.replace(
  '#include <begin_vertex>',
  `#include <begin_vertex>
  vCata = vec2(aCata, position.y / ${BAL_H.toFixed(2)});`,
)}`;
    shader.fragmentShader = `uniform vec3 uCataCol;
uniform float uCataK;
uniform vec2 uCataY;
varying vec2 vCata;
${shader.fragmentShader.replace(
  '#include <emissivemap_fragment>',
  `#include <emissivemap_fragment>
  float cataBande = smoothstep(uCataY.x - 0.012, uCataY.x + 0.012, vCata.y)
    * (1.0 - smoothstep(uCataY.y - 0.012, uCataY.y + 0.012, vCata.y));
  totalEmissiveRadiance += uCataCol * (uCataK * vCata.x * cataBande);`,
)}`;
  });
}

/** Glow of each copy in a mesh of `n` poles, for its geometry. */
export function lueursDe(n: number): { aCata: InstancedBufferAttribute } {
  const lueurs = new InstancedBufferAttribute(new Float32Array(n), 1);
  return { aCata: lueurs.setUsage(DynamicDrawUsage) };
}

/** Poles that glow. */
const allumes: Piquet[] = [];

const lueurs = ({ lot }: Piquet) => lot.geometry.getAttribute('aCata') as InstancedBufferAttribute;

/** Glow of a pole, 0 to 1. */
export function lueurDe(p: Piquet): number {
  return lueurs(p).getX(p.j);
}

function ecrit(p: Piquet, lueur: number): void {
  const tableau = lueurs(p);
  tableau.setX(p.j, lueur);
  tableau.needsUpdate = true;
}

/** How brightly a reflector `d` metres away answers, at this cosine from the beam's axis. */
function eclatCatadioptre(d: number, cos: number, portee: number): number {
  const { JAL_CATA_COS0: c0, JAL_CATA_COS1: c1, JAL_CATA_D0 } = reglages;
  if (cos <= c0 || d >= portee) return 0;
  const bord = doux((cos - c0) / Math.max(1e-6, c1 - c0));
  return (bord * (1 - (d / portee) ** 4)) / (1 + (d / JAL_CATA_D0) ** 2);
}

function eclaire(p: Piquet, f: Faisceau, part: number): void {
  const { JAL_CATA_Y0, JAL_CATA_Y1 } = reglages;
  const haut = p.etat === DEBOUT ? p.H * ((JAL_CATA_Y0 + JAL_CATA_Y1 - 1) / 2) : 0;
  const x = p.centre.x - f.x;
  const y = p.centre.y + haut - f.y;
  const z = p.centre.z - f.z;
  const d = Math.hypot(x, y, z);
  if (d < 1e-3 || d > f.portee) return;
  const eclat = eclatCatadioptre(d, (x * f.dx + y * f.dy + z * f.dz) / d, f.portee);
  if (eclat <= 0) return;
  const avant = lueurDe(p);
  if (avant === 0) allumes.push(p);
  ecrit(p, avant + eclat * part);
}

/** Lights the reflectors in the beam and lets the others fade. */
export function majCatadioptres(f: Faisceau): void {
  const part = clampv(f.dt / reglages.JAL_CATA_TAU, 0, 1);
  if (part === 0) return;
  // All fade, and those in the beam take their new share of light. None is quite out before it
  // leaves the list, or it would join it twice.
  for (const p of allumes) ecrit(p, Math.max(1e-6, lueurDe(p) * (1 - part)));
  if (f.actif) {
    const iFin = Math.trunc((f.x + f.portee) / CELL_M);
    const kFin = Math.trunc((f.z + f.portee) / CELL_M);
    for (let i = Math.trunc((f.x - f.portee) / CELL_M); i <= iFin; i++) {
      for (let k = Math.trunc((f.z - f.portee) / CELL_M); k <= kFin; k++) {
        const cellule = jalons.grille.get(cleCase(i * CELL_M, k * CELL_M));
        if (cellule) for (const p of cellule) eclaire(p, f, part);
      }
    }
  }
  for (let i = allumes.length - 1; i >= 0; i--) {
    // One that has just begun holds only this image's share of its glow.
    if (lueurDe(allumes[i]) >= SEUIL * part) continue;
    ecrit(allumes[i], 0);
    allumes.splice(i, 1);
  }
}

const faisceau: Faisceau = {
  dt: 0,
  actif: false,
  x: 0,
  y: 0,
  z: 0,
  dx: 0,
  dy: 0,
  dz: 1,
  portee: 0,
};
const _vers = new Vector3();

/** Each image: reads the headlight as it really shines, and lights what it meets. */
export function cataMaj(dt: number): void {
  const { position, target, intensity, distance } = phare;
  _vers.subVectors(target.position, position);
  faisceau.dt = dt;
  faisceau.actif = intensity > 0 && _vers.lengthSq() > 1e-8;
  _vers.normalize();
  faisceau.x = position.x;
  faisceau.y = position.y;
  faisceau.z = position.z;
  faisceau.dx = _vers.x;
  faisceau.dy = _vers.y;
  faisceau.dz = _vers.z;
  faisceau.portee = distance;
  majCatadioptres(faisceau);
}

/** Puts all of them out at once; answers how many glowed. */
export function catadioptresEteint(): number {
  const n = allumes.length;
  for (const p of allumes) ecrit(p, 0);
  allumes.length = 0;
  return n;
}
