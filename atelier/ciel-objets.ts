// Bakes how much of the sky each placed model hides from its own vertices.
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setCatchVoix } from '../commun/muet';
import { parseGlb } from '../ride/modeles/glb-parser';
import type { Ecris } from './atelier';
import { cuisOcclusion } from './occlusion';

const MODELES = 'en-ligne/assets/models/custom';
const SORTIE = 'en-ligne/assets/relief/models/ciel-objets.json';
export const entrees = [MODELES];
export const sorties = [SORTIE];

export async function fabrique(ecris: Ecris): Promise<void> {
  // Pictures of models can't be read here, and nobody looks at them.
  setCatchVoix(false);
  const cles: Record<string, string> = {};
  const fichiers = readdirSync(MODELES, { recursive: true, encoding: 'utf8' }).sort();
  for (const nom of fichiers.filter((f) => f.endsWith('.glb'))) {
    const octets = Uint8Array.from(readFileSync(join(MODELES, nom)));
    const modele = await parseGlb(octets.buffer);
    cuisOcclusion(modele, cles);
  }
  setCatchVoix(true);
  ecris(SORTIE, `${JSON.stringify({ v: 1, cles })}\n`);
}
