// The last look of trees, stones and of the snow on models. Seeded and hand-placed copies of a
// model pass through the same functions, so that they never differ.
import { type Material, MeshLambertMaterial, MeshStandardMaterial, type Object3D } from 'three';
import { applyBrumeVallee } from '../../render/ciel/brume-vallee';
import { applyRimLune, reglages as reglagesRim } from '../../render/ciel/rim-lune';
import { materiauxDe, pourChaqueMesh } from '../../ride/modeles/models';
import { ROCHER_LUSTRE } from '../roche/rochers-pack';
import { neigeLustre, neigeRugosite, neigeSuit, POUDREUSE } from './neige';
import { applyFrostRim, applySnowCaps } from './neige-coiffes';
import { _neigeObjMin, applyMoonSheen } from './neige-matiere';
import { _estTronc } from './neige-objets';

/** Turns a material into the common snow of objects: its colour, its roughness, its sheen. */
export function _neigeObjetMaps(mat: Material | null | undefined): void {
  if (!(mat instanceof MeshStandardMaterial)) return;
  mat.map = mat.roughnessMap = mat.metalnessMap = mat.normalMap = null;
  mat.color.set(POUDREUSE);
  mat.roughness = neigeRugosite();
  mat.metalness = 0;
  neigeSuit(mat);
  applyMoonSheen(mat, neigeLustre(), _neigeObjMin());
  mat.needsUpdate = true;
}

/** Dresses a tree or a stone that is about to stand on the mountain. */
export function decorEffects(objet: Object3D, estArbre: boolean): void {
  if (!estArbre) applySnowCaps(objet);
  pourChaqueMesh(objet, (mesh) => {
    for (const mat of materiauxDe(mesh)) {
      if (reglagesRim.ENABLE_RIM_DECOR) applyRimLune(mat, true);
      applyBrumeVallee(mat);
      if (estArbre && !_estTronc(mat) && !(mat as MeshStandardMaterial).map) _neigeObjetMaps(mat);
    }
  });
  if (!estArbre) applyFrostRim(objet);
}

/** Lets the edges of stone catch the moon: dark stone on snow would vanish at night. */
export function matierePierre(mat: Material): void {
  applyMoonSheen(mat, ROCHER_LUSTRE);
  if (reglagesRim.ENABLE_RIM_DECOR) applyRimLune(mat, true);
}

const sapins = new Map<string, Material>();

/** Material that a tree wears in place of its model's own; the same one for all its copies. */
export function sapinMatiere(mat: Material): Material {
  let sapin = sapins.get(mat.uuid);
  if (sapin) return sapin;
  sapin = mat;
  if (!_estTronc(mat) && mat instanceof MeshStandardMaterial) {
    // Thousands of crowns cover much of the picture: without gloss they cost a third less.
    const { name, color, map, side, transparent, opacity, flatShading } = mat;
    sapin = new MeshLambertMaterial({ name, color, map, side, transparent, opacity, flatShading });
    if (!map) applyMoonSheen(neigeSuit(sapin), neigeLustre(), _neigeObjMin());
  }
  if (reglagesRim.ENABLE_RIM_DECOR) applyRimLune(sapin, true);
  applyBrumeVallee(sapin);
  sapins.set(mat.uuid, sapin);
  sapins.set(sapin.uuid, sapin);
  return sapin;
}
