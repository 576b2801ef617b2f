// The boulder pack: scree blocks (`rock-stylized-…`) and rock walls (`rochers-mur-…`). All stone
// of the game wears the colour that stands here; blocks and walls differ in scale alone.

import { Color, type Material, type Mesh, type MeshStandardMaterial, type Object3D } from 'three';
import { clampv } from '../../commun/calcul';
import { hachage } from '../../commun/hasard';
import type { objetPose } from '../../etat/etat-objets';
import { SEMIS_PIERRES } from '../objets/decor-semis';

/** Scale of the blocks, whose files measure up to 190 units. */
export const ROCK_PACK_SCALE = 0.01583;
/** Scale of the walls. */
export const MUR_ECHELLE = 0.5;

/** Look of all stone: dark grey, matt, its edges caught by the moon. */
export const ROCHER_COL = 0x484747;
export const ROCHER_ROUGH = 0.88;
export const ROCHER_LUSTRE = 0.5;
/** Light that the snow around it throws back, linear: a face without moon would be a black hole. */
export const REFLET_NEIGE = new Color().setRGB(0.02, 0.019, 0.034);

export const reglages = {
  /** Placed blocks are drawn as high as seeded stones, whatever their stored scale. */
  ENABLE_ROCHER_TAILLE_UNIQUE: true,
};

const GARDES = ['02', '03', '04', '05'];
/** Depth in the snow of single blocks, in metres. */
const ENFONCE: Record<string, number> = { '03': 0.2, '04': 0.5 };

/** Whether a model is a scree block: blocks share a scale and a range of sizes, walls don't. */
export function aLechelleDuPack(nom: string): boolean {
  return /rock-stylized/i.test(nom);
}

/** Whether a material is the pack's stone. Seeded decor has no file name left to ask. */
export function estMatiereRocherPack(nom: string): boolean {
  return /RocksStylized|M_Rocks/i.test(nom);
}

export function facteurModelePack(nom: string): number {
  if (aLechelleDuPack(nom)) return ROCK_PACK_SCALE;
  return /rochers-mur/i.test(nom) ? MUR_ECHELLE : 1;
}

/** Model number of a scree block, or null. */
export function numeroEboulis(type: string): string | null {
  return /rock-stylized-(\d+)/i.exec(type)?.[1] ?? null;
}

/** Type to use for a block at a place: numbers that are no longer in use become one that is. */
export function rocherModele(type: string, u: number, v: number): string {
  const n = numeroEboulis(type);
  if (n === null || GARDES.includes(n)) return type;
  const i = Math.min(GARDES.length - 1, Math.floor(hachage(u, v) * GARDES.length));
  return type.replace(/rock-stylized-\d+/i, `rock-stylized-${GARDES[i]}`);
}

/** Heading of a block that nobody turned, in radians. */
export function rocherCap(u: number, v: number): number {
  return hachage(v * 3.7 + 1.3, u * 2.9 + 0.7) * 2 * Math.PI;
}

/** Depth in the snow, in metres. Hand in the scale as drawn, not as stored. */
export function rocherEnfoncement(type: string, echelle: number): number {
  return ENFONCE[numeroEboulis(type) ?? ''] ?? 0.35 + 0.25 * (echelle || 1);
}

/** Factor that brings a block drawn `hauteur` metres high into the sizes of seeded stones. */
export function rocherFacteurTaille(hauteur: number): number {
  if (!reglages.ENABLE_ROCHER_TAILLE_UNIQUE) return 1;
  const h = Math.max(0.01, hauteur || 0);
  const voulue = clampv(h, SEMIS_PIERRES.minH, SEMIS_PIERRES.maxH);
  return Math.abs(voulue - h) > 0.01 ? voulue / h : 1;
}

/** Puts the blocks of a stored list on models in use and turns those that nobody turned. */
export function rochersMigre(objets: objetPose[]): void {
  for (const o of objets) {
    if (numeroEboulis(o.t) === null) continue;
    o.t = rocherModele(o.t, o.u, o.v);
    o.r ||= rocherCap(o.u, o.v);
  }
}

function matiereRocher(materiau: Material): void {
  const mat = materiau as MeshStandardMaterial;
  mat.map = null;
  mat.color?.set(ROCHER_COL);
  mat.roughness = ROCHER_ROUGH;
  mat.metalness = 0;
  mat.emissive?.copy(REFLET_NEIGE);
  mat.transparent = false;
  mat.opacity = 1;
  // Stone sheds the thin snow that settles on other models.
  mat.userData.snowCapped = true;
  mat.needsUpdate = true;
}

/** Dresses the pack's stone on a mesh; snow modelled on a block keeps its own look. */
export function habilleRocher(objet: Object3D): void {
  const mesh = objet as Mesh;
  if (!mesh.isMesh) return;
  for (const mat of [mesh.material].flat()) {
    if (mat && estMatiereRocherPack(mat.name) && !/neige|snow/i.test(mat.name)) matiereRocher(mat);
  }
}
