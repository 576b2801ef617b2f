// Pictures of every screen: `node outils/lance.mjs tests/images/ecrans.ts`.
// At other sizes and with texts enlarged it leaves the mountain out, which is fast; `manette` plugs a
// gamepad in: `node outils/lance.mjs tests/images/ecrans.ts manette 640x360 1024x576@1.5`.
import { vaA } from '../outils/menus';
import { ouvreJeu } from '../outils/page';
import { attendTitre, type ConsoleJeu } from '../outils/partie';

declare const __M: ConsoleJeu & { objets(type: string): { u: number; v: number }[] };

const args = process.argv.slice(2);
const vues = args.filter((a) => a !== 'manette');
const jeu = await ouvreJeu({
  largeur: 1280,
  hauteur: 720,
  avant: args.includes('manette') ? branche : undefined,
});
const { page } = jeu;

/** Runs in the page: a gamepad that nobody touches. */
function branche(): void {
  const buttons = Array.from({ length: 17 }, () => ({ pressed: false, value: 0 }));
  const pad = { id: 'Xbox', index: 0, connected: true, axes: [0, 0, 0, 0], buttons };
  navigator.getGamepads = () => [pad as unknown as Gamepad];
}

async function photo(nom: string): Promise<void> {
  if (!vues.length) await jeu.photo(nom);
  for (const vue of vues) {
    const [width, height, taille = '1'] = vue.split(/[x@]/);
    await page.setViewportSize({ width: Number(width), height: Number(height) });
    await page.evaluate(
      (t) => document.documentElement.style.setProperty('--tailleTextes', t),
      taille,
    );
    // The frame of the selected button slides to it.
    await page.waitForTimeout(300);
    await page.screenshot({ path: `.cache/images/${nom}-${vue}.png` });
  }
}
const touche = async (...codes: string[]): Promise<void> => {
  for (const code of codes) await page.keyboard.press(code);
  await page.waitForTimeout(900);
};
/** Goes to the line of a menu that says this, and presses it. */
const ouvreLigne = async (texte: string): Promise<void> => {
  await vaA(page, texte);
  await touche('Enter');
};

await photo('ecran-chargement');
await attendTitre(page);
await photo('ecran-titre');
await touche('Enter');
await page.waitForFunction(
  () => document.getElementById('title')?.style.display === 'none',
  undefined,
  {
    timeout: 120_000,
  },
);
await page.waitForTimeout(4000);
await photo('ecran-jeu');
await touche('m');
await photo('ecran-plan');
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
await photo('ecran-question');
await touche('Enter');
await descend();
await photo('ecran-arrivee');
await touche('Enter');
await page.waitForTimeout(2500);
await touche('Escape');
await photo('ecran-pause');
await ouvreLigne('Réglages');
await photo('ecran-reglages');
await page.locator('#pause [data-act=settingsBack]').click();
await ouvreLigne('Customisation');
await photo('ecran-apparence');
await touche('Escape');
await page.locator('#pause [data-act=records]').click();
await photo('ecran-statistiques');
await touche('Escape');
await ouvreLigne('Quitter');
await photo('ecran-quitter');
await touche('Enter');
await photo('ecran-titre-reprise');
await ouvreLigne('Comment jouer');
await photo('ecran-aide');
await touche('Enter');
await ouvreLigne('mes parties');
await photo('ecran-parties');
console.log(jeu.plaintes.slice(0, 20).join('\n') || 'no complaint');
await jeu.ferme();
