// What the sled runs into: a tree, a stone, a wooden wall, a pole.
import {
  ajoute,
  bords,
  bruitBande,
  chute,
  db,
  eclat,
  entre,
  entreOctaves,
  filtre,
  frappe,
  hasard,
  module,
  type Son,
  tasse,
} from './synthese';

/** What is too deep to be heard would only take room. */
const coup = (x: Son, force: number, fin: number): Son =>
  bords(tasse(filtre(x, 'passe-haut', 60), force), 0, fin);

/** Muffled wood, then the needles that the blow shakes. */
export function sapin(): Son {
  const h = hasard(21);
  const x = frappe(0.7, [
    [120, 160, 0.8],
    [190, 120, 0.9],
    [330, 70, 0.9],
  ]);
  ajoute(x, eclat(h, 250, 1400, 80), 0, 0.9);
  for (let i = 0; i < 90; i++) {
    const t = 0.02 + 0.5 * h() ** 1.6;
    ajoute(x, eclat(h, 2000, 7000, 12), t, 0.16 * chute(t, 500) * db(entre(h, -10, 0)));
  }
  return coup(x, 2.5, 0.05);
}

export function rocher(): Son {
  const x = frappe(0.4, [
    [98, 100, 0.8],
    [190, 90, 0.9],
    [318, 70, 1],
    [455, 60, 1],
    [690, 50, 1],
    [1130, 40, 0.9],
    [1850, 30, 0.8],
  ]);
  ajoute(x, eclat(hasard(22), 1000, 5000, 30), 0, 1.8);
  return coup(x, 3, 0.05);
}

/** Boards rattle: the same blow comes again, weaker. */
export function maison(): Son {
  const planches = frappe(0.7, [
    [112, 280, 0.7],
    [187, 220, 0.9],
    [263, 180, 1],
    [410, 120, 1],
    [640, 90, 0.9],
  ]);
  ajoute(planches, eclat(hasard(23), 400, 2500, 25), 0, 0.8);
  const x = planches.slice();
  ajoute(x, planches, 0.048, 0.3);
  ajoute(x, planches, 0.097, 0.2);
  ajoute(x, planches, 0.16, 0.12);
  return coup(x, 2.5, 0.08);
}

/** A struck bar. */
export function baton(): Son {
  const x = frappe(0.25, [
    [420, 120, 0.9],
    [1159, 80, 1],
    [2268, 50, 0.8],
    [3751, 30, 0.6],
  ]);
  ajoute(x, eclat(hasard(24), 2000, 9000, 8), 0, 1);
  return coup(x, 2, 0.03);
}

const PIERRES_S = 8.5;

/** Blocks of snow come down, fewer and fewer, over the rumble of what slides. */
export function avalanche(): Son {
  const h = hasard(25);
  const grave = bruitBande(PIERRES_S, h, 30, 220);
  const x = module(grave, (t) => 0.5 * Math.min(1, t / 0.4 + 0.15) * db((-26 * t) / PIERRES_S));
  for (let t = 0.002; t < PIERRES_S - 0.3; ) {
    const part = t / PIERRES_S;
    const ms = entre(h, 80, 200);
    const bloc = frappe(0.35, [
      [entreOctaves(h, 45, 160), ms, 1],
      [entreOctaves(h, 45, 160), ms, 0.6],
    ]);
    ajoute(bloc, eclat(h, 200, 2000, 0.8 * ms), 0, 0.3);
    ajoute(
      x,
      module(bloc, (s) => Math.min(1, s / 0.004)),
      t,
      db(entre(h, -16, 0) - 10 * part),
    );
    const parSeconde = 45 * (4 / 45) ** part;
    t += -Math.log(1 - h()) / parSeconde;
  }
  return bords(x, 0, 2);
}
