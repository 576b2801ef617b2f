// Builds the page's scripts into en-ligne/build/. The page itself is written by hand and served
// as it stands, so it is never given to the build.
import { existsSync } from 'node:fs';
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

export function reglagesVite({ entree, sortie, format }: Script): InlineConfig {
  return {
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    base: './',
    build: {
      outDir: 'en-ligne/build',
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
        },
      },
    },
  };
}

export async function construit(): Promise<void> {
  for (const script of SCRIPTS) {
    if (existsSync(script.entree)) await build(reglagesVite(script));
  }
}
