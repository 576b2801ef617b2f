// Workshop of the 3D models: one generator a file, all written and checked together.
import type { Ecris } from '../atelier';
import { arche } from './arche';
import { rail, tronc } from './barres';
import { chalet02 } from './chalet';
import { type Attente, controle } from './controle';
import { ecrisGlb, type Modele } from './ecriture';
import { luge } from './luge';
import { GARDE_ROBE, lugeur } from './lugeur';
import { sapin } from './sapin';
import { kicker } from './tremplins';

const DOSSIER = 'en-ligne/assets/models';

interface Fiche extends Attente {
  modele: () => Modele;
  /** Drawn size of one unit of the file, for those in units of their own. */
  echelle?: number;
}

/** What stands on the mountain without living there. */
const DECOR: Record<string, Fiche> = {
  'custom/Kicker.glb': { modele: kicker, triangles: 160, taille: [4.4, 2.4, 8], porte: true },
  'custom/rail-01.glb': { modele: rail, triangles: 150, taille: [32, 2.8, 2.8] },
  'custom/tronc.glb': { modele: tronc, triangles: 120, taille: [4, 1.16, 1.16], noeuds: ['tronc'] },
};

/** Every model by its path below `assets/models/`, with what its file must measure. */
export const MODELES: Record<string, Fiche> = {
  'Tobrik-echarpe.glb': { modele: lugeur, triangles: 2500, matieres: GARDE_ROBE, libre: true },
  'custom/luge-v2.glb': { modele: luge, triangles: 700, taille: [1, 0.31, 0.51], echelle: 1.3 },
  'game/trees/sapin.glb': {
    modele: sapin,
    triangles: 115,
    taille: [0.64, 1.29, 0.64],
    echelle: 4.3,
  },
  'custom/arche-depart.glb': {
    modele: arche,
    triangles: 500,
    taille: [0.03, 0.13, 0.23],
    echelle: 79.5,
  },
  'custom/Chalets/Chalet-02.glb': { modele: chalet02, triangles: 1300, taille: [9.4, 7.9, 11.2] },
  ...DECOR,
};

export const entrees: string[] = [];
export const sorties = Object.keys(MODELES).map((chemin) => `${DOSSIER}/${chemin}`);

/** Writes all files. Fails when one of them would be misread by the game. */
export async function fabrique(ecris: Ecris): Promise<void> {
  const fautes: string[] = [];
  for (const [chemin, { modele, ...attente }] of Object.entries(MODELES)) {
    const octets = await ecrisGlb(modele());
    fautes.push(...controle(octets, attente).map((f) => `${chemin} : ${f}`));
    ecris(`${DOSSIER}/${chemin}`, octets);
  }
  if (fautes.length) throw new Error(`Modèles à corriger :\n${fautes.join('\n')}`);
}
