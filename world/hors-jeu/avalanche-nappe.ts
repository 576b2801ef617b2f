// The flowing snow of former days: a thin sheet for each slab, stretched over its blocks. Its slab is
// smaller, its blocks larger.
import { BufferAttribute, BufferGeometry, DynamicDrawUsage, Mesh } from 'three';
import { clampv } from '../../commun/calcul';
import { enCarte } from '../../commun/coordonnees';
import { etatVue } from '../../etat/etat-vue';
import { horizonLune } from '../../render/ombres/horizon-lune';
import { partLune } from '../../terrain/dessin/couleur-sol';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { COLS, RANGS } from '../avalanches/avalanche-blocs';
import { VAGUES_MAX, type Vague } from '../avalanches/avalanche-volume';
import { bordPlaque, craquelure, type FormePlaque } from '../avalanches/plaque-forme';
import { type AspectVague, couleurNeige } from '../avalanches/plaques-fragiles';

const SOMMETS = COLS * RANGS;
/** Height of the sheet's rim over the snow, in metres. */
const RIVE_M = 0.035;
/** Seconds in which the snow rises where it begins to move, and until the sheet shows. */
const EVEIL_S = 0.3;
const DEBUT_S = 0.15;
/** Speed in m/s of its fastest block at which a sheet has come to rest. */
const V_REPOS = 0.3;

const INDEX = Array.from({ length: SOMMETS }, (_, n) =>
  n % COLS < COLS - 1 && n < SOMMETS - COLS
    ? [n, n + 1, n + COLS, n + 1, n + COLS + 1, n + COLS]
    : [],
).flat();

interface Nappe {
  mesh: Mesh<BufferGeometry>;
  /** Metres of snow under each corner. */
  epais: Float32Array;
}

let nappes: Nappe[] = [];
const tenues = new Map<Vague, Nappe>();

function creeNappe(): Nappe {
  const geo = new BufferGeometry().setIndex(INDEX);
  for (const [nom, taille] of Object.entries({ position: 3, normal: 3, aLune: 1 })) {
    const valeurs = new BufferAttribute(new Float32Array(taille * SOMMETS), taille);
    geo.setAttribute(nom, valeurs.setUsage(DynamicDrawUsage));
  }
  // The mountain's own snow, on even ground.
  geo.setAttribute('color', couleurNeige(SOMMETS));
  for (const nom of ['aConv', 'aGalbe']) {
    geo.setAttribute(nom, new BufferAttribute(new Float32Array(SOMMETS), 1));
  }
  const mesh = new Mesh(geo, etatVue.snowMat ?? undefined);
  mesh.name = 'Vague avalanche';
  mesh.frustumCulled = mesh.visible = false;
  mesh.receiveShadow = true;
  mesh.layers.mask = etatVue.terrainMesh?.layers.mask ?? 1;
  mesh.userData.pasDeTri = mesh.userData.pasOmbreContact = true;
  etatVue.scene.add(mesh);
  return { mesh, epais: new Float32Array(SOMMETS) };
}

/** Lays the sheet on its blocks; `avance` is the time since their last step. */
function pose({ mesh, epais }: Nappe, v: Vague, avance: number): void {
  const { position, aLune } = mesh.geometry.attributes as Record<string, BufferAttribute>;
  v.x0 = v.z0 = Number.POSITIVE_INFINITY;
  v.x1 = v.z1 = Number.NEGATIVE_INFINITY;
  for (let k = 0; k < SOMMETS; k++) {
    const b = v.blocs[k];
    const c = k % COLS;
    const r = Math.floor(k / COLS);
    const age = Math.max(0, b.t + avance - b.delai);
    const pas = age > 0 && !b.arret ? b.v * avance : 0;
    const x = b.x + b.dx * pas;
    const z = b.z + b.dz * pas;
    const bosse = Math.sin((Math.PI * c) / (COLS - 1)) * Math.sin((Math.PI * r) / (RANGS - 1));
    const houle = 0.65 + 0.2 * Math.sin(1.3 * c - 2.5 * age) + 0.15 * Math.sin(1.6 * r + 3 * age);
    epais[k] = RIVE_M + bosse * houle * clampv(age / EVEIL_S, 0, 1);
    const sol = hDessineXZ(x, z);
    position.setXYZ(k, x, sol + epais[k], z);
    aLune.setX(k, partLune(sol, horizonLune(enCarte(x), enCarte(z))));
    v.x0 = Math.min(v.x0, x);
    v.x1 = Math.max(v.x1, x);
    v.z0 = Math.min(v.z0, z);
    v.z1 = Math.max(v.z1, z);
  }
  position.needsUpdate = aLune.needsUpdate = true;
  mesh.geometry.computeVertexNormals();
}

function vit(vagues: readonly Vague[], _dt: number, avance: number): void {
  for (const [v, nappe] of tenues) {
    if (vagues.includes(v)) continue;
    nappe.mesh.visible = false;
    tenues.delete(v);
    nappes.push(nappe);
  }
  for (const v of vagues) {
    const nappe = tenues.get(v) ?? nappes.pop()!;
    tenues.set(v, nappe);
    const coule = v.blocs.some((b) => !b.arret && b.v > V_REPOS);
    nappe.mesh.visible = coule && v.plaque.temps > DEBUT_S;
    v.n = +nappe.mesh.visible;
    if (v.n) pose(nappe, v, avance);
  }
}

/** Metres of flowing snow that stand on the ground at x, z. */
function epaisseur(v: Vague, x: number, z: number): number {
  const nappe = tenues.get(v);
  if (!nappe || !v.n || x < v.x0 || x > v.x1 || z < v.z0 || z > v.z1) return 0;
  const { position } = nappe.mesh.geometry.attributes;
  let haut = 0;
  for (let i = 0; i < INDEX.length; i += 3) {
    const [a, b, c] = [INDEX[i], INDEX[i + 1], INDEX[i + 2]];
    const [cx, cz] = [position.getX(c), position.getZ(c)];
    const [ax, az] = [position.getX(a) - cx, position.getZ(a) - cz];
    const [bx, bz] = [position.getX(b) - cx, position.getZ(b) - cz];
    const aire = ax * bz - az * bx;
    const pa = ((x - cx) * bz - (z - cz) * bx) / aire;
    const pb = ((z - cz) * ax - (x - cx) * az) / aire;
    if (!(pa >= 0 && pb >= 0 && pa + pb <= 1)) continue;
    const { epais } = nappe;
    haut = Math.max(haut, pa * epais[a] + pb * epais[b] + (1 - pa - pb) * epais[c]);
  }
  return haut;
}

/** The slab's whole edge, and four cracks from its middle to there. */
function chemins(p: FormePlaque & { graine: number }) {
  const branches = [-2.6, -1.2, 0.4, 1.8].map((angle) =>
    craquelure(p, p, bordPlaque(p, angle), 12, (k) => 0.32 * Math.sin(2.7 * k + p.graine)),
  );
  return [Array.from({ length: 65 }, (_, k) => bordPlaque(p, (2 * Math.PI * k) / 64)), ...branches];
}

/** Makes the sheets, once. */
export function nappeAspect(): AspectVague {
  if (!nappes.length && !tenues.size) nappes = Array.from({ length: VAGUES_MAX }, creeNappe);
  return { chemins, vit, epaisseur };
}
