// Benches of flights and landings, on the mountain as it stands now.
import '../../tests/outils/sans-page';

import { beforeAll, expect, test, vi } from 'vitest';
import { chargeMontagne } from '../../atelier/montagne';
import { etatLuge, lugeEcrite } from '../../etat/etat-luge';
import { pasEssai } from '../../game/image/pas-simulation';
import { OBSTACLES } from '../../ride/chocs/obstacles';
import { etatChaine } from '../../ride/figures/chaine-tricks';
import { etatGap, gapRaz } from '../../ride/figures/gap-jeu';
import { lugePosee } from '../../ride/glisse/remise-luge';
import { SAUTS_CLE } from '../../ride/vol/journal-sauts';
import { hU } from '../../terrain/hauteurs/elevation';
import { chargeDecor } from '../../tests/outils/decor';
import { contexteConsole } from '../contexte-console';
import { commandes as atterrissages } from './atterrissages';
import { commandes as envols } from './envols';
import { commandes as gaps } from './gaps';

// The benches print their findings as well as returning them. The tests judge only what is
// returned, so these three methods stay mute for the whole file.
for (const nom of ['log', 'warn', 'table'] as const) {
  vi.spyOn(console, nom).mockImplementation(() => {});
}

// Heights and obstacles are read inside the tests, not while the module loads, because the
// mountain and its decor exist only once this has finished.
beforeAll(async () => {
  await chargeMontagne();
  await chargeDecor();
  contexteConsole.pas = pasEssai;
});

/** A ride under way, which has cleared something in this very flight. */
function enVol(): object {
  // The sled has to be placed first: the height set below is 3 above the `ry` that this call
  // leaves.
  lugePosee(0.5, 0.6, 0);
  gapRaz();
  Object.assign(lugeEcrite, { started: true, airborne: true, s: 0.5, ry: lugeEcrite.ry + 3 });
  Object.assign(etatGap, { gapN: 1, gapM: 2 });
  // Replaces up to nine tricks with a single one inside the same array, so whoever holds `combo`
  // sees the change.
  etatChaine.combo.splice(0, 9, { type: 'rot', demi: 2 });
  // A deep copy, since a spread alone would share `combo` with the live state, and a bench that
  // spoilt it would spoil the expected value too.
  return structuredClone({ ...etatLuge, ...etatGap, ...etatChaine });
}
const etat = (): object => ({ ...etatLuge, ...etatGap, ...etatChaine });

test('obstacles pay as they should, witnesses pay nothing, and the flight under way goes on', () => {
  const avant = enVol();
  const rangs = gaps.gap('essai') as { cas: string; attendu: string; points: number }[];
  const { length } = rangs;
  expect(length).toBe(8);
  for (const { cas, attendu, points } of rangs) {
    // The label decides: a case that starts with 'ZÉRO' must earn no points, any other must earn
    // some. `cas` names the failing row.
    expect(points > 0, cas).toBe(!attendu.startsWith('ZÉRO'));
  }
  expect(rangs[length - 1].attendu).toBe('OLLIE');
  expect(gaps.gap('filets')).toMatchObject({
    pose: { apres: { franchis: 1 }, avant: { franchis: 0 } },
    pose_big_air: { apres: { points: 0 }, avant: { points: 0 } },
    rangee_45: { apres: { franchis: 1 }, avant: { franchis: 0, big_air: true } },
    rangee_big_air: { apres: { points: 0 }, avant: { points: 0 } },
  });
  gaps.gap('technique');
  // Compared after all three calls, so none of them may leave a trace in the ride under way.
  expect(etat()).toEqual(avant);
});

test('recorded flights are judged by the rule in force', () => {
  const roche = OBSTACLES.find((o) => o.son === 'rocher' && Number(o.h) < 2.5)!;
  // Four points in one flat x, y, z list, passing over the rock along u. For m = -6, u is 0.0012
  // less than the rock's, which makes x 6 m less. `dessus` is the clearance above ground plus rock
  // height.
  const vol = (dessus: number) => ({
    quand: 0,
    pts: [-6, -2, 2, 6].flatMap((m) => {
      const u = roche.u + m / 5000;
      return [(u - 0.5) * 5000, hU(u, roche.v) + Number(roche.h) + dessus, (roche.v - 0.5) * 5000];
    }),
  });
  expect(gaps.gap('mesvols')).toBe('aucun vol enregistré — fais quelques descentes');
  // Two whole flights, one with a single point, and a null: only the first two count, and one paid
  // out of two gives 50 %.
  localStorage.setItem(SAUTS_CLE, JSON.stringify([vol(1), vol(4), { pts: [1, 2, 3] }, null]));
  expect(gaps.gap('mesvols')).toMatchObject({
    ...{ vols: 2, paye: 1, refuse_trop_haut: 1, part_payee: '50 %', part_big_air: '0 %' },
  });
  // Unreadable storage must count as no flights, not throw.
  localStorage.setItem(SAUTS_CLE, '{oups');
  expect(gaps.gap('mesvols')).toMatch(/^aucun vol/);
});

test('on each slope a sled without a hand on it rides and flies; the counters tell why not more', () => {
  const avant = enVol();
  // Empties the counters, so that they cover the descents below.
  envols.decollage('raz');
  const { lignes, versants_valides, vols_total } = envols.air('descentes') as {
    lignes: object[];
    versants_valides: number;
    vols_total: number;
  };
  expect([lignes.length, versants_valides]).toEqual([4, 4]);
  const { occasions, decolle, refus } = envols.decollage()!;
  expect(decolle).toBeGreaterThanOrEqual(vols_total);
  // Each occasion ends as a take-off or under one refusal: 3 take-offs with refusals of 5 and 2
  // must make 10 occasions.
  expect(Object.values(refus).reduce((a, b) => a + b, decolle)).toBe(occasions);
  expect(etat()).toEqual(avant);
});

test.each([
  [60, 90, 0.5],
  [-90, 100, 0.65],
])(
  'a landing %d° off the path at %d km/h skids toward the flight, as long as the law says',
  (deg, kmh, s) => {
    lugePosee(0.5, 0.6, 0);
    const r = atterrissages.recep('essai', deg, kmh) as unknown as Record<string, number>;
    expect(r).toMatchObject({ arme: true, ecart_vu_deg: Math.abs(deg) });
    // One decimal means within 0.05 s, so 0.5 accepts about 0.45 to 0.55.
    expect(r.duree_observee_s).toBeCloseTo(s, 1);
    expect(Math.abs(r.duree_observee_s - r.duree_calculee_s)).toBeLessThan(0.02);
    // Multiplying by the sign lets one check serve both sides: at -90 the shift must be negative
    // too.
    expect(r.deplacement_deg * Math.sign(deg)).toBeGreaterThan(0);
    expect(Math.abs(r.deplacement_deg)).toBeLessThan(Math.abs(deg));
  },
);

// Relies on the skids of the test above having run first in this module.
test('a straight landing doesn’t answer with the skid of an older one', () => {
  expect(atterrissages.recep('essai', 0)).toMatchObject({ arme: false, duree_observee_s: null });
});

test('the sled rides until it has made as many landings as were asked for, and stays there', () => {
  lugePosee(0.5, 0.6, 0);
  expect(atterrissages.plaq('essai')).toMatchObject({ receptions: 40 });
  // Here the sled's state is not put back: `rz` must have left its start by at least 0.005.
  expect(etatLuge.rz).not.toBeCloseTo(0.6, 2);
  expect(atterrissages.plaq('raz')).toBe('journal vidé');
});
