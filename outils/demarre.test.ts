// The first step of a start, on a fresh clone. A script stands for npm.
import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';

/**
 * Takes away what is there, then installs slowly, as npm does; it notes when it begins and ends. Its
 * list names a package of another system, too.
 */
const NPM = `
import { appendFileSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
if (process.argv[2] === 'ci') {
  appendFileSync('journal', '(');
  rmSync('node_modules', { recursive: true, force: true });
  setTimeout(() => {
    mkdirSync('node_modules/ici', { recursive: true });
    writeFileSync('node_modules/ici/package.json', '');
    const packages = { 'node_modules/ici': {}, 'node_modules/ailleurs': { optional: true } };
    writeFileSync('node_modules/.package-lock.json', JSON.stringify({ packages }));
    appendFileSync('journal', ')');
  }, 1000);
}`;

const essais: string[] = [];
let clone: string;
beforeEach(() => {
  clone = mkdtempSync(join(tmpdir(), 'crivane-'));
  essais.push(clone);
  mkdirSync(join(clone, 'outils'));
  // `demarre.mjs` moves to the folder above its own, so these copies work inside the clone and
  // leave the real project alone.
  for (const f of ['demarre.mjs', 'fichiers.mjs']) {
    copyFileSync(join('outils', f), join(clone, 'outils', f));
  }
  // Empty, so that a start ends with 0 as soon as it hands over.
  writeFileSync(join(clone, 'outils', 'lance.mjs'), '');
  writeFileSync(join(clone, 'package-lock.json'), '{}');
  writeFileSync(join(clone, 'npm.mjs'), NPM);
});
afterAll(() => {
  // Retries help where a process that is just ending still holds a file.
  for (const essai of essais) rmSync(essai, { recursive: true, maxRetries: 9 });
});

const commande = () => [join(clone, 'outils', 'demarre.mjs')];
/**
 * With `npm_execpath` set, `demarre.mjs` runs that script with Node instead of calling `npm`.
 */
const env = () => ({ ...process.env, npm_execpath: join(clone, 'npm.mjs') });
const demarre = () => spawn(process.execPath, commande(), { env: env(), stdio: 'ignore' });
const journal = (): string => {
  const fichier = join(clone, 'journal');
  return existsSync(fichier) ? readFileSync(fichier, 'utf8') : '';
};

test('of two starts at once, one installs the packages and the other waits for them', async () => {
  const premier = demarre();
  const fin = once(premier, 'close');
  // The second start must come while the first npm is at work, which the open bracket shows.
  await vi.waitFor(() => expect(journal()).toBe('('), 10_000);
  const second = once(demarre(), 'close');
  // The first start writes its marker before it removes the note of its installation, so the
  // second finds the packages up to date and installs nothing.
  expect([(await fin)[0], (await second)[0], journal()]).toEqual([0, 0, '()']);
});

test('a start that was cut off leaves an npm at work: the next one begins after it', async () => {
  const premier = demarre();
  await vi.waitFor(
    () => expect(existsSync(join(clone, '.cache', 'installation.json'))).toBe(true),
    10_000,
  );
  // Only the start dies. Its npm goes on, and its number in `installation.json` is what the next
  // start waits for.
  premier.kill('SIGKILL');
  const [code] = await once(demarre(), 'close');
  // Nobody was left to write the marker, so a second installation is due. "(())" would mean that
  // the two overlapped.
  expect([code, journal()]).toEqual([0, '()()']);
});

test('packages are installed anew when one has gone, and on another system', () => {
  const installations = (...options: string[]) => {
    writeFileSync(join(clone, 'journal'), '');
    spawnSync(process.execPath, [...options, ...commande()], { env: env() });
    // Each installation writes two characters, one bracket at each end.
    return journal().length / 2;
  };
  expect([installations(), installations()]).toEqual([1, 0]);
  // `ici` leaves the fingerprint with its `package.json`. `ailleurs` is listed but was never
  // there, so it doesn't call for an installation.
  rmSync(join(clone, 'node_modules', 'ici'), { recursive: true });
  expect(installations()).toBe(1);
  const ailleurs = `Object.defineProperty(process, 'platform', { value: 'ailleurs' })`;
  // The imported module changes `process.platform` before `demarre.mjs` reads it for the
  // fingerprint.
  expect(installations('--import', `data:text/javascript,${ailleurs}`)).toBe(1);
});

// Only root can give files away and start a process as another user.
test.runIf(process.getuid?.() === 0)(
  'an update fails where root has the packages, and old ones don’t stay',
  () => {
    const joueur = 1234;
    const demarreAvec = (options: object) =>
      spawnSync(process.execPath, commande(), { env: env(), ...options }).status;
    expect(demarreAvec({})).toBe(0);
    spawnSync('chown', ['-R', String(joueur), clone]);
    // The player owns the clone but not this folder, so entries can't be added to it or removed
    // from it.
    spawnSync('chown', ['root', join(clone, 'node_modules')]);
    // The fingerprint still matches: nothing has to be written.
    expect(demarreAvec({ uid: joueur })).toBe(0);
    // One space more changes the fingerprint. The clone itself can be written to, so an
    // installation is tried, and it fails on root's folder.
    writeFileSync(join(clone, 'package-lock.json'), '{ }');
    expect(demarreAvec({ uid: joueur })).toBe(1);
  },
);

test('what the disk refuses is told in words, any other failure with its place', () => {
  const echoue = (fichier: string, code: string) => {
    writeFileSync(join(clone, fichier), code);
    const { status, stderr } = spawnSync(process.execPath, commande(), { env: env() });
    return [status, String(stderr)];
  };
  // The dots don't match a line break, so the whole output must be one line, without a stack.
  const aUnAutre = [
    1,
    expect.stringMatching(/^Des fichiers .* autre utilisateur.* sudo chown .*\n$/),
  ];
  // An exit code of -13 arrives as 243, and 256 - 243 = 13 is the number of EACCES.
  expect(echoue('npm.mjs', `process.exit(process.argv[2] === 'ci' ? -13 : 0)`)).toEqual(aUnAutre);
  // An npm that does nothing ends with 0, so the start gets as far as `lance.mjs`.
  writeFileSync(join(clone, 'npm.mjs'), '');
  const lance = join('outils', 'lance.mjs');
  expect(echoue(lance, `throw new Error('EACCES: permission denied, open')`)).toEqual(aUnAutre);
  expect(echoue(lance, `throw new Error('ENOSPC: no space left on device, write')`)).toEqual([
    1,
    'Le disque est plein : fais de la place, puis relance le jeu.\n',
  ]);
  // An error that isn't the disk's is thrown again, and Node prints where it arose.
  expect(echoue(lance, `throw new Error('autre')`)).toEqual([
    1,
    expect.stringMatching(/lance\.mjs:1[\s\S]*autre/),
  ]);
});
