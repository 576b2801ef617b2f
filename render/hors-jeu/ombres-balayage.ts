// What a painter of shadows knows of each thing that stands still, and the single picture of all their
// shadows. Coarser than tiles, but painted in seconds. For authors.
import type { BufferGeometry, Matrix4, Vector3Like } from 'three';
import { enCarte, worldMeters } from '../../commun/coordonnees';
import { creeToile, peintDisque, type Toile } from './ombre-peinture';

export const reglages = {
  /** Pixels along the single picture. */
  OCU_N: 4096,
  /** Half the width, half the length and the height in metres of what is too large to be one thing. */
  OCU_LARGEUR_MAX: 25,
  OCU_EMPRISE_MAX: 60,
  OCU_HAUT_MAX: 40,
  /** Height over width from which the shadow's edge softens, by so many pixels a pixel of length. */
  OCU_ELANCE: 2.2,
  OCU_PENOMBRE: 0,
  /** Corners of a shape that make its outline. */
  OCU_SOMMETS: 96,
  /** Squares of the picture that checks the whole way from here to the snow, in metres. */
  OCU_DAMIER_M: 10,
};

export type Famille = 'cone' | 'boite' | 'ellipsoide';

export interface Casteur {
  nom: string;
  /** Its origin, its height and half its smaller side, in metres. */
  x: number;
  z: number;
  haut: number;
  ray: number;
  fam: Famille;
  /** Its matrix by columns, and its own corners: some of them, and those of its box. */
  mat: number[];
  sil: Float32Array;
  min: number[];
  max: number[];
}

/** Ground and moon, as painters ask for them. */
export interface Lieu {
  /** World height of the snow at map u, v. */
  sol(u: number, v: number): number;
  lune: Vector3Like;
}

function familleDe(nom: string): Famille {
  if (/sapin|tree|winter|conifer/i.test(nom)) return 'cone';
  const bati =
    /chalet|maison|house|b[aâ]timent|tour|rail|slide|table|tremplin|kicker|banc|abri|arche/i;
  return bati.test(nom) ? 'boite' : 'ellipsoide';
}

const contours = new WeakMap<BufferGeometry, Float32Array>();

function contourDe(geo: BufferGeometry): Float32Array {
  const connu = contours.get(geo);
  if (connu) return connu;
  const { position } = geo.attributes;
  const n = Math.min(reglages.OCU_SOMMETS, position.count);
  const pas = Math.max(1, Math.floor(position.count / n));
  const coins = Float32Array.from({ length: 3 * n }, (_, k) =>
    position.getComponent(Math.floor(k / 3) * pas, k % 3),
  );
  contours.set(geo, coins);
  return coins;
}

/** A caster as painters see it; null when it is too large for its outline to say anything. */
export function decritCasteur(geo: BufferGeometry, mat: Matrix4, nom: string): Casteur | null {
  const { OCU_LARGEUR_MAX, OCU_EMPRISE_MAX, OCU_HAUT_MAX } = reglages;
  if (!geo.boundingBox) geo.computeBoundingBox();
  const { min, max } = geo.boundingBox!;
  const e = mat.elements;
  const [sx, sy, sz] = [0, 4, 8].map((c) => Math.hypot(e[c], e[c + 1], e[c + 2]));
  const plat = Math.max(sx, sz) / 2;
  const [dx, dz] = [max.x - min.x, max.z - min.z];
  const ray = Math.min(dx, dz) * plat;
  const haut = (max.y - min.y) * sy;
  if (ray > OCU_LARGEUR_MAX || Math.max(dx, dz) * plat > OCU_EMPRISE_MAX || haut > OCU_HAUT_MAX) {
    return null;
  }
  return {
    nom,
    x: e[12],
    z: e[14],
    haut: Math.max(0.5, haut),
    ray: Math.max(0.4, ray),
    fam: familleDe(nom),
    mat: [...e],
    sil: contourDe(geo),
    min: min.toArray(),
    max: max.toArray(),
  };
}

/** The way to the moon over level ground, and the tangent of its height. */
export function versLaLune({ x, y, z }: Vector3Like) {
  const plat = Math.hypot(x, z) || 1;
  return { ax: x / plat, az: z / plat, pente: y / plat };
}

/** Metres that a shadow runs over the ground: longer beyond a crest, shorter against a slope. */
export function longueurOmbre({ x, z, haut }: Casteur, { sol, lune }: Lieu): number {
  const { ax, az, pente } = versLaLune(lune);
  const cime = sol(enCarte(x), enCarte(z)) + haut;
  const fin = Math.min(400, Math.ceil(haut / Math.max(0.05, pente)) + 8);
  for (let k = 1; k <= fin; k++) {
    const u = enCarte(x - ax * k);
    const v = enCarte(z - az * k);
    if (u < 0 || v < 0 || u > 1 || v > 1 || cime - k * pente <= sol(u, v)) return k;
  }
  return fin;
}

export interface Peint extends Toile {
  /** The casters that darkened most. */
  gros: {
    nom: string;
    x: number;
    z: number;
    haut: number;
    rayon: number;
    longueur_m: number;
    pixels: number;
  }[];
}

const dixieme = (v: number): number => Math.round(10 * v) / 10;

/** Paints the shadows of the whole mountain. It waits for `avance`, which hears what share is done. */
export async function ocuCuis(
  casteurs: readonly Casteur[],
  lieu: Lieu,
  avance?: (part: number) => Promise<void>,
): Promise<Peint> {
  const { OCU_N, OCU_ELANCE, OCU_PENOMBRE } = reglages;
  const toile = creeToile(OCU_N);
  const m = worldMeters / OCU_N;
  const { ax, az } = versLaLune(lieu.lune);
  const gros: Peint['gros'] = [];
  for (const [i, c] of casteurs.entries()) {
    if (i % 200 === 0) await avance?.(i / casteurs.length);
    const avant = toile.noircis;
    const longueur = longueurOmbre(c, lieu);
    const doux = c.haut / Math.max(0.4, 2 * c.ray) > OCU_ELANCE ? OCU_PENOMBRE : 0;
    for (let k = 0; k <= longueur; k++) {
      // It widens towards its far end.
      const rayon = 0.35 + c.ray * (0.1 + 0.9 * (k / longueur) ** 2);
      const x = (c.x - ax * k + worldMeters / 2) / m;
      const z = (c.z - az * k + worldMeters / 2) / m;
      peintDisque(toile, x, z, Math.max(0.6, rayon / m), 0.6 + (k / m) * doux);
    }
    const pixels = toile.noircis - avant;
    if (pixels <= 400) continue;
    gros.push({
      nom: c.nom,
      x: Math.round(c.x),
      z: Math.round(c.z),
      haut: dixieme(c.haut),
      rayon: dixieme(c.ray),
      longueur_m: longueur,
      pixels,
    });
  }
  gros.sort((a, b) => b.pixels - a.pixels).splice(8);
  return { ...toile, gros };
}

/** Squares of a known size, to see where the picture really falls. Never black: edges stay visible. */
export function ocuDamier(taille = reglages.OCU_N): Toile {
  const n = Math.max(256, Math.floor(taille));
  const carre = (k: number): number => Math.floor((k * worldMeters) / n / reglages.OCU_DAMIER_M);
  const px = Uint8Array.from({ length: n * n }, (_, k) =>
    (carre(k % n) + carre(Math.floor(k / n))) % 2 ? 255 : 60,
  );
  return { px, n, noircis: n * n };
}
