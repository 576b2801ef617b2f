/*
 * Checks the editing of particle effects and then their playing, with one small effect built in
 * memory instead of a file. The editing tests each change a fresh effect and read its fields back.
 * The playing tests share one scene, one batch and the templates loaded before the first test, so
 * what one of them does to a template stays for the next.
 */
import { Group, MeshBasicMaterial, Object3D, Scene, Vector3 } from 'three';
import {
  ColorOverLife,
  ConeEmitter,
  ConstantColor,
  ConstantValue,
  ForceOverLife,
  Gradient,
  IntervalValue,
  type ParticleEmitter,
  ParticleSystem,
  Vector4,
} from 'three.quarks';
import { beforeAll, expect, test, vi } from 'vitest';
import { initVfx, loadVfx, playVfx, updateVfx, vfxLoaded, vfxProto, vfxRode } from './lecteur-vfx';
import {
  killVfx,
  paintVfx,
  resizeVfx,
  spreadVfxOnRing,
  timeScaleVfx,
  tintVfx,
} from './retouches-vfx';

/**
 * Root and emitter have names that differ but both contain "jet", which the removal by name relies
 * on. The force comes first among the behaviours and the colour second; the tests fetch them by
 * that index.
 */
function effet() {
  const systeme = new ParticleSystem({
    material: new MeshBasicMaterial({ transparent: true }),
    looping: false,
    duration: 1,
    startLife: new ConstantValue(2),
    startSpeed: new IntervalValue(3, 5),
    startSize: new ConstantValue(1),
    startColor: new ConstantColor(new Vector4(0, 0, 1, 0.5)),
    emissionOverTime: new ConstantValue(0),
    emissionBursts: [
      { time: 0.5, count: new ConstantValue(4), cycle: 1, interval: 0, probability: 1 },
    ],
    shape: new ConeEmitter({ radius: 2 }),
    behaviors: [
      new ForceOverLife(new ConstantValue(0), new ConstantValue(-8), new ConstantValue(0)),
      new ColorOverLife(new Gradient()),
    ],
  });
  systeme.emitter.name = 'JetEmitter';
  const racine = new Group();
  racine.name = 'Jet';
  racine.add(systeme.emitter);
  return { racine, systeme };
}

const valeur = (g: unknown): number => (g as ConstantValue).value;
const chute = (s: ParticleSystem): number => valeur((s.behaviors[0] as ForceOverLife).y);
const couleur = (s: ParticleSystem): Vector4 => (s.startColor as ConstantColor).color;

test('twice as large: farther in the same time', () => {
  const { racine, systeme } = effet();
  resizeVfx(racine, 2);
  // Way is speed * time + force * time² / 2: with times kept, doubling both speed and force
  // doubles it.
  expect([valeur(systeme.startSize), chute(systeme)]).toEqual([2, -16]);
  expect(systeme.startSpeed).toMatchObject({ a: 6, b: 10 });
  expect((systeme.emitterShape as ConeEmitter).radius).toBe(4);
  expect([valeur(systeme.startLife), systeme.emissionBursts[0].time]).toEqual([2, 0.5]);
});

test('twice as fast: the same way in half the time', () => {
  const { racine, systeme } = effet();
  timeScaleVfx(racine, 2);
  expect([valeur(systeme.startLife), systeme.duration]).toEqual([1, 0.5]);
  // Half the time needs twice the speed but four times the force: -8 * 2² / 2 and -32 * 1² / 2 are
  // both -16.
  expect([systeme.emissionBursts[0].time, chute(systeme)]).toEqual([0.25, -32]);
  expect(systeme.startSpeed).toMatchObject({ a: 6, b: 10 });
  expect(valeur(systeme.startSize)).toBe(1);
});

test('colours keep their alpha, and a tint leaves the life of the colour alone', () => {
  const { racine, systeme } = effet();
  paintVfx(racine, [1, 0.5, 0]);
  const vie = (systeme.behaviors[1] as ColorOverLife).color as Gradient;
  expect(vie.color.keys[0][0]).toMatchObject({ x: 1, y: 0.5, z: 0 });
  tintVfx(racine, [0.5, 0.5, 0.5]);
  expect(vie.color.keys[0][0]).toMatchObject({ x: 1, y: 0.5, z: 0 });
  // The last 0.5 is the alpha that the effect was built with; it must outlast both the paint and
  // the tint.
  expect(couleur(systeme)).toMatchObject({ x: 0.5, y: 0.5, z: 0.5, w: 0.5 });
});

test('emitters go by name, the root never', () => {
  const { racine } = effet();
  // This pattern fits the root alone, so nothing goes. The next fits root and emitter, and still
  // counts one.
  expect(killVfx(racine, /^Jet$/)).toBe(0);
  expect(killVfx(racine, /jet/i)).toBe(1);
  expect(racine.children).toHaveLength(0);
});

test('a copy keeps the ring on which particles are born', () => {
  // Playing an effect clones its template, so a ring that was lost in `clone` would never be seen
  // in the game.
  const { racine } = effet();
  spreadVfxOnRing(racine, 10, undefined, 0);
  const copie = racine.clone().children[0] as ParticleEmitter;
  const { emitterShape } = copie.system as ParticleSystem;
  const p = { position: new Vector3(), velocity: new Vector3(), startSpeed: 1 };
  emitterShape.initialize(p as never, {} as never);
  // The cone that the effect was built with has a radius of 2, so a birth this far out can only
  // come from the ring.
  expect(Math.hypot(p.position.x, p.position.z)).toBeGreaterThan(4.9);
});

const scene = new Scene();

beforeAll(async () => {
  // Node has no `ProgressEvent`, which the file loader of three makes while it reads.
  vi.stubGlobal('ProgressEvent', class {});
  // The effect is written out as JSON and read back through the real loader. Encoding keeps
  // characters such as # from cutting the address short.
  const fichier = `data:application/json,${encodeURIComponent(JSON.stringify(effet().racine.toJSON()))}`;
  initVfx(scene);
  await Promise.all([loadVfx('bleu', fichier), loadVfx('blanc', fichier)]);
});

test('one file under two names gives two effects', () => {
  // Paints the template itself. If both names shared one, the blue effect would turn white too.
  paintVfx(vfxProto('blanc')!, [1, 1, 1]);
  const bleu = (vfxProto('bleu')!.children[0] as ParticleEmitter).system as ParticleSystem;
  expect(couleur(bleu)).toMatchObject({ x: 0, y: 0, z: 1 });
});

test('an effect follows its parent, leaves it after its time, and needs no new material', () => {
  const lot = scene.getObjectByName('effets')!;
  // Plays each template once so that the batch already has its draws; the count taken next must be
  // the same after a real play.
  vfxRode();
  const dessins = lot.children.length;
  expect(dessins).toBeGreaterThan(0);
  const luge = new Object3D();
  scene.add(luge);
  const joue = playVfx('bleu', new Vector3(0, 1, 0), { parent: luge, dur: 0.2 });
  expect(joue?.parent).toBe(luge);
  updateVfx(0.1);
  expect(joue?.parent).toBe(luge);
  // 0.1 + 0.15 = 0.25 s is past the 0.2 s given, so this update takes the effect off its parent.
  updateVfx(0.15);
  expect(joue?.parent).toBeNull();
  expect(lot.children).toHaveLength(dessins);
});

test('a missing effect is reported and never plays', async () => {
  const dit = vi.spyOn(console, 'error').mockImplementation(() => {});
  // The lone brace is broken JSON: reading throws, the error is caught and reported, and the name
  // is not stored, so a later play finds no template.
  expect(await loadVfx('absent', 'data:application/json,{')).toBeNull();
  expect(dit).toHaveBeenCalledOnce();
  expect(vfxLoaded('absent')).toBe(false);
  expect(playVfx('absent', new Vector3())).toBeNull();
});
