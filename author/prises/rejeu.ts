// Records how the sled moves, twenty times a second, and keeps it on the author's disk (F5).
import { arrondi as a } from '../../commun/calcul';
import { worldMeters } from '../../commun/coordonnees';
import { serveurLocal } from '../../commun/mode-auteur';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge, MOVE_SCALE } from '../../etat/etat-luge';
import { envoie } from '../envoi';
import { type Commandes, prend, texte } from '../prend';
import { capToast, sansAccents, versantCourt } from './captures';

export const reglages = {
  ENABLE_REJEU: true,
  RJ_HZ: 20,
  /** A quarter of an hour. */
  RJ_MAX: 20000,
};

const COLONNES = ['t_s', 'u', 'v', 'y_m', 'cap_rad', 's_interne', 'en_lair'];

/** One row of `COLONNES` for each sample, of all runs since the page was loaded. */
export const rjBuf: number[][] = [];
let _rjT0 = 0;
let _rjDer = 0;
let _rjPlein = false;
let _rjN = 0;

/** Takes a row when one is due; called at each image. */
export function rjEchantillonne(t = performance.now()): void {
  const { ENABLE_REJEU, RJ_HZ, RJ_MAX } = reglages;
  if (!ENABLE_REJEU || !etatLuge.started || !etatJeu.playing || etatJeu.freeCam) return;
  if (_rjT0 && t - _rjDer < 1000 / RJ_HZ) return;
  _rjT0 ||= t;
  _rjDer = t;
  if (rjBuf.length >= RJ_MAX) {
    if (!_rjPlein) {
      console.warn(`[rejeu] plafond atteint (${RJ_MAX} points) — la suite n'est pas enregistrée`);
    }
    _rjPlein = true;
    return;
  }
  const { rx, rz, ry, ryaw, s, airborne } = etatLuge;
  rjBuf.push([
    a((t - _rjT0) / 1000, 3),
    a(rx, 6),
    a(rz, 6),
    a(ry, 2),
    a(ryaw, 4),
    a(s, 5),
    +airborne,
  ]);
}

/** Keeps all rows under `nom`, or under a counted name with the slope. Tells how it went. */
export async function rjSauve(nom?: string): Promise<string> {
  if (!serveurLocal()) return '⛔ hors local';
  const points = [...rjBuf];
  if (!points.length) return "⛔ rien d'enregistré — lance une descente d'abord";
  const voulu = nom ?? `rejeu${++_rjN}-${versantCourt(etatLuge.rx, etatLuge.rz)}`;
  const propre = sansAccents(voulu) || 'rejeu';
  const doc = {
    version: 1,
    hz: reglages.RJ_HZ,
    worldMeters,
    colonnes: COLONNES,
    note: 'u,v en coordonnees de carte 0..1 · y en metres · s = la vitesse INTERNE (km/h = s*MOVE_SCALE*worldMeters*60*3.6)',
    move_scale: MOVE_SCALE,
    points,
  };
  try {
    const r = await envoie('rejeu-save', { nom: propre, doc });
    const dit = r.ok
      ? `captures/${r.nom ?? propre}.json — ${points.length} points ✅`
      : `refusé ⛔ ${r.err ?? ''}`;
    console.log(`[rejeu] ${dit}`);
    capToast(`🎬 ${dit}`, r.ok === true);
    return dit;
  } catch (e) {
    const { message } = e as Error;
    console.warn('[rejeu] envoi raté :', message);
    return `envoi raté : ${message}`;
  }
}

export const commandes = {
  rejeuSauve: prend(texte('un nom'), rjSauve),
} satisfies Commandes;
