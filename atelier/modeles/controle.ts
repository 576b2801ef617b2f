// Reads a finished model file as the game does and lists what would go wrong there.
import { type GltfDocument, litConteneurGlb } from '../../ride/modeles/glb-parser';
import { PALETTE } from './palette';

export interface Attente {
  /** Triangles to aim at; half as many again are allowed. */
  triangles: number;
  /** Size of its box without snow, in units of the file; 0 leaves a side free. */
  taille?: [number, number, number];
  /** Material names that only this model has. */
  matieres?: string[];
  /** Clips by name, in the file's order. */
  clips?: string[];
  /** Materials that are single sheets, such as cloth. */
  feuilles?: string[];
  /** Node names that act in the game, wanted here. */
  noeuds?: string[];
  /** The sled rides on it: its snow stands in no node of its own. */
  porte?: boolean;
  /** The file may stand off centre or turn its ground line elsewhere. */
  libre?: boolean;
}

/** What one mesh of the file holds, in the axes of its node. */
export interface Maille {
  noeud: string;
  matiere: string;
  place: Float32Array;
  /** Place of its node in the file. */
  origine: number[];
  normale: Float32Array;
  uv?: Float32Array;
  poids?: Float32Array;
  /** The mesh is drawn half a turn round. */
  tournee: boolean;
}

const OCTETS: Record<number, number> = { 5121: 1, 5123: 2, 5125: 4, 5126: 4 };
const NOMBRES: Record<string, number> = { SCALAR: 1, VEC2: 2, VEC3: 3, VEC4: 4, MAT4: 16 };
/** Words that make the game treat a node and all below it in a special way. */
const MOTS_NOEUDS =
  /window|vitre|glass|rider|lugeur|sled|luge|ghost|fantome|jalon|croix|balise|oriflamme|fanion|guirlande|tronc|dameuse|manche|cerf|chien|renard|lapin|husky|biche|loup|aigle|__|lightpool|arche-texte/i;

function tableau(doc: GltfDocument, bin: Uint8Array, index: number): Float32Array {
  const a = doc.accessors![index];
  const debut = (doc.bufferViews![a.bufferView!].byteOffset ?? 0) + (a.byteOffset ?? 0);
  const copie = bin.slice(debut, debut + a.count * NOMBRES[a.type] * OCTETS[a.componentType]);
  return new Float32Array(copie.buffer);
}

/** All meshes of a file. */
export function mailles(octets: Uint8Array): {
  doc: GltfDocument;
  bin: Uint8Array;
  liste: Maille[];
} {
  const copie = new Uint8Array(octets).buffer;
  const { doc, bin } = litConteneurGlb(copie);
  const noeuds = doc.nodes ?? [];
  /** Where a node stands; only the rigs turn their parents, and their meshes have none. */
  const origine = (i: number): number[] => {
    const ici = noeuds[i].translation ?? [0, 0, 0];
    const parent = noeuds.findIndex((n) => n.children?.includes(i));
    return parent < 0 ? ici : origine(parent).map((v, k) => v + ici[k]);
  };
  const liste = noeuds.flatMap((noeud, i) =>
    noeud.mesh === undefined
      ? []
      : doc.meshes![noeud.mesh].primitives.map((p): Maille => {
          const lis = (nom: string) =>
            p.attributes[nom] === undefined ? undefined : tableau(doc, bin, p.attributes[nom]);
          return {
            noeud: noeud.name ?? '',
            matiere: doc.materials?.[p.material ?? -1]?.name ?? '',
            place: lis('POSITION') ?? new Float32Array(),
            origine: origine(i),
            normale: lis('NORMAL') ?? new Float32Array(),
            uv: lis('TEXCOORD_0'),
            poids: lis('WEIGHTS_0'),
            tournee: noeud.rotation !== undefined,
          };
        }),
  );
  return { doc, bin, liste };
}

/** Least and greatest corner of some meshes. */
export function bornes(liste: Maille[]): { min: number[]; max: number[] } {
  const min = [Infinity, Infinity, Infinity];
  const max = [-Infinity, -Infinity, -Infinity];
  for (const { place, tournee, origine } of liste) {
    place.forEach((v, i) => {
      const k = i % 3;
      const w = origine[k] + (tournee && k !== 1 ? -v : v);
      min[k] = Math.min(min[k], w);
      max[k] = Math.max(max[k], w);
    });
  }
  return { min, max };
}

function controleForme(
  octets: Uint8Array,
  doc: GltfDocument,
  faute: (texte: string) => void,
): void {
  const vue = new DataView(octets.buffer, octets.byteOffset, octets.byteLength);
  if (vue.getUint32(8, true) !== octets.length) faute('longueur du fichier');
  for (let o = 12; o < octets.length; o += 8 + vue.getUint32(o, true)) {
    if (vue.getUint32(o, true) % 4) faute('morceau non aligné');
  }
  if (doc.scene === undefined || !doc.scenes?.[doc.scene]?.nodes?.length) faute('pas de scène');
  if ('extensionsUsed' in doc) faute('extension');
  doc.accessors?.forEach((a, i) => {
    const taille = OCTETS[a.componentType];
    const lot = doc.bufferViews![a.bufferView!] as { byteOffset?: number; byteStride?: number };
    if (!taille) faute(`accesseur ${i} de type ${a.componentType}`);
    if (((lot.byteOffset ?? 0) + (a.byteOffset ?? 0)) % taille) faute(`accesseur ${i} décalé`);
    const pas = lot.byteStride;
    if (pas && pas !== taille * NOMBRES[a.type]) faute(`accesseur ${i} entrelacé`);
  });
}

/** Above 0 when the faces of a closed surface look outward. */
function volume({ place: p }: Maille): number {
  let total = 0;
  for (let i = 0; i < p.length; i += 9) {
    const [ax, ay, az, bx, by, bz, cx, cy, cz] = p.subarray(i, i + 9);
    total += ax * (by * cz - bz * cy) + ay * (bz * cx - bx * cz) + az * (bx * cy - by * cx);
  }
  return total;
}

/** Least agreement of a face with the normals that make it look round. */
const PLAT = 0.98;

/** First fault of a mesh's numbers. */
function fauteMaille({ place: p, normale: n, poids, matiere }: Maille): string | null {
  if (!p.length || n.length !== p.length || !matiere) return 'maille incomplète';
  if (!p.every(Number.isFinite)) return 'nombre non fini';
  for (let i = 0; i < p.length; i += 9) {
    const [ax, ay, az, bx, by, bz, cx, cy, cz] = p.subarray(i, i + 9);
    const x = (by - ay) * (cz - az) - (bz - az) * (cy - ay);
    const y = (bz - az) * (cx - ax) - (bx - ax) * (cz - az);
    const z = (bx - ax) * (cy - ay) - (by - ay) * (cx - ax);
    const aire = Math.hypot(x, y, z);
    if (!(aire > 1e-12)) return 'triangle sans surface';
    const accord = (x * n[i] + y * n[i + 1] + z * n[i + 2]) / aire;
    const unite = Math.hypot(n[i], n[i + 1], n[i + 2]);
    if (Math.abs(unite - 1) > 1e-3 || accord < PLAT) return 'normale fausse';
  }
  for (let i = 0; poids && i < poids.length; i += 4) {
    const total = poids[i] + poids[i + 1] + poids[i + 2] + poids[i + 3];
    if (Math.abs(total - 1) > 1e-4) return 'poids des os';
  }
  return null;
}

function controleNoms(m: Maille, attente: Attente, faute: (texte: string) => void): void {
  if (!(m.matiere in PALETTE) && !attente.matieres?.includes(m.matiere)) {
    faute(`matière inconnue : ${m.matiere}`);
  }
  for (const [noeud, matiere] of [
    [/neige|snow/i, 'Snow-neige'],
    [/fenet/i, 'fenetre'],
  ] as const) {
    if (attente.porte && matiere === 'Snow-neige') {
      if (noeud.test(m.noeud)) faute('un nœud de neige ne porte pas la luge');
    } else if (noeud.test(m.noeud) !== (m.matiere === matiere))
      faute(`${matiere} hors de ses nœuds`);
  }
}

/** Clips repeat without a jump; the game keeps the nodes at the top upright. */
function controleClips(
  doc: GltfDocument,
  bin: Uint8Array,
  voulus: string[],
  faute: (texte: string) => void,
): void {
  const clips = doc.animations ?? [];
  const noms = clips.map((c) => c.name).join(', ');
  if (noms !== voulus.join(', ')) faute(`clips : ${noms}`);
  const hauts = new Set(doc.scenes?.[doc.scene ?? 0]?.nodes);
  for (const { name, channels, samplers } of clips) {
    for (const { sampler, target } of channels) {
      const cles = tableau(doc, bin, samplers[sampler].output);
      const n = NOMBRES[doc.accessors![samplers[sampler].output].type];
      const os = doc.nodes![target.node!].name;
      if (cles.slice(0, n).join() !== cles.slice(-n).join()) faute(`${name} saute : ${os}`);
      if (hauts.has(target.node!) && target.path === 'rotation') faute(`${name} penche ${os}`);
    }
  }
}

/** Faults of a file, as short sentences; none when the game can use it. */
export function controle(octets: Uint8Array, attente: Attente): string[] {
  const fautes: string[] = [];
  const { doc, bin, liste } = mailles(octets);
  controleForme(octets, doc, (f) => fautes.push(f));
  controleClips(doc, bin, attente.clips ?? [], (f) => fautes.push(f));
  // The reader of riders ignores colours.
  for (const m of doc.skins && !attente.clips ? (doc.materials ?? []) : []) {
    if (!m.pbrMetallicRoughness?.baseColorTexture) fautes.push(`${m.name} : sans image`);
  }
  for (const { name } of doc.nodes ?? []) {
    if (MOTS_NOEUDS.test(name ?? '') && !attente.noeuds?.includes(name!))
      fautes.push(`nom de nœud réservé : ${name}`);
  }
  for (const m of liste) {
    const faute = (f: string) => fautes.push(`${m.noeud}/${m.matiere} : ${f}`);
    const nombres = fauteMaille(m);
    if (nombres) faute(nombres);
    controleNoms(m, attente, faute);
  }
  // One volume may wear several colours.
  const feuilles = ['fenetre', ...(attente.feuilles ?? [])];
  const pleines = liste.filter((m) => !feuilles.includes(m.matiere));
  for (const noeud of new Set(pleines.map((m) => m.noeud))) {
    const siennes = pleines.filter((m) => m.noeud === noeud);
    if (siennes.reduce((v, m) => v + volume(m), 0) <= 0) {
      fautes.push(`${noeud} : faces tournées vers l’intérieur`);
    }
  }
  const triangles = liste.reduce((t, m) => t + m.place.length / 9, 0);
  if (triangles > 1.5 * attente.triangles) fautes.push(`${triangles} triangles`);
  if (triangles * 3 >= 80_000) fautes.push('trop de sommets');
  if (attente.libre) return fautes;
  const { min, max } = bornes(
    attente.porte ? liste : liste.filter((m) => m.matiere !== 'Snow-neige'),
  );
  if (Math.abs(min[1]) > 1e-4) fautes.push(`pied à ${min[1]}`);
  attente.taille?.forEach((voulue, k) => {
    if (!voulue) return;
    const taille = max[k] - min[k];
    if (Math.abs(taille / voulue - 1) > 0.02)
      fautes.push(`taille ${'xyz'[k]} ${taille.toFixed(4)}`);
    const centre = k === 1 ? 0 : (max[k] + min[k]) / 2;
    if (Math.abs(centre) > 0.01 * taille) fautes.push(`décentré en ${'xyz'[k]}`);
  });
  return fautes;
}
