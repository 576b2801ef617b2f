// Pictures of the models under the night light: `node outils/lance.mjs tests/images/modeles.ts sapin`.
// A path below `assets/models/` shows any other model (`custom/signe.glb`).
// They land in `.cache/images/`.
import { mkdirSync, writeFileSync } from 'node:fs';
import { octetsImage, ouvreStudio } from '../../atelier/images/studio';
import type { Prise } from './modeles-page';

/**
 * Each key is the word that chooses a subject on the command line and the stem of its file names.
 * Each pair in `vues` is camera then target, and gives one numbered picture: `sapin` makes
 * sapin-1.png and sapin-2.png.
 */
const SUJETS: Record<string, Prise> = {
  lugeur: {
    fichier: 'lugeur',
    vues: [
      [
        [0, 2.4, -5],
        [0, 0.55, 0],
      ],
      [
        [2.2, 1.2, -2.6],
        [0, 0.55, -0.1],
      ],
      [
        [3.2, 0.9, 0.4],
        [0, 0.5, 0],
      ],
      [
        [-1.8, 1.3, 2.6],
        [0, 0.55, 0],
      ],
    ],
  },
  distance: {
    fichier: 'lugeur',
    champ: 20,
    vues: [
      [
        [0, 6.5, -12.5],
        [0, 0.5, 0],
      ],
    ],
  },
  bras: {
    fichier: 'lugeur',
    bras: 1,
    vues: [
      [
        [0.6, 1.6, -3.6],
        [0, 0.6, 0],
      ],
      [
        [-1.2, 1.3, 3.2],
        [0, 0.6, 0],
      ],
    ],
  },
  luge: {
    fichier: 'custom/luge-v2.glb',
    echelle: 1.3,
    vues: [
      [
        [-2.2, 1.3, 1.3],
        [0, 0.15, 0],
      ],
      [
        [2, 0.9, 1.5],
        [0, 0.15, 0],
      ],
    ],
  },
  sapin: {
    fichier: 'game/trees/sapin.glb',
    echelle: 4.3,
    vues: [
      [
        [8, 2.5, 12],
        [0, 2.7, 0],
      ],
      [
        [-12, 6, -6],
        [0, 2.7, 0],
      ],
    ],
  },
  chalet: {
    fichier: 'custom/Chalets/Chalet-02.glb',
    vues: [
      [
        [14, 6, 19],
        [0, 3.6, 0],
      ],
      [
        [-16, 9, -15],
        [0, 3.6, 0],
      ],
    ],
  },
  arche: {
    fichier: 'custom/arche-depart.glb',
    echelle: 79.5,
    vues: [
      [
        [-30, 5, 4],
        [0, 5, 0],
      ],
      [
        [20, 9, -14],
        [0, 5, 0],
      ],
    ],
  },
};

const studio = await ouvreStudio('tests/images/modeles-page.ts', 800, 600);
mkdirSync('.cache/images', { recursive: true });
const choix = process.argv.slice(2);
// A path joins the table under its own text as key, so the name test in the loop below finds it
// like a listed subject. Having no `vues`, it is framed by the page itself and gives a single
// picture.
for (const fichier of choix.filter((c) => c.endsWith('.glb'))) {
  SUJETS[fichier] = { fichier, tour: 0 };
}
for (const [nom, sujet] of Object.entries(SUJETS)) {
  if (choix.length && !choix.includes(nom)) continue;
  // The callback runs in the page, where `photographie` hangs on the window. The subject is passed
  // as an argument because the callback can't see this script's variables, so a Prise must hold
  // plain data only.
  const images = await studio.page.evaluate(
    (prise) =>
      (window as unknown as { photographie(p: Prise): Promise<string[]> }).photographie(prise),
    sujet,
  );
  // A model that doesn't load comes back as an empty list and writes nothing. Only the folders are
  // cut from the name: `custom/signe.glb` becomes signe.glb-1.png.
  images.forEach((image, i) => {
    writeFileSync(`.cache/images/${nom.replace(/.*\//, '')}-${i + 1}.png`, octetsImage(image));
  });
}
await studio.ferme();
