// A ring of pennants around the summit: one cable hangs from lamp to lamp, and cloth from the cable.
// Coloured bulbs can hang there instead; they are made when someone asks for them.

import {
  Box3,
  BufferAttribute,
  BufferGeometry,
  Color,
  Curve,
  DoubleSide,
  Group,
  InstancedMesh,
  Matrix4,
  Mesh,
  MeshStandardMaterial,
  TubeGeometry,
  Vector3,
} from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { clampv } from '../../commun/calcul';
import { drapeaux } from '../../commun/drapeaux';
import { muet } from '../../commun/muet';
import { editObjects } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { AMB_SKY } from '../../render/ciel/lumiere-nuit';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { teinteUnie } from '../vie/forme-teinte';
import { couleurVive } from './couleur-vive';
import { estLampadaire } from './lampadaire';

export const reglages = {
  /** Farthest lamp that belongs to the summit, in metres from it. */
  GUI_RAYON_MAX: 125,
  /** Wanted sag as a share of the span, and metres that stay free above the ground. */
  GUI_FLECHE: 0.13,
  GUI_GARDE: 2.6,
  /** From the top of a lamp down to the hook, and half of the cable's width. */
  GUI_ACCROCHE: 0.35,
  GUI_CABLE_R: 0.018,
  /** Size of a pennant and metres from one to the next; farthest that it tilts, in degrees. */
  FAN_LARG: 0.24,
  FAN_HAUT: 0.34,
  FAN_ESP: 0.4,
  FAN_GITE: 22,
};

const CREME = 0xffdf9e;

/** The cable between two hooks: a parabola that hangs as low as the ground allows. */
export class Portee extends Curve<Vector3> {
  private readonly A: Vector3;
  private readonly B: Vector3;
  readonly L: number;
  readonly fleche: number;

  constructor(A: Vector3, B: Vector3, sol: (x: number, z: number) => number) {
    super();
    this.A = A;
    this.B = B;
    const { GUI_FLECHE, GUI_GARDE } = reglages;
    this.L = Math.hypot(B.x - A.x, B.z - A.z);
    const sous = Array.from({ length: 13 }, (_, k) =>
      sol(A.x + ((B.x - A.x) * k) / 12, A.z + ((B.z - A.z) * k) / 12),
    );
    const libre = (A.y + B.y) / 2 - Math.max(...sous) - GUI_GARDE;
    this.fleche = clampv(libre, 0, GUI_FLECHE * this.L);
  }

  override getPoint(t: number, out = new Vector3()): Vector3 {
    out.lerpVectors(this.A, this.B, t);
    out.y -= 4 * this.fleche * t * (1 - t);
    return out;
  }

  /** Even shares of the way, about `pas` metres apart, without the hooks. */
  parts(pas: number): number[] {
    const n = Math.max(1, Math.round(this.L / pas));
    return Array.from({ length: n - 1 }, (_, k) => (k + 1) / n);
  }
}

/** Spans from each hook to the next around the summit, and back to the first. */
export function anneauPortees(
  crochets: readonly Vector3[],
  sol: (x: number, z: number) => number,
): Portee[] {
  const tour = [...crochets].sort((a, b) => Math.atan2(a.z, a.x) - Math.atan2(b.z, b.x));
  return tour.map((A, i) => new Portee(A, tour[(i + 1) % tour.length], sol));
}

function cable(portees: readonly Portee[]): Mesh {
  const r = reglages.GUI_CABLE_R;
  const brins = portees.map((p) => new TubeGeometry(p, Math.max(6, Math.ceil(p.L / 0.7)), r, 4));
  const forme = teinteUnie(mergeGeometries(brins), new Color(0x5d6472));
  // Flat and painted as a groomer is: one program for both, and nobody sees a cable's roundness.
  const aspect = { vertexColors: true, flatShading: true, roughness: 0.9 };
  const mesh = new Mesh(forme, new MeshStandardMaterial({ name: 'cable', ...aspect }));
  mesh.name = 'guirlande-cable';
  return mesh;
}

const _x = new Vector3();
const _y = new Vector3();
const _z = new Vector3();
const _p = new Vector3();
const _gite = new Matrix4();
const HAUT = new Vector3(0, 1, 0);

/** Hangs pennant number `rang` on the cable, each with a tilt of its own. */
function placeFanion(portee: Portee, t: number, rang: number): Matrix4 {
  const e = 0.02;
  portee
    .getPoint(Math.min(1, t + e), _x)
    .sub(portee.getPoint(Math.max(0, t - e), _p))
    .normalize();
  _z.crossVectors(_x, HAUT).normalize();
  _y.crossVectors(_z, _x);
  const alea = Math.abs(Math.sin((rang + 1) * 12.9898) * 43758.5453) % 1;
  const gite = ((2 * alea - 1) * reglages.FAN_GITE * Math.PI) / 180;
  return new Matrix4()
    .makeBasis(_x, _y, _z)
    .multiply(_gite.makeRotationX(gite))
    .setPosition(portee.getPoint(t, _p));
}

function fanions(portees: readonly Portee[], couleurs: readonly Color[]): InstancedMesh {
  const { FAN_LARG: l, FAN_HAUT: h, FAN_ESP } = reglages;
  const triangle = new BufferGeometry();
  const coins = new Float32Array([-l / 2, 0, 0, l / 2, 0, 0, 0, -h, 0]);
  triangle.setAttribute('position', new BufferAttribute(coins, 3));
  triangle.computeVertexNormals();
  const mat = new MeshStandardMaterial({ name: 'fanions', roughness: 0.92, side: DoubleSide });
  couleurVive(mat, 0.18);
  const places = portees.flatMap((p) => p.parts(FAN_ESP).map((t) => [p, t] as const));
  const lot = new InstancedMesh(triangle, mat, places.length);
  places.forEach(([p, t], i) => {
    lot.setMatrixAt(i, placeFanion(p, t, i));
    lot.setColorAt(i, couleurs[i % couleurs.length]);
  });
  lot.name = 'oriflammes';
  lot.castShadow = true;
  return lot;
}

interface Guirlandes {
  groupe: Group;
  portees: Portee[];
  fanions: InstancedMesh;
  ampoules?: Group;
}

let guirlandes: Guirlandes | null = null;

const _boite = new Box3();

/** Tops of the lamps that stand around the summit. */
function crochetsSommet(): Vector3[] {
  return editObjects.flatMap(({ type, root }) => {
    const { x, z } = root.position;
    if (!estLampadaire(type) || Math.hypot(x, z) > reglages.GUI_RAYON_MAX) return [];
    const { y } = _boite.setFromObject(root).max;
    return Number.isFinite(y) ? [new Vector3(x, y - reglages.GUI_ACCROCHE, z)] : [];
  });
}

/** Strings them from lamp to lamp, in place of those that hung there before. */
export function batirGuirlandes(): void {
  guirlandes?.groupe.removeFromParent();
  guirlandes = null;
  if (!drapeaux.ENABLE_GUIRLANDES) return;
  const crochets = crochetsSommet();
  if (crochets.length < 2) return;
  const portees = anneauPortees(crochets, hDessineXZ);
  const cloth = fanions(portees, [AMB_SKY, new Color(CREME)]);
  const groupe = new Group().add(cable(portees), cloth);
  groupe.name = 'guirlandes';
  etatVue.scene.add(groupe);
  guirlandes = { groupe, portees, fanions: cloth };
  void guirlandesFanions(drapeaux.ENABLE_FANIONS);
}

/** What hangs around the summit; null before it is strung. */
export function guirlandesPosees(): Readonly<Guirlandes> | null {
  return guirlandes;
}

/** Pennants on the cable, or bulbs, which are made when they are first wanted. */
export async function guirlandesFanions(on: boolean): Promise<void> {
  drapeaux.ENABLE_FANIONS = on;
  if (!guirlandes) return;
  guirlandes.fanions.visible = on;
  if (guirlandes.ampoules) guirlandes.ampoules.visible = !on;
  else if (!on) await pendAmpoules(guirlandes).catch((e) => muet(e, 'guirlandes:ampoules'));
}

async function pendAmpoules(g: Guirlandes): Promise<void> {
  const { construireAmpoules } = await import('../hors-jeu/guirlandes-ampoules');
  g.ampoules ??= (await construireAmpoules(g.portees)) ?? undefined;
  if (!g.ampoules) return;
  g.ampoules.visible = !drapeaux.ENABLE_FANIONS;
  g.groupe.add(g.ampoules);
}
