// Powder, the bite of an edge, a rail, and the rider's own voice.
import {
  ajoute,
  bords,
  bruit,
  bruitBande,
  chute,
  courbe,
  db,
  eclat,
  efficace,
  filtre,
  frappe,
  gain,
  hasard,
  module,
  ondes,
  type Son,
  son,
  tasse,
} from './synthese';
import { chante, souffle } from './voix';

export function poudre(): Son {
  const h = hasard(31);
  // Little bass: a landing's thud brings its own.
  const x = frappe(0.5, [[68, 180, 0.3]]);
  // The ramp of 3 ms lets each layer start from zero, without a click. All layers draw from the
  // one h, so swapping the calls below changes the noise each one gets.
  const couche = (bas: number, haut: number, ms: number, niveau: number) =>
    ajoute(
      x,
      module(bruitBande(0.5, h, bas, haut), (t) => Math.min(1, t / 0.003) * chute(t, ms)),
      0,
      niveau,
    );
  couche(500, 2400, 150, 0.45);
  couche(160, 700, 360, 0.6);
  couche(4000, 9000, 420, 0.035);
  return bords(x, 0, 0.08);
}

export function carre(): Son {
  const duree = 0.6;
  const h = hasard(32);
  const secousse = ondes(duree, h, 60, 150);
  const grain = (t: number) => 0.55 + 0.45 * secousse(t);
  const x = bruitBande(duree, h, 1700, 3100);
  ajoute(x, bruitBande(duree, h, 4500, 11_000), 0, 0.4);
  module(x, (t) => Math.min(1, t / 0.004) * grain(t) * Math.exp(-t / 0.17));
  // The low burst joins after the envelope and so keeps its own decay, but `tasse` works on the
  // sum of both.
  return bords(tasse(ajoute(x, eclat(h, 220, 600, 70), 0, 1.2), 1.8), 0, 0.1);
}

/** Loop: runners on a rail. */
export function rail(): Son {
  const duree = 3;
  const h = hasard(33);
  const x = son(duree);
  const resonances = [
    [330, 0.5],
    [710, 0.9],
    [1240, 1],
    [2250, 0.7],
    [3900, 0.45],
  ];
  for (const [hz, niveau] of resonances) {
    const voix = filtre(bruit(duree, h), 'bande', hz, 14, true);
    // Dividing by the measured level leaves the balance to niveau alone, however much noise the
    // narrow filter lets through.
    ajoute(x, voix, 0, niveau / efficace(voix));
  }
  const fond = bruitBande(duree, h, 250, 6000, true);
  ajoute(x, fond, 0, 0.5);
  const secousse = ondes(duree, h, 35, 55);
  // Applied last, so that resonances and background shake together.
  return module(x, (t) => 1 + 0.45 * secousse(t));
}

/** "Ou-hou!" */
export function wouhou(): Son {
  const duree = 1.25;
  const h = hasard(34);
  const hauteur = courbe(
    [0, 290],
    [0.14, 430],
    [0.34, 400],
    [0.46, 520],
    [0.66, 720],
    [0.86, 700],
    [duree, 420],
  );
  // The curves share one clock: force dips to 0.06 at 0.38 s, just where haleine peaks at 0.39 s,
  // and that breath makes the "h" between the two syllables. Move such points together.
  const force = courbe(
    [0, 0.1],
    [0.05, 0.8],
    [0.28, 0.7],
    [0.38, 0.06],
    [0.47, 0.9],
    [0.7, 1],
    [0.95, 0.8],
    [duree, 0],
  );
  const ouvert = courbe([0, 0], [0.2, 0.6], [0.36, 0.1], [0.66, 1], [0.9, 0.9], [duree, 0.2]);
  const vibrato = courbe([0.55, 0], [0.75, 0.016], [duree, 0.02]);
  const x = chante(
    {
      duree,
      // The vibrato is a share of the pitch, not a fixed width: at the end, 0.02 of 420 Hz is 8.4
      // Hz either way.
      hauteur: (t) => hauteur(t) * (1 + vibrato(t) * Math.sin(2 * Math.PI * 6 * t)),
      harmoniques: 22,
      formants: [
        { hz: (t) => 320 + 200 * ouvert(t), large: 90 },
        { hz: (t) => 650 + 330 * ouvert(t), large: 110 },
        { hz: () => 2450, large: 180 },
        { hz: () => 3400, large: 240 },
      ],
      force,
      pente: -0.5,
      tremble: 0.004,
    },
    h,
  );
  const haleine = courbe([0, 0.15], [0.3, 0.3], [0.39, 1], [0.5, 0.3], [duree, 0]);
  const air = souffle(
    duree,
    h,
    [
      [350, 900, 1],
      [2100, 3800, 0.7],
    ],
    haleine,
  );
  // The breath lies 24 dB under the voice, whatever level each came out at. Both are measured
  // before `ajoute` runs, so the voice is still alone in x.
  return bords(ajoute(x, air, 0, (db(-24) * efficace(x)) / efficace(air)), 0, 0.1);
}

const NOTES = [659.26, 830.61, 987.77, 1318.51];

/** Star, arrival, record: four struck bars going up. */
export function joie(): Son {
  const x = son(1.3);
  NOTES.forEach((hz, i) => {
    // Each note is shorter by as much as it starts later, so all end together at 1.3 s: the last
    // starts at 0.225 s and lasts 1.075 s.
    const note = frappe(1.3 - 0.075 * i, [
      [hz, 900, 1],
      [hz * 3.93, 260, 0.22],
    ]);
    ajoute(note, eclat(hasard(35 + i), 800, 3500, 8), 0, 0.05);
    ajoute(x, note, 0.075 * i, i === 3 ? 1 : 0.8);
  });
  return gain(bords(x, 0, 0.25), 0.3);
}
