// `npm test`: types, style, laws, then journeys through the page. Its last line counts them.
import { spawnSync } from 'node:child_process';
import { mkdirSync, readFileSync, rmSync } from 'node:fs';
import { fabriqueTout } from '../atelier/atelier';
import { assureChromium } from '../shell/chromium';
import { construit } from './construit';

const RESULTAT = '.cache/essais.json';

interface Compte {
  numPassedTests: number;
  numFailedTests: number;
}

function lance(nom: string, args: string[]): boolean {
  console.log(`\n— ${nom}`);
  return spawnSync(process.execPath, args, { stdio: 'inherit' }).status === 0;
}

/** Passed tests, and what failed: tests, or whole steps. */
async function essaie(): Promise<[number, number]> {
  assureChromium();
  await fabriqueTout();
  await construit();

  mkdirSync('.cache', { recursive: true });
  rmSync(RESULTAT, { force: true });
  const etapes = [
    lance('Types', ['node_modules/typescript/bin/tsc']),
    lance('Style', ['node_modules/@biomejs/biome/bin/biome', 'check', '--error-on-warnings', '.']),
    lance('Tests', [
      'node_modules/vitest/vitest.mjs',
      'run',
      '--reporter=default',
      '--reporter=json',
      `--outputFile.json=${RESULTAT}`,
      ...process.argv.slice(2),
    ]),
  ];
  const compte = JSON.parse(readFileSync(RESULTAT, 'utf8')) as Compte;
  // A file that can't be loaded fails without a failed test in it.
  const echecs = etapes.filter((ok) => !ok).length;
  return [compte.numPassedTests, Math.max(compte.numFailedTests, echecs)];
}

const [reussis, rates] = await essaie().catch((e: unknown): [number, number] => {
  console.error(e instanceof Error ? e.message : e);
  return [0, 1];
});
console.log(`\n${reussis} passed, ${rates} failed`);
process.exitCode = rates ? 1 : 0;
