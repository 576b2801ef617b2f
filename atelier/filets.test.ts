// Nets, markers and snow guns as they stand along the pistes of the game's own mountain.
import { beforeAll, expect, test } from 'vitest';
import { wX, wZ } from '../commun/coordonnees';
import { OBSTACLES } from '../ride/chocs/obstacles';
import { dossierSansPage } from '../tests/outils/decor';
import { distAxe, preparerTrace, stationsDe, surTrace } from '../world/mobilier/balises';
import { buildPisteFilets } from '../world/mobilier/bords-pistes';
import { construireCanons } from '../world/mobilier/canons-poses';
import { demiBande, nomPiste, type TracePiste } from '../world/pistes/pistes';
import { chargeMontagne, lisJson } from './montagne';

let pistes: TracePiste[] = [];

beforeAll(async () => {
  dossierSansPage();
  await chargeMontagne();
  pistes = lisJson('pistes') as TracePiste[];
  await buildPisteFilets();
  construireCanons(pistes);
});

/** Half of the sled's width, with room to steer. */
const LUGE_M = 1;

test('a sled can leave every piste somewhere in each 200 m', () => {
  const cercles = OBSTACLES.map(({ u, v, rad }) => ({ x: wX(u), z: wZ(v), r: rad + LUGE_M }));
  for (const { x, z, tx, tz, w } of stationsDe(pistes, () => 0)) {
    for (const d of [-distAxe(w), distAxe(w)]) {
      cercles.push({ x: x - tz * d, z: z + tx * d, r: 1 + LUGE_M });
    }
  }
  for (const piste of pistes) {
    const trace = preparerTrace(piste)!;
    let ferme = 0;
    for (let s = 0; s < trace.L; s += 4) {
      const { x, z, tx, tz, w } = surTrace(trace, s);
      const pres = cercles.filter((c) => Math.hypot(c.x - x, c.z - z) < 70);
      const libre = (px: number, pz: number) =>
        pres.every((c) => Math.hypot(c.x - px, c.z - pz) > c.r);
      // Across all that stands beside the snow.
      const sort = [-1, 1].some((cote) =>
        Array.from({ length: 9 }, (_, k) => cote * (demiBande(w) - 2 + k)).every((d) =>
          libre(x - tz * d, z + tx * d),
        ),
      );
      ferme = sort ? 0 : ferme + 4;
      expect(ferme, `${nomPiste(piste)} at ${s} m`).toBeLessThan(200);
    }
  }
});
