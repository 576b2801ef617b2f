// Contact sheet of the models under the night light, each as large as it stands on the mountain:
// `node outils/lance.mjs tests/images/planche.ts` takes all, words choose by path (`Chalet lamp`).
// `--tour` shows each from four sides, `--clips` what the animals do. It lands in `.cache/images/planche.png`.
import { mkdirSync } from 'node:fs';
import sharp, { type OverlayOptions } from 'sharp';
import { octetsImage, ouvreStudio } from '../../atelier/images/studio';
import { MODELES } from '../../atelier/modeles/modeles';
import type { Prise } from './modeles-page';

const [L, H] = [384, 288];
const demande = process.argv.slice(2);
const tours = demande.includes('--tour') ? [0, 1, 2, 3] : [0];
const COLONNES = 4;
const mots = demande.filter((m) => !m.startsWith('--')).map((m) => m.toLowerCase());
const choix = Object.entries(MODELES).filter(
  ([chemin]) => !mots.length || mots.some((m) => chemin.toLowerCase().includes(m)),
);

const studio = await ouvreStudio('tests/images/modeles-page.ts', L, H);
const vignettes: OverlayOptions[] = [];
const prises = choix.flatMap(([fichier, { echelle, clips = [] }]): Prise[] =>
  demande.includes('--clips')
    ? clips.flatMap((nom) =>
        [0, 0.25, 0.5, 0.75].map((t) => ({ fichier, clip: [nom, t], tour: 3 })),
      )
    : tours.map((tour) => ({ fichier, echelle, tour })),
);
for (const [i, prise] of prises.entries()) {
  const [image] = await studio.page.evaluate(
    (p) => (window as unknown as { photographie(p: Prise): Promise<string[]> }).photographie(p),
    prise,
  );
  if (!image) continue;
  const [left, top] = [(i % COLONNES) * L, Math.floor(i / COLONNES) * H];
  const nom = `<svg width="${L}" height="20"><text x="8" y="14" font-family="sans-serif" font-size="12" fill="#fff">${prise.fichier.replace(/.*\//, '')}</text></svg>`;
  vignettes.push({ input: octetsImage(image), left, top }, { input: Buffer.from(nom), left, top });
}
await studio.ferme();

mkdirSync('.cache/images', { recursive: true });
const lignes = Math.ceil(prises.length / COLONNES);
const colonnes = Math.min(COLONNES, prises.length);
await sharp({
  create: { width: colonnes * L, height: lignes * H, channels: 3, background: '#000' },
})
  .composite(vignettes)
  .png()
  .toFile('.cache/images/planche.png');
