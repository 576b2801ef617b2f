// Plumes that never end: the jets of snow cannons and the smoke of chimneys. Both are a place that
// breathes out puffs at a steady pace; only numbers tell them apart.

import { Color } from 'three';
import { longueur } from '../../commun/calcul';
import { hasardDans } from '../../commun/hasard';
import { muet } from '../../commun/muet';
import { G3 } from '../../effects/gerbe/gerbe-reglages';
import { GerbeV3, type Souffle } from '../../effects/gerbe/gerbe-v3';
import { neigeVue } from '../neige/neige-vue';

export const FAM_CANON = 0;
export const FAM_CHEMINEE = 1;

export const reglages = { ENABLE_CANON_JET: true, ENABLE_CHEMINEE_FUMEE: true };

/** Numbers of both families. Metres, seconds; the first three groups are read when play begins. */
export const PAN = {
  /** Most puffs that all of them let go in one image. */
  MAX_IMAGE: 14,
  CAN_VIVIER: 900,
  FUM_VIVIER: 1500,
  CAN_OP: 3.3,
  /** How much brighter a jet is than the snow below it: in plain white it would shine like a lamp. */
  CAN_ECLAT: 2.6,
  /** Share of its colour that it loses: so bright, the snow's blue would turn violet. */
  CAN_GRIS: 0.6,
  FUM_OP: 1.05,
  /** How bright smoke is beside the jets, and at most: by day it would shine like a lamp. */
  FUM_ECLAT: 0.85,
  FUM_MAX: 0.72,
  /** From the propeller of a cannon to the edge of its mouth. */
  CAN_RECUL: 0.55,

  /** Distance from the rider up to which they work, puffs a second, speed, spread. */
  CAN_LOIN: 250,
  CAN_DEBIT: 22,
  CAN_V0: 26,
  CAN_CONE: 0.085,
  CAN_FREIN: 0.3,
  CAN_CHUTE: 1.6,
  /** Seconds of life that a puff has behind it at the mouth. */
  CAN_AGE: 0.25,
  CAN_TAILLE: [1.5, 3] as [number, number],
  CAN_VIE: [2, 3.2] as [number, number],

  FUM_LOIN: 320,
  FUM_DEBIT: 10,
  FUM_V0: 1.4,
  FUM_CONE: 0.16,
  FUM_FREIN: 1.6,
  /** Warm smoke rises by itself. */
  FUM_CHUTE: -3.3,
  FUM_TAILLE: [1.1, 2.2] as [number, number],
  FUM_VIE: [5, 8] as [number, number],
};

export interface SourcePanache {
  fam: number;
  /** Where puffs are born, in metres. */
  x: number;
  y: number;
  z: number;
  /** Direction in which they are blown, of length 1; upwards when none is given. */
  dx?: number;
  dy?: number;
  dz?: number;
  /** Ground on which they settle. */
  sol?: number;
}

interface Source extends Required<SourcePanache> {
  /** Share of a puff that it owes. */
  a: number;
}

const sources: Source[] = [];
let neige: GerbeV3 | null = null;
let fumee: GerbeV3 | null = null;
/** Source that is asked first: under the cap, all get their turn. */
let tour = 0;
let visibles = true;
/** Puffs let go in the last image. */
let derniers = 0;

/** Makes the two engines with the first source, whichever builder comes first. */
export function panaches(): boolean {
  if (neige && fumee) return true;
  if (!reglages.ENABLE_CANON_JET && !reglages.ENABLE_CHEMINEE_FUMEE) return false;
  try {
    const op = G3.OP || 0.15;
    const commun = { renderOrder: 2 };
    neige = new GerbeV3({
      ...commun,
      max: PAN.CAN_VIVIER,
      opacity: op * PAN.CAN_OP,
    });
    fumee = new GerbeV3({
      ...commun,
      max: PAN.FUM_VIVIER,
      opacity: op * PAN.FUM_OP,
    });
    neige.points.name = 'jets des canons';
    fumee.points.name = 'fumée des cheminées';
    return true;
  } catch (e) {
    muet(e, 'panaches:installation');
    return false;
  }
}

/** Adds a lasting plume; answers how many there are. */
export function panacheSource({
  fam,
  x,
  y,
  z,
  dx = 0,
  dy = 1,
  dz = 0,
  sol,
}: SourcePanache): number {
  const actif = fam === FAM_CANON ? reglages.ENABLE_CANON_JET : reglages.ENABLE_CHEMINEE_FUMEE;
  if (!actif || !panaches()) return 0;
  sources.push({ fam, x, y, z, dx, dy, dz, sol: sol ?? y - 5, a: Math.random() });
  return sources.length;
}

/** Ends the plume that rises from this place. */
export function panacheEteint({ x, y, z }: Pick<SourcePanache, 'x' | 'y' | 'z'>): void {
  const i = sources.findIndex((s) => s.x === x && s.y === y && s.z === z);
  if (i >= 0) sources.splice(i, 1);
}

const gris = new Color();
const bouffee: Souffle = { x: 0, y: 0, z: 0 };

/** One puff on its way, carried off by the wind of this moment. */
function souffle(s: Source, vent: { x: number; z: number }): void {
  const canon = s.fam === FAM_CANON;
  const cone = canon ? PAN.CAN_CONE : PAN.FUM_CONE;
  const dx = s.dx + cone * (2 * Math.random() - 1);
  const dy = s.dy + cone * (2 * Math.random() - 1);
  const dz = s.dz + cone * (2 * Math.random() - 1);
  const v =
    ((canon ? PAN.CAN_V0 : PAN.FUM_V0) * (0.8 + 0.4 * Math.random())) /
    (Math.hypot(dx, dy, dz) || 1);
  bouffee.x = s.x;
  bouffee.y = s.y;
  bouffee.z = s.z;
  bouffee.vx = dx * v + vent.x;
  bouffee.vy = dy * v;
  bouffee.vz = dz * v + vent.z;
  bouffee.taille = hasardDans(canon ? PAN.CAN_TAILLE : PAN.FUM_TAILLE);
  bouffee.vie = hasardDans(canon ? PAN.CAN_VIE : PAN.FUM_VIE);
  bouffee.sol = s.sol;
  bouffee.gy = canon ? PAN.CAN_CHUTE : PAN.FUM_CHUTE;
  bouffee.dg = canon ? PAN.CAN_FREIN : PAN.FUM_FREIN;
  const gerbe = canon ? neige! : fumee!;
  const i = gerbe.souffle(bouffee);
  // Puffs thicken as they age; blown snow is thick from the mouth on.
  if (canon) gerbe.age[i] = PAN.CAN_AGE;
}

/** Puffs that a source lets go now, at most 3: a long image must not empty it at once. */
function dus(s: Source, dt: number, joueur: { x: number; z: number }): number {
  const canon = s.fam === FAM_CANON;
  // What is too far away owes nothing later.
  if (loinDe(s, joueur) > (canon ? PAN.CAN_LOIN : PAN.FUM_LOIN)) return 0;
  s.a += (canon ? PAN.CAN_DEBIT : PAN.FUM_DEBIT) * dt;
  const n = Math.floor(s.a);
  s.a -= n;
  return Math.min(3, n);
}

/**
 * Each image: puffs near the rider rise and drift. `joueur` is in metres, `vent` the velocity of
 * the wind in m/s. Answers how many were let go.
 */
export function panachesVivent(
  dt: number,
  joueur: { x: number; z: number },
  vent: { x: number; z: number },
): number {
  if (!neige || !fumee || !visibles || !(dt > 0)) return 0;
  let partis = 0;
  const n = sources.length;
  for (let k = 0; k < n && partis < PAN.MAX_IMAGE; k++) {
    const s = sources[(tour + k) % n];
    for (let reste = dus(s, dt, joueur); reste > 0 && partis < PAN.MAX_IMAGE; reste--) {
      souffle(s, vent);
      partis++;
    }
  }
  if (partis >= PAN.MAX_IMAGE) tour = (tour + 1) % n;
  const jet = neigeVue(1);
  gris.setScalar((jet.r + jet.g + jet.b) / 3);
  neige.setColor(jet.lerp(gris, PAN.CAN_GRIS).multiplyScalar(PAN.CAN_ECLAT));
  fumee.setColor(jet.multiplyScalar(Math.min(PAN.FUM_ECLAT, PAN.FUM_MAX / jet.b)));
  neige.update(dt);
  fumee.update(dt);
  derniers = partis;
  return partis;
}

/** Shows or hides all plumes; hidden ones stand still. */
export function panachesVisibles(oui: boolean): void {
  visibles = oui;
  neige?.setVisible(oui);
  fumee?.setVisible(oui);
}

type Point = { x: number; z: number };

const loinDe = (s: Point, p: Point): number => longueur(s.x - p.x, s.z - p.z);

/** For authors: what smokes and sprays around a point now. */
export function panachesEtat(joueur: Point) {
  const actifs = sources.filter(
    (s) => loinDe(s, joueur) <= (s.fam === FAM_CANON ? PAN.CAN_LOIN : PAN.FUM_LOIN),
  );
  const canons = (liste: Source[]) => liste.filter((s) => s.fam === FAM_CANON).length;
  const pres = Math.min(...sources.map((s) => loinDe(s, joueur)));
  return {
    installe: !!neige,
    visible: visibles,
    canons: canons(sources),
    cheminees: sources.length - canons(sources),
    fument_maintenant: actifs.length,
    dont_canons: canons(actifs),
    dont_cheminees: actifs.length - canons(actifs),
    bouffees_vivantes: (neige?.vivants ?? 0) + (fumee?.vivants ?? 0),
    vivier: (neige?.max ?? 0) + (fumee?.max ?? 0),
    posees_derniere_image: derniers,
    plafond_image: PAN.MAX_IMAGE,
    source_la_plus_proche_m: sources.length ? Math.round(pres) : -1,
    total_emises: (neige?.nEmis ?? 0) + (fumee?.nEmis ?? 0),
    appels_de_dessin: 2,
  };
}

/** Largest value of `mesure` over the live puffs, each with the source of its family nearest to it. */
function portee(gerbe: GerbeV3, fam: number, mesure: (y: number, d: number, s: Source) => number) {
  const siennes = sources.filter((s) => (s.fam === FAM_CANON) === (fam === FAM_CANON));
  let plus = 0;
  for (let i = 0; siennes.length && i < gerbe.max; i++) {
    if (gerbe.age[i] >= gerbe.life[i]) continue;
    const [x, y, z] = gerbe.pos.subarray(3 * i, 3 * i + 3);
    const s = siennes.reduce((a, b) => (loinDe(b, { x, z }) < loinDe(a, { x, z }) ? b : a));
    plus = Math.max(plus, mesure(y, loinDe(s, { x, z }), s));
  }
  return +plus.toFixed(1);
}

/** For authors: lets the plumes live by hand, then measures how far jets reach and smoke climbs. */
export function panachesEssai(
  sec = 3,
  joueur: Point = { x: 0, z: 0 },
  vent: Point = { x: 0, z: 0 },
) {
  if (!neige || !fumee) return { erreur: 'pas installé' };
  const avant = neige.nEmis + fumee.nEmis;
  for (let i = Math.max(1, Math.round(sec * 60)); i > 0; i--) panachesVivent(1 / 60, joueur, vent);
  return {
    ...panachesEtat(joueur),
    essai_s: sec,
    emises_pendant_essai: neige.nEmis + fumee.nEmis - avant,
    portee_jet_m: portee(neige, FAM_CANON, (_y, d) => d),
    montee_fumee_m: portee(fumee, FAM_CHEMINEE, (y, _d, s) => y - s.y),
  };
}
