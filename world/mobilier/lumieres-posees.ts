// Lights up what people placed on the mountain: pools under street lamps, windows of houses, and
// what stands in their light.
import { type BufferGeometry, Color, type Matrix4, type ShaderMaterial } from 'three';
import { muet } from '../../commun/muet';
import { editObjects } from '../../etat/etat-objets';
import { etatEclairage, reglages } from '../../render/lampes/eclairage';
import { fenetresPosees } from '../../render/lampes/fenetres-neige';
import {
  type Flaque,
  flaquesPosees,
  geometrieFlaquesLampadaires,
  LAMPADAIRE_FLAQUE_M,
  LUMIERE_LAMPADAIRE,
  materiauFlaqueLampadaire,
  poseLumieres,
} from '../../render/lampes/flaques';
import { halosPoses } from '../../render/lampes/halos';
import { lpxSources, type SourcePassage } from '../../render/lampes/lumiere-passage';
import { estOpaque } from '../../render/lampes/ombre-reverbere';
import { ombreCuiteRedemande } from '../../render/lampes/ombre-reverbere-cuite';
import { materiauxDe, pourChaqueMesh } from '../../ride/modeles/models';
import { estEclaire } from '../../terrain/objets/plats';
import { chaqueCopie } from '../decor/decor-paliers';
import { racinesFixes } from '../decor/decor-regroupe';
import { luciolesLandmarks } from '../vie/lucioles';
import { estLampadaire, teteLampadaireMonde } from './lampadaire';

const HALO_LAMPE = { taille: 3, force: 0.5, couleur: LUMIERE_LAMPADAIRE.halo };

/** Those of them that stand in the list of passing lights. */
let passages: SourcePassage[] = [];

function annonce(flaques: readonly Flaque[]): void {
  const autres = lpxSources.filter((source) => !passages.includes(source));
  passages = flaques.map(({ lampe: { x, y, z } }) => ({
    x,
    y,
    z,
    teinte: LUMIERE_LAMPADAIRE.passant,
    force: 1,
  }));
  lpxSources.splice(0, lpxSources.length, ...autres, ...passages);
}

/** A swarm lights the snow half as much as a lamp, in a colour of its own. */
const LUCIOLES = {
  haut: 1.6,
  neige: new Color(0.5, 0.31, 0.06),
  halo: { taille: 5, force: 0.35, couleur: 0xffa848 },
};
let lueurLucioles: ShaderMaterial | null = null;

function lucioles(): void {
  lueurLucioles ??= materiauFlaqueLampadaire(LUCIOLES.neige);
  const essaims = luciolesLandmarks.map(({ root: { position, scale } }): Flaque => {
    const { x, y, z } = position;
    return { lampe: { x, y: y + LUCIOLES.haut * scale.x, z } };
  });
  const taille = LAMPADAIRE_FLAQUE_M;
  poseLumieres('lucioles', essaims, geometrieFlaquesLampadaires, lueurLucioles, taille);
  halosPoses(
    'lucioles',
    essaims.map(({ lampe }) => ({ place: lampe, ...LUCIOLES.halo })),
    true,
  );
}

/** Lays all lights out anew. Call it when each object stands in its last place. */
export function lumieresPosees(): void {
  etatEclairage.perime = false;
  // Named by their rank, so that a mountain loaded again takes no new room for their shadows.
  const flaques = editObjects
    .flatMap(({ type, root }) => (estLampadaire(type) && teteLampadaireMonde(root)) || [])
    .map((lampe, i): Flaque => ({ lampe, cle: `rec:${i}` }));
  flaquesPosees(flaques);
  annonce(flaques);
  if (reglages.ENABLE_LAMP_BEAM) {
    import('../../render/hors-jeu/faisceaux-lampes')
      .then(({ faisceauxPoses }) => faisceauxPoses(flaques))
      .catch((e) => muet(e, 'lampes:faisceaux'));
  }
  const maisons = editObjects.filter(({ type }) => estEclaire(type)).map(({ root }) => root);
  const fenetres = fenetresPosees([...maisons, ...racinesFixes]);
  halosPoses('objets', [
    ...fenetres,
    ...flaques.map(({ lampe }) => ({ place: lampe, ...HALO_LAMPE })),
  ]);
  lucioles();
  ombreCuiteRedemande();
}

/** Calls `fait` with all that stands still on the mountain, drawn at the moment or not. */
export function casteursFixes(fait: (forme: BufferGeometry, place: Matrix4) => void): void {
  // A post would darken its own lamp's foot.
  const poses = editObjects.filter(({ type }) => !estLampadaire(type)).map(({ root }) => root);
  for (const root of [...poses, ...racinesFixes]) {
    pourChaqueMesh(root, (mesh) => {
      if ('isSkinnedMesh' in mesh || !materiauxDe(mesh).every(estOpaque)) return;
      fait(mesh.geometry, mesh.matrixWorld);
    });
  }
  chaqueCopie((modele, place) => {
    for (const { geo, mat } of modele) if (estOpaque(mat)) fait(geo, place);
  });
}
