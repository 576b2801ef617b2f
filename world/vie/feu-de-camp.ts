// The summit campfire: every descent starts from its light, and ends by coming back to it.

import { Box3, Color, FrontSide, type MeshStandardMaterial, Sphere, Vector3 } from 'three';
import { feuPos } from '../../audio/boucles';
import { enCarte, wX, wZ } from '../../commun/coordonnees';
import { hasardEntre } from '../../commun/hasard';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge, VITESSE_MS } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { lumiereFeu } from '../../render/lampes/reserve';
import { majOmbreLocale } from '../../render/ombres/ombre-locale';
import { creeNuee, type Nuee } from '../../render/scene/nuee';
import { getSoftGlowTexture, texturePeinte } from '../../render/scene/textures';
import { glbSafe } from '../../ride/modeles/glb-parser';
import { materiauxDe, pourChaqueMesh } from '../../ride/modeles/models';
import { hU } from '../../terrain/hauteurs/elevation';
import { summitDecor } from '../decor/decor-sommet';
import { applySnowCaps } from '../neige/neige-coiffes';

export const reglages = {
  /** Off, the cold pit stands alone. */
  ENABLE_CAMPFIRE_FIRE: true,
  ENABLE_CAMPFIRE_SHADOW: true,
  /** The shadow rests in most images, and while one rides past. */
  ENABLE_FEU_OMBRE_ECO: true,
  FEU_OMBRE_1SUR: 8,
  /** Speed in m/s from which nobody looks at it. */
  FEU_OMBRE_VMAX: 2,
  ENABLE_CAMPFIRE_EMBERS: true,
  ENABLE_FIRE_HEAT: true,
};

const MODELE = './assets/models/Feu-de-camp.glb';
/** Height of the pit in metres. */
const CAMPFIRE_HEIGHT = 1;

/** Height of the light in metres: from between the logs it would hardly graze the snow. */
const LUMIERE_Y = 1.25;
const LUMIERE_FORCE = 26;

/** Tongues from the outside in: place round the fire in metres, foot, width and height. */
const FLAMMES = [
  { couleur: new Color(0xff5a1e), x: 0.1, z: -0.08, y: 0.1, large: 1.4, haut: 1.95 },
  { couleur: new Color(0xff9a34), x: -0.12, z: 0.05, y: 0.14, large: 1.05, haut: 1.5 },
  { couleur: new Color(0xffe08a), x: 0.03, z: 0.06, y: 0.16, large: 0.75, haut: 1.05 },
];
const N_BRAISES = 12;
const N_CHALEURS = 7;
const TEINTE_BRAISE = new Color(0xffab3c);
const TEINTE_CHALEUR = new Color(0xffd9b0);
/** The air all around glows: place of this glow among the others. */
const HALO = N_BRAISES + N_CHALEURS;
const TEINTE_HALO = new Color(0xff8a3c);

const phase = (): number => hasardEntre(0, 2 * Math.PI);

/** A spark on its way up; `vie` runs from 0 to 1 in `duree` seconds. */
interface Braise {
  vie: number;
  duree: number;
  ph: number;
  monte: number;
}

const nouvelleBraise = (vie: number): Braise => ({
  vie,
  duree: hasardEntre(1.6, 3.2),
  ph: phase(),
  monte: hasardEntre(0.5, 1),
});

interface Foyer {
  x: number;
  /** Ground. */
  y: number;
  z: number;
  flammes: Nuee;
  /** Phase of each tongue. */
  phases: number[];
  lueurs: Nuee;
  braises: Braise[];
  /** Warm air: place across the fire, running seconds, phase of its sway. */
  chaleurs: { dx: number; t: number; ph: number }[];
}

const foyers: Foyer[] = [];
let _feuOmbreTic = 0;

/** Lights a campfire at a map point; without one, 3 m beside the summit. */
export async function buildCampfire(u = enCarte(-3), v = enCarte(3)): Promise<void> {
  const modele = await glbSafe(MODELE);
  // An author's mountain is placed anew; its fires burn on.
  if (foyers.some(({ x, z }) => x === wX(u) && z === wZ(v))) return;
  if (!modele) {
    console.warn('[feu de camp] GLB manquant');
    return;
  }
  try {
    pourChaqueMesh(modele, (mesh) => {
      mesh.castShadow = mesh.receiveShadow = true;
      for (const m of materiauxDe(mesh) as MeshStandardMaterial[]) {
        Object.assign(m, { transparent: false, opacity: 1, depthWrite: true, side: FrontSide });
      }
    });
    const boite = new Box3().setFromObject(modele);
    const echelle = CAMPFIRE_HEIGHT / Math.max(0.01, boite.max.y - boite.min.y);
    modele.scale.multiplyScalar(echelle);
    const off = boite.min.y * echelle;
    const sol = hU(u, v);
    modele.position.set(wX(u), sol - off, wZ(v));
    modele.rotation.y = phase();
    applySnowCaps(modele);
    etatVue.scene.add(modele);
    summitDecor.push({ group: modele, u, v, off });
    if (reglages.ENABLE_CAMPFIRE_FIRE) allume(wX(u), sol, wZ(v));
  } catch (e) {
    console.warn('[feu de camp FAIL]', e);
  }
}

/** One tongue of flame, white: round at its foot, thin at its tip. */
function peintFlamme(trait: CanvasRenderingContext2D): void {
  for (let i = 0; i < 24; i++) {
    const t = i / 23;
    const r = 26 * (1 - t) ** 0.75 * Math.min(1, 0.7 + 2 * t) + 2;
    const [x, y] = [32 + 5 * Math.sin(4 * t), 98 - 90 * t];
    const degrade = trait.createRadialGradient(x, y, 0, x, y, r);
    degrade.addColorStop(0, 'rgba(255,255,255,0.3)');
    degrade.addColorStop(1, 'rgba(255,255,255,0)');
    trait.fillStyle = degrade;
    trait.fillRect(0, 0, 64, 128);
  }
}

function allume(x: number, y: number, z: number): void {
  const flammes = creeNuee(FLAMMES.length, texturePeinte(64, 128, peintFlamme));
  FLAMMES.forEach(({ couleur }, i) => {
    flammes.teinte(i, couleur);
  });
  const lueurs = creeNuee(HALO + 1, getSoftGlowTexture());
  for (let i = 0; i < N_BRAISES + N_CHALEURS; i++) {
    lueurs.teinte(i, i < N_BRAISES ? TEINTE_BRAISE : TEINTE_CHALEUR);
  }
  lueurs.teinte(HALO, TEINTE_HALO);
  for (const { objet } of [flammes, lueurs]) {
    objet.geometry.boundingSphere = new Sphere(new Vector3(x, y + 1, z), 4);
    objet.frustumCulled = true;
    etatVue.scene.add(objet);
  }
  foyers.push({
    x,
    y,
    z,
    flammes,
    phases: FLAMMES.map(phase),
    lueurs,
    braises: Array.from({ length: N_BRAISES }, () => nouvelleBraise(Math.random())),
    chaleurs: Array.from({ length: N_CHALEURS }, () => ({
      dx: hasardEntre(-0.2, 0.2),
      t: Math.random(),
      ph: hasardEntre(0, 6),
    })),
  });
  feuPos.push({ x, y: y + 0.5, z });
  // The one light of the game that waits for a fire.
  if (foyers.length > 1) return;
  lumiereFeu.position.set(x, y + LUMIERE_Y, z);
  lumiereFeu.intensity = LUMIERE_FORCE;
}

/** Whether a fire burns on the mountain. */
export const feuAllume = (): boolean => foyers.length > 0;

/** Does the fire's shadow show to a sled at `d` metres that rides at `vitesse` m/s? */
export function ombreFeuVoulue(d: number, vitesse: number): boolean {
  const { ENABLE_CAMPFIRE_SHADOW, ENABLE_FEU_OMBRE_ECO, FEU_OMBRE_VMAX } = reglages;
  if (!ENABLE_CAMPFIRE_SHADOW || d >= lumiereFeu.distance) return false;
  return !ENABLE_FEU_OMBRE_ECO || vitesse < FEU_OMBRE_VMAX;
}

/** Each image: flames and their light flicker with `t`, the clock in seconds. */
export function updateCampfireFire(t: number): void {
  if (foyers.length === 0) return;
  const { x, z } = lumiereFeu.position;
  const d = Math.hypot(wX(etatLuge.rx) - x, wZ(etatLuge.rz) - z);
  const voulue = ombreFeuVoulue(d, VITESSE_MS * Math.abs(etatLuge.s));
  const cadence = reglages.ENABLE_FEU_OMBRE_ECO ? reglages.FEU_OMBRE_1SUR : 1;
  majOmbreLocale(lumiereFeu.shadow, voulue, cadence, _feuOmbreTic++);
  const vacille =
    0.72 +
    0.2 * Math.sin(11 * t + 2 * Math.sin(6 * t)) +
    0.12 * Math.sin(23.5 * t) +
    0.06 * Math.sin(41 * t);
  const force = etatJeu.ENABLE_MODE_JOUR ? 0 : Math.max(0.45, vacille);
  lumiereFeu.intensity = force * LUMIERE_FORCE;
  for (const foyer of foyers) {
    leche(foyer, t);
    const { x: fx, y, z: fz, lueurs } = foyer;
    lueurs.pose(HALO, fx, y + 0.8, fz, 0.2 * force, 5);
  }
}

function leche({ x, y, z, flammes, phases }: Foyer, t: number): void {
  for (let i = 0; i < FLAMMES.length; i++) {
    const ph = phases[i];
    const f = FLAMMES[i];
    const k = Math.max(0, 0.8 + 0.35 * Math.sin(9 * t + ph) + 0.18 * Math.sin(17 * t + 1.7 * ph));
    const haut = f.haut * (0.7 + 0.4 * k);
    const large = f.large * (1.1 - 0.2 * k);
    const pied = y + f.y + haut / 2;
    const opacite = Math.min(1, 0.55 + 0.4 * k);
    flammes.pose(i, x + f.x + 0.04 * Math.sin(13 * t + ph), pied, z + f.z, opacite, large, haut);
  }
  flammes.envoie();
}

/** Each image: sparks and warm air rise; `dt` in seconds. */
export function updateCampfireEmbers(dt: number): void {
  for (const foyer of foyers) {
    monteBraises(foyer, dt);
    monteChaleur(foyer, dt);
    foyer.lueurs.envoie();
  }
}

function monteBraises({ x, y, z, lueurs, braises }: Foyer, dt: number): void {
  const visible = Number(reglages.ENABLE_CAMPFIRE_EMBERS);
  for (let i = 0; i < N_BRAISES; i++) {
    const b = braises[i];
    b.vie += (visible * dt) / b.duree;
    if (b.vie >= 1)
      Object.assign(b, {
        vie: 0,
        duree: hasardEntre(1.6, 3.2),
        ph: phase(),
        monte: hasardEntre(0.5, 1),
      });
    const { vie, ph, monte } = b;
    const large = 0.3 + vie;
    lueurs.pose(
      i,
      x + Math.sin(ph + 7 * vie) * 0.12 * large,
      y + 0.2 + 1.5 * vie * monte,
      z + Math.cos(ph + 6 * vie) * 0.1 * large,
      visible * 0.9 * Math.sin(Math.PI * vie),
      0.04 + 0.05 * (1 - vie),
    );
  }
}

function monteChaleur({ x, y, z, lueurs, chaleurs }: Foyer, dt: number): void {
  const visible = Number(reglages.ENABLE_FIRE_HEAT);
  for (let i = 0; i < N_CHALEURS; i++) {
    const c = chaleurs[i];
    c.t += visible * dt;
    const p = (0.5 * c.t) % 1;
    lueurs.pose(
      N_BRAISES + i,
      x + c.dx + 0.4 * Math.sin(4 * c.t + c.ph),
      y + 0.5 + 2.2 * p,
      z,
      visible * 0.15 * (1 - p),
      0.95,
      1.7,
    );
  }
}
