// Moves between the buttons of the pause menu: a wide button makes a row of its own, small ones
// next to each other share one.

/** Rows of button indices; `petits[i]` says that button i is a small one. */
export function rangs(petits: readonly boolean[]): number[][] {
  const lignes: number[][] = [];
  petits.forEach((petit, i) => {
    if (petit && petits[i - 1]) lignes[lignes.length - 1].push(i);
    else lignes.push([i]);
  });
  return lignes;
}

/** Button reached one row up (-1) or down (1), wrapping; the column is kept where there is one. */
export function rangVoisin(lignes: readonly number[][], sel: number, d: number): number {
  if (lignes.length === 0) return sel;
  const r = Math.max(0, rangDe(lignes, sel));
  const col = Math.max(0, lignes[r].indexOf(sel));
  const ligne = lignes[(r + d + lignes.length) % lignes.length];
  return ligne[Math.min(col, ligne.length - 1)];
}

/** Neighbour in the same row, wrapping; -1 when the button is alone in it. */
export function colonneVoisine(lignes: readonly number[][], sel: number, d: number): number {
  const ligne = lignes[rangDe(lignes, sel)] ?? [];
  if (ligne.length < 2) return -1;
  return ligne[(ligne.indexOf(sel) + d + ligne.length) % ligne.length];
}

function rangDe(lignes: readonly number[][], sel: number): number {
  return lignes.findIndex((ligne) => ligne.includes(sel));
}
