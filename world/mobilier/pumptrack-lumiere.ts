// Street lamps along both edges of the pumptrack, which wake ahead of the rider and go out behind
// him: from afar the track is dark, and a stretch of light travels along it.
import { Color } from 'three';
import { clampv, smooth } from '../../commun/calcul';
import { worldMeters } from '../../commun/coordonnees';
import { _glowTex } from '../../render/lampes/eclairage';
import {
  type Flaque,
  geometrieFlaquesLampadaires,
  LAMPADAIRE_FLAQUE_M,
  materiauFlaqueLampadaire,
  poseLumieres,
} from '../../render/lampes/flaques';
import { creeNuee, type Nuee } from '../../render/scene/nuee';
import { etatVue } from '../../render/scene/scene';
import { parseGlb_fetch } from '../../ride/modeles/glb-parser';
import { _hDessine } from '../../terrain/dessin/sol-dessine';
import { pumptrackLocal } from '../../terrain/formes/pumptrack';
import { appliqueObjetsGeneres } from '../objets/objets-generes-editables';
import { nomPiste, type TracePiste } from '../pistes/pistes';
import { distAxe, pasAPas, preparerTrace, surCarte } from './balises';
import { instancieLampadaires, LAMPADAIRE_FILE, type LotLampadaires } from './lampadaire';
import { lotPose } from './lots-mobilier';

/** Metres between two lamps of one side. */
const PTL_PAS = 50;
/** Glow in the air around a lantern. */
const HALO = { taille: 5.5, force: 0.62, couleur: new Color(0xffa848) };
/** Seconds that it takes to follow. */
const PTL_TAU = 0.35;
/** Metres beside the track within which a rider wakes its lamps, and where they have gone out. */
const COULOIR = [60, 150] as const;

/** Metres ahead of the rider where lamps wake and where they burn fully, and the same behind him. */
export const PORTEES = { avant: 150, plein: 82.5, pleinArriere: 36, arriere: 80 };

/** Light of a lamp `dl` metres ahead of the rider, 0 to 1. */
export function ptlIntensite(dl: number): number {
  const { avant, plein, pleinArriere, arriere } = PORTEES;
  return dl < 0 ? 1 - smooth(pleinArriere, arriere, -dl) : 1 - smooth(plein, avant, dl);
}

interface Lampe {
  /** What names it among objects that people move. */
  _genereSource: string;
  x: number;
  z: number;
  rotY: number;
  echelle?: number;
  sink?: number;
}

function placesLampes(pistes: readonly TracePiste[]): Lampe[] {
  const piste = pistes.find((trace) => /pumptrack/i.test(nomPiste(trace)));
  const preparee = preparerTrace(piste);
  if (!preparee) return [];
  const places = pasAPas(preparee, PTL_PAS).flatMap(({ x, z, tx, tz, w, s }) =>
    [-1, 1].map((cote) => ({
      _genereSource: `${nomPiste(piste)}:${s.toFixed(2)}:${cote}`,
      x: x - tz * cote * distAxe(w),
      z: z + tx * cote * distAxe(w),
      rotY: cote < 0 ? 0 : Math.PI,
    })),
  );
  return appliqueObjetsGeneres(
    'reverbere-pumptrack',
    places.filter(({ x, z }) => surCarte(x, z)),
  );
}

interface Piste {
  lot: LotLampadaires;
  halos: Nuee;
  lampes: (Flaque & { t: number })[];
  /** Light of each halo now. */
  lueurs: Float32Array;
}

let piste: Piste | null = null;
/** Rider on the track in metres from its start, and strength of all pools. */
const uRider = { value: 0 };
const uForce = { value: 0 };
let arme = false;
/** Halos still shine, or have just gone out. */
let vivant = false;

/** The same law as `ptlIntensite`, for the pools. */
const MODULATION = {
  uniforms: { uRider, uForce },
  entete: 'uniform float uRider;\nuniform float uForce;',
  part: `uForce * (vT < uRider
    ? 1.0 - smoothstep(${PORTEES.pleinArriere.toFixed(1)}, ${PORTEES.arriere.toFixed(1)}, uRider - vT)
    : 1.0 - smoothstep(${PORTEES.plein.toFixed(1)}, ${PORTEES.avant.toFixed(1)}, vT - uRider))`,
};

/** Stands the lamps, all dark. */
export async function construirePumptrackLumiere(pistes: readonly TracePiste[]): Promise<void> {
  const places = placesLampes(pistes);
  const modele = places.length
    ? await parseGlb_fetch(`./assets/models/custom/${LAMPADAIRE_FILE}`)
    : null;
  if (!modele) return;
  const pieds = places.map(({ x, z, rotY, echelle, sink = 0 }) => {
    const y = _hDessine(x / worldMeters + 0.5, z / worldMeters + 0.5) - sink;
    return { x, y, z, yaw: rotY, scale: echelle };
  });
  const lot = instancieLampadaires(modele, pieds);
  const lampes = pieds.map(({ x, y, z, scale = 1 }, i) => ({
    lampe: { x, y: y + lot.hauteurTete * scale, z },
    cle: `ptl:${places[i]._genereSource}`,
    t: pumptrackLocal(x, z).t,
  }));
  const halos = creeNuee(lampes.length, _glowTex(), { rang: 3 });
  lampes.forEach((_, i) => {
    halos.teinte(i, HALO.couleur);
  });
  const matiere = materiauFlaqueLampadaire(undefined, MODULATION);
  poseLumieres('pumptrack', lampes, geometrieFlaquesLampadaires, matiere, LAMPADAIRE_FLAQUE_M);
  lotPose(lot.mesh);
  halos.objet.userData.lampe = true;
  etatVue.scene.add(halos.objet);
  piste = { lot, halos, lampes, lueurs: new Float32Array(lampes.length) };
  lot.allume(arme);
}

/** Lets the lamps burn, or puts all out at once: on the title and by day. */
export function pumptrackLumActif(on: boolean): void {
  if (on === arme) return;
  arme = on;
  piste?.lot.allume(on);
  if (on) return;
  uForce.value = 0;
  piste?.lueurs.fill(0);
  dessineHalos();
}

function dessineHalos(): void {
  if (!piste) return;
  const { halos, lampes, lueurs } = piste;
  for (let i = 0; i < lampes.length; i++) {
    const { x, y, z } = lampes[i].lampe;
    halos.pose(i, x, y, z, HALO.force * lueurs[i], HALO.taille);
  }
  halos.envoie();
}

/** Each image; the rider is at x, z in metres. */
export function majPumptrackLumiere(dt: number, x: number, z: number): void {
  if (!piste || !arme) return;
  const { t, s } = pumptrackLocal(x, z);
  const force = 1 - smooth(COULOIR[0], COULOIR[1], Math.abs(s));
  uRider.value = t;
  uForce.value = force;
  const { lampes, lueurs } = piste;
  const part = clampv(dt / PTL_TAU, 0, 1);
  const avant = vivant;
  vivant = false;
  for (let i = 0; i < lampes.length; i++) {
    const but = force * ptlIntensite(lampes[i].t - t);
    const lueur = lueurs[i] + (but - lueurs[i]) * part;
    // A weak one is put out only as it fades, or none would ever wake.
    lueurs[i] = lueur < 0.002 && but <= lueur ? 0 : lueur;
    if (lueurs[i] > 0) vivant = true;
  }
  if (vivant || avant) dessineHalos();
}
