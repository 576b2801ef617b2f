// A rider without eyes: steers the real simulation steps along a line, through a gamepad of its
// own. It doesn't see trees, and knows no shortcut.

import { clampv } from '../../commun/calcul';
import { enCarte, wX, wZ } from '../../commun/coordonnees';
import { etatJeu } from '../../etat/etat-jeu';
import { lugeEcrite as e, PAS_S, VITESSE_MS } from '../../etat/etat-luge';
import { pasEssai } from '../../game/image/pas-simulation';
import { lugePosee } from '../../ride/glisse/remise-luge';
import { angleProche } from '../../terrain/formes/versants';
import { manette } from './sans-page';

// An open arrival panel keeps the ring from ending anything: there is no page here.
etatJeu.arriveeOuverte = true;

export interface Ligne {
  /** Axis points in metres from the summit; the ride starts at rest 2 m before the first. */
  points: readonly (readonly [x: number, z: number, ...unknown[]])[];
  /** Radius that ends the ride, instead of the last point. */
  anneau?: number;
}

export interface Passage {
  /** Seconds, or Infinity when the sled never arrives. */
  temps: number;
  /** Greatest distance from the line in metres. */
  ecart: number;
}

/** Foot of the sled on the line: point number, metres beside it, metres left in that leg. */
export function pied(points: Ligne['points'], k: number, x: number, z: number) {
  for (; ; k++) {
    const [ax, az] = points[k];
    const [bx, bz] = points[k + 1];
    const l = Math.hypot(bx - ax, bz - az) || 1;
    const t = ((x - ax) * (bx - ax) + (z - az) * (bz - az)) / l;
    const cote = ((z - az) * (bx - ax) - (x - ax) * (bz - az)) / l;
    if (t < l || k >= points.length - 2) return { k, cote, reste: l - t };
  }
}

/** The place `d` metres farther on the line. */
export function devant(points: Ligne['points'], k: number, d: number): [number, number] {
  for (k++; k < points.length - 1; k++) {
    const l = Math.hypot(points[k + 1][0] - points[k][0], points[k + 1][1] - points[k][1]);
    if (d <= l) break;
    d -= l;
  }
  const [ax, az] = points[k - 1];
  const [bx, bz] = points[k];
  const l = Math.hypot(bx - ax, bz - az) || 1;
  return [bx + ((bx - ax) * d) / l, bz + ((bz - az) * d) / l];
}

/** A glider only steers, and a beginner brakes whenever he feels fast. */
export type Niveau = 'glisseur' | 'debutant';

/** Speed in km/h above which a beginner brakes, and seconds after which a ride is given up. */
const PEUR_KMH = 35;
const ABANDON_S = 480;

/** Rides a line once. */
export function descend({ points, anneau }: Ligne, niveau: Niveau): Passage {
  const [[ax, az], [bx, bz]] = points;
  const l = Math.hypot(bx - ax, bz - az);
  const u = enCarte(ax - (2 * (bx - ax)) / l);
  const v = enCarte(az - (2 * (bz - az)) / l);
  lugePosee(u, v, Math.atan2(bx - ax, bz - az));
  e.moving = true;
  const r: Passage = { temps: Infinity, ecart: 0 };
  let k = 0;
  for (let n = 0; n < ABANDON_S / PAS_S; n++) {
    const x = wX(e.rx);
    const z = wZ(e.rz);
    const p = pied(points, k, x, z);
    k = p.k;
    const arrive = anneau ? Math.hypot(x, z) >= anneau : k >= points.length - 2 && p.reste <= 0;
    if (arrive) {
      r.temps = n * PAS_S;
      break;
    }
    r.ecart = Math.max(r.ecart, Math.abs(p.cote));
    const [cx, cz] = devant(points, k, Math.max(14, 0.75 * e.s * VITESSE_MS) - p.reste);
    const ecart = angleProche(Math.atan2(cx - x, cz - z) - e.tyaw);
    manette.axes[0] = clampv(-3.2 * ecart, -0.85, 0.85);
    const peur = niveau === 'debutant' && e.s * VITESSE_MS * 3.6 > PEUR_KMH;
    manette.axes[1] = peur ? 1 : 0;
    pasEssai();
  }
  // Whoever rides next finds the stick at rest.
  manette.axes.fill(0);
  return r;
}
