// Colour of the snow as one sees it now, for what flies above it.
import { Color, Vector3 } from 'three';
import { dirLumiere, hemiLight, moonLight } from '../../render/ciel/lumiere-nuit';
import { TEINTES_LUNE } from '../../render/neige/neige-matiere';
import { masqueOmbrePrune } from '../../render/ombres/ombre-prune';
import { LUEUR_NEIGE, POUDREUSE } from '../../terrain/neige/neige';

const NEIGE = new Color(POUDREUSE);
const vue = new Color();
const teinte = new Vector3();

/** The light's strength, as the tints of the night weigh it. */
const force = ({ r, g, b }: Color): number => 0.3 * r + 0.5 * g + 0.2 * b;

/**
 * Light that flat snow gives back, before the curve of the screen; `lune` is the share of moonlight
 * that reaches it. One shared value: copy it to keep it.
 */
export function neigeVue(lune: number): Color {
  const { y } = dirLumiere();
  const eclaire =
    (force(moonLight.color) * moonLight.intensity * y * lune +
      force(hemiLight.color) * hemiLight.intensity) /
    Math.PI;
  const { couleur, eclat, ombre } = TEINTES_LUNE;
  teinte
    .copy(eclat)
    .lerp(couleur, masqueOmbrePrune(y))
    .lerp(ombre, 1 - lune);
  const l = eclaire + force(LUEUR_NEIGE) / force(NEIGE);
  return vue.setRGB(teinte.x, teinte.y, teinte.z).multiply(NEIGE).multiplyScalar(l);
}
