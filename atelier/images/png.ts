// Writes PNG files whose bytes depend on the pixels alone.
import { zlibSync } from 'fflate';

/**
 * CRC-32 remainders of the 256 byte values, lowest bit first. Value 128 is shifted down to 1 in
 * seven rounds, and the eighth gives 0xedb88320.
 */
const TABLE = Uint32Array.from({ length: 256 }, (_, n) => {
  for (let k = 0; k < 8; k++) n = n & 1 ? 0xedb88320 ^ (n >>> 1) : n >>> 1;
  return n;
});

function crc(octets: Uint8Array): number {
  let c = 0xffffffff;
  for (const o of octets) c = TABLE[(c ^ o) & 255] ^ (c >>> 8);
  // The shift by 0 turns JavaScript's signed result into the unsigned number that the file stores.
  return (c ^ 0xffffffff) >>> 0;
}

function bloc(type: string, donnees: Uint8Array): Uint8Array {
  const sortie = new Uint8Array(12 + donnees.length);
  const vue = new DataView(sortie.buffer);
  vue.setUint32(0, donnees.length);
  for (let i = 0; i < 4; i++) sortie[4 + i] = type.charCodeAt(i);
  sortie.set(donnees, 8);
  // The checksum covers the type and the data, but not the length before them.
  vue.setUint32(8 + donnees.length, crc(sortie.subarray(4, 8 + donnees.length)));
  return sortie;
}

const TYPES = { 1: 0, 2: 4, 3: 2, 4: 6 } as const;

/** 8 bits a channel; 1 = grey, 2 = grey and alpha, 3 = RGB, 4 = RGBA. */
export function ecrisPng(pixels: Uint8Array, largeur: number, canaux: 1 | 2 | 3 | 4): Uint8Array {
  const pas = largeur * canaux;
  // Rows must be complete: 1,048,576 bytes at 512 pixels and 4 channels give 512 rows.
  const hauteur = pixels.length / pas;
  const entete = new Uint8Array(13);
  const vue = new DataView(entete.buffer);
  vue.setUint32(0, largeur);
  vue.setUint32(4, hauteur);
  entete[8] = 8;
  entete[9] = TYPES[canaux];
  // Every row is stored as its difference from the row above, which compresses well.
  const lignes = new Uint8Array(hauteur * (pas + 1));
  for (let y = 0; y < hauteur; y++) {
    const de = y * pas;
    const vers = y * (pas + 1);
    // Each row starts with its filter number; 2 means "subtract the row above".
    lignes[vers] = 2;
    for (let x = 0; x < pas; x++) {
      // The byte array wraps negative differences: 10 - 250 is stored as 16. The first row
      // subtracts zero.
      lignes[vers + 1 + x] = pixels[de + x] - (y ? pixels[de + x - pas] : 0);
    }
  }
  const parts = [
    Uint8Array.of(137, 80, 78, 71, 13, 10, 26, 10),
    bloc('IHDR', entete),
    bloc('IDAT', zlibSync(lignes, { level: 9 })),
    bloc('IEND', new Uint8Array(0)),
  ];
  const sortie = new Uint8Array(parts.reduce((n, p) => n + p.length, 0));
  let place = 0;
  for (const part of parts) {
    sortie.set(part, place);
    place += part.length;
  }
  return sortie;
}
