// One soft white disc serves every glow of the game: halos, moon rays, embers, puffs.
import { CanvasTexture, Texture } from 'three';

let halo: Texture | null = null;

/** The shared glow, white with a fading rim. Tint it through your material; never change or free it. */
export function getSoftGlowTexture(): Texture {
  if (halo) return halo;
  // Scripts without a page draw nothing.
  if (typeof document === 'undefined') return (halo = new Texture());
  const toile = document.createElement('canvas');
  toile.width = toile.height = 128;
  const trait = toile.getContext('2d')!;
  const degrade = trait.createRadialGradient(64, 64, 0, 64, 64, 64);
  degrade.addColorStop(0, 'rgba(255,255,255,1)');
  degrade.addColorStop(0.35, 'rgba(255,255,255,0.5)');
  degrade.addColorStop(1, 'rgba(255,255,255,0)');
  trait.fillStyle = degrade;
  trait.fillRect(0, 0, 128, 128);
  halo = new CanvasTexture(toile);
  return halo;
}
