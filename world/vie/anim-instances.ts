// Copies of animated models: each has its own bones and clock, all share one file, one shape and one
// coat. An animal is a single mesh, because its colours are on its vertices.
import {
  AnimationClip,
  AnimationMixer,
  DoubleSide,
  type KeyframeTrack,
  MeshStandardMaterial,
  type Object3D,
  SkinnedMesh,
} from 'three';
import { clone } from 'three/addons/utils/SkeletonUtils.js';
import { applyMoonSheen } from '../../render/neige/neige-matiere';
import { loadAnimatedModel, type ModeleAnime } from '../../ride/modeles/models-animes';
import { formePeaux } from './forme-teinte';

export interface Instance extends Pick<ModeleAnime, 'mixer' | 'clips'> {
  root: Object3D;
}

/** One for all animals: a coat of another make would be one more shader. */
const pelage = new MeshStandardMaterial({
  name: 'pelage',
  vertexColors: true,
  roughness: 0.85,
  flatShading: true,
  side: DoubleSide,
});
applyMoonSheen(pelage, 0.45);

/** Makes one mesh of all that hangs on the skeleton of a model. */
function uneMaille(root: Object3D): void {
  const peaux: SkinnedMesh[] = [];
  root.traverse((o) => {
    if (o instanceof SkinnedMesh) peaux.push(o);
  });
  if (peaux.length === 0) return;
  const [premiere] = peaux;
  const maille = new SkinnedMesh(formePeaux(peaux), pelage);
  maille.name = 'bete';
  maille.castShadow = maille.receiveShadow = true;
  maille.geometry.computeBoundingSphere();
  // A gallop stretches it beyond its resting pose.
  maille.boundingSphere = maille.geometry.boundingSphere!.clone();
  maille.boundingSphere.radius *= 2;
  premiere.parent!.add(maille);
  maille.bind(premiere.skeleton, premiere.bindMatrix);
  for (const peau of peaux) peau.removeFromParent();
}

/** The same movements for other bones; keys and values are shared. */
export function retarget(
  clips: readonly AnimationClip[],
  os: ReadonlyMap<string, string>,
): AnimationClip[] {
  const piste = (p: KeyframeTrack): KeyframeTrack => {
    const point = p.name.lastIndexOf('.');
    const nom = (os.get(p.name.slice(0, point)) ?? p.name.slice(0, point)) + p.name.slice(point);
    const Piste = p.constructor as typeof KeyframeTrack;
    return new Piste(nom, p.times, p.values, p.getInterpolation());
  };
  return clips.map((c) => new AnimationClip(c.name, c.duration, c.tracks.map(piste), c.blendMode));
}

/** Notes under each node of a model the node of its copy that stands in the same place. */
function jumelle(modele: Object3D, copie: Object3D, os: Map<string, string>): void {
  os.set(modele.uuid, copie.uuid);
  modele.children.forEach((enfant, i) => {
    jumelle(enfant, copie.children[i], os);
  });
}

/** One load for each file, a failed one included. */
const _masters = new Map<string, Promise<ModeleAnime>>();

async function chargeMaitre(url: string): Promise<ModeleAnime> {
  const maitre = await loadAnimatedModel(url);
  uneMaille(maitre.root);
  return maitre;
}

/** A copy of its own, at rest: no clip plays yet. Fails when the model can't be read. */
export async function loadAnimatedModelShared(url: string): Promise<Instance> {
  let attente = _masters.get(url);
  if (!attente) {
    attente = chargeMaitre(url);
    _masters.set(url, attente);
  }
  const { root: modele, clips } = await attente;
  const root = clone(modele);
  const os = new Map<string, string>();
  jumelle(modele, root, os);
  return { root, mixer: new AnimationMixer(root), clips: retarget(clips, os) };
}
