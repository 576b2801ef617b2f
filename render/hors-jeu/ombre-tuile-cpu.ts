// Paints one shadow tile on the processor, from the outlines of what casts: where no graphics card can
// be asked, and to check what the card has baked. For authors.
import { creeToile, moitie, peintDisque, peintEnveloppe } from './ombre-peinture';
import { boiteAuSol, type PointSol, silhouetteAuSol } from './ombre-projection';
import { type Casteur, type Lieu, longueurOmbre, versLaLune } from './ombres-balayage';

export const reglages = {
  /** The outline of the shape itself; off, each family has a simple one. */
  ENABLE_OMBRE_MAILLAGE: true,
  /** Metres around a tile within which something may throw a shadow into it. */
  OCU_MARGE_M: 70,
  /** Apparent width of the moon in degrees: edges soften with the distance. */
  OMBRE_PENOMBRE_DEG: 1,
};

/** Shadows on a square of `cote` metres whose corner is x0, z0, in n × n texels. */
export function ocuCuisTuile(
  casteurs: readonly Casteur[],
  lieu: Lieu,
  { x0, z0, cote, n }: { x0: number; z0: number; cote: number; n: number },
): { buf: Uint8Array; nObj: number } {
  const { ENABLE_OMBRE_MAILLAGE, OCU_MARGE_M, OMBRE_PENOMBRE_DEG } = reglages;
  // Twice as fine: the mean of four texels makes the edge.
  const toile = creeToile(2 * n);
  const m = cote / toile.n;
  const { ax, az, pente } = versLaLune(lieu.lune);
  const tan = Math.tan((OMBRE_PENOMBRE_DEG * Math.PI) / 180);
  const demi = cote / 2;
  const ici = ({ x, z }: Casteur): boolean =>
    Math.max(Math.abs(x - x0 - demi), Math.abs(z - z0 - demi)) <= demi + OCU_MARGE_M;
  const voisins = casteurs.filter(ici);

  const remplit = (points: readonly PointSol[], longueur: number): void => {
    const places = points.map(([x, z]): PointSol => [(x - x0) / m, (z - z0) / m]);
    peintEnveloppe(toile, places, Math.max(0.5, (0.5 + (longueur * tan) / 2) / m));
  };
  const roule = ({ x, z, ray, fam }: Casteur, longueur: number): void => {
    for (let d = 0; d <= longueur; d += 0.25) {
      const t = d / longueur;
      const r = ray * (fam === 'cone' ? 1 - t : Math.sqrt(Math.max(0, 1 - (2 * t - 1) ** 2)));
      if (r <= 0.02) continue;
      const bord = Math.max(0.5, (0.5 + d * tan) / m);
      peintDisque(toile, (x - ax * d - x0) / m, (z - az * d - z0) / m, Math.max(0.35, r / m), bord);
    }
  };
  for (const c of voisins) {
    const longueur = longueurOmbre(c, lieu);
    const points = ENABLE_OMBRE_MAILLAGE && silhouetteAuSol(c.mat, c.sil, ax, az, pente, longueur);
    if (points) remplit(points, longueur);
    else if (c.fam === 'boite') {
      remplit(boiteAuSol(c.mat, c.min, c.max, ax, az, pente, longueur), longueur);
    } else roule(c, longueur);
  }
  return { buf: moitie(toile.px, toile.n), nObj: voisins.length };
}
