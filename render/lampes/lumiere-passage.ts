// One light that stands at the lamp nearest to the rider: it lights him, his sled and what he passes.
import { lerpv } from '../../commun/calcul';
import { etatJeu } from '../../etat/etat-jeu';
import { etatVue } from '../../etat/etat-vue';
import { lumierePassage } from './reserve';

export const reglages = {
  ENABLE_LUMIERE_PASSAGE: true,
  /** Metres from the rider beyond which lamps don't count. */
  LPX_R: 55,
  /** Strength at the foot of a lamp. */
  LPX_INT: 2.6,
  /** How fast it follows, per second. */
  LPX_MONTE: 2.2,
  /** Metres that another lamp must be nearer to take the light over. */
  LPX_GARDE: 6,
};

/** So dim that it may jump. */
const ETEINTE = 0.02;

export interface SourcePassage {
  x: number;
  y: number;
  z: number;
  teinte: number;
  force: number;
}

/** Whoever builds a lamp adds it here. */
export const lpxSources: SourcePassage[] = [];

/** The lamp at which the light stands, and how far it has come up, 0 to 1. */
export const etatPassage = { courante: null as SourcePassage | null, eclat: 0 };

function plusProche(x: number, z: number): [SourcePassage | null, number] {
  let proche: SourcePassage | null = null;
  let d2 = reglages.LPX_R ** 2;
  for (const s of lpxSources) {
    const e2 = (s.x - x) ** 2 + (s.z - z) ** 2;
    if (e2 >= d2) continue;
    proche = s;
    d2 = e2;
  }
  return [proche, Math.sqrt(d2)];
}

/** Each image: the light goes to the lamp nearest to the rider. */
export function lpxMaj(dt: number): void {
  const { LPX_R, LPX_INT, LPX_MONTE, LPX_GARDE } = reglages;
  const { courante, eclat } = etatPassage;
  const { x, z } = etatVue.rider.position;
  const on = reglages.ENABLE_LUMIERE_PASSAGE && !etatJeu.ENABLE_MODE_JOUR;
  const [source, d] = on ? plusProche(x, z) : [null, LPX_R];
  if (source && source !== courante) {
    const ici = courante ? Math.hypot(courante.x - x, courante.z - z) : Number.POSITIVE_INFINITY;
    if (eclat < ETEINTE || ici - d > LPX_GARDE) {
      etatPassage.courante = source;
      lumierePassage.position.set(source.x, source.y, source.z);
      lumierePassage.color.set(source.teinte);
    }
  }
  const but = 1 - d / LPX_R;
  // By day nothing may linger.
  etatPassage.eclat = on ? lerpv(eclat, but, 1 - Math.exp(-LPX_MONTE * dt)) : 0;
  lumierePassage.intensity = etatPassage.eclat * LPX_INT;
}
