// Console commands that ask the mountain, as authors type them.

type Appel = [commande: string, ...args: unknown[]];

/**
 * Splits on each single space and wraps every word in its own tuple, so a command gets no
 * arguments at all: 'lit torrent depots' gives [['lit'], ['torrent'], ['depots']]. Order is kept
 * and repeats are not removed. Names must be parted by exactly one space, since a doubled one
 * would add a call whose command is an empty string. The result is a list of calls, so the tables
 * below have to spread it to stay flat.
 */
const nus = (commandes: string): Appel[] => commandes.split(' ').map((c) => [c]);
/**
 * Gives one call per word, each with that word as its single string argument: 'troncs' with 'essai
 * assise' becomes [['troncs', 'essai'], ['troncs', 'assise']]. Only spaces separate, so
 * 'nu:sheen+givre' reaches its command whole. The call without arguments is not included, which is
 * why ['slide'] has its own entry. A number, boolean or object can't pass through here, because
 * '3' would stay text; such calls, and those with several arguments, are written out as tuples,
 * like ['couloir', 'penalite', 3].
 */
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
  ...nus('collision sapin filetDef filetPasse troncs'),
  ['filetDef', 'essai', 45],
  ...formes('troncs', 'essai assise'),
  ...nus('portes pancarte couloir courses chronoCoup arrivee depart medailles temps carte'),
  ['couloir', 'penalite', 3],
  ['arrivee', 44_000],
  ['depart', 'aleas'],
  ['medailles', 'essai', 44_000, 'd0'],
  ['medailles', 'mes-temps'],
  ['avalanche', 'vise'],
  ...nus('avalanche abri chiens bois carve feuSon sonsChoc'),
  ...nus('traces tracesDecor rochers rocheNeige ruban'),
  ['rochers', 'ou'],
  ['tracesDecor', 'mesure'],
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
  ...formes('filetDef', 'creuse plat raz'),
  ['troncs', 'pousse'],
  ...formes('courses', 'voir cache orange bleu question ferme'),
  ['finCourse', 0, 42_000, 0],
  ['courses', 'ferme'],
  ['couloir', 'bip'],
  ['medailles', { argent: 4, bronze: 2 }],
  ...formes('avalanche', 'rencontre essai'),
  ['abri', 'mesure'],
  ['abri', { on: false }],
  ['chiens', 'essai'],
  ['bois', 'craque'],
  ...formes('carve', 'essai avant apres'),
  ...nus('choc traceImg traceV2'),
  ['choc', 0.5, true],
  ['rocheNeige', 'voir'],
];

/** They take the player elsewhere, as the map or a new descent does. */
export const VOYAGES_MONDE: Appel[] = [
  ['depart', 'compare', 1],
  ['depart', 'vers', 2],
  ['crDepose', 0],
];
