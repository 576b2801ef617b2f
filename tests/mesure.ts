// `npm run mesure`: what the game costs on this machine.
import type { commandes as inventaires } from '../author/probes/render/inventaires';
import { construit } from '../outils/construit';
import { compte, lisCompteurs } from './outils/compteurs';
import { mesureImages } from './outils/image-entiere';
import { mesureLanceur } from './outils/lanceur';
import { ouvreJeu } from './outils/page';
import { type ConsoleJeu, nouvellePartie, presseJouer } from './outils/partie';

/**
 * The last member is text for the table: nothing compares the value with it, so a missed goal
 * doesn't stop the run.
 */
type Mesure = [nom: string, valeur: number, unite: string, but: string];
const mesures: Mesure[] = [];

await construit();

const lanceur = await mesureLanceur();
// Without a result from the launcher its two rows are left out, and the other measures go on.
if (lanceur) {
  mesures.push(['npm start to the window', lanceur.fenetreS, 's', '< 3']);
  mesures.push(['launcher while one plays', lanceur.mo, 'MB', '< 120']);
}

const dessine = await ouvreJeu({ dessine: true, leger: true });
/** Seconds since the page was opened: the browser's own start is the launcher's matter. */
const depuis = () => dessine.page.evaluate(() => performance.now() / 1000);
await dessine.page.locator('#titlePlay').waitFor();
mesures.push(['page to title, drawn without a card', await depuis(), 's', '< 4']);
await presseJouer(dessine.page);
// Still counted from the opening of the page, so this figure contains the time to the title above.
mesures.push(['Play pressed at once: in play after', await depuis(), 's', '< 15']);
await dessine.ferme();

// Goals stand in the order of the results: summit first, then slopes.
for (const [nom, leger, buts] of [
  ['image without a card', true, ['< 300', '< 200']],
  ['image at full quality', false, ['< 1000', '< 700']],
] as const) {
  const [sommet, pente] = await mesureImages(leger);
  mesures.push([`${nom}, summit`, sommet, 'ms', buts[0]]);
  mesures.push([`${nom}, slopes`, pente, 'ms', buts[1]]);
}

const jeu = await ouvreJeu({ avant: compte });
const { page } = jeu;
await nouvellePartie(page);
mesures.push(['shader programs linked', (await lisCompteurs(page)).liens, '', '< 110']);
await page.waitForTimeout(4000);

/**
 * A missing `build` entry gives NaN, which passes through the division and shows in the table
 * instead of throwing.
 */
const build = await page.evaluate(() => performance.getEntriesByName('build')[0]?.duration ?? NaN);
mesures.push(['build()', build / 1000, 's', '< 3']);

const pas = await page.evaluate(() => {
  const M = (globalThis as unknown as { __M: ConsoleJeu }).__M;
  M.tp(0.5, 0.54);
  M.setYaw(0);
  M.setPump(1);
  // These 600 steps stay off the clock, so that the sled is under way and the engine has compiled
  // the hot code. The 3000 timed ones are then averaged: 120 ms in all would read 0.04 ms a step.
  M.step(600);
  const t = performance.now();
  M.step(3000);
  return (performance.now() - t) / 3000;
});
mesures.push(['simulation step', pas, 'ms', '< 0.05']);

/** Heap after a descent by steps, once the garbage is gone. */
const descente = () =>
  page.evaluate(async () => {
    const g = globalThis as unknown as { __M: ConsoleJeu; gc?: () => void };
    g.__M.tp(0.5, 0.54);
    g.__M.setYaw(0);
    // 60 rounds of 60 steps make 3600 in all. Waiting for a frame after each round gives control
    // back to the page, so that its own frame callbacks run during the descent too.
    for (let i = 0; i < 60; i++) {
      g.__M.step(60);
      await new Promise(requestAnimationFrame);
    }
    // `gc` exists only in a browser started to expose it. It has to run before the reading, or the
    // figure would include objects that nothing holds any more.
    g.gc?.();
    const { memory } = performance as unknown as { memory: { usedJSHeapSize: number } };
    return memory.usedJSHeapSize / 2 ** 20;
  });
const une = await descente();
// Eight descents whose readings are dropped, between the first and the last, make ten. They run
// one after another because they share one sled.
for (let i = 0; i < 8; i++) await descente();
const dix = await descente();
mesures.push(['memory after one descent', une, 'MB', '']);
mesures.push(['memory after ten descents', dix, 'MB', 'no growth']);

/**
 * Read before the ride below: draw calls, triangles and samplers come from this reading, the
 * script time from a second one after it.
 */
const c = await lisCompteurs(page);
// Ridden image by image: after each jump to another place all marks in the snow are painted anew.
await page.evaluate(async () => {
  const M = (globalThis as unknown as { __M: ConsoleJeu }).__M;
  M.tp(0.5, 0.54);
  M.setYaw(0);
  M.step(60);
  for (let i = 0; i < 150; i++) await new Promise(requestAnimationFrame);
});
mesures.push(['script time of an image', (await lisCompteurs(page)).scriptMs, 'ms', '< 8']);
mesures.push(['draw calls', c.appels, '', '< 300']);
mesures.push(['triangles', c.triangles, '', '< 1500000']);
mesures.push(['texture samplers', c.echantillonneurs, '', '<= 16']);
await jeu.ferme();

// Who asks for it, by the author's own commands.
const auteur = await ouvreJeu({ auteur: true });
await nouvellePartie(auteur.page);
await auteur.page.waitForTimeout(4000);
const quiDepense = await auteur.page.evaluate(() => {
  const { coutAppels, coutTriangles, memoireVideo } = (
    globalThis as unknown as { __M: typeof inventaires }
  ).__M;
  // Flattened to text here, in the page, because only plain data can come back from it.
  const appels = Object.entries(coutAppels().par_famille).map(([nom, f]) => `${nom} ${f.appels}`);
  const { total_estime_Mo: mo, les_dix_plus_grosses: images } = memoireVideo();
  return {
    'draw calls': appels,
    triangles: coutTriangles().par_famille,
    [`video memory, ${mo} MB`]: images.map((t) => `${t.nom} ${t.mo}`),
  };
});
await auteur.ferme();

for (const [nom, valeur, unite, but] of mesures) {
  // From 100 up no decimals, below that three significant digits: 412.7 prints as 413, 2.5 as 2.50
  // and 0.03124 as 0.0312.
  const chiffre = valeur >= 100 ? valeur.toFixed(0) : valeur.toPrecision(3);
  console.log(`${nom.padEnd(34)}${`${chiffre} ${unite}`.padStart(14)}   ${but}`);
}
for (const [quoi, qui] of Object.entries(quiDepense)) {
  console.log(`\nWho takes most ${quoi}:`);
  // Nothing is sorted here: the six lines kept are the first in the order that the author commands
  // gave.
  for (const ligne of qui.slice(0, 6)) console.log(`   ${ligne}`);
}
