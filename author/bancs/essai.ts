// Rides for a trial: a bench plays real steps, and afterwards the player's game is there again.
import { worldMeters } from '../../commun/coordonnees';
import { essai, etatsDuPas } from '../../commun/essai';
import { chronoRearme, etatDescente } from '../../etat/etat-descente';
import { etatLuge, lugeEcrite } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { courseAbandonne } from '../../modes/courses/course-etat';
import { airLog } from '../../ride/figures/chaine-tricks';
import { lugePosee } from '../../ride/glisse/remise-luge';
import { type Commandes, champs, FONCTION, oui, prend, requis } from '../prend';

type Remet = () => void;
type Champs = Record<string, unknown>;

function simple(v: unknown): v is object {
  if (typeof v !== 'object' || v === null) return false;
  return Array.isArray(v) || v instanceof Set || Object.getPrototypeOf(v) === Object.prototype;
}

function copie(o: object): object {
  if (o instanceof Set) return new Set(o);
  return Array.isArray(o) ? o.slice() : { ...o };
}

function remet(o: object, avant: object): void {
  if (o instanceof Set) {
    o.clear();
    for (const v of avant as Set<unknown>) o.add(v);
    return;
  }
  const champs = o as Champs;
  if (Array.isArray(o)) o.length = (avant as unknown[]).length;
  else for (const cle of Object.keys(o)) if (!(cle in avant)) delete champs[cle];
  // What hasn't changed isn't written: some of it may be read only.
  for (const [cle, v] of Object.entries(avant)) if (!Object.is(champs[cle], v)) champs[cle] = v;
}

/**
 * Keeps what a record holds, plain records, lists and sets in it included; the answer puts it back.
 * Other objects in it (meshes, vectors) are kept as they are, not what they hold.
 */
export function photo(o: object): Remet {
  const vus = new Map<object, object>();
  const prend = (x: object): void => {
    if (vus.has(x)) return;
    const avant = copie(x);
    vus.set(x, avant);
    if (!(x instanceof Set)) for (const v of Object.values(avant)) if (simple(v)) prend(v);
  };
  prend(o);
  return () => {
    for (const [x, avant] of vus) remet(x, avant);
  };
}

/** Where the displayed rider and the camera stand. */
function places(): object[] {
  const { rider, camera } = etatVue;
  return [rider, camera].flatMap((o) => [o.position, o.quaternion, o.rotation]);
}

/** The store takes nothing until the answer is called. */
function fermeMagasin(): Remet {
  if (typeof Storage === 'undefined') return () => {};
  const { setItem, removeItem } = Storage.prototype;
  Object.assign(Storage.prototype, { setItem() {}, removeItem() {} });
  return () => void Object.assign(Storage.prototype, { setItem, removeItem });
}

/**
 * For trials: the sled rides from u, v at the speed `s`, as a sled does that left long ago, so that
 * it may take off at once.
 */
export function lance(u: number, v: number, cap: number, s: number): void {
  lugePosee(u, v, cap);
  Object.assign(lugeEcrite, { started: true, moving: true, tRun: 1, s });
}

/** A shorter ride says nothing. */
export const UTILE_M = 20;

/** Within a trial: warns when `fait` has hardly moved the sled. */
export function roule<T>(fait: () => T): T {
  const { rx, rz } = etatLuge;
  const resultat = fait();
  if (Math.hypot(etatLuge.rx - rx, etatLuge.rz - rz) * worldMeters < UTILE_M) {
    console.warn(
      `⚠️ la luge a fait moins de ${UTILE_M} m : ces chiffres ne valent rien — __M.tp(u, v) la pose ailleurs`,
    );
  }
  return resultat;
}

/** What a ride has earned the player. */
function gagne() {
  const { score, scoreRecord, scoreRecordDebut, pumpStreak } = etatLuge;
  return { score, scoreRecord, scoreRecordDebut, pumpStreak };
}

/** The sled goes on from where the trial ended. It has crossed no line on its way there. */
function poursuit(avant: ReturnType<typeof gagne>): void {
  Object.assign(lugeEcrite, avant, { volGache: etatLuge.airborne });
  etatVue.ipHas = etatVue.camInit = false;
  etatDescente.chrPrevOk = false;
  etatDescente.crPrev = null;
  if (!etatDescente.chrono && etatDescente.crEnCours < 0) return;
  chronoRearme();
  courseAbandonne();
}

/**
 * Lets `fait` play real steps, then puts the player's game back, also when it throws. Nothing is
 * paid, asked, written, heard or knocked over meanwhile. All of it happens within the call: what
 * `fait` leaves for later is no trial any more.
 *
 * `reste`: the sled stays where it ended, and the run under way goes on untimed.
 */
export function essaie<T>(fait: () => T, { reste = false }: { reste?: boolean } = {}): T {
  const { enCours } = essai;
  const avant = gagne();
  const remetVol = [etatLuge, airLog].map(photo);
  const autres = etatsDuPas.filter((o) => o !== etatLuge);
  const remets = [...[...autres, ...places()].map(photo), fermeMagasin()];
  essai.enCours = true;
  let fini = false;
  try {
    const resultat = fait();
    fini = true;
    return resultat;
  } finally {
    for (const f of remets) f();
    etatVue.camera.updateMatrixWorld();
    if (fini && reste) poursuit(avant);
    else for (const f of remetVol) f();
    essai.enCours = enCours;
  }
}

export const commandes = {
  essaie: prend([requis(FONCTION), champs({ reste: oui })], essaie),
} satisfies Commandes;
