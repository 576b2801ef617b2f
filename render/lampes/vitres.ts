// Finds the panes of a building in its model: where each is, where it looks, how large it is, and
// what its frame and bars leave of it. Copies of a model share what was found.
import { Box3, Matrix4, type Mesh, type Object3D, Vector3 } from 'three';
import { estNeigeParNom, porteNom } from '../../terrain/objets/pose-decor';
import { FENETRE_DESSIN, masquesFaits, poseMasque } from './fenetre-dessin';
import { masqueFenetre, type Point } from './masque-fenetre';
import { estOpaque } from './ombre-reverbere';

const VITRE = /window|vitre|glass|fen[eê]t/i;
/** Panes of one mesh are told apart by a gap of this width, in the model's own units … */
const CASE = 0.35;
/** … and smaller pieces are splinters. */
const ECLAT = 0.15;
/** Less clear glass than this share means a misread pane: it keeps a soft light. */
const CLAIR_MIN = 0.02;

type Triangle = [Vector3, Vector3, Vector3];

/** One pane in the frame of its building. */
export interface Vitre {
  centre: Vector3;
  /** Level, out of the house. */
  dehors: Vector3;
  demiLarge: number;
  demiHaut: number;
  /** Number of its mask, -1 without. */
  tuile: number;
}

/** Triangles of a mesh, moved by a matrix. */
function triangles({ geometry }: Mesh, place: Matrix4): Triangle[] {
  const { position } = geometry.attributes;
  const n = geometry.index?.count ?? position.count;
  const sommet = (k: number): Vector3 =>
    new Vector3()
      .fromBufferAttribute(position, geometry.index ? geometry.index.getX(k) : k)
      .applyMatrix4(place);
  return Array.from({ length: n / 3 }, (_, t) => [
    sommet(3 * t),
    sommet(3 * t + 1),
    sommet(3 * t + 2),
  ]);
}

/** Separate panes of one mesh of glass: triangles hang together where their corners lie close. */
export function vitresIlots(verre: readonly Triangle[]): Triangle[][] {
  const ilots: { cases: Set<string>; faces: Triangle[] }[] = [];
  for (const face of verre) {
    const siennes = face.map((p) => p.toArray().map((c) => Math.floor(c / CASE)));
    const touche = ({ cases }: { cases: Set<string> }): boolean =>
      siennes.some(([x, y, z]) => {
        for (let k = 0; k < 27; k++) {
          const cle = [x + (k % 3) - 1, y + (Math.floor(k / 3) % 3) - 1, z + Math.floor(k / 9) - 1];
          if (cases.has(cle.join())) return true;
        }
        return false;
      });
    const ilot = { cases: new Set(siennes.map((c) => c.join())), faces: [face] };
    for (const autre of ilots.filter(touche)) {
      for (const c of autre.cases) ilot.cases.add(c);
      ilot.faces.unshift(...autre.faces);
      ilots.splice(ilots.indexOf(autre), 1);
    }
    ilots.push(ilot);
  }
  const taille = new Vector3();
  return ilots
    .map(({ faces }) => faces)
    .filter((faces) => {
      new Box3().setFromPoints(faces.flat()).getSize(taille);
      return Math.max(taille.x, taille.y, taille.z) >= ECLAT;
    });
}

const _u = new Vector3();
const _v = new Vector3();

/** The way that the largest triangle of a pane faces, out of the house. */
function versDehors(faces: readonly Triangle[], centre: Vector3, maison: Vector3): Vector3 {
  const normale = new Vector3();
  for (const [a, b, c] of faces) {
    _u.subVectors(b, a).cross(_v.subVectors(c, a));
    if (_u.lengthSq() > normale.lengthSq()) normale.copy(_u);
  }
  normale.normalize();
  return normale.dot(_u.subVectors(centre, maison)) < 0 ? normale.negate() : normale;
}

function lisVitre(faces: Triangle[], opaques: readonly Triangle[], maison: Vector3): Vitre | null {
  const centre = new Box3().setFromPoints(faces.flat()).getCenter(new Vector3());
  const dehors = versDehors(faces, centre, maison);
  // A skylight looks at the sky: nothing of its light falls before the house.
  if (Math.abs(dehors.y) > 0.3) return null;
  dehors.setY(0).normalize();
  const travers = new Vector3(dehors.z, 0, -dehors.x);
  const etendue = (axe: Vector3): number =>
    faces.flat().reduce((max, p) => Math.max(max, Math.abs(_u.subVectors(p, centre).dot(axe))), 0);
  const demiLarge = etendue(travers);
  const demiHaut = etendue(_v.set(0, 1, 0));
  const dansLeCadre = (face: Triangle): Point[] =>
    face.map((p) => {
      _u.subVectors(p, centre);
      return [_u.dot(travers) / demiLarge, _u.y / demiHaut, _u.dot(dehors)];
    });
  const e = FENETRE_DESSIN.CADRE_M * Math.max(0.2, (2 * demiHaut) / 1.5);
  // Most of a house lies wholly before its glass or behind it.
  const loin = (face: Triangle, signe: number): boolean =>
    face.every((p) => signe * _u.subVectors(p, centre).dot(dehors) > e);
  const debut = performance.now();
  const cadre = opaques.filter((face) => !loin(face, 1) && !loin(face, -1));
  const masque = masqueFenetre(faces.map(dansLeCadre), cadre.map(dansLeCadre), e);
  masquesFaits.ms += performance.now() - debut;
  const clair = masque.reduce((a, b) => a + b, 0) / (255 * masque.length);
  const tuile = clair < CLAIR_MIN ? -1 : poseMasque(masque);
  return { centre, dehors, demiLarge, demiHaut, tuile };
}

/** By the first glass of a model, which its copies share. */
const connues = new Map<number, Vitre[]>();

/** Panes of a building, whose matrices are up to date. */
export function vitresDe(racine: Object3D): readonly Vitre[] {
  const verres: Mesh[] = [];
  const murs: Mesh[] = [];
  racine.traverse((o) => {
    const mesh = o as Mesh;
    if (!mesh.isMesh) return;
    if (porteNom(mesh, VITRE)) verres.push(mesh);
    else if (!estNeigeParNom(mesh) && [mesh.material].flat().every(estOpaque)) murs.push(mesh);
  });
  if (!verres.length) return [];
  const cle = verres[0].geometry.id;
  let vitres = connues.get(cle);
  if (!vitres) {
    const inverse = racine.matrixWorld.clone().invert();
    const dansLaMaison = (mesh: Mesh): Triangle[] =>
      triangles(mesh, new Matrix4().multiplyMatrices(inverse, mesh.matrixWorld));
    const opaques = murs.flatMap(dansLaMaison);
    const milieu = new Box3().setFromPoints(opaques.flat()).getCenter(new Vector3());
    vitres = verres
      .flatMap((verre) => vitresIlots(dansLaMaison(verre)))
      .flatMap((faces) => lisVitre(faces, opaques, milieu) ?? []);
    connues.set(cle, vitres);
  }
  return vitres;
}
