// Every race ridden to its end in simulation steps: question, start from rest, gates, finish.
import '../../tests/outils/sans-page';

import { beforeAll, beforeEach, expect, test, vi } from 'vitest';

const { _crMsg, _confettisRecord, page } = vi.hoisted(() => {
  const page = { raTemps: '' };
  const element = () => ({
    append() {},
    replaceChildren() {},
    dataset: {},
    classList: { toggle() {} },
  });
  vi.stubGlobal('document', {
    createElement: element,
    getElementById: (id: string) =>
      id === 'raTemps'
        ? { replaceChildren: (...texte: unknown[]) => (page.raTemps = texte.join('')) }
        : null,
    querySelectorAll: () => [],
  });
  return { _crMsg: vi.fn(), _confettisRecord: vi.fn(), page };
});
vi.mock('../../effects/particules/confettis', () => ({ _confettisRecord }));
vi.mock('../../ui/hud/bulles', () => ({ _npcMakeBubble: vi.fn(), _npcShow: vi.fn() }));
vi.mock('../../ui/hud/message', () => ({ _crMsg, _crMsgCache: vi.fn(), _showSaveToast: vi.fn() }));

import { chargeMontagne, lisJson } from '../../atelier/montagne';
import { wX, wZ } from '../../commun/coordonnees';
import { etatJeu } from '../../commun/etat-jeu';
import { pasEssai } from '../../game/image/pas-simulation';
import { etatLuge, lugeEcrite, PAS_S } from '../../ride/glisse/etat-luge';
import { angleProche } from '../../terrain/formes/versants';
import { manette } from '../../tests/outils/sans-page';
import { etatDescente } from '../descentes/etat-descente';
import { _medGagnees } from '../progres/medailles-jeu';
import { records } from '../progres/records';
import type { Chemin, Course } from './course';
import { _crCouloir, _crMsCourse } from './course-chrono';
import { couloirDe } from './course-couloir';
import { _crMaj, _recommencerCourse } from './course-jeu';
import { _raMove, closeRaceAgain, raceAgainActivate } from './dialogue-course';
import { portesSlalomCourse } from './slalom-courses';
import { slalomPose } from './slalom-jeu';

const NOMS = ['Pier 7', 'Le CAC', 'La Bécassière', 'MACBA', 'Le pumptrack'];
let courses: Course[] = [];
let maintenant = 0;

beforeAll(async () => {
  vi.spyOn(performance, 'now').mockImplementation(() => maintenant);
  await chargeMontagne();
  courses = lisJson('courses') as Course[];
  courses.forEach((c, i) => {
    _crCouloir[i] = couloirDe([], c);
    slalomPose(i, portesSlalomCourse(c), null);
  });
});

beforeEach(() => {
  etatDescente.COURSES = courses;
  Object.assign(records, { d: {}, dd: {}, c: {}, f: {} });
  for (const cle of Object.keys(_medGagnees)) delete _medGagnees[cle];
  etatJeu.playing = true;
  _confettisRecord.mockClear();
});

/** One step of the ride, and the image that shows it. */
function pas(): void {
  maintenant += 1000 * PAS_S;
  pasEssai();
  _crMaj(wX(etatLuge.rx), wZ(etatLuge.rz));
}

/** Slowly from point to point, in metres, until a window opens. */
function suit(points: Chemin): void {
  let k = 0;
  for (let n = 0; n < 60 * 600 && !etatJeu._raOpen; n++) {
    const x = wX(etatLuge.rx);
    const z = wZ(etatLuge.rz);
    while (k < points.length - 1 && Math.hypot(points[k][0] - x, points[k][1] - z) < 9) k++;
    const ecart = angleProche(Math.atan2(points[k][0] - x, points[k][1] - z) - etatLuge.tyaw);
    manette.axes[0] = Math.max(-0.85, Math.min(0.85, -3.2 * ecart));
    manette.axes[1] = etatLuge.s > 0.25 ? 1 : 0;
    manette.axes[3] = n < 30 ? -1 : 0;
    pas();
  }
  manette.axes.fill(0);
}

/** The race's way, through its gates but for the first `rate`, and a little past the finish. */
function chemin(c: Course, rate = 0): Chemin {
  const [x, z] = c.arrivee;
  const portes = portesSlalomCourse(c).flatMap((p, i): [number, number][] => {
    if (i < rate) return [[p.x + p.dz * p.cote * 9, p.z - p.dx * p.cote * 9]];
    return [-6, 0, 6].map((s) => [p.x + p.dx * s, p.z + p.dz * s]);
  });
  const voie = c.chemins?.[0] ?? [];
  const libres = voie.filter(([vx, vz]) =>
    portes.every(([px, pz]) => Math.hypot(px - vx, pz - vz) > 30),
  );
  const rang = ([px, pz]: readonly [number, number, ...unknown[]]) => {
    let [choix, loin] = [0, Infinity];
    voie.forEach(([vx, vz], i) => {
      const d = Math.hypot(vx - px, vz - pz);
      if (d < loin) [choix, loin] = [i, d];
    });
    const [ax, az] = voie[Math.max(0, choix - 1)];
    const [bx, bz] = voie[Math.min(voie.length - 1, choix + 1)];
    return (
      choix + ((px - ax) * (bx - ax) + (pz - az) * (bz - az)) / ((bx - ax) ** 2 + (bz - az) ** 2)
    );
  };
  return [...portes, ...libres]
    .sort((a, b) => rang(a) - rang(b))
    .concat([[x + c.dirA[0] * 20, z + c.dirA[1] * 20]]);
}

test.each(NOMS)('%s: all gates passed, then two missed', (nom) => {
  const i = courses.findIndex((c) => c.nom === nom);
  const portes = portesSlalomCourse(courses[i]).length;
  etatDescente._crArme = i;
  expect(_recommencerCourse()).toBe(true);
  expect(etatLuge).toMatchObject({ s: 0, _retenue: true });
  suit(chemin(courses[i]));
  expect(page.raTemps).toContain(`premier temps !`);
  expect(page.raTemps).toContain(`SLALOM PARFAIT · ${portes}/${portes}`);
  const premier = records.c[nom];
  expect(records.f[nom].ms).toBe(premier);
  expect(_confettisRecord).toHaveBeenCalledOnce();

  raceAgainActivate();
  expect(etatDescente).toMatchObject({ _crEnCours: -1, _crArme: i });
  suit(chemin(courses[i], 2));
  expect(page.raTemps).toContain(`SLALOM · ${portes - 2}/${portes} · 2 PORTES RATÉES (+4 s)`);
  expect(records.c[nom]).toBe(premier);
  closeRaceAgain();
});
