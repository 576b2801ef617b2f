// The GPU back end, loaded only when the page's address asks for it.
import type { WebGLRenderer } from 'three';
import type { ModeActif } from './rendu-moteur';

export interface CompatWebGPU {
  passages: number;
}

export async function creeWebGPU(
  canvas: HTMLCanvasElement,
  direct: boolean,
): Promise<{ renderer: WebGLRenderer; modeActif: ModeActif; compatibilite: CompatWebGPU }> {
  throw new Error(`pas encore ${canvas.id} ${direct}`);
}
