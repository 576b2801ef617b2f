// Who calls in the night: an owl, a wolf, a dog, and the bell of a village.
import {
  ajoute,
  bords,
  bruitBande,
  courbe,
  db,
  eclat,
  efficace,
  frappe,
  gain,
  hasard,
  type Son,
  son,
  TAUX,
} from './synthese';
import { chante, souffle } from './voix';

const TOUR = 2 * Math.PI;

/** One nearly pure hoot. */
function hou(duree: number, tremolo: number): Son {
  let phase = 0;
  const x = son(duree, (t) => {
    // Adds up the phase sample by sample, so that the pitch can glide from 410 Hz to 422.3 Hz
    // halfway and back without a jump.
    phase += (TOUR * 410 * (1 + 0.03 * Math.sin((Math.PI * t) / duree))) / TAUX;
    const force = 1 - tremolo * (0.5 - 0.5 * Math.cos(TOUR * 7 * t));
    return force * (Math.sin(phase) + db(-22) * Math.sin(2 * phase));
  });
  const air = bruitBande(duree, hasard(Math.round(duree * 100)), 300, 1100);
  ajoute(x, air, 0, (db(-25) * efficace(x)) / efficace(air));
  // The caps keep the two fades from meeting in a short hoot: 0.16 s gets 0.04 s in and 0.08 s
  // out.
  return bords(x, Math.min(0.045, duree / 4), Math.min(0.25, duree / 2));
}

export function hibou(): Son {
  const x = son(2.6);
  ajoute(x, hou(0.42, 0));
  ajoute(x, hou(0.16, 0), 0.92, 0.8);
  return ajoute(x, hou(1.1, 0.45), 1.23);
}

export function loup(): Son {
  const duree = 4.2;
  const pente = courbe(
    [0, 300],
    [0.7, 455],
    [1.1, 465],
    [2.2, 465],
    [2.4, 425],
    [3.2, 410],
    [duree, 290],
  );
  const force = courbe([0, 0.02], [0.35, 1], [duree - 1, 0.85], [duree, 0]);
  const h = hasard(4);
  const x = chante(
    {
      duree,
      // The vibrato grows over the first second to 0.8 %, about 3.7 Hz either way at 465 Hz.
      hauteur: (t) => pente(t) * (1 + 0.008 * Math.min(1, t) * Math.sin(TOUR * 4.6 * t)),
      harmoniques: 14,
      formants: [
        { hz: () => 480, large: 110 },
        { hz: () => 980, large: 140 },
        { hz: () => 2300, large: 260 },
      ],
      force,
      pente: 0.9,
      tremble: 0.003,
    },
    h,
  );
  // Draws from the same `h` as the voice, after it: swapping the two calls would change both
  // sounds.
  const air = souffle(
    duree,
    h,
    [
      [380, 620, 1],
      [850, 1200, 0.5],
    ],
    force,
  );
  return ajoute(x, air, 0, (db(-30) * efficace(x)) / efficace(air));
}

/** One bark: the game repeats it. */
export function chien(): Son {
  const duree = 0.22;
  const h = hasard(5);
  const chuteBoisee = courbe([0, 0], [0.006, 1], [0.05, 1], [0.051, 1]);
  const force = (t: number) => {
    const rauque = 1 - 0.35 * (0.5 + 0.5 * Math.sin(TOUR * 75 * t));
    // Holds until 0.05 s, then falls to 1/e every 0.07 s; some 9 % is left at the end, which
    // `bords` fades out.
    return chuteBoisee(t) * rauque * Math.exp(-Math.max(0, t - 0.05) / 0.07);
  };
  const x = chante(
    {
      duree,
      hauteur: courbe([0, 330], [0.055, 590], [duree, 300]),
      harmoniques: 24,
      formants: [
        { hz: () => 760, large: 160 },
        { hz: () => 1500, large: 220 },
        { hz: () => 2700, large: 350 },
      ],
      force,
      pente: 0.5,
      tremble: 0.012,
    },
    h,
  );
  const air = souffle(
    duree,
    h,
    [
      [600, 950, 1],
      [1250, 1800, 0.8],
      [2300, 3200, 0.5],
    ],
    force,
  );
  // Breath at half the voice's RMS, whatever level the formants gave it.
  ajoute(x, air, 0, efficace(x) / (2 * efficace(air)));
  return bords(x, 0, 0.05);
}

const PARTIELS = [165, 330, 394, 495, 660, 992, 1330, 1720];
/** Level of each partial: the ear takes its note from the fourth and fifth. */
const NIVEAUX = [0.45, 0.7, 0.6, 0.5, 1, 0.6, 0.4, 0.25];

/** Two strokes of a village bell. */
export function cloche(): Son {
  const duree = 7;
  const coup = frappe(
    duree,
    PARTIELS.flatMap((hz, i) => {
      // A power of the frequency: 7000 ms at 165 Hz, 800 ms at 1720 Hz and about 1940 ms at 660
      // Hz, so high partials die first.
      const ms = 7000 * (800 / 7000) ** (Math.log(hz / 165) / Math.log(1720 / 165));
      // The weaker twin makes the partial beat; they don't all beat together.
      return [
        [hz, ms, 0.75 * NIVEAUX[i]],
        [hz + 0.5, ms, (i % 2 ? -0.25 : 0.25) * NIVEAUX[i]],
      ] as const;
    }),
  );
  ajoute(coup, eclat(hasard(3), 900, 5000, 10), 0, 0.15);
  // `ajoute` writes into its first argument: without the copy, the second stroke would be read
  // back and return at 4.2 s and 6.3 s.
  const x = ajoute(coup.slice(), coup, 2.1, 0.85);
  return bords(gain(x, 0.5), 0, 1);
}
