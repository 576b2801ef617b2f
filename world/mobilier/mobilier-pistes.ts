// Plants all that stands along the pistes, in the order in which one thing leaves room for the next.
import { worldMeters } from '../../commun/coordonnees';
import { drapeaux } from '../../commun/drapeaux';
import { muet } from '../../commun/muet';
import { buildObstacleGrid } from '../../ride/chocs/obstacles';
import {
  bordPisteDepuisTexture,
  bordPisteGeometrique,
} from '../../terrain/pistes/bord-piste-visible';
import { tracesPosees } from '../../terrain/pistes/pistes-grille';
import { pisteCharge } from '../pistes/pistes-texture';
import { construireBalises } from './balises-dessin';
import { construireCanons } from './canons-poses';
import { type Bord, construireJalons } from './jalons';
import { construirePumptrackLumiere } from './pumptrack-lumiere';

/** Edge of the groomed snow as it is drawn, or as wide as the pistes are said to be. */
async function litBord(): Promise<Bord> {
  try {
    return await bordPisteDepuisTexture(pisteCharge(), worldMeters);
  } catch (e) {
    muet(e, 'mobilier:bord');
    return bordPisteGeometrique;
  }
}

let bord: Promise<Bord> | null = null;

/** Reads it once. */
export function bordVu(): Promise<Bord> {
  bord ??= litBord();
  return bord;
}

/** Settled once all of it stands. Never fails: what can't be planted is reported. */
export async function batirBalises(): Promise<void> {
  const pistes = tracesPosees();
  if (!drapeaux.ENABLE_BALISES || !pistes.length) return;
  try {
    const bord = await bordVu();
    const balises = await construireBalises(pistes, bord);
    const jalons = drapeaux.ENABLE_JALONS ? construireJalons(pistes, bord) : 0;
    console.log(`[balises] ${balises} balises, ${jalons} jalons`);
    if (drapeaux.ENABLE_PUMPTRACK_LUMIERE) await construirePumptrackLumiere(pistes);
    if (drapeaux.ENABLE_CANONS) construireCanons(pistes);
  } catch (e) {
    console.warn('[balises] construction abandonnée :', e);
  }
  buildObstacleGrid();
}
