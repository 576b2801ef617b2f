// Workshop of the particle effects: the blast of the GO, the confetti of a record, a puff of snow.
// Written by the export of the library that plays them. 1 unit is 1 m, y goes up.

import { Resvg } from '@resvg/resvg-js';
import {
  AdditiveBlending,
  DoubleSide,
  Group,
  MeshBasicMaterial,
  NormalBlending,
  PlaneGeometry,
  Texture,
} from 'three';
import {
  AxisAngleGenerator,
  type Behavior,
  Bezier,
  ColorOverLife,
  ColorRange,
  ConeEmitter,
  ConstantColor,
  ConstantValue,
  ForceOverLife,
  Gradient,
  IntervalValue,
  LimitSpeedOverLife,
  ParticleSystem,
  type ParticleSystemParameters,
  PiecewiseBezier,
  RandomQuatGenerator,
  RenderMode,
  Rotation3DOverLife,
  RotationOverLife,
  SizeOverLife,
  SphereEmitter,
  Vector3,
  Vector4,
} from 'three.quarks';
import { lerpv } from '../commun/calcul';
import type { Ecris } from './atelier';

const DOSSIER = 'en-ligne/assets/vfx';
const GLOW = `${DOSSIER}/_textures-extraites/Glow.png`;
/**
 * Each key names a JSON file and each value builds the group written to it. `sorties` and
 * `fabrique` both walk this table, so an effect added here is announced and written alike. The
 * builders can stand further down because function declarations are hoisted.
 */
const EFFETS = { Boost: boost, 'Confetti-Blast': confettis, 'Pouf-2': pouf };

export const entrees: string[] = [];
export const sorties = [GLOW, ...Object.keys(EFFETS).map((nom) => `${DOSSIER}/${nom}.json`)];

// --- Pictures -------------------------------------------------------------------------------

const HALO =
  '<radialGradient id="h"><stop offset="0" stop-color="#fff"/><stop offset=".3" stop-color="#fff" stop-opacity=".55"/><stop offset=".65" stop-color="#fff" stop-opacity=".12"/><stop offset="1" stop-color="#fff" stop-opacity="0"/></radialGradient>';

/**
 * Drawings live in a square of 100 units whatever `cote` is, so ROND serves at both 64 and 128
 * pixels. The gradient goes into each picture because the drawings refer to it as `url(#h)`.
 */
function png(dessin: string, cote: number): Uint8Array {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${cote}" height="${cote}" viewBox="0 0 100 100"><defs>${HALO}</defs>${dessin}</svg>`;
  return new Resvg(svg).render().asPng();
}

const ROND = '<circle cx="50" cy="50" r="50" fill="url(#h)"/>';

/** Four tiles of 50: glow, ring, tongue of flame, spark. */
const PLANCHE = (() => {
  // Nine thin circles with radii 14 to 22 blend into a soft ring: the opacity is 0 at i = 0, 1 at
  // i = 5 (radius 19) and 0.16 at i = 8. The largest stays inside the 25 units that its tile has
  // around the centre.
  const anneau = Array.from({ length: 9 }, (_, i) => {
    const opacite = (1 - Math.abs(i - 5) / 5) ** 2;
    return `<circle cx="75" cy="25" r="${14 + i}" fill="none" stroke="#fff" stroke-width="1.3" stroke-opacity="${opacite.toFixed(2)}"/>`;
  });
  // Soft discs overlap along a slight wave. As s goes from 0 to 1, the centre climbs from y = 92
  // to 58 and the radius shrinks from 12 to 4, so the tip ends at 54, short of the tile border at
  // 50.
  const langue = Array.from({ length: 12 }, (_, i) => {
    const s = i / 11;
    const [x, y] = [25 + 4 * Math.sin(s * 5), 92 - 34 * s];
    return `<circle cx="${x.toFixed(1)}" cy="${y.toFixed(1)}" r="${(12 - 8 * s).toFixed(1)}" fill="url(#h)" fill-opacity=".5"/>`;
  });
  return [
    '<circle cx="25" cy="25" r="24" fill="url(#h)"/>',
    ...anneau,
    ...langue,
    '<ellipse cx="75" cy="75" rx="23" ry="7" fill="url(#h)"/><ellipse cx="75" cy="75" rx="17" ry="3.5" fill="url(#h)"/>',
  ].join('');
})();

/**
 * Tiles count from left to right, then down, and must match the places in PLANCHE: a drawing that
 * moves there needs a new number here.
 */
const TUILES = { halo: 0, anneau: 1, langue: 2, trait: 3 };

function image(octets: Uint8Array): Texture {
  const texture = new Texture();
  // The export writes pictures by their pixels; `exporte` puts the file in their place.
  texture.image = { data: [0, 0, 0, 0], width: 1, height: 1 };
  // Three copies `userData` into the JSON of a texture; that is how the PNG travels through
  // `toJSON` to `exporte`.
  texture.userData.png = `data:image/png;base64,${Buffer.from(octets).toString('base64')}`;
  return texture;
}

// --- Emitters -------------------------------------------------------------------------------

const entre = (a: number, b = a) => (a === b ? new ConstantValue(a) : new IntervalValue(a, b));
/** From `a` to `b` over a life, fast at first. */
const courbe = (a: number, b: number) =>
  new PiecewiseBezier([[new Bezier(a, lerpv(a, b, 0.7), b, b), 0]]);

/**
 * One stop of a gradient: t is the share of the life that has passed, from 0 to 1, and the stops
 * are listed by rising t. `degrade` splits them into one list of colour keys and one of alpha
 * keys.
 */
type Etape = readonly [t: number, r: number, g: number, b: number, alpha: number];

/** Colours over a life. */
const degrade = (...etapes: Etape[]) =>
  new ColorOverLife(
    new Gradient(
      etapes.map(([t, r, g, b]) => [new Vector3(r, g, b), t]),
      etapes.map(([t, , , , a]) => [a, t]),
    ),
  );

/**
 * The two omitted fields are built by `emetteur` from `salves` and `comportements`. Any other
 * parameter of the library can be given as it is and goes straight through.
 */
interface Gerbe extends Omit<ParticleSystemParameters, 'emissionBursts' | 'behaviors'> {
  /** Seconds and number of particles, again and again. */
  salves: [number, number][];
  /**
   * Shortest and longest life in seconds; two equal ends make it constant, as `entre` then returns
   * a single value.
   */
  vie: [number, number];
  vitesse?: [number, number];
  taille: [number, number];
  tuile?: number;
  comportements: Behavior[];
}

/**
 * Turns the short description into a system that emits in bursts alone, with a steady rate of 0.
 * `reste` is spread last, so what a caller gives there replaces a default, as the paper colours
 * replace white. The emitter is returned rather than the system, since it is the object that can
 * be named, turned and put into a group.
 */
function emetteur(nom: string, g: Gerbe) {
  const { salves, vie, vitesse = [0, 0], taille, tuile = 0, comportements, ...reste } = g;
  const systeme = new ParticleSystem({
    looping: false,
    duration: 1,
    startLife: entre(...vie),
    startSpeed: entre(...vitesse),
    startSize: entre(...taille),
    startColor: new ConstantColor(new Vector4(1, 1, 1, 1)),
    emissionOverTime: new ConstantValue(0),
    emissionBursts: salves.map(([time, n]) => ({
      time,
      count: new ConstantValue(n),
      cycle: 1,
      interval: 0.01,
      probability: 1,
    })),
    behaviors: comportements,
    startTileIndex: new ConstantValue(tuile),
    ...reste,
  });
  systeme.emitter.name = nom;
  return systeme.emitter;
}

/**
 * `add` without an argument logs an error in three, hence the test for an empty list.
 */
const groupe = (nom: string, ...enfants: Group['children']): Group => {
  const g = new Group();
  g.name = nom;
  if (enfants.length) g.add(...enfants);
  return g;
};

const tourne = () => new IntervalValue(0, 2 * Math.PI);

/** The rider looks toward +z: a cone looks there too, and is turned round. */
function versArriere<T extends Group['children'][number]>(o: T): T {
  // Half a turn about the vertical axis sends +z to -z and leaves up as it was. The object itself
  // is changed and handed back, so the call fits inside a list of children.
  o.rotation.y = Math.PI;
  return o;
}

/** Flat on the snow, whose slope the rider follows. */
const aPlat = (): Pick<Gerbe, 'renderMode' | 'instancingGeometry' | 'startRotation' | 'shape'> => ({
  renderMode: RenderMode.Mesh,
  instancingGeometry: new PlaneGeometry(1, 1),
  startRotation: new AxisAngleGenerator(new Vector3(1, 0, 0), new ConstantValue(-Math.PI / 2)),
  shape: new SphereEmitter({ radius: 0.001 }),
});

/** A flash, a ring that opens on the lit snow, a jet of blue flame and sparks. */
function boost(): Group {
  const material = new MeshBasicMaterial({
    map: image(png(PLANCHE, 256)),
    blending: AdditiveBlending,
    transparent: true,
    depthWrite: false,
    side: DoubleSide,
  });
  // Spread first in each emitter, so that a later `material: sol` can replace the material and
  // keep the 2 by 2 tiles.
  const planche = { material, uTileCount: 2, vTileCount: 2 };
  // Light on the snow: bumps must not hide it.
  const sol = material.clone();
  // The clone shares its texture with the first material, so the picture is exported once. Flash,
  // flame and sparks keep the depth test and still vanish behind solid things.
  sol.depthTest = false;
  const eclair = emetteur('Flash', {
    ...planche,
    salves: [[0, 2]],
    vie: [0.2, 0.3],
    taille: [3, 4],
    tuile: TUILES.halo,
    shape: new SphereEmitter({ radius: 0.05 }),
    comportements: [
      new SizeOverLife(courbe(0.5, 1)),
      degrade([0, 0.6, 0.85, 1, 0.9], [0.3, 0.12, 0.45, 1, 0.6], [1, 0.05, 0.15, 1, 0]),
    ],
  });
  // The plane grows from 0.12 * 9 = 1.08 m to 9 m. The brightest circle has radius 19 in a tile of
  // 50, so it ends 19 / 50 * 9 = 3.42 m from the middle.
  const onde = emetteur('Ring', {
    ...planche,
    material: sol,
    ...aPlat(),
    salves: [[0, 1]],
    vie: [0.5, 0.5],
    taille: [9, 9],
    tuile: TUILES.anneau,
    comportements: [
      new SizeOverLife(courbe(0.12, 1)),
      degrade([0, 0.4, 0.75, 1, 1], [0.5, 0.1, 0.4, 1, 0.5], [1, 0.05, 0.1, 0.9, 0]),
    ],
  });
  // Has no size curve: it covers its 9 m from the start and fades in place, outlasting the ring by
  // 0.45 s.
  const lueur = emetteur('Glow', {
    ...planche,
    material: sol,
    ...aPlat(),
    salves: [[0, 1]],
    vie: [0.95, 0.95],
    taille: [9, 9],
    tuile: TUILES.halo,
    comportements: [
      degrade([0, 0.15, 0.45, 1, 0.9], [0.55, 0.08, 0.3, 1, 0.6], [1, 0.03, 0.1, 0.8, 0]),
    ],
  });
  // The jet burns on for more than half a second, weaker and weaker.
  const salves = Array.from({ length: 18 }, (_, i): [number, number] => [
    i * 0.035,
    Math.round(8 - 0.35 * i),
  ]);
  // The 18 bursts run from 8 particles at 0 s down to 2 at 17 * 0.035 = 0.595 s, inside the
  // duration of 1 s set in `emetteur`. With the longest life of 0.62 s, the last flame is gone
  // after about 1.2 s.
  const flamme = emetteur('Flame', {
    ...planche,
    salves,
    vie: [0.28, 0.62],
    vitesse: [5, 11],
    taille: [1, 1.9],
    tuile: TUILES.langue,
    startRotation: tourne(),
    shape: new ConeEmitter({ radius: 0.2, angle: 0.16 }),
    comportements: [
      new SizeOverLife(courbe(1, 0.3)),
      new RotationOverLife(new IntervalValue(-4, 4)),
      new ForceOverLife(entre(0), entre(1.8), entre(0)),
      degrade(
        [0, 0.5, 0.8, 1, 0.6],
        [0.2, 0.08, 0.42, 1, 0.65],
        [0.65, 0.03, 0.14, 1, 0.45],
        [1, 0.08, 0.02, 0.6, 0],
      ),
    ],
  });
  // The cone is much wider than that of the flame, 0.75 against 0.16 radians. The billboards are
  // stretched by speed, so the strokes shorten as the limit falls from 9 to 2.
  const etincelles = emetteur('Sparks', {
    ...planche,
    salves: [
      [0, 30],
      [0.12, 16],
      [0.3, 8],
    ],
    vie: [0.35, 0.85],
    vitesse: [5, 12],
    taille: [0.08, 0.15],
    tuile: TUILES.trait,
    renderMode: RenderMode.StretchedBillBoard,
    rendererEmitterSettings: { speedFactor: 0.5, lengthFactor: 2 },
    shape: new ConeEmitter({ radius: 0.3, angle: 0.75 }),
    comportements: [
      new ForceOverLife(entre(0), entre(-5), entre(0)),
      new LimitSpeedOverLife(courbe(9, 2), 0.15),
      degrade([0, 0.8, 0.95, 1, 1], [0.5, 0.2, 0.55, 1, 0.9], [1, 0.05, 0.2, 1, 0]),
    ],
  });
  // The game plays it 0.4 m above the snow.
  onde.position.y = lueur.position.y = -0.3;
  // Flash, ring and glow start without speed and need no direction; flame and sparks must be
  // turned to leave behind the rider.
  return groupe('Boost', eclair, onde, lueur, versArriere(flamme), versArriere(etincelles));
}

/**
 * Must be written as # and six digits, because `confettis` cuts them at fixed places. Each colour
 * gets an emitter of 13 strips, so six colours give 78.
 */
const PAPIERS = ['#ff4f8b', '#ffc93c', '#39d0ff', '#8b6cff', '#5fe08a', '#fff4e6'];

/** Strips of coloured paper that shoot up, lose their speed and tumble down. */
function confettis(): Group {
  const material = new MeshBasicMaterial({
    blending: NormalBlending,
    transparent: true,
    side: DoubleSide,
  });
  // Scaled by `taille`, a strip is 5.5 to 10 cm long and 0.6 times as wide.
  const instancingGeometry = new PlaneGeometry(1, 0.6);
  const couleurs = PAPIERS.map((hexa, i) => {
    // For '#ff4f8b' the pairs ff, 4f and 8b give 255, 79 and 139, so about 1, 0.31 and 0.55.
    const [r, g, b] = [1, 3, 5].map((k) => Number.parseInt(hexa.slice(k, k + 2), 16) / 255);
    // Steps of 2.4 radians, about 137 degrees, give neighbouring colours clearly different axes to
    // tumble about. An axis of rotation must have length 1.
    const axe = new Vector3(Math.cos(i * 2.4), 0.4, Math.sin(i * 2.4)).normalize();
    const papier = emetteur(`Paper-${i + 1}`, {
      material,
      instancingGeometry,
      renderMode: RenderMode.Mesh,
      salves: [[0, 13]],
      vie: [2.6, 4.1],
      vitesse: [3.2, 8.5],
      taille: [0.055, 0.1],
      startColor: new ColorRange(
        new Vector4(r, g, b, 1),
        new Vector4(r * 0.7, g * 0.7, b * 0.7, 1),
      ),
      startRotation: new RandomQuatGenerator(),
      shape: new ConeEmitter({ radius: 0.08, angle: 0.62 }),
      comportements: [
        new Rotation3DOverLife(new AxisAngleGenerator(axe, new IntervalValue(3, 11))),
        new ForceOverLife(new IntervalValue(-0.35, 0.35), entre(-2.4), entre(0)),
        new LimitSpeedOverLife(new PiecewiseBezier([[new Bezier(3, 0.6, 0.75, 0.8), 0]]), 0.3),
        degrade([0, 1, 1, 1, 1], [0.85, 1, 1, 1, 1], [1, 1, 1, 1, 0]),
      ],
    });
    // The cone looks toward +z; a quarter turn back about x points it straight up.
    papier.rotation.x = -Math.PI / 2;
    return papier;
  });
  return groupe('Confetti', ...couleurs);
}

/** A round puff of snow with a few strokes of speed. The game removes its yellow bang. */
function pouf(): Group {
  const matiere = (blending: typeof NormalBlending | typeof AdditiveBlending, map: Texture) =>
    new MeshBasicMaterial({
      map,
      blending,
      transparent: true,
      depthWrite: false,
      side: DoubleSide,
    });
  // This picture is a single tile, so the emitters that use `doux` give no tile counts; those that
  // use the sheet take them from `vif`.
  const rond = image(png(ROND, 64));
  const planche = image(png(PLANCHE, 256));
  const doux = matiere(NormalBlending, rond);
  const vif = { material: matiere(AdditiveBlending, planche), uTileCount: 2, vTileCount: 2 };
  // Holds `alpha` for the first 0.4 of the life, then fades to 0. The colour stays white, which
  // leaves the start colour of a particle unchanged when the two are multiplied.
  const efface = (alpha: number) =>
    degrade([0, 1, 1, 1, alpha], [0.4, 1, 1, 1, alpha], [1, 1, 1, 1, 0]);
  // A thickness of 1 fills the whole ball with starting points instead of its shell.
  const sphere = (radius: number) => new SphereEmitter({ radius, thickness: 1 });
  const lueur = emetteur('GlowEmitter', {
    material: doux,
    salves: [[0, 3]],
    vie: [0.5, 0.8],
    taille: [1.8, 2.6],
    shape: sphere(0.1),
    comportements: [new SizeOverLife(courbe(0.5, 1)), efface(0.35)],
  });
  // The slowest part of the puff: it lives up to 2.2 s, and its largest discs swell from 0.7 m to
  // 1.3 * 1.4 = 1.82 m while they sink.
  const fumee = emetteur('SmokeEmitter', {
    material: doux,
    salves: [[0, 34]],
    vie: [0.9, 2.2],
    vitesse: [1.2, 3],
    taille: [0.6, 1.4],
    startRotation: tourne(),
    shape: sphere(0.3),
    comportements: [
      new SizeOverLife(courbe(0.5, 1.3)),
      new ForceOverLife(entre(0), entre(-0.7), entre(0)),
      new LimitSpeedOverLife(courbe(2, 0.3), 0.2),
      efface(0.5),
    ],
  });
  const etoiles = emetteur('StarsEmitter', {
    material: doux,
    salves: [[0, 22]],
    vie: [0.8, 1.8],
    vitesse: [2.5, 5],
    taille: [0.05, 0.13],
    shape: sphere(0.3),
    comportements: [new ForceOverLife(entre(0), entre(-4), entre(0)), efface(1)],
  });
  // Shared by sparks and spikes, which add their own bursts, lives, speeds and sizes.
  const trait = {
    ...vif,
    renderMode: RenderMode.StretchedBillBoard,
    rendererEmitterSettings: { speedFactor: 0.4, lengthFactor: 1.5 },
    tuile: TUILES.trait,
    shape: sphere(0.35),
  };
  const etincelles = emetteur('SparksEmitter', {
    ...trait,
    salves: [[0, 14]],
    vie: [0.4, 0.9],
    vitesse: [4, 8],
    taille: [0.04, 0.07],
    comportements: [new ForceOverLife(entre(0), entre(-6), entre(0)), efface(0.8)],
  });
  const pointes = emetteur('SpikesEmitter', {
    ...trait,
    salves: [[0, 8]],
    vie: [0.2, 0.35],
    vitesse: [5, 7],
    taille: [0.08, 0.12],
    comportements: [efface(0.6)],
  });
  const eclat = emetteur('BangEmitter', {
    ...vif,
    salves: [[0, 1]],
    vie: [0.2, 0.2],
    taille: [2.4, 2.4],
    startColor: new ConstantColor(new Vector4(1, 0.85, 0.2, 1)),
    shape: sphere(0.01),
    comportements: [new SizeOverLife(courbe(0.4, 1)), efface(0.8)],
  });
  // The first five emitters each sit in a group of their own; the yellow one hangs directly under
  // the root.
  return groupe(
    'Bang',
    groupe('Glow', lueur),
    groupe('Smoke', fumee),
    groupe('Stars', etoiles),
    groupe('Sparks', etincelles),
    groupe('Spikes', pointes),
    eclat,
  );
}

// --- Files ----------------------------------------------------------------------------------

interface Export {
  /**
   * `image` holds the uuid of an entry in `images`, not the picture itself.
   */
  textures?: { image: string; userData?: { png?: string } }[];
  images?: { uuid: string; url: unknown }[];
}

/** The library's export, with its pictures inside and the same bytes each time. */
function exporte(effet: Group): string {
  // `toJSON` writes the stored matrices. Without this step the turned cones and the lowered ring
  // would be exported as if they had never been moved.
  effet.updateMatrixWorld(true);
  const json = effet.toJSON() as Export;
  for (const texture of json.textures ?? []) {
    const fichier = json.images?.find(({ uuid }) => uuid === texture.image);
    if (fichier) fichier.url = texture.userData?.png;
    // The PNG now stands in `url`; left here as well, it would be in the file twice.
    delete texture.userData;
  }
  const noms = new Map<string, string>();
  // Three draws new random uuids on each run. They become n1, n2 and so on in order of first
  // appearance, and a repeated uuid gets the same name again, so references between parts still
  // hold.
  return JSON.stringify(json).replace(/[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}/g, (uuid) => {
    if (!noms.has(uuid)) noms.set(uuid, `n${noms.size + 1}`);
    return noms.get(uuid)!;
  });
}

/**
 * The effects are built afresh here, at the time of writing; loading the module only prepares the
 * drawings and the table.
 */
export function fabrique(ecris: Ecris): void {
  ecris(GLOW, png(ROND, 128));
  for (const [nom, effet] of Object.entries(EFFETS)) {
    ecris(`${DOSSIER}/${nom}.json`, exporte(effet()));
  }
}
