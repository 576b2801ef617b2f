// Photographs the fir for the woods far away: `node outils/lance.mjs atelier/images/sapin.ts`.
// It wears the game's own materials, which only a browser can draw, so its picture is committed:
// run it again when the fir, its materials or the night light change.
import { writeFileSync } from 'node:fs';
import sharp from 'sharp';
import { ecrisPng } from './png';
import { octetsImage, ouvreStudio } from './studio';

const SORTIE = 'en-ligne/assets/img/Sapin-billboard.png';
const COTE = 512;

const studio = await ouvreStudio('atelier/images/sapin-page.ts', 4 * COTE, 4 * COTE);
const adresse = await studio.page.evaluate(() =>
  (window as unknown as { photographie(): Promise<string> }).photographie(),
);
await studio.ferme();

const { data } = await sharp(octetsImage(adresse))
  .resize(COTE, COTE)
  .ensureAlpha()
  .raw()
  .toBuffer({ resolveWithObject: true });
const pixels = new Uint8Array(data);
const moyenne = [0, 0, 0, 0];
for (let i = 0; i < pixels.length; i += 4) {
  if (pixels[i + 3] < 250) continue;
  for (let k = 0; k < 3; k++) moyenne[k] += pixels[i + k];
  moyenne[3]++;
}
// Hard edges, and the fir's own colour behind them: smaller sizes mix in what lies outside.
for (let i = 0; i < pixels.length; i += 4) {
  const dedans = pixels[i + 3] >= 128;
  if (!dedans) for (let k = 0; k < 3; k++) pixels[i + k] = Math.round(moyenne[k] / moyenne[3]);
  pixels[i + 3] = dedans ? 255 : 0;
}
writeFileSync(SORTIE, ecrisPng(pixels, COTE, 4));
