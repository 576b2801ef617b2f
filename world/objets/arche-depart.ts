// Start arches: placed objects that are also gates. An arch starts the slope whose axis lies
// nearest to it, and its gate is as wide as the arch stands, so that moving, turning or scaling
// an arch in the edit file is all it takes.
import {
  Box3,
  type Material,
  Mesh,
  type MeshStandardMaterial,
  type Object3D,
  type Texture,
  Vector3,
} from 'three';
import { wX, wZ } from '../../commun/coordonnees';
import type { Porte } from '../../etat/etat-descente';
import { edCustomTmpl, editObjects, type recObjet } from '../../etat/etat-objets';
import { POST_AXES } from '../../terrain/formes/versants';

/** Model of the arch, and the type under which it is placed. */
const ARCHE_MODELE = 'arche-depart.glb';
export const ARCHE_TYPE = `glb:${ARCHE_MODELE}`;

export const reglages = {
  /** Off, arches are plain lavender. */
  ARCHE_TEXTURE: true,
  /** Lavender over the arch's own picture. */
  ARCHE_TEINTE: false,
  /** Snow and frost may settle on arches. */
  ARCHE_NEIGE_DESSUS: false,
};

/** The opening runs along the model's z; this is its width until the model has been measured. */
const NATIF_Z = 0.23;
const EMISSIF = 0.22;
/** Its lanterns are lit. */
const LANTERNE = { couleur: 0xffb066, force: 1.8 };
const RUGOSITE = 0.62;
const LAVANDE = 0xc7b6ff;

export interface PorteArche extends Porte {
  /** Slope that the arch starts. */
  i: number;
}

let modeleMesure: Object3D | undefined;
let _natifZ = NATIF_Z;

/** Slope whose axis is nearest to the map point, seen from the summit. */
export function versantDe(u: number, v: number): number {
  const a = Math.atan2(v - 0.5, u - 0.5);
  let versant = 0;
  let moindre = Number.POSITIVE_INFINITY;
  POST_AXES.forEach((axe, i) => {
    const ecart = Math.abs(Math.atan2(Math.sin(a - axe), Math.cos(a - axe)));
    if (ecart < moindre) {
      moindre = ecart;
      versant = i;
    }
  });
  return versant;
}

/** Width of the arch's opening in its model's own units. */
function archeNatifZ(): number {
  const modele = edCustomTmpl.get(ARCHE_MODELE);
  if (modele && modele !== modeleMesure) {
    modeleMesure = modele;
    modele.scale.setScalar(1);
    modele.updateMatrixWorld(true);
    _natifZ = Math.max(0.001, new Box3().setFromObject(modele).getSize(new Vector3()).z);
  }
  return _natifZ;
}

/** The gate that a placed arch makes where it stands now, written into `porte` if given. */
export function porteDe(arche: recObjet, porte = {} as PorteArche): PorteArche {
  const r = arche.rotY || 0;
  porte.i = versantDe(arche.u, arche.v);
  porte.x = wX(arche.u);
  porte.z = wZ(arche.v);
  porte.dx = Math.cos(r);
  porte.dz = -Math.sin(r);
  porte.largeur = Math.max(1, (arche.scale || 1) * archeNatifZ());
  return porte;
}

export function estArche(objet: recObjet): boolean {
  return objet.type === ARCHE_TYPE;
}

/** Gates of all placed arches. */
export function archesPortes(): PorteArche[] {
  return editObjects.filter(estArche).map((o) => porteDe(o));
}

function pourChaqueMatiere(racine: Object3D, fn: (m: Material) => void): void {
  racine.traverse((o) => {
    if (!(o instanceof Mesh)) return;
    for (const m of Array.isArray(o.material) ? o.material : [o.material]) if (m) fn(m);
  });
}

/**
 * Keeps snow and frost off the arch's banner. Call it with every model as it loads, before
 * snow is grafted onto it; other models are left alone.
 */
export function archePrepareModele(racine: Object3D, nom: string): void {
  if (reglages.ARCHE_NEIGE_DESSUS || !/arche-depart/i.test(nom)) return;
  pourChaqueMatiere(racine, (m) => {
    m.userData.snowCapped = true;
    m.userData.frostPatched = true;
  });
}

/**
 * Gives a placed arch its look: matt, and lit at night by the light parts of its own picture.
 * May be called again: all arches share their materials, which remember their picture.
 */
export function archeHabille(racine: Object3D): void {
  pourChaqueMatiere(racine, (matiere) => {
    const m = matiere as MeshStandardMaterial;
    if (m.userData.archeMap === undefined) m.userData.archeMap = m.map ?? null;
    const image: Texture | null = reglages.ARCHE_TEXTURE ? m.userData.archeMap : null;
    const teinte = image && !reglages.ARCHE_TEINTE ? 0xffffff : LAVANDE;
    m.map = image;
    m.emissiveMap = image;
    m.normalMap = null;
    m.aoMap = null;
    m.roughnessMap = null;
    m.metalnessMap = null;
    m.color?.set(teinte);
    const allumee = m.name === 'bulb';
    m.emissive?.set(allumee ? LANTERNE.couleur : teinte);
    m.emissiveIntensity = allumee ? LANTERNE.force : EMISSIF;
    m.roughness = RUGOSITE;
    m.metalness = 0;
    m.needsUpdate = true;
  });
}
