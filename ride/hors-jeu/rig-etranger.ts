// Riders that other programs have made: bones with foreign names, a seat that stands in the file's first
// animation, armatures in centimetres, and sleds that are one piece with who sits on them. The game's own
// riders need none of it.
import { type Bone, Group, type MeshStandardMaterial, type Object3D, Vector3 } from 'three';
import { couleurGardee } from '../lugeur/lugeur-couleurs';
import { createGlbAttribute, type GlbConteneur, type Noeuds } from '../modeles/glb-parser';
import { cloneNatureModel, loadNatureModel, materiauxDe, pourChaqueMesh } from '../modeles/models';
import {
  estEchelle,
  type OptionsRig,
  type OsParNom,
  type PoseBras,
} from '../modeles/models-lugeur';

/** Names that a common service for characters gives, and what the game calls these bones. */
const MIXAMO_BONE_MAP: Record<string, string> = {
  Spine: 'Waist',
  Spine1: 'Spine01',
  Spine2: 'Spine02',
};
for (const [cote, lettre] of [
  ['Left', 'L_'],
  ['Right', 'R_'],
]) {
  Object.assign(MIXAMO_BONE_MAP, {
    [`${cote}Shoulder`]: `${lettre}Clavicle`,
    [`${cote}Arm`]: `${lettre}Upperarm`,
    [`${cote}ForeArm`]: `${lettre}Forearm`,
    [`${cote}Hand`]: `${lettre}Hand`,
    [`${cote}UpLeg`]: `${lettre}Thigh`,
    [`${cote}Leg`]: `${lettre}Calf`,
    [`${cote}Foot`]: `${lettre}Foot`,
  });
}

export function normalizeBoneName(nom: string, mixamo = false): string {
  const nu = nom.replace(/^CC_Base_/, '').replace(/^mixamorig:/, '');
  return (mixamo && MIXAMO_BONE_MAP[nu]) || nu;
}

const CHAMPS = {
  translation: ['position', 3],
  rotation: ['quaternion', 4],
  scale: ['scale', 3],
} as const;

/** Sits the rider down as the first moment of the file's first animation has him. */
function asseoit(glb: GlbConteneur, objets: Object3D[]): void {
  const { channels = [], samplers = [] } = glb.doc.animations?.[0] ?? {};
  for (const { sampler, target } of channels) {
    const objet = objets[target.node ?? -1];
    const champ = CHAMPS[target.path as keyof typeof CHAMPS];
    if (!objet || !champ) continue;
    const { output, interpolation } = samplers[sampler];
    // Before the value of a curved key stands its tangent.
    const debut = interpolation === 'CUBICSPLINE' ? champ[1] : 0;
    objet[champ[0]].fromArray(createGlbAttribute(glb, output).array, debut);
  }
}

/** Gives bones the game's names and their seat; `os` are those of the file. */
export function prepareRig(glb: GlbConteneur, noeuds: Noeuds, os: Bone[], o: OptionsRig): void {
  for (const bone of os) bone.name = normalizeBoneName(bone.name, o.mixamo);
  if (!o.skipAnim) asseoit(glb, noeuds.objets);
}

/** Takes the scale off armatures; true when the skin must be bound to the bones as they stand now. */
export function redresseArmature(root: Group, os: Bone[], cuit = false): boolean {
  const armatures = root.children.filter(estEchelle);
  for (const { scale } of armatures) {
    if (cuit) for (const bone of os) bone.position.multiplyScalar(scale.x);
    scale.setScalar(1);
  }
  return armatures.length > 0;
}

const X = new Vector3(1, 0, 0);
const Z = new Vector3(0, 0, 1);

/** Lowers arms that the file spreads, after the skin was bound, so that sleeves follow. */
export function poseLesBras(bones: OsParNom, p: PoseBras): void {
  const tours: [string, number, number][] = [
    ['L_Upperarm', p.LuX, p.LuZ],
    ['R_Upperarm', p.RuX, p.RuZ],
    ['L_Forearm', p.LfX, 0],
    ['R_Forearm', p.RfX, 0],
    ['L_Hand', p.LhX ?? 0, 0],
    ['R_Hand', p.RhX ?? 0, 0],
  ];
  for (const [nom, x, z] of tours) {
    const b = bones.get(nom);
    if (!b) continue;
    b.os.rotateOnAxis(X, x).rotateOnAxis(Z, z);
    b.seatedQuat.copy(b.os.quaternion);
  }
}

const CLE = 'PlayerSled';

/** A sled that is one piece with its rider, in the colours that the store has for its parts. */
export async function lugeSansOs(chemin: string, choix: string): Promise<Group> {
  await loadNatureModel(CLE, chemin);
  const modele = cloneNatureModel([CLE]);
  if (!modele) throw new Error(`luge ${chemin}`);
  modele.traverse((piece) => {
    const couleur = piece.name.startsWith('tripo_part_') && couleurGardee(choix, piece.name);
    if (!couleur) return;
    pourChaqueMesh(piece, (mesh) => {
      const propres = materiauxDe(mesh).map((m) => (m as MeshStandardMaterial).clone());
      for (const m of propres) Object.assign(m, { map: null }).color.set(couleur);
      mesh.material = propres.length > 1 ? propres : propres[0];
    });
  });
  return new Group().add(modele);
}
