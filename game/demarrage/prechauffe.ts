// Compiles every shader before play: one that is compiled during a descent freezes the picture.
import type { Object3D, WebGLRenderer } from 'three';
import { muet } from '../../commun/muet';
import { etatVue } from '../../render/scene/scene';

let faite = false;

/** Shows hidden objects and makes every mesh cast, so that they compile too. Lights stay as they
 * are: their number is part of every program. Returns what puts all of it back. */
function devoile(): () => void {
  const caches: Object3D[] = [];
  const muets: Object3D[] = [];
  etatVue.scene.traverse((o) => {
    if ((o as { isLight?: boolean }).isLight) return;
    if (!o.visible) caches.push(o);
    if ((o as { isMesh?: boolean }).isMesh && !o.castShadow) muets.push(o);
  });
  for (const o of caches) o.visible = true;
  for (const o of muets) o.castShadow = true;
  return () => {
    for (const o of caches) o.visible = false;
    for (const o of muets) o.castShadow = false;
  };
}

/** Reports every program that doesn't link: its material would vanish without a word. */
function verifieLiens(renderer: WebGLRenderer): void {
  const gl = renderer.getContext();
  for (const p of renderer.info.programs ?? []) {
    if (p.program && !gl.getProgramParameter(p.program, gl.LINK_STATUS)) {
      muet(gl.getProgramInfoLog(p.program), `shader:${p.name}`);
    }
  }
}

/** Whole the first time, at the end of loading; later only what has come since. Never fails. */
export async function _prepareShaders(): Promise<void> {
  const { renderer, scene, camera } = etatVue;
  if (!renderer) return;
  const remet = faite ? null : devoile();
  try {
    await renderer.compileAsync(scene, camera);
    verifieLiens(renderer);
    faite = true;
  } catch (e) {
    muet(e, 'shaders:precompilation');
  } finally {
    remet?.();
  }
}
