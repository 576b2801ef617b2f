// A trial look of puffs: each with a lit side and a dark one.
import { clampv } from '../../commun/calcul';

export const PANACHE_MODELE_DEFAUT = 0.72;

export interface PanacheModele {
  actif: boolean;
  intensite: number;
}

/** A switch, an intensity, or both. */
export type EntreeModele = boolean | number | Partial<PanacheModele> | null | undefined;

const part = (v: unknown): number => clampv(Number(v) || 0, 0, 1);

/** `courant` with what `entree` changes. */
export function reglagePanacheModele(
  courant: PanacheModele | null | undefined,
  entree?: EntreeModele,
): PanacheModele {
  const avant = courant ?? { actif: true, intensite: PANACHE_MODELE_DEFAUT };
  const demande: Partial<PanacheModele> =
    typeof entree === 'boolean'
      ? { actif: entree }
      : typeof entree === 'number'
        ? { intensite: entree }
        : entree && typeof entree === 'object'
          ? entree
          : {};
  return {
    actif: !!(demande.actif ?? avant.actif),
    intensite: part(demande.intensite ?? avant.intensite),
  };
}

/** What puffs are drawn with, 0 to 1. */
export function forcePanacheModele(etat: PanacheModele | null | undefined): number {
  return etat?.actif ? part(etat.intensite) : 0;
}

let etat: PanacheModele = { actif: false, intensite: PANACHE_MODELE_DEFAUT };

export const modelePanacheForce = (): number => forcePanacheModele(etat);

/** For authors: sets the look; the next image shows it. */
export function modelePanacheRegle(o?: EntreeModele) {
  etat = reglagePanacheModele(etat, o);
  return { ...etat, force_envoyee: +modelePanacheForce().toFixed(2) };
}
