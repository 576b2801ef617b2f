// Brings the rock brush with the first press of its key.

import { crMsg } from '../../commun/message';
import { muet } from '../../commun/muet';
import { contexteConsole } from '../contexte-console';
import type { PinceauRoche } from '../editeur/pinceau-roche';
import { type Commandes, prend, rien } from '../prend';

let _pinceauRoche: PinceauRoche | null = null;

/** The brush; null while there is no ground to paint on. A later press tries again. */
export async function pinceauInstalle(): Promise<PinceauRoche | null> {
  try {
    const { pinceauRocheInstalle } = await import('../editeur/pinceau-roche');
    await (await import('../../world/hors-jeu/roche-peinte')).rochePeinteReady();
    if (_pinceauRoche) return _pinceauRoche;
    _pinceauRoche = pinceauRocheInstalle(crMsg);
    if (_pinceauRoche) {
      contexteConsole.chaqueImage({ nom: 'auteur:pinceau', fait: _pinceauRoche.maj });
    }
  } catch (e) {
    console.warn('[pinceau roche]', (e as Error).message);
  }
  return _pinceauRoche;
}

export async function pinceauBascule(): Promise<void> {
  const pinceau = await pinceauInstalle();
  if (pinceau) pinceau.bascule();
  else crMsg("🪨 pinceau : non installé\n(le terrain n'est pas prêt — recharge la page)", 4200);
}

/** Ctrl+Z and Ctrl+S while the brush is out; false for all else. */
export function touchePinceau({ code }: KeyboardEvent): boolean {
  const pinceau = _pinceauRoche;
  if (!pinceau?.actif()) return false;
  if (code === 'KeyZ') {
    pinceau.annule();
    pinceau.etat();
  } else if (code === 'KeyS') {
    pinceau.enregistre().then(pinceau.etat, (e) => muet(e, 'pinceau'));
  } else return false;
  return true;
}

export const commandes = {
  pinceau: prend(rien, () => _pinceauRoche),
} satisfies Commandes;
