// What a player waits for before his window opens, and what the launcher holds while he plays: a real
// `npm start`, whose browser draws out of sight.
import { execFileSync, spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { chromium } from 'playwright-core';
import { programmePresent } from '../../outils/electron';
import { trouveChromium } from '../../shell/chromium';
import { attendTitre } from './partie';

/**
 * Goes unquoted into the shell line below, so that the shell splits it into separate arguments.
 */
const CACHE = '--headless=new --use-angle=swiftshader --ignore-gpu-blocklist';

/** Seconds to the window with nothing to build, and megabytes; null where Electron draws the game. */
export async function mesureLanceur(): Promise<{ fenetreS: number; mo: number } | null> {
  if (programmePresent() || process.platform !== 'linux') return null;
  const dossier = mkdtempSync(join(tmpdir(), 'crivane-lanceur-'));
  const [navigateur, lanceur] = ['navigateur', 'lanceur'].map((f) => join(dossier, f));
  // `$PPID` is the process that started this script, whose memory is read later; `exec` then puts
  // the browser in the script's own place.
  const lignes = [
    '#!/bin/sh',
    `echo $PPID > ${lanceur}`,
    'unset DISPLAY',
    `exec "${trouveChromium()}" ${CACHE} --remote-debugging-port=0 "$@"`,
  ];
  writeFileSync(navigateur, lignes.join('\n'), { mode: 0o755 });
  // A `DISPLAY` already set wins over `:0`; the last two keys win over the environment.
  const env = {
    DISPLAY: ':0',
    ...process.env,
    XDG_DATA_HOME: dossier,
    CRIVANE_NAVIGATEUR: navigateur,
  };
  // Prepared before the clock starts, so that building doesn't count.
  spawnSync(process.execPath, ['outils/demarre.mjs', 'outils/prepare.ts'], {
    env,
    stdio: 'inherit',
  });

  const debut = performance.now();
  const fini = once(spawn('npm', ['start'], { env, stdio: 'ignore' }), 'close');
  const port = join(dossier, 'crivane', 'fenetre', 'DevToolsActivePort');
  // The file can exist before its port is written, so an empty one is waited out too.
  while (!existsSync(port) || !readFileSync(port).length) await setTimeout(20);
  // `parseInt` stops at the end of the first line, which holds the port.
  const adresse = `http://127.0.0.1:${Number.parseInt(readFileSync(port, 'utf8'), 10)}`;
  while (!(await (await fetch(`${adresse}/json`)).text()).includes('Crivane')) await setTimeout(20);
  const fenetreS = (performance.now() - debut) / 1000;

  const fil = await chromium.connectOverCDP(adresse);
  await attendTitre(fil.contexts()[0].pages()[0]);
  const pid = readFileSync(lanceur, 'utf8').trim();
  // `ps` gives resident kilobytes of that one process, without its children: 204800 becomes 200.
  const mo = Number(execFileSync('ps', ['-o', 'rss=', '-p', pid])) / 1024;
  // Closing the browser lets `npm start` end; the folder is removed only after that.
  await (await fil.newBrowserCDPSession()).send('Browser.close');
  await fini;
  rmSync(dossier, { recursive: true, force: true, maxRetries: 9, retryDelay: 200 });
  return { fenetreS, mo };
}
