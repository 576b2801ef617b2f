// When the camera stands still on the way back to the summit, and how the displayed sled starts
// afresh after a teleport.

/** The ink holds the picture, or the camera waits for the rider to set off. */
export function cameraRetourDoitFiger(
  encreFigee: boolean,
  attendDepart: boolean,
  departCommence: boolean,
): boolean {
  return encreFigee || (attendDepart && !departCommence);
}

/** Runs `action` once; later calls answer false. For steps that an event or its timer may fire. */
export function actionUneFois<A extends unknown[]>(
  action: (...args: A) => void,
): (...args: A) => boolean {
  let faite = false;
  return (...args) => {
    if (faite) return false;
    faite = true;
    action(...args);
    return true;
  };
}

/** After a teleport there is no earlier pose to blend from: the new one is its own origin. */
export function interpolationApresTeleport(u: number, v: number, y: number, yaw: number) {
  return { actif: false, u, v, y, yaw };
}
