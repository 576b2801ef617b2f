// Photographs the characters for their speech bubbles: `node outils/lance.mjs atelier/images/vignettes.ts`.
// Only a browser can draw them, so the portraits are committed: run it again when the figures change.
import { readFileSync, writeFileSync } from 'node:fs';
import sharp from 'sharp';
import { ecrisGlb, type Modele } from '../modeles/ecriture';
import { mavine, oskel, pellan, rudo } from '../modeles/personnages';
import { octetsImage, ouvreStudio } from './studio';

const COTE = 224;

/** Who looks which way: the rider answers from the other side. */
const PORTRAITS: [nom: string, modele: Modele | string, tour: number][] = [
  ['Tobrik', 'en-ligne/assets/models/Tobrik-echarpe.glb', -0.42],
  ['Mavine', mavine(), 0.42],
  ['rudo', rudo(), 0.42],
  ['Pellan', pellan(), 0.42],
  ['oskel', oskel(), 0.42],
];

/** A night sky that warms towards the ground, the same behind all. */
const FOND = Buffer.from(`<svg xmlns="http://www.w3.org/2000/svg" width="${COTE}" height="${COTE}">
  <defs><linearGradient id="n" x1="0" y1="0" x2="0" y2="1">
    <stop offset="0" stop-color="#33407e"/><stop offset="0.62" stop-color="#7d76bd"/>
    <stop offset="1" stop-color="#f0b98c"/></linearGradient></defs>
  <rect width="100%" height="100%" fill="url(#n)"/></svg>`);

const studio = await ouvreStudio('atelier/images/vignettes-page.ts', 3 * COTE, 3 * COTE);
for (const [nom, modele, tour] of PORTRAITS) {
  const octets = typeof modele === 'string' ? readFileSync(modele) : await ecrisGlb(modele);
  const adresse = await studio.page.evaluate(
    ([glb, tour]) =>
      (window as unknown as { portrait(glb: string, tour: number): Promise<string> }).portrait(
        glb as string,
        tour as number,
      ),
    [Buffer.from(octets).toString('base64'), tour],
  );
  const figure = await sharp(octetsImage(adresse)).resize(COTE, COTE).png().toBuffer();
  const image = sharp(FOND)
    .composite([{ input: figure }])
    .removeAlpha();
  writeFileSync(
    `en-ligne/assets/img/Vignette-${nom}.png`,
    await image.png({ compressionLevel: 9, palette: true, quality: 92 }).toBuffer(),
  );
}
await studio.ferme();
