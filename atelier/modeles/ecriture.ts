// Writes a model as binary glTF in the form that the game's readers expect.
import { Document, type Material, type Node, NodeIO, VertexLayout } from '@gltf-transform/core';
import { Matrix4, Quaternion, Vector3 } from 'three';
import { ecart, produit, type Solide, triangles, unite, type Vec } from './formes';
import { type Couleur, lineaire, PALETTE } from './palette';

/** Place in the picture for a corner; `normale` is that of its face. */
export type Depliage = (p: Vec, normale: Vec) => [number, number];

/** Pieces of one material in one node end up as one mesh. */
export interface Piece {
  matiere: string;
  solide: Solide;
  /** Needed on every piece of a material that shows a picture. */
  uv?: Depliage;
  /** Normal of a corner, for a surface that should look round; that of its face by default. */
  ronde?: (p: Vec, normale: Vec) => Vec;
  /** Name of that picture among those of the model; the first one by default. */
  image?: string;
}

export interface Noeud {
  nom: string;
  pieces?: Piece[];
  enfants?: Noeud[];
  /** Where it stands in its parent, for parts that turn about a pivot. */
  place?: Vec;
  /** Turn about the vertical. */
  tour?: number;
}

/** A bone: its place and its own axes, as directions of the file. */
export interface Os {
  nom: string;
  parent: string | null;
  place: Vec;
  x: Vec;
  y: Vec;
  z: Vec;
}

/** A movement in place that repeats: its last key is its first. */
export interface Clip {
  nom: string;
  /** Seconds, from 0; all bones have their keys at the same times. */
  temps: number[];
  /** Turns (x, y, z, w) by bone. */
  tours: Record<string, number[][]>;
  /** Places by bone, from its parent. */
  places: Record<string, Vec[]>;
}

export interface Modele {
  noeuds: Noeud[];
  /** PNG files that materials with `uv` show. */
  images?: Record<string, Uint8Array>;
  /** Colours of materials that aren't in the palette. */
  couleurs?: Record<string, string>;
  doubles?: string[];
  os?: Os[];
  clips?: Clip[];
}

/** Flat shading needs three corners of its own for each triangle. */
function soupe(piece: Piece, rang: Map<string, number>) {
  const { solide, uv, ronde } = piece;
  const faces = triangles(solide);
  const place = new Float32Array(faces.length * 9);
  const normale = new Float32Array(faces.length * 9);
  const image = new Float32Array(uv ? faces.length * 6 : 0);
  const joints = new Uint16Array(solide.os ? faces.length * 12 : 0);
  const poids = new Float32Array(solide.os ? faces.length * 12 : 0);
  faces.forEach((face, f) => {
    const [a, b, c] = face.map((i) => solide.points[i]);
    const n = unite(produit(ecart(b, a), ecart(c, a)));
    face.forEach((point, k) => {
      const coin = f * 3 + k;
      const p = solide.points[point];
      place.set(p, coin * 3);
      normale.set(ronde?.(p, n) ?? n, coin * 3);
      if (uv) image.set(uv(p, n), coin * 2);
      if (!solide.os) return;
      const os = Object.entries(solide.os[point]).filter(([, w]) => w > 0);
      const total = os.reduce((t, [, w]) => t + w, 0);
      os.forEach(([nom, w], i) => {
        joints[coin * 4 + i] = rang.get(nom)!;
        poids[coin * 4 + i] = w / total;
      });
    });
  });
  return {
    POSITION: place,
    NORMAL: normale,
    TEXCOORD_0: image,
    JOINTS_0: joints,
    WEIGHTS_0: poids,
  };
}

const ATTRIBUTS = [
  ['POSITION', 'VEC3'],
  ['NORMAL', 'VEC3'],
  ['TEXCOORD_0', 'VEC2'],
  ['JOINTS_0', 'VEC4'],
  ['WEIGHTS_0', 'VEC4'],
] as const;

type Tableau = Float32Array<ArrayBuffer> | Uint16Array<ArrayBuffer>;

/** Tables end to end. */
function bout(tables: Tableau[]): Tableau {
  const total = tables.reduce((n, t) => n + t.length, 0);
  const tout = tables[0] instanceof Uint16Array ? new Uint16Array(total) : new Float32Array(total);
  let place = 0;
  for (const table of tables) {
    tout.set(table, place);
    place += table.length;
  }
  return tout;
}

function squelette(doc: Document, os: Os[]) {
  const monde = new Map<string, Matrix4>();
  const noeuds = new Map<string, Node>();
  const inverses = new Float32Array(os.length * 16);
  const skin = doc.createSkin('squelette');
  os.forEach((o, i) => {
    const [x, y, z] = [o.x, o.y, o.z].map((a) => new Vector3(...a));
    const m = new Matrix4().makeBasis(x, y, z).setPosition(...o.place);
    monde.set(o.nom, m);
    const local = m.clone();
    if (o.parent) local.premultiply(monde.get(o.parent)!.clone().invert());
    const place = new Vector3();
    const tour = new Quaternion();
    local.decompose(place, tour, new Vector3());
    const noeud = doc
      .createNode(o.nom)
      .setTranslation(place.toArray())
      .setRotation(tour.toArray() as [number, number, number, number]);
    noeuds.set(o.nom, noeud);
    if (o.parent) noeuds.get(o.parent)!.addChild(noeud);
    m.clone()
      .invert()
      .toArray(inverses, i * 16);
    skin.addJoint(noeud);
  });
  skin.setInverseBindMatrices(
    doc
      .createAccessor()
      .setType('MAT4')
      .setArray(inverses)
      .setBuffer(doc.getRoot().listBuffers()[0]),
  );
  return { skin, noeuds, racine: noeuds.get(os[0].nom)! };
}

function anime(doc: Document, clip: Clip, noeuds: Map<string, Node>): void {
  const valeurs = (type: 'SCALAR' | 'VEC3' | 'VEC4', liste: number[]) =>
    doc
      .createAccessor()
      .setType(type)
      .setArray(new Float32Array(liste))
      .setBuffer(doc.getRoot().listBuffers()[0]);
  const temps = valeurs('SCALAR', clip.temps);
  const animation = doc.createAnimation(clip.nom);
  const piste = (os: string, chemin: 'rotation' | 'translation', cles: (readonly number[])[]) => {
    const type = chemin === 'rotation' ? 'VEC4' : 'VEC3';
    const sampler = doc
      .createAnimationSampler()
      .setInput(temps)
      .setOutput(valeurs(type, cles.flat()));
    const canal = doc.createAnimationChannel().setTargetNode(noeuds.get(os)!).setTargetPath(chemin);
    animation.addSampler(sampler).addChannel(canal.setSampler(sampler));
  };
  for (const [os, cles] of Object.entries(clip.places)) piste(os, 'translation', cles);
  for (const [os, cles] of Object.entries(clip.tours)) piste(os, 'rotation', cles);
}

/** Bytes of the file; the same model gives the same bytes. */
export function ecrisGlb(modele: Modele): Promise<Uint8Array> {
  const doc = new Document();
  const buffer = doc.createBuffer();
  const scene = doc.createScene();
  doc.getRoot().setDefaultScene(scene);
  const rang = new Map(modele.os?.map((o, i) => [o.nom, i]));
  const rig = modele.os && squelette(doc, modele.os);
  const images = new Map(
    Object.entries(modele.images ?? {}).map(([nom, png]) => [
      nom,
      doc.createTexture(nom).setMimeType('image/png').setImage(png),
    ]),
  );
  const matieres = new Map<string, Material>();

  const matiere = (piece: Piece): Material => {
    const deja = matieres.get(piece.matiere);
    if (deja) return deja;
    // A picture brings its own colours: a tinted material would darken them.
    const couleur = piece.uv
      ? '#ffffff'
      : (modele.couleurs?.[piece.matiere] ?? PALETTE[piece.matiere as Couleur]);
    if (!couleur) throw new Error(`Matière sans couleur : ${piece.matiere}`);
    const neuve = doc
      .createMaterial(piece.matiere)
      .setBaseColorFactor(lineaire(couleur))
      .setRoughnessFactor(0.9)
      .setMetallicFactor(0)
      .setDoubleSided(modele.doubles?.includes(piece.matiere) ?? false);
    if (piece.uv) {
      neuve.setBaseColorTexture(images.get(piece.image ?? [...images.keys()][0]) ?? null);
    }
    matieres.set(piece.matiere, neuve);
    return neuve;
  };

  const cree = (noeud: Noeud): Node => {
    const n = doc.createNode(noeud.nom);
    if (noeud.place) n.setTranslation([...noeud.place]);
    if (noeud.tour) n.setRotation([0, Math.sin(noeud.tour / 2), 0, Math.cos(noeud.tour / 2)]);
    if (noeud.pieces?.length) {
      const mesh = doc.createMesh(noeud.nom);
      for (const nom of new Set(noeud.pieces.map((p) => p.matiere))) {
        const pieces = noeud.pieces.filter((p) => p.matiere === nom);
        const parts = pieces.map((p) => soupe(p, rang));
        const prim = doc.createPrimitive().setMaterial(matiere(pieces[0]));
        for (const [attribut, type] of ATTRIBUTS) {
          const tableau = bout(parts.map((p) => p[attribut]));
          if (!tableau.length) continue;
          prim.setAttribute(
            attribut,
            doc.createAccessor().setType(type).setArray(tableau).setBuffer(buffer),
          );
        }
        mesh.addPrimitive(prim);
      }
      n.setMesh(mesh);
      if (rig) n.setSkin(rig.skin);
    }
    for (const enfant of noeud.enfants ?? []) n.addChild(cree(enfant));
    return n;
  };

  for (const noeud of modele.noeuds) scene.addChild(cree(noeud));
  if (rig) scene.addChild(rig.racine);
  for (const clip of modele.clips ?? []) anime(doc, clip, rig!.noeuds);
  return new NodeIO().setVertexLayout(VertexLayout.SEPARATE).writeBinary(doc);
}
