// Confetti over the arrival panel. The panel lies above the game's picture, so they fall on a
// canvas of their own above both. It is made during the loading: made at the first record, it would
// freeze the picture at its best moment.
import { MathUtils, type Object3D, PerspectiveCamera, Scene, WebGLRenderer } from 'three';
import { BatchedRenderer, QuarksLoader, QuarksUtil } from 'three.quarks';
import { muet } from '../../commun/muet';
import { emetteurs, resizeVfx } from './retouches-vfx';

export const CONF_URL = './assets/vfx/Confetti-Blast.json';
export const CONF_FOV = 45;
/** Distance from the camera to the shots, in units of the effect. */
export const CONF_DIST = 12;

export const reglages = {
  ENABLE_CONFETTIS_RECORD: true,
  /** Time that the panel has to open, in ms. */
  CONFETTIS_RETARD_MS: 260,
  /** Size factor of all shots. */
  CONF_TAILLE: 2.6,
  /** Seconds after the last shot until the volley ends. */
  CONF_DUREE: 4.2,
};

export interface Tir {
  /** Place as a share of the visible field: 0 is the middle, y goes up. */
  x: number;
  y: number;
  /** Seconds after the volley's start. */
  t: number;
  /** Relative size. */
  k?: number;
}

export const CONF_TIRS: readonly Tir[] = [
  { x: 0, y: -0.34, t: 0, k: 1 },
  { x: -0.3, y: -0.42, t: 0.12, k: 0.85 },
  { x: 0.3, y: -0.42, t: 0.18, k: 0.85 },
  { x: -0.42, y: -0.1, t: 0.38, k: 0.7 },
  { x: 0.42, y: -0.1, t: 0.46, k: 0.7 },
  { x: 0, y: 0.06, t: 0.6, k: 0.8 },
];

export interface OptionsConfettis {
  /** Size factor and seconds; they hold for later volleys too. */
  taille?: number;
  duree?: number;
  /** The volley stops as soon as this answers false. */
  tantQue?: () => boolean;
  tirs?: readonly Tir[];
}

interface Toile {
  canvas: HTMLCanvasElement;
  renderer: WebGLRenderer;
  scene: Scene;
  camera: PerspectiveCamera;
  lot: BatchedRenderer;
}

interface Volee {
  /** Seconds since it began, and at which it ends. */
  t: number;
  fin: number;
  /** Shots still to come, the next one first. */
  reste: Tir[];
  tantQue?: () => boolean;
}

let toile: Toile | null = null;
let chargement: Promise<Object3D | null> | null = null;
let modele: Object3D | null = null;
let volee: Volee | null = null;

function dimensionne({ renderer, camera }: Toile): void {
  // As large as the page only while it shows: smoothed, it takes tens of megabytes.
  const [l, h] = volee ? [Math.max(1, innerWidth), Math.max(1, innerHeight)] : [1, 1];
  renderer.setSize(l, h, false);
  camera.aspect = l / h;
  camera.updateProjectionMatrix();
}

function monte(): Toile {
  const canvas = document.createElement('canvas');
  canvas.id = 'confettiFx';
  canvas.style.cssText =
    'position:fixed;inset:0;width:100%;height:100%;z-index:550;pointer-events:none;display:none';
  const renderer = new WebGLRenderer({ canvas, alpha: true, antialias: true });
  renderer.setClearAlpha(0);
  renderer.setPixelRatio(Math.min(devicePixelRatio || 1, 2));
  const camera = new PerspectiveCamera(CONF_FOV, 1, 0.1, 200);
  camera.position.z = CONF_DIST;
  const scene = new Scene();
  const lot = new BatchedRenderer();
  scene.add(lot);
  document.body.append(canvas);
  const t = { canvas, renderer, scene, camera, lot };
  dimensionne(t);
  addEventListener('resize', () => dimensionne(t));
  return t;
}

/** Height and width of what the camera sees where the confetti are thrown. */
function champ({ aspect }: PerspectiveCamera): { h: number; w: number } {
  const h = 2 * CONF_DIST * Math.tan(MathUtils.degToRad(CONF_FOV / 2));
  return { h, w: h * aspect };
}

/** Reads the effect once; null when it can't be read. */
export function confettisCharge(): Promise<Object3D | null> {
  chargement ??= new QuarksLoader().loadAsync(CONF_URL).then(
    (lu) => {
      modele = lu as Object3D;
      return modele;
    },
    (e) => {
      console.error('[confettis] échec du chargement', CONF_URL, e);
      return null;
    },
  );
  return chargement;
}

function tire({ scene, camera, lot }: Toile, { x, y, k = 1 }: Tir): void {
  if (!modele) return;
  const inst = modele.clone();
  const taille = reglages.CONF_TAILLE * k;
  if (taille !== 1) resizeVfx(inst, taille);
  const { h, w } = champ(camera);
  inst.position.set(x * w, y * h, 0);
  scene.add(inst);
  QuarksUtil.addToBatchRenderer(inst, lot);
  QuarksUtil.restart(inst);
}

/** Moves the volley on by `dt` seconds and draws it. */
function avance(sur: Toile, v: Volee, dt: number): void {
  v.t += dt;
  while (v.reste.length && v.reste[0].t <= v.t) tire(sur, v.reste.shift()!);
  sur.lot.update(dt);
  sur.renderer.render(sur.scene, sur.camera);
}

function anime(sur: Toile, v: Volee): void {
  let avant = performance.now();
  const image = (): void => {
    // Stopped, or replaced by a later volley.
    if (volee !== v) return;
    if (v.t >= v.fin || v.tantQue?.() === false) {
      confettisStop();
      return;
    }
    const maintenant = performance.now();
    avance(sur, v, Math.min(0.05, (maintenant - avant) / 1000));
    avant = maintenant;
    requestAnimationFrame(image);
  };
  requestAnimationFrame(image);
}

/** Fires a volley over the page; false when its effect can't be loaded. */
export async function confettisTire(opt: OptionsConfettis = {}): Promise<boolean> {
  toile ??= monte();
  if (!(await confettisCharge())) return false;
  reglages.CONF_TAILLE = opt.taille ?? reglages.CONF_TAILLE;
  reglages.CONF_DUREE = opt.duree ?? reglages.CONF_DUREE;
  confettisStop();
  const reste = [...(opt.tirs ?? CONF_TIRS)].sort((a, b) => a.t - b.t);
  const fin = reglages.CONF_DUREE + (reste.at(-1)?.t ?? 0);
  volee = { t: 0, fin, reste, tantQue: opt.tantQue };
  dimensionne(toile);
  toile.canvas.style.display = 'block';
  anime(toile, volee);
  return true;
}

/** Clears the page of confetti. What draws them stays ready for the next volley. */
export function confettisStop(): void {
  volee = null;
  if (!toile) return;
  const { scene, lot, canvas } = toile;
  for (const enfant of [...scene.children]) {
    if (enfant === lot) continue;
    emetteurs(enfant, undefined, (systeme) => lot.deleteSystem(systeme));
    enfant.removeFromParent();
  }
  dimensionne(toile);
  canvas.style.display = 'none';
}

/** Throws one shot, unseen, so that the first record compiles nothing. Never fails. */
export async function confettisRodes(): Promise<void> {
  if (!reglages.ENABLE_CONFETTIS_RECORD) return;
  try {
    toile ??= monte();
    if (!(await confettisCharge())) return;
    tire(toile, CONF_TIRS[0]);
    await toile.renderer.compileAsync(toile.scene, toile.camera);
    avance(toile, { t: 0, fin: 0, reste: [] }, 1 / 60);
    confettisStop();
  } catch (e) {
    muet(e, 'confettis:prechauffe');
  }
}

function visible(id: string): boolean {
  const panneau = document.getElementById(id);
  return !!panneau && getComputedStyle(panneau).display !== 'none';
}

/** Is a panel open that tells of an arrival? */
export const panneauOuvert = (): boolean => visible('arrivalPanel') || visible('raceAgain');

/** After a record: confetti as soon as the panel that tells it is open. */
export function confettisRecord(): void {
  if (!reglages.ENABLE_CONFETTIS_RECORD) return;
  setTimeout(() => {
    if (!panneauOuvert()) return;
    confettisTire({ tantQue: panneauOuvert }).catch((e) => console.warn('[confettis]', e));
  }, reglages.CONFETTIS_RETARD_MS);
}

export function confettisEtat() {
  return {
    toile: !!toile,
    charge: !!modele,
    en_cours: !!volee,
    taille: reglages.CONF_TAILLE,
    duree: reglages.CONF_DUREE,
    tirs: CONF_TIRS.length,
    champ: toile && champ(toile.camera),
  };
}

/** Moves the volley by hand, whatever the display does; false before the first volley. */
export function confettisPas(dt = 1 / 60): boolean {
  if (!toile) return false;
  avance(toile, volee ?? { t: 0, fin: 0, reste: [] }, dt);
  return true;
}

/** What of the page the confetti cover, read right after a step. */
export function confettisMesure() {
  if (!toile) return null;
  const gl = toile.renderer.getContext();
  const { drawingBufferWidth: l, drawingBufferHeight: h } = gl;
  const pixels = new Uint8Array(4 * l * h);
  gl.readPixels(0, 0, l, h, gl.RGBA, gl.UNSIGNED_BYTE, pixels);
  let [n, x0, x1, y0, y1] = [0, l, -1, h, -1];
  for (let i = 0; i < l * h; i++) {
    if (pixels[4 * i + 3] < 24) continue;
    const [x, y] = [i % l, Math.floor(i / l)];
    n++;
    [x0, x1, y0, y1] = [Math.min(x0, x), Math.max(x1, x), Math.min(y0, y), Math.max(y1, y)];
  }
  const part = (a: number, b: number, sur: number): number =>
    Number(((100 * (b - a + 1)) / sur).toFixed(1));
  return {
    largeur: l,
    hauteur: h,
    pixels_peints: n,
    part_ecran: Number(((100 * n) / (l * h)).toFixed(2)),
    emprise_pct: n ? { l: part(x0, x1, l), h: part(y0, y1, h) } : null,
  };
}
