// Coloured bulbs on the cable around the summit, in place of the pennants. Their model is a box of
// loose parts: a cable, sockets, and bulbs beside them.
import {
  Box3,
  type BufferGeometry,
  type Color,
  Group,
  InstancedMesh,
  Matrix4,
  MeshStandardMaterial,
  Quaternion,
  Vector3,
} from 'three';
import { glowTex } from '../../render/lampes/eclairage';
import { creeNuee } from '../../render/scene/nuee';
import { parseGlb_fetch } from '../../ride/modeles/glb-parser';
import { materiauxDe, pourChaqueMesh } from '../../ride/modeles/models';
import { couleurVive } from '../mobilier/couleur-vive';
import type { Portee } from '../mobilier/guirlandes';

const MODELE = './assets/models/custom/guirlandes.glb';
/** Height of a bulb, metres from one to the next, and width of its glow. */
const AMPOULE_M = 0.16;
const ESPACE_M = 1.15;
const HALO_M = 0.85;

/**
 * One mesh of the model with its place baked in, so that pieces can be compared in one frame.
 * `taille` is the diagonal of its box and serves to find the cable.
 */
interface Piece {
  geo: BufferGeometry;
  mat: MeshStandardMaterial;
  milieu: Vector3;
  taille: number;
}

interface Pieces {
  /** Both hang down from the middle of the socket, in metres. */
  ampoule: BufferGeometry;
  douille: BufferGeometry;
  metal: MeshStandardMaterial;
  couleurs: Color[];
}

async function decoupe(): Promise<Pieces | null> {
  const modele = await parseGlb_fetch(MODELE);
  const metal: Piece[] = [];
  const verre: Piece[] = [];
  modele?.updateMatrixWorld(true);
  if (modele) {
    pourChaqueMesh(modele, (mesh) => {
      // The clone leaves the model's own geometry as it was. The world matrix was brought up to
      // date before this loop.
      const geo = mesh.geometry.clone().applyMatrix4(mesh.matrixWorld);
      const boite = new Box3().setFromBufferAttribute(geo.getAttribute('position') as never);
      const taille = boite.getSize(new Vector3()).length();
      const mat = materiauxDe(mesh)[0] as MeshStandardMaterial;
      const piece = { geo, mat, milieu: boite.getCenter(new Vector3()), taille };
      // Any piece whose material name lacks the word counts as glass.
      (/crayfish/i.test(mat.name) ? metal : verre).push(piece);
    });
  }
  // The longest piece of metal is the cable.
  const douilles = metal.sort((a, b) => b.taille - a.taille).slice(1);
  const [ampoule] = verre;
  // Without a model both lists are empty and it ends here too. A lone piece of metal is taken for
  // the cable, so it needs at least two.
  if (!ampoule || !douilles.length) return null;
  const ecart = ({ milieu }: Piece): number => milieu.distanceTo(ampoule.milieu);
  // The parts lie loose, so nearness alone tells which socket goes with the first bulb.
  const douille = douilles.reduce((a, b) => (ecart(b) < ecart(a) ? b : a));
  const axe = ampoule.milieu.clone().sub(douille.milieu).normalize();
  const pend = new Quaternion().setFromUnitVectors(axe, new Vector3(0, -1, 0));
  // The shift acts first, then the turn: the socket's middle comes to the origin, and the bulb
  // swings straight below it.
  const place = new Matrix4()
    .makeRotationFromQuaternion(pend)
    .multiply(new Matrix4().makeTranslation(douille.milieu.negate()));
  for (const { geo } of [ampoule, douille]) geo.applyMatrix4(place).computeBoundingBox();
  const { min, max } = ampoule.geo.boundingBox!;
  // A bulb 2 units high gives k = 0.08. The socket shrinks by the same factor about the same
  // origin, so the two still fit.
  const k = AMPOULE_M / (max.y - min.y);
  // Bulbs of equal hex share one entry, so each tint comes once in the cycle.
  const teintes = new Map(verre.map(({ mat }) => [mat.color.getHex(), mat.color]));
  return {
    ampoule: ampoule.geo.scale(k, k, k),
    douille: douille.geo.scale(k, k, k),
    metal: douille.mat,
    couleurs: [...teintes.values()],
  };
}

/** Bulbs, sockets and glow for these spans; null without their model. */
export async function construireAmpoules(portees: readonly Portee[]): Promise<Group | null> {
  const pieces = await decoupe();
  if (!pieces) return null;
  const { couleurs } = pieces;
  const places = portees.flatMap((p) => p.parts(ESPACE_M).map((t) => p.getPoint(t)));
  const verre = new MeshStandardMaterial({ name: 'ampoule', roughness: 0.35, toneMapped: false });
  couleurVive(verre, 2.6);
  const ampoules = new InstancedMesh(pieces.ampoule, verre, places.length);
  const douilles = new InstancedMesh(pieces.douille, pieces.metal, places.length);
  const halos = creeNuee(places.length, glowTex(), { rang: 3 });
  // Index i ties bulb, socket and glow together. With 4 tints, place 5 takes tint 1 for both bulb
  // and glow.
  places.forEach(({ x, y, z }, i) => {
    // A shift is enough, as both shapes already hang from their origin in metres.
    const place = new Matrix4().makeTranslation(x, y, z);
    ampoules.setMatrixAt(i, place);
    ampoules.setColorAt(i, couleurs[i % couleurs.length]);
    douilles.setMatrixAt(i, place);
    halos.teinte(i, couleurs[i % couleurs.length]);
    halos.pose(i, x, y - AMPOULE_M / 2, z, 0.75, HALO_M);
  });
  halos.envoie();
  const groupe = new Group().add(ampoules, douilles, halos.objet);
  groupe.name = 'guirlande-ampoules';
  return groupe;
}
