// What sounds are made of: seeded noise, filters, struck modes, curves. Every sound is an array of
// samples at `TAUX` per second.

import { clampv, lerpv } from '../../commun/calcul';

export const TAUX = 44_100;

export type Son = Float64Array;
/** A draw in [0, 1); the same seed gives the same draws. */
export type Hasard = () => number;

export function hasard(graine: number): Hasard {
  let a = graine >>> 0;
  return () => {
    a = (a + 0x6d2b79f5) | 0;
    let t = Math.imul(a ^ (a >>> 15), 1 | a);
    t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t;
    return ((t ^ (t >>> 14)) >>> 0) / 4294967296;
  };
}

export const entre = (h: Hasard, a: number, b: number): number => lerpv(a, b, h());
/** Evenly spread for the ear: as many draws in each octave. */
export const entreOctaves = (h: Hasard, a: number, b: number): number => a * (b / a) ** h();
export const db = (v: number): number => 10 ** (v / 20);

/** A sound of `duree` seconds; `f` gives the sample at a time. */
export function son(duree: number, f: (t: number) => number = () => 0): Son {
  const x = new Float64Array(Math.round(duree * TAUX));
  for (let i = 0; i < x.length; i++) x[i] = f(i / TAUX);
  return x;
}

export const bruit = (duree: number, h: Hasard): Son => son(duree, () => 2 * h() - 1);

type Forme = 'passe-bas' | 'passe-haut' | 'bande' | 'aigus';

/** What "aigus" adds to the high notes, in dB. */
const AIGUS_DB = 4;

/** Numerator and denominator of a second-order filter. */
function coefficients(forme: Forme, hz: number, q: number): number[] {
  const w = (2 * Math.PI * hz) / TAUX;
  const cos = Math.cos(w);
  const alpha = Math.sin(w) / (2 * q);
  if (forme === 'aigus') {
    const a = db(AIGUS_DB / 2);
    const k = 2 * Math.sqrt(a) * alpha;
    const haut = a + 1 + (a - 1) * cos;
    const bas = a + 1 - (a - 1) * cos;
    return [
      a * (haut + k),
      -2 * a * (a - 1 + (a + 1) * cos),
      a * (haut - k),
      bas + k,
      2 * (a - 1 - (a + 1) * cos),
      bas - k,
    ];
  }
  const b0 = forme === 'bande' ? alpha : (forme === 'passe-bas' ? 1 - cos : 1 + cos) / 2;
  const b1 = forme === 'bande' ? 0 : forme === 'passe-bas' ? 1 - cos : -1 - cos;
  const b2 = forme === 'bande' ? -alpha : b0;
  return [b0, b1, b2, 1 + alpha, -2 * cos, 1 - alpha];
}

/**
 * Filters `x` in place. A loop (`boucle`) goes through twice, so that its start is heard as what
 * follows its end. The band has gain 1 at its centre.
 */
export function filtre(x: Son, forme: Forme, hz: number, q = Math.SQRT1_2, boucle = false): Son {
  const [b0, b1, b2, a0, a1, a2] = coefficients(forme, hz, q);
  let x1 = 0;
  let x2 = 0;
  let y1 = 0;
  let y2 = 0;
  for (let passe = boucle ? 0 : 1; passe < 2; passe++) {
    for (let i = 0; i < x.length; i++) {
      const entree = x[i];
      const y = (b0 * entree + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2) / a0;
      x2 = x1;
      x1 = entree;
      y2 = y1;
      y1 = y;
      if (passe === 1) x[i] = y;
    }
  }
  return x;
}

/** Noise between two frequencies, with an RMS of 1. */
export function bruitBande(
  duree: number,
  h: Hasard,
  bas: number,
  haut: number,
  boucle = false,
): Son {
  const x = bruit(duree, h);
  for (const q of [0.541, 1.307]) {
    filtre(x, 'passe-haut', bas, q, boucle);
    filtre(x, 'passe-bas', haut, q, boucle);
  }
  return gain(x, 1 / efficace(x));
}

export function gain(x: Son, g: number): Son {
  for (let i = 0; i < x.length; i++) x[i] *= g;
  return x;
}

/** Shapes `x` in place by its time in seconds. */
export function module(x: Son, f: (t: number) => number): Son {
  for (let i = 0; i < x.length; i++) x[i] *= f(i / TAUX);
  return x;
}

export function efficace(x: Son): number {
  let somme = 0;
  for (const v of x) somme += v * v;
  return Math.sqrt(somme / x.length);
}

export function crete(x: Son): number {
  let c = 0;
  for (const v of x) c = Math.max(c, Math.abs(v));
  return c;
}

export const aLaCrete = (x: Son, decibels: number): Son => gain(x, db(decibels) / crete(x));

/** Blocks over which the ear sums up, in samples, and how far the next one lies. */
const BLOC = Math.round(0.4 * TAUX);
const PAS_BLOC = BLOC / 4;

/**
 * Loudness in LUFS: the ear hears high notes better than deep ones, and pauses don't count. Only a
 * sound of 0.4 s or more has one.
 */
export function sonie(canaux: readonly Son[]): number {
  const pesees = canaux.map((x) => filtre(filtre(x.slice(), 'aigus', 1500), 'passe-haut', 38, 0.5));
  const blocs: number[] = [];
  for (let i = 0; i + BLOC <= canaux[0].length; i += PAS_BLOC) {
    blocs.push(pesees.reduce((s, x) => s + efficace(x.subarray(i, i + BLOC)) ** 2, 0));
  }
  const moyenne = (seuil: number): number => {
    const forts = blocs.filter((e) => e > seuil);
    return forts.reduce((s, e) => s + e, 0) / forts.length;
  };
  const entendus = moyenne(db(-69.3) ** 2);
  return -0.691 + 10 * Math.log10(moyenne(entendus / 10));
}

export const aLaSonie = (x: Son, lufs: number): Son => gain(x, db(lufs - sonie([x])));

/** Flattens the first peak of a blow, so that its body is heard as loud as it looks. */
export function tasse(x: Son, force: number): Son {
  const k = force / crete(x);
  for (let i = 0; i < x.length; i++) x[i] = Math.tanh(k * x[i]);
  return x;
}

/** Adds `y` to `x` from `t` seconds on; in a loop, what passes the end comes back at the start. */
export function ajoute(x: Son, y: Son, t = 0, g = 1, boucle = false): Son {
  const debut = Math.round(t * TAUX);
  for (let i = 0; i < y.length; i++) {
    const k = debut + i;
    if (boucle) x[((k % x.length) + x.length) % x.length] += g * y[i];
    else if (k >= 0 && k < x.length) x[k] += g * y[i];
  }
  return x;
}

/** Share left `t` seconds after a stroke that falls by 60 dB in `ms`. */
export const chute = (t: number, ms: number): number => 10 ** ((-3000 * t) / ms);

/** A burst of noise between two frequencies, falling by 60 dB in `ms`. */
export function eclat(h: Hasard, bas: number, haut: number, ms: number): Son {
  return module(bruitBande(ms / 1000, h, bas, haut), (t) => chute(t, ms));
}

/** A struck body: each mode is a frequency, the time in ms in which it falls by 60 dB, and a level. */
export function frappe(duree: number, modes: readonly (readonly [number, number, number?])[]): Son {
  const x = son(duree);
  for (const [hz, ms, niveau = 1] of modes) {
    for (let i = 0; i < x.length; i++) {
      const t = i / TAUX;
      x[i] += niveau * Math.sin(2 * Math.PI * hz * t) * chute(t, ms);
    }
  }
  return x;
}

/** A smooth curve through [time, value] points, level outside them. */
export function courbe(...points: readonly (readonly [number, number])[]): (t: number) => number {
  return (t) => {
    const i = points.findIndex(([ti]) => t < ti);
    if (i === 0) return points[0][1];
    if (i < 0) return points[points.length - 1][1];
    const [t0, v0] = points[i - 1];
    const [t1, v1] = points[i];
    const k = (t - t0) / (t1 - t0);
    return v0 + (v1 - v0) * k * k * (3 - 2 * k);
  };
}

/**
 * Noise between -1 and 1, made of waves from `bas` to `haut` Hz, the slow ones larger. Each turns
 * a whole number of times in `duree`, so that it closes on itself.
 */
export function ondes(duree: number, h: Hasard, bas: number, haut: number): (t: number) => number {
  const premiere = Math.max(1, Math.round(bas * duree));
  const derniere = Math.max(premiere, Math.round(haut * duree));
  const pas = Math.ceil((derniere - premiere + 1) / 40);
  const table = new Float64Array(Math.ceil(duree * Math.max(50, 24 * haut)));
  let variance = 0;
  for (let n = premiere; n <= derniere; n += pas) {
    const phase = entre(h, 0, 2 * Math.PI);
    const a = n ** -0.5;
    variance += (a * a) / 2;
    for (let i = 0; i < table.length; i++) {
      table[i] += a * Math.sin((2 * Math.PI * n * i) / table.length + phase);
    }
  }
  // Two standard deviations reach 1; the rare peaks beyond are flattened.
  const norme = 2 * Math.sqrt(variance);
  return (t) => {
    const place = (t / duree - Math.floor(t / duree)) * table.length;
    const i = Math.floor(place);
    const ici = table[i % table.length];
    return Math.tanh(lerpv(ici, table[(i + 1) % table.length], place - i) / norme);
  };
}

/** Fades the first and last seconds; 0 leaves an end as it is. */
export function bords(x: Son, entree: number, sortie: number): Son {
  const fin = x.length / TAUX;
  const monte = (k: number) => Math.sin((Math.PI / 2) * clampv(k, 0, 1));
  return module(
    x,
    (t) => (entree ? monte(t / entree) : 1) * (sortie ? monte((fin - t) / sortie) : 1),
  );
}
