// Street lamps along both edges of the pumptrack, which wake ahead of the rider and go out behind
// him: from afar the track is dark, and a stretch of light travels along it.
import { Color, type ShaderMaterial, Vector4 } from 'three';
import { clampv, lerpv, smooth } from '../../commun/calcul';

import { regle } from '../../commun/regle';
import { etatVue } from '../../etat/etat-vue';
import { glowTex } from '../../render/lampes/eclairage';
import {
  type Flaque,
  geometrieFlaquesLampadaires,
  LAMPADAIRE_FLAQUE_M,
  LUMIERE_LAMPADAIRE,
  materiauFlaqueLampadaire,
  poseLumieres,
} from '../../render/lampes/flaques';
import { creeNuee, type Nuee } from '../../render/scene/nuee';
import { parseGlb_fetch } from '../../ride/modeles/glb-parser';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { pumptrackLocal } from '../../terrain/formes/pumptrack';
import { nomPiste, type TracePiste } from '../../terrain/pistes/pistes';
import { appliqueObjetsGeneres } from '../objets/objets-generes-editables';
import { distAxe, pasAPas, preparerTrace, surCarte } from './balises';
import { instancieLampadaires, LAMPADAIRE_FILE, type LotLampadaires } from './lampadaire';
import { lotPose } from './lots-mobilier';

/** Metres between two lamps of one side. */
const PTL_PAS = 50;
/** Seconds that it takes to follow. */
const PTL_TAU = 0.35;
/** Metres beside the track within which a rider wakes its lamps, and where they have gone out. */
const COULOIR = [60, 150] as const;

export const reglages = {
  /** Metres ahead of the rider where lamps wake, and behind him where they have gone out. */
  PTL_AVANT: 150,
  PTL_ARRIERE: 80,
  /** Strength of the glow in the air, its width in metres, and strength of the light on the snow. */
  PTL_HALO_OP: 0.62,
  PTL_HALO_M: 5.5,
  PTL_SOL: 1,
  /** Colour of the glow. */
  PTL_COL: LUMIERE_LAMPADAIRE.halo,
};

/** Shares of these ways on which lamps burn fully, ahead and behind. */
const PTL_MONTE = 0.55;
const PTL_DESCEND = 0.45;

/** Light of a lamp `dl` metres ahead of the rider, 0 to 1. */
export function ptlIntensite(dl: number): number {
  const { PTL_AVANT: avant, PTL_ARRIERE: arriere } = reglages;
  if (dl < 0) return 1 - smooth(PTL_DESCEND * arriere, arriere, -dl);
  return 1 - smooth(PTL_MONTE * avant, avant, dl);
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
  nom: string;
  lot: LotLampadaires;
  halos: Nuee;
  flaques: ShaderMaterial;
  lampes: (Flaque & { t: number })[];
  /** Light of each halo now. */
  lueurs: Float32Array;
}

let piste: Piste | null = null;
/** Rider on the track in metres from its start, and strength of all pools. */
const uRider = { value: 0 };
const uForce = { value: 0 };
/** Where pools burn fully and where they begin, ahead of him, and the same behind. */
const uPortees = { value: new Vector4() };
let arme = false;
/** Halos still shine, or have just gone out. */
let vivant = false;

/** The same law as `ptlIntensite`, for the pools. */
const MODULATION = {
  uniforms: { uRider, uForce, uPortees },
  entete: 'uniform float uRider;\nuniform float uForce;\nuniform vec4 uPortees;',
  part: `uForce * (vT < uRider
    ? 1.0 - smoothstep(uPortees.z, uPortees.w, uRider - vT)
    : 1.0 - smoothstep(uPortees.x, uPortees.y, vT - uRider))`,
};

/** Stands the lamps, all dark. */
export async function construirePumptrackLumiere(pistes: readonly TracePiste[]): Promise<void> {
  const places = placesLampes(pistes);
  const modele = places.length
    ? await parseGlb_fetch(`./assets/models/custom/${LAMPADAIRE_FILE}`)
    : null;
  if (!modele) return;
  const pieds = places.map(({ x, z, rotY, echelle, sink = 0 }) => {
    const y = hDessineXZ(x, z) - sink;
    return { x, y, z, yaw: rotY, scale: echelle };
  });
  const lot = instancieLampadaires(modele, pieds);
  const lampes = pieds.map(({ x, y, z, scale = 1 }, i) => ({
    lampe: { x, y: y + lot.hauteurTete * scale, z },
    cle: `ptl:${places[i]._genereSource}`,
    t: pumptrackLocal(x, z).t,
  }));
  const halos = creeNuee(lampes.length, glowTex(), { rang: 3 });
  const lueur = new Color(reglages.PTL_COL);
  lampes.forEach((_, i) => {
    halos.teinte(i, lueur);
  });
  const flaques = materiauFlaqueLampadaire(undefined, MODULATION);
  poseLumieres('pumptrack', lampes, geometrieFlaquesLampadaires, flaques, LAMPADAIRE_FLAQUE_M);
  lotPose(lot.mesh);
  halos.objet.userData.lampe = true;
  etatVue.scene.add(halos.objet);
  const [nom] = places[0]._genereSource.split(':');
  piste = { nom, lot, halos, flaques, lampes, lueurs: new Float32Array(lampes.length) };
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
    halos.pose(i, x, y, z, reglages.PTL_HALO_OP * lueurs[i], reglages.PTL_HALO_M);
  }
  halos.envoie();
}

/** Each image; the rider is at x, z in metres. */
export function majPumptrackLumiere(dt: number, x: number, z: number): void {
  if (!piste || !arme) return;
  const { t, s } = pumptrackLocal(x, z);
  const force = 1 - smooth(COULOIR[0], COULOIR[1], Math.abs(s));
  const { PTL_AVANT, PTL_ARRIERE, PTL_SOL } = reglages;
  uRider.value = t;
  uForce.value = force * PTL_SOL;
  uPortees.value.set(PTL_MONTE * PTL_AVANT, PTL_AVANT, PTL_DESCEND * PTL_ARRIERE, PTL_ARRIERE);
  const { lampes, lueurs } = piste;
  const part = clampv(dt / PTL_TAU, 0, 1);
  const avant = vivant;
  vivant = false;
  for (let i = 0; i < lampes.length; i++) {
    const but = force * ptlIntensite(lampes[i].t - t);
    const lueur = lerpv(lueurs[i], but, part);
    // A weak one is put out only as it fades, or none would ever wake.
    lueurs[i] = lueur < 0.002 && but <= lueur ? 0 : lueur;
    if (lueurs[i] > 0) vivant = true;
  }
  if (vivant || avant) dessineHalos();
}

/** Settings to try, which hold from the next image on; answers what holds. */
export function pumptrackLumRegle(
  o: Partial<Record<'sol' | 'avant' | 'arriere' | 'halo' | 'taille' | 'couleur', number>> = {},
) {
  const r = reglages;
  const tient = regle(
    {
      sol: r.PTL_SOL,
      avant: r.PTL_AVANT,
      arriere: r.PTL_ARRIERE,
      halo: r.PTL_HALO_OP,
      taille: r.PTL_HALO_M,
      couleur: r.PTL_COL,
    },
    o,
  );
  r.PTL_SOL = tient.sol;
  r.PTL_AVANT = Math.max(1, tient.avant);
  r.PTL_ARRIERE = Math.max(1, tient.arriere);
  r.PTL_HALO_OP = tient.halo;
  r.PTL_HALO_M = tient.taille;
  if (piste && tient.couleur !== r.PTL_COL) {
    r.PTL_COL = tient.couleur;
    const lueur = new Color(r.PTL_COL);
    piste.flaques.uniforms.uTeinte.value.copy(lueur);
    for (let i = 0; i < piste.lampes.length; i++) piste.halos.teinte(i, lueur);
  }
  return tient;
}

/** How the lamps burn now; null while none stands. */
export function sondePumptrackLum() {
  if (!piste) return null;
  const { nom, lampes, lueurs } = piste;
  const plus_fort = Math.max(...lueurs);
  return {
    piste: nom,
    mats: lampes.length,
    pas_m: PTL_PAS,
    arme,
    allumes: lueurs.filter((l) => l > 0).length,
    plus_fort,
    /** Metres along the track. */
    t_lugeur_m: Math.round(uRider.value),
    t_plus_fort_m: plus_fort > 0 ? lampes[lueurs.indexOf(plus_fort)].t : null,
    au_lugeur: uForce.value * ptlIntensite(0),
  };
}
