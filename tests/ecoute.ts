// Renders the sound of a whole descent into .cache/sons/descente.wav and says how loud it was:
//   node outils/lance.mjs tests/ecoute.ts [seconds]
import { mkdirSync, writeFileSync } from 'node:fs';
import { wav } from '../atelier/sons/ecriture';
import { crete, sonie, TAUX } from '../atelier/sons/synthese';
import { claquements, type Ecoute, ecoute, litSon, niveau } from './outils/ecoute';
import { ouvreJeu } from './outils/page';
import { type ConsoleJeu, nouvellePartie } from './outils/partie';

declare const __ecoute: Ecoute;
declare const __M: ConsoleJeu & { abri(): { abri_lisse: number } };

const SECONDES = Number(process.argv[2] ?? 120);
const TRANCHE = 5;

const jeu = await ouvreJeu({ avant: ecoute, auteur: true });
// Callbacks given to `evaluate` run in the page and can't see variables of this script, so the
// duration is passed as an argument and left there as a global.
await jeu.page.evaluate((s) => Object.assign(globalThis, { __secondes: s }), SECONDES);
await nouvellePartie(jeu.page);
const { son, journal } = await jeu.page.evaluate(async () => {
  const journal: { t: number; kmh: number; air: boolean; ecran: string; abri: number }[] = [];
  const tenues = new Set<string>();
  // Sends an event only when a key changes state, so a key held over many calls gives one keydown
  // and later one keyup.
  const touche = (code: string, tenue: boolean): void => {
    if (tenue === tenues.has(code)) return;
    if (tenue) tenues.add(code);
    else tenues.delete(code);
    const init = { code, key: code, bubbles: true };
    dispatchEvent(new KeyboardEvent(tenue ? 'keydown' : 'keyup', init));
  };
  const visible = (id: string): boolean => !!document.getElementById(id)?.getClientRects().length;
  const son = await __ecoute((t) => {
    const { rx, rz, yaw, s, air } = __M.brut();
    const ecran = ['raceAgain', 'arrivalPanel'].find(visible) ?? '';
    // The shelter value is read on every 30th call and repeated in between. The first call has
    // length 0 and reads it, so there is a previous entry whenever one is needed.
    const abri = journal.length % 30 ? journal.at(-1)!.abri : __M.abri().abri_lisse;
    journal.push({ t, kmh: s * 172.8, air, ecran, abri });
    // Through the arch ahead, then down in wide turns, with a push twice a second and every GO.
    const ecarts = __M.objets('arche-depart').map(({ u, v }) => Math.atan2(u - rx, v - rz) - yaw);
    const avant = 2 * Math.hypot(rx - 0.5, rz - 0.5) < 0.1;
    // Heading away from the map centre, swung by up to 0.7 rad either way over 6 s, relative to
    // the present yaw.
    const virage = Math.atan2(rx - 0.5, rz - 0.5) + 0.7 * Math.sin((2 * Math.PI * t) / 6) - yaw;
    // Sine and cosine bring each angle into ±π, so 3.5 becomes about -2.78 and the sled takes the
    // shorter turn. Near the start the arch least off its heading wins; `reduce` has no initial
    // value, so at least one arch must exist.
    const ecart = (avant ? ecarts : [virage])
      .map((d) => Math.atan2(Math.sin(d), Math.cos(d)))
      .reduce((a, b) => (Math.abs(b) < Math.abs(a) ? b : a));
    // Inside this margin both steering keys are released. It is tighter near the start, where the
    // sled has to pass through an arch.
    const marge = avant ? 0.03 : 0.15;
    touche('ArrowUp', ecran === '' && (avant || t % 0.5 < 0.25));
    touche('ShiftLeft', ecran === '' && t % 0.5 < 0.1);
    touche('ArrowLeft', ecart > marge);
    touche('ArrowRight', ecart < -marge);
    // Enter is released for half of every 2 s, so a screen that stays up gets a fresh keydown.
    touche('Enter', ecran === 'raceAgain' && t % 2 > 1);
  });
  return { son, journal };
});
console.log('failed in silence:', await jeu.page.evaluate(() => __M.silences()));
await jeu.ferme();

const canaux = litSon(son);
mkdirSync('.cache/sons', { recursive: true });
writeFileSync('.cache/sons/descente.wav', wav(canaux, 24));
const [gauche] = canaux;
const lignes = [];
// Whole slices only: 12 s give rows at 0 and 5, and the last 2 s are left out.
for (let t = 0; t + TRANCHE <= SECONDES; t += TRANCHE) {
  const ici = journal.filter((j) => j.t >= t && j.t < t + TRANCHE);
  lignes.push({
    s: t,
    'km/h': Math.round(ici.reduce((s, j) => s + j.kmh, 0) / ici.length),
    flight: `${Math.round((100 * ici.filter((j) => j.air).length) / ici.length)} %`,
    screen: [...new Set(ici.map((j) => j.ecran))].join(' '),
    dB: Number(niveau(gauche, t, t + TRANCHE).toFixed(1)),
    'dB > 3 kHz': Number(niveau(gauche, t, t + TRANCHE, 3000).toFixed(1)),
  });
}
console.table(lignes);

/** Median loudness in LUFS of the seconds ridden this fast, in the open and in hollows. */
const ABRITE = 0.6;
/**
 * One entry per second of sound, matched with the journal entries of that second. Each second
 * needs at least one entry, as `ici[0]` gives the screen.
 */
const secondes = Array.from({ length: SECONDES }, (_, t) => {
  const ici = journal.filter((j) => j.t >= t && j.t < t + 1);
  const lufs = sonie(canaux.map((x) => x.subarray(t * TAUX, (t + 1) * TAUX)));
  const moyenne = (cle: 'kmh' | 'abri') => ici.reduce((s, j) => s + j[cle], 0) / ici.length;
  return { lufs, kmh: moyenne('kmh'), creux: moyenne('abri') > ABRITE, ecran: ici[0].ecran };
});
/**
 * Leaves out seconds with a screen up. With an even count the upper middle value is taken: the
 * third of four.
 */
const median = (kmh: number, jusque: number, creux: boolean) => {
  const tous = secondes
    .filter((s) => !s.ecran && s.creux === creux && s.kmh >= kmh && s.kmh < jusque)
    .map(({ lufs }) => lufs)
    .sort((a, b) => a - b);
  return tous.length ? `${tous[tous.length >> 1].toFixed(1)} (${tous.length} s)` : '';
};
// Bands are 30 km/h wide and exclude their upper end: 60 counts in the row from 60, and the last
// row ends below 210.
console.table(
  [0, 30, 60, 90, 120, 150, 180].map((kmh) => ({
    'from km/h': kmh,
    open: median(kmh, kmh + 30, false),
    hollow: median(kmh, kmh + 30, true),
  })),
);
console.log('peak', canaux.map(crete), 'clicks', canaux.map(claquements));
