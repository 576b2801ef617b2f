// Thousands of copies of a simple form, in one draw call. A copy of few triangles costs a graphics card
// more than all its pixels when it is drawn by itself: here one draw holds a packet of neighbours, and
// each vertex looks up where its copy stands. Packets out of view or behind the slope cost nothing.
import {
  BufferAttribute,
  type BufferGeometry,
  DataTexture,
  DynamicDrawUsage,
  FloatType,
  type Frustum,
  type FrustumArray,
  InstancedBufferAttribute,
  InstancedBufferGeometry,
  type Material,
  Mesh,
  RGBAFormat,
  Sphere,
  Vector3,
} from 'three';

import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { longueur, rangMorton } from '../../commun/calcul';
import { enCarte } from '../../commun/coordonnees';
import { etatVue } from '../../etat/etat-vue';
import { solCacheBoule, solCacheVue } from '../../terrain/dessin/sol-cache';
import { greffe } from './greffe-cle';

/** Copies in a packet. */
const PAQUET = 64;
/** Copies in a row of the picture that holds their places, three texels each. */
const RANGEE = 256;

interface Paquet {
  /** Its first copy, and how many there are. */
  de: number;
  n: number;
  /** Ball around the feet, and the size of the largest copy. */
  pieds: Sphere;
  taille: number;
  /** The only form that stands for them; any does when absent. */
  seule?: FormeFoule;
}

/** Where copies stand. Several forms may stand for them, each at its own distances. */
export interface Foule {
  places: { value: DataTexture };
  nombre: number;
  paquets: Paquet[];
  formes: FormeFoule[];
}

function image(copies: number): DataTexture {
  const rangees = Math.max(1, Math.ceil(copies / RANGEE));
  const nombres = new Float32Array(12 * RANGEE * rangees);
  const texture = new DataTexture(nombres, 3 * RANGEE, rangees, RGBAFormat, FloatType);
  texture.needsUpdate = true;
  return texture;
}

export function creeFoule(): Foule {
  return { places: { value: image(0) }, nombre: 0, paquets: [], formes: [] };
}

/** Ball around the feet of `n` copies. */
function autour(foule: Foule, de: number, n: number): Sphere {
  const nombres = foule.places.value.image.data as Float32Array;
  const pieds = Array.from({ length: n }, (_, i) => {
    const k = 12 * (de + i);
    return new Vector3(nombres[k + 3], nombres[k + 7], nombres[k + 11]);
  });
  return new Sphere().setFromPoints(pieds);
}

/** To be called when somebody has moved copies. */
export function fouleBougee(foule: Foule): void {
  foule.places.value.needsUpdate = true;
  for (const paquet of foule.paquets) paquet.pieds = autour(foule, paquet.de, paquet.n);
}

/** Numbers of the copies at `places`, neighbours side by side. */
function parVoisinage(places: Float32Array): Float64Array {
  const n = places.length / 16;
  const rangs = new Float64Array(n);
  for (let i = 0; i < n; i++) {
    rangs[i] = n * rangMorton(enCarte(places[16 * i + 12]), enCarte(places[16 * i + 14])) + i;
  }
  return rangs.sort().map((rang) => ((rang % n) + n) % n);
}

/**
 * Stands more copies; `places` holds a matrix of 16 numbers for each. With `seule` no other form stands
 * for them.
 */
export function agranditFoule(foule: Foule, places: Float32Array, seule?: FormeFoule): void {
  const ordre = parVoisinage(places);
  const avant = foule.places.value;
  const apres = image(foule.nombre + ordre.length);
  const cible = apres.image.data as Float32Array;
  cible.set((avant.image.data as Float32Array).subarray(0, 12 * foule.nombre));
  avant.dispose();
  foule.places.value = apres;
  for (let debut = 0; debut < ordre.length; debut += PAQUET) {
    const copies = ordre.subarray(debut, debut + PAQUET);
    let taille = 0;
    for (const i of copies) {
      const m = places.subarray(16 * i, 16 * i + 16);
      // Its rows: the last one is the same for all.
      for (let k = 0; k < 12; k++) cible[12 * foule.nombre + k] = m[4 * (k % 4) + (k >> 2)];
      foule.nombre++;
      taille = Math.max(taille, Math.hypot(m[4], m[5], m[6]));
    }
    const [de, n] = [foule.nombre - copies.length, copies.length];
    foule.paquets.push({ de, n, pieds: autour(foule, de, n), taille, seule });
  }
  for (const forme of foule.formes) forme.agrandit();
}

/** The form as often as a packet needs it; its vertices know the number of their copy. */
function enPaquet(forme: BufferGeometry): InstancedBufferGeometry {
  const copies = Array.from({ length: PAQUET }, (_, i) => {
    const copie = forme.clone();
    const rangs = new Uint8Array(copie.getAttribute('position').count).fill(i);
    return copie.setAttribute('aRang', new BufferAttribute(rangs, 1));
  });
  const { index, attributes } = mergeGeometries(copies)!;
  const geo = new InstancedBufferGeometry();
  geo.setIndex(index);
  for (const [nom, valeurs] of Object.entries(attributes)) geo.setAttribute(nom, valeurs);
  // Copies stand all around: the renderer sorts by this.
  geo.boundingSphere = new Sphere();
  return geo;
}

const _boule = new Sphere();

/** What stands for copies at some distances from the camera. */
export class FormeFoule extends Mesh<InstancedBufferGeometry, Material> {
  /** Metres from the camera from which on, and up to which, any copy shows. */
  de = 0;
  a = Number.POSITIVE_INFINITY;
  readonly foule: Foule;
  /** How far a copy of size 1 reaches from its foot. */
  private readonly etendue: number;
  private choisis = new InstancedBufferAttribute(new Float32Array(0), 2);

  constructor(foule: Foule, forme: BufferGeometry, mat: Material, etendue?: number) {
    super(enPaquet(forme), mat);
    this.foule = foule;
    if (!forme.boundingSphere) forme.computeBoundingSphere();
    const { center, radius } = forme.boundingSphere!;
    this.etendue = etendue ?? center.length() + radius;
    this.matrixAutoUpdate = false;
    foule.formes.push(this);
    this.agrandit();
  }

  /** Makes room for all packets. */
  agrandit(): void {
    const { geometry, foule } = this;
    const { paquets } = foule;
    geometry.dispose();
    // Until a camera has looked it draws one: the warm-up must have drawn something.
    this.choisis = new InstancedBufferAttribute(new Float32Array(2 * paquets.length || 2), 2);
    this.choisis.setUsage(DynamicDrawUsage);
    geometry.setAttribute('aPaquet', this.choisis);
    if (paquets.length) this.choisis.set([paquets[0].de, paquets[0].n]);
    geometry.instanceCount = 1;
  }

  /** How many copies the last camera saw, for authors. */
  get vues(): number {
    const { array } = this.choisis;
    let n = 0;
    for (let i = 0; i < this.geometry.instanceCount; i++) n += array[2 * i + 1];
    return n;
  }

  /** The renderer asks this before it draws, once for each camera. */
  override intersectsFrustum(vue: Frustum | FrustumArray): boolean {
    const { x, z } = etatVue.camera.position;
    const { array } = this.choisis;
    const cache = 'planes' in vue && solCacheVue(vue);
    let n = 0;
    let change = false;
    for (const { de, n: copies, pieds, taille, seule } of this.foule.paquets) {
      if (seule && seule !== this) continue;
      const { center, radius } = pieds;
      const loin = longueur(center.x - x, center.z - z);
      if (loin - radius > this.a || loin + radius < this.de) continue;
      _boule.center = center;
      _boule.radius = radius + this.etendue * taille;
      if (!vue.intersectsSphere(_boule) || (cache && solCacheBoule(_boule))) continue;
      change ||= array[2 * n] !== de;
      array[2 * n] = de;
      array[2 * n + 1] = copies;
      n++;
    }
    if (change) this.choisis.needsUpdate = true;
    this.geometry.instanceCount = n;
    return n > 0;
  }

  /** No ray meets it: its vertices don't stand where they are drawn. */
  override raycast(): void {}
}

/** Lets a material draw a crowd: all that asks where an instance stands finds the copy's place. */
export function greffeFoule(mat: Material, { places }: Foule): void {
  greffe(mat, 'foule', (shader) => {
    shader.uniforms.uFoule = places;
    shader.vertexShader = `#define USE_INSTANCING
uniform highp sampler2D uFoule;
attribute vec2 aPaquet;
attribute float aRang;
mat4 instanceMatrix;
void foulePlace() {
  int n = int(aPaquet.x + aRang + 0.5);
  ivec2 ou = ivec2(3 * (n % ${RANGEE}), n / ${RANGEE});
  instanceMatrix = transpose(mat4(
    texelFetch(uFoule, ou, 0), texelFetch(uFoule, ou + ivec2(1, 0), 0),
    texelFetch(uFoule, ou + ivec2(2, 0), 0), vec4(0.0, 0.0, 0.0, 1.0)));
  // The last packet isn't full: what is left over shrinks to nothing.
  if (aRang > aPaquet.y - 0.5) for (int k = 0; k < 3; k++) instanceMatrix[k] *= 0.0;
}
${shader.vertexShader.replace('void main() {', 'void main() {\n  foulePlace();')}`;
  });
}
