// The still decor, in the order in which it must be seeded. A step that fails is reported and
// the others go on; the closing steps always run, or the rider would pass through trees.
import { muet } from '../../commun/muet';
import { buildArrivalLandmarks } from '../../modes/descentes/chalets-arrivee';
import { buildObstacleGrid } from '../../ride/chocs/obstacles';
import { preloadNatureModels } from '../../ride/modeles/models';
import { semeSapins } from '../../world/decor/decor-semis-jeu';
import { loadEditorObjects } from '../../world/objets/chargement-montagne';

interface Etape {
  nom: string;
  /** A promise is not waited for: what arrives late rebuilds the obstacle grid itself. */
  fait: () => unknown;
}

/** Steps that copy nature models, once these have loaded or failed. */
const SUITE: Etape[] = [
  { nom: 'decor:sapins', fait: semeSapins },
  { nom: 'decor:chalets', fait: buildArrivalLandmarks },
  { nom: 'decor:obstacles', fait: buildObstacleGrid },
  { nom: 'decor:objets', fait: loadEditorObjects },
];

async function suite(): Promise<void> {
  await preloadNatureModels();
  for (const { nom, fait } of SUITE) {
    try {
      Promise.resolve(fait()).catch((e) => muet(e, nom));
    } catch (e) {
      muet(e, nom);
    }
  }
}

/** Starts the decor and returns; nothing of the start-up waits for it. */
export function buildScenery(): void {
  suite().catch((e) => muet(e, 'decor:modeles'));
}
