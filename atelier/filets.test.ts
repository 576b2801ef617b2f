// Nets, markers and snow guns as they stand along the pistes of the game's own mountain.
import { beforeAll, expect, test } from 'vitest';
import { wX, wZ } from '../commun/coordonnees';
import { OBSTACLES } from '../ride/chocs/obstacles';
import { bordPisteGeometrique } from '../terrain/pistes/bord-piste-visible';
import { demiBande, nomPiste, type TracePiste } from '../terrain/pistes/pistes';
import { dossierSansPage } from '../tests/outils/decor';
import { preparerTrace, surTrace } from '../world/mobilier/balises';
import { construireBalises } from '../world/mobilier/balises-dessin';
import { buildPisteFilets } from '../world/mobilier/bords-pistes';
import { construireCanons } from '../world/mobilier/canons-poses';
import { chargeMontagne, lisJson } from './montagne';

let pistes: TracePiste[] = [];

// The pistes can be read once the mountain is loaded, and the builders need them. All must have
// finished before the test looks at OBSTACLES.
beforeAll(async () => {
  dossierSansPage();
  await chargeMontagne();
  pistes = lisJson('pistes') as TracePiste[];
  await construireBalises(pistes, bordPisteGeometrique);
  await buildPisteFilets();
  construireCanons(pistes);
});

/** Half of the sled's width, with room to steer. */
const LUGE_M = 1;

test('a sled can leave every piste somewhere in each 200 m', () => {
  // The radius grows by the sled's half width, so the sled itself can be treated as a point.
  const cercles = OBSTACLES.map(({ u, v, rad }) => ({ x: wX(u), z: wZ(v), r: rad + LUGE_M }));
  // With no obstacles the test would pass without proving anything.
  expect(OBSTACLES.filter(({ balise }) => balise).length).toBeGreaterThan(500);
  for (const piste of pistes) {
    const trace = preparerTrace(piste)!;
    let ferme = 0;
    for (let s = 0; s < trace.L; s += 4) {
      const { x, z, tx, tz, w } = surTrace(trace, s);
      // Keeps the inner loops short: obstacles farther than 70 m from the centre line are left
      // aside.
      const pres = cercles.filter((c) => Math.hypot(c.x - x, c.z - z) < 70);
      const libre = (px: number, pz: number) =>
        pres.every((c) => Math.hypot(c.x - px, c.z - pz) > c.r);
      // Across all that stands beside the snow.
      const sort = [-1, 1].some((cote) =>
        Array.from({ length: demiBande(w) - w / 2 + 7 }, (_, k) => cote * (w / 2 + k)).every((d) =>
          libre(x - tz * d, z + tx * d),
        ),
      );
      // Counts the closed metres in a row, and one free side sets it back to 0. Steps are 4 m, so
      // the 50th closed one in a row reaches 200 and fails.
      ferme = sort ? 0 : ferme + 4;
      expect(ferme, `${nomPiste(piste)} at ${s} m`).toBeLessThan(200);
    }
  }
});
