/*
 * Pins down when the tonal switch pays for a recompilation: only if the curve changes or the
 * renderer no longer holds the chosen one.
 */
import {
  ACESFilmicToneMapping,
  AgXToneMapping,
  Mesh,
  MeshBasicMaterial,
  NoToneMapping,
  Scene,
  type ToneMapping,
} from 'three';
import { expect, test } from 'vitest';
import { creeTraitementTonal } from './traitement-tonal';

test('a switch recompiles each material once, and nothing when nothing changes', () => {
  const scene = new Scene();
  const commun = new MeshBasicMaterial();
  // `commun` hangs on both meshes, alone and inside an array: three references but two materials,
  // hence the 2 expected below.
  scene.add(new Mesh(undefined, commun), new Mesh(undefined, [commun, new MeshBasicMaterial()]));
  const renderer = { toneMapping: NoToneMapping as ToneMapping };
  const tonal = creeTraitementTonal({ renderer, scene });
  expect(renderer.toneMapping).toBe(AgXToneMapping);
  expect(tonal.regle(true).matieres_recompilees).toBe(0);
  expect(tonal.regle(false)).toEqual({
    actif: false,
    traitement: 'ACES',
    matieres_recompilees: 2,
  });
  expect(renderer.toneMapping).toBe(ACESFilmicToneMapping);
  // With the switch unmoved, `regle(false)` must still notice the foreign curve and put ACES back.
  renderer.toneMapping = NoToneMapping;
  expect(tonal.regle(false).matieres_recompilees).toBe(2);
});
