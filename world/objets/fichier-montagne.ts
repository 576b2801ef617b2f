// The mountain's edit file: its name, the records that it holds, and what became of old types.
import { wX, wZ } from '../../commun/coordonnees';
import { muet } from '../../commun/muet';
import { editObjects, type objetPose, type recObjet } from '../../etat/etat-objets';
import { surTerre } from '../../terrain/dessin/maillage-terrain';
import { litStocke } from '../../terrain/hauteurs/stocke';
import { rochersMigre } from '../../terrain/rochers/rochers-pack';

/** The one mountain of the game, under `edits/`. */
export const MAP_FILE = 'Vuriziv-id-ozoz-A2.json';

/** Store key of the placed objects that the last edit left on this machine. */
const CLE_LOCALE = 'crivane.montagne.edit';

const _EDIT_TYPES_MIGRES: Record<string, string> = { kicker: 'glb:Kicker.glb' };

const NOMBRES = ['s', 'r', 'k', 'p', 'l'] as const;

/**
 * The usable records of a list that comes from outside: a type, a place on the ground and finite
 * numbers. One
 * bad number in a scene graph spoils every box and ray that meets it.
 */
export function objetsLus(liste: unknown): objetPose[] {
  if (!Array.isArray(liste)) return [];
  return liste.filter((o: objetPose | null): o is objetPose => {
    if (typeof o?.t !== 'string' || !Number.isFinite(o.u) || !Number.isFinite(o.v)) return false;
    if (!surTerre(wX(o.u), wZ(o.v))) return false;
    return NOMBRES.every((cle) => o[cle] === undefined || Number.isFinite(o[cle]));
  });
}

function migre(objet: objetPose): objetPose {
  if (/^glb:tremplin\.glb$/i.test(objet.t)) {
    // The old ski jump rose along another axis and stood buried.
    return { ...objet, t: 'glb:tremplin-bois.glb', r: (objet.r ?? 0) + Math.PI / 2, k: 0 };
  }
  return { ...objet, t: _EDIT_TYPES_MIGRES[objet.t] ?? objet.t };
}

/** The same objects in current types. Call it before any model is asked for. */
export function edMigreTypes(objets: objetPose[]): objetPose[] {
  const actuels = objets.map(migre);
  rochersMigre(actuels);
  return actuels;
}

function arrondi(x: number, decimales: number): number {
  const f = 10 ** decimales;
  return (Math.sign(x) * Math.round(Math.abs(x) * f)) / f || 0;
}

function enregistrement(rec: recObjet, place: number, reste: number): objetPose {
  return {
    t: rec.type,
    u: arrondi(rec.u, place),
    v: arrondi(rec.v, place),
    s: arrondi(rec.scale, reste),
    r: arrondi(rec.rotY, reste),
    ...(rec.sink && { k: arrondi(rec.sink, reste) }),
    ...(rec.tilt && { p: arrondi(rec.tilt, reste) }),
    ...(rec.roll && { l: arrondi(rec.roll, reste) }),
    ...(rec.secteur && { secteur: rec.secteur }),
  };
}

/** The record under which a live object is kept on this machine: 5 cm are enough for a copy. */
export function edObjRec(rec: recObjet): objetPose {
  return enregistrement(rec, 5, 3);
}

/** The same as the mountain's file holds it, to the millimetre. */
export function objetExact(rec: recObjet): objetPose {
  return enregistrement(rec, 7, 7);
}

/** Keeps all placed objects on this machine. */
export function saveEditorObjects(): void {
  try {
    localStorage.setItem(CLE_LOCALE, JSON.stringify(editObjects.map(edObjRec)));
  } catch (e) {
    muet(e, 'objets:copie locale');
  }
}

/** What `saveEditorObjects` kept; anything unreadable is an empty list. */
export function objetsLocaux(): objetPose[] {
  return objetsLus(litStocke(CLE_LOCALE));
}
