// A throat: harmonics of a moving pitch, coloured by the resonances of a mouth.
import { ajoute, bruitBande, type Hasard, module, type Son, son, TAUX } from './synthese';

type Courbe = (t: number) => number;

/** Frequency and width in Hz. */
export interface Formant {
  hz: Courbe;
  large: number;
}

export interface Voix {
  duree: number;
  hauteur: Courbe;
  harmoniques: number;
  formants: Formant[];
  /** Overall level by time. */
  force: Courbe;
  /** Fall of the harmonics in the throat: level of the k-th is k to the minus `pente`. */
  pente: number;
  /** Random wander of the pitch, as a share of it. */
  tremble: number;
}

/** How much the mouth lets through at `f`: one resonance after the other. */
function bouche(formants: Formant[], f: number, t: number): number {
  let g = 1;
  for (const { hz, large } of formants) {
    const centre = hz(t);
    const r = f / centre;
    g /= Math.hypot(1 - r * r, (r * large) / centre);
  }
  return g;
}

/** Samples between two looks at pitch and mouth. */
const BLOC = 32;

export function chante(v: Voix, h: Hasard): Son {
  const x = son(v.duree);
  const phases = new Float64Array(v.harmoniques);
  let niveaux = new Float64Array(v.harmoniques);
  let ecart = 0;
  for (let i = 0; i < x.length; i += BLOC) {
    const t = i / TAUX;
    ecart += (2 * h() - 1 - ecart) * 0.06;
    const hz = v.hauteur(t) * (1 + 6 * v.tremble * ecart);
    const force = v.force(t + BLOC / TAUX);
    const voulus = niveaux.map((_, k) => {
      const f = hz * (k + 1);
      return f < 12_000 ? force * bouche(v.formants, f, t) * (k + 1) ** -v.pente : 0;
    });
    for (let j = 0; j < BLOC && i + j < x.length; j++) {
      for (let k = 0; k < v.harmoniques; k++) {
        phases[k] += (2 * Math.PI * hz * (k + 1)) / TAUX;
        x[i + j] += (niveaux[k] + ((voulus[k] - niveaux[k]) * j) / BLOC) * Math.sin(phases[k]);
      }
    }
    niveaux = voulus;
  }
  return x;
}

/** Breath through the same mouth, held still at time `t`; `force` shapes it. */
export function souffle(
  duree: number,
  h: Hasard,
  resonances: readonly (readonly [bas: number, haut: number, niveau: number])[],
  force: Courbe,
): Son {
  const x = son(duree);
  for (const [bas, haut, niveau] of resonances) {
    ajoute(x, bruitBande(duree, h, bas, haut), 0, niveau);
  }
  return module(x, force);
}
