// Snow guns beside the pistes: a few for each, all on one side, aimed across it and a little
// downhill. They stand still; their jets are plumes.
import { type BufferGeometry, type Object3D, Quaternion, Vector3 } from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { enCarte } from '../../commun/coordonnees';
import { OBSTACLES } from '../../ride/chocs/obstacles';
import { pourChaqueMesh } from '../../ride/modeles/models';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { featuresAt } from '../../terrain/formes/terrain-features';
import { nomPiste, pisteBalisee, type TracePiste } from '../../terrain/pistes/pistes';
import { creePeuple, plante } from '../decor/decor-paliers';
import { appliqueObjetsGeneres } from '../objets/objets-generes-editables';
import { FAM_CANON, PAN, panacheSource } from '../vie/panaches';
import { distAxe, preparerTrace, surCarte, surTrace, type TracePreparee } from './balises';
import { construireCanonNeige, matiereCanon, reglerCanon } from './canon-neige';
import { dansUneAutreBande, grilleBandes } from './haies';

export const reglages = {
  /** Guns stand all along a piste; off, only along its lower part. */
  ENABLE_CANON_ETALE: true,
  /** Share of the piste that is its lower part. */
  CANON_PART_BASSE: 0.38,
};

/** Guns on a piste, and least metres between two of them. */
const CANON_PAR_PISTE = 5;
const CANON_PAS = 72;
/** Metres beyond the line of markers. */
const CANON_RECUL = 3.2;
/** Share of the downhill direction in their aim. */
const CANON_BIAIS = 0.34;
/** Metres within which they are drawn. */
const PORTEE_M = 700;
/** Steepest tilt, reach in metres of the slope under them, and depth in the snow. */
const INCLINE_MAX = Math.tan((22 * Math.PI) / 180);
const PENTE_M = 1.6;
const ENFONCE_M = 0.05;
/** Two circles along the machine leave the way beside it free. */
const CERCLE = { rad: 1.15, h: 3.1, ecart: 0.95 };

export interface PlaceCanon {
  x: number;
  z: number;
  /** The barrel looks toward (sin, cos) of it. */
  rotY: number;
  piste: string;
  cote: number;
  /** Metres along the trace. */
  s: number;
  echelle?: number;
  sink?: number;
}

type Hauteur = (x: number, z: number) => number;

/** +1 where the ground falls in the direction of the trace, else -1. */
function sensAval(trace: TracePreparee, s: number, hauteur: Hauteur): number {
  const [devant, derriere] = [surTrace(trace, s + 12), surTrace(trace, s - 12)];
  return hauteur(devant.x, devant.z) < hauteur(derriere.x, derriere.z) ? 1 : -1;
}

/** Height in metres from which a landform throws sleds: nothing solid stands there. */
const FORME_M = 1;

const surForme = (x: number, z: number): boolean =>
  Math.abs(featuresAt(enCarte(x), enCarte(z))) >= FORME_M;

/** Metres along a trace at which guns may stand, the first ones first. */
function stations(trace: TracePreparee, hauteur: Hauteur): number[] {
  const { L } = trace;
  if (reglages.ENABLE_CANON_ETALE) {
    const n = Math.min(CANON_PAR_PISTE, Math.floor(L / CANON_PAS));
    return Array.from({ length: n }, (_, i) => (L * (i + 0.5)) / n);
  }
  const [debut, fin] = [surTrace(trace, 0), surTrace(trace, L)];
  const descend = hauteur(fin.x, fin.z) < hauteur(debut.x, debut.z);
  const n = Math.floor((reglages.CANON_PART_BASSE * L) / CANON_PAS + 0.5);
  return Array.from({ length: n }, (_, i) => {
    const duBas = (i + 0.5) * CANON_PAS;
    return descend ? L - duBas : duBas;
  });
}

/** Where guns stand: never on another piste, on a jump, nor off the map. */
export function semeCanons(
  pistes: readonly TracePiste[],
  hauteur: Hauteur = hDessineXZ,
): PlaceCanon[] {
  const bandes = grilleBandes(pistes);
  const equipees = pistes
    .map((piste, pi) => ({ piste, pi, trace: preparerTrace(piste) }))
    .filter(({ piste, trace }) => pisteBalisee(piste) && trace && trace.L >= 1.5 * CANON_PAS)
    .sort((a, b) => b.trace!.L - a.trace!.L);
  const places = equipees.flatMap(({ piste, pi, trace }, rang) => {
    const cote = rang % 2 ? -1 : 1;
    const libres = stations(trace!, hauteur)
      .map((s): PlaceCanon => {
        const { x, z, tx, tz, w } = surTrace(trace!, s);
        const d = (distAxe(w) + CANON_RECUL) * cote;
        const biais = sensAval(trace!, s, hauteur) * CANON_BIAIS;
        const rotY = Math.atan2(tz * cote + tx * biais, -tx * cote + tz * biais);
        return { x: x - tz * d, z: z + tx * d, rotY, piste: nomPiste(piste), cote, s };
      })
      .filter(
        ({ x, z }) => surCarte(x, z) && !surForme(x, z) && !dansUneAutreBande(bandes, x, z, pi),
      );
    return libres.slice(0, CANON_PAR_PISTE);
  });
  return appliqueObjetsGeneres('canon-neige', places);
}

const _normale = new Vector3();
const _cap = new Quaternion();
const HAUT = new Vector3(0, 1, 0);

/** Stands a gun on the slope with all its feet. */
function assied(canon: Object3D, { x, z, rotY, echelle = 1, sink = 0 }: PlaceCanon): void {
  const gx = (hDessineXZ(x - PENTE_M, z) - hDessineXZ(x + PENTE_M, z)) / (2 * PENTE_M);
  const gz = (hDessineXZ(x, z - PENTE_M) - hDessineXZ(x, z + PENTE_M)) / (2 * PENTE_M);
  const k = Math.min(1, INCLINE_MAX / Math.max(1e-6, Math.hypot(gx, gz)));
  canon.quaternion
    .setFromUnitVectors(HAUT, _normale.set(gx * k, 1, gz * k).normalize())
    .multiply(_cap.setFromAxisAngle(HAUT, rotY));
  canon.position.set(x, hDessineXZ(x, z) - ENFONCE_M - sink, z);
  canon.scale.setScalar(echelle);
  canon.updateMatrixWorld(true);
}

/** How guns are aimed, in radians. Each way is a shape of its own, drawn at once wherever it stands. */
const VISEES = [
  { elevation: 0.47, azimut: -0.28 },
  { elevation: 0.66, azimut: 0.2 },
];

/** A gun in one piece, aimed for good. */
function formeVisee(canon: Object3D, visee: (typeof VISEES)[number]): BufferGeometry {
  const pieces: BufferGeometry[] = [];
  reglerCanon(canon, visee);
  canon.updateMatrixWorld(true);
  pourChaqueMesh(canon, ({ geometry, matrixWorld }) => {
    pieces.push(geometry.clone().applyMatrix4(matrixWorld));
  });
  return mergeGeometries(pieces);
}

const _axe = new Vector3();
const _bouche = new Vector3();

/** Lets a gun blow, from its mouth and along its barrel as they stand. */
function souffle(canon: Object3D, sol: number): void {
  const { x: dx, y: dy, z: dz } = canon.getObjectByName('turbine')!.getWorldDirection(_axe);
  canon.getObjectByName('helice')!.getWorldPosition(_bouche).addScaledVector(_axe, PAN.CAN_RECUL);
  const { x, y, z } = _bouche;
  panacheSource({ fam: FAM_CANON, x, y, z, dx, dy, dz, sol });
}

let poses: readonly PlaceCanon[] = [];

/** Every gun that stands. */
export function canonsPoses(): readonly PlaceCanon[] {
  return poses;
}

/** Stands the guns, with what they stop and the snow that they blow; answers how many. */
export function construireCanons(pistes: readonly TracePiste[]): number {
  const places = semeCanons(pistes);
  if (!places.length) return 0;
  poses = places;
  const canon = construireCanonNeige();
  const modeles = VISEES.map((visee) => [{ geo: formeVisee(canon, visee), mat: matiereCanon() }]);
  const matrices = new Float32Array(16 * places.length);
  places.forEach((place, i) => {
    reglerCanon(canon, VISEES[i % VISEES.length]);
    assied(canon, place);
    canon.matrixWorld.toArray(matrices, 16 * i);
    souffle(canon, hDessineXZ(place.x, place.z));
  });
  const canons = creePeuple({ modeles, portee: PORTEE_M, ombre: true, estArbre: false });
  plante(
    canons,
    matrices,
    places.map((_, i) => i % VISEES.length),
  );
  for (const place of places) {
    const { x, z, rotY, echelle = 1 } = place;
    for (const d of [-CERCLE.ecart, CERCLE.ecart]) {
      const u = enCarte(x + d * Math.sin(rotY));
      const v = enCarte(z + d * Math.cos(rotY));
      const [rad, h] = [CERCLE.rad * echelle, CERCLE.h * echelle];
      OBSTACLES.push({ u, v, rad, h, son: 'rocher', canon: place });
    }
  }
  return places.length;
}
