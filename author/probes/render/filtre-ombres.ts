// Who may throw a live shadow: decor near the rider, and only what sees the moon over the ridges.
import { Box3, type InstancedMesh, type Object3D, type Vector3Like } from 'three';
import { arrondi } from '../../../commun/calcul';
import { enCarte, wX, wZ } from '../../../commun/coordonnees';
import { repereDe } from '../../../commun/reperes';
import { editObjects } from '../../../etat/etat-objets';
import { etatVue } from '../../../etat/etat-vue';
import { moonDir } from '../../../render/ciel/lumiere-nuit';
import {
  OM_N,
  omCarreau,
  omLit,
  omMs,
  omRefait,
  omSolGrille,
  voitLaLune,
} from '../../../render/ombres/horizon-lune';
import {
  ombreProcheRegle,
  opEtat,
  opPasse,
  reglages as reglagesProche,
} from '../../../render/ombres/ombres-cadrage';
import { presetOmbre } from '../../../render/ombres/ombres-lune';
import { OBSTACLES } from '../../../ride/chocs/obstacles';
import { hDessine } from '../../../terrain/dessin/sol-dessine';
import { toutesLesStations } from '../../../world/mobilier/balises';
import { photo } from '../../bancs/essai';
import { tableau } from '../../bancs/mesures';
import { type Commandes, entier, nombre, oui, prend } from '../../prend';
import { parCle } from '../world/lieux';
import { avecOmbresVives, bancImages } from './banc-cout';
import { nomModele } from './inventaires';

const lots = (): Object3D[] => {
  const tous: Object3D[] = [];
  etatVue.scene.traverse((o) => {
    if ('isInstancedMesh' in o || 'isBatchedMesh' in o) tous.push(o);
  });
  return tous;
};

/** Keeps what the filter has decided for each lot; the answer puts it back. */
function decisions(): () => void {
  const remet = photo(opEtat);
  const avant = lots().map((o) => {
    const { castShadow, userData } = o;
    const { _opAv, _opOn } = userData;
    return { o, castShadow, choix: { _opAv, _opOn } };
  });
  return () => {
    remet();
    for (const { o, castShadow, choix } of avant) {
      o.castShadow = castShadow;
      Object.assign(o.userData, choix);
    }
  };
}

/** What the near-shadow filter saves in an image. */
function gainDuFiltre() {
  const { ENABLE_OMBRE_PROCHE: actif, OP_MARGE } = reglagesProche;
  const mesure = (filtre: boolean) => {
    ombreProcheRegle(filtre);
    opPasse();
    const { calls, tris } = bancImages(2);
    return { tri: tris, appels: calls };
  };
  const remet = decisions();
  const sans = mesure(false);
  const avec = mesure(true);
  const { lots: testes, envoyes, coupes } = opEtat;
  reglagesProche.ENABLE_OMBRE_PROCHE = actif;
  remet();
  const [tri, appels] = [sans.tri - avec.tri, sans.appels - avec.appels];
  const part = (gain: number, tout: number): string =>
    tout ? `${arrondi((100 * gain) / tout, 1)} %` : '?';
  const parts = {
    part_triangles: part(tri, sans.tri),
    part_appels: part(appels, sans.appels),
  };
  console.log(
    `🌑 OMBRE PROCHE — ${envoyes} lots envoyés, ${coupes} coupés · gain ${parts.part_triangles} de triangles, ${parts.part_appels} d appels`,
  );
  return {
    ...{ actif, rayon_carte_m: presetOmbre().m, marge_m: OP_MARGE },
    ...{ lots_testes: testes, lots_envoyes: envoyes, lots_coupes: coupes },
    ...{ avec_le_filtre: avec, sans_le_filtre: sans, gain_triangles: tri, gain_appels: appels },
    ...parts,
  };
}

/** The same; `on` first switches the filter for good. */
function ombreProche(on?: boolean) {
  if (on !== undefined) ombreProcheRegle(on);
  return avecOmbresVives(gainDuFiltre);
}

interface Place {
  x: number;
  z: number;
}

/**
 * Seeded trees and stones that throw live shadows: how many of them stand within `r` metres of the
 * rider, and how many would be sent along in map cells of a size. None do while theirs are baked.
 */
function ombreSimule(r = 100) {
  const { x: cx, z: cz } = etatVue.rider.position;
  const places = new Map<object, InstancedMesh>();
  // The pieces of a model share their places.
  for (const lot of lots() as InstancedMesh[]) {
    if (lot.userData.ombreCuite && lot.castShadow) places.set(lot.instanceMatrix, lot);
  }
  const parLot = [...places.values()].map(({ count, instanceMatrix: { array } }) =>
    Array.from({ length: count }, (_, i) => ({ x: array[16 * i + 12], z: array[16 * i + 14] })),
  );
  const points = parLot.flat();
  const pres = ({ x, z }: Place): boolean => Math.max(Math.abs(x - cx), Math.abs(z - cz)) <= r;
  /** A group is sent whole as soon as its box touches the map. */
  const envoyes = (groupes: readonly Place[][]): number =>
    groupes.reduce((n, siens) => {
      const loin = [siens.map(({ x }) => x - cx), siens.map(({ z }) => z - cz)].some(
        (ecarts) => Math.min(...ecarts) > r || Math.max(...ecarts) < -r,
      );
      return loin ? n : n + siens.length;
    }, 0);
  const parCases = (m: number): number =>
    envoyes([
      ...parCle(points, ({ x, z }) => `${Math.floor(x / m)},${Math.floor(z / m)}`).values(),
    ]);
  const releve = {
    ...{ rayon_carte_m: r, sapins_en_tout: points.length, lots: parLot.length },
    soumis_aujourdhui: envoyes(parLot),
    plancher_reel_dans_la_carte: points.filter(pres).length,
    ...{ cases_700m: parCases(700), cases_300m: parCases(300) },
    ...{ cases_150m: parCases(150), cases_100m: parCases(100) },
  };
  console.log(`🌲 SAPINS DANS LA CARTE D OMBRE — lugeur en ${Math.round(cx)}, ${Math.round(cz)}`);
  console.table(releve);
  if (points.length) return releve;
  return { ...releve, note: 'leurs ombres sont cuites (__M.tuiles(false) les rend vives)' };
}

/** How often decor starts and stops casting along a straight way down, with `pas` metres an image. */
function ombreBattement(pas = 1.5, n = 400) {
  const { position } = etatVue.rider;
  const ici = position.clone();
  const remet = decisions();
  const tous = lots();
  let avant: unknown[] = [];
  let total = 0;
  let pire = 0;
  try {
    for (let k = 0; k < n; k++) {
      const r = 375 + k * pas;
      position.set(-0.5 * r, ici.y, 0.866 * r);
      opPasse();
      const choix = tous.map(({ userData }) => userData._opOn);
      const bascules = choix.filter((on, i) => k && avant[i] !== undefined && on !== avant[i]);
      total += bascules.length;
      pire = Math.max(pire, bascules.length);
      avant = choix;
    }
  } finally {
    position.copy(ici);
    remet();
  }
  const parImage = arrondi(total / Math.max(1, n - 1));
  console.log(`🌑 BATTEMENT — ${parImage} lot(s) basculent par image (pire : ${pire})`);
  return {
    ...{ pas_m: pas, images: n - 1, bascules_total: total, bascules_par_image: parImage },
    ...{ pire_image: pire, hysteresis_m: reglagesProche.OP_HYST, marge_m: reglagesProche.OP_MARGE },
  };
}

interface Porteur extends Vector3Like {
  nom: string;
}

const PAS_M = 4;
const PORTEE_M = 2000;

/** Metres to the ground that hides the moon from a point, step by step; null when it sees her. */
export function relief({ x, y, z }: Vector3Like, sol = hDessine): number | null {
  for (let d = PAS_M; d <= PORTEE_M; d += PAS_M) {
    const u = enCarte(x + d * moonDir.x);
    const v = enCarte(z + d * moonDir.z);
    if (Math.min(u, v) < -0.3 || Math.max(u, v) > 1.3) return null;
    if (sol(u, v) > y + d * moonDir.y + 0.5) return d;
  }
  return null;
}

/** Tops of what throws shadows: some trees and stones, all that was placed, all markers. */
function porteurs(n: number): Porteur[] {
  const pas = Math.max(1, Math.floor(OBSTACLES.length / n));
  const semes = OBSTACLES.filter(({ tree, pierre }, i) => i % pas === 0 && (tree || pierre)).map(
    ({ u, v, h = 3, tree }) => {
      const nom = tree ? 'sapin' : 'pierre';
      return { x: wX(u), y: hDessine(u, v) + h, z: wZ(v), nom };
    },
  );
  const poses = editObjects.map(({ root, type }) => {
    const { x, z } = root.position;
    return { x, y: new Box3().setFromObject(root).max.y, z, nom: `posé:${nomModele(type)}` };
  });
  const balises = toutesLesStations().map(({ x, y, z }, i) => ({
    x,
    y: y + 3,
    z,
    nom: `balise n°${i}`,
  }));
  return [...semes, ...poses, ...balises].filter(({ y }) => Number.isFinite(y));
}

const pasLarge = (k: number): number => 1200 * (k / 24) ** 1.8;

/**
 * The rule before there was a grid: 24 steps towards the moon, wide ones far away. Ridges slip through
 * between two of them.
 */
export function voitParPas(
  { x, y, z }: Vector3Like,
  sol = (u: number, v: number) => omLit(omSolGrille(), u, v),
): boolean {
  for (let k = 1; k <= 24; k++) {
    const d = pasLarge(k);
    const [u, v] = [enCarte(x + d * moonDir.x), enCarte(z + d * moonDir.z)];
    if (Math.min(u, v) < 0 || Math.max(u, v) > 1) return true;
    if (sol(u, v) > y + d * moonDir.y + 0.5) return false;
  }
  return true;
}

/** Metres between the two wide steps around `d`; 0 beyond the last one. */
function ecartLarge(d: number): number {
  for (let k = 1; k <= 24; k++) if (d <= pasLarge(k)) return pasLarge(k) - pasLarge(k - 1);
  return 0;
}

/** Does the shadow of this top fall where the ridges shade the snow already? */
function tombeALOmbre({ x, y, z }: Vector3Like): boolean {
  for (let d = 2; d <= 80; d += 2) {
    const [wx, wz] = [x - d * moonDir.x, z - d * moonDir.z];
    const [u, v] = [enCarte(wx), enCarte(wz)];
    if (Math.min(u, v) < 0 || Math.max(u, v) > 1) return false;
    const sol = hDessine(u, v);
    if (y - d * moonDir.y <= sol + 0.2) return !voitLaLune(wx, sol + 0.3, wz);
  }
  return false;
}

/**
 * Shadows that would cross a ridge: what the ground hides from the moon, and the game lets cast all
 * the same, by its grid and by the rule before it. `res` builds the grid anew with so many points
 * along it, and the game keeps it.
 */
function ombres(n = 500, res?: number) {
  if (res !== undefined) omRefait(res);
  const tous = porteurs(Math.max(50, n));
  // Deep under the summit nobody sees the moon: else nothing was compared.
  const fond = { x: 0, y: hDessine(0.5, 0.5) - 100, z: 0 };
  const temoin = relief(fond) !== null && !voitLaLune(fond.x, fond.y, fond.z) && !voitParPas(fond);
  if (!tous.length) return { testes: 0, note: '⛔ rien ne se dresse encore : rien de comparé' };
  const debut = performance.now();
  const caches = tous.flatMap((p) => {
    const d = relief(p);
    return d === null ? [] : [{ ...p, d }];
  });
  const avant = caches.filter((p) => voitParPas(p)).length;
  const eclaires = tous.filter(({ x, y, z }) => voitLaLune(x, y, z));
  const orphelines = caches.filter(({ x, y, z }) => voitLaLune(x, y, z));
  const sombres = eclaires.filter(tombeALOmbre).length;
  const ms = Math.round(performance.now() - debut);
  const adresses = orphelines.slice(0, 8).map(({ nom, x, z, d }) => {
    const ou = repereDe(enCarte(x), enCarte(z)) ?? '?';
    return `${nom} en ${ou} — obstacle à ${d} m, entre deux pas espacés de ${Math.round(ecartLarge(d))} m`;
  });
  const traversent = (combien: number): string =>
    combien
      ? `${combien} ombres traversaient la montagne ⛔ (${Math.round((100 * combien) / caches.length)} % des objets à l'ombre)`
      : 'aucune ombre ne traversait la montagne';
  tableau(`🌑 OMBRES ORPHELINES — ${tous.length} porteurs testés en ${ms} ms`, [
    [`${caches.length} sont à l'ombre du relief (ils ne doivent projeter AUCUNE ombre)`],
    [`ancienne règle : ${traversent(avant)}`],
    [`règle actuelle : ${orphelines.length} ${orphelines.length ? '⛔ restantes :' : '✅ aucune'}`],
    ...adresses.map((a) => [`   · ${a}`]),
    [`${sombres} ombre(s) tombent sur un versant DEJA a l'ombre`],
    [temoin ? 'témoin ✅' : '⛔ TÉMOIN EN ÉCHEC : rien de comparé'],
  ]);
  return {
    ...{ testes: tous.length, a_l_ombre: caches.length, orphelines_avant: avant },
    ...{ orphelines_maintenant: orphelines.length, sur_pente_deja_sombre: sombres },
    grille: `${OM_N}² (${omCarreau().toFixed(1)} m/case)`,
    ...{ construction_ms: { ...omMs }, adresses, temoin_ok: temoin },
  };
}

export const commandes = {
  ombreProche: prend(oui, ombreProche),
  ombreSimule: prend(nombre(0, 5000, 'des mètres'), ombreSimule),
  ombreBattement: prend(
    [nombre(0.01, 100, 'des mètres par image'), entier(1, 10_000, 'des images')],
    (pas?: number, n?: number) => avecOmbresVives(() => ombreBattement(pas, n)),
  ),
  ombres: prend(
    [entier(1, 20_000, 'un nombre d’objets'), entier(64, 4096, 'des points de grille')],
    ombres,
  ),
} satisfies Commandes;
