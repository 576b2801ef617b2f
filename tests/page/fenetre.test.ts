// What a page inside the game's window can't do.
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { trouveChromium } from '../../shell/chromium';
import { metLeJeu } from '../../shell/fenetre-chromium';
import { ouvreFil } from '../../shell/fil-chromium';
import { type Jeu, ouvreJeu } from '../outils/page';

interface Page {
  targetId: string;
  type: string;
  title: string;
}

let jeu: Jeu;
beforeAll(async () => {
  jeu = await ouvreJeu({ chemin: 'assets/img/Favicon.png' });
});
// If the opening fails, `jeu` is still undefined and the `?.` lets the first error stand alone.
afterAll(() => jeu?.ferme());

test('a link to the outside leaves the page where it is', async () => {
  const avant = jeu.page.url();
  await jeu.page.evaluate(() => {
    location.href = 'https://exemple.fr/';
  });
  // Leaving a page takes a moment, so an address read at once would prove nothing.
  await jeu.page.waitForTimeout(300);
  expect(jeu.page.url()).toBe(avant);
});

test('only files of the game folder are answered', async () => {
  const statuts = await jeu.page.evaluate(async () => {
    const statut = (adresse: string, method = 'GET') =>
      fetch(adresse, { method }).then((r) => r.status);
    // A query is ignored, a folder isn't a file, and POST is refused. The encoded slash keeps the
    // browser from resolving `..` itself, so the path arrives as written.
    return [
      await statut('/index.html?v=3'),
      await statut('/assets'),
      await statut('/..%2Fpackage.json'),
      await statut('/index.html', 'POST'),
    ];
  });
  expect(statuts).toEqual([200, 404, 400, 405]);
});

test("the player's window: game, keys, full screen by gamepad, a single page, and its end", async () => {
  const dossier = mkdtempSync(join(tmpdir(), 'crivane-'));
  // The page reports through its title, which the list of targets shows. `perdue` is true when the
  // default was prevented. The title is set after full screen is granted without a gesture, so
  // `404,true,false` proves that as well.
  const essai = `<script>
    const perdue = (key) => !dispatchEvent(new KeyboardEvent('keydown', { key, cancelable: true }));
    const sansGeste = () => document.documentElement.requestFullscreen();
    fetch('absent').then(({ status }) => sansGeste().then(() => {
      document.title = [status, perdue('F5'), perdue('f')];
    }));
  </script>`;
  writeFileSync(join(dossier, 'index.html'), essai);
  const profil = `--user-data-dir=${join(dossier, 'profil')}`;
  const fil = ouvreFil(trouveChromium()!, ['--headless', '--no-sandbox', profil, 'about:blank']);
  const pages = async () => {
    const { targetInfos } = (await fil.demande('Target.getTargets')) as { targetInfos: Page[] };
    return targetInfos.filter(({ type }) => type === 'page');
  };
  // One entry, compared with the whole list: a second page fails the test as much as a wrong
  // title.
  const seule = [expect.objectContaining({ title: '404,true,false' })];

  expect(await metLeJeu(fil, dossier)).toBe(true);
  await vi.waitFor(async () => expect(await pages()).toEqual(seule), 10_000);
  await fil.demande('Target.createTarget', { url: 'https://exemple.fr/' });
  await vi.waitFor(async () => expect(await pages()).toEqual(seule), 10_000);
  const [{ targetId }] = await pages();
  // Not awaited: closing the last page ends the browser, which may be gone before it answers. The
  // exit code below tells how it ended.
  fil.demande('Target.closeTarget', { targetId });
  expect((await fil.fin).code).toBe(0);
  rmSync(dossier, { recursive: true });
});
