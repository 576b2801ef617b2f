// Small pictures that the game draws by itself. One soft white disc serves every glow: halos, moon
// rays, embers, puffs.
import { CanvasTexture, Texture } from 'three';

/** A picture as `peint` draws it. Scripts without a page draw nothing, and get an empty one. */
export function texturePeinte(
  large: number,
  haut: number,
  peint: (trait: CanvasRenderingContext2D) => void,
): Texture {
  if (typeof document === 'undefined') return new Texture();
  const toile = document.createElement('canvas');
  toile.width = large;
  toile.height = haut;
  peint(toile.getContext('2d')!);
  return new CanvasTexture(toile);
}

/** A disc that fades from its middle to its rim, by the colours at shares of its radius. */
export function creeHalo(cote: number, couleurs: [part: number, couleur: string][]): Texture {
  const r = cote / 2;
  return texturePeinte(cote, cote, (trait) => {
    const degrade = trait.createRadialGradient(r, r, 0, r, r, r);
    for (const [part, couleur] of couleurs) degrade.addColorStop(part, couleur);
    trait.fillStyle = degrade;
    trait.fillRect(0, 0, cote, cote);
  });
}

let halo: Texture | null = null;

/** The shared glow, white with a fading rim. Tint it through your material; never change or free it. */
export function getSoftGlowTexture(): Texture {
  halo ??= creeHalo(128, [
    [0, 'rgba(255,255,255,1)'],
    [0.35, 'rgba(255,255,255,0.5)'],
    [1, 'rgba(255,255,255,0)'],
  ]);
  return halo;
}
