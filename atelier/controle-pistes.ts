// Checks what fails silently in play: slabs that never break, pistes through houses, races whose
// gates count too early, a mountain without room for its stars.
import { enCarte, worldMeters } from '../commun/coordonnees';
import { enChemin, longueurDe } from '../modes/courses/course';
import { portesSlalomCourse } from '../modes/courses/slalom-courses';
import { hSolDessine } from '../terrain/dessin/sol-dessine';
import { PT_LONG, pumptrackLocal } from '../terrain/formes/pumptrack';
import { creeTirage } from '../terrain/hauteurs/noise';
import type { PlaqueGlace } from '../terrain/neige/glace-facteur';
import {
  bordLocal,
  couleurPiste,
  nomPiste,
  pisteBalisee,
  type TracePiste,
} from '../terrain/pistes/pistes';
import { pistesPose, surDamee } from '../terrain/pistes/pistes-grille';
import { COULOIRS } from '../world/avalanches/avalanche-couloirs';
import type { FormePlaque } from '../world/avalanches/plaque-forme';
import {
  COULEE_MIN,
  controleDepart,
  coulee,
  coursesSurPlaque,
} from '../world/hors-jeu/avalanche-departs';
import { courseLibre, type Exige, entre, estLisse, glaces, sauts, sol } from './controle-glisse';
import type { Course } from './courses';
import { COURSES, LIBRE } from './lieux';
import { lisMaisons } from './maisons';

const W = worldMeters;

/**
 * What one run of controle gives back: fautes is empty when the rules hold, and texte is written
 * either way.
 */
export interface Releve {
  texte: string;
  /** All the broken rules, one a line. */
  fautes: string[];
  /** Room for a star each. */
  etoiles: [number, number][];
}

/** The ground must be final, pistes included. */
export function controle(
  pistes: readonly TracePiste[],
  courses: readonly Course[],
  glace: readonly PlaqueGlace[],
): Releve {
  // Comes before the checks, because couloirs asks surDamee, from the same module, where the snow
  // is groomed.
  pistesPose(pistes);
  const fautes: string[] = [];
  // Notes the fault instead of throwing, so that one run reports the broken rules together.
  const exige = (vrai: boolean, faute: string): void => {
    if (!vrai) fautes.push(faute);
  };
  // Filled by couloirs, which must stay first in the list below: the entries run in order, and
  // parcours, epreuves and courseLibre read the slabs. With none, Math.min over an empty list
  // gives Infinity and parcours would let a piste cross a slab without a word.
  const plaques: FormePlaque[] = [];
  const lignes = [
    couloirs(exige, plaques),
    parcours(exige, pistes, plaques),
    epreuves(exige, courses, plaques),
    courseLibre(exige, courses, plaques),
    sauts(exige),
    glaces(exige, glace, pistes, courses),
  ];
  const etoiles = placesDEtoiles();
  exige(etoiles.length >= 50, `${etoiles.length} places d’étoiles sur 50`);
  const texte = `  ${lignes.join('\n  ')}\n  ${etoiles.length} places d’étoiles`;
  return { texte, fautes, etoiles };
}

/**
 * Pushes one slab per corridor, in the order of COULOIRS, even when its start fails a rule. So a
 * slab's index is its corridor's number, and epreuves counts on that.
 */
function couloirs(exige: Exige, plaques: FormePlaque[]): string {
  const pentes: number[] = [];
  const chutes: number[] = [];
  const longs: number[] = [];
  for (const [i, c] of COULOIRS.entries()) {
    const surPiste = (x: number, z: number): boolean => surDamee(enCarte(x), enCarte(z));
    const d = controleDepart(c, hSolDessine, W, surPiste);
    const { long } = coulee(c, d.plaque, hSolDessine, W);
    plaques.push(d.plaque);
    pentes.push(d.pente);
    chutes.push(d.denivele);
    longs.push(long);
    exige(d.ok, `couloir ${i} (${c.rep}) : ${d.raisons.join(', ')}`);
    exige(long >= COULEE_MIN, `couloir ${i} (${c.rep}) : coulée de ${long.toFixed(0)} m`);
  }
  return `${COULOIRS.length} couloirs : ${entre(pentes, '°')}, ${entre(chutes, ' m')} de haut, coulées de ${entre(longs, ' m')}`;
}

/** Metres from x, z to the outline of a slab, roughly; negative inside. */
function horsPlaque(p: FormePlaque, x: number, z: number): number {
  // s and t are the offset from the centre along the slab's two axes, and q is 1 on the outline.
  // The distance is taken along the ray from the centre, so outside it can exceed the shortest
  // one. With a = 20, b = 10, s = 30 and t = 0, q is 1.5 and the result 30 × (1 − 1/1.5) = 10 m.
  const s = (x - p.x) * p.px + (z - p.z) * p.pz;
  const t = (x - p.x) * p.dx + (z - p.z) * p.dz;
  const q = Math.hypot(s / p.a, t / p.b);
  return Math.hypot(s, t) * (1 - 1 / q);
}

/** Steepness that a piste of a colour may have over 60 m; the others have jumps and walls. */
const DOUCES = ['vert', 'bleu'];

/**
 * Looks at marked pistes only. Slabs, pumptrack and houses are measured from the points of the
 * trace, not from the legs between them, so a trace needs points close enough together.
 */
function parcours(exige: Exige, pistes: readonly TracePiste[], plaques: FormePlaque[]): string {
  const maisons = lisMaisons();
  const pentes: number[] = [];
  let long = 0;
  const balisees = pistes.filter(pisteBalisee);
  for (const piste of balisees) {
    const [nom, couleur] = [nomPiste(piste), couleurPiste(piste)];
    const l = longueurDe(piste);
    long += l;
    // Mean slope: the drop from first to last point over the length along the trace.
    pentes.push((sol(piste[0][0], piste[0][1]) - sol(...fin(piste))) / l);
    for (const [x, z, w = 0] of piste) {
      const bande = w / 2 + bordLocal(w);
      const d = Math.min(...plaques.map((p) => horsPlaque(p, x, z)));
      exige(d >= bande + 3, `${nom} : plaque à ${d.toFixed(0)} m de l’axe en ${x}, ${z}`);
      const { t, s } = pumptrackLocal(x, z);
      // Free means more than 40 m before or beyond the pumptrack's length, or far enough to its
      // side: for a piste 20 m wide, 35 + 10 = 45 m from its line.
      const libre = t < -40 || t > PT_LONG + 40 || Math.abs(s) >= 35 + w / 2;
      exige(libre, `${nom} : sur le pumptrack en ${x}, ${z}`);
      const m = Math.min(...maisons.map(([a, b]) => Math.hypot(a - x, b - z)));
      exige(m >= w / 2 + 8, `${nom} : maison à ${m.toFixed(0)} m de l’axe en ${x}, ${z}`);
    }
    if (!DOUCES.includes(couleur)) continue;
    // Leaves out the first and last 100 m, so a piste of 200 m or less isn't measured. The
    // stretches of 60 m overlap, as they start 20 m apart. Each must drop between 3 m and 19.8 m;
    // one that climbs gives a negative slope and fails.
    for (let s = 100; s < l - 100; s += 20) {
      const [a, b] = [enChemin(piste, s), enChemin(piste, s + 60)];
      const pente = (sol(a.x, a.z) - sol(b.x, b.z)) / 60;
      const ici = `${nom} : pente de ${pente.toFixed(2)} à ${s} m`;
      exige(pente >= 0.05 && pente <= 0.33, ici);
    }
  }
  return `${balisees.length} pistes, ${(long / 1000).toFixed(1)} km : pente moyenne de ${entre(pentes, '')}`;
}

/**
 * Leaves the width out, so that the result can be spread into the two parameters of sol.
 */
function fin(piste: TracePiste): [number, number] {
  const [x, z] = piste[piste.length - 1];
  return [x, z];
}

function epreuves(exige: Exige, courses: readonly Course[], plaques: FormePlaque[]): string {
  for (const [i, c] of courses.entries()) {
    const { nom, chemins, longueur } = c;
    // Races are matched to COURSES by position. One beyond the end of that list is compared with
    // its own length and passes.
    exige(longueur === (COURSES[i]?.longueur ?? longueur), `${nom} : ${longueur} m`);
    // Distances here are from the summit, at 0, 0. Only the first path of a race is looked at.
    exige(
      Math.max(...chemins[0].map(([x, z]) => Math.hypot(x, z))) < 2432,
      `${nom} : trop près de l’anneau d’arrivée`,
    );
    exige(Math.hypot(...c.depart) > 300, `${nom} : départ trop près du sommet`);
    const portes = portesSlalomCourse(c).map((p) => p.distance);
    for (let k = 1; k < portes.length; k++) {
      exige(!porteTot(chemins[0], portes[k - 1], portes[k]), `${nom} : porte ${k + 1} trop tôt`);
    }
  }
  // Pairs of race name and slab number, in slab order. The joined texts must be equal, so a
  // missing crossing is a fault just like an unwanted one: the free race cuts slabs 7 to 10, and
  // no other race cuts any.
  const coupees = plaques.flatMap((p, i) => coursesSurPlaque(p, courses).map((n) => `${n} ${i}`));
  const voulues = [7, 8, 9, 10].map((i) => `${courses[LIBRE]?.nom} ${i}`);
  exige(coupees.join() === voulues.join(), `plaques : ${coupees.join(', ')}`);
  return `${courses.length} courses : ${courses.map((c) => `${c.nom} ${c.longueur} m`).join(', ')}`;
}

/** Whether the way from one gate to the next reaches the line of the next one early. */
function porteTot(chemin: Course['chemins'][0], de: number, vers: number): boolean {
  // The product below is the distance to the next gate's line, negative before it. On a straight
  // way it is −10 at 10 m from the gate; a bend that brings it above −4 sooner counts as early.
  // The line has no ends, so passing far to the side counts too. The last 8 m are left out, as
  // there the rider is meant to come close.
  const p = enChemin(chemin, vers);
  for (let s = de; s < vers - 8; s += 2) {
    const q = enChemin(chemin, s);
    if ((q.x - p.x) * p.dx + (q.z - p.z) * p.dz > -4) return true;
  }
  return false;
}

/** Flat, smooth spots 200 m apart, as the star hunt draws them. */
function placesDEtoiles(): [number, number][] {
  const alea = creeTirage(2026);
  const places: [number, number][] = [];
  // A spot once taken keeps later draws 200 m away, so the count depends on the order of the
  // draws, and 50 is what this order must reach, not the most that would fit.
  for (let k = 0; k < 1600; k++) {
    const a = alea() * 2 * Math.PI;
    const r = 300 + alea() * 2050;
    const [x, z] = [Math.cos(a) * r, Math.sin(a) * r];
    const loin = places.every(([px, pz]) => Math.hypot(px - x, pz - z) >= 200);
    if (loin && estDoux(x, z)) places.push([x, z]);
  }
  return places;
}

/**
 * Tests the centre, then eight points 6 m around it, 45° apart. For k = 0 the distance is 0, so
 * the angle doesn't matter.
 */
function estDoux(x: number, z: number): boolean {
  for (let k = 0; k < 9; k++) {
    const d = k ? 6 : 0;
    const a = (k * Math.PI) / 4;
    if (!estLisse(x + d * Math.cos(a), z + d * Math.sin(a))) return false;
  }
  return true;
}
