// The board of lights and effects (💡): what is still being judged by eye. What an author finds is kept
// for his next start; a player's window never reads it.
import { audioJeuRegle, reglages as vent } from '../audio/vent-nuit';
import { muet } from '../commun/muet';
import { prefGet, prefSet } from '../commun/preferences';
import { gerbe3 } from '../effects/gerbe/gerbe-jeu';
import { G3 } from '../effects/gerbe/gerbe-reglages';
import { MB, mottesBlancheur } from '../effects/gerbe/mottes-blocs';
import { modelePanacheRegle } from '../effects/gerbe/panache-modele';
import { reglages as chute } from '../effects/particules/chute-neige';
import { finChargement } from '../etat/etat-jeu';
import { reglages as fantomes } from '../modes/courses/fantomes';
import { reglages as brume, bvU, setBrumeVallee } from '../render/ciel/brume-vallee';
import { ocuEtat } from '../render/ombres-cuites/ombres-carte';
import { otEtat, reglages as tuiles } from '../render/ombres-cuites/ombres-tuiles';
import { reglages as contours, contoursColoresRegle } from '../render/scene/contours-colores';
import { reglages as vue } from '../render/scene/scene';
import { flinchRessort, reglagesChoc } from '../ride/lugeur/lugeur-pose';
import { MODE_REPERES, reperesBascule } from '../ui/carte/reperes-jeu';
import { reglages as sapins, setSapins } from '../world/decor/sapins-registre';
import {
  effetsNeigeRegle,
  reglages as rim,
  rnU,
  setRimNeige,
} from '../world/hors-jeu/effets-neige';
import { boutonPanneau } from './outils-hud';
import { ajoute, type Coche, type Curseur, coche, creePanneau, curseur, titre } from './panneau';
import { compteurFps } from './reglages-rapides';

/** Settings without `garde` are forgotten with the page. */
type Garde = { garde?: boolean };
type Controle = (Coche | Curseur) & Garde;
/**
 * In the unit that the slider shows: percent for a share, centimetres for a clod, not the value
 * that the settings hold.
 */
type Bornes = [min: number, max: number, pas: number];

/**
 * Bounds are what sets a slider apart from a checkbox, so a checkbox must not be given a `min`.
 */
const estCurseur = (c: Controle): c is Curseur & Garde => 'min' in c;

/**
 * Every slider made here is kept for the next start, and so are those of `part`, `jet`, `compte`
 * and `motte`, which build on it.
 */
function nombre(
  id: string,
  texte: string,
  [min, max, pas]: Bornes,
  unite: string,
  lis: () => number,
  regle: (v: number) => void,
): Curseur & Garde {
  return { id, texte, min, max, pas, unite, lis, regle, garde: true };
}

/** A share, shown in percent. */
const part = (
  id: string,
  texte: string,
  bornes: Bornes,
  lis: () => number,
  regle: (v: number) => void,
): Curseur & Garde =>
  nombre(
    id,
    texte,
    bornes,
    ' %',
    () => 100 * lis(),
    (v) => regle(v / 100),
  );

/**
 * Names of those settings in `G3` that hold a number. The others map to `never` and drop out of
 * the union, so a wrong key in the table fails to compile.
 */
type Nombres = {
  [K in keyof typeof G3]: (typeof G3)[K] extends number ? K : never;
}[keyof typeof G3];

/** A share among the settings of thrown snow, never below `moins`. */
const jet = (id: string, texte: string, bornes: Bornes, cle: Nombres, moins = 0): Controle =>
  part(
    id,
    texte,
    bornes,
    () => G3[cle],
    (v) => {
      // `v` has already been divided by 100. The floor matters for stored values, which don't pass
      // through the slider's bounds: a stored 0 with a floor of 0.05 gives 0.05, not a size of
      // nothing.
      G3[cle] = Math.max(moins, v);
    },
  );

/** The same in its own unit. */
const compte = (id: string, texte: string, bornes: Bornes, cle: Nombres, unite = ''): Controle =>
  nombre(
    id,
    texte,
    bornes,
    unite,
    () => G3[cle],
    (v) => {
      // Taken over as it is, without conversion or floor.
      G3[cle] = v;
    },
  );

/**
 * Kept by default; the last argument is false for choices that are to end with the page.
 */
const choix = (
  id: string,
  texte: string,
  lis: () => boolean,
  regle: (on: boolean) => void,
  garde = true,
): Coche & Garde => ({ id, texte, lis, regle, garde });

/**
 * Reads and writes the flag in the settings object itself and tells nobody. It fits flags that
 * their module looks up while running; where a change needs work done, `choix` takes a setter
 * instead.
 */
const drapeau = <K extends string>(
  id: string,
  texte: string,
  r: Record<K, boolean>,
  cle: K,
  garde = true,
): Controle =>
  choix(
    id,
    texte,
    () => r[cle],
    (on) => {
      r[cle] = on;
    },
    garde,
  );

/** Nothing follows it any more: the box unticks itself. */
const eteinte = (id: string, texte: string): Controle =>
  choix(
    id,
    texte,
    () => false,
    () => {},
  );

/** Smallest and largest clod push one another. */
const motte = (id: string, texte: string, bornes: Bornes, cle: 'MB_TMIN' | 'MB_TMAX'): Controle =>
  nombre(
    id,
    texte,
    bornes,
    ' cm',
    () => 100 * G3[cle],
    (v) => {
      // At least 2 cm. If the two sizes have crossed, both take the value just set, so the slider
      // in hand wins: with a largest of 20 cm, a smallest of 30 gives 30 for both.
      G3[cle] = Math.max(0.02, v / 100);
      if (G3.MB_TMIN > G3.MB_TMAX) G3.MB_TMIN = G3.MB_TMAX = G3[cle];
    },
  );

/**
 * Written in two places: `G3.OP` is what a spray built later starts from, `op` is what the present
 * one uses. Before the spray is built there is only the first.
 */
function opaciteGerbe(v: number): void {
  G3.OP = v;
  const gerbe = gerbe3();
  if (gerbe) gerbe.op = v;
}

function forceLisere(v: number): void {
  rim.RN_STR = v;
  // Passing the switch's own state applies the new strength without turning the rim on or off.
  setRimNeige(rim.ENABLE_RIM_NEIGE);
}

function densiteBrume(v: number): void {
  brume.BV_MAX = v;
  // While the mist is off, this stores the density and leaves the mist unseen; turning it on then
  // finds the new value.
  setBrumeVallee(brume.ENABLE_BRUME_VALLEE);
}

/**
 * Named because `setupEditor` looks for this very title to place the row of the baked shadows
 * under it.
 */
const DECOR = '🎨 Ambiance & décor';

/** Sections in their order; a text is a title. */
// biome-ignore format: a table, one control a line.
export const CONTROLES: (string | Controle)[] = [
  '🛷 Traces dans la neige',
  '🆕 Nouveautés à essayer (toutes en OFF)',
  DECOR,
  eteinte('lpCamVitesse', '🎥 La caméra recule et colle avec la vitesse'),
  choix('lpFlinchRessort', '💥 Le lugeur encaisse et rebondit (au lieu de revenir droit)', () => reglagesChoc.ENABLE_FLINCH_RESSORT, flinchRessort),
  choix('lpNuitVivante', '🌙 Les bruits de la nuit ont une distance', () => vent.ENABLE_NUIT_VIVANTE, (on) => audioJeuRegle({ ENABLE_NUIT_VIVANTE: on })),
  drapeau('lpNeigeVar', '❄️ La chute de neige respire (averses)', chute, 'ENABLE_NEIGE_VARIABLE'),
  '🖍️ Essais graphiques',
  choix('lpModelePanache', '❄️ Volume intérieur des panaches', () => modelePanacheRegle().actif, (actif) => modelePanacheRegle({ actif })),
  part('lpModelePanacheForce', '🌙 Force du modelé', [0, 100, 2], () => modelePanacheRegle().intensite, (intensite) => modelePanacheRegle({ intensite })),
  choix('lpContoursColores', '🛷 Contours prune fins', () => contours.ENABLE_CONTOURS_COLORES, (actif) => contoursColoresRegle({ actif })),
  nombre('lpContoursEpaisseur', '✏️ Épaisseur du trait', [0.3, 3, 0.1], ' px', () => contours.CONTOURS_COLORES_EPAISSEUR, (epaisseur) => contoursColoresRegle({ epaisseur })),
  part('lpContoursIntensite', '🎨 Intensité du trait', [0, 100, 2], () => contours.CONTOURS_COLORES_INTENSITE, (intensite) => contoursColoresRegle({ intensite })),
  '❄️ La gerbe',
  compte('lpG3Rate', '❄️ Débit (flocons / seconde)', [400, 5000, 100], 'RATE'),
  part('lpG3Op', '🫥 Opacité de la gerbe', [2, 60, 1], () => G3.OP, opaciteGerbe),
  jet('lpG3Size', '📏 Taille des bouffées', [30, 250, 5], 'SIZE_MUL', 0.05),
  jet('lpG3Haut', '⬆️ Hauteur du jet', [40, 160, 5], 'PHI_MUL', 0.05),
  jet('lpG3Etale', '↔️ Étalement dans le virage', [50, 500, 10], 'ETALE_EXAG'),
  jet('lpG3Carry', '🛷 Emport par la luge', [0, 100, 2], 'CARRY'),
  jet('lpG3Vie', '⏱️ Durée du panache', [30, 250, 5], 'VIE_MUL', 0.05),
  jet('lpG3Chute', '⏬ Vitesse de retombée', [40, 250, 5], 'CHUTE_MUL', 0.05),
  jet('lpG3Mot', '🧱 Part de morceaux', [0, 60, 1], 'MOTTE'),
  '☁️ Le nuage de poudre (flocons très légers)',
  jet('lpNuPart', '☁️ Quantité (part du jet)', [0, 60, 1], 'NU_PART'),
  jet('lpNuOp', '🫥 Opacité du nuage', [0, 250, 5], 'NU_OP'),
  jet('lpNuVol', '🫧 Volume (taille des bouffées)', [20, 400, 10], 'NU_VOL', 0.05),
  compte('lpNuDist', '📏 Distance (longueur de la traîne)', [5, 150, 5], 'NU_DIST', ' m'),
  '🧱 Les mottes',
  compte('lpMotDebit', '🧱 Débit (mottes / seconde)', [0, 300, 5], 'MB_DEBIT'),
  motte('lpMotTMin', '📏 Taille mini (cm)', [4, 40, 1], 'MB_TMIN'),
  motte('lpMotTMax', '📏 Taille maxi (cm)', [8, 90, 1], 'MB_TMAX'),
  part('lpMotBlanc', '⚪ Blancheur des mottes', [0, 120, 5], () => MB.EMISSIF, mottesBlancheur),
  '🏔️ Ambiance de montagne',
  choix('lpRimNeige', '✨ Liseré translucide sur les arêtes de neige', () => rim.ENABLE_RIM_NEIGE, setRimNeige),
  part('lpRimStr', '✨ Force du liseré', [0, 150, 5], () => rim.RN_STR, forceLisere),
  part('lpRimArete', '✨ Réservé aux arêtes', [0, 100, 5], () => rnU.arete.value, (rimArete) => effetsNeigeRegle({ rimArete })),
  choix('lpBrumeVal', '🌫️ Brume violacée dans les vallées', () => brume.ENABLE_BRUME_VALLEE, setBrumeVallee),
  part('lpBvMax', '🌫️ Densité de la brume', [0, 80, 2], () => brume.BV_MAX, densiteBrume),
  nombre('lpBvHaut', "🌫️ La brume monte jusqu'a (m)", [40, 600, 10], ' m', () => bvU.haut.value, (brumeHaut) => effetsNeigeRegle({ brumeHaut })),
  '🏁 Course & repères',
  drapeau('lpLigneRecord', '🏁 La ligne du record posée devant', fantomes, 'ENABLE_LIGNE_RECORD'),
  drapeau('lpEcartChrono', '⏱️ L’écart au record sous le chrono', fantomes, 'ENABLE_ECART_CHRONO'),
  choix('lpReperes', '🔤 Repères — carreaux nommés (touche N)', () => MODE_REPERES, reperesBascule, false),
  '✨ Effets écran',
  drapeau('lpSpeedWind', "🌬️ Vent de vitesse (le sifflement monte avec l'allure)", vent, 'ENABLE_SPEED_WIND', false),
  '🚀 Performances (rendu allégé = + de FPS)',
  choix('lpFpsHud', '📊 Compteur FPS', () => vue.ENABLE_FPS_HUD, compteurFps, false),
  choix('lpSapinsTest', '🌲 Cacher les sapins (essai)', () => !sapins.ENABLE_SAPINS, (on) => setSapins(!on), false),
  eteinte('lpFarSled', '🛷 Un autre lugeur au loin'),
];

/**
 * Gives a new array, so that `lumieresRestaure` can sort it in place without disturbing the order
 * of the panel.
 */
const controles = (): Controle[] => CONTROLES.filter((c) => typeof c !== 'string');

/** Sets what the author had found: numbers first, so that a switch finds its strength. */
export function lumieresRestaure(): void {
  // A slider counts 1 and a checkbox 0, and the larger comes first. The sort is stable, so each
  // kind keeps its order in the table, which decides between the two clod sizes.
  for (const c of controles().sort((a, b) => +estCurseur(b) - +estCurseur(a))) {
    const v = c.garde ? prefGet(c.id) : undefined;
    // Compared with `undefined`, because a stored `false` or 0 is a choice as well and must be
    // applied.
    if (v === undefined) continue;
    // One setting that fails is noted under its id, and the others are still restored.
    try {
      // Calls the plain control and not the one from `retient`, so restoring writes nothing back.
      // The number is in the unit shown, as it was stored: 40 for a share of 0.4.
      if (estCurseur(c)) c.regle(Number(v));
      else c.regle(!!v);
    } catch (e) {
      muet(e, `lumieres:${c.id}`);
    }
  }
}

/** The same control, which keeps what its author chooses. */
function retient<C extends Controle>(c: C): C {
  if (!c.garde) return c;
  // A copy: the control in the table stays free of the store, which `lumieresRestaure` relies on.
  return {
    ...c,
    // `c` may be a slider or a checkbox, whose setters take a number and a boolean. `never` is the
    // one parameter type that suits both.
    regle(v: never) {
      // Applied first, so a value whose setter throws isn't kept.
      c.regle(v);
      prefSet(c.id, v);
    },
  };
}

/** What baked shadows come from, or why there are none. */
function ombres(): string {
  const { raison, objets } = otEtat;
  // A count of 0 shows as "?".
  const compte = (n: number): string => `${n || '?'} objets cuits`;
  // Tiles go before the single map. When neither is ready, the reason shown is that of the tiles.
  if (tuiles.ENABLE_OMBRES_TUILES && raison === 'ok') return `${compte(objets)} · 64 tuiles`;
  if (ocuEtat.raison === 'ok') return `${compte(ocuEtat.objets)} · carte unique`;
  return `inactive — ${raison}`;
}

export function setupEditor(): void {
  // Comes before the panel, so that its controls are built over the restored values.
  lumieresRestaure();
  // The terrain takes the rim once it stands.
  void finChargement.then(() => rim.ENABLE_RIM_NEIGE && setRimNeige(true));
  const panneau = creePanneau('lumieres', '💡 Lumière / effets');
  // The table gives the order of the panel: a string becomes a title, the rest a slider or a
  // checkbox that stores what is chosen.
  for (const c of CONTROLES) {
    if (typeof c === 'string') titre(panneau, c);
    else if (estCurseur(c)) curseur(panneau, retient(c));
    else coche(panneau, retient(c));
    // One more row follows this title; it only reports and can't be set, so it isn't a control of
    // the table.
    if (c !== DECOR) continue;
    const rang = ajoute(panneau.boite, 'label');
    ajoute(rang, 'span', { textContent: '🌑 Ombres précalculées' });
    const etat = ajoute(rang, 'small', { id: 'lpCuireOmbresV' });
    // Given as a function, since the state of the shadows can change after the panel is built;
    // each call reads it anew.
    panneau.rangs.push(() => {
      etat.textContent = ombres();
    });
  }
  const nom = 'Lumière & effets';
  // Through `boutonPanneau` the panel joins the group of which one is open at a time.
  boutonPanneau(76, '💡', `${nom} (ciel, météo, sol, lumière, montagnes…)`, nom, panneau.boite);
}
