// Console commands that ask the mountain, as authors type them.

type Appel = [commande: string, ...args: unknown[]];

const nus = (commandes: string): Appel[] => commandes.split(' ').map((c) => [c]);
const formes = (commande: string, mots: string): Appel[] =>
  mots.split(' ').map((mot) => [commande, mot]);

/** They leave the game as it was. */
export const APPELS_MONDE: Appel[] = [
  ...nus('calage bldgY poseSol manquants batiments enterres semesEnterres sommet surLaNeige'),
  ['detail', 0, 0],
  ...nus('emprises cheminees monticules montFond'),
  ['platEffet', 0.5, 0.6],
  ['foret', 'P16'],
  ...nus('jalons croix filets filet oriflammesPorte oriflammes drapeaux'),
  ['jalons', true],
  ['jalons', 'cata'],
  ['croix', 'essai'],
  ...nus('herbe sapinsCompte arbresVus'),
  ...nus('maillage solPreuve formes penteFine courbure cassure buttes'),
  ...nus('prefiltre lit torrent depots'),
  ...nus('pietinements effetsNeige glace sastrugi neigeCouleurs neigeUnie pisteGrain'),
  ...nus('tremplinNeige flocons neige nouveautes manches gerbe poudre mottes panaches congeres'),
  ...nus('avalLoin plaques fissures'),
  ['confettis', 'etat'],
  ['slide'],
  ...formes('slide', 'assise gaps hauteur pourquoi visee grind'),
  ...nus('viseeGrille kicker pumptrack'),
  ['kicker', true],
  ['pumptrack', 0.5, 100, 110],
];

/** They change what one sees, or where the sled is, but nothing that the player has earned. */
export const REGLAGES_MONDE: Appel[] = [
  ['jalons', { k: 8 }],
  ...formes('jalons', 'cout eteint'),
  ...formes('croix', 'ombres raz'),
  ['filet', { colonnes: 31 }],
  ['filet', 'voir'],
  ['pisteGrain', 'voir'],
  ...nus('oriflammeDevant drapSeul neigeObjets neigeMat lache'),
  ['drapTourne', 99],
  ['herbe', false],
  ['maillage', 768],
  ['prefiltre', { n: 9 }],
  ['neigeUnie', true],
  ['neigeMat', 0.75],
  ...formes('neigeMat', 'unique emissif damee'),
  ['pisteGrain', { on: true }],
  ...formes('tremplinNeige', 'rouge nu:sheen+givre cache montre remets'),
  ['flocons', { on: true }],
  ['manches', 3],
  ['gerbe', 'essai'],
  ['mottes', {}],
  ['panaches', 'essai', 0.5],
  ['confettis'],
  ['confettis', 'stop'],
  ['plaques', { on: true }],
  ['plaques', 'essai'],
  ['slide', 'voir'],
];
