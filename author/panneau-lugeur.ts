// The rider's pose (G): where he and his sled sit, how he holds himself, and what he wears. The game
// stands still and the camera turns around him. What is saved, the next start puts on him.
import { type Group, Vector3 } from 'three';
import { typingInField } from '../commandes/touches';
import { clampv } from '../commun/calcul';
import { muet } from '../commun/muet';
import { etatJeu } from '../etat/etat-jeu';
import { etatVue } from '../etat/etat-vue';
import { etatLugeur, RIDER_CHOICE, RIDER_FILE } from '../ride/lugeur/lugeur';
import {
  clearRiderPartTexture,
  couleurGardee,
  type Motif,
  motifGarde,
  partColorKey,
  partTexKey,
  resetRiderPartColor,
  riderPartMeshes,
  riderPartNames,
  setRiderPartColor,
  setRiderPartTexRepeat,
  setRiderPartTexture,
} from '../ride/lugeur/lugeur-couleurs';
import { applyVeskoSeatedPose, poseDefFor, type RiderPose } from '../ride/lugeur/lugeur-pose';
import { POSLUG_DEF } from '../ride/modeles/models-lugeur';
import { contexteConsole } from './contexte-console';
import { basculePanneau } from './outils-hud';
import { ajoute, bouton, creePanneau, curseur, type Panneau, titre } from './panneau';

/**
 * A row with an `axe` moves one coordinate of the rider's or the sled's position. A row with an
 * empty `axe` sets the joint of the pose that `cible` names. `plGet` and `plSet` tell the two
 * apart by `axe` alone, so both fields must agree.
 */
type Rang = [
  id: string,
  texte: string,
  cible: 'riderCorps' | 'riderLuge' | keyof RiderPose,
  axe: 'x' | 'y' | 'z' | '',
  min: number,
  max: number,
];

/**
 * The order is that of the sliders and of the left and right arrows. Position rows come before
 * joint rows, because `construit` puts the title of the pose right before `pThigh`.
 */
export const PL_ROWS: readonly Rang[] = [
  ['rx', 'Perso · avant/arrière', 'riderCorps', 'x', -1, 1],
  ['ry', 'Perso · hauteur', 'riderCorps', 'y', -1, 1],
  ['rz', 'Perso · latéral', 'riderCorps', 'z', -1, 1],
  ['lx', 'Luge · avant/arrière', 'riderLuge', 'x', -1, 1],
  ['ly', 'Luge · hauteur', 'riderLuge', 'y', -1, 1],
  ['lz', 'Luge · latéral', 'riderLuge', 'z', -1, 1],
  ['pThigh', 'Jambes · haut (cuisses)', 'legThigh', '', -1, 3],
  ['pCalf', 'Jambes · bas (mollets)', 'legCalf', '', -3, 1],
  ['pArmUp', 'Bras · lever', 'armUp', '', -1.5, 2],
  ['pSpread', 'Bras · écarter', 'armSpread', '', -3, 1],
  ['pBend', 'Coude · plier', 'armBend', '', -1, 2],
  ['pHand', 'Mains/moufles · pencher', 'hand', '', -1.5, 2],
  ['pTwist', 'Mains/moufles · tourner', 'handTwist', '', -2, 3],
];
/**
 * The joints that `brasEnT` sets to zero; thighs and calves are left out so that he stays seated.
 */
const HAUT_DU_CORPS = ['armUp', 'armSpread', 'armBend', 'hand', 'handTwist'] as const;

/** Place of rider or sled; nothing while none stands in the scene. */
const lieu = (cible: Rang[2]): Vector3 | undefined =>
  cible === 'riderCorps' || cible === 'riderLuge' ? etatLugeur[cible]?.position : undefined;

/**
 * Reads the live value, not a stored one. A missing rider or sled and a joint without a value both
 * read as 0.
 */
export function plGet([, , cible, axe]: Rang): number {
  if (axe) return lieu(cible)?.[axe] ?? 0;
  return etatLugeur.posePerso[cible as keyof RiderPose] ?? 0;
}

/**
 * Rounds to three decimals before clamping, so that repeated small steps don't pile up float
 * remainders. With bounds -1 and 1, a value of 1.0024 becomes 1.002 and then 1.
 */
export function plSet([, , cible, axe, min, max]: Rang, v: number): void {
  const borne = clampv(Number(v.toFixed(3)), min, max);
  if (!axe) {
    // Changing the pose object is enough while the panel is open: `posLugCamUpdate` lays it on the
    // bones at each image.
    etatLugeur.posePerso[cible as keyof RiderPose] = borne;
    return;
  }
  const place = lieu(cible);
  // Without a rider or sled in the scene the value is dropped.
  if (place) place[axe] = borne;
}

/**
 * Longest side of a stored pattern. It is kept as text in localStorage, whose room is small.
 */
const COTE_MOTIF_PX = 512;
/**
 * Both keys carry the chosen rider, so each rider has his own place and pose.
 */
const POSITION = `crivane.positionLugeur.${RIDER_CHOICE}`;
const POSE = `crivane.poseLugeur.${RIDER_CHOICE}`;
const FICHIER = RIDER_FILE[RIDER_CHOICE];

/**
 * Angles in radians: `lacet` turns around the vertical, `site` lifts the camera above the horizon.
 * The orbit outlives closing, so the panel opens again on the same view.
 */
const orbite = { lacet: -0.6, site: 0.35, distance: 6 };
/**
 * Reused at each image, and keeps its last value while no rider stands in the scene.
 */
const cible = new Vector3();

/**
 * Null until the first opening. `lignes`, `message` and `pieces` are filled by `construit` too, so
 * the functions that use them may run only after it.
 */
let panneau: Panneau | null = null;
let lignes: HTMLElement[] = [];
let message: HTMLElement;
let pieces: HTMLElement;
let _plSel = 0;

/**
 * Wraps at both ends: with 13 rows, -1 becomes 12 and 13 becomes 0. Adding the length first is
 * needed because `%` keeps the sign of a negative number.
 */
function choisit(rang: number): void {
  _plSel = (rang + PL_ROWS.length) % PL_ROWS.length;
  lignes.forEach((l, i) => {
    l.style.background = i === _plSel ? '#ffdf9e33' : '';
  });
  lignes[_plSel].scrollIntoView({ block: 'nearest' });
}

/** What an arrow does: up and down change the chosen row, left and right choose another. */
export function plNudge(code: string): void {
  if (code === 'ArrowLeft') choisit(_plSel - 1);
  else if (code === 'ArrowRight') choisit(_plSel + 1);
  else {
    // Whatever isn't left, right or up counts as down, so the caller must let nothing but arrow
    // codes through, as `ecoute` does.
    const rang = PL_ROWS[_plSel];
    // Positions move by 0.005 a press, joints by 0.02, which is twice the step of their slider.
    const pas = rang[3] ? 0.005 : 0.02;
    plSet(rang, plGet(rang) + (code === 'ArrowUp' ? pas : -pas));
  }
}

function enregistre(): void {
  const { riderCorps, riderLuge, posePerso } = etatLugeur;
  // Place and pose are saved together, so nothing is written unless both rider and sled are there
  // to be read.
  if (!riderCorps || !riderLuge) {
    message.textContent = 'Aucun lugeur en scène.';
    return;
  }
  const places = { rider: riderCorps.position.toArray(), luge: riderLuge.position.toArray() };
  try {
    localStorage.setItem(POSITION, JSON.stringify(places));
    localStorage.setItem(POSE, JSON.stringify(posePerso));
    message.textContent = `✔ Enregistré (position + pose) pour ${FICHIER}`;
  } catch (e) {
    // `setItem` throws when the store is full or barred; the author then reads of the failure and
    // the pose on screen stays as it is.
    muet(e, 'lugeur:enregistre');
    message.textContent = 'Échec sauvegarde.';
  }
}

/**
 * Takes effect at once on the store as well as on the scene. `posePerso` is replaced here, not
 * changed, so other code must fetch it from `etatLugeur` each time instead of holding on to it.
 */
function defaut(): void {
  localStorage.removeItem(POSITION);
  localStorage.removeItem(POSE);
  etatLugeur.riderCorps?.position.fromArray(POSLUG_DEF.rider);
  etatLugeur.riderLuge?.position.fromArray(POSLUG_DEF.luge);
  etatLugeur.posePerso = poseDefFor(RIDER_CHOICE);
  message.textContent = '↺ Remis au défaut (pense à Enregistrer).';
}

function brasEnT(): void {
  for (const cle of HAUT_DU_CORPS) etatLugeur.posePerso[cle] = 0;
  message.textContent = '🧍 Haut du corps en T (jambes gardées) — pense à Enregistrer.';
}

/** A picture small enough for the store, as a data URL. */
export async function downscaleImage(fichier: Blob, max: number): Promise<string> {
  const image = await createImageBitmap(fichier);
  // Capped at 1, so a small picture isn't enlarged. With a limit of 512, 2048 × 1024 gives k =
  // 0.25 and a canvas of 512 × 256.
  const k = Math.min(1, max / Math.max(image.width, image.height));
  const toile = document.createElement('canvas');
  // A very thin picture would round to nothing: 2000 × 1 gives a height of 0.256. A canvas with a
  // side of 0 has no picture to export, hence at least one pixel.
  toile.width = Math.max(1, Math.round(image.width * k));
  toile.height = Math.max(1, Math.round(image.height * k));
  toile.getContext('2d')!.drawImage(image, 0, 0, toile.width, toile.height);
  // Frees the decoded pixels without waiting for the garbage collector.
  image.close();
  // JPEG keeps no transparency: clear parts of the picture come out black.
  return toile.toDataURL('image/jpeg', 0.85);
}

/**
 * Stored under the short keys `t` and `r`. A refusal by the store is reported but not thrown, so
 * `nouveauMotif` still puts the pattern on the rider for this session.
 */
function gardeMotif(nom: string, { image: t, fois: r }: Motif): void {
  try {
    localStorage.setItem(partTexKey(RIDER_CHOICE, nom), JSON.stringify({ t, r }));
  } catch (e) {
    muet(e, 'lugeur:motif');
    message.textContent = 'Motif trop lourd pour la sauvegarde — prends une image plus petite.';
  }
}

async function nouveauMotif(rig: Group, nom: string, fichier: File): Promise<void> {
  try {
    const image = await downscaleImage(fichier, COTE_MOTIF_PX);
    // A new picture takes over the repetitions of the one it replaces, or 4 if there was none.
    const motif = { image, fois: motifGarde(RIDER_CHOICE, nom)?.fois ?? 4 };
    // The stored plain colour goes, so that it doesn't compete with the pattern at the next start.
    localStorage.removeItem(partColorKey(RIDER_CHOICE, nom));
    gardeMotif(nom, motif);
    await setRiderPartTexture(rig, nom, motif);
  } catch (e) {
    muet(e, 'lugeur:motif');
    message.textContent = `Image illisible : ${fichier.name}`;
  }
  // Runs after success and failure alike. It must follow `gardeMotif`, because the row finds out
  // from the kept pattern whether to offer the repetitions and the ✕.
  plBuildColors();
}

function piece(rig: Group, nom: string): void {
  const rang = ajoute(pieces, 'div');
  rang.style.cssText = 'display:flex;align-items:center;gap:6px;margin:5px 0';
  ajoute(rang, 'span', { textContent: nom }).style.flex = '1';
  const unie = ajoute(rang, 'input', { type: 'color', title: 'Couleur unie' });
  // The first mesh stands for the whole part. The name must come from `riderPartNames` of this
  // same rig, or there may be no mesh to read.
  const [mesh] = riderPartMeshes(rig, nom);
  // A colour field takes the form #rrggbb, and `getHexString` gives the six digits without their
  // sign.
  unie.value = couleurGardee(RIDER_CHOICE, nom) ?? `#${mesh.material.color.getHexString()}`;
  // Fires while the colour is still being chosen, so the rider follows live. The pattern is
  // cleared first, since the part is to show a plain colour.
  unie.addEventListener('input', () => {
    clearRiderPartTexture(rig, RIDER_CHOICE, nom);
    setRiderPartColor(rig, nom, unie.value);
    localStorage.setItem(partColorKey(RIDER_CHOICE, nom), unie.value);
  });
  // Rows built anew while one chooses would close the chooser.
  unie.addEventListener('change', plBuildColors);
  const fichier = ajoute(rang, 'input', { type: 'file', accept: 'image/*' });
  fichier.title = 'Charger un motif seamless';
  fichier.style.width = '88px';
  fichier.addEventListener('change', () => {
    // The list is empty when the choice is cancelled. The promise can be left alone, because
    // `nouveauMotif` catches its own failures.
    if (fichier.files?.[0]) void nouveauMotif(rig, nom, fichier.files[0]);
  });
  const motif = motifGarde(RIDER_CHOICE, nom);
  if (!motif) return;
  const fois = ajoute(rang, 'input', { type: 'range', title: 'Taille du motif (répétitions)' });
  Object.assign(fois, { min: '1', max: '16', step: '1', value: `${motif.fois}` });
  fois.style.width = '50px';
  fois.addEventListener('input', () => {
    setRiderPartTexRepeat(rig, nom, Number(fois.value));
    // The picture is written again with the new count, since both live under one key.
    gardeMotif(nom, { ...motif, fois: Number(fois.value) });
  });
  const retire = ajoute(rang, 'button', { type: 'button', textContent: '✕' });
  retire.title = 'Retirer le motif';
  retire.addEventListener('click', () => {
    clearRiderPartTexture(rig, RIDER_CHOICE, nom);
    plBuildColors();
  });
}

/** Draws a row for each part of the rider. */
export function plBuildColors(): void {
  const { riderRig: rig } = etatLugeur;
  const noms = rig ? riderPartNames(rig) : [];
  // The old rows go with their listeners, which were bound to the rig of that time.
  pieces.replaceChildren();
  if (!rig || !noms.length) {
    pieces.textContent = 'Aucune pièce nommée (lance une partie pour voir le lugeur).';
    return;
  }
  for (const nom of noms) piece(rig, nom);
  const tout = ajoute(pieces, 'button', { type: 'button', textContent: '↺ Tout par défaut' });
  tout.addEventListener('click', () => {
    for (const nom of noms) {
      localStorage.removeItem(partColorKey(RIDER_CHOICE, nom));
      clearRiderPartTexture(rig, RIDER_CHOICE, nom);
      resetRiderPartColor(rig, nom);
    }
    plBuildColors();
  });
}

/**
 * Must run once only, as `plToggle` sees to: it also registers window listeners and a task for
 * each image, and a second set would make each arrow press count twice.
 */
function construit(): Panneau {
  const p = creePanneau('positionLugeur', `🛷 Position lugeur — ${FICHIER}`);
  const { boite } = p;
  boite.style.cssText = 'left:0;top:0;bottom:0;width:340px;max-height:none;border-radius:0';
  ajoute(boite, 'p', {
    textContent:
      'G = ouvrir/fermer · glisser = tourner autour · molette = zoom · clic une ligne + ↑↓ = ajuster · ←→ = changer de ligne',
  });
  lignes = PL_ROWS.map((rang, i) => {
    const [id, texte, , axe, min, max] = rang;
    if (id === 'pThigh') titre(p, '🦵🧤 Pose du corps (os) — jambes · bras · mains');
    const ligne = curseur(p, {
      ...{ id: `s_${id}`, texte, min, max, pas: axe ? 0.005 : 0.01, decimales: 3 },
      lis: () => plGet(rang),
      regle: (v) => plSet(rang, v),
    });
    // Touching a slider also chooses its row, so the arrows carry on from there.
    ligne.addEventListener('pointerdown', () => choisit(i));
    return ligne;
  });
  bouton(p, '💾 Enregistrer ce lugeur', enregistre);
  bouton(p, '↺ Défaut', defaut);
  bouton(p, '🧍 Haut du corps en T (garde les jambes)', brasEnT);
  message = ajoute(boite, 'p');
  // Lets screen readers announce the text whenever it changes.
  message.setAttribute('role', 'status');
  titre(p, '🎨 Couleurs des pièces');
  pieces = ajoute(boite, 'div');
  ecoute();
  contexteConsole.chaqueImage({
    nom: 'auteur:pose',
    si: () => etatJeu.posLugOpen,
    fait: posLugCamUpdate,
  });
  return p;
}

/** Arrows, and a drag or the wheel over the picture. */
function ecoute(): void {
  // The renderer must exist by now, so the panel can't be built before the scene.
  const toile = etatVue.renderer!.domElement;
  const ouvert = (): boolean => etatJeu.posLugOpen;
  addEventListener('keydown', (e) => {
    // Arrows stay with a field in which one is typing.
    if (!ouvert() || !e.code.startsWith('Arrow') || typingInField(e)) return;
    e.preventDefault();
    plNudge(e.code);
  });
  toile.addEventListener('pointermove', ({ buttons, movementX, movementY }) => {
    // Bit 1 is the main button: a value of 3, left and right together, still turns the view, while
    // 2 doesn't.
    if (!ouvert() || !(buttons & 1)) return;
    orbite.lacet -= 0.008 * movementX;
    // 100 pixels make 0.8 radians. The upper limit of 1.3 stays short of the vertical at about
    // 1.57, where `lookAt` would lose its sense of up.
    orbite.site = clampv(orbite.site + 0.008 * movementY, -0.4, 1.3);
  });
  // Declared not passive, because `preventDefault` has no effect in a passive listener and the
  // page could scroll along.
  toile.addEventListener(
    'wheel',
    (e) => {
      if (!ouvert()) return;
      e.preventDefault();
      // Only the direction counts, so a mouse and a touchpad with different deltas both move by
      // 0.6 an event.
      orbite.distance = clampv(orbite.distance + 0.6 * Math.sign(e.deltaY), 2, 20);
    },
    { passive: false },
  );
}

/** Opens the panel, which stops the game, or closes it: another panel does so, too. */
export function plToggle(): void {
  panneau ??= construit();
  basculePanneau(panneau.boite);
  // On closing nothing more is done here: the next `posLugCamUpdate` sees the hidden box and
  // lowers the flag.
  if (panneau.boite.hidden) return;
  etatJeu.posLugOpen = true;
  // Comes after the panel is shown, because a hidden row can't be scrolled into view.
  choisit(0);
  message.textContent = etatLugeur.riderRig ? '' : 'Lance une partie (JOUER) pour voir le lugeur.';
  // Drawn at each opening, since the rider may have come into the scene since the last one.
  plBuildColors();
}

/** Each image while it is open: the camera around him, and the pose as the sliders have it. */
export function posLugCamUpdate(): void {
  // Checked here because another panel hides this one without calling `plToggle`. Once the flag is
  // down, the `si` of the registered task no longer holds.
  if (panneau?.boite.hidden) {
    etatJeu.posLugOpen = false;
    etatVue.camInit = false;
    return;
  }
  const { riderRig, riderBones, posePerso } = etatLugeur;
  // `getWorldPosition` fills `cible` before the argument is worked out, so the camera aims one
  // unit above the rider's origin.
  riderRig?.getWorldPosition(cible).setY(cible.y + 1);
  const { lacet, site, distance } = orbite;
  const { camera } = etatVue;
  // The three terms form a vector of length 1, so the factor is the true distance. With both
  // angles at 0 it points along +z.
  camera.position
    .set(Math.cos(site) * Math.sin(lacet), Math.sin(site), Math.cos(site) * Math.cos(lacet))
    .multiplyScalar(distance)
    .add(cible);
  camera.lookAt(cible);
  if (riderBones) applyVeskoSeatedPose(riderBones, posePerso);
}
