// Piste markers: a mast with a round sign in the piste's colour, its name and the station's number,
// the same on both faces. Copies share one shape; what each reads is two places in one picture.
import {
  type BufferAttribute,
  type BufferGeometry,
  CanvasTexture,
  Color,
  DoubleSide,
  Float32BufferAttribute,
  InstancedBufferAttribute,
  Matrix4,
  MeshStandardMaterial,
  type Object3D,
  Vector2,
} from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { enCarte } from '../../commun/coordonnees';
import { muet } from '../../commun/muet';
import { voitLaLune } from '../../render/ombres/horizon-lune';
import { greffe } from '../../render/scene/greffe-cle';
import { OBSTACLES } from '../../ride/chocs/obstacles';
import { parseGlb_fetch } from '../../ride/modeles/glb-parser';
import { materiauxDe, pourChaqueMesh } from '../../ride/modeles/models';
import { hDessine, hDessineXZ } from '../../terrain/dessin/sol-dessine';
import type { BordPiste } from '../../terrain/pistes/bord-piste-visible';
import type { TracePiste } from '../../terrain/pistes/pistes';
import {
  BAL_H,
  BAL_TEINTES,
  type StationBalise,
  stationsDe,
  stationsPose,
  surCarte,
} from './balises';
import { couleurVive } from './couleur-vive';
import { type Bord, FLUO } from './jalons';
import { creeLot, formePropre, lotPose, parCases } from './lots-mobilier';

export const SIGNE_GLB = './assets/models/custom/signe.glb';
/** The model's mast is stretched and its sign enlarged by these, so that both read at speed. */
const BAL_MAT = 2;
const BAL_PAN = 1.9;
const BAL_SINK = 0.06;
/** Radius in metres that stops a sled. */
const BAL_OBSTACLE_R = 0.45;
const GRIS = new Color(0x9aa0a8);
const POLICE = 'Poppins, system-ui, sans-serif';

/** Cells of the picture in pixels: names two in a row, then numbers eight in a row. */
const LARGE = 1024;
const NOM = { l: 512, h: 96, gras: 600, px: 58 };
const CHIFFRE = { l: 128, h: 96, gras: 700, px: 84 };

interface Ecriture {
  texture: CanvasTexture;
  /** Lower left corner of what a station reads, in texture coordinates. */
  nom(nom: string): Vector2;
  numero(n: number): Vector2;
  taille: Vector2;
}

/** Writes all names, and all numbers up to `max`, white on black. */
function ecriture(noms: readonly string[], max: number): Ecriture {
  const rangs = Math.ceil(noms.length / 2);
  const hauteur = NOM.h * rangs + CHIFFRE.h * Math.ceil(max / 8);
  const canvas = document.createElement('canvas');
  canvas.width = LARGE;
  canvas.height = hauteur;
  const ctx = canvas.getContext('2d')!;
  ctx.fillRect(0, 0, LARGE, hauteur);
  ctx.fillStyle = '#fff';
  ctx.textAlign = 'center';
  ctx.textBaseline = 'middle';
  const coin = (i: number, { l, h }: typeof NOM, haut: number): [x: number, y: number] => {
    const colonnes = LARGE / l;
    return [(i % colonnes) * l, haut + h * Math.floor(i / colonnes)];
  };
  const ecris = (texte: string, i: number, cellule: typeof NOM, haut: number): void => {
    const [x, y] = coin(i, cellule, haut);
    let { px } = cellule;
    do ctx.font = `${cellule.gras} ${px}px ${POLICE}`;
    while (ctx.measureText(texte).width > cellule.l - 12 && (px -= 2) > 20);
    ctx.fillText(texte, x + cellule.l / 2, y + cellule.h / 2);
  };
  noms.forEach((nom, i) => {
    ecris(nom, i, NOM, 0);
  });
  for (let n = 1; n <= max; n++) ecris(String(n), n - 1, CHIFFRE, NOM.h * rangs);
  const texture = new CanvasTexture(canvas);
  texture.anisotropy = 8;
  const bas = ([x, y]: [number, number], h: number): Vector2 =>
    new Vector2(x / LARGE, 1 - (y + h) / hauteur);
  return {
    texture,
    taille: new Vector2(LARGE, hauteur),
    nom: (nom) => bas(coin(noms.indexOf(nom), NOM, 0), NOM.h),
    numero: (n) => bas(coin(n - 1, CHIFFRE, NOM.h * rangs), CHIFFRE.h),
  };
}

/**
 * Mast, stretched by `etire`, and sign as one shape, `haut` metres high, on 0. Its `face` says where
 * a point lies on the sign, -1 to 1 across and up as one reads it; below -1 it is the rim, below -3
 * the mast.
 */
export function formeBalise(
  modele: Object3D,
  haut = BAL_H,
  etire = BAL_MAT,
): BufferGeometry | null {
  modele.updateMatrixWorld(true);
  let mat: BufferGeometry | null = null;
  let panneau: BufferGeometry | null = null;
  pourChaqueMesh(modele, (mesh) => {
    const geo = mesh.geometry.clone().applyMatrix4(mesh.matrixWorld);
    for (const nom of Object.keys(geo.attributes)) {
      if (nom !== 'position' && nom !== 'normal') geo.deleteAttribute(nom);
    }
    const nue = geo.index ? geo.toNonIndexed() : geo;
    if (/metal/i.test(materiauxDe(mesh)[0].name)) mat = nue;
    else panneau = nue;
  });
  return mat && panneau && assemble(mat, panneau, haut, etire);
}

function boite(geo: BufferGeometry) {
  geo.computeBoundingBox();
  return geo.boundingBox!;
}

function assemble(
  mat: BufferGeometry,
  panneau: BufferGeometry,
  haut: number,
  etire: number,
): BufferGeometry {
  const { min, max } = boite(mat);
  const long = max.y - min.y;
  mat.translate(0, -min.y, 0).scale(1, etire, 1);
  const cadre = boite(panneau);
  const centre = (cadre.min.y + cadre.max.y) / 2;
  const y = centre - min.y + long * (etire - 1);
  panneau.translate(0, -centre, 0).scale(BAL_PAN, BAL_PAN, 1);
  const rayon = boite(panneau).max.y;
  const places = panneau.getAttribute('position');
  const normales = panneau.getAttribute('normal');
  const face = new Float32Array(2 * places.count).fill(-2);
  for (let i = 0; i < places.count; i++) {
    const n = normales.getZ(i);
    if (Math.abs(n) < 0.5) continue;
    face.set([(Math.sign(n) * places.getX(i)) / rayon, places.getY(i) / rayon], 2 * i);
  }
  panneau.setAttribute('face', new Float32BufferAttribute(face, 2)).translate(0, y, 0);
  const nu = new Float32Array(2 * mat.getAttribute('position').count).fill(-4);
  mat.setAttribute('face', new Float32BufferAttribute(nu, 2));
  const balise = mergeGeometries([mat, panneau]);
  const echelle = haut / boite(balise).max.y;
  return balise.scale(echelle, echelle, echelle);
}

/** Look of all markers. Each copy brings its colour, and where its name and its number stand. */
function matiere({ texture, taille }: Ecriture): MeshStandardMaterial {
  const mat = new MeshStandardMaterial({
    name: 'balises',
    roughness: 0.62,
    metalness: 0.05,
    flatShading: true,
    side: DoubleSide,
  });
  greffe(mat, 'balises', (shader) => {
    Object.assign(shader.uniforms, {
      uEcriture: { value: texture },
      uNom: { value: new Vector2(NOM.l, NOM.h).divide(taille) },
      uNumero: { value: new Vector2(CHIFFRE.l, CHIFFRE.h).divide(taille) },
      uMat: { value: GRIS },
    });
    shader.vertexShader = `attribute vec2 face;
attribute vec4 aEcrit;
varying vec2 vFace;
varying vec4 vEcrit;
${shader.vertexShader.replace(
  '#include <begin_vertex>',
  `#include <begin_vertex>
  vFace = face;
  vEcrit = aEcrit;`,
)}`;
    shader.fragmentShader = `uniform sampler2D uEcriture;
uniform vec2 uNom;
uniform vec2 uNumero;
uniform vec3 uMat;
varying vec2 vFace;
varying vec4 vEcrit;
// What stands in a cell of the picture that covers part of the sign: its middle and its size there.
float ecrit(vec2 coin, vec2 cellule, vec2 milieu, vec2 taille) {
  vec2 p = (vFace - milieu) / taille + 0.5;
  vec2 pas = cellule / taille;
  vec2 dedans = step(abs(p - 0.5), vec2(0.5));
  return dedans.x * dedans.y
    * textureGrad(uEcriture, coin + p * cellule, dFdx(vFace) * pas, dFdy(vFace) * pas).r;
}
${shader.fragmentShader.replace(
  '#include <color_fragment>',
  `#include <color_fragment>
  if (vFace.x < -3.0) diffuseColor.rgb = uMat;
  else if (vFace.x > -1.5) {
    float lettres = ecrit(vEcrit.xy, uNom, vec2(0.0, 0.46), vec2(1.55, 0.29))
      + ecrit(vEcrit.zw, uNumero, vec2(0.0, -0.22), vec2(1.07, 0.8));
    diffuseColor.rgb = mix(diffuseColor.rgb, vec3(1.0), lettres);
  }`,
)}`;
  });
  couleurVive(mat, FLUO);
  return mat;
}

interface Balise extends BordPiste {
  station: StationBalise;
  y: number;
  cap: number;
  /** The moon reaches it, so that it throws a shadow. */
  lune: boolean;
}

/** Heading of the signs of a station: they look uphill, toward whoever comes down. */
function capVersLeHaut({ x, z, tx, tz }: StationBalise): number {
  const h = (d: number) => hDessineXZ(x + d * tx, z + d * tz);
  return h(8) > h(-8) ? Math.atan2(tx, tz) : Math.atan2(-tx, -tz);
}

function balisesDe(station: StationBalise, bord: Bord): Balise[] {
  const cap = capVersLeHaut(station);
  return [-1, 1].flatMap((cote) => {
    const pied = bord(station, cote);
    if (!pied || !surCarte(pied.x, pied.z)) return [];
    const y = hDessineXZ(pied.x, pied.z) - BAL_SINK;
    return [{ ...pied, station, y, cap, lune: voitLaLune(pied.x, y + BAL_H, pied.z) }];
  });
}

/** Stands the markers of all named pistes; answers how many. */
export async function construireBalises(
  pistes: readonly TracePiste[],
  bord: Bord,
): Promise<number> {
  const balises = stationsDe(pistes, hDessine).flatMap((station) => balisesDe(station, bord));
  if (!balises.length) return 0;
  // Written before the fonts are there, signs would keep the system's: good enough without them.
  const polices = [NOM, CHIFFRE].map(({ gras }) =>
    document.fonts.load(`${gras} 60px Poppins`).catch((e) => muet(e, 'balises:police')),
  );
  const [modele] = await Promise.all([parseGlb_fetch(SIGNE_GLB), ...polices]);
  const forme = modele && formeBalise(modele);
  if (!forme) return 0;
  const stations = [...new Set(balises.map(({ station }) => station))];
  const noms = [...new Set(stations.map(({ nom }) => nom))];
  const texte = ecriture(noms, Math.max(...stations.map(({ num }) => num)));
  const mat = matiere(texte);
  for (const lune of [true, false]) {
    const siennes = balises.filter((b) => b.lune === lune);
    for (const voisines of parCases(siennes)) poseLot(voisines, forme, mat, texte, lune);
  }
  for (const { x, z } of balises) {
    const u = enCarte(x);
    const v = enCarte(z);
    OBSTACLES.push({ u, v, rad: BAL_OBSTACLE_R, h: BAL_H, son: 'poteau', balise: true });
  }
  stationsPose(stations);
  return balises.length;
}

const _place = new Matrix4();
const _teinte = new Color();

function poseLot(
  balises: readonly Balise[],
  forme: BufferGeometry,
  mat: MeshStandardMaterial,
  texte: Ecriture,
  ombre: boolean,
): void {
  const ecrits = balises.flatMap(({ station: { nom, num } }) => [
    ...texte.nom(nom),
    ...texte.numero(num),
  ]);
  const aEcrit: BufferAttribute = new InstancedBufferAttribute(new Float32Array(ecrits), 4);
  const lot = creeLot('balises', formePropre(forme, { aEcrit }), mat, balises.length);
  lot.castShadow = ombre;
  lot.userData.sansLune = !ombre;
  balises.forEach(({ x, y, z, cap, station }, j) => {
    lot.setMatrixAt(j, _place.makeRotationY(cap).setPosition(x, y, z));
    lot.setColorAt(j, _teinte.set((BAL_TEINTES[station.couleur] ?? BAL_TEINTES.bleu).fond));
  });
  lotPose(lot);
}
