// Chalets are lived in: their fire is lit, in one of two a dog barks, and wood cracks in the cold.
// What must stay the same from one start to the next is drawn from the place of the house; what must
// never repeat is drawn by chance.

import { Box3 } from 'three';
import { AUDIO_SRC, actx, echoVers, masterGain, playDistant } from '../../audio/audio-jeu';
import { branche, creeBruit, creeFiltre, creeGain, creePan, creeSource } from '../../audio/noeuds';
import { criDeLoin } from '../../audio/vent-nuit';
import { wX, wZ } from '../../commun/coordonnees';
import { hasardDans } from '../../commun/hasard';
import { muet } from '../../commun/muet';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge } from '../../etat/etat-luge';
import { editObjects, type recObjet } from '../../etat/etat-objets';
import { hDessine } from '../../terrain/dessin/sol-dessine';
import { ARRIVEES } from '../../terrain/formes/versants';
import { genre } from '../../terrain/objets/genres';
import {
  chemineePoint,
  FAITE,
  reglages as reglagesCheminee,
  type Sortie,
  tirage,
} from './cheminee';
import {
  FAM_CHEMINEE,
  panacheEteint,
  panacheSource,
  reglages as reglagesPanaches,
} from './panaches';

export const reglages = {
  /** Share of the chalets whose fire is lit. */
  FUM_PART: 1,
  ENABLE_BOIS_CRAQUE: true,
  /** Earshot in metres, seconds between two sounds, volume. */
  BOIS_RAYON: 48,
  BOIS_DELAI: [4.5, 13] as [number, number],
  BOIS_VOL: 0.6,
  ENABLE_CHIEN_CHALET: true,
  /** Share of the lived-in chalets that keep a dog. */
  CHIEN_PART: 0.5,
  CHIEN_RAYON: 300,
  CHIEN_DELAI: [9, 26] as [number, number],
  CHIEN_VOL: 0.85,
  /** Barks in a row. */
  CHIEN_SALVE: [2, 4] as [number, number],
};

const FEU = [127.1, 311.7, 43758.5453] as const;
const CHIEN = [57.7, 419.2, 12345.6789] as const;

interface Place {
  u: number;
  v: number;
}

export const feuAllume = ({ u, v }: Place): boolean => tirage(u, v, FEU) <= reglages.FUM_PART;
const aUnChien = ({ u, v }: Place): boolean => tirage(u, v, CHIEN) <= reglages.CHIEN_PART;

const chalets = (): recObjet[] => editObjects.filter((o) => genre(o.type).habite);

// ---- smoke ----

const _boite = new Box3();

/** Just under the top of the box: smoke born on top would look laid there. */
function dansLaBoite({ root, u, v }: recObjet): Sortie | null {
  const { min, max } = _boite.setFromObject(root);
  if (!Number.isFinite(min.y)) return null;
  return {
    x: (min.x + max.x) / 2 + (tirage(u, v, FAITE) - 0.5) * (max.x - min.x) * 0.42,
    y: max.y - Math.min(0.6, 0.1 * (max.y - min.y)),
    z: (min.z + max.z) / 2 + (tirage(u, v, CHIEN) - 0.5) * (max.z - min.z) * 0.42,
    quoi: 'faîte',
  };
}

function sortie(rec: recObjet): Sortie | null {
  try {
    const { root, u, v } = rec;
    const mesuree = reglagesCheminee.ENABLE_CHEMINEE_MESUREE;
    const point = mesuree ? chemineePoint(root, u, v) : null;
    if (point) return point;
  } catch (e) {
    muet(e, 'chalets:cheminee');
  }
  return dansLaBoite(rec);
}

/** Where placed chalets smoke. */
const fumees: Sortie[] = [];

/** Lets every lit chalet smoke, and no place that one has left; answers how many do. */
export function batirCheminees(): number {
  for (const point of fumees.splice(0)) panacheEteint(point);
  if (!reglagesPanaches.ENABLE_CHEMINEE_FUMEE) return 0;
  for (const rec of chalets().filter(feuAllume)) {
    const point = sortie(rec);
    if (!point) continue;
    fumees.push(point);
    const { x, y, z } = point;
    panacheSource({ fam: FAM_CHEMINEE, x, y, z, sol: hDessine(rec.u, rec.v) });
  }
  return fumees.length;
}

// ---- sounds ----

interface Point {
  x: number;
  z: number;
  /** Frame of a building: it cracks deep. */
  gros?: boolean;
}

export const boisPts: Point[] = [];
export const chienPts: Point[] = [];

/** Finds the wood that cracks; answers how many pieces. */
export function batirBois(): number {
  boisPts.length = 0;
  for (const { type, u, v } of editObjects) {
    const { craque } = genre(type);
    if (craque) boisPts.push({ x: wX(u), z: wZ(v), gros: craque === 'grave' });
  }
  return boisPts.length;
}

/** Finds the yards that a dog guards, at the arrivals too; answers how many. */
export function batirChiens(): number {
  chienPts.length = 0;
  for (const lieu of [...chalets().filter(feuAllume), ...ARRIVEES]) {
    if (aUnChien(lieu)) chienPts.push({ x: wX(lieu.u), z: wZ(lieu.v) });
  }
  return chienPts.length;
}

/** Now and then lets one of the points within earshot sound, not always the nearest. */
export function creeTour(
  points: readonly Point[],
  ecoute: () => { actif: boolean; rayon: number; delai: [number, number] },
  joue: (d: number, pan: number, point: Point) => void,
): (dt: number) => void {
  let t = 0;
  let attente = 0;
  return (dt) => {
    const { actif, rayon, delai } = ecoute();
    if (!actif || !etatLuge.started || !etatJeu.playing || etatJeu.paused) return;
    if (points.length === 0) return;
    t += dt;
    attente ||= hasardDans(delai);
    if (t < attente) return;
    t = 0;
    attente = hasardDans(delai);
    const x = wX(etatLuge.rx);
    const z = wZ(etatLuge.rz);
    const pres = points.filter((p) => Math.hypot(p.x - x, p.z - z) < rayon);
    if (pres.length === 0) return;
    const point = pres[Math.floor(Math.random() * pres.length)];
    const d = Math.max(0.5, Math.hypot(point.x - x, point.z - z));
    // What lies along the rider's right hand is heard on the right.
    const cap = etatLuge.ryaw;
    const pan = (-(point.x - x) * Math.cos(cap) + (point.z - z) * Math.sin(cap)) / d;
    joue(d, pan, point);
  };
}

/** Each image: cracking wood. */
export const boisCraqueMaj = creeTour(
  boisPts,
  () => ({
    actif: reglages.ENABLE_BOIS_CRAQUE,
    rayon: reglages.BOIS_RAYON,
    delai: reglages.BOIS_DELAI,
  }),
  (d, pan, { gros }) => boisToc(d, pan, gros),
);

/** Each image: barking dogs. */
export const chienMaj = creeTour(
  chienPts,
  () => ({
    actif: reglages.ENABLE_CHIEN_CHALET,
    rayon: reglages.CHIEN_RAYON,
    delai: reglages.CHIEN_DELAI,
  }),
  chienAboie,
);

/** How often each was heard since the page was loaded, for authors. */
export const entendus = { bois: 0, chiens: 0 };

let bruitSec: AudioBuffer | null = null;

/** One knock `d` metres away: a short noise in a wooden box. False while there is no sound. */
export function boisToc(d: number, pan: number, gros = false): boolean {
  if (!actx || !masterGain) return false;
  const ctx = actx;
  bruitSec ??= creeBruit(ctx, 0.25);
  const pres = Math.max(0, 1 - d / reglages.BOIS_RAYON);
  const source = creeSource(ctx, bruitSec);
  source.playbackRate.value = hasardDans([0.8, 1.3]);
  const hauteur = gros ? hasardDans([210, 370]) : hasardDans([520, 940]);
  const finesse = hasardDans([7, 13]);
  const niveau = creeGain(ctx, 0.0001);
  const cote = creePan(ctx, pan);
  branche(
    source,
    creeFiltre(ctx, 'bandpass', hauteur, finesse),
    // The air takes high notes first: a far knock is dull, not only weak.
    creeFiltre(ctx, 'lowpass', 700 + 3200 * pres * pres, 0.7),
    niveau,
    cote,
  );
  const sortie = cote ?? niveau;
  branche(sortie, creeGain(ctx, 0.78), masterGain);
  branche(sortie, creeGain(ctx, 0.3 * (1 - 0.6 * pres)), echoVers(masterGain));
  const t = ctx.currentTime;
  // The box lets so little of the noise through that nobody would hear it.
  const rendu = Math.sqrt((ctx.sampleRate * finesse) / (Math.PI * hauteur));
  const fort = Math.max(0.0002, reglages.BOIS_VOL * rendu * (0.25 + 0.75 * pres * pres));
  niveau.gain.setValueAtTime(0.0001, t);
  niveau.gain.exponentialRampToValueAtTime(fort, t + 0.003);
  niveau.gain.exponentialRampToValueAtTime(0.0001, t + hasardDans([0.09, 0.15]));
  source.start(t);
  source.stop(t + 0.3);
  entendus.bois++;
  return true;
}

/** A few barks `d` metres away, no two alike; answers how they sound. */
export function chienAboie(d: number, pan: number) {
  const [peu, beaucoup] = reglages.CHIEN_SALVE;
  const n = peu + Math.floor(Math.random() * (beaucoup - peu + 1));
  const cri = criDeLoin(reglages.CHIEN_VOL, d);
  const aboie = (volume: number) =>
    playDistant(AUDIO_SRC.dog, { ...cri, pan, volume, rate: hasardDans([0.94, 1.06]) });
  aboie(cri.volume);
  entendus.chiens++;
  for (let i = 1; i < n; i++) {
    setTimeout(
      () => aboie(cri.volume * hasardDans([0.82, 1.12])),
      1000 * i * hasardDans([0.28, 0.5]),
    );
  }
  return { n, ...cri, pan, d };
}
