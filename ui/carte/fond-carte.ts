// Ground of the plan and of the radar: one square picture with the summit in its middle.
import { muet } from '../../commun/muet';

const DOSSIER = './assets/img/Minimap';

export const etatFond = {
  /** The picture, null until it is there. */
  reliefCan: null as ImageBitmap | null,
  /** Metres that a pixel of it covers. */
  RELIEF_MPP: 1,
  /** The play square alone, for the plan when that picture is missing. */
  carteFondCan: null as HTMLImageElement | null,
};

async function lisPlan(): Promise<void> {
  const fiche = await fetch(`${DOSSIER}/carte-minimap.json`, { cache: 'no-cache' });
  const { monde_m } = await fiche.json();
  if (!(monde_m > 0)) throw new Error(`largeur de la carte : ${monde_m}`);
  const reponse = await fetch(`${DOSSIER}/carte-minimap.png`, { cache: 'no-cache' });
  const image = await createImageBitmap(await reponse.blob());
  etatFond.RELIEF_MPP = monde_m / image.width;
  etatFond.reliefCan = image;
}

async function lisSecours(): Promise<void> {
  const image = new Image();
  image.src = `${DOSSIER}/Relief-carte.svg`;
  await image.decode();
  etatFond.carteFondCan = image;
}

/** Once. Without any picture both maps stay white under their marks. */
export async function chargeFond(): Promise<void> {
  try {
    await lisPlan();
  } catch (e) {
    muet(e, 'carte:fond');
    await lisSecours().catch((e) => muet(e, 'carte:secours'));
  }
}
