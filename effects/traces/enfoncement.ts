// How deep the sled sinks into powder. It is a look, not a force: the speed law knows nothing of it.

import { clampv, lerpv } from '../../commun/calcul';

/** Speed in m/s at which the snow carries half of the sled. */
const V_PORTE = 30;
/** Share of the depth that stays however fast the sled goes. */
const PART_MIN = 0.15;
/** On its edge the sled comes out of the snow by this share. */
const PART_CARRE = 0.45;

export const etatEnfoncement = {
  ENABLE_POWDER_PLANE: true,
  /** Deepest sinking in metres; set once the sled's height is known. */
  POWDER_SINK: 0.3,
  /** Groomed snow or ice under the sled, 0 to 1, smoothed so that a piste's edge is no step. */
  sinkDamLisse: 0,
  ENABLE_CHARGE_CREUX: true,
  /** At the bottom of a hollow the sled weighs more and sinks deeper, by this share. */
  CHARGE_K: 0.85,
  /** Compression of the rider's suspension that counts as a full load. */
  CHARGE_REF: 0.45,
  /** How far the drawn rider is pressed down, -0.4 to 0.6. */
  suspComp: 0,
};

/** Metres that powder takes of the sled now, as shown. */
export const assise = { enfonceM: 0 };

/** The same in the last images on the snow, for authors; `n` counts all of them. */
export const journalAssise = { m: new Float32Array(600), n: 0 };

/** Load that a hollow adds, 0 to 1. A crest takes none away. */
export function chargeCreux(): number {
  const { ENABLE_CHARGE_CREUX, CHARGE_REF, suspComp } = etatEnfoncement;
  return ENABLE_CHARGE_CREUX ? clampv(suspComp / CHARGE_REF, 0, 1) : 0;
}

/** Depth in metres at speed `v` (m/s) and `lean` (1 is full lean). */
export function enfoncementM(
  v: number,
  lean: number,
  damee = etatEnfoncement.sinkDamLisse,
): number {
  if (!etatEnfoncement.ENABLE_POWDER_PLANE) return 0;
  const portance = 1 / (1 + (v / V_PORTE) ** 2);
  const part = lerpv(PART_MIN, 1, portance);
  const carre = 1 - PART_CARRE * Math.min(1, Math.abs(lean));
  const charge = 1 + etatEnfoncement.CHARGE_K * chargeCreux();
  return (
    etatEnfoncement.POWDER_SINK * Math.min(1, part * carre * (1 - clampv(damee, 0, 1)) * charge)
  );
}
