// The piste map, `pistes.png`: for every point of the play square, how groomed the snow looks, how far
// the piste's axis is and which way it runs. Its bytes are numbers that mean nothing when blended, so
// the graphics card turns them once into numbers that it may blend: the snow needs one look-up then.
//
// The picture goes to the card as it was decoded. A 2D canvas would take the heading in its alpha for
// transparency and multiply all else by it.
import {
  HalfFloatType,
  LinearFilter,
  Mesh,
  NearestFilter,
  OrthographicCamera,
  PlaneGeometry,
  Scene,
  ShaderMaterial,
  Texture,
  Vector4,
  type WebGLRenderer,
  WebGLRenderTarget,
} from 'three';
import { muet } from '../../commun/muet';
import { etatVue } from '../../etat/etat-vue';
import type { MasquePistes } from '../../terrain/pistes/bord-piste-visible';

const PISTES_PNG = './assets/img/Relief/pistes.png';
const COTE = 2048;

/** Groomed share, metres beside the axis, cosine and sine of its heading. */
const LU = `vec4(
    q.r,
    ((q.g * 65280.0 + q.b * 255.0) / 65535.0 * 2.0 - 1.0) * 96.0,
    cos((q.a * 255.0 - 1.0) / 254.0 * 6.28318531),
    sin((q.a * 255.0 - 1.0) / 254.0 * 6.28318531))`;

/** On the author's machine a map that was just redrawn must not come from the cache. */
function adresse(): string {
  const locale = ['localhost', '127.0.0.1'].includes(globalThis.location?.hostname);
  return locale ? `${PISTES_PNG}?v=${Date.now()}` : PISTES_PNG;
}

/** Calls `fait` while the renderer draws into `cible` alone. */
function dans<T>(renderer: WebGLRenderer, cible: WebGLRenderTarget, fait: () => T): T {
  const avant = {
    cible: renderer.getRenderTarget(),
    vue: renderer.getViewport(new Vector4()),
    ciseaux: renderer.getScissor(new Vector4()),
    coupe: renderer.getScissorTest(),
  };
  try {
    renderer.setScissorTest(false);
    renderer.setRenderTarget(cible);
    return fait();
  } finally {
    renderer.setRenderTarget(avant.cible);
    renderer.setViewport(avant.vue);
    renderer.setScissor(avant.ciseaux);
    renderer.setScissorTest(avant.coupe);
  }
}

/** The picture's bytes as a texture that gives them back unchanged. */
async function charge(): Promise<Texture<ImageBitmap>> {
  const reponse = await fetch(adresse());
  if (!reponse.ok) throw new Error(`${PISTES_PNG} introuvable`);
  const image = await createImageBitmap(await reponse.blob(), {
    colorSpaceConversion: 'none',
    premultiplyAlpha: 'none',
  });
  if (image.width !== COTE || image.height !== COTE) {
    throw new Error(`${PISTES_PNG} : ${image.width} × ${image.height} pixels`);
  }
  const octets = new Texture(image);
  octets.minFilter = octets.magFilter = NearestFilter;
  octets.generateMipmaps = false;
  octets.flipY = false;
  octets.needsUpdate = true;
  return octets;
}

/**
 * Draws the bytes into the map that materials read, texel by texel, and reads back how groomed the snow
 * is: who plants something along a piste needs its edge.
 */
async function traduis(octets: Texture, cible: WebGLRenderTarget): Promise<MasquePistes> {
  const matiere = new ShaderMaterial({
    vertexShader: 'void main() { gl_Position = vec4(position.xy, 0.0, 1.0); }',
    fragmentShader: `uniform highp sampler2D carte;
uniform bool masque;
void main() {
  vec4 q = texelFetch(carte, ivec2(gl_FragCoord.xy), 0);
  gl_FragColor = masque ? vec4(q.r, 0.0, 0.0, 1.0) : ${LU};
}`,
    uniforms: { carte: { value: octets }, masque: { value: false } },
    depthTest: false,
    depthWrite: false,
    toneMapped: false,
  });
  const plan = new PlaneGeometry(2, 2);
  const mesh = new Mesh(plan, matiere);
  mesh.frustumCulled = false;
  const scene = new Scene().add(mesh);
  const oeil = new OrthographicCamera();
  const renderer = etatVue.renderer!;
  const copie = new WebGLRenderTarget(COTE, COTE, { depthBuffer: false });
  try {
    // Drawn at once it would hold the page up until the shader is linked.
    await dans(renderer, cible, () => renderer.compileAsync(scene, oeil));
    dans(renderer, cible, () => renderer.render(scene, oeil));
    matiere.uniforms.masque.value = true;
    dans(renderer, copie, () => renderer.render(scene, oeil));
    const data = new Uint8Array(4 * COTE * COTE);
    await renderer.readRenderTargetPixelsAsync(copie, 0, 0, COTE, COTE, data);
    return { data, width: COTE, height: COTE };
  } finally {
    copie.dispose();
    plan.dispose();
    matiere.dispose();
  }
}

async function peint(cible: WebGLRenderTarget): Promise<MasquePistes> {
  const octets = await charge();
  try {
    return await traduis(octets, cible);
  } finally {
    octets.dispose();
    octets.image.close();
  }
}

let carte: Texture | null = null;

/**
 * The game's one piste map. `userData.pret` settles once it can be read; until then, and without the
 * file, it is 0: powder everywhere.
 */
export function pisteCharge(): Texture {
  if (carte) return carte;
  const cible = new WebGLRenderTarget(COTE, COTE, {
    type: HalfFloatType,
    magFilter: LinearFilter,
    minFilter: LinearFilter,
    depthBuffer: false,
  });
  carte = cible.texture;
  const pret = peint(cible);
  pret.catch((e) => muet(e, 'pistes-texture:chargement'));
  carte.userData.pret = pret;
  return carte;
}
