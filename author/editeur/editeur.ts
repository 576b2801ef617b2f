// The mountain's editor: a camera that turns around a point of the snow, and hands that place, move and
// save what stands there. The ride waits meanwhile. Loaded once an author asks for it.
import { BoxHelper } from 'three';
import { reglages as reglagesCamera } from '../../camera/camera-suivi';
import { typingInField } from '../../commandes/touches';
import { partEn } from '../../commun/cadence';
import { clampv, lerpv } from '../../commun/calcul';
import { enCarte, worldMeters } from '../../commun/coordonnees';
import { snowfall } from '../../effects/particules/chute-neige';
import { etatJeu } from '../../etat/etat-jeu';
import type { recObjet } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { aurora2Group } from '../../render/ciel/aurora';
import { reglages as reglagesBrume } from '../../render/ciel/bancs-brume';
import { applyShadowEtat } from '../../render/ombres/ombres-lune';
import { applyRenderScale } from '../../render/scene/resolution-rendu';
import { hDessine } from '../../terrain/dessin/sol-dessine';
import { hU } from '../../terrain/hauteurs/elevation';
import { ROLL_MAX, TILT_FINE, TILT_MAX, TILT_STEP } from '../../terrain/objets/pose-decor';
import { MAP_FILE } from '../../world/objets/fichier-montagne';
import { edDefaultScale } from '../../world/objets/objets-types';
import { contexteConsole } from '../contexte-console';
import { chuteSous, enLigne, type Point } from './ligne';
import {
  modelesPrets,
  montagneChargee,
  montagneReprise,
  montagneSauvee,
  montagneSuivie,
  objetBouge,
  objetPlace,
  objetRetire,
  sculpte,
} from './montagne-editee';
import { ditEditeur, fichiersMontre, type Ordre, panneauCache, panneauMontre } from './panneau';
import { edHitObject, edHitTerrain, edUV } from './visee';

/** Metres that one click reaches and raises. */
const SCULPT = { r: 60, str: 8 };
/** A release after a longer way, in pixels, ends a drag and is no click. */
const CLIC_MAX_PX = 6;
/**
 * Shrinking multiplies the scale, so without this floor repeated steps would bring it ever nearer
 * to zero: 0.105 × 0.89 gives 0.093, which is kept at 0.1.
 */
const ECHELLE_MIN = 0.1;

/** What a line is made of, one model after the other. */
interface Ligne {
  /**
   * File names without the `glb:` prefix, which `poseLigne` adds.
   */
  modeles: string[];
  /** Length of each in metres. */
  pas: number;
  /** Stands upright on a slope, and must not float at its lower end. */
  debout?: boolean;
}

/**
 * The keys double as tool names. `clic` looks them up here, and `obeit` knows them by their
 * `line:` prefix, so a new line needs that prefix too.
 */
const LIGNES: Record<string, Ligne> = {
  'line:mur': { modeles: ['Mur-a.glb', 'Mur-b.glb', 'Mur-c.glb'], pas: 2.5, debout: true },
  'line:path': {
    modeles: ['rpgpp_lt_wood_path_01a.glb', 'rpgpp_lt_wood_path_01b.glb'],
    pas: 5.2,
  },
};

/** Point that the camera turns around, its direction in radians and its distance in metres. */
const oeil = { x: 0, y: 0, z: 0, az: 0, polar: 0.85, dist: 34 };
/**
 * `chemin` adds up every move, so a drag that comes back to where it began still counts as a drag.
 */
const souris = { tenue: false, bouton: 0, x: 0, y: 0, chemin: 0 };
/**
 * Either `select`, `erase`, `sculpt`, a key of `LIGNES`, or else the type of the object that a
 * click places.
 */
let outil = 'select';
let choisi: recObjet | null = null;
let modeles: string[] = [];
/**
 * First end of a line whose second click is awaited, null otherwise.
 */
let depart: Point | null = null;
/** The mountain's file was read: what is placed now can be saved. */
let pret = false;
/** Ends when that is known: a click that comes earlier waits. */
let ouverture: Promise<void> | null = null;
let boite: BoxHelper | null = null;
/** Gives back what was put out to draw faster. */
let rallume: (() => void) | null = null;

/**
 * Does nothing once the editor is closed: a load that ends late must not bring the panel back.
 */
function refreshPanel(): void {
  if (etatJeu.editMode) panneauMontre({ outil, modeles, choisi }, obeit);
}

function choisit(rec: recObjet | null): void {
  choisi = rec;
  refreshPanel();
}

// ---- picture ----

/**
 * Puts out what costs much and hides the snow. Lights and shadows only fade: without them, every material
 * would be compiled anew.
 */
function cutEffects(): () => void {
  const { ENABLE_FOG_BANKS } = reglagesBrume;
  const { ombresLune, SHADOW_PRESET } = etatVue;
  // Only what is visible now gets on the list, so that giving back doesn't show something that was
  // hidden before.
  const vus = [aurora2Group, snowfall].filter(({ visible }) => visible);
  reglagesBrume.ENABLE_FOG_BANKS = false;
  for (const objet of vus) objet.visible = false;
  applyShadowEtat(-1, false);
  etatVue.renderer?.setPixelRatio(1);
  return () => {
    reglagesBrume.ENABLE_FOG_BANKS = ENABLE_FOG_BANKS;
    for (const objet of vus) objet.visible = true;
    if (ombresLune) applyShadowEtat(SHADOW_PRESET, false);
    applyRenderScale();
  };
}

/**
 * Runs at each image while the editor is open, so the box follows an object that moves. A
 * `BoxHelper` is bound to one object: another choice, or none, drops it, and `dispose` frees its
 * geometry and material.
 */
function _edUpdateSelBox(): void {
  if (boite && boite.object !== choisi?.root) {
    boite.removeFromParent();
    boite.dispose();
    boite = null;
  }
  if (!choisi) return;
  if (!boite) {
    boite = new BoxHelper(choisi.root, 0x00ffff);
    // Seen through the snow.
    Object.assign(boite.material, { depthTest: false, toneMapped: false });
    etatVue.scene.add(boite);
  }
  boite.update();
}

/** Each image, `dt` seconds long. */
export function updateEditorCamera(dt: number): void {
  const { camera } = etatVue;
  const { x, y, z, az, polar, dist } = oeil;
  const large = dist * Math.sin(polar);
  // `polar` is measured from the vertical. At a distance of 150 and a polar of 0.7, the camera
  // stands 96.6 m aside and 114.7 m above the point; with `az` at 0 that side is +z.
  camera.position.set(
    x + large * Math.sin(az),
    y + dist * Math.cos(polar),
    z + large * Math.cos(az),
  );
  camera.lookAt(x, y, z);
  camera.fov = lerpv(camera.fov, reglagesCamera.CAM_FOV, partEn(60 * dt, 0.12));
  // Three.js takes a new `fov` into account only after this call.
  camera.updateProjectionMatrix();
  _edUpdateSelBox();
}

/** Moves the point that the camera looks at; it stays on the snow. */
function vise(x: number, z: number): void {
  oeil.x = x;
  oeil.z = z;
  // The height is read anew for each place, so the point follows the relief. `enCarte` turns
  // metres into the map's coordinates, which `hU` takes.
  oeil.y = hU(enCarte(x), enCarte(z));
}

// ---- hands ----

async function place(type: string, ou: Point): Promise<void> {
  // `objetPlace` doesn't wait for a model, so it is fetched first; a null result afterwards is
  // told to the author.
  await modelesPrets([type]);
  const rec = objetPlace(type, ou, edDefaultScale(type));
  if (rec) choisit(rec);
  else ditEditeur('Modèle pas encore chargé — réessaie');
}

/**
 * Both ends get a piece, so 5 m of wall at 2.5 m each takes three. The models take turns: five
 * places get a, b, c, a, b.
 */
async function poseLigne(a: Point, b: Point, { modeles: suite, pas, debout }: Ligne) {
  const types = suite.map((nom) => `glb:${nom}`);
  await modelesPrets(types);
  const { places, cap } = enLigne(a, b, pas);
  const poses = places
    .map((ou, i) => {
      // On a slope of 0.4 along the wall, half a piece of 2.5 m drops 0.5 m, so the piece is sunk
      // by 0.5 m and its lower end doesn't hang in the air.
      const enfoui = debout ? chuteSous(hDessine, ou, cap, pas) : 0;
      return objetPlace(types[i % types.length], ou, 1, cap, enfoui);
    })
    .filter((rec) => rec !== null);
  if (!poses.length) {
    ditEditeur('GLB illisible');
    return;
  }
  // One object at most is chosen, so gestures after a line change its last piece alone.
  choisit(poses[poses.length - 1]);
  ditEditeur(`${poses.length} posés`);
}

/**
 * `depart` is emptied before the pieces are laid: a further click starts a new line even while the
 * models still load.
 */
function clicLigne(ou: Point): void {
  const a = depart;
  depart = a ? null : ou;
  if (a) void poseLigne(a, ou, LIGNES[outil]);
  else ditEditeur('Ligne : clique le 2ᵉ point');
}

/**
 * Removing another object keeps the choice, but goes through `choisit` all the same, to refresh
 * the panel.
 */
function retire(rec: recObjet): void {
  objetRetire(rec);
  choisit(choisi === rec ? null : choisi);
}

async function clic({ clientX, clientY, shiftKey }: PointerEvent): Promise<void> {
  if (outil === 'select' || outil === 'erase') {
    const rec = edHitObject(clientX, clientY);
    if (outil === 'select') choisit(rec);
    else if (rec) {
      retire(rec);
      ditEditeur('🧽 supprimé');
    } else ditEditeur('Rien à effacer ici');
    return;
  }
  // Taken before the wait below: the camera may turn meanwhile, and the same pixel would then show
  // another place.
  const point = edHitTerrain(clientX, clientY);
  // `ouvre` catches its own failures, so this wait doesn't throw. If the file couldn't be read,
  // `pret` is still false and the click is dropped.
  if (!pret) await ouverture;
  if (!pret || !point) return;
  const ou = edUV(point);
  // With Shift the same tool digs, as the strength becomes -8.
  if (outil === 'sculpt') sculpte(ou.u, ou.v, SCULPT.r, shiftKey ? -SCULPT.str : SCULPT.str);
  else if (outil in LIGNES) clicLigne(ou);
  else void place(outil, ou);
}

/** What a key or a button changes on the chosen object; `fin` for the small step. */
const GESTES: Record<string, (rec: recObjet, fin: boolean) => void> = {
  // Gestures only change the record; `geste` then passes it on. The buttons turn by 0.2, the
  // bracket keys by half of that.
  rotL: (rec) => void (rec.rotY -= 0.2),
  rotR: (rec) => void (rec.rotY += 0.2),
  tiltF: (rec, fin) => penche(rec, 'tilt', -1, fin),
  tiltB: (rec, fin) => penche(rec, 'tilt', 1, fin),
  rollL: (rec, fin) => penche(rec, 'roll', -1, fin),
  rollR: (rec, fin) => penche(rec, 'roll', 1, fin),
  tilt0: (rec) => void (rec.tilt = rec.roll = 0),
  bigger: (rec) => void (rec.scale *= 1.12),
  smaller: (rec) => void (rec.scale = Math.max(ECHELLE_MIN, rec.scale * 0.89)),
  '[': (rec) => void (rec.rotY -= 0.1),
  ']': (rec) => void (rec.rotY += 0.1),
  '-': (rec) => void (rec.scale = Math.max(ECHELLE_MIN, rec.scale * 0.92)),
  '+': (rec) => void (rec.scale *= 1.08),
  // Arrows follow the axes of the map, whichever way the camera looks. From 150 m away one press
  // is 150 × 0.004 = 0.6 m. `pasFleche` is declared further down, which works because it is read
  // only when a gesture runs.
  ArrowUp: (rec) => void (rec.v -= pasFleche()),
  ArrowDown: (rec) => void (rec.v += pasFleche()),
  ArrowLeft: (rec) => void (rec.u -= pasFleche()),
  ArrowRight: (rec) => void (rec.u += pasFleche()),
};

/** The farther the camera, the longer the step. */
const pasFleche = (): number => (oeil.dist * 0.004) / worldMeters;

/**
 * Keeps the angle between -max and max, each axis with its own limit. The small step comes from
 * the panel only, since `touche` doesn't pass `fin`.
 */
function penche(rec: recObjet, axe: 'tilt' | 'roll', sens: number, fin: boolean): void {
  const max = axe === 'tilt' ? TILT_MAX : ROLL_MAX;
  rec[axe] = clampv(rec[axe] + sens * (fin ? TILT_FINE : TILT_STEP), -max, max);
}

/**
 * Keys arrive here unsorted, so an unknown name is simply ignored. `objetBouge` must follow the
 * change: through it the object is drawn at its new place and its line is written anew at the next
 * save.
 */
function geste(nom: string, fin = false): void {
  if (!choisi || !GESTES[nom]) return;
  GESTES[nom](choisi, fin);
  objetBouge(choisi);
  refreshPanel();
}

// ---- files ----

async function doSave(): Promise<void> {
  const nom = prompt('Nom du fichier de montagne ?', MAP_FILE.replace(/\.json$/, ''));
  // Null means that the author cancelled the question: nothing is sent.
  if (nom === null) return;
  try {
    await montagneSauvee(nom);
    ditEditeur(`Sauvegardé : ${nom}.json`);
  } catch (e) {
    console.warn('[éditeur] sauvegarde :', e);
    ditEditeur(`Échec sauvegarde (serveur lancé ?) : ${(e as Error).message}`);
  }
}

/**
 * A reply that isn't an array counts as an empty list. A failed request or unreadable JSON
 * rejects, and the caller decides: `doLoadList` reports it, `ouvre` goes on without models.
 */
async function listeServeur(requete: string): Promise<string[]> {
  const lue: unknown = await (await fetch(`./api/${requete}`, { cache: 'no-store' })).json();
  return Array.isArray(lue) ? lue : [];
}

async function doLoadList(): Promise<void> {
  try {
    fichiersMontre(await listeServeur('editor-list'));
  } catch {
    ditEditeur('Échec liste (serveur lancé ?)');
  }
}

async function doLoad(nom: string): Promise<void> {
  try {
    // Dropped before loading, because the load replaces the objects and a kept choice would point
    // to one that no longer stands.
    choisi = null;
    await montagneChargee(nom);
    // A successful load also opens the way for placing when the first reading of the mountain had
    // failed.
    pret = true;
    refreshPanel();
    ditEditeur(`Chargé : ${nom}`);
  } catch (e) {
    console.warn('[éditeur] chargement :', e);
    ditEditeur(`Échec chargement : ${nom}`);
  }
}

const ACTES: Record<string, () => void> = {
  close: () => setEdit(false),
  del: () => choisi && retire(choisi),
  save: () => void doSave(),
  loadlist: () => void doLoadList(),
};

/**
 * An order is read as a tool first, then as a file, then as an act; what `ACTES` doesn't know goes
 * to the gestures.
 */
function obeit({ outil: nouveau, fichier, act = '' }: Ordre, fin: boolean): void {
  if (nouveau) {
    outil = nouveau;
    // A line begun with the former tool must not end with the new one.
    depart = null;
    // Sculpting, erasing and lines let go of the chosen object; `select` and the types to place
    // keep it. Either way `choisit` redraws the panel.
    const main = /^(sculpt|erase|line:)/.test(outil);
    choisit(main ? null : choisi);
  } else if (fichier) void doLoad(fichier);
  else if (ACTES[act]) ACTES[act]();
  else geste(act, fin);
}

// ---- on and off ----

let bouton: HTMLElement | null = null;

async function ouvre(): Promise<void> {
  // Without the list of models the editor still opens, with none to offer.
  modeles = await listeServeur('glb-list').catch(() => []);
  refreshPanel();
  try {
    await montagneSuivie();
    pret = true;
  } catch (e) {
    console.warn('[éditeur]', e);
    ditEditeur(`Échec chargement : ${MAP_FILE}`);
  }
}

/** Opens the editor above the summit, or goes back to the game. */
export function setEdit(on: boolean): void {
  // Opening twice would record the dimmed picture as the one to give back, and closing would then
  // leave the game dimmed.
  if (on === etatJeu.editMode || !etatJeu.ready) return;
  etatJeu.editMode = on;
  bouton?.classList.toggle('hudActive', on);
  if (on) {
    rallume = cutEffects();
    vise(0, 0);
    Object.assign(oeil, { dist: 150, az: 0, polar: 0.7 });
    refreshPanel();
    ditEditeur('Éditeur — glisser gauche = orbite · droit = déplacer · molette = zoom');
    ouverture = ouvre();
    return;
  }
  rallume?.();
  // Must come before the box is updated: the task of each image no longer runs once `editMode` is
  // false, so this call is the one that takes the box away.
  choisi = null;
  _edUpdateSelBox();
  panneauCache();
  montagneReprise();
  etatVue.camInit = false;
}

function glisse({ clientX, clientY }: PointerEvent): void {
  if (!etatJeu.editMode || !souris.tenue) return;
  const dx = clientX - souris.x;
  const dy = clientY - souris.y;
  souris.x = clientX;
  souris.y = clientY;
  souris.chemin += Math.abs(dx) + Math.abs(dy);
  // The right button shifts the point, faster from afar: at 150 m one pixel is 0.24 m. With `az`
  // at 0, a drag of 10 pixels to the right moves it 2.4 m towards lower x.
  if (souris.bouton === 2) {
    const s = oeil.dist * 0.0016;
    const [c, d] = [Math.cos(oeil.az), Math.sin(oeil.az)];
    vise(oeil.x + (dy * d - dx * c) * s, oeil.z + (dx * d + dy * c) * s);
  } else {
    oeil.az -= 0.005 * dx;
    // Stays short of 0, where `lookAt` would look straight along its own up axis, and of a quarter
    // turn (1.571), below which the camera would sink under the point.
    oeil.polar = clampv(oeil.polar - 0.005 * dy, 0.06, 1.5);
  }
}

/**
 * On many keyboards these signs share a key with `-` and `+`, so the key works with or without
 * Shift.
 */
const SYNONYMES: Record<string, string> = { _: '-', '=': '+' };

function touche(e: KeyboardEvent): void {
  if (!etatJeu.editMode || !choisi || typingInField(e)) return;
  if (e.key === 'Delete' || e.key === 'Backspace') retire(choisi);
  else geste(SYNONYMES[e.key] ?? e.key);
  // Keeps the arrows from scrolling the page while they move an object.
  if (e.key.startsWith('Arrow')) e.preventDefault();
}

/**
 * Runs once and its listeners stay after closing, hence the test of `editMode` in them. The
 * renderer must exist by then.
 */
function installe(): void {
  const toile = etatVue.renderer!.domElement;
  toile.addEventListener('pointerdown', ({ button, clientX: x, clientY: y }) => {
    if (etatJeu.editMode) Object.assign(souris, { tenue: true, bouton: button, x, y, chemin: 0 });
  });
  toile.addEventListener('pointermove', glisse);
  toile.addEventListener(
    'wheel',
    (e) => {
      if (!etatJeu.editMode) return;
      // The browser heeds this only from a listener that isn't passive, hence the option below.
      e.preventDefault();
      oeil.dist = clampv(oeil.dist * (e.deltaY > 0 ? 1.12 : 0.88), 4, 4000);
    },
    { passive: false },
  );
  toile.addEventListener('contextmenu', (e) => {
    if (etatJeu.editMode) e.preventDefault();
  });
  // Listens on the window, so that a release outside the canvas ends the drag too. `tenue` is set
  // by a press on the canvas alone, so a click that began elsewhere does nothing here.
  addEventListener('pointerup', (e) => {
    if (etatJeu.editMode && souris.tenue && souris.chemin < CLIC_MAX_PX) clic(e);
    souris.tenue = false;
  });
  // The capture phase lets it run before listeners further down the page.
  addEventListener('keydown', touche, true);
  contexteConsole.chaqueImage({
    nom: 'auteur:editeur',
    si: () => etatJeu.editMode,
    fait: updateEditorCamera,
  });
}

/** What the editor's own button does. */
export function editeurBascule(lui: HTMLElement): void {
  // A null `bouton` also means that nothing is installed yet. Installing twice would make one
  // click place two objects.
  if (!bouton) installe();
  bouton = lui;
  setEdit(!etatJeu.editMode);
}
