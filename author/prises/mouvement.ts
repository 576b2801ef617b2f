// How evenly the rider has moved on the screen in the last seconds. P, which pauses, shows it.
import { arrondi } from '../../commun/calcul';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { mediane } from '../bancs/mesures';
import { type Commandes, prend, rien } from '../prend';

const IMAGES = 300;
/** Height breaks of more centimetres than this are felt. */
const SENTIE_CM = 3;

/** Where he was shown, in metres, and how many milliseconds after the image before. */
export interface Montre {
  x: number;
  y: number;
  z: number;
  dt: number;
}

const lues: Montre[] = Array.from({ length: IMAGES }, () => ({ x: 0, y: 0, z: 0, dt: 0 }));
let total = 0;

/** Each image of a ride. */
export function mouvementNote(): void {
  if (!etatJeu.playing || etatJeu.paused || !etatLuge.started) return;
  const lue = lues[total++ % IMAGES];
  const { x, y, z } = etatVue.rider.position;
  lue.x = x;
  lue.y = y;
  lue.z = z;
  lue.dt = 1000 * etatVue.dtImg;
}

/** Lengths in centimetres, times in milliseconds. */
export function resumeMouvement(images: readonly Montre[]) {
  const avances: number[] = [];
  const cassures: number[] = [];
  for (let i = 1; i < images.length; i++) {
    const [a, b] = [images[i - 1], images[i]];
    avances.push(100 * Math.hypot(b.x - a.x, b.y - a.y, b.z - a.z));
    if (i > 1) cassures.push(100 * Math.abs(b.y - 2 * a.y + images[i - 2].y));
  }
  const dts = images.slice(1).map(({ dt }) => dt);
  return {
    av_med: arrondi(mediane(avances), 1),
    av_min: arrondi(Math.min(...avances), 1),
    av_max: arrondi(Math.max(...avances), 1),
    figees: avances.filter((cm) => cm < 0.01).length,
    dt_med: arrondi(mediane(dts), 1),
    dt_pire: arrondi(Math.max(...dts), 1),
    cy_med: arrondi(mediane(cassures), 1),
    cy_max: arrondi(Math.max(...cassures), 1),
    cy_sup3: cassures.filter((cm) => cm > SENTIE_CM).length,
  };
}

function lugeur() {
  if (total < 3) return 'rien à mesurer — descends d’abord';
  const debut = Math.max(0, total - IMAGES);
  const images = Array.from({ length: total - debut }, (_, i) => lues[(debut + i) % IMAGES]);
  return resumeMouvement(images);
}

export const commandes = {
  lugeur: prend(rien, lugeur),
} satisfies Commandes;
