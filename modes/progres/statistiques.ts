// Records of a game as a table, and how times are written on its screens. Each time is rounded before
// it is split, so that none ever reads 60 seconds.
import { virgule } from '../../commun/calcul';
import { MED_SCORE, medCle, medRef, medSeuils, type Seuils } from './medailles';

/** A descent or a race: its record in ms, 0 without one, and the times to make. */
export interface StatsEpreuve {
  nom: string;
  record: number;
  seuils: Seuils | null;
}

export interface StatsPartie {
  downhills: StatsEpreuve[];
  courses: StatsEpreuve[];
  figures: { record: number; seuils: Seuils };
}

interface Epreuve {
  nom: string;
  record?: number;
}

function epreuveTemps({ nom, record = 0 }: Epreuve, cle: string): StatsEpreuve {
  return { nom, record: record > 0 ? record : 0, seuils: medSeuils(medRef(cle)) };
}

/** `downhills` in the order of the slopes. */
export function statistiquesPartie({
  downhills = [],
  courses = [],
  scoreRecord = 0,
}: {
  downhills?: readonly Epreuve[];
  courses?: readonly Epreuve[];
  scoreRecord?: number;
}): StatsPartie {
  return {
    downhills: downhills.map((e, i) => epreuveTemps(e, medCle('d', i))),
    courses: courses.map((e) => epreuveTemps(e, medCle('c', e.nom))),
    figures: { record: Math.max(0, Math.trunc(scoreRecord) || 0), seuils: { ...MED_SCORE } },
  };
}

/** A time in whole milliseconds: what records keep and medals compare. */
export const enMs = (s: number): number => Math.round(1000 * s);

/** Tenths of a second that have begun: just above the limit of a medal no screen shows the limit. */
export const enDixiemes = (s: number): number => Math.ceil(enMs(Math.max(0, s)) / 100);

/** Running time in seconds: "0:45,2", "1:05,3". */
export function chronoHUD(s: number): string {
  const dixiemes = enDixiemes(s);
  const reste = virgule((dixiemes % 600) / 10, 1).padStart(4, '0');
  return `${Math.floor(dixiemes / 600)}:${reste}`;
}

/** Best time in ms: "44,00 s", "1:01,2", "—" without one. */
export function formatTemps(ms: number | undefined): string {
  if (!ms || !(ms > 0)) return '—';
  const centiemes = Math.round(ms / 10);
  return centiemes < 6000 ? `${virgule(centiemes / 100, 2)} s` : chronoHUD(ms / 1000);
}

/** Length of a descent in seconds: "45,2 s", "1 min 05 s". */
export function formatDuree(s: number): string {
  const dixiemes = enDixiemes(s);
  if (dixiemes < 600) return `${virgule(dixiemes / 10, 1)} s`;
  const entieres = Math.round(s);
  return `${Math.floor(entieres / 60)} min ${String(entieres % 60).padStart(2, '0')} s`;
}

/** Gap to a record in ms, as seconds: "1,25", "12,3". */
export function formatEcart(ms: number): string {
  const centiemes = Math.round(Math.abs(ms) / 10);
  return virgule(centiemes / 100, centiemes < 1000 ? 2 : 1);
}
