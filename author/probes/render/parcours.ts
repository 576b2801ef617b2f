// Walks what the scene draws: the one count of objects, calls and triangles for all reports.
import type {
  BatchedMesh,
  BufferGeometry,
  InstancedBufferGeometry,
  InstancedMesh,
  Line,
  Material,
  Mesh,
  Object3D,
  Points,
  Sprite,
} from 'three';
import { FormeFoule } from '../../../render/scene/foule';

export type Dessinable = Mesh | Points | Line | Sprite;

export interface Dessin {
  objet: Dessinable;
  /** Its own name, or that of the nearest parent with one; '' without any. */
  nom: string;
  /** Those that show, never empty. */
  materiaux: Material[];
  copies: number;
  /** Draw calls for all copies together. */
  appels: number;
  /** Of all copies together. */
  triangles: number;
}

/** Counts of a lot's members that the last image drew. */
type Lot = BatchedMesh & { _multiDrawCount: number; _multiDrawCounts: Int32Array };

function estDessinable(o: Object3D): o is Dessinable {
  return 'isMesh' in o || 'isPoints' in o || 'isLine' in o || 'isSprite' in o;
}

/** Triangles of one copy; `groupes`: only its groups are drawn. */
export function trianglesDe(
  { index, attributes, drawRange, groups }: BufferGeometry,
  groupes = false,
): number {
  const tout = index?.count ?? attributes.position?.count ?? 0;
  const fin = Math.min(tout, drawRange.start + drawRange.count);
  if (!groupes) return Math.max(0, fin - drawRange.start) / 3;
  return (
    groups.reduce((n, g) => n + Math.max(0, Math.min(fin, g.start + g.count) - g.start), 0) / 3
  );
}

function dessinDe(objet: Dessinable, nom: string): Dessin | null {
  const liste = Array.isArray(objet.material);
  const materiaux = [objet.material].flat().filter((m) => m?.visible);
  if (materiaux.length === 0) return null;
  const { geometry } = objet;
  const appels = liste ? geometry.groups.length : 1;
  const d: Dessin = { objet, nom, materiaux, copies: 1, appels, triangles: 0 };
  if (!('isMesh' in objet)) return d;
  if ('isBatchedMesh' in objet) {
    const lot = objet as unknown as Lot;
    d.copies = lot._multiDrawCount;
    for (let i = 0; i < d.copies; i++) d.triangles += lot._multiDrawCounts[i] / 3;
    return d;
  }
  if ('isInstancedMesh' in objet) d.copies = (objet as unknown as InstancedMesh).count;
  d.triangles = d.copies * trianglesDe(geometry, liste);
  const { instanceCount = 1 } = geometry as Partial<InstancedBufferGeometry>;
  if (Number.isFinite(instanceCount)) {
    d.triangles *= instanceCount;
    d.copies *= objet instanceof FormeFoule ? objet.vues : instanceCount;
  }
  return d;
}

/**
 * Shows `voit` all that is drawn under `racine`: what is visible, and all its parents from there
 * on. The camera's view doesn't count, except where a mesh chooses its parts by it: the terrain and
 * the lots of decor are counted as the last image drew them.
 */
export function parcourt(racine: Object3D, voit: (d: Dessin) => void, nom = ''): void {
  if (!racine.visible) return;
  const sien = racine.name || nom;
  const d = estDessinable(racine) ? dessinDe(racine, sien) : null;
  if (d) voit(d);
  for (const enfant of racine.children) parcourt(enfant, voit, sien);
}
