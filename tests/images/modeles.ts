// Pictures of the models under the night light: `node outils/lance.mjs tests/images/modeles.ts sapin`.
// They land in `.cache/images/`.
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { chromium } from 'playwright-core';
import { rolldown } from 'rolldown';
import { trouveChromium } from '../../shell/chromium';
import type { Prise } from './modeles-page';

const SUJETS: Record<string, Prise> = {
  lugeur: {
    fichier: 'lugeur',
    vues: [
      [
        [0, 2.4, -5],
        [0, 0.55, 0],
      ],
      [
        [2.2, 1.2, -2.6],
        [0, 0.55, -0.1],
      ],
      [
        [3.2, 0.9, 0.4],
        [0, 0.5, 0],
      ],
      [
        [-1.8, 1.3, 2.6],
        [0, 0.55, 0],
      ],
    ],
  },
  bras: {
    fichier: 'lugeur',
    bras: 1,
    vues: [
      [
        [0.6, 1.6, -3.6],
        [0, 0.6, 0],
      ],
      [
        [-1.2, 1.3, 3.2],
        [0, 0.6, 0],
      ],
    ],
  },
  luge: {
    fichier: 'custom/luge-v2.glb',
    echelle: 1.3,
    vues: [
      [
        [-2.2, 1.3, 1.3],
        [0, 0.15, 0],
      ],
      [
        [2, 0.9, 1.5],
        [0, 0.15, 0],
      ],
    ],
  },
  sapin: {
    fichier: 'game/trees/sapin.glb',
    echelle: 4.3,
    vues: [
      [
        [8, 2.5, 12],
        [0, 2.7, 0],
      ],
      [
        [-12, 6, -6],
        [0, 2.7, 0],
      ],
    ],
  },
  chalet: {
    fichier: 'custom/Chalets/Chalet-02.glb',
    vues: [
      [
        [14, 6, 19],
        [0, 3.6, 0],
      ],
      [
        [-16, 9, -15],
        [0, 3.6, 0],
      ],
    ],
  },
  arche: {
    fichier: 'custom/arche-depart.glb',
    echelle: 79.5,
    vues: [
      [
        [-30, 5, 4],
        [0, 5, 0],
      ],
      [
        [20, 9, -14],
        [0, 5, 0],
      ],
    ],
  },
};

const lot = await rolldown({ input: 'tests/images/modeles-page.ts', logLevel: 'silent' });
const { output } = await lot.generate({ format: 'iife', codeSplitting: false });
await lot.close();

const navigateur = await chromium.launch({
  executablePath: trouveChromium(),
  args: ['--use-angle=swiftshader', '--enable-unsafe-swiftshader', '--ignore-gpu-blocklist'],
});
const page = await navigateur.newPage({ viewport: { width: 800, height: 600 } });
page.on('pageerror', (e) => console.error(e));
page.on('console', (m) => /error|warning/.test(m.type()) && console.error(m.text()));
await page.route('https://apercu.test/**', async (route) => {
  const chemin = decodeURIComponent(new URL(route.request().url()).pathname);
  if (chemin === '/') return route.fulfill({ contentType: 'text/html', body: '<!doctype html>' });
  const fichier = `en-ligne${chemin}`;
  if (!existsSync(fichier)) return route.fulfill({ status: 404 });
  return route.fulfill({ body: readFileSync(fichier) });
});
await page.goto('https://apercu.test/');
await page.addScriptTag({ content: output[0].code });
mkdirSync('.cache/images', { recursive: true });
const choix = process.argv.slice(2);
for (const [nom, sujet] of Object.entries(SUJETS)) {
  if (choix.length && !choix.includes(nom)) continue;
  const images = await page.evaluate(
    (prise) =>
      (window as unknown as { photographie(p: Prise): Promise<string[]> }).photographie(prise),
    sujet,
  );
  images.forEach((image, i) => {
    writeFileSync(`.cache/images/${nom}-${i + 1}.png`, Buffer.from(image.split(',')[1], 'base64'));
  });
}
await navigateur.close();
