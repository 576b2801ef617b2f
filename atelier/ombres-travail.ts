// One core's share of the shadow tiles.
import sharp from 'sharp';
import { remplace } from '../outils/fichiers.mjs';
import { donneesRecues, mesLignes } from './coeurs';
import { cuisTuile, type Forme, poseCasteurs, type Sol, TUILE_PX } from './ombres-tuile';

export interface Travail {
  sol: Sol;
  lune: { x: number; y: number; z: number };
  formes: Forme[];
  /** Places of the casters near each tile, and the file that the tile goes to. */
  tuiles: { x: number; z: number; poses: Float32Array; fichier: string }[];
}

const { tuiles, formes, sol, lune } = donneesRecues<Travail>();
// The cores are taken already.
sharp.concurrency(1);
for (const k of mesLignes(tuiles.length)) {
  const { x, z, poses, fichier } = tuiles[k];
  const px = cuisTuile(x, z, poseCasteurs(formes, poses), sol, lune);
  const image = sharp(px, { raw: { width: TUILE_PX, height: TUILE_PX, channels: 3 } });
  const webp = await image.webp({ lossless: true, effort: 1 }).toBuffer();
  // At once: what a run that is cut off has finished serves the next one.
  remplace(fichier, webp);
}
