// Avalanches that come down by themselves somewhere else on the mountain: one hears them rumble, and
// sees their dust. They take corridors that riders can't release; as long as all are armed, the
// mountain stays quiet.

import { playDistant } from '../../audio/audio-jeu';
import { clampv } from '../../commun/calcul';
import { wX, wZ } from '../../commun/coordonnees';
import { hasardEntre } from '../../commun/hasard';
import { muet } from '../../commun/muet';
import { etatLuge } from '../../etat/etat-luge';
import { avalancheBlocs } from '../avalanches/avalanche-blocs';
import { COULOIRS } from '../avalanches/avalanche-couloirs';
import type { JoueurAvalanche } from '../avalanches/avalanche-pierres';
import { AVAL } from '../avalanches/avalanche-reglages';
import {
  avalancheAnnexe,
  avalancheLacheLoin,
  lointains,
  partis,
  SON_BLOCS_NEIGE,
} from '../avalanches/avalanches';

/** Seconds of play before the first one, and between two others. */
const AVL_T0 = 35;
const AVL_PERIODE = [70, 150] as const;

/** Seconds since the last try, until the next (0: none is planned), and until the next rumble. */
const etat = { avlT: 0, avlProch: 0, avlGrd: 0, avlN: 0 };

/** How many have come down since the page was loaded. */
export const avalancheLoinNombre = (): number => etat.avlN;

type Lieu = Pick<JoueurAvalanche, 'x' | 'z'>;

/** Lets the nearest of the far corridors go; answers its index, or -1. */
export function avalancheLointaine({ x, z }: Lieu): number {
  let choix = -1;
  let proche: number = AVAL.LOIN_MAX;
  COULOIRS.forEach(({ on, u, v }, i) => {
    if (on || partis.has(i)) return;
    const d = Math.hypot(wX(u) - x, wZ(v) - z);
    if (d < AVAL.LOIN_MIN || d > proche || (d === proche && choix >= 0)) return;
    proche = d;
    choix = i;
  });
  return choix >= 0 && avalancheLacheLoin(choix) ? choix : -1;
}

export interface EtatLoin {
  actif: boolean;
  /** Blocks on their way, their middle and their greatest speed. */
  blocs: number;
  x: number;
  z: number;
  v: number;
}

const vu: EtatLoin = { actif: false, blocs: 0, x: 0, z: 0, v: 0 };

/** What flows far away; one shared record. */
export function avalancheLoinEtat(): Readonly<EtatLoin> {
  vu.blocs = vu.x = vu.z = vu.v = 0;
  for (const b of avalancheBlocs()) {
    if (b.arret || !lointains.has(b.zone)) continue;
    vu.blocs++;
    vu.x += b.x;
    vu.z += b.z;
    vu.v = Math.max(vu.v, b.v);
  }
  vu.actif = vu.blocs > 0;
  vu.x /= vu.blocs || 1;
  vu.z /= vu.blocs || 1;
  return vu;
}

/** How a rumble sounds to a rider who looks along `cap`: distance takes the high notes first. */
export function gronde(loin: Lieu, j: Lieu, cap: number) {
  const [x, z] = [loin.x - j.x, loin.z - j.z];
  const d = Math.hypot(x, z);
  const k = 1 - clampv((d - AVAL.LOIN_MIN) / (AVAL.LOIN_MAX - AVAL.LOIN_MIN), 0, 1);
  const droite = z * Math.sin(cap) - x * Math.cos(cap);
  return {
    volume: 0.16 + 0.34 * k,
    cutoff: 190 + 340 * k,
    reverb: 0.72,
    pan: clampv(droite / Math.max(1, d), -1, 1),
  };
}

/** Each image in which snow may move. */
export function avalLointaineMaj(dt: number, j: JoueurAvalanche): void {
  if (!j.actif) return;
  const [tot, tard] = AVL_PERIODE;
  etat.avlProch ||= hasardEntre(AVL_T0, tot);
  etat.avlT += dt;
  if (etat.avlT >= etat.avlProch) {
    etat.avlT = 0;
    etat.avlProch = hasardEntre(tot, tard);
    if (avalancheLointaine(j) >= 0) {
      etat.avlN++;
      etat.avlGrd = 0;
    }
  }
  const loin = avalancheLoinEtat();
  if (!loin.actif) return;
  etat.avlGrd -= dt;
  if (etat.avlGrd > 0) return;
  etat.avlGrd = AVAL.GRONDE_S * (0.85 + 0.3 * Math.random());
  try {
    const rate = 0.42 + 0.1 * Math.random();
    playDistant(SON_BLOCS_NEIGE, { ...gronde(loin, j, etatLuge.ryaw), rate });
  } catch (e) {
    muet(e, 'avalanches:gronde');
  }
}

let la = false;

/** Once. */
export function avalancheLointaineInstalle(): void {
  if (la) return;
  la = true;
  avalancheAnnexe({ vit: avalLointaineMaj });
}
