// What an author's page asks the local server to do: keep saves, journals, pictures, and what was
// placed or painted on the mountain. `REQUETES` names them all; no request ever names a path.
import { appendFileSync, existsSync, mkdirSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join, relative, sep } from 'node:path';
import { jsonEnLignes } from '../outils/ecriture';
import { remplace } from '../outils/fichiers.mjs';
import { plaquesLues } from '../terrain/neige/glace-facteur';

export interface Demande {
  corps: Buffer;
  params: URLSearchParams;
  /** The game folder. */
  racine: string;
}

export interface Requete {
  /** Largest body in bytes. Without it the request is a GET. */
  max?: number;
  /** Field of the answer that says why a request was refused: `err` if not given. */
  motif?: string;
  /** A list is answered as it stands, fields join `ok`. A refusal throws `Refus`. */
  repond(d: Demande): unknown;
}

/** The author reads `message` in the page. */
export class Refus extends Error {
  readonly statut: number;
  constructor(message: string, statut = 400) {
    super(message);
    this.statut = statut;
  }
}

export function exige(vrai: boolean, message: string): asserts vrai {
  if (!vrai) throw new Refus(message);
}

const KO = 1024;
export const MO = 1024 * KO;

type Champs = Record<string, unknown>;
const estChamps = (v: unknown): v is Champs =>
  typeof v === 'object' && v !== null && !Array.isArray(v);

function lisJson({ corps }: Pick<Demande, 'corps'>): unknown {
  try {
    return JSON.parse(corps.toString());
  } catch {
    throw new Refus('JSON illisible');
  }
}

export function lisChamps(d: Pick<Demande, 'corps'>): Champs {
  const doc = lisJson(d);
  exige(estChamps(doc), 'objet attendu');
  return doc;
}

/** A name that can only be a file's: no dot, no slash. */
function nomSur(nom: unknown): string {
  exige(typeof nom === 'string' && /^[A-Za-z0-9_-]{1,80}$/.test(nom), 'nom refusé');
  return nom;
}

/** `captures/` and `sauvegardes/` lie beside the game folder: the window must not serve them. */
const aCote = (racine: string, ...chemin: string[]): string => join(racine, '..', ...chemin);

/** Writes a file whole, and keeps what it held before in `sauvegardes/precedent/`. */
export function enregistre(racine: string, fichier: string, contenu: string | Uint8Array): void {
  if (existsSync(fichier)) {
    const avant = readFileSync(fichier);
    if (avant.equals(Buffer.from(contenu))) return;
    const chemin = relative(aCote(racine), fichier);
    remplace(aCote(racine, 'sauvegardes', 'precedent', chemin), avant);
  }
  remplace(fichier, contenu);
}

/** The bytes of a PNG that comes as a data URL. */
function png(url: unknown): Buffer {
  const debut = 'data:image/png;base64,';
  exige(typeof url === 'string' && url.startsWith(debut), 'image PNG attendue');
  const octets = Buffer.from(url.slice(debut.length), 'base64');
  exige(octets.subarray(0, 8).equals(Buffer.from('\x89PNG\r\n\x1a\n', 'latin1')), 'PNG illisible');
  return octets;
}

/** Counted names start again with each page: an older picture or recording of that name stays. */
function ecrisCapture(racine: string, nom: string, type: string, contenu: string | Uint8Array) {
  const chemin = (n: string): string => aCote(racine, 'captures', `${n}.${type}`);
  let libre = nom;
  if (/^(cap|rejeu)/.test(nom)) {
    for (let i = 2; existsSync(chemin(libre)); i++) libre = `${nom}-${i}`;
  }
  remplace(chemin(libre), contenu);
  return { nom: libre };
}

const partie = (racine: string): string => aCote(racine, 'sauvegardes', 'partie.json');

function partieSave(d: Demande): void {
  const cles = lisChamps(d);
  const bonnes = Object.entries(cles).every(
    ([cle, v]) => cle.startsWith('crivane.') && typeof v === 'string',
  );
  exige(bonnes, 'clés du jeu attendues');
  enregistre(d.racine, partie(d.racine), JSON.stringify(cles));
}

function partieGet({ racine }: Demande): object {
  const fichier = partie(racine);
  return { partie: existsSync(fichier) ? JSON.parse(readFileSync(fichier, 'utf8')) : null };
}

function log(d: Demande): void {
  const { nom, neuf, lignes } = lisChamps(d);
  exige(nom === 'journal', 'journal inconnu');
  exige(Array.isArray(lignes) && lignes.every((l) => typeof l === 'string'), 'lignes attendues');
  const fichier = aCote(d.racine, 'captures', 'journal.log');
  const texte = lignes.map((l) => `${l}\n`).join('');
  if (neuf === true) remplace(fichier, texte);
  else {
    mkdirSync(dirname(fichier), { recursive: true });
    appendFileSync(fichier, texte);
  }
}

function capture(d: Demande): object {
  const { nom, png: image } = lisChamps(d);
  return ecrisCapture(d.racine, nomSur(nom), 'png', png(image));
}

function rejeuSave(d: Demande): object {
  const { nom, doc } = lisChamps(d);
  exige(estChamps(doc), 'enregistrement attendu');
  return ecrisCapture(d.racine, nomSur(nom), 'json', JSON.stringify(doc));
}

function tracesDecorSave(d: Demande): void {
  const doc = lisChamps(d);
  const { descentes } = doc;
  exige(Array.isArray(descentes) && descentes.every(estChamps), 'liste de descentes attendue');
  exige(descentes.length <= 20, '20 descentes au plus');
  enregistre(d.racine, join(d.racine, 'edits', 'traces-decor.json'), jsonEnLignes(doc));
}

function glaceSave(d: Demande): void {
  const plaques = lisJson(d);
  exige(Array.isArray(plaques), 'liste de plaques attendue');
  const bonnes = plaquesLues(plaques);
  exige(bonnes.length === plaques.length, 'plaque hors de la montagne');
  const fichier = join(d.racine, 'assets', 'img', 'Relief', 'glace.json');
  enregistre(d.racine, fichier, jsonEnLignes(bonnes));
}

function glbList({ racine }: Demande): string[] {
  const dossier = join(racine, 'assets', 'models', 'custom');
  if (!existsSync(dossier)) return [];
  return readdirSync(dossier, { recursive: true, encoding: 'utf8' })
    .filter((f) => f.endsWith('.glb'))
    .map((f) => f.replaceAll(sep, '/'))
    .sort();
}

function estMontagne(fichier: string): boolean {
  try {
    const doc: unknown = JSON.parse(readFileSync(fichier, 'utf8'));
    return estChamps(doc) && Array.isArray(doc.objects);
  } catch {
    return false;
  }
}

function editorList({ racine }: Demande): string[] {
  const dossier = join(racine, 'edits');
  if (!existsSync(dossier)) return [];
  return readdirSync(dossier)
    .filter((f) => f.endsWith('.json') && estMontagne(join(dossier, f)))
    .sort();
}

function editorSave(d: Demande): object {
  const name = `${nomSur(d.params.get('name'))}.json`;
  const doc = lisChamps(d);
  const { objects } = doc;
  exige(Array.isArray(objects), 'liste d’objets attendue');
  const bons = objects.every(
    (o) => estChamps(o) && typeof o.t === 'string' && Number.isFinite(o.u) && Number.isFinite(o.v),
  );
  exige(bons, 'objet sans type ou sans place');
  const fichier = join(d.racine, 'edits', name);
  // Stars and tracks lie in the same folder: a mountain must not take their place.
  exige(!existsSync(fichier) || estMontagne(fichier), `${name} n’est pas une montagne`);
  enregistre(d.racine, fichier, jsonEnLignes(doc));
  return { name };
}

function rocheSave(d: Demande): void {
  const image = png(d.corps.toString());
  const carre = image.length >= 24 && image.readUInt32BE(16) === image.readUInt32BE(20);
  exige(carre, 'image carrée attendue');
  enregistre(d.racine, join(d.racine, 'assets', 'img', 'Relief', 'roche.png'), image);
}

/** By the address below `/api/`. */
export const REQUETES: Readonly<Record<string, Requete>> = {
  'partie-save': { max: 12 * MO, motif: 'erreur', repond: partieSave },
  'partie-get': { repond: partieGet },
  log: { max: 8 * MO, repond: log },
  capture: { max: 40 * MO, repond: capture },
  'rejeu-save': { max: 4 * MO, repond: rejeuSave },
  'traces-decor-save': { max: 4 * MO, repond: tracesDecorSave },
  'glace-save': { max: 64 * KO, repond: glaceSave },
  'glb-list': { repond: glbList },
  'editor-list': { repond: editorList },
  'editor-save': { max: 4 * MO, repond: editorSave },
  'roche-save': { max: 16 * MO, repond: rocheSave },
};
