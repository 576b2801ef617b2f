// Paints the background of the title: `node outils/lance.mjs atelier/images/titre.ts`.
// A number after it draws coarser, for a quick look: 0.5 is half as many points a side.
// It takes a browser and half a minute, so its picture is committed.
import sharp from 'sharp';
import { octetsImage, ouvreStudio } from './studio';

const SORTIE = 'en-ligne/assets/img/background-demarage.jpg';

const studio = await ouvreStudio('atelier/images/titre-page.ts', 1920, 1080);
const adresse = await studio.page.evaluate(
  (finesse) => (window as unknown as { peins(f: number): Promise<string> }).peins(finesse),
  Number(process.argv[2] ?? 2),
);
await studio.ferme();

const image = await sharp(octetsImage(adresse)).resize(1920, 1080).removeAlpha().png().toBuffer();
// Bright parts bleed into the cold air.
const eclat = await sharp(image).linear(1.7, -200).blur(16).toBuffer();
const bords = Buffer.from(
  '<svg width="1920" height="1080"><radialGradient id="v" cx=".5" cy=".46" r=".75"><stop offset=".55" stop-color="#fff"/><stop offset="1" stop-color="#8a8cb8"/></radialGradient><rect width="1920" height="1080" fill="url(#v)"/></svg>',
);
await sharp(image)
  .composite([
    { input: eclat, blend: 'screen' },
    { input: bords, blend: 'multiply' },
  ])
  .jpeg({ quality: 91, chromaSubsampling: '4:4:4' })
  .toFile(SORTIE);
