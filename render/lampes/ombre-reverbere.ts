// The rider's shadow under lamps and windows: it turns round him as he passes. No light casts it.
// Each point of a pool of light asks whether the rider, three capsules, stands between it and its
// lamp, and loses that lamp's light alone: a shadow is never darker than the moonlit snow beside it.
import {
  Box3,
  type IUniform,
  type Material,
  Matrix4,
  type Mesh,
  type Object3D,
  Vector3,
  Vector4,
} from 'three';
import { flaquesAllumees } from './eclairage';

export const OMBRE_REVERBERE = {
  /** Radius of a street lamp's light in metres, which makes its soft edge. */
  BULBE_M: 0.15,
  /** Sharpest edge: a sharper one shows pixels at the foot of the sled. */
  PENOMBRE_MIN_M: 0.025,
  /** Smallest and largest radius of a window taken as a light. */
  FENETRE_R_MIN: 0.25,
  FENETRE_R_MAX: 0.6,
  TORSE_R: 0.19,
  TETE_R: 0.13,
  /** From the head's bone to the top of the hat. */
  TETE_HAUT_M: 0.22,
  /** A ray that passes farther than this from the rider's middle touches nothing of him. */
  PORTEE_M: 2.2,
};

export interface PorteurOmbre {
  /** Off, lamps and windows throw no shadow of the rider. */
  actif: boolean;
  rider: Object3D;
  os: { bassin: Object3D | null; tete: Object3D | null };
  luge: Object3D | null;
}

/** 1 where the rider throws a shadow: under lamps, before windows. */
export const portesOmbre = { lampes: { value: 1 }, fenetres: { value: 1 } };

const A = [new Vector4(), new Vector4(), new Vector4()];
const B = [new Vector3(), new Vector3(), new Vector3()];
const centre = new Vector4(0, -10_000, 0, OMBRE_REVERBERE.PORTEE_M);

/** Shared by all pools of light. */
export const uniformesOmbreReverbere: Record<string, IUniform> = {
  uOrOn: { value: 0 },
  // One end of each capsule with its radius, then the other end.
  uOrA: { value: A },
  uOrB: { value: B },
  uOrC: { value: centre },
};

/** `ombreLugeur(P, L, r)`: share of a light at L, of radius r, that the rider takes from point P. */
export const GLSL_OMBRE_REVERBERE = `
uniform float uOrOn;
uniform vec4 uOrA[3];
uniform vec3 uOrB[3];
uniform vec4 uOrC;

// Distance between the segments P0-P1 and Q0-Q1, and where on the first they come closest.
vec2 orEcart(vec3 P0, vec3 P1, vec3 Q0, vec3 Q1) {
  vec3 d1 = P1 - P0;
  vec3 d2 = Q1 - Q0;
  vec3 r = P0 - Q0;
  float a = max(dot(d1, d1), 1e-8);
  float e = dot(d2, d2);
  float f = dot(d2, r);
  float c = dot(d1, r);
  float b = dot(d1, d2);
  float den = a * e - b * b;
  float s = den > 1e-8 ? clamp((b * f - c * e) / den, 0.0, 1.0) : 0.0;
  float t = e > 1e-8 ? (b * s + f) / e : 0.0;
  if (t < 0.0) {
    t = 0.0;
    s = clamp(-c / a, 0.0, 1.0);
  } else if (t > 1.0) {
    t = 1.0;
    s = clamp((b - c) / a, 0.0, 1.0);
  }
  return vec2(length(r + s * d1 - t * d2), s);
}

float ombreLugeur(vec3 P, vec3 L, float rayon) {
  if (uOrOn < 0.5) return 0.0;
  vec3 d = L - P;
  float k = clamp(dot(uOrC.xyz - P, d) / max(dot(d, d), 1e-6), 0.0, 1.0);
  if (distance(P + k * d, uOrC.xyz) > uOrC.w) return 0.0;
  float ombre = 0.0;
  for (int i = 0; i < 3; i++) {
    vec2 q = orEcart(P, L, uOrA[i].xyz, uOrB[i]);
    float w = max(${OMBRE_REVERBERE.PENOMBRE_MIN_M}, rayon * q.y);
    ombre = max(ombre, 1.0 - smoothstep(uOrA[i].w - w, uOrA[i].w + w, q.x));
  }
  return ombre;
}
`;

interface Axe {
  a: Vector3;
  b: Vector3;
  rayon: number;
}

const axes = new WeakMap<Object3D, Axe>();
const _boite = new Box3();
const _piece = new Box3();
const _taille = new Vector3();
const _versLuge = new Matrix4();

/** What glows or shows through is no body: a sled's neon plate is five metres wide. */
export function estOpaque(mat: Material | undefined): boolean {
  return !!mat && mat.visible && !mat.transparent && mat.depthWrite;
}

/** The capsule that holds a sled, in its own frame, measured once; null while nothing of it stands. */
function axeLuge(luge: Object3D): Axe | null {
  const connu = axes.get(luge);
  if (connu) return connu;
  luge.updateWorldMatrix(true, true);
  const inverse = luge.matrixWorld.clone().invert();
  _boite.makeEmpty();
  luge.traverse((o) => {
    const mesh = o as Mesh;
    if (!mesh.isMesh || mesh.userData.kind || !estOpaque([mesh.material].flat()[0])) return;
    if (!mesh.geometry.boundingBox) mesh.geometry.computeBoundingBox();
    _versLuge.multiplyMatrices(inverse, mesh.matrixWorld);
    _boite.union(_piece.copy(mesh.geometry.boundingBox!).applyMatrix4(_versLuge));
  });
  if (_boite.isEmpty()) return null;
  const { x, y, z } = _boite.getSize(_taille);
  const rayon = Math.max(0.12, Math.min(x, z, 2 * y) / 2);
  const demi = Math.max(0, Math.max(x, z) / 2 - rayon);
  const long = x >= z ? new Vector3(demi, 0, 0) : new Vector3(0, 0, demi);
  const milieu = _boite.getCenter(new Vector3());
  const axe = { a: milieu.clone().sub(long), b: milieu.add(long), rayon };
  axes.set(luge, axe);
  return axe;
}

function capsule(i: number, a: Vector3, b: Vector3, rayon: number): void {
  A[i].set(a.x, a.y, a.z, rayon);
  B[i].copy(b);
}

const _bassin = new Vector3();
const _tete = new Vector3();
const _haut = new Vector3();
const _a = new Vector3();
const _b = new Vector3();
const _nulle = new Vector3(0, -10_000, 0);

/** Each image, right before it is drawn: bones must stand as they will be seen. */
export function ombreReverbereMaj({ actif, rider, os, luge }: PorteurOmbre): void {
  const { bassin, tete } = os;
  const on = actif && !!bassin && !!tete && flaquesAllumees();
  uniformesOmbreReverbere.uOrOn.value = on ? 1 : 0;
  if (!on) return;
  const { TORSE_R, TETE_R, TETE_HAUT_M } = OMBRE_REVERBERE;
  bassin.getWorldPosition(_bassin);
  tete.getWorldPosition(_tete);
  _haut.set(0, 1, 0).transformDirection(rider.matrixWorld);
  capsule(0, _bassin, _tete, TORSE_R);
  capsule(1, _tete, _haut.multiplyScalar(TETE_HAUT_M - TETE_R).add(_tete), TETE_R);
  _bassin.add(_tete);
  const axe = luge && axeLuge(luge);
  if (axe) {
    luge.updateWorldMatrix(true, false);
    _a.copy(axe.a).applyMatrix4(luge.matrixWorld);
    _b.copy(axe.b).applyMatrix4(luge.matrixWorld);
    capsule(2, _a, _b, axe.rayon * _haut.setFromMatrixColumn(luge.matrixWorld, 0).length());
    _bassin.add(_a.add(_b).multiplyScalar(0.5)).divideScalar(3);
  } else {
    capsule(2, _nulle, _nulle, 0);
    _bassin.divideScalar(2);
  }
  centre.set(_bassin.x, _bassin.y, _bassin.z, OMBRE_REVERBERE.PORTEE_M);
}
