// Text size of HUD and menus. The styles multiply by one variable; the 3D image isn't touched.
import { clampv } from '../../commun/calcul';
import { muet } from '../../commun/muet';
import { gardeReglage } from '../../commun/reglages-gardes';

const CLE = 'crivane.tailleTextes';
const TAILLES = [1, 1.25, 1.5];

export interface TailleTextes {
  /** 100, 125 or 150. */
  pourcent(): number;
  /** The next size, wrapping; with -1 or 1, one step that way, held at the ends. */
  change(dir?: -1 | 1): void;
}

function lit(): number {
  try {
    return Math.max(0, TAILLES.indexOf(Number(localStorage.getItem(CLE))));
  } catch (e) {
    muet(e, 'textes:lecture');
    return 0;
  }
}

/** Applies the player's stored size and hands out its control. */
export function installeTailleTextes(): TailleTextes {
  let i = lit();
  const applique = (): void =>
    document.documentElement.style.setProperty('--tailleTextes', String(TAILLES[i]));
  applique();
  return {
    pourcent: () => Math.round(TAILLES[i] * 100),
    change(dir) {
      const n = TAILLES.length;
      i = dir ? clampv(i + dir, 0, n - 1) : (i + 1) % n;
      gardeReglage(CLE, String(TAILLES[i]));
      applique();
    },
  };
}
