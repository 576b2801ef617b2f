// Geometry of the one terrain mesh, and its vertices when the ground changes.

import { BufferAttribute, BufferGeometry, Color } from 'three';
import { clampv } from '../../commun/calcul';
import { enCarte } from '../../commun/coordonnees';
import { editObjects } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { minE } from '../hauteurs/elevation';
import { SCULPTS, saveSculpts } from '../hauteurs/sculptures';
import { prepareBarresRocheuses } from '../rochers/barres-rocheuses';
import { partLune, solCassure, solCouleur, solLap } from './couleur-sol';
import { auDelaDuBord, regleTerrainG } from './maillage-terrain';
import { grilleSol, solDessineOublie, solDessineReset } from './sol-dessine';
import { indexTerrain, mesureTuiles } from './tuiles-terrain';

/** What the terrain asks of features that stand on it. */
export interface ContexteTerrain {
  /** Height above `minE` under which a point doesn't see the moon; -Infinity where it always does. */
  horizonLune(u: number, v: number): number;
  /** Paints the ice plates into fresh vertex colours. */
  applyIceTint(): void;
  /** Puts the summit's objects back on the ground. */
  reseatSummitDecor(): void;
}

let ctx: ContexteTerrain = {
  horizonLune: () => -Infinity,
  applyIceTint: () => {},
  reseatSummitDecor: () => {},
};

export function terrainInstalle(contexte: ContexteTerrain): void {
  ctx = contexte;
}

/** Height of a vertex over its neighbours, in metres, that counts as a full bump. */
const BOSSE_PLEINE_M = 0.6;

/** Writes the grid's heights into the vertices. */
function poseHauteurs(pos: Float32Array): void {
  const { h } = grilleSol();
  for (let k = 0; k < h.length; k++) pos[3 * k + 1] = h[k] - minE;
}

/** Normals of the grid's triangles, the larger ones counting more. */
function calculeNormales(pos: Float32Array, n: number, normales: Float32Array): void {
  normales.fill(0);
  for (let j = 0; j < n - 1; j++) {
    for (let i = 0; i < n - 1; i++) {
      const a = 3 * (j * n + i);
      const b = a + 3 * n;
      ajouteFace(pos, normales, a, b, a + 3);
      ajouteFace(pos, normales, b, b + 3, a + 3);
    }
  }
  for (let k = 0; k < normales.length; k += 3) {
    const x = normales[k];
    const y = normales[k + 1];
    const z = normales[k + 2];
    const l = 1 / Math.sqrt(x * x + y * y + z * z);
    normales[k] = x * l;
    normales[k + 1] = y * l;
    normales[k + 2] = z * l;
  }
}

function ajouteFace(p: Float32Array, n: Float32Array, a: number, b: number, c: number): void {
  const ux = p[b] - p[a];
  const uy = p[b + 1] - p[a + 1];
  const uz = p[b + 2] - p[a + 2];
  const vx = p[c] - p[a];
  const vy = p[c + 1] - p[a + 1];
  const vz = p[c + 2] - p[a + 2];
  const x = uy * vz - uz * vy;
  const y = uz * vx - ux * vz;
  const z = ux * vy - uy * vx;
  n[a] += x;
  n[a + 1] += y;
  n[a + 2] += z;
  n[b] += x;
  n[b + 1] += y;
  n[b + 2] += z;
  n[c] += x;
  n[c + 1] += y;
  n[c + 2] += z;
}

function peint(couleurs: Float32Array): void {
  const c = solCouleur(new Color());
  for (let k = 0; k < couleurs.length; k += 3) {
    couleurs[k] = c.r;
    couleurs[k + 1] = c.g;
    couleurs[k + 2] = c.b;
  }
}

function calculeBosses(pos: Float32Array, n: number, bosses: Float32Array): void {
  for (let k = 0; k < bosses.length; k++) {
    bosses[k] = clampv(solLap(pos, k, n) / BOSSE_PLEINE_M, -1, 1);
  }
}

/**
 * Moonlight at a vertex. The horizon is known as far as 3,750 m from the summit: the shadow fades
 * out before, or its end would cut straight lines across the far flanks.
 */
function lumiereLune(u: number, v: number, y: number): number {
  const loin = Math.max(Math.abs(u - 0.5), Math.abs(v - 0.5));
  const connu = Math.min(1, (0.75 - loin) / 0.15);
  return connu <= 0 ? 1 : 1 - connu * (1 - partLune(y, ctx.horizonLune(u, v)));
}

/** Geometry on the current grid. The ground must be final and `minE` measured. */
export function buildTerrainGeo(): BufferGeometry {
  const { n, x } = grilleSol();
  const total = n * n;
  const pos = new Float32Array(total * 3);
  const uv = new Float32Array(total * 2);
  for (let j = 0, k = 0; j < n; j++) {
    for (let i = 0; i < n; i++, k++) {
      pos[3 * k] = x[i];
      pos[3 * k + 2] = x[j];
      uv[2 * k] = enCarte(x[i]);
      uv[2 * k + 1] = enCarte(x[j]);
    }
  }
  poseHauteurs(pos);
  const normales = new Float32Array(total * 3);
  calculeNormales(pos, n, normales);
  const couleurs = new Float32Array(total * 3);
  peint(couleurs);
  const bosses = new Float32Array(total);
  calculeBosses(pos, n, bosses);
  const courbures = new Float32Array(total);
  const lune = new Float32Array(total);
  for (let k = 0; k < total; k++) {
    courbures[k] = solCassure(pos, k, n);
    lune[k] = lumiereLune(uv[2 * k], uv[2 * k + 1], pos[3 * k + 1]);
  }

  const geo = new BufferGeometry();
  const vu = (i: number, j: number): boolean => !auDelaDuBord(x[i], x[j]);
  const { index, tuiles } = indexTerrain(
    n,
    (i, j) => vu(i, j) || vu(i + 1, j) || vu(i, j + 1) || vu(i + 1, j + 1),
  );
  geo.userData.tuiles = tuiles;
  geo.setIndex(new BufferAttribute(index, 1));
  geo.setAttribute('position', new BufferAttribute(pos, 3));
  geo.setAttribute('normal', new BufferAttribute(normales, 3));
  geo.setAttribute('uv', new BufferAttribute(uv, 2));
  geo.setAttribute('color', new BufferAttribute(couleurs, 3));
  geo.setAttribute('aConv', new BufferAttribute(bosses, 1));
  geo.setAttribute('aCourb', new BufferAttribute(courbures, 1));
  geo.setAttribute('aLune', new BufferAttribute(lune, 1));
  geo.computeBoundingSphere();
  mesureTuiles(geo);
  return geo;
}

function tableau(geo: BufferGeometry, nom: string): Float32Array {
  const attribut = geo.attributes[nom] as BufferAttribute;
  attribut.needsUpdate = true;
  return attribut.array as Float32Array;
}

/** Puts every vertex of the mesh back on the ground, after the relief has changed. */
export function rebuildTerrain(): void {
  const geo = etatVue.terrainMesh?.geometry;
  if (!geo) return;
  prepareBarresRocheuses(editObjects);
  solDessineReset();
  const pos = tableau(geo, 'position');
  const n = Math.sqrt(pos.length / 3);
  poseHauteurs(pos);
  calculeNormales(pos, n, tableau(geo, 'normal'));
  calculeBosses(pos, n, tableau(geo, 'aConv'));
  peint(tableau(geo, 'color'));
  mesureTuiles(geo);
  ctx.applyIceTint();
}

/** Changes the grid size, held to a usable range, and builds the terrain on it. */
export function setTerrainDensity(g: number): void {
  regleTerrainG(g);
  solDessineReset();
  const mesh = etatVue.terrainMesh;
  if (!mesh) return;
  mesh.geometry.dispose();
  mesh.geometry = buildTerrainGeo();
  ctx.applyIceTint();
  ctx.reseatSummitDecor();
}

/**
 * Puts the vertices around a sculpt of radius r back on the ground; metres from the summit.
 * Normals wait for `rebuildTerrain` at the end of a stroke.
 */
export function sculptApplyRegion(wx: number, wz: number, r: number): void {
  const { i0, i1, j0, j1 } = solDessineOublie(wx, wz, 3 * r);
  const geo = etatVue.terrainMesh?.geometry;
  if (!geo) return;
  const { n, h } = grilleSol();
  const pos = tableau(geo, 'position');
  for (let j = j0; j <= j1; j++) {
    for (let k = j * n + i0; k <= j * n + i1; k++) pos[3 * k + 1] = h[k] - minE;
  }
  mesureTuiles(geo);
}

/** Removes every sculpt, also from the store. */
export function resetSculpt(): void {
  SCULPTS.length = 0;
  rebuildTerrain();
  saveSculpts();
  ctx.reseatSummitDecor();
}
