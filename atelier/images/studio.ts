// A blank page over the game folder, in an installed Chromium: pictures are rendered there from the
// game's own models. What it makes is committed, since a fresh clone may have no browser yet.
import { existsSync, readFileSync } from 'node:fs';
import { chromium, type Page } from 'playwright-core';
import { rolldown } from 'rolldown';
import { trouveChromium } from '../../shell/chromium';

export interface Studio {
  page: Page;
  ferme(): Promise<void>;
}

/** Opens the page and runs a TypeScript file in it. */
export async function ouvreStudio(script: string, width: number, height: number): Promise<Studio> {
  const lot = await rolldown({ input: script, logLevel: 'silent' });
  const { output } = await lot.generate({ format: 'iife', codeSplitting: false });
  await lot.close();
  const navigateur = await chromium.launch({
    executablePath: trouveChromium(),
    args: ['--use-angle=swiftshader', '--enable-unsafe-swiftshader', '--ignore-gpu-blocklist'],
  });
  const page = await navigateur.newPage({ viewport: { width, height } });
  page.on('pageerror', (e) => console.error(e));
  page.on('console', (m) => /error|warning/.test(m.type()) && console.error(m.text()));
  await page.route('https://studio.test/**', (route) => {
    const chemin = decodeURIComponent(new URL(route.request().url()).pathname);
    if (chemin === '/') return route.fulfill({ contentType: 'text/html', body: '<!doctype html>' });
    const fichier = `en-ligne${chemin}`;
    if (!existsSync(fichier)) return route.fulfill({ status: 404 });
    return route.fulfill({ body: readFileSync(fichier) });
  });
  await page.goto('https://studio.test/');
  await page.addScriptTag({ content: output[0].code });
  return { page, ferme: () => navigateur.close() };
}

/** Bytes of a picture that the page hands over as a data address. */
export const octetsImage = (adresse: string) => Buffer.from(adresse.split(',')[1], 'base64');
