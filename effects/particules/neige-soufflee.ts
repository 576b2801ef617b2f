// Snow that the wind lifts off crests beside the rider, and the ring of powder of a landing.

import { CanvasTexture } from 'three';
import { enCarte, worldMeters } from '../../commun/coordonnees';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge, VITESSE_MS } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { WIND_DIR } from '../../etat/vent';
import {
  reglages as couleurs,
  poufSnowCol,
  powderCol,
  ringGlowTex,
} from '../../render/ciel/couleurs-neige';
import { AMB_SKY } from '../../render/ciel/lumiere-nuit';
import { creeNuee, type Nuee } from '../../render/scene/nuee';
import { getSoftGlowTexture } from '../../render/scene/textures';
import { axeDuVersant } from '../../terrain/formes/versants';
import { hU } from '../../terrain/hauteurs/elevation';

export const reglages = {
  ENABLE_CREST_SPINDRIFT: true,
  /** Half the width of the band around the descent's axis where snow is lifted, in metres. */
  SPINDRIFT_PISTE_M: 260,
  /** Puffs of a ring, its radius and their size in metres, their outward speed in m/s, their life. */
  WAVE_N: 26,
  WAVE_RADIUS: 0.6,
  WAVE_PUFF: 1.1,
  WAVE_OUT: 2.2,
  WAVE_LIFE: 0.34,
  /** Opacity of soft puffs. */
  SPRAY_OP: 0.18,
};

/** One picture of snow in the air; `vie` counts down, 0 when the slot is free. */
interface Souffle {
  x: number;
  y: number;
  z: number;
  vx: number;
  vy: number;
  vz: number;
  vie: number;
  vieMax: number;
  large: number;
  haut: number;
  opacite: number;
}

interface Reserve {
  nuee: Nuee;
  souffles: Souffle[];
  tete: number;
  vivants: number;
}

const vide = (): Souffle => ({
  x: 0,
  y: 0,
  z: 0,
  vx: 0,
  vy: 0,
  vz: 0,
  vie: 0,
  vieMax: 1,
  large: 0,
  haut: 0,
  opacite: 0,
});

function creeReserve(n: number, nom: string, nuee: Nuee): Reserve {
  nuee.objet.name = nom;
  nuee.objet.visible = false;
  etatVue.scene.add(nuee.objet);
  return { nuee, souffles: Array.from({ length: n }, vide), tete: 0, vivants: 0 };
}

/** The oldest slot, to be filled. */
function prochain(r: Reserve): Souffle {
  r.tete = (r.tete + 1) % r.souffles.length;
  r.nuee.objet.visible = true;
  return r.souffles[r.tete];
}

/** Moves all that lives. `vit` ages one puff and returns its opacity now. */
function souffle(r: Reserve | null, dt: number, vit: (s: Souffle, dt: number) => number): void {
  if (!r?.nuee.objet.visible) return;
  let vivants = 0;
  for (let i = 0; i < r.souffles.length; i++) {
    const s = r.souffles[i];
    if (s.vie > 0) {
      s.vie -= dt;
      s.x += s.vx * dt;
      s.y += s.vy * dt;
      s.z += s.vz * dt;
    }
    const vu = s.vie > 0;
    if (vu) vivants++;
    r.nuee.pose(i, s.x, s.y, s.z, vu ? vit(s, dt) : 0, s.large, s.haut);
  }
  r.nuee.envoie();
  r.nuee.objet.visible = vivants > 0;
}

// --- Ring of powder -------------------------------------------------------------------------

let anneau: Reserve | null = null;

function creeAnneau(): Reserve {
  const nuee = creeNuee(2 * reglages.WAVE_N, ringGlowTex(), { lumiere: false });
  return creeReserve(2 * reglages.WAVE_N, 'anneau-poudre', nuee);
}

/** A ring of puffs spreads over the snow around the sled and travels with it. */
export function spawnPowderRing(): void {
  anneau ??= creeAnneau();
  const { WAVE_N, WAVE_RADIUS, WAVE_OUT, WAVE_PUFF, WAVE_LIFE, SPRAY_OP } = reglages;
  const { position } = etatVue.rider;
  const { rx, rz, ryaw, s } = etatLuge;
  const sol = hU(rx, rz);
  const teinte = poufSnowCol();
  for (let i = 0; i < WAVE_N; i++) {
    const a = (2 * Math.PI * i) / WAVE_N + (Math.random() - 0.5) * 0.06;
    const [dx, dz] = [Math.cos(a), Math.sin(a)];
    const v = WAVE_OUT * (0.6 + 0.6 * Math.random());
    const p = prochain(anneau);
    p.x = position.x + WAVE_RADIUS * dx;
    p.y = sol + 0.1;
    p.z = position.z + WAVE_RADIUS * dz;
    p.vx = v * dx + s * VITESSE_MS * Math.sin(ryaw);
    p.vy = 0;
    p.vz = v * dz + s * VITESSE_MS * Math.cos(ryaw);
    p.vie = p.vieMax = WAVE_LIFE;
    p.large = p.haut = WAVE_PUFF;
    p.opacite = couleurs.ENABLE_CARTOON_PUFF ? 1 : 0.9 * SPRAY_OP;
    anneau.nuee.teinte(anneau.tete, teinte);
  }
}

function vitPoudre(p: Souffle, dt: number): number {
  p.y = hU(enCarte(p.x), enCarte(p.z)) + 0.4;
  p.large = p.haut *= 1 + 0.14 * dt;
  return p.opacite * (p.vie / p.vieMax);
}

/** Once an image. */
export function updatePowder(dt: number): void {
  souffle(anneau, dt, vitPoudre);
}

// --- Snow blown off crests ------------------------------------------------------------------

/** A veil lives 2.7 s at most, and the next comes 0.03 s later at the earliest. */
const VOILES = 90;
/** Metres over which the wind must find no higher ground. */
const PAS_CRETE = 20;

let cretes: Reserve | null = null;
let attente = 0;

/** Is the point within `largeurM` of the axis of the slope being descended? */
export function surLaPiste(u: number, v: number, largeurM: number): boolean {
  const [du, dv] = [u - 0.5, v - 0.5];
  const rayon = 2 * Math.hypot(du, dv);
  if (rayon < 0.04) return true;
  const ecart = Math.atan2(dv, du) - axeDuVersant();
  const angle = Math.atan2(Math.sin(ecart), Math.cos(ecart));
  return Math.abs(angle) * rayon * worldMeters * 0.5 < largeurM;
}

/** Does the wind leave the ground here, no higher ground close before or behind? */
function surCrete(u: number, v: number, h: number): boolean {
  const [eu, ev] = [(WIND_DIR.x * PAS_CRETE) / worldMeters, (WIND_DIR.z * PAS_CRETE) / worldMeters];
  return h > hU(u + eu, v + ev) - 0.02 && h > hU(u - eu, v - ev) - 0.5;
}

/** A veil that fades toward its middle line, where it stands on the snow: a glow would be cut there. */
function dessinVoile(): CanvasTexture {
  const toile = document.createElement('canvas');
  toile.width = toile.height = 128;
  const trait = toile.getContext('2d')!;
  trait.drawImage(getSoftGlowTexture().image as HTMLCanvasElement, 0, -16);
  const pied = trait.createLinearGradient(0, 24, 0, 64);
  pied.addColorStop(0, '#fff');
  pied.addColorStop(1, '#fff0');
  trait.globalCompositeOperation = 'destination-in';
  trait.fillStyle = pied;
  trait.fillRect(0, 0, 128, 128);
  return new CanvasTexture(toile);
}

/** Makes the veils, before the warm-up. */
export function cretesInstalle(): void {
  const nuee = creeNuee(VOILES, dessinVoile(), { lumiere: false });
  cretes = creeReserve(VOILES, 'neige-soufflee', nuee);
  // Nothing lights these pictures: they take the brightness of moonlit snow.
  const teinte = powderCol().lerp(AMB_SKY, 0.7).multiplyScalar(0.6);
  for (let i = 0; i < VOILES; i++) nuee.teinte(i, teinte);
}

/** Looks at one random place around the rider: most lift no snow. */
export function spawnCrestWisp(): void {
  if (!cretes) return;
  const r = Math.random;
  const { position } = etatVue.rider;
  const a = 2 * Math.PI * r();
  const loin = 40 + 120 * r();
  const x = position.x + loin * Math.cos(a);
  const z = position.z + loin * Math.sin(a);
  const [u, v] = [enCarte(x), enCarte(z)];
  if (Math.min(u, v) < 0.03 || Math.max(u, v) > 0.97) return;
  if (!surLaPiste(u, v, reglages.SPINDRIFT_PISTE_M)) return;
  const h = hU(u, v);
  if (!surCrete(u, v, h)) return;
  const taille = 10 + 16 * r();
  const p = prochain(cretes);
  p.x = x;
  p.y = h + 0.12;
  p.z = z;
  p.large = taille * 2.6;
  p.haut = taille * 0.42;
  p.vie = p.vieMax = 1.7 + r();
  p.vx = WIND_DIR.x * (11 + 7 * r());
  p.vz = WIND_DIR.z * (11 + 7 * r());
  p.vy = 0.35 + 0.5 * r();
  p.opacite = 0.2 + 0.14 * r();
}

function vitVoile(p: Souffle, dt: number): number {
  p.vy -= 0.9 * dt;
  p.large *= 1 + 0.85 * dt;
  p.haut *= 1 + 0.18 * dt;
  return p.opacite * Math.max(0, Math.sin((1 - p.vie / p.vieMax) * Math.PI));
}

/** Once an image. */
export function updateCrestSpindrift(dt: number): void {
  if (reglages.ENABLE_CREST_SPINDRIFT && etatJeu.playing && etatLuge.started) {
    attente -= dt;
    if (attente <= 0) {
      attente = 0.03 + 0.05 * Math.random();
      spawnCrestWisp();
    }
  }
  souffle(cretes, dt, vitVoile);
}
