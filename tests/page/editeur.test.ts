// An author places a chalet with his mouse, saves, and finds it again: the editor, switched on alone.
import { cpSync, mkdtempSync, readdirSync, readFileSync, rmSync, symlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { expect, test, vi } from 'vitest';
import { ouvreServeur } from '../../shell/serveur';
import { MAP_FILE } from '../../world/objets/fichier-montagne';
import { ouvreJeu } from '../outils/page';
import { nouvellePartie } from '../outils/partie';

/**
 * Lives in the page, not in this process: the declaration gives its type to the callback below,
 * which the browser runs.
 */
declare const __M: { objets(type: string): { u: number; v: number; y: number }[] };

/** Presses the editor's button, which the game leaves out. As text: the tests' own build rewrites imports. */
const BASCULE = `import(new URL('build/part-editeur.js', location.href).href)
  .then(({ editeurBascule }) => editeurBascule(document.createElement('button')))`;

test('a chalet that an author has placed is one line of the mountain, and stands after a reload', async () => {
  const projet = mkdtempSync(join(tmpdir(), 'crivane-'));
  const racine = join(projet, 'en-ligne');
  // Saving rewrites the map, so `edits` is a true copy; the rest is linked, which spares copying
  // the whole game and still serves the current files.
  cpSync('en-ligne/edits', join(racine, 'edits'), { recursive: true });
  for (const nom of readdirSync('en-ligne')) {
    if (nom !== 'edits') symlinkSync(resolve('en-ligne', nom), join(racine, nom));
  }
  // Reads the disk anew at each call, so the same function gives the lines before and after the
  // save.
  const lignes = (): string[] => readFileSync(join(racine, 'edits', MAP_FILE), 'utf8').split('\n');
  const avant = lignes();
  const serveur = await ouvreServeur(racine);
  const jeu = await ouvreJeu({ chemin: 'absent' });
  const { page } = jeu;
  try {
    // Takes the catch-all route off the context, so that requests go to the server on the
    // temporary folder.
    await jeu.contexte.unroute('**/*');
    await page.goto(serveur.adresse);
    await nouvellePartie(page);
    await page.evaluate(BASCULE);
    const panneau = page.locator('#editeur');
    await panneau.getByText('🪨 Chalet-01', { exact: true }).click();
    // Off the fire, and out of the panel's way.
    await page.mouse.click(330, 330);
    await expect.poll(() => panneau.innerText()).toContain('Sélection : Chalets/Chalet-01');
    await page.keyboard.press(']');
    await expect.poll(() => panneau.innerText()).toContain('rot 5°');
    if (process.env.PHOTO) await jeu.photo('editeur');

    // Must be set before the click: Playwright dismisses a dialog that nobody listens for.
    page.once('dialog', (question) => void question.accept());
    await panneau.getByText('💾 Sauver').click();
    await expect
      .poll(() => page.locator('#editeurMot').innerText())
      .toBe(`Sauvegardé : ${MAP_FILE}`);
    const apres = lignes();
    const neuves = apres.filter((l) => !avant.includes(l));
    // The save replaces the `savedAt` line and adds one for the chalet: 100 lines before would
    // give 101 after, 2 of them new. Filtering keeps the file's order, so the chalet is second.
    expect(neuves).toHaveLength(2);
    expect(neuves[0]).toContain('savedAt');
    expect(apres).toHaveLength(avant.length + 1);
    // An entry of a list may end in a comma, which JSON.parse would refuse.
    const { u, v } = JSON.parse(neuves[1].replace(/,$/, ''));

    await page.reload();
    await nouvellePartie(page);
    await vi.waitFor(
      async () =>
        expect(await page.evaluate(() => __M.objets('Chalet-01'))).toContainEqual(
          expect.objectContaining({ u: expect.closeTo(u, 5), v: expect.closeTo(v, 5) }),
        ),
      { timeout: 60_000, interval: 500 },
    );
    if (process.env.PHOTO) await jeu.photo('editeur-apres');
    expect(jeu.plaintes.filter((p) => p.startsWith('pageerror'))).toEqual([]);
  } finally {
    // Browser and server end before their folder is deleted.
    await jeu.ferme();
    serveur.ferme();
    rmSync(projet, { recursive: true });
  }
});
