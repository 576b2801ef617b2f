import {
  BufferAttribute,
  BufferGeometry,
  InstancedBufferGeometry,
  Mesh,
  type MeshBasicMaterial,
  Points,
  type PointsMaterial,
  Scene,
  ShaderMaterial,
  Texture,
} from 'three';
import { expect, test } from 'vitest';
import { creeCompatWebGPU } from '../hors-jeu/compat-webgpu';
import { carteEmulee, choixRendu } from './rendu-moteur';

// `rendu` comes first, trimmed and in lower case. Only an unknown or missing value lets `webgpu`
// decide: `autre` is unknown, so `off` gives "webgl", while a bare `?webgpu` is an empty text,
// which isn't among the refusals.
test.each([
  ['', 'auto'],
  ['?rendu=%20WebGPU%20', 'webgpu'],
  ['?rendu=webgpu-direct', 'webgpu-direct'],
  ['?rendu=autre&webgpu=off', 'webgl'],
  ['?webgpu', 'webgpu'],
  ['?webgpu=non', 'webgl'],
  ['?rendu=auto&webgpu=1', 'auto'],
])('"%s" asks for %s', (search, choix) => {
  expect(choixRendu(search)).toBe(choix);
});

// The maker alone proves nothing: "Microsoft" also stands before a real AMD card, so the match
// needs "Microsoft Basic Render".
test.each([
  [
    'ANGLE (Google, Vulkan 1.3.0 (SwiftShader Device (Subzero) (0x0000C0DE)), SwiftShader driver)',
    true,
  ],
  ['ANGLE (Mesa, llvmpipe (LLVM 15.0.7, 256 bits), OpenGL 4.5)', true],
  ['ANGLE (Microsoft, Microsoft Basic Render Driver Direct3D11 vs_5_0 ps_5_0, D3D11)', true],
  ['ANGLE (Intel, Mesa Intel(R) UHD Graphics 620 (KBL GT2), OpenGL 4.6)', false],
  ['ANGLE (Microsoft, AMD Radeon(TM) Graphics Direct3D11 vs_5_0 ps_5_0, D3D11)', false],
])('%s stands in for a card: %s', (nom, emulee) => {
  expect(carteEmulee(nom)).toBe(emulee);
});

function forme(...attributs: string[]): BufferGeometry {
  const g = new BufferGeometry();
  for (const nom of attributs) g.setAttribute(nom, new BufferAttribute(new Float32Array(6), 2));
  return g;
}

test('shader materials get one stand-in each: pictures stay, large veils hide', () => {
  const scene = new Scene();
  const image = new Texture();
  const peint = new ShaderMaterial({ uniforms: { reste: { value: image } }, transparent: true });
  const voile = new ShaderMaterial({ transparent: true });
  const neige = new ShaderMaterial({ uniforms: { uSize: { value: 100 }, uAlpha: { value: 2 } } });
  const a = new Mesh(forme('uv'), peint);
  // Shares `peint` with the first mesh: three materials in all, so the count must be 3, even after
  // the second `prepare`.
  const b = new Mesh(forme(), [voile, peint]);
  const c = new Points(forme('color'), neige);
  scene.add(a, b, c);
  const compat = creeCompatWebGPU();
  compat.prepare(scene);
  compat.prepare(scene);

  expect(compat.bilan.materiauxSubstitues).toBe(3);
  const [voileSimple, peintSimple] = b.material as unknown as MeshBasicMaterial[];
  expect(a.material).toBe(peintSimple);
  expect(peintSimple).toMatchObject({ map: image, opacity: 0.35, transparent: true });
  expect(voileSimple.opacity).toBe(0);
  const points = c.material as unknown as PointsMaterial;
  // Both values are capped: `uSize` goes from 100 to 48 and `uAlpha` from 2 to 1. The colours come
  // from the geometry's `color` attribute.
  expect(points).toMatchObject({ size: 48, opacity: 1, vertexColors: true });
});

test('a shape with endless instances is bounded, and mended within 60 drawings', () => {
  const scene = new Scene();
  const compat = creeCompatWebGPU();
  // Uses up the first 60 drawings, so that the shape arrives late. The 61st leaves its count
  // infinite, and by the 120th it must be 1.
  for (let i = 0; i < 60; i++) compat.passe(scene);
  const g = new InstancedBufferGeometry();
  scene.add(new Mesh(g));
  compat.passe(scene);
  expect(g.instanceCount).toBe(Number.POSITIVE_INFINITY);
  for (let i = 0; i < 59; i++) compat.passe(scene);
  expect(g.instanceCount).toBe(1);
});
