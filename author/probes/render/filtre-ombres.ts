// Who may throw a live shadow: decor near the rider, and only what sees the moon over the ridges.
import { Box3, type InstancedMesh, type Object3D, type Vector3Like } from 'three';
import { enCarte, wX, wZ } from '../../../commun/coordonnees';
import { repereDe } from '../../../commun/reperes';
import { editObjects } from '../../../etat/etat-objets';
import { etatVue } from '../../../etat/etat-vue';
import { moonDir } from '../../../render/ciel/lumiere-nuit';
import { voitLaLune } from '../../../render/ombres/horizon-lune';
import {
  _opEtat,
  _opPasse,
  ombreProcheRegle,
  reglages as reglagesProche,
} from '../../../render/ombres/ombres-cadrage';
import { presetOmbre } from '../../../render/ombres/ombres-lune';
import { OBSTACLES } from '../../../ride/chocs/obstacles';
import { _hDessine } from '../../../terrain/dessin/sol-dessine';
import { toutesLesStations } from '../../../world/mobilier/balises';
import { photo } from '../../bancs/essai';
import { arrondi, tableau } from '../../bancs/mesures';
import { type Commandes, entier, nombre, oui, prend } from '../../prend';
import { parCle } from '../world/lieux';
import { _bancImages } from './banc-cout';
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
  const remet = photo(_opEtat);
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

/** What the near-shadow filter saves in an image; `on` switches it for good. */
function ombreProche(on?: boolean) {
  if (on !== undefined) ombreProcheRegle(on);
  const { ENABLE_OMBRE_PROCHE: actif, OP_MARGE } = reglagesProche;
  const mesure = (filtre: boolean) => {
    ombreProcheRegle(filtre);
    _opPasse();
    const { calls, tris } = _bancImages(2);
    return { tri: tris, appels: calls };
  };
  const remet = decisions();
  const sans = mesure(false);
  const avec = mesure(true);
  const { lots: testes, envoyes, coupes } = _opEtat;
  reglagesProche.ENABLE_OMBRE_PROCHE = actif;
  remet();
  const [tri, appels] = [sans.tri - avec.tri, sans.appels - avec.appels];
  console.log(
    `🌑 OMBRE PROCHE — ${envoyes} lots envoyés, ${coupes} coupés · gain ${Math.round(tri / 1000)} k triangles, ${appels} appels`,
  );
  return {
    ...{ actif, rayon_carte_m: presetOmbre().m, marge_m: OP_MARGE },
    ...{ lots_testes: testes, lots_envoyes: envoyes, lots_coupes: coupes },
    ...{ avec_le_filtre: avec, sans_le_filtre: sans, gain_triangles: tri, gain_appels: appels },
  };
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
  const points = [...places.values()].flatMap(({ count, instanceMatrix: { array } }) =>
    Array.from({ length: count }, (_, i) => ({ x: array[16 * i + 12], z: array[16 * i + 14] })),
  );
  const pres = ({ x, z }: { x: number; z: number }): boolean =>
    Math.max(Math.abs(x - cx), Math.abs(z - cz)) <= r;
  const parCases = (m: number): number => {
    const cases = [
      ...parCle(points, ({ x, z }) => `${Math.floor(x / m)},${Math.floor(z / m)}`).values(),
    ];
    return cases.reduce((n, siens) => n + (siens.some(pres) ? siens.length : 0), 0);
  };
  return {
    ...{ rayon_carte_m: r, soumis_aujourdhui: points.length },
    ...{ plancher_reel_dans_la_carte: points.filter(pres).length },
    ...{ cases_300m: parCases(300), cases_150m: parCases(150), cases_100m: parCases(100) },
    ...(!points.length && { note: 'leurs ombres sont cuites (__M.tuiles(false) les rend vives)' }),
  };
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
      _opPasse();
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
export function relief({ x, y, z }: Vector3Like, sol = _hDessine): number | null {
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
      return { x: wX(u), y: _hDessine(u, v) + h, z: wZ(v), nom };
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

/**
 * Shadows that would cross a ridge: what the ground hides from the moon, and the game lets cast all
 * the same.
 */
function ombres(n = 500) {
  const tous = porteurs(Math.max(50, n));
  // Deep under the summit nobody sees the moon: else nothing was compared.
  const fond = { x: 0, y: _hDessine(0.5, 0.5) - 100, z: 0 };
  const temoin = relief(fond) !== null && !voitLaLune(fond.x, fond.y, fond.z);
  if (!tous.length) return { testes: 0, note: '⛔ rien ne se dresse encore : rien de comparé' };
  const caches = tous.flatMap((p) => {
    const d = relief(p);
    return d === null ? [] : [{ ...p, d }];
  });
  const orphelines = caches.filter(({ x, y, z }) => voitLaLune(x, y, z));
  const adresses = orphelines.slice(0, 8).map(({ nom, x, z, d }) => {
    const ou = repereDe(enCarte(x), enCarte(z)) ?? '?';
    return `${nom} en ${ou} — obstacle à ${d} m`;
  });
  tableau(`🌑 OMBRES ORPHELINES — ${tous.length} porteurs testés`, [
    [`${caches.length} sont à l'ombre du relief (ils ne doivent projeter AUCUNE ombre)`],
    [
      `${orphelines.length} ${orphelines.length ? '⛔ en projettent une' : '✅ aucune n’en projette'}`,
    ],
    ...adresses.map((a) => [`   · ${a}`]),
    [temoin ? 'témoin ✅' : '⛔ TÉMOIN EN ÉCHEC : rien de comparé'],
  ]);
  return {
    ...{ testes: tous.length, a_l_ombre: caches.length },
    ...{ orphelines_maintenant: orphelines.length, adresses, temoin_ok: temoin },
  };
}

export const commandes = {
  ombreProche: prend(oui, ombreProche),
  ombreSimule: prend(nombre(0, 5000, 'des mètres'), ombreSimule),
  ombreBattement: prend(
    [nombre(0.01, 100, 'des mètres par image'), entier(1, 10_000, 'des images')],
    ombreBattement,
  ),
  ombres: prend(entier(1, 20_000, 'un nombre d’objets'), ombres),
} satisfies Commandes;
