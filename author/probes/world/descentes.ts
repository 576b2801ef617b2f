// Descents: where each way to start sets the sled, what the arrival shows, which time earns which
// medal, whether the saved game holds the same times, and whether the plan answers the riddles.
import { arrondi, virgule } from '../../../commun/calcul';
import { worldMeters, wX, wZ } from '../../../commun/coordonnees';
import { chronoRearme, etatDescente } from '../../../etat/etat-descente';
import { etatJeu } from '../../../etat/etat-jeu';
import { etatLuge } from '../../../etat/etat-luge';
import { formateTemps, nomCourse } from '../../../modes/courses/course';
import { openDescenteStart } from '../../../modes/courses/dialogue-course';
import { coupChrono, coupChronoEtat, coupChronoReset } from '../../../modes/descentes/chrono-coup';
import { DEPART_AMONT_M } from '../../../modes/descentes/depart-pose';
import { retourSommet } from '../../../modes/descentes/descente';
import { ouvrePanneauArrivee, pdChItems } from '../../../modes/descentes/panneau-arrivee';
import { reglages as reglagesPorte } from '../../../modes/descentes/porte-depart';
import { resetDescenteVoulue } from '../../../modes/descentes/relance';
import {
  reglages as bareme,
  medaille,
  medCle,
  medRef,
  medRegle,
  medSeuils,
} from '../../../modes/progres/medailles';
import { medGagnees, medLecture } from '../../../modes/progres/medailles-jeu';
import { etatParties, getSaves, tempsEcrit } from '../../../modes/progres/parties';
import { records } from '../../../modes/progres/records';
import {
  TEMPS_BUDGET,
  type TempsSlot,
  tempsDepuisSlot,
  tempsPourSlot,
} from '../../../modes/progres/temps';
import { POST_NOMS } from '../../../terrain/formes/versants';
import { carteDessine } from '../../../ui/carte/carte-dessin';
import { carteDomInfo, reglages as reglagesCarte } from '../../../ui/carte/carte-domaine';
import { etatFond } from '../../../ui/carte/fond-carte';
import { avalancheCourseCoupee } from '../../../world/avalanches/avalanche-contact';
import { archesPortes } from '../../../world/objets/arche-depart';
import { photo } from '../../bancs/essai';
import {
  type Commandes,
  champs,
  entier,
  type Genre,
  mot,
  nombre,
  prend,
  rien,
  texte,
} from '../../prend';
import { enigmesFausses, relisEnigmes } from './enigmes';

// ---- the jolt of the time ----

const ECARTS = [-0.9, -0.4, -0.05, 0.05, 0.4, 0.9, 0.3, 0.05, -0.05, -0.3, -0.8];

/** When does the running time jolt? It follows gaps to a record, in seconds ahead of it. */
function chronoCoup(): string[] {
  // Plays ECARTS through coupChrono in order and notes the gaps at which the class of #timer
  // changes. The order matters, because a jolt depends on the gaps played before it: the list
  // climbs from −0.9 to +0.9, then falls back to −0.8, so it crosses zero once each way. Without
  // #timer the answer is an empty list.
  const timer = document.getElementById('timer');
  if (!timer) {
    console.log('[coup] pas de #timer');
    return [];
  }
  // Clears what earlier gaps left behind, so that the first note comes from ECARTS alone. The
  // second reset, after the loop, keeps the trial's gaps out of a real run.
  coupChronoReset();
  // Read after the reset, so that a class removed by the reset itself is not counted as a jolt.
  let avant = timer.className;
  const notes = ECARTS.flatMap((d) => {
    coupChrono(d);
    // A removed class counts as a change too; when nothing is left in className, the note reads
    // "rien".
    const change = timer.className !== avant;
    avant = timer.className;
    return change ? `${d.toFixed(2)} → ${avant || 'rien'}` : [];
  });
  coupChronoReset();
  const { actif, seuil } = coupChronoEtat();
  console.log(
    [
      `⏱️ coup du chrono · zone morte ±${seuil} s · ${actif ? 'ACTIF' : '⛔ éteint'}`,
      `   écarts joués : ${ECARTS.map((d) => d.toFixed(2)).join(' ')}`,
      `   il encaisse à : ${notes.join('  ·  ') || 'jamais ⚠️'}`,
      '   ⚖️ attendu : UNE fois en passant devant (+0,40) et UNE fois en repassant derrière (−0,30) — pas à chaque image',
    ].join('\n'),
  );
  return notes;
}

// ---- starts ----

interface Pose {
  chemin: string;
  x: number;
  z: number;
  cap_deg: number;
  /**
   * Metres from the sled to the arch of the slope, or null when archesPortes lists no arch with
   * that index.
   */
  arche_m: number | null;
  /**
   * Distance to the world's origin (0, 0), which is taken here as the summit.
   */
  sommet_m: number;
}

/**
 * Reads the sled where it stands at the moment of the call, so it must come right after the move
 * to be measured. `chemin` is a mere label in the result.
 */
function pose(chemin: string, versant: number): Pose {
  const [x, z] = [wX(etatLuge.rx), wZ(etatLuge.rz)];
  const arche = archesPortes().find(({ i }) => i === versant);
  return {
    chemin,
    x: arrondi(x),
    z: arrondi(z),
    cap_deg: arrondi((etatLuge.ryaw * 180) / Math.PI),
    arche_m: arche ? arrondi(Math.hypot(arche.x - x, arche.z - z)) : null,
    sommet_m: arrondi(Math.hypot(x, z)),
  };
}

/** Starts a chosen descent, then returns from an arrival: two gestures, two places. */
function compareDeparts(versant: number) {
  // Moves the real sled, and the pose must be read before retourSommet moves it again. The sled is
  // left where the second gesture puts it, not where it was before the call.
  resetDescenteVoulue(versant, true);
  const choisi = pose('choisir un Downhill', versant);
  retourSommet(versant);
  const retour = pose('arriver en bas, continuer', versant);
  // The raw difference can exceed half a turn, so the result below takes off whole turns. With
  // choisi at −170 and retour at 170, cap is 340, Math.round(340 / 360) is 1, and the gap shown is
  // −20 degrees.
  const cap = retour.cap_deg - choisi.cap_deg;
  return {
    versant,
    poses: [choisi, retour],
    refaire_sous_l_arche: choisi.arche_m !== null && choisi.arche_m <= DEPART_AMONT_M + 1.5,
    continuer_au_sommet: retour.sommet_m <= 2,
    ecart_m: arrondi(Math.hypot(retour.x - choisi.x, retour.z - choisi.z)),
    ecart_cap_deg: arrondi(cap - 360 * Math.round(cap / 360)),
    amont_m: DEPART_AMONT_M,
    note: "refaire => arche_m ~ 0 · continuer => sommet_m ~ 0. L'ecart entre les deux est NORMAL : ce sont deux gestes differents",
  };
}

/** Which avalanches wait for whom. */
function aleas() {
  // Courses are keyed by nomCourse, so two with the same name would share one entry and the later
  // would win. A null course stands for a Downhill.
  return {
    coupes_en_course: Object.fromEntries(
      etatDescente.COURSES.map((c, i) => [nomCourse(c, i), avalancheCourseCoupee(c)]),
    ),
    coupes_en_downhill: avalancheCourseCoupee(null),
    lecteurs: 'avalanche, fissure, plaque',
  };
}

/**
 * The start of a descent. "compare" and "vers" start slope `p` for real; "question" opens the arch's
 * question; "aleas" tells where avalanches are cut.
 */
function depart(quoi?: 'aleas' | 'compare' | 'question' | 'vers', p = etatDescente.versantCible) {
  if (quoi === 'aleas') return aleas();
  // Checked before anything moves: an index without a name in POST_NOMS comes back as a message,
  // and the sled stays put.
  if ((quoi === 'compare' || quoi === 'vers') && !POST_NOMS[p]) return `aucun versant ${p}`;
  if (quoi === 'compare') return compareDeparts(p);
  if (quoi === 'question') {
    // The rearming comes before the opening, so that the question starts from a rearmed timer and
    // not from the state of the last run.
    chronoRearme();
    openDescenteStart();
    return 'question de l arche ouverte (oui = bouton 2)';
  }
  // Falls through to the report below, which therefore describes the new start. Without `quoi`,
  // nothing moves and `p` is ignored: the report is about versantCible.
  if (quoi === 'vers') resetDescenteVoulue(p, true);
  // Must stay after the reset above, since these are copies of the values and would otherwise show
  // the state before the start.
  const { versantCible, chrArme, chrRefus, chrono } = etatDescente;
  return {
    versant: versantCible,
    distance_a_l_arche_m: pose('', versantCible).arche_m,
    arme: chrArme,
    refus: chrRefus,
    chrono_lance: chrono,
    question_active: reglagesPorte.ENABLE_CONFIRM_DESCENTE,
    la_question_peut_s_ouvrir:
      reglagesPorte.ENABLE_CONFIRM_DESCENTE && !chrArme && !chrRefus && !chrono,
    note: 'arme = un Downhill a ete CHOISI, donc on ne redemande pas',
  };
}

// ---- arrival and medals ----

/** Fills the arrival panel as after an untimed ride, or one of `ms`, and reads what a player would see. */
function arrivee(ms?: number) {
  const panneau = document.getElementById('arrivalPanel');
  if (!panneau) return 'pas de #arrivalPanel';
  // Stops before a real arrival would be overwritten: the finally below puts back the panel's
  // display and etatDescente, not the texts written into the panel.
  if (etatJeu.arriveeOuverte) return "une vraie arrivée est affichée : rien d'essayé";
  const { display } = panneau.style;
  // Taken before the panel is opened, so that the finally can undo what the opening changes in
  // etatDescente, even when it throws.
  const remet = photo(etatDescente);
  const balade = ms === undefined;
  // An untimed ride has no medal to read. The lookup takes milliseconds, whereas the panel gets
  // seconds: 44000 here becomes 44 on the next line.
  const med = balade ? null : medLecture(medCle('d', etatDescente.versantCible), ms);
  const s = (ms ?? 0) / 1000;
  // `vu` looks at the element's own display, so a hidden parent does not make it false. A missing
  // element gives null, which differs from one that is there but hidden.
  const voit = (id: string) => {
    const el = document.getElementById(id);
    if (!el) return null;
    const txt = el.textContent!.replace(/\s+/g, ' ').trim().slice(0, 24);
    return { vu: getComputedStyle(el).display !== 'none', txt };
  };
  try {
    // The same time is passed twice, with no record and no gap. What the panel shows must be read
    // inside this try, before the finally hides it again.
    ouvrePanneauArrivee(s, s, { isRecord: false, prevBest: 0, gapMs: 0, balade, med });
    return {
      etat: balade ? 'hors chrono' : 'apres un chrono',
      bouton_principal: voit('pdContinue'),
      refaire: voit('pdRefaire'),
      chrono: voit('pdChrono'),
      temps: voit('pdTime'),
      medaille: voit('pdMedaille'),
      navigation: pdChItems().map((el) => el.id || el.textContent!.trim()),
    };
  } finally {
    panneau.style.display = display;
    remet();
  }
}

const secondes = (ms: number): string => `${virgule(ms / 1000, 2)} s`;

interface Epreuve {
  epreuve: string;
  famille: string;
  cle: string;
  ms: number;
}

/**
 * Joins both kinds of event in one list that the medal tables share. Downhill records are found by
 * index, course records by name, so renaming a course detaches it from its time. An ms of 0 means
 * no time yet.
 */
function epreuves(): Epreuve[] {
  return [
    ...POST_NOMS.map((epreuve, i) => {
      return { epreuve, famille: 'Downhill', cle: medCle('d', i), ms: records.d[i] ?? 0 };
    }),
    ...etatDescente.COURSES.map((c, i) => {
      const nom = nomCourse(c, i);
      return { epreuve: nom, famille: 'Course', cle: medCle('c', nom), ms: records.c[nom] ?? 0 };
    }),
  ];
}

/** The author's own times as gold times, to be pasted. */
function mesTemps() {
  // Cuts to the full second below, so the gold time is never slower than the record: 61234 becomes
  // 61000. An event without a record gives 0 in the table to paste, and a dash in the one
  // displayed.
  const entier = (ms: number): number => 1000 * Math.floor(ms / 1000);
  const table = Object.fromEntries(epreuves().map(({ cle, ms }) => [cle, entier(ms)]));
  console.table(
    epreuves().map(({ epreuve, cle, ms }) => ({
      ...{ epreuve, cle },
      record: ms ? secondes(ms) : '—',
      or: ms ? secondes(entier(ms)) : '—',
    })),
  );
  console.log(
    `📋 à coller dans modes/progres/medailles.ts (MED_REF) :\n${JSON.stringify(table, null, 2)}`,
  );
  return table;
}

/**
 * Judges one time against one key without storing it. Left out, the time counts as 0 and the key
 * is that of the current slope. A missing or zero reference reads "— aucune", and `seuils` stays
 * empty when medSeuils gives nothing.
 */
function verdict(ms = 0, cle = medCle('d', etatDescente.versantCible)) {
  const ref = medRef(cle);
  const s = medSeuils(ref);
  return {
    cle,
    temps: secondes(ms),
    reference: ref ? secondes(ref) : '— aucune',
    medaille: medaille(ms, ref) ?? 'aucune',
    seuils: s && { or: secondes(s.or), argent: secondes(s.argent), bronze: secondes(s.bronze) },
  };
}

/**
 * Medals: times to make, times made, medals held. "essai" says what `ms` would earn, "mes-temps" makes
 * gold times of your own, a record {argent, bronze, ref} changes the limits until the next start.
 */
function medailles(
  o?: 'mes-temps' | 'essai' | Parameters<typeof medRegle>[0],
  ms?: number,
  cle?: string,
) {
  if (o === 'mes-temps') return mesTemps();
  if (o === 'essai') return verdict(ms, cle);
  // Applied before the rows are built, so that the table already shows the new limits. The null
  // test is needed because typeof null is also 'object'.
  if (typeof o === 'object' && o !== null) medRegle(o);
  // Inside this callback `cle` and `ms` are those of the row and hide the parameters of the same
  // name.
  const lignes = epreuves().map(({ epreuve, famille, cle, ms }) => {
    const { reference, seuils } = verdict(ms, cle);
    return {
      ...{ epreuve, famille },
      or: seuils ? reference : '⛔ aucune référence',
      argent: seuils?.argent ?? '—',
      bronze: seuils?.bronze ?? '—',
      ton_record: ms ? secondes(ms) : '—',
      gagnee: medGagnees[cle] ?? '—',
    };
  });
  // Counts by the ⛔ that opens the text for a missing reference above; changing that text means
  // changing this test.
  const sans = lignes.filter((l) => l.or.startsWith('⛔')).length;
  const [argent_s, bronze_s] = [bareme.MED_ARGENT_MS / 1000, bareme.MED_BRONZE_MS / 1000];
  console.table(lignes);
  console.log(`🥇 barème : argent = or + ${argent_s} s · bronze = or + ${bronze_s} s`);
  if (sans) {
    console.warn(
      `⚠️ ${sans} épreuve(s) sans temps de référence : aucune médaille ne sera décernée. → __M.medailles('mes-temps')`,
    );
  }
  // A copy, so that medals won later don't alter a result already returned.
  const carnet = { ...medGagnees };
  return { bareme: { argent_s, bronze_s }, sans_reference: sans, epreuves: lignes, carnet };
}

// ---- saved times ----

/** Times that two states of a game don't share, by their names. */
function tempsDifferents(a: TempsSlot, b: TempsSlot): string[] {
  // Taking the keys of both sides also catches a time that one side lacks: with d = { 0: 61234 }
  // against an empty d, the answer is ['0']. Ghosts, in `f`, are not compared.
  return (['d', 'c'] as const).flatMap((t) =>
    [...new Set([...Object.keys(a[t]), ...Object.keys(b[t])])].filter((k) => a[t][k] !== b[t][k]),
  );
}

/** Writes two times of a trial where the game keeps its own; a faster one stays. */
function tempsEssai(): string {
  const garde = (table: Record<string, number>, cle: string, ms: number): boolean => {
    // A missing time is undefined, and undefined <= ms is false, so the trial time gets written.
    // An equal time stays as it is.
    if (table[cle] <= ms) return false;
    table[cle] = ms;
    return true;
  };
  const descente = garde(records.d, '0', 61_234);
  // The date goes with the time, so it changes only if the trial time was really written.
  if (descente) records.dd[0] = Date.now();
  garde(records.c, '__essai__', 50_660);
  // Comes after both writes: it is what carries the times of the game to its slot, and temps()
  // reports a slot as late when a write went round it.
  tempsEcrit();
  return descente
    ? '⏱️ record de test posé (Downhill 0 = 1:01.234 · course « __essai__ ») — relance __M.temps() pour voir le slot'
    : `⏱️ Downhill 0 garde son temps, plus rapide (${formateTemps(records.d[0])}) · record de test posé sur la course « __essai__ »`;
}

const compte = (t: object): number => Object.keys(t).length;
/**
 * Counts characters of the JSON text, not bytes: 2560 characters give 2.5.
 */
const ko = (o: object): number => arrondi(JSON.stringify(o).length / 1024, 1);

/** Best times of the game in progress, beside those of its saved game. "essai" writes two of a trial. */
function temps(quoi?: 'essai') {
  if (quoi === 'essai') return tempsEssai();
  // Works out what would be kept within the budget, without touching the slot; the ghosts left out
  // are the difference between the two counts.
  const garde = tempsPourSlot(records, [], TEMPS_BUDGET);
  const slot = getSaves().find(({ id }) => id === etatParties.resumeId);
  // Without a slot, or with one that has no `temps`, this reads undefined. `accord` then shows a
  // dash instead of calling the slot late, whatever `ecarts` holds.
  const lus = tempsDepuisSlot(slot?.temps);
  const ecarts = tempsDifferents(records, lus);
  return {
    partie: {
      downhills: compte(records.d),
      courses: compte(records.c),
      fantomes: compte(records.f),
      records: compte(records.d) + compte(records.c),
    },
    slot: slot
      ? {
          id: slot.id,
          aLeChamp: !!slot.temps,
          records: compte(lus.d) + compte(lus.c),
          fantomes: compte(lus.f),
          poids_ko: ko(slot.temps ?? {}),
        }
      : 'aucun slot',
    budget: {
      fantomes_gardes: compte(garde.f),
      fantomes_ecartes: compte(records.f) - compte(garde.f),
      poids_ko: ko(garde.f),
    },
    ecarts,
    accord: !slot?.temps
      ? '—'
      : ecarts.length
        ? '⚠️ le slot est en retard — une écriture est passée à côté de tempsEcrit()'
        : '✅ le slot dit la même chose que la partie',
  };
}

// ---- the plan and the riddles ----

/** Draws the plan, open or not: without a size it would draw nothing. */
function dessineCarte(): void {
  const panneau = document.getElementById('cartePanel');
  // Remembered so that a plan the player had open stays open, while a hidden one is hidden again
  // even if the drawing throws. It all happens in one go, so the browser paints nothing in
  // between.
  const cachee = panneau?.hidden;
  if (panneau) panneau.hidden = false;
  try {
    carteDessine();
  } finally {
    if (panneau && cachee) panneau.hidden = true;
  }
}

function fond(): string {
  const { reliefCan: image, RELIEF_MPP } = etatFond;
  if (!image) return '⛔ pas chargé — les deux cartes gardent leur fond précédent';
  // Width of the terrain in pixels of the image. The terrain is taken as centred, so half of what
  // remains is the left margin: 1600 px in an image of 2000 would start at 200.
  const large = worldMeters / RELIEF_MPP;
  return (
    `carte-minimap.png ${image.width} px · ${RELIEF_MPP.toFixed(2)} m/px · le terrain occupe ` +
    `${Math.round(large)} px à partir de ${Math.round((image.width - large) / 2)}`
  );
}

/**
 * Markers to count from the nearest number that the plan shows to one that a riddle names; infinite where
 * that piste shows none.
 */
function compteDepuisLeNumero(): { pas: number; ou: string } {
  // Keeps the worst of the best: the smallest gap for a cited marker, then the largest of those.
  // With 5 and 10 written and 12 cited, the gaps are 7 and 2, so it counts 2. Without citations it
  // stays at 0.
  let pire = { pas: 0, ou: '—' };
  for (const { nom, num } of relisEnigmes().flatMap(({ citations }) => citations)) {
    const ecrits = carteDomInfo.ecrits.filter((e) => e.nom === nom);
    // Math.min of an empty list is Infinity, which beats any finite gap; carte tests for it to
    // word its message. On a tie the first marker found stays.
    const pas = Math.min(...ecrits.map((e) => Math.abs(e.num - num)));
    if (pas > pire.pas) pire = { pas, ou: `${nom} n°${num}` };
  }
  return pire;
}

/** Does the plan answer the riddles? It is drawn, and all that they name is looked up. */
function carte() {
  if (!reglagesCarte.ENABLE_CARTE_DOMAINE) {
    console.log('✍️ écritures ÉTEINTES (ENABLE_CARTE_DOMAINE=false)');
    return undefined;
  }
  try {
    // Comes before carteDomInfo is read, so that the counts and the riddle checks rest on a fresh
    // drawing. If it fails, the command stops instead of judging an older one.
    dessineCarte();
  } catch (e) {
    console.warn("⛔ la carte n'a pas pu se dessiner", e);
    return undefined;
  }
  const { cercles, noms, forces, nums, sautes, stations } = carteDomInfo;
  const enigmes = relisEnigmes();
  const faux = enigmesFausses(enigmes);
  // `dit` is compared with null and not tested for truth, so an altimeter reading of 0 would still
  // count.
  const dites = enigmes.filter(({ dit }) => dit !== null).length;
  const citent = enigmes.filter(({ citations }) => citations.length).length;
  const { pas, ou } = compteDepuisLeNumero();
  console.log(
    [
      `🗺️ FOND : ${fond()}`,
      `✍️ écrit DROIT sur la grande carte : ${cercles} repères d'altimètre · ${noms} noms de pistes` +
        (forces ? ` (dont ${forces} sans place libre, posés quand même)` : '') +
        ` · ${nums} numéros de balises${sautes ? `, ${sautes} tus faute de place` : ''} — ${stations} stations connues` +
        (stations ? '' : "  ⛔ le balisage n'est pas construit : la carte n'écrit AUCUN numéro"),
      ...faux.map((f) => `   ⛔ ${f}`),
      `🔎 les énigmes relues SUR la carte : ${dites} annoncent un altimètre, ${citent} citent une balise · ${faux.length} fausse(s)` +
        (faux.length ? '  ⛔' : '  ✅ la carte répond à toutes'),
      (Number.isFinite(pas)
        ? `🔢 pour atteindre une balise citée, il faut compter au plus ${pas} point(s) depuis le numéro écrit le plus proche (le pire : ${ou})`
        : `🔢 une balise citée n'a aucun numéro écrit sur sa piste (${ou})`) +
        (pas <= 3 ? '  ✅' : '  ⚠️ des numéros manquent là où les tracés se nouent'),
    ].join('\n'),
  );
  return { ...carteDomInfo, faux };
}

/**
 * From one millisecond to one hour (3600 × 1000). Zero is kept out because it means "no time" in
 * these tables.
 */
const MS = nombre(1, 3.6e6, 'des millisecondes');
const VERSANT = entier(0, POST_NOMS.length - 1, 'un versant');
const REFERENCES: Genre = {
  dit: 'des temps comme { d0: 44000 }',
  // Object(v) turns null into an empty object, so Object.values doesn't throw; null and {} both
  // pass, since there is no value to fail the test. Otherwise each value must be a time that MS
  // accepts.
  va: (v) => typeof v === 'object' && Object.values(Object(v)).every((ms) => MS.va(ms)),
};

/**
 * Ties each command to the arguments it takes; a list of lists gives alternative forms, so
 * `depart` takes a slope with "compare" or "vers" but not with "aleas" or "question". These forms
 * must follow the functions' own parameters. `satisfies` checks the shape while keeping the exact
 * type of each entry.
 */
export const commandes = {
  chronoCoup: prend(rien, chronoCoup),
  depart: prend([[mot('aleas', 'question')], [mot('compare', 'vers'), VERSANT]], depart),
  arrivee: prend(MS, arrivee),
  medailles: prend(
    [
      [mot('mes-temps')],
      [mot('essai'), MS, texte("une épreuve comme 'd0'")],
      [champs({ argent: nombre(), bronze: nombre(), ref: REFERENCES })],
    ],
    medailles,
  ),
  temps: prend(mot('essai'), temps),
  carte: prend(rien, carte),
} satisfies Commandes;
