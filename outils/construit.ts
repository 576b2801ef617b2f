// Builds the page's scripts into en-ligne/build/. The page itself is written by hand and served
// as it stands, so it is never given to the build.
import { existsSync, readdirSync, rmSync } from 'node:fs';
import { join, relative } from 'node:path';
import type { InlineConfig, Rolldown } from 'vite';
import { entiers, inchanges, lisMemoire, remplace, sommes } from './fichiers.mjs';

interface Script {
  entree: string;
  sortie: string;
  format: 'es' | 'iife';
}

/** The guard and the snowfall must run even when the game module cannot: ordinary scripts. */
export const SCRIPTS: Script[] = [
  { entree: 'game/demarrage/garde-demarrage.ts', sortie: 'garde-demarrage', format: 'iife' },
  { entree: 'ui/ecrans/titre-neige.ts', sortie: 'titre-neige', format: 'iife' },
  { entree: 'game/demarrage/jeu.ts', sortie: 'game', format: 'es' },
];

const DOSSIER = 'en-ligne/build';

/** Parts of an earlier build would stay for good: their names change with what they hold. */
export function videConstruction(): void {
  rmSync(DOSSIER, { recursive: true, force: true });
}

export function reglagesVite({ entree, sortie, format }: Script): InlineConfig {
  return {
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    base: './',
    // The package's older form needs helpers that the authors' parts use too: players would load one
    // more file for them.
    resolve: { alias: { 'stats.js': 'stats.js/src/Stats.js' } },
    build: {
      outDir: DOSSIER,
      emptyOutDir: false,
      target: 'es2022',
      sourcemap: true,
      chunkSizeWarningLimit: 4000,
      rolldownOptions: {
        input: entree,
        output: {
          format,
          entryFileNames: `${sortie}.js`,
          chunkFileNames: 'part-[name].js',
          // What a player needs stays one file, however many commands of the author's share it.
          codeSplitting: format === 'es' && { groups: [{ name: 'jeu', tags: ['$initial'] }] },
        },
      },
    },
  };
}

interface Construction {
  /** All files that the scripts are made of. */
  sources: Record<string, string>;
  tailles: Record<string, number>;
}

/**
 * Builds the page where something changed. Each script takes its old one's place when all are ready:
 * a game that is just starting in another window finds every one of them.
 */
export async function construit(): Promise<void> {
  const memoire = '.cache/page.json';
  const connue = lisMemoire(memoire) as Construction | null;
  if (connue && entiers(connue.tailles) && inchanges(connue.sources)) return;

  const { build } = await import('vite');
  const lues = new Set(['package-lock.json', 'outils/construit.ts']);
  const faits = new Map<string, Buffer>();
  for (const script of SCRIPTS) {
    const reglages = reglagesVite(script);
    const note = {
      name: 'sources',
      buildEnd(this: Rolldown.PluginContext) {
        for (const id of this.getModuleIds()) if (existsSync(id)) lues.add(relative('.', id));
      },
    };
    const lots = await build({
      ...reglages,
      build: { ...reglages.build, write: false },
      plugins: [note],
    });
    for (const f of (lots as Rolldown.RolldownOutput).output) {
      faits.set(f.fileName, Buffer.from(f.type === 'chunk' ? f.code : f.source));
    }
  }

  const tailles: Construction['tailles'] = {};
  for (const [nom, octets] of faits) {
    remplace(join(DOSSIER, nom), octets);
    tailles[join(DOSSIER, nom)] = octets.length;
  }
  // Another start may be writing beside this one, or clearing up just now.
  const restes = readdirSync(DOSSIER).filter((nom) => !faits.has(nom) && !nom.endsWith('.partiel'));
  for (const nom of restes) rmSync(join(DOSSIER, nom), { force: true });
  remplace(memoire, JSON.stringify({ sources: sommes([...lues]), tailles }));
}
