// Plays particle effects by name. Each file is read once into a template; a play is a copy of it,
// gone after its time. All effects share a few draws.
import type { Material, Mesh, Object3D, Scene, Texture, Vector3 } from 'three';
import { BatchedRenderer, QuarksLoader, QuarksUtil } from 'three.quarks';
import { essai } from '../../commun/essai';
import { applyVfxTexture, emetteurs } from './retouches-vfx';

export interface OptionsVfx {
  /** The effect follows this object; `pos` is then local. */
  parent?: Object3D;
  /** Seconds after which it is removed. */
  dur?: number;
  /** Turn about the vertical in radians. */
  yaw?: number;
}

interface Joue {
  inst: Object3D;
  t: number;
  dur: number;
}

let lot: BatchedRenderer | null = null;
let scene: Scene | null = null;
const modeles = new Map<string, Object3D>();
const joues: Joue[] = [];

/** Makes the one batch that draws every effect of the scene. */
export function initVfx(dans: Scene): BatchedRenderer {
  if (lot) return lot;
  lot = new BatchedRenderer();
  lot.name = 'effets';
  scene = dans;
  dans.add(lot);
  return lot;
}

/**
 * Reads an effect's template, once for each name: one file under two names gives two. Null when it
 * can't be read.
 */
export async function loadVfx(
  name: string,
  url: string,
  texture?: Texture,
): Promise<Object3D | null> {
  const deja = modeles.get(name);
  if (deja) return deja;
  try {
    const modele = (await new QuarksLoader().loadAsync(url)) as Object3D;
    if (texture) applyVfxTexture(modele, texture);
    modeles.set(name, modele);
    return modele;
  } catch (e) {
    console.error('[vfx] échec du chargement', url, e);
    return null;
  }
}

export const vfxLoaded = (name: string): boolean => modeles.has(name);

/** Template of an effect, to be edited before a play. */
export const vfxProto = (name: string): Object3D | null => modeles.get(name) ?? null;

/**
 * Particles are placed by their shader: the camera must not judge them by their bounds, nor any
 * pass that decides what is in view. Their colours reach the screen as they are.
 */
function regleDessins({ children }: BatchedRenderer): void {
  for (const dessin of children) {
    dessin.frustumCulled = false;
    dessin.userData.pasDeTri = true;
    const mat = (dessin as Mesh).material as Material;
    if (!mat.toneMapped) continue;
    mat.toneMapped = false;
    mat.needsUpdate = true;
  }
}

function pose(name: string, sur: Object3D | null, pos?: Vector3, yaw?: number): Object3D | null {
  const modele = modeles.get(name);
  if (!modele || !lot || !sur) return null;
  const inst = modele.clone();
  if (pos) inst.position.copy(pos);
  if (yaw !== undefined) inst.rotation.y = yaw;
  sur.add(inst);
  QuarksUtil.addToBatchRenderer(inst, lot);
  regleDessins(lot);
  QuarksUtil.restart(inst);
  return inst;
}

function retire(inst: Object3D): void {
  QuarksUtil.stop(inst);
  emetteurs(inst, undefined, (systeme) => lot?.deleteSystem(systeme));
  inst.removeFromParent();
}

/** Starts an effect; null when it isn't loaded. */
export function playVfx(name: string, pos?: Vector3, opt: OptionsVfx = {}): Object3D | null {
  if (essai.enCours) return null;
  const inst = pose(name, opt.parent ?? scene, pos, opt.yaw);
  if (inst) joues.push({ inst, t: 0, dur: opt.dur ?? 2 });
  return inst;
}

/** Starts an effect that stays for good. */
export function attachVfx(name: string, ou: Object3D | Vector3, yaw?: number): Object3D | null {
  return 'isObject3D' in ou ? pose(name, ou, undefined, yaw) : pose(name, scene, ou, yaw);
}

/** For authors: images in which effects have moved. */
export const sondeVfx = { tours: 0 };

/** Once an image: moves all effects and removes those whose time is over. */
export function updateVfx(dt: number): void {
  if (!lot) return;
  sondeVfx.tours++;
  lot.update(dt);
  regleDessins(lot);
  for (let i = joues.length - 1; i >= 0; i--) {
    const j = joues[i];
    j.t += dt;
    if (j.t < j.dur) continue;
    retire(j.inst);
    joues.splice(i, 1);
  }
}

/** Plays every effect once, unseen: its materials are made by its first play. */
export function vfxRode(): void {
  for (const name of modeles.keys()) {
    const inst = pose(name, scene);
    if (inst) retire(inst);
  }
}
