// An author at work on the local server: his buttons, his keys, what they keep on his disk.
import { cpSync, mkdtempSync, readdirSync, readFileSync, rmSync, symlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { expect, test, vi } from 'vitest';
import { ouvreServeur } from '../../shell/serveur';
import { MAP_FILE } from '../../world/objets/fichier-montagne';
import { ouvreJeu } from '../outils/page';

/** Presses the editor's button, which sleeps. As text: the tests' own build rewrites imports. */
const EDITEUR = `import(new URL('build/part-editeur.js', location.href).href)
  .then(({ editeurBascule }) => editeurBascule(document.createElement('button')))`;

test('an author looks around, places a chalet, and keeps what he sees', async () => {
  const projet = mkdtempSync(join(tmpdir(), 'crivane-'));
  const racine = join(projet, 'en-ligne');
  // The save below writes into this folder, so it is a true copy. The rest is only linked, and the
  // author's own mountain file stays as it is.
  cpSync('en-ligne/edits', join(racine, 'edits'), { recursive: true });
  for (const nom of readdirSync('en-ligne')) {
    // A relative target would be looked up from the folder that holds the link, hence the absolute
    // path.
    if (nom !== 'edits') symlinkSync(resolve('en-ligne', nom), join(racine, nom));
  }
  const montagne = (): string[] =>
    readFileSync(join(racine, 'edits', MAP_FILE), 'utf8').split('\n');
  const serveur = await ouvreServeur(racine);
  const jeu = await ouvreJeu({ chemin: 'absent' });
  const { page } = jeu;
  try {
    // Routes set for this pattern would answer in the server's place, so they go before the page
    // is loaded.
    await jeu.contexte.unroute('**/*');
    await page.goto(`${serveur.adresse}?vue=porte`);
    const journal = join(projet, 'captures', 'journal.log');
    // Until the journal exists, reading it throws, which counts as one more failed try and not as
    // the end of the test.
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
    await vi.waitFor(() => expect(captures()).toMatch(/cap001-.*-2500m-0kmh\.png/), 120_000);

    // One panel at a time, and what it sets is kept.
    await page.locator('[aria-label="Palette"]').click();
    await page.locator('[aria-label="Lumière & effets"]').click();
    expect(await page.locator('.hudPanel:visible').count()).toBe(1);
    await page.locator('#lpNeigeVar').click();
    expect(await page.evaluate(() => localStorage['crivane.prefs'])).toContain(
      '"lpNeigeVar":false',
    );
    // The first press leaves one button of the several counted above.
    await page.keyboard.press('u');
    expect(await page.locator('.boutonAuteur:visible').count()).toBe(1);
    await page.keyboard.press('u');
    await page.keyboard.press('F9');
    await expect.poll(() => page.locator('.lil-root').isVisible()).toBe(true);
    await page.keyboard.press('F9');
    // A second click on the same button closes its panel, so neither kind of panel is left over
    // the view.
    await page.locator('[aria-label="Lumière & effets"]').click();
    expect(await page.locator('.hudPanel:visible, .lil-root:visible').count()).toBe(0);

    await page.evaluate(EDITEUR);
    const panneau = page.locator('#editeur');
    await panneau.getByText('🪨 Chalet-01', { exact: true }).click();
    await page.mouse.click(330, 330);
    await expect.poll(() => panneau.innerText()).toContain('Sélection\u00a0: Chalets/Chalet-01');
    await page.keyboard.press(']');
    await expect.poll(() => panneau.innerText()).toContain('rot 5°');
    // Read after the chalet is placed and turned: had either step already written to the file, its
    // line would be missing from the comparison below.
    const avant = montagne();
    // Must be set before the click: without a listener Playwright dismisses the question, and with
    // one the name it proposes is kept.
    page.once('dialog', (question) => void question.accept(question.defaultValue()));
    await panneau.getByText('💾 Sauver').click();
    await expect
      .poll(() => page.locator('#editeurMot').innerText())
      .toMatch(new RegExp(`^Sauvegardé\\s: ${MAP_FILE}$`));
    // Only lines that were not there before remain: the date and the one new object. Had the save
    // reordered fields or rounded numbers elsewhere, more lines would show.
    expect(montagne().filter((ligne) => !avant.includes(ligne))).toEqual([
      expect.stringContaining('savedAt'),
      expect.stringContaining('"t":"glb:Chalets/Chalet-01.glb"'),
    ]);
    // The same call as before, which now puts the editor away.
    await page.evaluate(EDITEUR);
    expect(await panneau.isVisible()).toBe(false);

    await page.keyboard.press('o');
    const pinceau = page.locator('#pinceauRochePanneau');
    await expect.poll(() => pinceau.isVisible()).toBe(true);
    await page.mouse.move(480, 420);
    await page.mouse.wheel(0, -100);
    await expect.poll(() => pinceau.innerText()).toContain('3.25 m');

    // Each file of commands has loaded, and no name is taken twice.
    expect(await page.evaluate(() => '__M' in globalThis)).toBe(true);
    expect(jeu.plaintes.filter((p) => p.startsWith('pageerror'))).toEqual([]);
  } finally {
    // Page first, then the server it talks to, then the folder that the server writes in. Removing
    // the folder takes away the links, not what they point to.
    await jeu.ferme();
    serveur.ferme();
    rmSync(projet, { recursive: true });
  }
});

test('a second tab says that the game is open, and writes nothing', async () => {
  const jeu = await ouvreJeu({ auteur: true });
  try {
    const autre = await jeu.contexte.newPage();
    // Runs before the page's own scripts, at each load and so after the reload too. A write stores
    // nothing and changes the title instead, which the test can read.
    await autre.addInitScript(() => {
      Storage.prototype.setItem = () => {
        document.title = 'Écrit';
      };
    });
    await autre.goto(jeu.page.url());
    await autre.getByText('Crivane est déjà ouvert.').waitFor();
    // A write that must not happen can't be polled for, so it gets a second in which to show.
    await autre.waitForTimeout(1000);
    expect(await autre.title()).toMatch(/^Crivane/);
    // With the first tab gone, the same page must write. This also proves that the changed title
    // would have betrayed a write earlier.
    await jeu.page.close();
    await autre.reload();
    await expect.poll(() => autre.title(), { timeout: 60_000 }).toBe('Écrit');
  } finally {
    await jeu.ferme();
  }
});
