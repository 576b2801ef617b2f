// The ranges around the play square: flat faces between sharp ridges, rock where it is too steep
// for snow, and dark woods at their feet. A mesh of its own: the terrain's cells are 9 m wide on
// one side and 160 m on the other out there, and would hang down the faces like a curtain.
import {
  BufferGeometry,
  Color,
  ConeGeometry,
  Float32BufferAttribute,
  Group,
  type Material,
  Matrix4,
  Mesh,
  MeshLambertMaterial,
  Vector3,
} from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { clampv, lerpv, smooth } from '../../commun/calcul';
import { enCarte } from '../../commun/coordonnees';
import { applyBrumeVallee } from '../../render/ciel/brume-vallee';
import { changeAuJour } from '../../render/ciel/mode-jour';
import {
  applyMoonSheen,
  FINESSE_SOL,
  neigeSheen,
  TEINTES_LUNE,
} from '../../render/neige/neige-matiere';
import { installeOmbrePrune } from '../../render/ombres/ombre-prune';
import { agranditFoule, creeFoule, FormeFoule, greffeFoule } from '../../render/scene/foule';
import { greffe } from '../../render/scene/greffe-cle';
import { BORD_M } from '../../terrain/dessin/maillage-terrain';
import { elevAt, minE } from '../../terrain/hauteurs/elevation';
import { hash2, vnoise } from '../../terrain/hauteurs/noise';
import { LUEUR_NEIGE, POUDREUSE } from '../../terrain/neige/neige';
import { BOIS_DU_MASSIF, sapinNote } from './sapins-registre';

export const reglages = {
  /** Faces around the summit and from the foot to the last crest: about the same size on screen. */
  secteurs: 300,
  rangs: 56,
  /** Height in metres that ridges add to a mountain of 1,000 m. */
  aretes: 330,
  /** Clumps of firs that are tried on the lower slopes, firs in each, height of the tallest. */
  bouquets: 30_000,
  bouquet: 4,
  taille: [13, 25],
};

const FIN = 11_300;
/** The first faces begin below the terrain's last ones, so that no gap shows. */
const DEPART = BORD_M - 230;
const SOUS = [30, 1.5, 1];
/** Rows of faces that carry woods, from the valley up. */
const RANGS_BOISES = 18;
/** Parts of the circle, each drawn by itself: a view shows a third of them. */
const PARTS = 10;

const NEIGE = new Color(POUDREUSE);
const ROCHE = new Color(0x5d6190);
const SAPIN = new Color(0x38446a);

/** Sharp crests between round hollows, 0 to 1. */
function cretes(x: number, z: number): number {
  let somme = 0;
  let force = 0.55;
  let garde = 1;
  for (let o = 0; o < 4; o++) {
    const a = (1 - Math.abs(2 * vnoise(x + 17 * o, z - 9 * o) - 1)) ** 2;
    somme += a * force * garde;
    garde = Math.min(1, 1.5 * a);
    force *= 0.5;
    x *= 2.1;
    z *= 2.1;
  }
  return somme;
}

/** World height of the ranges at x, z metres from the summit. */
export function hMassif(x: number, z: number): number {
  const h = elevAt(enCarte(x), enCarte(z)) - minE;
  const haut = smooth(30, 420, h) * clampv(h / 1000, 0.25, 1.2);
  return h + haut * reglages.aretes * (cretes(x / 850, z / 850) - 0.35);
}

/** Draws in [0, 1) that don't come round again, as the mountain's own do after some thousands. */
function tirage(graine: number): () => number {
  let n = 0;
  return () => hash2(++n, graine);
}

/** Corners of the faces, row by row outward. */
function noeuds(): Vector3[][] {
  const { secteurs, rangs } = reglages;
  const tire = tirage(11);
  const rangees: Vector3[][] = [];
  for (let j = 0; j <= rangs; j++) {
    const rangee: Vector3[] = [];
    for (let i = 0; i < secteurs; i++) {
      // Half a cell at most: beyond, a face could turn over.
      const libre = j > 2 ? 0.49 : 0;
      const cap = ((i + libre * (tire() - 0.5)) / secteurs) * 2 * Math.PI;
      const t = (j + libre * (tire() - 0.5)) / rangs;
      const r = DEPART * (FIN / DEPART) ** t;
      const x = r * Math.cos(cap);
      const z = r * Math.sin(cap);
      rangee.push(new Vector3(x, hMassif(x, z) - (SOUS[j] ?? 0), z));
    }
    rangees.push(rangee);
  }
  return rangees;
}

function forme(): BufferGeometry {
  const { secteurs, rangs } = reglages;
  const points = noeuds();
  const positions: number[] = [];
  const couleurs: number[] = [];
  const normale = new Vector3();
  const cote = new Vector3();
  const teinte = new Color();
  const face = (a: Vector3, b: Vector3, c: Vector3): void => {
    normale.subVectors(b, a).cross(cote.subVectors(c, a)).normalize();
    const raide = 1 - smooth(0.6, 0.76, normale.y + 0.14 * (vnoise(a.x / 160, a.z / 160) - 0.5));
    teinte.lerpColors(NEIGE, ROCHE, raide);
    for (const p of [a, b, c]) {
      positions.push(p.x, p.y, p.z);
      couleurs.push(teinte.r, teinte.g, teinte.b);
    }
  };
  for (let j = 0; j < rangs; j++) {
    for (let i = 0; i < secteurs; i++) {
      const k = (i + 1) % secteurs;
      const [a, b, c, d] = [points[j][i], points[j][k], points[j + 1][i], points[j + 1][k]];
      // The shorter diagonal: ridges stay whole.
      if (Math.abs(a.y - d.y) < Math.abs(b.y - c.y)) {
        face(a, b, d);
        face(a, d, c);
      } else {
        face(a, b, c);
        face(b, d, c);
      }
    }
  }
  const geo = new BufferGeometry();
  geo.setAttribute('position', new Float32BufferAttribute(positions, 3));
  geo.setAttribute('color', new Float32BufferAttribute(couleurs, 3));
  geo.computeVertexNormals();
  return geo;
}

/** One part of the circle. */
function part(geo: BufferGeometry, k: number): BufferGeometry {
  const { secteurs, rangs } = reglages;
  const [de, a] = [k, k + 1].map((n) => Math.round((n * secteurs) / PARTS));
  const extrait = new BufferGeometry();
  for (const [nom, { array }] of Object.entries(geo.attributes)) {
    const nombres: number[] = [];
    // Two faces of nine numbers for each sector of a row.
    for (let j = 0; j < rangs; j++) {
      const debut = 18 * secteurs * j;
      nombres.push(...array.subarray(debut + 18 * de, debut + 18 * a));
    }
    extrait.setAttribute(nom, new Float32BufferAttribute(nombres, 3));
  }
  return extrait;
}

function habille(mat: MeshLambertMaterial, brume = 1): MeshLambertMaterial {
  installeOmbrePrune(mat, TEINTES_LUNE);
  applyBrumeVallee(mat, brume);
  return mat;
}

/** A few firs that grow close together, one unit high: seen from the slopes, one of them is a dot. */
function bouquet(): BufferGeometry {
  const tire = tirage(7);
  const arbres: BufferGeometry[] = [];
  for (let i = 0; i < reglages.bouquet; i++) {
    const cap = 2.4 * i;
    const h = 1 - 0.5 * tire();
    const r = 0.34 * Math.sqrt(i);
    const arbre = new ConeGeometry(0.24 * h, 1.3 * h, 4, 1, true);
    arbres.push(arbre.translate(r * Math.cos(cap), 0.35 * h, r * Math.sin(cap)));
  }
  return mergeGeometries(arbres);
}

/**
 * Share of the valley's haze on these woods, and light that air and snow around them lend them, linear:
 * black on the pale ground they would hang in the air like pepper.
 */
const BRUME_BOIS = 0.85;
const LUEUR_BOIS = new Color().setRGB(0.009, 0.012, 0.034);

/** Woods on the faces of the ranges. They thin out upwards, and leave steep rock and clearings. */
function bois(faces: ArrayLike<number>): FormeFoule {
  const { secteurs, bouquets, taille } = reglages;
  const forme = bouquet();
  const mat = habille(
    new MeshLambertMaterial({ color: SAPIN, emissive: LUEUR_BOIS, flatShading: true }),
    BRUME_BOIS,
  );
  changeAuJour(mat.color, new Color(0x3d5a4b));
  const tire = tirage(5);
  const places: number[] = [];
  const [a, ab, ac] = [new Vector3(), new Vector3(), new Vector3()];
  for (let essai = 0; essai < bouquets; essai++) {
    const rang = SOUS.length + Math.floor(RANGS_BOISES * tire() ** 1.5);
    const secteur = Math.floor(2 * secteurs * tire());
    const k = 9 * (2 * secteurs * rang + secteur);
    a.fromArray(faces, k);
    ab.fromArray(faces, k + 3).sub(a);
    ac.fromArray(faces, k + 6).sub(a);
    const t = Math.sqrt(tire());
    const s = t * tire();
    const dense = 0.7 * vnoise(a.x / 520, a.z / 520) + 0.3 * vnoise(a.x / 110, a.z / 110);
    a.addScaledVector(ab, t - s).addScaledVector(ac, s);
    const lisiere = 1 - smooth(0, 420, Math.hypot(a.x, a.z) - BORD_M);
    if (dense < 0.4 + 0.45 * smooth(150, 750, a.y) + 0.22 * lisiere) continue;
    if (ab.cross(ac).normalize().y < 0.72) continue;
    const h = lerpv(taille[0], taille[1], tire());
    const m = new Matrix4()
      .makeRotationY(7 * tire())
      .scale(ab.setScalar(h))
      .setPosition(a);
    places.push(...m.elements);
  }
  const foule = creeFoule();
  agranditFoule(foule, Float32Array.from(places));
  greffeFoule(mat, foule);
  const bois = new FormeFoule(foule, forme, mat);
  sapinNote(bois, 'sapin', BOIS_DU_MASSIF, () => foule.nombre * reglages.bouquet);
  return bois;
}

/** Ends the terrain where the ranges begin. */
export function finitTerrain(mat: Material): void {
  greffe(mat, 'massif', (shader) => {
    shader.vertexShader = shader.vertexShader.replace(
      '#include <begin_vertex>',
      `#include <begin_vertex>
  if (length(position.xz) > ${BORD_M.toFixed(1)}) transformed.y = -900.0;`,
    );
  });
}

/** The ranges with their woods. The ground must be final. */
export function construitMassif(): Group {
  const mat = habille(new MeshLambertMaterial({ vertexColors: true, emissive: LUEUR_NEIGE }));
  // The valley's floor goes on from the terrain's, with the same sheen.
  mat.userData.neigeSurface = true;
  applyMoonSheen(mat, neigeSheen(), 0, FINESSE_SOL);
  const geo = forme();
  const massif = new Group().add(bois(geo.attributes.position.array));
  for (let k = 0; k < PARTS; k++) massif.add(new Mesh(part(geo, k), mat));
  massif.name = 'massif';
  // After all that hides it.
  for (const o of massif.children) o.renderOrder = 2;
  return massif;
}
