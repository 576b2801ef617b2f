// Hears a ride without a loudspeaker: the game's own audio graph is rendered offline while the
// game plays image by image on the clock of the sound.
//
//   const jeu = await ouvreJeu({ avant: ecoute });
//   await jeu.page.evaluate(() => Object.assign(globalThis, { __secondes: 20 }));
//   await nouvellePartie(jeu.page);
//   const [gauche, droite] = litSon(await jeu.page.evaluate(() => __ecoute((t) => …)));
import { efficace, filtre, type Son, TAUX } from '../../atelier/sons/synthese';

/**
 * Plays `__secondes` of the game and gives its sound. `conduit` is called before each image with
 * its time: it may press keys and look around.
 */
export type Ecoute = (conduit: (t: number) => void) => Promise<string[]>;

/** Left and right, from what `Ecoute` gives. */
export function litSon(canaux: string[]): Son[] {
  return canaux.map((texte) => {
    const octets = Buffer.from(texte, 'base64');
    return Float64Array.from({ length: octets.length / 4 }, (_, i) => octets.readFloatLE(4 * i));
  });
}

/** Level in dB between two times; with `hz`, of what lies above. */
export function niveau(x: Son, de: number, a: number, hz = 0): number {
  const part = x.slice(Math.round(de * TAUX), Math.round(a * TAUX));
  if (hz > 0) filtre(filtre(part, 'passe-haut', hz), 'passe-haut', hz);
  return 20 * Math.log10(efficace(part));
}

/**
 * Times of clicks: one sample that bends the wave far more than all around it. The attack of a
 * natural sound bends it for milliseconds.
 */
export function claquements(x: Son): number[] {
  const FENETRE = 441;
  /** Far below what can be heard, anything goes. */
  const PLANCHER = 1e-5;
  // A recording may begin in the middle of a wave, after one silent sample.
  const pli = x.map((v, i) => (i < 3 ? 0 : Math.abs(v - 2 * x[i - 1] + x[i - 2])));
  const trouves: number[] = [];
  let somme = 0;
  for (let i = 0; i < pli.length + FENETRE; i++) {
    somme += (pli[i] ?? 0) ** 2 - (pli[i - 2 * FENETRE] ?? 0) ** 2;
    const centre = i - FENETRE;
    const autour = Math.sqrt(Math.max(0, somme) / (2 * FENETRE)) + PLANCHER;
    if (centre >= 0 && pli[centre] > 14 * autour) trouves.push(centre / TAUX);
  }
  return trouves;
}

/** Runs in the page before its scripts, so it may use nothing from outside. */
export function ecoute(): void {
  const TAUX = 44_100;
  /** Timers this long belong to the night, whose clock is the sound's. */
  const MINUTERIE_LONGUE = 10_000;
  /** Seconds that the wind has left before its loop closes. */
  const AVANT_COUTURE = 3;

  const horloge = performance.now.bind(performance);
  const image = requestAnimationFrame.bind(globalThis);
  const minuterie = setTimeout.bind(globalThis);
  let images: FrameRequestCallback[] | null = null;
  let debut = 0;
  let t = 0;
  let longues: { du: number; fait: () => void }[] = [];
  let enAttente = 0;
  let ctx: OfflineAudioContext | null = null;
  let reprend: (() => Promise<void>) | null = null;

  performance.now = () => (images ? debut + 1000 * t : horloge());
  globalThis.requestAnimationFrame = (fait) => (images ? images.push(fait) : image(fait));
  globalThis.setTimeout = ((fait: () => void, ms = 0, ...args: unknown[]) => {
    if (ms < MINUTERIE_LONGUE) return minuterie(fait, ms, ...args);
    // No timer of the browser bears such a number: to stop this one must stop none of those.
    return -longues.push({ du: t + ms / 1000, fait });
  }) as typeof setTimeout;

  /** Counts what is on its way: the sound must not run ahead of its files. */
  const suit = async <T>(promesse: Promise<T>): Promise<T> => {
    enAttente++;
    try {
      return await promesse;
    } finally {
      enAttente--;
    }
  };
  const fetchVrai = fetch.bind(globalThis);
  globalThis.fetch = (...args) => suit(fetchVrai(...args));

  class Contexte extends OfflineAudioContext {
    constructor() {
      super(2, Number(Reflect.get(globalThis, '__secondes')) * TAUX, TAUX);
      ctx = this;
      reprend = super.resume.bind(this);
    }
    // The game's own requests must not move the rendering on.
    override resume = async (): Promise<void> => {};
    override decodeAudioData = (octets: ArrayBuffer): Promise<AudioBuffer> =>
      suit(OfflineAudioContext.prototype.decodeAudioData.call(this, octets));
    /** A streamed loop as browsers play it: silent for 10 ms at each pass. */
    createMediaElementSource(lecteur: HTMLMediaElement): AudioNode {
      const sortie = this.createGain();
      const joue = this.createGain();
      joue.connect(sortie);
      lecteur.play = async () => {
        joue.gain.value = 1;
      };
      lecteur.pause = () => {
        joue.gain.value = 0;
      };
      const pret = new Promise((suite) => lecteur.addEventListener('seeked', suite));
      void suit(
        Promise.all([fetchVrai(lecteur.src).then((r) => r.arrayBuffer()), pret])
          .then(([octets]) => this.decodeAudioData(octets))
          .then((son) => {
            const flux = this.createBuffer(2, son.length + TAUX / 100, TAUX);
            for (const c of [0, 1]) flux.copyToChannel(son.getChannelData(c), c);
            const source = this.createBufferSource();
            source.buffer = flux;
            source.loop = true;
            source.connect(joue);
            source.start(0, (son.duration - AVANT_COUTURE + lecteur.currentTime) % son.duration);
          }),
      );
      return sortie;
    }
  }
  Object.assign(globalThis, { AudioContext: Contexte });

  const calme = async (): Promise<void> => {
    // A few turns of the event loop let a decoded file reach its player.
    do await new Promise((suite) => minuterie(suite, 0));
    while (enAttente > 0);
  };

  async function joueImage(conduit: (t: number) => void): Promise<void> {
    conduit(t);
    const dues = longues.filter((m) => m.du <= t);
    longues = longues.filter((m) => m.du > t);
    for (const m of dues) m.fait();
    const ici = images ?? [];
    images = [];
    for (const fait of ici) fait(debut + 1000 * t);
    if (enAttente > 0) await calme();
  }

  const roule: Ecoute = async (conduit) => {
    const son = ctx;
    const suite = reprend;
    if (!son || !suite) throw new Error('aucun son n’a encore été demandé');
    await calme();
    debut = horloge();
    images = [];
    // The image that the browser already owes.
    await new Promise(image);
    const programme = (): void => {
      const suivante = t + 1 / 60;
      if (suivante >= son.length / TAUX) return;
      void son.suspend(suivante).then(async () => {
        t = suivante;
        await joueImage(conduit);
        programme();
        await suite();
      });
    };
    programme();
    const rendu = await son.startRendering();
    images = null;
    return [0, 1].map((c) => {
      const octets = new Uint8Array(rendu.getChannelData(c).buffer);
      let texte = '';
      for (let i = 0; i < octets.length; i += 30_000) {
        texte += String.fromCharCode(...octets.subarray(i, i + 30_000));
      }
      return btoa(texte);
    });
  };
  Object.assign(globalThis, { __ecoute: roule });
}
