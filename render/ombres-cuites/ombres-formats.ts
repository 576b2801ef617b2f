// What the descriptors of baked shadows say, and whether they still hold.
import { estMachineAuteur } from '../../commun/mode-auteur';
import { moonDir } from '../ciel/lumiere-nuit';

export interface FicheOmbres {
  /** Date of the bake: renews the addresses of the pictures. */
  v?: number;
  lune?: { x: number; y: number; z: number };
  /** Mark of the files from which it was baked. */
  empreinte?: string | null;
  /** How many things throw these shadows. */
  objets?: number;
}

/** Why baked shadows would be wrong here; null when nothing speaks against them. */
export async function perimees({ lune, empreinte }: FicheOmbres): Promise<string | null> {
  const { x = 9, y = 9, z = 9 } = lune ?? {};
  const ecart = Math.abs(x - moonDir.x) + Math.abs(y - moonDir.y) + Math.abs(z - moonDir.z);
  if (!(ecart < 0.001)) return 'lune différente';
  // Players' files come together: nothing can have changed.
  if (!empreinte || !estMachineAuteur()) return null;
  const { ocuEmpreinte } = await import('../hors-jeu/ombre-empreinte-jeu');
  const actuelle = await ocuEmpreinte();
  if (!actuelle || actuelle === empreinte) return null;
  console.warn(`[ombres cuites] le décor a changé depuis la cuisson (${empreinte} ≠ ${actuelle})`);
  return 'décor changé';
}
