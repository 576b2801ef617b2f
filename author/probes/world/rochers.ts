// Boulders: how many lie on the mountain, how high they are, and which snow they wear.

import {
  Box3,
  type BufferGeometry,
  type Material,
  type Mesh,
  type MeshStandardMaterial,
  type Object3D,
  type PerspectiveCamera,
  Vector3,
} from 'three';
import { arrondi, clampv } from '../../../commun/calcul';
import { wX, wZ } from '../../../commun/coordonnees';
import { editObjects, type recObjet } from '../../../etat/etat-objets';
import { etatVue } from '../../../etat/etat-vue';
import { materiauxDe, pourChaqueMesh } from '../../../ride/modeles/models';
import { hDessine } from '../../../terrain/dessin/sol-dessine';
import { estMatiereRocherPack } from '../../../terrain/rochers/rochers-pack';
import { chaqueCopie } from '../../../world/decor/decor-paliers';
import { decorRegroupeBascule, estEnLot } from '../../../world/decor/decor-regroupe';
import { quantile } from '../../bancs/mesures';
import { type Commandes, type Genre, mot, motif, nombre, prend, soit, tout } from '../../prend';
import { capHorsEcran } from '../../prises/captures';
import { parCle } from './lieux';

/** Higher than any boulder is meant to be, in metres. */
const GEANT_M = 10;
/** Pixels of the stone's picture across a boulder. */
const TEXELS = 450;

/**
 * One line of the census, whatever the boulder's origine, so that the counts and quantiles can
 * treat both kinds alike.
 */
interface Rocher {
  /**
   * Height in the world, with the scale of the copy or object already applied.
   */
  h: number;
  /**
   * "semé" comes from the copies of the decor, "posé" from `editObjects`.
   */
  origine: 'semé' | 'posé';
  mat: string;
  /** Corners of its mesh. */
  som: number;
  /**
   * For a sown boulder this is the origin of its copy; for a placed one, the middle of its box.
   */
  x: number;
  z: number;
}

/**
 * Stone is recognised by the material's name alone, and a missing material or name is tested as an
 * empty text.
 */
const pierreDe = (mats: readonly Material[]): Material | undefined =>
  mats.find((m) => estMatiereRocherPack(m?.name ?? ''));

/**
 * Height in the geometry's own units, before any scale. The box is computed once and stays on the
 * geometry, so copies that share it do not pay again.
 */
const hauteurDe = (geo: BufferGeometry): number => {
  if (!geo.boundingBox) geo.computeBoundingBox();
  return geo.boundingBox!.max.y - geo.boundingBox!.min.y;
};

function tousLesRochers(): Rocher[] {
  const trouves: Rocher[] = [];
  const axe = new Vector3();
  chaqueCopie((modele, place, estArbre) => {
    if (estArbre) return;
    // The first stone piece stands for the whole model, so each copy counts as one boulder at
    // most.
    const piece = modele.find(({ mat }) => pierreDe([mat]));
    if (!piece) return;
    // Column 1 of the matrix is the copy's own vertical axis, and its length is the vertical
    // scale: a geometry 1.5 high scaled by 2 gives 3. For a leaning copy this is the height along
    // its own axis, not along that of the world.
    const h = hauteurDe(piece.geo) * axe.setFromMatrixColumn(place, 1).length();
    // Elements 12 and 14 hold the x and z of the translation, as three stores matrices column by
    // column.
    const [x, z] = [place.elements[12], place.elements[14]];
    const som = piece.geo.getAttribute('position').count;
    trouves.push({ h, origine: 'semé', mat: piece.mat.name, som, x, z });
  });
  const boite = new Box3();
  for (const { root } of editObjects) {
    // Counting goes by mesh here: a placed object with two stone meshes adds two lines. The shared
    // box is read before the next mesh overwrites it.
    pourChaqueMesh(root, (mesh) => {
      const pierre = pierreDe(materiauxDe(mesh));
      if (!pierre) return;
      const { min, max } = boite.setFromObject(mesh);
      const [x, z] = [(min.x + max.x) / 2, (min.z + max.z) / 2];
      const som = mesh.geometry.getAttribute('position').count;
      trouves.push({ h: max.y - min.y, origine: 'posé', mat: pierre.name, som, x, z });
    });
  }
  // Leaves out what is 1 cm high or less, such as a copy scaled down to nothing.
  return trouves.filter(({ h }) => h > 0.01);
}

const enBref = ({ h, x, z, som }: Rocher) => ({
  ...{ som, h: arrondi(h, 1), x: arrondi(x, 1), z: arrondi(z, 1) },
});

/** Counts and sizes of all boulders; "ou" finds high ones by how coarse their meshes are. */
export function rochers(mode?: 'ou') {
  const tous = tousLesRochers();
  if (mode === 'ou') {
    // Fewest corners first and, among equals, the highest first, so the coarsest large boulders
    // lead and the finest close the list. With fewer than nine the two extracts overlap: out of
    // five, three appear in both.
    const hauts = tous.filter(({ h }) => h >= 2.2).sort((a, b) => a.som - b.som || b.h - a.h);
    return {
      n: hauts.length,
      plus_grossiers: hauts.slice(0, 6).map(enBref),
      plus_fins: hauts.slice(-3).map(enBref),
    };
  }
  const hauteurs = tous.map(({ h }) => h);
  // Without boulders the quantiles are null, so an empty mountain is not mistaken for one with
  // boulders of height 0.
  const q = (p: number): number | null => (tous.length ? arrondi(quantile(hauteurs, p), 1) : null);
  // Centimetres of rock covered by one pixel of the picture: a boulder of 4.5 m gives 450 / 450,
  // that is 1.
  const cm = (p: number): number =>
    arrondi(tous.length ? (100 * quantile(hauteurs, p)) / TEXELS : 0);
  const geants = tous.filter(({ h }) => h >= GEANT_M);
  return {
    total: tous.length,
    poses: tous.filter(({ origine }) => origine === 'posé').length,
    semes: tous.filter(({ origine }) => origine === 'semé').length,
    hauteur_m: {
      ...{ min: q(0), p25: q(0.25), median: q(0.5), p75: q(0.75), p95: q(0.95), max: q(1) },
    },
    au_dessus_de_10m: geants.length,
    geants: geants.map((r) => ({ origine: r.origine, mat: r.mat, ...enBref(r) })),
    cm_par_texel: { petit: cm(0), median: cm(0.5), gros: cm(1) },
  };
}

/**
 * A material without this colour reads as black.
 */
const hex = (c?: { getHexString(): string }): string => `#${c?.getHexString() ?? '000000'}`;

/** A mesh and what it wears. */
interface Habit {
  mesh: Mesh;
  mat: MeshStandardMaterial;
}

/** Names of the parents of a mesh, the highest first, then its own. */
function adresse(mesh: Mesh): string {
  // Ancestors are met from the nearest to the farthest, and each goes in front, which puts the
  // highest first. Those without a name are skipped. The last seven names are kept, then the text
  // is cut at 70 characters.
  const noms = [mesh.name || '(sans nom)'];
  mesh.traverseAncestors(({ name }) => name && noms.unshift(name));
  return noms.slice(-7).join(' < ').slice(0, 70);
}

function seVoit(mesh: Object3D): boolean {
  // In three a hidden parent hides all that hangs under it, so the mesh's own flag is not enough.
  let vu = mesh.visible;
  mesh.traverseAncestors((o) => {
    vu &&= o.visible;
  });
  return vu;
}

/** Snow and stone of the models in the scene, by their colours. */
function inventaire() {
  const neiges: Habit[] = [];
  const pierres: Habit[] = [];
  pourChaqueMesh(etatVue.scene, (mesh) => {
    const mat = materiauxDe(mesh)[0] as MeshStandardMaterial | undefined;
    if (!mat) return;
    // Snow is tested first, so a material counts on one side only. Just the first material of each
    // mesh is looked at.
    if (/^snow/i.test(mat.name)) neiges.push({ mesh, mat });
    else if (estMatiereRocherPack(mat.name)) pierres.push({ mesh, mat });
  });
  const modeles = new Set(neiges.map(({ mat }) => mat));
  const enLot = ({ mesh }: Habit): boolean => 'isBatchedMesh' in mesh;
  return {
    maillages_de_neige: neiges.length,
    couleurs_de_la_neige: [...parCle(neiges, ({ mat }) => `${mat.name} ${hex(mat.color)}`).values()]
      .map((siennes) => {
        // A group shares a name and a colour. Its first mesh lends it roughness, emissive and
        // address, which may differ among the others.
        const [{ mesh, mat }] = siennes;
        return {
          ...{ matiere: mat.name, couleur: hex(mat.color), rugosite: arrondi(mat.roughness ?? 1) },
          ...{ emissif: hex(mat.emissive), n: siennes.length, ou: adresse(mesh) },
          dansUnLot: siennes.some(enLot),
        };
      })
      .sort((a, b) => b.n - a.n),
    modeles_avec_neige: modeles.size,
    materiaux_de_rocher: [...parCle(pierres, ({ mat }) => mat).entries()].map(([mat, siens]) => ({
      ...{ matiere: mat.name, maillages: siens.length },
      visibles: siens.filter(({ mesh }) => seVoit(mesh)).length,
      ...{ dansUnLot: siens.some(enLot), couleurBase: hex(mat.color) },
      rugosite: arrondi(mat.roughness ?? 1),
    })),
    lots: pierres.filter(enLot).length,
    note: modeles.size
      ? 'les modeles listes portent leur neige ; les autres sont en pierre nue'
      : 'AUCUN maillage `Snow` dans la scene — soit aucun modele n est refait, soit ils ne sont pas charges',
  };
}

/** Puts the camera before a box and tells how much of the picture the box takes. */
function cadre(camera: PerspectiveCamera, boite: Box3, az: number, d: number) {
  const centre = boite.getCenter(new Vector3());
  // The angle starts from the z axis and turns towards x: 0 puts the camera on the +z side, 90 on
  // the +x side.
  const a = (az * Math.PI) / 180;
  const haut = 0.35 * (boite.max.y - boite.min.y);
  camera.position.set(centre.x + Math.sin(a) * d, centre.y + haut, centre.z + Math.cos(a) * d);
  camera.lookAt(centre);
  // `project` relies on the inverse of the camera's world matrix, which this call refreshes.
  // Without it the corners would be projected from the previous pose.
  camera.updateMatrixWorld();
  // The three bits of `k` choose the corner: 5 takes the greatest x, the smallest y and the
  // greatest z.
  const coins = [0, 1, 2, 3, 4, 5, 6, 7].map((k) =>
    new Vector3(
      k & 1 ? boite.max.x : boite.min.x,
      k & 2 ? boite.max.y : boite.min.y,
      k & 4 ? boite.max.z : boite.min.z,
    ).project(camera),
  );
  // The picture runs from -1 to 1 on both axes; clamping leaves out whatever of the box sticks out
  // of it.
  const borne = (v: number): number => clampv(v, -1, 1);
  const cote = (axe: 'x' | 'y'): number => {
    const vs = coins.map((c) => borne(c[axe]));
    return Math.max(...vs) - Math.min(...vs);
  };
  // The whole picture measures 2 by 2, hence the 4. Sides of 1 and 1.2 give 30 %. This is the
  // rectangle around the box, so the rock itself fills less.
  const part = (100 * cote('x') * cote('y')) / 4;
  // After projection, a corner behind the camera or beyond the far plane has a z above 1. All
  // eight must pass, or the share on screen means nothing.
  const devant = coins.filter(({ z }) => z < 1).length;
  const dans_le_cadre = devant === 8 && part > 0;
  return { az, devant, part_ecran_pct: arrondi(part, 1), dans_le_cadre };
}

/** Hidden parents of an object, and itself if it is. */
function caches(root: Object3D): Object3D[] {
  const liste: Object3D[] = [];
  for (let o: Object3D | null = root; o; o = o.parent) if (!o.visible) liste.push(o);
  return liste;
}

/** The highest placed object of a type. */
function plusHaut(motif: string): recObjet | undefined {
  // `motif` is a regular expression that ignores case, so part of a type is enough.
  const filtre = new RegExp(motif, 'i');
  const haut = ({ root }: recObjet): number => {
    const { min, max } = new Box3().setFromObject(root);
    return max.y - min.y;
  };
  // An object with nothing to draw has an empty box, whose height is minus infinity; it drops out
  // here.
  const candidats = editObjects.filter((o) => filtre.test(o.type) && haut(o) > 0);
  return candidats.sort((a, b) => haut(b) - haut(a))[0];
}

/** Lifts a boulder out of the snow and photographs it from three sides; `finit` then puts all back. */
function photosRocher(rec: recObjet, rugosite: number | undefined, finit: (() => void)[]) {
  const { root, u, v } = rec;
  const { y } = root.position;
  // Brings the bottom of the box 0.35 m above the drawn ground: ground at 120 and bottom at 118.8
  // make a lift of 1.55. A boulder already higher is not lowered.
  const monte = Math.max(0, hDessine(u, v) - new Box3().setFromObject(root).min.y + 0.35);
  const parents = caches(root);
  for (const o of parents) o.visible = true;
  // Each undoing goes to the front, so they run in reverse order, and the return to lots that
  // `leve` may have put in the list comes last.
  finit.unshift(() => {
    for (const o of parents) o.visible = false;
    root.position.y = y;
    root.updateWorldMatrix(true, true);
  });
  root.position.y += monte;
  root.updateWorldMatrix(true, true);
  // A set, because meshes can share a material, and each is to be changed and put back once.
  const matieres = new Set<MeshStandardMaterial>();
  let maillages_visibles = 0;
  pourChaqueMesh(root, (m: Mesh) => {
    maillages_visibles += Number(m.visible);
    for (const mat of materiauxDe(m)) {
      if (estMatiereRocherPack(mat.name)) matieres.add(mat as MeshStandardMaterial);
    }
  });
  // Read before the trial value is written, so it is the roughness that the stone had.
  const rugosite_reelle = [...matieres][0]?.roughness ?? null;
  if (rugosite === undefined) matieres.clear();
  for (const m of matieres) {
    const { roughness } = m;
    m.roughness = rugosite!;
    finit.unshift(() => void (m.roughness = roughness));
  }
  const boite = new Box3().setFromObject(root);
  const taille = boite.getSize(new Vector3());
  // One diagonal of the box and 5 % more, but never nearer than 5 m.
  const d = Math.max(5, 1.05 * taille.length());
  // A copy, so the view of the game does not move.
  const camera = etatVue.camera.clone();
  camera.aspect = 16 / 9;
  camera.updateProjectionMatrix();
  const cadrage: ReturnType<typeof cadre>[] = [];
  // Each function runs up to its first `await` before the next one starts. `cadrage` thus holds
  // its three entries when the report below reads it. The three share one camera, so a capture
  // must have used it by the time its call returns: the next angle moves it.
  const envois = [30, 150, 270].map(async (az) => {
    const nom = `rocheNeige-voir-az${az}`;
    cadrage.push(cadre(camera, boite, az, d));
    return (await capHorsEcran(nom, 1280, 720, camera)) ? [`captures/${nom}.png`] : [];
  });
  const releve = {
    modele: rec.type,
    ou: { x: Math.round(wX(u)), z: Math.round(wZ(v)) },
    hauteur_m: arrondi(taille.y),
    largeur_m: arrondi(taille.x),
    souleve_de_m: arrondi(monte),
    distance_camera_m: arrondi(d, 1),
    ...{ maillages_visibles, parents_rallumes: parents.length },
    ...{ rugosite_essayee: rugosite ?? null, rugosite_reelle, matieres_touchees: matieres.size },
    alerte: maillages_visibles
      ? ''
      : '⛔ aucun maillage visible : les images ne montrent pas le rocher',
    cadrage,
    alerte_cadrage: cadrage.every(({ dans_le_cadre }) => dans_le_cadre)
      ? ''
      : '⛔ le rocher n est pas dans le cadre sur au moins une image — ne rien mesurer dessus',
    note: 'bloc SOULEVE hors de la neige — on y juge la BORDURE du drap, pas son assise',
  };
  return { releve, envois };
}

/** Pictures of the highest boulder of a type, alone above the snow. Afterwards it lies as it did. */
async function leve(motif = 'rock-stylized', rugosite?: number) {
  const enLots = (): boolean => editObjects.some(({ root }) => estEnLot(root));
  const avant = enLots();
  // Lots draw where an object stood.
  if (avant) decorRegroupeBascule(false);
  // Lots are remade only if they were there at the start.
  const finit = avant ? [() => decorRegroupeBascule(true)] : [];
  const rec = plusHaut(motif);
  const y = rec?.root.position.y;
  let prises: ReturnType<typeof photosRocher> | undefined;
  try {
    if (rec) prises = photosRocher(rec, rugosite, finit);
  } finally {
    // Before the pictures have arrived: the game goes on, and somebody may ask again.
    for (const f of finit) f();
  }
  if (!prises) return { erreur: 'aucun rocher pose dans la scene' };
  // Checked after the undoing but before waiting for the pictures, so that whatever happens in the
  // game meanwhile cannot distort it.
  const bilan = { lot_remis: enLots() === avant, repose_ok: rec?.root.position.y === y };
  const images = (await Promise.all(prises.envois)).flat();
  return { ...prises.releve, images, lot_defait_le_temps_des_photos: avant, ...bilan };
}

/** Snow on the boulders. "voir", or ["voir", type, roughness], takes pictures of the highest one. */
function rocheNeige(o?: 'voir' | ['voir', (string | null)?, number?]) {
  if (o === 'voir') return leve();
  // A null or empty type becomes `undefined`, which lets the default type apply: ['voir', null,
  // 0.4] tries a roughness of 0.4 on the highest boulder of that type.
  if (Array.isArray(o)) return leve(o[1] || undefined, o[2]);
  return inventaire();
}

/** The lip of snow along rock sleeps. */
const ruban = (): string => '⛔ le rebord est décoché (case 🪨 du panneau 💡)';

/**
 * `dit` describes the accepted form and `va` tests it. The type may be null, so that a roughness
 * can be given without one; the roughness must lie between 0 and 1.
 */
const VOIR: Genre = {
  dit: "['voir', une partie d’un type, une rugosité]",
  va: (v) =>
    Array.isArray(v) &&
    v[0] === 'voir' &&
    (v[1] == null || motif.va(v[1])) &&
    (v[2] === undefined || nombre(0, 1).va(v[2])),
};

export const commandes = {
  rochers: prend(mot('ou'), rochers),
  rocheNeige: prend(soit(mot('voir'), VOIR), rocheNeige),
  ruban: prend(tout, ruban),
} satisfies Commandes;
