// Snow of each landing: a burst from under the runners, and the hollow that stays.
import { Vector3 } from 'three';
import { clampv } from '../../commun/calcul';
import { wX, wZ } from '../../commun/coordonnees';
import { essai } from '../../commun/essai';
import { muet } from '../../commun/muet';
import { etatLuge, leanMax, VITESSE_MS } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { poufSnowCol } from '../../render/ciel/couleurs-neige';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { surPietine } from '../../terrain/neige/neige-tassee';
import { dameeAt } from '../../terrain/pistes/pistes-grille';
import { chargePouf, reglages as effets } from '../particules/effets-jeu';
import { playVfx, vfxProto } from '../particules/lecteur-vfx';
import { spawnPowderRing } from '../particules/neige-soufflee';
import { tintVfx } from '../particules/retouches-vfx';
import { jetteReception } from './gerbe-jeu';
import { dimensionsChoc, doseReceptionNeige, traversReception } from './reception-neige';

export const reglages = {
  /** Off, a landing plays a drawn puff around the rider instead. */
  ENABLE_RECEPTION_PARTICULES: true,
  /** The snow leaves both runners, so that one sees how the sled came down; off, it bursts in a circle. */
  ENABLE_RECEPTION_LISIBLE: true,
  /** More puffs for a higher flight: this many for `BIG_JUMP_HEIGHT` metres. */
  POUF_HEIGHT_SPREAD: 3,
  BIG_JUMP_HEIGHT: 6,
  ENABLE_POWDER_WAVE: true,
};

/** Hollow that a landing leaves. */
export interface Choc {
  x: number;
  z: number;
  yaw: number;
  k: number;
  elong: number;
  /** Edge that took the shock, -1 to 1; 1 is the rider's left. */
  lean: number;
  profondeur: number;
  /** Its own number, for the noise of its rim. */
  g: number;
}

/** Hollows that painters of tracks show, the newest last. */
export const chocs: Choc[] = [];
export const CHOC_MAX = 8;
export const CHOC_ELONG_MAX = 2.5;
/** Speed of the fall in m/s that leaves a hollow of size 1 where no snow is thrown. */
const CHOC_V_REF = 6;
let rang = 0;

/** Leaves a hollow under the sled. */
function creuse({ k, elong, profondeur = 1 }: { k: number; elong: number; profondeur?: number }) {
  const { rx, rz, ryaw, carveLean } = etatLuge;
  rang = (rang + 1) % 997;
  const lean = clampv(-carveLean / leanMax(), -1, 1);
  chocs.push({ x: wX(rx), z: wZ(rz), yaw: ryaw, k, elong, lean, profondeur, g: rang });
  if (chocs.length > CHOC_MAX) chocs.shift();
}

/** For authors: how the last landing met the snow. */
export let receptionLisibleEtat: {
  travers: number;
  angle_deg: number;
  cote: string;
  particules: number;
} | null = null;

/**
 * `vNormal`: speed into the snow in m/s; `contact`: weight of the contact, 0 to 1, where 0 is a hop that
 * throws no snow; `vChute`: speed downward.
 */
export function receptionNeige(vNormal: number, contact: number, vChute = vNormal): void {
  if (essai.enCours) return;
  const { rx, rz, ryaw, s, airVx, airVz, spinFin } = etatLuge;
  const v = s * VITESSE_MS;
  if (!reglages.ENABLE_RECEPTION_PARTICULES) {
    creuse(dimensionsChoc(vChute, v, CHOC_V_REF, CHOC_ELONG_MAX));
    if (contact) pouf(contact);
    return;
  }
  if (!contact) return;
  const [x, z] = [wX(rx), wZ(rz)];
  const yaw = ryaw + spinFin;
  const travers = traversReception(yaw, airVx, airVz);
  const tassee = Math.max(dameeAt(rx, rz), surPietine(x, z));
  const dose = doseReceptionNeige(vNormal, v, tassee, contact, CHOC_ELONG_MAX);
  if (!dose.nombre) return;
  receptionLisibleEtat = {
    travers: +travers.toFixed(3),
    angle_deg: +((Math.asin(travers) * 180) / Math.PI).toFixed(1),
    cote: Math.abs(travers) <= 0.02 ? 'deux patins' : travers > 0 ? 'gauche' : 'droite',
    particules: dose.nombre,
  };
  creuse(dose);
  const normale = normaleNeige(x, z);
  jetteReception({
    x,
    z,
    yaw,
    vx: airVx * v,
    vz: airVz * v,
    travers,
    lisible: reglages.ENABLE_RECEPTION_LISIBLE,
    normale,
    sol: hDessineXZ,
    dose,
  });
}

const _normale = new Vector3();

function normaleNeige(x: number, z: number): Vector3 {
  const penteX = hDessineXZ(x - 0.5, z) - hDessineXZ(x + 0.5, z);
  return _normale.set(penteX, 1, hDessineXZ(x, z - 0.5) - hDessineXZ(x, z + 0.5)).normalize();
}

/** The drawn puff of a landing, and a ring of powder under a heavy one. The first loads the puff. */
function pouf(contact: number): void {
  const { BIG_JUMP_HEIGHT, POUF_HEIGHT_SPREAD, ENABLE_POWDER_WAVE } = reglages;
  void chargePouf();
  burstLanding(1, (etatLuge.airPeak / BIG_JUMP_HEIGHT) * POUF_HEIGHT_SPREAD);
  if (!ENABLE_POWDER_WAVE || contact <= 0.5) return;
  try {
    spawnPowderRing();
  } catch (e) {
    muet(e, 'neige:anneau');
  }
}

const _place = new Vector3();
const PLACE = { parent: etatVue.rider, dur: 2.2 };

/** Parts of the puff that are snow; its strokes of speed keep their colour. */
const POUF2_TINT_ON = /Smoke|Glow|Stars/i;

/** A puff of snow around the rider; `spread` adds up to 4 more. */
export function burstLanding(_intensity: number, spread = 0): void {
  const modele = vfxProto('pouf2');
  if (!modele) return;
  const { r, g, b } = poufSnowCol();
  const k = effets.POUF2_GAIN;
  tintVfx(modele, [k * r, k * g, k * b], POUF2_TINT_ON);
  playVfx('pouf2', _place.set(0, 0.15, 0), PLACE);
  for (let n = Math.min(4, Math.round(spread)); n > 0; n--) {
    const a = 2 * Math.PI * Math.random();
    const loin = 0.15 + 0.3 * Math.random();
    _place.set(loin * Math.cos(a), 0.12 + 0.12 * Math.random(), loin * Math.sin(a));
    playVfx('pouf2', _place, PLACE);
  }
}
