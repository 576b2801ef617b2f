// Baked shadows that an author's page has made. A whole set waits aside until its descriptor comes: a
// bake that is cut off half-way leaves the old set as it was.
import { existsSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import sharp from 'sharp';
import { remplace } from '../outils/fichiers.mjs';
import { type Demande, enregistre, exige, lisChamps, MO, type Requete } from './requetes';

const TUILES = 8;
const TUILE_PX = 2048;

const relief = (racine: string, ...chemin: string[]): string =>
  join(racine, 'assets', 'relief', ...chemin);
const dossier = (racine: string): string => relief(racine, 'img', 'Ombres');
const aCote = (racine: string): string => join(racine, '..', '.cache', 'ombres-auteur');
const json = (doc: object): string => `${JSON.stringify(doc)}\n`;

function entier(d: Demande, nom: string, min: number, max: number): number {
  const texte = d.params.get(nom) ?? '';
  exige(/^\d{1,4}$/.test(texte) && +texte >= min && +texte <= max, `${nom} refusé`);
  return +texte;
}

function png(corps: Buffer, n: number, channels: 1 | 3): Promise<Buffer> {
  const image = sharp(corps, { raw: { width: n, height: n, channels } });
  return (channels === 1 ? image.toColourspace('b-w') : image).png().toBuffer();
}

/** Moonlight alone, in a set that knows the sky: all of it is seen. */
function avecCiel(corps: Buffer): Buffer {
  const px = Buffer.alloc(3 * corps.length);
  corps.forEach((v, k) => {
    px[3 * k] = v;
    px[3 * k + 1] = 255;
  });
  return px;
}

/** One tile. With `lot` it belongs to a whole set, else it takes the place of the one that is shown. */
async function tuileSave(d: Demande): Promise<void> {
  const { corps, params, racine } = d;
  const x = entier(d, 'x', 0, TUILES - 1);
  const z = entier(d, 'y', 0, TUILES - 1);
  const n = entier(d, 'n', TUILE_PX, TUILE_PX);
  const c = entier(d, 'c', 1, 3) === 1 ? 1 : 3;
  exige(corps.length === n * n * c, 'taille inattendue');
  const nom = `ombres-${x}${z}.png`;
  if (params.has('lot')) {
    remplace(join(aCote(racine), nom), await png(corps, n, c));
    return;
  }
  const fichier = join(dossier(racine), 'ombres.json');
  exige(existsSync(fichier), 'aucune ombre cuite : cuire d’abord les 64 tuiles');
  const fiche = JSON.parse(readFileSync(fichier, 'utf8'));
  const plate = c === 1 && fiche.canaux === 2;
  const image = await (plate ? png(avecCiel(corps), n, 3) : png(corps, n, c));
  enregistre(racine, join(dossier(racine), nom), image);
  const formats = { ...fiche.formats, [`${x},${z}`]: 'png' };
  // A new date renews the address of every tile.
  enregistre(racine, fichier, json({ ...fiche, formats, v: Math.max(Date.now(), fiche.v + 1) }));
}

/** Ends a whole set: from now on the game shows it. */
function tuilesMeta(d: Demande): void {
  const fiche = lisChamps(d);
  exige(fiche.tuiles === TUILES && fiche.n === TUILE_PX, 'fiche refusée');
  const attente = aCote(d.racine);
  const noms = existsSync(attente) ? readdirSync(attente).filter((f) => f.endsWith('.png')) : [];
  exige(noms.length === TUILES ** 2, `${noms.length} tuiles sur ${TUILES ** 2}`);
  for (const nom of noms) {
    enregistre(d.racine, join(dossier(d.racine), nom), readFileSync(join(attente, nom)));
  }
  enregistre(d.racine, join(dossier(d.racine), 'ombres.json'), json(fiche));
  rmSync(attente, { recursive: true });
}

async function carteSave(d: Demande): Promise<object> {
  const { corps, params, racine } = d;
  const n = entier(d, 'n', 256, 4096);
  exige(corps.length === n * n, 'taille inattendue');
  const fiche = lisChamps({ corps: Buffer.from(params.get('meta') ?? '', 'base64') });
  exige(fiche.n === n, 'fiche refusée');
  const fichier = relief(racine, 'img', 'Relief', 'ombres-cuites');
  enregistre(racine, `${fichier}.png`, await png(corps, n, 1));
  enregistre(racine, `${fichier}.json`, json(fiche));
  return { octets: corps.length };
}

function cielSave(d: Demande): void {
  const { v, cles } = lisChamps(d);
  const bonnes =
    typeof cles === 'object' &&
    cles !== null &&
    Object.values(cles).every((t) => typeof t === 'string');
  exige(Number.isFinite(v) && bonnes, 'carte refusée');
  enregistre(d.racine, relief(d.racine, 'models', 'ciel-objets.json'), json({ v, cles }));
}

/** By the address below `/api/`. */
export const REQUETES_OMBRES: Readonly<Record<string, Requete>> = {
  'relief/ombres-tuile-save': { max: 12 * MO, repond: tuileSave },
  'relief/ombres-tuiles-meta': { max: MO / 16, repond: tuilesMeta },
  'relief/ombres-cuites-save': { max: 16 * MO, repond: carteSave },
  'relief/ciel-objets-save': { max: 60 * MO, repond: cielSave },
};
