// Snow on the graphics card, here one made of software: where it flies, what stops it, and that a
// player sees it.
import { chromium } from 'playwright-core';
import { build, type Rolldown } from 'vite';
import { expect, test } from 'vitest';
import { GerbeV3, GRAIN, MORCEAU, POUDRE } from '../../effects/gerbe/gerbe-v3';
import type { CalculNeige } from '../../effects/hors-jeu/calcul-neige';
import { FLAGS_NEIGE_JEU, GerbeWebGPU } from '../../effects/hors-jeu/gerbe-webgpu';
import { solNeige } from '../../effects/hors-jeu/neige-terrain-gpu';
import { GRAINE, REGLAGES } from '../../effects/hors-jeu/passe-neige';
import type { recObjet } from '../../etat/etat-objets';
import { trouveChromium } from '../../shell/chromium';
import { ouvreJeu } from '../outils/page';

const PAS = 1 / 60;
const PLACES = 8;
const CARTE_LOGICIELLE = ['--enable-unsafe-webgpu'];

/** A plane that falls by half a metre a metre toward +x; its outer axes lie farther apart. */
function pente() {
  const x = Float64Array.of(
    -400,
    -100,
    ...Array.from({ length: 21 }, (_, k) => 4 * k - 40),
    100,
    400,
  );
  const h = Float64Array.from({ length: x.length ** 2 }, (_, k) => 100 - x[k % x.length] / 2);
  return solNeige({ n: x.length, x, h }, 0);
}

/** Places whose ground the card is asked for: on even cells and among wide ones. */
const LIEUX = [
  { x: -250.3, z: 7.1 },
  { x: 1.7, z: -2.9 },
  { x: 39.2, z: 333 },
];

/**
 * Runs the pass in a browser as the twin set it up; answers the cards after `images` steps, and the
 * ground at `LIEUX`.
 */
async function calcule(calcul: CalculNeige, sol: ReturnType<typeof pente>, images: number) {
  const { output } = (await build({
    configFile: false,
    logLevel: 'error',
    build: {
      write: false,
      lib: { entry: 'effects/hors-jeu/calcul-neige.ts', formats: ['es'], fileName: 'calcul' },
      rolldownOptions: { treeshake: { moduleSideEffects: false } },
    },
  }).then((r) => (Array.isArray(r) ? r[0] : r))) as Rolldown.RolldownOutput;
  const navigateur = await chromium.launch({
    executablePath: trouveChromium(),
    args: CARTE_LOGICIELLE,
  });
  try {
    const page = await navigateur.newPage();
    // Only a safe address may reach the card.
    await page.route('**/*', (r) =>
      r.request().url().endsWith('.js')
        ? r.fulfill({ contentType: 'text/javascript', body: output[0].code })
        : r.fulfill({ contentType: 'text/html', body: '' }),
    );
    await page.goto('https://essai.invalid/');
    const entree = {
      images,
      places: PLACES,
      graines: [...calcul.graines.u],
      reglages: [...calcul.reglages.u],
      sol: { ...sol, hauteurs: [...sol.hauteurs] },
      lieux: LIEUX,
    };
    // As text: the tests' own build rewrites imports.
    return (await page.evaluate(`(async ({ images, places, graines, reglages, sol, lieux }) => {
      const { ouvreCalcul } = await import('/calcul.js');
      const fautes = [];
      const hauteurs = new Float32Array(sol.hauteurs);
      const c = await ouvreCalcul(places, { ...sol, hauteurs }, (e) => fautes.push(e.message));
      const { axe } = sol;
      c.graines.u.set(graines);
      c.reglages.u.set(reglages);
      c.reglages.u[2] = places;
      c.reglages.f.set(axe, 12);
      c.envoie(5, places);
      for (let k = 1; k <= images; k++) c.avance(k === images);
      let vues;
      await c.lis((v) => { vues = [...v]; });
      const hauts = [...await c.litSol(lieux)];
      if (fautes.length) throw new Error(fautes.join());
      return { vues, hauts };
    })(${JSON.stringify(entree)})`)) as { vues: number[]; hauts: number[] };
  } finally {
    await navigateur.close();
  }
}

test('snow falls by its weight, and walls and the slope stop it', async () => {
  const deuxVues = (mots: number) => {
    const octets = new ArrayBuffer(4 * mots);
    return { octets, f: new Float32Array(octets), u: new Uint32Array(octets) };
  };
  const calcul = {
    graines: deuxVues(GRAINE * PLACES),
    reglages: deuxVues(REGLAGES),
    envoie() {},
    avance() {},
    lis: () => Promise.resolve(),
  } as unknown as CalculNeige;
  const mur = { root: { position: { x: 6, y: 95, z: 0 } }, rotY: Math.PI / 2 } as recObjet;
  Object.assign(mur, { box: { hx: 5, hz: 0.2 }, h: 20 });
  const sol = pente();
  const reference = new GerbeV3({ max: PLACES });
  const gerbe = new GerbeWebGPU(reference, calcul, sol, {
    objets: [mur],
    avalanche: () => [],
    echec: (e) => {
      throw e;
    },
    flags: { ...FLAGS_NEIGE_JEU, obstacles: true },
  });
  const repos = { x: 0, y: 0, z: 0 };
  const R = () => 0.5;
  const nait = (matiere: 0 | 1 | 2 | 3, x: number, y: number, vx = 0, z = 0): number =>
    gerbe.nait(matiere, { x, y, z }, { ...repos, x: vx }, 1, 100 - x / 2, 9, R);
  const grain = nait(GRAIN, -20, 150);
  const lance = nait(MORCEAU, 0, 110, 30);
  const pose = nait(MORCEAU, -150, 176);
  const tard = nait(POUDRE, -20, 150, 0, 30);
  gerbe.retard[tard] = 3;
  const souffle = { x: -20, y: 150, z: -30, vx: 5, vie: 6, taille: 1, sol: 100, rnd: R };
  const nuage = gerbe.souffle(souffle);
  for (const i of [grain, lance, pose]) gerbe.life[i] = 6;
  gerbe.update(PAS);
  const images = 120;
  const { vues, hauts } = await calcule(calcul, sol, images);
  const carte = (i: number) => vues.slice(24 * i, 24 * i + 8);

  // A grain of ice of 1.26 mm: drag by its size and speed, in steps far finer than the card's.
  const d = 0.0008 * 2.5 ** 0.5;
  let [v, chute] = [0, 0];
  for (let t = 0; t < images * PAS; t += 1e-5) {
    const re = (v * d * 1.2) / 1.75e-5;
    const frein = (18 * 1.75e-5 * (1 + 0.15 * re ** 0.687)) / (917 * d * d);
    v += (9.81 * (1 - 1.2 / 917) - frein * v) * 1e-5;
    chute += v * 1e-5;
  }
  expect(150 - carte(grain)[1]).toBeCloseTo(chute, 1);
  // Turned by a quarter, the wall stands across the way with its thin side.
  const large = gerbe.s0[lance] / 9;
  expect(carte(lance)[0]).toBeCloseTo(5.8 - large / 2, 2);
  // Among wide cells too, a chunk lies on the slope by its own radius.
  const [x, y] = carte(pose);
  expect(x).toBeCloseTo(-150, 2);
  expect(y - (100 - x / 2)).toBeCloseTo((large / 2) * Math.hypot(1, 0.5), 2);
  expect(carte(tard).slice(0, 3)).toEqual([-20, 150, 30]);
  expect(carte(tard)[5]).toBe(0);
  expect(hauts).toEqual(LIEUX.map(({ x }) => expect.closeTo(100 - x / 2, 3)));
  // By the game's own law the card does what the game does.
  const jeu = reference.souffle(souffle);
  for (let k = 0; k < images; k++) reference.update(PAS);
  expect(carte(nuage).slice(0, 3)).toEqual(
    [...reference.pos.subarray(3 * jeu, 3 * jeu + 3)].map((m) => expect.closeTo(m, 2)),
  );
  expect(carte(nuage)[5]).toBeCloseTo(reference.alp[jeu], 4);
});

test('the address switches the trial on, and its box switches it off', async () => {
  const jeu = await ouvreJeu({
    chemin: 'index.html?neige=webgpu',
    auteur: true,
    options: CARTE_LOGICIELLE,
  });
  try {
    const mot = jeu.page.locator('#essais-neige-jeu p');
    await expect.poll(() => mot.textContent(), { timeout: 150_000 }).toMatch(/^Essai actif/);
    const coche = (cle: string) => jeu.page.locator(`[data-neige=${cle}]`);
    expect(await coche('ombres').isChecked()).toBe(true);
    // Avalanches' dust follows as soon as there is some, and the card's ground is the drawn one.
    const dit = (texte: string) => jeu.page.evaluate(texte) as Promise<Record<string, unknown>>;
    await dit('void __M.avalanche({ taux: 6 })');
    await expect
      .poll(async () => (await dit('__M.neigeWebGPU()')).viviers, { timeout: 60_000 })
      .toMatchObject([{ role: 'gerbe' }, { role: 'avalanche' }]);
    const { sol } = await dit('__M.neigeWebGPUSynchronise()');
    expect((sol as { ecartMaxMetres: number }).ecartMaxMetres).toBeLessThan(0.001);
    await coche('webgpu').uncheck({ force: true });
    await expect.poll(() => mot.textContent()).toMatch(/^Effets actuels/);
    expect(await coche('ombres').isDisabled()).toBe(true);
    expect(jeu.plaintes.filter((p) => p.includes('neige-webgpu'))).toEqual([]);
  } finally {
    await jeu.ferme();
  }
});
