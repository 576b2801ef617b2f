// Ground of the plan and of the radar: one square picture with the summit in its middle.
import { muet } from '../../commun/muet';

const FICHIER = './assets/img/Minimap/carte-minimap';

/** `_reliefCan`: the picture, null until it is there. `RELIEF_MPP`: metres that a pixel covers. */
export const etatFond = { _reliefCan: null as ImageBitmap | null, RELIEF_MPP: 1 };

/** Once. Without the picture both maps stay white under their marks. */
export async function chargeFond(): Promise<void> {
  try {
    const fiche = await fetch(`${FICHIER}.json`, { cache: 'no-cache' });
    const { monde_m } = await fiche.json();
    if (!(monde_m > 0)) throw new Error(`largeur de la carte : ${monde_m}`);
    const reponse = await fetch(`${FICHIER}.png`, { cache: 'no-cache' });
    const image = await createImageBitmap(await reponse.blob());
    etatFond.RELIEF_MPP = monde_m / image.width;
    etatFond._reliefCan = image;
  } catch (e) {
    muet(e, 'carte:fond');
  }
}
