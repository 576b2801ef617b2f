// Seeded value noise for painted pictures.

import { doux } from '../../commun/calcul';

function hache(x: number, y: number, graine: number): number {
  let h = Math.imul(x, 374761393) ^ Math.imul(y, 668265263) ^ Math.imul(graine, 1274126177);
  h = Math.imul(h ^ (h >>> 13), 1103515245);
  return ((h ^ (h >>> 16)) >>> 0) / 4294967296;
}

const replie = (k: number, tour: number): number => (tour ? ((k % tour) + tour) % tour : k);

/** Smooth noise from 0 to 1 with cells of one unit. It repeats every `tour` cells, for tiles. */
export function bruit(x: number, y: number, graine = 0, tour = 0): number {
  const i = Math.floor(x);
  const j = Math.floor(y);
  const u = x - i;
  const v = y - j;
  const su = doux(u);
  const sv = doux(v);
  const [a, b] = [replie(i, tour), replie(i + 1, tour)];
  const [c, d] = [replie(j, tour), replie(j + 1, tour)];
  const haut = hache(a, c, graine) * (1 - su) + hache(b, c, graine) * su;
  const bas = hache(a, d, graine) * (1 - su) + hache(b, d, graine) * su;
  return haut * (1 - sv) + bas * sv;
}

/** Sum of `octaves` noises, each twice as fine and half as strong; from 0 to 1. */
export function nuage(x: number, y: number, octaves: number, graine = 0, tour = 0): number {
  let somme = 0;
  let poids = 0;
  for (let o = 0, force = 1; o < octaves; o++, force /= 2) {
    somme += force * bruit(x, y, graine + o, tour * 2 ** o);
    poids += force;
    x = x * 2 + 17.3;
    y = y * 2 + 9.1;
  }
  return somme / poids;
}

/** Seeded draws from 0 to 1. */
export function tirage(graine: number): () => number {
  let n = 0;
  return () => hache(n++, 7, graine);
}
