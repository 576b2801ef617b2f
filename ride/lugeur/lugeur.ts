// The player's rider: his files, his place on the sled, and the silhouette that rides when they
// can't be had.
import {
  Box3,
  BoxGeometry,
  Group,
  Mesh as Maille,
  type Mesh,
  MeshStandardMaterial,
  type Object3D,
  SphereGeometry,
  Vector3,
} from 'three';
import { enCarte } from '../../commun/coordonnees';
import { crMsg } from '../../commun/message';
import { consigneRecharge } from '../../commun/mode-auteur';
import { muet } from '../../commun/muet';
import { etatVue } from '../../etat/etat-vue';
import { rimLugeur } from '../../render/ciel/rim-lune';
import { applyMoonSheen } from '../../render/neige/neige-matiere';
import { pastilleSous } from '../../render/ombres/ombres-pastilles';
import { solKickU } from '../appuis/sol-jouable';
import { requeteGlb, riderPrefetch } from '../modeles/glb-requete';
import { materiauxDe, pourChaqueMesh } from '../modeles/models';
import { type Attelage, chargeAttelage, type OsParNom } from '../modeles/models-lugeur';
import { calibreEnfoncement } from './assise-luge';
import { addSledNeon, habilleMetalLuge, LONGUEUR_M, lugeAspectRaz } from './luge-aspect';
import { ballantsRaz } from './lugeur-ballants';
import { applyRiderPartColors, applyRiderPartTextures } from './lugeur-couleurs';
import { echarpeMesure } from './lugeur-echarpe';
import { applyVeskoSeatedPose, loadPosePerso, poseDefFor } from './lugeur-pose';
import { habilleVetements } from './lugeur-vetements';

/** The only rider that the game offers. */
export const RIDER_CHOICE = 'tobrik';
/** File of each rider's model. */
export const RIDER_FILE: Record<string, string> = { tobrik: 'Tobrik-echarpe' };
const LUGE_URL = './assets/models/custom/luge-v2.glb';

/** Past this the silhouette rides to the end, even if the files come later. */
const ATTENTE_MS = 36_000;

/** The rider as drawn; all null while there is none or the silhouette stands in for him. */
export const etatLugeur = {
  riderRig: null as Group | null,
  riderLuge: null as Group | null,
  riderCorps: null as Group | null,
  riderBones: null as OsParNom | null,
  posePerso: poseDefFor(RIDER_CHOICE),
};

function oublieLugeur(): void {
  Object.assign(etatLugeur, {
    riderRig: null,
    riderLuge: null,
    riderCorps: null,
    riderBones: null,
  });
}

const cheminLugeur = (choix: string): string =>
  `./assets/models/${RIDER_FILE[choix] ?? RIDER_FILE.tobrik}.glb`;
const fichiersDe = (choix: string): string[] => [cheminLugeur(choix), LUGE_URL];

const enMemoire = new Set<string>();

async function telecharge(chemin: string): Promise<ArrayBuffer | null> {
  try {
    const reponse = await requeteGlb(chemin);
    if (!reponse.ok) throw new Error(`HTTP ${reponse.status}`);
    const octets = await reponse.arrayBuffer();
    enMemoire.add(chemin);
    return octets;
  } catch (e) {
    console.warn('[préchargement] échec :', chemin, e);
    // The build asks again by itself: the network may be back by then.
    riderPrefetch.delete(chemin);
    return null;
  }
}

/** Fetches the rider's files ahead; ends when both have come or failed, and never fails. */
export async function riderPrefetchWait(choix: string): Promise<void> {
  await Promise.all(
    fichiersDe(choix).map((chemin) => {
      if (!riderPrefetch.has(chemin)) riderPrefetch.set(chemin, telecharge(chemin));
      return riderPrefetch.get(chemin);
    }),
  );
}

/** Are the rider's files in memory? */
export function riderPrefetchDone(choix: string): boolean {
  return fichiersDe(choix).every((chemin) => enMemoire.has(chemin));
}

/** What a first start finds as the player's choice. A key that stands, even empty, stays. */
const PREMIERE_FOIS: Record<string, string> = {
  neonChoice: 'pink',
  glassChosen: '1',
  modelSizes: '{}',
  'tobrik.partColor.Veste': '#d3c697',
  'tobrik.partColor.Semelles': '#ffffff',
  'tobrik.partColor.Manches': '#eee7e7',
  'positionLugeur.tobrik': '{"rider":[-0.385,-0.42,0],"luge":[-0.04,-0.06,0]}',
  'poseLugeur.tobrik':
    '{"legThigh":2.13,"legCalf":-0.91,"armUp":0.29,"armBend":0.23,"armSpread":-1.58,"hand":1.13,"handTwist":1.65}',
};

/** Fills the store of a first start. Before anything reads the sled's look. */
export function setupRiderModels(): void {
  try {
    localStorage.setItem('crivane.rider', RIDER_CHOICE);
    for (const [cle, valeur] of Object.entries(PREMIERE_FOIS)) {
      if (localStorage.getItem(`crivane.${cle}`) === null) {
        localStorage.setItem(`crivane.${cle}`, valeur);
      }
    }
    localStorage.removeItem('crivane.autostart');
  } catch (e) {
    muet(e, 'lugeur:premiere-fois');
  }
}

function bloc(forme: BoxGeometry | SphereGeometry, y: number, z: number, couleur: number): Maille {
  const materiau = new MeshStandardMaterial({ color: couleur, roughness: 0.6 });
  materiau.emissive.set(couleur).multiplyScalar(0.15);
  const mesh = new Maille(forme, materiau);
  mesh.position.set(0, y, z);
  return mesh;
}

/** Sled, body and head as plain shapes. */
export function construitSilhouetteSecours(): Group {
  const groupe = new Group();
  groupe.add(
    bloc(new BoxGeometry(0.5, 0.14, 1.3), 0.07, 0, 0xff5a3c),
    bloc(new BoxGeometry(0.34, 0.55, 0.4), 0.4, -0.05, 0x2f7fff),
    bloc(new SphereGeometry(0.13, 16, 12), 0.78, -0.05, 0xffd9a8),
  );
  return groupe;
}

const boite = new Box3();
const taille = new Vector3();

/** Brings the sled to its length and its lowest point to the group's origin. */
function mesureLuge(rig: Group, luge: Object3D): void {
  rig.updateMatrixWorld(true);
  boite.setFromObject(luge, true).getSize(taille);
  const longueur = Math.max(taille.x, taille.z);
  if (!(longueur > 0.01 && longueur < 1000)) throw new Error('Luge non mesurable');
  const echelle = LONGUEUR_M / longueur;
  rig.scale.setScalar(echelle);
  rig.position.y = -boite.min.y * echelle;
  calibreEnfoncement(taille.y * echelle);
}

async function habille({ groupe, luge, lugeur }: Attelage): Promise<void> {
  pourChaqueMesh(luge, (mesh) => {
    for (const m of materiauxDe(mesh) as MeshStandardMaterial[]) {
      m.metalness = Math.max(m.metalness, 0.5);
      m.roughness = Math.min(m.roughness, 0.45);
      applyMoonSheen(m, 0.8);
    }
  });
  applyRiderPartColors(groupe, RIDER_CHOICE);
  await applyRiderPartTextures(groupe, RIDER_CHOICE);
  habilleMetalLuge(luge);
  addSledNeon(luge);
  pourChaqueMesh(lugeur, (mesh) => {
    for (const m of materiauxDe(mesh) as MeshStandardMaterial[]) applyMoonSheen(m, 0.4);
  });
  // After the sheen: the garments' own grafts chain onto it.
  habilleVetements(lugeur);
  echarpeMesure(lugeur);
  ballantsRaz();
}

async function installe(rig: Group, attelage: Attelage): Promise<void> {
  rig.add(attelage.groupe);
  mesureLuge(rig, attelage.luge);
  await habille(attelage);
  etatLugeur.riderRig = rig;
  etatLugeur.riderLuge = attelage.luge;
  etatLugeur.riderCorps = attelage.lugeur;
  etatLugeur.riderBones = attelage.bones;
  etatLugeur.posePerso = loadPosePerso(RIDER_CHOICE);
  applyVeskoSeatedPose(attelage.bones, etatLugeur.posePerso);
}

/** What the sled would land on: kickers too. */
const solLuge = (x: number, z: number): number => solKickU(enCarte(x), enCarte(z));

const tropLong = (): Promise<never> =>
  new Promise((_, refuse) => {
    setTimeout(() => refuse(new Error(LENT)), ATTENTE_MS);
  });

const LENT = `Le personnage met trop de temps à charger — tu peux jouer, mais avec une silhouette de secours. ${consigneRecharge()} pour réessayer.`;
const ECHEC = `Le personnage n’a pas pu être chargé — tu joues avec une silhouette de secours. ${consigneRecharge()} pour réessayer.`;

/**
 * Builds rider and sled into the scene's rider group. Ends when one of them rides: the model, or
 * the silhouette with a word to the player.
 */
export async function buildRider(): Promise<void> {
  const { rider, scene } = etatVue;
  scene.add(rider);
  pastilleSous(rider, 1.8, 2.8, solLuge);
  // The measure of the sled needs right angles, and the group itself is turned and tilted.
  const rig = new Group();
  rig.rotation.y = Math.PI;
  try {
    const fichiers = chargeAttelage(cheminLugeur(RIDER_CHOICE), LUGE_URL, RIDER_CHOICE);
    await installe(rig, await Promise.race([fichiers, tropLong()]));
    rider.add(rig);
  } catch (e) {
    console.warn('[lugeur] silhouette de secours :', e);
    oublieLugeur();
    rider.add(construitSilhouetteSecours());
    crMsg(`⚠️ ${(e as Error).message === LENT ? LENT : ECHEC}`, 8000);
  }
  rimLugeur(rider);
}

function libere(objet: Object3D): void {
  pourChaqueMesh(objet, (mesh: Mesh) => {
    mesh.geometry.dispose();
    for (const m of materiauxDe(mesh)) m.dispose();
  });
}

/** Removes rider and sled before another build. */
export function clearRiderModel(): void {
  const { rider } = etatVue;
  for (const enfant of [...rider.children]) {
    enfant.removeFromParent();
    try {
      libere(enfant);
    } catch (e) {
      muet(e, 'lugeur:libere');
    }
  }
  oublieLugeur();
  lugeAspectRaz();
}
