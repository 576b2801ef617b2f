// Which curve brings bright light into the range of the screen. AgX keeps the hue of strong
// lamps, ACES burns them to white. The curve is compiled into every material.
import {
  ACESFilmicToneMapping,
  AgXToneMapping,
  type Material,
  type Mesh,
  type Scene,
  type WebGLRenderer,
} from 'three';

export const ENABLE_RENDU_AGX = true;

interface Options {
  renderer: Pick<WebGLRenderer, 'toneMapping'>;
  scene: Scene;
  actif?: boolean;
}

/** The game's own, once it has a renderer. */
export let traitementTonal: ReturnType<typeof creeTraitementTonal> | null = null;

export function traitementTonalInstalle(options: Options): void {
  traitementTonal = creeTraitementTonal(options);
}

/** Has every material in the scene derive its program anew, and says how many there are. */
function recompile(scene: Scene): number {
  const matieres = new Set<Material>();
  scene.traverse((o) => {
    const m = (o as Mesh).material;
    for (const mat of Array.isArray(m) ? m : [m]) if (mat) matieres.add(mat);
  });
  for (const mat of matieres) mat.needsUpdate = true;
  return matieres.size;
}

/** Sets the renderer's curve and returns what switches it later. */
export function creeTraitementTonal({ renderer, scene, actif = ENABLE_RENDU_AGX }: Options) {
  const courbe = () => (actif ? AgXToneMapping : ACESFilmicToneMapping);
  renderer.toneMapping = courbe();

  const etat = (matieres = 0) => ({
    actif,
    traitement: actif ? 'AgX' : 'ACES',
    matieres_recompilees: matieres,
  });

  /** Costs a recompilation of every material in the scene. */
  const regle = (on: unknown) => {
    const change = actif !== !!on;
    actif = !!on;
    if (!change && renderer.toneMapping === courbe()) return etat();
    renderer.toneMapping = courbe();
    return etat(recompile(scene));
  };

  return { etat, regle };
}
