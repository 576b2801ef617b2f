// Colours and patterns of the rider's garments. Every named material of his model is a part that
// an author may paint or cover with a picture; what he stored is worn by every player.
import {
  type Mesh,
  type MeshStandardMaterial,
  type Object3D,
  RepeatWrapping,
  SRGBColorSpace,
  type Texture,
  TextureLoader,
} from 'three';
import { clampv } from '../../commun/calcul';
import { muet } from '../../commun/muet';
import { pourChaqueMesh } from '../modeles/models';

/** What a part wears that nobody has painted; the first word found in its name counts. */
const MOTIFS: { mot: string; image: string; fois: number }[] = [
  { mot: 'sac', image: './assets/img/Camouflage.png', fois: 4 },
  { mot: 'moufle', image: './assets/img/Camouflage.png', fois: 6 },
];
const FOIS = 4;
const FOIS_MAX = 16;

export interface Motif {
  image: string;
  /** How often the picture repeats over the part. */
  fois: number;
}

export const partColorKey = (choix: string, nom: string): string =>
  `crivane.${choix}.partColor.${nom}`;
export const partTexKey = (choix: string, nom: string): string => `crivane.${choix}.partTex.${nom}`;

export function riderTexDefault(nom: string): Motif | null {
  return MOTIFS.find(({ mot }) => nom.toLowerCase().includes(mot)) ?? null;
}

type Piece = Mesh & { material: MeshStandardMaterial };

function pieces(racine: Object3D): Piece[] {
  const trouvees: Piece[] = [];
  pourChaqueMesh(racine, (mesh) => {
    if (!Array.isArray(mesh.material) && mesh.material.name) trouvees.push(mesh as Piece);
  });
  return trouvees;
}

/** Names of the parts under `racine`, in the order of its tree. */
export function riderPartNames(racine: Object3D): string[] {
  return [...new Set(pieces(racine).map((p) => p.material.name))];
}

export function riderPartMeshes(racine: Object3D, nom: string): Piece[] {
  return pieces(racine).filter((p) => p.material.name === nom);
}

/** `image` and colour of a part; undefined gives back the picture of its model. */
function habille(piece: Piece, image: Texture | null | undefined, couleur?: string): void {
  const { material: m, userData } = piece;
  if (!('mapOrigine' in userData)) {
    userData.mapOrigine = m.map;
    userData.couleurOrigine = `#${m.color.getHexString()}`;
  }
  m.map = image === undefined ? userData.mapOrigine : image;
  if (couleur) m.color.set(couleur);
  m.needsUpdate = true;
}

export function setRiderPartColor(racine: Object3D, nom: string, couleur: string): void {
  for (const p of riderPartMeshes(racine, nom)) habille(p, null, couleur);
}

/** Gives a part the picture and the colour of its model. */
export function resetRiderPartColor(racine: Object3D, nom: string): void {
  for (const p of riderPartMeshes(racine, nom)) {
    habille(p, undefined);
    p.material.color.set(p.userData.couleurOrigine);
  }
}

/** Covers a part with a picture. One that can't be loaded changes nothing. */
export async function setRiderPartTexture(
  racine: Object3D,
  nom: string,
  { image, fois }: Motif,
): Promise<void> {
  try {
    const texture = await new TextureLoader().loadAsync(image);
    texture.wrapS = texture.wrapT = RepeatWrapping;
    texture.repeat.setScalar(fois);
    texture.colorSpace = SRGBColorSpace;
    texture.anisotropy = 4;
    for (const p of riderPartMeshes(racine, nom)) habille(p, texture, '#ffffff');
  } catch (e) {
    muet(e, 'lugeur:motif');
  }
}

export function setRiderPartTexRepeat(racine: Object3D, nom: string, fois: number): void {
  for (const { material } of riderPartMeshes(racine, nom)) material.map?.repeat.setScalar(fois);
}

/** Takes the stored pattern off a part; its colour stays. */
export function clearRiderPartTexture(racine: Object3D, choix: string, nom: string): void {
  localStorage.removeItem(partTexKey(choix, nom));
  for (const p of riderPartMeshes(racine, nom)) habille(p, undefined);
}

function lit(cle: string): string | null {
  try {
    return localStorage.getItem(cle);
  } catch (e) {
    muet(e, 'lugeur:couleurs');
    return null;
  }
}

export function couleurGardee(choix: string, nom: string): string | null {
  const couleur = lit(partColorKey(choix, nom));
  return couleur && /^#[0-9a-f]{6}$/i.test(couleur) ? couleur : null;
}

/** The stored pattern of a part. Only pictures that the store itself holds are taken. */
export function motifGarde(choix: string, nom: string): Motif | null {
  try {
    const garde: unknown = JSON.parse(lit(partTexKey(choix, nom)) ?? 'null');
    const { t, r } = (garde ?? {}) as { t?: unknown; r?: unknown };
    if (typeof t !== 'string' || !t.startsWith('data:image/')) return null;
    const fois = typeof r === 'number' && r >= 1 ? clampv(Math.round(r), 1, FOIS_MAX) : FOIS;
    return { image: t, fois };
  } catch (e) {
    muet(e, 'lugeur:motif');
    return null;
  }
}

/** Paints each part in its stored colour. */
export function applyRiderPartColors(racine: Object3D, choix: string): void {
  for (const nom of riderPartNames(racine)) {
    const couleur = couleurGardee(choix, nom);
    if (couleur) setRiderPartColor(racine, nom, couleur);
  }
}

/** After the colours: a stored pattern wins over a colour, and a colour over the usual pattern. */
export async function applyRiderPartTextures(racine: Object3D, choix: string): Promise<void> {
  await Promise.all(
    riderPartNames(racine).map((nom) => {
      const motif =
        motifGarde(choix, nom) ?? (couleurGardee(choix, nom) ? null : riderTexDefault(nom));
      return motif && setRiderPartTexture(racine, nom, motif);
    }),
  );
}
