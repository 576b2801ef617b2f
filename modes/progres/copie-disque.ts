// On the author's machine the whole store is copied to the disk, and an emptied store is filled again
// from there: clearing the browser's data then costs no game. A player's page never asks for either.
import { muet } from '../../commun/muet';
import { CLE_PARTIES, litParties, type Stockage } from './sauvegarde-locale';
import { estTable } from './temps';

const PREFIXE = 'crivane.';

/** Without any of these the store holds no progress. */
const TEMOINS = ['crivane.bestTimes', 'crivane.medailles', CLE_PARTIES];

/** In the window's own store: a copy has been put back, and the page reloaded for it. */
const CLE_FILET = 'crivane.filet';

/** The same copy again within this time isn't worth a request. */
const REPETITION_MS = 2000;

type Copie = Record<string, string>;
type Site = 'écriture' | 'restauration';

export interface ReponseCopie {
  ok: boolean;
  /** False where there is no disk to copy to. */
  local?: boolean;
  /** There was nothing to copy. */
  vide?: boolean;
  /** The disk holds this very copy. */
  identique?: boolean;
  /** There is progress already: the copy stays where it is. */
  ignoree?: boolean;
  restauree?: boolean;
  /** Number of keys copied. */
  cles?: number;
  erreur?: string;
}

interface Options {
  estLocal(): boolean;
  stockage(): Storage;
  /** Lasts as long as the window. */
  session(): Pick<Storage, 'getItem' | 'setItem'>;
  recharge(): void;
  requete?: typeof fetch;
  horloge?: () => number;
  /** Tells the player of a failure. */
  signale?: (e: unknown, site: Site) => void;
  delai?: number;
}

export interface SauvegardeDisque {
  etat(): { statut: string; erreur: string | null; cles: number; derniereConfirmation?: number };
  sauve(): Promise<ReponseCopie>;
  /** The server's answer, or `local: false`. Rejects when there is none. */
  lis(): Promise<Record<string, unknown>>;
  restaure(): Promise<ReponseCopie>;
}

/** Everything of the game in a store. */
export function collectePartie(stockage: Pick<Storage, 'length' | 'key' | 'getItem'>): Copie {
  const copie: Copie = {};
  for (let i = 0; i < stockage.length; i++) {
    const cle = stockage.key(i);
    if (cle?.startsWith(PREFIXE)) copie[cle] = stockage.getItem(cle) ?? '';
  }
  return copie;
}

/** The copy itself when all of it can go into the store; throws otherwise. */
export function verifiePartie(copie: unknown): Copie {
  if (!estTable(copie)) throw new Error('Copie locale illisible');
  const saine = Object.entries(copie).every(
    ([cle, v]) => cle.startsWith(PREFIXE) && typeof v === 'string',
  );
  if (!saine) throw new Error('Contenu de la copie locale invalide');
  const textes = copie as Copie;
  litParties({ getItem: (cle) => textes[cle] ?? null });
  return textes;
}

const texteErreur = (e: unknown): string => (e instanceof Error ? e.message : String(e));

export function creeSauvegardeDisque(options: Options): SauvegardeDisque {
  const { estLocal, stockage, session, recharge, signale } = options;
  const requete = options.requete ?? ((...args) => fetch(...args));
  const horloge = options.horloge ?? Date.now;
  const delai = options.delai ?? 10_000;

  const etat: ReturnType<SauvegardeDisque['etat']> = {
    statut: 'non demandée',
    erreur: null,
    cles: 0,
  };
  const signales = new Set<Site>();
  let enCours: Promise<ReponseCopie> | null = null;
  let encore = false;
  let confirmee = { texte: '', quand: Number.NEGATIVE_INFINITY };

  async function lireReponse(url: string, envoi: RequestInit = {}) {
    const reponse = await requete(url, { ...envoi, signal: AbortSignal.timeout(delai) });
    if (!reponse.ok) throw new Error(`Copie locale : HTTP ${reponse.status}`);
    const lu = (await reponse.json()) as Record<string, unknown> | null;
    if (lu?.ok !== true) throw new Error(String(lu?.erreur || 'Copie locale non confirmée'));
    return lu;
  }

  function echec(e: unknown, site: Site): ReponseCopie {
    muet(e, `copie:${site}`);
    const erreur = texteErreur(e);
    Object.assign(etat, { statut: 'échec', erreur });
    if (!signales.has(site)) {
      signales.add(site);
      try {
        signale?.(e, site);
      } catch (panne) {
        muet(panne, 'copie:signale');
      }
    }
    return { ok: false, erreur };
  }

  async function passe(): Promise<ReponseCopie> {
    try {
      const copie = collectePartie(stockage());
      const cles = Object.keys(copie).length;
      if (cles === 0) return { ok: false, vide: true };
      const texte = JSON.stringify(copie);
      const recente = horloge() - confirmee.quand < REPETITION_MS;
      if (recente && texte === confirmee.texte) return { ok: true, identique: true };
      Object.assign(etat, { statut: 'en cours', cles });
      await lireReponse('./api/partie-save', {
        method: 'POST',
        headers: { 'Content-Type': 'application/json' },
        body: texte,
      });
      confirmee = { texte, quand: horloge() };
      const derniereConfirmation = confirmee.quand;
      Object.assign(etat, { statut: 'enregistrée', erreur: null, derniereConfirmation });
      signales.delete('écriture');
      return { ok: true, cles };
    } catch (e) {
      return echec(e, 'écriture');
    }
  }

  /** What is asked for during a pass is in the next one. */
  async function passes(): Promise<ReponseCopie> {
    let reponse: ReponseCopie;
    do {
      encore = false;
      reponse = await passe();
    } while (encore && !reponse.vide);
    return reponse;
  }

  function aRestaurer(): boolean {
    const magasin = stockage();
    return session().getItem(CLE_FILET) !== '1' && !TEMOINS.some((cle) => magasin.getItem(cle));
  }

  function ecrit(copie: Copie): void {
    const magasin: Stockage = stockage();
    const avant = Object.keys(copie).map((cle) => [cle, magasin.getItem(cle)] as const);
    try {
      for (const [cle, texte] of Object.entries(copie)) magasin.setItem(cle, texte);
      session().setItem(CLE_FILET, '1');
    } catch (e) {
      for (const [cle, texte] of avant) {
        try {
          if (texte === null) magasin.removeItem(cle);
          else magasin.setItem(cle, texte);
        } catch (panne) {
          muet(panne, 'copie:retour');
        }
      }
      throw e;
    }
  }

  return {
    etat: () => ({ ...etat }),
    async sauve() {
      if (!estLocal()) return { ok: false, local: false };
      if (enCours) {
        encore = true;
        return enCours;
      }
      enCours = Promise.resolve()
        .then(passes)
        .finally(() => {
          enCours = null;
        });
      return enCours;
    },
    async lis() {
      return estLocal() ? lireReponse('./api/partie-get') : { ok: false, local: false };
    },
    async restaure() {
      if (!estLocal()) return { ok: false, local: false };
      try {
        if (!aRestaurer()) return { ok: true, ignoree: true };
        const { partie } = await lireReponse('./api/partie-get');
        const copie = partie === null ? {} : verifiePartie(partie);
        const cles = Object.keys(copie).length;
        if (cles === 0) return { ok: true, vide: true };
        // A game may have begun while the answer was on its way.
        if (!aRestaurer()) return { ok: true, ignoree: true };
        ecrit(copie);
        recharge();
        return { ok: true, restauree: true, cles };
      } catch (e) {
        return echec(e, 'restauration');
      }
    },
  };
}
