// Pictures of every screen: `node outils/lance.mjs tests/images/ecrans.ts`.
import { vaA } from '../outils/menus';
import { ouvreJeu } from '../outils/page';
import { attendTitre, type ConsoleJeu } from '../outils/partie';

declare const __M: ConsoleJeu & { objets(type: string): { u: number; v: number }[] };

const jeu = await ouvreJeu({
  largeur: 1280,
  hauteur: 720,
});
const { page } = jeu;
const touche = async (...codes: string[]): Promise<void> => {
  for (const code of codes) await page.keyboard.press(code);
  await page.waitForTimeout(900);
};
/** Goes to the line of a menu that says this, and presses it. */
const ouvreLigne = async (texte: string): Promise<void> => {
  await vaA(page, texte);
  await touche('Enter');
};

await jeu.photo('ecran-chargement');
await attendTitre(page);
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
await touche('m');
await jeu.photo('ecran-plan');
await touche('m');

/** Straight down the first slope, until a question or the arrival stops the ride. */
const descend = () =>
  page.evaluate(() => {
    const [{ u, v }] = __M.objets('arche-depart');
    __M.setYaw((Math.atan2(u - 0.5, v - 0.5) * 180) / Math.PI);
    __M.setPump(1);
    const ferme = (id: string) => document.getElementById(id)?.style.display === 'none';
    while (ferme('raceAgain') && ferme('arrivalPanel')) __M.step(60);
    __M.setPump(null);
  });
await descend();
await jeu.photo('ecran-question');
await touche('Enter');
await descend();
await jeu.photo('ecran-arrivee');
await touche('Enter');
await page.waitForTimeout(2500);
await touche('Escape');
await jeu.photo('ecran-pause');
await ouvreLigne('Réglages');
await jeu.photo('ecran-reglages');
await page.locator('#pause [data-act=settingsBack]').click();
await page.locator('#pause [data-act=records]').click();
await jeu.photo('ecran-statistiques');
await touche('Escape');
await ouvreLigne('Quitter');
await jeu.photo('ecran-quitter');
await touche('Enter');
await jeu.photo('ecran-titre-reprise');
await ouvreLigne('Comment jouer');
await jeu.photo('ecran-aide');
await touche('Enter');
await ouvreLigne('mes parties');
await jeu.photo('ecran-parties');
console.log(jeu.plaintes.slice(0, 20).join('\n') || 'no complaint');
await jeu.ferme();
