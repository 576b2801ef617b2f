// Warning signs above the fragile slabs.
import {
  type BufferAttribute,
  Color,
  Float32BufferAttribute,
  InstancedMesh,
  Matrix4,
  MeshStandardMaterial,
  type Scene,
  SRGBColorSpace,
  TextureLoader,
} from 'three';

import { parseGlb_fetch } from '../../ride/modeles/glb-parser';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { formeBalise, SIGNE_GLB } from '../mobilier/balises-dessin';
import type { Couloir } from './avalanche-couloirs';
import { type FormePlaque, panneauPlaque } from './plaque-forme';

const IMAGE = './assets/models/custom/panneau-avalanche-texture-base.png';
const HAUT_M = 2.5;
const ENFONCE_M = 0.06;
/** Share of the picture that the board gives back as light: it must be read at night. */
const EMISSIF = 0.13;
const MAT = new Color(0x858c91);

interface AvecPanneau extends FormePlaque {
  c: Couloir;
  panneau: { x: number; z: number } | null;
}

let signes: InstancedMesh | null = null;

/** Sets a sign for each slab. Without its files there is none, and nothing else is missing. */
export async function panneauxInstalle(
  scene: Scene,
  plaques: readonly AvecPanneau[],
): Promise<void> {
  try {
    const [modele, image] = await Promise.all([
      parseGlb_fetch(SIGNE_GLB),
      new TextureLoader().loadAsync(IMAGE),
    ]);
    const forme = modele && formeBalise(modele, HAUT_M, 1);
    if (!forme) throw new Error('signe.glb absent');
    // The picture shows the front above left; its plain lower half serves rim and mast.
    const face = forme.getAttribute('face') as BufferAttribute;
    const uv: number[] = [];
    const couleurs: number[] = [];
    for (let k = 0; k < face.count; k++) {
      const [x, y] = [face.getX(k), face.getY(k)];
      uv.push(...(x < -1.5 ? [0.5, 0.25] : [0.25 + 0.25 * x, 0.75 + 0.25 * y]));
      couleurs.push(...(x < -3 ? MAT.toArray() : [1, 1, 1]));
    }
    forme.deleteAttribute('face');
    forme.setAttribute('uv', new Float32BufferAttribute(uv, 2));
    forme.setAttribute('color', new Float32BufferAttribute(couleurs, 3));
    image.colorSpace = SRGBColorSpace;
    image.anisotropy = 4;
    const mat = new MeshStandardMaterial({
      name: 'panneaux-avalanche',
      map: image,
      vertexColors: true,
      roughness: 0.8,
      emissive: 0xffffff,
      emissiveMap: image,
      emissiveIntensity: EMISSIF,
    });
    signes = new InstancedMesh(forme, mat, plaques.length);
    signes.name = 'Panneaux avalanche';
    signes.castShadow = signes.receiveShadow = true;
    const pose = new Matrix4();
    plaques.forEach((p, k) => {
      const { x, z } = panneauPlaque(p, p.c);
      p.panneau = { x, z };
      const y = hDessineXZ(x, z) - ENFONCE_M;
      // Riders come from above.
      pose.makeRotationY(Math.atan2(-p.dx, -p.dz)).setPosition(x, y, z);
      signes!.setMatrixAt(k, pose);
    });
    scene.add(signes);
  } catch (e) {
    console.warn('[plaques] panneau indisponible:', e);
  }
}

export function panneauxMontre(oui: boolean): void {
  if (signes) signes.visible = oui;
}
