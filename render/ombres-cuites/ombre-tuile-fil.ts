// Decodes shadow tiles beside the game: one takes as long as several images.
import { muet } from '../../commun/muet';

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
  for (let m = n / 2; m >= 1; m /= 2) {
    const moitie = new Uint8Array(2 * m * m);
    for (let j = 0; j < m; j++) {
      for (let i = 0; i < 2 * m; i++) {
        const o = 8 * j * m + 2 * i - (i & 1);
        moitie[2 * j * m + i] =
          (niveau[o] + niveau[o + 2] + niveau[o + 4 * m] + niveau[o + 4 * m + 2] + 2) >> 2;
      }
    }
    niveaux.push(moitie);
    niveau = moitie;
  }
  return niveaux;
}

type Demande = [url: string, n: number, ciel: boolean];
interface Reponse {
  id: number;
  niveaux?: Niveaux;
  err?: string;
}

const PROGRAMME = `const decode = ${decode};
onmessage = async ({ data: { id, demande } }) => {
  try {
    const niveaux = await decode(...demande);
    postMessage({ id, niveaux }, niveaux.map((n) => n.buffer));
  } catch (e) {
    postMessage({ id, err: String(e?.message ?? e) });
  }
};`;

/** Not tried yet, running, or not to be had for as long as the page lives. */
let fil: Worker | null | undefined;
let numero = 0;
const attente = new Map<number, { suite(n: Niveaux): void; echec(e: Error): void }>();

function perdu(e: unknown): void {
  muet(e, 'ombres:fil');
  fil = null;
  for (const { echec } of attente.values()) echec(new Error('fil de décodage perdu'));
  attente.clear();
}

function ouvreFil(): Worker | null {
  if (typeof Worker === 'undefined' || typeof OffscreenCanvas === 'undefined') return null;
  try {
    const adresse = URL.createObjectURL(new Blob([PROGRAMME], { type: 'text/javascript' }));
    const ouvert = new Worker(adresse);
    URL.revokeObjectURL(adresse);
    ouvert.onmessage = ({ data: { id, niveaux, err } }: MessageEvent<Reponse>) => {
      const demande = attente.get(id);
      attente.delete(id);
      if (niveaux) demande?.suite(niveaux);
      else demande?.echec(new Error(err));
    };
    ouvert.onerror = perdu;
    return ouvert;
  } catch (e) {
    muet(e, 'ombres:fil');
    return null;
  }
}

/** Bytes of the tile at an absolute address. Fails when it is missing or has another size. */
export function _otLisTuile(...demande: Demande): Promise<Niveaux> {
  fil ??= fil === undefined ? ouvreFil() : null;
  const ouvert = fil;
  if (!ouvert) return decode(...demande);
  return new Promise((suite, echec) => {
    numero += 1;
    attente.set(numero, { suite, echec });
    ouvert.postMessage({ id: numero, demande });
  });
}
