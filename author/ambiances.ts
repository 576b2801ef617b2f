// Ambiences that authors have saved: colours and strengths of the night's lights, under a name.
import { muet } from '../commun/muet';
import { ecrisJson } from '../modes/progres/stockage';

export interface recAmbiance {
  name: string;
  /** Colours as #rrggbb. */
  sky: string;
  ground: string;
  moon: string;
  night?: number;
  moonInt?: number;
  hemi?: number;
}

const CLE = 'crivane.ambiances';

const estAmbiance = (a: Partial<recAmbiance> | null): boolean =>
  [a?.sky, a?.ground, a?.moon].every((c) => /^#[0-9a-f]{6}$/i.test(c ?? '')) &&
  [a?.night, a?.moonInt, a?.hemi].every((v) => v === undefined || Number.isFinite(v));

/** The saved ones; null when the store holds something else, which must not be written over. */
function lis(): recAmbiance[] | null {
  try {
    const lu: unknown = JSON.parse(localStorage.getItem(CLE) ?? '[]');
    return Array.isArray(lu) && lu.every(estAmbiance) ? lu : null;
  } catch (e) {
    muet(e, 'ambiances:lecture');
    return null;
  }
}

export const ambiances = (): recAmbiance[] => lis() ?? [];

/** Changes the list, as the store holds it now. What can't be read is put aside first. */
function change(fait: (liste: recAmbiance[]) => void): boolean {
  const lues = lis();
  if (!lues && !ecarte()) return false;
  const liste = lues ?? [];
  fait(liste);
  return ecrisJson(CLE, liste);
}

function ecarte(): boolean {
  try {
    localStorage.setItem(`${CLE}.illisible.${Date.now()}`, localStorage.getItem(CLE) ?? '');
    return true;
  } catch (e) {
    muet(e, 'ambiances:illisibles');
    return false;
  }
}

/** Adds one at the end; without a name it gets a number. False when the store refuses. */
export function ambianceGarde(a: recAmbiance): boolean {
  return change((liste) => {
    liste.push({ ...a, name: a.name.trim() || `Ambiance ${liste.length + 1}` });
  });
}

export function ambianceRetire(rang: number): boolean {
  return change((liste) => void liste.splice(rang, 1));
}
