// Soft dark spots on the snow, where no live shadow reaches: woods far away would float without them.
// The spot of a tree lies where its shadow would fall, so that the two look alike where they meet.
import {
  Color,
  CustomBlending,
  Mesh,
  type Object3D,
  PlaneGeometry,
  ShaderMaterial,
  SrcColorFactor,
  Vector2,
  Vector3,
  ZeroFactor,
} from 'three';
import { etatVue } from '../../etat/etat-vue';
import { bancU, GLSL_BANC } from '../ciel/bancs-brume';
import { dirLumiere } from '../ciel/lumiere-nuit';
import { changeAuJour } from '../ciel/mode-jour';
import { GLSL_OT_COUVERT, uniformesCouvert } from '../ombres-cuites/ombres-tuiles';
import { presetOmbre, shadowPortee } from './ombres-lune';

export const reglages = {
  ENABLE_DECOR_BLOBS: true,
  /** Spots give way to live shadows around the rider. */
  ENABLE_BLOB_FONDU: true,
  /** Metres from the camera at which the last spots vanish. */
  BLOB_LOIN_M: 1400,
};

/** Square on the ground, one metre wide. A spot's size is its scale. */
export const blobGeo = new PlaneGeometry().rotateX(-Math.PI / 2);

/** How far a tree's spot reaches from its foot at most, in heights of the tree. */
export const BLOB_ETENDUE = 5;

/** What a spot leaves of the snow's colour, like the live shadows next to it. */
const TEINTE = new Color(0.3, 0.28, 0.46);
changeAuJour(TEINTE, new Color(0.29, 0.41, 0.59));

/** Shared by all spots: the rider, the metres around him over which they appear, the light. */
export const blobU = {
  p: { value: new Vector2() },
  r: { value: new Vector2() },
  lumiere: { value: new Vector3(0, 1, 0) },
  loin: { value: reglages.BLOB_LOIN_M },
};

const VERT = `
uniform vec3 uLumiere;
varying vec2 vPlace;
varying vec3 vSol;
void main() {
  vPlace = 2.0 * position.xz;
  #ifdef D_ARBRE
    // A tree as high as its matrix says, on ground that leans like it: from its foot to where the
    // shadow of its top falls.
    float haut = length(instanceMatrix[1].xyz);
    vec3 sol = instanceMatrix[1].xyz / haut;
    vec3 bout = vec3(0.0, haut, 0.0) - uLumiere * haut * sol.y / max(0.3, dot(sol, uLumiere));
    vec3 cote = normalize(cross(sol, bout)) * 0.5 * haut;
    vec3 monde = instanceMatrix[3].xyz;
    if (haut > 0.0) monde += bout * (0.45 + 1.1 * position.z) + cote * position.x;
  #else
    vec3 monde = (modelMatrix * vec4(position, 1.0)).xyz;
  #endif
  vSol = monde;
  // A little nearer to the camera: the snow is drawn coarser far away and would swallow it.
  gl_Position = projectionMatrix * vec4(0.996 * (viewMatrix * vec4(monde, 1.0)).xyz, 1.0);
}`;

const FRAG = `${GLSL_OT_COUVERT}${GLSL_BANC}
uniform vec2 uRider;
uniform vec2 uPres;
uniform float uLoin;
uniform vec3 uTeinte;
varying vec2 vPlace;
varying vec3 vSol;
void main() {
  float part = 0.62 * smoothstep(1.0, 0.25, length(vPlace));
  vec3 vers = vSol - cameraPosition;
  float loin = length(vers);
  part *= 1.0 - smoothstep(0.5 * uLoin, uLoin, length(vers.xz));
  part *= 1.0 - bancBrume(cameraPosition, vers / loin, loin);
  #ifdef D_ARBRE
    part *= smoothstep(uPres.x, uPres.y, distance(vSol.xz, uRider)) * (1.0 - otCouvert(vSol.xz));
  #endif
  gl_FragColor = vec4(mix(vec3(1.0), uTeinte, part), 1.0);
}`;

/** Darkens what lies below: the snow keeps its grain and its tracks. */
export const blobMat = new ShaderMaterial({
  name: 'pastille',
  defines: { D_ARBRE: '' },
  uniforms: {
    uRider: blobU.p,
    uPres: blobU.r,
    uLumiere: blobU.lumiere,
    uLoin: blobU.loin,
    uTeinte: { value: TEINTE },
    ...uniformesCouvert,
    ...bancU,
  },
  vertexShader: VERT,
  fragmentShader: FRAG,
  blending: CustomBlending,
  blendSrc: ZeroFactor,
  blendDst: SrcColorFactor,
  transparent: true,
  depthWrite: false,
  toneMapped: false,
});

/** The same for a spot alone: one material for both kinds would be prepared anew at each change. */
const pastilleSeule = blobMat.clone();
pastilleSeule.uniforms = blobMat.uniforms;
pastilleSeule.defines = {};

/** Each image: spots begin where live shadows end, or under the rider when there are none. */
export function blobMaj(): void {
  const { x, z } = etatVue.rider.position;
  blobU.p.value.set(x, z);
  blobU.lumiere.value.copy(dirLumiere());
  const vives = reglages.ENABLE_BLOB_FONDU && etatVue.ombresLune;
  const fin = shadowPortee(presetOmbre());
  if (vives) blobU.r.value.set(fin * (5 / 6), fin);
  else blobU.r.value.set(-2, -1);
}

/**
 * Shows or hides the spot of an animal that is too far to cast a shadow. Call it when the animal
 * arrives, or its first spot would compile a shader in the middle of a ride, and when that changes;
 * `userData._omH` is the animal's height.
 */
export function beteBlob(root: Object3D, on: boolean): void {
  let blob = root.userData._blob as Mesh | undefined;
  if (!blob) {
    blob = new Mesh(blobGeo, pastilleSeule);
    blob.renderOrder = 1;
    blob.scale.setScalar(Math.max(1.2, 0.9 * (root.userData._omH ?? 2)));
    root.userData._blob = blob;
    etatVue.scene.add(blob);
  }
  blob.visible = on;
  if (on) blob.position.copy(root.position).y += 0.06;
}
