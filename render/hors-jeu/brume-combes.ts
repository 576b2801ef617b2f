// Haze that settles in hollows. It reaches a little above the ground of the neighbourhood instead of up
// to one height for the whole valley, so that one climbs out of it on every ridge.
import { BufferAttribute, type BufferGeometry, type Mesh, Vector3 } from 'three';
import { enCarte, worldMeters } from '../../commun/coordonnees';
import { etatVue } from '../../etat/etat-vue';
import { bilineaire } from '../../terrain/hauteurs/echantillon';
import { elevAt, minE } from '../../terrain/hauteurs/elevation';
import { HAUTEUR_BRUME } from '../ciel/brume-vallee';
import { greffe } from '../scene/greffe-cle';

export const reglages = {
  /** Metres around a place whose mean height is its floor. */
  BV_RAYON: 350,
  /** Metres by which the haze stands above the floor. */
  BV_EP: 25,
};

/** Cells on each side of the map. */
const N = 192;
/** Metres from the summit over which the one height takes over again, as GLSL. */
const BORD_M = '1900.0, 2500.0';
/** Added to each floor: snow that has none reads 0. */
const SOCLE = 10_000;

/** Metres above the floor that hold now; 0 gives back the one height. */
export const epU = { value: 0 };

/** Where the ground around a place is read: itself, and two rings, as shares of the radius. */
const AUTOUR: readonly (readonly [number, number])[] = [
  [0, 0],
  ...Array.from({ length: 6 }, (_, k) => surAnneau(0.55, (k * Math.PI) / 3)),
  ...Array.from({ length: 5 }, (_, k) => surAnneau(1, (k * 2 * Math.PI) / 5 + 0.3)),
];

function surAnneau(r: number, a: number): readonly [number, number] {
  return [r * Math.cos(a), r * Math.sin(a)];
}

/** Mean height of the ground around a place of the map; what lies off the map doesn't count. */
function fondIci(u: number, v: number): number {
  const r = reglages.BV_RAYON / worldMeters;
  let somme = 0;
  let n = 0;
  for (const [du, dv] of AUTOUR) {
    const [pu, pv] = [u + r * du, v + r * dv];
    if (pu < 0 || pu > 1 || pv < 0 || pv > 1) continue;
    somme += elevAt(pu, pv);
    n++;
  }
  return somme / n;
}

const grilleFond = (): Float32Array =>
  Float32Array.from({ length: N * N }, (_, k) =>
    fondIci(((k % N) + 0.5) / N, (Math.floor(k / N) + 0.5) / N),
  );

/** Floor at a place, between the cells: read by the nearest, their squares would show in the haze. */
export function fondLu(grille: Float32Array, u: number, v: number): number {
  return bilineaire(grille, N, u * N - 0.5, v * N - 0.5);
}

const _p = new Vector3();

/** Tells all that wears the terrain's snow the floor under each of its corners, as `aFond`. */
function poseFond({ scene, snowMat }: typeof etatVue): void {
  const grille = grilleFond();
  scene.traverse((o) => {
    const { geometry: geo, material } = o as Mesh;
    if (!geo || ![material].flat().includes(snowMat!)) return;
    const { position } = geo.attributes;
    const fonds = Float32Array.from({ length: position.count }, (_, k) => {
      _p.fromBufferAttribute(position, k).applyMatrix4(o.matrixWorld);
      return SOCLE + fondLu(grille, enCarte(_p.x), enCarte(_p.z)) - minE;
    });
    geo.setAttribute('aFond', new BufferAttribute(fonds, 1));
  });
}

/** Metres by which corner `k` of the terrain stands above its floor. */
export function hautSurFond({ attributes }: BufferGeometry, k: number): number {
  return attributes.position.getY(k) - (attributes.aFond.getX(k) - SOCLE);
}

/**
 * Lays the haze into the hollows, with the settings as they stand. The first time the terrain's material
 * is compiled anew; trees and houses keep the one height.
 */
export function brumeCombesPose(): void {
  const { snowMat } = etatVue;
  if (!snowMat) return;
  poseFond(etatVue);
  epU.value = reglages.BV_EP;
  if (snowMat.userData.brumeCombes) return;
  snowMat.userData.brumeCombes = true;
  greffe(snowMat, 'brumeCombes', (shader) => {
    shader.uniforms.uBvEp = epU;
    shader.vertexShader = `attribute float aFond;
varying float vBvFond;
${shader.vertexShader.replace(
  '#include <project_vertex>',
  `#include <project_vertex>
  vBvFond = aFond > 0.5 ? aFond - ${SOCLE.toFixed(1)} : -1e6;`,
)}`;
    shader.fragmentShader = `uniform float uBvEp;
varying float vBvFond;
${shader.fragmentShader.replace(
  HAUTEUR_BRUME,
  `${HAUTEUR_BRUME}
    if (uBvEp > 0.001 && vBvFond > -1e5) {
      float bvCreux = 1.0 - smoothstep(vBvFond, vBvFond + max(2.0, uBvEp), vBv.y);
      bvCreux *= 1.0 - smoothstep(0.8 * uBv_haut, uBv_haut, vBv.y);
      // No floor is known beyond the map.
      bvBas = mix(bvCreux, bvBas, smoothstep(${BORD_M}, max(abs(vBv.x), abs(vBv.z))));
    }`,
)}`;
  });
}
