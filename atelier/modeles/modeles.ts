// Workshop of the 3D models: one generator a file, all written and checked together.
import type { Ecris } from '../atelier';
import { aigle, berger, biche, cerf, chien, husky, lapin, loup, renard } from './animaux';
import { arbreMort, hetre } from './arbres-nus';
import { arche } from './arche';
import { mur, muret, rail, tronc } from './barres';
import { chapelle, niche, nichoir, observatoire, tour } from './batiments';
import { tasDeBois } from './buches';
import { chalet01, chalet02, chalet03 } from './chalet';
import { type Attente, controle } from './controle';
import { dameuse } from './dameuse';
import { drapeauArrivee, drapeauPlume, mancheAir } from './drapeaux';
import { ecrisGlb, type Modele } from './ecriture';
import { lampadaire, lanterne } from './lampes';
import { luge } from './luge';
import { GARDE_ROBE, lugeur } from './lugeur';
import { banc, chemin, feu, pieces, planche, ratelier, statue, table } from './mobilier';
import { nuage } from './nuage';
import { attention, croix, direction, signe } from './panneaux';
import { mavine, rudo } from './personnages';
import { arbuste, haie, herbe } from './plantes';
import { RELIEFS, relief } from './reliefs';
import { amas, barre, falaise, grandRocher, murRocheux, paroi, rocher } from './rochers';
import { sapin } from './sapin';
import { bosse, kicker, tremplinBois } from './tremplins';

/**
 * Prefix of every written path. `sorties` and `fabrique` both join it to a key of `MODELES` with a
 * slash between, so it carries no slash at its end; use the same constant in both, or the
 * announced paths and the written ones part.
 */
const DOSSIER = 'en-ligne/assets/models';

/**
 * One entry of the tables below. `fabrique` splits it in two: `modele` builds the shape, and all
 * other fields, `echelle` among them, go to `controle` as what the finished bytes are held
 * against. A field added here therefore reaches `controle` as well.
 */
interface Fiche extends Attente {
  /**
   * A function, not a finished model, so that loading the tables builds nothing. It is called
   * without arguments; generators that need some are wrapped, as in `() => mur(60 + i)`, where
   * each closure keeps its own `i`.
   */
  modele: () => Modele;
  /** Drawn size of one unit, where the game doesn't mend it as it loads the file. */
  echelle?: number;
}

/** Length and height of the pumptrack's bumps, and how far apart they stand where they reach into each other. */
const BOSSES: Record<string, [long: number, haut: number, ecart?: number]> = {
  a: [42, 2],
  b: [42, 2.4],
  c: [52, 2.4],
  d: [52, 2.9],
  e: [34, 1.3],
  f: [70, 3.6],
  g: [60, 1.6, 44],
};

/** Heights of the boulders, in the large units of their pack. */
const ROCHERS = { '02': 175, '03': 60, '04': 95, '05': 120, '08': 110, '09': 90, '11': 130 };

/** What stands on the mountain without living there. */
const DECOR: Record<string, Fiche> = {
  'Feu-de-camp.glb': { modele: feu, triangles: 250 },
  'custom/Banc-02.glb': { modele: banc, triangles: 40, taille: [1.6, 0.55, 0.4] },
  'custom/Carriere-paroi-building.glb': {
    modele: paroi,
    triangles: 400,
    taille: [40, 60, 12],
  },
  'custom/Chapelle-building.glb': { modele: chapelle, triangles: 500, taille: [5, 9, 8] },
  'custom/Chalets/Chalet-01.glb': { modele: chalet01, triangles: 1300, taille: [9.4, 8.9, 11.2] },
  'custom/Chalets/Chalet-03.glb': { modele: chalet03, triangles: 1300, taille: [11.2, 7.9, 11.2] },
  'custom/Direction-Davaye.glb': { modele: () => direction('Vodivi'), triangles: 60 },
  'custom/Direction-Davoriz.glb': { modele: () => direction('Davoriz'), triangles: 60 },
  'custom/Direction-Hurigy.glb': { modele: () => direction('Zuvuriz'), triangles: 60 },
  'custom/Direction-flace.glb': { modele: () => direction('Vodar'), triangles: 60 },
  ...Object.fromEntries(
    (['départ', 'village'] as const).map((moitie): [string, Fiche] => [
      `custom/Drapeau-plume${moitie === 'village' ? '-village' : ''}.glb`,
      {
        // Each closure keeps its own half. 'départ' gets the plain name `custom/Drapeau-plume.glb`
        // and 'village' the one ending in `-village`. The `as const` above keeps the two words as
        // literal types instead of a loose string.
        modele: () => drapeauPlume(moitie),
        triangles: 140,
        matieres: ['toile'],
        feuilles: ['toile'],
      },
    ]),
  ),
  'custom/Kicker.glb': { modele: kicker, triangles: 160, taille: [4.4, 2.4, 8], porte: true },
  'custom/Lamp-post.glb': {
    modele: lampadaire,
    triangles: 180,
    taille: [2.76, 19.7, 2.76],
    echelle: 0.28,
  },
  ...Object.fromEntries(
    ['a', 'b', 'c'].map((lettre, i): [string, Fiche] => [
      `custom/Mur-${lettre}.glb`,
      { modele: () => mur(60 + i), triangles: 170, taille: [2.5, 0.88, 0.6] },
    ]),
  ),
  'custom/Niche.glb': { modele: niche, triangles: 100, taille: [1.1, 1, 1.4] },
  'custom/Observatoire-building.glb': {
    modele: observatoire,
    triangles: 500,
    taille: [8, 7.63, 8],
  },
  ...Object.fromEntries(
    Object.entries(ROCHERS).map(([numero, haut]): [string, Fiche] => [
      `custom/Rochers/rock-stylized-${numero}.glb`,
      {
        // The second argument comes from the key, not from its place in the list: '02' gives 2 and
        // '11' gives 11. This matters because JavaScript lists the key '11' before those with a
        // leading zero, whatever order they are written in. For '02' the expected size is [350,
        // 175, 297.5].
        modele: () => rocher(haut, Number(numero)),
        triangles: 90,
        taille: [2 * haut, haut, 1.7 * haut],
      },
    ]),
  ),
  'custom/Rochers/rochers-mur-01.glb': {
    modele: murRocheux,
    triangles: 250,
    taille: [11.3, 6, 3.8],
  },
  'custom/Rocks-neige-01.glb': { modele: amas, triangles: 200 },
  'custom/Statue-cerf.glb': { modele: statue, triangles: 400 },
  'custom/Tas-de-bois-01.glb': {
    // Width 2.4, depth 1 and the last argument 1.2 return in `taille` as [2.4, 1.2, 1]. Change
    // them in both places, or the entry expects another size than the one it asks for.
    modele: () => tasDeBois({ large: 2.4, rangs: 3, diametre: 0.44, profond: 1, graine: 5 }, 1.2),
    triangles: 200,
    taille: [2.4, 1.2, 1],
  },
  'custom/Tas-de-bois-02.glb': {
    // Same rule as for the first pile: 3, 0.9 and 1 stand both in the call and in `taille`. The
    // other `graine` goes with a pile of other measures, so the two entries share no setting but
    // the depth.
    modele: () => tasDeBois({ large: 3, rangs: 2, diametre: 0.48, profond: 1, graine: 8 }, 0.9),
    triangles: 200,
    taille: [3, 0.9, 1],
  },
  'custom/attention.glb': { modele: attention, triangles: 40, taille: [0.94, 1.5, 0.08] },
  'custom/croix-interdit.glb': { modele: croix, triangles: 40, taille: [1.5, 2.2, 0.24] },
  'custom/drapeau-arrivee.glb': {
    modele: drapeauArrivee,
    triangles: 330,
    matieres: ['pavillon'],
    feuilles: ['pavillon'],
  },
  'custom/guirlandes.glb': { modele: pieces, triangles: 100, matieres: ['crayfish'] },
  'custom/lampe.glb': { modele: lanterne, triangles: 60, taille: [1.18, 1.5, 1.36] },
  'custom/manche-a-air.glb': {
    modele: mancheAir,
    triangles: 150,
    noeuds: ['manche-mat', 'manche-chaussette'],
  },
  ...Object.fromEntries(
    Object.entries(BOSSES).map(([lettre, [long, haut, ecart]]): [string, Fiche] => [
      `custom/pumptrack-${lettre}.glb`,
      {
        // Only `g` has a third number; for the other letters `ecart` is undefined here. The limits
        // follow from the same row: `a` is [42, 2], which gives 4 * 42 + 10 = 178 triangles and a
        // size of [42, 2.1, 20]. For `g` the expected length is its 60, not its spacing of 44.
        modele: () => bosse(long, haut, ecart),
        triangles: 4 * long + 10,
        taille: [long, haut + 0.1, 20],
        porte: true,
      },
    ]),
  ),
  'custom/muret-slides.glb': { modele: muret, triangles: 200, taille: [32, 11.8, 2.4] },
  'custom/rail-01.glb': { modele: rail, triangles: 150, taille: [32, 2.8, 2.8] },
  'custom/rpgpp_lt_bird_house_01.glb': { modele: nichoir, triangles: 80, taille: [0.4, 1.4, 0.4] },
  'custom/rpgpp_lt_hanger_wood_02.glb': { modele: ratelier, triangles: 60 },
  'custom/rpgpp_lt_table_01.glb': { modele: table, triangles: 80, taille: [1.2, 0.48, 0.6] },
  'custom/rpgpp_lt_wood_path_01a.glb': {
    // Both path pieces are held to the same size and the same triangle figure, although their
    // arguments differ. A change to `chemin` must therefore suit the two calls at once.
    modele: () => chemin(5, 71),
    triangles: 60,
    taille: [3.33, 0.1, 0.8],
  },
  'custom/rpgpp_lt_wood_path_01b.glb': {
    // The arguments are one higher than in the entry above, while the expected size stays [3.33,
    // 0.1, 0.8], so either piece can take the other's place on the ground.
    modele: () => chemin(6, 72),
    triangles: 60,
    taille: [3.33, 0.1, 0.8],
  },
  'custom/signe.glb': {
    modele: signe,
    triangles: 90,
    taille: [6, 12.5, 0.6],
    matieres: ['metal', 'panneau'],
    echelle: 0.2,
  },
  'custom/skateboard.glb': { modele: planche, triangles: 60, taille: [0.8, 0.2, 0.22] },
  'custom/tour.glb': { modele: tour, triangles: 250, taille: [5.2, 20, 5.2] },
  'custom/tremplin-bois.glb': {
    modele: tremplinBois,
    triangles: 350,
    taille: [3, 1.65, 5.5],
    matieres: ['tremplin-planches', 'tremplin-charpente'],
    porte: true,
  },
  'custom/tronc.glb': { modele: tronc, triangles: 120, taille: [4, 1.16, 1.16], noeuds: ['tronc'] },
};

/** What stands nowhere yet: an author may place it. */
const A_POSER: Record<string, Fiche> = {
  'custom/Falaise-01.glb': { modele: falaise, triangles: 250, taille: [0, 47.4, 0] },
  'custom/Grand-rocher.glb': { modele: grandRocher, triangles: 200, taille: [0, 10, 0] },
  'custom/Haie.glb': { modele: haie, triangles: 150, taille: [3, 1.36, 0] },
  'custom/Nuage.glb': { modele: nuage, triangles: 450, taille: [0.3, 0.08, 0.17], echelle: 960 },
  'custom/roche.glb': { modele: barre, triangles: 400, taille: [40, 33, 28], echelle: 0.75 },
  ...Object.fromEntries(
    Object.keys(RELIEFS).map((nom, i): [string, Fiche] => [
      `custom/roche-${nom}.glb`,
      { modele: () => relief(nom, 700 + 10 * i), triangles: 600 },
    ]),
  ),
};

/** Drawn height of the animals that all have the same clips. */
const BETES: [string, number, () => Modele][] = [
  ['Cerf', 2.1, cerf],
  ['Biche', 1.5, biche],
  ['Loup', 1.1, loup],
  ['Renard', 1, renard],
  ['Chien', 1.2, chien],
  ['Husky', 1.2, husky],
  ['Lapin', 0.7, lapin],
];

/** What lives on the mountain: people, animals, trees, and the machine that combs the snow. */
const VIVANTS: Record<string, Fiche> = {
  'Aigle.glb': { modele: aigle, triangles: 200, libre: true },
  'Berger-allemand.glb': {
    modele: berger,
    triangles: 900,
    taille: [0, 1.4, 0],
    clips: ['Idle_2', 'Gallop'],
  },
  'Mavine.glb': { modele: mavine, triangles: 2000, matieres: ['habits'], libre: true },
  ...Object.fromEntries(
    [0, 1, 2, 3, 4].map((i): [string, Fiche] => [
      `custom/Arbres-morts/DeadTree_${6 + i}.glb`,
      { modele: () => arbreMort(i), triangles: 250 },
    ]),
  ),
  'custom/Arbuste-neige.glb': { modele: arbuste, triangles: 200 },
  'custom/Rudo.glb': { modele: rudo, triangles: 2000, matieres: ['habits'], libre: true },
  'custom/dameuse.glb': {
    modele: dameuse,
    triangles: 1500,
    taille: [3.42, 3.4, 5.14],
    matieres: ['Lights', 'Lights_0', 'glass-cabine'],
  },
  'custom/hetre.glb': {
    modele: hetre,
    triangles: 130,
    taille: [0.64, 1.29, 0.64],
    echelle: 4.3,
  },
  ...Object.fromEntries(
    BETES.map(([nom, hauteur, modele]): [string, Fiche] => [
      `game/Others/${nom}.glb`,
      { modele, triangles: 900, taille: [0, hauteur, 0], clips: ['Idle', 'Walk', 'Gallop'] },
    ]),
  ),
  'game/Others/Herbe-blanche.glb': { modele: herbe, triangles: 45, matieres: ['herbe'] },
};

/** Every model by its path below `assets/models/`, with what its file must measure. */
export const MODELES: Record<string, Fiche> = {
  'Tobrik-echarpe.glb': { modele: lugeur, triangles: 2500, matieres: GARDE_ROBE, libre: true },
  'custom/luge-v2.glb': { modele: luge, triangles: 700, taille: [1, 0.31, 0.51], echelle: 1.3 },
  'game/trees/sapin.glb': {
    modele: sapin,
    triangles: 115,
    taille: [0.64, 1.29, 0.64],
    echelle: 4.3,
  },
  'custom/arche-depart.glb': {
    modele: arche,
    triangles: 500,
    taille: [0.03, 0.13, 0.23],
    echelle: 79.5,
  },
  'custom/Chalets/Chalet-02.glb': { modele: chalet02, triangles: 1300, taille: [9.4, 7.9, 11.2] },
  ...DECOR,
  ...A_POSER,
  ...VIVANTS,
};

/**
 * Stays empty: this module names no file that it reads, since its models come out of imported
 * functions.
 */
export const entrees: string[] = [];
/**
 * Computed when the module loads, without running a generator, so a new entry in a table is enough
 * to announce its file. 'custom/tour.glb' becomes 'en-ligne/assets/models/custom/tour.glb'. The
 * tables are merged by spreading: a path that stands in two of them appears once, with the entry
 * of the later table.
 */
export const sorties = Object.keys(MODELES).map((chemin) => `${DOSSIER}/${chemin}`);

/** Writes all files. Fails when one of them would be misread by the game. */
export async function fabrique(ecris: Ecris): Promise<void> {
  // Collects the faults of all models, so that one run reports them together instead of stopping
  // at the first. An exception thrown by a generator or by `ecrisGlb` is not collected; it ends
  // the run at once, and the models after it are not built.
  const fautes: string[] = [];
  // Taking `modele` out leaves `attente` as a new object with the remaining fields; the entry in
  // the table is not changed. Files are handled in the order in which the keys were merged.
  for (const [chemin, { modele, ...attente }] of Object.entries(MODELES)) {
    // The shape is built here and turned into bytes before the next one starts, because the
    // `await` stands inside the loop. No two models are in the making at the same time.
    const octets = await ecrisGlb(modele());
    // The check reads the bytes that will be written, not the model in memory, so it also covers
    // what `ecrisGlb` does to it. Each message gets its path in front, since messages of many
    // files end up in one list; an empty result adds nothing.
    fautes.push(...controle(octets, attente).map((f) => `${chemin} : ${f}`));
    // Stands after the check but does not depend on it: a model with faults is handed to `ecris`
    // too, and can be opened to see what is wrong with it.
    ecris(`${DOSSIER}/${chemin}`, octets);
  }
  // Comes after the loop, so every model has been through `ecris` by then. The error rejects the
  // promise and lists one fault a line; with an empty list the promise simply resolves.
  if (fautes.length) throw new Error(`Modèles à corriger :\n${fautes.join('\n')}`);
}
