// Every race ridden to its end in simulation steps: question, start from rest, gates, finish.
import '../../tests/outils/sans-page';

import { beforeAll, beforeEach, expect, test, vi } from 'vitest';

/**
 * Vitest lifts `vi.mock` above the imports, so what its factories use must be made in
 * `vi.hoisted`, and the stub page stands before any game module loads.
 */
const { crMsg, confettisRecord, page } = vi.hoisted(() => {
  const page = { raTemps: '' };
  const element = () => ({
    append() {},
    replaceChildren() {},
    dataset: {},
    classList: { toggle() {} },
  });
  vi.stubGlobal('document', {
    createElement: element,
    // Only the result text of the race window is kept, its pieces joined, for the tests to read in
    // `page.raTemps`; other ids find nothing.
    getElementById: (id: string) =>
      id === 'raTemps'
        ? { replaceChildren: (...texte: unknown[]) => (page.raTemps = texte.join('')) }
        : null,
    querySelectorAll: () => [],
  });
  return { crMsg: vi.fn(), confettisRecord: vi.fn(), page };
});
vi.mock('../../effects/particules/confettis', () => ({ confettisRecord }));
vi.mock('../descentes/bulles', () => ({ npcMakeBubble: vi.fn(), npcShow: vi.fn() }));
vi.mock('../../commun/message', () => ({ crMsg, crMsgCache: vi.fn(), showSaveToast: vi.fn() }));

import { chargeMontagne, lisJson } from '../../atelier/montagne';
import { wX, wZ } from '../../commun/coordonnees';
import { type Chemin, type Course, etatDescente } from '../../etat/etat-descente';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge } from '../../etat/etat-luge';
import { pasEssai } from '../../game/image/pas-simulation';
import { reglages, trickAjoute } from '../../ride/figures/chaine-tricks';
import { angleProche } from '../../terrain/formes/versants';
import { manette } from '../../tests/outils/sans-page';
import { medGagnees } from '../progres/medailles-jeu';
import { records } from '../progres/records';
import { crCouloir } from './course-chrono';
import { couloirDe } from './course-couloir';
import { courseAbandonne } from './course-etat';
import { crMaj, recommencerCourse } from './course-jeu';
import { closeRaceAgain, raceAgainActivate } from './dialogue-course';
import { portesSlalomCourse } from './slalom-courses';
import { slalomPose } from './slalom-jeu';

/**
 * Read while the file loads, because `test.each` builds its table before any hook runs.
 */
const courses = lisJson('courses') as Course[];
let maintenant = 0;
/** Steps of the race under way. */
let pasCourus = 0;

beforeAll(async () => {
  vi.spyOn(performance, 'now').mockImplementation(() => maintenant);
  await chargeMontagne();
  courses.forEach((c, i) => {
    // Built without pistes, and the gates below without a drawing: they count all the same.
    crCouloir[i] = couloirDe([], c);
    slalomPose(i, portesSlalomCourse(c), null);
  });
});

beforeEach(() => {
  etatDescente.COURSES = courses;
  // Emptied in place, since the game modules hold the same objects. A record left over would spoil
  // "premier temps !".
  Object.assign(records, { d: {}, dd: {}, c: {}, f: {} });
  for (const cle of Object.keys(medGagnees)) delete medGagnees[cle];
  etatJeu.playing = true;
  confettisRecord.mockClear();
  closeRaceAgain();
});

/** One step of the ride, on a machine that needs far longer for it than it lasts. */
function pas(): void {
  // A step is worth 1/60 s of race but 70 ms of this clock: 600 steps make 10 s against 42 s. A
  // race timed by the wall clock would fail below.
  maintenant += 70;
  pasEssai();
  if (etatDescente.crEnCours >= 0) pasCourus++;
}

/** Metres from a point at which he turns to the next: from farther he would cut gates at a bend. */
const PROCHE_M = 5;

/** Slowly from point to point, in metres, until a window opens. */
function suit(points: Chemin): void {
  let k = 0;
  // Gives up after 36 000 steps, ten minutes of ride, so a lost rider fails the expectations
  // instead of hanging the test.
  for (let n = 0; n < 60 * 600 && !etatJeu.raOpen; n++) {
    const x = wX(etatLuge.rx);
    const z = wZ(etatLuge.rz);
    while (k < points.length - 1 && Math.hypot(points[k][0] - x, points[k][1] - z) < PROCHE_M) k++;
    const ecart = angleProche(Math.atan2(points[k][0] - x, points[k][1] - z) - etatLuge.tyaw);
    // Steers against the heading error: 0.1 rad gives -0.32, and from about 0.27 rad the stick
    // stays at its 0.85 limit.
    manette.axes[0] = Math.max(-0.85, Math.min(0.85, -3.2 * ecart));
    manette.axes[1] = etatLuge.s > 0.25 ? 1 : 0;
    manette.axes[3] = n < 30 ? -1 : 0;
    pas();
  }
  // The gamepad is shared, so a stick left tilted would act on the next ride.
  manette.axes.fill(0);
}

/** The race's way through all gates and the finish, or beside the first `ratees` and its flags. */
function chemin(c: Course, ratees = 0): Chemin {
  const portes = portesSlalomCourse(c);
  const points = portes.flatMap(({ x, z, dx, dz, cote, distance }, i) => {
    // Missed gates are passed 9 m to their `cote` side, measured square to their direction.
    const d = i < ratees ? 9 * cote : 0;
    // Three points, 6 m before, on and after the gate, make him cross it straight. Each leads with
    // its distance along the way, the key of the final sort.
    return [-6, 0, 6].map((s) => [distance + s, x + dx * s + dz * d, z + dz * s - dx * d]);
  });
  let s = 0;
  c.chemins?.[0].forEach(([x, z], k, voie) => {
    if (k > 0) s += Math.hypot(x - voie[k - 1][0], z - voie[k - 1][1]);
    // Points of the way within 30 m of a gate are left out, as they could pull him off the line
    // through it.
    if (portes.every((p) => Math.abs(p.distance - s) > 30)) points.push([s, x, z]);
  });
  const [[x, z], [dx, dz]] = [c.arrivee, c.dirA];
  // 8 m is beyond the half opening of about 3.56 m yet within the 40 m that still end the race.
  const d = ratees ? 8 : 0;
  // The last 25 m of the way give place to a straight run through the finish, up to 20 m past it.
  const fin = points.filter(([ici]) => ici < s - 25);
  for (const l of [-10, 0, 20]) fin.push([s + l, x + dx * l + dz * d, z + dz * l - dx * d]);
  return fin.sort(([a], [b]) => a - b).map(([, x, z]): [number, number] => [x, z]);
}

test.each(courses.map((c, i) => [c.nom!, i] as const))(
  '%s: all gates passed, then two missed and the flags of the finish',
  (nom, i) => {
    const portes = portesSlalomCourse(courses[i]).length;
    etatDescente.crArme = i;
    expect(recommencerCourse()).toBe(true);
    expect(etatLuge).toMatchObject({ s: 0, retenue: true });
    pasCourus = 0;
    suit(chemin(courses[i]));
    expect(page.raTemps).toContain('premier temps !');
    // The `$` also proves that no line about the finish flags follows.
    expect(page.raTemps).toMatch(new RegExp(`SLALOM PARFAIT · ${portes}/${portes}$`));
    const premier = records.c[nom];
    expect(premier).toBe(Math.round((pasCourus * 1000) / 60));
    expect(records.f[nom].ms).toBe(premier);
    expect(confettisRecord).toHaveBeenCalledOnce();

    raceAgainActivate();
    // A chain that is still open at the finish is paid there.
    reglages.COMBO_GRACE = 600;
    trickAjoute({ type: 'rot', demi: 2 });
    // Riding again only arms the race; its clock waits for the start gate.
    expect(etatDescente).toMatchObject({ crEnCours: -1, crArme: i });
    suit(chemin(courses[i], 2));
    expect(page.raTemps).toContain(`SLALOM · ${portes - 2}/${portes} · 2 PORTES RATÉES (+4 s)`);
    expect(page.raTemps).toContain('ARRIVÉE À CÔTÉ DES DRAPEAUX (+2 s)');
    // Two gates and the finish add 6 s, so the slower second run must leave the record alone.
    expect(records.c[nom]).toBe(premier);
    expect(etatLuge.score).toBeGreaterThanOrEqual(325);
  },
);

// A gate opens 2.4 × (2 × 0.66 + 3 × 0.55) = 7.128 m, so 3.5 m is inside and 3.6 m costs the
// penalty. No simulation step runs here, so the time is the penalty alone. Past 40 m the race goes
// on and no record appears.
test.each([
  [3.5, 0],
  [3.6, 2000],
  [39.9, 2000],
  [40.1, undefined],
])('a finish crossed %d m from its middle costs %s ms', (metres, ms) => {
  const droite: Course = {
    nom: 'Essai',
    depart: [0, 0],
    dirD: [0, 1],
    arrivee: [0, 900],
    dirA: [0, 1],
  };
  etatDescente.COURSES = [...courses, droite];
  etatDescente.crArme = courses.length;
  for (const z of [0, 900]) {
    // Forgets the last place, so that the jump from start to finish is no move. `Math.sign` keeps
    // the start at its middle and shifts only the finish.
    etatDescente.crPrev = null;
    crMaj(metres * Math.sign(z), z - 1);
    crMaj(metres * Math.sign(z), z + 1);
  }
  expect(records.c.Essai).toBe(ms);
  // The 40.1 m row is still racing here and would carry over into later tests.
  courseAbandonne();
});
