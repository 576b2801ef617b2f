// Models that objects are copied from: each file is loaded once and mended once, so that every
// copy has its snow, its lit windows and its place over its own foot.
import { DoubleSide, type Group, type Mesh, MeshStandardMaterial, type Object3D } from 'three';
import { edCustomTmpl } from '../../etat/etat-objets';
import { applyBrumeVallee } from '../../render/ciel/brume-vallee';
import { cielObjetsCharge, ocPose } from '../../render/ombres-cuites/ciel-objets';
import { parseGlb_fetch } from '../../ride/modeles/glb-parser';
import { materiauxDe, pourChaqueMesh } from '../../ride/modeles/models';
import {
  estMatiereRocherPack,
  facteurModelePack,
  habilleRocher,
} from '../../terrain/rochers/rochers-pack';
import { matierePierre, neigeObjetMaps } from '../neige/matieres-decor';
import { archePrepareModele } from './arche-depart';
import { edOriflammeFix } from './oriflamme';
import { recentreXZ } from './recentrage';

const DOSSIER = './assets/models/custom/';

/** Light of a lit window. Brighter, the tone curve would burn its orange to white. */
const WIN_GLOW_COL = 0xff7a20;
const WIN_GLOW_INT = 1.7;
const VITRE_COL = 0xffcc80;

/** How far the facets of the great cliff are rounded off. */
const FALAISE_SOFT = 0.8;

const enCours = new Map<string, Promise<Group | null>>();

/**
 * Model of a path under `assets/models/custom/`, ready to be copied; null when it can't be had.
 * Each path is asked for once, and again after a failure.
 */
export function edLoadCustom(chemin: string): Promise<Group | null> {
  let attente = enCours.get(chemin);
  if (!attente) {
    attente = charge(chemin).catch((e) => {
      console.warn(`[modèle] ${chemin} :`, e);
      return null;
    });
    enCours.set(chemin, attente);
    void attente.then((modele) => {
      if (!modele) enCours.delete(chemin);
    });
  }
  return attente;
}

async function charge(chemin: string): Promise<Group | null> {
  const [modele, ciel] = await Promise.all([parseGlb_fetch(DOSSIER + chemin), cielObjetsCharge()]);
  if (!modele) return null;
  pourChaqueMesh(modele, (mesh) => {
    mendeMesh(mesh);
    ocPose(mesh, ciel);
  });
  metEnPierre(modele, facteurModelePack(chemin));
  edOriflammeFix(modele, chemin);
  recentreXZ(modele, chemin);
  archePrepareModele(modele, chemin);
  if (/Falaise-01/.test(chemin)) await adoucisFalaise(modele);
  edCustomTmpl.set(chemin, modele);
  return modele;
}

async function adoucisFalaise(modele: Group): Promise<void> {
  try {
    (await import('../hors-jeu/facettes-douces')).adoucisFacettes(modele, FALAISE_SOFT);
  } catch (e) {
    console.warn('[falaise] facettes laissées telles quelles', e);
  }
}

/** Names of an object and of all it hangs on: a pane is often called "Plane" under a "fenetre". */
function chaineNoms(objet: Object3D): string {
  let noms = '';
  for (let o: Object3D | null = objet; o; o = o.parent) noms += `${o.name} `;
  return noms;
}

function mendeMesh(mesh: Mesh): void {
  const noms = chaineNoms(mesh);
  // "fen" alone would light every fence.
  const vitre = /window|vitre|glass|fen[eê]t/i.test(noms);
  const neige = /neige|snow/i.test(noms);
  for (const mat of materiauxDe(mesh)) {
    if (mat instanceof MeshStandardMaterial) {
      if (vitre || /window|vitre|glass|fen/i.test(mat.name)) allumeVitre(mat);
      if (neige || /neige|snow/i.test(mat.name)) neigeObjetMaps(mat);
    }
    applyBrumeVallee(mat);
  }
}

function allumeVitre(mat: MeshStandardMaterial): void {
  mat.color.set(VITRE_COL);
  mat.emissive.set(WIN_GLOW_COL);
  mat.emissiveIntensity = WIN_GLOW_INT;
  // A pane is often a single sheet, whichever way it faces.
  mat.side = DoubleSide;
}

/** Gives the pack's stone its look, and a pack rock its size. Children carry it: the root is for seating. */
function metEnPierre(modele: Group, facteur: number): void {
  pourChaqueMesh(modele, (mesh) => {
    habilleRocher(mesh);
    for (const mat of materiauxDe(mesh)) {
      if (estMatiereRocherPack(mat.name)) matierePierre(mat);
    }
  });
  for (const enfant of modele.children) enfant.scale.multiplyScalar(facteur);
}
