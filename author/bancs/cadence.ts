// Why does the ride look jerky where the ground is smooth? Is it the clock, the picture, or something
// that still moves in a pause?
import { type Object3D, Quaternion, Vector3 } from 'three';
import { arrondi } from '../../commun/calcul';
import { crMsg } from '../../commun/message';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { hJeuU } from '../../ride/appuis/sol-jouable';
import { etatLugeur } from '../../ride/lugeur/lugeur';
import { contexteConsole } from '../contexte-console';
import { type Commandes, entier, mot, oui, prend, rien } from '../prend';
import { aCoups } from './camera';
import { mediane, parImage, quantile } from './mesures';

/**
 * Counted in images, not seconds: 150 of them last 2.5 s at 60 Hz, but about 1 s at 144 Hz.
 */
const IMAGES = 150;

/** Images are no longer timed one by one: the journal of images does it better. */
function saccades() {
  console.log(
    '🔬 mouchard des saccades : RIEN n’est enregistré — __M.images(true), descends, puis __M.images()',
  );
  return { actif: false };
}

/** How abruptly a series changes its pace. */
export function brutalite(serie: readonly number[]) {
  // Second difference: v is serie[i + 2], two places ahead of serie[i], so a steady pace gives 0
  // whatever its speed. For 0, 0, 3, 3 the steps are 0, 3, 0 and the answer holds 3 twice, once
  // for the start and once for the stop. It takes three values to get one difference.
  const b = serie.slice(2).map((v, i) => Math.abs(v - 2 * serie[i + 1] + serie[i]));
  return { med: mediane(b), p95: quantile(b, 0.95), max: quantile(b, 1) };
}

/** Does the rider tremble on the screen, and who makes him: himself, the camera or the ground? */
async function tremble() {
  const p = new Vector3();
  const lus = await parImage(IMAGES, () => {
    const { rider, camera } = etatVue;
    rider.getWorldPosition(p);
    // Has to be read before project, which overwrites p with screen coordinates.
    const lugeur = 100 * p.y;
    // Projected heights run from -1 to 1, so half the window's height turns them into pixels; the
    // other three are in centimetres. The four are read in the same callback, so they can be
    // compared image by image.
    return {
      ecran: -p.project(camera).y * innerHeight * 0.5,
      lugeur,
      camera: 100 * camera.position.y,
      sol: 100 * hJeuU(etatLuge.rx, etatLuge.rz),
    };
  });
  if (!lus) return 'rien';
  const serie = (nom: keyof (typeof lus)[number]) => {
    const { med, p95, max } = brutalite(lus.map((l) => l[nom]));
    return { med: arrondi(med), p95: arrondi(p95), max: arrondi(max) };
  };
  const r = {
    ecran: serie('ecran'),
    lugeur: serie('lugeur'),
    camera: serie('camera'),
    sol: serie('sol'),
  };
  const dit = (nom: string, b: typeof r.ecran, unite: string, max: number): string =>
    `${nom.padEnd(11)}${b.med.toFixed(2)} / ${b.p95.toFixed(2)} / ${b.max.toFixed(max)} ${unite}`;
  const lignes = (max: number, marge: string): string[] =>
    [
      dit('lugeur', r.lugeur, 'cm', max),
      dit('caméra', r.camera, 'cm', max),
      dit('sol', r.sol, 'cm', max),
    ].map((l) => marge + l);
  console.log([`👁️ ${dit("à l'écran", r.ecran, 'px', 2)}`, ...lignes(2, '   ')].join('\n'));
  crMsg(
    [
      `👁️ brutalité (méd / p95 / pire) sur ${IMAGES} images`,
      dit("À L'ÉCRAN", r.ecran, 'px', 1),
      ...lignes(1, ''),
    ].join('\n'),
    16_000,
  );
  return r;
}

interface Tic {
  /** Milliseconds of the wall clock, and those that the game counted for the image. */
  t: number;
  /**
   * Comes from etatVue.dtImg, which is in seconds, hence the factor 1000 where it is filled in.
   */
  jeu: number;
  pas: number;
  cale: boolean;
}

/**
 * The order of the tests matters: one image above 60 ms is named first, even when the clock has
 * switched too. With 61 ms and 9 switches the answer is the long image; with 20 ms and 3 switches
 * it is the switching.
 */
export function verdictHorloge(hz: number, pire: number, bascules: number, cale: number): string {
  if (pire > 60) {
    return `⚠️ une image a duré ${pire.toFixed(0)} ms — c’est un à-coup, pas une cadence. Regarde la ligne « charge ».`;
  }
  if (bascules > 2) {
    return '⚠️ le calage bascule : l’interpolation s’allume et s’éteint — c’est un bond à chaque bascule';
  }
  return hz > 70 && cale > 0.9
    ? 'écran rapide et calage stable : l’horloge n’est pas en cause'
    : 'horloge stable';
}

function charge() {
  const { renderer, scene } = etatVue;
  let objets = 0;
  // traverse also visits hidden objects and the scene itself, so this is the size of the graph and
  // not what gets drawn.
  scene.traverse(() => void objets++);
  const info = renderer?.info;
  return {
    appels: info?.render.calls ?? 0,
    Mtri: arrondi((info?.render.triangles ?? 0) / 1e6),
    geo: info?.memory.geometries ?? 0,
    tex: info?.memory.textures ?? 0,
    prog: info?.programs?.length ?? '?',
    objets,
  };
}

/** Are images even, and does the game count their time as the screen does? */
async function horloge() {
  const lus = await parImage(
    IMAGES,
    (): Tic => ({
      t: performance.now(),
      jeu: 1000 * etatVue.dtImg,
      pas: etatVue.pasImgCur,
      cale: contexteConsole.cadence.cale,
    }),
  );
  if (!lus) return 'rien';
  // The first image has no earlier one to be timed against. After the cut, tics[i] follows lus[i],
  // which is what the next line relies on.
  const tics = lus.slice(1);
  const durees = tics.map(({ t }, i) => t - lus[i].t);
  const md = mediane(durees);
  // Taken from the median, so a few long images don't lower the rate: 16.67 ms gives 60 Hz. The
  // longest one is told apart, as pire.
  const hz = 1000 / md;
  const pire = Math.max(...durees);
  const gigue = quantile(durees, 0.99) - Math.min(...durees);
  // Counts changes in both directions, so going off and on again makes two. The first tic has no
  // neighbour in tics and is skipped.
  const bascules = tics.filter(({ cale }, i) => i > 0 && cale !== tics[i - 1].cale).length;
  const cale = tics.filter((tic) => tic.cale).length / tics.length;
  const pas = tics.map((tic) => tic.pas);
  const [min, max] = [Math.min(...pas), Math.max(...pas)];
  const c = charge();
  const verdict = verdictHorloge(hz, pire, bascules, cale);
  console.log(
    [
      `🕐 écran ~${hz.toFixed(1)} Hz (image médiane ${md.toFixed(2)} ms, écart min→p99 ${gigue.toFixed(2)} ms)`,
      `   pas de simulation par image : ${min.toFixed(2)} → ${max.toFixed(2)} · calé ${Math.round(100 * cale)} % du temps · BASCULES du calage : ${bascules} sur ${tics.length} images · irrégularité ${contexteConsole.cadence.gigue.toFixed(3)} pas (on cale sous ${contexteConsole.CALE_GIGUE_MAX})`,
      `   charge : ${c.appels} appels de dessin · ${c.Mtri} M triangles · ${c.geo} géométries · ${c.tex} textures · ${c.prog} nuanceurs · ${c.objets} objets`,
      `   pire image : ${pire.toFixed(2)} ms`,
      `   → ${verdict}`,
    ].join('\n'),
  );
  const mdj = mediane(tics.map((tic) => tic.jeu));
  // Positive when the game counts more time for an image than the screen took: 17.17 ms against
  // 16.67 ms is +0.50 ms, or 3 %.
  const e = mdj - md;
  crMsg(
    [
      `🕐 horloge JEU ${mdj.toFixed(2)} ms vs ÉCRAN ${md.toFixed(2)} ms · écart ${e < 0 ? '' : '+'}${e.toFixed(2)} ms (${((100 * e) / md).toFixed(0)} %)`,
      `🕐 ${hz.toFixed(0)} Hz · pire image ${pire.toFixed(0)} ms · pas ${min.toFixed(1)}→${max.toFixed(1)} · ${bascules} bascule(s)`,
      `📈 ${c.appels} appels · ${c.Mtri} M tri · ${c.geo} géo · ${c.tex} tex · ${c.objets} objets`,
      verdict,
    ].join('\n'),
    14_000,
  );
  // The count of programs can be '?', and stays out of the numbers that are returned.
  const { prog, ...compte } = c;
  return {
    hz: arrondi(hz, 1),
    pire_ms: Math.round(pire),
    pas_min: arrondi(min),
    pas_max: arrondi(max),
    cale_pct: Math.round(100 * cale),
    bascules,
    ...compte,
  };
}

const nomDe = (o: Object3D): string => o.name || o.type || '?';

/**
 * The root comes first, then its descendants, parents before their children. trembleQuoi cuts this
 * list, so the order decides which pieces it keeps.
 */
function pieces(racine: Object3D): Object3D[] {
  const trouvees: Object3D[] = [];
  racine.traverse((o) => void trouvees.push(o));
  return trouvees;
}

/** Does anything of the rider or the camera still move? Ask it in a pause. */
async function fige() {
  const n = 120;
  const suivies = [...pieces(etatVue.rider), etatVue.camera];
  // Lowest and highest corner of the box each piece stays in. They start inside out, so the first
  // position read sets both.
  const bornes = suivies.map(() => [
    new Vector3().setScalar(Number.POSITIVE_INFINITY),
    new Vector3().setScalar(Number.NEGATIVE_INFINITY),
  ]);
  const p = new Vector3();
  const lus = await parImage(n, () => {
    suivies.forEach((o, i) => {
      // Reads the matrix as it was last computed, without updating it. Only the position counts: a
      // piece that turns about its own origin shows nothing here.
      p.setFromMatrixPosition(o.matrixWorld);
      bornes[i][0].min(p);
      bornes[i][1].max(p);
    });
  });
  if (!lus) return 'rien';
  const amplitudes = suivies
    .map((o, i) => {
      // sub writes into the upper corner, so bornes can't be used again after this. The longest
      // side of the box is kept, in millimetres.
      const { x, y, z } = bornes[i][1].sub(bornes[i][0]);
      return { nom: nomDe(o), mm: 1000 * Math.max(x, y, z) };
    })
    .sort((a, b) => b.mm - a.mm);
  // A drift of 0.05 mm or less counts as standing still. The console still lists the six largest
  // amplitudes, whether or not they pass.
  const bougent = amplitudes.filter((a) => a.mm > 0.05);
  const six = amplitudes.slice(0, 6);
  const enPause = etatJeu.paused ? '' : ' (⚠️ le jeu n’est pas en pause)';
  console.log(
    [
      `⏸️ ${suivies.length} pièces suivies sur ${n} images · ${bougent.length} qui bougent${enPause} :`,
      ...six.map((a) => `   ${a.mm.toFixed(2).padStart(8)} mm · ${a.nom}`),
    ].join('\n'),
  );
  const dites = bougent.slice(0, 6).map((a) => `${a.mm.toFixed(1)} mm · ${a.nom}`);
  crMsg(
    dites.length
      ? [`⏸️ ça bouge${enPause} :`, ...dites.slice(0, 4)].join('\n')
      : '⏸️ rien ne bouge (tout à 0 mm)',
    10_000,
  );
  return dites.join(' · ') || 'RIEN NE BOUGE';
}

/** Degrees for the length of a small difference of two unit quaternions. */
const DEG_Q = 114.59;
/**
 * Pieces beyond the first 48 in traversal order aren't measured, and the report doesn't mention
 * them.
 */
const PIECES_MAX = 48;

/** Where a piece was in the world: x, y, z, then its turn as a quaternion. */
type Pose = number[];

/** How abruptly a piece moves and turns. */
export function tremblement(poses: readonly Pose[]) {
  // Place and turn are measured apart because their units differ. The turns must have come through
  // suite, or a change of sign would count as a jolt.
  const p = aCoups(poses.map((pose) => pose.slice(0, 3)));
  const q = aCoups(poses.map((pose) => pose.slice(3)));
  // A small turn moves a unit quaternion by half its angle in radians, so a length of 0.001 comes
  // out as about 0.115°.
  return {
    pos_moy_mm: arrondi(1000 * p.moy, 3),
    pos_pire_mm: arrondi(1000 * p.pire),
    rot_moy_deg: arrondi(DEG_Q * q.moy, 4),
    rot_pire_deg: arrondi(DEG_Q * q.pire, 3),
  };
}

/** A turn has two quaternions: without the one nearer to the last, a piece would seem to leap. */
export function suite(avant: Pose | undefined, p: Vector3, q: Quaternion): Pose {
  const tour = q.toArray();
  // Dot product with the last turn; below zero, the opposite quaternion is the nearer one. Without
  // a last pose each number is multiplied by itself, the sum can't be negative, and the turn is
  // kept as it is.
  const proche = tour.reduce((somme, v, k) => somme + v * (avant?.[3 + k] ?? v), 0);
  return [...p, ...(proche < 0 ? tour.map((v) => -v) : tour)];
}

/** Which piece of the rider trembles? */
async function trembleQuoi(n = IMAGES) {
  const { rider } = etatVue;
  if (!etatLugeur.riderLuge) {
    console.log('⛔ pas de lugeur');
    return 'rien';
  }
  const suivies = pieces(rider).slice(0, PIECES_MAX);
  const poses: Pose[][] = suivies.map(() => []);
  // Reused for each piece and image; suite copies the numbers out. decompose needs somewhere to
  // put the scale, which isn't used.
  const [p, q, echelle] = [new Vector3(), new Quaternion(), new Vector3()];
  // Zero falls back to 150, and 12.7 becomes 12.
  const lus = await parImage(Math.trunc(n) || IMAGES, () => {
    // Brings parents and descendants up to date, so that the matrices decomposed below belong to
    // the same moment.
    rider.updateWorldMatrix(true, true);
    suivies.forEach((o, i) => {
      o.matrixWorld.decompose(p, q, echelle);
      poses[i].push(suite(poses[i].at(-1), p, q));
    });
  });
  if (!lus) return 'rien';
  // Worst first, with 10 mm weighing as much as 0.1°: a piece at 0.05° and 10 mm scores 0.15 and
  // comes before one at 0.12° that stays in place.
  const r = suivies
    .map((o, i) => ({
      nom: nomDe(o) + (o === rider ? ' (racine)' : ''),
      ...tremblement(poses[i]),
    }))
    .sort(
      (a, b) => b.rot_pire_deg + 0.01 * b.pos_pire_mm - (a.rot_pire_deg + 0.01 * a.pos_pire_mm),
    );
  const { paused } = etatJeu;
  // Counted over all measured pieces, though ten are printed and twelve returned.
  const m = r.filter((o) => o.rot_pire_deg > 0.001 || o.pos_pire_mm > 0.01).length;
  console.log(
    [
      `👁️ QUI TREMBLE — ${r.length} pièces du lugeur, ${lus.length} images${paused ? ' · EN PAUSE (tout devrait être à zéro)' : ' · en marche'}`,
      ...r
        .slice(0, 10)
        .map(
          (o) =>
            `   ${o.nom.padEnd(26)} rot ${o.rot_moy_deg}° moy / ${o.rot_pire_deg}° pire  ·  pos ${o.pos_moy_mm} mm moy / ${o.pos_pire_mm} mm pire`,
        ),
      `   → ${m} pièce(s) bougent${paused && m > 0 ? "  ⛔ EN PAUSE : C'EST LE DÉFAUT" : ''}`,
    ].join('\n'),
  );
  return r.slice(0, 12);
}

/** Sum of the differences of red, green and blue, out of 765, from which a pixel has changed. */
const PIXEL_CHANGE = 12;
const COLONNES = 16;
const RANGS = 9;

/** What changes between pictures of one size, as RGBA bytes, each against the one before. */
export function comparePixels(W: number, H: number) {
  const carte = new Array<number>(COLONNES * RANGS).fill(0);
  // The box starts inside out, and the first changed pixel closes it on itself. carte is the very
  // array that compare fills, so r stays current after each call.
  const r = { total: 0, pire: 0, ecart_max: 0, x0: W, y0: H, x1: 0, y1: 0, carte };
  const compare = (a: Uint8ClampedArray, b: Uint8ClampedArray): void => {
    let n = 0;
    // Four bytes a pixel; the alpha byte is left out of the difference.
    for (let i = 0; i < b.length; i += 4) {
      const d =
        Math.abs(b[i] - a[i]) + Math.abs(b[i + 1] - a[i + 1]) + Math.abs(b[i + 2] - a[i + 2]);
      // Taken before the threshold, so ecart_max also tells how strong the noise is: a difference
      // of 12 shows up here while total stays 0.
      if (d > r.ecart_max) r.ecart_max = d;
      if (d <= PIXEL_CHANGE) continue;
      n++;
      const x = (i / 4) % W;
      const y = Math.floor(i / 4 / W);
      r.x0 = Math.min(r.x0, x);
      r.x1 = Math.max(r.x1, x);
      r.y0 = Math.min(r.y0, y);
      r.y1 = Math.max(r.y1, y);
      // Row by row, 16 cells to a row. In 1920 × 1080, pixel (960, 540) is in row 4 and column 8,
      // so cell 72. x stays below W and y below H, which keeps the index inside the array.
      carte[Math.floor((y * RANGS) / H) * COLONNES + Math.floor((x * COLONNES) / W)]++;
    }
    r.total += n;
    r.pire = Math.max(r.pire, n);
  };
  return { r, compare };
}

function dessineCarte(carte: readonly number[]): string[] {
  const max = Math.max(...carte);
  // Signs are relative to the busiest cell, so two maps can't be compared by them. With a maximum
  // of 200, cells under 30 get the faint dot, those under 100 the middle shade, the rest the full
  // block.
  const signe = (n: number): string => {
    if (n === 0) return '.';
    return n < 0.15 * max ? '·' : n < 0.5 * max ? '▒' : '█';
  };
  return Array.from(
    { length: RANGS },
    (_, y) =>
      `   ${carte
        .slice(COLONNES * y, COLONNES * (y + 1))
        .map(signe)
        .join('')}`,
  );
}

/** Does the picture itself flicker when the same scene is drawn again and again? */
function trembleRendu(n = 8) {
  const { renderer, scene, camera } = etatVue;
  if (!renderer) return 'rien';
  // At least three images, which makes two comparisons; 0 falls back to 8.
  const N = Math.max(3, Math.trunc(n) || 8);
  // Size of the canvas in its own pixels, which may differ from its size on the page.
  const { width: W, height: H } = renderer.domElement;
  const { r, compare } = comparePixels(W, H);
  try {
    const toile = new OffscreenCanvas(W, H).getContext('2d', { willReadFrequently: true })!;
    let avant: Uint8ClampedArray | undefined;
    for (let i = 0; i < N; i++) {
      renderer.render(scene, camera);
      // Copied right after the render, in the same task: a WebGL canvas may lose its content once
      // the browser has shown it. The loop never waits, so no image of the game slips in between.
      toile.drawImage(renderer.domElement, 0, 0);
      const { data } = toile.getImageData(0, 0, W, H);
      if (avant) compare(avant, data);
      // getImageData returns new bytes on each call, so the next image doesn't overwrite these.
      avant = data;
    }
  } catch (e) {
    console.log(`⛔ lecture des pixels impossible : ${(e as Error).message}`);
    return 'rien';
  }
  // N images make N - 1 comparisons: 8 images are averaged over 7.
  const moyenne = r.total / (N - 1);
  const pct = (100 * moyenne) / (W * H);
  const part = (v: number, sur: number): number => Math.round((100 * v) / sur);
  // In percent of the canvas. When no pixel has changed, the box is still inside out and reads 100
  // to 0; the console leaves it out then, but the answer carries it.
  const zone = {
    x0: part(r.x0, W),
    y0: part(r.y0, H),
    x1: part(r.x1, W),
    y1: part(r.y1, H),
  };
  console.log(
    [
      `🖼️ TREMBLEMENT DU RENDU — ${W}×${H}, ${N} images${etatJeu.paused ? ' · EN PAUSE (zéro attendu)' : ' · en marche'}`,
      `   pixels qui changent : ${moyenne.toFixed(0)} en moyenne (${pct.toFixed(3)} %) · pire image ${r.pire} · écart max ${r.ecart_max}/765`,
      ...(r.total
        ? [
            `   zone touchée : x ${zone.x0}→${zone.x1} %  ·  y ${zone.y0}→${zone.y1} %  (0,0 = en haut à gauche)`,
            "   carte de l'écran (. rien  · faible  ▒ moyen  █ fort) :",
            ...dessineCarte(r.carte),
          ]
        : ["   ⛔ AUCUN pixel ne change — le tremblement n'est pas dans ce qui est rendu ici."]),
    ].join('\n'),
  );
  return {
    pixels_moy: Math.round(moyenne),
    pct: arrondi(pct, 3),
    pire: r.pire,
    ecart_max: r.ecart_max,
    zone,
  };
}

/**
 * The two counts of images accept 0, which stands for the default: 150 for trembleQuoi, 8 for
 * trembleRendu.
 */
export const commandes = {
  saccades: prend([[oui], [mot('on', 'off')]], saccades),
  tremble: prend(rien, tremble),
  horloge: prend(rien, horloge),
  fige: prend(rien, fige),
  trembleQuoi: prend(entier(0, 3600, 'des images'), trembleQuoi),
  // The page stands still while it draws them.
  trembleRendu: prend(entier(0, 600, 'des images'), trembleRendu),
} satisfies Commandes;
