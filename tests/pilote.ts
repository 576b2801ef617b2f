// Rides the four slopes and the five races, and prints the times beside the medals: of one who only
// steers, of a beginner who always brakes, and the gold time that a good rider asks for.
//   node outils/lance.mjs tests/pilote.ts [part of a name]
import './outils/sans-page';

import { chargeMontagne } from '../atelier/montagne';
import { medaille, medRef } from '../modes/progres/medailles';
import { manche, tempsOr } from './outils/bon-lugeur';
import { chargeDecor } from './outils/decor';
import { lisEpreuves } from './outils/epreuves';
import { descend } from './outils/pilote';

await chargeMontagne();
await chargeDecor({ avalanches: true });

const choix = (process.argv[2] ?? '').toLowerCase();
for (const epreuve of lisEpreuves()) {
  const { nom, cle, chemin: points, anneau } = epreuve;
  if (!nom.toLowerCase().includes(choix)) continue;
  const or = medRef(cle);
  const glisse = descend({ points, anneau }, 'glisseur').temps;
  const lent = descend({ points, anneau }, 'debutant');
  const manches = Array.from({ length: 12 }, (_, i) => manche(epreuve, i + 1));
  const temps = manches
    .sort((a, b) => a.temps - b.temps)
    .map((m) => m.temps.toFixed(1) + (m.ratees ? `(${m.ratees})` : ''));
  const [{ portes, pompes, kmh, dehors }] = manches;
  console.log(
    `${nom}: gold ${or / 1000} s, good rider's gold ${tempsOr(manches) / 1000} s
  rides with gates missed of ${portes}: ${temps.join(' ')}
  best: ${pompes} pumps, ${kmh.toFixed(0)} km/h, ${dehors.toFixed(1)} s outside the corridor
  glides ${glisse.toFixed(1)} s ${medaille(glisse * 1000, or) ?? 'without a medal'}, beginner ${lent.temps.toFixed(0)} s, ${lent.ecart.toFixed(0)} m off line`,
  );
}
