// Loops that belong to a place: ice, a campfire, a groomer at work.
import {
  ajoute,
  aLaCrete,
  bruitBande,
  chute,
  db,
  eclat,
  efficace,
  entre,
  entreOctaves,
  filtre,
  type Hasard,
  hasard,
  module,
  ondes,
  type Son,
  son,
  TAUX,
} from './synthese';

const TOUR = 2 * Math.PI;

/** One crack snaps and runs away through the ice: its high notes arrive first. */
function fissure(h: Hasard): Son {
  const duree = entre(h, 0.03, 0.12);
  const haut = entreOctaves(h, 2500, 6500);
  const bas = entreOctaves(h, 350, 900);
  let phase = 0;
  const x = son(duree, (t) => {
    const k = t / duree;
    // The pitch moves at each sample, so the phase is summed step by step; this needs `son` to
    // call the function once per sample, in order. With bas at 400 and haut at 6400, halfway
    // through gives 400 * 16 ** 0.25 = 800 Hz: most of the fall comes early.
    phase += (TOUR * bas * (haut / bas) ** ((1 - k) ** 2)) / TAUX;
    return Math.sin(phase) * Math.min(1, t / 0.0008) * (1 - k) ** 2;
  });
  return ajoute(x, eclat(h, 1800, 9000, 9), 0, 0.35);
}

export function glace(): Son {
  const h = hasard(41);
  const x = son(6);
  for (let i = 0; i < 46; i++) {
    // One in each forty-sixth, so that the loop has no hole; the first sounds at once.
    const t = i === 0 ? 0 : ((i + 0.8 * h()) * 6) / 46;
    ajoute(x, fissure(h), t, db(entre(h, -24, 0)), true);
  }
  return x;
}

export function feu(): Son {
  const duree = 15;
  const h = hasard(42);
  const vacille = ondes(duree, h, 1, 5);
  const x = module(bruitBande(duree, h, 50, 320, true), (t) => db(-38) * (1 + 0.6 * vacille(t)));
  for (let i = 0; i < 14 * duree; i++) {
    const hz = entreOctaves(h, 1500, 9000);
    const clic = eclat(h, hz / 1.6, Math.min(16_000, hz * 1.6), 3 * entre(h, 1, 3));
    ajoute(x, aLaCrete(clic, entre(h, -30, -3)), duree * h(), 1, true);
  }
  for (let i = 0; i < 8; i++) {
    const hz = entreOctaves(h, 380, 900);
    // The squared term raises the pitch as hz * (1 + 4t): a bubble of 500 Hz ends at 740 Hz after
    // 0.12 s.
    const bulle = son(0.12, (t) => Math.sin(TOUR * hz * (t + 2 * t * t)) * chute(t, 50));
    ajoute(x, bulle, duree * h(), db(entre(h, -14, -5)), true);
  }
  return x;
}

/** Whole numbers of engine turns and of beats of the track fit in. */
const DAMEUSE_S = 12.88;
const ALLUMAGE = 75;
/**
 * A count for the whole loop, not a rate like `ALLUMAGE`: one beat every 12.88 / 80 = 0.161 s.
 */
const CHENILLE = 80;

export function dameuse(): Son {
  const h = hasard(43);
  const x = son(DAMEUSE_S);
  for (let k = 2; k * ALLUMAGE <= 2600; k++) {
    const phase = entre(h, 0, TOUR);
    const niveau = k ** -0.7 * db(entre(h, -5, 2));
    const w = TOUR * ALLUMAGE * k;
    for (let i = 0; i < x.length; i++) x[i] += niveau * Math.sin((w * i) / TAUX + phase);
  }
  const balance = (t: number) =>
    1 + 0.16 * Math.sin(TOUR * 12.5 * t) + 0.1 * Math.sin(TOUR * 25 * t);
  // Only the engine's harmonics are in x so far; what is added below doesn't sway with them.
  module(x, balance);
  // The decay runs on a share of the period, not on seconds. The added half starts each knock
  // mid-period, so the loop's seam, after 966 whole periods, falls within a decay and not on an
  // attack.
  const cogne = module(bruitBande(DAMEUSE_S, h, 2000, 5000, true), (t) =>
    chute((t * ALLUMAGE + 0.5) % 1, 400),
  );
  ajoute(x, cogne, 0, (0.3 * efficace(x)) / efficace(cogne));
  const siffle = (hz: number, niveau: number) => {
    const tremble = ondes(DAMEUSE_S, h, 0.3, 3);
    ajoute(
      x,
      son(DAMEUSE_S, (t) => Math.sin(TOUR * hz * t) * (1 + 0.3 * tremble(t))),
      0,
      niveau,
    );
  };
  siffle(1900, 0.05);
  siffle(5200, 0.025);
  for (let i = 0; i < CHENILLE; i++) {
    const patin = module(
      bruitBande(0.09, h, 250, 1800),
      (t) => Math.min(1, t / 0.004) * chute(t, 80),
    );
    ajoute(x, patin, ((i + 0.5) * DAMEUSE_S) / CHENILLE, 0.5 * db(entre(h, -3, 0)), true);
  }
  // These are the Q values of a fourth-order Butterworth filter split in two, so both passes
  // belong together. They come last, to act on the whole mix.
  for (const q of [0.541, 1.307]) filtre(x, 'passe-haut', 100, q, true);
  return x;
}
