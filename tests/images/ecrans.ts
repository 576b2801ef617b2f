// Pictures of every screen: `node outils/lance.mjs tests/images/ecrans.ts`.
import { ouvreJeu } from '../outils/page';

const jeu = await ouvreJeu({
  largeur: 1280,
  hauteur: 720,
});
const { page } = jeu;
const touche = async (...codes: string[]): Promise<void> => {
  for (const code of codes) await page.keyboard.press(code);
  await page.waitForTimeout(900);
};

await jeu.photo('ecran-chargement');
await page.waitForFunction(
  () => document.getElementById('loadingOverlay')?.hidden === true,
  undefined,
  {
    timeout: 120_000,
  },
);
await page.waitForTimeout(2500);
await jeu.photo('ecran-titre');
await touche('Enter');
await page.waitForFunction(
  () => document.getElementById('title')?.style.display === 'none',
  undefined,
  {
    timeout: 120_000,
  },
);
await page.waitForTimeout(4000);
await jeu.photo('ecran-jeu');
await touche('Escape');
await jeu.photo('ecran-pause');
await touche('ArrowDown', 'ArrowDown', 'Enter');
await jeu.photo('ecran-reglages');
await touche('Escape', 'ArrowUp', 'ArrowUp', 'Enter');
await jeu.photo('ecran-quitter');
await touche('Enter');
await jeu.photo('ecran-titre-reprise');
await touche('ArrowDown', 'ArrowDown', 'Enter');
await jeu.photo('ecran-parties');
console.log(jeu.plaintes.slice(0, 20).join('\n') || 'no complaint');
await jeu.ferme();
