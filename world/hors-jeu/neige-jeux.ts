// Sets of snow pictures, as textures that repeat over the mountain. Waiting: its snow needs none, and
// no workshop paints them.
import { RepeatWrapping, SRGBColorSpace, type Texture, TextureLoader } from 'three';
import { worldMeters } from '../../commun/coordonnees';

const TEXTURES = './assets/img/Textures/';

interface JeuNeige {
  label: string;
  dir: string;
  /** Files of colour, normal, roughness and occlusion. */
  c: string;
  n: string;
  r: string;
  o: string;
}

export const SNOW_SETS: readonly JeuNeige[] = [
  {
    label: 'Neige 1',
    dir: `${TEXTURES}snow/`,
    c: 'Snow_003_COLOR.jpg',
    n: 'Snow_003_NORM.jpg',
    r: 'Snow_003_ROUGH.jpg',
    o: 'Snow_003_OCC.jpg',
  },
  {
    label: 'Neige 2',
    dir: `${TEXTURES}snow2/`,
    c: 'COLOR.jpg',
    n: 'NORM.jpg',
    r: 'ROUGH.jpg',
    o: 'OCC.jpg',
  },
  {
    label: 'Neige 3 (légère)',
    dir: `${TEXTURES}poudreuse-leger/`,
    c: 'COLOR.jpg',
    n: 'NORM.jpg',
    // One picture holds both: occlusion in red, roughness in green.
    r: 'ORM.jpg',
    o: 'ORM.jpg',
  },
];

export const SNOW_SET_INDEX = 2;

/** Metres of ground under one tile. */
const SNOW_TILE_M = 28;

/** Starts to load a set; its textures fill as their pictures arrive. */
export function loadSnowSet({ dir, c, n, r, o }: JeuNeige) {
  const charge = (fichier: string): Texture => {
    const texture = new TextureLoader().load(encodeURI(dir + fichier));
    texture.wrapS = texture.wrapT = RepeatWrapping;
    texture.repeat.setScalar(worldMeters / SNOW_TILE_M);
    return texture;
  };
  const map = charge(c);
  map.colorSpace = SRGBColorSpace;
  const normalMap = charge(n);
  const roughnessMap = charge(r);
  return { map, normalMap, roughnessMap, aoMap: o === r ? roughnessMap : charge(o) };
}
