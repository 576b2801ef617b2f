// What launcher, workshops and servers ask of the disk. A fresh clone starts with it: Node alone.
import { createHash } from 'node:crypto';
import {
  accessSync,
  constants,
  mkdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { dirname } from 'node:path';
import { threadId } from 'node:worker_threads';

/** A game that somebody else has built is played as it stands. */
export function peutEcrire(dossier) {
  try {
    accessSync(dossier, constants.W_OK);
    return true;
  } catch {
    return false;
  }
}

/**
 * Whoever is cut off here leaves the old file or the new one, never half of it. Two who write the same
 * file at once don't meet.
 */
export function remplace(fichier, octets) {
  mkdirSync(dirname(fichier), { recursive: true });
  const provisoire = `${fichier}.${process.pid}-${threadId}.partiel`;
  try {
    writeFileSync(provisoire, octets);
    renameSync(provisoire, fichier);
  } catch (e) {
    rmSync(provisoire, { force: true, recursive: true });
    throw e;
  }
}

/** What a file of this folder's own records holds; null when it is missing or damaged. */
export function lisMemoire(fichier) {
  try {
    return JSON.parse(readFileSync(fichier, 'utf8'));
  } catch {
    return null;
  }
}

function somme(fichier) {
  try {
    return createHash('sha256').update(readFileSync(fichier)).digest('hex').slice(0, 16);
  } catch {
    return '';
  }
}

/** Files with what they hold, for `inchanges`. */
export const sommes = (fichiers) => Object.fromEntries(fichiers.map((f) => [f, somme(f)]));

export const inchanges = (connues) => Object.entries(connues).every(([f, s]) => somme(f) === s);

/** Whether written files are all there, with as many bytes as then. */
export const entiers = (tailles) =>
  Object.entries(tailles).every(([f, n]) => statSync(f, { throwIfNoEntry: false })?.size === n);
