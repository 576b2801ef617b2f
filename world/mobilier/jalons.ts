// Thin poles along both edges of every named piste, between its markers: they show where it goes.
import {
  BufferAttribute,
  type BufferGeometry,
  Color,
  CylinderGeometry,
  MeshStandardMaterial,
} from 'three';

import { drapeaux } from '../../commun/drapeaux';
import { greffe } from '../../render/scene/greffe-cle';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import type { BordPiste, SectionPiste } from '../../terrain/pistes/bord-piste-visible';
import { couleurPiste, nomPiste, pisteBalisee, type TracePiste } from '../../terrain/pistes/pistes';
import { appliqueObjetsGeneres } from '../objets/objets-generes-editables';
import { BAL_H, BAL_PAS, BAL_TEINTES, pasAPas, preparerTrace, surCarte } from './balises';
import { greffeCatadioptres, lueursDe } from './catadioptres';
import { couleurVive } from './couleur-vive';
import { JAL_R, jalons } from './jalons-chute';
import { creeLot, formePropre, lotPose, parCases } from './lots-mobilier';
import { plantePiquet } from './piquets';

/** Metres between two poles of one side. */
export const JAL_PAS = 50;
const JAL_SINK = 0.05;
/** Share of a pole that wears the colour of its piste, from the top. */
const JAL_HAUT = 0.34;
const JAL_BAS = new Color(0xd8dde4);
/** How far a knocked pole may fly. */
const VOL_M = 40;

/** Finds the edge of a piste on one side (+1 or -1). */
export type Bord = (e: SectionPiste, cote: number) => BordPiste | null;

export interface PlaceJalon {
  nom: string;
  couleur: string;
  cote: number;
  /** Metres along the piste. */
  s: number;
  x: number;
  z: number;
  sink: number;
  echelle?: number;
}

/** Places of a trace that its markers leave free. */
function placesTrace(trace: TracePiste, bord: Bord): PlaceJalon[] {
  const preparee = pisteBalisee(trace) ? preparerTrace(trace) : null;
  if (!preparee) return [];
  const nom = nomPiste(trace);
  const couleur = couleurPiste(trace);
  return pasAPas(preparee, JAL_PAS)
    .filter(({ s }) => s % BAL_PAS !== 0)
    .flatMap((point) =>
      [-1, 1].flatMap((cote) => {
        const pied = bord(point, cote);
        if (!pied || !surCarte(pied.x, pied.z)) return [];
        const { x, z } = pied;
        return [{ nom, couleur, cote, s: point.s, x, z, sink: JAL_SINK }];
      }),
    );
}

/** Where poles stand, with what was changed by hand. */
export function placementsJalons(pistes: readonly TracePiste[], bord: Bord): PlaceJalon[] {
  const places = pistes.flatMap((trace) => placesTrace(trace, bord));
  return appliqueObjetsGeneres('piquet-piste', places);
}

function forme(): BufferGeometry {
  const tige = new CylinderGeometry(JAL_R, 1.15 * JAL_R, BAL_H, 7, 2).translate(0, BAL_H / 2, 0);
  const places = tige.getAttribute('position');
  const couleurs = new Float32Array(3 * places.count);
  for (let i = 0; i < places.count; i++) {
    const haut = places.getY(i) >= BAL_H * (1 - JAL_HAUT) - 1e-4;
    couleurs.set(haut ? [1, 1, 1] : JAL_BAS.toArray(), 3 * i);
  }
  return tige.setAttribute('color', new BufferAttribute(couleurs, 3));
}

/** Least width of a pole as a share of the picture's height, and how much that may widen it. */
const LARGE_MIN = 0.003;
const ELARGI = 8;
/** Share of their colour that poles and signs show without any light. */
export const FLUO = 0.4;

/** Thinner than a pixel, poles would blink and vanish just where a rider must look ahead. */
function restentVisibles(mat: MeshStandardMaterial): void {
  greffe(mat, 'jalons', (shader) => {
    shader.vertexShader = shader.vertexShader.replace(
      '#include <begin_vertex>',
      `#include <begin_vertex>
  float jalLoin = -(modelViewMatrix * instanceMatrix * vec4(0.0, 0.0, 0.0, 1.0)).z;
  transformed.xz *= clamp(jalLoin * ${(LARGE_MIN / JAL_R).toFixed(4)} / projectionMatrix[1][1], 1.0, ${ELARGI.toFixed(1)});`,
    );
  });
}

/** Plants the poles; answers how many. */
export function construireJalons(pistes: readonly TracePiste[], bord: Bord): number {
  const places = placementsJalons(pistes, bord);
  const tige = forme();
  const mat = new MeshStandardMaterial({
    name: 'jalons',
    vertexColors: true,
    roughness: 0.55,
    metalness: 0.04,
    flatShading: true,
  });
  restentVisibles(mat);
  couleurVive(mat, FLUO);
  if (drapeaux.ENABLE_JALON_CATA) greffeCatadioptres(mat);
  const teinte = new Color();
  for (const voisins of parCases(places)) {
    const { length } = voisins;
    const lot = creeLot('jalons', formePropre(tige, lueursDe(length)), mat, length);
    voisins.forEach(({ x, z, sink, echelle = 1, couleur }, j) => {
      const y = hDessineXZ(x, z) - sink;
      plantePiquet(jalons, { x, y, z, cap: 0, echelle, H: BAL_H * echelle, lot, j });
      lot.setColorAt(j, teinte.set((BAL_TEINTES[couleur] ?? BAL_TEINTES.bleu).fond));
    });
    lotPose(lot, VOL_M);
  }
  return places.length;
}
