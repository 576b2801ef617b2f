// Races: do two sleds fit through the gates, does the corridor charge what it should, and what does a
// player see when a race asks, starts and ends?
import {
  type BufferGeometry,
  Color,
  type InstancedMesh,
  Matrix4,
  type Mesh,
  type MeshBasicMaterial,
  SRGBColorSpace,
  Vector3,
} from 'three';
import { actx, audioCtx, masterGain } from '../../../audio/audio-jeu';
import { arrondi } from '../../../commun/calcul';
import { wX, wZ } from '../../../commun/coordonnees';
import { muet } from '../../../commun/muet';
import { confettisRecord } from '../../../effects/particules/confettis';
import { type Course, etatDescente, type Porte } from '../../../etat/etat-descente';
import { etatJeu } from '../../../etat/etat-jeu';
import { etatLuge, LUGE_SEAT_HALFW, PAS_S, VITESSE_MS } from '../../../etat/etat-luge';
import { editObjects } from '../../../etat/etat-objets';
import { etatVue } from '../../../etat/etat-vue';
import { WIND_DIR } from '../../../etat/vent';
import { formateTemps, nomCourse, PORTE_LARGEUR, porteCourse } from '../../../modes/courses/course';
import {
  crSolReel,
  peintureOrange,
  reglages as reglagesBandes,
} from '../../../modes/courses/course-bandes';
import {
  coursePenalise,
  crCouloir,
  crDehorsT,
  crMsCourse,
  horlogeCoursePas,
  horsTraceMaj,
  reglages as reglagesChrono,
} from '../../../modes/courses/course-chrono';
import { sortieCourse } from '../../../modes/courses/course-couloir';
import {
  crDrapeauxVent,
  crVentCap,
  crVentU,
  reglages as reglagesVent,
} from '../../../modes/courses/course-drapeaux';
import { crNomMaj } from '../../../modes/courses/course-jeu';
import { PEINTURE } from '../../../modes/courses/course-peinture';
import { crVisible, etatMarques } from '../../../modes/courses/courses-chargement';
import {
  closeRaceAgain,
  courseRefusee,
  crFinTexte,
  crRefus,
  openDescenteStart,
  openRaceAgain,
  openRaceStart,
  raceAgainActivate,
  raMove,
} from '../../../modes/courses/dialogue-course';
import { portesSlalomCourse } from '../../../modes/courses/slalom-courses';
import { slalomReleve } from '../../../modes/courses/slalom-jeu';
import { DEPART_AMONT_M } from '../../../modes/descentes/depart-pose';
import { gelPendantEncre } from '../../../modes/descentes/encre';
import { carteCoursesListe, voyageVers } from '../../../modes/descentes/voyages';
import {
  CR_RETOUR_S,
  crDecompte,
  decompteFini,
  hauteurDecompte,
} from '../../../modes/hors-jeu/decompte';
import { medCle } from '../../../modes/progres/medailles';
import { medLecture } from '../../../modes/progres/medailles-jeu';
import { records } from '../../../modes/progres/records';
import { FANT_STRIDE } from '../../../modes/progres/temps';
import { pourChaqueMesh } from '../../../ride/modeles/models';
import { coche } from '../../bancs/collisions';
import { essaie, photo } from '../../bancs/essai';
import { type Commandes, entier, mot, nombre, nul, prend, rien, soit, texte } from '../../prend';

/**
 * An index outside the list gives undefined, so callers test the result before they use it.
 */
const course = (i: number): Course | undefined => etatDescente.COURSES[i];
const DEG = 180 / Math.PI;

// ---- gates ----

/** Height under which a gate must be free, and how far from its line its posts may stand, in metres. */
const LIBRE = { haut: 2.2, axe: 12 };

/**
 * Scratch objects shared by the measurements below. Each corner and each instance overwrites them,
 * so a callback must read its numbers at once and never keep the vector.
 */
const _p = new Vector3();
const _m = new Matrix4();

/** Shows `voit` the corners of all flags: those of the finishes, and those placed at the starts. */
function chaqueCoin(voit: (p: Vector3) => void): void {
  // Walks the vertices of one geometry and moves each into world space through `place`, so shared
  // geometry gives different corners for each flag that uses it.
  const coins = ({ attributes: { position } }: BufferGeometry, place: Matrix4): void => {
    for (let i = 0; i < position.count; i++)
      voit(_p.fromBufferAttribute(position, i).applyMatrix4(place));
  };
  // All finish masts are instances of one mesh. If the scene has none, the count falls back to 0
  // and the loop is skipped, which is what makes the `!` inside it hold.
  const mats = etatVue.scene.getObjectByName('drapeaux-mats') as InstancedMesh | undefined;
  for (let i = 0; i < (mats?.count ?? 0); i++) {
    // The instance matrix is used as the place in the world, which is right as long as the mesh
    // itself is not moved, turned or scaled.
    mats!.getMatrixAt(i, _m);
    coins(mats!.geometry, _m);
  }
  // Flags placed at the starts are ordinary objects, recognised by their type. Their world
  // matrices are brought up to date first, parents and children included, because three.js
  // otherwise refreshes them at render time and a flag just moved would be measured at its old
  // place.
  for (const { type, root } of editObjects) {
    if (!/drapeau-plume/i.test(type)) continue;
    root.updateWorldMatrix(true, true);
    pourChaqueMesh(root, ({ geometry, matrixWorld }: Mesh) => coins(geometry, matrixWorld));
  }
}

/** Metres between what stands left and right of a gate; null where nothing does. */
function ouverture({ x, z, dx, dz }: Porte): number | null {
  // Heights are compared with the ground at the middle of the gate, not with the ground under each
  // post.
  const sol = crSolReel(x, z);
  // Both sides start at infinity and close in on the nearest corner, so the result is the
  // narrowest free gap and not the distance between the middles of the posts.
  let [gauche, droite] = [-Infinity, Infinity];
  chaqueCoin((p) => {
    // Cloth or a banner above 2.2 m does not narrow the passage, so its corners are left out.
    if (p.y > sol + LIBRE.haut) return;
    // The dot product with the gate's direction gives the distance before or behind its line. It
    // is in metres only if (dx, dz) has length 1.
    if (Math.abs((p.x - x) * dx + (p.z - z) * dz) > LIBRE.axe) return;
    // The cross product gives the signed distance sideways. With direction (1, 0), a corner at z −
    // 3 gives −3 and goes left, one at z + 2.5 gives 2.5 and goes right: the opening is 5.5 m.
    const l = (p.z - z) * dx - (p.x - x) * dz;
    // Flags further than two gate widths to the side are taken to belong to something else, such
    // as a neighbouring gate.
    if (Math.abs(l) > 2 * PORTE_LARGEUR) return;
    if (l < 0) gauche = Math.max(gauche, l);
    else droite = Math.min(droite, l);
  });
  // One empty side is enough to make the difference infinite, and then the answer is null. A
  // single post is no opening.
  return Number.isFinite(droite - gauche) ? droite - gauche : null;
}

/**
 * Turns the opening of one end of a race into a line of text. Null is reported apart, so that
 * missing flags do not read as a gate that is too narrow.
 */
function mesurePorte(c: Course, bout: 'depart' | 'arrivee'): string {
  const m = ouverture(porteCourse(c, bout));
  if (m === null) return `${bout} : rien de mesurable`;
  // LUGE_SEAT_HALFW is half a sled, so two sleds side by side take four of them. At 0.4 m that
  // would be 1.6 m, and a gate of 4 m would leave a margin of 2.4 m.
  const deux = 4 * LUGE_SEAT_HALFW;
  const marge = m - deux;
  const juge = marge >= 0 ? '✅' : '⛔ DEUX LUGES NE PASSENT PAS';
  return `${bout} : ${m.toFixed(2)} m libres entre les mâts = 2 luges de front + ${marge.toFixed(2)} m de marge ${juge}`;
}

/**
 * Reads the labels from the page itself, so the probe reports what the player would see and not
 * what the code meant to write.
 */
const boutons = (): string =>
  [...document.querySelectorAll('#raceAgain .qcbtn')].map((b) => b.textContent).join(' | ');

/** Lets race 0 ask, says no to it, and opens its end. What a yes does moves the player: `crDepose`. */
function essaiDialogue(): string[] {
  // A window that is already open belongs to the player. Going on would answer it for them and
  // close it.
  if (etatJeu.raOpen) return ["   dialogue : déjà ouvert, rien d'essayé"];
  const remet = photo(etatJeu);
  // The refusals live in a map of their own, outside the photo of etatJeu, so the entry of race 0
  // is remembered by hand.
  const refus = crRefus.get(0);
  try {
    return essaie(() => {
      openRaceStart(0);
      const titre = document.getElementById('raTemps')?.textContent ?? '';
      const t1 = `   DÉPART : « ${titre} » · boutons [${boutons()}] · pause=${etatJeu.paused}`;
      // Moves the choice one button to the right and presses it, which is the "no" of the start
      // window. If the order of the buttons changes, this step has to follow.
      raMove(1, 0);
      raceAgainActivate();
      const t2 =
        `  après NON : fermée=${!etatJeu.raOpen} · armée=${etatDescente.crArme === 0 ? 'OUI ⛔' : 'non ✅'}` +
        ` · refus noté=${coche(courseRefusee(0))}`;
      // The same window serves start and finish. Opening the finish right after a start shows
      // whether the labels were swapped back, which the word "refait" proves.
      openRaceAgain(0, ['test'], 60_000);
      const b = boutons();
      const t3 = `   ARRIVÉE : boutons [${b}] ${/refait/.test(b) ? '✅ ses libellés sont revenus' : '⛔ elle a gardé ceux du départ'}`;
      closeRaceAgain();
      return [t1, t2, t3];
    });
  } finally {
    // Runs even if a step above throws. An undefined refusal means there was no entry, so it is
    // deleted: storing undefined would leave a key that did not exist before.
    remet();
    if (refus === undefined) crRefus.delete(0);
    else crRefus.set(0, refus);
  }
}

/** How the flags stand in the wind, as they are drawn. */
function essaiVent(): string[] {
  const etoffes = etatVue.scene.getObjectByName('drapeaux-etoffes') as InstancedMesh | undefined;
  if (!etoffes) return ['   🏳️ LE TISSU : ⛔ AUCUNE ondulation greffée — le pavillon est FIGÉ'];
  // The two wind values are shared with the drawn flags, so they are photographed before the half
  // second of wind and put back after it. The player sees no jump.
  const remets = [crVentU, crVentCap].map(photo);
  const avant = crVentCap.value;
  crDrapeauxVent(0.5);
  // How far the heading turned during that half second, in degrees.
  const hampe = (crVentCap.value - avant) * DEG;
  for (const remet of remets) remet();

  // `aFanion` is read per instance, while `position` belongs to the one cloth they all share.
  const { aFanion, position } = etoffes.geometry.attributes;
  const caps = new Set<string>();
  let n = 0;
  for (let i = 0; i < etoffes.count; i++) {
    // Those of a slalom show their gate, not the wind.
    if (!aFanion.getY(i)) continue;
    etoffes.getMatrixAt(i, _m);
    // The first column of the matrix is the flag's own x axis after turning, so this angle is its
    // heading. A quarter turn puts the axis on −z and gives 1.5708. Four decimals make equal
    // headings fall together in the set despite rounding noise.
    caps.add(Math.atan2(-_m.elements[2], _m.elements[0]).toFixed(4));
    n++;
  }
  // Counts the different x positions of the vertices, that is the columns across which the cloth
  // can bend.
  const rangs = new Set(
    Array.from({ length: position.count }, (_, i) => position.getX(i).toFixed(4)),
  );
  // The box is read as it stands, so it must have been computed before this runs.
  const { min, max } = etoffes.geometry.boundingBox!;
  const long = max.x - min.x;
  const ampl = long * reglagesVent.CR_VENT_AMPL;
  // Columns available to draw one wave. 24 columns for 2 waves give 12, enough for a fold; for 6
  // waves they give 4, below the limit of 6. The floor of 0.001 avoids a division by zero when the
  // waves are set to 0.
  const parVague = rangs.size / Math.max(0.001, reglagesVent.CR_VENT_ONDES);
  // Uses the same sign convention as the headings above, so the two angles can be compared.
  const vent = Math.round(Math.atan2(-WIND_DIR.z, WIND_DIR.x) * DEG);
  return [
    `   🌬️ ${n} drapeaux · tous au MÊME cap de vent : ${caps.size === 1 ? 'oui ✅' : `NON ⛔ ${caps.size} caps`} (vent du jeu ${vent}°) · hampe ${hampe.toFixed(2)}°/0,5 s`,
    `   🏳️ LE TISSU : pavillon de ${long.toFixed(2)} m, il bat de ±${ampl.toFixed(2)} m ${ampl > 0.12 ? '✅ visible' : '⛔ trop peu pour se voir'}`,
    `   📐 ${position.count} sommets, ${rangs.size} rangs sur la longueur → ${parVague.toFixed(1)} rangs par vague ` +
      (parVague >= 6
        ? '✅ le pli se dessine'
        : '⛔ trop grossier : la vague sera anguleuse ou invisible'),
  ];
}

/** Two sleds side by side through every gate, the question at a start, and flags in the wind. */
function portes(): void {
  const { COURSES } = etatDescente;
  if (COURSES.length === 0) {
    console.log('[courses] aucune course');
    return;
  }
  // A race under way hides the flags of the others.
  const vue = etatMarques.crVu;
  // Shows the marks of all races while the gates and the wind are measured. The former choice
  // returns right after, before the dialogue is tried.
  if (vue >= 0) crVisible(-1);
  const mesures = COURSES.map(
    (c, i) =>
      `   « ${nomCourse(c, i)} » couloir ${c.largeur} m · ${mesurePorte(c, 'depart')}  |  ${mesurePorte(c, 'arrivee')}`,
  );
  const vent = essaiVent();
  if (vue >= 0) crVisible(vue);
  // An opening that cannot be measured counts as 0 m, so with no race under way a finish without
  // flags shows up as a difference and not as a match.
  const entre = ouverture(porteCourse(COURSES[0], 'arrivee')) ?? 0;
  const chrono = porteCourse(COURSES[0], 'arrivee').largeur;
  console.log(
    [
      `🚩 ${COURSES.length} course(s) · luge = ${(2 * LUGE_SEAT_HALFW).toFixed(2)} m de large`,
      ...mesures,
      ...essaiDialogue(),
      ...vent,
      `   détection du chrono : ouverture de ${chrono.toFixed(2)} m ` +
        // Between the middles of two masts.
        (vue >= 0 || Math.abs(chrono - entre) < 0.3
          ? '✅ la même que les drapeaux'
          : '⛔ ELLE DIFFÈRE DES DRAPEAUX') +
        ` · couloir de la course inchangé à ${COURSES[0].largeur} m`,
    ].join('\n'),
  );
}

/** The name over a finish as the game has painted it, and against night and snow. */
function pancarte(nom = nomCourse(course(0), 0)) {
  const mesh = etatVue.scene.getObjectByName('pancartes-courses') as Mesh | undefined;
  const { COURSES } = etatDescente;
  // Names need not be unique: the first race that bears this one is taken.
  const i = COURSES.findIndex((c, k) => nomCourse(c, k) === nom);
  // The painted names share one image, so a mesh without a texture has nothing to copy.
  const image = (mesh?.material as { map?: { image?: HTMLCanvasElement } })?.map?.image;
  if (!mesh || !image || i < 0) {
    console.log('[pancarte] rien à dessiner');
    return null;
  }
  const { position, uv } = mesh.geometry.attributes;
  // The image holds one row per race, and each race owns four vertices. The u of the second is
  // where its name ends. At u = 0.5 an image of 1024 × 256 px for 4 races gives a strip of 512 ×
  // 64 px.
  const [w, h] = [Math.round(uv.getX(4 * i + 1) * image.width), image.height / COURSES.length];
  // Makes a new vector each time, because two corners are compared in one expression and a shared
  // one would give a distance of 0.
  const coin = (k: number): Vector3 => new Vector3().fromBufferAttribute(position, 4 * i + k);
  // Repeats the strip once per background, one below the other. A null background is left
  // transparent.
  const dessine = (fonds: readonly (string | null)[]): string => {
    const toile = document.createElement('canvas');
    toile.width = w;
    toile.height = h * fonds.length;
    const g = toile.getContext('2d')!;
    fonds.forEach((fond, k) => {
      if (fond) {
        g.fillStyle = fond;
        g.fillRect(0, k * h, w, h);
      }
      // Copies row `i` of the image, counted from the top, into row `k` of the canvas. The fill
      // has to come first or it would cover the name.
      g.drawImage(image, 0, i * h, w, h, 0, k * h, w, h);
    });
    return toile.toDataURL('image/png');
  };
  // Corner 1 lies along the width from corner 0 and corner 2 along the height, so these are the
  // panel's real sizes in metres.
  const [large, haut] = [coin(0).distanceTo(coin(1)), coin(0).distanceTo(coin(2))];
  console.log(
    `[pancarte] « ${nom} » · image ${w}×${h} px · panneau ${large.toFixed(2)} × ${haut.toFixed(2)} m`,
  );
  return { seule: dessine([null]), apercu: dessine(['#0d1a2b', '#dfe8f5']) };
}

// ---- the start, filmed ----

interface Film {
  course: string;
  amont_demande_m: number;
  images: object[];
  /**
   * Stays absent while the film runs, which tells a reader that it is not finished.
   */
  verdict?: string;
}

/**
 * Kept outside the call, because the film goes on after crDepose has answered and "voir" reads it
 * later, even half done.
 */
let _crDepFilm: Film | null = null;
/**
 * Does nothing until a first film replaces it, so it can be called without a test.
 */
let arreteFilm = (): void => {};

/**
 * Travels to race `i` as the map does, and films whether the sled waits before its gate for as long as
 * the ink hides it. "voir" gives the film.
 */
function crDepose(i?: number | 'voir') {
  if (i === 'voir') return _crDepFilm;
  // No argument, or one that is no number, means race 0.
  const k = Math.trunc(Number(i)) || 0;
  const c = course(k);
  if (!c) return `aucune course ${k} (il y en a ${etatDescente.COURSES.length})`;
  // Stops the timer of an earlier film, which would otherwise go on taking pictures beside the new
  // one.
  arreteFilm();
  const film: Film = { course: nomCourse(c, k), amont_demande_m: DEPART_AMONT_M, images: [] };
  _crDepFilm = film;
  const t0 = performance.now();
  // Once set it stays set: a single picture past the gate under the ink decides the verdict, even
  // if the sled is back before it at the end.
  let passee = false;
  const note = (quand: string): void => {
    const [x, z] = [wX(etatLuge.rx), wZ(etatLuge.rz)];
    // Signed distance from the start along the race's direction, negative uphill of the gate. A
    // start at x = 100 with direction (1, 0) and a sled at x = 94 give −6.
    const signe = (x - c.depart[0]) * c.dirD[0] + (z - c.depart[1]) * c.dirD[1];
    const plumes = editObjects
      .filter(({ type }) => /drapeau-plume/i.test(type))
      .map(({ u, v }) => Math.hypot(wX(u) - x, wZ(v) - z));
    const gel = gelPendantEncre();
    // Before the ink is full the sled is still where the travel began.
    passee ||= posee && gel && signe >= 0;
    film.images.push({
      quand,
      t_ms: Math.round(performance.now() - t0),
      signe_m: arrondi(signe),
      plume_m: plumes.length ? arrondi(Math.min(...plumes)) : null,
      kmh: Math.round(etatLuge.s * VITESSE_MS * 3.6),
      encre: etatJeu.inkBusy,
      gel,
    });
  };
  // Must be declared before the first call of `note`, which reads it; below that call it would
  // throw a ReferenceError.
  let posee = false;
  note('avant');
  // The callback marks the moment the sled is put down. Pictures taken before it cannot count as
  // passing the gate.
  voyageVers(carteCoursesListe()[k], () => {
    posee = true;
    note('deposé (au noir)');
  });
  // A picture about every 100 ms for 3.2 s, so some thirty in all. The last one is taken before
  // the timer stops and the verdict is written.
  const minuterie = setInterval(() => {
    const fini = performance.now() - t0 > 3200;
    note(fini ? 'fin' : '…');
    if (!fini) return;
    arreteFilm();
    film.verdict = passee
      ? '⛔ la porte est franchie PENDANT le noir — la dépose ne tient pas'
      : '✅ la luge reste en amont de sa porte tant que le joueur ne voit rien';
  }, 100);
  // The timer's first tick comes after this line has run, so by then `arreteFilm` already stops
  // this timer.
  arreteFilm = () => clearInterval(minuterie);
  return 'film en cours (3,2 s) — `__M.crDepose("voir")` pour le lire';
}

// ---- the corridor ----

/** Sounds the countdown, a second every `ms`, and what follows it. */
async function bip(ms = 700) {
  const { ENABLE_CR_BIP, CR_BIP_VOL } = reglagesChrono;
  // Read before the context is woken, so the report can tell a context that was already running
  // from one this call had to resume.
  const audio_avant = actx?.state ?? 'aucun';
  try {
    await audioCtx().resume();
  } catch (e) {
    muet(e, 'course:bip');
  }
  const bips: { seconde: number; hz: number; note?: string }[] = [];
  crDecompte(0);
  // Counts down to 0 inclusive: from 5 there are six entries but five waits, 3.5 s at 700 ms. The
  // last step goes to `decompteFini` instead, and has no wait after it.
  for (let n = CR_RETOUR_S; n >= 0; n--) {
    if (n) crDecompte(n);
    else decompteFini();
    bips.push({ seconde: n, hz: hauteurDecompte(n), ...(!n && { note: 'abandon' }) });
    if (n) await new Promise((suite) => setTimeout(suite, ms));
  }
  // Both are needed for a tone to be heard. They are read after the loop, since the browser may
  // refuse the context until the player has made a gesture.
  const ouvert = !!masterGain && actx?.state === 'running';
  return {
    ...{ bips, actif: ENABLE_CR_BIP, volume: CR_BIP_VOL, audio_avant, audio_ouvert: ouvert },
    contexte: actx?.state ?? 'aucun',
    note: ouvert
      ? ''
      : "⛔ le contexte audio n'est pas ouvert : rien n'a pu sonner (il faut un geste du joueur)",
  };
}

/** Lets the countdown run from `s` seconds, and measures how long it really takes. */
async function decompte(s = CR_RETOUR_S) {
  const debut = performance.now();
  const passe = (): number => (performance.now() - debut) / 1000;
  // The time left comes from the clock and not from a count of frames, so slow frames do not
  // stretch the countdown. It can still end up to one frame late: about 17 ms at 60 Hz, which
  // `ecart_ms` shows.
  while (passe() < s) {
    crDecompte(s - passe());
    await new Promise(requestAnimationFrame);
  }
  crDecompte(0);
  const duree = passe();
  return {
    delai_annonce_s: s,
    duree_reelle_s: arrondi(duree, 3),
    ecart_ms: Math.round(1000 * (duree - s)),
    note: 'si duree_reelle s ecarte de delai_annonce, le decompte ne compte pas des secondes',
  };
}

/** Longest way outside that is tried, in seconds. */
const DEHORS_MAX_S = 600;

/** Spends `s` seconds outside the corridor and gives them back. */
function penalite(s = 3) {
  // With no race under way this is −1, and race 0 is tried. The value itself is kept to be put
  // back at the end.
  const { crEnCours: enCours } = etatDescente;
  const k = Math.max(0, enCours);
  const couloir = crCouloir[k];
  const ligne = couloir?.morceaux[0];
  if (!couloir || !ligne) return { erreur: `aucun couloir sur la course ${k}` };
  // The first two points of the corridor's first stretch: the first serves as the place inside,
  // and both give the direction to leave it.
  const [[ax, az], [bx, bz]] = ligne;
  const l = Math.hypot(bx - ax, bz - az);
  const loin = (3 * couloir.demi) / l;
  // Steps from the first point at a right angle to the line, three half widths away. From (0, 0)
  // to (10, 0) with a half width of 8, `loin` is 2.4 and the point is (0, 24).
  const [x, z] = [ax - (bz - az) * loin, az + (bx - ax) * loin];
  // Counted at 60 steps a second: 3 s make 180. There is at least one step, and the ceiling keeps
  // a huge number from blocking the page.
  const n = Math.max(1, Math.round(Math.min(DEHORS_MAX_S, s) * 60));
  const panneau = document.getElementById('crDehors');
  return essaie(() => {
    const avant = crMsCourse();
    let prix = 0;
    try {
      // Starts inside, so that time already spent outside does not enter the measure.
      horsTraceMaj(k, ax, az);
      for (let i = 0; i < n; i++) {
        horlogeCoursePas();
        horsTraceMaj(k, x, z);
      }
      const ms = crMsCourse() - avant;
      // What the clock gained beyond the steps themselves. If 180 steps are worth 3000 ms and the
      // clock moved by 4500, the price is 1500 ms.
      prix = ms - 1000 * n * PAS_S;
      // The panel is read while the sled still counts as outside. After the return to the line
      // below, it should be gone, and `eteint_au_retour` checks that.
      const affiche = panneau?.hidden === false;
      const hors_trace_s = arrondi(crDehorsT);
      const texte = panneau?.querySelector('strong')?.textContent ?? '';
      // Only a race under way shows its name.
      etatDescente.crEnCours = k;
      crNomMaj();
      const nom_affiche = document.querySelector('.crNom')?.textContent || null;
      horsTraceMaj(k, ax, az);
      const { CR_PENALITE_K } = reglagesChrono;
      return {
        ...{ actif: CR_PENALITE_K > 0, k: CR_PENALITE_K },
        ...{ course: nomCourse(course(k), k), pas_simules: n },
        dehors_s: arrondi(n * PAS_S),
        hors_trace_s,
        penalite_s: arrondi(prix / 1000),
        chrono_avec_penalite_s: arrondi(ms / 1000),
        temoin_dedans_hors_couloir_m: arrondi(sortieCourse(couloir, ax, az)),
        ...{ nom_affiche, message_affiche: affiche },
        texte,
        eteint_au_retour: panneau?.hidden !== false,
      };
    } finally {
      // Runs after a failure too. `prix` is still 0 if the steps did not finish, and then nothing
      // is taken off the clock. The name is refreshed after the race number is back, because it
      // depends on it.
      etatDescente.crEnCours = enCours;
      crNomMaj();
      coursePenalise(-prix);
      horsTraceMaj(k, ax, az);
    }
  });
}

/**
 * The corridor of the race under way, or of race `i`, at the sled or dx, dz metres from it. "penalite"
 * tries `dx` seconds outside. "essai" and "bip" show the countdown that sleeps beside that price, and
 * its tones.
 */
function couloir(i?: number | 'bip' | 'penalite' | 'essai', dx?: number, dz = 0) {
  // The second argument changes meaning with the first: milliseconds for "bip", seconds for
  // "penalite" and "essai". Left out, it falls to the default of the function called. "bip" and
  // "essai" answer with a promise.
  if (i === 'bip') return bip(dx);
  if (i === 'penalite') return penalite(dx);
  if (i === 'essai') return decompte(dx);
  const { crEnCours } = etatDescente;
  // A race given by number wins over the one under way, and with neither it is race 0. Without a
  // corridor there, the distances are null.
  const k = i ?? Math.max(0, crEnCours);
  const c = crCouloir[k];
  const [x, z] = [wX(etatLuge.rx) + (dx ?? 0), wZ(etatLuge.rz) + dz];
  return {
    courses_avec_couloir: crCouloir.filter(Boolean).length,
    course_testee: k,
    demi_largeur_m: c ? arrondi(c.demi, 1) : null,
    morceaux: c?.morceaux.length ?? 0,
    hors_couloir_m: c ? arrondi(sortieCourse(c, x, z), 1) : null,
    en_course: crEnCours >= 0,
    chrono: etatDescente.chrono,
    compte_a_rebours_s: arrondi(crDehorsT),
    delai: CR_RETOUR_S,
    bip: reglagesChrono.ENABLE_CR_BIP,
    bip_vol: reglagesChrono.CR_BIP_VOL,
    audio_pret: !!actx && !!masterGain,
  };
}

// ---- marks, questions, records ----

function montre(i: number) {
  const c = course(i);
  if (!c) return `aucune course ${i}`;
  // `crVuForce` is the lock that keeps these marks lit, and "cache" opens it again with −1.
  etatMarques.crVu = etatMarques.crVuForce = i;
  crVisible(i);
  const ligne = crCouloir[i]?.morceaux[0];
  // The middle by count of points, not by length: index 2 of 5. A race without a corridor leaves
  // it undefined, and `voir` becomes null in the answer.
  const milieu = ligne?.[Math.floor(ligne.length / 2)];
  const voir = milieu && {
    x: arrondi(milieu[0], 1),
    z: arrondi(milieu[1], 1),
    demi: arrondi(crCouloir[i]!.demi, 1),
  };
  console.log(
    `🔵 marquage de la course ${i} « ${nomCourse(c, i)} » allumé · milieu du couloir :`,
    voir,
  );
  const portes = portesSlalomCourse(c);
  const slalom = portes.length
    ? {
        ...{ portes: portes.length, premiere: portes[0], milieu: portes[portes.length >> 1] },
        etat: slalomReleve(i),
      }
    : null;
  const ruban = etatVue.scene.getObjectByName('bandes-course') as Mesh | undefined;
  // With no ribbon in the scene the colour is three.js's default, white, which the next test
  // treats as spray.
  const { color = new Color() } = (ruban?.material ?? {}) as Partial<MeshBasicMaterial>;
  // The picture of the spray brings its own colour.
  const spray = color.getHex() === 0xffffff;
  // Bytes become fractions, and naming sRGB makes the hex text give the same bytes back: 51
  // becomes 0.2 and reads 33. Without it the values would be taken as linear and come out lighter.
  const [r, g, b] = PEINTURE.map((canal) => canal / 255);
  const couleur = spray ? new Color().setRGB(r, g, b, SRGBColorSpace) : color;
  return {
    ...{ course: i, nom: nomCourse(c, i), voir: voir ?? null },
    ...{ spray, couleur: `#${couleur.getHexString()}` },
    ...{ tuile_m: reglagesBandes.COURSE_SPRAY_M, slalom },
  };
}

function lesRecords() {
  // Records and ghosts are two tables under the same race name, and a record may have no ghost. A
  // ghost is one flat list with FANT_STRIDE numbers per point: 1200 numbers at a stride of 4 would
  // be 300 points.
  const lignes = Object.entries(records.c).map(([nom, ms]) => {
    const f = records.f[nom];
    return {
      course: nom,
      record: formateTemps(ms),
      fantôme: f ? `${Math.floor(f.pts.length / FANT_STRIDE)} points` : 'aucun',
    };
  });
  if (lignes.length) console.table(lignes);
  else console.log('🏁 aucun record de course enregistré');
  return lignes;
}

/** Behind the title a window would take the keys, and nobody would see it. */
const SANS_PARTIE = '⛔ lance une partie d’abord';

/**
 * Records of the races. "voir" keeps the marks of race `i` lit until "cache"; "question", "downhill"
 * and "ferme" open and close the window; "orange" and "bleu" change the paint.
 */
function courses(quoi?: string, i = 0) {
  if ((quoi === 'question' || quoi === 'downhill') && !etatJeu.playing) return SANS_PARTIE;
  switch (quoi) {
    case 'voir':
      return montre(i);
    case 'cache':
      etatMarques.crVuForce = -1;
      // Goes back to what the game would show: the race under way, or −1 when there is none, which
      // lights the marks of all races.
      etatMarques.crVu = etatDescente.crEnCours;
      crVisible(etatDescente.crEnCours);
      return 'marquages éteints (verrou relâché)';
    case 'question':
      if (!course(i)) return `aucune course ${i}`;
      openRaceStart(i);
      return `question de la course ${i} ouverte (échap, ou __M.courses(‹ferme›) pour fermer)`;
    case 'downhill':
      openDescenteStart();
      return 'question du downhill ouverte';
    case 'ferme':
      if (etatJeu.raOpen) closeRaceAgain();
      return 'fermée';
    case 'orange':
    case 'bleu':
      peintureOrange(quoi === 'orange');
      return `rubans en ${quoi.toUpperCase()}`;
    // An unknown word ends here as well as no word at all, so the list of records is the answer to
    // both.
    default:
      return lesRecords();
  }
}

/** Shows the end of race `i` for a time and a record in ms, as a real finish does. Nothing is kept. */
function finCourse(i?: number, ms = 42_000, rec?: number | null): string {
  const k = Math.trunc(Number(i)) || 0;
  const c = course(k);
  if (!c) return `course ${i} inconnue`;
  if (!etatJeu.playing) return SANS_PARTIE;
  const nom = nomCourse(c, k);
  // Left out, `rec` means the saved record; null or 0 plays a first finish, as if there were none.
  const ancien = (rec === undefined ? records.c[nom] : rec) || 0;
  // An equal time does not beat the record: 42 000 against 42 000 gives no confetti, and the text
  // for a slower ride.
  const mieux = !ancien || ms < ancien;
  openRaceAgain(k, crFinTexte(ms, ancien, medLecture(medCle('c', nom), ms)), ms);
  if (mieux) confettisRecord();
  const dit = mieux ? (ancien ? 'record battu' : 'premier temps') : 'plus lent que le record';
  return `panneau de fin ouvert — « ${nom} » · ${dit}`;
}

/**
 * Bounds what may be typed, not what exists: the functions still test whether the race is there.
 */
const RANG = entier(0, 99, 'le rang d’une course');
/**
 * Up to one hour.
 */
const MS = nombre(1, 3.6e6, 'des millisecondes');
/** Of 0, when there is none yet. */
const RECORD = nombre(0, 3.6e6, 'un record en millisecondes');

/**
 * Ties each command to the arguments it takes, in the order of the function's parameters. Nested
 * lists are alternative forms. The 600 s of "penalite" matches DEHORS_MAX_S, so the two should
 * change together.
 */
export const commandes = {
  portes: prend(rien, portes),
  pancarte: prend(texte('le nom d’une course'), pancarte),
  crDepose: prend([[mot('voir')], [RANG]], crDepose),
  couloir: prend(
    [
      [mot('bip'), nombre(0, 10_000, 'des millisecondes')],
      [mot('penalite', 'essai'), nombre(0, 600, 'des secondes')],
      [RANG, nombre(-5000, 5000, 'dx'), nombre(-5000, 5000, 'dz')],
    ],
    couloir,
  ),
  courses: prend(
    [[mot('voir', 'question'), RANG], [mot('cache', 'downhill', 'ferme', 'orange', 'bleu')]],
    courses,
  ),
  finCourse: prend([RANG, MS, soit(RECORD, nul)], finCourse),
} satisfies Commandes;
