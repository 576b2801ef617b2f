// What people changed by hand on seeded objects: this fir moved, that pole gone. The seeding stays
// the source of truth. Only the changes are kept, under an identity that each object gets from its
// own place, and they are applied each time that its family is seeded.
import { enCarte, wX, wZ } from '../../commun/coordonnees';

export const reglages = {
  /** An editing page names every object; play names them only when the edit file changes some. */
  NOMME_TOUT: false,
};

/** One change, as the edit file stores it under `objetsGeneres`. */
export interface ecartGenere {
  id: string;
  /** Family of the object. */
  f: string;
  /** New place, per axis. */
  u?: number;
  v?: number;
  /** Factor on the seeded size. */
  s?: number;
  /** New heading. */
  r?: number;
  /** Metres deeper in the snow. */
  k?: number;
  /** Deleted. */
  d?: 1;
  /** Names one object; older records name all that share a place. */
  n?: 1;
}

/** A seeded object: any of these fields, and whatever else its feature needs. */
export interface objetGenere {
  u?: number;
  v?: number;
  /** Metres from the summit, for those that carry no u and v. */
  x?: number;
  z?: number;
  h?: number;
  rotY?: number;
  echelle?: number;
  sink?: number;
  /** What names the object best, where its seeding knows it. */
  _genereSource?: string;
  _genereFamille?: string;
}

/** Where an object stands and how large it is before anyone changed it. */
export interface baseGeneree {
  u: number;
  v: number;
  rotY: number;
  h?: number;
  echelle: number;
  sink: number;
}

/** An object as an editing page shows it. */
export interface etatGenere {
  u: number;
  v: number;
  scale: number;
  rotY: number;
  sink: number;
  supprime: boolean;
}

interface Fiche {
  id: string;
  base: baseGeneree;
}

const ecarts = new Map<string, ecartGenere>();
/** Kept beside the objects, so that copies and files don't carry it. */
const fiches = new WeakMap<objetGenere, Fiche>();

const fini = (x: unknown): x is number => typeof x === 'number' && Number.isFinite(x);

function ecartLu(o: Partial<Record<keyof ecartGenere, unknown>> | null): ecartGenere | null {
  if (typeof o?.id !== 'string' || !o.id) return null;
  const { id, f, u, v, s, r, k, d, n } = o;
  return {
    id,
    f: typeof f === 'string' && f ? f : id.split(':')[0],
    ...(fini(u) && { u }),
    ...(fini(v) && { v }),
    ...(fini(s) && s > 0 && { s }),
    ...(fini(r) && { r }),
    ...(fini(k) && { k }),
    ...(!!d && { d: 1 }),
    ...(!!n && { n: 1 }),
  };
}

/** Replaces all changes by those of an edit file; returns how many there are. */
export function objetsGeneresInjecte(liste: unknown): number {
  ecarts.clear();
  for (const o of Array.isArray(liste) ? liste : []) {
    const ecart = ecartLu(o);
    if (ecart) ecarts.set(ecart.id, ecart);
  }
  return ecarts.size;
}

function propre(valeur: unknown): string {
  return String(valeur ?? '')
    .replace(/[^\w.-]+/g, '_')
    .slice(0, 48);
}

/** Address of an object by what it is and where: its rank in a list changes with every filter. */
function _clePlacement(p: objetGenere): string {
  if (p._genereSource) return propre(p._genereSource);
  const { piste, nom, pi, cote, index, porte, s } = p as Record<string, unknown>;
  const nombre = (x: number | undefined, decimales: number) =>
    fini(x) ? x.toFixed(decimales) : undefined;
  return [
    piste ?? nom ?? pi,
    cote,
    index ?? porte,
    s,
    nombre(p.u, 5) ?? nombre(p.x, 2),
    nombre(p.v, 5) ?? nombre(p.z, 2),
    nombre(p.h, 3),
    nombre(p.rotY, 3),
  ]
    .map(propre)
    .join(':');
}

function _base({ u, v, x, z, rotY = 0, h, echelle = 1, sink = 0 }: objetGenere): baseGeneree {
  const place = (m: number | undefined): number => (m === undefined ? 0.5 : enCarte(m));
  return { u: u ?? place(x), v: v ?? place(z), rotY, h, echelle, sink };
}

/** Whether seeded objects need names: 60,000 trees take half a second. */
export function objetsGeneresSuivis(): boolean {
  return reglages.NOMME_TOUT || ecarts.size > 0;
}

/**
 * Names the objects of a family that have no name yet. Do it before filters move or thin them: an
 * object must keep its name whatever happens to its neighbours.
 */
export function identifieObjetsGeneres<T extends objetGenere>(
  famille: string,
  liste: T[],
  cle: (p: T, i: number) => string = _clePlacement,
): T[] {
  const jumeaux = new Map<string, number>();
  for (const [i, p] of liste.entries()) {
    p._genereFamille = famille;
    if (fiches.has(p)) continue;
    const racine = `${famille}:${cle(p, i)}`;
    const rang = (jumeaux.get(racine) ?? 0) + 1;
    jumeaux.set(racine, rang);
    fiches.set(p, { id: rang > 1 ? `${racine}#${rang}` : racine, base: _base(p) });
  }
  return liste;
}

/** Gives records that name several objects to the one, or the ones, that they meant. */
function _migreJumeaux(liste: readonly objetGenere[]): void {
  const groupes = new Map<string, Fiche[]>();
  for (const p of liste) {
    const fiche = fiches.get(p)!;
    const racine = fiche.id.replace(/#\d+$/, '');
    const groupe = groupes.get(racine);
    if (groupe) groupe.push(fiche);
    else groupes.set(racine, [fiche]);
  }
  for (const [racine, groupe] of groupes) {
    const ecart = ecarts.get(racine);
    if (!ecart || ecart.n || groupe.length < 2) continue;
    const donne = (id: string): void => {
      if (id === racine || !ecarts.has(id)) ecarts.set(id, { ...ecart, id, n: 1 });
    };
    if (ecart.d) {
      for (const { id } of groupe) donne(id);
    } else if (ecart.u !== undefined || ecart.v !== undefined) {
      const loin = ({ base: { u, v } }: Fiche): number =>
        Math.hypot((ecart.u ?? u) - u, (ecart.v ?? v) - v);
      const vise = groupe.reduce((a, b) => (loin(b) < loin(a) ? b : a));
      ecarts.delete(racine);
      donne(vise.id);
    } else donne(racine);
  }
}

export interface OptionsGeneres<T> {
  cle?: (p: T, i: number) => string;
  /** Field that holds the size. */
  taille?: 'echelle' | 'h';
  /** Takes objects as they are now for the seeded ones: filters have moved them meanwhile. */
  baseActuelle?: boolean;
}

/** Applies the changes to a family; returns the objects that are left. */
export function appliqueObjetsGeneres<T extends objetGenere>(
  famille: string,
  liste: T[],
  { cle, taille = 'echelle', baseActuelle = false }: OptionsGeneres<T> = {},
): T[] {
  if (!objetsGeneresSuivis()) return [...liste];
  identifieObjetsGeneres(famille, liste, cle);
  if (baseActuelle) for (const p of liste) fiches.get(p)!.base = _base(p);
  _migreJumeaux(liste);
  return liste.filter((p) => {
    const { id, base } = fiches.get(p)!;
    const ecart = ecarts.get(id);
    if (ecart?.d) return false;
    if (ecart) deplace(p, base, ecart, taille);
    return true;
  });
}

function deplace(
  p: objetGenere,
  base: baseGeneree,
  { u, v, s, r, k }: ecartGenere,
  taille: 'echelle' | 'h',
): void {
  // An axis that nobody moved keeps its metres to the bit: geometry hangs on them.
  if (u !== undefined) {
    if (p.u !== undefined) p.u = u;
    else if (p.x !== undefined) p.x = wX(u);
  }
  if (v !== undefined) {
    if (p.v !== undefined) p.v = v;
    else if (p.z !== undefined) p.z = wZ(v);
  }
  if (r !== undefined) p.rotY = r;
  if (k !== undefined) p.sink = base.sink + k;
  if (s === undefined) return;
  if (taille === 'echelle') p.echelle = base.echelle * s;
  else if (base.h !== undefined) p.h = base.h * s;
}

/** Keeps the difference between an edited object and its seeded state. */
export function objetGenereModifie(
  id: string | undefined,
  famille: string,
  etat: Partial<etatGenere> | null | undefined,
  base: baseGeneree | null | undefined,
): boolean {
  if (!id || !etat || !base) return false;
  const { u = 0, v = 0, scale = 0, rotY = 0, sink = 0, supprime } = etat;
  const change: Partial<ecartGenere> = {
    ...(Math.abs(u - base.u) >= 1e-7 && { u }),
    ...(Math.abs(v - base.v) >= 1e-7 && { v }),
    ...(scale !== 1 && { s: scale }),
    ...(rotY !== base.rotY && { r: rotY }),
    ...(sink !== 0 && { k: sink }),
    ...(supprime && { d: 1 }),
  };
  if (Object.keys(change).length) ecarts.set(id, { id, f: famille, ...change, n: 1 });
  else ecarts.delete(id);
  return true;
}

/** Deletes one seeded object, or brings it back with what else was changed on it. */
export function objetGenereSupprime(id: string, famille: string, supprime = true): void {
  const { d: _d, n: _n, ...reste } = ecarts.get(id) ?? { id, f: famille };
  if (supprime) ecarts.set(id, { ...reste, d: 1, n: 1 });
  else if (Object.keys(reste).length > 2) ecarts.set(id, { ...reste, n: 1 });
  else ecarts.delete(id);
}

/** Copies of all changes, in the order in which the edit file holds them. */
export function objetsGeneresListe(): ecartGenere[] {
  return [...ecarts.values()].map((e) => ({ ...e })).sort((a, b) => (a.id < b.id ? -1 : 1));
}
export const objetsGeneresEncode = objetsGeneresListe;

export function objetGenereEdition(id: string): ecartGenere | null {
  const ecart = ecarts.get(id);
  return ecart ? { ...ecart } : null;
}

export function objetGenereBase(p: objetGenere): baseGeneree | null {
  const fiche = fiches.get(p);
  return fiche ? { ...fiche.base } : null;
}

/** Name and present state of an object, for the page that edits it. */
export function objetGenereEtat(p: objetGenere): (etatGenere & { id: string }) | null {
  const fiche = fiches.get(p);
  if (!fiche) return null;
  const { id, base } = fiche;
  const { u = base.u, v = base.v, r = base.rotY, s = 1, k = 0 } = ecarts.get(id) ?? {};
  return { id, u, v, scale: s, rotY: r, sink: k, supprime: !!ecarts.get(id)?.d };
}
