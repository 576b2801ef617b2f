/*
 * Writes each model to GLB bytes, reads them back through the game's own loader and plays one
 * clip. The lowest corners of each foot are followed through the cycle, and the speed at which
 * they slide back must match the gait's ground speed.
 */
import { type Object3D, SkinnedMesh, Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { loadAnimatedModel } from '../../ride/modeles/models-animes';
import { PATTES } from './allures';
import { ecrisGlb } from './ecriture';
import { MODELES } from './modeles';

/** The model as the game reads it, and the sole of each foot: some of its lowest corners. */
async function anime(chemin: string, clip: string) {
  const octets = new Uint8Array(await ecrisGlb(MODELES[chemin].modele()));
  // The loader fetches by path, so fetch answers the bytes just written, whatever it is asked for.
  vi.stubGlobal('fetch', async () => new Response(octets));
  const { root, mixer, clips } = await loadAnimatedModel(chemin, clip);
  const semelles = new Map<string, [SkinnedMesh, number][]>(PATTES.map((p) => [p, []]));
  root.traverse((o: Object3D) => {
    if (!(o instanceof SkinnedMesh)) return;
    const { position, skinIndex } = o.geometry.attributes;
    for (let i = 0; i < position.count; i++) {
      const os = o.skeleton.bones[skinIndex.getX(i)].name;
      if (position.getY(i) < 0.015) semelles.get(os.slice(0, 3))?.push([o, i]);
    }
  });
  return { root, mixer, semelles, duree: clips.find((c) => c.name === clip)!.duration };
}

test.each([
  ['Cerf', 'Walk', 2.24],
  ['Biche', 'Gallop', 9],
  ['Loup', 'Walk', 3.52],
  ['Renard', 'Gallop', 10],
  ['Husky', 'Walk', 4.16],
  ['Lapin', 'Gallop', 8],
  ['../../Berger-allemand', 'Gallop', 17],
])('the feet of %s hold the ground in %s at %d m/s', async (nom, clip, vitesse) => {
  // slice(6) takes off the two steps up, which leaves Berger-allemand.glb.
  const chemin = nom.startsWith('..') ? `${nom.slice(6)}.glb` : `game/Others/${nom}.glb`;
  const { root, mixer, semelles, duree } = await anime(chemin, clip);
  const N = 400;
  const p = new Vector3();
  for (const [patte, coins] of semelles) {
    const trace = Array.from({ length: N }, (_, k) => {
      mixer.setTime((k / N) * duree);
      root.updateMatrixWorld(true);
      const milieu = new Vector3();
      for (const [mesh, i] of coins) milieu.add(mesh.getVertexPosition(i, p));
      return milieu.divideScalar(coins.length);
    });
    const bas = Math.min(...trace.map((q) => q.y));
    // Backward speed between neighbouring samples, kept only while both are within 2 cm of the
    // foot's lowest point. The last sample is compared with the first, as the clip closes on
    // itself.
    const pas = trace.flatMap((q, k) => {
      const suite = trace[(k + 1) % N];
      return Math.max(q.y, suite.y) < bas + 0.02 ? [((q.z - suite.z) / duree) * N] : [];
    });
    // It is slower in the moments when it comes down and leaves.
    const tenue = pas.sort((a, b) => a - b)[Math.floor(pas.length * 0.75)];
    expect(Math.abs(bas), patte).toBeLessThan(0.05);
    // A tenth either way is allowed: a walk of 2.24 m/s passes between about 2.02 and 2.46.
    expect(Math.abs(tenue / vitesse - 1), patte).toBeLessThan(0.1);
  }
});
