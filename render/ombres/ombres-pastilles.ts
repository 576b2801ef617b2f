// Soft dark spots on the snow, where no live shadow reaches: woods far away would float without them.
// The spot of a tree lies where its shadow would fall, so that the two look alike where they meet.
import {
  Color,
  CustomBlending,
  DynamicDrawUsage,
  InstancedMesh,
  type Object3D,
  PlaneGeometry,
  ShaderMaterial,
  SrcColorFactor,
  Vector2,
  Vector3,
  ZeroFactor,
} from 'three';
import { clampv } from '../../commun/calcul';
import { etatVue } from '../../etat/etat-vue';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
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
    vec3 monde = (instanceMatrix * vec4(position, 1.0)).xyz;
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
  float part = 0.62 * (1.0 - smoothstep(0.25, 1.0, length(vPlace)));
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

/** The same for spots of their own: one material for both kinds would be prepared anew at each change. */
const matMobile = blobMat.clone();
matMobile.uniforms = blobMat.uniforms;
matMobile.defines = {};

/** What moves, with the size of its spot in metres. */
export interface Mobile {
  root: Object3D;
  large: number;
  long: number;
  /** It throws no shadow from here, though others may. */
  sansOmbre: boolean;
  /** Ground below it, if it isn't the snow alone. */
  sol: (x: number, z: number) => number;
}

const mobiles: Mobile[] = [];
/** Spots that one draw call holds. */
const PLACES = 64;
let pastilles: InstancedMesh | null = null;

/**
 * Gives what moves a spot, for when it throws no live shadow. It fades to its edge: make it half as large
 * again as what stands on it. Call it when it arrives, or the first one would compile a shader in the
 * middle of a ride.
 */
export function pastilleSous(
  root: Object3D,
  large: number,
  long = large,
  sol = hDessineXZ,
): Mobile {
  if (!pastilles) {
    pastilles = new InstancedMesh(blobGeo, matMobile, PLACES);
    pastilles.name = 'pastilles';
    pastilles.instanceMatrix.setUsage(DynamicDrawUsage);
    pastilles.frustumCulled = false;
    pastilles.renderOrder = 1;
    etatVue.scene.add(pastilles);
  }
  const mobile = { root, large, long, sansOmbre: false, sol };
  const deja = mobiles.findIndex((m) => m.root === root);
  mobiles[deja < 0 ? mobiles.length : deja] = mobile;
  return mobile;
}

/** Lays a spot on the ground right below, leaning like it: in a jump it tells the height. */
function pose(lot: InstancedMesh, i: number, { root, large, long, sol }: Mobile): void {
  const { x, z } = root.position;
  const y = sol(x, z);
  // Beside a kicker the ground falls off: no spot hangs down it.
  const penteX = clampv(sol(x + 1, z) - y, -1, 1);
  const penteZ = clampv(sol(x, z + 1) - y, -1, 1);
  const q = root.quaternion;
  const cap = Math.atan2(2 * (q.x * q.z + q.w * q.y), 1 - 2 * (q.x * q.x + q.y * q.y));
  const sin = Math.sin(cap);
  const cos = Math.cos(cap);
  const m = lot.instanceMatrix.array;
  const k = 16 * i;
  m[k] = large * cos;
  m[k + 1] = large * (penteX * cos - penteZ * sin);
  m[k + 2] = -large * sin;
  m[k + 8] = long * sin;
  m[k + 9] = long * (penteX * sin + penteZ * cos);
  m[k + 10] = long * cos;
  m[k + 12] = x;
  m[k + 13] = y + 0.06;
  m[k + 14] = z;
}

function mobilesMaj(): void {
  if (!pastilles) return;
  let n = 0;
  for (const mobile of mobiles) {
    const { root, sansOmbre } = mobile;
    if (!root.parent || !root.visible || (etatVue.ombresLune && !sansOmbre) || n === PLACES)
      continue;
    pose(pastilles, n++, mobile);
  }
  pastilles.count = n;
  pastilles.visible = n > 0;
  pastilles.instanceMatrix.needsUpdate = n > 0;
}

/** Each image: spots begin where live shadows end, or under the rider when there are none. */
export function blobMaj(): void {
  const { x, z } = etatVue.rider.position;
  blobU.p.value.set(x, z);
  blobU.lumiere.value.copy(dirLumiere());
  const vives = reglages.ENABLE_BLOB_FONDU && etatVue.ombresLune;
  const fin = shadowPortee(presetOmbre());
  if (vives) blobU.r.value.set(fin * (5 / 6), fin);
  else blobU.r.value.set(-2, -1);
  mobilesMaj();
}
