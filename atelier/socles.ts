// Level ground under houses. Neighbours share one level, or a step would stand between two doors.
import { clampv, doux, lerpv } from '../commun/calcul';
import type { Maison } from './maisons';

/** Metres around a house that are flat, and from where on the ground is as it was. */
const PLAT_M = 12;
const SOCLE_M = 28;

/** Ground of neighbouring houses: flat along the lines between them. */
interface Socle {
  lignes: [Maison, Maison][];
  h: number;
}

const ecart = ([ax, az]: Maison, [bx, bz]: Maison): number => Math.hypot(ax - bx, az - bz);

/** Houses by neighbourhood; each lies nearer than `SOCLE_M` to another of its group. */
function voisinages(maisons: readonly Maison[]): Maison[][] {
  const reste = new Set(maisons);
  const groupes: Maison[][] = [];
  for (const maison of reste) {
    const groupe = [maison];
    reste.delete(maison);
    for (const a of groupe) {
      for (const b of reste) if (ecart(a, b) < SOCLE_M && reste.delete(b)) groupe.push(b);
    }
    groupes.push(groupe);
  }
  return groupes;
}

function distance([ax, az]: Maison, [bx, bz]: Maison, x: number, z: number): number {
  const [dx, dz] = [bx - ax, bz - az];
  const t = ((x - ax) * dx + (z - az) * dz) / (dx * dx + dz * dz || 1);
  const s = clampv(t, 0, 1);
  return Math.hypot(x - ax - dx * s, z - az - dz * s);
}

/** Answers the ground at x, z metres from the summit, where it was h. */
export function creeSocles(
  maisons: readonly Maison[],
  sol: (x: number, z: number) => number,
): (h: number, x: number, z: number) => number {
  const socles = voisinages(maisons).map((groupe): Socle => {
    const lignes = groupe.flatMap((a, i) =>
      groupe.slice(i).flatMap((b): [Maison, Maison][] => (ecart(a, b) < SOCLE_M ? [[a, b]] : [])),
    );
    return { lignes, h: groupe.reduce((s, [x, z]) => s + sol(x, z), 0) / groupe.length };
  });
  return (h, x, z) => {
    let [somme, poids, part] = [0, 0, 0];
    for (const socle of socles) {
      const [[cx, cz]] = socle.lignes[0];
      if (Math.abs(cx - x) > 400 || Math.abs(cz - z) > 400) continue;
      const d = Math.min(...socle.lignes.map(([a, b]) => distance(a, b, x, z)));
      if (d >= SOCLE_M) continue;
      const p = 1 - doux((d - PLAT_M) / (SOCLE_M - PLAT_M));
      // Between two levels the nearer one wins, so that each stays flat to its edge.
      const w = p / (1.000001 - p);
      somme += w * socle.h;
      poids += w;
      part = Math.max(part, p);
    }
    return part ? lerpv(h, somme / poids, part) : h;
  };
}
