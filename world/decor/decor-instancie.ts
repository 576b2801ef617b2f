// Turns placements into drawn, solid decor. All seeded decor passes here, so the rules that every
// tree and stone must obey stand here too. Items are drawn in map cells: a mesh is culled as one,
// so a mesh for the whole mountain would always be drawn whole.
import {
  Box3,
  type BufferGeometry,
  InstancedMesh,
  type Material,
  Matrix4,
  type Object3D,
  Quaternion,
  Vector3,
} from 'three';
import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { reglages as reglagesOmbre } from '../../render/ombres/ombres-lune';
import { OBSTACLES } from '../../ride/chocs/obstacles';
import { materiauxDe, pourChaqueMesh } from '../../ride/modeles/models';
import { _hGrille } from '../../terrain/dessin/sol-dessine';
import { hU } from '../../terrain/hauteurs/elevation';
import { decorEffects, sapinMatiere } from '../neige/matieres-decor';
import { _estTronc } from '../neige/neige-objets';
import { _placedObjs } from '../objets/etat-objets';
import { EVITE_PAD_M, presDunPose } from '../objets/evitement';
import { rayonPiedTronc, solSousPied } from '../objets/pose-decor';
import { _bordPisteM, contextePistes } from '../pistes/pistes-grille';
import { ajouteCellule, arbreLointain } from './decor-paliers';
import type { placement } from './decor-semis';
import { foretCoupe } from './foret-peinte';
import { degagePistes, PISTE_MARGE_M, regroupeEnPaquets, retirePentesRaides } from './sapins';

export const reglages = {
  ENABLE_SAPINS_PAQUETS: true,
  /** Side of a map cell in metres. Smaller ones would cost draw calls, larger ones triangles. */
  DECOR_CASE_M: 350,
  /** Depth in the snow of items that carry none, in metres. */
  ROCK_SINK: 0.85,
  TREE_SINK: 0,
};

export interface OptionsDecor {
  /** Ground that the items stand on; trees take the drawn snow and the rest `hU` when absent. */
  hFn?: (u: number, v: number) => number;
  /** Depth in the snow of items that carry none, in metres. */
  sink?: number;
  noObstacle?: boolean;
  sansOmbre?: boolean;
}

interface Variante {
  pieces: { geo: BufferGeometry; mat: Material }[];
  /** Height of the template, and its lowest point. */
  h0: number;
  minY0: number;
  /** Radius of a trunk's foot at scale 1; 0 for other decor. */
  rPied: number;
  /** What stands for it far away. */
  loin?: Variante['pieces'][number];
  cases: Map<string, Case>;
}

interface Case {
  meshes: InstancedMesh[];
  /** Items so far. */
  n: number;
}

/**
 * What the game's rules leave of a list: nothing on pistes, on slopes too steep or inside placed
 * objects. Packets come first: one that straddles a piste moves beside it as a whole.
 */
function appliqueRegles(liste: placement[], estArbre: boolean): placement[] {
  const pistes = contextePistes();
  if (estArbre && reglages.ENABLE_SAPINS_PAQUETS) {
    liste = regroupeEnPaquets(liste, worldMeters, pistes);
  }
  liste = degagePistes(liste, pistes, estArbre ? 'sapins' : 'rochers');
  // The cells that pistes clear are coarse, and packets spread: the final place decides.
  liste = liste.filter((p) => _bordPisteM(p.u, p.v) >= PISTE_MARGE_M);
  if (estArbre) {
    liste = liste.filter((p) => !foretCoupe(p.u, p.v));
    liste = retirePentesRaides(liste, hU, worldMeters);
  }
  if (!_placedObjs.length) return liste;
  return liste.filter((p) => !presDunPose(_placedObjs, p.u, p.v, EVITE_PAD_M));
}

const _boite = new Box3();

function mesureVariante(gabarit: Object3D, estArbre: boolean): Variante | null {
  decorEffects(gabarit, estArbre);
  gabarit.updateMatrixWorld(true);
  _boite.setFromObject(gabarit, true);
  const pieces: Variante['pieces'] = [];
  pourChaqueMesh(gabarit, (mesh) => {
    const geo = mesh.geometry.clone().applyMatrix4(mesh.matrixWorld);
    if (!geo.hasAttribute('normal')) geo.computeVertexNormals();
    const [mat] = materiauxDe(mesh);
    pieces.push({ geo, mat: estArbre ? sapinMatiere(mat) : mat });
  });
  if (!pieces.length || _boite.isEmpty()) return null;
  const { min, max } = _boite;
  const couronne = pieces.find(({ mat }) => !_estTronc(mat));
  return {
    pieces,
    h0: Math.max(0.01, max.y - min.y),
    minY0: min.y,
    loin:
      estArbre && couronne
        ? { geo: arbreLointain(min.y, max.y - min.y, max.x - min.x), mat: couronne.mat }
        : undefined,
    rPied: estArbre ? rayonPiedTronc(gabarit) : 0,
    cases: new Map(),
  };
}

function cleCase(p: placement): string {
  const cote = reglages.DECOR_CASE_M / worldMeters;
  return `${Math.floor(p.u / cote)}_${Math.floor(p.v / cote)}`;
}

function creeCase(variante: Variante, nombre: number, ombre: boolean): Case {
  const meshes = variante.pieces.map(({ geo, mat }) => {
    const mesh = new InstancedMesh(geo, mat, nombre);
    mesh.castShadow = ombre;
    mesh.receiveShadow = true;
    mesh.matrixAutoUpdate = false;
    return mesh;
  });
  return { meshes, n: 0 };
}

const _m = new Matrix4();
const _q = new Quaternion();
const _qTilt = new Quaternion();
const _position = new Vector3();
const _echelle = new Vector3();
const HAUT = new Vector3(0, 1, 0);
const COTE = new Vector3(1, 0, 0);

function poseItem(p: placement, v: Variante, estArbre: boolean, options: OptionsDecor): Matrix4 {
  const sol = options.hFn ?? (estArbre ? _hGrille : hU);
  const echelle = p.h / v.h0;
  const enfonce = p.sink ?? options.sink ?? (estArbre ? reglages.TREE_SINK : reglages.ROCK_SINK);
  const y = solSousPied(sol, p.u, p.v, v.rPied * echelle, worldMeters);
  _q.setFromAxisAngle(HAUT, p.rotY);
  if (p.tilt) _q.multiply(_qTilt.setFromAxisAngle(COTE, p.tilt));
  _position.set(wX(p.u), y - v.minY0 * echelle - enfonce, wZ(p.v));
  return _m.compose(_position, _q, _echelle.setScalar(echelle));
}

/** Stands `placements` on the mountain as copies of the templates that `fabrique(0 … K − 1)` makes. */
export function buildInstancedDecor(
  fabrique: (k: number) => Object3D | null,
  K: number,
  placements: placement[],
  estArbre: boolean,
  options: OptionsDecor = {},
): void {
  const liste = appliqueRegles(placements, estArbre);
  const variantes: Variante[] = [];
  for (let k = 0; k < K; k++) {
    const gabarit = fabrique(k);
    const variante = gabarit && mesureVariante(gabarit, estArbre);
    if (variante) variantes.push(variante);
  }
  if (!variantes.length) return;

  const nombres = new Map<string, number>();
  const cles = liste.map((p, i) => {
    const cle = cleCase(p);
    const lot = `${i % variantes.length}:${cle}`;
    nombres.set(lot, (nombres.get(lot) ?? 0) + 1);
    return cle;
  });
  const ombre = reglagesOmbre.ENABLE_OMBRES_TOUT && !options.sansOmbre;
  liste.forEach((p, i) => {
    const k = i % variantes.length;
    const variante = variantes[k];
    let casier = variante.cases.get(cles[i]);
    if (!casier) {
      casier = creeCase(variante, nombres.get(`${k}:${cles[i]}`)!, ombre);
      variante.cases.set(cles[i], casier);
    }
    const idx = casier.n++;
    const matrice = poseItem(p, variante, estArbre, options);
    for (const mesh of casier.meshes) mesh.setMatrixAt(idx, matrice);
    if (options.noObstacle) return;
    OBSTACLES.push({
      u: p.u,
      v: p.v,
      h: p.h,
      rad: estArbre ? 1.7 : 2.3,
      tree: estArbre,
      pierre: !estArbre,
      son: estArbre ? 'sapin' : 'rocher',
      ...(estArbre && { ims: casier.meshes, idx }),
    });
  });
  for (const { cases, loin } of variantes) {
    for (const { meshes } of cases.values()) ajouteCellule(meshes, loin);
  }
}
