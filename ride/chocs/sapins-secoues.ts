// Seeded trees that the sled runs into bend away from it and swing back to rest.
import { type InstancedMesh, Matrix4, Quaternion, Vector3 } from 'three';
import type { ObstacleRecord } from './formes-chocs';

/** Tilt in radians of the first swing of a full hit. */
const SAP_ANGLE = 0.16;
/** Swings a second, and seconds in which they fade to a third. */
const SAP_FREQ = 1.7;
const SAP_AMORTI = 0.72;
/** Trees that shake at once. */
const SAP_MAX = 6;
/** A swing that nobody sees any more, in radians. */
const FIN = 0.004;

interface Secousse {
  o: ObstacleRecord;
  /** Seconds since the last hit. */
  t: number;
  a: number;
  dx: number;
  dz: number;
  /** How the tree stands at rest. */
  rep: Matrix4;
}

const _sapSec: Secousse[] = [];

/** A sled of speed `vit` pushes a tree toward dx, dz. */
export function sapinSecoue(o: ObstacleRecord, dx: number, dz: number, vit: number): void {
  const ims = o.ims as InstancedMesh[] | undefined;
  if (!ims?.length || o.idx === undefined) return;
  const a = SAP_ANGLE * Math.min(1, 0.25 + Math.abs(vit) / 0.45);
  for (const s of _sapSec) {
    if (s.o !== o) continue;
    s.a = Math.max(s.a, a);
    s.t = 0;
    s.dx = dx;
    s.dz = dz;
    return;
  }
  if (_sapSec.length >= SAP_MAX) return;
  const rep = new Matrix4();
  ims[0].getMatrixAt(o.idx, rep);
  _sapSec.push({ o, t: 0, a, dx, dz, rep });
}

function pose({ ims, idx = 0 }: ObstacleRecord, m: Matrix4): void {
  for (const mesh of ims as InstancedMesh[]) {
    mesh.setMatrixAt(idx, m);
    // This tree alone goes to the graphics card, not its whole cell.
    mesh.instanceMatrix.addUpdateRange(idx * 16, 16);
    mesh.instanceMatrix.needsUpdate = true;
  }
}

const _m = new Matrix4();
const _position = new Vector3();
const _echelle = new Vector3();
const _q = new Quaternion();
const _penche = new Quaternion();
const _axe = new Vector3();

/** Once an image, `dt` in seconds. */
export function majSapinsSecoues(dt: number): void {
  for (let i = _sapSec.length - 1; i >= 0; i--) {
    const s = _sapSec[i];
    // The ground under it may have moved meanwhile.
    (s.o.ims as InstancedMesh[])[0].getMatrixAt(s.o.idx!, _m);
    s.rep.copyPosition(_m);
    s.t += dt;
    const force = s.a * Math.exp(-s.t / SAP_AMORTI);
    if (force < FIN) {
      pose(s.o, s.rep);
      _sapSec.splice(i, 1);
      continue;
    }
    const angle = force * Math.cos(2 * Math.PI * SAP_FREQ * s.t);
    s.rep.decompose(_position, _q, _echelle);
    _penche.setFromAxisAngle(_axe.set(s.dz, 0, -s.dx).normalize(), angle);
    pose(s.o, _m.compose(_position, _q.premultiply(_penche), _echelle));
  }
}
