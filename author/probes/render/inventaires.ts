// Who asks the graphics card for what: draw calls, triangles, memory. Counts are exact, and need no
// card to be taken.
import {
  type BatchedMesh,
  Frustum,
  HalfFloatType,
  type InstancedMesh,
  type Material,
  Matrix4,
  type Object3D,
  RedFormat,
  RGFormat,
  type Sprite,
  type Texture,
} from 'three';
import { arrondi } from '../../../commun/calcul';
import { crMsg } from '../../../commun/message';
import { editObjects } from '../../../etat/etat-objets';
import { etatVue } from '../../../etat/etat-vue';
import { moonLight } from '../../../render/ciel/lumiere-nuit';
import { presetOmbre } from '../../../render/ombres/ombres-lune';
import { entreesDe, racinesFixes } from '../../../world/decor/decor-regroupe';
import { majCroix } from '../../../world/mobilier/croix-chute';
import { majJalons } from '../../../world/mobilier/jalons-chute';
import { tableau } from '../../bancs/mesures';
import { autre, type Commandes, entier, mot, prend, rien } from '../../prend';
import { parCle } from '../world/lieux';
import { bancImages, dessins, objetsDe, rideau } from './banc-cout';
import type { Dessin } from './parcours';

/** What something belongs to, by the first of these words in its name or a parent's. */
const FAMILLES: readonly [famille: string, mots: RegExp][] = [
  ['lugeur', /lugeur|rider/i],
  ['sapins', /sapin|tree|arbre|winter|feuillage|ecorce|pastille|^image$/i],
  ['jalons', /jalon/i],
  ['croix', /croix/i],
  ['filets', /filet|maille/i],
  ['bêtes', /^bete|cerf|chien|renard|lapin|husky|biche|loup|aigle/i],
  ['dameuses', /dameuse/i],
  ['rails', /rail|slide/i],
  ['balises', /balise/i],
  ['canons', /canon/i],
  ['troncs', /tronc/i],
  ['pierres', /pierre|rock|roche|eboulis|carriere/i],
  ['bâtiments', /chalet|batiment|building|maison|house|refuge|cabane|niche/i],
  ['tremplins', /kicker|tremplin|pumptrack/i],
  ['drapeaux', /drapeau|oriflamme|fanion|guirlande|manche-/i],
  ['panneaux', /panneau|pancarte|direction|arche/i],
  ['lumières', /halo|flaque|fenetres|lueur|faisceau|lamp|lanterne|foret/i],
  ['terrain', /terrain|massif|\bsol\b/i],
  ['ciel', /auror|ciel|sky|moon|lune|star|etoile|vou?te|voie/i],
];

export const SANS_NOM = '(sans nom)';

/** What none of the words names is a family of its own, or `sinon`. */
export function familleDe(noms: readonly string[], sinon = noms[0] ?? SANS_NOM): string {
  for (const nom of noms) {
    const famille = FAMILLES.find(([, mots]) => mots.test(nom));
    if (famille) return famille[0];
  }
  return sinon;
}

/** Names of a drawn thing, its own first, then those of its parents and of its material. */
export function nomsDe({ objet, materiaux }: Dessin): string[] {
  const noms: string[] = [];
  for (let o: Object3D | null = objet; o && o !== etatVue.scene; o = o.parent) noms.push(o.name);
  return [...noms, materiaux[0].name].filter(Boolean);
}

/** A model's name without its folder. */
export function nomModele(type: string): string {
  return type.replace(/^glb:(.*\/)?/, '').replace(/\.glb$/, '') || '?';
}

/** Something that costs triangles: a mesh, or all objects of one model in a lot. */
interface Poste {
  /** Its own name first, then those of its parents. */
  noms: string[];
  copies: number;
  triangles: number;
}

/** What lots draw, by model: a lot holds houses, fences and signs at once. */
function postesDesLots(ombre: boolean): Poste[] {
  const postes = new Map<string, Poste>();
  const compte = (nom: string, root: Object3D): void => {
    if (!root.visible) return;
    let triangles = 0;
    for (const { lot, id } of entreesDe(root)) {
      if (!lot.visible || (ombre && !lot.castShadow)) continue;
      triangles += lot.getGeometryRangeAt(lot.getGeometryIdAt(id))!.vertexCount / 3;
    }
    if (!triangles) return;
    const poste = postes.get(nom) ?? { noms: [nom], copies: 0, triangles: 0 };
    postes.set(nom, poste);
    poste.copies++;
    poste.triangles += triangles;
  };
  for (const { root, type } of editObjects) compte(nomModele(type), root);
  for (const root of racinesFixes) compte(root.name || 'décor fixe', root);
  return [...postes.values()];
}

/** All that is drawn, or all that casts a shadow, wherever the camera looks. */
export function postes(ombre = false): Poste[] {
  const seuls = dessins().filter(
    ({ objet, triangles }) =>
      triangles > 0 && !('isBatchedMesh' in objet) && (!ombre || objet.castShadow),
  );
  return [
    ...postesDesLots(ombre),
    ...seuls.map((d) => ({ noms: nomsDe(d), copies: d.copies, triangles: d.triangles })),
  ];
}

/** Sums by key, the largest first. */
export function sommes<T>(
  liste: readonly T[],
  cle: (x: T) => string,
  valeur: (x: T) => number,
): [cle: string, somme: number, nombre: number][] {
  const totaux = new Map<string, [number, number]>();
  for (const x of liste) {
    const [somme, nombre] = totaux.get(cle(x)) ?? [0, 0];
    totaux.set(cle(x), [somme + valeur(x), nombre + 1]);
  }
  return [...totaux]
    .map(([c, [somme, nombre]]): [string, number, number] => [c, somme, nombre])
    .sort((a, b) => b[1] - a[1]);
}

const millions = (n: number): string => (n / 1e6).toFixed(2);

/** Who has how many triangles drawn; "ombre" counts those that cast shadows alone. */
function coutTriangles(quoi?: 'ombre') {
  const tous = postes(quoi === 'ombre');
  const total = tous.reduce((n, { triangles }) => n + triangles, 0);
  const familles = sommes(
    tous,
    ({ noms }) => familleDe(noms),
    ({ triangles }) => triangles,
  );
  const { calls, triangles } = etatVue.renderer!.info.render;
  const parFamille = familles.map(
    ([nom, n]) => `${nom} : ${millions(n)} M (${Math.round((100 * n) / Math.max(1, total))} %)`,
  );
  tableau(
    `🔺 ${millions(total)} M de triangles soumis · ${calls} appels`,
    parFamille.slice(0, 15).map((ligne) => [ligne]),
  );
  return {
    soumis_millions: arrondi(total / 1e6),
    rendus_millions: arrondi(triangles / 1e6),
    appels: calls,
    par_famille: parFamille,
    anonymes: tous.filter(({ noms }) => !noms.length).length,
    les_dix_plus_gros: tous
      .sort((a, b) => b.triangles - a.triangles)
      .slice(0, 10)
      .map(({ noms, copies, triangles: n }) => ({
        nom: noms[0] ?? '?',
        fam: familleDe(noms),
        tri_par_copie: Math.round(n / Math.max(1, copies)),
        copies,
        total: Math.round(n),
      })),
  };
}

const RESTE = 'reste';

/** Kinds of objects for draw calls: a lot is one call, whatever it holds. */
function familleAppels(d: Dessin): string {
  const { objet } = d;
  if ('isBatchedMesh' in objet) return 'lots';
  if ('isPoints' in objet) return 'images';
  return familleDe(nomsDe(d), RESTE);
}

/**
 * Who asks for the draw calls of the current view, its shadows included: each family is left out of
 * one image.
 */
function coutAppels() {
  const { cache, leve } = rideau();
  const compte = (liste: readonly Dessin[]): number => {
    cache(objetsDe(liste));
    return bancImages(1).calls;
  };
  try {
    // The first image may still owe the fire its shadow.
    bancImages(1);
    const total = compte([]);
    const mesure = (groupes: readonly (readonly [string, Dessin[]])[]) =>
      groupes
        .map(([nom, liste]) => ({ nom, objets: liste.length, appels: total - compte(liste) }))
        .sort((a, b) => b.appels - a.appels);
    const familles = parCle(dessins(), familleAppels);
    const parNom = parCle(familles.get(RESTE) ?? [], (d) => nomsDe(d)[0] ?? SANS_NOM);
    const lignes = mesure([...familles]);
    const detail = mesure([...parNom].sort(([, a], [, b]) => b.length - a.length).slice(0, 12));
    const rang = ({ nom, objets, appels }: (typeof lignes)[0]) => [
      nom,
      appels,
      ` appels   (${objets} objets)`,
    ];
    tableau(
      `🔢 D OU VIENNENT LES ${total} ORDRES DE DESSIN (vue courante)`,
      lignes.flatMap((l) => [
        rang(l),
        ...(l.nom === RESTE ? detail.map((d) => rang({ ...d, nom: `   · ${d.nom}` })) : []),
      ]),
      [30, -5],
    );
    const fiche = (liste: typeof lignes) =>
      Object.fromEntries(liste.map(({ nom, objets, appels }) => [nom, { objets, appels }]));
    return { total, par_famille: fiche(lignes), detail_du_reste: fiche(detail) };
  } finally {
    leve();
    bancImages(1);
  }
}

/** Draw calls in the camera's view, by object; those of the shadows don't count. */
function dessin(): number {
  const { camera, renderer } = etatVue;
  camera.updateMatrixWorld();
  const champ = new Frustum().setFromProjectionMatrix(
    new Matrix4().multiplyMatrices(camera.projectionMatrix, camera.matrixWorldInverse),
  );
  const dedans = (o: Object3D): boolean =>
    !o.frustumCulled ||
    ('isSprite' in o ? champ.intersectsSprite(o as Sprite) : champ.intersectsObject(o));
  const types = new Map(editObjects.map(({ root, type }) => [root, type]));
  const nom = (d: Dessin): string => {
    for (let o: Object3D | null = d.objet; o; o = o.parent) {
      if (types.has(o)) return `posé à l'éditeur · ${nomModele(types.get(o)!)}`;
    }
    const { objet, copies, materiaux } = d;
    const sommets = objet.geometry.getAttribute('position')?.count ?? 0;
    const precis = objet.name === 'lot-decor' ? ` ${materiaux[0].name}` : '';
    return (
      (nomsDe(d)[0] ||
        `(sans nom) ${objet.type}${copies > 1 ? ` ×${copies}` : ''} · ${sommets} pts`) + precis
    );
  };
  const vus = dessins().filter(({ objet }) => dedans(objet));
  const total = vus.reduce((n, { appels }) => n + appels, 0);
  const appels = sommes(vus, nom, (d) => d.appels);
  const triangles = new Map(sommes(vus, nom, (d) => d.triangles).map(([cle, n]) => [cle, n]));
  tableau(
    `📊 ${total} dessins dans le champ · ${appels.length} familles`,
    appels
      .slice(0, 15)
      .map(([cle, n]) => [n, ` appel(s) · ${millions(triangles.get(cle)!)} M tri · ${cle}`]),
    [-5],
  );
  const poses = appels.filter(([cle]) => cle.startsWith('posé')).reduce((n, [, k]) => n + k, 0);
  crMsg(
    [
      `📊 ${total} dessins dans le champ (moteur ${renderer!.info.render.calls}) · dont ${poses} posés à l'éditeur`,
      ...appels.slice(0, 6).map(([cle, n]) => `${n} × ${cle.slice(0, 46)}`),
    ].join('\n'),
    18_000,
  );
  return total;
}

/** How many sets of instances are sent to the card anew while markers and crosses stand still. */
function matricesRenvoyees(pas = 60) {
  const n = Math.max(1, Math.floor(pas) || 60);
  const lots: InstancedMesh[] = [];
  etatVue.scene.traverse((o) => {
    if ('isInstancedMesh' in o) lots.push(o as InstancedMesh);
  });
  let renvois = 0;
  for (let k = 0; k < n; k++) {
    const avant = lots.map(({ instanceMatrix }) => instanceMatrix.version);
    majJalons(1 / 60);
    majCroix(1 / 60);
    renvois += lots.filter(({ instanceMatrix }, i) => instanceMatrix.version !== avant[i]).length;
  }
  return {
    lots_instancies: lots.length,
    pas_simules: n,
    renvois_a_l_arret: renvois,
    par_image: arrondi(renvois / n),
    note: '0 attendu a l arret ; pendant un fauchage, seuls les lots touches',
  };
}

const MO = 2 ** 20;

/** Estimated size on the card in MB; 0 for a picture that hasn't come yet. */
export function poidsTexture(t: Texture): number {
  const { width = 0, height = 0, depth = 1 } = (t.image ?? {}) as Partial<Record<string, number>>;
  const canaux = t.format === RedFormat ? 1 : t.format === RGFormat ? 2 : 4;
  const octets = canaux * (t.type === HalfFloatType ? 2 : 1);
  const reduites = t.generateMipmaps || t.mipmaps!.length > 1 ? 1.34 : 1;
  return ((width * height * depth * octets) / MO) * reduites;
}

/** Calls `voit` with each texture that a material reads, grafts included, and its name there. */
export function texturesDe(mat: Material, voit: (t: Texture, nom: string) => void): void {
  // What a graft adds stands only in the program's own list.
  const { uniforms } = etatVue.renderer!.properties.get(mat) as { uniforms?: object };
  const lus = { ...mat, ...(uniforms ?? (mat as { uniforms?: object }).uniforms) };
  for (const [nom, v] of Object.entries(lus)) {
    for (const t of [(v as { value?: unknown } | null)?.value ?? v].flat()) {
      if ((t as Texture | null)?.isTexture) voit(t as Texture, nom);
    }
  }
}

/** Who takes the card's memory: pictures that materials read, and the moon's shadow map. */
function memoireVideo() {
  const { px } = presetOmbre();
  const lune = (4 * px * px) / MO;
  const vues = new Set<Texture | null | undefined>([
    moonLight.shadow.map?.texture,
    moonLight.shadow.map?.depthTexture,
  ]);
  const textures: { nom: string; px: string; mo: number }[] = [];
  etatVue.scene.traverse((o) => {
    for (const mat of [(o as BatchedMesh).material ?? []].flat()) {
      texturesDe(mat, (t, nom) => {
        const mo = vues.has(t) ? 0 : poidsTexture(t);
        vues.add(t);
        if (!mo) return;
        const { width, height, depth = 1 } = t.image as Record<string, number>;
        const taille = `${width}×${height}${depth > 1 ? `×${depth}` : ''}`;
        textures.push({ nom: `${mat.name || o.name || '?'}.${nom}`, px: taille, mo });
      });
    }
  });
  textures.sort((a, b) => b.mo - a.mo);
  const total = lune + textures.reduce((n, { mo }) => n + mo, 0);
  return {
    total_estime_Mo: Math.round(total),
    textures: textures.length,
    carte_ombre_lune_Mo: arrondi(lune, 1),
    les_dix_plus_grosses: textures.slice(0, 10).map((t) => ({ ...t, mo: arrondi(t.mo, 1) })),
    note: 'estimation (largeur x hauteur x couches x octets, +33 % si mipmaps) — ordres de grandeur',
  };
}

export const commandes = {
  coutAppels: prend(rien, coutAppels),
  coutTriangles: prend([[mot('ombre')], [autre]], coutTriangles),
  dessin: prend(rien, dessin),
  matricesRenvoyees: prend(entier(0, 3600, 'des pas'), matricesRenvoyees),
  memoireVideo: prend(rien, memoireVideo),
} satisfies Commandes;
