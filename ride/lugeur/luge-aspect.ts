// Metal, neon and glass of the sled. Its runner plate mirrors a small painted night; tubes along its
// sides and a body of glass are what the player earns with stars.
import {
  AdditiveBlending,
  BackSide,
  BufferAttribute,
  BufferGeometry,
  type Color,
  CylinderGeometry,
  DoubleSide,
  Group,
  InstancedMesh,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  type Object3D,
  PlaneGeometry,
  PointLight,
  Points,
  PointsMaterial,
  Vector3,
} from 'three';
import { muet } from '../../commun/muet';
import { greffe } from '../../render/scene/greffe-cle';
import { getSoftGlowTexture } from '../../render/scene/textures';
import { materiauxDe, pourChaqueMesh } from '../modeles/models';
import { getRunnerEnvTexture } from './reflet-luge';

export const reglages = {
  /** How strongly the runner plate mirrors. */
  METAL_LUGE_INT: 6,
  // Sizes of the neon as shares of the sled's own box.
  NEON_LEN: 0.92,
  NEON_THICK: 0.04,
  NEON_SPACING: 0.5,
  NEON_Y: 0.055,
  /** Halos along each tube. */
  NEON_GLOW_N: 4,
  NEON_GLOW_SIZE: 0.4,
  NEON_GLOW_OP: 0.26,
  /** Light on the snow, in the sled's own units. */
  NEON_POOL_SIZE: 3.6,
  NEON_POOL_OP: 0.2,
  /** Real lights cost frames: each compiles all materials anew and lights every pixel. */
  NEON_LIGHT: false,
  NEON_LIGHT_INT: 6,
  NEON_LIGHT_DIST: 14,
  GLASS_TINT: 0xcfeaff,
  GLASS_METAL: 0.15,
  GLASS_ROUGH: 0.12,
  GLASS_OPACITY: 0.44,
  GLASS_ENV: 1.6,
};

/** What the player wears now. */
export const etatAspect = { ENABLE_SLED_NEON: false, NEON_COL: 0x30f2ff, glassOn: false };

/** Lets the runner plate mirror the night; answers how many materials it found. */
export function habilleMetalLuge(luge: Object3D): number {
  let n = 0;
  pourChaqueMesh(luge, (mesh) => {
    for (const m of materiauxDe(mesh) as MeshStandardMaterial[]) {
      if (!m.name.toLowerCase().includes('luge-metal')) continue;
      try {
        m.envMap = getRunnerEnvTexture();
        m.envMapIntensity = reglages.METAL_LUGE_INT;
        m.needsUpdate = true;
        n++;
      } catch (e) {
        muet(e, 'luge:metal');
      }
    }
  });
  return n;
}

/** The neon of the sled: two tubes, their halos and the light on the snow, a draw call each. */
interface Neon {
  groupe: Group;
  tubes: InstancedMesh;
  halos: Points<BufferGeometry, PointsMaterial>;
  flaque: Mesh;
  lumieres: PointLight[];
  /** The sled's box: sizes, and the middle of its bottom. */
  taille: Vector3;
  pied: Vector3;
}
let neon: Neon | null = null;

/** Length of the sled as drawn; the sizes of points know nothing of their group's scale. */
export const LONGUEUR_M = 1.3;
/** Points are sized for a field of view of 90°; the camera's is half as wide. */
const VERS_POINT = 1 / Math.tan((23 * Math.PI) / 180);
const matrice = new Matrix4();

/** Lays the neon out along the sled. Call it again after a change of `reglages`. */
export function applyNeon(): void {
  if (!neon) return;
  const r = reglages;
  const { taille, pied, tubes, halos, flaque, lumieres } = neon;
  const selonX = taille.x >= taille.z;
  const large = selonX ? taille.z : taille.x;
  const long = (selonX ? taille.x : taille.z) * r.NEON_LEN;
  const epais = Math.max(taille.y, large) * r.NEON_THICK;
  const grand = Math.max(taille.x, taille.z);
  const y = pied.y + taille.y * r.NEON_Y;
  const place = (part: number, cote: number): [number, number, number] => {
    const d = cote * large * r.NEON_SPACING;
    return selonX ? [pied.x + part * long, y, pied.z + d] : [pied.x + d, y, pied.z + part * long];
  };
  const points: number[] = [];
  [-1, 1].forEach((cote, i) => {
    matrice.makeScale(selonX ? long : epais, epais, selonX ? epais : long);
    tubes.setMatrixAt(i, matrice.setPosition(...place(0, cote)));
    for (let k = 0; k < r.NEON_GLOW_N; k++) {
      points.push(...place(r.NEON_GLOW_N > 1 ? k / (r.NEON_GLOW_N - 1) - 0.5 : 0, cote));
    }
    lumieres[i]?.position.set(...place(0, cote));
  });
  tubes.instanceMatrix.needsUpdate = true;
  halos.geometry.setAttribute('position', new BufferAttribute(new Float32Array(points), 3));
  halos.material.size = LONGUEUR_M * r.NEON_GLOW_SIZE * VERS_POINT;
  const d = (1.6 * r.NEON_POOL_SIZE) / Math.max(0.0001, grand);
  flaque.scale.set(d * taille.x, 1, d * taille.z);
  flaque.position.set(pied.x, pied.y + 0.02 * taille.y, pied.z);
}

/** Its light is the same by night and by day, and no fog dims it. */
const BRUT = { toneMapped: false, fog: false } as const;
const LUEUR = {
  ...BRUT,
  transparent: true,
  depthWrite: false,
  blending: AdditiveBlending,
} as const;

/**
 * The light lies flat under the sled, the snow doesn't. Brought 1.5 m nearer on its way to the eye,
 * it covers the same place in the picture, and no bump cuts it.
 */
const DEVANT = `#include <project_vertex>
  mvPosition.xyz *= 1.0 - 1.5 / max(2.0, length(mvPosition.xyz));
  gl_Position = projectionMatrix * mvPosition;`;

function creeNeon(mesh: Mesh): Neon {
  const r = reglages;
  mesh.geometry.computeBoundingBox();
  const boite = mesh.geometry.boundingBox!;
  const taille = boite.getSize(new Vector3());
  const pied = boite.getCenter(new Vector3()).setY(boite.min.y);
  const color = etatAspect.NEON_COL;
  const map = getSoftGlowTexture();
  const tube = new CylinderGeometry(0.5, 0.5, 1, 10);
  if (taille.x >= taille.z) tube.rotateZ(Math.PI / 2);
  else tube.rotateX(Math.PI / 2);
  const tubes = new InstancedMesh(tube, new MeshBasicMaterial({ ...BRUT, color }), 2);
  const halos = new Points(
    new BufferGeometry(),
    new PointsMaterial({ ...LUEUR, color, map, opacity: r.NEON_GLOW_OP }),
  );
  const lueur = new MeshBasicMaterial({ ...LUEUR, color, map, opacity: r.NEON_POOL_OP });
  greffe(lueur, 'flaque-neon', (shader) => {
    shader.vertexShader = shader.vertexShader.replace('#include <project_vertex>', DEVANT);
  });
  const flaque = new Mesh(new PlaneGeometry(1, 1).rotateX(-Math.PI / 2), lueur);
  flaque.renderOrder = 2;
  const lumieres = r.NEON_LIGHT
    ? [-1, 1].map(() => new PointLight(color, r.NEON_LIGHT_INT, r.NEON_LIGHT_DIST, 2))
    : [];
  const groupe = new Group();
  groupe.add(tubes, halos, flaque, ...lumieres);
  for (const o of groupe.children) {
    o.userData.kind = 'neon';
    o.frustumCulled = false;
  }
  return { groupe, tubes, halos, flaque, lumieres, taille, pied };
}

/** Adds neon and glass to a new sled, dark until the player chooses them. */
export function addSledNeon(luge: Object3D): void {
  const [mesh] = corpsDeLuge(luge);
  if (!mesh) return;
  neon = creeNeon(mesh);
  mesh.add(neon.groupe);
  applyNeon();
  setSledNeon(etatAspect.ENABLE_SLED_NEON);
  // Shown by nobody, it has the glass compiled with the rest.
  const temoin = new Mesh(mesh.geometry, (verre ??= makeGlassMat()));
  temoin.receiveShadow = mesh.receiveShadow;
  temoin.visible = false;
  temoin.userData.kind = 'verre';
  mesh.add(temoin);
}

export function setSledNeon(on: boolean): void {
  etatAspect.ENABLE_SLED_NEON = on;
  if (neon) neon.groupe.visible = on;
}

/** Colour as 0xrrggbb. */
export function setNeonColor(couleur: number): void {
  etatAspect.NEON_COL = couleur;
  for (const o of neon?.groupe.children ?? []) {
    const { color } = (o as Mesh<BufferGeometry, MeshBasicMaterial>).material ?? o;
    (color as Color).set(couleur);
  }
}

let verre: MeshStandardMaterial | null = null;
/** Materials that the sled had before it became glass. */
let origine: Map<Mesh, Mesh['material']> | null = null;

/** Glass without transmission: the scene would be drawn a second time for it. */
export function makeGlassMat(): MeshStandardMaterial {
  const r = reglages;
  const mat = new MeshStandardMaterial({
    name: 'luge-verre',
    color: r.GLASS_TINT,
    metalness: r.GLASS_METAL,
    roughness: r.GLASS_ROUGH,
    opacity: r.GLASS_OPACITY,
    envMapIntensity: r.GLASS_ENV,
    transparent: true,
    depthWrite: false,
    side: DoubleSide,
    // Its shadow is drawn like that of the sled's own materials, without a program more.
    shadowSide: BackSide,
    // Two passes would look up the program anew in each image.
    forceSinglePass: true,
    fog: false,
  });
  try {
    mat.envMap = getRunnerEnvTexture();
  } catch (e) {
    muet(e, 'luge:verre');
  }
  return mat;
}

/** Surfaces of the sled itself, without the neon that it may wear. */
export function corpsDeLuge(luge: Object3D): Mesh[] {
  const corps: Mesh[] = [];
  pourChaqueMesh(luge, (mesh) => {
    if (!mesh.userData.kind) corps.push(mesh);
  });
  return corps;
}

/** Makes the sled glass, or gives it its own materials back; `luge` is null while there is none. */
export function setSledGlass(on: boolean, luge: Object3D | null): void {
  etatAspect.glassOn = on;
  if (!luge) return;
  if (on) {
    const corps = corpsDeLuge(luge);
    origine ??= new Map(corps.map((mesh) => [mesh, mesh.material]));
    const mat = (verre ??= makeGlassMat());
    for (const mesh of corps) {
      mesh.material = Array.isArray(mesh.material) ? mesh.material.map(() => mat) : mat;
    }
  } else for (const [mesh, materiau] of origine ?? []) mesh.material = materiau;
}

/** Forgets what belonged to a sled that is gone. The glass serves the next one, too. */
export function lugeAspectRaz(): void {
  neon = null;
  origine = null;
  etatAspect.glassOn = false;
}
