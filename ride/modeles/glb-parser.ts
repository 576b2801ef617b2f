// Reads binary glTF models: the part of the format that the game's own models use. Vertex data
// are views into the received bytes, never copies.
import {
  Bone,
  BufferAttribute,
  BufferGeometry,
  Color,
  DoubleSide,
  FrontSide,
  Group,
  Matrix4,
  Mesh,
  MeshStandardMaterial,
  Object3D,
  Skeleton,
  type SkinnedMesh,
  SRGBColorSpace,
  Texture,
} from 'three';
import { muet } from '../../commun/muet';
import { requeteGlb } from './glb-requete';

const MAGIE = 0x46546c67;
const MORCEAU_JSON = 0x4e4f534a;
const MORCEAU_BIN = 0x004e4942;

interface GltfNoeud {
  name?: string;
  mesh?: number;
  skin?: number;
  children?: number[];
  matrix?: number[];
  translation?: [number, number, number];
  rotation?: [number, number, number, number];
  scale?: [number, number, number];
}
export interface GltfPrimitive {
  attributes: Record<string, number>;
  indices?: number;
  material?: number;
}
interface GltfMateriau {
  name?: string;
  doubleSided?: boolean;
  pbrMetallicRoughness?: {
    baseColorFactor?: [number, number, number, number];
    baseColorTexture?: { index: number };
    roughnessFactor?: number;
    metallicFactor?: number;
  };
}

/** The fields of a glTF document that the game reads. */
export interface GltfDocument {
  scene?: number;
  scenes?: { nodes?: number[] }[];
  nodes?: GltfNoeud[];
  meshes?: { name?: string; primitives: GltfPrimitive[] }[];
  materials?: GltfMateriau[];
  accessors?: {
    bufferView?: number;
    byteOffset?: number;
    componentType: number;
    count: number;
    type: string;
    normalized?: boolean;
  }[];
  bufferViews?: { byteOffset?: number; byteLength: number }[];
  textures?: { source?: number }[];
  images?: { bufferView?: number; mimeType?: string }[];
  skins?: { joints: number[]; inverseBindMatrices?: number; skeleton?: number }[];
  animations?: {
    name?: string;
    channels: { sampler: number; target: { node?: number; path: string } }[];
    samplers: { input: number; output: number; interpolation?: string }[];
  }[];
}

/** A model file taken apart: its document, and its data as a view of the received bytes. */
export interface GlbConteneur {
  doc: GltfDocument;
  bin: Uint8Array;
}

/** Splits a GLB file. `fichier` ends the error texts, which differ between readers. */
export function litConteneurGlb(octets: ArrayBuffer, fichier = ''): GlbConteneur {
  const vue = new DataView(octets);
  if (vue.getUint32(0, true) !== MAGIE) throw new Error(`Invalid GLB${fichier}`);
  let doc: GltfDocument | null = null;
  let bin: Uint8Array | null = null;
  for (let o = 12; o < octets.byteLength; ) {
    const long = vue.getUint32(o, true);
    const type = vue.getUint32(o + 4, true);
    const morceau = new Uint8Array(octets, o + 8, long);
    if (type === MORCEAU_JSON) doc = JSON.parse(new TextDecoder().decode(morceau));
    else if (type === MORCEAU_BIN) bin = morceau;
    o += 8 + long;
  }
  if (!doc || !bin) throw new Error(`Incomplete GLB${fichier}`);
  return { doc, bin };
}

const COMPOSANTS: Record<string, number> = { SCALAR: 1, VEC2: 2, VEC3: 3, VEC4: 4, MAT4: 16 };
const TABLEAUX = {
  5121: Uint8Array,
  5123: Uint16Array,
  5125: Uint32Array,
  5126: Float32Array,
} as const;

/** Vertex attribute (or index) of one accessor, without a copy of its data. */
export function createGlbAttribute({ doc, bin }: GlbConteneur, index: number): BufferAttribute {
  const acces = doc.accessors![index];
  const vue = doc.bufferViews![acces.bufferView!];
  const Tableau = TABLEAUX[acces.componentType as keyof typeof TABLEAUX];
  const n = COMPOSANTS[acces.type];
  if (!Tableau || !n) throw new Error(`Unsupported accessor ${acces.componentType} ${acces.type}`);
  const debut = bin.byteOffset + (vue.byteOffset ?? 0) + (acces.byteOffset ?? 0);
  const valeurs = new Tableau(bin.buffer as ArrayBuffer, debut, acces.count * n);
  return new BufferAttribute(valeurs, n, acces.normalized === true);
}

const _matrice = new Matrix4();

/** Gives an object the transform of a node; a matrix wins over its separate parts. */
export function applyGltfNodeTransform(objet: Object3D, noeud: GltfNoeud): void {
  if (noeud.matrix) {
    _matrice.fromArray(noeud.matrix).decompose(objet.position, objet.quaternion, objet.scale);
    return;
  }
  if (noeud.translation) objet.position.fromArray(noeud.translation);
  if (noeud.rotation) objet.quaternion.fromArray(noeud.rotation);
  if (noeud.scale) objet.scale.fromArray(noeud.scale);
}

async function decodeImage(
  { doc, bin }: GlbConteneur,
  image: { bufferView?: number; mimeType?: string },
): Promise<Texture | null> {
  const vue = doc.bufferViews![image.bufferView!];
  const debut = vue.byteOffset ?? 0;
  const octets = bin.slice(debut, debut + vue.byteLength);
  try {
    const dessin = await createImageBitmap(
      new Blob([octets], { type: image.mimeType ?? 'image/png' }),
      { colorSpaceConversion: 'none', premultiplyAlpha: 'none' },
    );
    const texture = new Texture(dessin);
    texture.colorSpace = SRGBColorSpace;
    texture.flipY = false;
    texture.needsUpdate = true;
    return texture;
  } catch (e) {
    muet(e, 'glb:image');
    return null;
  }
}

/** Embedded textures of a model, one per entry of its list; null where a picture can't be read. */
export async function loadGlbTextures(glb: GlbConteneur): Promise<(Texture | null)[]> {
  const images = await Promise.all((glb.doc.images ?? []).map((image) => decodeImage(glb, image)));
  return (glb.doc.textures ?? []).map((t) => images[t.source ?? -1] ?? null);
}

function creeMateriau(m: GltfMateriau, textures: (Texture | null)[]): MeshStandardMaterial {
  const pbr = m.pbrMetallicRoughness ?? {};
  const [r, v, b, alpha] = pbr.baseColorFactor ?? [1, 1, 1, 1];
  return new MeshStandardMaterial({
    name: m.name ?? '',
    color: new Color(r, v, b),
    map: textures[pbr.baseColorTexture?.index ?? -1] ?? null,
    roughness: pbr.roughnessFactor ?? 0.9,
    metalness: pbr.metallicFactor ?? 0,
    side: m.doubleSided ? DoubleSide : FrontSide,
    flatShading: true,
    transparent: alpha < 1,
    opacity: alpha,
  });
}

/** Indices of the nodes that stand at the top of the file's scene. */
function racinesGltf(doc: GltfDocument): number[] {
  const racines = doc.scenes?.[doc.scene ?? 0]?.nodes;
  return racines?.length ? racines : (doc.nodes ?? []).map((_, i) => i);
}

const ATTRIBUTS: Record<string, string> = {
  POSITION: 'position',
  NORMAL: 'normal',
  TEXCOORD_0: 'uv',
};
/** What a surface that bones move has besides. */
const ATTRIBUTS_PEAU: Record<string, string> = {
  ...ATTRIBUTS,
  JOINTS_0: 'skinIndex',
  WEIGHTS_0: 'skinWeight',
};

/** Vertices of one primitive; `peau` keeps its ties to the bones. */
export function creeGeometrie(
  glb: GlbConteneur,
  primitive: GltfPrimitive,
  peau = false,
): BufferGeometry {
  const geo = new BufferGeometry();
  const noms = peau ? ATTRIBUTS_PEAU : ATTRIBUTS;
  for (const [nom, index] of Object.entries(primitive.attributes)) {
    const attribut = createGlbAttribute(glb, index);
    if (noms[nom]) geo.setAttribute(noms[nom], attribut);
  }
  if (primitive.indices !== undefined) geo.setIndex(createGlbAttribute(glb, primitive.indices));
  return geo;
}

/** A surface and the number of the skeleton that moves it. */
export interface Peau {
  peau: SkinnedMesh;
  skin: number;
}

/** The file's tree: its root, and one object a node in the file's order. */
export interface Noeuds {
  root: Group;
  objets: Object3D[];
}

/** Builds the tree; `garnit` hangs a mesh under the object of its node. */
export function construitNoeuds(
  doc: GltfDocument,
  garnit: (objet: Object3D, mesh: number, skin: number | undefined) => void,
): Noeuds {
  const noeuds = doc.nodes ?? [];
  const os = new Set(doc.skins?.flatMap((s) => s.joints));
  const objets = noeuds.map((noeud, i) => {
    const objet = os.has(i) ? new Bone() : noeud.mesh === undefined ? new Object3D() : new Group();
    objet.name = noeud.name ?? '';
    applyGltfNodeTransform(objet, noeud);
    if (noeud.mesh !== undefined) garnit(objet, noeud.mesh, noeud.skin);
    return objet;
  });
  noeuds.forEach((noeud, i) => {
    for (const enfant of noeud.children ?? []) objets[i].add(objets[enfant]);
  });
  const root = new Group();
  for (const i of racinesGltf(doc)) root.add(objets[i]);
  return { root, objets };
}

/**
 * Ties surfaces to their bones as the file has it; `neuf` ties them to the pose in which these stand
 * now.
 */
export function lieSquelettes(
  glb: GlbConteneur,
  { root, objets }: Noeuds,
  peaux: Peau[],
  neuf = false,
): void {
  root.updateMatrixWorld(true);
  const squelettes = (glb.doc.skins ?? []).map(({ joints, inverseBindMatrices }) => {
    const os = joints.map((j) => objets[j] as Bone);
    if (neuf) return new Skeleton(os);
    const inverses = createGlbAttribute(glb, inverseBindMatrices!).array;
    return new Skeleton(
      os,
      joints.map((_, j) => new Matrix4().fromArray(inverses, 16 * j)),
    );
  });
  // The garments of a rider share one, or each would work out all bones anew in every image.
  for (const { peau, skin } of peaux) peau.bind(squelettes[skin], peau.matrixWorld);
}

/** Differences between the reader of all models and that of the model library. */
export interface OptionsLecture {
  /** Map of every material that has none of its own. */
  textureExterne?: Texture | null;
  /** Names every mesh, lets it cast and receive shadows and keeps missing normals missing. */
  bibliotheque?: boolean;
}

/** Builds the scene group of a model that was taken apart. */
export async function construitGlb(
  glb: GlbConteneur,
  options: OptionsLecture = {},
): Promise<Group> {
  const { doc } = glb;
  const textures = await loadGlbTextures(glb);
  const materiaux = (doc.materials ?? []).map((m) => creeMateriau(m, textures));
  if (options.textureExterne) {
    for (const m of materiaux) m.map ??= options.textureExterne;
  }
  const creeNoeud = (index: number): Group => {
    const noeud = doc.nodes![index];
    const groupe = new Group();
    groupe.name = noeud.name ?? '';
    applyGltfNodeTransform(groupe, noeud);
    const maillage = noeud.mesh === undefined ? undefined : doc.meshes![noeud.mesh];
    for (const primitive of maillage?.primitives ?? []) {
      const geo = creeGeometrie(glb, primitive);
      const materiau =
        materiaux[primitive.material ?? -1] ??
        new MeshStandardMaterial({ color: 0x9a9a9a, roughness: 0.9, flatShading: true });
      const mesh = new Mesh(geo, materiau);
      if (options.bibliotheque) {
        mesh.name = maillage?.name || groupe.name;
        mesh.castShadow = mesh.receiveShadow = true;
        geo.computeBoundingSphere();
      } else if (!geo.hasAttribute('normal')) geo.computeVertexNormals();
      groupe.add(mesh);
    }
    for (const enfant of noeud.children ?? []) groupe.add(creeNoeud(enfant));
    return groupe;
  };
  const racine = new Group();
  for (const index of racinesGltf(doc)) racine.add(creeNoeud(index));
  return racine;
}

/** Reads a model; fails when the bytes aren't one. */
export async function parseGlb(octets: ArrayBuffer): Promise<Group> {
  return construitGlb(litConteneurGlb(octets));
}

/** Fetches and reads a model. Never fails: a model that can't be had is null, with one warning. */
export async function parseGlb_fetch(chemin: string): Promise<Group | null> {
  try {
    const reponse = await requeteGlb(encodeURI(chemin));
    if (!reponse.ok) throw new Error(`HTTP ${reponse.status}`);
    return await parseGlb(await reponse.arrayBuffer());
  } catch (e) {
    console.warn('GLB non chargé:', chemin, e);
    return null;
  }
}

/** The loader that decor features call; its answer is null when the model can't be had. */
export const glbSafe = parseGlb_fetch;
