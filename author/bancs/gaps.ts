// Which obstacles can be cleared, and does clearing them pay? Each verdict comes from the sweep that
// judges the player's own flights; passes that must pay nothing stand beside those that must.
import { arrondi, lerpv } from '../../commun/calcul';
import { enCarte, worldMeters } from '../../commun/coordonnees';
import { muet } from '../../commun/muet';
import { lugeEcrite } from '../../etat/etat-luge';
import { editObjects } from '../../etat/etat-objets';
import { hJeuU } from '../../ride/appuis/sol-jouable';
import { hObstacle } from '../../ride/chocs/collision';
import type { ObstacleRecord } from '../../ride/chocs/formes-chocs';
import { OBSTACLES } from '../../ride/chocs/obstacles';
import { etatChaine, trickGap } from '../../ride/figures/chaine-tricks';
import { gapMaj } from '../../ride/figures/gap-balayage';
import { etatGap, gapRaz, reglages } from '../../ride/figures/gap-jeu';
import {
  GAP_CLEARANCE_K,
  GAP_MAX_OBSTACLES,
  gapCompte,
  gapMarge,
} from '../../ride/figures/gap-obstacle';
import { chaine, GAP_MAX_M, GAP_MIN_M, pointsGap } from '../../ride/figures/tricks';
import { type JumpRecord, SAUTS_CLE } from '../../ride/vol/journal-sauts';
import { OLLIE_H_MAX } from '../../ride/vol/ollie-reglages';
import { genre } from '../../terrain/objets/genres';
import { autre, type Commandes, mot, oui, prend } from '../prend';
import { parCle } from '../probes/world/lieux';
import { essaie, photo } from './essai';
import { quantile } from './mesures';

/** The sweep takes a longer move for a jump to another place. */
const PAS_M = 0.5;
/** Top of a circle that has none of its own. */
const HAUT_M = 1;
/** An obstacle of the test isn't higher than this. */
const BAS_M = 2.5;
/**
 * Greatest distance between the centres of two obstacles flown over in one go. The message for a
 * missing pair writes 40 m out, so it has to follow a change here.
 */
const PAIRE_MAX_M = 40;
/**
 * The report key voisin_a_moins_de_15m_pct carries this figure in its name.
 */
const VOISIN_M = 15;
/** Between two noted points of a real flight the sweep looks this often. */
const SOUS_PAS = 8;
/**
 * Limits the printed table; flights beyond it still count in the totals.
 */
const EXEMPLES = 8;

interface Lieu {
  u: number;
  v: number;
}

/**
 * A height of 0 stays 0; the default stands in just for a missing one.
 */
const haut = (o: ObstacleRecord): number => o.h ?? HAUT_M;
/**
 * A log or a net is named as such even if it has a sound of its own; the sound names the rest.
 */
const famille = (o: ObstacleRecord): string =>
  o.tronc ? 'tronc' : o.filet ? 'filet' : (o.son ?? '?');
/**
 * The report, the test flights and the technique command all take the margin from here, so they
 * show the same figure.
 */
const _gapMargeM = (): number => gapMarge(OLLIE_H_MAX);
const metres = (a: Lieu, b: Lieu): number =>
  worldMeters * Math.sqrt((a.u - b.u) ** 2 + (a.v - b.v) ** 2);
const milieu = (a: Lieu, b: Lieu): Lieu => ({ u: (a.u + b.u) / 2, v: (a.v + b.v) / 2 });

/** Lets the game judge a move of the flying sled to u, v, at altitude `y`. */
function deplace(u: number, v: number, y: number): void {
  // The old place must move to prevU and prevV before the new one is written, and gapMaj must come
  // last, since it judges the stretch between the two. These are writes to the live sled, so every
  // path to this runs inside essaie.
  const e = lugeEcrite;
  e.prevU = e.rx;
  e.prevV = e.rz;
  e.rx = u;
  e.rz = v;
  e.ry = y;
  gapMaj();
}

function envole({ u, v }: Lieu): void {
  // Clears what the flight before has counted, then puts the sled in the air at the start. No
  // previous place is set here: the first deplace takes it from rx and rz.
  gapRaz();
  Object.assign(lugeEcrite, { rx: u, rz: v, started: true, airborne: true, vy: 0 });
  lugeEcrite.volGache = false;
}

/** Flies straight toward `cap`, `alt` metres above the snow, from `demi` metres before to as many after. */
function survole({ u, v }: Lieu, cap: number, alt: number, demi: number) {
  // The place m metres along the heading, negative before the middle. Heading 0 goes along v, π /
  // 2 along u.
  const en = (m: number): Lieu => ({
    u: u + (m * Math.sin(cap)) / worldMeters,
    v: v + (m * Math.cos(cap)) / worldMeters,
  });
  envole(en(-demi));
  // envole already stands at -demi, so the moves begin one step later. With demi at 4 they run
  // from -3.5 to 4, which makes 16 moves.
  for (let m = PAS_M - demi; m <= demi; m += PAS_M) {
    const ici = en(m);
    // The height is added to the snow below each point, so the sled follows the relief and its
    // clearance stays the same on a slope.
    deplace(ici.u, ici.v, hJeuU(ici.u, ici.v) + alt);
  }
  // Read straight after the last move, because the next envole wipes these counters.
  return {
    franchis: etatGap.gapN,
    enjambes: etatGap.gapEnjambes,
    big_air: etatGap.gapBigAir,
    points: pointsGap(etatGap.gapM),
    largeur_m: arrondi(etatGap.gapM),
  };
}

/**
 * Crosses along u, starting and ending 3 m outside the circle, so the whole obstacle lies within
 * the flight.
 */
const passe = (o: ObstacleRecord, alt: number) => survole(o, Math.PI / 2, alt, o.rad + 3);

function population() {
  const comptent = OBSTACLES.filter(gapCompte);
  // Spread into an array because it is walked twice, once for the counts and once for the heights.
  const par = [...parCle(comptent, famille)];
  const largeurs = comptent.map((o) => 2 * Math.min(GAP_MAX_M, o.rad));
  const hauteurs = comptent.map(haut);
  // The fallback turns a quantile that isn't a number into 0, so the report stays readable without
  // obstacles.
  const q = (valeurs: number[], p: number): number => arrondi(quantile(valeurs, p) || 0);
  // The obstacle itself is left out by identity, as it would otherwise be its own neighbour at 0
  // m.
  const pres = (o: ObstacleRecord): boolean =>
    comptent.some((p) => p !== o && metres(o, p) < VOISIN_M);
  const r = {
    actif: reglages.ENABLE_GAP_BONUS,
    obstacles_total: OBSTACLES.length,
    comptent: comptent.length,
    ecartes_arbres: OBSTACLES.length - comptent.length,
    par_famille: Object.fromEntries(par.map(([nom, os]) => [nom, os.length])),
    hauteur_par_famille: Object.fromEntries(
      par.map(([nom, os]) => {
        const h = os.map(haut);
        // The quantiles 0, 0.5 and 1 are the lowest, the middle and the highest value.
        const [h_min, h_median, h_max] = [0, 0.5, 1].map((p) => q(h, p));
        return [nom, { combien: os.length, h_min, h_median, h_max }];
      }),
    ),
    largeur_mediane_m: q(largeurs, 0.5),
    largeur_p90_m: q(largeurs, 0.9),
    hauteur_a_franchir_mediane_m: q(hauteurs, 0.5),
    hauteur_p90_m: q(hauteurs, 0.9),
    franchissables_sous_1m: hauteurs.filter((h) => h <= 1).length,
    points_mediane: pointsGap(quantile(largeurs, 0.5)),
    seuil_m: GAP_MIN_M,
    plafond_m: GAP_MAX_M,
    /** Where the decor, not the rider, may turn a flight into big air. */
    voisin_a_moins_de_15m_pct: Math.round(
      (100 * comptent.filter(pres).length) / Math.max(1, comptent.length),
    ),
    marge_technique_m: arrondi(_gapMargeM()),
    technique: reglages.ENABLE_GAP_TECHNIQUE,
    max_par_vol: GAP_MAX_OBSTACLES,
    en_cours: {
      franchis: etatGap.gapN,
      largeur_m: arrondi(etatGap.gapM),
      enjambes: etatGap.gapEnjambes,
      big_air: etatGap.gapBigAir,
    },
  };
  console.log('🎯 survol :', r);
  console.log("   __M.gap('essai') fait voler la luge au-dessus de vrais obstacles");
  return r;
}

/**
 * Gives the first fitting pair in list order, not the closest one, or null.
 */
function premierePaire(os: readonly ObstacleRecord[]): [ObstacleRecord, ObstacleRecord] | null {
  const bas = os.filter((o) => haut(o) <= BAS_M);
  for (const [i, a] of bas.entries()) {
    for (const b of bas.slice(i + 1)) {
      const d = metres(a, b);
      // More than 2 m must lie between the two circles. With radii of 1.5 and 2 m the centres have
      // to be over 5.5 m and under 40 m apart.
      if (d > a.rad + b.rad + 2 && d < PAIRE_MAX_M) return [a, b];
    }
  }
  return null;
}

/**
 * The open index lets rows carry different measures in one table. attendu is text to be read
 * beside them; nothing compares the two.
 */
interface Rang {
  cas: string;
  attendu: string;
  [mesure: string]: string | number | boolean | null;
}

function essais(comptent: ObstacleRecord[]): Rang[] {
  const marge = _gapMargeM();
  const rangs: Rang[] = [];
  const vole = (cas: string, o: ObstacleRecord, alt: number, attendu: string): void => {
    const hauteurs = { hauteur_obstacle_m: arrondi(haut(o)), vole_a_m: arrondi(alt) };
    rangs.push({ cas, rayon_m: arrondi(o.rad), ...hauteurs, ...passe(o, alt), attendu });
  };
  const bas = comptent.filter((o) => haut(o) < BAS_M);
  // The widest of the low obstacles. If none is low the reduce returns its start value, the first
  // that counts, so comptent must not be empty; essai checks that before.
  const choisi = bas.reduce((a, b) => (b.rad > a.rad ? b : a), bas[0] ?? comptent[0]);
  const h = haut(choisi);
  // A witness that gapCompte rejects: flown over cleanly, it must still pay nothing.
  const arbre = OBSTACLES.find((o) => !gapCompte(o) && o.rad > 1);
  const filet = comptent.find((o) => o.filet);

  vole(`1 · au-dessus d un ${choisi.son ?? '?'}`, choisi, h + 0.6, 'crédité');
  if (arbre) vole('2 · au-dessus d un SAPIN (témoin)', arbre, haut(arbre) + 0.6, 'ZÉRO');
  // Half the obstacle's height puts the sled below its top, so this pass goes through it and not
  // over it.
  vole('3 · trop bas (témoin)', choisi, h / 2, 'ZÉRO');
  if (filet) {
    vole('4 · au-dessus d un FILET', filet, haut(filet) + 0.35, 'crédité');
    vole('5 · filet frôlé, 15 cm trop bas (témoin)', filet, haut(filet) - 0.15, 'ZÉRO');
  }
  // One metre beyond the margin: an obstacle of 1.2 m with a margin of 2 m would be passed at 4.2
  // m.
  vole(`6 · trop haut (Big Air) — ${marge.toFixed(2)} m de marge`, choisi, h + marge + 1, 'ZÉRO');
  const paire = premierePaire(comptent);
  if (paire) {
    const [a, b] = paire;
    const alt = Math.max(haut(a), haut(b)) + 0.4;
    // Flies along the line through both centres. A half length of 0.65 times their distance
    // reaches beyond each: 20 m apart gives 13 m either way, so 3 m past both centres.
    rangs.push({
      cas: '7 · DEUX obstacles dans le vol',
      ...{ rayon_m: arrondi(a.rad), hauteur_obstacle_m: arrondi(alt), vole_a_m: arrondi(alt) },
      ...survole(milieu(a, b), Math.atan2(b.u - a.u, b.v - a.v), alt, 0.65 * metres(a, b)),
      attendu: 'ZÉRO — requalifié Big Air',
    });
  } else {
    const attendu = 'aucune paire à moins de 40 m — non mesuré';
    rangs.push({ cas: '7 · DEUX obstacles', attendu });
  }

  // The chain is emptied so that the total below holds this one figure. trickGap has to follow the
  // pass, whose result it turns into a figure of the chain.
  etatChaine.combo.length = 0;
  etatChaine.comboSw = false;
  passe(choisi, h + 0.6);
  trickGap();
  const { total, nom } = chaine(etatChaine.combo);
  rangs.push({
    ...{ cas: '→ figure créditée', franchis: null, largeur_m: null, points: total },
    attendu: nom || '—',
  });
  return rangs;
}

function essai(): Rang[] | string {
  const comptent = OBSTACLES.filter(gapCompte);
  // essais picks its obstacle from this list and can't work without one.
  if (comptent.length === 0) return 'aucun obstacle ne compte';
  const rangs = essaie(() => essais(comptent));
  console.table(rangs);
  return rangs;
}

function volsRanges(): Partial<JumpRecord>[] | null {
  try {
    // A missing entry reads as an empty list, and that, like a value that isn't a list, gives
    // null. Text that can't be parsed goes to muet and gives null too. Single flights aren't
    // checked here but in rejoueVols.
    const lus: unknown = JSON.parse(localStorage.getItem(SAUTS_CLE) ?? '[]');
    return Array.isArray(lus) && lus.length > 0 ? lus : null;
  } catch (e) {
    muet(e, 'gap:vols');
    return null;
  }
}

/** Flies a recorded flight again: x, height and z of its points in turn. */
function refait(pts: readonly number[]): void {
  // The points lie flat in threes as x, height, z. The result is ordered u, v, height, hence the
  // crossed indexes; the height stays in metres.
  const lieu = (k: number): [number, number, number] => [
    enCarte(pts[k]),
    enCarte(pts[k + 2]),
    pts[k + 1],
  ];
  let [u, v, y] = lieu(0);
  envole({ u, v });
  // Begins at the second point, as the first is the take-off. An incomplete group of three at the
  // end is left out.
  for (let k = 3; k + 2 < pts.length; k += 3) {
    const [u2, v2, y2] = lieu(k);
    // Starts at 1 because 0 is where the last move ended, and ends exactly on the recorded point.
    // Points 4 m apart give moves of 0.5 m, the same as PAS_M.
    for (let i = 1; i <= SOUS_PAS; i++) {
      const t = i / SOUS_PAS;
      deplace(lerpv(u, u2, t), lerpv(v, v2, t), lerpv(y, y2, t));
    }
    [u, v, y] = [u2, v2, y2];
  }
}

type Verdict = 'rien_croise' | 'paye' | 'refuse_trop_haut' | 'refuse_big_air';

/**
 * The order decides: big air wins over anything counted, and "too high" is told just when nothing
 * was paid, even if one obstacle of a paid flight was passed too high.
 */
function verdict(): Verdict {
  const { gapBigAir, gapN, gapPourquoi } = etatGap;
  if (gapBigAir) return 'refuse_big_air';
  if (gapN > 0) return 'paye';
  return gapPourquoi.trop_haut ? 'refuse_trop_haut' : 'rien_croise';
}

function rejoueVols(vols: readonly Partial<JumpRecord>[]) {
  // The keys after vols must be spelled like the members of Verdict, which index this record
  // below.
  const compte = { vols: 0, rien_croise: 0, paye: 0, refuse_trop_haut: 0, refuse_big_air: 0 };
  const ecarts: number[] = [];
  const exemples: object[] = [];
  for (const vol of vols) {
    // Six numbers are two points, the least that makes a move. Flights left out here don't enter
    // vols either, so the shares refer to flights really replayed.
    if (!Array.isArray(vol?.pts) || vol.pts.length < 6) continue;
    refait(vol.pts);
    const { trop_haut = null, requalifie = null } = etatGap.gapPourquoi;
    // Collected for paid flights as well, so there can be more of these than flights with the
    // verdict refuse_trop_haut.
    if (trop_haut) ecarts.push(arrondi(trop_haut.ecart_m));
    const juge = verdict();
    compte.vols++;
    compte[juge]++;
    // Flights that crossed nothing don't use up the places in the table.
    if (juge === 'rien_croise' || exemples.length >= EXEMPLES) continue;
    exemples.push({
      quand: new Date(vol.quand ?? 0).toLocaleString(),
      verdict: juge,
      vol_s: vol.duree_s,
      hauteur_m: vol.hauteur_m,
      enjambes: etatGap.gapEnjambes,
      points: pointsGap(etatGap.gapM),
      trop_haut,
      requalifie,
    });
  }
  return { compte, ecarts, exemples };
}

function mesvols() {
  const vols = volsRanges();
  if (!vols) return 'aucun vol enregistré — fais quelques descentes';
  const { compte, ecarts, exemples } = essaie(() => rejoueVols(vols));
  // With 3 of 8 flights it gives 38 %; with none replayed, a dash instead of a division by zero.
  const part = (n: number): string =>
    compte.vols ? `${Math.round((100 * n) / compte.vols)} %` : '—';
  const r = {
    ...compte,
    ecarts_m: ecarts.sort((a, b) => a - b),
    marge_m: arrondi(_gapMargeM()),
    max_par_vol: GAP_MAX_OBSTACLES,
    part_payee: part(compte.paye),
    part_big_air: part(compte.refuse_big_air),
    part_trop_haut: part(compte.refuse_trop_haut),
  };
  console.log('🎯📼 barème rejoué sur', compte.vols, 'vols réels :', r);
  if (exemples.length > 0) console.table(exemples);
  return r;
}

function technique(on?: boolean) {
  // Without an argument the command just reports. A change made here stays, as nothing in this
  // function puts it back.
  if (on !== undefined) {
    reglages.ENABLE_GAP_TECHNIQUE = Boolean(on);
    // The flight under way was judged by the other rule so far.
    gapRaz();
  }
  const r = {
    technique: reglages.ENABLE_GAP_TECHNIQUE,
    marge_m: arrondi(_gapMargeM()),
    max_par_vol: GAP_MAX_OBSTACLES,
  };
  const ollie = `ollie ${OLLIE_H_MAX.toFixed(2)} m × ${GAP_CLEARANCE_K}`;
  console.log(
    `🎯 franchissement technique : ${r.technique ? 'ON' : 'OFF'} · marge ${_gapMargeM().toFixed(2)} m (${ollie}) · ${GAP_MAX_OBSTACLES} obstacle(s) max par vol`,
  );
  return r;
}

/** Two neighbours of one row of nets. */
function filetsVoisins(): [ObstacleRecord, ObstacleRecord] | null {
  const filets = OBSTACLES.filter((o) => o.filet);
  for (const [i, a] of filets.entries()) {
    // Looks at the next five nets in the list, so it finds neighbours that were stored close
    // together. Their centres must be nearer than twice the first one's radius: with 2 m, between
    // 0.5 and 4 m apart.
    const b = filets.slice(i + 1, i + 6).find((o) => {
      const d = metres(a, o);
      return d > 0.5 && d < 2 * a.rad;
    });
    if (b) return [a, b];
  }
  return null;
}

/** One flight with the rule that a barrier of nets is one obstacle, and one without. */
function avecEtSans(...vol: Parameters<typeof survole>) {
  // Sets the switch and flies at once, so both runs differ in the rule alone. The switch is left
  // off after the second run; filets puts the old value back.
  const avec = (on: boolean) => {
    reglages.ENABLE_GAP_FILETS = on;
    return survole(...vol);
  };
  return { apres: avec(true), avant: avec(false) };
}

function essaisFilets(): Record<string, object | string> {
  const marge = _gapMargeM();
  // Shared by both flights that go over the margin, where the two rules must agree on paying
  // nothing.
  const haut_ = { vole_au_dessus_m: arrondi(marge + 1), attendu: '0 point, avant comme après' };
  const r: Record<string, object | string> = {};
  const pose = editObjects.find((rec) => genre(rec.type).filet && rec.box);
  if (pose?.box) {
    const { hx, hz } = pose.box;
    // Heads across the thin side of the net: straight along rotY when its length lies on its x
    // axis, a quarter turn more otherwise.
    const cap = pose.rotY + (hx >= hz ? 0 : Math.PI / 2);
    const sommet = hObstacle(pose, pose.u, pose.v);
    const demi = Math.max(hx, hz) + 3;
    const attendu = 'apres : 1 franchi · avant : 0';
    r.pose = { ...avecEtSans(pose, cap, sommet + 0.6, demi), attendu };
    r.pose_big_air = { ...avecEtSans(pose, cap, sommet + marge + 1, demi), ...haut_ };
  } else r.pose = 'aucun filet posé';

  const rangee = filetsVoisins();
  if (rangee) {
    const [a, b] = rangee;
    // A flight at 45° to the row, through the point midway between the two nets, meets more than
    // one circle of the same barrier. That is the case in which the two rules differ.
    const cap = Math.atan2(b.u - a.u, b.v - a.v) - Math.PI / 4;
    const sommet = Math.max(hObstacle(a, a.u, a.v), hObstacle(b, b.u, b.v));
    const vol = (alt: number) => avecEtSans(milieu(a, b), cap, alt, a.rad + 4);
    r.rangee_45 = {
      ...vol(sommet + 0.6),
      ...{ ecart_cercles_m: arrondi(metres(a, b)), rayon_m: arrondi(a.rad) },
      attendu: 'apres : 1 franchi · avant : Big Air',
    };
    r.rangee_big_air = { ...vol(sommet + marge + 1), ...haut_ };
  } else r.rangee_45 = 'aucune paire de filets semés voisins';
  return r;
}

function filets() {
  // The settings are copied before the flights and restored in the finally, so the switch that
  // avecEtSans flips comes back even if a flight throws.
  const remet = photo(reglages);
  try {
    const r = essaie(essaisFilets);
    console.log('🧡🧪 filets :', r);
    return r;
  } finally {
    remet();
  }
}

/** Which obstacles pay when they are cleared; `forme` tries it over real ones. */
function gap(forme?: 'essai' | 'mesvols' | 'technique' | 'filets', on?: boolean) {
  // Any other word, or none, leads to the survey of the obstacles; on is passed to technique
  // alone.
  if (forme === 'essai') return essai();
  if (forme === 'mesvols') return mesvols();
  if (forme === 'technique') return technique(on);
  return forme === 'filets' ? filets() : population();
}

export const commandes = {
  gap: prend([[mot('essai', 'mesvols', 'filets')], [mot('technique'), oui], [autre]], gap),
} satisfies Commandes;
