// Workshop of the 3D models: one generator a file, all written and checked together.
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { arche } from './arche';
import { ecrisGlb, type Modele } from './ecriture';
import { luge } from './luge';
import { lugeur } from './lugeur';
import { sapin } from './sapin';

const DOSSIER = 'en-ligne/assets/models';

/** Every model by its path below `assets/models/`. */
export const MODELES: Record<string, () => Modele> = {
  'Tobrik-echarpe.glb': lugeur,
  'custom/luge-v2.glb': luge,
  'game/trees/sapin.glb': sapin,
  'custom/arche-depart.glb': arche,
};

export const nom = 'modeles';
export const entrees: string[] = [];
export const sorties = Object.keys(MODELES).map((chemin) => `${DOSSIER}/${chemin}`);

export async function fabrique(): Promise<void> {
  for (const [chemin, modele] of Object.entries(MODELES)) {
    const fichier = `${DOSSIER}/${chemin}`;
    mkdirSync(dirname(fichier), { recursive: true });
    writeFileSync(fichier, await ecrisGlb(modele()));
  }
}
