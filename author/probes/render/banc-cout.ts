// What a part of the picture costs. States of the scene take turns, so that whatever drifts on the
// machine meanwhile weighs on all of them alike.
import type { WebGLRenderer } from 'three';
import { muet } from '../../../commun/muet';
import { etatVue } from '../../../render/scene/scene';
import { mediane } from '../../bancs/mesures';

export interface Mesure {
  /** Mean time of an image in milliseconds. */
  ms: number;
  /** Draw calls and triangles of the last image, shadows included. */
  calls: number;
  tris: number;
}

/** A name and what puts the scene into that state from any other. */
export type Etat = readonly [nom: string, applique: () => void];

const pixel = new Uint8Array(4);

/** Waits until the card has drawn all it was given. Only a pixel read back makes sure of it. */
function attendCarte(renderer: WebGLRenderer): void {
  try {
    const gl = renderer.getContext();
    gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel);
  } catch (e) {
    muet(e, 'banc:carte');
  }
}

/** Draws `N` images through the game's camera, without the upkeep of shadows and lights. */
export function _bancImages(N: number): Mesure {
  const { renderer, scene, camera } = etatVue;
  if (!renderer) throw new Error('Rien ne se dessine encore.');
  attendCarte(renderer);
  const debut = performance.now();
  for (let i = 0; i < N; i++) renderer.render(scene, camera);
  attendCarte(renderer);
  const ms = (performance.now() - debut) / N;
  const { calls, triangles } = renderer.info.render;
  return { ms, calls, tris: triangles };
}

/**
 * Compares states over `K` cycles of `N` images each and answers with the median of each state. Let
 * the second state repeat the first: their gap is the noise of the bench. `chauffe`: images drawn
 * after each change that don't count. The last state stays: the caller puts back what it found.
 */
export function _bancAB(etats: readonly Etat[], N: number, K: number, chauffe = 0) {
  _bancImages(N);
  const temps: number[][] = etats.map(() => []);
  const dernieres: Mesure[] = [];
  for (let k = 0; k < Math.max(1, K); k++) {
    etats.forEach(([, applique], i) => {
      applique();
      if (chauffe > 0) _bancImages(chauffe);
      dernieres[i] = _bancImages(N);
      temps[i].push(dernieres[i].ms);
    });
  }
  return etats.map(([nom], i) => ({ nom, ...dernieres[i], ms: mediane(temps[i]) }));
}
