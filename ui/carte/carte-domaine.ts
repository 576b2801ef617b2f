// What the plan writes: altitudes, marker numbers and piste names, none over another. Riddles
// speak of these three. Sizes are pixels of the screen.
import { clampv } from '../../commun/calcul';
import { enCarte } from '../../commun/coordonnees';
import { couleurCarte, type StationBalise, toutesLesStations } from '../../world/mobilier/balises';
import { graduations } from './altimetre';

/** Room that a text takes, around its middle. */
export interface Boite {
  x: number;
  y: number;
  w: number;
  h: number;
}

type Point = [x: number, y: number];
type Crayon = CanvasRenderingContext2D;

export const reglages = {
  /** The plan names pistes and markers, and says how high its circles lie. */
  ENABLE_CARTE_DOMAINE: true,
};

/** Marker numbers are written at least this far apart. */
const CARTE_BAL_MOD = 5;
/** Room for the colour dot before a piste's name. */
const NOM_PAST = 13;
const NUMERO = 17;
const ENCRE = 'rgb(8 14 24 / 92%)';
const LISERE = 'rgb(250 252 255 / 90%)';

/** What the last drawing wrote, for authors who hold the plan against the riddles. */
export const carteDomInfo = {
  /** Altitudes, piste names, those of them that found no free place. */
  cercles: 0,
  noms: 0,
  forces: 0,
  /** Marker numbers, those left out for want of room, and all markers known. */
  nums: 0,
  sautes: 0,
  stations: 0,
  ecrits: [] as { nom: string; num: number }[],
};

const police = (taille: number): string => `700 ${taille}px Poppins, Symboles, sans-serif`;

/** Writes with a halo, in the alignment that is set. */
export function carteEcrit(
  g: Crayon,
  texte: string,
  x: number,
  y: number,
  couleur: string,
  taille: number,
  halo = ENCRE,
): void {
  g.font = police(taille);
  g.lineJoin = 'round';
  g.lineWidth = Math.max(1.2, 0.3 * taille);
  g.strokeStyle = halo;
  g.strokeText(texte, x, y);
  g.fillStyle = couleur;
  g.fillText(texte, x, y);
}

export function largeurTexte(g: Crayon, texte: string, taille: number): number {
  g.font = police(taille);
  return g.measureText(texte).width;
}

export function disque(g: Crayon, x: number, y: number, r: number, fond: string): void {
  g.beginPath();
  g.arc(x, y, r, 0, 2 * Math.PI);
  g.fillStyle = fond;
  g.fill();
}

/** Outlines the current path. */
export function cerne(g: Crayon, couleur: string, largeur: number): void {
  g.strokeStyle = couleur;
  g.lineWidth = largeur;
  g.stroke();
}

/** Boxes that only touch leave each other free. */
export function estLibre(boites: readonly Boite[], { x, y, w, h }: Boite): boolean {
  return !boites.some(
    (b) => Math.abs(x - b.x) < (w + b.w) / 2 && Math.abs(y - b.y) < (h + b.h) / 2,
  );
}

/** What lies around a plan `cote` wide: no text may reach in there. */
export const bords = (cote: number): Boite[] =>
  [
    [-1, 0.5],
    [2, 0.5],
    [0.5, -1],
    [0.5, 2],
  ].map(([x, y]) => ({ x: x * cote, y: y * cote, w: 2 * cote, h: 2 * cote }));

/** The nearest place to `p` where a text that takes `taille` is whole. */
export const dedans = (cote: number, p: number, taille: number): number =>
  clampv(p, taille / 2, cote - taille / 2);

/**
 * Tries the numbers of a piste from the bottom: its ends, and the others five apart. One that
 * finds no room hands its turn to the next.
 */
export function numerote<S extends { num: number; total: number }>(
  stations: readonly S[],
  ecrit: (station: S) => boolean,
): void {
  let dernier = Number.NEGATIVE_INFINITY;
  for (const s of stations) {
    const candidat = s.num === 1 || s.num === s.total || s.num - dernier >= CARTE_BAL_MOD;
    if (candidat && ecrit(s)) dernier = s.num;
  }
}

/** Writes the height of each altimeter circle, on a mountain `cote` wide around its summit. */
export function ecrisAltitudes(g: Crayon, [cx, cy]: Point, cote: number, boites: Boite[]): void {
  if (!reglages.ENABLE_CARTE_DOMAINE) return;
  carteDomInfo.cercles = 0;
  for (const { alt, r, maitre } of graduations()) {
    const taille = maitre ? 13 : 11;
    const texte = `${alt} m`;
    const w = largeurTexte(g, texte, taille) + 5;
    for (const sens of [0, Math.PI]) {
      // Along its circle, where no place has its name.
      const places = [0, 0.15, -0.15, 0.3, -0.3].map((ecart): Point => {
        const a = Math.PI / 4 + ecart + sens;
        return [cx + (r * cote * Math.cos(a)) / 2, cy - (r * cote * Math.sin(a)) / 2];
      });
      const place = reserve(boites, places, w, taille + 4);
      if (!place) continue;
      carteEcrit(g, texte, ...place, maitre ? '#fff' : '#dee9fa', taille);
      carteDomInfo.cercles++;
    }
  }
}

/** The first of the points where the box is free, reserved. */
export function reserve(
  boites: Boite[],
  points: Iterable<Point>,
  w: number,
  h: number,
): Point | null {
  for (const [x, y] of points) {
    const boite = { x, y, w, h };
    if (!estLibre(boites, boite)) continue;
    boites.push(boite);
    return [x, y];
  }
  return null;
}

/** Points beside a station, on both sides of its piste. */
function* aCote([x, y]: Point, { tx, tz }: StationBalise, ecarts: readonly number[]) {
  const l = Math.hypot(tx, tz) || 1;
  for (const d of ecarts) yield [x - (tz / l) * d, y + (tx / l) * d] as Point;
}

const ECARTS_NUMERO = [11, -11, 18, -18, 25, -25, 33, -33];
const ECARTS_NOM = [15, -15, 25, -25, 36, -36, 0];

function ecrisNumero(g: Crayon, [x, y]: Point, w: number, { num, couleur }: StationBalise): void {
  const r = NUMERO / 2;
  g.beginPath();
  g.roundRect(x - w / 2, y - r, w, NUMERO, r);
  cerne(g, ENCRE, 2.3);
  g.fillStyle = couleurCarte(couleur);
  g.fill();
  cerne(g, LISERE, 0.9);
  g.font = police(11.5);
  g.fillStyle = '#fff';
  g.fillText(`${num}`, x, y + 0.8);
}

/** Points on rings around a place, the nearest first. */
export function* autour([x, y]: Point, rayons: readonly number[]): Generator<Point> {
  for (const r of rayons) {
    for (let k = 0; k < 12; k++) {
      const a = (k * Math.PI) / 6;
      yield [x + r * Math.cos(a), y + r * Math.sin(a)];
    }
  }
}

/** Along the piste from its middle, then farther and farther from it. */
function* placesNom(piste: readonly StationBalise[], P: (s: StationBalise) => Point) {
  const milieu = (piste.length - 1) / 2;
  const rangs = piste.map((_, i) => i);
  rangs.sort((a, b) => Math.abs(a - milieu) - Math.abs(b - milieu));
  for (const i of rangs) yield* aCote(P(piste[i]), piste[i], ECARTS_NOM);
  for (let r = 22; r < 100; r += 4) for (const i of rangs) yield* autour(P(piste[i]), [r]);
}

/**
 * Writes numbers and names on a plan `cote` wide where `P` places a map point. They keep off `boites`
 * and are added to them.
 */
export function carteDomaine(
  g: Crayon,
  cote: number,
  P: (u: number, v: number) => Point,
  boites: Boite[],
): void {
  if (!reglages.ENABLE_CARTE_DOMAINE) return;
  const place = ({ x, z }: StationBalise): Point => P(enCarte(x), enCarte(z));
  const pistes = new Map<string, StationBalise[]>();
  const stations = toutesLesStations();
  const ecrits: { nom: string; num: number }[] = [];
  let sautes = 0;
  let forces = 0;
  for (const s of stations) {
    disque(g, ...place(s), 1.8, '#fff');
    cerne(g, ENCRE, 0.7);
    const piste = pistes.get(s.nom);
    if (piste) piste.push(s);
    else pistes.set(s.nom, [s]);
  }
  for (const piste of pistes.values()) {
    piste.sort((a, b) => a.num - b.num);
    numerote(piste, (s) => {
      const w = Math.max(NUMERO, largeurTexte(g, `${s.num}`, 11.5) + 9);
      const point = reserve(boites, aCote(place(s), s, ECARTS_NUMERO), w, NUMERO);
      if (point) {
        ecrisNumero(g, point, w, s);
        ecrits.push({ nom: s.nom, num: s.num });
      } else sautes++;
      return point !== null;
    });
  }
  // Names come last: they have a whole piste to choose from, a number only its marker.
  for (const [nom, piste] of pistes) {
    const w = largeurTexte(g, nom, 13) + 4 + NOM_PAST;
    const libre = reserve(boites, placesNom(piste, place), w, 16);
    if (!libre) forces++;
    const [milieu, y] = libre ?? place(piste[piste.length >> 1]);
    const x = dedans(cote, milieu, w);
    carteEcrit(g, nom, x + NOM_PAST / 2, y, '#fff', 13);
    disque(g, x - w / 2 + NOM_PAST / 2, y, 4.6, couleurCarte(piste[0].couleur));
    cerne(g, LISERE, 0.9);
  }
  Object.assign(carteDomInfo, {
    noms: pistes.size,
    forces,
    nums: ecrits.length,
    sautes,
    stations: stations.length,
    ecrits,
  });
}
