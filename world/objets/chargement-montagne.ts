// Puts all placed objects on the mountain, then calls what needs the whole of them. The order
// counts: types are brought up to date before models are asked for, models stand before the ground
// is levelled under them, and everything is seated again on that ground.
import { enCarte } from '../../commun/coordonnees';
import { muet } from '../../commun/muet';
import { souffle } from '../../commun/souffle';
import { etatJeu } from '../../etat/etat-jeu';
import { editObjects, type objetPose, type recObjet } from '../../etat/etat-objets';
import { lumieresPerimees } from '../../render/lampes/eclairage';
import { ombresPoseesMaj } from '../../render/ombres/ombres-casteurs';
import { buildKickerList } from '../../ride/appuis/tremplins-poses';
import { buildObstacleGrid } from '../../ride/chocs/obstacles';
import { estTronc } from '../../ride/chocs/troncs';
import { preloadNatureModels } from '../../ride/modeles/models';
import { rebuildTerrain } from '../../terrain/dessin/geometrie-terrain';
import { computeHousePads } from '../../terrain/hauteurs/socles';
import { PLATS_ACTIFS } from '../../terrain/objets/plats';
import { estBarreRocheuse } from '../../terrain/rochers/barres-rocheuses';
import { estReliefNaturel } from '../../terrain/rochers/relief-naturel';
import { decorSuit } from '../decor/decor-paliers';
import { decorRegroupeBascule } from '../decor/decor-regroupe';
import { reseatSummitDecor } from '../decor/decor-sommet';
import { poseVillagePines } from '../decor/sapins-village';
import { batirCroix } from '../mobilier/croix-interdit';
import { batirGuirlandes } from '../mobilier/guirlandes';
import { lumieresPosees } from '../mobilier/lumieres-posees';
import { batirBois, batirCheminees, batirChiens } from '../vie/vie-chalets';
import { edPlaceRec } from './assise-objets';
import { hautDecor, lisRochers, rochersPortent } from './dessus-rochers';
import { edMigreTypes, objetsLocaux } from './fichier-montagne';
import { edLoadCustom } from './modeles-custom';
import { contactsPoses } from './objets-contacts';
import { edDeleteRec, spawnEditorObject } from './objets-poses';
import { litMontagne } from './objets-precharges';
import { fichiersDuType } from './objets-types';
import { ombragePoses } from './ombres-lointaines';
import { sapinsEnImage } from './sapins-lointains';
import { chargeTailles } from './tailles-modeles';
import { habilleTremplins } from './tremplins-neige';

type Etape = [nom: string, fait: () => unknown];

/** Each step in its own guard: one that fails is reported and the others go on. */
function deroule(etapes: Etape[]): void {
  for (const [nom, fait] of etapes) {
    try {
      fait();
    } catch (e) {
      muet(e, `montagne:${nom}`);
    }
  }
}

/** The same in pieces, while the page lives on. */
async function derouleEnPaix(etapes: Etape[]): Promise<void> {
  for (const etape of etapes) {
    deroule([etape]);
    await souffle();
  }
}

/** Rocks that are part of the mountain raise or cut the ground around them. */
function faitLeSol({ type }: recObjet): boolean {
  return estBarreRocheuse(type) || estReliefNaturel(type);
}

/** How the rocks stood for which the ground was last shaped. */
let solFait = '';

function solPerime(): boolean {
  return PLATS_ACTIFS || solFait !== rochersDuSol();
}

const rochersDuSol = (): string =>
  editObjects
    .filter(faitLeSol)
    .map(({ type, u, v, scale, rotY, sink }) => [type, u, v, scale, rotY, sink])
    .join(';');

function faitSol(): void {
  if (!solPerime()) return;
  solFait = rochersDuSol();
  rebuildTerrain();
}

/** Level ground under buildings, then everything seated anew on it. */
const ASSISE: Etape[] = [
  ['socles', computeHousePads],
  ['terrain', faitSol],
  ['sommet', reseatSummitDecor],
  ['assise', () => deroule(editObjects.map((rec) => ['assise', () => edPlaceRec(rec)]))],
];

/** What stands on a rock of the mountain follows it. */
function surRochers(): void {
  if (!rochersPortent()) return;
  lisRochers();
  for (const rec of editObjects) if (rec.type === 'tree' || estTronc(rec.type)) edPlaceRec(rec);
}

/** What needs every object in its last place; lots come last, because they freeze what they take. */
const SUITE: Etape[] = [
  ['contacts', contactsPoses],
  ['obstacles', buildObstacleGrid],
  ['tremplins', buildKickerList],
  ['neige des tremplins', habilleTremplins],
  ['cheminees', batirCheminees],
  ['bois', batirBois],
  ['chiens', batirChiens],
  ['ombres', () => ombresPoseesMaj(editObjects.map(({ root }) => root))],
  ['lots', () => decorRegroupeBascule()],
  ['sapins lointains', sapinsEnImage],
  // While the game loads, what comes later would lay them out again.
  ['lumières', () => (etatJeu.ready ? lumieresPosees() : lumieresPerimees())],
];

/**
 * What lies under placed objects, hangs on them or warns of them, once woods and houses have made room
 * for each other.
 */
const ENTOUR: Etape[] = [
  ['ombres lointaines', ombragePoses],
  ['croix', batirCroix],
  ['guirlandes', batirGuirlandes],
];

/** Loads the models of a list, then places its objects; an object without a model is left out. */
async function place(objets: objetPose[]): Promise<void> {
  const fichiers = new Set(objets.flatMap(({ t }) => fichiersDuType(t)));
  await Promise.all([...[...fichiers].map(edLoadCustom), preloadNatureModels()]);
  await derouleEnPaix(objets.map((o) => [`pose ${o.t}`, () => spawnEditorObject(o)]));
}

/** All of it, in order. Seeded decor must be asked where it stands before anything moves. */
function installation(assise = true): Etape[] {
  const suit = rochersPortent() ? decorSuit((x, z) => hautDecor(enCarte(x), enCarte(z))) : () => {};
  return [...(assise ? ASSISE : []), ['rochers', surRochers], ['décor semé', suit], ...SUITE];
}

/** To be called when an author has moved, added or removed objects. */
export function objetsChanges(): void {
  deroule([...installation(solPerime()), ...ENTOUR]);
}

const installe = (): Promise<void> => derouleEnPaix(installation());

let arrivee = (): void => {};
/** Settled once the mountain's own objects stand, or can't be had. */
const posee = new Promise<void>((suite) => {
  arrivee = suite;
});

/** Places the objects of an edit file. Never fails: what can't be placed is reported and left out. */
export async function loadMountainFile(nom: string): Promise<void> {
  deroule([['lots', () => decorRegroupeBascule(false)]]);
  deroule([...editObjects].map((rec) => ['retrait', () => edDeleteRec(rec)]));
  if (nom) {
    try {
      const [objets] = await Promise.all([litMontagne(nom), chargeTailles()]);
      await place(objets);
    } catch (e) {
      console.warn('chargement montagne échec', nom, e);
    }
  }
  await installe();
  arrivee();
}

/**
 * Once the woods are seeded: fills the room between them and the houses. Objects kept on this machine
 * are a copy of the whole mountain, so they stand only where its file placed nothing. Never fails.
 */
export async function loadEditorObjects(): Promise<void> {
  await posee;
  const objets = editObjects.length ? [] : edMigreTypes(objetsLocaux());
  if (objets.length) {
    await place(objets);
    await installe();
  }
  await derouleEnPaix([
    ['sapins du village', poseVillagePines],
    ['sapins lointains', sapinsEnImage],
    ['obstacles', buildObstacleGrid],
    ...ENTOUR,
  ]);
}
