// The stars on the mountain: one draw call for all of them and one for all that glows, however many
// are in sight.
import {
  Color,
  ExtrudeGeometry,
  InstancedMesh,
  Matrix4,
  MeshStandardMaterial,
  Shape,
  Vector3,
} from 'three';
import { smooth } from '../../commun/calcul';
import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { etatLuge } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { creeNuee, type Nuee } from '../../render/scene/nuee';
import { getSoftGlowTexture } from '../../render/scene/textures';
import { hU } from '../../terrain/hauteurs/elevation';
import { etatChasse } from './etoiles-trouvees';

export interface Etoile {
  u: number;
  v: number;
  /** Height of its middle at rest. */
  baseY: number;
  collected: boolean;
}

/** The stars that stand, by their numbers. */
export const PICKUPS: Etoile[] = [];

/** Metres above the snow, size, and distance from the sled within which a star shows. */
const HAUTEUR_M = 1.64;
const TAILLE = new Vector3().setScalar(1.215);
const CHASSE_VIS_M = 900;

const HALO = { couleur: new Color(0xffe0a0), opacite: 0.6, taille: 3.8 };
/** Light that bursts where a star is taken; more at once than anybody can take. */
const ECLAT = { couleur: new Color(0xfff0c0), opacite: 0.95, taille: 2.5, gonfle: 9, duree: 0.45 };
const ECLATS = 4;

const _pops = Array.from({ length: ECLATS }, () => ({ x: 0, y: 0, z: 0, life: ECLAT.duree }));
let prochain = 0;
let etoiles: InstancedMesh | null = null;
let lueurs: Nuee | null = null;
const matrice = new Matrix4();

function formeEtoile(): ExtrudeGeometry {
  const contour = new Shape();
  for (let k = 0; k < 10; k++) {
    const a = (k / 5 - 0.5) * Math.PI;
    const r = k % 2 ? 0.44 : 1;
    if (k) contour.lineTo(r * Math.cos(a), r * Math.sin(a));
    else contour.moveTo(r * Math.cos(a), r * Math.sin(a));
  }
  const forme = new ExtrudeGeometry(contour, {
    depth: 0.26,
    steps: 1,
    curveSegments: 1,
    bevelThickness: 0.12,
    bevelSize: 0.1,
    bevelSegments: 2,
  });
  // Drawn with its first point down, as on a canvas.
  forme.rotateZ(Math.PI);
  forme.center();
  return forme;
}

/** Stands the stars at their places, those found already unseen. Once. */
export function etoilesPosees(places: readonly { u: number; v: number }[]): void {
  PICKUPS.length = 0;
  places.forEach(({ u, v }, i) => {
    const collected = etatChasse.chasseMask[i] === '1';
    PICKUPS.push({ u, v, baseY: hU(u, v) + HAUTEUR_M, collected });
  });
  const or = new MeshStandardMaterial({
    name: 'etoile',
    color: 0xffd24a,
    emissive: 0xffb020,
    emissiveIntensity: 0.85,
    metalness: 0.35,
    roughness: 0.3,
    toneMapped: false,
    flatShading: true,
  });
  or.userData.repereJeu = true;
  etoiles = new InstancedMesh(formeEtoile(), or, places.length);
  etoiles.name = 'etoiles';
  etoiles.frustumCulled = false;
  lueurs = creeNuee(places.length + ECLATS, getSoftGlowTexture(), { rang: 2, penche: 2.5 });
  for (let i = 0; i < places.length + ECLATS; i++) {
    lueurs.teinte(i, i < places.length ? HALO.couleur : ECLAT.couleur);
  }
  etatVue.scene.add(etoiles, lueurs.objet);
  etoilesMaj(0);
}

/** Hides the stars that are found, and shows the others. */
export function etoilesRevues(): void {
  PICKUPS.forEach((e, i) => {
    e.collected = etatChasse.chasseMask[i] === '1';
  });
}

/** A burst of light where this star stood. */
export function spawnPop({ u, v, baseY }: Etoile): void {
  Object.assign(_pops[prochain], { x: wX(u), y: baseY, z: wZ(v), life: 0 });
  prochain = (prochain + 1) % ECLATS;
}

/** Metres above its rest: up and down in 2.5 s, each star at its own moment. */
function balance(t: number, i: number): number {
  const p = (0.0004 * t + 0.137 * i) % 1;
  const w = p < 0.5 ? 2 * p : 2 - 2 * p;
  return 0.7 * (smooth(0, 1, w) - 0.5);
}

/** Each image: the stars near the sled turn and float. */
export function etoilesMaj(dt: number): void {
  if (!etoiles || !lueurs) return;
  const t = performance.now();
  let vues = 0;
  for (let i = 0; i < PICKUPS.length; i++) {
    const { u, v, baseY, collected } = PICKUPS[i];
    const du = u - etatLuge.rx;
    const dv = v - etatLuge.rz;
    if (collected || du * du + dv * dv >= (CHASSE_VIS_M / worldMeters) ** 2) {
      lueurs.pose(i, 0, 0, 0, 0, 0);
      continue;
    }
    const y = baseY + balance(t, i);
    matrice.makeRotationY(0.0018 * t + i).scale(TAILLE);
    etoiles.setMatrixAt(vues++, matrice.setPosition(wX(u), y, wZ(v)));
    lueurs.pose(i, wX(u), y, wZ(v), HALO.opacite, HALO.taille);
  }
  const eclats = eclatsMaj(lueurs, dt);
  // Without any copy the warm-up would leave their shader out.
  etoiles.count = Math.max(1, vues);
  etoiles.visible = vues > 0;
  etoiles.instanceMatrix.needsUpdate = true;
  lueurs.objet.visible = vues > 0 || eclats;
  lueurs.envoie();
}

function eclatsMaj(nuee: Nuee, dt: number): boolean {
  let vivants = false;
  for (let i = 0; i < ECLATS; i++) {
    const pop = _pops[i];
    pop.life = Math.min(ECLAT.duree, pop.life + dt);
    const k = pop.life / ECLAT.duree;
    vivants ||= k < 1;
    const taille = k < 1 ? ECLAT.taille + ECLAT.gonfle * k : 0;
    nuee.pose(PICKUPS.length + i, pop.x, pop.y, pop.z, ECLAT.opacite * (1 - k), taille);
  }
  return vivants;
}
