// Runs in the page of `titre.ts`: the mountain at night, from a ledge above a lit village.
import {
  ACESFilmicToneMapping,
  AdditiveBlending,
  BufferGeometry,
  CanvasTexture,
  Color,
  DirectionalLight,
  DoubleSide,
  Float32BufferAttribute,
  Fog,
  type Group,
  HemisphereLight,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  type Object3D,
  PCFShadowMap,
  PerspectiveCamera,
  PlaneGeometry,
  Scene,
  SphereGeometry,
  Sprite,
  SpriteMaterial,
  SRGBColorSpace,
  Vector3,
  WebGLRenderer,
} from 'three';
import { lerpv, smooth } from '../../commun/calcul';
import { etatVue } from '../../etat/etat-vue';
import { buildRider, setupRiderModels } from '../../ride/lugeur/lugeur';
import { parseGlb_fetch } from '../../ride/modeles/glb-parser';
import { bruit, nuage, tirage } from './bruit';

const L = 1920;
const H = 1080;
/**
 * About 5.5 above the ledge, whose height in `sol` is near 74. Changing one without the other
 * buries the eye or lifts it off the ground.
 */
const OEIL = new Vector3(0, 79.5, 0);
const LUNE = new Vector3(0.5, 0.42, -1).normalize();

/** Sharp crests between round hollows, 0 to 1. */
function aretes(x: number, z: number, octaves: number, graine: number): number {
  let somme = 0;
  let force = 0.5;
  let garde = 1;
  for (let o = 0; o < octaves; o++) {
    // Noise of 0.5 gives 1, a crest; noise of 0 or 1 gives 0, a hollow. Squaring narrows the
    // crests.
    const a = (1 - Math.abs(2 * bruit(x, z, graine + o) - 1)) ** 2;
    somme += a * force * garde;
    // The next, finer layer is held back where this one is low: a = 0.25 leaves 0.4 of it, while
    // anything from 0.625 up leaves it whole. Hollows stay smooth and crests get the detail.
    garde = Math.min(1, a * 1.6);
    force *= 0.5;
    x = x * 2.03 + 11;
    z = z * 2.03 + 7;
  }
  return somme;
}

/** Ground of the picture: a ledge at our feet, a valley, high walls left and right, far peaks. */
function sol(x: number, z: number): number {
  // The camera looks toward negative z, so d is the distance ahead.
  const d = -z;
  // Distance from the winding middle of the valley, as a share of its half-width. At d = 500 the
  // half-width is 340, so 1 means 340 to either side.
  const travers = Math.abs(x - 40 * Math.sin(d / 400)) / (170 + 0.34 * d);
  const flanc = smooth(0.35, 1.5, travers) * (90 + 0.2 * d);
  const fond = smooth(1300, 2700, d) * 330;
  const relief = aretes(x / 520, z / 520, 5, 4) * (0.5 * flanc + 1.1 * fond + 10);
  const bosses = 16 * nuage(x / 90, z / 90, 3, 30);
  // The ledge falls away in front of the sled.
  const bord = d + 7 * (bruit(x / 7, 3, 61) - 0.5) - 0.5 * Math.abs(x - 2);
  // The height of 74 fades out between 19 and 110 ahead. `bord` shrinks away from x = 2, so the
  // ledge reaches further out at the sides.
  const corniche = (1 - smooth(19, 110, bord)) * (74 + 0.004 * (x - 2) ** 2 * smooth(60, 10, d));
  return (
    corniche +
    (flanc * 0.7 + fond * 0.35 + relief + bosses) * smooth(30, 260, d) +
    bruit(x / 9, z / 9, 2) * 0.7
  );
}

const NEIGE = new Color(0xdfe6ff);
const ROCHE = new Color(0x6a6f9c);

/** Facets of about the same size on the picture, however far they lie. */
function terrain(): Mesh {
  const rangs = 250;
  const colonnes = 300;
  const t = tirage(8);
  const place = (i: number, j: number): Vector3 => {
    // Rows grow by a constant ratio: 5 at the first, about 132 at the middle one and 3500 at the
    // last. Columns widen with d too, which keeps the facets alike in perspective.
    const d = 5 * 700 ** (j / rangs);
    const x = (i / colonnes - 0.5) * 2.5 * (d + 12);
    return new Vector3(x, sol(x, -d), -d);
  };
  const points: Vector3[][] = [];
  for (let j = 0; j <= rangs; j++) {
    points.push([]);
    for (let i = 0; i <= colonnes; i++) {
      // Shifts of at most a quarter of a cell hide the grid without letting neighbours change
      // places. The points are stored first, so adjoining triangles share the same corners and no
      // cracks open.
      points[j].push(place(i + 0.5 * (t() - 0.5), j + 0.5 * (t() - 0.5)));
    }
  }
  const positions: number[] = [];
  const couleurs: number[] = [];
  const normale = new Vector3();
  const cote = new Vector3();
  const teinte = new Color();
  const triangle = (a: Vector3, b: Vector3, c: Vector3) => {
    normale.subVectors(b, a).cross(cote.subVectors(c, a)).normalize();
    // The steepness is read from the upward part of the normal: rock near 0.5 and below, snow near
    // 0.72 and above. The noise moves that limit by up to 0.06 so that it does not follow one
    // exact slope.
    const raide = 1 - smooth(0.5, 0.72, normale.y + 0.12 * (bruit(a.x / 30, a.z / 30, 3) - 0.5));
    teinte.lerpColors(NEIGE, ROCHE, raide);
    for (const p of [a, b, c]) {
      positions.push(p.x, p.y, p.z);
      couleurs.push(teinte.r, teinte.g, teinte.b);
    }
  };
  for (let j = 0; j < rangs; j++) {
    for (let i = 0; i < colonnes; i++) {
      const [a, b] = [points[j][i], points[j][i + 1]];
      const [c, d] = [points[j + 1][i], points[j + 1][i + 1]];
      // This order of corners makes the normals point up. Reversed, normal.y would be negative,
      // all the ground would turn to rock and its visible side would face down.
      triangle(a, b, d);
      triangle(a, d, c);
    }
  }
  const geo = new BufferGeometry();
  geo.setAttribute('position', new Float32BufferAttribute(positions, 3));
  geo.setAttribute('color', new Float32BufferAttribute(couleurs, 3));
  // No corner is shared through an index, so each triangle keeps its own normal and shows as a
  // flat facet.
  geo.computeVertexNormals();
  const mesh = new Mesh(geo, new MeshStandardMaterial({ vertexColors: true, roughness: 0.85 }));
  mesh.receiveShadow = mesh.castShadow = true;
  return mesh;
}

function halo(couleur: string, dur = 0): CanvasTexture {
  const toile = document.createElement('canvas');
  toile.width = toile.height = 256;
  const c = toile.getContext('2d')!;
  const g = c.createRadialGradient(128, 128, 0, 128, 128, 128);
  g.addColorStop(dur, couleur);
  // `couleur` must be written as # and six digits, since two digits of opacity are appended: 55 is
  // a third. `dur` is the share of the radius that keeps the full colour.
  g.addColorStop(lerpv(dur, 1, 0.35), `${couleur}55`);
  g.addColorStop(1, `${couleur}00`);
  c.fillStyle = g;
  c.fillRect(0, 0, 256, 256);
  const texture = new CanvasTexture(toile);
  texture.colorSpace = SRGBColorSpace;
  return texture;
}

/**
 * The light is added to what lies behind it. Without depth writing, overlapping glows do not cut
 * each other out, yet nearer ground still hides them.
 */
function lueur(texture: CanvasTexture, place: Vector3, taille: number, force: number): Sprite {
  const sprite = new Sprite(
    new SpriteMaterial({
      map: texture,
      blending: AdditiveBlending,
      opacity: force,
      depthWrite: false,
      fog: false,
    }),
  );
  sprite.position.copy(place);
  sprite.scale.setScalar(taille);
  return sprite;
}

/** Night sky with stars, brighter toward the horizon and round the moon. */
function ciel(): Mesh {
  const toile = document.createElement('canvas');
  toile.width = 2 * L;
  toile.height = 2 * H;
  const c = toile.getContext('2d')!;
  const fond = c.createLinearGradient(0, 0, 0, toile.height);
  fond.addColorStop(0, '#060a1c');
  fond.addColorStop(0.35, '#141d45');
  fond.addColorStop(0.58, '#39427f');
  fond.addColorStop(0.72, '#7672b4');
  c.fillStyle = fond;
  c.fillRect(0, 0, toile.width, toile.height);
  const t = tirage(77);
  for (let i = 0; i < 2600; i++) {
    const x = t() * toile.width;
    // The power gathers stars toward the top. They end at 0.62 of the height, before the fade
    // below reaches zero at 0.66, so the opacity stays positive.
    const y = t() ** 1.3 * toile.height * 0.62;
    // A band of dense small stars crosses the sky.
    const bande = Math.exp(-(((y - 200 - x * 0.16) / 190) ** 2));
    // Far from the band about 30 in 100 stars are kept; in its middle the limit is 1.3, so none is
    // dropped.
    if (t() > 0.3 + bande) continue;
    // The ninth power keeps nearly all stars close to 0.7 and lets a rare one approach 2.8.
    const r = 0.7 + 2.1 * t() ** 9;
    c.globalAlpha = (0.25 + 0.75 * t()) * (1 - y / (toile.height * 0.66));
    c.fillStyle = t() < 0.2 ? '#ffe9c4' : '#dfe4ff';
    c.beginPath();
    // 7 is more than a full turn, so the circle closes.
    c.arc(x, y, r, 0, 7);
    c.fill();
  }
  const texture = new CanvasTexture(toile);
  texture.colorSpace = SRGBColorSpace;
  const mesh = new Mesh(
    new PlaneGeometry(1, 1),
    new MeshBasicMaterial({ map: texture, fog: false, toneMapped: false, depthWrite: false }),
  );
  // Drawn before the other opaque objects and without writing depth, the sky cannot hide anything.
  mesh.renderOrder = -10;
  return mesh;
}

/** Two grooves that the sled left on its way to the edge. */
function traces(x: number, z: number, cap: number): Mesh {
  const positions: number[] = [];
  const bord = (t: number, cote: number) => {
    const angle = cap + 0.03 * t;
    // Goes back t from the sled along a heading that bends by 0.03 radian per unit, then `cote`
    // sideways at a right angle to it.
    const px = x - Math.sin(angle) * t + Math.cos(angle) * cote;
    const pz = z + Math.cos(angle) * t + Math.sin(angle) * cote;
    return [px, sol(px, pz) + 0.03, pz];
  };
  for (const patin of [-0.46, 0.46]) {
    for (let t = 0.6; t < 14; t += 0.25) {
      const [a, b, c, d] = [
        [t, -0.07],
        [t, 0.07],
        [t + 0.25, -0.07],
        [t + 0.25, 0.07],
      ].map(([s, l]) => bord(s, patin + l));
      // Two triangles for each 0.25 of length. The strip follows the ground at 0.03 above it, and
      // the material's polygon offset keeps the two from flickering through each other.
      positions.push(...a, ...c, ...b, ...b, ...c, ...d);
    }
  }
  const geo = new BufferGeometry();
  geo.setAttribute('position', new Float32BufferAttribute(positions, 3));
  return new Mesh(
    geo,
    new MeshBasicMaterial({
      color: 0x10164a,
      transparent: true,
      opacity: 0.42,
      side: DoubleSide,
      depthWrite: false,
      polygonOffset: true,
      polygonOffsetFactor: -8,
    }),
  );
}

async function modele(chemin: string): Promise<Group> {
  const groupe = await parseGlb_fetch(`./assets/models/${chemin}`);
  if (!groupe) throw new Error(`Modèle absent : ${chemin}`);
  return groupe;
}

/** One merged mesh from many placed copies of a model. */
function foret(sapin: Group, places: { p: Vector3; taille: number; tour: number }[]): Mesh {
  const positions: number[] = [];
  const couleurs: number[] = [];
  const m = new Matrix4();
  const v = new Vector3();
  const n = new Vector3();
  sapin.updateMatrixWorld(true);
  const vert = new Color(0x3f5f74);
  const tronc = new Color(0x55433f);
  for (const { p, taille, tour } of places) {
    // `setPosition` comes last and replaces the translation, so p is neither turned nor scaled.
    // `v` only lends its room for the scale here and is free again for the vertices.
    m.makeRotationY(tour).scale(v.setScalar(taille)).setPosition(p);
    sapin.traverse((o) => {
      if (!(o instanceof Mesh)) return;
      const feuillage = o.material.name === 'feuillage';
      const { position, normal } = o.geometry.attributes;
      for (let i = 0; i < position.count; i++) {
        // Vertices are taken in their stored order and no index is read, so every three in a row
        // must form a triangle.
        v.fromBufferAttribute(position, i).applyMatrix4(m);
        positions.push(v.x, v.y, v.z);
        n.fromBufferAttribute(normal, i);
        // Snow lies on needles that face up, up to 0.85 white. The normal is the model's own: a
        // turn about the vertical axis and an even scale leave its y unchanged.
        const blanc = feuillage ? smooth(0.1, 0.42, n.y) * 0.85 : 0;
        // The clone matters: `lerp` changes the colour it is called on, and `vert` serves every
        // vertex.
        const c = (feuillage ? vert : tronc).clone().lerp(NEIGE, blanc);
        couleurs.push(c.r, c.g, c.b);
      }
    });
  }
  const geo = new BufferGeometry();
  geo.setAttribute('position', new Float32BufferAttribute(positions, 3));
  geo.setAttribute('color', new Float32BufferAttribute(couleurs, 3));
  geo.computeVertexNormals();
  const mesh = new Mesh(geo, new MeshStandardMaterial({ vertexColors: true, roughness: 0.9 }));
  mesh.castShadow = mesh.receiveShadow = true;
  return mesh;
}

/** Middle of the village in the valley. */
const VILLAGE = { x: 118, z: -430 };

function semis(): { p: Vector3; taille: number; tour: number }[] {
  const t = tirage(3);
  const places: { p: Vector3; taille: number; tour: number }[] = [];
  for (let i = 0; i < 9000; i++) {
    // Distances run from 60 to 1320 with equal chances for equal ratios, so half the draws fall
    // nearer than about 281.
    const d = 60 * 22 ** t();
    const x = (t() - 0.5) * 2 * (d + 30);
    const dense = nuage(x / 160, d / 160, 3, 51);
    const travers = Math.abs(x) / (170 + 0.34 * d);
    // The limit on the noise drops from 0.5 to 0.34 toward the sides, so the woods thicken up the
    // slopes. Beyond 1.15 half-widths nothing is planted.
    if (dense < 0.5 - 0.16 * smooth(0.2, 0.9, travers) || travers > 1.15) continue;
    // Depth counts for 0.6, so the clearing round the village reaches 74 sideways but about 123 in
    // depth. The next line also keeps a lane open around x = 12.
    const duVillage = Math.hypot(x - VILLAGE.x, (-d - VILLAGE.z) * 0.6);
    if (duVillage < 74 || Math.abs(x - 12) < 10 + d * 0.02) continue;
    places.push({ p: new Vector3(x, sol(x, -d) - 0.4, -d), taille: 5 + 5 * t(), tour: 7 * t() });
  }
  // Large ones frame the picture.
  for (const [x, z, taille] of [
    [-13.4, -21.5, 4.6],
    [-16.6, -24, 7.4],
    [12.2, -17, 6.2],
    [14.8, -20.5, 8.6],
    [10.9, -20, 3.4],
    [17.5, -25, 9],
  ]) {
    // x doubles as the angle, which is enough to turn each large tree differently.
    places.push({ p: new Vector3(x, sol(x, z) - 0.3, z), taille, tour: x });
  }
  return places;
}

function village(chalet: Group, scene: Scene): void {
  const t = tirage(19);
  const chaude = halo('#ffb35c');
  const poses: [number, number][] = [];
  // Draws until 26 houses stand at least 17 apart. A higher count or a wider spacing must still
  // fit in the oval, or the loop does not end.
  while (poses.length < 26) {
    const a = t() * 7;
    // The square root spreads the houses evenly over the area; a plain draw would crowd the
    // centre.
    const r = 62 * Math.sqrt(t());
    const [x, z] = [VILLAGE.x + r * Math.cos(a) * 1.25, VILLAGE.z + r * Math.sin(a) * 1.5];
    if (poses.some(([px, pz]) => Math.hypot(px - x, pz - z) < 17)) continue;
    poses.push([x, z]);
    const maison = chalet.clone();
    const taille = 0.95 + 0.35 * t();
    maison.position.set(x, sol(x, z) - 0.6, z);
    maison.rotation.y = (t() - 0.5) * 1.5 + 0.2;
    maison.scale.setScalar(taille * 1.15);
    scene.add(maison);
    // Glows stand in front of the house, on the camera's side, so its walls do not hide them.
    scene.add(lueur(chaude, new Vector3(x, sol(x, z) + 4, z + 9), 42, 0.36));
    scene.add(lueur(chaude, new Vector3(x + 12 * (t() - 0.5), sol(x, z) + 2, z + 12), 10, 0.7));
  }
  scene.add(lueur(chaude, new Vector3(VILLAGE.x, 40, VILLAGE.z + 30), 360, 0.2));
}

/** `finesse` is the number of drawn points for one of the picture, along each side. */
async function peins(finesse: number): Promise<string> {
  const scene = new Scene();
  scene.fog = new Fog(0x3b4683, 120, 3700);
  const camera = new PerspectiveCamera(42, L / H, 0.5, 9000);
  camera.position.copy(OEIL);
  camera.lookAt(0, 79.5 - 110 * Math.tan(0.055), -110);
  // The sky is placed below through `matrixWorld`, which still holds the old pose until this call.
  camera.updateMatrixWorld();

  const fond = ciel();
  // Exactly fills the view at a distance of 8000: 21 degrees is half the camera's 42, which gives
  // a height of about 6142. A change of angle must be made in both places.
  fond.scale.set(
    2 * 8000 * Math.tan((21 * Math.PI) / 180) * (L / H),
    2 * 8000 * Math.tan((21 * Math.PI) / 180),
    1,
  );
  fond.position.set(0, 0, -8000).applyMatrix4(camera.matrixWorld);
  fond.quaternion.copy(camera.quaternion);
  scene.add(fond);

  // At 7000 the disc lies behind the farthest ground, at about 3500, and in front of the sky at
  // 8000.
  const lune = new Vector3(0.25, 0.262, -1).normalize().multiplyScalar(7000).add(OEIL);
  const disque = new Mesh(
    new SphereGeometry(190, 48, 24),
    new MeshBasicMaterial({ color: 0xfff6e4, fog: false, toneMapped: false }),
  );
  disque.position.copy(lune);
  scene.add(
    disque,
    lueur(halo('#cfd2ff', 0.05), lune, 3600, 0.55),
    lueur(halo('#fff0d4', 0.1), lune, 1250, 0.6),
  );

  const ciel2 = new HemisphereLight(0x7f8ccb, 0x34386a, 0.85);
  const clair = new DirectionalLight(0xf1e6f4, 2.5);
  // Same side as LUNE but with less depth, so the light falls more steeply and more from the side
  // than the visible disc suggests. The offset of -120 is given to the target too, which keeps the
  // direction and centres the shadow area there.
  clair.position
    .copy(LUNE)
    .multiplyScalar(1)
    .setZ(-0.35)
    .normalize()
    .multiplyScalar(900)
    .add(new Vector3(0, 0, -120));
  clair.target.position.set(0, 0, -120);
  clair.castShadow = true;
  clair.shadow.mapSize.set(4096, 4096);
  Object.assign(clair.shadow.camera, {
    left: -320,
    right: 320,
    top: 320,
    bottom: -320,
    near: 10,
    far: 2400,
  });
  clair.shadow.bias = -0.00008;
  clair.shadow.normalBias = 0.12;
  scene.add(ciel2, clair, clair.target, terrain());

  scene.add(foret(await modele('game/trees/sapin.glb'), semis()));
  const chalet = await modele('custom/Chalets/Chalet-02.glb');
  chalet.traverse((o: Object3D) => {
    o.castShadow = o.receiveShadow = true;
    // `clone` shares materials, so lighting the windows once on the model lights them in every
    // house.
    if (o instanceof Mesh && o.material.name === 'fenetre') {
      o.material.emissive.set(0xffa544);
      o.material.emissiveIntensity = 2.6;
      o.material.fog = false;
    }
  });
  village(chalet, scene);

  setupRiderModels();
  await buildRider();
  // Read only after `buildRider` has finished.
  const { rider } = etatVue;
  rider.position.set(-5.4, sol(-5.4, -14) + 0.05, -14);
  rider.rotation.set(0.06, Math.PI - 0.35, 0);
  rider.scale.setScalar(1.5);
  rider.traverse((o) => {
    o.castShadow = o.receiveShadow = true;
  });
  // Position and angle repeat those of the rider: turned by π - 0.35, its local z axis points
  // exactly opposite to the start of the grooves.
  scene.add(rider, traces(-5.4, -14, 0.35));

  const renderer = new WebGLRenderer({ antialias: true, preserveDrawingBuffer: true });
  renderer.toneMapping = ACESFilmicToneMapping;
  renderer.toneMappingExposure = 0.62;
  renderer.shadowMap.enabled = true;
  renderer.shadowMap.type = PCFShadowMap;
  renderer.setSize(L, H);
  // Multiplies the drawn points but not the framing: a `finesse` of 2 gives 3840 by 2160.
  renderer.setPixelRatio(finesse);
  renderer.render(scene, camera);
  return renderer.domElement.toDataURL('image/png');
}

// Makes the function callable from outside the bundled script.
Object.assign(window, { peins });
