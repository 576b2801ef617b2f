// The set where pictures and films of the game are taken: the real page under a clock moved by
// hand, a place by its name, console commands, stills.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { nomPiste, type TracePiste } from '../../terrain/pistes/pistes';
import { horloge } from './horloge';
import { ouvreJeu } from './page';
import type { ConsoleJeu } from './partie';

const PISTES = 'en-ligne/assets/img/Relief/pistes.json';

/** Metres from the summit, heading in degrees (0 looks toward +z, 90 toward +x). */
export interface Lieu {
  nom: string;
  x: number;
  z: number;
  cap: number;
  /** Axis of the piste that the place was named after, from there on. */
  axe?: [x: number, z: number][];
}

/** Options that every script which takes pictures understands. */
export const OPTIONS = {
  taille: { type: 'string', default: '640x360' },
  nom: { type: 'string', default: '' },
  console: { type: 'string', default: '' },
  'sans-hud': { type: 'boolean', default: false },
  brut: { type: 'boolean', default: false },
  auteur: { type: 'boolean', default: false },
  leger: { type: 'boolean', default: false },
} as const;

/** The emulated card draws the game only; put together by it, the page would cost as much again. */
const ECONOMIE = '--disable-gpu-compositing';
const SANS_LISSAGE = '--webgl-antialiasing-mode=none';

/** `1300,-1260,90`, or a part of a piste's name: `combe@600` is 600 m down it, `combe` just below its arch. */
export function lieu(texte: string): Lieu {
  const nom = texte.replace(/[^\p{L}\p{N}@-]+/gu, '_');
  const nombres = texte.split(',').map(Number);
  if (nombres.length >= 2 && nombres.every(Number.isFinite)) {
    const [x, z, cap = (Math.atan2(x, z) * 180) / Math.PI] = nombres;
    return { nom, x, z, cap };
  }
  const [partie, metres = '120'] = texte.toLowerCase().split('@');
  const pistes: TracePiste[] = JSON.parse(readFileSync(PISTES, 'utf8'));
  const piste = pistes.find((p) => nomPiste(p).toLowerCase().includes(partie));
  if (!piste) throw new Error(`No place and no piste is called "${texte}".`);
  let reste = Number(metres);
  let k = 0;
  for (; k < piste.length - 2 && reste > 0; k++) {
    reste -= Math.hypot(piste[k + 1][0] - piste[k][0], piste[k + 1][1] - piste[k][1]);
  }
  const axe = piste.slice(k).map(([x, z]): [number, number] => [x, z]);
  const [[x, z], [bx, bz]] = axe;
  return { nom, x, z, cap: (Math.atan2(bx - x, bz - z) * 180) / Math.PI, axe };
}

export interface Luge {
  /** Place as shares of the map, heading in radians. */
  rx: number;
  rz: number;
  yaw: number;
  kmh: number;
}

export type Plateau = Awaited<ReturnType<typeof ouvrePlateau>>;

/** Opens the game and goes through its title into play, by the keyboard. */
export async function ouvrePlateau(o: {
  taille: string;
  'sans-hud': boolean;
  brut: boolean;
  auteur: boolean;
  leger?: boolean;
}) {
  const [largeur, hauteur] = o.taille.split('x').map(Number);
  const options = o.brut ? [ECONOMIE, SANS_LISSAGE] : [ECONOMIE];
  const { auteur, leger } = o;
  const jeu = await ouvreJeu({ largeur, hauteur, avant: horloge, options, auteur, leger });
  const { page } = jeu;

  /** Lives through `n` images; answers where the sled is then. */
  const vit = (n: number, dessine = false): Promise<Luge> =>
    page.evaluate(
      async ([n, dessine]) => {
        if (n) await __horloge.images(n, !!dessine);
        const { __M } = globalThis as unknown as { __M: ConsoleJeu & { brut(): Luge } };
        return { ...__M.brut(), kmh: Number(__M.state().kmh) };
      },
      [n, Number(dessine)],
    );

  // Time stops with the first image: what lives behind the title would else differ each time.
  await page.evaluate(async () => {
    const titre = document.getElementById('title')!;
    await new Promise<void>((suite) => {
      const regarde = (): void => {
        if (titre.classList.contains('pret')) suite(__horloge.prend());
      };
      new MutationObserver(regarde).observe(titre, { attributes: true });
      regarde();
    });
    document.getElementById('titlePlay')?.focus();
  });
  await page.keyboard.press('Enter');
  await page.evaluate(async () => {
    // No image until the rider is built: how long that takes must not show in the pictures.
    const hud = document.getElementById('gauges');
    while (hud?.hidden) await new Promise((suite) => setTimeout(suite, 10));
    const titre = document.getElementById('title');
    while (titre?.style.display !== 'none') await __horloge.images(1, false);
  });
  // Silent journeys hide the game's canvas.
  const montre = '#c { visibility: visible !important; }';
  const cache = o['sans-hud'] ? 'body > :not(#c) { visibility: hidden !important; }' : '';
  await page.addStyleTag({ content: montre + cache });
  // Any key ends the camera's way from the title to the sled; one that nobody else knows.
  await page.keyboard.press('ScrollLock');
  await vit(40);

  return {
    page,
    vit,
    /** Puts the sled at rest and runs console commands (`M` is `__M`). */
    async pose(l: Lieu, commandes = ''): Promise<Luge> {
      const la = () =>
        page.evaluate(
          ([x, z, cap]) => {
            const M = (globalThis as unknown as { __M: ConsoleJeu }).__M;
            M.tp(0.5 + x / 5000, 0.5 + z / 5000);
            M.setYaw(cap);
          },
          [l.x, l.z, l.cap],
        );
      await la();
      // Decor comes nearer meanwhile, and baked shadows fade in.
      await vit(90);
      // The sled may have slid away.
      await la();
      const dit = await page.evaluate(async (commandes) => {
        const M = (globalThis as unknown as { __M: ConsoleJeu }).__M;
        const AsyncFunction = (async () => {}).constructor as FunctionConstructor;
        return String((await AsyncFunction('M', commandes)(M)) ?? '');
      }, commandes);
      if (dit) console.log(dit);
      return vit(2);
    },
    /** Lives through `n` images and takes the last. */
    async photo(n = 1): Promise<{ luge: Luge; image: Buffer }> {
      const luge = await vit(n, true);
      return { luge, image: await page.screenshot({ timeout: 120_000 }) };
    },
    async ferme() {
      const plaintes = jeu.plaintes.filter((p) => !/404|KHR_parallel|ReadPixels/.test(p));
      if (plaintes.length) console.log(plaintes.slice(0, 12).join('\n'));
      await jeu.ferme();
    },
  };
}

/** Writes `.cache/images/NAME` and says so. */
export function ecris(nom: string, contenu: Buffer, note = ''): void {
  const chemin = `.cache/images/${nom}`;
  mkdirSync(dirname(chemin), { recursive: true });
  writeFileSync(chemin, contenu);
  console.log(chemin, note);
}
