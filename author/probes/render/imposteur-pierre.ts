// The picture that may stand for boulders far away.
import { arrondi } from '../../../commun/calcul';
import { imagePierre } from '../../../world/hors-jeu/pierres-images';
import { type Commandes, prend, texte } from '../../prend';
import { capPixels } from '../../prises/captures';

/** Side in pixels, and greys, of the board behind it: else a hole would look like a dark stone. */
const CARRE = 16;
const DAMIER = [0x2a3442, 0x3a4657];
/** Opacity above which a pixel is drawn. */
const VU = 115;

async function imposteurPierre(nom = 'imposteur-pierre') {
  const image = imagePierre();
  if (!image) return "🪨 pas d'imposteur : les pierres se dessinent entières, jusqu'à 1500 m";
  const { pixels, cote, rapport } = image;
  const surDamier = new Uint8ClampedArray(pixels.length);
  let vus = 0;
  for (let k = 0; k < cote * cote; k++) {
    const opacite = pixels[4 * k + 3] / 255;
    const carre = Math.floor((k % cote) / CARRE) + Math.floor(k / cote / CARRE);
    const fond = DAMIER[carre % 2];
    for (const c of [0, 1, 2]) {
      const dessous = (fond >> (8 * (2 - c))) & 255;
      surDamier[4 * k + c] = pixels[4 * k + c] * opacite + dessous * (1 - opacite);
    }
    if (pixels[4 * k + 3] > VU) vus++;
  }
  await capPixels(nom, surDamier, cote, cote);
  return {
    taille: cote,
    rapport: arrondi(rapport, 2),
    part_opaque: arrondi((100 * vus) / cote ** 2, 1),
  };
}

export const commandes: Commandes = {
  imposteurPierre: prend([texte('un nom de capture')], imposteurPierre),
};
