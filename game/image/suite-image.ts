// What one displayed image does, in order. `dt` is the image's measured length in seconds, at
// most 0.1; lines that stand still in a pause look at it themselves.
import { cameraSuiviMaj } from '../../camera/camera-suivi';
import { etatJeu } from '../../commun/etat-jeu';
import { _crMaj } from '../../modes/courses/course-jeu';
import { _descNote } from '../../modes/descentes/lignes-descente';
import { _chronoMaj } from '../../modes/descentes/porte-depart';
import { lugeAffichee } from '../../ride/lugeur/luge-affichee';
import { _padCalibrate } from '../../ui/commandes/manette';
import { pollMenuPad } from '../../ui/commandes/manette-menus';
import { _pollTitlePad } from '../../ui/ecrans/titre';
import { updateGlideHud } from '../../ui/hud/hud-chrono';
import { joue, type Ligne } from './liste';

const auTitre = (): boolean => !etatJeu.playing;
const enJeu = (): boolean => etatJeu.playing;

/** Lives in every mode, loading and author cameras included. */
const TOUJOURS: Ligne[] = [];

/** Before the simulation steps: controls, and what they must find decided. */
const AVANT: Ligne[] = [
  { nom: 'image:repos-manette', si: () => !enJeu() || etatJeu.paused, fait: _padCalibrate },
  { nom: 'image:manette-titre', si: () => auTitre() && !etatJeu._savesOpen, fait: _pollTitlePad },
  { nom: 'image:manette-menus', si: () => enJeu() || etatJeu._savesOpen, fait: pollMenuPad },
  { nom: 'image:porte-depart', fait: _chronoMaj },
];

/** After the steps: rider, snow, world, camera, sky, what the player reads. */
const APRES: Ligne[] = [
  { nom: 'image:luge', fait: lugeAffichee },
  { nom: 'image:ligne', fait: _descNote },
  { nom: 'image:course', fait: _crMaj },
  { nom: 'image:hud-elans', fait: updateGlideHud },
  { nom: 'image:camera', fait: cameraSuiviMaj },
];

export const imageToujours = (dt: number): void => joue(TOUJOURS, dt);
export const imageAvant = (dt: number): void => joue(AVANT, dt);
export const imageApres = (dt: number): void => joue(APRES, dt);
