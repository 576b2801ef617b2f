// Last work of an image: shadows and lights, which must see where everything finally stands, then
// the one drawing.
import { etatJeu } from '../../commun/etat-jeu';
import { _lpxMaj } from '../../render/lampes/lumiere-passage';
import { ombreReverbereMaj } from '../../render/lampes/ombre-reverbere';
import { _opPasse } from '../../render/ombres/ombres-cadrage';
import { _otMaj } from '../../render/ombres-cuites/ombres-tuiles';
import { contoursColoresMaj } from '../../render/scene/contours-colores';
import { etatVue } from '../../render/scene/scene';
import { joue, type Ligne } from './liste';

const ENTRETIEN: Ligne[] = [
  { nom: 'rendu:ombres-proches', fait: _opPasse },
  { nom: 'rendu:ombres-cuites', fait: _otMaj },
  { nom: 'rendu:lumiere-passage', fait: _lpxMaj },
  { nom: 'rendu:contours', fait: contoursColoresMaj },
  { nom: 'rendu:ombre-reverbere', fait: ombreReverbereMaj },
];

let titre: HTMLElement | null = null;

/** The title hides the whole scene: a weak machine needs its strength for the title itself. */
function cacheParLeTitre(): boolean {
  titre ??= document.getElementById('title');
  return !etatJeu.playing && !!titre && titre.style.display !== 'none';
}

export function renderScene(dt: number): void {
  if (cacheParLeTitre()) return;
  joue(ENTRETIEN, dt);
  etatVue.renderer?.render(etatVue.scene, etatVue.camera);
}
