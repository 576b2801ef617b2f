// Progress of the game being played: stars found, best times. What these commands erase is gone.
import { arrondi } from '../../commun/calcul';
import { worldMeters } from '../../commun/coordonnees';
import { estMachineAuteur } from '../../commun/mode-auteur';
import { etatJeu } from '../../etat/etat-jeu';
import { fantEteint } from '../../modes/courses/fantomes';
import { collectePartie } from '../../modes/progres/copie-disque';
import { chasseCharge } from '../../modes/progres/etoiles';
import { PICKUPS } from '../../modes/progres/etoiles-dessin';
import { CHASSE_TOTAL, chasseTrouves, etatChasse } from '../../modes/progres/etoiles-trouvees';
import { copiePartie, partieSauve, tempsEcrit, writeSaveSlot } from '../../modes/progres/parties';
import { records } from '../../modes/progres/records';
import { POST_NOMS } from '../../terrain/formes/versants';
import { dit } from '../bancs/mesures';
import { type Commandes, mot, nombre, prend, rien } from '../prend';

/** What is found, and where the others wait. */
function chasse() {
  // `n` stays the star's index in PICKUPS: flatMap drops the collected ones without renumbering
  // the rest. `dSommetM` is measured from (0.5, 0.5), so a star at u = 0.75, v = 0.5 lies 0.25 ×
  // worldMeters away.
  return {
    trouves: chasseTrouves(),
    total: CHASSE_TOTAL,
    masque: etatChasse.chasseMask,
    restants: PICKUPS.flatMap(({ u, v, collected }, n) =>
      collected
        ? []
        : {
            n,
            u: arrondi(u, 3),
            v: arrondi(v, 3),
            dSommetM: Math.round(Math.hypot(u - 0.5, v - 0.5) * worldMeters),
          },
    ),
  };
}

/** Finds the first `n` stars too. */
function chasseSet(n = 0): number {
  // The mask holds one character per star. With n = 2, 0010 becomes 1110: stars found beyond `n`
  // stay found, so the count returned here can exceed `n`. An `n` past the end marks them all, and
  // 0 changes nothing.
  const masque = [...etatChasse.chasseMask].map((c, i) => (i < n ? '1' : c)).join('');
  if (masque !== etatChasse.chasseMask) chasseCharge(masque);
  return chasseTrouves();
}

/** Forgets all stars, in the saved game too. */
function chasseReset(): string {
  // The saved slot is written only while a game is being played; otherwise the result of
  // chasseCharge decides alone. If that one fails, the slot is left untouched and the answer says
  // so.
  const ecrit = chasseCharge('') && (!etatJeu.playing || writeSaveSlot());
  return ecrit
    ? 'remis à zéro — les 50 étoiles ont repoussé'
    : '⛔ remis à zéro pour cette page seulement : l’enregistrement a échoué';
}

/** Forgets times and the ghosts that rode them; answers how many times there were. */
function efface(table: 'd' | 'c', estSien: (fantome: string) => boolean): number {
  // Counted before the table is replaced, or the answer would be 0.
  const n = Object.keys(records[table]).length;
  records[table] = {};
  // Ghosts of both tables share `records.f`, so only their names tell whose they are. Object.keys
  // gives a separate list, which makes deleting during the loop harmless.
  for (const nom of Object.keys(records.f)) if (estSien(nom)) delete records.f[nom];
  fantEteint();
  return n;
}

/**
 * Splits the shared ghosts in two: names in POST_NOMS go with table `d`, all others with `c`. Both
 * resets rely on this one test, so no ghost is claimed twice or by neither.
 */
const duVersant = (nom: string): boolean => (POST_NOMS as readonly string[]).includes(nom);

/**
 * `dd` is emptied along with `d` but isn't part of the count. tempsEcrit comes last, once both
 * tables and their ghosts are gone from `records`.
 */
function recordsReset(): string {
  const n = efface('d', duVersant);
  records.dd = {};
  tempsEcrit();
  return `${n} record(s) de Downhill effacé(s)`;
}

/**
 * Takes each ghost whose name is not in POST_NOMS, even one that has no time left in `c`.
 */
function coursesReset(): string {
  const n = efface('c', (nom) => !duVersant(nom));
  tempsEcrit();
  return `${n} record(s) de course effacé(s), fantômes compris — un fantôme EST le tour record`;
}

/** The author's copy of his games: writes it ("sauve"), names its keys ("lis"), or tells how it is. */
function partie(ordre?: 'sauve' | 'lis') {
  if (ordre === 'sauve') return partieSauve();
  if (ordre === 'lis') return lisCopie();
  const copie = collectePartie(localStorage);
  const cles = Object.keys(copie);
  // Counts characters of keys and values, not bytes: key "ab" with value "xyz" adds 5.
  const poids = Object.entries(copie).reduce((t, [cle, v]) => t + cle.length + v.length, 0);
  const ici = estMachineAuteur();
  return dit('💾 sauvegarde :', {
    sur_ta_machine: ici,
    fichier: 'sauvegardes/partie.json',
    cles: cles.length,
    poids_ko: arrondi(poids / 1024, 1),
    copie: copiePartie.etat(),
    records: cles.filter((cle) => /bestTimes|coursesRecords|medailles/.test(cle)),
    note: ici
      ? 'le disque double le navigateur'
      : '⚠️ en ligne : le navigateur est la seule mémoire',
  });
}

async function lisCopie(): Promise<string[] | undefined> {
  const { partie: copie } = await copiePartie.lis();
  // `typeof null` is "object" too, hence the first check. An empty copy gives an empty list and
  // reads as 0 keys; only a missing one reads as no file.
  const cles = copie && typeof copie === 'object' ? Object.keys(copie) : undefined;
  console.log(`💾 sur le disque : ${cles ? `${cles.length} clés` : '(aucun fichier)'}`);
  return cles;
}

export const commandes = {
  partie: prend(mot('sauve', 'lis'), partie),
  chasse: prend(rien, chasse),
  chasseSet: prend(nombre(0, 1e6, 'un nombre d’étoiles'), chasseSet),
  chasseReset: prend(rien, chasseReset),
  recordsReset: prend(rien, recordsReset),
  coursesReset: prend(rien, coursesReset),
} satisfies Commandes;
