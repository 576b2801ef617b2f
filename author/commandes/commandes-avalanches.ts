// Avalanches on demand, and their dust, which the game goes without.
import { drapeaux } from '../../commun/drapeaux';
import { COULOIRS } from '../../world/avalanches/avalanche-couloirs';
import { avalancheDeclenche } from '../../world/avalanches/avalanches';
import { nuageRegle, type ReglageNuage } from '../../world/hors-jeu/avalanche-nuage';
import { avalancheEtat } from '../../world/hors-jeu/avalanche-releve';
import { type Commandes, doses, entier, mot, nombre, prend, REPERE, tout } from '../prend';
import { bancAvalanche } from '../probes/world/avalanches';

/**
 * Arms corridor `i` and, with `lache`, tries to let it go at once. The answer is a text for the
 * console, also when no corridor has that number.
 */
function arme(i: number, lache: boolean): string {
  const c = COULOIRS[i];
  if (!c) return `pas de couloir n°${i}`;
  // Set before the release is tried, and not taken back: a corridor whose release is refused stays
  // armed.
  c.on = true;
  if (!lache) return `couloir ${i} (${c.rep}) armé`;
  return avalancheDeclenche(i)
    ? `couloir ${i} (${c.rep}) armé et déclenché`
    : `couloir ${i} (${c.rep}) armé — ⛔ déclenchement refusé (déjà parti, ou pas encore installé)`;
}

/**
 * Arms each corridor whose `rep` is exactly this text, so the caller puts it in capitals first. A
 * square without corridors changes nothing and answers with a count of 0.
 */
function armeCase(rep: string): string {
  const vus = COULOIRS.filter((c) => c.rep === rep);
  for (const c of vus) c.on = true;
  return `${vus.length} couloir(s) armé(s) en ${rep}`;
}

/**
 * One note for each setting; the Record type makes the compiler ask for a new one when
 * ReglageNuage grows. They read what nuageRegle answered, not what was asked.
 */
const NOTES: Record<keyof ReglageNuage, (r: ReturnType<typeof nuageRegle>) => string> = {
  taux: (r) => `taux ${r.taux}`,
  taille: (r) => `Ø de ${r.taille_m.map((m) => m.toFixed(1)).join(' à ')} m`,
  vie: (r) => `vie de ${r.vie_s.map((s) => s.toFixed(1)).join(' à ')} s`,
  monte: (r) => `montée ${r.monte} m/s`,
  etal: (r) => `étalement ×${r.etal}`,
  loin: (r) => `portée ${r.loin_m} m`,
};

function regleNuage(o: ReglageNuage) {
  const r = nuageRegle(o);
  // Only the keys present in `o` are told, so an empty record yields no notes and prints "rien
  // changé".
  const notes = Object.keys(o).map((cle) => NOTES[cle as keyof ReglageNuage](r));
  console.log(
    `[avalanche · nuage] ${notes.join(' · ') || 'rien changé'}${r.taux ? '' : ' — ⛔ taux à 0 : le nuage est éteint'}`,
  );
  return r;
}

/**
 * Lists the corridors. A record tunes the dust. A number, or the name of a square, arms corridors; with `part` the one of that
 * number lets its snow go. "rencontre", "vise" and "essai" try out whom they meet.
 */
function avalanche(quoi?: ReglageNuage | number | string, part?: unknown) {
  // With the switch off nothing below runs, not even the tuning of the dust.
  if (!drapeaux.ENABLE_AVALANCHE) {
    console.log('[avalanche] ENABLE_AVALANCHE = false — rien ne tourne');
    return null;
  }
  if (quoi && typeof quoi === 'object') return regleNuage(quoi);
  // The bench is asked before the name of a square is tried: "essai" is a string too, and would
  // otherwise go to armeCase. An empty answer from it lets the call go on.
  const banc = bancAvalanche(quoi, part);
  if (banc) return banc;
  // `part` counts by its truth alone: (3) only arms corridor 3, while (3, true) also lets it go.
  if (typeof quoi === 'number') console.log(`[avalanche] ${arme(quoi, !!part)}`);
  if (typeof quoi === 'string') console.log(`[avalanche] ${armeCase(quoi.toUpperCase())}`);
  // Read after the arming, so that the table and the counts below already show what this call
  // changed.
  const etat = avalancheEtat();
  console.table(
    COULOIRS.map(({ rep, on, lg, den, pente, axe }, i) => ({
      ...{ i, repere: rep, arme: on, long_m: lg, deniv_m: den, pente_deg: pente, dist_axe_m: axe },
      parti: etat.partis.includes(i),
    })),
  );
  console.log(
    `[avalanche] ${etat.armes} armé(s) sur ${etat.couloirs} · ${etat.blocs} blocs vivants · installé : ${etat.installe}`,
  );
  return etat;
}

export const commandes = {
  avalanche: prend(
    [
      [doses('taux', 'taille', 'vie', 'monte', 'etal', 'loin')],
      [mot('rencontre', 'vise'), nombre(6, 300, 'km/h')],
      [mot('essai'), nombre(0, 30, 'secondes')],
      [entier(0, COULOIRS.length - 1, 'le numéro d’un couloir'), tout],
      [REPERE],
    ],
    avalanche,
  ),
} satisfies Commandes;
