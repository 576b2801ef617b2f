// What a placed object is. Its model's name says it, so that a new chalet is a chalet everywhere at
// once; a model whose name says too little or too much gets a row of its own. Ask here rather than
// read a name elsewhere: a barrel is no "barre", and a "chute" holds no hut.

export interface Genre {
  /** Building: trees keep away from it. */
  batiment?: boolean;
  /** Someone lives there: smoke, a dog, a roof to slide on. */
  habite?: boolean;
  /** Lit windows. */
  eclaire?: boolean;
  /** Full volume: the sled hits the box measured on the model … */
  solide?: boolean;
  /** … or the circle measured on it. All else is a circle of one size. */
  rond?: boolean;
  /** Nothing to run into: one rides through or over it. */
  libre?: boolean;
  /** Stone: sparks under the runners. */
  pierre?: boolean;
  /** What a hit sounds like; like stone when nothing is said. */
  son?: 'sapin' | 'rocher' | 'maison';
  /** Wood that cracks in the cold, deep or high. */
  craque?: 'grave' | 'aigu';
  /** A character sits on it. */
  siege?: boolean;
  rail?: boolean;
  tremplin?: boolean;
  tronc?: boolean;
  tour?: boolean;
  haie?: boolean;
  filet?: boolean;
  rocher?: boolean;
  falaise?: boolean;
  statue?: boolean;
  lampe?: boolean;
  /** Planks of a path, which lie on the slope. */
  chemin?: boolean;
  oriflamme?: boolean;
  manche?: boolean;
  dameuse?: boolean;
  nuage?: boolean;
}

const PIERRE: Genre = { pierre: true, son: 'rocher' };
const ROCHER: Genre = { ...PIERRE, rocher: true, solide: true, rond: true };
const HABITATION: Genre = {
  batiment: true,
  habite: true,
  eclaire: true,
  son: 'maison',
  craque: 'grave',
};
const MAISON: Genre = { ...HABITATION, solide: true };

/** Whole answer for single types, before any word of their name. Models are `glb:` and their path. */
const TYPES: Readonly<Record<string, Genre>> = {
  rock: PIERRE,
  villagelight: { libre: true },
  'glb:roche.glb': { ...PIERRE, solide: true },
  'glb:Carriere-paroi-building.glb': { ...PIERRE, solide: true },
  'glb:tour.glb': { tour: true, rond: true, eclaire: true },
  'glb:tronc.glb': { tronc: true, craque: 'aigu' },
};

/**
 * What each word of a name says, singular or plural, in small letters without accents. Several
 * words add up; where they disagree, the upper row holds.
 */
const MOTS: Readonly<Record<string, Genre>> = {
  bird: { batiment: false, habite: false, eclaire: false, solide: false, craque: undefined },
  // Abandoned.
  'alpage batiment': { habite: false, eclaire: false },

  rail: { rail: true },
  barre: { rail: true },
  slide: { rail: true },
  kicker: { tremplin: true },
  tremplin: { tremplin: true },
  pumptrack: { tremplin: true },

  sapin: { son: 'sapin' },
  arbre: { son: 'sapin' },
  tree: { son: 'sapin' },
  buisson: { son: 'sapin' },
  arbuste: { rond: true, son: 'sapin' },
  haie: { haie: true, rond: true, son: 'sapin' },

  rocher: ROCHER,
  'rock stylized': ROCHER,
  rock: { ...PIERRE, rond: true },
  roche: PIERRE,
  pierre: PIERRE,
  glace: PIERRE,
  glacier: PIERRE,
  amas: PIERRE,
  falaise: { ...PIERRE, falaise: true },

  chalet: MAISON,
  house: MAISON,
  batiment: MAISON,
  hut: HABITATION,
  shack: HABITATION,
  moulin: HABITATION,
  igloo: { ...HABITATION, craque: undefined },
  maison: { batiment: true, solide: true, son: 'maison' },
  building: { batiment: true, solide: true },
  chapelle: { eclaire: true },
  observatoire: { eclaire: true },
  cabane: { son: 'maison', craque: 'grave' },
  grange: { son: 'maison', craque: 'grave' },

  muret: { solide: true },
  mur: { ...PIERRE, solide: true },
  filet: { filet: true, solide: true },
  'tas de bois': { solide: true, craque: 'aigu' },
  'log wood': { craque: 'aigu' },
  buche: { craque: 'aigu' },
  tronc: { craque: 'aigu' },
  banc: { siege: true, craque: 'aigu' },
  bench: { siege: true },
  table: { siege: true },
  attention: { rond: true },
  statue: { statue: true },

  'lamp post': { lampe: true },
  lamppost: { lampe: true },
  streetlamp: { lampe: true },
  lampadaire: { lampe: true },
  reverbere: { lampe: true },

  arche: { libre: true, craque: 'aigu' },
  'wood path': { chemin: true, libre: true },
  nuage: { nuage: true, libre: true },
  luciole: { libre: true },
  // Start flags mark the edges of a gate, which is free from one to the other.
  plume: { oriflamme: true, libre: true },
  oriflamme: { oriflamme: true, libre: true },
  'manche a air': { manche: true },
  dameuse: { dameuse: true },
};

const REGLES = Object.entries(MOTS)
  .map(([mot, genre]) => ({ cherche: new RegExp(` ${mot}s? `), genre }))
  .reverse();

/** Words of a name between blanks: `glb:Chalets/Chalet-02.glb` is " chalets chalet ". */
function motsDe(type: string): string {
  const nom = type
    .replace(/^glb:|\.glb$/gi, '')
    .normalize('NFD')
    .replace(/\p{M}/gu, '');
  return ` ${(nom.match(/[A-Z]?[a-z]+|[A-Z]+/g) ?? []).join(' ').toLowerCase()} `;
}

function devine(type: string): Genre {
  const mots = motsDe(type);
  const genre: Genre = {};
  for (const regle of REGLES) if (regle.cherche.test(mots)) Object.assign(genre, regle.genre);
  // What is ridden on, or levels the ground, is measured on a model.
  if (!/^glb:/.test(type)) genre.rail = genre.tremplin = genre.batiment = false;
  return genre;
}

const RIEN: Readonly<Genre> = {};
const connus = new Map<string, Readonly<Genre>>(Object.entries(TYPES));

/** What an object of this type is; also answers for the path of a model. */
export function genre(type: unknown): Readonly<Genre> {
  if (typeof type !== 'string') return RIEN;
  let connu = connus.get(type);
  if (!connu) {
    connu = devine(type);
    connus.set(type, connu);
  }
  return connu;
}
