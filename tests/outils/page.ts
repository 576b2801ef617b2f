// Opens the game's page as a player's window does, for journeys, pictures and measures.
//
//   const jeu = await ouvreJeu({ dessine: false });       // silent drawing: fast, for journeys
//   await jeu.page.keyboard.press('Enter');
//   await jeu.ferme();
//
// Pictures: `await jeu.photo('nom')` draws a few images and writes .cache/images/nom.png; with
// `dessine: true` everything is drawn, at one or two images a second.
// Build first (`npm run build`). From a script: `node outils/lance.mjs tests/images/x.ts`.
import { mkdirSync } from 'node:fs';
import { resolve } from 'node:path';
import { type BrowserContext, chromium, type Page } from 'playwright-core';
import { trouveChromium } from '../../shell/chromium';
import { reponseALaPage } from '../../shell/fenetre-chromium';
import { HOTE_CHROMIUM } from '../../shell/fichiers';
import { CSS_JOUEUR, OPTIONS_CARTE } from '../../shell/regles';

export interface Ouverture {
  /** Off, the four draw calls do nothing and the loop runs at full speed without a card. */
  dessine?: boolean;
  largeur?: number;
  hauteur?: number;
  /** Stored keys that the page finds at its first start. */
  stockage?: Record<string, string>;
  /** Paths (parts of an address) answered as missing. */
  absents?: RegExp;
  /** On the author's own machine: his commands and keys are there. */
  auteur?: boolean;
  /** Another page of the game folder than the game itself. */
  chemin?: string;
  /** The picture that the game gives a machine without a card, in place of the full one. */
  leger?: boolean;
  /** Sound waits for a key or a click, as browsers have it. */
  sonSurGeste?: boolean;
  /** More arguments for the browser. */
  options?: readonly string[];
  /** Runs in the page before its scripts. */
  avant?: () => void;
}

export interface Jeu {
  page: Page;
  contexte: BrowserContext;
  /** Console errors, warnings and uncaught failures, in order. */
  plaintes: string[];
  photo(nom: string): Promise<string>;
  ferme(): Promise<void>;
}

/**
 * Runs in the page: draw calls do nothing while the flag stands. What goes into a texture without
 * depth is drawn all the same: tracks add up there from image to image, and maps are read back.
 */
function tais(): void {
  const gl = WebGL2RenderingContext.prototype as WebGL2RenderingContext &
    Record<string, (...a: unknown[]) => void>;
  const { FRAMEBUFFER, FRAMEBUFFER_BINDING, DEPTH_ATTACHMENT, NONE } = gl;
  const ATTACHE = gl.FRAMEBUFFER_ATTACHMENT_OBJECT_TYPE;
  const seTait = (g: WebGL2RenderingContext): boolean =>
    '__silence' in globalThis &&
    (!g.getParameter(FRAMEBUFFER_BINDING) ||
      g.getFramebufferAttachmentParameter(FRAMEBUFFER, DEPTH_ATTACHMENT, ATTACHE) !== NONE);
  for (const nom of [
    'clear',
    'drawArrays',
    'drawElements',
    'drawArraysInstanced',
    'drawElementsInstanced',
  ]) {
    const vrai = gl[nom];
    gl[nom] = function (this: WebGL2RenderingContext, ...args: unknown[]) {
      if (!seTait(this)) vrai.apply(this, args);
    };
  }
  // Lots of decor draw through an extension, whose functions don't know their context.
  const getExtension: (nom: string) => unknown = gl.getExtension;
  const tus = new WeakSet<object>();
  const parExtension = function (this: WebGL2RenderingContext, nom: string): unknown {
    const extension = getExtension.call(this, nom);
    if (nom !== 'WEBGL_multi_draw' || !extension || tus.has(extension)) return extension;
    tus.add(extension);
    const lot = extension as Record<string, (...a: unknown[]) => void>;
    for (const fonction of ['multiDrawArraysWEBGL', 'multiDrawElementsWEBGL']) {
      const vrai = lot[fonction];
      lot[fonction] = (...args) => {
        if (!seTait(this)) vrai.apply(lot, args);
      };
    }
    return lot;
  };
  Object.assign(gl, { getExtension: parExtension });
  Object.assign(globalThis, { __silence: true });
}

export async function ouvreJeu(o: Ouverture = {}): Promise<Jeu> {
  const navigateur = await chromium.launch({
    executablePath: trouveChromium(),
    args: [
      '--use-angle=swiftshader',
      '--enable-unsafe-swiftshader',
      '--ignore-gpu-blocklist',
      ...OPTIONS_CARTE,
      // The page around the picture is painted as it is for players without a card: on an emulated one
      // it would wait for all that the game draws.
      '--disable-gpu-compositing',
      '--disable-gpu-rasterization',
      `--autoplay-policy=${o.sonSurGeste ? 'document-user-activation-required' : 'no-user-gesture-required'}`,
      '--disable-background-networking',
      '--mute-audio',
      '--enable-precise-memory-info',
      '--js-flags=--expose-gc',
      ...(o.options ?? []),
    ],
  });
  const contexte = await navigateur.newContext({
    viewport: { width: o.largeur ?? 960, height: o.hauteur ?? 540 },
  });
  const racine = resolve('en-ligne');
  const hote = o.auteur ? 'localhost' : HOTE_CHROMIUM;
  await contexte.route('**/*', async (route) => {
    const requete = route.request();
    const { statut, type, corps } = await reponseALaPage(
      {
        methode: requete.method(),
        adresse: requete.url().replace(`https://${hote}/`, `https://${HOTE_CHROMIUM}/`),
        navigation: requete.isNavigationRequest(),
      },
      racine,
    );
    await route.fulfill({ status: statut, contentType: type, body: corps });
  });
  // An author's page saves to the disk too; what a test plays stays in its browser.
  const disque = { json: { ok: true, partie: null } };
  if (o.auteur) await contexte.route('**/api/partie-*', (r) => r.fulfill(disque));
  if (o.absents) await contexte.route(o.absents, (r) => r.fulfill({ status: 404, body: '' }));
  if (!o.dessine) await contexte.addInitScript(tais);
  if (o.stockage) {
    await contexte.addInitScript((cles) => {
      if (sessionStorage.getItem('prepare')) return;
      sessionStorage.setItem('prepare', '1');
      for (const [cle, valeur] of Object.entries(cles)) localStorage.setItem(cle, valeur);
    }, o.stockage);
  }
  if (o.avant) await contexte.addInitScript(o.avant);
  const page = await contexte.newPage();
  const plaintes: string[] = [];
  page.on('pageerror', (e) => plaintes.push(`pageerror: ${e.stack ?? e.message}`));
  page.on('console', (m) => {
    if (m.type() === 'error' || m.type() === 'warning') plaintes.push(`${m.type()}: ${m.text()}`);
  });
  await page.goto(`https://${hote}/${o.chemin ?? `index.html${o.leger ? '' : '?rendu=webgl'}`}`);
  await page.addStyleTag({ content: CSS_JOUEUR });
  // Without a card, putting an empty canvas on the screen costs more than all the rest.
  const montre = (oui: boolean) =>
    page
      .locator('canvas#c')
      .evaluateAll(
        ([toile], visible) => toile?.style.setProperty('visibility', visible),
        oui ? 'visible' : 'hidden',
      );
  if (!o.dessine) await montre(false);
  return {
    page,
    contexte,
    plaintes,
    async photo(nom) {
      await montre(true);
      await page.evaluate(async () => {
        if (!Reflect.deleteProperty(globalThis, '__silence')) return;
        // Shadows and smoothings need a few drawn images to settle.
        for (let i = 0; i < 4; i++) await new Promise(requestAnimationFrame);
      });
      mkdirSync('.cache/images', { recursive: true });
      const chemin = resolve(`.cache/images/${nom}.png`);
      await page.screenshot({ path: chemin, timeout: 120_000 });
      if (!o.dessine) {
        await page.evaluate(() => Object.assign(globalThis, { __silence: true }));
        await montre(false);
      }
      return chemin;
    },
    ferme: () => navigateur.close(),
  };
}
