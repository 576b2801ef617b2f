// Rails: do they lie as they should, and why did the sled not slide on one?

import { type Object3D, Raycaster, Vector3 } from 'three';
import { sondeRail } from '../../audio/boucles';
import { arrondi } from '../../commun/calcul';
import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { creeSuite } from '../../commun/hasard';
import { etatLuge } from '../../etat/etat-luge';
import { editObjects, type RailRec, type recObjet } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { viseeEnCours } from '../../ride/figures/glisse-rail';
import { grindFigure } from '../../ride/figures/grind';
import { basSurRail, tangageRail } from '../../ride/figures/grind-pose';
import { RAILS, railDessus, railsGrille, reglages } from '../../ride/figures/rails';
import {
  ANGLE_CIBLE_DEG,
  angleAuRail,
  estRail,
  pointSurRail,
  RAIL_CAPTURE_M,
  RAIL_PRISE_M,
  slideAccepte,
  slideDebut,
  TOLERANCE_DEG,
  VISEE_ANGLE_DEG,
  VISEE_DEG_S,
  VISEE_LAT_M,
  VISEE_M,
  viseeRail,
} from '../../ride/figures/slide';
import { lugePosee } from '../../ride/glisse/remise-luge';
import { corpsDeLuge } from '../../ride/lugeur/luge-aspect';
import { etatLugeur } from '../../ride/lugeur/lugeur';
import { gradAt } from '../../terrain/dessin/pente';
import { hDessine } from '../../terrain/dessin/sol-dessine';
import { hU } from '../../terrain/hauteurs/elevation';
import { RAIL_DESSUS_M } from '../../terrain/objets/pose-decor';
import { autre, type Commandes, entier, mot, prend } from '../prend';
import { ou, parCle } from '../probes/world/lieux';
import { tp } from '../sondes-auteur';
import { photo } from './essai';
import { mediane, quantile } from './mesures';

const DEG = 180 / Math.PI;
const cm = (m: number): number => Math.round(100 * m);

/** Placed rails with their objects; the others are ridges of roofs. */
function poses(): { rail: RailRec; rec: recObjet }[] {
  // Matched by identity with the placed objects; a rail without a match answers an empty list,
  // which `flatMap` drops.
  return RAILS.flatMap((rail) => {
    const rec = editObjects.find((o) => o === rail.rec);
    return rec ? [{ rail, rec }] : [];
  });
}

/**
 * One raycaster for all calls: `touche` sets its origin and direction anew each time.
 */
const rayon = new Raycaster();

/** Height at which a vertical ray from `y` first meets an object as drawn; null beside it. */
export function touche(
  objet: Object3D,
  x: number,
  y: number,
  z: number,
  sens: 1 | -1,
): number | null {
  rayon.set(new Vector3(x, y, z), new Vector3(0, sens, 0));
  // Hits come sorted by distance, so the first is the nearest; `true` searches the children too.
  // The ray uses the world matrices as they stand, so an object that has just been moved needs
  // them updated first.
  return rayon.intersectObject(objet, true)[0]?.point.y ?? null;
}

/** Metres by which a rail may miss the height at which it should stand out of the snow. */
const ECART_M = 0.25;
/** Points along a rail, as shares of half its length: short of its ends. */
const LE_LONG = [-1, -0.5, 0, 0.5, 1].map((f) => 0.94 * f);

/** Rails that lie in the snow all stand out of it alike: which don't? Raised ones are `gaps`. */
export function assiseRails() {
  const rails = poses().filter(({ rec }) => estRail(rec.type) && rec.sink >= 0);
  const points = rails.flatMap(({ rail, rec }) =>
    LE_LONG.flatMap((f) => {
      // `s` is in metres from the centre, with a sign: a rail of 10 m is probed at -4.7, -2.35, 0,
      // 2.35 and 4.7.
      const { u, v, s } = pointSurRail(rail, f * rail.demiLong);
      const sol = hDessine(u, v);
      // One ray falls from 60 m above the snow to find the top, the other rises from 60 m below to
      // find the underside; together they give the thickness.
      const dessus = touche(rec.root, wX(u), sol + 60, wZ(v), -1);
      const dessous = touche(rec.root, wX(u), sol - 60, wZ(v), 1);
      // A point that either ray misses is left out, so a rail may count fewer than five points, or
      // none.
      if (dessus === null || dessous === null) return [];
      // What is thinner lies on the snow.
      const sorti = Math.min(RAIL_DESSUS_M, dessus - dessous);
      // Above 0 the rail stands too high, below 0 it is buried. `sink` is added back so that a
      // rail sunk on purpose isn't held to be wrong: a top 0.5 m over the snow with a sink of 0.2
      // and 0.4 due to show gives 0.3, which is over `ECART_M`.
      return [{ rec, s, m: dessus - sol + rec.sink - sorti }];
    }),
  );
  const mal = [...parCle(points, ({ rec }) => rec)].flatMap(([{ u, v }, siens]) => {
    // Compared without the sign but kept with it, so that the report still tells buried from
    // raised.
    const pire = siens.reduce((a, b) => (Math.abs(b.m) > Math.abs(a.m) ? b : a));
    if (Math.abs(pire.m) <= ECART_M) return [];
    const place = { ou: ou(u, v), u: arrondi(u, 5), v: arrondi(v, 5) };
    return [{ ...place, ecart_m: arrondi(pire.m, 2), a_m_du_centre: Math.round(pire.s) }];
  });
  const ecarts = points.map(({ m }) => m);
  // The added 0 keeps both finite when nothing was measured. It also means that `bas` is never
  // above 0 and `haut` never below.
  const [bas, haut] = [Math.min(0, ...ecarts), Math.max(0, ...ecarts)];
  const mediane_cm = ecarts.length ? cm(mediane(ecarts)) : 0;
  const pire_cm = cm(Math.max(-bas, haut));
  // Without a single point `mal` is empty too, which would read as a success: hence the separate
  // warning.
  const dit = points.length
    ? `${mal.length ? '⛔' : '✅'} ${mal.length} rail(s) avec plus de 25 cm d écart quelque part`
    : '⚠️ aucun rail couché dans la neige : rien mesuré';
  console.log(
    [
      `🪜 assise des rails : ${rails.length} rails · ${points.length} points mesurés`,
      `écart à leur place, ${cm(RAIL_DESSUS_M)} cm hors de la neige : médiane ${mediane_cm} cm · pire ${pire_cm} cm · le plus enterré ${cm(bas)} cm · le plus en l air ${cm(haut)} cm`,
      dit,
    ].join('\n   '),
  );
  // The list is cut at eight and isn't sorted by gap; the full number of bad rails is in the
  // printed line.
  return {
    ...{ rails: rails.length, points: points.length, mediane_cm, pire_cm },
    ...{ enterre_cm: cm(bas), en_lair_cm: cm(haut), au_dela_de_25cm: mal.slice(0, 8) },
  };
}

/** Raised rails: does each stand in the air, and can the sled catch it? */
function gaps() {
  const liste = poses()
    .filter(({ rec }) => rec.sink < 0)
    .map(({ rail, rec: { u, v, sink } }) => {
      const dessus = railDessus(rail, rail.u, rail.v);
      // Three heights to hold against each other: the one asked for through `sink`, the one the
      // rail's record holds, and the one that `railDessus` gives over the drawn snow.
      return {
        ...{ u: arrondi(u, 5), v: arrondi(v, 5), long_m: arrondi(2 * rail.demiLong, 1) },
        ...{ leve_m: arrondi(-sink, 2), haut_registre_m: arrondi(rail.haut, 2) },
        dessus_reel_m: dessus === null ? null : arrondi(dessus - hDessine(rail.u, rail.v), 2),
        accrochable: dessus !== null,
      };
    });
  console.log(
    `🩢 ${liste.length} gap(s) tendu(s) · dessus réel au-dessus du sol : ${liste.map((l) => `${l.dessus_reel_m} m`).join(' · ')}`,
  );
  return liste;
}

/**
 * Scratch vector, reused for each vertex so that none is allocated; its content means nothing
 * after the pass that filled it.
 */
const _p = new Vector3();

/** How deep the runners of a sled that slides here are drawn in the rail, in metres. */
function patinsDans(
  { rail, rec }: { rail: RailRec; rec: recObjet },
  luge: Object3D,
): number | null {
  const { rider } = etatVue;
  const [x, z] = [wX(rail.u), wZ(rail.v)];
  const [dx, dz] = [Math.sin(rail.cap), Math.cos(rail.cap)];
  // Top of the rail as drawn, `s` metres from its centre along its heading. A heading of 0 looks
  // along +z.
  const dessus = (s: number) => touche(rec.root, x + s * dx, 2000, z + s * dz, -1);
  const [haut, devant, derriere] = [dessus(0), dessus(1), dessus(-1)];
  // The slope is read one metre ahead and one behind; if any of the three rays misses, the rail
  // can't be measured.
  if (haut === null || devant === null || derriere === null) return null;
  rider.position.set(x, railDessus(rail, rail.u, rail.v) ?? haut, z);
  rider.rotation.set(tangageRail(slideDebut(rail, 1, 0)), rail.cap, 0);
  rider.position.y -= basSurRail(luge, rail);
  // After the position and rotation have been written, and before the vertices are read: they go
  // through `matrixWorld`, which would otherwise still hold the former pose.
  rider.updateWorldMatrix(true, true);
  let bas = Number.POSITIVE_INFINITY;
  for (const mesh of corpsDeLuge(luge)) {
    const { position } = mesh.geometry.attributes;
    for (let i = 0; i < position.count; i++) {
      _p.fromBufferAttribute(position, i).applyMatrix4(mesh.matrixWorld);
      const s = (_p.x - x) * dx + (_p.z - z) * dz;
      // Height over the line of the rail's top, whose slope is the difference over two metres.
      // With tops at 10.2 ahead, 9.8 behind and 10 in the middle, a vertex at s = 0.5 and y =
      // 10.07 gives 0.07 - 0.1 = -0.03: 3 cm inside.
      bas = Math.min(bas, _p.y - haut - (s * (devant - derriere)) / 2);
    }
  }
  // Sign turned over: positive when the runners are in the rail, negative when they float above
  // it.
  return -bas;
}

/** How the sled is drawn on each rail: 0 when its runners just touch. */
function hauteur() {
  const luge = etatLugeur.riderLuge;
  if (!RAILS.length) return 'aucun rail';
  if (!luge) return 'la luge n est pas encore construite';
  const { position, quaternion, rotation } = etatVue.rider;
  // `patinsDans` moves the rider of the scene itself, so his place and turn are recorded before
  // the first rail.
  const remets = [position, quaternion, rotation].map(photo);
  try {
    const cms = poses().flatMap((pose) => {
      const m = patinsDans(pose, luge);
      return m === null ? [] : [arrondi(100 * m, 1)];
    });
    // Also keeps `quantile` from being given an empty list.
    if (!cms.length) return 'aucun rail touche par le rayon';
    const [min, p25, median, p75, max] = [0, 0.25, 0.5, 0.75, 1].map((p) => quantile(cms, p));
    return {
      rails_mesures: cms.length,
      patins_dans_le_tronc_cm: { min, p25, median, p75, max },
      note: '0 = les patins affleurent le tronc',
    };
  } finally {
    for (const remet of remets) remet();
    // Putting the position and rotation back doesn't refresh the world matrices, which would keep
    // the pose on the last rail.
    etatVue.rider.updateWorldMatrix(true, true);
  }
}

/** The tests that the nearest rail puts to the sled as it is now. */
function pourquoi() {
  const { rx, rz, ry, ryaw, airborne } = etatLuge;
  const loin = ({ u, v }: RailRec): number => Math.hypot(rx - u, rz - v) * worldMeters;
  if (!RAILS.length) {
    console.log('   aucun rail');
    return null;
  }
  // Nearest by its centre, whatever its length.
  const rail = RAILS.reduce((a, b) => (loin(b) < loin(a) ? b : a));
  const [ax, az] = [Math.sin(rail.cap), Math.cos(rail.cap)];
  const [dx, dz] = [wX(rx) - wX(rail.u), wZ(rz) - wZ(rail.v)];
  const long = dx * ax + dz * az;
  // Along and across the rail, in metres with a sign. For a heading of 0, a sled 3 m towards +x
  // and 2 m towards +z has `long` = 2 and `cote` = -3.
  const cote = dz * ax - dx * az;
  const { u, v } = pointSurRail(rail, long);
  const dessus = railDessus(rail, u, v) ?? hU(u, v) + rail.haut;
  const angle = angleAuRail(ryaw, rail.cap);
  // The `ok_` answers use the exact values and the figures beside them are rounded, so one that
  // seems to sit on its limit may still fail.
  const tests = {
    distance_m: arrondi(loin(rail), 1),
    le_long_m: arrondi(long, 2),
    il_faut_moins_de: arrondi(rail.demiLong, 2),
    ok_long: Math.abs(long) <= rail.demiLong,
    de_cote_m: arrondi(cote, 2),
    il_faut_moins_de_cote: RAIL_CAPTURE_M,
    ok_cote: Math.abs(cote) <= RAIL_CAPTURE_M,
    hauteur_luge: arrondi(ry, 2),
    hauteur_rail: arrondi(dessus, 2),
    ecart_m: arrondi(ry - dessus, 2),
    toleres_m: RAIL_PRISE_M,
    ok_hauteur: Math.abs(ry - dessus) <= RAIL_PRISE_M,
    angle_deg: arrondi(angle, 1),
    ok_angle: slideAccepte(angle),
    en_l_air: airborne,
  };
  console.log(`   🔬 pourquoi ça ne mord pas :\n${JSON.stringify(tests, null, 2)}`);
  return tests;
}

function visee() {
  const { airborne, slide } = etatLuge;
  return {
    on: reglages.ENABLE_VISEE_RAIL,
    ...{ plafond_deg_s: VISEE_DEG_S, devant_m: VISEE_M, laterale_m: VISEE_LAT_M },
    angle_max_deg: VISEE_ANGLE_DEG,
    corrige_deg_ce_pas: arrondi(viseeEnCours.rot * DEG, 3),
    ...{ rail_vise: viseeEnCours.rail, en_l_air: airborne, sur_un_rail: !!slide },
  };
}

function grind() {
  const { grindY, grindVis, slide, airborne } = etatLuge;
  return {
    ...{ on: reglages.ENABLE_GRIND_POSTURES, axe: grindY, posture: slide?.grind ?? 0 },
    ...{ visuel: grindVis, figure: slide && grindFigure(slide), surRail: !!slide },
    enAir: airborne,
  };
}

/** Nobody comes to the ridge of a roof by the fall line. */
function bas(): RailRec[] {
  // With nothing but ridges they are given after all, so the list is empty only if `RAILS` is.
  // `general` and `voir` count on that when they take its first rail.
  const couches = RAILS.filter(({ rec }) => !rec.chalet);
  return couches.length ? couches : RAILS;
}

/** All rails at a glance: does the fall line lead onto them? */
function general() {
  const { slide } = etatLuge;
  const rails = bas();
  const angles = rails.flatMap(({ u, v, cap }) => {
    const { gx, gz, steep } = gradAt(u, v);
    // The gradient points uphill, so its opposite is the fall line. Flat ground has no such
    // direction and is left out of the mean.
    return steep < 1e-6 ? [] : [angleAuRail(Math.atan2(-gx, -gz), cap)];
  });
  const angle = angles.reduce((s, a) => s + a, 0) / (angles.length || 1);
  // Judges the mean, not each rail: angles of 10° and 50° count as 30°.
  const droit = slideAccepte(angle);
  const lignes = [
    `la descente aborde les rails a ${angle.toFixed(1)}° en moyenne (cible ${ANGLE_CIBLE_DEG} ±${TOLERANCE_DEG})`,
    droit ? '→ le slide se prend SANS tourner' : '→ il faut tourner pour le prendre',
  ];
  if (slide) {
    const { s, rail } = slide;
    lignes.push(`▶️ EN TRAIN DE SLIDER : ${s.toFixed(1)} m sur ${rail.demiLong.toFixed(1)}`);
  }
  console.log(`   ${lignes.join('\n   ')}`);
  console.log('   son du rail :', sondeRail());
  const [{ u, v, cap, demiLong, haut }] = rails;
  return {
    ...{ rails: RAILS.length, actif: reglages.ENABLE_SLIDE, angle_moyen_deg: arrondi(angle, 1) },
    ...{ cap_rail_deg: arrondi(cap * DEG, 1), en_slide: !!slide },
    premier: {
      ...{ u: arrondi(u, 5), v: arrondi(v, 5), long_m: arrondi(2 * demiLong, 1) },
      haut_m: arrondi(haut, 2),
    },
  };
}

/** Metres above the end of a rail from where one can ride onto it. */
const ELAN_M = 20;

function voir() {
  const [rail] = bas();
  const loin = (rail.demiLong + ELAN_M) / worldMeters;
  // One start beyond each end, both facing the rail; the higher is kept so that the sled comes
  // onto it going down.
  const departs = [rail.cap, rail.cap + Math.PI].map((cap) => {
    const [u, v] = [rail.u - Math.sin(cap) * loin, rail.v - Math.cos(cap) * loin];
    return { cap, u, v, h: hU(u, v) };
  });
  const { u, v, cap } = departs.reduce((a, b) => (b.h > a.h ? b : a));
  lugePosee(u, v, cap);
  tp(u, v);
  console.log('   📍 teleporte au rail #0 — descends dans l axe pour le prendre');
  return general();
}

/**
 * Answered without the heading and before the check for an empty `RAILS`, so each of these has to
 * cope with having no rail.
 */
const SANS_ENTETE = { grind, visee, gaps, hauteur };
/**
 * Reached only once there is at least one rail, which `voir` and its call to `general` need.
 */
const FORMES = { assise: assiseRails, pourquoi, voir };

/** Rails in general, or one question about them: `assise`, `gaps`, `pourquoi`, … */
function slide(quoi = '') {
  // `Object.hasOwn` looks at the table's own keys: a word such as `toString` isn't mistaken for a
  // question.
  if (Object.hasOwn(SANS_ENTETE, quoi)) return SANS_ENTETE[quoi as keyof typeof SANS_ENTETE]();
  const actif = reglages.ENABLE_SLIDE ? 'actif' : '⛔ ENABLE_SLIDE=false';
  const faitages = RAILS.filter(({ rec }) => rec.chalet).length;
  console.log(
    `🛹 slide : ${actif} · ${RAILS.length} rail(s) enregistre(s), dont ${faitages} faîtage(s)`,
  );
  if (!RAILS.length) {
    console.log('   ⚠️ aucun : les rails se posent dans atelier/objets/jeu.ts');
    return { rails: 0 };
  }
  return Object.hasOwn(FORMES, quoi) ? FORMES[quoi as keyof typeof FORMES]() : general();
}

/**
 * Flights past rails, drawn from a fixed seed: are they aimed alike with the rails by cells and with
 * all of them?
 */
export function viseeGrille(n?: number) {
  // 0 and no number both mean 2000; without rails no flight is drawn, and the remainder by
  // `RAILS.length` below is never taken.
  const etats = RAILS.length ? n || 2000 : 0;
  // Each flight takes its draws in a fixed order from this sequence: adding or moving a call to
  // `tire` changes all the flights that follow.
  const tire = creeSuite(98765);
  const compte = { examines: 0 };
  let [ecarts, pire, toutes, parGrille, trouvees] = [0, 0, 0, 0, 0];
  for (let i = 0; i < etats; i++) {
    const rail = RAILS[i % RAILS.length];
    const [a, loin] = [2 * Math.PI * tire(), (25 * tire()) / worldMeters];
    const [u, v] = [rail.u + Math.cos(a) * loin, rail.v + Math.sin(a) * loin];
    const [cap, vite] = [2 * Math.PI * tire(), 8 + 22 * tire()];
    // Up to 25 m from the centre of a rail, up to 3 m above its height, at 8 to 30 along the
    // heading. `compte` goes along by reference.
    const vol = {
      ...{ rails: RAILS, u, v, y: hU(u, v) + rail.haut + 3 * tire(), cap, hFn: hU, compte },
      ...{ vx: Math.sin(cap) * vite, vz: Math.cos(cap) * vite },
    };
    const sans = viseeRail(vol);
    toutes += compte.examines;
    // The spread copies the reference to `compte`, so both calls share one counter object: the
    // first count has to be added up before this call.
    const avec = viseeRail({ ...vol, grille: railsGrille });
    parGrille += compte.examines;
    const ecart = Math.abs(sans.rot - avec.rot);
    pire = Math.max(pire, ecart);
    // Another rail is a mismatch even if the turn is the same; the tiny margin only forgives
    // rounding.
    if (sans.rail !== avec.rail || ecart > 1e-12) ecarts++;
    if (avec.rail >= 0) trouvees++;
  }
  const [moyenneSans, moyenneAvec] = [toutes, parGrille].map((k) => arrondi(k / (etats || 1), 1));
  // Agreement proves something only if some flight did aim at a rail, hence the third verdict.
  const verdict = ecarts ? '⛔' : trouvees ? '✅' : '⚠️ aucun rail visé : rien comparé';
  console.log(
    `🎯 VISÉE : ${ecarts} écart(s) sur ${etats} états · ${moyenneSans} → ${moyenneAvec} rails examinés  ${verdict}`,
  );
  return {
    ...{ etats, ecarts, pire_ecart_rot_rad: arrondi(pire, 12) },
    rails_examines_sans_grille: moyenneSans,
    rails_examines_avec_grille: moyenneAvec,
    ...{ rails_en_tout: RAILS.length, visees_trouvees: trouvees },
  };
}

/**
 * The words accepted come from the two tables, so a question added there can be asked without a
 * change here.
 */
export const commandes = {
  slide: prend([[mot(...Object.keys({ ...SANS_ENTETE, ...FORMES }))], [autre]], slide),
  viseeGrille: prend(entier(0, 1e5, 'un nombre d’états'), viseeGrille),
} satisfies Commandes;
