// The still decor, in the order in which it must be seeded. A step that fails is reported and
// the others go on; the closing steps always run, or the rider would pass through trees.
import type { Material } from 'three';
import { drapeaux } from '../../commun/drapeaux';
import { muet } from '../../commun/muet';
import { buildSnowSpray } from '../../effects/gerbe/gerbe-jeu';
import { buildWindStreaks } from '../../effects/particules/traits-vent';
import { semePasPermanents } from '../../effects/traces/pas-neige';
import { _seedSpawnTrace } from '../../effects/traces/trace-lugeur';
import { _crCharge } from '../../modes/courses/courses-chargement';
import { buildArrivalLandmarks, lueursVillages } from '../../modes/descentes/chalets-arrivee';
import { buildChasseEtoiles } from '../../modes/progres/etoiles-placement';
import { buildFogBanks } from '../../render/ciel/bancs-brume';
import { buildMoonExtras } from '../../render/ciel/extras-lune';
import { _neigeObjMin, applyMoonSheen, TEINTES_LUNE } from '../../render/neige/neige-matiere';
import { installeOmbrePrune } from '../../render/ombres/ombre-prune';
import { buildObstacleGrid } from '../../ride/chocs/obstacles';
import { preloadNatureModels } from '../../ride/modeles/models';
import { neigeLustre } from '../../terrain/neige/neige';
import { avalancheInstalle } from '../../world/avalanches/avalanches';
import { buildFarVillages } from '../../world/decor/decor-lointain';
import { buildArbresMorts, semePierres, semeSapins } from '../../world/decor/decor-semis-jeu';
import {
  buildMonticules,
  buildPoudreuseSol,
  buildRocheRuban,
} from '../../world/decor/entrees-vides';
import { buildForetLampes, buildForetLucioles } from '../../world/decor/forets-posees';
import { buildWhiteGrass } from '../../world/decor/herbe-blanche';
import { buildPisteFilets } from '../../world/mobilier/bords-pistes';
import { _batirBalises } from '../../world/mobilier/mobilier-pistes';
import { buildIcePatches } from '../../world/neige/glace';
import { neigeVue } from '../../world/neige/neige-vue';
import { loadEditorObjects } from '../../world/objets/chargement-montagne';
import { buildAigle } from '../../world/vie/aigle';
import { buildAnimals } from '../../world/vie/animaux';
import { buildCompanionDog } from '../../world/vie/chien';
import { construireDameuses } from '../../world/vie/dameuse';

interface Etape {
  nom: string;
  /** A promise is not waited for: what arrives late rebuilds the obstacle grid itself. */
  fait: () => unknown;
}

function neigeMotte(m: Material): void {
  applyMoonSheen(m, neigeLustre(), _neigeObjMin());
  installeOmbrePrune(m, TEINTES_LUNE);
}

const betes = (): unknown =>
  drapeaux.ENABLE_ANIMAUX && Promise.all([buildAnimals(), buildCompanionDog()]);

const DE_SUITE: Etape[] = [
  { nom: 'decor:betes', fait: betes },
  { nom: 'decor:aigle', fait: buildAigle },
  { nom: 'decor:dameuses', fait: () => drapeaux.ENABLE_DAMEUSES && construireDameuses() },
  { nom: 'decor:halos', fait: buildMoonExtras },
  { nom: 'decor:pas', fait: () => semePasPermanents() },
  { nom: 'decor:villages-lointains', fait: buildFarVillages },
  { nom: 'decor:gerbe', fait: () => buildSnowSpray({ habille: neigeMotte, neigeVue }) },
  { nom: 'decor:avalanches', fait: avalancheInstalle },
  { nom: 'decor:monticules', fait: buildMonticules },
  { nom: 'decor:roche-ruban', fait: buildRocheRuban },
  { nom: 'decor:poudreuse', fait: buildPoudreuseSol },
];

/** What stands along the pistes comes before the trees, which leave it room. */
const MOBILIER: Etape[] = [
  { nom: 'decor:mobilier', fait: _batirBalises },
  { nom: 'decor:filets', fait: buildPisteFilets },
];

/** Steps that copy nature models, once these have loaded or failed. */
const APRES_MODELES: Etape[] = [
  { nom: 'decor:trace-depart', fait: _seedSpawnTrace },
  { nom: 'decor:sapins', fait: semeSapins },
  { nom: 'decor:pierres', fait: semePierres },
  { nom: 'decor:arbres-morts', fait: buildArbresMorts },
  { nom: 'decor:herbe', fait: buildWhiteGrass },
  { nom: 'decor:lucioles', fait: buildForetLucioles },
  { nom: 'decor:lampes', fait: buildForetLampes },
  { nom: 'decor:chalets', fait: buildArrivalLandmarks },
  { nom: 'decor:traits-vent', fait: buildWindStreaks },
  { nom: 'decor:bancs-brume', fait: buildFogBanks },
  { nom: 'decor:glace', fait: buildIcePatches },
  { nom: 'decor:etoiles', fait: buildChasseEtoiles },
  { nom: 'decor:obstacles', fait: buildObstacleGrid },
  // The marks of races stand on the objects.
  {
    nom: 'decor:objets',
    fait: () => loadEditorObjects().finally(_crCharge).finally(lueursVillages),
  },
];

/** Runs them in order; settled once what they have begun is done or reported. */
function joue(etapes: readonly Etape[]): Promise<unknown> {
  return Promise.all(
    etapes.map(async ({ nom, fait }) => {
      try {
        await fait();
      } catch (e) {
        muet(e, nom);
      }
    }),
  );
}

/** Settled when all that moves on the mountain stands: the warm-up compiles what it shows. */
export const decorVivant: { pret: Promise<unknown> } = { pret: Promise.resolve() };

/** Starts the decor and returns; of the start-up, only the warm-up waits for some of it. */
export function buildScenery(): void {
  decorVivant.pret = joue(DE_SUITE);
  const modeles = preloadNatureModels().catch((e) => muet(e, 'decor:modeles'));
  void Promise.all([modeles, joue(MOBILIER)]).then(() => joue(APRES_MODELES));
}
