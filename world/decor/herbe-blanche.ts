// White tufts of frosted grass. Only those around the camera are drawn, and the last of them shrink
// into the snow.
import { Matrix4, type MeshStandardMaterial, Vector3 } from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { regle } from '../../commun/regle';
import { cloneNatureModel, materiauxDe, pourChaqueMesh } from '../../ride/modeles/models';
import { hU } from '../../terrain/hauteurs/elevation';
import { genPlacements, type placement, type Semis } from '../../terrain/objets/decor-semis';
import { couleurVive } from '../mobilier/couleur-vive';
import { decorEffects } from '../neige/matieres-decor';
import { buildInstancedDecor, peupleDe } from './decor-instancie';

export const reglages = { ENABLE_WHITE_GRASS: true };

/** Metres from the camera up to which tufts have their full size, and where none is left. */
export const HERBE_PROCHE = { PLEIN_M: 150, FIN_M: 220 };

const SEMIS_HERBE: Semis = {
  count: 8000,
  minH: 0.6,
  maxH: 1.4,
  seed: 4242,
  thin: true,
  dblAxis: true,
};

/** Dry straw under its frost: as white as the snow, it would be lost on it. */
const PAILLE = 0xf7e7c4;

/** One tuft alone is lost on the snow. Place in metres, heading and size of those that stand together. */
const BOUQUET = [
  [0, 0, 0, 1],
  [0.5, 0.15, 2.1, 0.8],
  [-0.1, 0.5, 4.4, 0.65],
  [-0.45, -0.2, 1.2, 0.7],
];

function touffe() {
  const herbe = cloneNatureModel(['HerbeBlanche']);
  if (!herbe) return null;
  decorEffects(herbe, false);
  pourChaqueMesh(herbe, (mesh) => {
    const mat = materiauxDe(mesh)[0] as MeshStandardMaterial;
    mat.color.set(PAILLE);
    couleurVive(mat, 0.25);
    mesh.geometry = mergeGeometries(
      BOUQUET.map(([x, z, cap, taille]) => {
        const place = new Matrix4().makeRotationY(cap).scale(new Vector3().setScalar(taille));
        return mesh.geometry.clone().applyMatrix4(place.setPosition(x, 0, z));
      }),
    );
  });
  return herbe;
}

function plante(places: placement[]): void {
  if (!reglages.ENABLE_WHITE_GRASS) return;
  buildInstancedDecor(touffe, 1, places, false, {
    noObstacle: true,
    sansOmbre: true,
    portee: HERBE_PROCHE.FIN_M,
    fondu: HERBE_PROCHE.FIN_M - HERBE_PROCHE.PLEIN_M,
  });
}

/** Makes what the grass looks like, before any of it stands. */
export const aspectHerbe = (): void => plante([]);

/** Stands the grass, once the nature models have settled. */
export const buildWhiteGrass = (): void => plante(genPlacements(SEMIS_HERBE, hU));

/** Distances to try; answers what holds, how much grass stands and how much of it is drawn. */
export function herbeProcheEtat(o: Partial<typeof HERBE_PROCHE> = {}) {
  const { PLEIN_M, FIN_M } = regle(HERBE_PROCHE, o);
  const herbe = peupleDe(touffe);
  const tient = { actif: !!herbe, plein_m: PLEIN_M, fin_m: FIN_M };
  if (!herbe) return { ...tient, lots: 0, touffes: 0, envoyees: 0, lots_vides: 0 };
  const fondu = Math.max(0, FIN_M - PLEIN_M);
  if (herbe.aspect.portee !== FIN_M || herbe.aspect.fondu !== fondu) {
    Object.assign(herbe.aspect, { portee: FIN_M, fondu });
    // The next image gathers it anew.
    herbe.x = Number.NaN;
  }
  const touffes = [...herbe.cases.values()].reduce((n, { sortes }) => n + sortes.length, 0);
  const envoyees = herbe.entiers.reduce((n, [mesh]) => n + mesh.count, 0);
  const meshes = herbe.entiers.flat();
  const lots_vides = meshes.filter(({ count }) => !count).length;
  return { ...tient, lots: meshes.length, touffes, envoyees, lots_vides };
}
