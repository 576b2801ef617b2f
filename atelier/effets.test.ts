/*
 * Runs the effect maker with a writer that keeps its files in memory, then reads the particle
 * systems back from the JSON. The tests hold how long effects last, how they blend, how their
 * parts are named, and that a second run writes the same text.
 */
import { expect, test } from 'vitest';
import { fabrique } from './effets';

/**
 * Either one value, or a range whose upper end is b.
 */
interface Valeur {
  type: string;
  value?: number;
  b?: number;
}
interface Noeud {
  name?: string;
  children?: Noeud[];
  ps?: {
    looping: boolean;
    startLife: Valeur;
    emissionBursts: { time: number }[];
    emissionOverTime: Valeur;
    material: string;
  };
}

const fichiers = new Map<string, string>();
fabrique((chemin, contenu) => fichiers.set(chemin.split('/').at(-1)!, String(contenu)));
const lis = (nom: string) => JSON.parse(fichiers.get(`${nom}.json`)!);

/**
 * Depth first, a node before its children, so the names come in the order of the tree.
 */
const emetteurs = (n: Noeud): Noeud[] => [
  ...(n.ps ? [n] : []),
  ...(n.children ?? []).flatMap(emetteurs),
];

/** As the format numbers them. */
const [NORMAL, ADDITIF] = [1, 2];

test.each([
  ['Boost', 2, ADDITIF],
  // Its canvas is transparent: what only adds light wouldn't show there.
  ['Confetti-Blast', 4.2, NORMAL],
  ['Pouf-2', 4.8, null],
])('%s starts in bursts and is over after %s s', (nom, duree, melange) => {
  const { object, materials } = lis(nom);
  for (const { ps } of emetteurs(object)) {
    // The last burst plus the longest life is when the last particle dies: 0.5 s and 1.2 s give
    // 1.7 s. This holds because nothing loops or is emitted between bursts.
    const derniere = Math.max(...ps!.emissionBursts.map(({ time }) => time));
    expect(derniere + (ps!.startLife.b ?? ps!.startLife.value!)).toBeLessThanOrEqual(duree);
    expect(ps).toMatchObject({ looping: false, emissionOverTime: { value: 0 } });
  }
  if (melange === null) return;
  for (const m of materials) expect(m.blending).toBe(melange);
});

test('the puff has the families that the game dresses by name', () => {
  const { object } = lis('Pouf-2');
  expect(object.name).toBe('Bang');
  const familles = ['Glow', 'Smoke', 'Stars', 'Sparks', 'Spikes'];
  expect(object.children.map((n: Noeud) => n.name)).toEqual([...familles, 'BangEmitter']);
  expect(emetteurs(object).map((n) => n.name)).toEqual(
    [...familles, 'Bang'].map((f) => `${f}Emitter`),
  );
});

test('pictures travel inside the files, which are the same each time', () => {
  for (const { url } of lis('Boost').images) expect(url).toMatch(/^data:image\/png;base64,/);
  // Kept before the second run overwrites the entry.
  const avant = fichiers.get('Boost.json');
  fabrique((chemin, contenu) => fichiers.set(chemin.split('/').at(-1)!, String(contenu)));
  expect(fichiers.get('Boost.json')).toBe(avant);
});
