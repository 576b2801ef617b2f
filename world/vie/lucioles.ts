// Fireflies: small swarms that one can find one's way by. All of them are drawn at once.
import { Color, Group, type Object3D, Vector3 } from 'three';
import { muet } from '../../commun/muet';
import { editObjects, type recObjet } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { creeNuee, type Nuee } from '../../render/scene/nuee';
import { getSoftGlowTexture } from '../../render/scene/textures';
import { edPlaceRec } from '../objets/assise-objets';

export const reglages = {
  /** A swarm marks the start of the slope. */
  ENABLE_MARQUE_DEPART: false,
};

const PAR_ESSAIM = 12;
const TEINTE = new Color(0xffc75a);
/** Metres from the camera beyond which a swarm rests. */
const VUE_M = 700;
/** Over pools of light and mist. */
const RANG = 41;

/** Place in the swarm, phase, pace and size in metres. */
interface Luciole {
  x: number;
  y: number;
  z: number;
  ph: number;
  allure: number;
  taille: number;
}

interface Essaim {
  root: Object3D;
  lucioles: Luciole[];
}

export const luciolesLandmarks: Essaim[] = [];
let nuee: Nuee | null = null;
/** Swarms that `nuee` has room for. */
let places = 0;

/** Lets a swarm live around an object; `hasard` gives numbers from 0 to 1, six for each firefly. */
export function ajouteEssaim(root: Object3D, hasard: () => number = Math.random): void {
  const lucioles = Array.from({ length: PAR_ESSAIM }, () => {
    const a = 2 * Math.PI * hasard();
    const r = 0.4 + 2.4 * hasard();
    return {
      x: Math.cos(a) * r,
      z: Math.sin(a) * r,
      y: 0.35 + 2.7 * hasard(),
      ph: 2 * Math.PI * hasard(),
      allure: 0.55 + 0.8 * hasard(),
      taille: 0.32 + 0.26 * hasard(),
    };
  });
  luciolesLandmarks.push({ root, lucioles });
}

/** Adds a swarm at a map point to the placed objects, and answers it. */
export function spawnLuciolesRec(u: number, v: number, echelle = 1, cap = 0): recObjet {
  const root = new Group();
  root.name = 'lucioles';
  const place = { u, v, scale: echelle, rotY: cap, sink: 0, tilt: 0, roll: 0 };
  const rec: recObjet = { root, type: 'lucioles', ...place };
  etatVue.scene.add(root);
  editObjects.push(rec);
  edPlaceRec(rec);
  ajouteEssaim(root);
  return rec;
}

/** Puts out the swarm of an object that is taken away. */
export function luciolesParties(root: Object3D): void {
  const i = luciolesLandmarks.findIndex((essaim) => essaim.root === root);
  if (i >= 0) luciolesLandmarks.splice(i, 1);
}

function faitPlace(): Nuee {
  if (nuee) {
    nuee.objet.removeFromParent();
    nuee.objet.geometry.dispose();
  }
  places = luciolesLandmarks.length;
  // Added to snow in moonlight their yellow would turn white.
  nuee = creeNuee(places * PAR_ESSAIM, getSoftGlowTexture(), { lumiere: false, rang: RANG });
  nuee.objet.name = 'lucioles';
  for (let i = 0; i < places * PAR_ESSAIM; i++) nuee.teinte(i, TEINTE);
  etatVue.scene.add(nuee.objet);
  return nuee;
}

const _p = new Vector3();

/** Each image: they wander and blink, in a pause too. */
export function updateSnowSpirits(): void {
  const n = luciolesLandmarks.length;
  if (n === 0 && places === 0) return;
  const lueurs = nuee && places === n ? nuee : faitPlace();
  const t = performance.now() / 1000;
  const { camera } = etatVue;
  lueurs.objet.visible = false;
  for (let e = 0; e < n; e++) {
    const { root, lucioles } = luciolesLandmarks[e];
    const loin = root.position.distanceToSquared(camera.position) > VUE_M * VUE_M;
    if (!loin) lueurs.objet.visible = true;
    for (let i = 0; i < PAR_ESSAIM; i++) {
      const { x, y, z, ph, allure, taille } = lucioles[i];
      if (loin) {
        lueurs.pose(e * PAR_ESSAIM + i, 0, 0, 0, 0, 0);
        continue;
      }
      const w = t * allure + ph;
      _p.set(
        x + 0.35 * Math.sin(w),
        y + 0.28 * Math.sin(0.7 * w),
        z + 0.35 * Math.cos(0.9 * w),
      ).applyMatrix4(root.matrixWorld);
      const eclat = 0.4 + 0.5 * Math.abs(Math.sin(1.7 * w));
      lueurs.pose(e * PAR_ESSAIM + i, _p.x, _p.y, _p.z, eclat, taille * root.scale.x);
    }
  }
  lueurs.envoie();
}

/** Moves the start fireflies to the axis of the current slope. */
export function placeSpiritsOnAxis(): void {
  if (!reglages.ENABLE_MARQUE_DEPART) return;
  import('../hors-jeu/lucioles-depart')
    .then(({ marqueDepart }) => marqueDepart())
    .catch((e) => muet(e, 'lucioles:depart'));
}
