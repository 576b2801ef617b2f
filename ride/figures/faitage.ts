// Roof ridges that the sled slides on, and the roofs over which it flies. Houses are copies of a
// few models, so each roof is read once, in the house's own frame, and serves them all.
import { type Mesh, type Object3D, Quaternion, Vector3 } from 'three';
import type { CarteHauteurs, recObjet } from '../../etat/etat-objets';
import { carteSurface, hauteurSurCarte, nomsDe } from '../../terrain/objets/tremplin';
import { axeDe } from '../appuis/axe-modele';
import { materiauxDe } from '../modeles/models';
import { ajouteRail, reglages as reglagesRail } from './rails';

export const reglages = { ENABLE_FAITAGE_RAIL: true };

/** Distance between readings of a roof, in metres. */
export const FAITAGE_PAS_M = 0.5;
/** The ridge is this far up the sorted heights: a chimney is less than the rest. */
export const FAITAGE_CENTILE = 0.96;
/** Readings this near to its height, in metres, draw its line. */
export const FAITAGE_BANDE_M = 0.35;
export const FAITAGE_LONG_MIN_M = 3;
export const FAITAGE_DEMI_LARGEUR_M = 0.15;

/** Middle of a ridge, its unit direction and its length in metres. */
export type Faitage = NonNullable<recObjet['faitage']>;

interface Toit {
  carte: CarteHauteurs | null;
  faitage: Faitage | null;
}

const modeles = new Map<string, Toit>();
const toits = new WeakMap<recObjet, Toit>();

/** Walls, roof and its snow, shown or not; light that falls on the snow is no roof. */
export function maillagesToit(root: Object3D): Mesh[] {
  const maillages: Mesh[] = [];
  root.traverse((o) => {
    const mesh = o as Mesh;
    if (!mesh.isMesh || !mesh.geometry?.attributes.position) return;
    const lumiere = materiauxDe(mesh).some((m) => m.transparent && !m.depthWrite);
    if (!lumiere && !/__faisceau/.test(nomsDe(mesh))) maillages.push(mesh);
  });
  return maillages;
}

const HAUT = new Vector3(0, 1, 0);
const place = new Vector3();
const tourne = new Quaternion();
const retour = new Quaternion();

/** Calls `lit` while the house stands at the origin and looks toward +z. */
function dansSonRepere<T>({ root, rotY }: recObjet, lit: () => T): T {
  place.copy(root.position);
  tourne.copy(root.quaternion);
  root.position.set(0, 0, 0);
  root.quaternion.premultiply(retour.setFromAxisAngle(HAUT, -rotY));
  root.updateWorldMatrix(true, true);
  try {
    return lit();
  } finally {
    root.position.copy(place);
    root.quaternion.copy(tourne);
    root.updateWorldMatrix(true, true);
  }
}

function toitDe(rec: recObjet): Toit {
  let toit = toits.get(rec);
  toit ??= dansSonRepere(rec, () => {
    const maillages = maillagesToit(rec.root);
    const cle = maillages
      .map((m) => [m.geometry.uuid, ...m.matrixWorld.elements.map((e) => Math.round(e * 1000))])
      .join('|');
    let modele = modeles.get(cle);
    if (!modele) {
      const carte = carteSurface(rec.root, {
        neigePortante: true,
        exacte: true,
        maillage: (mesh) => maillages.includes(mesh),
      });
      modele = { carte, faitage: carte && litFaitage(carte) };
      modeles.set(cle, modele);
    }
    return modele;
  });
  toits.set(rec, toit);
  return toit;
}

/** Ridge of a roof; null without one of at least 3 m. */
function litFaitage(carte: CarteHauteurs): Faitage | null {
  const points: { x: number; y: number; z: number }[] = [];
  const x1 = carte.x0 + carte.pas * (carte.nx - 1);
  const z1 = carte.z0 + carte.pasZ * (carte.nz - 1);
  for (let x = carte.x0; x <= x1; x += FAITAGE_PAS_M) {
    for (let z = carte.z0; z <= z1; z += FAITAGE_PAS_M) {
      const y = hauteurSurCarte(carte, x, z);
      if (!Number.isNaN(y)) points.push({ x, y, z });
    }
  }
  if (points.length < 20) return null;
  points.sort((a, b) => a.y - b.y);
  const { y } = points[Math.floor(points.length * FAITAGE_CENTILE)];
  const bande = points.filter((p) => Math.abs(p.y - y) < FAITAGE_BANDE_M);
  if (bande.length < 4) return null;
  const { x, z, hx, hz, long } = axeDe(bande.flatMap((p) => [p.x, p.y, p.z]));
  return long >= FAITAGE_LONG_MIN_M ? { x, y, z, dx: hx, dz: hz, long } : null;
}

/** The ridge of a house as it stands; null when its roof has none. */
export function mesureFaitage(rec: recObjet): Faitage | null {
  const { faitage } = toitDe(rec);
  if (!faitage) return null;
  const c = Math.cos(rec.rotY);
  const s = Math.sin(rec.rotY);
  const { position } = rec.root;
  const { x, y, z, dx, dz, long } = faitage;
  return {
    x: position.x + x * c + z * s,
    y: position.y + y,
    z: position.z + z * c - x * s,
    dx: dx * c + dz * s,
    dz: dz * c - dx * s,
    long,
  };
}

/** Takes in the ridge of a house that stands in its last place. */
export function faitageEnregistre(rec: recObjet): void {
  rec.faitage = undefined;
  toits.delete(rec);
  if (!reglagesRail.ENABLE_SLIDE || !reglages.ENABLE_FAITAGE_RAIL) return;
  const faitage = mesureFaitage(rec);
  if (!faitage) {
    console.warn('[faîtage] pas de ligne de faîtage mesurable :', rec.type);
    return;
  }
  rec.faitage = faitage;
  ajouteRail(faitage.x, faitage.z, {
    rec: { chalet: rec },
    cap: Math.atan2(faitage.dx, faitage.dz),
    demiLong: faitage.long / 2,
    demiLargeur: FAITAGE_DEMI_LARGEUR_M,
    dessus: faitage.y,
  });
}

/** World height of the roof of a house at x, z in metres; null beside it. */
export function dessusToit(rec: recObjet, x: number, z: number): number | null {
  const { carte } = toitDe(rec);
  if (!carte) return null;
  const { position } = rec.root;
  const c = Math.cos(rec.rotY);
  const s = Math.sin(rec.rotY);
  const dx = x - position.x;
  const dz = z - position.z;
  const y = hauteurSurCarte(carte, dx * c - dz * s, dx * s + dz * c);
  return Number.isNaN(y) ? null : position.y + y;
}
