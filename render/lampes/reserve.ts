// The three lights of play besides the moon. How many lights shine, and which of them cast, is part
// of every shader program: one more in mid-ride would compile most of them anew and freeze the
// picture. So all three wait here, dark, from before the first compilation.
//
// Their owners move them and set `intensity` and `shadow.intensity`, nothing else: never `visible`,
// `castShadow` or layers. They stay children of the scene, because a hidden parent would take its
// light out of every program.
import { PointLight, SpotLight } from 'three';
import { etatVue } from '../../etat/etat-vue';
import { hU } from '../../terrain/hauteurs/elevation';
import { ombreTriee } from '../ombres/ombre-locale';

/** The sled's headlight; it shines towards `phare.target`. */
export const phare = new SpotLight(0xffd5ee, 0, 84, 0.5, 1, 0.7);

/** Stands at the lamp nearest to the rider. */
export const lumierePassage = new PointLight(0xffe6b0, 0, 22, 2);

/** The campfire's, the only one that casts a shadow. */
export const lumiereFeu = new PointLight(0xff7a2c, 0, 24, 1.7);

/** Hangs the lights in the scene. Called once, before anything is compiled. */
export function reserveInstalle(): void {
  phare.name = 'phare';
  lumierePassage.name = 'lumiere-de-passage';
  lumiereFeu.name = 'lumiere-du-feu';
  lumierePassage.position.y = -1000;
  const { shadow } = lumiereFeu;
  lumiereFeu.castShadow = true;
  shadow.mapSize.set(768, 768);
  shadow.camera.near = 0.3;
  shadow.bias = -0.0025;
  shadow.autoUpdate = false;
  shadow.intensity = 0;
  ombreTriee(lumiereFeu);
  // Near-shadow filters judge decor, not lights.
  for (const lumiere of [phare, lumierePassage, lumiereFeu]) lumiere.userData.pasDeTri = true;
  etatVue.scene.add(phare, phare.target, lumierePassage, lumiereFeu);
}

/**
 * Has the next image draw the fire's shadow with whoever stands at the summit, so that no caster
 * needs a program of its own later. Until the fire burns, its light waits there.
 */
export function ombreFeuPrepare(): void {
  if (lumiereFeu.intensity === 0) lumiereFeu.position.set(0, hU(0.5, 0.5) + 0.55, 3);
  lumiereFeu.shadow.needsUpdate = true;
}
