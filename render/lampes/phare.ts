// The sled's headlight: a warm light on the snow ahead, and its beam in the air.
import {
  AdditiveBlending,
  Color,
  type ColorRepresentation,
  CylinderGeometry,
  DoubleSide,
  Mesh,
  ShaderMaterial,
  Vector3,
} from 'three';
import { clampv } from '../../commun/calcul';
import { etatJeu } from '../../etat/etat-jeu';
import { etatVue } from '../../etat/etat-vue';
import { etatBrume } from '../ciel/bancs-brume';
import { LAMPBEAM_FRAG, LAMPBEAM_VERT } from '../scene/shaders';
import { phare } from './reserve';

export const reglages = {
  ENABLE_HEADLIGHT: true,
  HEADLIGHT_INT: 14,
  /** Strength of the beam in the thickest fog. */
  HEADLIGHT_BEAM_OP: 0.32,
  /** How far the beam dips, in radians. */
  PHARE_TILT: 0.04,
};

/** Share of that strength in clear air. */
const AIR_CLAIR = 0.3;

/** Length of the beam in metres, its radius at the far end, and how high it leaves the sled. */
const FAISCEAU = { long: 51, rayon: 6, haut: 0.55 };

/**
 * Look of light in the air, on a cone with its tip at the lamp. `bas`: share of its length that fades
 * out at the far end.
 */
export function mkBeamMat(
  couleur: ColorRepresentation,
  opacite: number,
  bas = 0.08,
): ShaderMaterial {
  return new ShaderMaterial({
    name: 'faisceau',
    uniforms: {
      uColor: { value: new Color(couleur) },
      uOp: { value: opacite },
      uBas: { value: bas },
      uAxe: { value: 0 },
      uSol: { value: new Vector3(0, 0, 10) },
    },
    vertexShader: LAMPBEAM_VERT,
    fragmentShader: LAMPBEAM_FRAG,
    transparent: true,
    depthWrite: false,
    side: DoubleSide,
    blending: AdditiveBlending,
    toneMapped: false,
  });
}

let faisceau: Mesh<CylinderGeometry, ShaderMaterial> | null = null;

/** Builds the beam on the rider, once. */
export function buildHeadlight(): void {
  if (faisceau) return;
  const { long, rayon } = FAISCEAU;
  const cone = new CylinderGeometry(0, rayon, long, 24, 1, true).translate(0, -long / 2, 0);
  faisceau = new Mesh(cone, mkBeamMat(phare.color, reglages.HEADLIGHT_BEAM_OP));
  faisceau.name = 'faisceau';
  faisceau.userData.lampe = true;
  faisceau.position.set(0, FAISCEAU.haut, 0.5);
  faisceau.renderOrder = 1;
  etatVue.rider.add(faisceau);
}

/** Each image: the light goes with the sled, whichever way it leans. */
export function phareMaj(): void {
  if (!faisceau) return;
  const { rider } = etatVue;
  const on = reglages.ENABLE_HEADLIGHT && !etatJeu.ENABLE_MODE_JOUR && rider.visible;
  const air = clampv(etatBrume.fogInside, AIR_CLAIR, 1);
  faisceau.visible = on;
  const { PHARE_TILT, HEADLIGHT_BEAM_OP } = reglages;
  const { uOp, uSol } = faisceau.material.uniforms;
  faisceau.rotation.x = PHARE_TILT - Math.PI / 2;
  uOp.value = air * HEADLIGHT_BEAM_OP;
  uSol.value.set(Math.sin(PHARE_TILT), Math.cos(PHARE_TILT), FAISCEAU.haut);
  phare.intensity = on ? reglages.HEADLIGHT_INT : 0;
  rider.updateWorldMatrix(true, false);
  phare.position.set(0, 0.7, 0.4).applyMatrix4(rider.matrixWorld);
  phare.target.position.set(0, -0.5, 14).applyMatrix4(rider.matrixWorld);
}
