// Pictures of a ride: node outils/lance.mjs tests/images/tour.ts [names of places]
import { ouvreJeu } from '../outils/page';
import { type ConsoleJeu, nouvellePartie } from '../outils/partie';

/** Metres from the summit, heading in degrees (0 looks toward +z), simulation steps ridden. */
const LIEUX: Record<string, [x: number, z: number, cap: number, pas: number]> = {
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

const choix = process.argv.slice(2);
const jeu = await ouvreJeu({ largeur: 1280, hauteur: 720 });
await nouvellePartie(jeu.page);
await jeu.page.waitForTimeout(3500);
for (const [nom, [x, z, cap, pas]] of Object.entries(LIEUX)) {
  if (choix.length && !choix.includes(nom)) continue;
  const etat = await jeu.page.evaluate(
    ([x, z, cap, pas]) => {
      const M = (globalThis as unknown as { __M: ConsoleJeu }).__M;
      M.tp(0.5 + x / 5000, 0.5 + z / 5000);
      M.setYaw(cap);
      M.setPump(pas ? 1 : null);
      M.step(pas);
      return M.state();
    },
    [x, z, cap, pas],
  );
  // The camera comes round behind the sled.
  await jeu.page.waitForTimeout(2500);
  console.log(await jeu.photo(`tour-${nom}`), JSON.stringify(etat).slice(0, 160));
}
console.log(jeu.plaintes.slice(0, 12));
await jeu.ferme();
