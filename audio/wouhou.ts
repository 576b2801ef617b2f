// When a jump is big enough to open the arms, and when it earns a shout.

/** Height above the relief, in metres, of a big jump. */
export const WOUHOU_HAUTEUR_M = 7;
/** Vertical speed in metres per step under which the rider hangs at the top of his flight. */
export const WOUHOU_ZENITH_VY = 0.2;

export function estGrandSaut(airborne: boolean, hauteur: number): boolean {
  return airborne && hauteur >= WOUHOU_HAUTEUR_M;
}

/** With `zenith`, only near the top of the flight. `joue`: he has already shouted in this one. */
export function doitJouerWouhou(
  started: boolean,
  airborne: boolean,
  hauteur: number,
  vy: number,
  zenith: boolean,
  joue: boolean,
): boolean {
  const enHaut = !zenith || Math.abs(vy) < WOUHOU_ZENITH_VY;
  return started && !joue && enHaut && estGrandSaut(airborne, hauteur);
}
