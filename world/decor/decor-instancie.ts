// Turns placements into drawn, solid decor. All seeded decor passes here, so the rules that every
// tree and stone must obey stand here too.

import { Box3, Matrix4, type Object3D, Quaternion, Vector3 } from 'three';
import { clampv } from '../../commun/calcul';
import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { placedObjs } from '../../etat/etat-objets';
import { scPlace } from '../../render/ombres/ombres-casteurs';
import { reglages as reglagesOmbre } from '../../render/ombres/ombres-lune';
import { cleCellule, OB_CELL, OBSTACLES, obGrid } from '../../ride/chocs/obstacles';
import { materiauxDe, measureObjectSize, pourChaqueMesh } from '../../ride/modeles/models';
import { hDessine } from '../../terrain/dessin/sol-dessine';
import { featuresAt } from '../../terrain/formes/terrain-features';
import { hU } from '../../terrain/hauteurs/elevation';
import type { placement } from '../../terrain/objets/decor-semis';
import { rayonPiedModele, rayonPiedTronc, solSousPied } from '../../terrain/objets/pose-decor';
import { PISTE_MARGE_M } from '../../terrain/pistes/degagement';
import { bordPisteM, contextePistes } from '../../terrain/pistes/pistes-grille';
import { estReliefNaturel } from '../../terrain/rochers/relief-naturel';
import { jalons } from '../mobilier/jalons-chute';
import { piquetPres } from '../mobilier/piquets';
import { hautDecor, hautRocher } from '../objets/dessus-rochers';
import { EVITE_PAD_M, presDunPose } from '../objets/evitement';
import {
  appliqueObjetsGeneres,
  identifieObjetsGeneres,
  objetsGeneresSuivis,
} from '../objets/objets-generes-editables';
import type { Piece } from './decor-formes';
import {
  type Aspect,
  creePeuple,
  type Peuple,
  type Place,
  plante,
  planteImages,
  posePastilles,
} from './decor-paliers';
import { foretCoupe } from './foret-peinte';
import { degagePistes, regroupeEnPaquets, retirePentesRaides } from './sapins';

export const reglages = { ENABLE_SAPINS_PAQUETS: true };

/** Height in metres of a landform on which nothing grows: sleds jump there. */
const FORME_M = 1;

/** Makes model `k` of a kind of decor, dressed for the night; null leaves it out. */
export type Fabrique = (k: number) => Object3D | null;

export interface OptionsDecor {
  /** Depth in the snow, in metres. */
  sink?: number;
  noObstacle?: boolean;
  /** Trees that stay where they were sown, and join no packet. */
  seuls?: boolean;
  sansOmbre?: boolean;
  /** Model of an item, by its rank; each in turn when absent. */
  variantIndex?: (rang: number, nombre: number) => number;
  /** Distance in metres within which whole models are drawn. */
  portee?: number;
  /** Metres before that distance over which they shrink to nothing. */
  fondu?: number;
  /** What stands for the models beyond, made from the first, its height and its width. */
  loin?: (modele: readonly Piece[], hauteur: number, largeur: number) => Partial<Aspect>;
}

/** Whether a marker, a pole, a net or anything else that is neither tree nor stone stands here. */
function surMobilier(u: number, v: number): boolean {
  if (piquetPres(jalons, wX(u), wZ(v), EVITE_PAD_M)) return true;
  for (const i of [-1, 0, 1]) {
    for (const k of [-1, 0, 1]) {
      const voisins = obGrid?.get(cleCellule(u + i * OB_CELL, v + k * OB_CELL)) ?? [];
      for (const n of voisins) {
        const o = OBSTACLES[n];
        const libre = (o.rad + EVITE_PAD_M) / worldMeters;
        if (!o.tree && !o.pierre && Math.hypot(o.u - u, o.v - v) < libre) return true;
      }
    }
  }
  return false;
}

/** Does what shows at a map point rise less than 45° over a metre? */
function assezPlat(u: number, v: number): boolean {
  const d = 0.5 / worldMeters;
  const du = hautDecor(u + d, v) - hautDecor(u - d, v);
  const dv = hautDecor(u, v + d) - hautDecor(u, v - d);
  return Math.hypot(du, dv) < 1;
}

/** Placed objects keep decor off; but trees may grow on a rock of the mountain, though not out of its walls. */
function libreDObjets(estArbre: boolean): (p: placement) => boolean {
  const rochers = estArbre ? placedObjs.filter(({ t }) => estReliefNaturel(t)) : [];
  const autres = placedObjs.filter((o) => !rochers.includes(o));
  return ({ u, v }) =>
    !presDunPose(autres, u, v, EVITE_PAD_M) &&
    (!presDunPose(rochers, u, v, EVITE_PAD_M) ||
      (hautRocher(u, v) > hDessine(u, v) + 0.05 && assezPlat(u, v)));
}

/**
 * What the game's rules leave of a list. Packets come first: one that straddles a piste moves
 * beside it as a whole. Then the final places decide: the cells that pistes clear are coarse, and
 * packets spread.
 */
function appliqueRegles(liste: placement[], estArbre: boolean, seuls = false): placement[] {
  const pistes = contextePistes();
  if (estArbre && objetsGeneresSuivis()) identifieObjetsGeneres('sapin', liste);
  if (estArbre && !seuls && reglages.ENABLE_SAPINS_PAQUETS) {
    liste = regroupeEnPaquets(liste, worldMeters, pistes);
  }
  if (!seuls) liste = degagePistes(liste, pistes, estArbre ? 'sapins' : 'rochers');
  const libre = libreDObjets(estArbre);
  liste = liste.filter(
    (p) =>
      bordPisteM(p.u, p.v) >= PISTE_MARGE_M &&
      !foretCoupe(p.u, p.v) &&
      Math.abs(featuresAt(p.u, p.v)) < FORME_M &&
      libre(p) &&
      !surMobilier(p.u, p.v),
  );
  liste = retirePentesRaides(liste, hU, worldMeters);
  if (!estArbre) return liste;
  return appliqueObjetsGeneres('sapin', liste, { taille: 'h', baseActuelle: true });
}

interface Espece {
  peuple: Peuple;
  /** Height of all its models, and the radius of each one's foot, at scale 1. */
  hauteur: number;
  pieds: number[];
}

/** One for each maker: what is sown later joins what stands. */
const especes = new Map<Fabrique, Espece>();

/** What this maker's models have become; undefined while none of them stands. */
export function peupleDe(fabrique: Fabrique): Peuple | undefined {
  return especes.get(fabrique)?.peuple;
}

const _boite = new Box3();

/** Pieces of a model, as high as `hauteur` and on 0; each mesh wears one material. */
function piecesDe(modele: Object3D, hauteur: number): Piece[] {
  const { min, max } = _boite.setFromObject(modele, true);
  const echelle = hauteur / Math.max(0.01, max.y - min.y);
  const place = new Matrix4().makeScale(echelle, echelle, echelle);
  place.multiply(new Matrix4().makeTranslation(0, -min.y, 0));
  const pieces: Piece[] = [];
  pourChaqueMesh(modele, (mesh) => {
    const geo = mesh.geometry.clone().applyMatrix4(mesh.matrixWorld).applyMatrix4(place);
    if (!geo.hasAttribute('normal')) geo.computeVertexNormals();
    pieces.push({ geo, mat: materiauxDe(mesh)[0] });
  });
  return pieces;
}

function creeEspece(
  fabrique: Fabrique,
  nombre: number,
  estArbre: boolean,
  { portee = 200, fondu, sansOmbre, loin }: OptionsDecor,
): Espece | null {
  const modeles: Piece[][] = [];
  const pieds: number[] = [];
  let hauteur = 0;
  let lointain: Partial<Aspect> = {};
  for (let k = 0; k < nombre; k++) {
    const modele = fabrique(k);
    if (!modele) continue;
    const taille = measureObjectSize(modele);
    if (!(taille.y > 0)) continue;
    hauteur ||= taille.y;
    const pieces = piecesDe(modele, hauteur);
    const pied = rayonPiedTronc(modele) || rayonPiedModele(modele);
    pieds.push((pied * hauteur) / taille.y);
    if (loin && !modeles.length) lointain = loin(pieces, hauteur, Math.max(taille.x, taille.z));
    modeles.push(pieces);
  }
  if (!modeles.length) return null;
  const ombre = reglagesOmbre.ENABLE_OMBRES_TOUT && !sansOmbre;
  const peuple = creePeuple({ modeles, portee, fondu, ombre, estArbre, ...lointain });
  return { peuple, hauteur, pieds };
}

const _q = new Quaternion();
const _qTilt = new Quaternion();
const _position = new Vector3();
const _echelle = new Vector3();
const HAUT = new Vector3(0, 1, 0);
const COTE = new Vector3(1, 0, 0);

const _m = new Matrix4();

/** Where an item stands: on the drawn snow, `fond` deep in it, and with no side in the air. Shared. */
function placeDe(
  { u, v, h, rotY, tilt, sink = 0 }: placement,
  { hauteur, pieds }: Espece,
  sorte: number,
  fond: number,
): Matrix4 {
  const echelle = h / hauteur;
  const pied = solSousPied(hDessine, u, v, pieds[sorte] * echelle, worldMeters);
  const y = Math.max(Math.min(pied, hDessine(u, v) - fond), hautRocher(u, v) - fond);
  _q.setFromAxisAngle(HAUT, rotY);
  if (tilt) _q.multiply(_qTilt.setFromAxisAngle(COTE, tilt));
  _position.set(wX(u), y - sink, wZ(v));
  return _m.compose(_position, _q, _echelle.setScalar(echelle));
}

/** Metres over which the lean of the ground counts for a shadow. */
const PENTE_M = 6;

/** Where something stands that is `h` metres high. */
export type Ombrage = Pick<placement, 'u' | 'v' | 'h'>;

/** Spots on the snow, which stand for the shadows of trees far away. `poses` as in `posePastilles`. */
export function ombresLointaines(arbres: readonly Ombrage[], poses = false): void {
  const places = new Float32Array(16 * arbres.length);
  const d = PENTE_M / worldMeters;
  arbres.forEach(({ u, v, h }, i) => {
    const y = hautDecor(u, v);
    const pente = _position.set(y - hautDecor(u + d, v), PENTE_M, y - hautDecor(u, v + d));
    _q.setFromUnitVectors(HAUT, pente.normalize());
    _m.compose(_position.set(wX(u), y, wZ(v)), _q, _echelle.setScalar(h)).toArray(places, 16 * i);
  });
  posePastilles(places, poses);
}

/**
 * Stands a list on the snow as it is, as copies of the models that `fabrique(0 … nombre − 1)`
 * makes. Whoever calls again with the same maker adds to its decor. Null without a model.
 */
export function poseDecor(
  fabrique: Fabrique,
  nombre: number,
  liste: readonly placement[],
  estArbre: boolean,
  options: OptionsDecor = {},
): Place[] | null {
  const espece = especes.get(fabrique) ?? creeEspece(fabrique, nombre, estArbre, options);
  if (!espece) return null;
  especes.set(fabrique, espece);
  const sortes = repartitVariantes(liste.length, espece.pieds.length, options.variantIndex);
  const places = new Float32Array(16 * liste.length);
  liste.forEach((p, i) => {
    placeDe(p, espece, sortes[i], options.sink ?? 0).toArray(places, 16 * i);
  });
  return plante(espece.peuple, places, sortes);
}

/** The foot of something, in metres from the summit, and its height. */
export interface Debout {
  x: number;
  y: number;
  z: number;
  h: number;
}

/**
 * Lets the picture of what `fabrique` makes stand for things that are drawn by others nearby. False
 * when it can't: none of it stands, or it has no picture.
 */
export function poseImages(fabrique: Fabrique, choses: readonly Debout[]): boolean {
  const espece = especes.get(fabrique);
  if (!espece) return false;
  const places = new Float32Array(16 * choses.length);
  choses.forEach(({ x, y, z, h }, i) => {
    _echelle.setScalar(h / espece.hauteur);
    _m.compose(_position.set(x, y, z), _q.identity(), _echelle).toArray(places, 16 * i);
  });
  return planteImages(espece.peuple, places);
}

/** Stands seeded trees or stones on the mountain, where the game's rules let them. */
export function buildInstancedDecor(
  fabrique: Fabrique,
  nombre: number,
  placements: placement[],
  estArbre: boolean,
  options: OptionsDecor = {},
): void {
  const liste = appliqueRegles(placements, estArbre, options.seuls);
  const places = poseDecor(fabrique, nombre, liste, estArbre, options);
  if (!places) return;
  if (estArbre) ombresLointaines(liste);
  if (!reglagesOmbre.ENABLE_OMBRES_TOUT) {
    for (const { u, v, h, rotY } of liste) {
      scPlace.push({ x: wX(u), y: hautDecor(u, v), z: wZ(v), h, ry: rotY, arbre: estArbre });
    }
  }
  if (options.noObstacle) return;
  liste.forEach(({ u, v, h }, i) => {
    const [mesh, idx] = places[i];
    OBSTACLES.push({
      u,
      v,
      h,
      rad: estArbre ? 1.7 : 2.3,
      tree: estArbre,
      pierre: !estArbre,
      son: estArbre ? 'sapin' : 'rocher',
      ...(estArbre && { ims: [mesh], idx }),
    });
  });
}

/** Model of each item; any answer of `choisit` is brought into range. */
function repartitVariantes(
  items: number,
  nombre: number,
  choisit: (rang: number, nombre: number) => number = (rang) => rang % nombre,
): number[] {
  return Array.from({ length: items }, (_, i) =>
    clampv(Math.trunc(choisit(i, nombre)) || 0, 0, nombre - 1),
  );
}
