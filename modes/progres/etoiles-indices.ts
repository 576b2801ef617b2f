// What the player is told of a star that he hasn't found: its riddle, or slope, height and landmark
// as one sees them there. Ask when the text is to be shown: markers and forests come late.
import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { placedObjs } from '../../etat/etat-objets';
import { featuresAt } from '../../terrain/formes/terrain-features';
import { angleProche, POST_AXES, POST_NOMS } from '../../terrain/formes/versants';
import { zoneNommeeEn } from '../../world/decor/forets-posees';
import { pisteProche } from '../../world/mobilier/balises';
import { iceMesure } from '../../world/neige/glace';

export interface PlaceEtoile {
  u: number;
  v: number;
  /** Riddle; without one the game describes the place. */
  txt?: string;
}

/** Within this angle of its axis a star is on that slope, else between two. */
const _IND_ECART = 0.39;
/** Metres within which a marker, and an object, are landmarks. */
const _IND_PISTE_M = 130;
const _IND_OBJ_M = 140;

/** Metres to a named forest, and how one says it. */
const ZONES: [metres: number, ou: string][] = [
  [40, 'dans la '],
  [120, 'en bordure de la '],
  [250, 'non loin de la '],
];

const HAUTEURS: [r: number, ou: string][] = [
  [0.3, 'juste sous le sommet'],
  [0.5, 'dans le haut de la descente'],
  [0.7, 'à mi-hauteur'],
  [0.86, 'dans le bas de la descente'],
  [Number.POSITIVE_INFINITY, 'tout près du pied'],
];

const OBJETS: [type: RegExp, ou: string][] = [
  [/campfire|feu/i, 'près d’un feu de camp'],
  [/Direction-/i, 'près d’un panneau de direction'],
  [/Batiment|shed_wood|well_01|wagon|Niche|Tableau/i, 'aux abords des maisons'],
  [/lamp/i, 'sous un lampadaire'],
  [/haie/i, 'le long d’une haie'],
  [/Tas-de-bois|log_wood/i, 'près d’un tas de bois'],
  [/Banc/i, 'près d’un banc'],
  [/rock|Rochers|stones/i, 'près d’un gros rocher'],
  [/tree|sapin/i, 'près d’un bosquet'],
];

export function chasseVersant(u: number, v: number): string {
  const cap = Math.atan2(v - 0.5, u - 0.5);
  const ecart = (i: number): number => Math.abs(angleProche(cap - POST_AXES[i]));
  const [a, b] = POST_NOMS.map((_, i) => i).sort((i, j) => ecart(i) - ecart(j));
  return ecart(a) < _IND_ECART
    ? `sur le versant de ${POST_NOMS[a]}`
    : `entre ${POST_NOMS[a]} et ${POST_NOMS[b]}`;
}

export function chasseHauteur(u: number, v: number): string {
  const r = 2 * Math.hypot(u - 0.5, v - 0.5);
  return HAUTEURS.find(([limite]) => r < limite)![1];
}

function _chasseZoneNommee(u: number, v: number): string | undefined {
  const zone = zoneNommeeEn(u, v);
  const ou = zone && ZONES.find(([metres]) => zone.d <= metres)?.[1];
  return ou ? ou + zone.nom : undefined;
}

function _chassePisteProche(u: number, v: number): string | undefined {
  const piste = pisteProche(wX(u), wZ(v), _IND_PISTE_M);
  return piste ? `au bord de ${piste.dit}, vers la balise n°${piste.num}` : undefined;
}

function _chasseObjetProche(u: number, v: number): string | undefined {
  const proches = placedObjs
    .map(({ t, ...o }) => ({ t, d: Math.hypot(o.u - u, o.v - v) * worldMeters }))
    .filter(({ d }) => d < _IND_OBJ_M)
    .sort((a, b) => a.d - b.d);
  for (const { t } of proches) {
    const connu = OBJETS.find(([type]) => type.test(t));
    if (connu) return connu[1];
  }
}

/** The landmark that tells most. */
export function chasseRepere(u: number, v: number): string {
  const repere = _chasseZoneNommee(u, v) ?? _chassePisteProche(u, v) ?? _chasseObjetProche(u, v);
  if (repere) return repere;
  if (iceMesure(u, v, 90).roc > 0.05) return 'au pied d’une barre rocheuse';
  return featuresAt(u, v) > 0.5 ? 'au milieu des bosses' : 'en terrain découvert';
}

/** Hint of the star at this place, with the forest that it stands by. */
export function indiceDe({ u, v, txt }: PlaceEtoile): string {
  if (!txt) {
    const lieu = `${chasseVersant(u, v)}, ${chasseHauteur(u, v)}, ${chasseRepere(u, v)}.`;
    return lieu[0].toUpperCase() + lieu.slice(1);
  }
  const zone = _chasseZoneNommee(u, v);
  if (!zone || txt.includes(zone.slice(zone.indexOf('la ') + 3))) return txt;
  return `${txt.replace(/\.$/, '')}, ${zone}.`;
}
