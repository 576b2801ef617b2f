// Rides the four slopes and the five races and prints the times beside the medals, and whether a
// beginner who always brakes arrives too:
//   node outils/lance.mjs tests/pilote.ts [part of a name]

import type { Course } from '../atelier/courses';
import './outils/sans-page';

import { chargeMontagne, lisJson } from '../atelier/montagne';
import { medaille, medCle, medRef, medSeuils } from '../modes/progres/medailles';
import { ARR_R } from '../ride/glisse/parcours-luge';
import { POST_NOMS } from '../terrain/formes/versants';
import { nomPiste, type TracePiste } from '../world/pistes/pistes';
import { chargeDecor } from './outils/decor';
import { descend, type Ligne } from './outils/pilote';

/** Main piste of each slope, and distance of its start arch from the summit. */
const DESCENTES: [piste: string, arche: number][] = [
  ['Le Mur d’Zuvuriz', 180],
  ['Le Couloir du Corbeau', 200],
  ['La Grande Combe', 190],
  ['Les Bruyères', 170],
];

await chargeMontagne();
await chargeDecor();
const pistes = lisJson('pistes') as TracePiste[];
const courses = lisJson('courses') as Course[];

interface Epreuve {
  nom: string;
  cle: string;
  ligne: Ligne;
}
const epreuves: Epreuve[] = DESCENTES.map(([piste, arche], i) => {
  const points = pistes.find((p) => nomPiste(p) === piste)!;
  const sous = points.filter(([x, z]) => Math.hypot(x, z) > arche + 4);
  const r = Math.hypot(sous[0][0], sous[0][1]);
  const depart: [number, number] = [(sous[0][0] * arche) / r, (sous[0][1] * arche) / r];
  const ligne = { points: [depart, ...sous], anneau: ARR_R * 2500 };
  return { nom: POST_NOMS[i], cle: medCle('d', i), ligne };
});
for (const c of courses) {
  epreuves.push({ nom: c.nom, cle: medCle('c', c.nom), ligne: { points: c.chemins[0] } });
}

const s = (temps: number): string => temps.toFixed(1).padStart(5);
console.log('                  glide         pump          gold  silver bronze   km/h  off line');
for (const { nom, cle, ligne } of epreuves) {
  if (!nom.toLowerCase().includes((process.argv[2] ?? '').toLowerCase())) continue;
  const ref = medRef(cle);
  const seuils = medSeuils(ref)!;
  const note = (temps: number): string => (medaille(temps * 1000, ref) ?? '–').padEnd(6);
  const glisse = descend(ligne, 'glisseur');
  const p = descend(ligne, 'expert');
  const lent = descend(ligne, 'debutant');
  console.log(
    `${nom.padEnd(16)} ${s(glisse.temps)} ${note(glisse.temps)}  ${s(p.temps)} ${note(p.temps)} ` +
      ` ${s(seuils.or / 1000)} ${s(seuils.argent / 1000)} ${s(seuils.bronze / 1000)}   ${p.vitesse.toFixed(0)}` +
      `  ${p.ecart.toFixed(0)} m at ${p.ecartA}` +
      `  ${p.vols} flights, ${p.hauteur.toFixed(1)} m, ${p.enLAir.toFixed(1)} s in the air, ${p.pompes} pumps, slow ${p.lent.toFixed(0)} s` +
      `, beginner ${lent.temps.toFixed(0)} s, ${lent.ecart.toFixed(0)} m off line`,
  );
}
