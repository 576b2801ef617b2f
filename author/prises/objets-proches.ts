// What stands near a point, and why one may not see it; whether the recorded ride looks like one.
import { Box3, type Mesh, type Object3D, Vector3 } from 'three';
import { arrondi } from '../../commun/calcul';
import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { VITESSE_MS } from '../../etat/etat-luge';
import { editObjects, type recObjet } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { hDessine } from '../../terrain/dessin/sol-dessine';
import { reglages as paliers } from '../../world/decor/decor-paliers';
import { estEnLot, reglages as tri } from '../../world/decor/decor-regroupe';
import { type Commandes, prend, RAYON, requis, rien, U, V, X, Z } from '../prend';
import { reglages as rejeux, rjBuf } from './rejeu';

interface Voisin {
  rec: recObjet;
  x: number;
  z: number;
  d: number;
}

/** Placed objects within `r` metres, the nearest first. */
function voisins(x: number, z: number, r: number): Voisin[] {
  return editObjects
    .map((rec) => {
      const [ox, oz] = [wX(rec.u), wZ(rec.v)];
      return { rec, x: ox, z: oz, d: Math.hypot(ox - x, oz - z) };
    })
    .filter(({ d }) => d <= r)
    .sort((a, b) => a.d - b.d);
}

/** Hidden things have a box, too. */
function boite(root: Object3D): Box3 {
  root.updateWorldMatrix(true, true);
  return new Box3().setFromObject(root);
}

/** Placed objects near x, z in metres, with the room that they take. */
export function autour(x = 0, z = 0, r = 40) {
  const lignes = voisins(x, z, r).map(({ rec, x: ox, z: oz, d }) => {
    const { min, max } = boite(rec.root);
    return {
      type: rec.type,
      x: arrondi(ox, 1),
      z: arrondi(oz, 1),
      d: arrondi(d, 1),
      rotY_deg: Math.round((rec.rotY * 180) / Math.PI),
      boite: [min.x, min.z, max.x, max.z].map((m) => arrondi(m, 1)),
      haut: arrondi(max.y - min.y, 1),
    };
  });
  console.table(lignes);
  return lignes;
}

const _camera = new Vector3();

/** Metres to the camera at which an object is hidden: small ones vanish first. */
function seuilMasquage({ emprise, enImage }: recObjet): number {
  const { ENABLE_DECOR_LOD, DECOR_LOD_M } = paliers;
  // A picture follows a tree.
  const fin = enImage && ENABLE_DECOR_LOD ? DECOR_LOD_M : tri.EDIT_CULL_MAX;
  if (!emprise) return fin;
  const parMetre = innerHeight / 2 / Math.tan((etatVue.camera.fov * Math.PI) / 360);
  const { taille } = emprise;
  return Math.round(Math.min(fin, (taille * parMetre) / tri.EDIT_CULL_PX) + taille / 2);
}

/** Why a placed object near u, v may not be seen. */
export function quoiIci(u: number, v: number, ray = 45) {
  etatVue.camera.getWorldPosition(_camera);
  return voisins(wX(u), wZ(v), ray).map(({ rec, x, z, d }) => {
    const { root, type } = rec;
    const { min, max } = boite(root);
    const vide = !(max.y >= min.y);
    const sol = hDessine(rec.u, rec.v);
    let meshes = 0;
    root.traverse((o) => {
      if ((o as Mesh).isMesh) meshes++;
    });
    const lignee: Object3D[] = [root];
    root.traverseAncestors((o) => void lignee.push(o));
    // What lots draw sleeps in a hidden group.
    const visible = estEnLot(root) ? root.visible : lignee.every((o) => o.visible);
    const loin = Math.round(Math.hypot(x - _camera.x, z - _camera.z));
    const seuil = seuilMasquage(rec);
    return {
      t: type.replace('glb:', ''),
      dist_m: arrondi(d, 1),
      meshes,
      dansScene: lignee.includes(etatVue.scene),
      visible,
      // What the camera can't see isn't drawn either.
      masque_par: visible ? null : loin > seuil ? 'la distance' : 'le champ ou le relief',
      dist_camera_m: loin,
      seuil_masquage_m: seuil,
      bas_vs_sol_m: vide ? null : arrondi(min.y - sol),
      haut_vs_sol_m: vide ? null : arrondi(max.y - sol),
      enterre: !vide && max.y < sol,
    };
  });
}

/** Metres a second that no sled rides: it was set down elsewhere. */
const DEPOSEE_MS = 100;

/** The recorded ride in figures: does it look like a descent? */
export function rejeu() {
  if (!rjBuf.length) return "⛔ rien d'enregistré — descends, puis F5 (ou __M.rejeuSauve())";
  let distance = 0;
  let vitesse = 0;
  let enLair = 0;
  for (let i = 1; i < rjBuf.length; i++) {
    const [[t0, u0, v0], [t, u, v, , , s, air]] = [rjBuf[i - 1], rjBuf[i]];
    const pas = Math.hypot(u - u0, v - v0) * worldMeters;
    if (pas < DEPOSEE_MS * (t - t0)) distance += pas;
    vitesse = Math.max(vitesse, s);
    enLair += air;
  }
  return {
    points: rjBuf.length,
    duree_s: arrondi(rjBuf[rjBuf.length - 1][0], 1),
    distance_m: Math.round(distance),
    vitesse_max_kmh: Math.round(vitesse * VITESSE_MS * 3.6),
    part_en_lair: `${arrondi((100 * enLair) / rjBuf.length, 1)} %`,
    plafond_atteint: rjBuf.length >= rejeux.RJ_MAX,
  };
}

export const commandes = {
  autour: prend([X, Z, RAYON], autour),
  quoiIci: prend([requis(U), requis(V), RAYON], quoiIci),
  rejeu: prend(rien, rejeu),
} satisfies Commandes;
