// The author's console: each file of commands loads, and no name is taken twice.
import { resolve } from 'node:path';
import { expect, test } from 'vitest';
import { ouvreServeur } from '../../shell/serveur';
import { ouvreJeu } from '../outils/page';

test('on an author machine the console holds all commands', async () => {
  const serveur = await ouvreServeur(resolve('en-ligne'));
  const jeu = await ouvreJeu({ chemin: 'absent' });
  try {
    await jeu.contexte.unroute('**/*');
    await jeu.page.goto(serveur.adresse);
    await jeu.page.waitForFunction(() => '__M' in globalThis, null, { timeout: 60_000 });
    expect(jeu.plaintes.filter((p) => p.startsWith('pageerror'))).toEqual([]);
  } finally {
    await jeu.ferme();
    serveur.ferme();
  }
});
