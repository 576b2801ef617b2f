// Questions about what this mountain does without. An answer of 0 would read as "all is well".
import { type Commandes, prend, tout } from '../../prend';

const ABSENTS = {
  triCasteurs: '🌑 pas de tri : ce qui est hors de la vue ne projette pas (__M.ombreProche())',
  ombreContact: "⛔ éteint : l'ombre au pied des objets est cuite (__M.ciel(), __M.cielObjets())",
};

export const commandes: Commandes = Object.fromEntries(
  Object.entries(ABSENTS).map(([nom, texte]) => [nom, prend(tout, () => texte)]),
);
