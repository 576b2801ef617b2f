// What the riddles of the stars say, held against the mountain.
import { wX, wZ } from '../../../commun/coordonnees';
import type { PlaceEtoile } from '../../../modes/progres/etoiles-indices';
import { CHASSE_POS } from '../../../modes/progres/etoiles-placement';
import { ALTI_PAS, altimetre } from '../../../ui/carte/altimetre';
import { toutesLesStations } from '../../../world/mobilier/balises';

/** Metres within which a marker leads to a star. */
const PROCHE_M = 130;

/** A marker that a riddle names. */
interface Citation {
  nom: string;
  num: number;
  /** Metres from the star; null when no such marker stands. */
  metres: number | null;
}

export interface Enigme {
  /** Number of the star, from 1. */
  etoile: number;
  /** Altitude that it gives, null without one, and the altimeter's at the star. */
  dit: number | null;
  lu: number;
  citations: Citation[];
}

function lis({ u, v, txt = '' }: PlaceEtoile, i: number): Enigme {
  const altitude = /altimètre\s+vers\s+(\d+)\s*m/i.exec(txt)?.[1];
  const citations: Citation[] = [];
  // One name may stand for several numbers.
  for (const [, nom, suite] of txt.matchAll(/« ([^»]+) »([^«]*)/g)) {
    for (const [, n] of suite.matchAll(/n°\s*(\d+)/g)) {
      const num = Number(n);
      const balise = toutesLesStations().find((s) => s.nom === nom && s.num === num);
      const metres = balise ? Math.hypot(balise.x - wX(u), balise.z - wZ(v)) : null;
      citations.push({ nom, num, metres });
    }
  }
  const dit = altitude === undefined ? null : Number(altitude);
  return { etoile: i + 1, dit, lu: altimetre(u, v), citations };
}

/** Reads all riddles; stars that the game describes by itself have none. */
export function relisEnigmes(): Enigme[] {
  return CHASSE_POS.flatMap((p, i) => (p.txt ? lis(p, i) : []));
}

/** What is wrong in them, in words. */
export function enigmesFausses(enigmes: readonly Enigme[] = relisEnigmes()): string[] {
  return enigmes.flatMap(({ etoile, dit, lu, citations }) => [
    ...(dit === null || Math.abs(dit - lu) < ALTI_PAS
      ? []
      : [`étoile ${etoile} : la phrase dit ${dit} m, la carte y lit ${lu} m`]),
    ...citations.flatMap(({ nom, num, metres }) => {
      if (metres === null) {
        return `étoile ${etoile} cite « ${nom} » n°${num} — aucune balise de ce nom et de ce numéro`;
      }
      const loin = metres > PROCHE_M;
      return loin ? `étoile ${etoile} : « ${nom} » n°${num} est à ${Math.round(metres)} m` : [];
    }),
  ]);
}
