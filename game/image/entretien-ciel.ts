// Sky, light and air of one image, once the camera stands: they follow it.

import { drapeaux } from '../../commun/drapeaux';
import { majChuteNeige } from '../../effects/particules/chute-neige';
import { updateWindStreaks } from '../../effects/particules/traits-vent';
import { etatJeu } from '../../etat/etat-jeu';
import { PAS_S } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { majVentDirection } from '../../etat/vent';
import { auroresMaj, updateAuroraSnow } from '../../render/ciel/aurora';
import { majBrume } from '../../render/ciel/bancs-brume';
import { cielNuitMaj } from '../../render/ciel/ciel-nuit';
import { updateFilantes, updateShoots } from '../../render/ciel/etoiles-filantes';
import { updateExtras } from '../../render/ciel/extras-lune';
import { jourMaj } from '../../render/ciel/mode-jour';
import { updateClouds } from '../../render/ciel/nuages';
import { rimLuneMaj } from '../../render/ciel/rim-lune';
import { ombreLuneSuit } from '../../render/ombres/ombres-cadrage';
import { updateSnowSparkle } from '../../world/neige/neige-eclats';
import type { Ligne } from './liste';

/** What falls and drifts hangs in the air in a pause. */
const airVit = (): boolean => !etatJeu.paused && !etatJeu.inkBusy;

/** Snow falls by the game's clock. */
function chuteNeige(dt: number): void {
  // With the real clock off each image plays one step, so the snow has to fall by one step as
  // well. At 20 images a second `dt` is 0.05 s, but the flakes get `PAS_S`; otherwise they would
  // outrun the slowed game.
  const duree = drapeaux.ENABLE_HORLOGE_REELLE ? dt : PAS_S;
  // In a pause the flakes are still updated, with a duration of zero, whereas the wind lines are
  // skipped altogether.
  majChuteNeige(airVit() ? duree : 0);
}

/**
 * A function, not a constant: the mode is read again at every image, so a switch takes effect at
 * the next one.
 */
const nuit = (): boolean => !etatJeu.ENABLE_MODE_JOUR;

/**
 * `joue` plays the entries from top to bottom, so the wind's direction is brought up to date
 * before flakes and streaks. `ciel:nuit` has no condition and runs by day too; only the aurora and
 * the two shooting-star lines after it wait for night. Names serve for error reports, and a test
 * finds `ciel:flocons` by its own.
 */
export const CIEL: Ligne[] = [
  { nom: 'ciel:nuit', fait: cielNuitMaj },
  { nom: 'ciel:jour', si: () => etatJeu.ENABLE_MODE_JOUR, fait: jourMaj },
  { nom: 'ciel:contre-jour', fait: rimLuneMaj },
  { nom: 'ciel:ombre-lune', fait: () => ombreLuneSuit(etatVue.rider.position) },
  { nom: 'ciel:eclats-neige', fait: updateSnowSparkle },
  { nom: 'ciel:aurores', si: nuit, fait: auroresMaj },
  { nom: 'ciel:etoiles-filantes', si: nuit, fait: updateShoots },
  { nom: 'ciel:filantes', si: nuit, fait: updateFilantes },
  { nom: 'ciel:halos', fait: updateExtras },
  { nom: 'ciel:vent', si: airVit, fait: majVentDirection },
  { nom: 'ciel:flocons', fait: chuteNeige },
  { nom: 'ciel:traits-vent', si: airVit, fait: updateWindStreaks },
  { nom: 'ciel:bancs-brume', fait: majBrume },
  { nom: 'ciel:nuages', fait: updateClouds },
  { nom: 'ciel:aurore-neige', fait: updateAuroraSnow },
];
