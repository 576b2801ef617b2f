// What the page receives of a gamepad, and what the game reads of it. While one types in the
// console the page has no focus and sees no pad, so these wait for a button.
import { padChoisi, readPad } from '../../commandes/manette';
import { type Commandes, mot, prend } from '../prend';

/**
 * Intervals and numbers of looks go in pairs, whose products are the times told to the player: 250
 * ms × 100 = 25 s, 500 ms × 20 = 10 s, 50 ms × 240 = 12 s. Change the messages along with them.
 */
const ATTENTE_MS = 250;
const ATTENTES = 100;
const LECTURE_MS = 500;
const LECTURES = 20;
const SUIVI_MS = 50;
const SUIVIS = 240;

type Mode = 'lecture' | 'suivi';

/**
 * The browser leaves null in empty slots, and some pages have no `getGamepads` at all: both give a
 * shorter or empty list here.
 */
const vues = (): Gamepad[] => (navigator.getGamepads?.() ?? []).filter((pad) => pad !== null);

/** Calls `fait` every `ms` until it answers true. */
function repete(ms: number, fait: () => boolean): void {
  // The first call comes after `ms`, not at once, so `n` is set by the time it is cleared.
  const n = setInterval(() => {
    if (fait()) clearInterval(n);
  }, ms);
}

/**
 * Answers at once while the looks go on behind it; what they find comes through the console.
 */
function attend(mode: Mode): string {
  console.log(
    [
      '⏳ aucune manette pour l instant — CLIQUE DANS LE JEU et appuie sur un bouton.',
      '   (j attends jusqu a 25 s ; c est normal : la console a le focus, pas la page)',
    ].join('\n'),
  );
  let n = 0;
  repete(ATTENTE_MS, () => {
    const pad = padChoisi();
    if (pad) {
      console.log(`✅ manette vue : ${pad.id}`);
      // Starts the command over, now that there is a pad to list and to read. Answering true ends
      // this wait, so that only the new reading goes on.
      manette(mode);
      return true;
    }
    if (++n <= ATTENTES) return false;
    console.log(
      [
        '⛔ rien au bout de 25 s. La page n a jamais recu d appui : verifie que la',
        '   FENETRE DU JEU est bien celle au premier plan quand tu appuies.',
      ].join('\n'),
    );
    return true;
  });
  return 'j attends la manette…';
}

/**
 * Indices of the buttons held down now, in rising order.
 */
const appuyes = (pad: Gamepad): number[] => pad.buttons.flatMap((b, i) => (b.pressed ? [i] : []));

/** Raw input beside what the game makes of it: tells a deaf reader from an input lost later. */
function lis(slot: number): string {
  console.log(
    [
      '📖 LECTURE 10 s — bouge le stick GAUCHE puis appuie sur RB et sur A.',
      '   gauche = ce que la manette envoie · droite = ce que le JEU en lit',
    ].join('\n'),
  );
  let n = 0;
  repete(LECTURE_MS, () => {
    // Asked for anew at each look, since a browser may hand out snapshots that no longer change.
    const pad = navigator.getGamepads()[slot];
    if (!pad) {
      console.log(`   ⛔ la manette a disparu du slot ${slot}`);
      return vues().length === 0;
    }
    const axes = pad.axes.map((a) => a.toFixed(2)).join('/');
    // `readPad` takes no slot: it gives the game's own reading, to be held against the raw values
    // of `slot`.
    const { steer, lean, tuck, brakeStick } = readPad();
    const [d, p, rb, f] = [steer, lean, tuck, brakeStick].map((v) => v.toFixed(2));
    console.log(
      `   axes [${axes}] boutons [${appuyes(pad).join(' ') || '—'}] → direction ${d} · pump ${p} · RB ${rb} · frein ${f}`,
    );
    if (++n < LECTURES) return false;
    console.log('📖 fin de lecture.');
    return true;
  });
  return 'lecture en cours, 10 s…';
}

/** Names each button and axis as it moves for the first time. */
function suis(slot: number): string {
  console.log('👉 SUIVI 12 s — appuie sur les boutons et bouge les sticks, un par un.');
  // Names already told: each button or axis is printed once, and their number closes the report.
  const vu = new Set<string>();
  const dit = (nom: string, quoi: string): void => {
    if (vu.has(nom)) return;
    vu.add(nom);
    console.log(`   ${nom} ${quoi}`);
  };
  const premiere = navigator.getGamepads()[slot];
  // Axes are judged by their distance from where they stood at the start, as some don't rest at 0:
  // one that rests at -1 is named once it passes -0.5. The copy keeps these values from changing
  // with the pad.
  const repos = premiere?.axes.slice() ?? [];
  // A button already held at the start isn't news: it is named only after it was let go and
  // pressed again. Without a pad the set is empty.
  let avant = new Set(premiere && appuyes(premiere));
  let n = 0;
  repete(SUIVI_MS, () => {
    const pad = navigator.getGamepads()[slot];
    if (pad) {
      const boutons = appuyes(pad);
      for (const i of boutons) if (!avant.has(i)) dit(`bouton ${i}`, '✅');
      avant = new Set(boutons);
      pad.axes.forEach((a, i) => {
        if (Math.abs(a - (repos[i] ?? 0)) > 0.5) dit(`axe ${i}`, 'bouge ✅');
      });
    }
    // Looks without a pad count as well, so the survey ends on time even if the pad is unplugged.
    if (++n < SUIVIS) return false;
    console.log(`👉 fin du suivi — ${vu.size} entree(s) vue(s).`);
    if (vu.size === 0) {
      console.log(
        '   ⛔ RIEN n est arrive : le navigateur ne recoit pas les appuis. La cause est le peripherique ou son mode, pas le jeu.',
      );
    }
    return true;
  });
  return 'suivi en cours, 12 s…';
}

/** Lists the pads; `lecture` and `suivi` then show for some seconds what arrives. */
function manette(mode?: Mode) {
  const pads = vues();
  if (pads.length === 0) {
    // With a mode the command waits for a pad and then resumes; without one it explains and ends.
    if (mode) return attend(mode);
    console.log(
      [
        '🎮 AUCUNE manette vue par le navigateur.',
        '   Il ne montre une manette qu après un appui, la page au premier plan :',
        '   clique dans le jeu, appuie sur A,',
        '   puis relance la commande.',
      ].join('\n'),
    );
    return { vues: 0 };
  }
  for (const pad of pads) {
    const norme =
      pad.mapping === 'standard' ? '✅' : '⚠️ PAS standard : les indices ne sont pas ceux attendus';
    console.log(
      `🎮 slot ${pad.index} ${pad.connected ? 'branchee' : '⛔ deconnectee'} · ${pad.axes.length} axes · ${pad.buttons.length} boutons · "${pad.mapping}" ${norme}\n   id : ${pad.id}`,
    );
  }
  const choix = padChoisi();
  console.log(
    choix ? `✅ le jeu utiliserait le slot ${choix.index}.` : '⛔ le jeu n en lit AUCUNE.',
  );
  // Needs no pad chosen by the game: it shows raw input, from slot 0 if need be. `lecture`
  // compares with the game's reading and so requires one.
  if (mode === 'suivi') return suis(choix?.index ?? 0);
  if (mode === 'lecture') {
    if (choix) return lis(choix.index);
    console.log('⛔ aucune manette utilisable.');
    return null;
  }
  return {
    vues: pads.length,
    utilisee: choix?.index ?? null,
    mapping: choix?.mapping,
    axes: choix?.axes.length,
    boutons: choix?.buttons.length,
  };
}

export const commandes = {
  manette: prend(mot('lecture', 'suivi'), manette),
} satisfies Commandes;
