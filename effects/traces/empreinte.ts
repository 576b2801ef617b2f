// Size of the hollow that a landing leaves, longest ahead. One that deepens in steps has an outline, too:
// a drop whose round head took the shock. Numbers in, numbers out; any unit of length.

export const EMPREINTE = {
  /** Outline points on each side. */
  NP: 26,
  /** Half-length of the head and half-width, for a body 1 wide. */
  TETE: 0.62,
  LARGE: 0.52,
  TRAINE_EXP: 0.75,
  BRUIT: 0.3,
  /** The rim of thrown snow is this much larger than the hollow. */
  BOURRELET: 1.28,
  FOND_RECUL: 0.34,
  BORD_ALPHA: 0.26,
  /** Share of a smooth hollow that is its flat bottom; how far that lies under the head, and aside. */
  FOND: 0.12,
  FOND_TETE: 0.62,
  FOND_COTE: 0.3,
};

export interface Dims {
  /** Half-length of the head, half-width, length of the tail. */
  Lb: number;
  W: number;
  Lf: number;
}

export function empreinteDims(
  corps: number,
  k: number,
  taille: number,
  ech: number,
  elong: number,
): Dims {
  const t = corps * k * taille * ech;
  const Lb = EMPREINTE.TETE * t;
  return { Lb, W: EMPREINTE.LARGE * t, Lf: Lb * elong };
}

/**
 * Where a smooth hollow is deepest, on a circle of radius 1 that stands for it: under the head, which
 * took the shock, and toward the edge that did.
 */
export function empreinteFond({ elong, lean }: { elong: number; lean: number }): [number, number] {
  return [-EMPREINTE.FOND_TETE * (1 - 1 / elong), EMPREINTE.FOND_COTE * lean];
}

/** Noise of the rim in [0, 1), its own for each landing `g`. */
export function empreinteBruit(i: number, c: number, g: number): number {
  const x = Math.sin(127.1 * i + 311.7 * c + 74.7 * g) * 43758.5453;
  return x - Math.floor(x);
}

export interface Contour extends Dims {
  /** Edge that took the shock, -1 to 1: that side opens wider by `asym`, and all moves by `dec`. */
  lean?: number;
  asym?: number;
  dec?: number;
  g?: number;
  gain?: number;
  amp?: number;
  c?: number;
  /** Moves all of it ahead. */
  dx?: number;
}

/** Gives each point of the closed outline to `point`, x ahead and y toward the side of lean 1. */
export function empreinteContour(
  {
    Lb,
    W,
    Lf,
    lean = 0,
    asym = 0,
    dec = 0,
    g = 0,
    gain = 1,
    amp = EMPREINTE.BRUIT,
    c = 1,
    dx = 0,
  }: Contour,
  point: (x: number, y: number) => void,
): void {
  const { NP, TRAINE_EXP } = EMPREINTE;
  for (let s = 0; s < 2; s++) {
    const signe = s ? -1 : 1;
    const a = gain * (1 + asym * lean * signe);
    for (let i = 0; i <= NP; i++) {
      const ii = s ? NP - i : i;
      const x = -Lb + (ii / NP) * (Lb + Lf);
      const h =
        x <= 0 ? Math.sqrt(Math.max(0, 1 - (x / Lb) ** 2)) : Math.max(0, 1 - x / Lf) ** TRAINE_EXP;
      const bruit = 1 + amp * (empreinteBruit(ii, c + 17 * s, g) - 0.5);
      point(x * gain + dx, signe * W * h * a * bruit + dec);
    }
  }
}
