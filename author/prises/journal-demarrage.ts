// The first images of a game are the likeliest to stutter: how long each took, and what the renderer
// made meanwhile. Its counters tell the same on every machine. The report comes by itself.
import type { Light, Object3D, WebGLProgram } from 'three';
import { introReste } from '../../camera/camera-suivi';
import { arrondi } from '../../commun/calcul';
import { muet } from '../../commun/muet';
import { etatVue } from '../../etat/etat-vue';
import { otEtat } from '../../render/ombres-cuites/ombres-tuiles';
import { etatLancement } from '../../ui/ecrans/lancement';
import { type Commandes, prend, rien } from '../prend';

/**
 * Once a start has this many images, the journal reports and stops noting until the next one.
 */
const IMAGES = 240;
/** So many programs in one image are a stutter whose cause is wanted. */
const RAFALE = 3;

/**
 * The names serve three times: as keys of the counts, as fields of an image and as the order of
 * words in the report.
 */
const COMPTEURS = ['programmes', 'textures', 'geometries'] as const;
type Comptes = Record<(typeof COMPTEURS)[number], number>;
type Programme = Pick<WebGLProgram, 'name' | 'cacheKey'>;

/**
 * The counts are what this one image added, not totals. The last three fields are filled only when
 * an image reaches RAFALE new programs.
 */
export interface ImageDemarrage extends Comptes {
  i: number;
  ms: number;
  /** What the baked shadows did. */
  tuiles: string;
  intro: number;
  nouveaux?: string[];
  cles?: { matiere: string; differences: string[] }[];
  lumieres_apres?: string[];
}

/**
 * Empty as long as there is no renderer, so that the journal can take its first count while this
 * module loads.
 */
const programmes = (): Programme[] => (etatVue.renderer?.info.programs as Programme[] | null) ?? [];

/**
 * Totals at this moment; `note` subtracts two of them to get what one image made.
 */
function compte(): Comptes {
  const { textures = 0, geometries = 0 } = etatVue.renderer?.info.memory ?? {};
  return { programmes: programmes().length, textures, geometries };
}

/** What made programs from rank `neufs` on differ from the older ones of their names. */
export function clesChangees(tous: readonly Programme[], neufs: number) {
  // Takes the list to grow at its end: ranks below `neufs` are the older programs, the rest are
  // new.
  const trouvees: NonNullable<ImageDemarrage['cles']> = [];
  for (const { name, cacheKey } of tous.slice(neufs)) {
    // An older one with the very same key would explain nothing, so the search goes on to one
    // whose key differs.
    const ancien = tous.slice(0, neufs).find((p) => p.name === name && p.cacheKey !== cacheKey);
    // A first program of its name has nothing to be compared with, and after three entries the
    // others are passed over.
    if (!ancien || trouvees.length === RAFALE) continue;
    const [avant, apres] = [ancien, { cacheKey }].map((p) => String(p.cacheKey).split(','));
    // Keys are compared part by part up to the longer one, so a missing part shows as `undefined`.
    // Equal parts give false and are filtered out. One inserted part shifts all that follow, hence
    // the cut at 12 differences.
    const differences = Array.from(
      { length: Math.max(avant.length, apres.length) },
      (_, k) => avant[k] !== apres[k] && `${k}: ${avant[k]} -> ${apres[k]}`,
    ).filter((d) => d !== false);
    trouvees.push({ matiere: name || '?', differences: differences.slice(0, 12) });
  }
  return trouvees;
}

/**
 * The path to the light goes upwards from its parent and ends after four names.
 */
function decritLumiere(lumiere: Light): string {
  const parents: string[] = [];
  for (let p: Object3D | null = lumiere.parent; p && parents.length < 4; p = p.parent) {
    parents.push(p.name || p.type);
  }
  // getWorldPosition writes into the vector it is given: without the clone, reading the light
  // would move it.
  const { x, y, z } = lumiere.getWorldPosition(lumiere.position.clone());
  const nom = lumiere.name && ` ${lumiere.name}`;
  const ombre = lumiere.castShadow ? ' [ombre]' : '';
  const ou = [x, y, z].map(Math.round).join(',');
  return `${lumiere.type}${nom}${ombre} i=${lumiere.intensity.toFixed(1)} < ${parents.join(' < ')} @${ou}`;
}

/** The lights that count in every program. */
export function demLumMaj(): string[] {
  const lumieres: string[] = [];
  try {
    // A light in a hidden branch is skipped, and so is one whose layers share none with the
    // camera. Ambient and hemisphere lights are left out too.
    etatVue.scene.traverseVisible((o) => {
      const partout = 'isAmbientLight' in o || 'isHemisphereLight' in o;
      if (!('isLight' in o) || partout || !o.layers.test(etatVue.camera.layers)) return;
      lumieres.push(decritLumiere(o as Light));
    });
  } catch (e) {
    // Whatever was found before the error is still returned.
    muet(e, 'game:demLum');
  }
  return lumieres;
}

/** The figures of one start; null without images. */
export function resumeDemarrage(etapes: Record<string, number>, images: readonly ImageDemarrage[]) {
  if (!images.length) return null;
  // A sorted copy, for the journal's own images must stay in the order in which they came.
  const parDuree = images.toSorted((a, b) => b.ms - a.ms);
  const somme = (cle: keyof Comptes): number => images.reduce((n, image) => n + image[cle], 0);
  return {
    etapes_clic_jouer_ms: etapes,
    images: images.length,
    mediane_ms: arrondi(parDuree.at(-1 - Math.floor(images.length / 2))!.ms, 1),
    images_de_plus_de_50ms: images.filter(({ ms }) => ms > 50).length,
    programmes_compiles_apres_le_clic: somme('programmes'),
    textures_envoyees: somme('textures'),
    geometries_creees: somme('geometries'),
    pires: parDuree.slice(0, 8),
  };
}

/** Of the last start. */
const journal = {
  etapes: null as Record<string, number> | null,
  images: [] as ImageDemarrage[],
  avant: compte(),
  /** Time of the last image. */
  t: performance.now(),
  tuiles: [] as string[],
};

/**
 * Can be asked at any time: during a start it gives the figures of the images noted so far.
 */
export const demResume = () => resumeDemarrage(journal.etapes ?? {}, journal.images);

const MOTS = { programmes: 'programme(s)', textures: 'texture(s)', geometries: 'géométrie(s)' };

function decritImage(image: ImageDemarrage): string {
  // Counters at zero are left out of the line.
  const faits = COMPTEURS.filter((c) => image[c]).map((c) => `+${image[c]} ${MOTS[c]}`);
  if (image.tuiles) faits.push(`tuiles ${image.tuiles}`);
  return [`  image #${image.i} : ${image.ms} ms`, ...faits, `intro ${image.intro}`].join(' · ');
}

export function demLog(): void {
  const r = demResume();
  if (!r) return;
  const etapes = Object.entries(r.etapes_clic_jouer_ms).map(([nom, ms]) => `${nom} ${ms} ms`);
  const lignes = [
    `clic Jouer : ${etapes.join(' · ')}`,
    `${r.images} images : médiane ${r.mediane_ms} ms · ${r.images_de_plus_de_50ms} au-dessus de 50 ms · ${r.programmes_compiles_apres_le_clic} programme(s) compilé(s) · ${r.textures_envoyees} texture(s) · ${r.geometries_creees} géométrie(s)`,
    ...r.pires.map(decritImage),
  ];
  for (const ligne of lignes) console.log(`[démarrage] ${ligne}`);
}

/**
 * One named function, because the same reference must be handed to `add` and later to `delete`.
 */
const noteTuile = (evenement: string): void => void journal.tuiles.push(evenement);

/**
 * Forgets the start before and counts afresh, so that what was made between two starts isn't
 * charged to the first image.
 */
function ouvre(): void {
  Object.assign(journal, { etapes: etatLancement.etapes, images: [], avant: compte(), tuiles: [] });
  otEtat.notes.add(noteTuile);
}

/**
 * Needs `journal.avant` from the image before, and replaces it at the end. With 40 programs before
 * and 44 now, the image made 4, which is enough to look for the cause among ranks 40 to 43.
 */
function note(ms: number): void {
  const { images, avant, tuiles } = journal;
  const apres = compte();
  const image: ImageDemarrage = {
    i: images.length,
    ms: arrondi(ms, 1),
    // Less than before: some was given back, and nothing is known of what was made.
    programmes: Math.max(0, apres.programmes - avant.programmes),
    textures: Math.max(0, apres.textures - avant.textures),
    geometries: Math.max(0, apres.geometries - avant.geometries),
    tuiles: tuiles.splice(0).join(' '),
    intro: arrondi(introReste(), 2),
  };
  // Looking for the cause costs time too: only where there is one.
  if (image.programmes >= RAFALE) {
    const tous = programmes();
    image.nouveaux = tous.slice(avant.programmes).map(({ name }) => name || '?');
    image.cles = clesChangees(tous, avant.programmes);
    image.lumieres_apres = demLumMaj();
  }
  // Taken over even when it is lower, so the next image is measured from what really remains.
  journal.avant = apres;
  images.push(image);
}

/** Each image. */
export function journalDemarrage(): void {
  // Read before any work of the journal, whose own cost thus falls into the next image's duration.
  const t = performance.now();
  // Compared by identity: another `etapes` object means another start, even if the last one hadn't
  // reached its 240 images.
  if (journal.etapes !== etatLancement.etapes) ouvre();
  if (journal.etapes && journal.images.length < IMAGES) {
    note(t - journal.t);
    // True just once in a start, since the condition above then keeps further images out.
    if (journal.images.length === IMAGES) {
      otEtat.notes.delete(noteTuile);
      demLog();
    }
  }
  // Kept up to date even when nothing is noted; otherwise the first image of a start would last as
  // long as the whole wait before it.
  journal.t = t;
}

/**
 * Prints the report and also returns its figures, without waiting for the last image.
 */
function demarrage() {
  const resume = demResume();
  if (!resume) return 'pas encore de clic « Jouer »';
  demLog();
  return resume;
}

export const commandes = {
  demarrage: prend(rien, demarrage),
} satisfies Commandes;
