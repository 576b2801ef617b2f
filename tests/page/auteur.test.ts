// An author at work on the local server: his buttons, his keys, what they keep on his disk.
import { mkdtempSync, readdirSync, readFileSync, rmSync, symlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { expect, test, vi } from 'vitest';
import { ouvreServeur } from '../../shell/serveur';
import { ouvreJeu } from '../outils/page';

test('an author looks around and keeps what he sees', async () => {
  const projet = mkdtempSync(join(tmpdir(), 'crivane-'));
  symlinkSync(resolve('en-ligne'), join(projet, 'en-ligne'));
  const serveur = await ouvreServeur(join(projet, 'en-ligne'));
  const jeu = await ouvreJeu({ chemin: 'absent' });
  const { page } = jeu;
  try {
    await jeu.contexte.unroute('**/*');
    await page.goto(`${serveur.adresse}?vue=porte`);
    const journal = join(projet, 'captures', 'journal.log');
    await vi.waitFor(() => expect(readFileSync(journal, 'utf8')).toContain('[vue] porte'), {
      timeout: 150_000,
      interval: 500,
    });
    expect(await page.locator('.boutonAuteur:visible').count()).toBeGreaterThan(1);
    await page.locator('#auteurJour').click();
    await expect.poll(() => page.locator('#auteurJour').textContent()).toBe('🌙');

    await page.mouse.move(480, 300);
    await page.keyboard.press('t');
    await expect.poll(() => page.locator('.crMsg').textContent()).toContain('LE TERRAIN');
    await page.keyboard.press('F4');
    const captures = (): string => readdirSync(join(projet, 'captures')).join();
    await vi.waitFor(() => expect(captures()).toMatch(/cap001-.*-2500m-0kmh\.png/), 20_000);

    // Each file of commands has loaded, and no name is taken twice.
    expect(await page.evaluate(() => '__M' in globalThis)).toBe(true);
    expect(jeu.plaintes.filter((p) => p.startsWith('pageerror'))).toEqual([]);
  } finally {
    await jeu.ferme();
    serveur.ferme();
    rmSync(projet, { recursive: true });
  }
});
