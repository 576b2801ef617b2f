// Draws the plan of the mountain. Sizes are pixels of the screen: marks and texts stay readable in
// every window that has room for them.

import { hasPad } from '../../commandes/pad-glyphes';
import { clampv } from '../../commun/calcul';
import { worldMeters } from '../../commun/coordonnees';
import { REP_M, repereVers } from '../../commun/reperes';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge } from '../../etat/etat-luge';
import { editObjects } from '../../etat/etat-objets';
import { carteCoursesListe } from '../../modes/descentes/voyages';
import { CHASSE_POS } from '../../modes/progres/etoiles-placement';
import { etatChasse } from '../../modes/progres/etoiles-trouvees';
import { ARRIVEES } from '../../terrain/formes/versants';
import { zonesNommees } from '../../world/decor/forets-posees';
import {
  autour,
  type Boite,
  bords,
  carteDomaine,
  carteEcrit,
  cerne,
  dedans,
  disque,
  ecrisAltitudes,
  largeurTexte,
  reserve,
} from './carte-domaine';
import { carteModeCourses, etatCarte, type PointCarte, wpList } from './carte-etat';
import { etatFond } from './fond-carte';

type Crayon = CanvasRenderingContext2D;

/** Share of the plan on each side of the mountain: villages stand a little beyond its edge. */
const MARGE = 0.05;
const LARGEUR = 1 - 2 * MARGE;
const WP_R_CARTE = 15;
/** Lilac can't be read on white. */
export const VIOLET = '#3b2a66';
/** Capitals 16 pixels high. */
const NOM_VILLAGE = 23;
/** On a smaller plan names would cover one another: there all marks and texts shrink with it. */
const COTE_MIN = 620;

/** Place of a map point on a plan `cote` wide. */
export function surPlan(cote: number, u: number, v: number): [x: number, y: number] {
  return [(MARGE + u * LARGEUR) * cote, (MARGE + v * LARGEUR) * cote];
}

/** The map point under x, y of a plan `cote` wide; beyond the mountain, the nearest on its edge. */
export function duPlan(cote: number, x: number, y: number): PointCarte {
  const carte = (p: number): number => clampv((p / cote - MARGE) / LARGEUR, 0, 1);
  return { u: carte(x), v: carte(y) };
}

/** The player's waypoint. */
export function wpPin(g: Crayon, x: number, y: number, r: number): void {
  disque(g, x, y, r, '#ffd400');
  cerne(g, 'rgb(10 16 26 / 90%)', Math.max(1, 0.32 * r));
  disque(g, x, y, 0.4 * r, '#fff');
}

/** Flag of a race's start, its foot at x, y. */
export function crPin(g: Crayon, x: number, y: number, h = 9): void {
  const w = 0.71 * h;
  const carreau = 0.275 * h;
  const mat = (): void => {
    g.beginPath();
    g.moveTo(x, y);
    g.lineTo(x, y - h);
  };
  g.lineCap = g.lineJoin = 'round';
  g.lineWidth = Math.max(2.2, 0.29 * h);
  g.strokeStyle = 'rgb(10 16 26 / 92%)';
  mat();
  g.rect(x - w / 2, y - h, w, 2 * carreau);
  g.stroke();
  g.lineWidth = Math.max(1, 0.12 * h);
  g.strokeStyle = '#ebf2ff';
  mat();
  g.stroke();
  for (let k = 0; k < 4; k++) {
    g.fillStyle = k === 0 || k === 3 ? '#f5faff' : '#181e2c';
    g.fillRect(x - w / 2 + ((k & 1) * w) / 2, y - h + (k >> 1) * carreau, w / 2, carreau);
  }
}

function etoile(g: Crayon, x: number, y: number): void {
  g.beginPath();
  for (let k = 0; k < 10; k++) {
    const r = k % 2 ? 3.6 : 8;
    const a = (k * Math.PI) / 5 - Math.PI / 2;
    g.lineTo(x + r * Math.cos(a), y + r * Math.sin(a));
  }
  g.closePath();
  g.lineJoin = 'round';
  cerne(g, 'rgb(60 40 10 / 80%)', 2.4);
  g.fillStyle = '#ffd24a';
  g.fill();
}

type Nom = [texte: string, x: number, y: number];

interface Zone extends PointCarte {
  nom: string;
  icone: string;
  r: number;
}

/** The hamlet in its square, around what is built there; none before the objects stand. */
function hameau(): Zone[] {
  const c = repereVers('E16');
  if (!c) return [];
  const demi = REP_M / 2 / worldMeters;
  const batis = editObjects.filter(
    ({ u, v, type }) =>
      Math.max(Math.abs(u - c.u), Math.abs(v - c.v)) <= demi && type !== 'tree' && type !== 'rock',
  );
  if (batis.length <= 4) return [];
  const u = batis.reduce((s, o) => s + o.u, 0) / batis.length;
  const v = batis.reduce((s, o) => s + o.v, 0) / batis.length;
  const r = Math.max(...batis.map((o) => Math.hypot(o.u - u, o.v - v)));
  return [{ nom: 'Hameau du Varnel', icone: '🏘️', u, v, r }];
}

function peintZones(g: Crayon, cote: number, zones: readonly Zone[]): void {
  for (const { u, v, r } of zones) {
    disque(g, ...surPlan(cote, u, v), Math.max(9, r * LARGEUR * cote), 'rgb(125 99 216 / 16%)');
    g.setLineDash([5, 4]);
    cerne(g, 'rgb(91 66 170 / 70%)', 1.4);
    g.setLineDash([]);
  }
}

/** Takes room for the names of places before pistes do, which have a whole piste to choose from. */
function placeZones(g: Crayon, cote: number, zones: readonly Zone[], boites: Boite[]): Nom[] {
  return zones.map(({ nom, icone, u, v }): Nom => {
    const ici = surPlan(cote, u, v);
    const texte = icone ? `${icone} ${nom}` : nom;
    const w = largeurTexte(g, texte, 12) + 4;
    const places = [ici, ...autour(ici, [17, 30, 47, 62, 78, 94])];
    const [x, y] = reserve(boites, places, w, 16) ?? ici;
    return [texte, dedans(cote, x, w), y];
  });
}

interface NomVillage extends Boite {
  nom: string;
}

/** Beside their dots, away from the mountain where the margin has room. */
function nomsVillages(g: Crayon, cote: number): NomVillage[] {
  return ARRIVEES.map(({ name: nom, u, v }) => {
    const [x, y] = surPlan(cote, u, v);
    const w = largeurTexte(g, nom, NOM_VILLAGE) + 6;
    const h = NOM_VILLAGE + 2;
    return { nom, x: dedans(cote, x, w), y: dedans(cote, y + (v > 0.9 ? 18 : -18), h), w, h };
  });
}

function peintVillages(g: Crayon, cote: number, noms: readonly NomVillage[]): void {
  for (const { u, v } of ARRIVEES) disque(g, ...surPlan(cote, u, v), 5, VIOLET);
  for (const { nom, x, y } of noms) carteEcrit(g, nom, x, y, VIOLET, NOM_VILLAGE, '#fff');
}

function peintDeparts(g: Crayon, cote: number): void {
  carteCoursesListe().forEach(({ fam, u, v }, k) => {
    const choisi = k === etatCarte.carteSel;
    // All slopes start at the summit: their flags would hide one another.
    if (fam === 'sommet' && !choisi) return;
    const [x, y] = surPlan(cote, u, v);
    if (choisi) {
      disque(g, x, y, 20, 'rgb(255 212 0 / 30%)');
      cerne(g, '#9a6b12', 2.5);
    }
    crPin(g, x, y, choisi ? 26 : 18);
  });
}

function peintLugeur(g: Crayon, cote: number): void {
  const [x, y] = surPlan(cote, etatLuge.rx, etatLuge.rz);
  disque(g, x, y, 15, 'rgb(30 150 210 / 28%)');
  disque(g, x, y, 7, '#7fe3ff');
  cerne(g, 'rgb(10 20 34 / 85%)', 2.5);
}

function peintFond(g: Crayon, cote: number): void {
  g.fillStyle = '#fff';
  g.fillRect(0, 0, cote, cote);
  const { reliefCan: image, RELIEF_MPP, carteFondCan } = etatFond;
  const [m] = surPlan(cote, 0, 0);
  const large = LARGEUR * cote;
  if (image) {
    const w = worldMeters / RELIEF_MPP;
    const bord = (image.width - w) / 2;
    g.drawImage(image, bord, bord, w, w, m, m, large, large);
  } else if (carteFondCan) g.drawImage(carteFondCan, m, m, large, large);
}

const toile = (): HTMLCanvasElement | null =>
  document.getElementById('carteCv') as HTMLCanvasElement | null;

/** The finished plan: the cursor moves over it in every image. */
let fini: HTMLCanvasElement | undefined;

/** Draws the whole plan from the state of the game, in the size that it has on the screen. */
export function carteDessine(): void {
  const cv = toile();
  if (!cv?.clientWidth) return;
  const cote = Math.max(COTE_MIN, cv.clientWidth);
  fini ??= document.createElement('canvas');
  cv.width = cv.height = fini.width = fini.height = Math.round(cv.clientWidth * devicePixelRatio);
  const g = fini.getContext('2d');
  if (!g) return;
  g.scale(fini.width / cote, fini.width / cote);
  g.textAlign = 'center';
  g.textBaseline = 'middle';
  peintFond(g, cote);
  const villages = nomsVillages(g, cote);
  const etoiles = CHASSE_POS.filter((_, i) => etatChasse.chasseMask[i] === '1').map((p) =>
    surPlan(cote, p.u, p.v),
  );
  // Found stars leave names and numbers free: the riddles of the others speak of them.
  const reserves = etoiles.map(([x, y]) => ({ x, y, w: 14, h: 14 }));
  const boites: Boite[] = [...bords(cote), ...villages, ...reserves];
  const zones = [...zonesNommees(), ...hameau()];
  const noms = placeZones(g, cote, zones, boites);
  ecrisAltitudes(g, surPlan(cote, 0.5, 0.5), LARGEUR * cote, boites);
  peintZones(g, cote, zones);
  for (const place of etoiles) etoile(g, ...place);
  carteDomaine(g, cote, (u, v) => surPlan(cote, u, v), boites);
  for (const nom of noms) carteEcrit(g, ...nom, '#e6ddff', 12);
  peintVillages(g, cote, villages);
  if (carteModeCourses()) peintDeparts(g, cote);
  if (etatJeu.playing) peintLugeur(g, cote);
  carteVise();
}

/** Draws what the player moves, over the finished plan. */
export function carteVise(): void {
  const cv = toile();
  const g = cv?.getContext('2d');
  const cote = cv?.clientWidth;
  if (!cv || !g || !cote || !fini) return;
  g.resetTransform();
  g.drawImage(fini, 0, 0);
  g.scale(cv.width / cote, cv.width / cote);
  for (const { u, v } of wpList) wpPin(g, ...surPlan(cote, u, v), WP_R_CARTE);
  if (carteModeCourses() || !hasPad()) return;
  const [x, y] = surPlan(cote, etatCarte.wpCur.u, etatCarte.wpCur.v);
  g.beginPath();
  g.arc(x, y, 11, 0, 2 * Math.PI);
  for (const [dx, dy] of [
    [18, 0],
    [0, 18],
  ]) {
    g.moveTo(x - dx, y - dy);
    g.lineTo(x + dx, y + dy);
  }
  for (const [couleur, largeur] of [
    ['#141c2e', 5.5],
    ['#fff', 2.5],
  ] as const) {
    cerne(g, couleur, largeur);
  }
}
