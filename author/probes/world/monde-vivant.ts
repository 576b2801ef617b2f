// What moves by itself on the mountain, seen in action: most of it lives in displayed images, and a
// hidden window shows none, so trials move it on by hand.
import { MathUtils } from 'three';
import { arrondi } from '../../../commun/calcul';
import { enCarte, wX, wZ } from '../../../commun/coordonnees';
import { drapeaux } from '../../../commun/drapeaux';
import { regle } from '../../../commun/regle';
import { creeEtatGerbe, glissement, partCarre } from '../../../effects/gerbe/gerbe-ejection';
import {
  poudre as compteurs,
  reglages as reglagesPoudre,
} from '../../../effects/gerbe/gerbe-emission';
import {
  emitSnowSpray,
  gerbe3,
  reglages as reglagesGerbe,
  updateSnowSpray,
} from '../../../effects/gerbe/gerbe-jeu';
import { partMorceaux } from '../../../effects/gerbe/gerbe-patin';
import { G3 } from '../../../effects/gerbe/gerbe-reglages';
import { type GerbeV3, type Matiere, MORCEAU, NUAGE } from '../../../effects/gerbe/gerbe-v3';
import { mottesListe, mottesReleve } from '../../../effects/gerbe/mottes-blocs';
import {
  neigeDecollage,
  reglages as reglagesDecollage,
} from '../../../effects/gerbe/neige-decollage';
import {
  averse,
  flocons as chute,
  reglages as reglagesChute,
  snowfall,
  snowGeo,
} from '../../../effects/particules/chute-neige';
import {
  confettisEtat,
  confettisMesure,
  confettisPas,
  confettisStop,
  confettisTire,
} from '../../../effects/particules/confettis';
import { SNOWN } from '../../../effects/particules/flocons-mouvement';
import {
  camera as cameraMesuree,
  reglages as reglagesTraits,
  vitesseLoin,
} from '../../../effects/particules/flocons-traits';
import { assise } from '../../../effects/traces/enfoncement';
import { etatJeu } from '../../../etat/etat-jeu';
import { etatLuge, lugeEcrite, PAS_S, VITESSE_MS } from '../../../etat/etat-luge';
import { etatVue } from '../../../etat/etat-vue';
import { etatAir, WIND_DIR } from '../../../etat/vent';
import { filT, filVie, reglages as reglagesFilantes } from '../../../render/ciel/etoiles-filantes';
import { COULOIRS } from '../../../world/avalanches/avalanche-couloirs';
import { AVAL } from '../../../world/avalanches/avalanche-reglages';
import { avalancheArme } from '../../../world/avalanches/avalanches';
import { plaquesPasse, plaquesPosees } from '../../../world/avalanches/plaques-fragiles';
import { reglages as reglagesVent, ventU } from '../../../world/decor/sapins-vent';
import { depotsCalcule, depotsEtat } from '../../../world/hors-jeu/avalanche-depots';
import {
  avalancheLoinNombre,
  avalancheLointaine,
} from '../../../world/hors-jeu/avalanche-lointaine';
import { plaquesEtat, plaquesRegle } from '../../../world/hors-jeu/avalanche-releve';
import {
  CONG,
  congeresEtat,
  congeresRetire,
  congeresVisibles,
} from '../../../world/hors-jeu/congeres';
import {
  fissureCroisee,
  fissureInstalle,
  fissureRegle,
  fissuresRompues,
  fissureVisible,
  sondeFissure,
} from '../../../world/hors-jeu/fissure';
import {
  MANCHES,
  mancheMaj,
  reglages as reglagesManches,
  V_PLEIN,
} from '../../../world/mobilier/manche-a-air';
import { PAN, panachesEssai, panachesEtat, panachesVisibles } from '../../../world/vie/panaches';
import { photo } from '../../bancs/essai';
import { moyenne } from '../../bancs/mesures';
import {
  COULEUR,
  type Commandes,
  champs,
  comme,
  doses,
  entier,
  mot,
  nombre,
  oui,
  prend,
  rien,
  tout,
  X,
  Z,
} from '../../prend';
import { tp } from '../../sondes-auteur';
import { ou, parCle } from './lieux';

/**
 * `s` is in the game's own unit: `VITESSE_MS` brings it to m/s and 3.6 to km/h, so an `s` of 25 /
 * `VITESSE_MS` reads as 90.
 */
const kmh = (): number => arrondi(etatLuge.s * VITESSE_MS * 3.6, 1);
/**
 * The Euclidean modulo folds negative angles into the circle: -90° becomes 270°. The last `% 360`
 * is for rounding: 359.7° would otherwise read as 360 instead of 0.
 */
const cap360 = (radians: number): number =>
  Math.round(MathUtils.euclideanModulo(MathUtils.radToDeg(radians), 360)) % 360;

/**
 * A place on the ground plane, without height. `observateur` needs both coordinates to use a given
 * place: one alone falls back to the rider.
 */
interface Point {
  x: number;
  z: number;
}

/** The rider, or another place to look from. */
const observateur = (x?: number, z?: number): Point =>
  x !== undefined && z !== undefined ? { x, z } : etatVue.rider.position;

// ---- snow in the air ----

/** Flakes around the camera, after the settings that `o` holds for them. */
function flocons(
  o: { aspect?: boolean; pose?: number; max?: number; on?: boolean; gpu?: boolean } = {},
) {
  // The command's short keys become setting names here. The report below reads `traits`, so it
  // shows the settings as they stand after this call.
  const traits = regle(reglagesTraits, {
    ...{ FLOC_POSE: o.pose, FLOC_MAX_PX: o.max, ENABLE_FLOCONS_TRAITS: o.on },
  });
  // Compared with `undefined`, since `false` is an order too. The setting and the running movement
  // are both told, or the two would disagree; `chute` may not exist yet.
  if (o.gpu !== undefined) {
    reglagesChute.ENABLE_FLOCONS_GPU = o.gpu;
    chute?.mouvement.active(o.gpu);
  }
  const camera_ms = cameraMesuree.vitesse.length();
  const vitesse = vitesseLoin.value.length();
  // The streak is the distance covered during the exposure: at 20 m/s with an exposure of 0.02 s,
  // `trainee_m` is 0.4. The speed is the one relative to the camera, which is why the camera's own
  // speed stands beside it.
  return {
    on: traits.ENABLE_FLOCONS_TRAITS,
    greffe_posee: /flocons-traits/.test(snowfall.material.customProgramCacheKey()),
    mouvement: chute?.mouvement.etat(),
    ...{ aspect: chute?.aspect.regle(o.aspect), pose_s: arrondi(traits.FLOC_POSE, 4) },
    ...{ plafond_px: traits.FLOC_MAX_PX, camera_kmh: Math.round(3.6 * camera_ms) },
    vitesse_relative_ms: arrondi(vitesse, 1),
    trainee_m: arrondi(vitesse * traits.FLOC_POSE, 2),
    flocons_dessines: snowGeo.drawRange.count,
  };
}

/** How much the snowfall thickens and thins out in three minutes. */
function neige() {
  const { ENABLE_NEIGE_VARIABLE, NEIGE_LENT, NEIGE_COURT } = reglagesChute;
  if (!ENABLE_NEIGE_VARIABLE) {
    console.log('[neige] densité pleine et constante (réglage décoché)');
    return undefined;
  }
  // 10,800 samples, one for each sixtieth of a second. The gust is the one blowing now and stays
  // the same for the whole series, so the result depends on when one asks.
  const parts = Array.from({ length: 180 * 60 }, (_, i) => averse(i / 60, etatAir.windGustEnv));
  const [min, max] = [Math.min(...parts), Math.max(...parts)];
  // `averse` gives a share of the full snowfall, and `SNOWN` turns it into flakes: 0.5 means half
  // of them. The order minimum, maximum, mean must match the names on the left.
  const [bas, haut, milieu] = [min, max, moyenne(parts)].map((p) => Math.round(p * SNOWN));
  console.log(
    `❄️ sur 3 min de jeu : de ${bas} à ${haut} flocons dessinés (moyenne ${milieu}, plafond ${SNOWN}) — soit ${Math.round(100 * min)} % à ${Math.round(100 * max)} % de l'averse pleine\n   cycles : ${NEIGE_LENT} s (la cellule qui passe) et ${NEIGE_COURT} s (le grain) · une rafale de vent charge en plus`,
  );
  return { min: bas, max: haut, moyenne: milieu };
}

/** Wind in the trees, and shooting stars. */
function nouveautes(): void {
  const v = reglagesVent;
  const f = reglagesFilantes;
  const onOff = (on: boolean): string => (on ? 'ON' : 'OFF');
  const cime = (part: number): string => `${(100 * part).toFixed(0)} % de la hauteur`;
  // A `filVie` of zero or more means that a star is crossing now. Otherwise `filT` is the wait,
  // held at 0 so that the text never shows a negative delay.
  const quand =
    filVie >= 0 ? 'une est en cours' : `prochaine dans ${Math.max(0, filT).toFixed(0)} s`;
  console.log(
    [
      `🌲 Vent dans les sapins : ${onOff(v.ENABLE_VENT_SAPINS)} · cime ${cime(ventU.amp.value)} à la rafale du moment (max ${cime(v.VENT_AMP)}) · période ${v.VENT_PERIODE} s · déplacement au PIED : 0 cm (la flèche varie en h², c'est ce qui plante l'arbre)`,
      `🌠 Étoiles filantes : ${onOff(f.ENABLE_FILANTES)} · une toutes les ${f.FIL_PAUSE_MIN} à ${f.FIL_PAUSE_MAX} s · traînée ${f.FIL_DUREE} s (un vrai météore dure moins d'une seconde)${f.ENABLE_FILANTES ? ` · ${quand}` : ''}`,
      "   ⚖️ Les deux sont INDÉPENDANTES : allume-en une seule pour juger ce qu'elle apporte.",
    ].join('\n'),
  );
}

/** Windsocks, moved on by `pas` steps. */
function manches(pas = 0) {
  const { windNow } = etatLuge;
  // With the default of 0 nothing moves and the call only reports. Fractions of a step are
  // dropped. The wind was read once above, so all steps blow with the same strength.
  for (let i = Math.trunc(pas); i > 0; i--) {
    for (const m of MANCHES) mancheMaj(m, WIND_DIR, windNow, PAS_S);
  }
  const v = windNow * V_PLEIN;
  const { ENABLE_MANCHE_VENT: actif } = reglagesManches;
  // `cap` and `pli` can still be empty on a windsock; both then count as 0 rather than spoil the
  // line with NaN.
  const lignes = MANCHES.map(
    ({ cap, pli }, i) =>
      `#${i} cap ${cap360(cap ?? 0)}° · chaussette ${Math.round(MathUtils.radToDeg(pli ?? 0))}° sous horizontale`,
  );
  // This heading starts at +x and turns towards +z: a wind along +z reads 90°. The sled's yaw is
  // counted the other way, with `atan2(x, z)`, so the two can't be compared directly.
  console.log(
    [
      `🌬️ manches à air : ${MANCHES.length} posée(s) · ${actif ? 'elles suivent le vent' : '⛔ ENABLE_MANCHE_VENT=false'}`,
      `vent ${v.toFixed(1)} m/s (${Math.round(3.6 * v)} km/h) · cap ${cap360(Math.atan2(WIND_DIR.z, WIND_DIR.x))}°`,
      ...(lignes.length ? lignes : ['⚠️ aucune posée : glb:manche-a-air.glb']),
    ].join('\n   '),
  );
  return { posees: MANCHES.length, actif, vent_m_s: arrondi(v, 1) };
}

// ---- snow that the sled throws ----

/** What flies now, and what makes the runners throw it. */
function etatGerbe({ vivants, age, life, matiere, max, nEmis }: GerbeV3) {
  // The pool keeps dead grains in place, so a grain counts only while its age is below its life,
  // besides being of the right matter.
  const enVol = (m: Matiere): number =>
    matiere.reduce((n, une, i) => n + Number(une === m && age[i] < life[i]), 0);
  const { ryaw, tyaw, s, carveLean } = etatLuge;
  // A fresh state filled from the sled, so that the shared formulas can be asked without touching
  // the engine's own. `hdg` is where the sled points and `trav` where it travels, and `v` must be
  // in m/s.
  const st = { ...creeEtatGerbe(), hdg: ryaw, trav: tyaw, v: s * VITESSE_MS, lean: carveLean };
  st.sink = assise.enfonceM;
  const derive = glissement(st);
  const commun = { vivants, pool: max, emis: nEmis, derive: arrondi(derive) };
  const carre = arrondi(partCarre(carveLean));
  // The older spray has no chunks or cloud to tell apart, so its report stops at the common
  // figures.
  if (!reglagesGerbe.ENABLE_GERBE_V3) return { version: 'V2', ...commun, carre };
  // The displaced volume is sink × edge length × slip: 0.05 m deep, 1 m long and slipping at 2 m/s
  // gives 0.1 m³/s. With no slip it is 0, whatever the speed.
  return {
    ...{ version: 'V3 (avec morceaux)', ...commun, carre },
    ...{ morceaux: enVol(MORCEAU), nuage: enVol(NUAGE) },
    ...{ nuage_part: G3.NU_PART, nuage_distance_m: G3.NU_DIST },
    neige_deplacee_m3s: arrondi(st.sink * G3.EDGE_LEN * derive, 3),
    part_morceaux: arrondi(partMorceaux(st, derive), 3),
  };
}

/** The spray; with `essai`, that of 24 steps of a carved turn, left in the air to be looked at. */
function gerbe(essai?: unknown) {
  const moteur = gerbe3();
  if (!moteur) return 'gerbe pas construite';
  let etat = etatGerbe(moteur);
  if (essai) {
    const { rider } = etatVue;
    // Both snapshots are taken before anything changes. Each gives a function that puts its object
    // back, called in `finally` so that a failing step can't leave the player in the trial's turn.
    const remets = [photo(etatLuge), photo(rider.position)];
    try {
      const { ryaw } = etatLuge;
      // 25 m/s is 90 km/h. The direction of travel is turned 0.13 rad, about 7°, from the heading:
      // without that gap there would be no sideways slip to throw snow.
      const virage = { s: 25 / VITESSE_MS, carveLean: 0.45, rtSkid: 0.35, tyaw: ryaw + 0.13 };
      Object.assign(lugeEcrite, virage, { started: true, airborne: false });
      // Each step moves the rider by hand along its heading, x by the sine and z by the cosine,
      // then ages the grains in flight before adding new ones. The two sides throw unequally, as
      // in a turn.
      for (let i = 0; i < 24; i++) {
        rider.position.x += Math.sin(ryaw) * 25 * PAS_S;
        rider.position.z += Math.cos(ryaw) * 25 * PAS_S;
        updateSnowSpray(PAS_S);
        emitSnowSpray(1, 0.8, 1);
        emitSnowSpray(-1, 0.35, 0.4);
      }
      // Measured before `finally` runs, because `etatGerbe` reads the sled: once it is restored,
      // slip and lean would be those of the real ride, not of the turn.
      etat = etatGerbe(moteur);
    } finally {
      for (const remet of remets) remet();
    }
  }
  // The speed is read after the restoration, so even with `essai` it is the player's and not the
  // trial's 90 km/h.
  return { ...etat, affichee: moteur.points.visible, vitesse_kmh: kmh() };
}

/** The veil that speed raises, and what could hold it back, in the order in which it is asked. */
function poudre() {
  // Only reads what the emission last noted, so asking doesn't disturb the count. `neige` is
  // renamed because a command here bears that name.
  const { jets, intensite, echelle, neige: part, allure, tours, v } = compteurs;
  return {
    ...{ appels: jets, intensite: arrondi(intensite, 3), debit: arrondi(echelle, 3) },
    ...{ poudreuse: arrondi(part, 2), rampe_vitesse: arrondi(allure, 2) },
    ...{ playing: etatJeu.playing, started: etatLuge.started, airborne: etatLuge.airborne },
    drapeau: reglagesPoudre.ENABLE_GLIDE_DUST,
    carve_spray: reglagesGerbe.ENABLE_CARVE_SPRAY,
    ...{ tours_du_bloc: tours, vitesse_lue_ms: arrondi(v, 2) },
  };
}

/** Clods, after the settings of thrown snow that `o` holds (`MB_DEBIT`, `MB_TMIN`, `MB_TMAX`). */
function mottes(o?: object) {
  if (!reglagesGerbe.ENABLE_MOTTES_BLOCS) {
    console.log('[mottes] éteintes (ENABLE_MOTTES_BLOCS=false)');
    return undefined;
  }
  // Applied before the reading, so the lines below show the new values. `G3` is shared with the
  // rest of the spray and keeps them after the call.
  regle(G3, o);
  const m = mottesReleve();
  const lignes = [
    `[mottes] ${m.vivantes} vivantes (${m.posees} posées, ${m.en_vol} en vol) · ${m.emises} émises depuis le début · taille moyenne ${m.taille_moy_cm} cm · roulé moyen ${m.roule_moy_cm} cm · ${m.marques} marques dans la neige`,
    `[mottes] réglages : débit ${m.debit}/s · taille ${m.tmin_cm} à ${m.tmax_cm} cm · vivier ${m.pool} · retrait à ${m.retrait_m} m`,
  ];
  if (!m.vivantes) {
    lignes.push(
      "[mottes] ⚠️ aucune vivante — cette sonde ne dit rien à l'arrêt : relève-la en descente.",
    );
  }
  console.log(lignes.join('\n'));
  return m;
}

/** Arms the dust that trails after a take-off. It throws no clods. */
function lache() {
  // The clods are counted on both sides of the call, so `mottes_lachees` shows what the call
  // itself added: 12 before and 12 after give 0.
  const mottes_vivantes_avant = mottesListe().length;
  neigeDecollage();
  const apres = mottesListe().length;
  return {
    ...{ on: reglagesDecollage.ENABLE_NEIGE_DECOLLAGE, mottes_vivantes_avant, apres },
    mottes_lachees: apres - mottes_vivantes_avant,
    note: etatLuge.started ? 'la poussière traîne au prochain envol' : "la partie n'a pas commencé",
  };
}

// ---- cannons and chimneys ----

/**
 * Plumes around the rider or x, z. `essai` lets them live for `b` seconds and measures them, `cache`
 * and `montre` do so, `reglages` or a record of settings answers with these.
 */
function panaches(
  a?: 'essai' | 'cache' | 'montre' | 'reglages' | object,
  b?: number,
  x?: number,
  z?: number,
) {
  const vent_ms = etatLuge.windNow * V_PLEIN;
  const joueur = observateur(x, z);
  if (!panachesEtat(joueur).installe) {
    return '[panaches] pas installés (canons et cheminées pas encore posés ?)';
  }
  // Settings are answered only once the plumes are installed, as the test above returns first.
  if (a === 'reglages' || typeof a === 'object') return regle(PAN, a);
  if (a === 'essai') {
    // Direction times speed gives a vector in m/s, which the trial receives instead of reading the
    // wind itself.
    const vent = { x: WIND_DIR.x * vent_ms, z: WIND_DIR.z * vent_ms };
    // A duration that is omitted or 0 becomes 3 seconds.
    const releve = panachesEssai(b || 3, joueur, vent);
    // An error or a trial that emitted something goes back as it is. What remains is a trial in
    // which nothing blew, and the distance to the nearest source tells why.
    if ('erreur' in releve || releve.emises_pendant_essai) return releve;
    const { source_la_plus_proche_m: loin } = releve;
    return { ...releve, note: `rien n’a soufflé : la source la plus proche est à ${loin} m` };
  }
  if (a === 'cache' || a === 'montre') {
    panachesVisibles(a === 'montre');
    return a === 'montre' ? 'montrés' : 'cachés';
  }
  return { ...panachesEtat(joueur), vent_ms: arrondi(vent_ms, 1) };
}

/**
 * Wind drifts behind obstacles: nothing builds them yet. `refais` takes those that stand away and
 * keeps settings for the next ones.
 */
function congeres(
  a?: 'cache' | 'montre' | 'rouge' | 'neige' | 'refais' | 'reglages',
  x?: number | Partial<typeof CONG>,
  z?: number,
) {
  if (a === 'reglages') return CONG;
  if (a === 'rouge' || a === 'neige') return '[congères] maillage introuvable';
  if (a === 'refais') {
    // Removal comes first, so the figures read just after describe what is left, and `regle` then
    // changes the settings.
    congeresRetire(etatVue.scene);
    const { congeres: refaites, triangles } = congeresEtat();
    return { refaites, triangles, reglages: regle(CONG, x) };
  }
  // Only `cache`, `montre` or nothing can get this far. With nothing, visibility stays as it was
  // and the call just reports.
  if (a) congeresVisibles(a === 'montre');
  // `x` may be a record of settings by its type, hence the test before it serves as a coordinate.
  return { ...congeresEtat(observateur(typeof x === 'number' ? x : undefined, z)), on: false };
}

// ---- avalanches ----

/** Lets the nearest corridor that riders can't release go, without waiting for its hour. */
function avalLoin() {
  if (!drapeaux.ENABLE_AVAL_LOINTAINE) return '[aval loin] éteinte (ENABLE_AVAL_LOINTAINE=false)';
  const { rx, rz } = etatLuge;
  const couloir = avalancheLointaine({ x: wX(rx), z: wZ(rz) });
  const { LOIN_MIN, LOIN_MAX } = AVAL;
  // A negative index means that no corridor qualified. It is still returned, with the distance
  // bounds, so that the caller can see the refusal.
  if (couloir < 0) {
    console.log(
      `[aval loin] aucun couloir désarmé encore plein entre ${LOIN_MIN} et ${LOIN_MAX} m du lugeur`,
    );
  }
  return { couloir, parties: avalancheLoinNombre(), LOIN_MIN, LOIN_MAX };
}

/** Where the snow of each corridor would come to rest. Nothing lies there. */
function depots() {
  const { blocs, taille_med_m, taille_max_m, liste } = depotsEtat(depotsCalcule());
  // Blocks are gathered by corridor. Each group gives the centre of its blocks and the longest
  // course: with courses of 12 and 18 s, the deposit is complete after 18. A group holds at least
  // one block, so `siens[0]` exists.
  const couloirs = [...parCle(liste, ({ i }) => i).values()].map((siens) => {
    const milieu = (cle: 'u' | 'v'): number => siens.reduce((s, d) => s + d[cle], 0) / siens.length;
    const duree = Math.max(...siens.map(({ course }) => course));
    return { couloir: siens[0].rep, arrive_en: ou(milieu('u'), milieu('v')), duree_s: duree };
  });
  console.table(couloirs);
  const note = 'rien n’est posé';
  return { actif: false, note, blocs, taille_med_m, taille_max_m, couloirs };
}

/** Metres of run-up before a slab. */
const APPROCHE_M = 24;

/**
 * Fragile slabs. `essai` sets the sled 24 m before that of corridor `numero`, at 65 km/h: the next
 * images break it. `{ on, panneaux, volume }` switches slabs, their signs and the deep snow that flows.
 */
function plaques(
  o?: 'essai' | { on?: boolean; panneaux?: boolean; volume?: boolean },
  numero?: number,
) {
  if (!o) return plaquesEtat();
  const { zones } = plaquesEtat();
  // Without a number the slab marked K7 is taken; with one, the slab whose `i` equals it, which is
  // not a position in the list.
  const zone = zones.find(({ i, rep }) => (numero === undefined ? rep === 'K7' : i === numero));
  // Leaves before anything is changed: a trial without a slab must not rearm the avalanches.
  if (o === 'essai' && !zone) return null;
  // Rearming and clearing `avalT` come before both the trial and the switches, so neither starts
  // in the middle of an avalanche.
  avalancheArme();
  lugeEcrite.avalT = 0;
  if (o !== 'essai' || !zone) return plaquesRegle(Object(o));
  const { x, z, dx, dz, profondeur, rep } = zone;
  // The distance counts from the slab's centre, so half its depth is added to keep the full run-up
  // before its edge: a depth of 10 m puts the sled 29 m back.
  const recul = profondeur / 2 + APPROCHE_M;
  tp(enCarte(x - dx * recul), enCarte(z - dz * recul));
  // Heading and travel get the same angle, so the sled goes straight at the slab without slipping.
  lugeEcrite.ryaw = lugeEcrite.tyaw = Math.atan2(dx, dz);
  // 18 m/s is 64.8 km/h, the 65 announced above.
  lugeEcrite.s = 18 / VITESSE_MS;
  lugeEcrite.started = true;
  return { rep, approche_m: APPROCHE_M };
}

/** Would a sled that crosses each crack set off its corridor, and one that passes beside it none? */
function essaieFissures() {
  const etat = sondeFissure();
  if (!etat.actif) return etat;
  const detail = etat.detail.map(({ rep, cap_deg, voir: [x, z] }) => {
    const cap = MathUtils.degToRad(cap_deg);
    const [c, s] = [Math.cos(cap), Math.sin(cap)];
    // The path is 16 m long, centred on the point and at right angles to (c, s). The witness below
    // is shifted 60 m along (c, s), so it runs parallel to the first path. At a heading of 0 the
    // sled moves along z and the witness lies 60 m away in x.
    const passe = (px: number, pz: number): number =>
      fissureCroisee(px + 8 * s, pz - 8 * c, px - 8 * s, pz + 8 * c);
    return { rep, traverse: passe(x, z), temoin_a_cote: passe(x + 60 * c, z + 60 * s) };
  });
  // A good result has as many crossings detected as cracks, and no false positive. Here any index
  // from 0 up counts as a hit, even that of another crack.
  return {
    fissures: detail.length,
    traversees_detectees: detail.filter((d) => d.traverse >= 0).length,
    temoins_faux_positifs: detail.filter((d) => d.temoin_a_cote >= 0).length,
    declenchements_en_jeu: fissuresRompues,
    ...{ drapeau: drapeaux.ENABLE_FISSURE_DECLENCHE, detail },
  };
}

/** The same for slabs. */
function essaiePlaques() {
  // Runs 8 m to either side of the point along (dx, dz) and returns the number of the slab that
  // would break, or -1 if the callback is never asked.
  const rompue = (x: number, z: number, dx: number, dz: number): number => {
    let i = -1;
    // It refuses: the slab holds.
    plaquesPasse(x - 8 * dx, z - 8 * dz, x + 8 * dx, z + 8 * dz, { x, z }, (k) => {
      i = k;
      return false;
    });
    return i;
  };
  const posees = plaquesPosees();
  // Slabs with a `temps` of 0 or more have already gone and can't be tried again; they are only
  // counted, in `deja_rompues`.
  const detail = posees
    .filter(({ temps }) => temps < 0)
    .map(({ i, c, x, z, dx, dz, px, pz, a }) => {
      // The witness moves sideways along (px, pz) by `a` plus 25: an `a` of 10 shifts it by 35.
      const loin = a + 25;
      return {
        ...{ rep: c.rep, numero: i, traverse: rompue(x, z, dx, dz) },
        temoin_a_cote: rompue(x + px * loin, z + pz * loin, dx, dz),
      };
    });
  // Each result is compared with the slab's own number, more strictly than for cracks: breaking a
  // neighbour is no success for the crossing, nor a false positive for the witness.
  const releve = {
    plaques: detail.length,
    traversees_detectees: detail.filter((d) => d.traverse === d.numero).length,
    temoins_faux_positifs: detail.filter((d) => d.temoin_a_cote === d.numero).length,
    ...{ deja_rompues: posees.length - detail.length, detail },
  };
  if (!detail.length) console.log('⚠️ aucune plaque entière : rien comparé');
  return releve;
}

/**
 * Cracks, which open in the snow where slabs are off. `essai` asks whether each one, or else each slab,
 * lets the snow go; `true` and `false` show and hide them, a record tunes them.
 */
async function fissures(o?: 'essai' | boolean | Parameters<typeof fissureRegle>[0]) {
  // Their module loads when the slabs go off.
  if (drapeaux.ENABLE_FISSURE && !plaquesEtat().on) await fissureInstalle();
  // Slabs and cracks stand in for each other, so the trial follows whichever is active.
  if (o === 'essai') return plaquesEtat().on ? essaiePlaques() : essaieFissures();
  if (typeof o === 'object') fissureRegle(o);
  else if (o !== undefined) fissureVisible(o);
  // Read after the change, so the answer includes it. The note is added only when the cracks are
  // inactive because slabs are on.
  const etat = sondeFissure();
  if (etat.actif || !plaquesEtat().on) return etat;
  return { ...etat, note: 'les plaques en tiennent lieu : __M.plaques({ on: false }) les ouvre' };
}

// ---- confetti ----

/** Confetti of a record. `essai` throws some and measures the page after `sec` seconds. */
async function confettis(
  o?: 'stop' | 'etat' | 'essai' | { taille?: number; duree?: number },
  sec = 1,
) {
  if (o === 'stop') confettisStop();
  if (o === 'stop' || o === 'etat') return confettisEtat();
  // The throw must be awaited: it answers falsely when the effect could not load, and there is
  // then nothing to step or measure. Only a record passes settings; `essai` uses the defaults.
  if (!(await confettisTire(typeof o === 'object' ? o : {}))) {
    console.log('🎉 ⛔ effet non chargé (voir la console pour le détail)');
    return null;
  }
  const etat = confettisEtat();
  if (o !== 'essai') {
    const { tirs, taille, duree, champ } = etat;
    const unites = champ ? `${champ.w.toFixed(1)} × ${champ.h.toFixed(1)} unités` : '?';
    console.log(`🎉 gerbe tirée · ${tirs} tirs · taille ×${taille} · ${duree} s · champ ${unites}`);
    return etat;
  }
  // Sixty steps for each second asked: 0.5 gives 30. At least one step runs, so that even 0
  // seconds leaves something moved before the measure.
  for (let i = Math.max(1, Math.round(60 * sec)); i > 0; i--) confettisPas(PAS_S);
  const mesure = confettisMesure();
  if (mesure) {
    const { part_ecran, pixels_peints, emprise_pct: e } = mesure;
    console.log(
      `🎉 à ${sec.toFixed(2)} s · ${part_ecran} % de l’écran peint (${pixels_peints} px) · emprise ${e ? `${e.l} % × ${e.h} %` : '—'} · taille ×${etat.taille}`,
    );
  }
  return mesure;
}

/**
 * Each command pairs a reader of arguments with the function that receives them; where lists are
 * nested, each inner list is one accepted form. A new argument must be added on both sides.
 * `satisfies` checks the table while keeping the exact type of each entry.
 */
export const commandes = {
  flocons: prend(
    champs({ aspect: oui, pose: nombre(), max: nombre(), on: oui, gpu: oui }),
    flocons,
  ),
  neige: prend(rien, neige),
  nouveautes: prend(rien, nouveautes),
  manches: prend(entier(0, 36_000, 'des pas'), manches),
  gerbe: prend(tout, gerbe),
  poudre: prend(rien, poudre),
  mottes: prend(comme(G3), mottes),
  lache: prend(rien, lache),
  panaches: prend(
    [
      [mot('reglages')],
      [mot('essai', 'cache', 'montre'), nombre(0, 600, 'des secondes'), X, Z],
      [comme(PAN)],
    ],
    panaches,
  ),
  congeres: prend(
    [
      [mot('cache', 'montre', 'reglages', 'rouge', 'neige'), X, Z],
      [mot('refais'), comme(CONG)],
    ],
    congeres,
  ),
  avalLoin: prend(rien, avalLoin),
  depots: prend(rien, depots),
  plaques: prend(
    [
      [mot('essai'), entier(0, COULOIRS.length - 1, 'un couloir')],
      [champs({ on: oui, panneaux: oui, volume: oui })],
    ],
    plaques,
  ),
  fissures: prend(
    [
      [oui],
      [mot('essai')],
      [
        champs({
          ...{ coul: COULEUR, norm: nombre(), monte: nombre(), px: nombre() },
          pxMax: nombre(),
          on: oui,
        }),
      ],
    ],
    fissures,
  ),
  confettis: prend(
    [
      [mot('stop', 'etat')],
      [mot('essai'), nombre(0, 60, 'des secondes')],
      [doses('taille', 'duree')],
    ],
    confettis,
  ),
} satisfies Commandes;
