// Orange safety net between two red masts, in metres: long along +x, its foot on 0. Along the pistes masts
// and cords share one material, so that any number of nets is drawn at once.

import {
  BufferAttribute,
  type BufferGeometry,
  Color,
  CylinderGeometry,
  DataTexture,
  Group,
  LinearFilter,
  LinearMipmapLinearFilter,
  Mesh,
  MeshStandardMaterial,
  PlaneGeometry,
  Quaternion,
  RepeatWrapping,
  SRGBColorSpace,
  Vector3,
} from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { lerpv } from '../../commun/calcul';
import { regle } from '../../commun/regle';
import { applyBrumeVallee } from '../../render/ciel/brume-vallee';
import { applyOcclusionCiel } from '../../render/ombres-cuites/ciel-objets';
import { greffe } from '../../render/scene/greffe-cle';
import { applyFrostRim, applySnowCaps } from '../neige/neige-coiffes';
import { teinteUnie } from '../vie/forme-teinte';
import { couleurVive } from './couleur-vive';

/** Height of a net in metres. */
export const FILET_HAUTEUR = 1.65;
/** Nets in a row stand this share of their width apart: their masts overlap and leave no gap. */
export const FILET_RECOUVREMENT = 0.97;

export const FILET_DEFAUT = {
  hauteur: FILET_HAUTEUR,
  colMat: 0xc8202a,
  colCollier: 0x1a1a1a,
  colFilet: 0xe8621e,
  /** Collars on a mast, sides of a mast, and how finely the cloth bends, across and up. */
  colliers: 6,
  cotesMat: 8,
  segFilet: 24,
  rangeesGeo: 13,
};
export type OptionsFilet = Partial<typeof FILET_DEFAUT>;

/** Pixels of the picture of one cell. */
export const CELLULE_PX = 64;

/** The mesh of all nets. */
export const MAILLE = {
  /** Cells across and up, and into how many each is parted again along its sides. */
  colonnes: 31,
  rangees: 13,
  fils: 1,
  /** Width of a cord, of the 64 pixels of a cell. Thinner, distant nets would vanish. */
  filPx: 8,
};

/** Proportions, in shares of the distance between the masts. */
const R = {
  hautMat: 0.542,
  diaMat: 0.025,
  hautFilet: 0.419,
  /** From the top of the masts down to the cloth. */
  filetHaut: 0.03,
  /** In the middle the upper edge sags, and the lower one rises. */
  flecheHaut: 0.073,
  cambrBas: 0.017,
};

/** Radius of a collar, in radii of its mast. */
const COLLIER = 1.18;

/** Between the masts, over all, and the heights between which the cloth hangs on them. */
export function dimsFilet(hauteur = FILET_HAUTEUR) {
  const portee = hauteur / R.hautMat;
  const yHaut = hauteur - R.filetHaut * portee;
  const large = portee * (1 + COLLIER * R.diaMat);
  return { portee, large, yHaut, yBas: yHaut - R.hautFilet * portee };
}

/** Opacity of one cell of the mesh: a cord along its left side and one along its top. */
function peintMaille(image: DataTexture): void {
  const { colonnes, rangees, fils, filPx } = MAILLE;
  const pixels = image.image.data as Uint8Array;
  for (let k = 0; k < CELLULE_PX * CELLULE_PX; k++) {
    const fil = k % CELLULE_PX < filPx || k < filPx * CELLULE_PX;
    pixels[4 * k + 3] = fil ? 255 : 0;
  }
  image.repeat.set(colonnes * fils, rangees * fils);
  image.needsUpdate = true;
}

function imageMaille(): DataTexture {
  const pixels = new Uint8Array(4 * CELLULE_PX * CELLULE_PX).fill(255);
  const image = new DataTexture(pixels, CELLULE_PX, CELLULE_PX);
  image.wrapS = image.wrapT = RepeatWrapping;
  image.magFilter = LinearFilter;
  image.minFilter = LinearMipmapLinearFilter;
  image.generateMipmaps = true;
  image.anisotropy = 8;
  image.colorSpace = SRGBColorSpace;
  peintMaille(image);
  return image;
}

/** For authors: another mesh, at once on every net. */
export function mailleRegle(o: Partial<typeof MAILLE>): void {
  regle(MAILLE, o);
  peintMaille(matiereFilet().map as DataTexture);
}

/** Where masts read that picture: on a crossing of cords, however many cells it repeats. */
export const PLEIN = 0;

/** Gives a piece one colour, and the masts' place in the picture unless it has its own. */
function teint(geo: BufferGeometry, couleur: number, maille = false): BufferGeometry {
  const piece = teinteUnie(geo.toNonIndexed(), new Color(couleur));
  if (!maille) {
    const { count } = piece.getAttribute('position');
    piece.setAttribute('uv', new BufferAttribute(new Float32Array(2 * count).fill(PLEIN), 2));
  }
  return piece;
}

function panneau(o: typeof FILET_DEFAUT): BufferGeometry {
  const { portee, yHaut, yBas } = dimsFilet(o.hauteur);
  const plan = new PlaneGeometry(1, 1, o.segFilet, o.rangeesGeo);
  const { position, uv } = plan.attributes;
  for (let i = 0; i < position.count; i++) {
    const t = position.getX(i) + 0.5;
    const part = position.getY(i) + 0.5;
    const milieu = 4 * t * (1 - t) * portee;
    const haut = yHaut - R.flecheHaut * milieu;
    const bas = yBas + R.cambrBas * milieu;
    position.setXYZ(i, (t - 0.5) * portee, lerpv(bas, haut, part), 0);
    uv.setXY(i, t, part);
  }
  plan.computeVertexNormals();
  return teint(plan, o.colFilet, true);
}

/** Both masts, and the collars on them. */
function montants(o: typeof FILET_DEFAUT): { mats: BufferGeometry; colliers: BufferGeometry[] } {
  const { portee } = dimsFilet(o.hauteur);
  const r = (R.diaMat * portee) / 2;
  const cotes = [-portee / 2, portee / 2];
  const mats = cotes.map((x) =>
    new CylinderGeometry(r, r, o.hauteur, o.cotesMat).translate(x, o.hauteur / 2, 0),
  );
  const colliers = cotes.flatMap((x) =>
    Array.from({ length: o.colliers }, (_, i) => {
      const collier = new CylinderGeometry(COLLIER * r, COLLIER * r, 0.9 * r, o.cotesMat);
      return collier.translate(x, (o.hauteur * (i + 0.5)) / o.colliers, 0);
    }),
  );
  return { mats: mergeGeometries(mats), colliers };
}

/** The whole net in one shape. */
export function formeFilet(options: OptionsFilet = {}): BufferGeometry {
  const o = { ...FILET_DEFAUT, ...options };
  const { mats, colliers } = montants(o);
  return mergeGeometries([
    panneau(o),
    teint(mats, o.colMat),
    ...colliers.map((collier) => teint(collier, o.colCollier)),
  ]);
}

let matiere: MeshStandardMaterial | null = null;

/** What every net wears. */
export function matiereFilet(): MeshStandardMaterial {
  if (matiere) return matiere;
  matiere = new MeshStandardMaterial({
    name: 'filet',
    vertexColors: true,
    map: imageMaille(),
    alphaTest: 0.35,
    side: 2,
    roughness: 0.8,
    metalness: 0,
  });
  // Where cells are smaller than pixels, a share of the pixels stands for the cords.
  greffe(matiere, 'filet', (shader) => {
    shader.fragmentShader = shader.fragmentShader.replace(
      '#include <alphatest_fragment>',
      `float filFin = smoothstep(0.3, 0.8, max(fwidth(vMapUv.x), fwidth(vMapUv.y)));
  float filGrain = fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715))));
  diffuseColor.a = mix(diffuseColor.a, step(filGrain, 0.5), filFin);
  #include <alphatest_fragment>`,
    );
  });
  couleurVive(matiere, 0.3);
  applyBrumeVallee(matiere);
  return matiere;
}

/** Dressed as other placed things are, and so drawn together with them. */
function creeMontant(nom: string, forme: BufferGeometry, couleur: number): Mesh {
  const mat = new MeshStandardMaterial({ name: nom, color: couleur, flatShading: true });
  mat.roughness = 0.9;
  applyBrumeVallee(mat);
  applyOcclusionCiel(mat);
  const montant = new Mesh(forme, mat);
  montant.name = nom;
  applyFrostRim(montant);
  applySnowCaps(montant);
  montant.castShadow = true;
  return montant;
}

function creeFilet(): Group {
  const { mats, colliers } = montants(FILET_DEFAUT);
  const maille = new Mesh(panneau(FILET_DEFAUT), matiereFilet());
  maille.name = 'maille';
  const filet = new Group().add(
    maille,
    creeMontant('mats', mats, FILET_DEFAUT.colMat),
    creeMontant('colliers', mergeGeometries(colliers), FILET_DEFAUT.colCollier),
  );
  filet.name = 'filet';
  // Cords are too thin for a shadow: it would be that of a wall.
  filet.userData.ombreDecidee = true;
  for (const piece of filet.children) piece.receiveShadow = true;
  return filet;
}

let modele: Group | null = null;

/** One net, for whoever places it by hand. */
export function construireFilet(): Group {
  modele ??= creeFilet();
  return modele.clone();
}

const _q = new Quaternion();
const _normale = new Vector3();
const HAUT = new Vector3(0, 1, 0);

/**
 * Heading `rotY` on ground that rises by sx and sz a metre along x and z. A net follows the slope
 * along its length, and never leans sideways.
 */
export function quaternionFilet(
  rotY: number,
  sx: number,
  sz: number,
  out = new Quaternion(),
): Quaternion {
  const [c, s] = [Math.cos(rotY), Math.sin(rotY)];
  const pente = sx * c - sz * s;
  _normale.set(-pente * c, 1, pente * s).normalize();
  return out.setFromUnitVectors(HAUT, _normale).multiply(_q.setFromAxisAngle(HAUT, rotY));
}
