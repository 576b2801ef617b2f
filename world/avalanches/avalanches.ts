// Avalanches: who crosses a fragile slab off the pistes brings it down. Its snow runs into him,
// halves his speed and carries him along; its stones pass him. The same crossing always brings
// down the same avalanche, once in a descent.
import { playDistant } from '../../audio/audio-jeu';
import { enCarte, worldMeters, wX, wZ } from '../../commun/coordonnees';
import { drapeaux } from '../../commun/drapeaux';
import { muet } from '../../commun/muet';
import { etatJeu } from '../../etat/etat-jeu';
import {
  BASE_SPEED,
  etatLuge,
  MAX_SPEED,
  MOVE_SCALE,
  surNeige,
  VITESSE_MS,
} from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import {
  dirDeplacement,
  etatChoc,
  hitObstaclePenalty,
  obstacleRepousse,
  reglages as reglagesChoc,
} from '../../ride/chocs/choc';
import { FREIN_ECART_M } from '../../ride/chocs/collision';
import { emporte } from '../../ride/glisse/emport';
import { type PointPrevu, prevoitGlisse } from '../../ride/glisse/glisse-prevision';
import {
  COAST_DRAG_C,
  FRIC_DAMEE_K,
  FRIC_MU,
  GRAV_DRIFT,
  reglages as reglagesVitesse,
  SLOPE_ACCEL,
  UPHILL_BRAKE,
} from '../../ride/glisse/vitesse';
import { gradAt } from '../../terrain/dessin/pente';
import { hDessine } from '../../terrain/dessin/sol-dessine';
import { hU } from '../../terrain/hauteurs/elevation';
import { dameeAt } from '../../terrain/pistes/pistes-grille';
import {
  type BlocAvalanche,
  blocsAvancent,
  blocsDansLaPente,
  blocsPrend,
  blocsRaz,
  blocsSurPlaque,
  blocTouche,
  COLS,
  plaqueBlocs,
  RANGS,
} from './avalanche-blocs';
import { avalancheCourseCoupee, impactAvalanche, tempsAvalanche } from './avalanche-contact';
import { COULOIRS } from './avalanche-couloirs';
import {
  avalanchePierresObstacles,
  type JoueurAvalanche,
  PIERRES,
  type PierreAvalanche,
  pierresDeclenche,
  pierresInstalle,
  pierresRaz,
  pierresVivent,
} from './avalanche-pierres';
import { AVAL } from './avalanche-reglages';
import { rendezVousVit } from './avalanche-rendez-vous';
import type { Passage } from './pierre-depassement';
import {
  type CentreRupture,
  plaquePour,
  plaqueRompue,
  plaquesInstalle,
  plaquesPasse,
  plaquesRearme,
  plaquesVit,
  reglages as reglagesPlaques,
  vaguesAspect,
} from './plaques-fragiles';

export const SON_BLOCS_NEIGE = './assets/audio/sfx/blocs-neige-tombent.wav';
/** Length of the blocks' steps: the same snow comes down however fast images follow each other. */
const PAS_S = 1 / 60;

export interface ContexteAvalanches {
  /** The race under way. */
  course(): { nom?: string } | null | undefined;
}

let contexte: ContexteAvalanches = { course: () => null };

export function avalanchesContexte(c: ContexteAvalanches): void {
  contexte = c;
}

/** What lives with the avalanches once it is switched on. Its files load only then. */
export interface Annexe {
  /** A corridor has let `blocs` go. */
  lache?(i: number, blocs: readonly BlocAvalanche[]): void;
  /** Each step: the way of a sled on the snow, in metres. */
  pas?(x0: number, z0: number, x1: number, z1: number): void;
  /** Each image in which snow may move; `avance` is the time since the blocks' last step. */
  vit?(dt: number, j: JoueurAvalanche, avance: number): void;
  /** A new descent. */
  raz?(): void;
}
const annexes: Annexe[] = [];
export const avalancheAnnexe = (a: Annexe): void => void annexes.push(a);

let pret = false;
export const avalanchePrete = (): boolean => pret;
/** Time not played yet. */
let reste = 0;
/** Corridors that have gone since the last start. */
export const partis = new Set<number>();
/** Those of them that went far from the rider, by themselves. */
export const lointains = new Set<number>();

const joueur: JoueurAvalanche = { x: 0, z: 0, dx: 0, dz: 1, v: 0, auSol: true, actif: false };
const _dir = { x: 0, z: 1 };

/** End what is heard of the avalanches of this descent. */
const silences: (() => void)[] = [];

/** The rider as avalanches see him; one shared record. */
function avalancheJoueur(): JoueurAvalanche {
  const { rx, rz, s, started } = etatLuge;
  joueur.x = wX(rx);
  joueur.z = wZ(rz);
  dirDeplacement(_dir);
  joueur.dx = _dir.x;
  joueur.dz = _dir.z;
  joueur.v = s * VITESSE_MS;
  joueur.auSol = surNeige();
  joueur.actif = started;
  return joueur;
}

/** Nothing moves or breaks in a pause, while the rider is being posed, and on the pumptrack. */
function gelees(): boolean {
  const { paused, posLugOpen } = etatJeu;
  return !pret || paused || posLugOpen || avalancheCourseCoupee(contexte.course());
}

/** Once, on the finished ground. It ends when the signs stand. */
export async function avalancheInstalle(): Promise<void> {
  if (!drapeaux.ENABLE_AVALANCHE) return;
  pierresInstalle(etatVue.scene, prevoitPassage);
  const panneaux = plaquesInstalle(etatVue.scene);
  pret = true;
  rode();
  reveille().catch((e) => muet(e, 'avalanches:annexes'));
  await panneaux;
  const armes = COULOIRS.filter((c) => c.on).length;
  console.log(
    `[avalanches] ${COULOIRS.length} couloirs connus, ${armes} armé(s) — __M.avalanche() pour la liste`,
  );
}

/** Loads what the settings in the code have switched on. */
async function reveille(): Promise<void> {
  if (!reglagesPlaques.ENABLE_PLAQUE_FRAGILE)
    (await import('../hors-jeu/fissure')).fissuresSuivent();
  if (!reglagesPlaques.ENABLE_AVALANCHE_VOLUME) {
    vaguesAspect((await import('../hors-jeu/avalanche-nappe')).nappeAspect());
  }
  if (AVAL.BLOCS_DESSINES) (await import('../hors-jeu/avalanche-blocs-vus')).blocsVusInstalle();
  if (!(PIERRES.DEPASSEMENT && PIERRES.PHYSIQUE && PIERRES.BALLES)) {
    (await import('../hors-jeu/pierres-anciennes')).pierresAnciennes();
  }
  if (AVAL.NU_TAUX > 0) (await import('../hors-jeu/avalanche-nuage')).nuageInstalle();
  if (drapeaux.ENABLE_AVAL_LOINTAINE) {
    (await import('../hors-jeu/avalanche-lointaine')).avalancheLointaineInstalle();
  }
}

/** Plays an avalanche behind the loading screen: its first image in a ride would last twice as long. */
function rode(): void {
  const plaque = plaquePour(0);
  if (!plaque) return;
  const { x, z, dx, dz } = plaque;
  const passage = { x, z, dx, dz, v: 20 };
  lache(0, { hit: { x, z }, passage });
  for (let k = 0; k < 60; k++) avalancheVit(PAS_S, { ...passage, auSol: false, actif: false });
  avalancheArme();
}

/** Where a sled that crosses a slab like this will glide in the next `duree` seconds. */
function prevoitPassage(p: Passage, duree: number): PointPrevu[] {
  const damee = reglagesVitesse.ENABLE_DAMEE_RAPIDE ? dameeAt : null;
  return prevoitGlisse(p, worldMeters, { h: hU, gradient: gradAt, damee }, GLISSE, duree);
}

const GLISSE = {
  move: MOVE_SCALE,
  base: BASE_SPEED,
  max: MAX_SPEED,
  slope: SLOPE_ACCEL,
  uphill: UPHILL_BRAKE,
  mu: FRIC_MU,
  drag: COAST_DRAG_C,
  gravDrift: GRAV_DRIFT,
  dameeK: FRIC_DAMEE_K,
};

type Centre = Partial<Pick<CentreRupture<Passage>, 'hit' | 'passage'>>;

/** Lets the snow of a corridor go; false when the pool can't give it. */
function lache(i: number, { hit, passage }: Centre): boolean {
  const c = COULOIRS[i];
  const plaque = lointains.has(i) ? null : plaquePour(i);
  const blocs = blocsPrend(plaque ? COLS * RANGS : AVAL.N_BLOCS, i);
  if (!blocs) return false;
  partis.add(i);
  const centre = hit && { u: enCarte(hit.x), v: enCarte(hit.z) };
  plaqueBlocs(c, hDessine, worldMeters, blocs, centre);
  if (plaque) {
    blocsSurPlaque(plaque, blocs, hit ?? plaque, !reglagesPlaques.ENABLE_AVALANCHE_VOLUME);
    plaqueRompue(plaque, hit ?? plaque, blocs);
  } else blocsDansLaPente(hDessine, worldMeters, blocs);
  pierresDeclenche(blocs, i, passage);
  for (const a of annexes) a.lache?.(i, blocs);
  return true;
}

/** Lets a corridor go that is far from the rider: no slab breaks, and he hears no snow beside him. */
export function avalancheLacheLoin(i: number): boolean {
  if (!pret || partis.has(i)) return false;
  lointains.add(i);
  const part = lache(i, {});
  if (!part) lointains.delete(i);
  return part;
}

/**
 * Releases corridor `i`, once in a descent. `centre` says where it breaks and who came by; without
 * one the snow breaks by itself. False when it has gone before, or too much snow is on its way.
 */
export function avalancheDeclenche(i: number, centre: Centre = {}): boolean {
  if (!pret || !COULOIRS[i] || partis.has(i) || !lache(i, centre)) return false;
  const silence = playDistant(SON_BLOCS_NEIGE, {
    volume: 0.8,
    cutoff: 1900,
    reverb: 0.5,
    rate: 0.72 + 0.16 * Math.random(),
  });
  silences.push(silence);
  return true;
}

const pierre = { u: 0, v: 0, rad: 0 };

/** Through a stone that lies still there is no way: only over it or around it. */
function pierresRepoussent(): void {
  const { rx, rz, ry } = etatLuge;
  for (const b of avalanchePierresObstacles()) {
    pierre.rad = 0.45 * b.taille;
    if (!b.arret || ry > b.y + pierre.rad) continue;
    if (Math.hypot(wX(rx) - b.x, wZ(rz) - b.z) >= pierre.rad + FREIN_ECART_M) continue;
    pierre.u = enCarte(b.x);
    pierre.v = enCarte(b.z);
    obstacleRepousse(pierre);
  }
}

/** Each step, while the way of this step is known: does the sled meet a stone, or break a slab? */
export function plaquesPas(): void {
  const { started, prevU, prevV } = etatLuge;
  if (gelees() || !started) return;
  pierresRepoussent();
  if (!surNeige()) return;
  const j = avalancheJoueur();
  const x0 = wX(prevU);
  const z0 = wZ(prevV);
  plaquesPasse(x0, z0, j.x, j.z, j, avalancheDeclenche);
  for (const a of annexes) a.pas?.(x0, z0, j.x, j.z);
}

interface Contact {
  touche: BlocAvalanche | PierreAvalanche | null;
  pierre: boolean;
}
const contact: Contact = { touche: null, pierre: false };

/** Moves all that is on its way by `dt`, and answers what hits the rider, the fastest first. */
export function avalancheVit(dt: number, j: JoueurAvalanche): Contact {
  reste += dt;
  for (; reste + 1e-9 >= PAS_S; reste -= PAS_S) blocsAvancent(hDessine, worldMeters, PAS_S);
  plaquesVit(dt, reste);
  const pierre = pierresVivent(dt, j);
  const bloc = blocTouche(j.x, j.z);
  contact.pierre = !!pierre && !(bloc && bloc.v >= pierre.v);
  contact.touche = contact.pierre ? pierre : bloc;
  for (const a of annexes) a.vit?.(dt, j, reste);
  return contact;
}

/**
 * Each image: avalanches run beside the simulation steps. `dt` is the image's measured length,
 * already shortened by slow motion.
 */
export function updateAvalanches(dt: number): void {
  if (gelees()) return;
  const j = avalancheJoueur();
  if (!reglagesPlaques.ENABLE_PLAQUE_FRAGILE && j.actif && j.auSol) {
    rendezVousVit(j, partis, avalancheDeclenche);
  }
  const { touche, pierre } = avalancheVit(tempsAvalanche(dt), j);
  if (!touche || etatLuge.avalT > 0 || !j.actif || !j.auSol) return;
  const dose = impactAvalanche(etatLuge.ryaw, j.v, touche, reglagesChoc.IMPACT_V_REF);
  const u = enCarte(touche.x);
  const v = enCarte(touche.z);
  // A stone that rolls beside the sled touches it again and again.
  if (etatChoc.hitCD <= 0) hitObstaclePenalty({ u, v }, dose);
  if (!pierre) emporte(touche.dx, touche.dz, touche.v);
}

/** Makes every corridor ready for a new descent. */
export function avalancheArme(): void {
  if (!pret) return;
  partis.clear();
  lointains.clear();
  reste = 0;
  for (const silence of silences.splice(0)) silence();
  blocsRaz();
  pierresRaz();
  plaquesRearme();
  for (const a of annexes) a.raz?.();
}
