// Heights at which single models are drawn, whatever size their file has.
import { muet } from '../../commun/muet';
import { litStocke } from '../../terrain/hauteurs/stocke';

const FICHIER = './assets/data/model-sizes.json';
const CLE_LOCALE = 'crivane.modelSizes';

/** Reference height in metres by type; most types have none. */
export const MODEL_SIZES_REF = new Map<string, number>();

function ajoute(tailles: unknown): void {
  if (typeof tailles !== 'object' || tailles === null || Array.isArray(tailles)) return;
  for (const [type, h] of Object.entries(tailles)) {
    if (typeof h === 'number' && Number.isFinite(h) && h > 0) MODEL_SIZES_REF.set(type, h);
  }
}

/** Reads the sizes of the game's folder, then those of this machine, which win. Never fails. */
export async function chargeTailles(): Promise<void> {
  try {
    const reponse = await fetch(FICHIER);
    if (reponse.ok) ajoute(await reponse.json());
  } catch (e) {
    muet(e, 'objets:tailles');
  }
  ajoute(litStocke(CLE_LOCALE));
}
