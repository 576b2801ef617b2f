// Writes sounds as WAV, and hands them to the encoders where a file is to be small.
import { execFileSync, spawnSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { extname, join } from 'node:path';
import { type Son, TAUX } from './synthese';

/** Samples of 16 or 24 bits, rounded. */
export function wav(canaux: readonly Son[], bits: 16 | 24): Buffer {
  const octets = bits / 8;
  const trame = canaux.length * octets;
  const taille = canaux[0].length * trame;
  const b = Buffer.alloc(44 + taille);
  b.write('RIFF', 0);
  b.writeUInt32LE(36 + taille, 4);
  b.write('WAVEfmt ', 8);
  b.writeUInt32LE(16, 16);
  b.writeUInt16LE(1, 20);
  b.writeUInt16LE(canaux.length, 22);
  b.writeUInt32LE(TAUX, 24);
  b.writeUInt32LE(TAUX * trame, 28);
  b.writeUInt16LE(trame, 32);
  b.writeUInt16LE(bits, 34);
  b.write('data', 36);
  b.writeUInt32LE(taille, 40);
  const max = 2 ** (bits - 1) - 1;
  canaux.forEach((x, c) => {
    for (let i = 0; i < x.length; i++) {
      const v = Math.round(x[i] * max);
      if (Math.abs(v) > max) throw new Error('son trop fort');
      b.writeIntLE(v, 44 + i * trame + c * octets, octets);
    }
  });
  return b;
}

/** Undoes the twentieth by which lame lowers everything at this rate. */
const LAME_NIVEAU = '1.0526';

/** Asked first: the sounds take minutes, and would be lost. */
export function exigeEncodeurs(): void {
  const absents = ['lame', 'oggenc'].filter((p) => spawnSync(p, ['--version']).error);
  if (absents.length) throw new Error(`Pour encoder les sons, il manque : ${absents.join(', ')}.`);
}

function lance(programme: string, args: string[]): void {
  execFileSync(programme, args, { stdio: ['ignore', 'ignore', 'pipe'] });
}

/** Bytes of a file, in the form that its extension names. */
export function encode(nom: string, canaux: readonly Son[]): Uint8Array {
  if (nom.endsWith('.wav')) return wav(canaux, 16);
  const dossier = mkdtempSync(join(tmpdir(), 'crivane-son-'));
  const brut = join(dossier, 'brut.wav');
  const fichier = join(dossier, `son${extname(nom)}`);
  try {
    writeFileSync(brut, wav(canaux, 24));
    if (nom.endsWith('.ogg')) {
      lance('oggenc', ['-Q', '-q', '4', '-s', '1', '-o', fichier, brut]);
    } else {
      const mono = canaux.length === 1 ? ['-m', 'm'] : [];
      lance('lame', ['-S', '-b', '128', '--scale', LAME_NIVEAU, ...mono, brut, fichier]);
    }
    return readFileSync(fichier);
  } finally {
    rmSync(dossier, { recursive: true });
  }
}
