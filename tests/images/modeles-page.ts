// Runs in the page of `modeles.ts`: one model on snow, under the game's own night light.
import {
  AgXToneMapping,
  Box3,
  Color,
  Fog,
  Mesh,
  MeshStandardMaterial,
  type Object3D,
  PCFShadowMap,
  PerspectiveCamera,
  PlaneGeometry,
  Scene,
  Vector3,
  WebGLRenderer,
} from 'three';
import { etatVue } from '../../etat/etat-vue';
import {
  applyNight,
  hemiLight,
  moonDir,
  moonLight,
  rebondNeigeApplique,
} from '../../render/ciel/lumiere-nuit';
import { buildRider, etatLugeur, setupRiderModels } from '../../ride/lugeur/lugeur';
import { applyVeskoSeatedPose } from '../../ride/lugeur/lugeur-pose';
import { parseGlb_fetch } from '../../ride/modeles/glb-parser';
import { loadAnimatedModel } from '../../ride/modeles/models-animes';
import { decorEffects, sapinMatiere } from '../../world/neige/matieres-decor';
import { edLoadCustom } from '../../world/objets/modeles-custom';

type Vecteur = [number, number, number];

export interface Prise {
  /** File below `assets/models/`, or "lugeur" for the rider on his sled. */
  fichier: string;
  /** Drawn size of one unit of the file. */
  echelle?: number;
  /** Camera and target, in metres; without them it is seen as from a sled that comes by. */
  vues?: [Vecteur, Vecteur][];
  /** Quarter turns round the model, for the view that it chooses itself. */
  tour?: number;
  champ?: number;
  /** Clip to play, and the share of it that has passed. */
  clip?: [nom: string, part: number];
  /** How far the rider opens his arms, 0 to 1. */
  bras?: number;
}

const renderer = new WebGLRenderer({ antialias: true, preserveDrawingBuffer: true });
renderer.toneMapping = AgXToneMapping;
renderer.toneMappingExposure = 1.05;
renderer.shadowMap.enabled = true;
renderer.shadowMap.type = PCFShadowMap;
document.body.style.margin = '0';
document.body.append(renderer.domElement);

const scene = new Scene();
scene.background = new Color(0x1d2346);
scene.fog = new Fog(0x1d2346, 30, 140);
const sol = new Mesh(
  new PlaneGeometry(400, 400),
  new MeshStandardMaterial({ color: 0xdfe9ff, roughness: 0.95 }),
);
sol.rotation.x = -Math.PI / 2;
sol.receiveShadow = true;
scene.add(sol, hemiLight, moonLight, moonLight.target);
rebondNeigeApplique();
applyNight();

function cadreOmbre(rayon: number): void {
  moonLight.position.copy(moonDir).multiplyScalar(100);
  moonLight.castShadow = true;
  moonLight.shadow.mapSize.set(2048, 2048);
  moonLight.shadow.bias = -0.0005;
  moonLight.shadow.normalBias = 0.02;
  const c = moonLight.shadow.camera;
  c.left = c.bottom = -rayon;
  c.right = c.top = rayon;
  c.near = 1;
  c.far = 200;
  c.updateProjectionMatrix();
}

async function lugeurAssis(bras = 0): Promise<Object3D> {
  setupRiderModels();
  if (!etatLugeur.riderRig) await buildRider();
  if (etatLugeur.riderBones) {
    const gestes = { spine: 0, tpose: bras, crouch: 0, bankHip: 0, bankChest: 0, breathe: 0 };
    applyVeskoSeatedPose(etatLugeur.riderBones, etatLugeur.posePerso, gestes);
  }
  return etatVue.rider;
}

async function anime(chemin: string, [nom, part]: [string, number]): Promise<Object3D> {
  const { root, mixer, clips } = await loadAnimatedModel(chemin, nom);
  mixer.setTime(part * clips.find((c) => c.name === nom)!.duration);
  return root;
}

/** Crowns are green in their files: only the game covers them with snow. */
function enneige(arbre: Object3D): void {
  decorEffects(arbre, true);
  arbre.traverse((o) => {
    if (o instanceof Mesh) o.material = sapinMatiere(o.material);
  });
}

/** The model as the game shows it, with its common snow and its stone. */
async function charge({ fichier, bras, clip }: Prise): Promise<Object3D | null> {
  if (fichier === 'lugeur') return lugeurAssis(bras);
  if (clip) return anime(`./assets/models/${fichier}`, clip);
  const pose = fichier.replace(/^custom\//, '');
  return pose === fichier ? parseGlb_fetch(`./assets/models/${fichier}`) : edLoadCustom(pose);
}

/** From 14 m, or farther where it doesn't fit, with a lens that fills the picture. */
function passage(boite: Box3, tour = 0): { vue: [Vecteur, Vecteur]; champ: number } {
  const cible = boite.getCenter(new Vector3());
  const taille = boite.getSize(new Vector3()).length();
  const loin = Math.max(14, 1.7 * taille);
  const place = new Vector3(0.5, 0.36, 0.79).multiplyScalar(loin);
  place.applyAxisAngle(new Vector3(0, 1, 0), (tour * Math.PI) / 2).add(cible);
  place.y = Math.max(place.y, 1);
  const champ = (2 * Math.atan((0.5 * taille) / loin) * 180) / Math.PI;
  return { vue: [place.toArray(), cible.toArray()], champ: Math.max(6, champ) };
}

async function photographie(prise: Prise): Promise<string[]> {
  const objet = await charge(prise);
  if (!objet) return [];
  if (/sapin|hetre/.test(prise.fichier)) enneige(objet);
  objet.scale.setScalar(prise.echelle ?? 1);
  objet.traverse((o) => {
    o.castShadow = o.receiveShadow = true;
    o.frustumCulled = false;
    const matiere = (o as Mesh).material as MeshStandardMaterial | undefined;
    if (matiere?.name === 'fenetre') matiere.emissive.set(0xff9a3c);
  });
  scene.add(objet);
  const boite = new Box3().setFromObject(objet);
  cadreOmbre(Math.max(3, boite.getSize(new Vector3()).length()));
  renderer.setSize(innerWidth, innerHeight);
  const seul = passage(boite, prise.tour);
  const loin = boite.getCenter(new Vector3()).distanceTo(new Vector3(...seul.vue[0]));
  scene.fog = new Fog(0x1d2346, 30 + loin, 140 + 2 * loin);
  const resultat = (prise.vues ?? [seul.vue]).map(([place, cible]) => {
    const champ = prise.champ ?? (prise.vues ? 34 : seul.champ);
    const camera = new PerspectiveCamera(champ, innerWidth / innerHeight, 0.05, 2000);
    camera.position.set(...place);
    camera.lookAt(...cible);
    renderer.render(scene, camera);
    return renderer.domElement.toDataURL('image/png');
  });
  scene.remove(objet);
  return resultat;
}

Object.assign(window, { photographie });
