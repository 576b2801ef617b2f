// What the seeded forest of the slopes doesn't reach: groves on the lines of descent, the glow of
// villages behind the crests, and the picture of a fir for woods far away.
import {
  AdditiveBlending,
  Color,
  InstancedBufferAttribute,
  InstancedMesh,
  Matrix4,
  PlaneGeometry,
  ShaderMaterial,
  SRGBColorSpace,
  Texture,
  TextureLoader,
} from 'three';
import { worldMeters } from '../../commun/coordonnees';
import { type objetEvite, placedObjs } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { etatBrume } from '../../render/ciel/bancs-brume';
import { featuresAt } from '../../terrain/formes/terrain-features';
import { POST_AXES } from '../../terrain/formes/versants';
import { creeTirage } from '../../terrain/hauteurs/noise';
import type { placement } from '../../terrain/objets/decor-semis';
import { genre } from '../../terrain/objets/genres';
import { presDunPose } from '../objets/evitement';
import { hMassif } from './massif';

const SAPIN_PNG = './assets/img/Sapin-billboard.png';

/** Base line, half width and height of each tier of the drawn fir, bottom first. */
const ETAGES = [
  [142, 44, 56],
  [104, 36, 50],
  [70, 27, 44],
];

/** A crude fir, for want of the picture. */
function dessineSapin(): HTMLCanvasElement {
  const toile = document.createElement('canvas');
  toile.width = 128;
  toile.height = 160;
  const pinceau = toile.getContext('2d')!;
  const triangle = (couleur: string, pointe: number, bas: number, demi: number): void => {
    pinceau.fillStyle = couleur;
    pinceau.beginPath();
    pinceau.moveTo(64, pointe);
    pinceau.lineTo(64 - demi, bas);
    pinceau.lineTo(64 + demi, bas);
    pinceau.fill();
  };
  pinceau.fillStyle = '#5b4632';
  pinceau.fillRect(59, 140, 10, 18);
  for (const [bas, demi, haut] of ETAGES) {
    triangle('#2f5d4a', bas - haut, bas, demi);
    triangle('#e4dcff', bas - haut, bas - 0.42 * haut, 0.52 * demi);
  }
  return toile;
}

let image: Texture | null = null;

/** Picture of a fir from the side, foot and tip on its borders. It fills in when it arrives. */
export function firBBTex(): Texture {
  if (image) return image;
  // Scripts without a page draw nothing.
  if (typeof document === 'undefined') return (image = new Texture());
  const texture: Texture = new TextureLoader().load(SAPIN_PNG, undefined, undefined, () => {
    texture.image = dessineSapin();
    texture.needsUpdate = true;
  });
  texture.colorSpace = SRGBColorSpace;
  image = texture;
  return texture;
}

/** Rows of groves down each axis. */
const RANGS = 26;
/** Height in metres of a landform that no grove may stand on. */
const BOSSE_M = 1;

/** Groves keep far from what is placed: trees against a house would hide it. Metres. */
function rayonBosquet({ t }: objetEvite): number {
  const { habite, pierre, haie, statue } = genre(t);
  return habite ? 140 : pierre || haie || statue ? 50 : 40;
}

/** Small tight groves in the gaps between the jumps, so that riders meet trees on their line. */
export function buildTreeIslands(): placement[] {
  const tire = creeTirage(131);
  const arbres: placement[] = [];
  const objets = placedObjs.map((o) => ({ ...o, rayon: rayonBosquet(o) / worldMeters }));
  const pris = (u: number, v: number): boolean =>
    Math.abs(featuresAt(u, v)) >= BOSSE_M || presDunPose(objets, u, v, 0);
  for (const axe of POST_AXES) {
    const [dx, dz] = [Math.cos(axe), Math.sin(axe)];
    for (let i = 0; i < RANGS; i++) {
      const r = 0.15 + (0.75 * i) / (RANGS - 1) + (tire() - 0.5) * 0.008;
      for (let bosquets = tire() < 0.5 ? 2 : 1; bosquets > 0; bosquets--) {
        const cote = 0.06 * r * (tire() - 0.5) * 0.9;
        const cu = 0.5 + (dx * r - dz * cote) / 2;
        const cv = 0.5 + (dz * r + dx * cote) / 2;
        if (pris(cu, cv)) continue;
        const n = 2 + Math.floor(4 * tire());
        const rayon = 0.0022 + 0.003 * tire();
        for (let k = 0; k < n; k++) {
          const a = 6.283 * tire();
          const d = rayon * Math.sqrt(tire());
          const u = cu + Math.cos(a) * d;
          const v = cv + Math.sin(a) * d;
          if (!pris(u, v)) arbres.push({ u, v, h: 3.2 + 3.4 * tire(), rotY: 6.283 * tire() });
        }
      }
    }
  }
  return arbres;
}

export const reglages = { ENABLE_FAR_VILLAGES: true };

/** Bearings of the crests behind which a village lies. */
const CRETES = [0.7, 1.9, 3.1, 4.4, 5.6];
/** Colour, share of the width and of the height, depth of the middle below the crest. */
const HALOS = [
  { couleur: 0xff8f34, large: 1, haut: 1, sous: 0.18, force: 0.32 },
  { couleur: 0xffd07a, large: 0.55, haut: 0.45, sous: 0.05, force: 0.42 },
];

/** Highest point of the ranges in a direction, metres from the summit. */
function crete(cap: number): [x: number, y: number, z: number] {
  let haut: [number, number, number] = [0, Number.NEGATIVE_INFINITY, 0];
  for (let r = 2650; r <= 4800; r += 50) {
    const x = r * Math.cos(cap);
    const z = r * Math.sin(cap);
    const y = hMassif(x, z);
    if (y > haut[1]) haut = [x, y, z];
  }
  return haut;
}

/** Warm light over five crests, as if a village behind each lit the sky. One draw call. */
export function buildFarVillages(): void {
  const uTemps = { value: 0 };
  /** Fog swallows them. */
  const uAir = { value: 1 };
  const halos = new InstancedMesh(
    new PlaneGeometry(),
    new ShaderMaterial({
      uniforms: { uTemps, uAir },
      vertexShader: `attribute vec4 aLueur;
varying vec2 vPlace;
varying vec3 vLueur;
uniform float uTemps;
uniform float uAir;
void main() {
  vPlace = 2.0 * position.xy;
  // Each breathes at its own moment.
  vLueur = uAir * aLueur.rgb * (0.78 + 0.22 * sin(1.1 * uTemps + aLueur.a));
  vec4 milieu = viewMatrix * vec4(instanceMatrix[3].xyz, 1.0);
  milieu.xy += position.xy * vec2(instanceMatrix[0].x, instanceMatrix[1].y);
  gl_Position = projectionMatrix * milieu;
}`,
      fragmentShader: `varying vec2 vPlace;
varying vec3 vLueur;
void main() {
  float bord = max(0.0, 1.0 - length(vPlace));
  gl_FragColor = vec4(vLueur * bord * bord, 1.0);
}`,
      blending: AdditiveBlending,
      depthWrite: false,
      transparent: true,
    }),
    CRETES.length * HALOS.length,
  );
  const lueurs = new Float32Array(4 * halos.count);
  CRETES.forEach((cap, i) => {
    const [x, y, z] = crete(cap);
    HALOS.forEach(({ couleur, large, haut, sous, force }, k) => {
      const n = i * HALOS.length + k;
      const l = 1300 + 100 * i;
      const place = new Matrix4().makeScale(l * large, (l / 2) * haut, 1);
      halos.setMatrixAt(n, place.setPosition(x, y - (l / 2) * sous, z));
      // As the screen shows it: nothing converts these colours.
      const { r, g, b } = new Color(couleur).convertLinearToSRGB().multiplyScalar(force);
      lueurs.set([r, g, b, 2.4 * n], 4 * n);
    });
  });
  halos.geometry.setAttribute('aLueur', new InstancedBufferAttribute(lueurs, 4));
  halos.name = 'villages-lointains';
  halos.userData.lampe = true;
  halos.frustumCulled = false;
  halos.renderOrder = -4;
  halos.onBeforeRender = () => {
    uTemps.value = performance.now() / 1000;
    uAir.value = 1 - etatBrume.fogInside;
  };
  halos.visible = reglages.ENABLE_FAR_VILLAGES;
  etatVue.scene.add(halos);
}
