// Console commands in the middle of a timed race: afterwards the player's game is the same.
import { afterAll, beforeAll, expect, test } from 'vitest';
import { APPELS_MONDE, REGLAGES_MONDE, VOYAGES_MONDE } from '../outils/appels-monde';
import { horloge } from '../outils/horloge';
import { photographie } from '../outils/jeu-entier';
import { type Jeu, ouvreJeu } from '../outils/page';
import { COURSES, type ConsoleJeu, nouvellePartie } from '../outils/partie';

type Commande = (...args: unknown[]) => unknown;
declare const __M: ConsoleJeu & { essaie<T>(fait: () => T, o?: { reste?: boolean }): T };

/**
 * Commands that leave the game as it was, as an author types them. One of each file tells the
 * comparison which variables to look at. What waits for images can't stand here: an image moves
 * camera, rider and sky for good.
 */
const APPELS: [commande: string, ...args: unknown[]][] = [
  ['chute'],
  ['chute', 'essai', 40, 20],
  ['chute', 'essai'],
  ['chute', 'arme'],
  ['chute', 'trick'],
  ['chute', { seuils: true }],
  ['faute'],
  ['camRespire'],
  ['camAnticipation'],
  ['camSol'],
  ['cam'],
  ['pump'],
  ['dos'],
  ['banking'],
  ['banking', 'luge'],
  ['banking', 'signe'],
  ['inertie'],
  ['inertie', 'signe'],
  ['switch'],
  ['switch', 'anim'],
  ['sousLaNeige', 'E16'],
  ['enfoncement'],
  ['charge'],
  ['charge', 'essai'],
  ['devers'],
  ['glisse'],
  ['carre'],
  ['stick'],
  ['manette'],
  ['gravite'],
  ['capDepart'],
  ['capDepart', 'essai'],
  ['ollie'],
  ['ollie', 'coyote'],
  ['ollie', 'crete'],
  ['ollie', 'essai'],
  ['ollie', 'pump', 600],
  ['gap'],
  ['gap', 'essai'],
  ['gap', 'filets'],
  ['gap', 'mesvols'],
  ['gap', 'technique'],
  ['plaq'],
  ['plaq', 'raz'],
  ['recep'],
  ['recep', 'voir'],
  ['saut'],
  ['saut', 'boost'],
  ['decollage'],
  ['decollage', 'raz'],
  ['air'],
  ['air', 'raz'],
  ['air', 'descentes'],
  ['tricks'],
  ['bonds'],
  ['secousse', 0.5, 0.6],
  ['couche', 0.5, 0.6],
  ['saccades', true],
  ['balises'],
  ['croixRegle'],
  ['uneBalise', 4],
  ['canons'],
  ['guirlandes'],
  ['filetMaille'],
  ['filetDeforme'],
  ['pumptrackLum'],
  ['herbeProche'],
  ['sapinsTraverses'],
  ['indices'],
  ['objets', 'chalet'],
  ['state'],
  ['chasse'],
  ['pads'],
  ['prof'],
  ['info'],
  ['feu'],
  ['demarrage'],
  ['images'],
  ...APPELS_MONDE,
  ['coutDe', 'chalet', 1, 1],
  ['coutDe', 'nothing of that name'],
  ['coutRendu', 3],
  ['coutTransp', 3],
  ['coutAppels'],
  ['coutTriangles'],
  ['coutTriangles', 'ombre'],
  ['dessin'],
  ['memoireVideo'],
  ['matricesRenvoyees'],
  ['lots'],
  ['lotVerif', 'chalet'],
  ['flaquesBanc', 1, 1],
  ['sapinsBanc', 1, 1],
  ['sommeil'],
  ['sommeil', 'mesure'],
  ['compile'],
  ['precompile'],
  ['betesLoin'],
  ['coutAnim', 1],
  ['diagOmbre'],
  ['ombreFine', 30],
  ['ombreFine', 60],
  ['ombreQui'],
  ['quiCaste'],
  ['coutOmbre'],
  ['coutOmbres', 3],
  ['ombreProche'],
  ['ombreBattement'],
  ['ombres', 50],
  ['ombreSimule'],
  ['ombresManquent'],
  ['silhouette'],
  ['tuiles'],
  ['tuiles', 'ou'],
  ['tuiles', 'reserve'],
  ['tuiles', 'cout'],
  ['tuiles', 'essai', 0.5, 0.6],
  ['tuiles', 'voisins', 6],
  ['ombresCuites'],
  ['ombresCuites', 'chaine'],
  ['ombresCuites', 'niveau'],
  ['ciel'],
  ['cielObjets'],
  ['cielObjets', 'liste'],
  ['ombreSolFondu'],
  ['cascades'],
  ['lotOmbreRestants'],
  ['triCasteurs'],
  ['ombreContact'],
  ['imposteurPierre'],
  ['brumeCombes'],
  ['envCiel'],
  ['diffOmbre'],
  ['ombreReverbere'],
  ['ombreReverbere', 'cuite'],
  ['contreJour'],
  ['lumierePassage'],
  ['lumierePassage', 'essai'],
  ['phare'],
  ['lumieres'],
  ['flaques'],
  ['flaqueLampe'],
  ['halosSol'],
  ['pools'],
  ['halos'],
  ['spill'],
  ['fenetreDessin'],
  ['lampadaires'],
];

/** Trials that leave the sled where they end, and what moves animals or plays effects. */
const MENENT: typeof APPELS = [
  ['pump', 'essai'],
  ['pump', 'fx'],
  ['inertie', 'essai', 600],
  ['dos', 'voir'],
  ['dos', 'repose'],
  ['banking', 'voir'],
  ['banking', 'repose'],
  ['capDepart', 'tirages'],
  ['camVol', 0.25, { u: 0.5, v: 0.6 }],
  ['plaq', 'essai', 10],
  ['recep', 'essai'],
  ['air', 'essai', 120],
];

/** They look at images, or draw some. */
const REGARDENT: typeof APPELS = [
  ['fige'],
  ['trembleQuoi', 20],
  ['trembleRendu', 3],
  ['solVol'],
  ['plafondOmbre', 300, -700],
  ['plancheOmbres'],
  ['lampes'],
  ['lampes', 'ab'],
];

/** They change what one sees until it is put back, or until a reload. */
const REGLAGES: typeof APPELS = [
  ['tuiles', 'plafond'],
  ['tuiles', 'normal'],
  ['tuiles', 'saccades'],
  ['tuiles', false],
  ['tuiles', true],
  ['ombresCuites', 'plafond'],
  ['ombresCuites', 'normal'],
  ['ombresCuites', false],
  ['ombresCuites', true],
  ['ombreSolFondu', false],
  ['ombreSolFondu', 230, 290],
  ['pumptrackLum', 'eteint'],
  ['pumptrackLum', 'allume'],
  ['pumptrackLum', 'cout'],
  ['pumptrackLum', 'essai'],
];

/** What may differ after a trial. */
const PERMIS = [
  // Journals keep what they gathered: times of flights, skids, judged landings.
  // Built anew from the same surfaces and landforms.
  /^[\w$]+: (\{grille,pas,liste\}|Array) → (\{grille,pas,liste\}|Array)$/,
  // Shapes are measured once; whoever measures and draws has values of its own.
  /bounding(Box|Sphere): null → /,
  /^[\w$]+(\.\d)?(\.(min|max|center|origin|direction|ray\.\w+))?\.([a-bgrxyz]|radius|target): /,
  /^[\w$]+: \d+ → \d+$/,
  // The moon's shadows wait an image while others are drawn.
  /\.shadow\.(camera|matrix|_frustum)\./,
  // The next image lays the lights anew, and says of whom the moon throws no shadow.
  /\.(perime|sansOmbre): /,
  // Places of lots, measured once they have changed.
  /\._opBoxV?: /,
  // Who needed no more snow.
  /\((givre|calotte)\)$/,
  /^[\w$]+\.\d+: (undefined|[\d.]+) → (undefined|[\d.]+)$/,
  /^[\w$]+\.\d+: .*\{(ecart_deg|parfait),/,
  // Counters of take-offs go on counting.
  /\.(cretes|ok|gvN|gvPos|refus\w+|(lip|bp|land|cn|vy)(N|Som|Max|Passe)): /,
  // Made when first asked: which nets are one barrier.
  /^[\w$]+: Map → Map$/,
  /^[\w$]+\.(chuteN|chuteDerniere): /,
  // Written anew by each step before it is read.
  /\.(snowFric|coast|slopeAcc): /,
  /^[\w$]+\.(out|n)\.[uvxz]: /,
  /^[\w$]+\.(_?[xyzw]|[duv]|vx|vz|cap|grille|elements\.\d+): /,
  // Drawing counts its images and what it sends to the card, and works with values of its own.
  /\.(version|info\.\w+\.\w+): \d+ → \d+$/,
  /\.(n|matrixWorldN)eedsUpdate: |\.uniforms\.\w+Lights\./,
  /\._(multiDraw\w+|indirectTexture\.source\.data\.data)\.\d+ octets: /,
  /\._(visibilityChanged|multiDrawCount): /,
  /^[\w$]+\.(\d+\.|min\.|max\.)?(\d\d? octets|_?[xyzw]): /,
  // Decor around the camera, as it was last gathered: the next image may gather it anew.
  /\.(d[xyz]|cercle\.[xy]|count|instanceCount|instanceMatrix\.\S*|choisis\.\S*( octets)?): /,
  /\.instanceMatrix\.array\.\d+ octets: /,
  // Looks that only a bench shows are compiled for it.
  /\.(programs\.\d+(\.usedTimes)?|moonSheenU|shadowIntensity|wireframe\w*|side): /,
  // One shadow material takes the picture of each caster in turn.
  /^[\w$]+\.\d (true|false)\.\d\.(_alphaTest|map): /,
  /\.(uViewH\.value|shadow\.map|_listeners|custom\w+Material\.\w+): /,
  // Who sleeps is noted anew when he lies down; who hides has his matrix once somebody asks for it.
  /^[\w$]+\.\d+: \{o,position,quaternion,scale\} → /,
  /\.(matrix(World)?|bindMatrixInverse)\.elements\.\d+: /,
  // The moon, as the last camera saw it.
  /^[\w$]+\.value\.[xyz]: /,
  // An image judges one animal, a bench all of them: some have just crossed a limit.
  /\.(anime|traces): (true|false) → /,
  // The next image gives animals their pose anew.
  /(_effectiveWeight|_cachedIndex|(_bindings\.\d+\.buffer|boneMatrices)\.\d+ octets): /,
  // Closed windows are filled anew when they open.
  /^page\.\d+:(raceAgain|arrivalPanel|cartePanel)\.\d+:/,
  /^page\.\d+:(arrivalPanel\.style: display: none → display: none;|crDehors\.(data-prix|0:STRONG))/,
  /^[\w$]+: (depart|fin|descente) → (depart|fin|descente)$/,
  /\.class: undefined → $/,
  // What the plan wrote last, and where the snow of each corridor would flow.
  /\.(cercles|noms|forces|nums|sautes|stations|ecrits): /,
  /^[\w$]+\.\d+: undefined → Array$/,
  /^[\w$]+: (null|undefined|Canvas\w+) → (\[object HTMLCanvas\w+\]|Canvas\w+)$/,
  // What a bench has to say.
  /crMsg|(\.texte|^[\w$]+): (.|\n)*→ (🔬|📊|🦌)|:unite: |→ HTMLDivElement$|HTMLImageElement. → undefined$|^[\w$]+: (undefined|\d+) → 1\d{9}$/,
];

const NOM = 'Le pumptrack';
const { depart, dirD } = COURSES.find(({ nom }) => nom === NOM)!;

/** Runs in the page. */
const appelle = async (appels: typeof APPELS): Promise<void> => {
  const M = __M as unknown as Record<string, Commande>;
  for (const [nom, ...args] of appels) await M[nom](...args);
};

let jeu: Jeu;
const images = (n: number) => jeu.page.evaluate((i) => __horloge.images(i, false), n);

/** What differs once `fait` has run in the page. */
async function ecarts<T>(fait: (arg: T) => unknown, arg: T): Promise<string[]> {
  const avant = await photographie(jeu.page, ['step', ...APPELS.map(([nom]) => nom)], PERMIS);
  await jeu.page.evaluate(fait as (a: unknown) => unknown, arg);
  return avant.compare();
}

beforeAll(async () => {
  // Shadow tiles are read beside the game: one that arrives during a trial is no change of it.
  const absents = /\/img\/Ombres\//;
  jeu = await ouvreJeu({ auteur: true, avant: horloge, absents });
  const { page } = jeu;
  await nouvellePartie(page);
  await page.evaluate(
    ([x, z, cap]) => {
      __horloge.prend();
      __M.tp(0.5 + x / 5000, 0.5 + z / 5000);
      __M.setYaw(cap);
    },
    [...depart.map((m, k) => m - 10 * dirD[k]), (Math.atan2(dirD[0], dirD[1]) * 180) / Math.PI],
  );
  await page.keyboard.down('ArrowUp');
  for (let n = 0; n < 20 && !(await page.locator('#raceAgain').isVisible()); n++) {
    await page.evaluate(() => __M.step(15));
    await images(1);
  }
  await page.keyboard.press('Enter');
  for (let n = 0; n < 40 && !(await page.locator('.crNom').isVisible()); n++) {
    await images(10);
  }
  await page.evaluate(() => __M.step(60));
  // Long enough for each animal to be judged from here.
  await images(45);
  expect(await page.locator('.crNom').innerText()).toBe(NOM);
});
afterAll(() => jeu?.ferme());

test('a minute of trial steps costs nothing, whether it ends or fails', async () => {
  const apres = await ecarts(() => {
    const { distM } = __M.state();
    __M.essaie(() => {
      localStorage.setItem('essai', '1');
      __M.setPump(1);
      __M.step(3600);
      if (Number(__M.state().distM) < Number(distM) + 500) throw new Error('The sled stood still.');
    });
    try {
      __M.essaie(() => {
        __M.tp(0.3, 0.3);
        __M.step(60);
        throw new Error('panne');
      });
    } catch (e) {
      if ((e as Error).message !== 'panne') throw e;
    }
  }, null);
  expect(apres).toEqual([]);
});

/** The commands that change the game, with what they change. */
async function coupables(appels: typeof APPELS): Promise<unknown[]> {
  const differe = await ecarts(appelle, appels);
  if (!differe.length) return [];
  if (appels.length === 1) return [[appels[0].join(' '), ...differe.slice(0, 9)]];
  const milieu = appels.length >> 1;
  const [debut, fin] = [appels.slice(0, milieu), appels.slice(milieu)];
  const trouves = [...(await coupables(debut)), ...(await coupables(fin))];
  // What is done once, such as to load a part of the tools, no longer shows.
  return trouves.length ? trouves : differe;
}

test('no command changes the game', async () => {
  expect(await coupables(APPELS)).toEqual([]);
}, 600_000);

test('where the sled stays, the run goes on untimed; the comparison sees it', async () => {
  const apres = await ecarts(() => __M.essaie(() => __M.step(120), { reste: true }), null);
  expect(apres.join('\n')).toMatch(/\.rx: /);
  apres.push(...(await ecarts(appelle, MENENT)));
  expect(apres.filter((e) => /magasin|score|pumpStreak/.test(e))).toEqual([]);
  await images(2);
  expect(await jeu.page.locator('#timer').isVisible()).toBe(false);
  expect(jeu.plaintes.filter((p) => p.startsWith('pageerror') || p.includes('🔇'))).toEqual([]);
});

test('the camera is measured while the sled rides on', async () => {
  // It leaves the sled on a slope, and fast.
  await jeu.page.evaluate(appelle, [['pump', 'essai']] as typeof APPELS);
  const mesure = jeu.page.evaluate(() =>
    (__M as unknown as Record<string, Commande>).camSecousse(20),
  );
  await images(40);
  expect(await mesure).toMatchObject({ lugeur: { pire: expect.any(Number) }, suitVol: true });
});

test('whoever looks at images gets an answer, by the author’s keys too', async () => {
  const { page } = jeu;
  // A race has messages of its own.
  await page.evaluate(appelle, [['air', 'essai', 1]] as typeof APPELS);
  for (const [touche, n, dit] of [
    ['KeyJ', 1, 'aucune descente'],
    ['KeyL', 152, 'brutalité'],
    ['Shift+KeyK', 152, 'horloge JEU 16.67 ms vs ÉCRAN 16.67 ms'],
  ] as const) {
    await page.keyboard.press(touche);
    await images(n);
    expect(await page.locator('.crMsg').textContent()).toContain(dit);
  }
  const reponses = jeu.page.evaluate((appels) => {
    const M = __M as unknown as Record<string, Commande>;
    return Promise.all(appels.map(([nom, ...args]) => M[nom](...args)));
  }, REGARDENT);
  await images(160);
  expect(await reponses).toEqual([
    expect.stringContaining(' mm · '),
    expect.arrayContaining([expect.objectContaining({ nom: expect.any(String) })]),
    expect.objectContaining({ pixels_moy: expect.any(Number) }),
    expect.stringContaining('fini'),
    expect.objectContaining({ lune_intensite: expect.any(Number) }),
    expect.objectContaining({ remis: { ciel: expect.any(Number), lune: expect.any(Number) } }),
    expect.objectContaining({ photo: { x: expect.any(Number), z: expect.any(Number) } }),
    expect.objectContaining({ lampes_trouvees: expect.any(Number) }),
  ]);
});

test('whoever changes the mountain for a look earns the player nothing', async () => {
  const apres = await ecarts(appelle, [...REGLAGES_MONDE, ...REGLAGES]);
  expect(apres.filter((e) => /magasin|score/.test(e))).toEqual([]);
});

test('lots save draw calls, whether they are on or off when one asks', async () => {
  // The summit's houses are in view.
  await jeu.page.evaluate(() => __M.tp(0.5, 0.5));
  await images(5);
  const gains = await jeu.page.evaluate(() => {
    const M = __M as unknown as Record<string, Commande>;
    const gain = () => (M.lots() as { gain: number }).gain;
    const allume = gain();
    M.lotBascule(false);
    const eteint = gain();
    M.lotBascule(true);
    return [allume, eteint];
  });
  expect(Math.min(...gains)).toBeGreaterThan(20);
});

test('a rock that is asked for twice at once lies where it lay', async () => {
  const rocher = 'Rocks-neige-01';
  const lits = () => jeu.page.evaluate((nom) => __M.objets(nom), rocher);
  const avant = await lits();
  const reponses = await jeu.page.evaluate((nom) => {
    const { rocheNeige } = __M as unknown as Record<string, Commande>;
    return Promise.all([0.5, 0.2].map((rugosite) => rocheNeige(['voir', nom, rugosite])));
  }, rocher);
  const [premiere, seconde] = reponses as { souleve_de_m: number; rugosite_reelle: number }[];
  expect(premiere.souleve_de_m).toBeGreaterThan(0);
  expect(seconde).toMatchObject({
    souleve_de_m: premiere.souleve_de_m,
    rugosite_reelle: premiere.rugosite_reelle,
  });
  expect(await lits()).toEqual(avant);
});

test('the sled waits before the gate that one travels to; trial times are written on demand', async () => {
  const { page } = jeu;
  await page.evaluate(appelle, VOYAGES_MONDE);
  const M = (nom: string, arg?: string) =>
    page.evaluate(([n, a]) => (__M as unknown as Record<string, Commande>)[n!](a), [nom, arg]);
  let film = {} as { verdict?: string };
  for (let n = 0; n < 60 && !film.verdict; n++) {
    await images(10);
    film = (await M('crDepose', 'voir')) as typeof film;
  }
  expect(film.verdict).toMatch(/^✅/);
  const apres = await ecarts(appelle, [['temps', 'essai']]);
  expect(apres.join('\n')).toMatch(/magasin crivane.bestTimes/);
  expect(await M('temps')).toMatchObject({ ecarts: [], slot: { records: 2 } });
});

test('even the smallest plan has room for the name of each piste', async () => {
  for (const [width, height] of [
    [1024, 576],
    [640, 360],
  ]) {
    await jeu.page.setViewportSize({ width, height });
    const plan = await jeu.page.evaluate(() =>
      (__M as unknown as Record<string, Commande>).carte(),
    );
    expect(plan).toMatchObject({ noms: 17, forces: 0 });
  }
});
