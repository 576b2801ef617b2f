// Flags of finishes and slaloms, and the names over the finishes. All flags of the mountain are drawn
// together: masts in one call, cloths in another. So are the names.
import {
  BoxGeometry,
  BufferAttribute,
  BufferGeometry,
  Color,
  DoubleSide,
  InstancedBufferAttribute,
  InstancedMesh,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  type Object3D,
  SRGBColorSpace,
  Vector3,
} from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { clampv } from '../../commun/calcul';
import type { Course } from '../../etat/etat-descente';
import { etatVue } from '../../etat/etat-vue';
import { applyBrumeVallee } from '../../render/ciel/brume-vallee';
import { greffe } from '../../render/scene/greffe-cle';
import { texturePeinte } from '../../render/scene/textures';
import { materiauxDe, pourChaqueMesh } from '../../ride/modeles/models';
import { nomCourse, PORTE_LARGEUR, porteCourse } from './course';

export const reglages = {
  /** Wave of the cloth as a share of its length, its speed, its number, and how much it slants. */
  CR_VENT_AMPL: 0.2,
  CR_VENT_FREQ: 3.1,
  CR_VENT_ONDES: 1.9,
  CR_VENT_BIAIS: 1.1,
  /** Radians by which flags turn with the gusts. */
  CR_VENT_MAT: 0.13,
};

/** Height of every flag, and how deep it stands in the snow. */
const CR_DRAPEAU_H = 3;
export const CR_DRAPEAU_SINK = 0.15;

export const ROUGE = new Color(0xd94f4f);

/** One flag. Its cloth leaves the mast toward (cos rotY, -sin rotY). */
export interface Fanion {
  course: number;
  x: number;
  /** Height of its foot, once it is planted. */
  y: number;
  z: number;
  /** Metres by which it stands in the snow. */
  enfonce: number;
  rotY: number;
  echelle: number;
  couleur: Color;
  /** Shines by itself: the gate that is due. */
  luit: boolean;
  /** Turns with the gusts. */
  tourne: boolean;
}

/** Mast on the axis with its foot at 0, cloth toward +x; null without cloth. */
interface Gabarit {
  mat: BufferGeometry;
  etoffe: BufferGeometry | null;
}

/** Seconds of wind, and the angle to which it has turned the flags. */
export const crVentU = { value: 0 };
export const crVentCap = { value: 0 };

const fanions: Fanion[] = [];
let mats: InstancedMesh | null = null;
let etoffes: InstancedMesh | null = null;
/** Race whose flags are drawn; -1 for all. */
let vue = -1;

function estEtoffe(mesh: Mesh): boolean {
  return materiauxDe(mesh).some((m) => {
    const { r, g, b } = (m as MeshStandardMaterial).color ?? {};
    return /red|flag|drapeau|pavillon/i.test(m.name) || (r > 0.5 && g < 0.35 && b < 0.35);
  });
}

/** Shapes to copy. Without the model plain posts mark the finishes. */
export function gabaritDrapeau(modele: Object3D | null): Gabarit {
  const formes: [mat: BufferGeometry[], etoffe: BufferGeometry[]] = [[], []];
  modele?.updateMatrixWorld(true);
  if (modele) {
    pourChaqueMesh(modele, (mesh) => {
      const { geometry } = mesh;
      const forme = geometry.index ? geometry.toNonIndexed() : geometry.clone();
      forme.applyMatrix4(mesh.matrixWorld);
      for (const nom of Object.keys(forme.attributes)) {
        if (nom !== 'position' && nom !== 'normal') forme.deleteAttribute(nom);
      }
      formes[Number(estEtoffe(mesh))].push(forme);
    });
  }
  const [mat, etoffe] = formes.map((f) => (f.length ? mergeGeometries(f) : null));
  if (!mat || !etoffe) {
    const poteau = new BoxGeometry(0.5, CR_DRAPEAU_H, 0.5).translate(0, CR_DRAPEAU_H / 2, 0);
    return { mat: poteau, etoffe: null };
  }
  for (const forme of [mat, etoffe]) forme.computeBoundingBox();
  const [pied, drap] = [mat.boundingBox!, etoffe.boundingBox!];
  const bas = Math.min(pied.min.y, drap.min.y);
  const echelle = CR_DRAPEAU_H / Math.max(0.5, Math.max(pied.max.y, drap.max.y) - bas);
  const dx = drap.min.x + drap.max.x - pied.min.x - pied.max.x;
  const dz = drap.min.z + drap.max.z - pied.min.z - pied.max.z;
  for (const forme of [mat, etoffe]) {
    forme.translate(0, -bas, 0).rotateY(Math.atan2(dz, dx)).scale(echelle, echelle, echelle);
  }
  return { mat, etoffe };
}

/** Share of its colour that every cloth gives back as light: half of them turn their back to the moon. */
const LUEUR = 0.28;

const glsl = (n: number): string => n.toFixed(6);

/**
 * Lets a cloth wave: still at its mast, widest at its free end. Its normals follow the folds, so that
 * their crests catch the moon. A flag that is due shines in its own colour.
 */
function _crFlotte(mat: MeshStandardMaterial, forme: BufferGeometry): void {
  forme.computeBoundingBox();
  const { min, max } = forme.boundingBox!;
  const long = max.x - min.x;
  const r = reglages;
  const onde = 2 * Math.PI * r.CR_VENT_ONDES;
  const ampl = long * r.CR_VENT_AMPL;
  const loi = `
attribute vec2 aFanion;
uniform float uVent;
uniform float uVentCap;
varying float vLuit;
vec2 ondeFanion(vec3 p) {
  float q = clamp((p.x - ${glsl(min.x)}) / ${glsl(long)}, 0.0, 1.0);
  float h = (p.y - ${glsl(min.y)}) / ${glsl(max.y - min.y)};
  float a = ${glsl(onde)} * q + ${glsl(r.CR_VENT_BIAIS)} * h - ${glsl(r.CR_VENT_FREQ)} * uVent;
  float b = 2.7 * q + 0.6 * h - 1.7 * uVent;
  float w = sin(a) + 0.45 * sin(b);
  float pente = ${glsl(onde)} * cos(a) + 1.215 * cos(b);
  return ${glsl(ampl)} * q * vec2(w * q, (pente * q + 2.0 * w) / ${glsl(long)});
}
vec3 tourneFanion(vec3 p) {
  float a = uVentCap * aFanion.y;
  return vec3(p.x * cos(a) + p.z * sin(a), p.y, p.z * cos(a) - p.x * sin(a));
}
`;
  greffe(mat, `vent ${loi}`, (shader) => {
    shader.uniforms.uVent = crVentU;
    shader.uniforms.uVentCap = crVentCap;
    shader.vertexShader =
      loi +
      shader.vertexShader
        .replace(
          '#include <beginnormal_vertex>',
          `#include <beginnormal_vertex>
  objectNormal.x -= ondeFanion(position).y * objectNormal.z;
  objectNormal = tourneFanion(normalize(objectNormal));`,
        )
        .replace(
          '#include <begin_vertex>',
          `#include <begin_vertex>
  vLuit = aFanion.x;
  transformed.z += ondeFanion(position).x;
  transformed = tourneFanion(transformed);`,
        );
    shader.fragmentShader = `varying float vLuit;
${shader.fragmentShader
  .replace(
    '#include <roughnessmap_fragment>',
    `#include <roughnessmap_fragment>
  roughnessFactor = mix(roughnessFactor, 0.42, vLuit);`,
  )
  .replace(
    '#include <tonemapping_fragment>',
    `#include <tonemapping_fragment>
  gl_FragColor.rgb += mix(${glsl(LUEUR)}, 0.95, vLuit) * diffuseColor.rgb;`,
  )}`;
  });
}

function lot(forme: BufferGeometry, color: number): InstancedMesh {
  const matiere = new MeshStandardMaterial({ color, roughness: 0.85, side: DoubleSide });
  applyBrumeVallee(matiere);
  const mesh = new InstancedMesh(forme, matiere, fanions.length);
  mesh.frustumCulled = false;
  etatVue.scene.add(mesh);
  return mesh;
}

/** Height of the ground at x, z in metres. */
type Sol = (x: number, z: number) => number;

/** Plants all flags, once. */
export function fanionsPlante({ mat, etoffe }: Gabarit, liste: readonly Fanion[], sol: Sol): void {
  fanions.push(...liste);
  mats = lot(mat, etoffe ? 0x2b2620 : 0xd94f4f);
  mats.name = 'drapeaux-mats';
  if (etoffe) {
    etoffes = lot(etoffe, 0xffffff);
    etoffes.name = 'drapeaux-etoffes';
    etoffe.setAttribute(
      'aFanion',
      new InstancedBufferAttribute(new Float32Array(2 * fanions.length), 2),
    );
    _crFlotte(etoffes.material as MeshStandardMaterial, etoffe);
  }
  fanionsPose(sol);
}

/** Stands the flags on the ground, and the names above them. */
export function fanionsPose(sol: Sol): void {
  for (const f of fanions) f.y = sol(f.x, f.z) - f.enfonce;
  fanionsPeint();
  pancartesPose();
}

function pancartesPose(): void {
  const places = pancartes?.geometry.getAttribute('position');
  if (!places) return;
  for (let i = 0; i < places.count; i++) {
    places.setY(i, hautArrivee(Math.floor(i / 4)) + hauteurs[i]);
  }
  places.needsUpdate = true;
}

/** Top of the higher flag of a finish. */
function hautArrivee(course: number): number {
  const siens = fanions.filter((f) => f.course === course && f.tourne);
  return Math.max(...siens.map((f) => f.y + CR_DRAPEAU_H));
}

const matrice = new Matrix4();
const echelle = new Vector3();

/** Hands over the flags that are in view and what has changed on them. Not in every image. */
export function fanionsPeint(): void {
  let n = 0;
  for (const f of fanions) {
    if (vue >= 0 && f.course !== vue) continue;
    matrice.makeRotationY(f.rotY).scale(echelle.setScalar(f.echelle)).setPosition(f.x, f.y, f.z);
    mats?.setMatrixAt(n, matrice);
    etoffes?.setMatrixAt(n, matrice);
    etoffes?.setColorAt(n, f.couleur);
    etoffes?.geometry.attributes.aFanion.setXY(n, Number(f.luit), Number(f.tourne));
    n++;
  }
  for (const mesh of [mats, etoffes]) {
    if (!mesh) continue;
    mesh.count = n;
    mesh.instanceMatrix.needsUpdate = true;
    if (mesh.instanceColor) mesh.instanceColor.needsUpdate = true;
    if (mesh.geometry.attributes.aFanion) mesh.geometry.attributes.aFanion.needsUpdate = true;
  }
}

/** Shows the flags and the name of one race; all of them for -1. */
export function drapeauxMontre(course: number): void {
  vue = course;
  fanionsPeint();
  pancartes?.geometry.setDrawRange(6 * Math.max(0, course), course < 0 ? Infinity : 6);
}

/** Each image: they wave. */
export function crDrapeauxVent(dt: number): void {
  if (!etoffes) return;
  const t = (crVentU.value += dt);
  crVentCap.value = reglages.CR_VENT_MAT * (Math.sin(0.9 * t) + 0.4 * Math.sin(2.3 * t));
}

/** Letters of the names, in pixels, and the height of a line. */
const LETTRE = 96;
const LIGNE = Math.round(1.7 * LETTRE);
const LARGE_MAX = 1024;
/** Metres before the camera over which they appear. */
const PANCARTE_M = [18, 48];

let pancartes: Mesh | null = null;
/** How far each of its points lies above the flags. */
const hauteurs: number[] = [];

/** The name of each race over the flags of its finish, to be read by those who arrive. */
export function pancartesCree(courses: readonly Course[]): void {
  const larges = courses.map(() => LARGE_MAX);
  const map = texturePeinte(LARGE_MAX, LIGNE * courses.length, (trait) => {
    trait.font = `400 ${LETTRE}px 'Londrina Solid', Poppins, sans-serif`;
    trait.textAlign = 'center';
    trait.textBaseline = 'middle';
    trait.lineWidth = 0.16 * LETTRE;
    trait.lineJoin = 'round';
    trait.miterLimit = 2;
    trait.strokeStyle = 'rgba(0,0,0,0.5)';
    trait.fillStyle = '#ffffff';
    courses.forEach((c, i) => {
      const nom = nomCourse(c, i).toUpperCase();
      const large = clampv(Math.ceil(trait.measureText(nom).width) + 86, 256, LARGE_MAX);
      larges[i] = large;
      const y = (i + 0.54) * LIGNE;
      trait.strokeText(nom, large / 2, y, large - 40);
      trait.fillText(nom, large / 2, y, large - 40);
    });
  });
  map.colorSpace = SRGBColorSpace;
  map.anisotropy = 4;
  const sommets: number[] = [];
  const uvs: number[] = [];
  const faces: number[] = [];
  courses.forEach((c, i) => {
    const { x, z, dx, dz } = porteCourse(c, 'arrivee');
    const demi = (0.85 * PORTE_LARGEUR) / 2;
    const bas = 0.6;
    const haut = bas + (2 * demi * LIGNE) / larges[i];
    for (const [cote, y] of [
      [-1, haut],
      [1, haut],
      [-1, bas],
      [1, bas],
    ]) {
      sommets.push(x - dz * demi * cote, 0, z + dx * demi * cote);
      hauteurs.push(y);
      uvs.push(cote < 0 ? 0 : larges[i] / LARGE_MAX, 1 - (y === haut ? i : i + 1) / courses.length);
    }
    faces.push(...[0, 2, 1, 1, 2, 3].map((k) => 4 * i + k));
  });
  const forme = new BufferGeometry()
    .setAttribute('position', new BufferAttribute(new Float32Array(sommets), 3))
    .setAttribute('uv', new BufferAttribute(new Float32Array(uvs), 2))
    .setIndex(faces);
  const lettres = new MeshBasicMaterial({
    map,
    transparent: true,
    depthWrite: false,
    // White letters stay white by night.
    toneMapped: false,
    fog: false,
    side: DoubleSide,
    forceSinglePass: true,
  });
  // From close by a name would fill the picture of whoever rides through.
  greffe(lettres, 'de-loin', (shader) => {
    shader.fragmentShader = shader.fragmentShader.replace(
      '#include <map_fragment>',
      `#include <map_fragment>
  diffuseColor.a *= smoothstep(${PANCARTE_M.map(glsl).join()}, 1.0 / gl_FragCoord.w);`,
    );
  });
  pancartes = new Mesh(forme, lettres);
  pancartes.name = 'pancartes-courses';
  pancartes.frustumCulled = false;
  etatVue.scene.add(pancartes);
  pancartesPose();
}
