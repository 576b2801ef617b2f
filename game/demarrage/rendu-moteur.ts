// Creates the renderer. The game's shaders are written for WebGL, so that is what draws unless
// the page's address asks for the GPU back end (`?rendu=webgpu`), a trial for browsers. Asked for by
// name (`?rendu=webgl`) it draws the full picture on any machine.
import { ACESFilmicToneMapping, REVISION, SRGBColorSpace, WebGLRenderer } from 'three';
import { ombresTroueesInstalle } from '../../render/ombres/ombre-trouee';
import type { CompatWebGPU } from '../hors-jeu/compat-webgpu';

export type ChoixRendu = 'auto' | 'webgl' | 'webgpu' | 'webgpu-direct';
export type ModeActif = 'webgl' | 'webgpu' | 'webgpu-direct' | 'webgl2-compat' | 'webgl-secours';

interface DecisionAuto {
  mode: 'webgl';
  raison: 'materiaux-webgpu-incomplets' | 'webgpu-indisponible';
  webgpuEligible: false;
}

export interface MoteurRendu {
  renderer: WebGLRenderer;
  demande: ChoixRendu;
  modeActif: ModeActif;
  automatique: DecisionAuto | null;
  /** The processor draws in place of a card, and no full picture was asked for. */
  leger: boolean;
  /** Why the GPU back end didn't start. */
  erreur: unknown;
  compatibilite: CompatWebGPU | null;
}

/** Exposure until the night's lighting sets its own. */
const EXPOSITION = 1.05;

const CHOIX: readonly string[] = ['auto', 'webgl', 'webgpu', 'webgpu-direct'];
const NON: readonly string[] = ['0', 'false', 'non', 'off'];

/** Back end that a query string asks for; what it doesn't know counts as "auto". */
export function choixRendu(search: string): ChoixRendu {
  const parametres = new URLSearchParams(search);
  const rendu = (parametres.get('rendu') ?? '').trim().toLowerCase();
  if (CHOIX.includes(rendu)) return rendu as ChoixRendu;
  const webgpu = parametres.get('webgpu');
  if (webgpu === null) return 'auto';
  return NON.includes(webgpu.trim().toLowerCase()) ? 'webgl' : 'webgpu';
}

/** "auto" is always WebGL; the record says why, for whoever asks the console. */
export function decisionRenduAuto(gpuDisponible: boolean): DecisionAuto {
  return {
    mode: 'webgl',
    raison: gpuDisponible ? 'materiaux-webgpu-incomplets' : 'webgpu-indisponible',
    webgpuEligible: false,
  };
}

function gpuDisponible(): boolean {
  return 'gpu' in navigator;
}

/** Does this renderer's name belong to a program that stands in for a graphics card? */
export function carteEmulee(nom: string): boolean {
  return /swiftshader|llvmpipe|microsoft basic render/i.test(nom);
}

/** Whoever creates a renderer must know: edges are smoothed from its first image on, or never. */
function nomCarte(): string {
  const gl = document.createElement('canvas').getContext('webgl2');
  const info = gl?.getExtension('WEBGL_debug_renderer_info');
  const nom = gl?.getParameter(info ? info.UNMASKED_RENDERER_WEBGL : gl.RENDERER);
  gl?.getExtension('WEBGL_lose_context')?.loseContext();
  return String(nom ?? '');
}

/** Never fails for the GPU back end's sake: WebGL takes over on the untouched canvas. */
export async function creeMoteurRendu(
  canvas: HTMLCanvasElement,
  search = '',
): Promise<MoteurRendu> {
  const demande = choixRendu(search);
  const moteur: MoteurRendu = {
    renderer: null as unknown as WebGLRenderer,
    demande,
    modeActif: 'webgl',
    automatique: demande === 'auto' ? decisionRenduAuto(gpuDisponible()) : null,
    leger: demande === 'auto' && carteEmulee(nomCarte()),
    erreur: null,
    compatibilite: null,
  };
  if (demande === 'webgpu' || demande === 'webgpu-direct') {
    try {
      const { creeWebGPU } = await import('../hors-jeu/rendu-webgpu');
      Object.assign(moteur, await creeWebGPU(canvas, demande === 'webgpu-direct'));
    } catch (e) {
      console.warn('[rendu] WebGPU n’a pas pu démarrer, retour à WebGL.', e);
      moteur.modeActif = 'webgl-secours';
      moteur.erreur = e;
    }
  }
  ombresTroueesInstalle();
  moteur.renderer ??= new WebGLRenderer({ canvas, antialias: !moteur.leger });
  regleRendu(moteur.renderer);
  return moteur;
}

function regleRendu(renderer: WebGLRenderer): void {
  renderer.setPixelRatio(Math.min(window.devicePixelRatio, 2));
  renderer.outputColorSpace = SRGBColorSpace;
  renderer.toneMapping = ACESFilmicToneMapping;
  renderer.toneMappingExposure = EXPOSITION;
}

/** What was asked and what runs, for the console. */
export function decritMoteurRendu(m: MoteurRendu): Record<string, unknown> {
  return {
    revision: REVISION,
    demande: m.demande,
    actif: m.modeActif,
    webgpuNavigateur: gpuDisponible() ? 'disponible' : 'absent',
    repli: m.modeActif === 'webgl-secours' || m.modeActif === 'webgl2-compat',
    automatique: m.automatique,
    leger: m.leger,
    compatibilite: m.compatibilite,
    erreur: m.erreur ? ((m.erreur as Error).message ?? String(m.erreur)) : null,
  };
}
