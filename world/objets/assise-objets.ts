// Sets placed objects on the snow. Everything here starts from the model's own origin, so an
// object may be seated again whenever it moves or the ground under it changes.
import { Box3, Quaternion, Vector3 } from 'three';
import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { drapeaux } from '../../commun/drapeaux';
import { muet } from '../../commun/muet';
import { editObjects, type recObjet } from '../../etat/etat-objets';
import { lumieresPerimees } from '../../render/lampes/eclairage';
import { reglages as reglagesOmbre } from '../../render/ombres/ombres-lune';
import { axeLongMonde } from '../../ride/appuis/axe-modele';
import { estTronc, reglages as reglagesTroncs } from '../../ride/chocs/troncs';
import { estRail } from '../../ride/figures/slide';
import { pourChaqueMesh } from '../../ride/modeles/models';
import { hDessine } from '../../terrain/dessin/sol-dessine';
import { estBossePumptrack, pumptrackBosse, pumptrackCalage } from '../../terrain/formes/pumptrack';
import { elevAt, hU, minE } from '../../terrain/hauteurs/elevation';
import { genre } from '../../terrain/objets/genres';
import { caleMuretHorizontal, estMuretHorizontal } from '../../terrain/objets/muret-horizontal';
import { estEclaire } from '../../terrain/objets/plats';
import {
  basePoseModele,
  MODEL_SCALE_MULT,
  NUAGE_ALT,
  penteLeLong,
  RAIL_DESSUS_M,
  RPGPP_MULT,
  rayonPiedTronc,
  solSousPied,
} from '../../terrain/objets/pose-decor';
import { estTremplin } from '../../terrain/objets/tremplin';
import { caleBarreRocheuse, estBarreRocheuse } from '../../terrain/rochers/barres-rocheuses';
import {
  aLechelleDuPack,
  rocherEnfoncement,
  rocherFacteurTaille,
} from '../../terrain/rochers/rochers-pack';
import { FENCE_H } from '../mobilier/haies';
import { estLampadaire } from '../mobilier/lampadaire';
import { ARCHE_TYPE, archeHabille } from './arche-depart';
import { hautDecor, hautRocher } from './dessus-rochers';
import { EDIT_DEFAULT_H } from './objets-types';
import { MODEL_SIZES_REF } from './tailles-modeles';

export const reglages = {
  /** Off, the start arches are hidden. */
  ENABLE_ARCHES_DEPART: true,
};

const _boite = new Box3();
const _taille = new Vector3();
const _haut = new Vector3(0, 1, 0);
const _normale = new Vector3();
const _pente = new Quaternion();

/** World size of an object as it is turned and scaled now. */
function mesure({ root }: recObjet): Vector3 {
  root.updateWorldMatrix(true, true);
  return _boite.setFromObject(root, true).getSize(_taille);
}

/** Turns an object to its heading, then leans it so that its vertical falls on the given normal. */
function couche({ root, rotY }: recObjet, x: number, y: number, z: number): void {
  _pente.setFromUnitVectors(_haut, _normale.set(x, y, z).normalize());
  root.quaternion.setFromAxisAngle(_haut, rotY).premultiply(_pente);
}

function oriente(rec: recObjet): void {
  const { root, type, u, v, rotY, tilt, roll } = rec;
  root.rotation.set(tilt, rotY, roll, 'YXZ');
  const { haie, filet, chemin } = genre(type);
  const long = haie || filet;
  if (!long && !chemin) return;
  const d = 6 / worldMeters;
  const sx = (hU(u + d, v) - hU(u - d, v)) / 12;
  const sz = (hU(u, v + d) - hU(u, v - d)) / 12;
  if (!long) {
    couche(rec, -sx, 1, -sz);
    return;
  }
  // A hedge follows the slope along its length and never leans across it.
  const hx = Math.cos(rotY);
  const hz = -Math.sin(rotY);
  const s = sx * hx + sz * hz;
  couche(rec, -s * hx, 1, -s * hz);
}

/** Types whose stored scale multiplies a height in metres, not the size of the file. */
function aHauteurFixe(type: string): boolean {
  return type === 'tree' || type === 'rock';
}

function metALEchelle(rec: recObjet): void {
  const { root, type, scale } = rec;
  root.scale.setScalar(1);
  const h0 = Math.max(0.01, mesure(rec).y);
  const mult = MODEL_SCALE_MULT[type] ?? (/rpgpp/i.test(type) ? RPGPP_MULT : 1);
  const reference = type === 'rock' ? undefined : MODEL_SIZES_REF.get(type);
  if (genre(type).haie) root.scale.setScalar(FENCE_H / h0);
  else if (aHauteurFixe(type)) {
    root.scale.setScalar(((reference ?? EDIT_DEFAULT_H[type]) * scale) / h0);
  } else {
    root.scale.setScalar(
      scale * mult * (type.startsWith('glb:') && reference ? reference / h0 : 1),
    );
  }
  if (!aLechelleDuPack(type)) return;
  const facteur = rocherFacteurTaille(mesure(rec).y);
  root.scale.multiplyScalar(facteur);
  rec.echEff = scale * facteur;
}

/** How a long object lies along the slope: height of the ground under it and its own depth. */
interface Calage {
  sol: number;
  enfonce?: number;
}

function suitLaPente(type: string): boolean {
  if (estMuretHorizontal(type)) return false;
  return (
    estRail(type) ||
    (reglagesTroncs.ENABLE_TRONC_PENTE && estTronc(type)) ||
    estBossePumptrack(type) ||
    (drapeaux.ENABLE_KICKER_CORDE && estTremplin(type))
  );
}

function caleLeLong(rec: recObjet): Calage {
  const { type, u, v, rotY, scale } = rec;
  const { x, z } = mesure(rec);
  const corde = estTremplin(type);
  const axe = corde || estTronc(type) ? axeLongMonde(rec.root) : null;
  const [hx, hz] = axe?.sur ? [axe.hx, axe.hz] : [Math.cos(rotY), -Math.sin(rotY)];
  const bosse = pumptrackBosse(type);
  const demi = bosse ? (bosse.onde * scale) / 2 : (axe?.sur ? axe.long : Math.hypot(x, z)) / 2;
  const appui = estTronc(type) ? hautDecor : hDessine;
  const sol = (d: number) => appui(u + (hx * d) / worldMeters, v + (hz * d) / worldMeters);
  // What leaves the ground in its middle must touch it at both ends; all else spreads the gap.
  const surCorde = bosse || (corde && axe?.sur) ? pumptrackCalage(sol, demi) : null;
  const { mH, sA } = surCorde ?? penteLeLong(sol, demi);
  couche(rec, -sA * hx, 1, -sA * hz);
  return { sol: mH, enfonce: surCorde?.sink };
}

/** Depth in metres to which a type sits in the snow. */
function enfoncement({ type, scale, echEff }: recObjet, hauteur: number): number {
  if (estRail(type) || (estTronc(type) && reglagesTroncs.ENABLE_TRONC_OLLIABLE)) {
    return Math.max(0, hauteur - RAIL_DESSUS_M);
  }
  if (/Falaise-01/i.test(type)) return 31.4;
  if (type === 'rock') return 0.35 + 0.25 * scale;
  const { rocher, statue, haie } = genre(type);
  if (rocher) return rocherEnfoncement(type, echEff ?? scale);
  if (statue) return 0.3 * scale;
  return haie ? 0.1 : 0;
}

/**
 * Ground under an object that follows no slope along its length. Hedges and arches take the lowest
 * under their ends: better one end deep in the snow than the other in the air.
 */
function solDessous({ root, type, u, v, rotY }: recObjet, longueur: number): number {
  if (type === 'tree') {
    const pied = solSousPied(hDessine, u, v, rayonPiedTronc(root), worldMeters);
    return Math.max(pied, hautRocher(u, v));
  }
  if (estTronc(type)) return hautDecor(u, v);
  let sol = hDessine(u, v);
  if (!genre(type).haie && type !== ARCHE_TYPE) return sol;
  const cap = type === ARCHE_TYPE ? rotY - Math.PI / 2 : rotY;
  const demi = longueur / 2 / worldMeters;
  for (const f of [-1, -0.5, 0.5, 1]) {
    sol = Math.min(sol, hDessine(u + Math.cos(cap) * demi * f, v - Math.sin(cap) * demi * f));
  }
  return sol;
}

function poseSurLaNeige(rec: recObjet): void {
  const { root, type, u, v, sink } = rec;
  // Measured before the pitch: the lowest point of a pitched object is its downhill end.
  const { x, y: hauteur, z } = mesure(rec);
  const { min, max } = _boite;
  const enPente = suitLaPente(type);
  const base = genre(type).chemin ? (min.y + max.y) / 2 : enPente ? min.y : basePoseModele(root);
  const calage: Calage = enPente ? caleLeLong(rec) : { sol: solDessous(rec, Math.max(x, z)) };
  const enfonce = calage.enfonce ?? enfoncement(rec, hauteur);
  root.position.set(wX(u), calage.sol - base - enfonce - sink, wZ(v));
  if (estBarreRocheuse(type)) caleBarreRocheuse(root, rec, hDessine);
  if (estMuretHorizontal(type)) caleMuretHorizontal(root, rec, hDessine, worldMeters);
}

/** Height of the seat of a character: the top of the nearest table or bench within 12 m. */
export function mavineSeatY(u: number, v: number): number {
  let plusProche = (12 / worldMeters) ** 2;
  let siege: recObjet | null = null;
  for (const o of editObjects) {
    if (!genre(o.type).siege) continue;
    const d = (o.u - u) ** 2 + (o.v - v) ** 2;
    if (d < plusProche || (!siege && d === plusProche)) {
      plusProche = d;
      siege = o;
    }
  }
  if (!siege) return hU(u, v) + 0.75;
  mesure(siege);
  return _boite.max.y;
}

/** Puts the light of a village above the crest of the far mountains behind it. */
function poseLumiereVillage({ root, u, v }: recObjet): void {
  const a = Math.atan2(v - 0.5, u - 0.5);
  let crete = Number.NEGATIVE_INFINITY;
  for (let i = 0; i < 44; i++) {
    const r = (1.06 + 0.02 * i) / 2;
    const pu = 0.5 + Math.cos(a) * r;
    const pv = 0.5 + Math.sin(a) * r;
    const h = elevAt(pu, pv) - minE;
    if (h <= crete) continue;
    crete = h;
    root.position.set(wX(pu), h + 520, wZ(pv));
  }
}

function poseOmbre(rec: recObjet): void {
  if (rec.root.userData.ombreDecidee) return;
  const caste = reglagesOmbre.ENABLE_OMBRES_TOUT && mesure(rec).y >= reglagesOmbre.OMBRE_DEBOUT_M;
  pourChaqueMesh(rec.root, (mesh) => {
    mesh.castShadow = caste;
    mesh.receiveShadow = true;
  });
}

/** Gives a placed object its size, its heading and its place on the snow. */
export function edPlaceRec(rec: recObjet): void {
  const { root, type, u, v, sink } = rec;
  if (type === ARCHE_TYPE) {
    root.visible = reglages.ENABLE_ARCHES_DEPART;
    if (!root.visible) return;
    try {
      archeHabille(root);
    } catch (e) {
      muet(e, 'objets:arche');
    }
  }
  root.position.set(0, 0, 0);
  oriente(rec);
  metALEchelle(rec);
  if (type === 'mavine' || type === 'rudo') root.position.set(wX(u), mavineSeatY(u, v), wZ(v));
  else if (type === 'villagelight') poseLumiereVillage(rec);
  else if (genre(type).nuage) root.position.set(wX(u), NUAGE_ALT - sink, wZ(v));
  else poseSurLaNeige(rec);
  if (estLampadaire(type) || estEclaire(type)) lumieresPerimees();
  poseOmbre(rec);
  root.updateWorldMatrix(true, true);
}
