// Every jump of the mountain, ridden as it stands.
import '../tests/outils/sans-page';

import { beforeAll, expect, test } from 'vitest';
import { keys } from '../commandes/touches';
import { wX, wZ } from '../commun/coordonnees';
import { lugeEcrite as e, VITESSE_MS } from '../etat/etat-luge';
import { pasEssai } from '../game/image/pas-simulation';
import { poseEnAmont } from '../modes/descentes/depart-pose';
import { lugePosee } from '../ride/glisse/remise-luge';
import { reglages } from '../ride/vol/atterrissage';
import { angleProche } from '../terrain/formes/versants';
import { descend } from '../tests/outils/pilote';
import { chargeMontagne } from './montagne';
import { listeSauts, type Saut } from './sauts';

beforeAll(chargeMontagne);

/** Point of a jump's axis, `m` metres behind the lip. */
const surAxe = ({ x, z, dx, dz }: Saut, m: number): [number, number] => [x + m * dx, z + m * dz];

/** Rides straight over a lip at so many km/h: degrees between sled and snow where it comes down. */
function saute(saut: Saut, kmh: number): number | null {
  const { x, z, dx, dz } = saut;
  const depart = poseEnAmont({ x, z }, [dx, dz], 60);
  lugePosee(depart.u, depart.v, depart.cap);
  Object.assign(e, { started: true, _moving: true, _tRun: 5 });
  for (let n = 0; n < 300; n++) {
    const m = (wX(e.rx) - x) * dx + (wZ(e.rz) - z) * dz;
    const volait = e.airborne;
    if (m < 0 && !volait) e.s = kmh / 3.6 / VITESSE_MS;
    const [cx, cz] = surAxe(saut, m + 25);
    const vers = angleProche(Math.atan2(cx - wX(e.rx), cz - wZ(e.rz)) - e.tyaw);
    keys.ArrowLeft = vers > 0.04;
    keys.ArrowRight = vers < -0.04;
    pasEssai();
    if (volait && !e.airborne) {
      console.log(
        saut.nom,
        saut.s,
        kmh,
        'air',
        e._airT.toFixed(2),
        'm',
        m.toFixed(0),
        'al',
        e._landAlign.toFixed(2),
        (e.s * 172.8).toFixed(0),
      );
      return ((1 - e._landAlign) * reglages.LAND_ALIGN_TOL * 180) / Math.PI;
    }
  }
  return null;
}

test('whoever rides straight over a lip flies, and comes down along the snow', () => {
  const durs = listeSauts().flatMap((saut) =>
    [110, 140, 170].flatMap((kmh) => {
      const degres = saute(saut, kmh) ?? Infinity;
      return degres < 10 ? [] : [`${saut.nom}, ${saut.s} m, ${kmh} km/h: ${degres.toFixed(0)}°`];
    }),
  );
  expect(durs).toEqual([]);
});

test('a beginner who brakes whenever he feels fast gets over every lip', () => {
  const bloques = listeSauts().filter((saut) => {
    const points = Array.from({ length: 20 }, (_, k) => surAxe(saut, 10 * k - 90));
    return descend({ points }, 'debutant').temps > 60;
  });
  expect(bloques).toEqual([]);
});
