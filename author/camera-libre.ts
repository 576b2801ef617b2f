// The free camera: the game stands still and the author flies over the mountain, by keyboard and
// mouse or by gamepad, never below the snow. Nothing of the ride changes.
import { Vector3 } from 'three';
import { axeBrut, padActif } from '../commandes/manette';
import { keys } from '../commandes/touches';
import { clampv } from '../commun/calcul';
import { enCarte } from '../commun/coordonnees';
import { etatJeu } from '../etat/etat-jeu';
import { etatVue } from '../etat/etat-vue';
import { hU } from '../terrain/hauteurs/elevation';
import { reperesBascule } from '../ui/carte/reperes-jeu';

export const reglages = {
  /** Metres in a sixtieth of a second. */
  FREECAM_SPEED: 6,
  FREECAM_MIN_H: 2,
};

const SITE_MAX = 1.4;
const AIDE =
  'Balade libre — K pour sortir · ZQSD ou WASD, stick gauche : avancer · souris, stick droit : ' +
  'regarder · Espace et C, RT et LT : monter et descendre · Maj, A : plus vite · N, X : repères';

/** Where the camera is and looks, in world metres and radians. */
export const etatLibre = { fcPos: new Vector3(), fcYaw: 0, fcPitch: 0 };
const regard = new Vector3();
const cible = new Vector3();
const glisse = { en: false, x: 0, y: 0 };
/** X was held in the last image. */
let xTenu = false;
let aide: HTMLElement | null = null;

/** -1, 0 or 1 from held keys. */
const sens = (plus: string[], moins: string[]): number =>
  Number(plus.some((k) => keys[k])) - Number(moins.some((k) => keys[k]));
const zoneMorte = (v: number): number => (Math.abs(v) < 0.12 ? 0 : v);

function tourne(lacet: number, site: number): void {
  etatLibre.fcYaw += lacet;
  etatLibre.fcPitch = clampv(etatLibre.fcPitch + site, -SITE_MAX, SITE_MAX);
}

/** Flies on from the picture that stands; the second call gives it back to the game. */
export function freeCamToggle(): void {
  etatJeu.freeCam = !etatJeu.freeCam;
  glisse.en = false;
  if (etatJeu.freeCam) {
    const { camera } = etatVue;
    etatLibre.fcPos.copy(camera.position);
    camera.getWorldDirection(regard);
    etatLibre.fcYaw = Math.atan2(regard.x, regard.z);
    etatLibre.fcPitch = 0;
    tourne(0, Math.asin(clampv(regard.y, -1, 1)));
  }
  if (!aide) {
    aide = document.createElement('div');
    aide.textContent = AIDE;
    aide.style.cssText =
      'position:fixed;left:50%;top:16px;transform:translateX(-50%);z-index:710;padding:8px 14px;' +
      'border-radius:10px;background:#120e22cc;color:#fff;font-size:13px;pointer-events:none';
    document.body.append(aide);
  }
  aide.hidden = !etatJeu.freeCam;
}

/** Each image, `dt` seconds long, while the free camera holds the picture. */
export function freeCamUpdate(dt: number): void {
  const e = etatLibre;
  const n = 60 * dt;
  const pad = padActif();
  const axe = (i: number): number => zoneMorte(axeBrut(pad, i));
  const bouton = (i: number): number => pad?.buttons[i]?.value ?? 0;
  const x = bouton(2) > 0.5;
  if (x && !xTenu) reperesBascule();
  xTenu = x;
  tourne(-axe(2) * 0.045 * n, -axe(3) * 0.045 * n);
  const s = Math.sin(e.fcYaw);
  const c = Math.cos(e.fcYaw);
  regard.set(s * Math.cos(e.fcPitch), Math.sin(e.fcPitch), c * Math.cos(e.fcPitch));
  const avant = sens(['KeyW', 'KeyZ', 'ArrowUp'], ['KeyS', 'ArrowDown']) - axe(1);
  const droite = sens(['KeyD', 'ArrowRight'], ['KeyA', 'KeyQ', 'ArrowLeft']) + axe(0);
  const haut = sens(['Space'], ['KeyC', 'ControlLeft']) + bouton(7) - bouton(6);
  const vite = (keys.ShiftLeft || keys.ShiftRight ? 4 : 1) * (bouton(0) > 0.5 ? 3 : 1);
  const pas = reglages.FREECAM_SPEED * vite * n;
  const { fcPos: p } = e;
  p.x += (regard.x * avant - c * droite) * pas;
  p.y += (regard.y * avant + haut) * pas;
  p.z += (regard.z * avant + s * droite) * pas;
  const sol = hU(enCarte(p.x), enCarte(p.z));
  p.y = Math.max(p.y, sol + reglages.FREECAM_MIN_H);
  etatVue.camera.position.copy(p);
  etatVue.camera.lookAt(cible.copy(p).add(regard));
}

/** A drag on the picture turns the view. */
export function cameraLibreInstalle(toile: HTMLElement): void {
  toile.addEventListener('pointerdown', (e) => {
    Object.assign(glisse, { en: etatJeu.freeCam, x: e.clientX, y: e.clientY });
  });
  addEventListener('pointermove', (e) => {
    if (!glisse.en) return;
    tourne(-0.005 * (e.clientX - glisse.x), -0.005 * (e.clientY - glisse.y));
    Object.assign(glisse, { x: e.clientX, y: e.clientY });
  });
  addEventListener('pointerup', () => {
    glisse.en = false;
  });
}
