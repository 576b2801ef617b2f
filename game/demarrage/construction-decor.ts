// All that stands on the ground, in the order in which it must be seeded. A step that fails is reported
// and the others go on; the closing steps always run, or the rider would pass through trees.
import type { Material } from 'three';
import { drapeaux } from '../../commun/drapeaux';
import { muet } from '../../commun/muet';
import { souffle } from '../../commun/souffle';
import { buildSnowSpray } from '../../effects/gerbe/gerbe-jeu';
import { confettisRodes } from '../../effects/particules/confettis';
import { buildVfx, effetsRodes } from '../../effects/particules/effets-jeu';
import { buildWindStreaks } from '../../effects/particules/traits-vent';
import { semePasPermanents } from '../../effects/traces/pas-neige';
import { seedSpawnTrace } from '../../effects/traces/trace-lugeur';
import { etatVue } from '../../etat/etat-vue';
import { crCharge } from '../../modes/courses/courses-chargement';
import { buildArrivalLandmarks, lueursVillages } from '../../modes/descentes/chalets-arrivee';
import { buildChasseEtoiles } from '../../modes/progres/etoiles-placement';
import { buildFogBanks } from '../../render/ciel/bancs-brume';
import { buildMoonExtras } from '../../render/ciel/extras-lune';
import { etatEclairage } from '../../render/lampes/eclairage';
import { applyMoonSheen, neigeObjMin, TEINTES_LUNE } from '../../render/neige/neige-matiere';
import { installeOmbrePrune } from '../../render/ombres/ombre-prune';
import { buildObstacleGrid } from '../../ride/chocs/obstacles';
import { preloadNatureModels } from '../../ride/modeles/models';
import { neigeLustre } from '../../terrain/neige/neige';
import { avalancheInstalle } from '../../world/avalanches/avalanches';
import { aspectsSemes } from '../../world/decor/decor-gabarits';
import { buildFarVillages } from '../../world/decor/decor-lointain';
import { buildArbresMorts, SAPINS_SEMES, semePierres } from '../../world/decor/decor-semis-jeu';
import {
  buildMonticules,
  buildPoudreuseSol,
  buildRocheRuban,
} from '../../world/decor/entrees-vides';
import { buildForetLampes, buildForetLucioles } from '../../world/decor/forets-posees';
import { aspectHerbe, buildWhiteGrass } from '../../world/decor/herbe-blanche';
import { construitMassif } from '../../world/decor/massif';
import { buildPisteFilets } from '../../world/mobilier/bords-pistes';
import { lumieresPosees } from '../../world/mobilier/lumieres-posees';
import { batirBalises } from '../../world/mobilier/mobilier-pistes';
import { buildIcePatches } from '../../world/neige/glace';
import { neigeVue } from '../../world/neige/neige-vue';
import { loadEditorObjects, loadMountainFile } from '../../world/objets/chargement-montagne';
import { MAP_FILE } from '../../world/objets/fichier-montagne';
import { buildAigle } from '../../world/vie/aigle';
import { buildAnimals } from '../../world/vie/animaux';
import { buildCompanionDog } from '../../world/vie/chien';
import { construireDameuses } from '../../world/vie/dameuse';

interface Etape {
  nom: string;
  /** The next step doesn't wait for a promise: what arrives late rebuilds the obstacle grid itself. */
  fait: () => unknown;
}

function neigeMotte(m: Material): void {
  applyMoonSheen(m, neigeLustre(), neigeObjMin());
  installeOmbrePrune(m, TEINTES_LUNE);
}

const betes = (): unknown =>
  drapeaux.ENABLE_ANIMAUX && Promise.all([buildAnimals(), buildCompanionDog()]);

/** Quick to stand, and much for the card to get ready for. */
const DE_SUITE: Etape[] = [
  { nom: 'decor:effets', fait: buildVfx },
  { nom: 'decor:betes', fait: betes },
  { nom: 'decor:aigle', fait: buildAigle },
  { nom: 'decor:dameuses', fait: () => drapeaux.ENABLE_DAMEUSES && construireDameuses() },
  { nom: 'decor:halos', fait: buildMoonExtras },
  { nom: 'decor:pas', fait: () => semePasPermanents() },
  { nom: 'decor:villages-lointains', fait: buildFarVillages },
  { nom: 'decor:gerbe', fait: () => buildSnowSpray({ habille: neigeMotte, neigeVue }) },
  { nom: 'decor:monticules', fait: buildMonticules },
  { nom: 'decor:roche-ruban', fait: buildRocheRuban },
  { nom: 'decor:poudreuse', fait: buildPoudreuseSol },
];

/** The page is busy with these. What stands along the pistes comes before the trees, which leave it room. */
const ENSUITE: Etape[] = [
  { nom: 'decor:massif', fait: () => etatVue.scene.add(construitMassif()) },
  { nom: 'decor:avalanches', fait: avalancheInstalle },
  { nom: 'decor:mobilier', fait: batirBalises },
  { nom: 'decor:filets', fait: buildPisteFilets },
];

/** Looks of what is sown last. */
const ASPECTS: Etape[] = [
  { nom: 'decor:aspects', fait: aspectsSemes },
  { nom: 'decor:aspect-herbe', fait: aspectHerbe },
];

/** Steps that copy nature models, once these have loaded or failed. */
const APRES_MODELES: Etape[] = [
  { nom: 'decor:trace-depart', fait: seedSpawnTrace },
  ...SAPINS_SEMES.map((fait) => ({ nom: 'decor:sapins', fait })),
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
    fait: () => loadEditorObjects().finally(crCharge).finally(lueursVillages),
  },
];

/** Begins them in order, in pieces; `fini` settles once what they have begun is done or reported. */
async function commence(
  etapes: readonly Etape[],
  fait: () => void,
): Promise<{ fini: Promise<unknown> }> {
  const suites: Promise<void>[] = [];
  for (const etape of etapes) {
    await souffle();
    suites.push(essaie(etape));
    fait();
  }
  return { fini: Promise.all(suites) };
}

async function essaie({ nom, fait }: Etape): Promise<void> {
  try {
    await fait();
  } catch (e) {
    muet(e, nom);
  }
}

/** Makes what seeded decor looks like. Never fails. */
export async function prepareAspects(): Promise<void> {
  await preloadNatureModels();
  await commence(ASPECTS, () => {});
}

/**
 * Stands all that belongs on the ground, while the page lives on. Never fails. `avance` hears how much
 * of it is there, from 0 to 1; `dessinable` is called whenever what stands so far may be drawn.
 */
export async function construitDecor(
  avance: (part: number) => void,
  dessinable: () => void,
): Promise<void> {
  const etapes = DE_SUITE.length + ENSUITE.length + APRES_MODELES.length;
  let faites = 0;
  const une = (): void => avance(++faites / etapes);
  const vivant = await commence(DE_SUITE, une);
  dessinable();
  await commence(ENSUITE, une);
  // The first play of an effect makes its materials.
  await effetsRodes();
  dessinable();
  await loadMountainFile(MAP_FILE);
  dessinable();
  const reste = await commence(APRES_MODELES, une);
  await Promise.all([vivant.fini, reste.fini, confettisRodes()]);
  // Else the first image of a game would lay them out, and the card would meet them there.
  if (etatEclairage.perime) await essaie({ nom: 'decor:lumieres', fait: lumieresPosees });
}
