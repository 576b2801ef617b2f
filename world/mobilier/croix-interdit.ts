// No-entry crosses just uphill of rocks: they face whoever comes down.
import { Box3, type BufferGeometry, type Material, type MeshStandardMaterial } from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { enCarte, worldMeters, wX, wZ } from '../../commun/coordonnees';
import { drapeaux } from '../../commun/drapeaux';
import { regle } from '../../commun/regle';
import { editObjects } from '../../etat/etat-objets';
import { hitObstacleAt } from '../../ride/chocs/collision';
import { OBSTACLES } from '../../ride/chocs/obstacles';
import { parseGlb_fetch } from '../../ride/modeles/glb-parser';
import { materiauxDe, pourChaqueMesh } from '../../ride/modeles/models';
import { hDessine } from '../../terrain/dessin/sol-dessine';
import { numeroEboulis } from '../../terrain/rochers/rochers-pack';
import { reglages as plaques } from '../avalanches/plaques-fragiles';
import { teinteUnie } from '../vie/forme-teinte';
import { COUCHE_PART, croix } from './croix-chute';
import { creeLot, lotPose, lotRetire, parCases } from './lots-mobilier';
import { arrachePiquets, plantePiquet } from './piquets';

const MODELE = './assets/models/custom/croix-interdit.glb';
export const CRX_HAUT = 2.2;
const CRX_SINK = 0.06;
/** How far a knocked cross may fly. */
const VOL_M = 40;

export const reglages = {
  /** One rock in so many gets a cross. */
  CRX_UNE_SUR: 2,
  /** Metres between a rock's edge and its cross. */
  CRX_DEVANT_M: 2.2,
};

/**
 * Settings to try: one rock in `uneSur` gets a cross, `devant` metres before it; `ray` is half their
 * width. Answers what holds. Crosses that stand already stay where they are until `batirCroix`.
 */
export function croixRegle(o: { uneSur?: number; devant?: number; ray?: number } = {}) {
  const { CRX_UNE_SUR: uneSur, CRX_DEVANT_M: devant } = reglages;
  const r = regle({ uneSur, devant, ray: croix.bras }, o);
  if (r.uneSur >= 1) reglages.CRX_UNE_SUR = Math.round(r.uneSur);
  reglages.CRX_DEVANT_M = r.devant;
  if (r.ray > 0) {
    croix.bras = r.ray;
    croix.couche = COUCHE_PART * r.ray;
  }
  return { uneSur: reglages.CRX_UNE_SUR, devant: reglages.CRX_DEVANT_M, ray: croix.bras };
}

export interface RocherMarque {
  u: number;
  v: number;
  /** Half its width in metres. */
  rayon: number;
}

/** The same answer for a rock at every start. */
export function croixIci(u: number, v: number): boolean {
  const s = Math.sin(269.5 * (1.7 * u + 0.31) + 183.3 * (2.3 * v + 0.19)) * 43758.5453;
  return (s - Math.floor(s)) * reglages.CRX_UNE_SUR < 1;
}

/** Where a rock's cross stands, toward the summit, and its heading, away from it. */
export function croixPose({ u, v, rayon }: RocherMarque): { u: number; v: number; cap: number } {
  const du = 0.5 - u;
  const dv = 0.5 - v;
  const l = Math.hypot(du, dv) || 1;
  const d = (rayon + reglages.CRX_DEVANT_M) / worldMeters;
  return { u: u + (d * du) / l, v: v + (d * dv) / l, cap: Math.atan2(-du / l, -dv / l) };
}

export function croixEstRocherMarque(type: string): boolean {
  return type === 'rock' || numeroEboulis(type) !== null;
}

const _boite = new Box3();

/** Rocks that people placed, then seeded ones, which are twice as wide as they are high. */
export function rochersMarques(): RocherMarque[] {
  const poses = editObjects
    .filter(({ type }) => croixEstRocherMarque(type))
    .map(({ u, v, root }) => {
      const { min, max } = _boite.setFromObject(root);
      return { u, v, rayon: Math.max(0.4, (max.x - min.x) / 2, (max.z - min.z) / 2) };
    });
  if (!drapeaux.ENABLE_CROIX_SEMES) return poses;
  const semes = OBSTACLES.filter(({ pierre }) => pierre);
  return [...poses, ...semes.map(({ u, v, rad, h = rad }) => ({ u, v, rayon: h }))];
}

/** Cracks, while they lie open: each gets a cross. */
async function fissuresMarquees(): Promise<RocherMarque[]> {
  const { ENABLE_FISSURE, ENABLE_CROIX_FISSURE } = drapeaux;
  if (!ENABLE_FISSURE || !ENABLE_CROIX_FISSURE || plaques.ENABLE_PLAQUE_FRAGILE) return [];
  const { FIS, fissurePositions } = await import('../hors-jeu/fissure');
  return fissurePositions(hDessine, worldMeters).map(({ x, z }) => {
    return { u: enCarte(x), v: enCarte(z), rayon: FIS.LARG / 2 };
  });
}

/** The model as one shape, with the look of its first part, painted like a snow gun: one program for both. */
async function chargeCroix(): Promise<{ forme: BufferGeometry; mat: Material } | null> {
  const modele = await parseGlb_fetch(MODELE);
  const formes: BufferGeometry[] = [];
  const matieres: Material[] = [];
  modele?.updateMatrixWorld(true);
  if (modele) {
    pourChaqueMesh(modele, (mesh) => {
      formes.push(mesh.geometry.clone().applyMatrix4(mesh.matrixWorld));
      matieres.push(...materiauxDe(mesh));
    });
  }
  if (!formes.length) return null;
  const [mat] = matieres as MeshStandardMaterial[];
  const forme = teinteUnie(mergeGeometries(formes), mat.color);
  mat.setValues({ color: 0xffffff, vertexColors: true, flatShading: false });
  return { forme, mat };
}

let modele: Awaited<ReturnType<typeof chargeCroix>> = null;

/**
 * Builds the crosses, in place of those that stood before, once all that is solid stands in its last
 * place; answers how many.
 */
export async function batirCroix(): Promise<number> {
  if (!drapeaux.ENABLE_CROIX_INTERDIT) return croix.liste.length;
  const rochers = rochersMarques().filter(({ u, v }) => croixIci(u, v));
  rochers.push(...(await fissuresMarquees()));
  modele ??= await chargeCroix();
  if (!modele) return 0;
  for (const lot of new Set(croix.liste.map((c) => c.lot))) lotRetire(lot);
  arrachePiquets(croix);
  const places = rochers.flatMap((rocher) => {
    const { u, v, cap } = croixPose(rocher);
    // In a fir or in the next rock nobody would see it.
    if (hitObstacleAt(u, v)) return [];
    return [{ x: wX(u), y: hDessine(u, v) - CRX_SINK, z: wZ(v), cap }];
  });
  for (const voisines of parCases(places)) {
    const lot = creeLot('croix-interdit', modele.forme, modele.mat, voisines.length);
    voisines.forEach((place, j) => {
      plantePiquet(croix, { ...place, echelle: 1, H: CRX_HAUT, lot, j });
    });
    lotPose(lot, VOL_M);
  }
  console.log(`[croix] ${places.length} croix d'interdiction`);
  return places.length;
}
