// Pictures of any place from any side, in `captures/`, and what helps to say what a shape on them is.
import { AmbientLight, Color, type Mesh, type Object3D, OrthographicCamera, Vector3 } from 'three';
import { arrondi } from '../../commun/calcul';
import { worldMeters } from '../../commun/coordonnees';
import { editObjects } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { bvU } from '../../render/ciel/brume-vallee';
import { moon } from '../../render/ciel/ciel-nuit';
import { hemiLight, moonLight } from '../../render/ciel/lumiere-nuit';
import { reglages as eclairage } from '../../render/lampes/eclairage';
import { flaquesLoinMaj } from '../../render/lampes/flaques';
import { reglages as ombreSol, setOmbreSol } from '../../render/ombres/horizon-lune';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { reglages as paliers, updateDecorLod } from '../../world/decor/decor-paliers';
import { reglages as tri, trieDecor } from '../../world/decor/decor-regroupe';
import {
  type Commandes,
  champs,
  mot,
  motif,
  nombre,
  oui,
  prend,
  requis,
  soit,
  texte,
  tout,
  X,
  Z,
} from '../prend';
import { rideau } from '../probes/render/banc-cout';
import { capHorsEcran } from './captures';

type Champ = [objet: object, cle: string, valeur: unknown];

/** Sets fields for the time of a picture; the answer puts them back. */
function pose(champs: readonly Champ[]): () => void {
  const avant = champs.map(([o, cle]) => (o as Record<string, unknown>)[cle]);
  for (const [o, cle, v] of champs) Object.assign(o, { [cle]: v });
  return () => champs.forEach(([o, cle], i) => void Object.assign(o, { [cle]: avant[i] }));
}

/** Decor in the forms that the camera's new place asks for. */
export function decorVu(): void {
  etatVue.camera.updateMatrixWorld();
  updateDecorLod();
  trieDecor(innerHeight);
  flaquesLoinMaj();
}

const dit = (nom: string, ok: boolean): string =>
  `captures/${nom}.png ${ok ? 'écrite ✅' : 'refusée ⛔'}`;

/**
 * A picture from `altM` metres above x, z, with the north at the top, or from the game's own camera
 * ("jeu"); `sans` may leave out the lights on the snow ("flaques").
 */
async function photo(
  nom = 'photo',
  altM: number | 'jeu' = 120,
  sans = '',
  xM = 0,
  zM = 0,
): Promise<string> {
  const { camera, renderer } = etatVue;
  const { width, height } = renderer!.domElement;
  const [place, regard, haut] = [camera.position, camera.quaternion, camera.up].map((v) =>
    v.clone(),
  );
  const remet = pose(sans === 'flaques' ? [[eclairage, 'ENABLE_LIGHT_POOLS', false]] : []);
  let envoi: Promise<boolean>;
  try {
    if (altM !== 'jeu') {
      const y = hDessineXZ(xM, zM);
      camera.up.set(0, 0, -1);
      camera.position.set(xM, y + altM, zM);
      camera.lookAt(xM, y, zM);
    }
    decorVu();
    envoi = capHorsEcran(nom, width, height, camera);
  } catch (e) {
    return `photo ratée : ${(e as Error).message}`;
  } finally {
    remet();
    camera.position.copy(place as Vector3);
    camera.quaternion.copy(regard as typeof camera.quaternion);
    camera.up.copy(haut as Vector3);
    decorVu();
  }
  return dit(nom, await envoi);
}

/** Below this distance the camera may come close to the snow. */
const PRES_M = 20;

/** Puts the camera beside x, z as `regarde` does, and answers the height of the snow there. */
function place(cx: number, cz: number, azDeg = 35, dist = 70, haut = 22, viseY = 0): number {
  const { camera } = etatVue;
  const a = (azDeg * Math.PI) / 180;
  const y = hDessineXZ(cx, cz);
  const [px, pz] = [cx + Math.sin(a) * dist, cz + Math.cos(a) * dist];
  const marge = dist < PRES_M ? 1.5 : 8;
  camera.position.set(px, Math.max(y + haut, hDessineXZ(px, pz) + marge), pz);
  camera.lookAt(cx, y + viseY, cz);
  decorVu();
  return y;
}

/** What one may ask of a view: x, z, degrees, metres away and up. */
export const VUE_DE = [
  ...[X, Z, nombre(-3600, 3600, 'un azimut')],
  ...[nombre(0.1, 20_000, 'une distance'), nombre(-5000, 20_000, 'une hauteur')],
];

/** Takes pictures from there; whoever calls it puts the camera back. */
export const vueDe =
  (...lieu: Parameters<typeof place>) =>
  (nom: string): Promise<boolean> => {
    place(...lieu);
    return capHorsEcran(nom, 1280, 720, etatVue.camera);
  };

/** A picture of x, z from the side; 0 degrees looks north, 90 west. The camera stays there. */
function regarde(
  cx: number,
  cz: number,
  azDeg = 35,
  dist = 70,
  haut = 22,
  viseY = 0,
  nomForce?: string,
) {
  const y = place(cx, cz, azDeg, dist, haut, viseY);
  const [rx, ry, rz] = [cx, y, cz].map(Math.round);
  const nom = nomForce ?? `vue-${rx}_${rz}-az${Math.round(azDeg)}-d${Math.round(dist)}`;
  void capHorsEcran(nom, 1280, 720, etatVue.camera);
  console.log(
    `👁️ caméra à ${dist} m, ${haut} m de haut, azimut ${azDeg}° — cible (${rx}, ${ry}, ${rz})`,
  );
  return { cible: [rx, ry, rz], fichier: `captures/${nom}.png` };
}

/** Names of hidden things that a view lists. */
const NOMS_MAX = 14;

const VUE = {
  /** Sides in pixels of the whole picture and of a tile; margin as a share of the mountain's side. */
  n: 4096,
  tuile: 1024,
  etendue: 0.5,
  nom: 'vue-dessus',
  /** Leaves out light and haze of all kinds, not only snow and sky. */
  voiles: false,
  ambiance: 0.1,
  fond: 0x0a0d14,
  hemi: 0.3,
  lune: 1.8,
  expo: 1.05,
};

function premiereMatiere(o: Object3D) {
  return [(o as Mesh).material].flat()[0];
}

/** What would hang between the mountain and a camera in the sky. */
function voiles(tous: boolean): Object3D[] {
  const trouves: Object3D[] = [];
  etatVue.scene.traverseVisible((o) => {
    const matiere = premiereMatiere(o);
    if (!matiere || matiere.depthWrite) return;
    // The sky is drawn before everything else.
    if (tous || 'isPoints' in o || 'isSprite' in o || o.renderOrder < 0) trouves.push(o);
  });
  return trouves;
}

/** What a view leaves out, by name. */
function nomsVoiles(caches: readonly Object3D[]): string {
  const noms = new Set(caches.map((o) => o.name || premiereMatiere(o)?.name || '(sans nom)'));
  return [...noms].slice(0, NOMS_MAX).join(', ');
}

/** Light without a long shadow or any haze, and all decor in its simple form. */
function eclaireDessus({ fond, hemi, lune, expo }: typeof VUE): () => void {
  const { scene, renderer } = etatVue;
  const remet = pose([
    [paliers, 'ENABLE_DECOR_LOD', false],
    [tri, 'EDIT_CULL_PX', 0],
    [tri, 'EDIT_CULL_MAX', Number.POSITIVE_INFINITY],
    // Without any fog all materials would compile anew.
    [Object(scene.fog), 'near', 1e8],
    [Object(scene.fog), 'far', 1e9],
    [scene, 'background', new Color(fond)],
    [scene, 'backgroundIntensity', 1],
    [renderer!, 'toneMappingExposure', expo],
    [hemiLight, 'intensity', hemi],
    [moonLight, 'intensity', lune],
    [moonLight.shadow, 'intensity', 0],
    [moon, 'visible', false],
    [bvU.max, 'value', 0],
    [bvU.portee, 'value', 1e9],
  ]);
  const place = moonLight.position.clone();
  moonLight.position.set(-0.35, 1, -0.35).multiplyScalar(20_000);
  setOmbreSol(false);
  return () => {
    remet();
    moonLight.position.copy(place);
    setOmbreSol(ombreSol.ENABLE_OMBRE_SOL);
  };
}

/** The whole mountain from above, tile by tile. */
async function vueDessus(opt: Partial<typeof VUE> = {}) {
  const o = { ...VUE, ...opt };
  const [n, tuile] = [o.n, o.tuile].map((px) => Math.max(256, Math.round(px)));
  const metres = worldMeters * (1 + 2 * o.etendue);
  const tuiles = Math.ceil(n / tuile);
  const cmParPixel = arrondi((100 * metres) / n, 2);
  const { scene } = etatVue;
  const camera = new OrthographicCamera(
    -metres / 2,
    metres / 2,
    metres / 2,
    -metres / 2,
    1,
    40_000,
  );
  camera.up.set(0, 0, -1);
  camera.position.set(0, 12_000, 0);
  camera.lookAt(0, 0, 0);
  const bord = (metres / 10 - worldMeters / 10) / 2;
  const prevus = voiles(o.voiles);
  console.log(
    [
      `[vue] ${n}×${n} sur ${metres} m = ${cmParPixel.toFixed(1)} cm/px · ${tuiles}×${tuiles} tuiles de ${tuile}`,
      `   👁️ ${prevus.length} voiles masqués (couches sans écriture de profondeur) : ${nomsVoiles(prevus)}`,
      `   🗺️ pour la minimap : viewBox 0 0 ${metres / 10} ${metres / 10}  (1 unité = 10 m · le terrain occupe les 500 unités du centre, soit ${bord} unités de marge de chaque côté)`,
    ].join('\n'),
  );
  let ecrites = 0;
  for (let k = 0; k < tuiles ** 2; k++) {
    const [i, j] = [k % tuiles, Math.floor(k / tuiles)];
    camera.setViewOffset(n, n, i * tuile, j * tuile, tuile, tuile);
    const rang = [j, i].map((r) => String(r).padStart(2, '0')).join('-');
    // The game goes on while a tile is on its way: it gets its light back each time.
    const remet = eclaireDessus(o);
    const caches = voiles(o.voiles);
    const lumiere = new AmbientLight(0xffffff, o.ambiance);
    let envoi: Promise<boolean>;
    try {
      scene.add(lumiere);
      decorVu();
      for (const cache of caches) cache.visible = false;
      envoi = capHorsEcran(`${o.nom}-${n}-${tuile}-${rang}`, tuile, tuile, camera);
    } finally {
      for (const cache of caches) cache.visible = true;
      lumiere.removeFromParent();
      remet();
      decorVu();
    }
    if (await envoi) ecrites++;
    else console.warn(`[vue] tuile ${j},${i} refusée par le serveur`);
    console.log(`   tuile ${k + 1}/${tuiles ** 2}`);
  }
  console.log(`[vue] ${ecrites}/${tuiles ** 2} tuiles écrites dans captures/`);
  return { n, tuile, tuiles, ecrites, metres, cmParPixel };
}

const _cacheDbg: Object3D[] = [];
/** What sorts by distance sets `visible` anew with each image, so that alone would hide nothing for long. */
const rideauDbg = rideau();

/** Hides all meshes and placed objects that `mot` names, or shows again what was hidden: is the shape gone? */
function cacher(mot?: string): number | undefined {
  if (!mot) {
    rideauDbg.leve();
    for (const rec of editObjects) {
      if (_cacheDbg.includes(rec.root)) rec.emprise = undefined;
    }
    console.log(`👁️ tout remis (${_cacheDbg.length} objets)`);
    _cacheDbg.length = 0;
    return undefined;
  }
  const cherche = new RegExp(mot, 'i');
  const caches: Object3D[] = [];
  const deja = new Set(_cacheDbg);
  etatVue.scene.traverse((o) => {
    if (!('isMesh' in o) || !o.visible || deja.has(o)) return;
    const noms = [o.name, o.parent?.name, premiereMatiere(o)?.name].join(' ');
    if (cherche.test(noms)) caches.push(o);
  });
  // Lots draw most placed objects, whose own meshes are hidden already. One without size is left out.
  for (const rec of editObjects) {
    if (deja.has(rec.root) || !cherche.test(rec.type)) continue;
    rec.emprise = { taille: 0, milieu: new Vector3(), rayon: 0 };
    caches.push(rec.root);
  }
  _cacheDbg.push(...caches);
  const dessous: Object3D[] = [];
  for (const o of _cacheDbg) o.traverse((enfant) => dessous.push(enfant));
  rideauDbg.cache(dessous);
  console.log(
    `👁️ ${caches.length} objets « ${mot} » masqués — regarde si la forme a disparu. \`__M.cacher()\` pour tout remettre.`,
  );
  return caches.length;
}

/** Shows all placed objects, however small or far, until `false`. Tells how many that has changed. */
function voirPoses(on = true) {
  const vues = () => new Set(editObjects.filter(({ root }) => root.visible));
  const avant = vues();
  remetPoses?.();
  remetPoses = on
    ? pose([
        [tri, 'EDIT_CULL_PX', 0],
        [tri, 'EDIT_CULL_MAX', Number.POSITIVE_INFINITY],
      ])
    : null;
  trieDecor(innerHeight);
  const apres = vues();
  return {
    forces: [...apres].filter((o) => !avant.has(o)).length,
    rendus: [...avant].filter((o) => !apres.has(o)).length,
    montres: apres.size,
    note: on
      ? 'tient jusqu’à __M.voirPoses(false) ; ce qui est hors du champ n’est jamais montré'
      : 'le tri par taille et par distance décide à nouveau',
  };
}

let remetPoses: (() => void) | null = null;

/** Of a file. */
const NOM = texte('un nom', /^[\w-][\w .-]{0,99}$/);

export const commandes = {
  _cacheDbg,
  photo: prend(
    [NOM, soit(mot('jeu'), nombre(-100, 20_000, 'des mètres')), mot('', 'flaques'), X, Z],
    photo,
  ),
  regarde: prend(
    [
      ...[
        requis(X),
        requis(Z),
        nombre(-3600, 3600, 'un azimut'),
        nombre(0.1, 20_000, 'une distance'),
      ],
      ...[nombre(-5000, 20_000, 'une hauteur'), nombre(-5000, 5000, 'la hauteur visée'), NOM],
    ],
    regarde,
  ),
  vueDessus: prend(
    champs({
      ...{
        n: nombre(1, 16_384),
        tuile: nombre(1, 4096),
        etendue: nombre(0, 5),
        nom: NOM,
        voiles: oui,
      },
      ...{ ambiance: nombre(), fond: nombre(), hemi: nombre(), lune: nombre(), expo: nombre() },
    }),
    vueDessus,
  ),
  cacher: prend(motif, cacher),
  voirPoses: prend(tout, voirPoses),
} satisfies Commandes;
