// Counts what the page asks of the graphics card and of the processor. `compte` runs in the page
// before its scripts (option `avant` of the harness); `lisCompteurs` reads the result.
import type { Page } from 'playwright-core';

export interface Compteurs {
  /** Draw calls and triangles of the busiest of the last images, none of them read before. */
  appels: number;
  triangles: number;
  /** Script time of an image in ms, without the work of the card: median of the last ones. */
  scriptMs: number;
  /** Most texture samplers in one shader program: players' cards allow 16. */
  echantillonneurs: number;
  /** Most rows of four numbers that a vertex shader hands on: players' cards allow 15. */
  rangs: number;
  /** Shader programs linked since the page opened. */
  liens: number;
  /** Of these, those of other canvases than the game's own: confetti have theirs. */
  liensAilleurs: number;
  /** All of them, by type and name of their material. */
  programmes: string[];
}

export function compte(): void {
  const gl = WebGL2RenderingContext.prototype;
  const image = { appels: 0, triangles: 0 };
  const images: { appels: number; triangles: number; ms: number }[] = [];
  let echantillonneurs = 0;
  let liensAilleurs = 0;
  const programmes: string[] = [];

  const note = (mode: number, sommets: number, copies = 1) => {
    image.appels++;
    if (mode === gl.TRIANGLES) image.triangles += (sommets / 3) * copies;
  };
  const { drawArrays, drawElements, drawArraysInstanced, drawElementsInstanced } = gl;
  gl.drawArrays = function (mode, debut, n) {
    note(mode, n);
    drawArrays.call(this, mode, debut, n);
  };
  gl.drawElements = function (mode, n, type, debut) {
    note(mode, n);
    drawElements.call(this, mode, n, type, debut);
  };
  gl.drawArraysInstanced = function (mode, debut, n, copies) {
    note(mode, n, copies);
    drawArraysInstanced.call(this, mode, debut, n, copies);
  };
  gl.drawElementsInstanced = function (mode, n, type, debut, copies) {
    note(mode, n, copies);
    drawElementsInstanced.call(this, mode, n, type, debut, copies);
  };

  // Lots of placed decor draw through an extension: one call for all of a lot's members.
  const lots = new WeakSet<object>();
  const getExtension: (nom: string) => unknown = gl.getExtension;
  const parExtension = function (this: WebGL2RenderingContext, nom: string): unknown {
    const extension = getExtension.call(this, nom);
    if (nom !== 'WEBGL_multi_draw' || !extension || lots.has(extension)) return extension;
    lots.add(extension);
    const lot = extension as WEBGL_multi_draw;
    // Counted within the time that is measured: no lists.
    const somme = (liste: Iterable<number>, debut: number, combien: number): number => {
      const n = liste as Int32Array;
      let total = 0;
      for (let i = debut; i < debut + combien; i++) total += n[i];
      return total;
    };
    const { multiDrawArraysWEBGL, multiDrawElementsWEBGL } = lot;
    lot.multiDrawArraysWEBGL = (...a) => {
      note(a[0], somme(a[3], a[4], a[5]));
      multiDrawArraysWEBGL.apply(lot, a);
    };
    lot.multiDrawElementsWEBGL = (...a) => {
      note(a[0], somme(a[1], a[2], a[6]));
      multiDrawElementsWEBGL.apply(lot, a);
    };
    return lot;
  };
  Object.assign(gl, { getExtension: parExtension });

  const SAMPLERS = [gl.SAMPLER_2D, gl.SAMPLER_CUBE, gl.SAMPLER_3D, gl.SAMPLER_2D_ARRAY];
  const OMBRES = [gl.SAMPLER_2D_SHADOW, gl.SAMPLER_CUBE_SHADOW, gl.SAMPLER_2D_ARRAY_SHADOW];
  const types = new Set<number>([...SAMPLERS, ...OMBRES]);
  /** Rows that a fragment shader reads, packed as cards do it. */
  const rangsLus = (g: WebGL2RenderingContext, shader: WebGLShader): number => {
    // The software card names what is left of them once all conditions are settled.
    const traduit = g.getExtension('WEBGL_debug_shaders')?.getTranslatedShaderSource(shader);
    const lus = traduit?.match(/^Inputs: (.*)/m)?.[1].split(' ');
    const combien = [0, 0, 0, 0, 0];
    const VARYING = /varying (?:\w+p )?(?:float|vec([234])) (\w+)(?:\[ *(\d+) *\])?;/g;
    for (const [, taille = 1, nom, n = 1] of g.getShaderSource(shader)!.matchAll(VARYING)) {
      if (!lus || lus.includes(nom)) combien[Number(taille)] += Number(n);
    }
    const [, un, deux, trois, quatre] = combien;
    // Pairs share a row; single numbers fill what is left beside others.
    const seuls = Math.max(0, un - trois - 2 * (deux % 2));
    return quatre + trois + Math.ceil(deux / 2) + Math.ceil(seuls / 4);
  };
  let rangs = 0;
  const { linkProgram } = gl;
  gl.linkProgram = function (programme) {
    linkProgram.call(this, programme);
    if ((this.canvas as HTMLCanvasElement).id !== 'c') liensAilleurs++;
    const shaders = this.getAttachedShaders(programme) ?? [];
    const source = shaders.map((s) => this.getShaderSource(s));
    for (const s of shaders) {
      if (this.getShaderParameter(s, this.SHADER_TYPE) !== this.FRAGMENT_SHADER) continue;
      rangs = Math.max(rangs, rangsLus(this, s));
    }
    programmes.push(
      [...source.join('').matchAll(/#define SHADER_\w+ (.*)/g)].map((m) => m[1]).join(' '),
    );
    const n = this.getProgramParameter(programme, this.ACTIVE_UNIFORMS) as number;
    let total = 0;
    for (let i = 0; i < n; i++) {
      const u = this.getActiveUniform(programme, i);
      if (u && types.has(u.type)) total += u.size;
    }
    echantillonneurs = Math.max(echantillonneurs, total);
  };

  const { requestAnimationFrame } = window;
  window.requestAnimationFrame = (suite) =>
    requestAnimationFrame((t) => {
      Object.assign(image, { appels: 0, triangles: 0 });
      const debut = performance.now();
      suite(t);
      if (image.appels) images.push({ ...image, ms: performance.now() - debut });
      if (images.length > 120) images.shift();
    });

  Object.assign(window, {
    __compteurs: (): Compteurs => {
      const vues = images.splice(0);
      return {
        appels: Math.max(0, ...vues.map((i) => i.appels)),
        triangles: Math.round(Math.max(0, ...vues.map((i) => i.triangles))),
        scriptMs: vues.map((i) => i.ms).sort((a, b) => a - b)[vues.length >> 1] ?? 0,
        echantillonneurs,
        rangs,
        liens: programmes.length,
        liensAilleurs,
        programmes,
      };
    },
  });
}

export function lisCompteurs(page: Page): Promise<Compteurs> {
  return page.evaluate(() =>
    (globalThis as unknown as { __compteurs: () => Compteurs }).__compteurs(),
  );
}
