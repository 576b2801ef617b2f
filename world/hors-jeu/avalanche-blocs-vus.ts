// Blocks of avalanches, seen one by one: pieces of the slab that drift in its flow, and boulders of snow
// that hop down where no slab broke.
import {
  Color,
  DynamicDrawUsage,
  InstancedMesh,
  Matrix4,
  MeshStandardMaterial,
  Quaternion,
  Vector3,
} from 'three';
import { formeBloc } from '../../effects/gerbe/mottes-forme';
import { etatVue } from '../../etat/etat-vue';
import { applyMoonSheen, neigeObjMin, TEINTES_LUNE } from '../../render/neige/neige-matiere';
import { installeOmbrePrune } from '../../render/ombres/ombre-prune';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { neigeLustre, neigeRugosite, neigeSuit, POUDREUSE } from '../../terrain/neige/neige';
import { avalancheBlocs, type BlocAvalanche } from '../avalanches/avalanche-blocs';
import { type Rebondissant, rebondBloc } from '../avalanches/avalanche-contact';
import { AVAL } from '../avalanches/avalanche-reglages';
import { avalancheAnnexe, lointains } from '../avalanches/avalanches';
import { plaquePour, reglages } from '../avalanches/plaques-fragiles';

const FORMES = 4;
/** Share of its size at which the middle of a block stands over the snow. */
const ASSISE = 0.45;
/** A piece of a slab is this flat, and lies this deep in the flow, in metres. */
const PLAT = 0.42;
const NOYE_M = 0.12;
/** How much slower than a boulder it turns. */
const TOURNE = 0.2;

interface Vu extends Rebondissant {
  forme: number;
  q: Quaternion;
  plaque: boolean;
  /** Not every piece of a slab shows. */
  cache: boolean;
}

const vus = new WeakMap<BlocAvalanche, Vu>();
let maillages: InstancedMesh[] = [];

function lache(i: number, blocs: readonly BlocAvalanche[]): void {
  const plaque = !lointains.has(i) && !!plaquePour(i);
  blocs.forEach((b, k) => {
    const montre = reglages.ENABLE_AVALANCHE_VOLUME ? k % 3 > 0 : k % 8 === 3;
    vus.set(b, {
      forme: k % FORMES,
      q: new Quaternion(),
      plaque,
      cache: plaque && !montre,
      hb: 0,
      vy: 0,
      v: 0,
    });
  });
}

const _axe = new Vector3();
const _tour = new Quaternion();
const _lieu = new Vector3();
const _taille = new Vector3();
const _pose = new Matrix4();

function roule(b: BlocAvalanche, vu: Vu, dt: number): void {
  if (!vu.plaque) {
    vu.v = b.v;
    rebondBloc(vu, dt, AVAL.G, AVAL.REBOND, AVAL.REBOND_SOL, AVAL.REBOND_MIN);
  }
  const angle = ((AVAL.ROULE * b.v) / Math.max(0.3, b.taille)) * dt * (vu.plaque ? TOURNE : 1);
  vu.q.premultiply(_tour.setFromAxisAngle(_axe.set(b.dz, 0, -b.dx), angle)).normalize();
}

function vit(dt: number, _joueur: unknown, avance: number): void {
  for (const m of maillages) m.count = 0;
  for (const b of avalancheBlocs()) {
    const vu = vus.get(b);
    if (!vu || vu.cache) continue;
    const bouge = b.t >= b.delai && !b.arret;
    if (bouge) roule(b, vu, dt);
    // A slab lies whole until the crack comes by, and what has stopped is snow like all else.
    else if (vu.plaque) continue;
    const pas = bouge ? b.v * avance : 0;
    _lieu.set(b.x + b.dx * pas, 0, b.z + b.dz * pas);
    _lieu.y = hDessineXZ(_lieu.x, _lieu.z) + ASSISE * b.taille + vu.hb - (vu.plaque ? NOYE_M : 0);
    _taille.set(b.taille, b.taille * (vu.plaque ? PLAT : 1), b.taille);
    const m = maillages[vu.forme];
    m.setMatrixAt(m.count++, _pose.compose(_lieu, vu.q, _taille));
  }
  for (const m of maillages) {
    m.visible = m.count > 0;
    m.instanceMatrix.needsUpdate = m.visible;
  }
}

/** Makes them, once. The next avalanche shows its blocks. */
export function blocsVusInstalle(): void {
  if (maillages.length) return;
  const mat = new MeshStandardMaterial({
    name: 'blocs-avalanche',
    color: POUDREUSE,
    roughness: neigeRugosite(),
    flatShading: true,
  });
  neigeSuit(mat, AVAL.EMISSIF).emissive = new Color(POUDREUSE).multiplyScalar(AVAL.EMISSIF);
  applyMoonSheen(mat, neigeLustre(), neigeObjMin());
  installeOmbrePrune(mat, TEINTES_LUNE);
  maillages = Array.from({ length: FORMES }, (_, k) => {
    const m = new InstancedMesh(formeBloc(0x9a17f + 104729 * k), mat, AVAL.MAX);
    m.name = `avalanche${k}`;
    m.count = 0;
    m.instanceMatrix.setUsage(DynamicDrawUsage);
    m.frustumCulled = m.visible = false;
    m.userData.pasDeTri = m.userData.pasOmbreContact = true;
    return m;
  });
  etatVue.scene.add(...maillages);
  const raz = () => {
    for (const m of maillages) m.visible = false;
  };
  avalancheAnnexe({ lache, vit, raz });
}
