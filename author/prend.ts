// What console commands accept. Each command says it beside its function, and the console refuses all
// else in one sentence: whoever asks wrongly must not take some other answer for his own.

/** One kind of argument: how a refusal names it, and which values are of it. */
export interface Genre {
  dit: string;
  va(v: unknown): boolean;
  /** The command can't do without it. */
  requis?: true;
}

/** One kind; or several in their order; or several ways to call, each a list of its own. */
type Prise = Genre | readonly Genre[] | readonly (readonly Genre[])[];

type Fonction = (...args: never[]) => unknown;
export type Commande = Fonction & { prend: Prise };
/** What a file gives to the console. Besides commands it may hold a list that one of them has left. */
export type Commandes = Record<string, Commande | readonly unknown[] | null>;

/** The function as a command that takes this and nothing else. */
export function prend<F extends Fonction>(quoi: Prise, f: F): F & { prend: Prise } {
  const commande = (...args: never[]): unknown => f(...args);
  return Object.assign(commande as F, { prend: quoi });
}

export const rien: readonly Genre[] = [];
export const oui: Genre = { dit: 'true ou false', va: (v) => typeof v === 'boolean' };
/** Whatever comes is of use: most often its truth. */
export const tout: Genre = { dit: 'une valeur quelconque', va: () => true };
/** Whatever else comes gives the same answer as no argument; the console then says what there is. */
export const autre: Genre = { dit: '', va: () => true };

const UN_NOMBRE = 'un nombre';
const enFrancais = (n: number): string => n.toLocaleString('fr-FR', { maximumFractionDigits: 3 });

/** A finite number within bounds that the command lives through. */
export function nombre(min = -1e6, max = 1e6, nom = UN_NOMBRE): Genre {
  const bornes = min === -1e6 && max === 1e6 ? '' : ` de ${enFrancais(min)} à ${enFrancais(max)}`;
  return {
    dit: nom + bornes,
    va: (v) => typeof v === 'number' && v >= min && v <= max,
  };
}

export function entier(min: number, max: number, nom = 'un nombre entier'): Genre {
  const genre = nombre(min, max, nom);
  return { dit: genre.dit, va: (v) => Number.isInteger(v) && genre.va(v) };
}

/** As in 0xff7a1a. */
export const COULEUR = entier(0, 0xffffff, 'une couleur');

/** One of these words, or of these numbers. */
export function mot(...mots: (string | number)[]): Genre {
  return {
    dit: mots.map((m) => (typeof m === 'string' ? `'${m}'` : m)).join(' ou '),
    va: (v) => mots.includes(v as string),
  };
}

/** A text of this form. */
export const texte = (nom: string, forme = /\S/): Genre => ({
  dit: nom,
  va: (v) => typeof v === 'string' && forme.test(v),
});

/** A part of a name, or a pattern for it. */
export const motif: Genre = {
  dit: 'une partie d’un nom',
  va(v) {
    try {
      return typeof v === 'string' && !!new RegExp(v);
    } catch {
      return false;
    }
  },
};

/** A record of some of these fields and no others. */
export function champs(genres: Readonly<Record<string, Genre>>): Genre {
  const noms = Object.entries(genres).map(([nom, { dit }]) => {
    if (dit === UN_NOMBRE) return nom;
    return dit.startsWith(`${nom} `) ? dit : `${nom}: ${dit}`;
  });
  return {
    dit: `{ ${noms.join(', ')} }`,
    va(v) {
      if (typeof v !== 'object' || v === null || Array.isArray(v)) return false;
      return (
        Object.entries(v).every(([cle, x]) => Object.hasOwn(genres, cle) && suit(genres[cle], x)) &&
        Object.entries(genres).every(([cle, { requis }]) => !requis || Object.hasOwn(v, cle))
      );
    },
  };
}

/** A record that may change these settings: each keeps its type. */
export function comme(reglages: object, cles = Object.keys(reglages)): Genre {
  const genre = (v: unknown): Genre => {
    if (typeof v === 'boolean') return oui;
    if (typeof v === 'number') return nombre();
    const meme = (w: unknown) => typeof w === typeof v && Array.isArray(w) === Array.isArray(v);
    return { dit: Array.isArray(v) ? 'une liste' : 'un texte', va: meme };
  };
  return champs(
    Object.fromEntries(cles.map((cle) => [cle, genre(reglages[cle as keyof typeof reglages])])),
  );
}

/** A record of numbers. */
export const doses = (...noms: string[]): Genre =>
  champs(Object.fromEntries(noms.map((nom) => [nom, nombre()])));

export const requis = (genre: Genre): Genre => ({ ...genre, requis: true });
export const soit = (...genres: Genre[]): Genre => ({
  dit: genres.map(({ dit }) => dit).join(' ou '),
  va: (v) => genres.some((g) => g.va(v)),
});

export const faux: Genre = { dit: 'false', va: (v) => v === false };
export const nul: Genre = { dit: 'null', va: (v) => v === null };
export const FONCTION: Genre = { dit: 'une fonction', va: (v) => typeof v === 'function' };
export const PAIRE: Genre = {
  dit: 'deux nombres [a, b]',
  va: (v) => Array.isArray(v) && v.length === 2 && v.every(Number.isFinite),
};
/** How strong a look is: a switch, or a strength, or both. */
export const DOSE = soit(oui, nombre(), champs({ actif: oui, intensite: nombre() }));

/** A place of the map, west to east and north to south. */
export const U = nombre(0, 1, 'u');
export const V = nombre(0, 1, 'v');
/** A place in metres from the summit. */
export const X = nombre(-2500, 2500, 'x');
export const Z = nombre(-2500, 2500, 'z');
export const RAYON = nombre(0, 7500, 'des mètres');
/** A named square of the map. */
export const REPERE = texte("un repère comme 'K7'", /^[a-t]([1-9]|1\d|20)$/i);

const suit = (genre: Genre, v: unknown): boolean => (v === undefined ? !genre.requis : genre.va(v));

/** All ways to call a command. */
function formes(prise: Prise): readonly (readonly Genre[])[] {
  if (!Array.isArray(prise)) return [[prise as Genre]];
  return Array.isArray(prise[0]) ? (prise as Genre[][]) : [prise as Genre[]];
}

/** One sentence that says what a command takes. */
export function ditCommande(nom: string, commande: unknown): string {
  const prise = (commande as Partial<Commande> | null)?.prend;
  if (!prise) return `« ${nom} » se lit, sans parenthèses.`;
  const toutes = formes(prise);
  const dites = toutes
    .filter((f) => f.length && !f.includes(autre))
    .map((f) => f.map(({ dit }) => dit).join(' puis '));
  if (!dites.length) return `« ${nom} » ne prend rien.`;
  if (toutes.some((f) => !f.some((g) => g.requis))) dites.push('rien');
  return `« ${nom} » prend ${dites.join(', ou ')}.`;
}

/** The command as the console calls it: what it can't use never reaches it. */
export function garde(nom: string, commande: Commande): Commande {
  const toutes = formes(commande.prend);
  const gardee = (...args: never[]): unknown => {
    const va = (f: readonly Genre[]): boolean =>
      args.every((v, i) => (f[i] ? suit(f[i], v) : v === undefined)) &&
      f.every((g, i) => i < args.length || !g.requis);
    const forme = toutes.find(va);
    if (!forme) return ditCommande(nom, commande);
    if (!args.length || !forme.includes(autre)) return commande(...args);
    console.warn(ditCommande(nom, commande));
    return commande();
  };
  return Object.assign(gardee, { prend: commande.prend });
}
