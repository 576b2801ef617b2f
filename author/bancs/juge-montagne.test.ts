// What judges the finished mountain finds nothing wrong with it.
import '../../tests/outils/sans-page';

import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { chargeMontagne } from '../../atelier/montagne';
import { lerpv } from '../../commun/calcul';
import { enCarte, wX, wZ } from '../../commun/coordonnees';
import { etatLuge, VITESSE_MS } from '../../etat/etat-luge';
import { editObjects } from '../../etat/etat-objets';
import { contextesInstalle } from '../../game/demarrage/contextes';
import { pasEssai } from '../../game/image/pas-simulation';
import { OBSTACLES } from '../../ride/chocs/obstacles';
import { creeTirage } from '../../terrain/hauteurs/noise';
import { chargeDecor } from '../../tests/outils/decor';
import { pierresReleve } from '../../world/decor/decor-gabarits';
import { contexteConsole } from '../contexte-console';
import { bancAvalanche } from '../probes/world/avalanches';
import { rochers } from '../probes/world/rochers';
import { commandes as collisions } from './collisions';
import { essaie, lance } from './essai';
import { commandes as filets } from './filets-troncs';

/**
 * What the console was told since the running test began. The spies keep only the first argument
 * of each call, so a table or object passed after a title isn't in it.
 */
const dit: string[] = [];

beforeAll(async () => {
  contextesInstalle();
  await chargeMontagne();
  await chargeDecor({ avalanches: true });
  contexteConsole.pas = pasEssai;
  for (const nom of ['log', 'warn', 'table'] as const) {
    vi.spyOn(console, nom).mockImplementation((texte: unknown) => void dit.push(String(texte)));
  }
});

// Emptied in place, because the spies hold this very array.
beforeEach(() => {
  dit.length = 0;
});

test('all that can be hit is found, and costs what it should', () => {
  // A copy, since the trial works on `etatLuge` itself. `slide` is blanked on both sides and so
  // isn't compared.
  const avant = structuredClone({ ...etatLuge, slide: null });
  collisions.collision();
  const texte = dit.join('\n');
  expect(texte).not.toContain('⛔');
  expect(texte).toContain('0° → 100 % · cap inchangé  |  30° → 87 % · sortie à 12°');
  expect({ ...etatLuge, slide: null }).toEqual(avant);
});

test('a tree that was hit shakes and comes to rest where it stood', () => {
  collisions.sapin();
  const texte = dit.join('\n');
  // Without the `m` flag `$` is the end of the whole text: the last message must end with ✅, and
  // no ⛔ may stand between it and "visible".
  expect(texte).toMatch(/✅ visible[^⛔]*✅$/);
  expect(texte).not.toContain('⛔');
});

test('placed nets hold a sled at full speed, from both sides', () => {
  expect(filets.filetPasse()).toMatchObject({ filets: 24, traverses: 0 });
});

test('nets along the pistes hold who misses a bend, wherever and however he meets them', () => {
  const filets = OBSTACLES.filter(({ long }) => long);
  const alea = creeTirage(1);
  const passe = (): boolean => {
    const { u, v, rad, long } = filets[Math.floor(alea() * filets.length)];
    const { x, z } = long!;
    const place = () => {
      // Place of the sled seen from the net, in metres: `l` along it from its middle, `p` across
      // it. The sign of `p` tells the side.
      const [du, dv] = [wX(etatLuge.rx) - wX(u), wZ(etatLuge.rz) - wZ(v)];
      return { l: du * x + dv * z, p: dv * x - du * z };
    };
    // From either side toward any place of the net, 3 m before it.
    const cote = alea() < 0.5 ? -1 : 1;
    // At most 0.9 of the half length from the middle, so that no pass aims at the very end of a
    // net.
    const ou = rad * (1.8 * alea() - 0.9);
    const biais = 5 * (alea() - 0.5);
    // Starting `biais` metres back along the net, up to 2.5 either way, makes the straight line
    // from there meet the net at `ou`.
    const [l0, p0] = [ou - biais, 3 * cote];
    // Heading of the way (`biais`, `-p0`) turned from the net's axes to the map's; 0 looks along
    // +z.
    const cap = Math.atan2(biais * x + p0 * z, biais * z - p0 * x);
    // From 20 to 230 km/h, turned into m/s and then into the unit of the sled's speed.
    const vitesse = (20 + 210 * alea()) / 3.6 / VITESSE_MS;
    lance(enCarte(wX(u) + l0 * x - p0 * z), enCarte(wZ(v) + l0 * z + p0 * x), cap, vitesse);
    for (let n = 0; n < 60; n++) {
      const avant = place();
      pasEssai();
      const ici = place();
      if (avant.p * ici.p < 0) {
        // Where between the two steps the net's line was crossed: from `p` = 1 to `p` = -3 it is a
        // quarter of the way. Farther out than 0.9 of the half length, the sled went round the
        // end, which isn't a failure of the net.
        return Math.abs(lerpv(avant.l, ici.l, avant.p / (avant.p - ici.p))) < 0.9 * rad;
      }
    }
    return false;
  };
  const passes = essaie(() => Array.from({ length: 600 }, passe));
  expect(passes.filter(Boolean)).toHaveLength(0);
});

test('a log that is hit turns about its middle, and lies as before after a trial', async () => {
  const troncs = OBSTACLES.filter(({ tronc }) => tronc);
  // The matrix elements are spread into new arrays; kept by reference, they would change with the
  // log and the comparison below would prove nothing.
  const places = () =>
    troncs.map(({ u, v, tronc }) => [u, v, tronc!.roll, ...tronc!.rec.root.matrixWorld.elements]);
  const avant = places();
  // However it lies: the trial takes the log nearest to the sled.
  for (const { u, v } of new Set(troncs.map(({ tronc }) => tronc!))) {
    // At the log's own place and without speed, so that this log is the nearest.
    lance(u, v, 0, 0);
    expect(filets.troncs('essai')).toMatchObject({ signe_ok: true, obstacle_atteint: true });
  }
  expect(places()).toEqual(avant);
  filets.troncs('assise');
  expect(await filets.filetDef('essai')).toMatchObject({ referme_a_plat: true });
  expect(dit.join('\n')).not.toContain('⛔');
});

test('avalanches hit riders on every slope, and let most of them pass', () => {
  const lignes = bancAvalanche('rencontre', 80) as { versant: string; TOUCHÉ: string }[];
  const touchees = lignes.filter(({ TOUCHÉ }) => TOUCHÉ === '✅');
  expect(lignes).toHaveLength(56);
  expect(new Set(touchees.map(({ versant }) => versant)).size).toBe(4);
  // Of 56 rows, at most 27 may be hits.
  expect(touchees.length).toBeLessThan(lignes.length / 2);
});

test('seeded boulders are of two shapes, and the one left out is a third', () => {
  expect(new Set(pierresReleve().parts).size).toBe(3);
});

test('no boulder is a giant but the walls and clusters beside pistes', () => {
  const { total, au_dessus_de_10m } = rochers() as { total: number; au_dessus_de_10m: number };
  // Without enough boulders counted, the limit below would hold for an empty mountain too.
  expect(total).toBeGreaterThan(500);
  const grands = editObjects.filter(({ type }) => /rochers-mur|Rocks-neige/.test(type));
  expect(au_dessus_de_10m).toBeLessThanOrEqual(grands.length);
});
