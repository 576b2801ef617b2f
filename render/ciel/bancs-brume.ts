// One fog bank across each slope.

export const etatBrume = {
  /** How deep the rider stands in a fog bank, 0 to about 1. */
  fogInside: 0,
};

export interface BancBrume {
  u: number;
  v: number;
}

export const FOG_BANKS: readonly BancBrume[] = [];
export const FOG_BANK_RADIUS = 180;

/** Neutral: no fog bank. */
export function buildFogBanks(): void {}

/**
 * Each image: the banks drift, and the fog closes in when the rider stands in one.
 * Neutral: no fog bank, `fogInside` stays 0.
 */
export function majBrume(_dt: number): void {}
