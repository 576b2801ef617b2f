// Keeps pictures of the game on the author's disk: what the screen shows (F4), or what any camera
// sees, in any size.
import type { OrthographicCamera, PerspectiveCamera, WebGLRenderTarget } from 'three';
import { element } from '../../commun/elements';
import { serveurLocal } from '../../commun/mode-auteur';
import { etatLuge, VITESSE_MS } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { chasseVersant } from '../../modes/progres/etoiles-indices';
import { rimLuneMaj, rimLunePour } from '../../render/ciel/rim-lune';
import { creeCibleEcran } from '../../render/hors-jeu/cible-ecran';
import { altiBrut, rayonNorm } from '../../ui/carte/altimetre';
import { envoie } from '../envoi';

let _capN = 0;
let ligne: HTMLElement | undefined;

/** One line at the bottom, which fades by itself. */
export function capToast(txt: string, ok: boolean): void {
  if (!ligne) {
    ligne = element('div');
    ligne.style.cssText =
      'position:fixed;left:50%;bottom:96px;transform:translateX(-50%);z-index:99999;opacity:0;' +
      'padding:8px 14px;border-radius:10px;background:#120e22e6;white-space:nowrap;pointer-events:none';
    document.body.append(ligne);
  }
  ligne.textContent = txt;
  ligne.style.color = ok ? '#cfe' : '#fbb';
  for (const fondu of ligne.getAnimations()) fondu.cancel();
  ligne.animate([{ opacity: 1 }, { opacity: 0 }], { delay: 2200, duration: 350, fill: 'both' });
}

/** The slope of a place, short enough for a file's name: "Davoriz", "Vodar-Vodivi". */
export function versantCourt(u: number, v: number): string {
  return chasseVersant(u, v)
    .replace('sur le versant de ', '')
    .replace('entre ', '')
    .replace(' et ', '-');
}

/** Without accents, and without what a file's name can't hold. */
export function sansAccents(texte: string): string {
  return texte.normalize('NFD').replace(/[^A-Za-z0-9_-]/g, '');
}

/** Says in the name where the picture was taken, and how fast. */
export function nomCapture(n: number, { rx, rz, s }: { rx: number; rz: number; s: number }) {
  const r = rayonNorm(rx, rz);
  const versant = sansAccents(versantCourt(rx, rz)) || 'sommet';
  const kmh = Math.round(s * VITESSE_MS * 3.6);
  const numero = String(n).padStart(3, '0');
  return `cap${numero}-${versant}-r${Math.round(100 * r)}-${altiBrut(r)}m-${kmh}kmh`;
}

/** Sends a picture, and tells its file or why there is none. */
async function garde(nom: string, png: string, suite = ''): Promise<{ ok: boolean; dit: string }> {
  try {
    const r = await envoie('capture', { nom, png });
    const ok = r.ok === true;
    const dit = ok ? `captures/${r.nom ?? nom}.png` : `refusée : ${r.err ?? '?'}`;
    if (ok) console.log(`[capture] ${dit}${suite}`);
    else console.warn(`[capture] ${dit}`);
    return { ok, dit };
  } catch (e) {
    console.warn('[capture] échec réseau :', (e as Error).message);
    return { ok: false, dit: 'échec réseau' };
  }
}

/** Keeps the displayed picture. To be called right after it was drawn: it doesn't last. */
export async function capEnvoie(nom: string): Promise<boolean> {
  const png = etatVue.renderer!.domElement.toDataURL('image/png');
  capToast(`📸 ${nom}.png …`, true);
  const { ok, dit } = await garde(nom, png);
  capToast(`📸 ${dit}${ok ? ' ✅' : ''}`, ok);
  return ok;
}

/** What F4 does. */
export function captureEcran(): void {
  if (!serveurLocal()) {
    console.warn("[capture] hors local — /api/capture n'existe pas ici");
    return;
  }
  try {
    const nom = nomCapture(++_capN, etatLuge);
    etatVue.renderer!.render(etatVue.scene, etatVue.camera);
    void capEnvoie(nom);
  } catch (e) {
    capToast(`📸 ratée : ${(e as Error).message}`, false);
    console.warn('[capture] ratée :', e);
  }
}

let _capRT: WebGLRenderTarget | null = null;

function cible(w: number, h: number): WebGLRenderTarget {
  if (_capRT?.width === w && _capRT.height === h) return _capRT;
  _capRT?.dispose();
  _capRT = creeCibleEcran(w, h);
  return _capRT;
}

type Camera = PerspectiveCamera | OrthographicCamera;

/** Gives the picture the width that it has in `cam`, and answers what it had. */
function cadre(cam: Camera, aspect: number): number {
  if (!('aspect' in cam)) return aspect;
  const avant = cam.aspect;
  cam.aspect = aspect;
  cam.updateProjectionMatrix();
  return avant;
}

/** The pixels that `cam` sees, bottom row first. The game's own picture isn't touched. */
export function pixels(cam: Camera, w: number, h: number): Uint8ClampedArray {
  const renderer = etatVue.renderer!;
  const octets = new Uint8ClampedArray(4 * w * h);
  const avant = renderer.getRenderTarget();
  const aspect = cadre(cam, w / h);
  cam.updateMatrixWorld();
  rimLunePour(cam);
  try {
    renderer.setRenderTarget(cible(w, h));
    renderer.render(etatVue.scene, cam);
    renderer.readRenderTargetPixels(_capRT!, 0, 0, w, h, octets);
  } finally {
    renderer.setRenderTarget(avant);
    cadre(cam, aspect);
    rimLuneMaj();
  }
  return octets;
}

function enPng(octets: Uint8ClampedArray, w: number, h: number): string {
  const toile = document.createElement('canvas');
  toile.width = w;
  toile.height = h;
  const image = new ImageData(w, h);
  for (let y = 0; y < h; y++) {
    image.data.set(octets.subarray(4 * w * (h - 1 - y), 4 * w * (h - y)), 4 * w * y);
  }
  for (let k = 3; k < image.data.length; k += 4) image.data[k] = 255;
  toile.getContext('2d')!.putImageData(image, 0, 0);
  return toile.toDataURL('image/png');
}

/** Keeps pixels, bottom row first, as a picture. */
export async function capPixels(
  nom: string,
  octets: Uint8ClampedArray,
  w: number,
  h: number,
): Promise<boolean> {
  const png = enPng(octets, w, h);
  // Four letters for three bytes.
  const ko = Math.round((0.75 * png.length) / 1024);
  return (await garde(nom, png, ` (hors écran ${w}×${h}) · ${ko} Ko`)).ok;
}

/** Keeps what `cam` sees as a picture of any size, even while the window is hidden. */
export async function capHorsEcran(
  nom: string,
  larg: number,
  haut: number,
  cam: Camera,
): Promise<boolean> {
  const [w, h] = [larg, haut].map((n) => Math.max(64, Math.floor(n || 0)));
  return capPixels(nom, pixels(cam, w, h), w, h);
}
