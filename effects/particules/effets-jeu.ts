// Effects of the game: the blue blast of the GO, the white one of a pump, the puff that stands in
// for them. Flames drawn here replace the blast where its file is missing.
import { Vector3 } from 'three';
import { etatVue } from '../../etat/etat-vue';
import { ringGlowTex } from '../../render/ciel/couleurs-neige';
import { buildGoFlames, flammesBrulent, flammesJaillissent } from './flammes-go';
import { initVfx, loadVfx, playVfx, vfxLoaded, vfxRode } from './lecteur-vfx';
import {
  applyVfxTexture,
  blendVfx,
  killVfx,
  type Melange,
  paintVfx,
  type RGB,
  resizeVfx,
  spreadVfxOnRing,
  timeScaleVfx,
  tintVfx,
  worldSpaceVfx,
} from './retouches-vfx';

export const reglages = {
  /** Off, no effect is loaded: the GO burns with drawn flames and pumps show nothing. */
  ENABLE_VFX: true,
  BOOST_FX: 'effet' as 'effet' | 'flammes',
  BOOST_SIZE: 1,
  ENABLE_PUMP_FX: true,
  PUMP_FX_OPACITY: 0.5,
  PUMP_FX_SIZE: 0.5,
  POUF2_GAIN: 1,
  POUF2_BLEND: 'normal' as Melange,
  POUF2_BLEND_ON: /Smoke|Glow/i,
  POUF2_SIZE: 0.62,
  POUF2_SPEED: 2.2,
  /** Radius in metres of the ring around the rider on which the puff is born. */
  POUF2_RING: 0.55,
  /** Paints each family of the puff in a loud colour of its own, to tell them apart. */
  VFX_RAW_COLOR: false,
};

const BOOST = './assets/vfx/Boost.json';
const DERRIERE = new Vector3(0, 0.4, -0.55);

/** Later rows win. */
const CRUES: [RegExp | undefined, RGB][] = [
  [undefined, [3, 1.5, 0]],
  [/Glow/i, [3, 0, 0]],
  [/Smoke/i, [0, 0, 3]],
  [/Stars/i, [0, 3, 0]],
  [/Sparks/i, [3, 3, 0]],
  [/Spikes/i, [3, 0, 3]],
  [/Bang/i, [0, 3, 3]],
];

async function chargeBoost(): Promise<void> {
  const boost = await loadVfx('boost', BOOST);
  if (!boost) return;
  worldSpaceVfx(boost, false);
  if (reglages.BOOST_SIZE !== 1) resizeVfx(boost, reglages.BOOST_SIZE);
}

async function chargePompe(): Promise<void> {
  const { PUMP_FX_OPACITY: k, PUMP_FX_SIZE } = reglages;
  const pompe = reglages.ENABLE_PUMP_FX && (await loadVfx('pumpfx', BOOST));
  if (!pompe) return;
  worldSpaceVfx(pompe, false);
  paintVfx(pompe, [1, 1, 1]);
  // At birth alone: what the effect does over its life multiplies it, and would halve it again.
  if (k !== 1) tintVfx(pompe, [k, k, k]);
  if (PUMP_FX_SIZE !== 1) resizeVfx(pompe, PUMP_FX_SIZE);
}

/** The puff of snow around the rider. Whoever plays it asks for it first: it rarely shows. */
export async function chargePouf(): Promise<void> {
  if (!reglages.ENABLE_VFX || vfxLoaded('pouf2')) return;
  const r = reglages;
  const pouf = await loadVfx('pouf2', './assets/vfx/Pouf-2.json');
  if (!pouf) return;
  applyVfxTexture(pouf, ringGlowTex(), /Smoke|Stars/i);
  if (r.VFX_RAW_COLOR) {
    for (const [famille, couleur] of CRUES) paintVfx(pouf, couleur, famille);
  } else {
    killVfx(pouf, /^BangEmitter$/i);
    paintVfx(pouf, [r.POUF2_GAIN, r.POUF2_GAIN, r.POUF2_GAIN]);
  }
  blendVfx(pouf, r.POUF2_BLEND, r.POUF2_BLEND_ON);
  worldSpaceVfx(pouf, false);
  if (r.POUF2_SIZE !== 1) resizeVfx(pouf, r.POUF2_SIZE);
  if (r.POUF2_SPEED !== 1) timeScaleVfx(pouf, r.POUF2_SPEED);
  spreadVfxOnRing(pouf, r.POUF2_RING);
}

/** The GO shows its blast, not the flames. */
export const boostPret = (): boolean => reglages.BOOST_FX === 'effet' && vfxLoaded('boost');

async function charge(): Promise<void> {
  await Promise.all([chargeBoost(), chargePompe()]);
  if (!boostPret()) await chargePouf();
}

let chargement = Promise.resolve();

/** Starts to load what the game plays. What is missing has a substitute or doesn't show. */
export function buildVfx(): void {
  if (!reglages.ENABLE_VFX) return;
  initVfx(etatVue.scene);
  chargement = charge();
}

/** Plays each effect once, unseen, when all have come: the first play makes its materials. */
export async function effetsRodes(): Promise<void> {
  await chargement;
  if (!boostPret()) buildGoFlames();
  vfxRode();
}

/** The GO fires behind the sled. */
export function goFlameBurst(): void {
  if (boostPret()) playVfx('boost', DERRIERE, { parent: etatVue.rider, dur: 2 });
  else flammesJaillissent(DERRIERE);
}

export const updateGoFlames = flammesBrulent;
