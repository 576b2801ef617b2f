// Groomers: each drives up and down one of the longest pistes, behind blue lamps.
import {
  Box3,
  type Camera,
  Color,
  CylinderGeometry,
  Group,
  type Material,
  Matrix4,
  Mesh,
  MeshStandardMaterial,
  type Object3D,
  Vector3,
} from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { clampv } from '../../commun/calcul';

import { etatVue } from '../../etat/etat-vue';
import { mkBeamMat } from '../../render/lampes/phare';
import { pastilleSous } from '../../render/ombres/ombres-pastilles';
import { glbSafe } from '../../ride/modeles/glb-parser';
import { groundOffsetFromBounds, materiauxDe, pourChaqueMesh } from '../../ride/modeles/models';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { creeTirage } from '../../terrain/hauteurs/noise';
import type { TracePiste } from '../../terrain/pistes/pistes';
import { tracesPosees } from '../../terrain/pistes/pistes-grille';
import { preparerTrace, type TracePreparee } from '../mobilier/balises';
import { dameuseSonMaj, type Ecoute } from './dameuse-son';
import { formeFixe } from './forme-teinte';

export const reglages = {
  DAM_NB: 6,
  DAM_KMH: 14,
  /** Metres from the camera beyond which a groomer is hidden. */
  DAM_VUE: 2400,
  /** How deep the tracks sink into the snow, in metres. */
  DAM_SINK: 0.05,
  DAM_LAMP_COL: 0x2ec6ff,
  DAM_LAMP_INT: 2.6,
  /** Beams: length and radius at the far end in metres, opacity, and dip in radians. */
  DAM_PHARE_L: 15,
  DAM_PHARE_R: 3,
  DAM_PHARE_OP: 0.16,
  DAM_PHARE_PIQUE: 0.13,
};

const MODELE = './assets/models/custom/dameuse.glb';
/** Height of the engine above the snow. */
const DAM_SON_Y = 1.5;

// ---- lamps ----

const VITRE = /glass|vitre|window|fen[eê]t/i;

function eteint(m: MeshStandardMaterial): void {
  m.emissive.set(0);
  m.emissiveIntensity = 0;
}

function eclaireMatiere(mat: Material): void {
  const m = mat as MeshStandardMaterial;
  if (m.userData.dameuse || !m.emissive) return;
  m.userData.dameuse = true;
  if (/lights_0/i.test(m.name)) {
    m.color.set(0x14171a);
    eteint(m);
  } else if (/^lights$/i.test(m.name)) {
    m.emissive.set(reglages.DAM_LAMP_COL);
    m.emissiveIntensity = reglages.DAM_LAMP_INT;
    // Such small lamps would turn grey.
    m.toneMapped = false;
  } else if (VITRE.test(m.name)) {
    m.color.copy(CABINE);
    eteint(m);
  }
}
const CABINE = new Color(0.113, 0.074, 0.129);

/** Whoever measures a groomer finds only its body: a beam takes no more room than its lamp. */
class Faisceau extends Mesh {
  override getVertexPosition(_i: number, ou: Vector3): Vector3 {
    return ou.set(0, 0, 0);
  }
}

function _posePhares(root: Object3D): void {
  const { DAM_PHARE_L, DAM_PHARE_R, DAM_PHARE_OP, DAM_PHARE_PIQUE, DAM_LAMP_COL } = reglages;
  const rampe = new Box3();
  root.updateMatrixWorld(true);
  pourChaqueMesh(root, (mesh) => {
    if (materiauxDe(mesh).some((m) => /^lights$/i.test(m.name))) rampe.expandByObject(mesh);
  });
  if (rampe.isEmpty()) return;
  const { y, z } = rampe.getCenter(new Vector3());
  const cones = [rampe.min.x, rampe.max.x].map((x) =>
    new CylinderGeometry(0, DAM_PHARE_R, DAM_PHARE_L, 20, 1, true)
      .translate(0, -DAM_PHARE_L / 2, 0)
      .rotateX(Math.PI / 2 - DAM_PHARE_PIQUE)
      .translate(0.62 * x, 0, 0),
  );
  const matiere = mkBeamMat(DAM_LAMP_COL, DAM_PHARE_OP, 0.34);
  // Metres over the snow, where the beam ends softly.
  matiere.uniforms.uSol.value.set(1, 0, y + groundOffsetFromBounds(root, 0));
  const faisceau = new Faisceau(mergeGeometries(cones), matiere);
  // Known by this name: no part of the body, and dark by day.
  faisceau.name = '__faisceau';
  faisceau.position.set(0, y, z);
  faisceau.renderOrder = 1;
  root.add(faisceau);
}

/** Lights the lamps of a groomer that stands at the origin; once, however often it is called. */
export function eclaireDameuse(root: Object3D): void {
  if (root.userData.phares) return;
  root.userData.phares = true;
  pourChaqueMesh(root, (mesh) => materiauxDe(mesh).forEach(eclaireMatiere));
  _posePhares(root);
}

/** Body, lamps and beams: three draw calls for a groomer that is seen from far away. */
function enTrois(modele: Object3D): void {
  modele.updateMatrixWorld(true);
  const corps: Mesh[] = [];
  pourChaqueMesh(modele, (mesh) => {
    const phares = materiauxDe(mesh).some((m) => /^lights$/i.test(m.name));
    if (!phares && mesh.name !== '__faisceau') corps.push(mesh);
  });
  const tole = new MeshStandardMaterial({ vertexColors: true, roughness: 0.8, flatShading: true });
  const uni = new Mesh(formeFixe(corps), tole);
  uni.castShadow = uni.receiveShadow = true;
  for (const mesh of corps) mesh.removeFromParent();
  modele.add(uni);
}

// ---- ways ----

/** The longest ways, one for each groomer. */
function voiesDesDameuses(traces: readonly TracePiste[]): TracePreparee[] {
  const voies = traces.flatMap((t) => preparerTrace(t) ?? []);
  return voies.sort((a, b) => b.L - a.L).slice(0, reglages.DAM_NB);
}

const _pt = { x: 0, z: 0, dx: 0, dz: 0 };

/** Place and direction `s` metres along a way; the answer is overwritten by the next call. */
export function ptPiste({ P, cum, L }: TracePreparee, s: number): Readonly<typeof _pt> {
  const m = clampv(s, 0, L);
  let i = 1;
  while (i < P.length - 1 && cum[i] < m) i++;
  const [ax, az] = P[i - 1];
  const long = Math.max(1e-6, cum[i] - cum[i - 1]);
  _pt.dx = (P[i][0] - ax) / long;
  _pt.dz = (P[i][1] - az) / long;
  _pt.x = ax + _pt.dx * (m - cum[i - 1]);
  _pt.z = az + _pt.dz * (m - cum[i - 1]);
  return _pt;
}

// ---- machines ----

export interface Dameuse {
  o: Object3D;
  V: TracePreparee;
  /** Metres along its way, and which way it drives: 1 or -1. */
  s: number;
  dir: number;
}

export const dameuses: Dameuse[] = [];
/** Height of the model's origin above the bottom of its tracks. */
let leve = 0;

/** Builds the groomers once the pistes are known. Without a model there are none. */
export async function construireDameuses(): Promise<void> {
  const voies = voiesDesDameuses(tracesPosees());
  const modele = voies.length > 0 && (await glbSafe(MODELE));
  if (!modele) return;
  leve = groundOffsetFromBounds(modele, 0);
  eclaireDameuse(modele);
  enTrois(modele);
  const groupe = new Group();
  groupe.name = 'dameuses';
  // Seeded, so that they start in the same places every night.
  const tirage = creeTirage(1337);
  for (const V of voies) {
    const o = modele.clone(true);
    groupe.add(o);
    pastilleSous(o, 7, 11);
    dameuses.push({ o, V, s: tirage() * V.L, dir: tirage() < 0.5 ? 1 : -1 });
  }
  etatVue.scene.add(groupe);
}

const _avant = new Vector3();
const _cote = new Vector3();
const _haut = new Vector3();
const _repere = new Matrix4();

/** Sets a groomer on the snow, its nose along the slope. */
function assied(o: Object3D, x: number, z: number, hx: number, hz: number): void {
  const pente = (hDessineXZ(x + 3 * hx, z + 3 * hz) - hDessineXZ(x - 3 * hx, z - 3 * hz)) / 6;
  o.position.set(x, hDessineXZ(x, z) + leve - reglages.DAM_SINK, z);
  _avant.set(hx, pente, hz).normalize();
  _cote.set(0, 1, 0).cross(_avant).normalize();
  _haut.crossVectors(_avant, _cote);
  // The model looks toward -z.
  _repere.makeBasis(_cote.negate(), _haut, _avant.negate());
  o.quaternion.setFromRotationMatrix(_repere);
}

/** Drives on, and turns on the spot at either end. */
export function roule(d: Dameuse, m: number): void {
  d.s = clampv(d.s + d.dir * m, 0, d.V.L);
  if (d.s === d.V.L) d.dir = -1;
  else if (d.s === 0) d.dir = 1;
}

const ecoute: Ecoute = { d: 0, pan: 0, vEcoute: 0, vSource: 0 };
const _oeil = new Vector3();
const _vers = new Vector3();

/** Speeds toward each other of the camera and a groomer at x, z that drives along hx, hz. */
function approche(oeil: Vector3, x: number, z: number, hx: number, hz: number, dt: number): void {
  _vers.set(oeil.x - x, oeil.y - hDessineXZ(x, z) - DAM_SON_Y, oeil.z - z).normalize();
  ecoute.vSource = ((hx * _vers.x + hz * _vers.z) * reglages.DAM_KMH) / 3.6;
  ecoute.vEcoute = _oeil.sub(oeil).dot(_vers) / dt;
}

/** Each image, at the title too; `gele`: they stand still. Their engine is heard from `camera`. */
export function majDameuses(camera: Camera, gele: boolean, dt: number): void {
  if (dameuses.length === 0 || gele || dt <= 0) return;
  const { position, matrixWorld } = camera;
  const [rx, , rz] = matrixWorld.elements;
  let proche = dameuses[0];
  ecoute.d = Number.POSITIVE_INFINITY;
  for (const dameuse of dameuses) {
    roule(dameuse, (reglages.DAM_KMH / 3.6) * dt);
    const { o, V, s, dir } = dameuse;
    const { x, z, dx, dz } = ptPiste(V, s);
    const ex = x - position.x;
    const ez = z - position.z;
    const d = Math.hypot(ex, ez);
    if (d < ecoute.d) {
      proche = dameuse;
      ecoute.d = d;
      ecoute.pan = clampv((ex * rx + ez * rz) / ((d || 1) * (Math.hypot(rx, rz) || 1)), -1, 1);
    }
    o.visible = d <= reglages.DAM_VUE;
    if (o.visible) assied(o, x, z, dx * dir, dz * dir);
  }
  const { x, z, dx, dz } = ptPiste(proche.V, proche.s);
  approche(position, x, z, dx * proche.dir, dz * proche.dir, dt);
  _oeil.copy(position);
  dameuseSonMaj(ecoute, dt);
}
