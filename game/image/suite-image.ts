// What one displayed image does, in order. `dt` is the image's measured length in seconds, at
// most 0.1. The clock and the simulation steps stand between `AVANT` and `APRES`.

import { porteSonMaj } from '../../audio/audio-jeu';
import { updateFeuSound, updateIceSound } from '../../audio/boucles';
import { updateCarveSound, updateSledAcoustics } from '../../audio/sons-luge';
import { ventMaj } from '../../audio/vent-nuit';
import { cameraSuiviMaj } from '../../camera/camera-suivi';
import { padCalibrate } from '../../commandes/manette';
import { wX, wZ } from '../../commun/coordonnees';
import { drapeaux } from '../../commun/drapeaux';
import { emetNeige } from '../../effects/gerbe/gerbe-emission';
import { updateSnowSpray } from '../../effects/gerbe/gerbe-jeu';
import { updateMottesBlocs } from '../../effects/gerbe/mottes-blocs';
import { updateGoFlames } from '../../effects/particules/effets-jeu';
import { updateVfx } from '../../effects/particules/lecteur-vfx';
import { updateCrestSpindrift, updatePowder } from '../../effects/particules/neige-soufflee';
import { updateTrace } from '../../effects/traces/trace-lugeur';
import { updateSkiTracks } from '../../effects/traces/traces-lointaines';
import { updateTraceV2 } from '../../effects/traces/traces-proches';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { WIND_DIR } from '../../etat/vent';
import { crDrapeauxVent } from '../../modes/courses/course-drapeaux';
import { marquesMaj } from '../../modes/courses/courses-chargement';
import { fantomeMaj } from '../../modes/courses/fantomes';
import { slalomLueurMaj } from '../../modes/courses/slalom-dessin';
import { descNote } from '../../modes/descentes/lignes-descente';
import { etoilesMaj } from '../../modes/progres/etoiles-dessin';
import { etatEclairage } from '../../render/lampes/eclairage';
import { flaquesLoinMaj } from '../../render/lampes/flaques';
import { halosMaj } from '../../render/lampes/halos';
import { phareMaj } from '../../render/lampes/phare';
import { updateShadowCasters } from '../../render/ombres/ombres-casteurs';
import { blobMaj } from '../../render/ombres/ombres-pastilles';
import { majSinkDamee } from '../../ride/appuis/enfoncement-suivi';
import { majSapinsSecoues } from '../../ride/chocs/sapins-secoues';
import { majTroncs } from '../../ride/chocs/troncs-jeu';
import { trickHudMaj } from '../../ride/figures/score-tricks';
import { elansImage } from '../../ride/glisse/elans';
import { lugeAffichee } from '../../ride/lugeur/luge-affichee';
import { sautsMaj } from '../../ride/vol/journal-sauts';
import { oeMaj } from '../../ride/vol/ollie-effet';
import { switchImage } from '../../ride/vol/rotations';
import { updateRadar } from '../../ui/carte/radar';
import { repBadgeMaj } from '../../ui/carte/reperes-jeu';
import { pollMenuPad } from '../../ui/ecrans/manette-menus';
import { hudAltitudeMaj } from '../../ui/hud/hud-altitude';
import { chronoHudMaj, updateGlideHud } from '../../ui/hud/hud-chrono';
import { updateBoostBlur, updateIceFrost } from '../../ui/hud/hud-voiles';
import { updateAvalanches } from '../../world/avalanches/avalanches';
import { updateDecorLod } from '../../world/decor/decor-paliers';
import { updateMonticules, updatePoudreuseSol } from '../../world/decor/entrees-vides';
import { sapinsTraversesMaj } from '../../world/decor/sapins-traverses';
import { sapinsVentMaj } from '../../world/decor/sapins-vent';
import { cataMaj } from '../../world/mobilier/catadioptres';
import { majCroix } from '../../world/mobilier/croix-chute';
import { majJalons } from '../../world/mobilier/jalons-chute';
import { mobilierMaj } from '../../world/mobilier/lots-mobilier';
import { lumieresPosees } from '../../world/mobilier/lumieres-posees';
import {
  MANCHES,
  mancheMaj,
  reglages as reglagesManches,
  V_PLEIN,
} from '../../world/mobilier/manche-a-air';
import { majPumptrackLumiere, pumptrackLumActif } from '../../world/mobilier/pumptrack-lumiere';
import { updateIceReflection } from '../../world/neige/glace-aspect';
import { updateAigle } from '../../world/vie/aigle';
import { updateAnimals } from '../../world/vie/animaux';
import { betesLoinMaj } from '../../world/vie/betes-lointaines';
import { updateCompanionDog } from '../../world/vie/chien';
import { majDameuses } from '../../world/vie/dameuse';
import { updatePrints } from '../../world/vie/empreintes-betes';
import { updateCampfireEmbers, updateCampfireFire } from '../../world/vie/feu-de-camp';
import { updateSnowSpirits } from '../../world/vie/lucioles';
import { panachesVivent } from '../../world/vie/panaches';
import { personnagesMaj } from '../../world/vie/personnages';
import { boisCraqueMaj, chienMaj } from '../../world/vie/vie-chalets';
import { CIEL } from './entretien-ciel';
import { joue, type Ligne } from './liste';
import { saluts } from './saluts';

const horsJeu = (): boolean => !etatJeu.playing || etatJeu.paused;
/** Things that swing, fall or drift stop in mid-air in a pause, and while an author poses the rider. */
const vit = (): boolean => !etatJeu.paused && !etatJeu.posLugOpen;

type Drapeau = keyof typeof drapeaux;
/** Moves while its switch is on and the game isn't paused. */
const siVit = (drapeau: Drapeau) => (): boolean => vit() && drapeaux[drapeau];

function lampesPumptrack(dt: number): void {
  pumptrackLumActif(etatJeu.playing && !etatJeu.ENABLE_MODE_JOUR);
  majPumptrackLumiere(etatJeu.paused ? 0 : dt, wX(etatLuge.rx), wZ(etatLuge.rz));
}

function manches(dt: number): void {
  for (const manche of MANCHES) mancheMaj(manche, WIND_DIR, etatLuge.windNow, dt);
}

function dameuses(dt: number): void {
  majDameuses(etatVue.camera, !vit(), dt);
}

/** For what runs beside the simulation steps and slows down with them. */
const ralenti =
  (fait: (dt: number) => void) =>
  (dt: number): void =>
    fait(dt * etatVue.slowmo);

const vent = { x: 0, z: 0 };

function panaches(dt: number): void {
  vent.x = WIND_DIR.x * etatLuge.windNow * V_PLEIN;
  vent.z = WIND_DIR.z * etatLuge.windNow * V_PLEIN;
  panachesVivent(dt, etatVue.rider.position, vent);
}

/** Decor that moves, seen through the authors' cameras too. */
const DECOR: Ligne[] = [
  { nom: 'decor:porte-son', fait: porteSonMaj },
  { nom: 'decor:manches', si: () => vit() && reglagesManches.ENABLE_MANCHE_VENT, fait: manches },
  { nom: 'decor:dameuses', si: () => drapeaux.ENABLE_DAMEUSES, fait: dameuses },
  { nom: 'decor:sapins', si: vit, fait: majSapinsSecoues },
  { nom: 'decor:vent-sapins', fait: sapinsVentMaj },
  { nom: 'decor:troncs', si: vit, fait: majTroncs },
  { nom: 'decor:croix', si: siVit('ENABLE_CROIX_INTERDIT'), fait: majCroix },
  { nom: 'decor:jalons', si: siVit('ENABLE_JALONS'), fait: majJalons },
  { nom: 'decor:catadioptres', si: siVit('ENABLE_JALON_CATA'), fait: cataMaj },
  { nom: 'decor:drapeaux', si: vit, fait: crDrapeauxVent },
  { nom: 'decor:lampes-pumptrack', fait: lampesPumptrack },
  { nom: 'decor:feu-son', fait: updateFeuSound },
  { nom: 'decor:mobilier', fait: mobilierMaj },
  { nom: 'decor:etoiles', fait: etoilesMaj },
  { nom: 'decor:paliers', fait: updateDecorLod },
];

/** All that the title needs while the game loads behind it. */
const TITRE: Ligne[] = [
  { nom: 'image:repos-manette', si: horsJeu, fait: padCalibrate },
  { nom: 'image:manette-menus', fait: pollMenuPad },
];

/** Controls, and what the simulation steps must find decided. */
const AVANT: Ligne[] = [
  ...TITRE,
  { nom: 'image:vent-son', fait: ventMaj },
  { nom: 'image:elans', fait: elansImage },
  { nom: 'image:switch', fait: () => switchImage(performance.now()) },
  { nom: 'image:givre', fait: updateIceFrost },
  { nom: 'image:glace-son', fait: updateIceSound },
];

/** What an image shows of the steps: each group says what it must follow. */
const APRES: Ligne[] = [
  // First, where the sled is drawn: nearly all below start from there.
  { nom: 'image:luge', fait: lugeAffichee },
  { nom: 'image:sapins-traverses', fait: sapinsTraversesMaj },
  { nom: 'image:trace', fait: updateTrace },
  { nom: 'image:ligne', si: vit, fait: () => descNote(etatLuge.rx, etatLuge.rz) },
  { nom: 'image:fantome', si: vit, fait: fantomeMaj },
  { nom: 'image:marques', fait: marquesMaj },
  // People and air around the rider, wherever the run has put him.
  { nom: 'image:saluts', fait: saluts },
  { nom: 'image:personnages', fait: personnagesMaj },
  { nom: 'image:poudre', fait: updatePowder },
  { nom: 'image:cretes', fait: updateCrestSpindrift },
  { nom: 'image:neige-damee', si: vit, fait: majSinkDamee },
  { nom: 'image:sauts', fait: sautsMaj },
  // Furrows are drawn along the line that `image:trace` has recorded.
  { nom: 'image:traces-loin', fait: updateSkiTracks },
  { nom: 'image:traces-pres', fait: updateTraceV2 },
  // The spray looks where the sled is; then its snow leaves from there.
  { nom: 'image:gerbe', fait: ralenti(updateSnowSpray) },
  { nom: 'image:mottes', si: vit, fait: ralenti(updateMottesBlocs) },
  { nom: 'image:neige-jetee', si: vit, fait: ralenti(emetNeige) },
  // What lives or shines beside the shown sled.
  { nom: 'image:monticules', fait: updateMonticules },
  { nom: 'image:poudreuse', fait: updatePoudreuseSol },
  { nom: 'image:bois', fait: boisCraqueMaj },
  { nom: 'image:chiens', fait: chienMaj },
  { nom: 'image:phare', fait: phareMaj },
  { nom: 'image:panaches', si: vit, fait: panaches },
  // Whoever is hit is heard and shaken in this image, so the sled's sounds and the camera wait.
  { nom: 'image:avalanches', si: siVit('ENABLE_AVALANCHE'), fait: ralenti(updateAvalanches) },
  { nom: 'image:carre-son', fait: updateCarveSound },
  { nom: 'image:echo', fait: updateSledAcoustics },
  { nom: 'image:camera', fait: cameraSuiviMaj },
  // Glows and the sky turn to the camera.
  { nom: 'image:slalom', fait: slalomLueurMaj },
  ...CIEL,
  // Effects, fires and animals, far or near from where the camera is; spots and prints after the paws.
  { nom: 'image:flammes-go', fait: updateGoFlames },
  { nom: 'image:effets', fait: updateVfx },
  { nom: 'image:etoile-ollie', fait: (dt) => oeMaj(etatJeu.paused ? 0 : dt) },
  { nom: 'image:feu', fait: () => updateCampfireFire(performance.now() / 1000) },
  { nom: 'image:braises', fait: updateCampfireEmbers },
  { nom: 'image:animaux', fait: updateAnimals },
  { nom: 'image:betes-loin', fait: betesLoinMaj },
  { nom: 'image:chien', fait: updateCompanionDog },
  { nom: 'image:aigle', fait: updateAigle },
  { nom: 'image:pas-betes', fait: updatePrints },
  { nom: 'image:lucioles', fait: updateSnowSpirits },
  { nom: 'image:reflet-glace', fait: updateIceReflection },
  // Light and shadow, once all that moves stands: lamps laid anew before their pools and halos.
  { nom: 'image:lumieres', si: () => etatEclairage.perime, fait: lumieresPosees },
  { nom: 'image:flaques', fait: flaquesLoinMaj },
  { nom: 'image:halos', fait: halosMaj },
  { nom: 'image:casteurs', fait: updateShadowCasters },
  { nom: 'image:pastilles', fait: blobMaj },
  // What the player reads, and a blur around the rider as the camera sees him.
  { nom: 'hud:flou', fait: updateBoostBlur },
  { nom: 'hud:elans', fait: updateGlideHud },
  { nom: 'hud:chrono', fait: chronoHudMaj },
  { nom: 'hud:figures', fait: trickHudMaj },
  { nom: 'hud:altitude', fait: hudAltitudeMaj },
  { nom: 'hud:radar', fait: updateRadar },
  { nom: 'hud:repere', fait: repBadgeMaj },
];

/** What author tools do at the end of an image; they add their lines as they load. */
const OUTILS: Ligne[] = [];
export const chaqueImage = (ligne: Ligne): void => void OUTILS.push(ligne);

export const imageTitre = (dt: number): void => joue(TITRE, dt);
export const imageDecor = (dt: number): void => joue(DECOR, dt);
export const imageAvant = (dt: number): void => joue(AVANT, dt);
export const imageApres = (dt: number): void => joue(APRES, dt);
export const imageOutils = (dt: number): void => joue(OUTILS, dt);
