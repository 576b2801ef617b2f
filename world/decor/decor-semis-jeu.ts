// Seeded decor that needs the running game: its ground, its scene, its models.
import { Mesh, MeshStandardMaterial } from 'three';
import { placedObjs } from '../../etat/etat-objets';
import { applyBrumeVallee } from '../../render/ciel/brume-vallee';
import { buildObstacleGrid, OBSTACLES } from '../../ride/chocs/obstacles';
import { measureObjectSize, pourChaqueMesh } from '../../ride/modeles/models';
import { hU } from '../../terrain/hauteurs/elevation';
import { creeTirage } from '../../terrain/hauteurs/noise';
import {
  genPlacements,
  type placement,
  SEMIS_PIERRES,
  SEMIS_SAPINS,
} from '../../terrain/objets/decor-semis';
import { surPiste } from '../../terrain/pistes/pistes-grille';
import { iceMesure } from '../neige/glace';
import { ecorceDeNuit } from '../neige/matieres-decor';
import { applyFrostRim, applySnowCaps } from '../neige/neige-coiffes';
import { presDunPose } from '../objets/evitement';
import { edLoadCustom } from '../objets/modeles-custom';
import { buildPierres, buildSapinsInstancies } from './decor-gabarits';
import { poseDecor } from './decor-instancie';
import { buildTreeIslands } from './decor-lointain';
import { FOR_ABATTU, foretCoupe, foretGeants, foretPlacements } from './foret-peinte';
import { simplifieGrille } from './lod-lointain';
import { genFrontSapins } from './sapins-village';

function semeVersants(): void {
  const versants = genPlacements(SEMIS_SAPINS, hU).filter((p) => !foretCoupe(p.u, p.v, FOR_ABATTU));
  buildSapinsInstancies(versants, 'semis des versants');
}

/** Seed the firs of the slopes, the painted woods, and the groves beyond the foot and on the axes. */
export const SAPINS_SEMES: readonly (() => void)[] = [
  semeVersants,
  () => buildSapinsInstancies(foretPlacements(4, 9, 4242), 'forêt peinte'),
  () => buildSapinsInstancies(foretGeants(99), 'géants des pistes', { seuls: true }),
  () => buildSapinsInstancies(genFrontSapins(), 'lisière du pied des pentes'),
  () => buildSapinsInstancies(buildTreeIslands(), 'bosquets des descentes'),
];

/** Lays the boulders of the slopes. */
export function semePierres(): void {
  buildPierres(genPlacements(SEMIS_PIERRES, hU));
}

/** Dead trees stand in three squares, at the foot of Davoriz: middle of each, half a side, trees. */
const MORTS = { carres: [0.025, 0.075, 0.125].map((v) => ({ u: 0.425, v })), demi: 0.025, n: 80 };
const MODELES_MORTS = [6, 7, 8, 9, 10].map((n) => `Arbres-morts/DeadTree_${n}.glb`);
const ECORCE = 0x544c47;

/** Even snow off the pistes, with nothing placed by hand nearby: here a small forest may grow. */
export function placeLibre(u: number, v: number): boolean {
  if (Math.min(u, v) <= 0.03 || Math.max(u, v) >= 0.97) return false;
  if (Math.hypot(u - 0.5, v - 0.5) >= 0.4975) return false;
  if (surPiste(u, v) || presDunPose(placedObjs, u, v, 4)) return false;
  const { crete, roc } = iceMesure(u, v, 5);
  return crete <= 0.3 && roc <= 0.1;
}

/** Draws the dead trees; `hauteurs` are those of the models, one of which each tree gets. */
function _genArbresMorts(hauteurs: readonly number[]): (placement & { sorte: number })[] {
  const tire = creeTirage(20260805);
  const arbres: (placement & { sorte: number })[] = [];
  for (const c of MORTS.carres) {
    const fin = arbres.length + MORTS.n;
    for (let essai = 40 * MORTS.n; essai > 0 && arbres.length < fin; essai--) {
      const u = c.u + (2 * tire() - 1) * MORTS.demi;
      const v = c.v + (2 * tire() - 1) * MORTS.demi;
      if (!placeLibre(u, v)) continue;
      const sorte = Math.min(hauteurs.length - 1, Math.floor(tire() * hauteurs.length));
      arbres.push({ u, v, h: hauteurs[sorte], rotY: 2 * Math.PI * tire(), sorte });
    }
  }
  return arbres;
}

/** Old bark, with snow on what looks up. */
function ecorce(): MeshStandardMaterial {
  const mat = new MeshStandardMaterial({ name: 'ecorce', color: ECORCE, flatShading: true });
  mat.metalness = 0.15;
  mat.roughness = 0.85;
  ecorceDeNuit(mat);
  applyBrumeVallee(mat);
  const porteur = new Mesh(undefined, mat);
  applySnowCaps(porteur);
  applyFrostRim(porteur);
  return mat;
}

/** Stands the forest of dead trees, once its models have loaded. */
export async function buildArbresMorts(): Promise<void> {
  const lus = await Promise.all(MODELES_MORTS.map(edLoadCustom));
  const modeles = lus.filter((m) => m !== null);
  if (!modeles.length) return;
  const mat = ecorce();
  for (const modele of modeles) {
    pourChaqueMesh(modele, (mesh) => {
      mesh.material = mat;
    });
  }
  const arbres = _genArbresMorts(modeles.map((m) => measureObjectSize(m).y));
  // One after the other: each keeps its own shape far away.
  for (const [k, modele] of modeles.entries()) {
    const siens = arbres.filter(({ sorte }) => sorte === k);
    poseDecor(() => modele, 1, siens, false, {
      sink: 0.2,
      portee: 500,
      loin: ([{ geo }]) => ({ simple: { geo: simplifieGrille(geo, 0.18), mat: ecorce() } }),
    });
  }
  for (const { u, v } of arbres) OBSTACLES.push({ u, v, rad: 0.55, h: 3, son: 'sapin' });
  buildObstacleGrid();
}
