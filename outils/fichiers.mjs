// What launcher, workshops and servers ask of the disk. A fresh clone starts with it: Node alone.
import { createHash } from 'node:crypto';
import {
  accessSync,
  constants,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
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

/** What the player can do about a full disk or quota; nothing when it was another failure. */
export const disquePlein = ({ message }) =>
  /ENOSPC|EDQUOT/.test(message)
    ? 'Le disque est plein : fais de la place, puis relance le jeu.'
    : '';

/** The same for all that a disk refuses. A single start as root leaves files that nobody else may write. */
export const refusDuDisque = (e) =>
  e.message.includes('EACCES')
    ? 'Des fichiers du jeu appartiennent à un autre utilisateur, sans doute depuis un « sudo npm start ». Tape « sudo chown -R "$USER" . ~/.npm » dans le dossier du jeu, puis relance le jeu sans sudo.'
    : disquePlein(e);

/** Whether a process still runs. */
export function vit(processus) {
  try {
    return process.kill(processus, 0);
  } catch (e) {
    return e.code === 'EPERM';
  }
}

/** Takes away what others had begun to write in this folder when they were cut off. */
function retireRestes(dossier) {
  for (const nom of readdirSync(dossier)) {
    const ecrivain = /\.(\d+)-\d+\.partiel$/.exec(nom)?.[1];
    if (ecrivain && !vit(Number(ecrivain))) rmSync(join(dossier, nom), { force: true });
  }
}

/**
 * Whoever is cut off here leaves the old file or the new one, never half of it. Two who write the same
 * file at once don't meet.
 */
export function remplace(fichier, octets) {
  const dossier = dirname(fichier);
  mkdirSync(dossier, { recursive: true });
  retireRestes(dossier);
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
