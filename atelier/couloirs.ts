// Searches the mountain for the places where avalanches may start, after whoever changed its relief,
// and prints the table that the game reads: it goes into `world/avalanches/avalanche-couloirs.ts`.
//   npm run atelier -- couloirs
import { enCarte, worldMeters } from '../commun/coordonnees';
import { hSolDessine } from '../terrain/dessin/sol-dessine';
import { surDamee } from '../terrain/pistes/pistes-grille';
import { COULOIRS, type Couloir } from '../world/avalanches/avalanche-couloirs';
import { formePlaque } from '../world/avalanches/plaque-forme';
import { COULEE_MIN, chercheDeparts, coulee } from '../world/hors-jeu/avalanche-departs';
import { lisCourses } from './courses';
import { chargeMontagne } from './montagne';

export const entrees: string[] = [];
export const sorties: string[] = [];

function rang({ rep, u, v, larg, lg, den, pente, axe, graine, courses }: Couloir): string {
  const place = [u, v].map((c) => +c.toFixed(5));
  const noms = [rep, ...courses].map((nom) => `'${nom}'`);
  return `  [${[noms[0], ...place, larg, lg, den, pente, axe, graine, ...noms.slice(1)].join(', ')}],`;
}

export async function fabrique(): Promise<void> {
  await chargeMontagne();
  const surPiste = (x: number, z: number): boolean => surDamee(enCarte(x), enCarte(z));
  // The search keeps every old one whose slab breaks, even where its snow would stop at once.
  const coulent = COULOIRS.filter((c) => {
    const plaque = formePlaque(c, hSolDessine, worldMeters);
    return coulee(c, plaque, hSolDessine, worldMeters).long >= COULEE_MIN;
  });
  const { conserves, retenus } = chercheDeparts(hSolDessine, worldMeters, surPiste, coulent, {
    courses: lisCourses(),
  });
  // New ones take the rows of those that are lost: a row is a corridor's name, and the relief knows it.
  const nouveaux = retenus.splice(conserves);
  const table = COULOIRS.flatMap(
    ({ u, v }) => retenus.find((c) => c.u === u && c.v === v) ?? nouveaux.shift() ?? [],
  );
  console.log(`${conserves} couloirs sur ${COULOIRS.length} tiennent toujours\n`);
  console.log(table.map(rang).join('\n'));
}
