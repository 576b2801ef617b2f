// Round plan that turns with the rider: straight ahead is up. Marks beyond its reach stay on the
// rim, in their true direction.
import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { drapeaux } from '../../commun/drapeaux';
import { etatDescente } from '../../etat/etat-descente';
import { etatJeu } from '../../etat/etat-jeu';
import { etatVue } from '../../etat/etat-vue';
import { nomCourse } from '../../modes/courses/course';
import { courseEngagee } from '../../modes/courses/course-etat';
import { versantDescendu } from '../../modes/descentes/descente';
import { ARRIVEES } from '../../terrain/formes/versants';
import { crPin, VIOLET, wpPin } from './carte-dessin';
import { carteEcrit, cerne, disque, largeurTexte } from './carte-domaine';
import { wpList } from './carte-etat';
import { etatFond } from './fond-carte';

/** Pixels of the screen: side, middle, radius of the disc. */
const COTE = 184;
const C = COTE / 2;
const R = 81;
/** Metres from the middle to the rim for marks. The ground is drawn larger, to be read at speed. */
const RANGE_M = 1000;
const RELIEF_ZOOM = 4;
const WP_R_MINI = 6.2;
/** No name reaches further from the middle. */
const R_NOM = 77;
const TIRETS = { axes: [3, 5], cible: [4, 4], aucun: [] as number[] };

const point = { x: 0, y: 0, dist: 0 };

/** Where a place `tx`, `tz` metres from the rider shows. The record is reused by the next call. */
export function projette(tx: number, tz: number, cap: number, bord = R): typeof point {
  point.dist = Math.hypot(tx, tz);
  const angle = cap - Math.atan2(tx, tz);
  const r = Math.min(bord, (point.dist / RANGE_M) * R);
  point.x = C + Math.sin(angle) * r;
  point.y = C - Math.cos(angle) * r;
  return point;
}

/** Share of its way from the middle at which a box of half sizes a, b lies within the disc. */
export function rentre(dx: number, dy: number, a: number, b: number): number {
  const reste = a * a + b * b - R_NOM * R_NOM;
  if (reste >= 0) return 0;
  const d2 = dx * dx + dy * dy;
  if (d2 < 1e-6) return 1;
  const p = a * Math.abs(dx) + b * Math.abs(dy);
  return Math.min(1, (Math.sqrt(p * p - d2 * reste) - p) / d2);
}

/** A mark that is drawn once, and copied in each image. */
interface Marque {
  image: HTMLCanvasElement;
  w: number;
  h: number;
}

function creeMarque(w: number, h: number, peint: (g: CanvasRenderingContext2D) => void): Marque {
  const image = document.createElement('canvas');
  image.width = 2 * w;
  image.height = 2 * h;
  const g = image.getContext('2d')!;
  g.scale(2, 2);
  peint(g);
  return { image, w, h };
}

/** Copies the mark with its middle at x, y. */
function copie(g: CanvasRenderingContext2D, { image, w, h }: Marque, x: number, y: number): void {
  g.drawImage(image, x - w / 2, y - h / 2, w, h);
}

/** Village names: as a target, and not. */
const noms: [normal: Marque[], cible: Marque[]] = [[], []];
let repere: Marque | undefined;
/** Its foot is in the middle. */
let drapeau: Marque | undefined;

function creeNom(g: CanvasRenderingContext2D, nom: string, cible: boolean): Marque {
  const taille = cible ? 14 : 12;
  const w = Math.ceil(largeurTexte(g, nom, taille)) + 6;
  const h = taille + 5;
  return creeMarque(w, h, (g) => {
    g.textAlign = 'center';
    g.textBaseline = 'middle';
    const halo = cible ? '#141c2e' : '#fff';
    carteEcrit(g, nom, w / 2, h / 2 + 0.5, cible ? '#ffd27a' : VIOLET, taille, halo);
  });
}

let g: CanvasRenderingContext2D | null = null;
let pilule: HTMLElement | null = null;
/** What the pill says. */
const dit = { nom: '', metres: -1 };

function prepare(): boolean {
  const toile = document.getElementById('radarCv') as HTMLCanvasElement | null;
  pilule = document.getElementById('radarDist');
  g = toile?.getContext('2d') ?? null;
  if (!toile || !g) return false;
  // Twice its size on the screen: sharp on dense screens.
  toile.width = toile.height = 2 * COTE;
  g.scale(2, 2);
  return true;
}

function peintFond(g: CanvasRenderingContext2D, cap: number): void {
  const { reliefCan: image, RELIEF_MPP } = etatFond;
  if (!image) return;
  const s = (R / RANGE_M) * RELIEF_MPP * RELIEF_ZOOM;
  g.fillStyle = '#fff';
  g.fillRect(0, 0, COTE, COTE);
  g.save();
  g.translate(C, C);
  g.rotate(cap + Math.PI);
  g.scale(s, s);
  const x = wX(etatVue.RX) / RELIEF_MPP + image.width / 2;
  const y = wZ(etatVue.RZ) / RELIEF_MPP + image.height / 2;
  g.drawImage(image, -x, -y);
  g.restore();
}

function peintAxes(g: CanvasRenderingContext2D): void {
  g.lineWidth = 1;
  g.strokeStyle = 'rgb(12 24 42 / 22%)';
  g.beginPath();
  g.arc(C, C, R / 2, 0, 2 * Math.PI);
  g.stroke();
  g.setLineDash(TIRETS.axes);
  g.beginPath();
  g.moveTo(C, C - R);
  g.lineTo(C, C + R);
  g.moveTo(C - R, C);
  g.lineTo(C + R, C);
  g.stroke();
}

/** Where the radar leads, in metres; `versant` is -1 in a race, which has a finish of its own. */
const but = { nom: '', x: 0, z: 0, versant: -1 };

function vise(): boolean {
  const i = courseEngagee();
  but.versant = drapeaux.MODE_BALADE || i >= 0 ? -1 : versantDescendu();
  const course = etatDescente.COURSES[i];
  const village = ARRIVEES[but.versant];
  if (!course && !village) return false;
  but.nom = course ? nomCourse(course, i) : village.name;
  but.x = course ? course.arrivee[0] : village.wx;
  but.z = course ? course.arrivee[1] : village.wz;
  return true;
}

/** Line to the finish of the race or the village of this descent; its name and distance stand below. */
function peintCible(g: CanvasRenderingContext2D, cap: number): void {
  if (!vise()) return;
  const p = projette(but.x - wX(etatVue.RX), but.z - wZ(etatVue.RZ), cap, R - 7);
  g.setLineDash(TIRETS.cible);
  g.lineWidth = 2.5;
  g.strokeStyle = 'rgb(190 120 20 / 90%)';
  g.beginPath();
  g.moveTo(C, C);
  g.lineTo(p.x, p.y);
  g.stroke();
  const metres = Math.round(p.dist);
  if ((dit.nom === but.nom && dit.metres === metres) || !pilule) return;
  dit.nom = but.nom;
  dit.metres = metres;
  pilule.textContent = `${but.nom} · ${metres} m`;
}

function peintBut(g: CanvasRenderingContext2D, x: number, y: number): void {
  disque(g, x, y, 9, 'rgb(255 190 60 / 45%)');
  disque(g, x, y, 6, '#ffdf9e');
  cerne(g, '#7a4d08', 1.5);
}

function peintVillage(g: CanvasRenderingContext2D, i: number, cap: number): void {
  const { name, wx, wz } = ARRIVEES[i];
  const cible = i === but.versant;
  const { x, y } = projette(wx - wX(etatVue.RX), wz - wZ(etatVue.RZ), cap);
  if (cible) peintBut(g, x, y);
  else {
    disque(g, x, y, 4, VIOLET);
    cerne(g, '#fff', 1.5);
  }
  const rangee = noms[cible ? 1 : 0];
  const nom = (rangee[i] ??= creeNom(g, name, cible));
  // From the dot towards the middle, so that the name leaves it free.
  const d = Math.hypot(x - C, y - C);
  const part = d > 9 ? 1 - 9 / d : 1;
  const dx = (x - C) * part;
  const dy = (y - C) * part - 2;
  const t = rentre(dx, dy, nom.w / 2 + 1, nom.h / 2 + 1);
  copie(g, nom, C + dx * t, C + dy * t);
}

/** Each image, while it can be seen. */
export function updateRadar(): void {
  if (!etatJeu.playing || etatJeu.carteOpen || (!g && !prepare()) || !g) return;
  const cap = etatVue.RYAW;
  g.clearRect(0, 0, COTE, COTE);
  g.save();
  g.beginPath();
  g.arc(C, C, R, 0, 2 * Math.PI);
  g.clip();
  peintFond(g, cap);
  peintAxes(g);
  peintCible(g, cap);
  g.restore();
  for (let i = 0; i < ARRIVEES.length; i++) peintVillage(g, i, cap);
  repere ??= creeMarque(18, 18, (g) => wpPin(g, 9, 9, WP_R_MINI));
  for (const { u, v } of wpList) {
    const { x, y } = projette((u - etatVue.RX) * worldMeters, (v - etatVue.RZ) * worldMeters, cap);
    copie(g, repere, x, y);
  }
  if (courseEngagee() >= 0) {
    const { x, y } = projette(but.x - wX(etatVue.RX), but.z - wZ(etatVue.RZ), cap);
    peintBut(g, x, y);
  }
  drapeau ??= creeMarque(12, 24, (g) => crPin(g, 6, 12));
  for (const { depart } of etatDescente.COURSES) {
    const { x, y } = projette(depart[0] - wX(etatVue.RX), depart[1] - wZ(etatVue.RZ), cap);
    copie(g, drapeau, x, y);
  }
}
