// The one scene of the game, its camera and the group that holds rider and sled, with the live state
// of what is displayed. Scene, camera and rider exist from the start, so features may add to them at
// any time; the renderer comes with the page.
import type Stats from 'stats.js';
import {
  Group,
  type Mesh,
  type MeshStandardMaterial,
  PerspectiveCamera,
  Scene,
  type Texture,
  type WebGLRenderer,
} from 'three';
import { duPas } from '../commun/essai';

export interface SnowMaps {
  map: Texture;
  normalMap: Texture;
  roughnessMap: Texture;
  aoMap: Texture;
}

interface EtatVue {
  renderer: WebGLRenderer | null;
  scene: Scene;
  camera: PerspectiveCamera;
  /** Frame-rate box. It counts while hidden too; players' windows always hide it. */
  fpsStats: Stats | null;
  /** Rider and sled as displayed. Rotation order YXZ: heading, then pitch, then roll. */
  rider: Group;
  terrainMesh: Mesh | null;
  snowMat: MeshStandardMaterial | null;
  /** Textures of the snow set, for objects that borrow the terrain's snow. */
  snowMaps: SnowMaps | null;

  /** Heading that the follow camera has reached, in radians. */
  camAngle: number;
  /** The camera has been placed since the last teleport. */
  camInit: boolean;

  /** Length of this image in seconds: measured, never 0, at most 0.25. */
  dtImg: number;
  /** This image's length in simulation steps, steadied: seconds are `pasImgCur / 60`. */
  pasImgCur: number;
  /** Speed of game time; 1 is real time. */
  slowmo: number;

  /** A state before the last step exists, so the displayed sled may stand between the two. */
  ipHas: boolean;
  ipPrevRx: number;
  ipPrevRz: number;
  ipPrevRy: number;
  ipPrevYaw: number;
  ipPrevSpin: number;

  /** Displayed sled: map u and v, height in metres, heading in radians. */
  RX: number;
  RZ: number;
  RY: number;
  RYAW: number;
  /** Spin in the air, in radians. */
  RSPIN: number;
  /** Seconds by which it trails the last step. */
  RETARD: number;

  /** The moon throws live shadows. */
  ombresLune: boolean;
  /** Chosen row of the moon shadow presets. */
  SHADOW_PRESET: number;
  /** Share of the screen's pixels that is drawn along each side, from 0.4 to 1. */
  RENDER_SCALE: number;
  /** Share of the falling flakes that is drawn. */
  qualiteFlocons: number;
}

export const etatVue: EtatVue = duPas({
  renderer: null,
  scene: new Scene(),
  camera: new PerspectiveCamera(60, 1, 0.4, 80_000),
  fpsStats: null,
  rider: new Group(),
  terrainMesh: null,
  snowMat: null,
  snowMaps: null,
  camAngle: 0,
  camInit: false,
  dtImg: 1 / 60,
  pasImgCur: 1,
  slowmo: 1,
  ipHas: false,
  ipPrevRx: 0,
  ipPrevRz: 0,
  ipPrevRy: 0,
  ipPrevYaw: 0,
  ipPrevSpin: 0,
  RX: 0.5,
  RZ: 0.5,
  RY: 0,
  RYAW: 0,
  RSPIN: 0,
  RETARD: 0,
  ombresLune: true,
  SHADOW_PRESET: 1,
  RENDER_SCALE: 1,
  qualiteFlocons: 1,
});

etatVue.scene.name = 'Crivane';
etatVue.rider.name = 'lugeur';
etatVue.rider.rotation.order = 'YXZ';
etatVue.scene.add(etatVue.rider);
