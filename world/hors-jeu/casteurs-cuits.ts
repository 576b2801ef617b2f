// What throws baked shadows: all that stands still on the mountain, drawn at the moment or not.
import { type BufferGeometry, type InstancedMesh, Matrix4, type Mesh, type Object3D } from 'three';
import { editObjects } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { estOpaque } from '../../render/lampes/ombre-reverbere';
import { estVivant } from '../../render/ombres-cuites/ombres-statiques';
import { materiauxDe, pourChaqueMesh } from '../../ride/modeles/models';
import { genre } from '../../terrain/objets/genres';
import { estTremplin } from '../../terrain/objets/tremplin';
import { chaqueCopie } from '../decor/decor-paliers';
import { racinesFixes } from '../decor/decor-regroupe';

/** Hears of a shape, of where it stands in the world, and of what it is. The place is shared. */
export type FaitCasteur = (forme: BufferGeometry, place: Matrix4, nom: string) => void;

/** Hears of a placed shape that throws none, and why. */
export type FaitEcarte = (raison: string, mesh: Mesh, nom: string) => void;

/** What the moon never reaches casts nothing live, but it still hides the sky. */
const caste = ({ castShadow, userData }: Mesh): boolean => castShadow || !!userData.sansLune;

export function chaqueCasteurCuit(fait: FaitCasteur, ecarte?: FaitEcarte): void {
  const releve = (root: Object3D, nom: string, raison = ''): void => {
    root.updateWorldMatrix(true, true);
    pourChaqueMesh(root, (mesh) => {
      if (estVivant(mesh)) return;
      if (raison) ecarte?.(raison, mesh, nom);
      else if (!caste(mesh)) ecarte?.('sans castShadow', mesh, nom);
      else if (!materiauxDe(mesh).every(estOpaque)) ecarte?.('transparent', mesh, nom);
      else fait(mesh.geometry, mesh.matrixWorld, nom);
    });
  };
  for (const { root, type } of editObjects) {
    // Clouds are placed, but never shown; ramps are ground, which their own shadow would blacken.
    if (estVivant(root, type) || genre(type).nuage) continue;
    if (!estTremplin(type)) releve(root, type);
    else if (ecarte) releve(root, type, 'tremplin');
  }
  for (const root of racinesFixes) releve(root, root.name || 'chalet');
  chaqueCopie((modele, place, estArbre) => {
    for (const { geo, mat } of modele)
      if (estOpaque(mat)) fait(geo, place, estArbre ? 'tree' : 'rock');
  });
}

const _place = new Matrix4();

/** The same for piste markers. They cast live shadows too: near the rider their mast is sharp. */
export function chaqueBaliseCuite(fait: FaitCasteur): void {
  for (const lot of etatVue.scene.children as InstancedMesh[]) {
    if (lot.name !== 'balises') continue;
    for (let i = 0; i < lot.count; i++) {
      lot.getMatrixAt(i, _place);
      fait(lot.geometry, _place, lot.name);
    }
  }
}
