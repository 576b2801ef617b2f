// A fan snow gun on its trailer, in metres: y up, its drawbar toward -z, its barrel toward +z. Each
// part that turns is one mesh, with its colours in the vertices.
import {
  BoxGeometry,
  type BufferGeometry,
  CircleGeometry,
  Color,
  CylinderGeometry,
  Group,
  LatheGeometry,
  Mesh,
  MeshStandardMaterial,
  type Object3D,
  Quaternion,
  RingGeometry,
  SphereGeometry,
  TorusGeometry,
  Vector2,
  Vector3,
} from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { teinteUnie } from '../vie/forme-teinte';

/**
 * Lengths are in metres. `construireCanonNeige` lays its options over these values, and the type
 * of the options is read from them, so a new entry here becomes an option at once.
 */
export const CANON_DEFAUT = {
  futLong: 1.85,
  futRayon: 0.54,
  /** Distance between the wheels, and their radius. */
  voie: 1.62,
  rRoue: 0.33,
  longChassis: 3.05,
  timon: 1.3,
  /** How far the barrel is raised and turned, in radians. */
  elevation: 0.58,
  azimut: 0,
  /** With its beige tank. */
  reservoir: true,
};
type Mesures = typeof CANON_DEFAUT;

const COL = {
  bleu: 0x4a7fa8,
  bleuClair: 0x8fa9c0,
  orange: 0xe8802a,
  noir: 0x23282d,
  gris: 0x6e7c88,
  grisClair: 0xa8bcc9,
  beige: 0xd6c98a,
  sombre: 0x3a4147,
};
type Teinte = keyof typeof COL;
type Vec = readonly [x: number, y: number, z: number];

/** Height of the barrel's axis above the turret. */
const AXE = 1.28;
const HAUT = new Vector3(0, 1, 0);

let matiere: MeshStandardMaterial | null = null;

/** What every gun wears. */
export function matiereCanon(): MeshStandardMaterial {
  // Made at the first call and then shared: a change to it, or its disposal, touches every gun.
  // The colours come from the vertices, so one material serves all parts.
  matiere ??= new MeshStandardMaterial({
    name: 'canon-neige',
    vertexColors: true,
    roughness: 0.82,
    metalness: 0.05,
  });
  return matiere;
}

/** The pieces of one part, each put in its place and painted. */
class Pieces {
  private formes: BufferGeometry[] = [];

  pose(geo: BufferGeometry, teinte: Teinte, place: Vec, tourne = new Quaternion()): void {
    // Merging needs pieces that are all indexed or all not, with the same attributes. Hence the
    // index is opened out and the unused uv dropped.
    const forme = (geo.index ? geo.toNonIndexed() : geo).deleteAttribute('uv');
    // Turned about its own origin first, then moved; the other way round, the turn would swing the
    // piece away from its place.
    forme.applyQuaternion(tourne).translate(...place);
    this.formes.push(teinteUnie(forme, new Color(COL[teinte])));
  }

  boite(taille: Vec, teinte: Teinte, place: Vec, tourne?: Quaternion): void {
    this.pose(new BoxGeometry(...taille), teinte, place, tourne);
  }

  /** A bar from a to b. */
  tube(a: Vec, b: Vec, r: number, teinte: Teinte = 'bleuClair'): void {
    const de = new Vector3(...a);
    const axe = new Vector3(...b).sub(de);
    // `addScaledVector` changes `de` itself, so the start point is gone after this line. From x =
    // -0.66 to 0.66 the middle is 0 and the length 1.32.
    const milieu = de.addScaledVector(axe, 0.5).toArray() as unknown as Vec;
    const bar = new CylinderGeometry(r, r, axe.length(), 10);
    // A cylinder stands along y, centred on 0. The axis is normalised only here, once its length
    // has been used.
    this.pose(bar, teinte, milieu, new Quaternion().setFromUnitVectors(HAUT, axe.normalize()));
  }

  mesh(): Mesh {
    const mesh = new Mesh(mergeGeometries(this.formes), matiereCanon());
    mesh.castShadow = mesh.receiveShadow = true;
    return mesh;
  }
}

/**
 * The axis must have length 1, as three doesn't normalise it.
 */
const autour = (x: number, y: number, z: number, angle: number): Quaternion =>
  new Quaternion().setFromAxisAngle(new Vector3(x, y, z), angle);
/** Lays what stands along y along z, or turns what looks at +z to -z. */
const COUCHE = autour(1, 0, 0, Math.PI / 2);
/**
 * Flat rings and discs look toward +z and are drawn from the front only; without this turn they
 * would vanish when seen from behind.
 */
const ARRIERE = autour(0, 1, 0, Math.PI);

function remorque({ voie, rRoue, longChassis, timon }: Mesures): Mesh {
  const p = new Pieces();
  // Height of the frame's middle. With the defaults y is 0.49, the frame ends at z = ±1.525 and
  // the towing ring sits at -2.825.
  const y = rRoue + 0.16;
  const [cote, bout] = [voie / 2, longChassis / 2];
  const pointe = -bout - timon;
  const essieu = autour(0, 0, 1, Math.PI / 2);
  p.boite([0.16, 0.14, longChassis], 'noir', [0, y, 0]);
  p.boite([voie + 0.5, 0.12, 0.16], 'noir', [0, y, 0.05]);
  const anneau = new TorusGeometry(0.11, 0.035, 6, 14);
  p.pose(anneau, 'bleuClair', [0, y, pointe], autour(0, 1, 0, Math.PI / 2));
  for (const s of [-1, 1]) {
    // Both bars of the drawbar run from the frame to one point, 0.18 m short of the ring's centre.
    p.tube([0.22 * s, y, -bout], [0, y, pointe + 0.18], 0.055);
    const roue: Vec = [s * cote, rRoue, 0.05];
    p.pose(new CylinderGeometry(rRoue, rRoue, 0.3, 18), 'noir', roue, essieu);
    const jante = 0.48 * rRoue;
    // The hub is 2 cm wider than the tyre, so its faces stand out by 1 cm on each side instead of
    // lying in the same plane.
    p.pose(new CylinderGeometry(jante, jante, 0.32, 14), 'bleuClair', roue, essieu);
  }
  const pieds = [-1, 1].flatMap((s) => [
    [s * (cote + 0.3), 0.25 - bout],
    [s * (cote + 0.3), bout - 0.2],
  ]);
  // Four legs outside the wheels and a fifth under the drawbar. Each ends at 0.06, inside its pad,
  // which reaches from 0.01 to 0.07.
  for (const [x, z] of [...pieds, [0, pointe + 0.42]]) {
    p.tube([x, y, z], [x, 0.06, z], 0.045);
    p.boite([0.24, 0.06, 0.14], 'bleuClair', [x, 0.04, z]);
  }
  return p.mesh();
}

/**
 * Radii alternate between 0.085 and 0.135 over 15 points, so both ends are narrow. Its origin is
 * at its foot, not at its middle as with a cylinder.
 */
function soufflet(): LatheGeometry {
  const plis = Array.from(
    { length: 15 },
    (_, i) => new Vector2(i % 2 ? 0.135 : 0.085, (i / 14) * 0.52),
  );
  return new LatheGeometry(plis, 12);
}

function tourelle({ reservoir }: Mesures): Mesh {
  const p = new Pieces();
  p.pose(new CylinderGeometry(0.42, 0.5, 0.14, 16), 'bleuClair', [0, 0, 0]);
  const carter = new CylinderGeometry(0.5, 0.66, 0.56, 4).scale(1, 1, 0.78);
  p.pose(carter, 'orange', [0, 0.38, 0.02], autour(0, 1, 0, Math.PI / 4));
  p.boite([0.28, 0.26, 0.04], 'bleuClair', [-0.02, 0.38, 0.38]);
  const corps = new CylinderGeometry(0.3, 0.56, 0.56, 5).scale(1, 1, 0.8);
  p.pose(corps, 'noir', [0, 0.97, 0.04], autour(0, 1, 0, 0.32));
  p.boite([0.4, 0.5, 0.28], 'bleu', [-0.86, 0.48, 0.06]);
  p.boite([0.5, 0.44, 0.4], 'bleu', [0.29, 0.32, -0.62]);
  if (reservoir) p.boite([0.5, 0.44, 0.4], 'beige', [-0.29, 0.32, -0.62]);
  for (const s of [-1, 1]) {
    // The feet stand outside the engine's casing: the cradle holds it, and doesn't pierce it.
    const [devant, derriere]: Vec[] = [
      [0.72 * s, 0.06, 0.36],
      [0.72 * s, 0.06, -0.32],
    ];
    // Same height and z as the pivot of `turbine` in `construireCanonNeige`. Move both together,
    // or the barrel no longer turns about the crossbar below.
    const palier: Vec = [0.66 * s, AXE, 0.06];
    p.tube(devant, palier, 0.052);
    p.tube(derriere, palier, 0.052);
    p.tube(devant, derriere, 0.046);
    // Reaches from 0.72 to 1.24, just under the barrel's axis at 1.28.
    p.pose(soufflet(), 'noir', [0.4 * s, 0.72, 0.22]);
  }
  p.tube([-0.66, AXE, 0.06], [0.66, AXE, 0.06], 0.048);
  return p.mesh();
}

function fut({ futLong: long, futRayon: R }: Mesures): Mesh {
  const p = new Pieces();
  // The origin is the point about which the barrel tilts, so the tube sits ahead of it. For 1.85 m
  // it runs from z = -0.592 to 1.258.
  const milieu = 0.18 * long;
  const fond = milieu - long / 2;
  const dos = fond - 0.19;
  const bouche = milieu + long / 2;
  p.pose(new CylinderGeometry(R, R, long, 24, 1, true), 'bleu', [0, 0, milieu], COUCHE);
  p.boite([1.15 * R, 0.42 * R, 0.58 * long], 'bleuClair', [0, 0.86 * R, milieu - 0.1 * long]);
  p.boite([0.9 * R, 0.34 * R, 0.4 * R], 'bleuClair', [0, 0.74 * R, milieu - 0.46 * long]);
  const dome = new SphereGeometry(R, 20, 8, 0, 2 * Math.PI, 0, Math.PI / 2).scale(1, 0.3, 1);
  // The half sphere is flattened to 0.3 R and turned toward -z. It starts 2 cm inside the tube,
  // which leaves no gap at the seam.
  p.pose(dome, 'bleu', [0, 0, fond + 0.02], autour(1, 0, 0, -Math.PI / 2));
  p.pose(new RingGeometry(0.44 * R, 0.76 * R, 26), 'sombre', [0, 0, dos], ARRIERE);
  // Slightly wider than the hole of the ring and 5 mm further in, so the two overlap without
  // sharing a plane.
  p.pose(new CircleGeometry(0.46 * R, 26), 'gris', [0, 0, dos + 0.005], ARRIERE);
  p.pose(
    new CylinderGeometry(0.17 * R, 0.17 * R, 0.1, 14),
    'grisClair',
    [0, 0, dos - 0.04],
    COUCHE,
  );
  for (const s of [-1, 1]) {
    const oreille: Vec = [0.92 * R * s, 0.42 * R, milieu + 0.4 * long];
    p.boite([0.15, 0.34, 0.26], 'orange', oreille, autour(0, 0, 1, -0.3 * s));
  }
  // From ahead the mouth shows three rings: light rim, dark nozzles, grey propeller.
  p.pose(new TorusGeometry(0.93 * R, 0.1 * R, 8, 28), 'bleuClair', [0, 0, bouche]);
  p.pose(new RingGeometry(0.66 * R, 0.9 * R, 30), 'sombre', [0, 0, bouche + 0.005]);
  // The propeller hangs between this disc and the mouth: 0.16 m behind the mouth, against 0.34 m
  // for the disc.
  p.pose(new CircleGeometry(0.66 * R, 26), 'noir', [0, 0, bouche - 0.34]);
  return p.mesh();
}

function helice({ futRayon: R }: Mesures): Mesh {
  const p = new Pieces();
  p.pose(new CircleGeometry(0.68 * R, 28), 'gris', [0, 0, -0.04]);
  p.pose(new CylinderGeometry(0.22 * R, 0.22 * R, 0.14, 16), 'grisClair', [0, 0, 0], COUCHE);
  for (let i = 0; i < 8; i++) {
    const a = (i * Math.PI) / 4;
    // At a = 0 the blade spans 0.12 R to 0.68 R, so its root is hidden in the hub, whose radius is
    // 0.22 R.
    const place: Vec = [0.4 * R * Math.cos(a), 0.4 * R * Math.sin(a), 0.02];
    const tourne = autour(1, 0, 0, 0.42).multiply(autour(0, 0, 1, a));
    p.boite([0.56 * R, 0.03, 0.26 * R], 'grisClair', place, tourne);
  }
  return p.mesh();
}

/** A part that turns about its own origin. */
function pivot(nom: string, place: Vec, mesh: Mesh): Group {
  // The name is how `reglerCanon`, and the code that places guns, find the part again; renaming it
  // stops the part from moving.
  const groupe = new Group().add(mesh);
  groupe.name = nom;
  groupe.position.set(...place);
  return groupe;
}

/** One snow gun, standing on 0. */
export function construireCanonNeige(options: Partial<Mesures> = {}): Group {
  const o = { ...CANON_DEFAUT, ...options };
  const canon = pivot('canon-neige', [0, 0, 0], remorque(o));
  // At 0.56 m by default, the top of the frame's long beam, which puts the barrel's axis 1.84 m
  // above the snow.
  const tour = pivot('tourelle', [0, o.rRoue + 0.23, 0.05], tourelle(o));
  const turbine = pivot('turbine', [0, AXE, 0.06], fut(o));
  turbine.add(pivot('helice', [0, 0, 0.68 * o.futLong - 0.16], helice(o)));
  // Nested so that the turret carries the barrel and the barrel its propeller; each angle is
  // relative to the part that bears it.
  canon.add(tour.add(turbine));
  reglerCanon(canon, o);
  return canon;
}

/** Aims a gun; an angle that isn't given stays as it is. */
export function reglerCanon(
  canon: Object3D,
  { azimut, elevation, tour }: { azimut?: number; elevation?: number; tour?: number },
): void {
  const regle = (nom: string, axe: 'x' | 'y' | 'z', angle: number | undefined): void => {
    // Zero is a real angle, so only undefined leaves a part alone. World matrices aren't refreshed
    // here: whoever reads `matrixWorld` directly must update it first.
    const part = canon.getObjectByName(nom);
    if (part && angle !== undefined) part.rotation[axe] = angle;
  };
  regle('tourelle', 'y', azimut);
  // A positive turn about x lowers what points to +z, hence the minus. The check comes before it
  // because -undefined is NaN, which `regle` would take for an angle.
  regle('turbine', 'x', elevation === undefined ? undefined : -elevation);
  regle('helice', 'z', tour);
}
