// Reads models whose skeleton plays clips: the animals.
import {
  type AnimationAction,
  AnimationClip,
  AnimationMixer,
  Color,
  DoubleSide,
  type Group,
  type KeyframeTrack,
  Mesh,
  MeshStandardMaterial,
  type Object3D,
  QuaternionKeyframeTrack,
  SkinnedMesh,
  type Texture,
  VectorKeyframeTrack,
} from 'three';
import {
  construitNoeuds,
  createGlbAttribute,
  creeGeometrie,
  type GlbConteneur,
  lieSquelettes,
  litConteneurGlb,
  loadGlbTextures,
  type Peau,
} from './glb-parser';
import { requeteGlb } from './glb-requete';

export interface ModeleAnime {
  root: Group;
  /** The caller moves it on. */
  mixer: AnimationMixer;
  /** Already playing; none when the file has no clip. */
  action?: AnimationAction;
  clips: AnimationClip[];
}

/** Loads a model and plays the clip of that name, or the first one. Fails when it can't be read. */
export async function loadAnimatedModel(chemin: string, clip?: string): Promise<ModeleAnime> {
  const reponse = await requeteGlb(chemin);
  if (!reponse.ok) throw new Error(`Cannot load ${chemin}`);
  const glb = litConteneurGlb(await reponse.arrayBuffer());
  const textures = await loadGlbTextures(glb);
  const peaux: Peau[] = [];
  const noeuds = construitNoeuds(glb.doc, (objet, mesh, skin) => {
    objet.name ||= 'anim-mesh';
    for (const primitive of glb.doc.meshes![mesh].primitives) {
      const geo = creeGeometrie(glb, primitive, true);
      const materiau = buildMaterial(glb, primitive.material, textures);
      const maille = skin === undefined ? new Mesh(geo, materiau) : new SkinnedMesh(geo, materiau);
      maille.castShadow = maille.receiveShadow = true;
      // Clips carry it out of the bounds of its resting pose.
      maille.frustumCulled = false;
      objet.add(maille);
      if (maille instanceof SkinnedMesh) peaux.push({ peau: maille, skin: skin! });
    }
  });
  noeuds.objets.forEach((objet, i) => {
    objet.name ||= `node${i}`;
  });
  lieSquelettes(glb, noeuds, peaux);
  const clips = litClips(glb, noeuds.objets);
  const mixer = new AnimationMixer(noeuds.root);
  const choisi = clips.find((c) => c.name === clip) ?? clips[0];
  const action = choisi && mixer.clipAction(choisi).play();
  return { root: noeuds.root, mixer, action, clips };
}

/** Both sides are drawn, so that thin ears and tails show no holes. */
function buildMaterial(
  { doc }: GlbConteneur,
  index: number | undefined,
  textures: (Texture | null)[],
): MeshStandardMaterial {
  const { name = '', pbrMetallicRoughness: pbr = {} } = doc.materials?.[index ?? -1] ?? {};
  const [r, v, b] = pbr.baseColorFactor ?? [1, 1, 1];
  return new MeshStandardMaterial({
    name,
    map: textures[pbr.baseColorTexture?.index ?? -1] ?? null,
    color: new Color(r, v, b),
    roughness: pbr.roughnessFactor ?? 0.85,
    metalness: pbr.metallicFactor ?? 0,
    flatShading: true,
    side: DoubleSide,
  });
}

const PISTES = {
  translation: { propriete: 'position', Piste: VectorKeyframeTrack, n: 3 },
  rotation: { propriete: 'quaternion', Piste: QuaternionKeyframeTrack, n: 4 },
  scale: { propriete: 'scale', Piste: VectorKeyframeTrack, n: 3 },
} as const;

function litClips(glb: GlbConteneur, objets: Object3D[]): AnimationClip[] {
  const valeurs = (i: number) => createGlbAttribute(glb, i).array as Float32Array;
  return (glb.doc.animations ?? []).map(({ name = '', channels, samplers }) => {
    const pistes = channels.flatMap(({ sampler, target }): KeyframeTrack[] => {
      const objet = objets[target.node ?? -1];
      const genre = PISTES[target.path as keyof typeof PISTES];
      if (!objet || !genre) return [];
      const { input, output, interpolation } = samplers[sampler];
      const brut = valeurs(output);
      const cles = interpolation === 'CUBICSPLINE' ? milieux(brut, genre.n) : brut;
      return [new genre.Piste(`${objet.uuid}.${genre.propriete}`, valeurs(input), cles)];
    });
    return new AnimationClip(name, -1, pistes);
  });
}

/** The keys themselves, without the tangents before and after each. */
function milieux(brut: Float32Array, n: number): Float32Array {
  return brut.filter((_, i) => Math.floor(i / n) % 3 === 1);
}
