// Night and day are two looks of one scene: colours, sky and lights change in place, nothing is
// built or compiled. The ride knows nothing of it. A feature with a light of its own asks
// `etatJeu.ENABLE_MODE_JOUR` in each image; `jourLumieres` puts out what only glows.
import {
  Color,
  type Light,
  type Material,
  type Mesh,
  type MeshStandardMaterial,
  type Object3D,
  type Texture,
} from 'three';
import { muet } from '../../commun/muet';
import { etatJeu } from '../../etat/etat-jeu';
import { etatVue } from '../../etat/etat-vue';
import { TEINTES_LUNE } from '../neige/neige-matiere';
import { reglages as reglagesSol, setOmbreSol } from '../ombres/horizon-lune';
import { projette } from '../ombres/ombres-cadrage';
import { degradeCiel } from '../scene/scene';
import { aurora2Group, reglages as reglagesAurore } from './aurora';
import { bancU, fogBase } from './bancs-brume';
import { bvU } from './brume-vallee';
import { cielDomeInit, cielPhotoMontre } from './ciel-jour';
import { ENABLE_MILKY, milkyway, moon, stars } from './ciel-nuit';
import { applyNight, etatNuit, fill, hemiLight, moonLight } from './lumiere-nuit';
import { MOON_RIM, rimU } from './lune-greffes';
import { cielU, vouteU } from './voute-nuit';

const lineaire = (hex: number): number[] => new Color(hex).toArray();
/** For colours that a shader writes to the screen as they are. */
const affiche = (hex: number): number[] => new Color().setHex(hex, 'srgb-linear').toArray();

interface Teinte {
  toArray(): number[];
  fromArray(valeurs: number[]): unknown;
}

/** What changes with the light, and its day. Its night is what it holds when day first breaks. */
const COULEURS: [cible: Teinte, jour: number[], nuit?: number[]][] = [
  [hemiLight.color, lineaire(0xbfd8ff)],
  [hemiLight.groundColor, lineaire(0xf2f6ff)],
  [moonLight.color, lineaire(0xfff6e8)],
  [fill.color, lineaire(0x9fc4ff)],
  [fogBase, lineaire(0xcfe0f2)],
  [cielU.uCielZenith.value, affiche(0x2e6ec4)],
  [cielU.uCielHorizon.value, affiche(0xdbeaf7)],
  [cielU.uCielLune.value, affiche(0x6b6453)],
  [bancU.uBancTeinte.value, affiche(0xe4ecf5)],
  [bvU.col.value, affiche(0xc6daf0)],
  [bvU.froid.value, [0.96, 1.0, 1.08]],
  // Edges that must stand out from the night would bleach the rider.
  [rimU.col.value, affiche(0x383c40)],
  [MOON_RIM, affiche(0x4a4844)],
  [TEINTES_LUNE.couleur, [1.0, 1.3, 2.0]],
  [TEINTES_LUNE.eclat, [2.5, 2.43, 2.32]],
  [TEINTES_LUNE.ombre, [1.0, 1.3, 2.0]],
];

/** Has a colour of another feature change with the light; called as that feature is built. */
export function changeAuJour(cible: Color, jour: Color): void {
  COULEURS.push([cible, jour.toArray()]);
}

const FORCES_JOUR = { HEMI_BASE: 0.8, moonTotal: 3.4, NIGHT: 0, expoUI: 1 };

interface Nuit {
  fond: typeof etatVue.scene.background;
  forces: typeof FORCES_JOUR;
}

let nuit: Nuit | null = null;
let fondJour: Texture | null = null;

function releveNuit(): Nuit {
  const { HEMI_BASE, moonTotal, NIGHT, expoUI } = etatNuit;
  return {
    fond: etatVue.scene.background,
    forces: { HEMI_BASE, moonTotal, NIGHT, expoUI },
  };
}

/** Switches to day or back to night, in the same image. */
export function appliqueModeJour(on: boolean): void {
  const jour = !!on;
  etatJeu.ENABLE_MODE_JOUR = jour;
  nuit ??= releveNuit();
  const { fond, forces } = nuit;
  if (jour) fondJour ??= degradeCiel('#2e6ec4', '#7fb2e8', '#dbeaf7');
  etatVue.scene.background = jour ? fondJour : fond;
  Object.assign(etatNuit, jour ? FORCES_JOUR : forces);
  for (const rang of COULEURS) {
    const [cible, duJour] = rang;
    rang[2] ??= cible.toArray();
    cible.fromArray(jour ? duJour : rang[2]);
  }
  applyNight();
  etatVue.renderer?.domElement.classList.toggle('de-jour', jour);
  // The ground hides the moon here and there, never the sun.
  setOmbreSol(!jour && reglagesSol.ENABLE_OMBRE_SOL);
  _jourCieux();
}

function _jourCieux(): void {
  const jour = etatJeu.ENABLE_MODE_JOUR;
  stars.visible = moon.visible = !jour;
  milkyway.visible = !jour && ENABLE_MILKY;
  aurora2Group.visible = !jour && reglagesAurore.ENABLE_AURORA2;
  vouteU.uVoie.value = jour ? 0 : 1;
  attente = 0;
  try {
    jourLumieres(jour);
  } catch (e) {
    console.warn(`[jour] extinction des lumières : ${(e as Error).message}`);
  }
  if (jour) cielDomeInit();
  cielPhotoMontre();
}

/**
 * Keeps in `memoire[cle]` what `objet[champ]` is at night, and writes `valeur` by day. Once kept, a
 * value stays until night gives it back: a second pass by day changes nothing.
 */
function eteint<T extends object, K extends keyof T>(
  jour: boolean,
  objet: T,
  champ: K,
  valeur: T[K],
  memoire: Record<string, unknown>,
  cle: string,
): void {
  if (jour) {
    if (!(cle in memoire)) memoire[cle] = objet[champ];
    objet[champ] = valeur;
  } else if (cle in memoire) {
    objet[champ] = memoire[cle] as T[K];
    delete memoire[cle];
  }
}

let eteintJour = false;

function eteintMatiere(mat: Material): void {
  const { userData } = mat;
  if (!('emissive' in mat) || userData.repereJeu) return;
  eteint(eteintJour, mat as MeshStandardMaterial, 'emissiveIntensity', 0, userData, '_emNuit');
}

function eteintObjet(o: Object3D): void {
  const u = o.userData;
  // A ridge hides the moon from it, not the sun.
  if (u.sansLune) projette(o, eteintJour);
  if (o.name === '__faisceau' || u.lampe) eteint(eteintJour, o, 'visible', false, u, '_visNuit');
  if ('isLight' in o) {
    const duCiel = o === hemiLight || o === moonLight || o === fill;
    if (!duCiel && !u.gardeJour) eteint(eteintJour, o as Light, 'intensity', 0, u, '_intNuit');
    return;
  }
  const { material } = o as Mesh;
  if (Array.isArray(material)) for (const m of material) eteintMatiere(m);
  else if (material) eteintMatiere(material);
}

/**
 * Puts out lamps, windows and all that glows, or lights them again. Marks: `lampe` on an object hides
 * it by day, `gardeJour` on a light and `repereJeu` on a material keep theirs.
 */
export function jourLumieres(jour: boolean): void {
  eteintJour = jour;
  etatVue.scene.traverse(eteintObjet);
}

/** Seconds between two looks for lamps that were built during the day. */
const RELANCE_S = 2;
let attente = 0;

/** Each image of the day. */
export function jourMaj(dt: number): void {
  attente += dt;
  if (attente < RELANCE_S) return;
  attente = 0;
  try {
    jourLumieres(true);
  } catch (e) {
    muet(e, 'jour:lumieres');
  }
}
