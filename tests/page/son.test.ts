// What leaves the loudspeaker: nothing before the first key, the night and the ride in play, and
// not a sample while the game is paused, muted, out of sight or over.
import { afterAll, beforeAll, expect, test } from 'vitest';
import { FICHIERS } from '../../atelier/sons/fichiers';
import { type Jeu, ouvreJeu } from '../outils/page';
import { attendTitre, type ConsoleJeu, nouvellePartie } from '../outils/partie';

declare const __M: ConsoleJeu;
declare const __sortie: { contextes: AudioContext[]; crete(): number };

let jeu: Jeu;

/** Runs in the page: listens to all that goes to the loudspeaker. */
function ecouteSortie(): void {
  const contextes: AudioContext[] = [];
  const oreilles: AnalyserNode[] = [];
  // Kept from before the replacement: were the new `connect` to call itself for the destination,
  // it would never end.
  const connecte = AudioNode.prototype.connect as (this: AudioNode, ...a: unknown[]) => AudioNode;
  Object.assign(AudioNode.prototype, {
    connect(this: AudioNode, ...args: unknown[]) {
      // The ear is a side branch on whatever feeds the destination, so the sound itself goes on
      // unchanged. A connection made before this patch would go unheard.
      if (args[0] instanceof AudioDestinationNode) {
        const oreille = new AnalyserNode(this.context, { fftSize: 16_384 });
        contextes.push(this.context as AudioContext);
        oreilles.push(oreille);
        connecte.call(this, oreille);
      }
      return connecte.apply(this, args);
    },
  });
  // As long as `fftSize`, about a third of a second at usual rates. The ears share it because each
  // is read to the end before the next fills it.
  const ondes = new Float32Array(16_384);
  // Highest sample of all ears in that window; 0 too while nothing is connected.
  const crete = () => {
    let haut = 0;
    for (const oreille of oreilles) {
      oreille.getFloatTimeDomainData(ondes);
      for (const v of ondes) haut = Math.max(haut, Math.abs(v));
    }
    return haut;
  };
  Object.assign(globalThis, { __sortie: { contextes, crete } });
}

const crete = () => jeu.page.evaluate(() => __sortie.crete());
const presse = (touche: string) => jeu.page.keyboard.press(touche);
/**
 * 1e-4 of full scale is -80 dB.
 */
const entendu = () => jeu.page.waitForFunction(() => __sortie.crete() > 1e-4);
/** Silent, and still silent a moment later. */
async function silence(): Promise<void> {
  // Exactly 0 means a whole window without sound, so fading tails have time to end. The second
  // reading then covers about the whole wait of 300 ms.
  await jeu.page.waitForFunction(() => __sortie.crete() === 0);
  await jeu.page.waitForTimeout(300);
  expect(await crete()).toBe(0);
}
const fenetre = (evenement: 'blur' | 'focus') =>
  jeu.page.evaluate((nom) => window.dispatchEvent(new Event(nom)), evenement);

beforeAll(async () => {
  jeu = await ouvreJeu({ avant: ecouteSortie, sonSurGeste: true });
});
afterAll(() => jeu?.ferme());

test('the first key brings the first sound', async () => {
  await attendTitre(jeu.page);
  expect(await jeu.page.evaluate(() => __sortie.contextes.length)).toBe(0);
  await nouvellePartie(jeu.page);
  await entendu();
});

test('pause, mute and a lost window are silent, and what ends them brings the sound back', async () => {
  await presse('Space');
  await silence();
  await presse('Space');
  await entendu();

  await fenetre('blur');
  await silence();
  await fenetre('focus');
  // Focus alone doesn't end the pause of a ride: that takes a key.
  await silence();
  await presse('Space');
  await entendu();

  // Flips the sound setting and returns its new label, so a second call undoes the first. One
  // Escape leaves the settings, the other the pause.
  const muet = async () => {
    await presse('Space');
    await jeu.page.locator('#pause [data-act=settings]').click();
    await jeu.page.locator('#pause [data-act=sound]').click();
    const libelle = await jeu.page.locator('#soundLabel').innerText();
    await presse('Escape');
    await presse('Escape');
    return libelle;
  };
  expect(await muet()).toMatch(/^Son\s: coupé$/);
  await silence();
  expect(await muet()).toMatch(/^Son\s: activé$/);
  await entendu();
});

test('the question at the arch is silent, the arrival is not, the title is', async () => {
  await jeu.page.evaluate(() => {
    // Heading from the summit at 0.5, 0.5 out to the arch. The rider is set 0.004 of the map back
    // towards the summit, 20 m on a map 5000 m wide, and faces the arch.
    const { u, v } = __M.objets('arche-depart')[0];
    const cap = Math.atan2(u - 0.5, v - 0.5);
    __M.tp(u - 0.004 * Math.sin(cap), v - 0.004 * Math.cos(cap));
    __M.setYaw((cap * 180) / Math.PI);
  });
  await jeu.page.keyboard.down('ArrowUp');
  await jeu.page.locator('#raceAgain').waitFor();
  await silence();
  await presse('Enter');
  await entendu();

  await jeu.page.evaluate(() => {
    // v is 0.99, 50 m before the foot in the middle of a side, and heading 0 points towards
    // greater v. ArrowUp is still held, so the ride goes on over the edge.
    __M.tp(0.5, 0.5 + 0.98 / 2);
    __M.setYaw(0);
  });
  await jeu.page.locator('#arrivalPanel').waitFor();
  await jeu.page.keyboard.up('ArrowUp');
  await entendu();
  await fenetre('blur');
  await silence();
  await fenetre('focus');
  // Unlike in a ride, focus is enough here.
  await entendu();

  await presse('Enter');
  await jeu.page.locator('.cd-transition-layer.visible').waitFor({ state: 'detached' });
  await presse('Space');
  await jeu.page.locator('#pause [data-act=quit]').click();
  await jeu.page.locator('#quitConfirm [data-qc=quit]').click();
  await jeu.page.locator('#title').waitFor();
  await silence();
});

test('every file decodes to its length and level; loops close', async () => {
  const mesures = await jeu.page.evaluate(
    async (noms) => {
      // Decoding resamples to the rate of this context, so 44,100 samples are a second on every
      // machine. Nothing is rendered, hence the length of 1.
      const ctx = new OfflineAudioContext(1, 1, 44_100);
      return Promise.all(
        noms.map(async (nom) => {
          const reponse = await fetch(`./assets/audio/sfx/${nom}`);
          const son = await ctx.decodeAudioData(await reponse.arrayBuffer());
          const x = son.getChannelData(0);
          // Wraps round: the step from the last sample leads to the first, which is the seam of a
          // loop.
          const pas = (i: number) => Math.abs(x[(i + 1) % x.length] - x[i]);
          let haut = 0;
          let debut = -1;
          let pasMoyen = 0;
          for (let i = 0; i < x.length; i++) {
            haut = Math.max(haut, Math.abs(x[i]));
            pasMoyen += pas(i) / x.length;
          }
          // Milliseconds until the sound first exceeds a hundredth of its peak: sample 441 gives
          // 10.
          for (let i = 0; debut < 0; i++) if (Math.abs(x[i]) > haut / 100) debut = i / 44.1;
          return { duree: son.length / 44_100, haut, debut, couture: pas(x.length - 1) / pasMoyen };
        }),
      );
    },
    FICHIERS.map((f) => f.nom),
  );
  FICHIERS.forEach(({ nom, duree, crete, boucle }, i) => {
    const m = mesures[i];
    // Four digits allow 0.00005 s, about two samples, since a loop must keep its length; two
    // digits allow 0.005 s.
    expect(m.duree, nom).toBeCloseTo(duree, boucle ? 4 : 2);
    // No digits: within half a decibel.
    if (crete !== undefined) expect(20 * Math.log10(m.haut), nom).toBeCloseTo(crete, 0);
    if (crete !== undefined) expect(m.debut, nom).toBeLessThan(5);
    if (boucle) expect(m.couture, nom).toBeLessThan(5);
  });
});

// Stands last, to cover the complaints of the tests above.
test('nothing failed on the way', async () => {
  expect(jeu.plaintes.filter((p) => /son|audio|pageerror/i.test(p))).toEqual([]);
});
