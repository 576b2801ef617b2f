// An author's work on the game's own mountain: what his file says afterwards.
import { readFileSync } from 'node:fs';
import { Box3, InstancedMesh } from 'three';
import { beforeAll, expect, test, vi } from 'vitest';
import { chargeMontagne } from '../../atelier/montagne';
import { editObjects, type recObjet } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { crCharge } from '../../modes/courses/courses-chargement';
import { jsonEnLignes } from '../../outils/ecriture';
import { elevAt } from '../../terrain/hauteurs/elevation';
import { loadSculpts, SCULPTS } from '../../terrain/hauteurs/sculptures';
import { dossierSansPage } from '../../tests/outils/decor';
import { estEnLot } from '../../world/decor/decor-regroupe';
import { summitDecor } from '../../world/decor/decor-sommet';
import { croix } from '../../world/mobilier/croix-chute';
import { croixEstRocherMarque } from '../../world/mobilier/croix-interdit';
import { loadMountainFile } from '../../world/objets/chargement-montagne';
import { MAP_FILE } from '../../world/objets/fichier-montagne';
import { buildCampfire } from '../../world/vie/feu-de-camp';
import { suitFichier } from './fichier-edite';
import {
  modelesPrets,
  montagneChargee,
  montagneReprise,
  montagneSauvee,
  montagneSuivie,
  objetBouge,
  objetPlace,
  objetRetire,
  sculpte,
} from './montagne-editee';

/**
 * The stored file, one object to a line, which every save below is compared with.
 */
const avant = readFileSync(`en-ligne/edits/${MAP_FILE}`, 'utf8').split('\n');
const CHALET = 'glb:Chalets/Chalet-01.glb';

/** Lines that the last save took away and those that it wrote, but for the date. */
let diff: { ote: string[]; ecrit: string[] };
/**
 * Body of the last save. The stubbed `fetch` serves it again as `essai.json`, so a test can load
 * what it has just saved.
 */
let sauvee = '';
/**
 * Names of the window's listeners now in place; `beforeunload` is there as long as work is
 * unsaved.
 */
const ecoutes = new Set<string>();

// The tests share this one mountain and run in order: what one of them places, moves or removes is
// still so in the next.
beforeAll(async () => {
  const magasin = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (cle: string) => magasin.get(cle) ?? null,
    setItem: (cle: string, v: string) => magasin.set(cle, v),
  });
  vi.stubGlobal('addEventListener', (nom: string) => ecoutes.add(nom));
  vi.stubGlobal('removeEventListener', (nom: string) => ecoutes.delete(nom));
  await chargeMontagne();
  dossierSansPage();
  // Kept to answer the reads: a request without a body is passed on to it, one with a body is
  // taken for a save.
  const lit = globalThis.fetch;
  globalThis.fetch = async (adresse, options) => {
    if (adresse === './edits/essai.json') return new Response(sauvee);
    if (!options?.body) return lit(adresse);
    expect(adresse).toBe('./api/editor-save?name=essai');
    sauvee = String(options.body);
    const apres = jsonEnLignes(JSON.parse(sauvee)).split('\n');
    const date = /"savedAt"/;
    // Lines are compared by their presence, not their position, so a mere change of order wouldn't
    // show. The date differs at each save and is left out.
    diff = {
      ote: avant.filter((l) => !apres.includes(l) && !date.test(l)),
      ecrit: apres.filter((l) => !avant.includes(l) && !date.test(l)),
    };
    return Response.json({ ok: true });
  };
  await loadMountainFile(MAP_FILE);
});

const premier = (type: string): recObjet => editObjects.find((rec) => rec.type === type)!;

test('saving changes the lines of what was touched, and no other', async () => {
  // Before `montagneSuivie` has matched the file with the objects, a save is refused, and the
  // error names the file.
  await expect(montagneSauvee('essai')).rejects.toThrow(MAP_FILE);
  await montagneSuivie();
  await montagneSauvee('essai');
  expect(diff).toEqual({ ote: [], ecrit: [] });

  await modelesPrets([CHALET]);
  const chalet = objetPlace(CHALET, { u: 0.5123456789, v: 0.6 }, 1)!;
  expect([...ecoutes]).toEqual(['beforeunload']);
  await montagneSauvee('essai');
  // `u` is written with seven decimals, so 0.5123456789 becomes 0.5123457. The comma shows that
  // the new line stands before the last one.
  expect(diff).toEqual({
    ote: [],
    ecrit: [`    {"t":"${CHALET}","u":0.5123457,"v":0.6,"s":1,"r":0},`],
  });
  expect(ecoutes.size).toBe(0);

  objetRetire(chalet);
  const banc = premier('glb:Banc-02.glb');
  // A copy, because the record itself changes on the next line.
  const etait = { ...banc };
  banc.rotY = 1.25;
  objetBouge(banc);
  objetRetire(premier('glb:skateboard.glb'));
  // A sled has pushed this one: that is no author's work.
  premier('glb:tronc.glb').u += 0.001;
  await montagneSauvee('essai');
  // The old line of the bench and that of the skateboard go, and the bench alone is written anew.
  // The chalet, placed and removed again, leaves no trace, nor does the pushed log.
  expect(diff.ote).toHaveLength(2);
  expect(diff.ote.filter((l) => l.includes('skateboard'))).toHaveLength(1);
  expect(diff.ecrit).toHaveLength(1);
  expect(JSON.parse(diff.ecrit[0].replace(/,$/, ''))).toMatchObject({
    ...{ t: banc.type, r: 1.25 },
    ...{ u: expect.closeTo(etait.u, 9), v: expect.closeTo(etait.v, 9) },
  });
});

test('a moved object is drawn where it stands, from its lot too', () => {
  const chalet = premier(CHALET);
  expect(estEnLot(chalet.root)).toBe(true);
  // Takes the number out now; the position itself changes with the move.
  const { y } = chalet.root.position;
  chalet.u += 0.01;
  objetBouge(chalet);
  expect(chalet.root.position.y).not.toBe(y);
  objetRetire(chalet);
  expect(estEnLot(chalet.root)).toBe(false);
});

test('what lies, stands or hangs on a moved object follows it', async () => {
  await crCharge();
  montagneReprise();
  // Highest point of each kind of thing that rests on other objects.
  const hauts = () =>
    ['bandes-course', 'drapeaux-mats', 'guirlande-cable'].map((nom) => {
      const boite = new Box3();
      for (const o of etatVue.scene.getObjectsByProperty('name', nom)) {
        // An `InstancedMesh` keeps its box once computed. Emptied, it is computed again from the
        // present places; otherwise both measures would be equal.
        if (o instanceof InstancedMesh) o.boundingBox = null;
        boite.expandByObject(o);
      }
      return boite.max.y;
    });
  // Heights here, hiding the file's lines of the same name within this test.
  const avant = hauts();
  await vi.waitFor(() => expect(croix.liste).not.toHaveLength(0));
  const n = croix.liste.length;
  for (const rec of editObjects) {
    const ausommet = Math.hypot(rec.u - 0.5, rec.v - 0.5) < 0.01;
    if (!rec.type.includes('pumptrack') && !(ausommet && rec.type === 'streetlamp2')) continue;
    // `sink` is a depth, so 1000 less lifts the object by 1000 m, far beyond the 700 that is asked
    // for below.
    rec.sink -= 1000;
    objetBouge(rec);
  }
  // `filter` makes a new array, so removing from `editObjects` meanwhile skips nothing.
  editObjects.filter(({ type }) => croixEstRocherMarque(type)).forEach(objetRetire);
  montagneReprise();
  for (const [i, haut] of hauts().entries()) expect(haut).toBeGreaterThan(avant[i] + 700);
  await vi.waitFor(() => expect(croix.liste.length).toBeLessThan(n));
});

test('a file that has changed since is not taken for the mountain that stands', () => {
  const lu = JSON.parse(avant.join('\n'));
  // Without its last line, the file no longer accounts for one object that stands on the mountain.
  expect(suitFichier({ ...lu, objects: lu.objects.slice(0, -1) })).toBeNull();
});

test('a saved mountain stands again, and is saved as it was', async () => {
  const n = editObjects.length;
  const chalet = objetPlace(CHALET, { u: 0.51, v: 0.6 }, 1)!;
  await montagneSauvee('essai');
  const { ote, ecrit } = diff;
  await montagneChargee('essai.json');
  expect(editObjects).not.toContain(chalet);
  // Loading makes new records, so the chalet is found by its type and place, and must be there
  // just once.
  expect(editObjects.filter(({ type, u }) => type === CHALET && u === 0.51)).toHaveLength(1);
  expect(editObjects).toHaveLength(n + 1);
  await montagneSauvee('essai');
  // Still compared with the stored file: the second save differs from it exactly as the first did,
  // so loading lost and added nothing.
  expect(diff).toEqual({ ote, ecrit });
});

test('a fire that is placed again burns once', async () => {
  const n = summitDecor.length;
  await buildCampfire(0.4, 0.4);
  await buildCampfire(0.4, 0.4);
  // The second fire at the same place takes over from the first instead of adding to it.
  expect(summitDecor).toHaveLength(n + 1);
});

test('sculpting raises the baked ground, until that ground holds it', () => {
  const [u, v] = [0.53, 0.53];
  // The second point lies 0.07 of the map away on both axes, well outside the 60 m that are
  // sculpted.
  const [h, loin] = [elevAt(u, v), elevAt(0.6, 0.6)];
  sculpte(u, v, 60, 8);
  expect(elevAt(u, v) - h).toBeCloseTo(8, 1);
  expect(elevAt(0.6, 0.6)).toBe(loin);
  loadSculpts();
  // Called without a list, it keeps the sculpture on top of the baked ground. Given a list that
  // already holds it, the height returns to `h` instead of being raised twice.
  expect(SCULPTS).toHaveLength(1);
  loadSculpts([{ u, v, r: 60, s: 8 }]);
  expect(elevAt(u, v)).toBe(h);
});
