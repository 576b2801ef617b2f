// Questions about what this mountain does without. An answer of 0 would read as "all is well".

const CUISSON = '🌑 pas de sonde : __M.ombresCuireTuiles() cuit les ombres sur les vrais modèles';

const ABSENTS = {
  imposteurPierre: "🪨 pas d'imposteur cuit : de loin, les pierres sont des formes simples",
  cascades: '🌑 ombres en cascade : ÉTEINTES (carte unique, __M.diagOmbre())',
  triCasteurs: '🌑 éteint : le décor proche projette, le reste non (__M.ombreProche())',
  lotOmbreRestants: "🌑 aucun reste : chaque objet posé projette ou non d'après sa hauteur",
  ombreSimule: '🌲 0 sapin dans la carte vivante : leurs ombres sont cuites (__M.ombresTuiles())',
  ombresManquent: CUISSON,
  silhouette: CUISSON,
  ombreContact: "⛔ éteint : l'ombre au pied des objets est cuite (__M.ciel(), __M.cielObjets())",
  brumeCombes: "🌫️ éteint : la brume suit l'altitude, pas le fond local",
  envCiel: '⛔ éteint : aucune matière ne reflète le ciel',
};

export const commandes = Object.fromEntries(
  Object.entries(ABSENTS).map(([nom, texte]) => [nom, () => texte]),
);
