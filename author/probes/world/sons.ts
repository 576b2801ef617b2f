// What the player hears now, read where it is set: in the nodes of the sound and in the game's live
// state.
import { ABRI_PLAGE, abriDetail, TANGENTE_PLEINE } from '../../../audio/abri';
import { actx, audioCtx } from '../../../audio/audio-jeu';
import { reglages as boucles, feuPos, feuSonEtat } from '../../../audio/boucles';
import { sledOut } from '../../../audio/bus-luge';
import {
  CS,
  carveSonCoupe,
  carveSonEtat,
  carveSonFrame,
  carveSonInstalle,
  carveSonRegle,
  type EntreeCarve,
} from '../../../audio/carve-son';
import {
  abri as abriEtat,
  abriMaj,
  audioJeuRegle,
  reglages as vent,
  ventAbriApplique,
  ventNoeuds,
} from '../../../audio/vent-nuit';
import { arrondi } from '../../../commun/calcul';
import { worldMeters, wX, wZ } from '../../../commun/coordonnees';
import { drapeaux } from '../../../commun/drapeaux';
import { etatLuge, leanMax } from '../../../etat/etat-luge';
import { editObjects } from '../../../etat/etat-objets';
import { etatVue } from '../../../etat/etat-vue';
import { reglages as chocs, SONS_CHOC } from '../../../ride/chocs/choc';
import { OBSTACLES } from '../../../ride/chocs/obstacles';
import { hDessine } from '../../../terrain/dessin/sol-dessine';
import { genre } from '../../../terrain/objets/genres';
import {
  boisPts,
  boisToc,
  chienAboie,
  chienPts,
  entendus,
  reglages as vie,
} from '../../../world/vie/vie-chalets';
import {
  type Commandes,
  champs,
  doses,
  entier,
  mot,
  nombre,
  oui,
  PAIRE,
  prend,
  rien,
} from '../../prend';

/**
 * Added to the result of a trial bark or crack when actx is empty. The trial call is made either
 * way, so this note tells why nothing may have been heard.
 */
const SANS_SON = "aucun contexte audio : le joueur n'a pas encore cliqué";

// ---- wind ----

interface ReglagesAbri {
  vol?: number;
  lp?: [number, number];
  siffle?: [number, number];
  on?: boolean;
  plage?: [number, number];
}

/**
 * Lets null through unrounded, so that a node with no value shows as null and not as a false 0.
 */
const r = (v: number | null, d: number): number | null => (v === null ? null : arrondi(v, d));

function noeuds() {
  // These are the values found in the wind's nodes, so they can be held against the smoothed
  // shelter that stands beside them in both results that spread them.
  const { gain, coupure_hz, sifflement_db } = ventNoeuds();
  return {
    gain_reel: r(gain, 3),
    coupure_reelle_hz: r(coupure_hz, 0),
    sifflement_reel_db: r(sifflement_db, 2),
  };
}

/** Lets the game look at the horizon `n` times, as if images went by: a hidden window has none. */
function mesureAbri(n: number) {
  // Zero and NaN both become 60 turns, and a negative count becomes 1. The command itself admits
  // 0, which therefore means the usual 60.
  const tours = Math.max(1, Math.round(n || 60));
  const suite: number[] = [];
  for (let i = 0; i < tours; i++) {
    // Real images would be spaced out in time, but this loop runs in an instant. Each turn
    // therefore moves abriT on by 0.3 and sets abriT0 16 ms back, about one image at 60 per
    // second. This is the game's own state, and it stays where the last turn leaves it.
    audioJeuRegle({ abriT: abriEtat.abriT + 0.3, abriT0: performance.now() - 16 });
    suite.push(arrondi(ventAbriApplique(abriMaj(), 1, 1), 3));
  }
  // Only the last six values are kept, enough to see whether the series has levelled off. The
  // nodes are read after the loop, so they belong to its final turn.
  return { tours, abri_lisse: arrondi(abriEtat.abriCur, 3), suite: suite.slice(-6), ...noeuds() };
}

/** How the ground shelters the rider from the wind, and what of it one hears. */
function abri(o?: 'mesure' | ReglagesAbri, n = 60) {
  // The word must be dealt with before the record is taken apart below; n counts for this branch
  // alone.
  if (o === 'mesure') return mesureAbri(n);
  const { vol, lp, siffle, on, plage } = o ?? {};
  // A field left out adds no key, so its setting is not overwritten. vol and on are tested against
  // undefined because 0 and false are real values here. The pairs are copied, so a later change to
  // the caller's array cannot reach the settings.
  audioJeuRegle({
    ...(vol !== undefined && { VENT_ABRI_VOL: Number(vol) }),
    ...(lp && { VENT_ABRI_LP: [...lp] }),
    ...(siffle && { VENT_SIFFLE: [...siffle] }),
    ...(on !== undefined && { ENABLE_VENT_ABRI: !!on }),
  });
  // Replaces both numbers inside the same array: an imported binding cannot be reassigned, and
  // whoever holds the array sees the new range at once.
  if (plage) ABRI_PLAGE.splice(0, 2, plage[0], plage[1]);
  // Worked out afresh at the rider's place on the drawn ground, after the settings above are in
  // force. abri_lisse beside it is the running, smoothed value, so the two may differ while the
  // rider moves.
  const ici = abriDetail(hDessine, wX(etatLuge.rx), wZ(etatLuge.rz), worldMeters);
  return {
    actif: vent.ENABLE_VENT_ABRI,
    abri_lisse: arrondi(abriEtat.abriCur, 3),
    abri_ici: ici.abri,
    cotes_masques: ici.cotes_masques,
    par_direction: ici.par_direction,
    ...noeuds(),
    plage_utile: [...ABRI_PLAGE],
    seuil_horizon_tan: TANGENTE_PLEINE,
    mesures: abriEtat.abriN,
  };
}

// ---- chalets ----

/** Points within earshot, and how far the nearest is. */
function ecoute(points: readonly { x: number; z: number }[], rayon_m: number) {
  const { x, z } = etatVue.rider.position;
  // Distances are flat: a difference in height between the rider and the point does not count.
  const loin = points.map((p) => Math.hypot(p.x - x, p.z - z));
  // A point exactly at the radius is out of earshot. With no points the nearest is null, because
  // Math.min of nothing would give Infinity.
  return {
    a_portee: loin.filter((d) => d < rayon_m).length,
    le_plus_proche_m: loin.length ? Math.round(Math.min(...loin)) : null,
    rayon_m,
  };
}

/** Dogs that the rider can hear; "essai" lets the nearest bark. */
function chiens(o?: 'essai') {
  if (!vie.ENABLE_CHIEN_CHALET) return '[chiens] éteint (ENABLE_CHIEN_CHALET=false)';
  const ici = ecoute(chienPts, vie.CHIEN_RAYON);
  // Read before the bark, so the note tells how things stood when the player asked, even if the
  // call itself were to bring up a context.
  const avant = !!actx;
  // The trial comes from at most half the radius, so that it can be heard: with a radius of 400 m,
  // a dog at 250 m barks from 200. No dog at all, or one that rounds to 0 m, gives 0, which the
  // last step turns into 60.
  const d = Math.min(ici.le_plus_proche_m ?? 0, vie.CHIEN_RAYON / 2) || 60;
  const joue = o === 'essai' ? { ...chienAboie(d, -0.35), note: avant ? '' : SANS_SON } : null;
  return {
    ...{ chiens: chienPts.length, ...ici },
    ...{ delai_s: vie.CHIEN_DELAI, part_des_chalets: vie.CHIEN_PART },
    ...{ salves_depuis_le_debut: entendus.chiens, joue },
  };
}

/** Wood that cracks in the cold; "craque" lets a beam and a log do so. */
function bois(o?: 'craque') {
  if (!vie.ENABLE_BOIS_CRAQUE) return '[bois] éteint (ENABLE_BOIS_CRAQUE=false)';
  // The fields are evaluated in order, so the beam cracks first, then the log, and actx is read
  // after both.
  const joue =
    o === 'craque'
      ? {
          poutre: boisToc(6, -0.4, true),
          buche: boisToc(12, 0.5),
          note: actx ? '' : SANS_SON,
        }
      : null;
  const ici = ecoute(boisPts, vie.BOIS_RAYON);
  return {
    ...{ objets_en_bois: boisPts.length, ...ici, delai_s: vie.BOIS_DELAI },
    ...{ craques_depuis_le_debut: entendus.bois, joue },
  };
}

// ---- the edge ----

/** Holds one ride for 40 images, until the sound has settled. */
function tient(kmh: number, part: number, skid: number, steer = 0.6) {
  // The lean is asked for as a share of the largest one, so a trial keeps its meaning when that
  // limit changes.
  const pleine = leanMax();
  // Speed goes in as metres per second: 75 km/h becomes about 20.8.
  const e: EntreeCarve = {
    v: kmh / 3.6,
    lean: part * pleine,
    leanMax: pleine,
    skid,
    damee: 0,
    steer,
    actif: true,
  };
  // The same input is given 40 times with a step of 1/60 s, which makes about 0.67 s of ride
  // without waiting for it. The state carries over from one call to the next, so each trial starts
  // from where the previous one ended.
  for (let n = 0; n < 40; n++) carveSonFrame(e, 1 / 60);
  return carveSonEtat();
}

/**
 * Runs three series in which one thing changes at a time: speed, then turn, then skid. The sound
 * has to be installed first, as every reading comes from its state.
 */
function essaiCarve() {
  if (!carveSonEtat().installe) {
    try {
      carveSonInstalle(audioCtx(), sledOut());
    } catch (e) {
      console.warn('[carve] banc : son non installable —', e);
      return undefined;
    }
  }
  // Lean stays at 0.75 of the limit and skid at 0.1, so differences between rows come from speed
  // alone.
  const vitesses = [20, 45, 75, 110].map((kmh) => {
    const { volume, hauteur_hz, resonance, broutement_hz } = tient(kmh, 0.75, 0.1);
    return {
      'km/h': kmh,
      volume,
      'hauteur Hz': hauteur_hz,
      résonance: resonance,
      'broutement Hz': broutement_hz,
    };
  });
  // The steering shrinks with the lean, so that the first row is a true straight line with both at
  // 0; at 0.65 the steering is 0.39.
  const courbes = [0, 0.3, 0.65, 1].map((part) => {
    const { charge_g, volume, broutement } = tient(75, part, 0.1, 0.6 * part);
    return { 'courbe %': Math.round(100 * part), 'charge g': charge_g, volume, broutement };
  });
  const derive = [0, 0.5, 1].map((skid) => {
    const { resonance, raclement, broutement, volume } = tient(75, 0.75, skid);
    return { dérive: skid, résonance: resonance, raclement, broutement, volume };
  });
  // Cut only after the last reading, so the last ride held does not go on sounding. The tables
  // hold values already taken out and do not change with it.
  carveSonCoupe();
  console.log('[carve · essai] la MÊME courbe, quatre vitesses :');
  console.table(vitesses);
  console.log(
    '[carve · essai] la MÊME vitesse, quatre courbes (0 % = ligne droite → doit être MUET) :',
  );
  console.table(courbes);
  console.log('[carve · essai] carve propre → dérapage, à courbe et vitesse égales :');
  console.table(derive);
  console.log('  ⚠️ rien de tout cela ne dit si ça SONNE bien : à écouter en descente.');
  return { vitesses, courbes, derive };
}

/**
 * How the edge sounds now. "essai" lays it out over speeds, turns and skids; "avant" and "apres"
 * switch it; a record tunes it.
 */
function carve(o?: 'avant' | 'apres' | 'essai' | Parameters<typeof carveSonRegle>[0]) {
  if (o === 'essai') return essaiCarve();
  if (o === 'avant' || o === 'apres') {
    // Sets the flag and keeps its new value in one go, for the message and the result.
    const v2 = (drapeaux.ENABLE_CARVE_SON_V2 = o === 'apres');
    // Going back to the old sound also silences the new one, which would otherwise be left in its
    // last state.
    if (!v2) carveSonCoupe();
    console.log(
      `[carve] ${v2 ? 'V2 — le son suit la courbe et la vitesse' : 'ANCIEN — un coup de manette, sans la vitesse'}`,
    );
    return { v2 };
  }
  // Words have been handled above, so an object here is a set of doses. The null test is needed
  // because typeof null is also "object".
  if (typeof o === 'object' && o !== null) {
    const s = carveSonRegle(o);
    console.log(
      `[carve] volume ${s.VOL} · aigu ${Math.round(s.F0)}+${Math.round(s.KF)}/(m/s) · tendu ${s.Q_CARVE} · broutement ${s.CHAT_MAX} · raclement ${s.G_RACLE}`,
    );
    return s;
  }
  const e = carveSonEtat();
  console.log(
    `[carve] ${drapeaux.ENABLE_CARVE_SON_V2 ? 'V2' : 'ancien'}` +
      (e.installe ? '' : ' — ⛔ pas encore installé (le son démarre au 1er geste du joueur)'),
  );
  console.table([e]);
  return { ...e, volume_max: CS.VOL };
}

// ---- fires and hits ----

/** How far the ear is from the nearest fire, and how loud it is. */
function feuSon(): string {
  if (feuPos.length === 0) return '[feu] aucun foyer ALLUMÉ';
  const { position: ici } = etatVue.camera;
  // Measured from the camera and in all three dimensions, unlike the dogs and the wood, which are
  // measured flat from the rider. The early return above keeps Math.min from getting an empty
  // list.
  const d = Math.min(...feuPos.map((f) => ici.distanceTo(f)));
  const { demandee, volume, pan } = feuSonEtat();
  // A volume that is not null means loaded; only without one does demandee tell a sound on its way
  // from one nobody asked for.
  const charge = volume !== null ? 'chargé' : demandee ? 'en cours de chargement' : 'pas demandé';
  return (
    `[feu] ${feuPos.length} foyer(s) · le plus proche à ${d.toFixed(1)} m de la caméra` +
    ` (portée ${boucles.FEU_SND_M} m, plein sous ${boucles.FEU_SND_PLEIN} m) · son ${charge}` +
    ` · volume ${volume?.toFixed(3) ?? '—'}` +
    ` · panoramique ${pan === null ? '—' : `${pan.toFixed(2)} (-1 gauche / +1 droite)`}` +
    ` · interrupteur ${boucles.ENABLE_FEU_SOUND ? 'ON' : 'OFF'}`
  );
}

/** What hits sound like, and which obstacles are silent. */
function sonsChoc() {
  const obstacles: Record<string, number> = {};
  const exemples: Record<string, object> = {};
  for (const { son = '(muet)', rad, h, tree } of OBSTACLES) {
    obstacles[son] = (obstacles[son] ?? 0) + 1;
    // Keeps the first obstacle met for each sound as its example. A missing height stays missing
    // instead of being rounded.
    exemples[son] ??= { rad: arrondi(rad, 1), h: h && arrondi(h, 1), arbre: !!tree };
  }
  const poses: Record<string, number> = {};
  for (const { type } of editObjects) {
    const { libre, rail, son = 'rocher' } = genre(type);
    // A kind that is libre or rail counts as "aucun" even if it names a sound; the others fall
    // back on "rocher" when they name none.
    const famille = libre || rail ? 'aucun' : son;
    poses[famille] = (poses[famille] ?? 0) + 1;
  }
  return {
    ...{ obstacles, exemples },
    muets_exemples: OBSTACLES.filter(({ son }) => !son)
      .slice(0, 6)
      .map(({ rad, haie, filet }) => ({ rad: arrondi(rad, 1), haie: !!haie, filet: !!filet })),
    objets_editeur_par_son: poses,
    fichiers: SONS_CHOC,
    actif: chocs.ENABLE_SON_CHOC,
  };
}

/**
 * The keys must match those of ReglagesAbri, since the record goes to abri as it is.
 */
const ABRI = champs({
  ...{ vol: nombre(), on: oui },
  ...{ lp: PAIRE, siffle: PAIRE, plage: PAIRE },
});

/**
 * abri and carve each list two forms of arguments, a word or a record; for abri a count may follow
 * the word. The satisfies clause checks the table while each entry keeps its own precise type.
 */
export const commandes = {
  abri: prend([[mot('mesure'), entier(0, 10_000, 'un nombre de mesures')], [ABRI]], abri),
  chiens: prend(mot('essai'), chiens),
  bois: prend(mot('craque'), bois),
  carve: prend(
    [
      [mot('avant', 'apres', 'essai')],
      [doses('vol', 'aigu', 'tendu', 'brout', 'racle', 'attaque', 'pan', 'vref')],
    ],
    carve,
  ),
  feuSon: prend(rien, feuSon),
  sonsChoc: prend(rien, sonsChoc),
} satisfies Commandes;
