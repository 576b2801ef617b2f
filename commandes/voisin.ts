// Arrow keys among choices that stand in columns: they go where the eye goes.

export interface Place {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

/** Pixels onward that one pixel aside is worth: own column and own row come first. */
const ECART = 10;
/** More than any screen: what lies behind is reached only when nothing is ahead. */
const TOUR = 1e5;

/** Choice reached from `sel` by one arrow; past the last one, the farthest on the other side. */
export function choixVoisin(places: readonly Place[], sel: number, dx: number, dy: number): number {
  const ici = places[sel];
  let choix = sel;
  let mieux = Number.POSITIVE_INFINITY;
  places.forEach((la, i) => {
    const x = apres(ici.left, ici.right, la.left, la.right);
    const y = apres(ici.top, ici.bottom, la.top, la.bottom);
    const avance = dx ? x * dx : y * dy;
    if (avance === 0) return;
    const cout = avance + (avance < 0 ? TOUR : 0) + ECART * Math.abs(dx ? y : x);
    if (cout >= mieux) return;
    mieux = cout;
    choix = i;
  });
  return choix;
}

/** Gap from one stretch to another: positive after it, negative before it, 0 beside it. */
function apres(a1: number, a2: number, b1: number, b2: number): number {
  return Math.max(0, b1 - a2) || Math.min(0, b2 - a1);
}
