// Entry module of the page: creates the renderer and the scene, connects the features, starts.
import { Color } from 'three';
import { audioJeuInstalle } from '../../audio/audio-jeu';
import { sondesAuteurPose } from '../../author/sondes-auteur';
import { estMachineAuteur, serveurLocal } from '../../commun/mode-auteur';
import { muet } from '../../commun/muet';
import { chuteNeigeInstalle } from '../../effects/particules/chute-neige';
import { cretesInstalle } from '../../effects/particules/neige-soufflee';
import { etatVue } from '../../etat/etat-vue';
import { apparenceCharge } from '../../modes/progres/choix-apparence';
import { auroresInstalle } from '../../render/ciel/aurora';
import { cielNuitInstalle } from '../../render/ciel/ciel-nuit';
import { etoilesFilantesInstalle } from '../../render/ciel/etoiles-filantes';
import { lumiereNuitInstalle } from '../../render/ciel/lumiere-nuit';
import { rimU } from '../../render/ciel/lune-greffes';
import { eteintPourComparer } from '../../render/lampes/eclairage';
import { reserveInstalle } from '../../render/lampes/reserve';
import { installeEssaiLumiereNeige, lumiereNeigeSource } from '../../render/neige/neige-lumiere';
import { ombresLuneInstalle } from '../../render/ombres/ombres-lune';
import { resolutionInstalle } from '../../render/scene/resolution-rendu';
import { sceneInstalle } from '../../render/scene/scene';
import { traitementTonalInstalle } from '../../render/scene/traitement-tonal';
import { setupRiderModels } from '../../ride/lugeur/lugeur';
import { POUDREUSE } from '../../terrain/neige/neige';
import { ecransInstalle } from '../../ui/ecrans/ecrans';
import { pistesLisibles } from '../../world/pistes/pistes-lisibles';
import { CALE_GIGUE_MAX, cadence } from '../image/boucle-jeu';
import { pasEssai } from '../image/pas-simulation';
import { chaqueImage } from '../image/suite-image';
import { contextesInstalle } from './contextes';
import { boot, chargeCouches } from './demarrage';
import { imagePerdueInstalle } from './image-perdue';
import { ouvertAilleurs } from './onglet';
import { qualiteInstalle } from './qualite';
import { creeMoteurRendu, decritMoteurRendu } from './rendu-moteur';

/** A function, since parts that load later import this very file: they would wait for its end. */
async function demarre(): Promise<void> {
  // The lock is asked for only on the author's machine, as `&&` stops before the call elsewhere.
  // When another tab holds it, the guard's screen is already up, and leaving here keeps this page
  // from creating a renderer or a scene.
  if (estMachineAuteur() && (await ouvertAilleurs())) return;
  // Loaded on demand, so that a page from another server doesn't fetch the author's module. The
  // wait for it puts `journalInstalle` ahead of all that follows.
  if (serveurLocal()) (await import('../../author/prises/journal-disque')).journalInstalle();
  // Not awaited here: what it returns goes as it is to `boot`, at the end of the start.
  const couches = chargeCouches();
  const canvas = document.getElementById('c') as HTMLCanvasElement;
  const moteur = await creeMoteurRendu(canvas, location.search);
  // A description made once, at this moment: a field of `moteur` that is replaced later doesn't
  // show in it.
  Object.assign(globalThis, { __RENDU: decritMoteurRendu(moteur) });
  // Needs only the canvas, and comes before the long part of the start, so a card that fails
  // during loading is reported too.
  imagePerdueInstalle(canvas);
  sceneInstalle(moteur.renderer);
  resolutionInstalle();
  // `etatVue.scene` is read as the call is made, so the scene must be in place by now.
  traitementTonalInstalle({ renderer: moteur.renderer, scene: etatVue.scene });
  lumiereNuitInstalle();
  lumiereNeigeSource(rimU.dir, new Color(POUDREUSE), location.search);
  installeEssaiLumiereNeige();
  pistesLisibles.installe(location.search);
  eteintPourComparer(location.search);
  reserveInstalle();
  cielNuitInstalle();
  auroresInstalle();
  etoilesFilantesInstalle();
  chuteNeigeInstalle(moteur.renderer, location.search);
  cretesInstalle();
  ombresLuneInstalle();
  // Takes the present resolution and shadow state as the base for the automatic quality. Moved
  // ahead of what sets them, it would start from other values than the player's.
  qualiteInstalle(moteur);
  contextesInstalle();
  audioJeuInstalle();
  setupRiderModels();
  apparenceCharge();
  ecransInstalle();
  // Before the world: its builders read what an author's tools restore.
  await sondesAuteurPose({ pas: pasEssai, cadence, CALE_GIGUE_MAX, chaqueImage });
  // `?neige` without a value gives an empty text, not null, and so still asks for the trial. The
  // import isn't awaited: the start goes on meanwhile, and a failure goes to `muet` instead of
  // stopping the game.
  const neige = new URLSearchParams(location.search).get('neige');
  if (neige !== null) {
    import('../../author/prises/neige-webgpu')
      .then((essai) => essai.neigeDemandee(neige))
      .catch((e) => muet(e, 'neige-webgpu-jeu'));
  }
  // Asks the object itself, not the address: after `?rendu=webgpu` has failed, the renderer is a
  // WebGLRenderer without this property, and `boot` gets false.
  await boot(couches, 'isWebGPURenderer' in moteur.renderer);
}

// What fails here, the page's boot guard reports.
void demarre();
