// First step of `npm start` and `npm test`: runs on a fresh clone, so it uses nothing but Node.
// Installs the packages when one is missing, or when they are older than the lock file or made for
// another system, then hands over. Who may not write here takes them as they are.
import { spawn, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { constants, homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { lisMemoire, peutEcrire, refusDuDisque, remplace, vit } from './fichiers.mjs';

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

/** Changes with the lock file, the system, and each package that comes or goes. */
function empreinte() {
  // npm also lists what it leaves out on this system: what counts is that nothing has gone since.
  const listes = lisMemoire(join('node_modules', '.package-lock.json'))?.packages ?? {};
  const presents = Object.keys(listes).filter((p) => existsSync(join(p, 'package.json')));
  return createHash('sha256')
    .update(readFileSync('package-lock.json'))
    .update([process.platform, process.arch, ...presents].join())
    .digest('hex');
}
const aJour = () => existsSync(marque) && readFileSync(marque, 'utf8') === empreinte();

/** Who installs packages: a start, and its npm, which outlives it by seconds when it is cut off. */
const INSTALLATION = join('.cache', 'installation.json');
/** After a power cut the same numbers may belong to others. */
const ATTENTE_MS = 120_000;

/** Two npm at a time take each other's files away. */
async function attendSonTour() {
  const occupe = () => (lisMemoire(INSTALLATION) ?? []).some(vit);
  if (!occupe()) return;
  console.log('Une autre installation se termine…');
  const fin = Date.now() + ATTENTE_MS;
  while (occupe() && Date.now() < fin) await setTimeout(200);
}

function cacheFerme() {
  const cache = process.env.npm_config_cache ?? join(homedir(), '.npm');
  return [cache, join(cache, '_cacache')].some((d) => existsSync(d) && !peutEcrire(d));
}

async function installe() {
  console.log('Installation des paquets…');
  const chemin = process.env.npm_execpath;
  const [programme, debut] = chemin ? [process.execPath, [chemin]] : ['npm', []];
  const shell = !chemin && process.platform === 'win32';
  const options = ['ci', '--no-audit', '--no-fund', '--prefer-offline', '--loglevel=error'];
  // Without a network, npm would wait for more than a minute before it says so.
  options.push('--fetch-retry-mintimeout=1000', '--fetch-retry-maxtimeout=10000');
  // Some networks accept every demand and never answer: npm would wait as long for each package.
  const ping = spawnSync(programme, [...debut, 'ping'], { shell, timeout: 10_000 });
  if (ping.error?.code === 'ETIMEDOUT') {
    console.log('Le registre npm ne répond pas : recherche dans le cache…');
    options.push('--offline');
  }
  await attendSonTour();
  if (aJour()) return;
  const npm = spawn(programme, [...debut, ...options], { shell, stdio: 'inherit' });
  try {
    remplace(INSTALLATION, JSON.stringify([process.pid, npm.pid]));
  } catch (e) {
    npm.kill();
    throw e;
  }
  const [code] = await once(npm, 'close').catch(() => [1]);
  if (code === 0) remplace(marque, empreinte());
  rmSync(INSTALLATION, { force: true });
  if (code !== 0) {
    // npm ends with the number of what the system has refused, below zero: one byte of it arrives. For
    // its own cache it only ends badly.
    const refus = cacheFerme()
      ? 'EACCES'
      : Object.entries(constants.errno).find(([, numero]) => numero === 256 - code)?.[0];
    console.error(
      refusDuDisque({ message: refus ?? '' }) ||
        'Les paquets n’ont pas pu être installés : il faut le registre npm, ou un cache npm qui les contient.',
    );
    process.exit(1);
  }
}

try {
  if (!aJour() && (!existsSync(marque) || peutEcrire('.'))) await installe();
  await import('./lance.mjs');
} catch (e) {
  const refus = refusDuDisque(e);
  if (!refus) throw e;
  console.error(refus);
  process.exit(1);
}
