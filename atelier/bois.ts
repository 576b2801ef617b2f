// The woods of the mountain: they flank the pistes, thick on one slope and thin on the next, with
// clearings, and open along the four axes so that a straight run stays clear.
import { smooth } from '../commun/calcul';
import { enCarte } from '../commun/coordonnees';
import { corridorFactor } from '../terrain/formes/versants';
import { vnoise } from '../terrain/hauteurs/noise';
import { distanceAuxTraces } from '../terrain/pistes/distance';
import type { TracePiste } from '../terrain/pistes/pistes';
import { BOIS_PEINTS } from './lieux';
import { pisteNommee } from './visages';

/** Trees a hectare in the thick of the woods along each piste; pistes without a row run open. */
const ESSENCES: Record<string, number> = {
  'Le Mur de Zuvuriz': 80,
  'Le Grand Large': 60,
  'Le Chemin des Bûcherons': 130,
  'Les Vignes Hautes': 40,
  'Les Bruyères': 18,
  'La Corniche': 20,
  'La Chapelle': 45,
  'La Renarde': 115,
  'La Barre aux Aigles': 70,
  'Le Couloir du Corbeau': 130,
  'Les Trois Sapins': 130,
  'Le Pas de l’Ours': 140,
  'Le Chemin des Chouettes': 130,
  'Le Bois Clair': 85,
  'La Grande Combe': 70,
  'Le Boulevard des Lucioles': 100,
  'Les Éboulis': 20,
};

/** Metres from a piste's edge at which its woods end, thinning out from half of that. */
const PROFONDEUR_M = 110;
/** Half of the lane that stays open along each axis. */
const AXE_M = 40;
/** Trees a hectare in the woods that stand by themselves. */
const ISOLES = 60;

/** Share of the ground that is wooded, 0 in a clearing: patches of 100 to 300 m. */
function taillis(x: number, z: number): number {
  const n = 0.65 * vnoise(x / 170 + 31, z / 170 + 7) + 0.35 * vnoise(x / 60, z / 60);
  return smooth(0.42, 0.52, n);
}

/** Trees a hectare at a point, in metres from the summit. */
export function creeBois(pistes: readonly TracePiste[]): (x: number, z: number) => number {
  const lisieres = Object.entries(ESSENCES).map(([nom, arbres]) => ({
    arbres,
    distance: distanceAuxTraces([pisteNommee(pistes, nom)], PROFONDEUR_M),
  }));
  return (x, z) => {
    const surAxe = corridorFactor(enCarte(x), enCarte(z)) >= 0.5;
    if (surAxe && Math.min(Math.abs(x), Math.abs(z)) < AXE_M) return 0;
    let arbres = 0;
    for (const l of lisieres) {
      const bord = 1 - smooth(PROFONDEUR_M / 2, PROFONDEUR_M, l.distance(x, z));
      arbres = Math.max(arbres, l.arbres * bord);
    }
    for (const [bx, bz, a, b] of BOIS_PEINTS) {
      if (Math.hypot((x - bx) / a, (z - bz) / b) < 1) arbres = Math.max(arbres, ISOLES);
    }
    return arbres && arbres * taillis(x, z);
  };
}
