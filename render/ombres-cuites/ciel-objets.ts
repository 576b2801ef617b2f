// How much of the sky a model hides from itself: under eaves, between logs, against a trunk. It is baked
// for each vertex, and takes away the sky's light there, never the moon's or a lamp's.
import { BufferAttribute, type BufferGeometry, type Material, type Mesh } from 'three';
import { muet } from '../../commun/muet';
import { greffe } from '../scene/greffe-cle';

export const reglages = { ENABLE_CIEL_OBJETS: true };

const FICHIER = './assets/relief/models/ciel-objets.json';

/** Strength, shared by all materials. */
export const ocObjU = { value: 1 };

/** Names a shape by its vertices: whoever edits a model changes its name. */
export function ocCle(geo: BufferGeometry): string {
  const position = geo.getAttribute('position');
  if (!position) return '';
  const n = position.count;
  const pas = Math.max(1, Math.floor(n / 64));
  let h = 2166136261;
  const mele = (metres: number): void => {
    h = Math.imul(h ^ Math.round(100 * metres), 16777619);
  };
  for (let k = 0; k < n; k += pas) {
    mele(position.getX(k));
    mele(position.getY(k));
    mele(position.getZ(k));
  }
  return `${n}:${(h >>> 0).toString(16)}`;
}

/** One byte a vertex, 255 where no sky is seen. */
type Carte = ReadonlyMap<string, Uint8Array>;

async function charge(): Promise<Carte> {
  const carte = new Map<string, Uint8Array>();
  if (!reglages.ENABLE_CIEL_OBJETS) return carte;
  try {
    const reponse = await fetch(FICHIER);
    if (!reponse.ok) return carte;
    const { cles } = (await reponse.json()) as { cles: Record<string, string> };
    for (const [cle, texte] of Object.entries(cles)) {
      carte.set(
        cle,
        Uint8Array.from(atob(texte), (c) => c.charCodeAt(0)),
      );
    }
  } catch (e) {
    muet(e, 'ombres:ciel-objets');
  }
  return carte;
}

let lue: Promise<Carte> | null = null;

/** What was baked, read once, or `neuve`; nothing when there is no file. Never fails. */
export function cielObjetsCharge(neuve = false): Promise<Carte> {
  if (neuve) lue = null;
  lue ??= charge();
  return lue;
}

/** The vertex attribute `aOccl` of a shape of which nothing is known: open sky. */
export function sansOcclusion(geo: BufferGeometry): void {
  if (geo.hasAttribute('aOccl')) return;
  const { count } = geo.getAttribute('position');
  geo.setAttribute('aOccl', new BufferAttribute(new Uint8Array(count), 1, true));
}

/** Gives a mesh its share of the sky. Copies of it share the shape, and its materials. */
export function ocPose({ geometry, material }: Mesh, carte: Carte): void {
  const octets = carte.get(ocCle(geometry));
  if (octets?.length === geometry.getAttribute('position')?.count) {
    geometry.setAttribute('aOccl', new BufferAttribute(octets, 1, true));
  } else {
    sansOcclusion(geometry);
  }
  for (const mat of [material].flat()) applyOcclusionCiel(mat);
}

/** Lets a material darken by `aOccl`, once. */
export function applyOcclusionCiel(mat: Material): void {
  if (!('isMeshStandardMaterial' in mat) || mat.userData.occlCiel) return;
  mat.userData.occlCiel = true;
  greffe(mat, 'occl', (shader) => {
    shader.uniforms.uOcObjK = ocObjU;
    shader.vertexShader = `attribute float aOccl;
varying float vOccl;
${shader.vertexShader.replace('#include <begin_vertex>', '#include <begin_vertex>\n  vOccl = aOccl;')}`;
    shader.fragmentShader = `uniform float uOcObjK;
varying float vOccl;
${shader.fragmentShader.replace(
  '#include <lights_fragment_begin>',
  `#include <lights_fragment_begin>
  #if defined( RE_IndirectDiffuse )
    irradiance *= 1.0 - uOcObjK * clamp(vOccl, 0.0, 1.0);
  #endif`,
)}`;
  });
}
