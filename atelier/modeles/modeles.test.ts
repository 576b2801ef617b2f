/*
 * Builds the models in memory, reads them back and measures what the game relies on. A path in
 * MODELES becomes bytes through fichier; from there parseGlb gives a scene that rays can probe,
 * while mailles gives the bare corners and materials. Several tests hand the result to the game's
 * own functions for surfaces, collisions, smoke and the rider's pose. The ray tests share one
 * Raycaster, and the rider's tests share one pair of rider and sled, posed anew in each test.
 */
import { type Object3D, Raycaster, Vector3 } from 'three';
import { beforeAll, describe, expect, test, vi } from 'vitest';
import { applyVeskoSeatedPose, poseDefFor } from '../../ride/lugeur/lugeur-pose';
import { parseGlb } from '../../ride/modeles/glb-parser';
import { riderPrefetch } from '../../ride/modeles/glb-requete';
import { type Attelage, chargeAttelage } from '../../ride/modeles/models-lugeur';
import { carteSurface, hauteurSurCarte } from '../../terrain/objets/tremplin';
import { bordBarreRocheuse, carteSurfaceRoche } from '../../terrain/rochers/barres-rocheuses';
import { retraitPistes } from '../../terrain/rochers/reliefs-lies';
import { collisionRocheRelief } from '../../terrain/rochers/roche-relief';
import { rayonEvitementM } from '../../world/objets/evitement';
import { chemineePoint } from '../../world/vie/cheminee';
import { bornes, controle, mailles } from './controle';
import { ecrisGlb, type Modele } from './ecriture';
import { boite } from './formes';
import { MODELES } from './modeles';
import { RELIEFS } from './reliefs';

// Node has no image decoder, so each picture becomes a bitmap of one pixel; the tests look at
// shapes, not colours.
vi.stubGlobal('createImageBitmap', async () => ({ width: 1, height: 1 }));
// A browser answers null for a key that was never stored: the game sees a first start.
vi.stubGlobal('localStorage', { getItem: () => null });

/**
 * The copy gives a buffer that holds the file and nothing else. The buffer behind a view may be
 * larger than the view or begin before it.
 */
const fichier = async (chemin: string): Promise<ArrayBuffer> =>
  new Uint8Array(await ecrisGlb(MODELES[chemin].modele())).buffer;

test.each(Object.keys(MODELES))('%s can be read by the game, and is always the same', async (c) => {
  const octets = new Uint8Array(await fichier(c));
  expect(controle(octets, MODELES[c])).toEqual([]);
  // The model is built a second time from scratch, so a draw without a fixed start would show up
  // as differing bytes.
  expect(Buffer.compare(octets, new Uint8Array(await fichier(c)))).toBe(0);
});

/**
 * A sound box with its foot at 0. The variants below spoil one thing at a time, so that the fault
 * reported is the one meant.
 */
const cube = boite([-1, 0, -1], [1, 2, 1]);
const piece = { matiere: 'fer', solide: cube };
const retourne = { ...cube, faces: cube.faces.map((f) => [...f].reverse()) };
const dessous = { ...cube, points: cube.points.map(([x, y, z]) => [x, y - 1, z] as const) };
test.each<[string, Modele['noeuds'][0], RegExp]>([
  ['an inside-out volume', { nom: 'corps', pieces: [{ ...piece, solide: retourne }] }, /faces/],
  ['a foot under the ground', { nom: 'corps', pieces: [{ ...piece, solide: dessous }] }, /pied/],
  ['a node name that moves', { nom: 'manche', pieces: [piece] }, /réservé/],
  ['stone in a snow node', { nom: 'neige-01', pieces: [piece] }, /Snow-neige/],
])('refuses %s', async (_nom, noeud, faute) => {
  const octets = await ecrisGlb({ noeuds: [noeud] });
  // A box takes twelve triangles, so the limit of twenty adds no fault of its own.
  expect(controle(octets, { triangles: 20 }).join()).toMatch(faute);
});

const rayon = new Raycaster();
/**
 * The reach is set at each call, since the Raycaster is shared and would otherwise keep a short
 * one from an earlier test. Hits come nearest first, which is why callers read the first.
 */
function touche(objet: Object3D, de: Vector3, vers: Vector3, loin = 99) {
  rayon.set(de, vers);
  rayon.far = loin;
  return rayon.intersectObject(objet, true);
}

/** Direction in which the corners of a model spread most, in degrees from +X toward +Z. */
function axeLong(octets: ArrayBuffer): number {
  const coins = mailles(new Uint8Array(octets)).liste.flatMap(({ place }) =>
    Array.from({ length: place.length / 3 }, (_, i) => [place[3 * i], place[3 * i + 2]]),
  );
  // A mean over the corners, used first for the centre and then for the spreads about it.
  const somme = (f: (x: number, z: number) => number) =>
    coins.reduce((t, [x, z]) => t + f(x, z), 0) / coins.length;
  const [mx, mz] = [somme((x) => x), somme((_, z) => z)];
  const croise = somme((x, z) => (x - mx) * (z - mz));
  const ecart = somme((x, z) => (x - mx) ** 2 - (z - mz) ** 2);
  // Half the angle of atan2, in degrees, hence 90 and not 180. Corners strung along x give 0;
  // along z the difference is negative and the result is 90.
  return (Math.atan2(2 * croise, ecart) * 90) / Math.PI;
}

test.each(
  Object.entries(MODELES)
    .filter(([, fiche]) => fiche.porte)
    .map(([chemin, { taille }]) => [chemin, taille![0] > taille![2] ? 'x' : 'z', taille!] as const),
)('%s carries the sled smoothly along %s', async (chemin, axe, taille) => {
  const octets = await fichier(chemin);
  // The inner absolute value makes -90 and 90 the same axis.
  expect(Math.abs(Math.abs(axeLong(octets)) - (axe === 'x' ? 0 : 90))).toBeLessThan(5);
  const carte = carteSurface(await parseGlb(octets))!;
  // The walk stops 0.05 short of both ends, where a height might already be missed.
  const demi = taille[axe === 'x' ? 0 : 2] / 2 - 0.05;
  // Starting from 0 puts the first height to the test as well: the sled must be able to get on
  // from the ground without a step of 0.15.
  let avant = 0;
  for (let s = -demi; s <= demi; s += 0.1) {
    // The track runs 0.3 beside the middle line.
    const h = axe === 'x' ? hauteurSurCarte(carte, s, 0.3) : hauteurSurCarte(carte, 0.3, s);
    expect(Math.abs(h - avant)).toBeLessThan(0.15);
    avant = h;
  }
  expect(avant).toBeLessThan(0.2);
});

const BAS = new Vector3(0, -1, 0);

test.each<[string, number, number, number]>([
  ['custom/Chalets/Chalet-01.glb', 0, 5, 8.05],
  ['custom/Chalets/Chalet-02.glb', 0, 5, 8.05],
  ['custom/Chalets/Chalet-03.glb', 0, 5, 8.05],
  ['custom/rail-01.glb', 15, 0, 2.8],
  ['custom/muret-slides.glb', 15, 0, 12],
])('sleds slide along the level top of %s', async (chemin, x, z, haut) => {
  const modele = await parseGlb(await fichier(chemin));
  for (let s = -1; s <= 1; s += 0.1) {
    // The two numbers of the table are half the length of the walk: 0 and 5 go from -5 to 5 along
    // z. The shift of 0.1 keeps the rays off the middle line, where faces may meet.
    const de = new Vector3(s * x + 0.1, 20, s * z + 0.1);
    expect(touche(modele, de, BAS)[0].point.y).toBeCloseTo(haut, 2);
  }
});

test.each(Object.entries(RELIEFS))(
  'roche-%s carries the sled, stops it at its walls, and keeps to the room that trees leave it',
  async (nom, [enterre]) => {
    const octets = await fichier(`custom/roche-${nom}.glb`);
    const type = `glb:roche-${nom}.glb`;
    const rocher = await parseGlb(octets);
    expect(carteSurfaceRoche(rocher, type)).not.toBeNull();
    expect(collisionRocheRelief(rocher)).not.toBeNull();
    for (const { place } of mailles(new Uint8Array(octets)).liste) {
      for (let i = 0; i < place.length; i += 3) {
        // Corners below this height are in the ground and may spread wider than the room left by
        // the trees.
        if (place[i + 1] < enterre) continue;
        expect(Math.hypot(place[i], place[i + 2])).toBeLessThan(rayonEvitementM(type));
      }
    }
  },
);

test('the crown of a rock bar lies over the edge of the terrace behind its face', async () => {
  const barre = await parseGlb(await fichier('custom/roche.glb'));
  const { x0, x1, aval, haut } = bordBarreRocheuse(barre);
  const echelle = MODELES['custom/roche.glb'].echelle!;
  // The setback is in metres and the model in its own units, hence the division. With a setback of
  // 3 and a scale of 2, the edge would lie 2 units behind aval.
  const bord = aval - (retraitPistes() + 1) / echelle;
  for (let x = x0 + 0.1; x < x1; x++) {
    for (const z of [bord - 2, bord, bord + 2 / echelle]) {
      expect(touche(barre, new Vector3(x, 50, z), BAS)[0].point.y).toBeCloseTo(haut, 3);
    }
  }
});

/** All models with lit windows. */
const VITRES = ['Chalet-01', 'Chalet-02', 'Chalet-03', 'Chapelle', 'Observatoire', 'tour'];

test.each(VITRES)(
  'most of every pane of %s is free to throw its light on the snow',
  async (nom) => {
    const chemin = Object.keys(MODELES).find((c) => c.includes(`/${nom}`))!;
    const maison = await parseGlb(await fichier(chemin));
    const vitres = maison.children.filter((o) => o.name.startsWith('fenetre'));
    expect(vitres.length).toBeGreaterThan(2);
    // The panes are taken out of the house before any ray is sent; otherwise a pane would count as
    // its own obstacle.
    for (const vitre of vitres) maison.remove(vitre);
    for (const vitre of vitres) {
      const { position, normal } = (vitre.children[0] as import('three').Mesh).geometry.attributes;
      // One normal serves for the whole pane, which supposes that it is flat.
      const dehors = new Vector3().fromBufferAttribute(normal, 0);
      const dedans = dehors.clone().negate();
      let libres = 0;
      // Three corners in a row make one triangle, as the geometry is read without an index.
      for (let i = 0; i < position.count; i += 3) {
        const milieu = new Vector3();
        for (let k = 0; k < 3; k++) milieu.add(new Vector3().fromBufferAttribute(position, i + k));
        milieu.divideScalar(3);
        // Both sides are probed, up to 0.2 from the pane, and a hit on either one marks the
        // triangle as hidden.
        const cache = [dehors, dedans].some((d) => touche(maison, milieu, d, 0.2).length);
        if (!cache) libres++;
      }
      // The share counts triangles, not area: of a pane made of two, one may be hidden.
      expect(libres / (position.count / 3)).toBeGreaterThanOrEqual(0.4);
    }
  },
);

test.each([
  ['Chalet-01', 'cheminée'],
  ['Chalet-02', 'faîte'],
  ['Chalet-03', 'faîte'],
])('smoke leaves %s by its %s', async (nom, quoi) => {
  const chalet = await parseGlb(await fichier(`custom/Chalets/${nom}.glb`));
  // Two draws lie close together and one far off. A ridge must give three different places, a
  // chimney the same one each time.
  const sorties = [0.2, 0.21, 0.4].map((u) => chemineePoint(chalet, u, 0.5)!);
  for (const sortie of sorties) {
    expect(sortie.quoi).toBe(quoi);
    // Just above the stone, or just under the crest and always on it.
    const bois = touche(chalet, new Vector3(sortie.x, 20, sortie.z), BAS);
    // Surfaces more than 0.6 above the smoke are left out. If none remains, the maximum is
    // -Infinity and the next check fails, as it should.
    const dessous = Math.max(...bois.map(({ point }) => point.y).filter((y) => y < sortie.y + 0.6));
    expect(Math.abs(sortie.y - dessous)).toBeLessThan(0.6);
  }
  expect(new Set(sorties.map(({ x, z }) => `${x} ${z}`)).size).toBe(quoi === 'faîte' ? 3 : 1);
});

test('a street lamp shines from its middle, and casts no shadow on its own pool of light', async () => {
  const { liste } = mailles(new Uint8Array(await fichier('custom/Lamp-post.glb')));
  const lanterne = bornes(liste.filter((m) => m.matiere === 'bulb'));
  // The glass goes from 15.2 to 17.7, so its middle is 16.45.
  expect((lanterne.min[1] + lanterne.max[1]) / 2).toBeCloseTo(16.45, 1);
  for (const { place, matiere } of liste) {
    if (matiere === 'bulb') continue;
    for (let i = 0; i < place.length; i += 3) {
      // The post is widest at its foot, with a radius of 0.36.
      if (place[i + 1] < 12.85) expect(Math.hypot(place[i], place[i + 2])).toBeLessThan(0.4);
    }
  }
});

test.each([
  ['signe', ['metal', 'panneau']],
  ['drapeau-arrivee', ['fer', 'pavillon']],
  ['lampe', ['bulb']],
])('%s has the meshes that the game takes apart', async (nom, matieres) => {
  const { liste } = mailles(new Uint8Array(await fichier(`custom/${nom}.glb`)));
  // The order of the meshes counts here, as well as their number.
  expect(liste.map((m) => m.matiere)).toEqual(matieres);
});

test('nothing stands in the opening of the start arch', async () => {
  const arche = await parseGlb(await fichier('custom/arche-depart.glb'));
  arche.scale.setScalar(79.5);
  // Rays use the world matrices, which three refreshes when it draws. Nothing is drawn here, so
  // the new scale has to be applied by hand.
  arche.updateMatrixWorld(true);
  for (let z = -6; z <= 6; z++) {
    for (const y of [0.2, 2, 4]) {
      expect(touche(arche, new Vector3(-9, y, z), new Vector3(1, 0, 0))).toEqual([]);
    }
  }
});

describe('the rider on his sled', () => {
  /** One metre in units of the group that holds both. */
  const METRE = (1.5 * 0.88) / 1.3;
  let attelage: Attelage;
  // The files go into riderPrefetch before the load that looks for them. They are stored as
  // promises, so nothing is awaited until chargeAttelage.
  beforeAll(async () => {
    riderPrefetch.set('lugeur', fichier('Tobrik-echarpe.glb'));
    riderPrefetch.set('luge', fichier('custom/luge-v2.glb'));
    attelage = await chargeAttelage('lugeur', 'luge', 'tobrik');
    // The place that a first start stores.
    attelage.lugeur.position.set(-0.385, -0.42, 0);
  });
  // Hips and chest get the same bank and the other gestures stay at rest. The pose changes the
  // bones only; the matrices must follow before a place is read.
  const pose = (bankHip = 0) => {
    const gestes = { spine: 0, tpose: 0, crouch: 0, bankHip, bankChest: bankHip, breathe: 0 };
    applyVeskoSeatedPose(attelage.bones, poseDefFor('tobrik'), gestes);
    attelage.groupe.updateMatrixWorld(true);
  };
  const os = (nom: string) => attelage.bones.get(nom)!.os;

  test.each([
    ['L_Thigh', 0.27, -0.51],
    ['L_Calf', 0.46, null],
    ['L_Foot', 0.34, 0.13],
    ['L_Hand', 0.23, null],
  ])('%s is where the sled needs it', (nom, hauteur, devant) => {
    pose();
    const luge = attelage.luge.getWorldPosition(new Vector3());
    // Place of the bone from the sled's origin, in metres.
    const p = os(nom).getWorldPosition(new Vector3()).sub(luge).divideScalar(METRE);
    expect(Math.abs(p.y - hauteur)).toBeLessThan(0.03);
    // Forward is -z, hence the sign. A null means that the height alone matters.
    if (devant !== null) expect(Math.abs(-p.z - devant)).toBeLessThan(0.03);
  });

  test('in a turn to the right his head leans and looks right', () => {
    // The group faces away from us: his right is on +x.
    const versDroite = (x: number, y: number, z: number) => {
      // The direction has length 1, so its x is the sine of its angle toward the right: 9 degrees
      // need about 0.156.
      const { x: droite } = new Vector3(x, y, z).transformDirection(os('Head').matrixWorld);
      return (Math.asin(droite) * 180) / Math.PI;
    };
    pose(0.55);
    // A twist of the chest on top of the pose; it comes after pose, and the matrices are refreshed
    // once more.
    os('Spine02').rotateY(-0.17);
    attelage.groupe.updateMatrixWorld(true);
    expect(versDroite(0, 1, 0)).toBeGreaterThan(9);
    expect(versDroite(0, 0, -1)).toBeGreaterThan(9);
  });
});

/** Box of all surfaces of one material. */
async function boiteDe(chemin: string, matiere: string) {
  const { liste } = mailles(new Uint8Array(await fichier(chemin)));
  return bornes(liste.filter((m) => m.matiere === matiere));
}

test.each([
  ['game/trees/sapin.glb', 0.1],
  ['custom/hetre.glb', 0.3],
])('%s shows a bare foot that a sled can hit', async (chemin, nu) => {
  expect((await boiteDe(chemin, 'tronc')).min[1]).toBeCloseTo(0);
  // The lowest leaves hang above this height, so the trunk is bare up to there.
  expect((await boiteDe(chemin, 'feuillage')).min[1]).toBeGreaterThan(nu);
});

test('the groomer lights what lies ahead of it', async () => {
  const phares = await boiteDe('custom/dameuse.glb', 'Lights');
  const lame = await boiteDe('custom/dameuse.glb', 'acier');
  expect(phares.min[1]).toBeGreaterThan(3);
  expect(phares.max[2]).toBeLessThan(0);
  // The groomer faces -z: the blade reaches further that way than the lamps.
  expect(lame.min[2]).toBeLessThan(phares.min[2]);
});
