// The night sky: stars, milky way and moon, at fixed distances around the camera, so that no
// ride ever comes nearer to them. They shine by themselves: no light, fog or tone curve.
import {
  AdditiveBlending,
  BufferGeometry,
  Color,
  Float32BufferAttribute,
  Group,
  Mesh,
  MeshBasicMaterial,
  Points,
  ShaderMaterial,
  SphereGeometry,
  Sprite,
  SpriteMaterial,
  Vector3,
} from 'three';
import { worldMeters } from '../../commun/coordonnees';
import { etatJeu } from '../../etat/etat-jeu';
import { etatVue } from '../../etat/etat-vue';
import { creeNuee } from '../scene/nuee';
import { STARS_FRAG, STARS_VERT } from '../scene/shaders';
import { getSoftGlowTexture } from '../scene/textures';
import { etatBrume } from './bancs-brume';
import { dirLumiere, etatNuit, moonDir } from './lumiere-nuit';
import { cielU, VOIE_POLE, voute } from './voute-nuit';

export const ENABLE_MILKY = true;

const N_ETOILES = 5000;
const N_VOIE = 6500;
const N_LUEURS = 88;
const RAYON = 2 * worldMeters;
/** The milky way's glows stand behind the last mountains, this much farther and larger. */
const RECUL = 3;
const TEINTES = [
  0xf2d29a, 0xf4cf82, 0xf7d9a6, 0xf6efe0, 0xeceff6, 0xb2c6ec, 0x8fabe1, 0x7c9bd6,
].map((c) => new Color(c));

export const starMat = new ShaderMaterial({
  vertexShader: STARS_VERT,
  fragmentShader: STARS_FRAG,
  uniforms: { uNight: { value: 0 } },
  transparent: true,
  depthWrite: false,
  toneMapped: false,
  fog: false,
});

/** Stars all over the sky, crowded towards the corners of a box. */
function directionEtoile(d: Vector3): void {
  d.set(Math.random() * 2 - 1, 0.08 + 0.95 * Math.random(), Math.random() * 2 - 1).normalize();
}

const axeA = new Vector3().crossVectors(VOIE_POLE, new Vector3(0, 1, 0)).normalize();
const axeB = new Vector3().crossVectors(VOIE_POLE, axeA).normalize();

function surLaVoie(d: Vector3, ecart: number): void {
  const angle = Math.PI * 2 * Math.random();
  d.copy(axeA)
    .multiplyScalar(Math.cos(angle))
    .addScaledVector(axeB, Math.sin(angle))
    .addScaledVector(VOIE_POLE, ecart)
    .normalize();
}

function directionVoie(d: Vector3): void {
  for (let essai = 0; essai < 8; essai++) {
    const cloche = ((Math.random() + Math.random() + Math.random()) / 3 - 0.5) * 2;
    surLaVoie(d, 0.135 * cloche);
    if (d.y >= 0.04) return;
  }
  d.y = 0.04;
}

interface Nuage {
  n: number;
  direction: (d: Vector3) => void;
  taille: [number, number];
  eclat: [number, number];
}

function nuageEtoiles({ n, direction, taille, eclat }: Nuage): Points {
  const position = new Float32Array(n * 3);
  const aSize = new Float32Array(n);
  const aBright = new Float32Array(n);
  const d = new Vector3();
  for (let i = 0; i < n; i++) {
    direction(d);
    d.multiplyScalar(RAYON).toArray(position, i * 3);
    aSize[i] = taille[0] + taille[1] * Math.random() ** 2;
    aBright[i] = eclat[0] + eclat[1] * Math.random();
  }
  const geo = new BufferGeometry();
  geo.setAttribute('position', new Float32BufferAttribute(position, 3));
  geo.setAttribute('aSize', new Float32BufferAttribute(aSize, 1));
  geo.setAttribute('aBright', new Float32BufferAttribute(aBright, 1));
  const points = new Points(geo, starMat);
  // Always around the camera: testing it against the view would only cost.
  points.frustumCulled = false;
  return points;
}

export const stars = nuageEtoiles({
  n: N_ETOILES,
  direction: directionEtoile,
  taille: [1.1, 4.2],
  eclat: [0.32, 0.68],
});
export const milkyway = nuageEtoiles({
  n: N_VOIE,
  direction: directionVoie,
  taille: [1.05, 3.4],
  eclat: [0.28, 0.62],
});
milkyway.visible = ENABLE_MILKY;

/** Moon, its rays and whatever else hangs on it. */
export const moon = new Group();
export const moonMesh = new Mesh(
  new SphereGeometry(0.065 * worldMeters, 48, 32),
  new MeshBasicMaterial({ color: 0xfff3e0, fog: false, toneMapped: false, transparent: true }),
);
moonMesh.frustumCulled = false;
moon.add(moonMesh);

export const moonRays: Sprite[] = [];

/** A glow in the sky. */
export function lueur(couleur: Color | number, opacity: number): Sprite {
  return new Sprite(
    new SpriteMaterial({
      map: getSoftGlowTexture(),
      color: couleur,
      opacity,
      blending: AdditiveBlending,
      transparent: true,
      depthWrite: false,
      fog: false,
      toneMapped: false,
    }),
  );
}

function poseLueursVoie(): void {
  const lueurs = creeNuee(N_LUEURS, getSoftGlowTexture(), { rang: -3 });
  const d = new Vector3();
  for (let i = 0; i < N_LUEURS; i++) {
    surLaVoie(d, (Math.random() - 0.5) * 0.2);
    if (d.y < 0.05) continue;
    const cote = RECUL * worldMeters * (0.32 + 0.45 * Math.random());
    const { x, y, z } = d.multiplyScalar(RECUL * 0.96 * RAYON);
    lueurs.teinte(i, TEINTES[Math.floor(Math.random() * TEINTES.length)]);
    lueurs.pose(i, x, y, z, 0.035 + 0.06 * Math.random(), cote, 1.5 * cote);
  }
  milkyway.add(lueurs.objet);
}

function poseRayonsLune(): void {
  for (let i = 0; i < 5; i++) {
    const rayon = lueur(0xfff0d6, 0.13);
    rayon.material.rotation = (i * Math.PI) / 5;
    rayon.scale.set(0.55 * worldMeters, 0.07 * worldMeters, 1);
    // Before the disc, which always faces the camera.
    rayon.position.z = 0.09 * worldMeters;
    rayon.renderOrder = -7;
    moonRays.push(rayon);
    moon.add(rayon);
  }
}

/** Hangs the sky in the scene. Called once, in a page. */
export function cielNuitInstalle(): void {
  if (moonRays.length) return;
  poseLueursVoie();
  poseRayonsLune();
  etatVue.scene.add(voute, stars, milkyway, moon);
}

let horloge = 0;

/** Each image, after the camera: keeps the sky around it and fades it with the night. */
export function cielNuitMaj(dt: number): void {
  horloge += dt;
  const c = etatVue.camera.position;
  const f = Math.max(0, 1 - etatNuit.NIGHT) ** 2;
  moon.position.copy(moonDir).multiplyScalar(1.6 * worldMeters);
  moon.position.x += c.x;
  moon.position.z += c.z;
  moon.lookAt(c);
  if (etatJeu.ENABLE_MODE_JOUR) cielU.uCielDir.value.copy(dirLumiere());
  else cielU.uCielDir.value.copy(moon.position).sub(c).normalize();
  moonMesh.material.opacity = f;
  // Fog swallows the stars, and lets the moon through.
  starMat.uniforms.uNight.value = Math.max(etatNuit.NIGHT, etatBrume.fogInside);
  voute.position.copy(c);
  cielU.uCielForce.value = etatJeu.ENABLE_MODE_JOUR ? 1 : Math.max(0.02, f) / 0.64;
  stars.position.set(c.x, 0, c.z);
  milkyway.position.set(c.x, 0, c.z);
  for (let i = 0; i < moonRays.length; i++) {
    const m = moonRays[i].material;
    m.rotation += (i % 2 ? -0.036 : 0.036) * dt;
    m.opacity = (0.1 + 0.05 * Math.sin(0.7 * horloge + i)) * f;
  }
}
