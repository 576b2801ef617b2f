// How the follow camera frames the ride: how close it comes, whether it could enter the snow, how
// much the landscape jerks on the screen, what it does through a big jump.
import { Vector3 } from 'three';
import { abriNorm } from '../../audio/abri';
import * as anticipation from '../../camera/camera-anticipation';
import { CAM_ANTICIPATION, etatAnticipation } from '../../camera/camera-anticipation';
import { reglages as hauteur, journalLift, sondeHauteur } from '../../camera/camera-hauteur';
import * as respiration from '../../camera/camera-respiration';
import { reglages as suivi } from '../../camera/camera-suivi';
import { arrondi } from '../../commun/calcul';
import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge, VITESSE_MS } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { POST_AXES, POST_NOMS } from '../../terrain/formes/versants';
import { hU } from '../../terrain/hauteurs/elevation';
import { type Commandes, champs, entier, nombre, oui, prend, rien } from '../prend';
import { parImage, quantile, tableau } from './mesures';

const DEG = 180 / Math.PI;
/** Angle in radians between two seeds of a sunflower: its points cover a disc evenly. */
const TOURNESOL = 2.39996;

/** Places all over the mountain, closer along the descents. */
function lieux(): [u: number, v: number][] {
  // `r` is a share of the half-width of the map, measured from its centre at (0.5, 0.5), so r = 1
  // touches the edge. An angle of 0 with r = 0.5 gives (0.75, 0.5).
  const place = (a: number, r: number): [number, number] => [
    0.5 + (Math.cos(a) * r) / 2,
    0.5 + (Math.sin(a) * r) / 2,
  ];
  // Each descent gets 42 places, from r = 0.12 to r = 0.94 in steps of 0.02, so the quantiles lean
  // towards where the sled rides.
  const axes = POST_AXES.flatMap((a) =>
    Array.from({ length: 42 }, (_, k) => place(a, 0.12 + 0.02 * k)),
  );
  // The square root gives each point the same share of the disc's area; a radius growing straight
  // with `k` would crowd the centre. The half keeps the first point off the exact centre (r about
  // 0.03), and the last stays just inside 0.95.
  const partout = Array.from({ length: 400 }, (_, k) =>
    place(k * TOURNESOL, 0.95 * Math.sqrt((k + 0.5) / 400)),
  );
  return [...axes, ...partout];
}

/**
 * What a call may change. A field left out keeps the setting as it is, so an empty record only
 * reads.
 */
interface Serrage {
  /**
   * Number of nearby obstacles that counts as fully dense, held at 1 or more because it divides.
   */
  dens?: number;
  /**
   * Metres taken off the camera's distance at full tightening; `fov` does the same in degrees for
   * the field of view.
   */
  back?: number;
  fov?: number;
  on?: boolean;
}

/** Does the framing tighten here and open there, over the whole mountain? */
function camRespire(o: Serrage = {}) {
  // These are the game's own settings, not copies: what a call writes stays in force after the
  // report.
  const r = respiration.reglages;
  const e = respiration.etatRespiration;
  if (o.dens !== undefined) r.CAM_DENS_PLEIN = Math.max(1, o.dens);
  if (o.back !== undefined) suivi.CAM_SERRE_BACK = Math.max(0, o.back);
  if (o.fov !== undefined) suivi.CAM_SERRE_FOV = Math.max(0, o.fov);
  if (o.on !== undefined) r.ENABLE_CAM_RESPIRE = o.on;
  // With the breathing off, the current tightening is cleared, so `recul_m` and `champ_deg` below
  // report the open framing.
  if (!r.ENABLE_CAM_RESPIRE) e.camSerre = 0;

  const points = lieux().map(([u, v]) => {
    const nb = respiration.camObstaclesPres(u, v);
    // Capped at 1: with 10 obstacles for full, 4 give 0.4 and 25 still give 1.
    const dens = Math.min(1, nb / Math.max(1, r.CAM_DENS_PLEIN));
    const abri = abriNorm(hU, wX(u), wZ(v), worldMeters);
    // `brut` is the stronger of the two causes before `serrage` shapes them. Both are kept, since
    // the flatness test needs the raw spread and the report also shows the resulting one.
    return { nb, dens, abri, brut: Math.max(dens, abri), serre: respiration.serrage(dens, abri) };
  });
  const bruts = points.map((p) => p.brut);
  const serres = points.map((p) => p.serre);
  const nombres = points.map((p) => p.nb);
  const q = (valeurs: number[], p: number): number => arrondi(quantile(valeurs, p));
  // Judged between the 5 % and 95 % quantiles, so a few extreme places can't hide a flat mountain.
  // Quantiles of 0.10 and 0.22 differ by 0.12 and count as flat.
  const plate = quantile(bruts, 0.95) - quantile(bruts, 0.05) < 0.15;
  // Ties go to density, including places where both causes are zero, so the two counts of
  // `qui_ferme` add up to the number of points.
  const parDensite = points.filter((p) => p.dens >= p.abri).length;
  const { CAM_BACK, CAM_FOV, CAM_SERRE_BACK, CAM_SERRE_FOV } = suivi;
  return {
    actif: r.ENABLE_CAM_RESPIRE,
    serrage_courant: arrondi(e.camSerre),
    obstacles_courant: arrondi(e.camDensN),
    abri_courant: arrondi(e.camAbriN),
    recul_m: arrondi(CAM_BACK - CAM_SERRE_BACK * e.camSerre),
    champ_deg: arrondi(CAM_FOV - CAM_SERRE_FOV * e.camSerre),
    au_large: [CAM_BACK, CAM_FOV],
    au_plus_serre: [CAM_BACK - CAM_SERRE_BACK, CAM_FOV - CAM_SERRE_FOV],
    rayon_m: r.CAM_DENS_R,
    obstacles_pour_ferme: r.CAM_DENS_PLEIN,
    plage_brute: {
      p05: q(bruts, 0.05),
      median: q(bruts, 0.5),
      p95: q(bruts, 0.95),
      max: q(bruts, 0.999),
      points: points.length,
    },
    plage: {
      part_au_large_pct: Math.round(
        (100 * serres.filter((s) => s <= 0.001).length) / points.length,
      ),
      p50: q(serres, 0.5),
      p90: q(serres, 0.9),
      max: q(serres, 0.999),
    },
    qui_ferme: { dens: parDensite, abri: points.length - parDensite },
    obstacles_dans_25m: {
      p50: q(nombres, 0.5),
      p90: q(nombres, 0.9),
      p99: q(nombres, 0.99),
      max: q(nombres, 0.999),
    },
    note: !r.ENABLE_CAM_RESPIRE
      ? '⛔ éteint'
      : plate
        ? '⛔ la plage est plate — le cadrage ne bougera pas, recalibrer `obstacles_pour_ferme`'
        : '✅ le serrage varie le long de la descente',
  };
}

/** How far the camera tilts toward the relief ahead now; `on` switches it. */
function camAnticipation(on?: boolean) {
  if (on !== undefined) anticipation.reglages.ENABLE_CAM_ANTICIPATION = on;
  const { camAnt, camAntPoids, camAntM, camAntVers } = etatAnticipation;
  return {
    drapeau: anticipation.reglages.ENABLE_CAM_ANTICIPATION,
    correction_deg: arrondi(camAnt * DEG),
    poids: arrondi(camAntPoids, 3),
    lecture_m: arrondi(camAntM),
    relief_deg: arrondi(camAntVers * DEG),
    au_sol: !etatLuge.airborne,
    reglages: CAM_ANTICIPATION,
  };
}

/** How far the snow stands above a camera that follows a descent, in metres, without the net. */
function enfoncements(a: number): { r: number; dans: number }[] {
  const { CAM_PLANCHER, CAM_SOL_PAS } = hauteur;
  // Height of the drawn snow `m` metres from the centre of the map, along the descent of angle
  // `a`.
  const sol = (m: number): number => hDessineXZ(Math.cos(a) * m, Math.sin(a) * m);
  // 230 places from r = 0.06 to r = 0.976, a closer step than in `lieux` because a narrow ridge
  // matters here.
  return Array.from({ length: 230 }, (_, i) => {
    const r = 0.06 + 0.004 * i;
    // r = 1 is half the width of the world, hence the division by two.
    const m = (r * worldMeters) / 2;
    // Snow heights under the far half of the camera's arm. The descent runs outwards, so behind
    // the sled means nearer the centre. With 4 steps the samples lie at 0.625, 0.75, 0.875 and 1
    // times `CAM_BACK`, the last under the camera itself.
    const bras = Array.from({ length: CAM_SOL_PAS }, (_, k) =>
      sol(m - suivi.CAM_BACK * (0.5 + (0.5 * (k + 1)) / CAM_SOL_PAS)),
    );
    // Positive when the highest snow under the arm stands above the camera, negative when there is
    // room. Snow at 12 m, ground at 5 m under the sled and a camera 4 m above that ground give 3 m
    // of burial.
    return { r, dans: Math.max(...bras) - (sol(m) + suivi.CAM_UP + CAM_PLANCHER) };
  });
}

/** Could the camera enter the snow along the descents, and what has its net done in play? */
function camSol() {
  const { ENABLE_CAM_ANTI_SOL, CAM_SOL_MARGE, CAM_PLANCHER, CAM_SOL_MONTE } = hauteur;
  // Totals over all descents, filled from inside the `map` below; they may be read only once
  // `lignes` is built.
  let [sous, total, pire, lieu] = [0, 0, 0, ''];
  const lignes = POST_AXES.map((a, i) => {
    const points = enfoncements(a);
    const n = points.length;
    const noyes = points.filter((p) => p.dans > 0);
    // Starting from a depth of 0 means that a descent without burial keeps 0 and prints no place.
    const creux = points.reduce((x, p) => (p.dans > x.dans ? p : x), { r: 0, dans: 0 });
    // The net also lifts a camera that is clear of the snow by less than the margin: with a margin
    // of 0.5 m, one standing 0.2 m above it rises 0.3 m. Places needing no lift are dropped, so
    // the mean covers only the lifted ones.
    const releves = points.map((p) => Math.max(0, p.dans + CAM_SOL_MARGE)).filter((m) => m > 0);
    const moyenne = releves.reduce((x, m) => x + m, 0) / Math.max(1, releves.length);
    const max = Math.max(0, ...releves);
    sous += noyes.length;
    total += n;
    // `POST_NOMS` must keep the order of `POST_AXES`, since the index alone ties a name to its
    // descent.
    if (creux.dans > pire) [pire, lieu] = [creux.dans, POST_NOMS[i]];
    const pct = (k: number): string => `${arrondi((100 * k) / n, 1)} %`;
    const ou = creux.dans > 0 ? ` (à r=${creux.r.toFixed(3)})` : '';
    return [
      `${POST_NOMS[i].padEnd(10)} sous le sol : ${pct(noyes.length)} du parcours, jusqu'à ${creux.dans.toFixed(2)} m${ou}`,
      `  ·  le filet relève : ${pct(releves.length)} du temps, moyenne ${moyenne.toFixed(2)} m, max ${max.toFixed(2)} m`,
    ];
  });
  const sousLeSolPct = arrondi((100 * sous) / total, 1);
  const ou = pire > 0 ? `, pire ${pire.toFixed(2)} m sur ${lieu}` : '';
  tableau(
    `🎥⛰️ filet anti-montagne — marge ${CAM_SOL_MARGE.toFixed(2)} m · bras ${suivi.CAM_BACK.toFixed(1)} m · caméra à gy+${(suivi.CAM_UP + CAM_PLANCHER).toFixed(1)} m${ENABLE_CAM_ANTI_SOL ? '' : ' ⚠️ ÉTEINT'}`,
    [
      ...lignes,
      [
        `→ SANS filet : ${sousLeSolPct} % de la descente caméra dans la neige${ou}. AVEC : 0 % par construction.`,
      ],
    ],
  );
  // From here the figures come from what was recorded in play, while the table above is computed
  // from the terrain alone. A demand of 0 means that no step was recorded, and the note then asks
  // for a descent.
  const { demande, applique, n, hautes } = journalLift;
  return {
    sousLeSolPct,
    pireEnfoncementM: arrondi(pire),
    montee_douce: {
      allure_par_s: CAM_SOL_MONTE,
      pire_marche_demandee_m: arrondi(demande),
      pire_marche_appliquee_m: arrondi(applique),
      marches_de_plus_de_35cm: n,
      dont_en_vol: hautes.filter((m) => m.en_vol).length,
      journal: hautes.slice(0, 12).map((m) => ({
        ...m,
        demande_m: arrondi(m.demande_m),
        applique_m: arrondi(m.applique_m),
      })),
      note:
        demande > 0
          ? 'la montee etale les marches — comparer pire_marche_demandee_m et pire_marche_appliquee_m'
          : 'aucune marche vue : joue une descente avec de grands sauts, puis relis',
    },
  };
}

/** Mean and worst jolt of samples taken image by image: how far each leaves the way of the last two. */
export function aCoups(serie: readonly (readonly number[])[]): { moy: number; pire: number } {
  // After `slice(2)`, index `k` points two samples before `c`, so this is the distance from c to
  // where steady motion would have put it. Positions 0, 10, 20 give 0; positions 0, 10, 25 give 5.
  // Fewer than three samples give no jolt, and both results are 0.
  const sauts = serie
    .slice(2)
    .map((c, k) => Math.hypot(...c.map((x, i) => x - 2 * serie[k + 1][i] + serie[k][i])));
  const somme = sauts.reduce((a, b) => a + b, 0);
  return { moy: somme / Math.max(1, sauts.length), pire: Math.max(0, ...sauts) };
}

/** Metres ahead of the camera: far enough to stay in the picture. */
const REPERES_M = [300, 700, 1500];

/** In pixels from the middle of the picture. */
function ecran(p: Vector3): [x: number, y: number] {
  // `project` overwrites its vector, and `rider.position` is passed in directly: without the
  // clone, measuring would move the sled's rider. The result runs from -1 to 1 with y upwards,
  // hence the half sizes and the changed sign.
  const { x, y } = p.clone().project(etatVue.camera);
  return [(x * innerWidth) / 2, (-y * innerHeight) / 2];
}

function descend(): boolean {
  const { paused, arriveeOuverte } = etatJeu;
  return etatLuge.s * VITESSE_MS * 3.6 > 40 && !etatLuge.airborne && !paused && !arriveeOuverte;
}

/** Waits for a descent, then measures `n` images of it. Null without one. */
async function secousse(n: number) {
  // Watches up to 600 images and stops at the first that qualifies. The last sample therefore
  // tells whether a descent was found or the wait ran out.
  const attente = await parImage(600, descend, (oui) => oui);
  if (!attente?.at(-1)) return null;
  const { camera, rider } = etatVue;
  // The markers are set once, along the view at the start, and then stay fixed in the world: their
  // motion on the screen comes from the camera alone. The rider's position is read anew for each
  // image.
  const vers = camera.getWorldDirection(new Vector3());
  const reperes = REPERES_M.map((m) => camera.position.clone().addScaledVector(vers, m));
  // The order matters: indices 0 to 2 are the markers and 3 is the rider, as `pixels` expects. The
  // cloned quaternion only receives the result, which leaves the camera's own untouched.
  const images = await parImage(n, () => ({
    points: [...reperes, rider.position].map(ecran),
    visee: camera.getWorldQuaternion(camera.quaternion.clone()).toArray(),
  }));
  if (!images) return null;
  const pixels = (k: number) => {
    const { moy, pire } = aCoups(images.map((i) => i.points[k]));
    return { moy: arrondi(moy), pire: arrondi(pire) };
  };
  // A small turn moves a quaternion by half its angle in radians, which is why the report doubles
  // this before converting to degrees. A jolt of 0.001 reads as about 0.115°.
  const visee = aCoups(images.map((i) => i.visee));
  return {
    // The markers at 300, 700 and 1500 m.
    paysage20: pixels(0),
    paysage60: pixels(1),
    paysage200: pixels(2),
    lugeur: pixels(3),
    visee_deg: { moy: arrondi(2 * DEG * visee.moy, 4), pire: arrondi(2 * DEG * visee.pire, 3) },
    suitVol: hauteur.ENABLE_CAM_SUIT_VOL,
    antiSol: hauteur.ENABLE_CAM_ANTI_SOL,
  };
}

/** How much the landscape jerks on the screen in a descent. */
async function camSecousse(n = 150) {
  const m = await secousse(n);
  if (!m) {
    console.log(
      [
        '⏳ pas de descente au sol dans les 10 s — RIEN MESURÉ.',
        '   Lance la commande, puis reprends la descente :',
        '   au sol, à plus de 40 km/h, hors pause.',
      ].join('\n'),
    );
    return 'rien';
  }
  const px = ({ moy, pire }: { moy: number; pire: number }): string => `${moy} / ${pire} px`;
  tableau(
    `🎥 SECOUSSE À L'ÉCRAN — ${n} images · à-coup (moyen / pire), en PIXELS`,
    [
      ['PAYSAGE à 300 m', `: ${px(m.paysage20)}`],
      ['PAYSAGE à 700 m', `: ${px(m.paysage60)}`],
      ['PAYSAGE à 1500 m', `: ${px(m.paysage200)}`],
      ['le LUGEUR', `: ${px(m.lugeur)}   (petit = il monte AVEC le décor)`],
      ['visée caméra', `: ${m.visee_deg.moy}° / ${m.visee_deg.pire}° pire`],
      [`réglages : suitVol=${m.suitVol} · antiSol=${m.antiSol}`],
    ],
    [17],
  );
  return m;
}

async function compareLissage() {
  // Kept so that the `finally` block can put the switch back however the comparison ends, early
  // returns and errors included.
  const lissait = hauteur.ENABLE_CAM_LISSE_SOL;
  try {
    console.log('🎥 A/B de la caméra — REPRENDS LA DESCENTE, je mesure toute seule (~10 s)…');
    const avec = await secousse(150);
    if (!avec) {
      console.log('⛔ pas de descente : rien mesuré, drapeaux inchangés.');
      return;
    }
    // Switched only after the first measurement is complete; the second then waits for a descent
    // of its own.
    hauteur.ENABLE_CAM_LISSE_SOL = false;
    const sans = await secousse(150);
    if (!sans) {
      console.log('⛔ 2e moitié non mesurée (descente interrompue) — je remets tout.');
      return;
    }
    // Change from `b` to `a`: 8 px down to 6 px gives −25 %. A `b` close to zero would blow the
    // ratio up, so it prints a dash.
    const change = (a: number, b: number): string => {
      if (b <= 0.01) return '—';
      return `${a > b ? '+' : '−'}${Math.abs(Math.round(100 * (1 - a / b)))} %`;
    };
    const ligne = (nom: string, cle: 'paysage20' | 'paysage60' | 'paysage200' | 'lugeur') => {
      // Compares the worst jolts, not the means, as one hard jerk would vanish in an average over
      // 150 images.
      const [b, a] = [sans[cle].pire, avec[cle].pire];
      return [nom, `${b.toFixed(2)} px`, `${a.toFixed(2)} px`, `   ${change(a, b)}`];
    };
    tableau(
      `🎥 À-COUP PIRE À L'ÉCRAN — sans lissage  →  AVEC lissage (τ=${hauteur.CAM_LISSE_TAU} s) :`,
      [
        ligne('paysage 300 m', 'paysage20'),
        ligne('paysage 700 m', 'paysage60'),
        ligne('paysage 1500 m', 'paysage200'),
        ligne('le lugeur', 'lugeur'),
        ['visée caméra', `${sans.visee_deg.pire}°`, `${avec.visee_deg.pire}°`],
      ],
      [17, -11, -11],
    );
    return { sans, avec };
  } finally {
    hauteur.ENABLE_CAM_LISSE_SOL = lissait;
    // Read back after the restore, so the printed line shows the switches as they now stand.
    const { ENABLE_CAM_SUIT_VOL: vol, ENABLE_CAM_ANTI_SOL: sol, ENABLE_CAM_LISSE_SOL } = hauteur;
    console.log(
      `🎥 remis comme avant : suitVol=${vol} · antiSol=${sol} · lissage=${ENABLE_CAM_LISSE_SOL}`,
    );
  }
}

/**
 * The comparison under way, or null. A call made meanwhile receives this same promise; it is
 * cleared on failure too, so that a later call can start afresh.
 */
let enMesure: ReturnType<typeof compareLissage> | null = null;

/** The same with and without the smoothed ground. Two at once would each take the other's switch for the game's. */
const camAB = () =>
  (enMesure ??= compareLissage().finally(() => {
    enMesure = null;
  }));

/**
 * As with `Serrage`, an absent field leaves its setting alone. `tau` is in seconds, and both
 * numbers are raised to 0 if negative.
 */
interface Termes {
  suitVol?: boolean;
  antiSol?: boolean;
  lisse?: boolean;
  tau?: number;
  bosse?: boolean;
  bosseY?: number;
}

/** What the camera's height is made of; a record sets it. */
function cam(o: Termes = {}) {
  const h = hauteur;
  if (o.suitVol !== undefined) h.ENABLE_CAM_SUIT_VOL = o.suitVol;
  if (o.antiSol !== undefined) h.ENABLE_CAM_ANTI_SOL = o.antiSol;
  if (o.lisse !== undefined) h.ENABLE_CAM_LISSE_SOL = o.lisse;
  if (o.tau !== undefined) h.CAM_LISSE_TAU = Math.max(0, o.tau);
  if (o.bosse !== undefined) h.ENABLE_CAM_BOSSE = o.bosse;
  if (o.bosseY !== undefined) suivi.CAM_BOSSE_Y = Math.max(0, o.bosseY);
  // Built after the writes, so it reports the values really in force: a `tau` of -1 comes back as
  // 0. `bosse_ajoute_m` holds for this instant only, as it scales the height probe's current
  // reading.
  const etat = {
    suitVol: h.ENABLE_CAM_SUIT_VOL,
    antiSol: h.ENABLE_CAM_ANTI_SOL,
    lisse: h.ENABLE_CAM_LISSE_SOL,
    tau: h.CAM_LISSE_TAU,
    bosse: h.ENABLE_CAM_BOSSE,
    bosseY: suivi.CAM_BOSSE_Y,
    bosse_ajoute_m: arrondi(h.CAM_BOSSE_UP * sondeHauteur().monte),
  };
  tableau(`🎥 caméra — suitVol=${etat.suitVol} · antiSol=${etat.antiSol}`, [
    [`lissage du sol visé : ${etat.lisse ? `ON · τ = ${etat.tau} s` : 'OFF'}`],
    [
      `⛰️ surélévation de bosse : ${etat.bosse ? 'ON' : 'OFF'} · en vol : ⛔ coupée · elle ajoute ${etat.bosse_ajoute_m} m à cet instant`,
    ],
  ]);
  return etat;
}

export const commandes = {
  camRespire: prend(champs({ dens: nombre(), back: nombre(), fov: nombre(), on: oui }), camRespire),
  camAnticipation: prend(oui, camAnticipation),
  camSol: prend(rien, camSol),
  camSecousse: prend(entier(1, 3600, 'des images'), camSecousse),
  camAB: prend(rien, camAB),
  cam: prend(
    champs({ suitVol: oui, antiSol: oui, lisse: oui, tau: nombre(), bosse: oui, bosseY: nombre() }),
    cam,
  ),
} satisfies Commandes;
