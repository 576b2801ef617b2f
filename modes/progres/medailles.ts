// Medals: which time or score earns which. Every screen asks here; none compares by itself.

export type Medaille = 'or' | 'argent' | 'bronze';

/** Medal held for each event, by its key. */
export type Carnet = Record<string, Medaille>;

/** Slowest time in ms that earns each medal. */
export type Seuils = Record<Medaille, number>;

/** What a run is worth. */
export interface ResultatMedaille {
  /** Medal of this time. */
  k: Medaille | null;
  /** It beats the one held before. */
  neuve: boolean;
  /** Null for an event without a reference: it has no medals. */
  seuils: Seuils | null;
}

/** From the highest to the lowest. */
export const MEDAILLES: readonly Medaille[] = ['or', 'argent', 'bronze'];

export const MED_RANG: Readonly<Record<Medaille, number>> = { or: 3, argent: 2, bronze: 1 };
export const MED_NOM: Readonly<Record<Medaille, string>> = {
  or: 'Or',
  argent: 'Argent',
  bronze: 'Bronze',
};
export const MED_ICONE: Readonly<Record<Medaille, string>> = {
  or: './assets/img/medaille-or.svg',
  argent: './assets/img/medaille-argent.svg',
  bronze: './assets/img/medaille-bronze.svg',
};

/**
 * Gold time of each event in ms: the lowest whole second that four in twelve rides of a good rider
 * reach. `npm run pilote` rides them.
 */
const MED_REF: Record<string, number> = {
  d0: 42000,
  d1: 42000,
  d2: 42000,
  d3: 42000,
  'c:Pier 7': 51000,
  'c:Le CAC': 37000,
  'c:La Bécassière': 45000,
  'c:MACBA': 45000,
  'c:Le pumptrack': 24000,
};

/** Trick points that earn each medal. */
export const MED_SCORE: Readonly<Seuils> = { or: 8000, argent: 7000, bronze: 4000 };

/** Milliseconds over gold that still earn silver and bronze. */
export const reglages = { MED_ARGENT_MS: 3000, MED_BRONZE_MS: 8000 };

/** Author's setting: gaps in seconds, gold times in ms by event. */
export function medRegle(o: {
  argent?: number;
  bronze?: number;
  ref?: Record<string, number>;
}): void {
  const { argent, bronze, ref } = o;
  if (Number.isFinite(argent)) reglages.MED_ARGENT_MS = Math.max(0, argent! * 1000);
  if (Number.isFinite(bronze)) {
    reglages.MED_BRONZE_MS = Math.max(reglages.MED_ARGENT_MS, bronze! * 1000);
  }
  for (const [cle, ms] of Object.entries(ref ?? {})) {
    if (Number.isFinite(ms)) MED_REF[cle] = Math.max(0, Math.trunc(ms));
  }
}

/** Key of an event: a race ("c") by its name, a descent ("d") by the index of its slope. */
export function medCle(fam: 'c' | 'd', id: string | number): string {
  return fam === 'c' ? `c:${id}` : `d${id}`;
}

/** Gold time of an event in ms, 0 when it has none. */
export function medRef(cle: string): number {
  return MED_REF[cle] ?? 0;
}

/** Limits that follow from a gold time; null without one. */
export function medSeuils(ref: number): Seuils | null {
  if (!(ref > 0)) return null;
  return {
    or: ref,
    argent: ref + reglages.MED_ARGENT_MS,
    bronze: ref + reglages.MED_BRONZE_MS,
  };
}

/**
 * Medal of a time in ms against a gold time; a time equal to a limit earns it. Records of older games
 * hold parts of a millisecond, which no screen shows.
 */
export function medaille(ms: number, ref: number): Medaille | null {
  const seuils = medSeuils(ref);
  if (!seuils || !(ms > 0)) return null;
  return MEDAILLES.find((k) => Math.round(ms) <= seuils[k]) ?? null;
}

export function medMieux(a: Medaille | null, b: Medaille | null | undefined): boolean {
  return (a ? MED_RANG[a] : 0) > (b ? MED_RANG[b] : 0);
}

/** Medals that a table of best times is worth. */
export function carnetDesRecords(records: Record<string, number>): Carnet {
  const carnet: Carnet = {};
  for (const [cle, ms] of Object.entries(records)) {
    const k = medaille(ms, medRef(cle));
    if (k) carnet[cle] = k;
  }
  return carnet;
}

/** Medal of a trick score. */
export function medailleScore(pts: number): Medaille | null {
  return MEDAILLES.find((k) => pts >= MED_SCORE[k]) ?? null;
}

/** Next medal that a trick score can reach, and the points it lacks. */
export function medScoreProchaine(pts: number): { nom: Medaille; reste: number } | null {
  const nom = MEDAILLES.findLast((k) => MED_SCORE[k] > pts);
  return nom ? { nom, reste: MED_SCORE[nom] - Math.max(0, pts) } : null;
}
