// How the drawn sled lies on a rail: along its slope however the rider is turned, tilted by his
// stance, its lowest point on the bar.
import { Matrix4, type Object3D, Vector3 } from 'three';
import { worldMeters } from '../../commun/coordonnees';
import { type EtatSlide, etatLuge } from '../../etat/etat-luge';
import type { RailRec } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { corpsDeLuge } from '../lugeur/luge-aspect';
import { GRIND_TANGAGE } from './grind';
import { railDessus } from './rails';

/** Rise of a rail in metres per metre along its heading. */
function penteRail(rail: RailRec): number {
  const du = Math.sin(rail.cap) / worldMeters;
  const dv = Math.cos(rail.cap) / worldMeters;
  const devant = railDessus(rail, rail.u + du, rail.v + dv);
  const derriere = railDessus(rail, rail.u - du, rail.v - dv);
  return devant === null || derriere === null ? 0 : (devant - derriere) / 2;
}

/** Pitch of a sled on its way along a rail. */
export function tangageRail({ rail, sens }: EtatSlide): number {
  return etatLuge.grindVis * GRIND_TANGAGE - Math.atan(penteRail(rail) * sens);
}

/** Corners of a sled in the frame of its rider, x, y, z one after the other. */
const coins = new WeakMap<Object3D, number[]>();
const _m = new Matrix4();
const _p = new Vector3();

function coinsDe(luge: Object3D): number[] {
  let liste = coins.get(luge);
  if (liste) return liste;
  liste = [];
  const versLugeur = etatVue.rider.matrixWorld.clone().invert();
  for (const mesh of corpsDeLuge(luge)) {
    const { position } = mesh.geometry.attributes;
    _m.multiplyMatrices(versLugeur, mesh.matrixWorld);
    for (let i = 0; i < position.count; i++) {
      _p.fromBufferAttribute(position, i).applyMatrix4(_m);
      liste.push(_p.x, _p.y, _p.z);
    }
  }
  coins.set(luge, liste);
  return liste;
}

/** Height of the lowest point of the sled above a bar through the rider's origin. */
export function basSurRail(luge: Object3D, rail: RailRec): number {
  const { rider } = etatVue;
  rider.updateWorldMatrix(true, true);
  const liste = coinsDe(luge);
  const e = rider.matrixWorld.elements;
  const pente = penteRail(rail);
  const px = pente * Math.sin(rail.cap);
  const pz = pente * Math.cos(rail.cap);
  const nx = e[1] - px * e[0] - pz * e[2];
  const ny = e[5] - px * e[4] - pz * e[6];
  const nz = e[9] - px * e[8] - pz * e[10];
  let bas = Number.POSITIVE_INFINITY;
  for (let i = 0; i < liste.length; i += 3) {
    bas = Math.min(bas, nx * liste[i] + ny * liste[i + 1] + nz * liste[i + 2]);
  }
  return bas < Number.POSITIVE_INFINITY ? bas : 0;
}
