// Builds the rider on the sled.
import { BoxGeometry, CapsuleGeometry, Mesh, MeshStandardMaterial } from 'three';
import { etatVue } from '../../render/scene/scene';

export const RIDER_CHOICE = 'tobrik';

/** Settles when the rider's files are in memory or have failed. */
export async function __riderPrefetchWait(_cle: string): Promise<void> {}

/** Are the rider's files in memory? */
export function __riderPrefetchDone(_cle: string): boolean {
  return true;
}

/** Puts rider and sled into the scene's `rider` group. */
export function buildRider(): void {
  const bois = new MeshStandardMaterial({ color: 0x8a5a34, roughness: 0.7 });
  const veste = new MeshStandardMaterial({ color: 0xc8402f, roughness: 0.9 });
  const luge = new Mesh(new BoxGeometry(0.6, 0.16, 1.3), bois);
  luge.position.y = 0.2;
  const corps = new Mesh(new CapsuleGeometry(0.24, 0.6), veste);
  corps.position.set(0, 0.75, -0.15);
  etatVue.rider.add(luge, corps);
}
