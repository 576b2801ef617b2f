// The wind that one hears all night: gusts, no whistle (the game adds that on ridges).
import {
  bords,
  bruit,
  courbe,
  db,
  efficace,
  filtre,
  gain,
  hasard,
  ondes,
  type Son,
  TAUX,
} from './synthese';

const DUREE = 90;
const BAS = 60;
/** Above it the edge of the sled is heard: the wind leaves it that room. */
const HAUT = 2500;
/** Fall in dB from one octave's low-pass to the next; their sum then falls by 4. */
const PENTE = 4.7;
/** How far a gust reaches, in dB; the high notes go farther. */
const RAFALE_DB = 4;
/** Seconds by which a gust reaches the right ear later. */
const PASSAGE = 0.3;

/** Left and right. A stream is silent for a moment where it loops: it loops in a lull. */
export function vent(): Son[] {
  const h = hasard(1);
  const rafale = ondes(DUREE, h, 0.05, 1);
  const calme = courbe([0, 1], [5, 0], [DUREE - 5, 0], [DUREE, 1]);
  const commun = bruit(DUREE, h);
  const canaux = [0, PASSAGE].map((retard) => {
    const seul = bruit(DUREE, h);
    const blanc = commun.map((v, i) => 0.7 * v + seul[i]);
    return oreille(blanc, (t) => {
      const c = calme(t);
      return rafale(t - retard) * (1 - c) - c;
    });
  });
  const niveau = Math.hypot(...canaux.map(efficace)) / Math.SQRT2;
  return canaux.map((x) => bords(gain(x, db(-36) / niveau), 1, 1));
}

/** One soft low-pass per octave; together they give the slope, and `force` its brightness. */
function oreille(blanc: Son, force: (t: number) => number): Son {
  const etages = Array.from({ length: 11 }, (_, k) => {
    const hz = (BAS / 4) * 2 ** k;
    const part = 1 - Math.exp((-2 * Math.PI * hz) / TAUX);
    return { part, niveau: db(-PENTE * k), reponse: RAFALE_DB * (0.5 + 0.1 * k), g: 0, y: 0 };
  });
  const x = blanc.map((v, i) => {
    if (i % 64 === 0) {
      const f = force(i / TAUX);
      for (const e of etages) e.g = e.niveau * db(e.reponse * f);
    }
    let somme = 0;
    for (const e of etages) {
      e.y += e.part * (v - e.y);
      somme += e.g * e.y;
    }
    return somme;
  });
  return filtre(filtre(x, 'passe-haut', BAS), 'passe-bas', HAUT);
}
