// Best times of the game in progress, and their copy in the store. They belong to the game: a
// new one starts with none, a resumed one brings its own.
import { muet } from '../../commun/muet';
import { ecrisJson, lisJson } from './stockage';
import { type TempsSlot, tempsDepuisSlot } from './temps';

const CLES = {
  d: 'crivane.bestTimes',
  dd: 'crivane.bestTimeDates',
  c: 'crivane.coursesRecords',
  f: 'crivane.coursesFantomes',
} as const;

/** Marker, then the tables that a change of the runs made worthless: each is emptied once. */
const REMISES: [string, (keyof typeof CLES)[]][] = [
  ['crivane.resetCourses.20260810', ['c', 'f']],
  ['crivane.resetRecords.20260902', ['d', 'dd', 'c', 'f']],
  ['crivane.resetTimes.20260805', ['d', 'dd', 'f']],
  ['crivane.resetTimes.20260728', ['d', 'dd']],
];

function videPerimes(): void {
  try {
    for (const [marque, tables] of REMISES) {
      if (localStorage.getItem(marque)) continue;
      for (const t of tables) localStorage.removeItem(CLES[t]);
      localStorage.setItem(marque, '1');
    }
  } catch (e) {
    muet(e, 'records:remise');
  }
}

function litRecords(): TempsSlot {
  return tempsDepuisSlot({
    d: lisJson(CLES.d),
    dd: lisJson(CLES.dd),
    c: lisJson(CLES.c),
    f: lisJson(CLES.f),
  });
}

// Before the first reading: what has been read would be written back.
videPerimes();

/** The live tables. `recordsRemplace` changes them all. */
export const records: TempsSlot = litRecords();

/** Copies the tables to the store; a full store leaves them as they are. */
export function recordsEcrit(): void {
  for (const t of ['d', 'dd', 'c', 'f'] as const) if (!ecrisJson(CLES[t], records[t])) return;
}

/** Makes `temps` the records of the game, whatever it is. */
export function recordsRemplace(temps: unknown): void {
  Object.assign(records, tempsDepuisSlot(temps));
  recordsEcrit();
}
