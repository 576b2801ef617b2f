// Trial of snow that flies on the graphics card: `neigeWebGPU({ webgpu: true })` in the console, or
// `?neige` after the page's address, which shows a box of switches. Its code loads with the first use.

import type { FlagsNeige } from '../../effects/hors-jeu/gerbe-webgpu';
import { editObjects } from '../../etat/etat-objets';
import { avalancheBlocs } from '../../world/avalanches/avalanche-blocs';
import { nuageConfie, nuageSuivi } from '../../world/hors-jeu/avalanche-nuage';
import { prepareCartesPoudre } from '../../world/hors-jeu/avalanche-poudre';
import { type Commandes, champs, oui, prend, rien } from '../prend';

const contexte = {
  nuageSuivi,
  nuageConfie,
  cartesNuage: prepareCartesPoudre,
  objets: editObjects,
  avalanche: () => avalancheBlocs().filter((b) => !b.arret && b.v > 0 && b.t >= b.delai),
};

const charge = () => import('../../effects/hors-jeu/essais-neige-jeu');

/** Turns switches of the trial, or tells how it stands. */
async function neigeWebGPU(patch?: Record<string, boolean>) {
  const essai = await charge();
  return patch ? essai.neigeConfigure(contexte, patch) : essai.neigeEtat();
}

const DRAPEAUX: (keyof FlagsNeige)[] = [
  ...(['webgpu', 'pouf', 'ombres', 'obstacles'] as const),
  ...(['avalanche', 'gerbeAmple', 'poufAmple'] as const),
];

export const commandes = {
  neigeWebGPU: prend(champs(Object.fromEntries(DRAPEAUX.map((nom) => [nom, oui]))), neigeWebGPU),
  neigeWebGPUSynchronise: prend(rien, async () => (await charge()).neigeSynchronise()),
} satisfies Commandes;

/** What the page's address asks for: the box, and with `webgpu` the trial itself. */
export async function neigeDemandee(valeur: string): Promise<void> {
  (await charge()).neigePanneau(contexte);
  if (valeur !== 'webgpu') return;
  await neigeWebGPU({ webgpu: true, pouf: true, ombres: true, obstacles: true, avalanche: true });
}
