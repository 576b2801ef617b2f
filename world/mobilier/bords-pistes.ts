// What stands along the outer edges of the pistes, and the nets that stand there: outside sharp
// bends, and before avalanche slabs. One walk serves the game and whoever shows its nets.
import { Matrix4, Quaternion, Vector3 } from 'three';
import { enCarte, worldMeters } from '../../commun/coordonnees';
import { muet } from '../../commun/muet';
import { buildObstacleGrid, OBSTACLES } from '../../ride/chocs/obstacles';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { hU } from '../../terrain/hauteurs/elevation';
import { bordBande, type TracePiste } from '../../terrain/pistes/pistes';
import { tracesPosees } from '../../terrain/pistes/pistes-grille';
import { creePeuple, plante } from '../decor/decor-paliers';
import { appliqueObjetsGeneres } from '../objets/objets-generes-editables';
import {
  dimsFilet,
  FILET_HAUTEUR,
  FILET_RECOUVREMENT,
  formeFilet,
  matiereFilet,
  quaternionFilet,
} from './filet';
import { dansUneAutreBande, gommee, grilleBandes, type ZoneGomme, zonesLues } from './haies';

export const reglages = {
  ENABLE_PISTE_FILETS: true,
  /** Nets stop the sled. */
  ENABLE_FILET_COLLISION: true,
};

/** Depth of a net in the snow, and metres between the ground and its picture that a net can hide. */
const FILET_SINK = 0.06;
const FILET_ECART_SOL = 0.8;
/** Reach in metres of the slope under a net. */
const PENTE_M = 6;
/** Distance in metres within which nets are drawn. */
const PORTEE_M = 900;
/** A seeded net is one of a thousand: its shape is simpler, its cords are the same. */
const LEGER = { colliers: 0, cotesMat: 5, segFilet: 12, rangeesGeo: 4 };

/** A place on an edge, and the direction of the edge there. */
export interface PointBord {
  /** Rank of the piste, and its side. */
  pi: number;
  cote: number;
  x: number;
  z: number;
  dx: number;
  dz: number;
}

export interface OptionsMarche {
  /** Metres from one place to the next. */
  pas: number;
  gomme: readonly ZoneGomme[];
  /** Greatest height in metres between the ground and its picture. */
  ecartSol: number;
}

/** How many places were seen, and why others were left out. */
export interface BilanMarche {
  vus: number;
  hors: number;
  gommes: number;
  autreBande: number;
  relief: number;
  /** Pieces of edge that run backwards, inside a turn. */
  repli: number;
}

/** Calls `pose` for each free place, at even steps along both edges of every piste. */
export function marcheBordsPistes(
  pistes: readonly TracePiste[],
  { pas, gomme, ecartSol }: OptionsMarche,
  pose: (place: PointBord) => void,
): BilanMarche {
  const bandes = grilleBandes(pistes);
  const bilan: BilanMarche = { vus: 0, hors: 0, gommes: 0, autreBande: 0, relief: 0, repli: 0 };
  const refus = (x: number, z: number, pi: number): keyof BilanMarche | null => {
    if (Math.max(Math.abs(x), Math.abs(z)) >= 0.48 * worldMeters) return 'hors';
    if (gommee(gomme, x, z)) return 'gommes';
    if (dansUneAutreBande(bandes, x, z, pi)) return 'autreBande';
    return Math.abs(hU(enCarte(x), enCarte(z)) - hDessineXZ(x, z)) > ecartSol ? 'relief' : null;
  };
  pistes.forEach((trace, pi) => {
    for (const cote of [-1, 1]) {
      const bord = bordBande(trace, cote);
      /** Metres to the next place: steps go on across the joints. */
      let t = 0;
      for (let i = 1; i < bord.length; i++) {
        const [ax, az] = bord[i - 1];
        const [bx, bz] = bord[i];
        const l = Math.hypot(bx - ax, bz - az);
        if (l < 0.001) continue;
        const [dx, dz] = [(bx - ax) / l, (bz - az) / l];
        if (dx * (trace[i][0] - trace[i - 1][0]) + dz * (trace[i][1] - trace[i - 1][1]) <= 0) {
          bilan.repli++;
          t = 0;
          continue;
        }
        for (; t < l; t += pas) {
          const [x, z] = [ax + dx * t, az + dz * t];
          const non = refus(x, z, pi);
          bilan.vus++;
          if (non) bilan[non]++;
          else pose({ pi, cote, x, z, dx, dz });
        }
        t -= l;
      }
    }
  });
  return bilan;
}

/** A net on the snow, in metres. */
export interface PlaceFilet {
  x: number;
  z: number;
  rotY: number;
  sink: number;
  echelle?: number;
}

/** Metres from one net of a row to the next. */
const PAS_FILET = FILET_RECOUVREMENT * dimsFilet().large;
/** Half of the length on which a net holds: neighbours overlap, so that no sled slips through a row. */
const RAYON_FILET = 0.55 * PAS_FILET;

export function placementsFiletsPistes(
  pistes: readonly TracePiste[],
  gomme: readonly ZoneGomme[],
): { places: PlaceFilet[]; bilan: BilanMarche } {
  const places: PlaceFilet[] = [];
  const options = { pas: PAS_FILET, gomme, ecartSol: FILET_ECART_SOL };
  const bilan = marcheBordsPistes(pistes, options, ({ x, z, dx, dz }) => {
    places.push({ x, z, rotY: Math.atan2(-dz, dx), sink: FILET_SINK });
  });
  return { places: appliqueObjetsGeneres('filet-auto', places), bilan };
}

async function litGomme(): Promise<ZoneGomme[] | null> {
  try {
    const reponse = await fetch('./assets/img/Relief/filets-gomme.json', { cache: 'no-store' });
    if (!reponse.ok) throw new Error(`filets-gomme.json : ${reponse.status}`);
    return zonesLues(await reponse.json());
  } catch (e) {
    muet(e, 'filets:gomme');
    return null;
  }
}

const _m = new Matrix4();
const _q = new Quaternion();
const _place = new Vector3();
const _taille = new Vector3();

function matriceFilet({ x, z, rotY, sink, echelle = 1 }: PlaceFilet): Matrix4 {
  const pente = (dx: number, dz: number): number =>
    (hU(enCarte(x + dx), enCarte(z + dz)) - hU(enCarte(x - dx), enCarte(z - dz))) / (2 * PENTE_M);
  quaternionFilet(rotY, pente(PENTE_M, 0), pente(0, PENTE_M), _q);
  _place.set(x, Math.min(hU(enCarte(x), enCarte(z)), hDessineXZ(x, z)) - sink, z);
  return _m.compose(_place, _q, _taille.setScalar(echelle));
}

/** For authors: when the nets were seeded, how many there are, and what each stage took, in ms. */
export const filetDiag = { t0: 0, mesure: 0, marche: 0, poses: 0, construction: 0, grille: 0 };

/** Stands the nets of all pistes, once. */
export async function buildPisteFilets(): Promise<void> {
  const pistes = tracesPosees();
  if (!reglages.ENABLE_PISTE_FILETS || !pistes.length) return;
  let debut = performance.now();
  filetDiag.t0 = Math.round(debut);
  const fini = (etape: 'mesure' | 'marche' | 'construction' | 'grille'): void => {
    const t = performance.now();
    filetDiag[etape] = Math.round(t - debut);
    debut = t;
  };
  const gomme = await litGomme();
  fini('mesure');
  if (!gomme) {
    // Nets would fence in every piste.
    console.warn('[filets] zones effacées illisibles : aucun filet semé');
    return;
  }
  const { places, bilan } = placementsFiletsPistes(pistes, gomme);
  filetDiag.poses = places.length;
  fini('marche');
  if (!places.length) return;
  const modeles = [[{ geo: formeFilet(LEGER), mat: matiereFilet() }]];
  const filets = creePeuple({ modeles, portee: PORTEE_M, ombre: false, estArbre: false });
  const matrices = new Float32Array(16 * places.length);
  places.forEach((p, i) => {
    matriceFilet(p).toArray(matrices, 16 * i);
  });
  plante(
    filets,
    matrices,
    places.map(() => 0),
  );
  fini('construction');
  console.log(`[filets] ${places.length} filets le long des pistes`, bilan);
  if (!reglages.ENABLE_FILET_COLLISION) return;
  for (const { x, z, rotY, echelle = 1 } of places) {
    const [rad, h] = [RAYON_FILET * echelle, FILET_HAUTEUR * echelle];
    const long = { x: Math.cos(rotY), z: -Math.sin(rotY) };
    OBSTACLES.push({ u: enCarte(x), v: enCarte(z), rad, h, haie: true, filet: true, long });
  }
  buildObstacleGrid();
  fini('grille');
}
