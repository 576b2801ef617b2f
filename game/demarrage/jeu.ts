// Entry module of the page: creates the renderer and the scene, connects the features, starts.
import { sondesAuteurPose } from '../../author/sondes-auteur';
import { cielNuitInstalle } from '../../render/ciel/ciel-nuit';
import { lumiereNuitInstalle } from '../../render/ciel/lumiere-nuit';
import { ombresLuneInstalle } from '../../render/ombres/ombres-lune';
import { resolutionInstalle } from '../../render/scene/resolution-rendu';
import { etatVue, sceneInstalle } from '../../render/scene/scene';
import { creeTraitementTonal } from '../../render/scene/traitement-tonal';
import { setupRiderModels } from '../../ride/lugeur/lugeur';
import { ecransInstalle } from '../../ui/ecrans/ecrans';
import { pasEssai } from '../image/pas-simulation';
import { contextesInstalle } from './contextes';
import { boot } from './demarrage';
import { creeMoteurRendu } from './rendu-moteur';

const canvas = document.getElementById('c') as HTMLCanvasElement;
const moteur = await creeMoteurRendu(canvas, location.search);
sceneInstalle(moteur.renderer);
resolutionInstalle();
creeTraitementTonal({ renderer: moteur.renderer, scene: etatVue.scene });
lumiereNuitInstalle();
cielNuitInstalle();
ombresLuneInstalle();
contextesInstalle();
setupRiderModels();
ecransInstalle();
const enMarche = boot(false);
sondesAuteurPose({ pas: pasEssai });
await enMarche;
