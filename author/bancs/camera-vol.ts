// The follow camera through a big jump, image by image.
import { reglages as hauteur, sondeHauteur } from '../../camera/camera-hauteur';
import { cameraSuiviMaj, introReste } from '../../camera/camera-suivi';
import { arrondi } from '../../commun/calcul';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge, lugeEcrite, PAS_S, VITESSE_MS } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { lugeAffichee } from '../../ride/lugeur/luge-affichee';
import { hU } from '../../terrain/hauteurs/elevation';
import { contexteConsole } from '../contexte-console';
import { type Commandes, champs, entier, nombre, oui, prend, U, V } from '../prend';
import { essaie, lance, photo, roule } from './essai';

const DEG = 180 / Math.PI;
const IMAGE_MS = 1000 / 60;

/** One image: heights in metres, angles in degrees, speed in m/s. */
export interface ImageVol {
  i: number;
  /** Camera: its height, its pitch, its field, and what lifts it. */
  cy: number;
  tang: number;
  fov: number;
  lift: number;
  monte: number;
  lisse: number;
  /** The displayed rider, and the ground under the sled. */
  ry: number;
  gy: number;
  air: number;
  v: number;
}

/** Images of the last jump. */
let journal: ImageVol[] = [];

/** Shows one step to the camera, as the game does, without drawing it. */
function image(i: number): ImageVol {
  contexteConsole.pas();
  const { rx, rz, ry, ryaw, spin, s } = etatLuge;
  Object.assign(etatVue, { RX: rx, RZ: rz, RY: ry, RYAW: ryaw, RSPIN: spin, ipHas: false });
  lugeAffichee(PAS_S);
  cameraSuiviMaj();
  const { camera, rider } = etatVue;
  return {
    i,
    cy: camera.position.y,
    tang: DEG * Math.asin(camera.getWorldDirection(rider.position.clone()).y),
    fov: camera.fov,
    ...sondeHauteur(),
    ry: rider.position.y,
    gy: hU(rx, rz),
    air: Number(etatLuge.airborne),
    v: arrondi(s * VITESSE_MS, 1),
  };
}

/** How the camera comes to rest after a touchdown, seen from the rider; null without one. */
export function analysePose(images: readonly ImageVol[], pose: number, apres: number) {
  const suite = images.slice(pose, pose + apres + 1);
  const fin = suite.at(-1);
  if (pose < 0 || !fin) return null;
  const exces = (l: ImageVol): number => l.cy - l.ry - (fin.cy - fin.ry);
  const sauts = suite.slice(1, 25).map((l, k) => Math.abs(l.tang - suite[k].tang));
  const pire = Math.max(0, ...sauts);
  const courbe = images.slice(Math.max(0, pose - 6), pose + 40);
  return {
    exces_camera_pose_m: arrondi(exces(suite[0])),
    bascule_objectif_deg: arrondi(fin.tang - suite[0].tang),
    pire_saut_tangage_deg_par_image: arrondi(pire),
    a_l_image_apres_pose: sauts.indexOf(pire) + 1,
    images_pour_se_poser: suite.findIndex((l) => Math.abs(exces(l)) < 0.1),
    courbe_exces_m: courbe.map((l) => arrondi(exces(l))),
    courbe_tangage_deg: courbe.map((l) => arrondi(l.tang - fin.tang)),
  };
}

/** How each image differs from the last one; `d2cy` is the jolt of the camera's height. */
function marches(images: readonly ImageVol[]) {
  return images.slice(2).map((l, k) => {
    const avant = images[k + 1];
    const d = (cle: keyof ImageVol): number => arrondi(l[cle] - avant[cle]);
    return {
      i: l.i,
      d2cy: arrondi(l.cy - 2 * avant.cy + images[k].cy),
      dtang: d('tang'),
      dfov: d('fov'),
      dlift: d('lift'),
      dmonte: d('monte'),
      dlisse: d('lisse'),
      dry: d('ry'),
      dgy: d('gy'),
      air: l.air,
      v: l.v,
    };
  });
}

interface Reglages {
  /** Most images, those after the touchdown, and steps of run-up. */
  images?: number;
  apres?: number;
  elan?: number;
  /** Place of the run-up; without one it begins where the sled is. */
  u?: number;
  v?: number;
  lisseSolSeul?: boolean;
}

/** Jumps and lands before the camera: the answer is the image of the touchdown, or -1. */
function saute(vyM: number, { images = 900, apres = 90 }: Reglages): number {
  const { rx, rz, tyaw } = etatLuge;
  Object.assign(lugeEcrite, { airborne: true, vy: vyM, ry: hU(rx, rz) + 0.05 });
  Object.assign(lugeEcrite, { airVx: Math.sin(tyaw), airVz: Math.cos(tyaw), airT: 0 });
  etatVue.camInit = false;

  const { now } = performance;
  // It ends now: the game's own clocks never go back.
  let t = now.call(performance) - images * IMAGE_MS;
  performance.now = () => t;
  journal = [];
  let pose = -1;
  try {
    for (let i = 0; i < images && (pose < 0 || i <= pose + apres); i++) {
      t += IMAGE_MS;
      journal.push(image(i));
      if (pose < 0 && i > 2 && !etatLuge.airborne) pose = i;
    }
  } finally {
    performance.now = now;
  }
  return pose;
}

/**
 * Throws the sled up at `vyM` metres per step (0.25 is 15 m/s) and follows the camera through the
 * flight. The sled stays where it has come to.
 */
function camVol(vyM = 0.25, o: Reglages = {}) {
  const { ready, playing, paused, editMode, arriveeOuverte, wideView } = etatJeu;
  const { posLugOpen, freeCam, inkBusy } = etatJeu;
  const gardes = {
    ...{ ready, playing, started: etatLuge.started, paused, editMode, arriveeOuverte },
    ...{ posLugOpen, freeCam, gelEncre: inkBusy, wideView },
    intro: introReste() > 0,
  };
  const remet = photo(hauteur);
  const seul = (hauteur.ENABLE_CAM_LISSE_SOL_SEUL =
    o.lisseSolSeul ?? hauteur.ENABLE_CAM_LISSE_SOL_SEUL);
  let pose = -1;
  try {
    pose = essaie(
      () => {
        Object.assign(etatJeu, { playing: true, paused: false, wideView: false });
        const { u, v, elan = 600 } = o;
        if (u !== undefined && v !== undefined) lance(u, v, 0, 0.4);
        else if (etatLuge.s < 0.05) lance(etatLuge.rx, etatLuge.rz, etatLuge.ryaw, 0.4);
        for (let i = 0; i < elan; i++) contexteConsole.pas();
        return roule(() => saute(vyM, o));
      },
      { reste: true },
    );
  } finally {
    remet();
  }
  const pas = marches(journal);
  const pires = (cle: 'd2cy' | 'dtang') =>
    [...pas].sort((a, b) => Math.abs(b[cle]) - Math.abs(a[cle])).slice(0, 5);
  const apres = analysePose(journal, pose, o.apres ?? 90);
  const bilan = {
    gardes,
    apres_pose: apres && { ...apres, lisse_sol_seul: seul },
    images: journal.length,
    decolle: journal.findIndex((l) => l.air),
    pose,
    vol_s: pose < 0 ? null : arrondi(pose / 60),
    hauteur_m: arrondi(Math.max(...journal.map((l) => l.ry)) - journal[0].gy),
    pires_marches_hauteur_camera: pires('d2cy'),
    pires_sauts_de_tangage: pires('dtang'),
    autour_du_pose: pose < 0 ? [] : pas.filter((l) => l.i >= pose - 3 && l.i <= pose + 12),
  };
  const [marche] = bilan.pires_marches_hauteur_camera;
  const [saut] = bilan.pires_sauts_de_tangage;
  console.log(
    `🎥✈️ camVol : ${pose < 0 ? 'pas encore posée' : `vol de ${bilan.vol_s} s`}, ${bilan.hauteur_m} m · pire marche caméra ${marche.d2cy} m/image² à l’image ${marche.i} · pire saut de tangage ${saut.dtang}°/image à ${saut.i}`,
  );
  return bilan;
}

export const commandes = {
  camVol: prend(
    [
      nombre(0, 1, 'des mètres par pas'),
      champs({
        images: entier(3, 3600),
        apres: entier(0, 3600),
        elan: entier(0, 3600),
        u: U,
        v: V,
        lisseSolSeul: oui,
      }),
    ],
    camVol,
  ),
  get _camVolJ() {
    return journal;
  },
} satisfies Commandes;
