// Last work of an image: what must see where everything finally stands, then the one drawing.
import { etatVue } from '../../render/scene/scene';
import { joue, type Ligne } from './liste';

/** Upkeep of shadows and lights, just before they are drawn. */
const ENTRETIEN: Ligne[] = [];

/** Draws the scene as it stands. */
export function dessine(): void {
  etatVue.renderer?.render(etatVue.scene, etatVue.camera);
}

export function renderScene(dt: number): void {
  joue(ENTRETIEN, dt);
  dessine();
}
