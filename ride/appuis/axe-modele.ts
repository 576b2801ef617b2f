// Along which axis a model is long. Rails, logs and kickers lie in their files as their makers
// drew them, so the axis is measured: it is the one along which the corners spread most.
import { Box3, type Mesh, type Object3D, Vector3 } from 'three';

export interface AxeLong {
  /** Angle of the axis from +x towards +z, and its unit direction. */
  ang: number;
  hx: number;
  hz: number;
  /** Extent along and across the axis, in metres, and the middle of both. */
  long: number;
  larg: number;
  x: number;
  z: number;
  /** Long enough beside its width for the axis to be trusted. */
  sur: boolean;
}

/** How a model lies in its own file, at scale 1. */
export interface AxeModele extends Pick<AxeLong, 'ang' | 'long' | 'larg'> {
  haut: number;
  /** Middle of its box: a log rolls about it. */
  cx: number;
  cy: number;
  cz: number;
}

const _p = new Vector3();

/**
 * World x, y, z of triangle corners, one after the other, at most `maximum` a mesh; matrices must
 * be up to date. Corners count the same whether or not the file has merged them.
 */
export function sommetsModele(racine: Object3D, maximum = Number.POSITIVE_INFINITY): number[] {
  const points: number[] = [];
  racine.traverse((o) => {
    const mesh = o as Mesh;
    const position = mesh.isMesh && mesh.geometry.getAttribute('position');
    if (!position) return;
    const index = mesh.geometry.index;
    const n = index?.count ?? position.count;
    const pas = Math.max(1, Math.floor(n / maximum));
    for (let i = 0; i < n; i += pas) {
      _p.fromBufferAttribute(position, index ? index.getX(i) : i).applyMatrix4(mesh.matrixWorld);
      points.push(_p.x, _p.y, _p.z);
    }
  });
  return points;
}

/** The same for any points, given as x, y, z one after the other. */
export function axeDe(points: readonly number[]): Omit<AxeLong, 'sur'> {
  const n = points.length / 3;
  let mx = 0;
  let mz = 0;
  for (let i = 0; i < points.length; i += 3) {
    mx += points[i] / n;
    mz += points[i + 2] / n;
  }
  let xx = 0;
  let xz = 0;
  let zz = 0;
  for (let i = 0; i < points.length; i += 3) {
    const dx = points[i] - mx;
    const dz = points[i + 2] - mz;
    xx += dx * dx;
    xz += dx * dz;
    zz += dz * dz;
  }
  const ang = Math.atan2(2 * xz, xx - zz) / 2;
  const hx = Math.cos(ang);
  const hz = Math.sin(ang);
  const le = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  const travers = [...le];
  const etend = (bornes: number[], t: number) => {
    bornes[0] = Math.min(bornes[0], t);
    bornes[1] = Math.max(bornes[1], t);
  };
  for (let i = 0; i < points.length; i += 3) {
    const dx = points[i] - mx;
    const dz = points[i + 2] - mz;
    etend(le, dx * hx + dz * hz);
    etend(travers, dz * hx - dx * hz);
  }
  const l = (le[0] + le[1]) / 2;
  const t = (travers[0] + travers[1]) / 2;
  return {
    ang,
    hx,
    hz,
    long: le[1] - le[0],
    larg: travers[1] - travers[0],
    x: mx + hx * l - hz * t,
    z: mz + hz * l + hx * t,
  };
}

/** Long axis of a placed object as it stands; null when it has too few corners to tell. */
export function axeLongMonde(objet: Object3D): AxeLong | null {
  objet.updateWorldMatrix(true, true);
  const points = sommetsModele(objet, 400);
  if (points.length < 24) return null;
  const axe = axeDe(points);
  return { ...axe, sur: axe.long >= 1.05 * axe.larg };
}

/** Long axis of a model that objects are copied from; null without any corner. */
export function axeLongModele(gabarit: Object3D): AxeModele | null {
  gabarit.scale.setScalar(1);
  gabarit.updateWorldMatrix(true, true);
  const points = sommetsModele(gabarit);
  if (points.length === 0) return null;
  const { min, max } = new Box3().setFromArray(points);
  const { ang, long, larg } = axeDe(points);
  return {
    ang,
    long,
    larg,
    haut: max.y - min.y,
    cx: (min.x + max.x) / 2,
    cy: (min.y + max.y) / 2,
    cz: (min.z + max.z) / 2,
  };
}
