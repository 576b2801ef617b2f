// The chalets that tell from afar where a descent ends: one at each arrival, facing the summit.
import {
  AdditiveBlending,
  Box3,
  type Object3D,
  Sprite,
  SpriteMaterial,
  type Texture,
  Vector3,
} from 'three';
import { smooth } from '../../commun/calcul';
import { enCarte } from '../../commun/coordonnees';
import { editObjects } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { bancU, GLSL_BANC } from '../../render/ciel/bancs-brume';
import { lumieresPerimees } from '../../render/lampes/eclairage';
import { greffe } from '../../render/scene/greffe-cle';
import { texturePeinte } from '../../render/scene/textures';
import { buildObstacleGrid, OBSTACLES } from '../../ride/chocs/obstacles';
import { pourChaqueMesh } from '../../ride/modeles/models';
import { ARRIVEES } from '../../terrain/formes/versants';
import { hU } from '../../terrain/hauteurs/elevation';
import { estEclaire } from '../../terrain/objets/plats';
import { poseFixes } from '../../world/decor/decor-regroupe';
import { applyFrostRim, applySnowCaps } from '../../world/neige/neige-coiffes';
import { edLoadCustom } from '../../world/objets/modeles-custom';
import { FAM_CHEMINEE, panacheSource } from '../../world/vie/panaches';

const ARRIVEE_CHALET = 'Chalets/Chalet-02.glb';
/** Height in metres. */
const ARRIVEE_CHALET_H = 12;

/** Warm air over a village, seen over the last crest long before its houses. */
const LUEUR = { couleur: 0xff9408, large: 300, haut: 170, force: 0.5 };
/** Metres from an arrival within which houses are its village. */
const VILLAGE_M = 350;
/** Metres from the eye over which it appears: from within it would veil the village. */
const LUEUR_LOIN = [120, 700];

/** A glow without a foot: the ground would cut it in a line. */
function dome(): Texture {
  return texturePeinte(128, 128, (trait) => {
    const rond = trait.createRadialGradient(64, 84, 0, 64, 84, 62);
    rond.addColorStop(0, 'rgba(255,255,255,1)');
    rond.addColorStop(0.35, 'rgba(255,255,255,.5)');
    rond.addColorStop(1, 'rgba(255,255,255,0)');
    trait.fillStyle = rond;
    trait.fillRect(0, 0, 128, 128);
    const pied = trait.createLinearGradient(0, 64, 0, 112);
    pied.addColorStop(0, 'rgba(0,0,0,1)');
    pied.addColorStop(1, 'rgba(0,0,0,0)');
    trait.globalCompositeOperation = 'destination-in';
    trait.fillStyle = pied;
    trait.fillRect(0, 0, 128, 128);
  });
}

function poseLueur(map: Texture, x: number, y: number, z: number): void {
  const matiere = new SpriteMaterial({
    map,
    color: LUEUR.couleur,
    blending: AdditiveBlending,
    depthWrite: false,
    fog: false,
    toneMapped: false,
  });
  // Additive light knows no scene fog.
  greffe(matiere, 'lueur', (shader) => {
    Object.assign(shader.uniforms, bancU);
    shader.vertexShader = `varying vec3 vVers;
${shader.vertexShader.replace(
  '#include <fog_vertex>',
  'vVers = mvPosition.xyz * mat3(viewMatrix);',
)}`;
    shader.fragmentShader = `${GLSL_BANC}varying vec3 vVers;
${shader.fragmentShader.replace(
  '#include <opaque_fragment>',
  `float loin = length(vVers);
  diffuseColor.a *= 1.0 - bancBrume(cameraPosition, vVers / loin, loin);
  #include <opaque_fragment>`,
)}`;
  });
  const lueur = new Sprite(matiere);
  lueur.name = 'lueur-arrivee';
  lueur.userData.lampe = true;
  lueur.position.set(x, y, z);
  lueur.scale.set(LUEUR.large, LUEUR.haut, 1);
  lueur.onBeforeRender = (_rendu, _scene, camera) => {
    const loin = camera.position.distanceTo(lueur.position);
    matiere.opacity = LUEUR.force * smooth(LUEUR_LOIN[0], LUEUR_LOIN[1], loin);
  };
  etatVue.scene.add(lueur);
}

/** Hangs warm air over the middle of each village's houses, once these stand. */
export function lueursVillages(): void {
  const image = dome();
  const maisons = editObjects
    .filter(({ type }) => estEclaire(type))
    .map(({ root }) => root.position);
  for (const { wx, wz } of ARRIVEES) {
    const siennes = maisons.filter(({ x, z }) => Math.hypot(x - wx, z - wz) < VILLAGE_M);
    const n = siennes.length;
    const x = n ? siennes.reduce((s, p) => s + p.x, 0) / n : wx;
    const z = n ? siennes.reduce((s, p) => s + p.z, 0) / n : wz;
    poseLueur(image, x, hU(enCarte(x), enCarte(z)) + LUEUR.haut / 4, z);
  }
}

/** Builds them once, after the decor; they appear when their model has loaded. */
export async function buildArrivalLandmarks(): Promise<void> {
  const modele = await edLoadCustom(ARRIVEE_CHALET);
  if (!modele) {
    console.warn(`[arrivées] chalet introuvable : ${ARRIVEE_CHALET}`);
    return;
  }
  pourChaqueMesh(modele, (mesh) => {
    mesh.castShadow = mesh.receiveShadow = true;
  });
  applyFrostRim(modele);
  applySnowCaps(modele);
  const boite = new Box3().setFromObject(modele);
  const echelle = ARRIVEE_CHALET_H / Math.max(0.01, boite.max.y - boite.min.y);
  const taille = new Vector3();
  const centre = new Vector3();
  const chalets: Object3D[] = [];
  for (const { u, v, wx, wz } of ARRIVEES) {
    const sol = hU(u, v);
    const chalet = modele.clone();
    chalet.scale.multiplyScalar(echelle);
    chalet.position.set(wx, sol - boite.min.y * echelle, wz);
    chalet.rotation.y = Math.atan2(-wx, -wz);
    etatVue.scene.add(chalet);
    chalets.push(chalet);

    const place = new Box3().setFromObject(chalet);
    place.getSize(taille);
    place.getCenter(centre);
    const cheminee = place.max.y - Math.min(0.8, taille.y / 10);
    panacheSource({ fam: FAM_CHEMINEE, x: centre.x, y: cheminee, z: centre.z, sol });
    const rad = Math.max(taille.x, taille.z) / 2;
    OBSTACLES.push({ u, v, rad, h: Math.max(0.5, taille.y), son: 'maison' });
  }
  poseFixes(chalets);
  buildObstacleGrid();
  lumieresPerimees();
}
