// The start flags show one picture, read from the game's folder.
import {
  MeshStandardMaterial,
  type Object3D,
  SRGBColorSpace,
  type Texture,
  TextureLoader,
} from 'three';
import { materiauxDe, pourChaqueMesh } from '../../ride/modeles/models';
import { genre } from '../../terrain/objets/genres';

const ORIFLAMME_TEXTURE = './assets/img/Textures/Oriflamme-start.png';
/** Share of its own picture that the cloth gives back as light: its back is turned to the moon. */
const ORIFLAMME_EMISSIF = 0.4;

let image: Texture | null = null;

function imageCommune(): Texture {
  if (image) return image;
  image = new TextureLoader().load(ORIFLAMME_TEXTURE, undefined, undefined, () =>
    console.warn('[oriflamme] texture introuvable :', ORIFLAMME_TEXTURE),
  );
  image.colorSpace = SRGBColorSpace;
  image.flipY = false;
  return image;
}

/** Puts the picture on the cloth of a flag; other models and the flag's mast stay as they are. */
export function edOriflammeFix(modele: Object3D, chemin: string): void {
  if (!genre(chemin).oriflamme) return;
  pourChaqueMesh(modele, (mesh) => {
    for (const mat of materiauxDe(mesh)) {
      if (!/toile/i.test(mat.name) || !(mat instanceof MeshStandardMaterial)) continue;
      mat.map = mat.emissiveMap = imageCommune();
      mat.color.set(0xffffff);
      mat.emissive.set(0xffffff);
      mat.emissiveIntensity = ORIFLAMME_EMISSIF;
      mat.needsUpdate = true;
    }
  });
}
