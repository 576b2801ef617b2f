// Photographs the sled in each look that stars unlock: `node outils/lance.mjs atelier/images/luges.ts`.
// Only a browser can draw it, so the pictures are committed: run it again when the sled changes.
import '../../tests/outils/sans-page';

import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import sharp from 'sharp';
import { NEON_PALETTE } from '../../modes/progres/apparence-luge';
import { octetsImage, ouvreStudio } from './studio';

const LARGEUR = 224;
const HAUTEUR = 176;

type Luge = (glb: string, neon: number | null) => Promise<string>;

const glb = readFileSync('en-ligne/assets/models/custom/luge-v2.glb').toString('base64');
const studio = await ouvreStudio('atelier/images/luges-page.ts', 3 * LARGEUR, 3 * HAUTEUR);
mkdirSync('en-ligne/assets/img/Luges-neon', { recursive: true });
for (const { img, col, seul } of NEON_PALETTE) {
  if (!img) continue;
  const adresse = await studio.page.evaluate(
    ([glb, neon]) =>
      (window as unknown as { luge: Luge }).luge(glb as string, neon as number | null),
    [glb, seul ? null : col],
  );
  const image = sharp(octetsImage(adresse)).resize(LARGEUR, HAUTEUR);
  writeFileSync(`en-ligne/${img}`, await image.png({ compressionLevel: 9 }).toBuffer());
}
await studio.ferme();
