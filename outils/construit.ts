// Builds the page's scripts into en-ligne/build/. The page itself is written by hand and served
// as it stands, so it is never given to the build.
import { existsSync, rmSync } from 'node:fs';
import { build, type InlineConfig } from 'vite';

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

export async function construit(): Promise<void> {
  videConstruction();
  for (const script of SCRIPTS) {
    if (existsSync(script.entree)) await build(reglagesVite(script));
  }
}
