// First step of `npm start` and `npm test`: runs on a fresh clone, so it uses nothing but Node.
// Installs the packages when they are missing or older than the lock file, then hands over. Who may
// not write here takes them as they are.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { peutEcrire } from './fichiers.mjs';

process.chdir(dirname(dirname(fileURLToPath(import.meta.url))));

const [majeure, mineure] = process.versions.node.split('.').map(Number);
const convient =
  majeure > 22 || (majeure === 22 && mineure >= 12) || (majeure === 20 && mineure >= 19);
if (!convient) {
  console.error(
    `Il faut Node 20.19 ou plus récent, ou 22.12 ou plus récent. Ici : ${process.version}.`,
  );
  process.exit(1);
}

const marque = join('node_modules', '.crivane-paquets');
const voulue = createHash('sha256').update(readFileSync('package-lock.json')).digest('hex');
const presents = existsSync(marque);
const aJour = presents && readFileSync(marque, 'utf8') === voulue;
if (!aJour && (!presents || peutEcrire('node_modules'))) {
  console.log('Installation des paquets…');
  const chemin = process.env.npm_execpath;
  const [programme, debut] = chemin ? [process.execPath, [chemin]] : ['npm', []];
  const npm = (args, reste) =>
    spawnSync(programme, [...debut, ...args], {
      shell: !chemin && process.platform === 'win32',
      ...reste,
    });
  const options = ['ci', '--no-audit', '--no-fund', '--prefer-offline', '--loglevel=error'];
  // Without a network, npm would wait for more than a minute before it says so.
  options.push('--fetch-retry-mintimeout=1000', '--fetch-retry-maxtimeout=10000');
  // Some networks accept every demand and never answer: npm would wait as long for each package.
  if (npm(['ping'], { timeout: 10_000 }).error?.code === 'ETIMEDOUT') {
    console.log('Le registre npm ne répond pas : recherche dans le cache…');
    options.push('--offline');
  }
  const { status } = npm(options, { stdio: 'inherit' });
  if (status !== 0) {
    console.error(
      'Les paquets n’ont pas pu être installés : il faut le registre npm, ou un cache npm qui les contient.',
    );
    process.exit(1);
  }
  mkdirSync(dirname(marque), { recursive: true });
  writeFileSync(marque, voulue);
}

await import('./lance.mjs');
