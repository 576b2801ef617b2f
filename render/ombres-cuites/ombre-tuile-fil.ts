// Decodes shadow tiles beside the game: one takes as long as several images.
import { dansUnFil } from '../../commun/fil';

/** Bytes of a tile, moonlight and sky side by side, for each size from whole to a single texel. */
export type Niveaux = Uint8Array[];

/**
 * Reads the picture at `url`, which must be `n` texels wide. Runs in a worker, from its own text: it
 * may use nothing from outside.
 */
async function decode(url: string, n: number, ciel: boolean): Promise<Uint8Array[]> {
  const reponse = await fetch(url);
  if (!reponse.ok) throw new Error(`tuile absente : ${reponse.status}`);
  const image = await createImageBitmap(await reponse.blob(), {
    colorSpaceConversion: 'none',
    premultiplyAlpha: 'none',
  });
  if (image.width !== n || image.height !== n) throw new Error(`tuile de ${image.width} pixels`);
  const toile = new OffscreenCanvas(n, n);
  const pinceau = toile.getContext('2d', { willReadFrequently: true })!;
  pinceau.drawImage(image, 0, 0);
  const { data } = pinceau.getImageData(0, 0, n, n);
  image.close();
  let niveau = new Uint8Array(2 * n * n);
  for (let k = 0; k < n * n; k++) {
    niveau[2 * k] = data[4 * k];
    niveau[2 * k + 1] = ciel ? data[4 * k + 1] : 255;
  }
  const niveaux = [niveau];
  // An odd size loses its last row and column.
  for (let l = n, m = n >> 1; m >= 1; l = m, m >>= 1) {
    const moitie = new Uint8Array(2 * m * m);
    for (let j = 0; j < m; j++) {
      for (let i = 0; i < 2 * m; i++) {
        const o = 4 * j * l + 2 * i - (i & 1);
        moitie[2 * j * m + i] =
          (niveau[o] + niveau[o + 2] + niveau[o + 2 * l] + niveau[o + 2 * l + 2] + 2) >> 2;
      }
    }
    niveaux.push(moitie);
    niveau = moitie;
  }
  return niveaux;
}

/** Bytes of the tile at an absolute address. Fails when it is missing or has another size. */
export const otLisTuile: (url: string, n: number, ciel: boolean) => Promise<Niveaux> =
  dansUnFil(decode);
