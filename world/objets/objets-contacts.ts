// What each placed object means to a sled that meets it: a box, a circle, posts, a log, a rail, a
// ridge. All is measured on the model as it stands.
import { Box3, type Mesh, Quaternion, Vector3 } from 'three';
import { enCarte, wX, wZ } from '../../commun/coordonnees';
import { muet } from '../../commun/muet';
import { LUGE_SEAT_HALFW } from '../../etat/etat-luge';
import { edCustomTmpl, editObjects, type recObjet } from '../../etat/etat-objets';
import { sommetsModele } from '../../ride/appuis/axe-modele';
import type { ObstacleRecord } from '../../ride/chocs/formes-chocs';
import { OBSTACLES } from '../../ride/chocs/obstacles';
import { troncEnregistre } from '../../ride/chocs/troncs-jeu';
import { faitageEnregistre } from '../../ride/figures/faitage';
import { rayonObstacleEditeur } from '../../ride/figures/gap-obstacle';
import { RAILS, railEnregistre } from '../../ride/figures/rails';
import { materiauxDe, pourChaqueMesh } from '../../ride/modeles/models';
import { hU } from '../../terrain/hauteurs/elevation';
import { genre } from '../../terrain/objets/genres';
import { nomsDe } from '../../terrain/objets/tremplin';
import {
  boiteCollisionCarriere,
  estModeleCarriereRocheux,
} from '../../terrain/rochers/barres-rocheuses';
import { estArche } from './arche-depart';
import { reglages as reglagesAssise } from './assise-objets';

/** Thinner walls would be crossed between two steps. */
const DEMI_MIN_M = 0.85;
/** Height up to which posts are measured. */
const POTEAU_M = 2;
/** Share of what shows of a cliff below its tip: only the tip is an obstacle. */
const FALAISE_PART = 0.55;

/** Circles that placed objects have in `OBSTACLES`. */
const cercles = new Set<ObstacleRecord>();

/** Snow that hangs over and light that falls on the snow are no walls. */
function estMur(mesh: Mesh): boolean {
  if (/neige|snow|__faisceau/i.test(nomsDe(mesh))) return false;
  return !materiauxDe(mesh).some((m) => m.transparent && !m.depthWrite);
}

const _boite = new Box3();
const _taille = new Vector3();
const _cap = new Quaternion();

/** Box of the walls along the model's own axes, whatever its heading. */
function mesureBoite(rec: recObjet): void {
  const { root, type } = rec;
  const murs = new Box3();
  _cap.copy(root.quaternion);
  root.quaternion.identity();
  root.updateWorldMatrix(true, true);
  pourChaqueMesh(root, (mesh) => {
    if (estMur(mesh)) murs.union(_boite.setFromObject(mesh, true));
  });
  root.quaternion.copy(_cap);
  root.updateWorldMatrix(true, true);
  if (murs.isEmpty()) return;
  const { x, y, z } = murs.getSize(_taille);
  rec.box = estModeleCarriereRocheux(type)
    ? boiteCollisionCarriere(murs, root.position, DEMI_MIN_M)
    : { hx: Math.max(DEMI_MIN_M, x / 2), hz: Math.max(DEMI_MIN_M, z / 2) };
  rec.h = Math.max(0.5, y);
}

function ajoute(x: number, z: number, rad: number, reste: Partial<ObstacleRecord>): void {
  OBSTACLES.push({ u: enCarte(x), v: enCarte(z), rad, ...reste });
}

function mesureCercle(rec: recObjet): void {
  const { x, y, z } = _boite.setFromObject(rec.root, true).getSize(_taille);
  rec.rad = Math.max(0.6, Math.max(x, z) / 2);
  rec.h = Math.max(0.5, y);
  const { pierre, son = 'rocher', haie } = genre(rec.type);
  ajoute(wX(rec.u), wZ(rec.v), rec.rad, { h: rec.h, pierre, son, haie });
}

/** Corners of a placed model, and the ground under it. */
function coins(rec: recObjet): { points: Vector3[]; sol: number } {
  const xyz = sommetsModele(rec.root, 900);
  const points = Array.from({ length: xyz.length / 3 }, (_, i) =>
    new Vector3().fromArray(xyz, 3 * i),
  );
  return { points, sol: hU(rec.u, rec.v) };
}

/** Only the tip of a cliff stops the sled, so that two neighbours leave a way between them. */
function mesureFalaise(rec: recObjet): void {
  const { points, sol } = coins(rec);
  const haut = Math.max(0.5, Math.max(...points.map((p) => p.y)) - sol);
  const pointe = points.filter((p) => p.y >= sol + FALAISE_PART * haut);
  const reste = { pierre: true, son: 'rocher' } as const;
  if (points.length <= 4 || pointe.length < 3) {
    const { x, z } = _boite.setFromObject(rec.root, true).getSize(_taille);
    ajoute(wX(rec.u), wZ(rec.v), Math.max(0.8, 0.12 * Math.min(x, z)), reste);
    return;
  }
  const { x, z } = _boite.setFromPoints(pointe).getSize(_taille);
  const milieu = pointe.reduce((s, p) => s.add(p), new Vector3()).divideScalar(pointe.length);
  ajoute(milieu.x, milieu.z, Math.max(0.8, Math.min(x, z) / 2), reste);
}

/** One passes under an arch, between its posts. */
function mesurePoteaux(rec: recObjet): void {
  const { points, sol } = coins(rec);
  const cote = (p: Vector3): number =>
    (p.x - wX(rec.u)) * Math.sin(rec.rotY) + (p.z - wZ(rec.v)) * Math.cos(rec.rotY);
  const h = Math.max(...points.map((p) => p.y)) - sol;
  for (const sens of [-1, 1]) {
    const pied = points.filter((p) => p.y < sol + POTEAU_M && cote(p) * sens > 0);
    if (pied.length === 0) continue;
    const { min, max } = _boite.setFromPoints(pied);
    const rad = Math.max(max.x - min.x, max.z - min.z) / 2 + LUGE_SEAT_HALFW;
    ajoute((min.x + max.x) / 2, (min.z + max.z) / 2, rad, { h, son: 'poteau' });
  }
}

/** Measures an object that stands in its last place. */
function enregistreContacts(rec: recObjet): void {
  const { type, root } = rec;
  const g = genre(type);
  rec.box = rec.rad = rec.h = undefined;
  if (type === 'rock') {
    rec.rad = rayonObstacleEditeur(rec);
    rec.h = Math.max(0.1, _boite.setFromObject(root, true).max.y - hU(rec.u, rec.v));
  }
  if (g.solide) mesureBoite(rec);
  if (estArche(rec) && reglagesAssise.ENABLE_ARCHES_DEPART) mesurePoteaux(rec);
  if (g.tronc) troncEnregistre(rec, edCustomTmpl.get(type.slice(4)));
  if (g.rail) railEnregistre(rec);
  if (g.habite) faitageEnregistre(rec);
  if (rec.box) return;
  if (g.rond) mesureCercle(rec);
  if (g.falaise) mesureFalaise(rec);
}

/**
 * Registers all placed objects anew. To be called when they stand in their last places, and before
 * the grids of obstacles are built.
 */
export function contactsPoses(): void {
  const autres = OBSTACLES.filter((o) => !cercles.has(o));
  OBSTACLES.length = RAILS.length = 0;
  cercles.clear();
  for (const rec of editObjects) {
    try {
      enregistreContacts(rec);
    } catch (e) {
      muet(e, 'objets:contacts');
    }
  }
  for (const o of OBSTACLES) cercles.add(o);
  for (const o of autres) OBSTACLES.push(o);
}
