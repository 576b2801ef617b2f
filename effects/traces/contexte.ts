// What the tracks need from features that stand to the right of effects.
import type { Peintre } from './toile';

/** A print that an animal has just left; its depth fades with `life` toward `dur`, in seconds. */
export interface Empreinte {
  x: number;
  z: number;
  yaw: number;
  life: number;
  dur: number;
  op: number;
  t?: number;
}

export interface ContexteTraces {
  /** Metres from altitude `y` down to what carries the sled. */
  hauteurReliefU(u: number, v: number, y: number): number;
  troncsPeints: Peintre;
  /** Fresh prints; a place may be empty. */
  prints?: readonly (Empreinte | null | undefined)[];
  /** Calls `visite` for each lump that touches the snow now. */
  blocs?(visite: (x: number, z: number, rayon: number) => void): void;
  avalanchePierresPeint?: Peintre;
  /** Descents that are part of the scenery. */
  tracesDecor?: Peintre;
}

export const contexteTraces: ContexteTraces = {
  hauteurReliefU: () => 0,
  troncsPeints: () => 0,
};

export function tracesInstalle(c: Partial<ContexteTraces>): void {
  Object.assign(contexteTraces, c);
}

/** Marks of these features around cx, cz (see `Peintre`), the same in both pictures. */
export const peintContexte: Peintre = (g, cx, cz, fen, S) => {
  const { avalanchePierresPeint, troncsPeints, tracesDecor } = contexteTraces;
  return (
    (avalanchePierresPeint?.(g, cx, cz, fen, S) ?? 0) +
    troncsPeints(g, cx, cz, fen, S) +
    (tracesDecor?.(g, cx, cz, fen, S) ?? 0)
  );
};
