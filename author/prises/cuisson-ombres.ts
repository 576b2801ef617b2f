// Bakes shadows from the mountain as it stands in an author's page, and sends them to the local server:
// tiles, the single picture, or what models hide from themselves. The workshop `ombres` does the tiles
// better; this shows at once what a change does.
import { Matrix4, type Object3D } from 'three';
import { cuisOcclusion } from '../../atelier/occlusion';
import { arrondi } from '../../commun/calcul';
import { worldMeters } from '../../commun/coordonnees';
import { editObjects } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { moonDir } from '../../render/ciel/lumiere-nuit';
import { ocuEmpRaison, ocuEmpreinte } from '../../render/hors-jeu/ombre-empreinte-jeu';
import { moitie, type Toile } from '../../render/hors-jeu/ombre-peinture';
import { ocuCuisTuile } from '../../render/hors-jeu/ombre-tuile-cpu';
import {
  type Casteur,
  decritCasteur,
  type Lieu,
  ocuCuis,
  ocuDamier,
  type Peint,
} from '../../render/hors-jeu/ombres-balayage';
import {
  type Carre,
  type CasteurGPU,
  cuireCielGPU,
  cuireTuileGPU,
} from '../../render/hors-jeu/ombres-gpu';
import { ocuCharge, ocuEtat } from '../../render/ombres-cuites/ombres-carte';
import { otEtat, reglages as reglagesTuiles } from '../../render/ombres-cuites/ombres-tuiles';
import { hDessine, hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { chaqueBaliseCuite, chaqueCasteurCuit } from '../../world/hors-jeu/casteurs-cuits';
import { MAP_FILE } from '../../world/objets/fichier-montagne';
import { litMontagne } from '../../world/objets/objets-precharges';
import { type Commandes, champs, entier, FONCTION, type Genre, mot, oui, prend } from '../prend';

const TUILES = 8;
const TUILE_PX = 2048;
const TUILE_M = worldMeters / TUILES;
/** The tallest thing that throws a shadow, in metres. */
const HAUT_MAX = 40;
/** Lowest of the directions from which the sky is asked. */
const CIEL_BAS = (24 * Math.PI) / 180;

const lieu: Lieu = { sol: hDessine, lune: moonDir };
const suite = (): Promise<void> => new Promise((fini) => setTimeout(fini));

interface Reponse {
  ok?: boolean;
  err?: string;
  octets?: number;
}

async function envoie(requete: string, body: string | Uint8Array<ArrayBuffer>): Promise<Reponse> {
  const reponse = await fetch(`./api/relief/${requete}`, { method: 'POST', body });
  const dite: Reponse | null = await reponse.json().catch(() => null);
  if (!dite) throw new Error('réponse illisible du serveur');
  return { ...dite, ok: reponse.ok && dite.ok === true };
}

/** What every descriptor says of the moon and of the day of the bake. */
const ficheDe = (n: number, cote: number, objets: number, pixels: number) => ({
  v: Date.now(),
  n,
  metres_par_pixel: arrondi(cote / n, 4),
  lune: { x: arrondi(moonDir.x, 6), y: arrondi(moonDir.y, 6), z: arrondi(moonDir.z, 6) },
  elevation_deg: arrondi((Math.asin(moonDir.y) * 180) / Math.PI, 2),
  objets,
  pixels_ombres: pixels,
});

const refuse = (raison: string, suite = {}) => {
  console.warn(raison);
  return { ok: false, raison, ...suite };
};

/** Why the mountain isn't ready: a bake of half of it would look right and be wrong. */
export async function pasPret(): Promise<string | null> {
  const attendus = await litMontagne(MAP_FILE).then(
    (objets) => objets.length,
    () => 0,
  );
  if (!attendus) return '⛔ cuisson REFUSÉE : aucun fichier de décor lu.';
  if (editObjects.length >= 0.95 * attendus) return null;
  return `⛔ cuisson REFUSÉE : le décor n’est pas fini de charger (${editObjects.length} objets sur ${attendus}).`;
}

interface Casteurs {
  peints: Casteur[];
  gpu: CasteurGPU[];
  balises: CasteurGPU[];
  /** What painters leave out as too large. */
  ecartes: number;
}

function releve(): Casteurs {
  const liste: Casteurs = { peints: [], gpu: [], balises: [], ecartes: 0 };
  chaqueCasteurCuit((geo, place, nom) => {
    liste.gpu.push({ geo, mat: new Matrix4().copy(place) });
    const peint = decritCasteur(geo, place, nom);
    if (peint) liste.peints.push(peint);
    else liste.ecartes++;
  });
  chaqueBaliseCuite((geo, place) => {
    liste.balises.push({ geo, mat: new Matrix4().copy(place) });
  });
  return liste;
}

interface Options {
  progression?(etape: { fait: number; total: number }): void;
  /** Bakes whatever has been loaded. */
  forcer?: boolean;
  /** On the graphics card, or painted on the processor. */
  gpu?: boolean;
  /** One tile alone, shown after a reload. */
  seulement?: [x: number, z: number];
  /** Bakes it the other way, too, and tells how much they agree. */
  comparer?: boolean;
  balises?: boolean;
  /** Tells where piste markers darken the snow. */
  diffBalises?: boolean;
  ciel?: boolean;
  /** Sends nothing. */
  sec?: boolean;
}

interface Lune {
  buf: Uint8Array;
  nObj: number;
}

/** Bakes one tile by any of the methods. */
function fourneau(casteurs: Casteurs, x: number, z: number) {
  const coin = { x0: x * TUILE_M - worldMeters / 2, z0: z * TUILE_M - worldMeters / 2 };
  const carre = (n: number, tangente: number, balises: boolean): Carre => ({
    ...coin,
    renderer: etatVue.renderer!,
    terrain: etatVue.terrainMesh!,
    casteurs: balises ? [...casteurs.gpu, ...casteurs.balises] : casteurs.gpu,
    cote: TUILE_M,
    n,
    hauteurAt: (a, b) => hDessineXZ(a, b),
    margeM: Math.max(70, HAUT_MAX / Math.max(0.05, tangente) + 10),
    hautMax: HAUT_MAX,
  });
  return {
    gpu(balises = true): Lune {
      const pente = moonDir.y / (Math.hypot(moonDir.x, moonDir.z) || 1);
      const { buf, nObj } = cuireTuileGPU(carre(2 * TUILE_PX, pente, balises), moonDir);
      return { buf: moitie(buf, 2 * TUILE_PX), nObj };
    },
    peinture: (): Lune =>
      ocuCuisTuile(casteurs.peints, lieu, { ...coin, cote: TUILE_M, n: TUILE_PX }),
    ciel: (): Uint8Array => cuireCielGPU(carre(TUILE_PX, Math.tan(CIEL_BAS), true)).buf,
  };
}

/** How far two bakes of a tile agree on what lies in shadow, in percent. */
export function accord(a: Uint8Array, b: Uint8Array) {
  let [na, nb, deux] = [0, 0, 0];
  a.forEach((v, k) => {
    if (v < 128) na++;
    if (b[k] < 128) nb++;
    if (v < 128 && b[k] < 128) deux++;
  });
  const part = (n: number): number => arrondi((100 * n) / a.length, 2);
  return {
    ecrite: part(na),
    autre: part(nb),
    commun: arrondi((100 * deux) / Math.max(1, na + nb - deux), 1),
  };
}

/** Where a tile is darker than another bake of it: the largest spots, in world metres. */
function assombris(avec: Uint8Array, sans: Uint8Array, tx: number, tz: number) {
  const amas = new Map<number, { n: number; x: number; z: number }>();
  let total = 0;
  avec.forEach((v, k) => {
    if (sans[k] - v < 40) return;
    total++;
    const [i, j] = [k % TUILE_PX, Math.floor(k / TUILE_PX)];
    const cle = (j >> 3) * TUILE_PX + (i >> 3);
    const a = amas.get(cle) ?? { n: 0, x: 0, z: 0 };
    amas.set(cle, { n: a.n + 1, x: a.x + i, z: a.z + j });
  });
  const metres = (t: number, somme: number, n: number): number =>
    arrondi((t + (somme / n + 0.5) / TUILE_PX) * TUILE_M - worldMeters / 2, 1);
  const gros = [...amas.values()].sort((a, b) => b.n - a.n).slice(0, 8);
  return {
    texels_assombris: total,
    amas: amas.size,
    plus_gros: gros.map(({ n, x, z }) => ({ n, x: metres(tx, x, n), z: metres(tz, z, n) })),
  };
}

const ombres = (buf: Uint8Array): number => buf.reduce((n, v) => n + (v < 255 ? 1 : 0), 0);

function melange(lune: Uint8Array, ciel: Uint8Array): Uint8Array<ArrayBuffer> {
  const px = new Uint8Array(3 * lune.length);
  lune.forEach((v, k) => {
    px[3 * k] = v;
    px[3 * k + 1] = ciel[k];
  });
  return px;
}

/** Bakes all 64 tiles, or one. The old set stays until the new one is whole. */
async function ombresCuireTuiles(options: Options = {}) {
  const {
    progression,
    forcer,
    gpu = true,
    seulement,
    comparer,
    balises,
    diffBalises,
    sec,
  } = options;
  const empreinte = await ocuEmpreinte(true);
  if (!empreinte) return refuse(`Impossible de vérifier le décor à cuire : ${ocuEmpRaison}`);
  const raison = forcer ? null : await pasPret();
  if (raison) return refuse(raison);
  const casteurs = releve();
  const { length: objets } = casteurs.gpu;
  if (!objets && !forcer) return refuse('⛔ cuisson REFUSÉE : 0 objet ramassé.');
  const ciel = gpu && (options.ciel ?? true);
  const debut = performance.now();
  const numeros = seulement
    ? [seulement]
    : Array.from({ length: TUILES ** 2 }, (_, k) => [k % TUILES, Math.floor(k / TUILES)]);
  const total = numeros.length;
  progression?.({ fait: 0, total });
  console.log(`🧱 ${objets} objets ramassés — ${total} tuile(s) de ${TUILE_PX} px`);

  let pixels = 0;
  let dit: object = {};
  for (const [k, [x, z]] of numeros.entries()) {
    const four = fourneau(casteurs, x, z);
    const { buf, nObj } = gpu ? four.gpu(balises) : four.peinture();
    const siens = ombres(buf);
    pixels += siens;
    if (seulement) {
      dit = {
        texels_ombre: siens,
        objets: nObj,
        ...(comparer && { accord: accord(buf, (gpu ? four.peinture() : four.gpu(balises)).buf) }),
        ...(diffBalises && gpu && { diff_balises: assombris(buf, four.gpu(false).buf, x, z) }),
      };
    }
    const corps = ciel ? melange(buf, four.ciel()) : Uint8Array.from(buf);
    if (!sec) {
      const adresse = `ombres-tuile-save?x=${x}&y=${z}&n=${TUILE_PX}&c=${ciel ? 3 : 1}`;
      const { ok, err } = await envoie(seulement ? adresse : `${adresse}&lot=1`, corps);
      if (!ok) return refuse(`Écriture de la tuile ${x}${z} refusée : ${err}`, { tuile: [x, z] });
    }
    progression?.({ fait: k + 1, total });
    if (!seulement && x === TUILES - 1) console.log(`   … rangée ${z + 1}/${TUILES}`);
    // The page must live on.
    await suite();
  }
  const secondes = arrondi((performance.now() - debut) / 1000, 1);
  const fin = sec ? 'rien n’est écrit' : 'recharge la page pour les voir';
  console.log(`🌑 ${total} tuile(s) en ${secondes} s, ${fin}`);
  if (seulement) return { ok: true, tuile: seulement, secondes, ecrite: !sec, ...dit };

  if ((await ocuEmpreinte(true)) !== empreinte) {
    throw new Error('Le décor a changé pendant la cuisson. Relance-la après avoir enregistré.');
  }
  const meta = {
    ...ficheDe(TUILE_PX, TUILE_M, objets, pixels),
    tuiles: TUILES,
    tuile_m: TUILE_M,
    empreinte,
    canaux: ciel ? 2 : 1,
  };
  if (!sec && !(await envoie('ombres-tuiles-meta', JSON.stringify(meta))).ok) {
    throw new Error('La fiche des ombres n’a pas été enregistrée.');
  }
  return { ok: true, tuiles: sec ? 0 : total, secondes, meta };
}

/** Shows the tiles, or the single picture in their place, if there is one. */
export async function tuilesMontre(on: boolean): Promise<string> {
  reglagesTuiles.ENABLE_OMBRES_TUILES = on;
  if (on) return `tuiles : ${otEtat.raison}`;
  if (ocuEtat.raison !== 'ok') await ocuCharge();
  return `carte unique : ${ocuEtat.raison}`;
}

/** Lets the page live on, and says each second how far a bake is. */
function avancement(): (part: number) => Promise<void> {
  let dit = performance.now();
  let vit = dit;
  return async (part) => {
    const t = performance.now();
    if (t - dit > 1000) {
      console.log(`   … ${Math.round(100 * part)} %`);
      dit = t;
    }
    if (t - vit < 50) return;
    await suite();
    vit = performance.now();
  };
}

/**
 * Paints the single picture, or squares of 10 m (`damier`) in one of `taille` pixels, and shows it in
 * place of the tiles.
 */
async function ombresCuire(quoi = '', taille?: number) {
  const damier = quoi === 'damier';
  const raison = damier ? null : await pasPret();
  if (raison) return refuse(raison);
  const debut = performance.now();
  const { peints, ecartes } = damier ? { peints: [], ecartes: 0 } : releve();
  if (!damier) console.log(`🌑 ${peints.length} objets à peindre`);
  const toile: Toile & Partial<Peint> = damier
    ? ocuDamier(taille)
    : await ocuCuis(peints, lieu, avancement());
  const { n, px, noircis, gros = [] } = toile;
  const cuisson_s = arrondi((performance.now() - debut) / 1000, 1);
  const meta = {
    ...ficheDe(n, worldMeters, peints.length, noircis),
    empreinte: await ocuEmpreinte(true),
    ecartes,
    plus_gros: gros,
  };
  const octetsMeta = new TextEncoder().encode(JSON.stringify(meta));
  const texte = btoa(String.fromCharCode(...octetsMeta));
  const adresse = `ombres-cuites-save?n=${n}&meta=${encodeURIComponent(texte)}`;
  const { ok, err, octets } = await envoie(adresse, Uint8Array.from(px));
  if (!ok) return refuse(`⛔ écriture refusée : ${err}`);
  await ocuCharge();
  return {
    objets: peints.length,
    pixels_ombres: noircis,
    cuisson_s,
    octets,
    applique: await tuilesMontre(false),
  };
}

/** Bakes anew what placed models hide of the sky from themselves; shown after a reload. */
export async function cielObjetsCuire(progression?: Options['progression']) {
  const modeles = new Map<string, Object3D>(editObjects.map(({ type, root }) => [type, root]));
  if (!modeles.size) return refuse('Aucun objet prêt pour la cuisson du ciel.');
  const cles: Record<string, string> = {};
  let fait = 0;
  for (const root of modeles.values()) {
    const modele = root.clone();
    modele.position.set(0, 0, 0);
    modele.quaternion.identity();
    modele.scale.setScalar(1);
    cuisOcclusion(modele, cles);
    progression?.({ fait: ++fait, total: modeles.size });
    await suite();
  }
  const { ok, err } = await envoie('ciel-objets-save', JSON.stringify({ v: Date.now(), cles }));
  if (!ok) return refuse(`⛔ écriture refusée : ${err}`);
  return { ok, modeles: fait, cles: Object.keys(cles).length };
}

const TUILE: Genre = {
  dit: '[0, 0] à [7, 7]',
  va: (v) => Array.isArray(v) && v.length === 2 && v.every((i) => entier(0, TUILES - 1).va(i)),
};

export const commandes = {
  ombresCuireTuiles: prend(
    champs({
      ...{ progression: FONCTION, forcer: oui, gpu: oui, comparer: oui, balises: oui },
      ...{ diffBalises: oui, ciel: oui, sec: oui, seulement: TUILE },
    }),
    ombresCuireTuiles,
  ),
  ombresCuire: prend([mot('damier'), entier(256, 4096, 'des pixels')], ombresCuire),
} satisfies Commandes;
