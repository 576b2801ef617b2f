// The GPU back end, a trial for browsers: loaded only when the page's address asks for it.
import {
  type Camera,
  ColorManagement,
  NoToneMapping,
  type Scene,
  UnsignedByteType,
  type WebGLRenderer,
} from 'three';
import { DirectRenderPipeline, type Node, WebGPURenderer } from 'three/webgpu';
import { muet } from '../../commun/muet';
import type { ModeActif } from '../demarrage/rendu-moteur';
import { type CompatWebGPU, creeCompatWebGPU } from './compat-webgpu';

export interface RenduWebGPU {
  renderer: WebGLRenderer;
  modeActif: ModeActif;
  compatibilite: CompatWebGPU;
}

/** What the direct pipeline sets up for its drawing; compiling needs the same state. */
interface EtatDirect {
  _update(): void;
  _getBackgroundNode(scene: Scene): Node | null;
  _contextNode: Rendu['contextNode'];
}

export interface Precompile {
  /** Compiles a scene in the state in which it will be drawn. */
  precompileScene(scene: Scene, camera: Camera): Promise<void>;
}
type Rendu = WebGPURenderer & Partial<Precompile>;
type SceneNoeuds = Scene & { backgroundNode?: Node | null };

/**
 * Draws on a copy of the page's canvas, which takes its place only once all stands: a canvas that
 * has served the GPU can never serve WebGL again. Throws when the GPU doesn't start.
 */
export async function creeWebGPU(page: HTMLCanvasElement, direct: boolean): Promise<RenduWebGPU> {
  const canvas = page.cloneNode(false) as HTMLCanvasElement;
  const renderer: Rendu = new WebGPURenderer({
    canvas,
    antialias: true,
    alpha: false,
    outputBufferType: UnsignedByteType,
  });
  try {
    await renderer.init();
    const tuyau = direct ? new DirectRenderPipeline(renderer) : null;
    const compat = creeCompatWebGPU();
    renderer.precompileScene = (scene, camera) => {
      compat.prepare(scene);
      return tuyau
        ? compileDirect(renderer, tuyau as unknown as EtatDirect, scene, camera)
        : renderer.compileAsync(scene, camera);
    };
    enveloppeRendu(renderer, tuyau, compat.passe);
    page.replaceWith(canvas);
    const reel = 'isWebGPUBackend' in renderer.backend;
    return {
      renderer: renderer as unknown as WebGLRenderer,
      modeActif: reel ? (direct ? 'webgpu-direct' : 'webgpu') : 'webgl2-compat',
      compatibilite: compat.bilan,
    };
  } catch (e) {
    try {
      renderer.dispose();
    } catch (nettoyage) {
      muet(nettoyage, 'rendu:nettoyage-echec-webgpu');
    }
    throw e;
  }
}

function enveloppeRendu(
  renderer: Rendu,
  tuyau: DirectRenderPipeline | null,
  passe: (scene: Scene) => void,
): void {
  const rend = renderer.render.bind(renderer);
  let dansTuyau = false;
  renderer.render = (scene, camera) => {
    if (dansTuyau) return rend(scene, camera);
    passe(scene as Scene);
    if (!tuyau || renderer.getRenderTarget()) return rend(scene, camera);
    dansTuyau = true;
    try {
      tuyau.render(scene, camera);
    } finally {
      dansTuyau = false;
    }
  };
}

async function compileDirect(
  renderer: Rendu,
  tuyau: EtatDirect,
  scene: SceneNoeuds,
  camera: Camera,
): Promise<void> {
  tuyau._update();
  const fond = tuyau._getBackgroundNode(scene);
  const { contextNode, toneMapping, outputColorSpace } = renderer;
  const fondAvant = scene.backgroundNode;
  if (fond) scene.backgroundNode = fond;
  renderer.contextNode = tuyau._contextNode;
  renderer.toneMapping = NoToneMapping;
  renderer.outputColorSpace = ColorManagement.workingColorSpace;
  try {
    await renderer.compileAsync(scene, camera);
  } finally {
    renderer.toneMapping = toneMapping;
    renderer.outputColorSpace = outputColorSpace;
    // While this compiled, someone else may have set his own.
    if (renderer.contextNode === tuyau._contextNode) renderer.contextNode = contextNode;
    if (fond && scene.backgroundNode === fond) scene.backgroundNode = fondAvant;
  }
}
