// Where sled and rider are drawn: on the place between two simulation steps, turned and tilted.
import { wX, wZ } from '../../commun/coordonnees';
import { etatVue } from '../../render/scene/scene';
import { hJeuU } from '../appuis/sol-jouable';

/** Each image, after the simulation steps. Never feeds back into the ride. */
export function lugeAffichee(): void {
  const { rider, _RX, _RZ, _RY, _RYAW } = etatVue;
  rider.position.set(wX(_RX), Math.max(_RY, hJeuU(_RX, _RZ)), wZ(_RZ));
  rider.rotation.y = _RYAW;
}
