// How steep the drawn ground is, as a smooth picture for the edge of bare rock (`roche-bord.ts`). The
// ground itself has one slope for each of its triangles: the edge would follow their sides.

import {
  ClampToEdgeWrapping,
  DataTexture,
  DataUtils,
  HalfFloatType,
  LinearFilter,
  Vector4,
} from 'three';
import { clampv } from '../../commun/calcul';
import { enCarte } from '../../commun/coordonnees';

/** A round part of the mountain; with a negative radius, all of it. `fondu` lies beyond the radius. */
export interface ZoneRoche {
  x: number;
  z: number;
  r: number;
  fondu?: number;
}

export const reglages = {
  /** Rock on the whole mountain, or on its steepest flank alone, with a finer picture. */
  ENABLE_ROCHE_BORD_PARTOUT: true,
  ROCHE_BORD_ZONE: { x: 1125, z: -1375, r: 500, fondu: 80 } as ZoneRoche,
};

const PARTOUT: ZoneRoche = { x: 0, z: 0, r: -1 };
export const rocheBordZone = (): ZoneRoche =>
  reglages.ENABLE_ROCHE_BORD_PARTOUT ? PARTOUT : reglages.ROCHE_BORD_ZONE;
/** Metres between two pixels. */
export const rocheBordTexel = (): number => (reglages.ENABLE_ROCHE_BORD_PARTOUT ? 4 : 2);

export const FONDU_M = 60;
/** Half the length over which a slope is measured, about a triangle of the ground. In metres: over more
 * of them a low wall would melt into its foot and its top. */
const BASE_M = 4.5;
/** The slope jumps where triangles meet; blurred over more than one of them it makes a curve. */
const FLOU_M = 6;

type Champ = (u: number, v: number) => number;

/** Blurs a square grid along one axis: `pas` is the way to the next value, `rang` to the next line. */
function floute(lu: Float32Array, n: number, poids: number[], pas: number, rang: number) {
  const R = (poids.length - 1) / 2;
  const ecrit = new Float32Array(n * n);
  for (let j = 0; j < n; j++) {
    for (let i = 0; i < n; i++) {
      let s = 0;
      for (let d = -R; d <= R; d++)
        s += poids[d + R] * lu[j * rang + clampv(i + d, 0, n - 1) * pas];
      ecrit[j * rang + i * pas] = s;
    }
  }
  return ecrit;
}

/**
 * Slope of the ground in degrees, how much steeper it gets a metre along x and along z, and how groomed
 * it is. `limite` only counts the ground that is steeper. `cadre` says where the picture lies: its
 * first pixel, its side in metres, its pixels.
 */
export function rocheBordCarte(
  hFn: Champ,
  W: number,
  zone: ZoneRoche,
  limite: number,
  texelM = 2,
  pisteFn?: Champ,
) {
  const debut = performance.now();
  const entiere = !(zone.r >= 0);
  const cote = entiere ? W : 2 * (zone.r + (zone.fondu ?? FONDU_M) + 20);
  const x0 = (entiere ? 0 : zone.x) - cote / 2;
  const z0 = (entiere ? 0 : zone.z) - cote / 2;
  const n = Math.ceil(cote / texelM) + 1;
  const lis = (champ: Champ): Float32Array => {
    const d = new Float32Array(n * n);
    for (let j = 0; j < n; j++) {
      const v = enCarte(z0 + j * texelM, W);
      for (let i = 0; i < n; i++) d[j * n + i] = champ(enCarte(x0 + i * texelM, W), v);
    }
    return d;
  };
  /** Differences over `k` pixels on each side, a metre. */
  const derive = (d: Float32Array, i: number, j: number, k: number): [number, number] => {
    const borne = (c: number): number => clampv(c, 0, n - 1);
    const gx = d[j * n + borne(i + k)] - d[j * n + borne(i - k)];
    const gz = d[borne(j + k) * n + i] - d[borne(j - k) * n + i];
    return [gx / (2 * k * texelM), gz / (2 * k * texelM)];
  };

  const h = lis(hFn);
  const k = Math.max(1, Math.round(BASE_M / texelM));
  const brute = new Float32Array(n * n);
  for (let j = 0; j < n; j++) {
    for (let i = 0; i < n; i++) {
      brute[j * n + i] = (Math.atan(Math.hypot(...derive(h, i, j, k))) * 180) / Math.PI;
    }
  }
  const R = Math.ceil((3 * FLOU_M) / texelM);
  const cloche = Array.from({ length: 2 * R + 1 }, (_, d) =>
    Math.exp(-((((d - R) * texelM) / FLOU_M) ** 2) / 2),
  );
  const somme = cloche.reduce((a, b) => a + b);
  const poids = cloche.map((p) => p / somme);
  const pente = floute(floute(brute, n, poids, 1, n), n, poids, n, 1);

  const damee = pisteFn && lis(pisteFn);
  const px = new Uint16Array(4 * n * n);
  let raides = 0;
  for (let j = 0; j < n; j++) {
    for (let i = 0; i < n; i++) {
      const p = j * n + i;
      if (pente[p] > limite) raides++;
      const [sx, sz] = derive(pente, i, j, 1);
      px[4 * p] = DataUtils.toHalfFloat(pente[p]);
      px[4 * p + 1] = DataUtils.toHalfFloat(sx);
      px[4 * p + 2] = DataUtils.toHalfFloat(sz);
      px[4 * p + 3] = damee ? DataUtils.toHalfFloat(damee[p]) : 0;
    }
  }
  return {
    tex: textureRoche(px, n),
    cadre: new Vector4(x0, z0, cote, n),
    mesure: {
      texels: n * n,
      cote_m: Math.round(cote),
      texel_m: texelM,
      raide_m2: Math.round(raides * texelM ** 2),
      ms: Math.round(performance.now() - debut),
    },
  };
}

export function textureRoche(px: Uint16Array, n: number): DataTexture {
  const tex = new DataTexture(px, n, n, undefined, HalfFloatType);
  tex.minFilter = tex.magFilter = LinearFilter;
  tex.wrapS = tex.wrapT = ClampToEdgeWrapping;
  tex.needsUpdate = true;
  return tex;
}
