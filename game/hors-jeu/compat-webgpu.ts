// Makes the game's scene drawable by the GPU back end, which can't compile our GLSL: materials
// with shaders of their own get a plain stand-in with the same picture, colour and opacity.
import {
  Color,
  type ColorRepresentation,
  type InstancedBufferAttribute,
  type InstancedBufferGeometry,
  type IUniform,
  LineBasicMaterial,
  type Material,
  type Mesh,
  MeshBasicMaterial,
  type Object3D,
  PointsMaterial,
  type ShaderMaterial,
  SpriteMaterial,
  Texture,
} from 'three';
import { clampv } from '../../commun/calcul';

/** What the layer did so far; it keeps counting. */
export interface CompatWebGPU {
  passages: number;
  materiauxSubstitues: number;
  profondeursRetirees: number;
  instancesBornees: number;
  details: { objet: string; typeObjet: string; materiau: string; typeMateriau: string }[];
}

/** Objects that appear later are mended within this many drawings. */
const PASSAGES = 60;

const TEXTURES = ['map', 'uMap', 'uTex', 'uTexture', 'tDiffuse', 'diffuseMap', 'sprite'];
const COULEURS = ['uColor', 'color', 'uTint', 'tint', 'uTeinte'];
const OPACITES = ['uOpacity', 'opacity', 'uAlpha', 'alpha'];
const COMMUNS = [
  'blending',
  'blendSrc',
  'blendDst',
  'blendEquation',
  'side',
  'depthTest',
  'depthWrite',
  'colorWrite',
  'fog',
  'toneMapped',
  'alphaTest',
  'polygonOffset',
  'polygonOffsetFactor',
  'polygonOffsetUnits',
] as const;

type Uniformes = Record<string, IUniform | undefined>;

function estShader(m: Material | null | undefined): m is ShaderMaterial {
  return !!m && 'isShaderMaterial' in m;
}

function premiereTexture(u: Uniformes): Texture | null {
  for (const nom of [...TEXTURES, ...Object.keys(u)]) {
    if (u[nom]?.value instanceof Texture) return u[nom].value;
  }
  return null;
}

function premiereCouleur(source: ShaderMaterial): Color {
  const propre = (source as { color?: unknown }).color;
  if (propre instanceof Color) return propre.clone();
  for (const nom of COULEURS) {
    const v = (source.uniforms as Uniformes)[nom]?.value;
    if (v instanceof Color) return v.clone();
    if (typeof v === 'number' || typeof v === 'string') return new Color(v as ColorRepresentation);
  }
  return new Color(0xffffff);
}

/** Large veils without a picture (aurora, beams, haze) would become solid sheets: they hide. */
function opaciteCompat(source: ShaderMaterial, enMaille: boolean, texture: boolean): number {
  if (source.transparent && enMaille && !texture) return 0;
  for (const nom of OPACITES) {
    const v = (source.uniforms as Uniformes)[nom]?.value;
    if (typeof v === 'number' && Number.isFinite(v)) return clampv(v, 0, 1);
  }
  return source.transparent ? Math.min(source.opacity, 0.35) : source.opacity;
}

function genre(o: Object3D, source: ShaderMaterial): Material {
  if ('isPoints' in o) {
    const taille = (source.uniforms as Uniformes).uSize?.value;
    const size = Number.isFinite(taille) ? clampv(taille, 1, 48) : 3;
    return new PointsMaterial({ size, sizeAttenuation: false });
  }
  if ('isSprite' in o) return new SpriteMaterial();
  if ('isLine' in o) return new LineBasicMaterial();
  return new MeshBasicMaterial();
}

/** Plain material that stands in for `source`, as first met on `o`. */
export function simplifieShaderMaterial(source: ShaderMaterial, o: Object3D): Material {
  const attributs = (o as Mesh).geometry?.attributes ?? {};
  const texture = attributs.uv ? premiereTexture(source.uniforms) : null;
  const opacity = opaciteCompat(source, 'isMesh' in o, !!texture);
  const m = genre(o, source);
  for (const cle of COMMUNS) {
    const v = (source as unknown as Record<string, unknown>)[cle];
    if (v !== undefined && cle in m) Object.assign(m, { [cle]: v });
  }
  Object.assign(m, {
    color: premiereCouleur(source),
    map: texture,
    opacity,
    transparent: source.transparent || opacity < 1,
    vertexColors: !!attributs.color,
    name: source.name ? `${source.name} [WebGPU]` : 'WebGPU · matériau GLSL simplifié',
    // Effects write their uniforms in each image: they find the same table.
    uniforms: source.uniforms,
  });
  m.userData = { ...source.userData, __materiauWebGL: source };
  return m;
}

/** Gives an unbounded instanced shape the number of instances that its attributes hold. */
function borneInstances(o: Mesh, bilan: CompatWebGPU): void {
  const forme = o.geometry as InstancedBufferGeometry | undefined;
  if (!forme?.isInstancedBufferGeometry || Number.isFinite(forme.instanceCount)) return;
  const limites = Object.values(forme.attributes)
    .filter((a): a is InstancedBufferAttribute => 'isInstancedBufferAttribute' in a)
    .map((a) => a.count * (a.meshPerAttribute || 1));
  if (Number.isFinite(o.count)) limites.push(o.count as number);
  forme.instanceCount = limites.length ? Math.max(0, Math.min(...limites)) : 1;
  bilan.instancesBornees++;
}

/** Returns what mends a scene, and its running count. */
export function creeCompatWebGPU() {
  const bilan: CompatWebGPU = {
    passages: 0,
    materiauxSubstitues: 0,
    profondeursRetirees: 0,
    instancesBornees: 0,
    details: [],
  };
  const substituts = new WeakMap<Material, Material>();

  const remplace = (source: Material, o: Object3D): Material => {
    if (!estShader(source)) return source;
    let m = substituts.get(source);
    if (!m) {
      m = simplifieShaderMaterial(source, o);
      substituts.set(source, m);
      bilan.materiauxSubstitues++;
      bilan.details.push({
        objet: o.name,
        typeObjet: o.type,
        materiau: source.name,
        typeMateriau: source.type,
      });
    }
    return m;
  };

  const repare = (objet: Object3D): void => {
    const o = objet as Mesh;
    borneInstances(o, bilan);
    if (Array.isArray(o.material)) o.material = o.material.map((m) => remplace(m, o));
    else if (o.material) o.material = remplace(o.material, o);
    for (const cle of ['customDepthMaterial', 'customDistanceMaterial'] as const) {
      if (!estShader(o[cle])) continue;
      o[cle] = undefined;
      bilan.profondeursRetirees++;
    }
  };

  return {
    bilan,
    prepare(scene: Object3D): CompatWebGPU {
      scene.traverse(repare);
      return bilan;
    },
    /** Before each drawing: walks the scene at first, then from time to time. */
    passe(scene: Object3D): void {
      bilan.passages++;
      if (bilan.passages <= PASSAGES || bilan.passages % PASSAGES === 0) scene.traverse(repare);
    },
  };
}
