// Saves what an editing page holds: one layer after the other, each to its own address. The game
// itself never saves, so nothing of it loads this file.
import type { objetPose, recObjet } from '../../etat/etat-objets';
import { edObjRec } from '../../world/objets/fichier-montagne';

/** What an editing page knows of an object beyond its record. */
export interface objetEdite extends recObjet {
  /** Identity of a seeded object; its changes are stored apart. */
  _genereId?: string;
  g?: unknown;
}

/** Records to store for the objects of a page: without stars, which have a file of their own. */
export function objetsAEnregistrer(objets: readonly objetEdite[]): (objetPose & { g?: unknown })[] {
  return objets
    .filter((o) => o.type !== 'etoile' && !o._genereId)
    .map((o) => {
      const { secteur, ...reste } = edObjRec(o);
      return { ...reste, ...(o.g !== undefined && { g: o.g }), ...(secteur && { secteur }) };
    });
}

/** Sends a body to be saved. Fails with the reason when the server doesn't confirm it. */
export async function posteSauvegarde(
  url: string,
  body: BodyInit,
  type = 'application/json',
): Promise<{ ok: true; [cle: string]: unknown }> {
  const reponse = await fetch(url, { method: 'POST', headers: { 'Content-Type': type }, body });
  const recu = await reponse.json().catch(() => null);
  const raison = recu?.err || recu?.erreur || 'Enregistrement refusé';
  if (!reponse.ok) throw new Error(`HTTP ${reponse.status} : ${raison}`);
  if (recu?.ok !== true) throw new Error(raison);
  return recu;
}

interface Couche {
  url: string;
  encode(): string;
  /** `inchange` is false when the layer was edited while it was being sent: it stays unsaved. */
  confirme(inchange: boolean): void;
  type?: string;
}

/** Saves one layer and says whether it is still as it was sent. */
export async function enregistreCouche({ url, encode, confirme, type }: Couche): Promise<boolean> {
  const envoye = encode();
  await posteSauvegarde(url, envoye, type);
  const inchange = encode() === envoye;
  confirme(inchange);
  return inchange;
}

interface Etape {
  nom: string;
  /** False when the layer couldn't be saved whole. */
  enregistre(nom: string): unknown;
}

interface Page {
  demandeNom(): string | null | undefined | Promise<string | null | undefined>;
  etapes: readonly Etape[];
  verrouille(on: boolean): void;
  annonce(echecs: readonly string[]): void;
}

/** The save button of an editing page: one save at a time, and a step that fails stops no other. */
export function creeEnregistrementEditeur({ demandeNom, etapes, verrouille, annonce }: Page) {
  let enCours = false;

  async function enregistre(nom: string): Promise<string[]> {
    const echecs: string[] = [];
    for (const etape of etapes) {
      try {
        if ((await etape.enregistre(nom)) === false) echecs.push(etape.nom);
      } catch (e) {
        console.warn('[enregistrement]', etape.nom, e);
        echecs.push(etape.nom);
      }
    }
    annonce(echecs);
    return echecs;
  }

  return {
    get enCours() {
      return enCours;
    },
    async lance(): Promise<{ occupe: true } | { annule: true } | { echecs: string[] }> {
      if (enCours) return { occupe: true };
      enCours = true;
      try {
        const nom = await demandeNom();
        if (!nom) return { annule: true };
        verrouille(true);
        return { echecs: await enregistre(nom) };
      } finally {
        enCours = false;
        verrouille(false);
      }
    },
  };
}
