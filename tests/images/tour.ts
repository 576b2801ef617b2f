// Stills from all over the mountain.
//
//   npm run build
//   node outils/lance.mjs tests/images/tour.ts [places] [options]
//
// Places are names of the list below, `x,z,heading`, or parts of a piste's name as in film.ts; none
// takes the whole list. A place of the list is reached by a short ride.
//
//   --console "M.setPump(1)"   author commands, run when the sled stands at its place (M is __M)
//   --taille 640x360  --sans-hud  --nom essai/avant
//   --auteur          with all author commands, not only those of players' windows
//   --brut            rough edges, at half the cost of an image
//   --leger           the picture that a machine without a card gets
//
// Writes .cache/images/NAME-PLACE.png.
import { parseArgs } from 'node:util';
import { ecris, lieu, OPTIONS, ouvrePlateau } from '../outils/plateau';

/** Metres from the summit, heading in degrees (0 looks toward +z), images ridden. */
const LIEUX: Record<string, [x: number, z: number, cap: number, images: number]> = {
  sommet: [0, 0, 0, 0],
  zuvuriz: [0, 200, 0, 60],
  davoriz: [0, -900, 180, 120],
  vodar: [-1500, 0, -90, 90],
  vodivi: [2050, 0, 90, 60],
  pied: [0, 2380, 0, 0],
  'pied-vers-sommet': [60, 2300, 180, 0],
  travers: [700, 700, 135, 60],
  foret: [1100, 250, 75, 60],
  face: [-900, -900, -135, 60],
};

const { values: o, positionals } = parseArgs({ allowPositionals: true, options: OPTIONS });
const plateau = await ouvrePlateau(o);
for (const texte of positionals.length ? positionals : Object.keys(LIEUX)) {
  const l = lieu(LIEUX[texte]?.slice(0, 3).join() ?? texte);
  await plateau.pose(l, o.console);
  const { keyboard } = plateau.page;
  const images = LIEUX[texte]?.[3] ?? 0;
  if (images) await keyboard.down('ArrowUp');
  const { image, luge } = await plateau.photo(images + 1);
  if (images) await keyboard.up('ArrowUp');
  ecris(`${o.nom || 'tour'}-${LIEUX[texte] ? texte : l.nom}.png`, image, `${luge.kmh} km/h`);
}
await plateau.ferme();
