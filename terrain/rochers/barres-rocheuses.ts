// Rock bars and quarry walls: how they sit in the slope, carry the sled and look.

import { Box3, type Mesh, type MeshStandardMaterial, type Object3D, type Vector3 } from 'three';
import { worldMeters } from '../../commun/coordonnees';
import type { CarteHauteurs, objetPose, recObjet } from '../../etat/etat-objets';
import { hSolDessine, solDessineReset } from '../dessin/sol-dessine';
import { minE } from '../hauteurs/elevation';
import { carteSurface, hauteurSurCarte } from '../objets/tremplin';
import type { TracePiste } from '../pistes/pistes';
import { pistesLues } from '../pistes/pistes-lues';
import { type BordAmont, hauteurBarrePreparee, prepareReliefBarres } from './barres-relief';
import { estReliefNaturel, estRocheRelief } from './relief-naturel';
import { prepareReliefsLies } from './reliefs-lies';
import { estNeigeRelief, faceReliefPortante } from './roche-relief';
import { REFLET_NEIGE, ROCHER_COL, ROCHER_ROUGH } from './rochers-pack';

const BARRE = 'glb:roche.glb';
const PAROI = 'glb:Carriere-paroi-building.glb';

/** Only a rock bar is terraced. */
export function estBarreRocheuse(type: unknown): boolean {
  return type === BARRE;
}

export function estModeleCarriereRocheux(type: unknown): boolean {
  return type === BARRE || type === PAROI;
}

/** Types whose top carries the sled and whose face is a wall. */
export function estRochePortante(type: unknown): boolean {
  return estModeleCarriereRocheux(type) || estRocheRelief(type);
}

/** Extent of a bar's snowy top; its stone reaches farther up the slope, under the snow. */
export function bordBarreRocheuse(model: Object3D): BordAmont {
  const connu = model.userData.bordAmont as BordAmont | undefined;
  if (connu) return connu;
  const tout = new Box3();
  const neige = new Box3();
  model.traverse((o) => {
    const mesh = o as Mesh;
    if (!mesh.geometry) return;
    mesh.geometry.computeBoundingBox();
    tout.union(mesh.geometry.boundingBox!);
    if (estNeigeRelief(mesh, mesh.name)) neige.union(mesh.geometry.boundingBox!);
  });
  const { min, max } = neige.isEmpty() ? tout : neige;
  const bord = { x0: min.x, x1: max.x, z: min.z, aval: max.z, haut: max.y };
  model.userData.bordAmont = bord;
  return bord;
}

/** Shapes the ground for the rocks as they are placed now. */
export function prepareBarresRocheuses(poses: readonly recObjet[]): void {
  const barres = poses
    .filter((o) => estBarreRocheuse(o.type) && o.root)
    .map((o) => [o, bordBarreRocheuse(o.root)] as const);
  prepareReliefBarres(barres, prepareReliefsLies(poses), hSolDessine, solDessineReset, minE);
}

/**
 * The same from stored records, before their models stand. `litModele` reads the quarry model.
 * Fails when pistes or model can't be read; what was read serves all the same.
 */
export async function prepareBarresDepuisDonnees(
  poses: readonly objetPose[],
  litModele: (type: string) => Promise<Object3D>,
): Promise<void> {
  const barres = poses.filter((o) => estBarreRocheuse(o.t));
  let pistes: TracePiste[] | undefined;
  if (barres.length > 0 || poses.some((o) => estReliefNaturel(o.t))) {
    pistes = await pistesLues();
  }
  const assises = prepareReliefsLies(poses, worldMeters, pistes);
  prepareReliefBarres([], assises, hSolDessine, solDessineReset, 0, pistes);
  if (barres.length === 0) return;
  const bord = bordBarreRocheuse(await litModele(BARRE));
  const definitions = barres.map(
    ({ u, v, s = 1, r = 0, k = 0 }) => [{ u, v, scale: s, rotY: r, sink: k }, bord] as const,
  );
  prepareReliefBarres(definitions, assises, hSolDessine, solDessineReset);
}

/** Sets a bar's height; `sol` is the drawn ground as a world height. */
export function caleBarreRocheuse(
  model: Object3D,
  rec: recObjet,
  sol: (u: number, v: number) => number,
  metres = worldMeters,
): void {
  model.position.y = hauteurBarrePreparee(rec) ?? hauteurBarreLue(model, rec, sol, metres);
  model.updateMatrixWorld(true);
}

/** Lowest seat along the crown, so that a sled coming down meets no step. */
function hauteurBarreLue(
  model: Object3D,
  rec: recObjet,
  sol: (u: number, v: number) => number,
  metres: number,
): number {
  const bord = bordBarreRocheuse(model);
  const s = rec.scale || 1;
  const cos = Math.cos(rec.rotY);
  const sin = Math.sin(rec.rotY);
  const n = Math.max(1, Math.ceil((bord.x1 - bord.x0) * s));
  const b = (bord.z + 1) * s;
  let bas = Infinity;
  for (let i = 0; i <= n; i++) {
    const a = (bord.x0 + ((bord.x1 - bord.x0) * i) / n) * s;
    const u = rec.u + (a * cos + b * sin) / metres;
    const v = rec.v + (b * cos - a * sin) / metres;
    bas = Math.min(bas, sol(u, v));
  }
  return bas - bord.haut * s - 0.15 - rec.sink;
}

/** Steepest snow of a quarry model that carries the sled, rise per metre. */
const ROCHE_PENTE_PORTANTE_MAX = 0.75;
/** A sled this far below the top is still lifted onto it. */
const ROCHE_MARGE_DESSUS_M = 0.65;
/** Highest flight that leaving the top over a broken edge may give. */
const ROCHE_SORTIE_MAX_M = 0.75;

/** What carries the sled on a placed rock: all its gentle faces, or a quarry model's snow alone. */
export function carteSurfaceRoche(root: Object3D, type: unknown): CarteHauteurs | null {
  const carte = estRocheRelief(type)
    ? carteSurface(root, {
        neigePortante: true,
        face: (mesh, noms, n) => faceReliefPortante(n, estNeigeRelief(mesh, noms)),
        exacte: true,
      })
    : carteSurface(root, {
        neigePortante: true,
        maillage: estNeigeRelief,
        penteMax: ROCHE_PENTE_PORTANTE_MAX,
      });
  if (!carte) return null;
  carte.margeAccesDessus = ROCHE_MARGE_DESSUS_M;
  carte.hauteurSortieMax = ROCHE_SORTIE_MAX_M;
  return carte;
}

/**
 * Whether the sled rides over a rock instead of meeting its wall: it was at the height of the
 * top already.
 */
export function passeDessusRoche(
  type: unknown,
  carte: CarteHauteurs | null | undefined,
  xAvant: number,
  zAvant: number,
  y: number,
): boolean {
  return estRochePortante(type) && !!carte && y >= hauteurSurCarte(carte, xAvant, zAvant) - 0.2;
}

/** Half-sizes of a quarry model's box, and its centre from the model's pivot. */
export function boiteCollisionCarriere(
  boite: Box3,
  position: Vector3,
  plancher = 0.85,
): { hx: number; hz: number; cx: number; cz: number } {
  const { min, max } = boite;
  return {
    hx: Math.max(plancher, (max.x - min.x) / 2),
    hz: Math.max(plancher, (max.z - min.z) / 2),
    cx: (min.x + max.x) / 2 - position.x,
    cz: (min.z + max.z) / 2 - position.z,
  };
}

/** Whether a material is the stone of these models. */
export function estMatierePierre(m: { name?: string } | null | undefined): boolean {
  return /Pierre_(taillee|sombre|relief)/i.test(m?.name ?? '');
}

/** Gives quarry models and relief rocks the stone of the boulders, in flat facets. */
export function styliseCarriereRocheuse<T extends Object3D | null | undefined>(model: T): T {
  model?.traverse((o) => {
    const { geometry, material } = o as Mesh;
    const m = (Array.isArray(material) ? material[0] : material) as MeshStandardMaterial;
    if (!geometry || !estMatierePierre(m)) return;
    m.map = null;
    m.normalMap = null;
    m.color.setHex(ROCHER_COL);
    m.emissive.copy(REFLET_NEIGE);
    m.roughness = ROCHER_ROUGH;
    m.metalness = 0;
    m.flatShading = true;
    m.vertexColors = false;
    m.needsUpdate = true;
  });
  return model;
}
