// What a file of saved games may hold. It comes from outside, so it is taken whole or not at all.
// The same rules mend what the store holds on its way into a file: one odd value, left by an older
// version or by a hand, must not keep all games from being exported.

import { NEON_PALETTE } from './apparence-luge';
import { MEDAILLES } from './medailles';
import { NOM_PARTIE_MAX, nomPropre } from './parties-liste';
import {
  ErreurParties,
  estIdentite,
  identites,
  lisTexte,
  PARTIES_MAX,
  type Partie,
} from './sauvegarde-locale';
import { cleSaine, estTable, fantomeOk, TABLE_MAX, tempsPourSlot } from './temps';

/** Characters of a file's text, and bytes of the file. */
export const ARCHIVE_MAX = 2 * 1024 * 1024;

/** Stored keys that travel in a file, without their prefix. */
export const CLES = [
  'saves',
  'tricksBest',
  'medailles',
  'neonChoice',
  'glassChosen',
  'jourChoisi',
] as const;
export type Cle = (typeof CLES)[number];

export interface ArchiveParties {
  format: 'crivane';
  version: 1;
  /** When it was made, for people who open the file. */
  date: string;
  donnees: { saves: Partie[] } & Partial<Record<Cle, unknown>>;
}

export const INVALIDE = 'Fichier de parties invalide';
const TROP_GROS = 'Fichier trop volumineux';

/** Characters that the ghosts of one game may take in a file. */
const FANTOMES_MAX = 121_000;

const PROFONDEUR_MAX = 8;
const TEXTE_MAX = 10_000;
const LISTE_MAX = 9000;

/** Plain data of a size that reading can't stumble over. */
function saine(v: unknown, profondeur: number): boolean {
  if (profondeur > PROFONDEUR_MAX) return false;
  if (v === null || typeof v === 'boolean') return true;
  if (typeof v === 'number') return Number.isFinite(v);
  if (typeof v === 'string') return v.length <= TEXTE_MAX;
  if (Array.isArray(v)) return v.length <= LISTE_MAX && v.every((x) => saine(x, profondeur + 1));
  if (!estTable(v)) return false;
  const entrees = Object.entries(v);
  return (
    entrees.length <= TABLE_MAX &&
    entrees.every(([cle, x]) => cleSaine(cle) && saine(x, profondeur + 1))
  );
}

type Regle = (v: unknown) => boolean;

const fini: Regle = (v) => typeof v === 'number' && Number.isFinite(v);
const positif: Regle = (v) => fini(v) && (v as number) >= 0;
const booleen: Regle = (v) => typeof v === 'boolean';
/** "cyan" is a colour of older versions. */
const neon: Regle = (v) =>
  v === '' || v === 'cyan' || NEON_PALETTE.some(({ key, seul }) => key === v && !seul);
const table =
  (regle: Regle): Regle =>
  (v) =>
    estTable(v) && Object.values(v).every(regle);

const times = table((ms) => fini(ms) && (ms as number) > 0);
const fantome: Regle = (f) => estTable(f) && fini(f.ms) && fantomeOk(f) !== null;

function temps(v: unknown): boolean {
  if (!estTable(v)) return false;
  const { d = {}, dd = {}, c = {}, f = {} } = v;
  return [d, dd, c].every(times) && table(fantome)(f) && JSON.stringify(f).length <= FANTOMES_MAX;
}

/** Fields of a saved game. Those that aren't named here need only be sane. */
const CHAMPS = new Map<string, Regle>([
  ['id', estIdentite],
  ['ts', positif],
  ['versant', positif],
  ['tricksBest', positif],
  ['chasse', (v) => typeof v === 'string' && /^[01]{0,50}$/.test(v)],
  ['nom', (v) => typeof v === 'string' && v.length <= NOM_PARTIE_MAX],
  ['neon', neon],
  ['glass', booleen],
  ['temps', temps],
]);

const VALEURS: Partial<Record<Cle, Regle>> = {
  tricksBest: positif,
  medailles: table((m) => MEDAILLES.some((k) => k === m)),
  neonChoice: neon,
  glassChosen: booleen,
  jourChoisi: booleen,
};

/** A value that may stand in a file under this key. */
export function valeurOk(cle: Cle, v: unknown): boolean {
  return saine(v, 2) && VALEURS[cle]?.(v) === true;
}

function exige(ok: boolean, message = INVALIDE): asserts ok {
  if (!ok) throw new ErreurParties(message);
}

function verifieParties(parties: unknown): void {
  const peu = Array.isArray(parties) && parties.length <= PARTIES_MAX;
  exige(peu, 'Le fichier doit contenir au maximum huit parties');
  const vues = new Set<unknown>();
  for (const p of parties as unknown[]) {
    exige(estTable(p) && estIdentite(p.id) && !vues.has(p.id));
    vues.add(p.id);
    for (const [cle, regle] of CHAMPS) {
      if (!(cle in p)) continue;
      exige(regle(p[cle]), cle === 'nom' ? 'Nom de partie invalide' : INVALIDE);
    }
  }
}

/** The archive itself when it can be taken as it stands; otherwise throws what is wrong with it. */
export function verifieArchive(a: unknown): ArchiveParties {
  exige(saine(a, 0));
  const compatible = estTable(a) && a.format === 'crivane' && a.version === 1;
  exige(compatible, 'Ce fichier n’est pas une sauvegarde compatible de Crivane');
  const { donnees } = a as Record<string, unknown>;
  exige(estTable(donnees));
  const connues = Object.keys(donnees).every((cle) => CLES.some((c) => c === cle));
  exige(connues, 'Le fichier contient des données non reconnues');
  verifieParties(donnees.saves);
  for (const cle of CLES) {
    if (cle !== 'saves' && cle in donnees) exige(valeurOk(cle, donnees[cle]));
  }
  exige(JSON.stringify(a).length <= ARCHIVE_MAX, TROP_GROS);
  return a as unknown as ArchiveParties;
}

/** The archive in a file's text. */
export function litArchive(texte: unknown): ArchiveParties {
  exige(typeof texte === 'string' && texte.length <= ARCHIVE_MAX, TROP_GROS);
  const lu = lisTexte(texte);
  exige(lu !== undefined);
  return verifieArchive(lu);
}

/** The value if a file may hold it, else what can be saved of it, else undefined. */
function repare(cle: string, v: unknown): unknown {
  const regle = CHAMPS.get(cle);
  if (cleSaine(cle) && saine(v, 4) && (!regle || regle(v))) return v;
  if (cle === 'nom') return nomPropre(v);
  // Times always stay; ghosts go in as long as there is room.
  if (cle === 'temps' && estTable(v)) return tempsPourSlot(v, [], FANTOMES_MAX - 1);
  return undefined;
}

/** The games as a file may hold them: what it would refuse is left out, alone. */
export function partiesSaines(parties: readonly Partie[]): Partie[] {
  const ids = identites(parties);
  return parties.map((partie, i) => {
    const champs = Object.entries(partie).map(([cle, v]) => [cle, repare(cle, v)]);
    return { ...Object.fromEntries(champs.filter(([, v]) => v !== undefined)), id: ids[i] };
  });
}
