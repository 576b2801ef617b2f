// A clock moved by hand. Without a graphics card the game shows one or two images a second; under
// this clock it lives through sixty for each second of its own, and draws only those that are asked
// for. The same start and the same keys give the same pictures.
//
//   const jeu = await ouvreJeu({ avant: horloge });
//   await page.evaluate(() => __horloge.prend());                 // once loading is over
//   await page.evaluate(() => __horloge.images(60, true));        // one second; its last image is drawn
//
// `plateau.ts` wraps it for pictures and films.

export interface Horloge {
  /** Stops time, once loading is over, or sets it back: same moment, same chance. */
  prend(): void;
  /** Lives through `n` images of 1/60 s; only the last is drawn, when `dessine`. */
  images(n: number, dessine: boolean): Promise<void>;
}

declare global {
  var __horloge: Horloge;
}

/** Runs in the page before its scripts. Until `prend` time is real. */
export function horloge(): void {
  const IMAGE_MS = 1000 / 60;
  const DEBUT_MS = 1e6;
  const EPOQUE_MS = Date.UTC(2026, 0, 1);
  const vrai = {
    maintenant: performance.now.bind(performance),
    date: Date.now,
    image: requestAnimationFrame.bind(globalThis),
    minuterie: setTimeout.bind(globalThis),
    arrete: clearTimeout.bind(globalThis),
  };
  interface Attente {
    delai: number;
    /** In milliseconds of this clock; unknown while time is real. */
    echeance: number;
    fait: () => void;
    /** The browser's own timer, while time is real. */
    vraie?: number;
  }
  let t: number | null = null;
  let graine = 1;
  let numero = 1e9;
  const attentes = new Map<number, Attente>();
  let images = new Map<number, FrameRequestCallback>();

  performance.now = () => t ?? vrai.maintenant();
  Date.now = () => (t === null ? vrai.date() : EPOQUE_MS + t);
  // Decor is sown while time is still real: its chance must be the same each time, too.
  Math.random = () => {
    graine = (graine + 0x6d2b79f5) | 0;
    let x = Math.imul(graine ^ (graine >>> 15), 1 | graine);
    x = (x + Math.imul(x ^ (x >>> 7), 61 | x)) ^ x;
    return ((x ^ (x >>> 14)) >>> 0) / 2 ** 32;
  };

  globalThis.requestAnimationFrame = (fait) => {
    const n = ++numero;
    images.set(n, fait);
    if (t === null) {
      vrai.image((temps) => {
        if (t !== null || !images.delete(n)) return;
        // The title lives while decor is sown behind it, and must not take its chances.
        const semence = graine;
        fait(temps);
        graine = semence;
      });
    }
    return n;
  };
  globalThis.cancelAnimationFrame = (n) => {
    images.delete(n);
  };

  const pose = ((fait: (...a: unknown[]) => void, delai = 0, ...args: unknown[]) => {
    // Less than an image only lets others go first, or asks whether the card is ready.
    if (!(delai >= IMAGE_MS)) return vrai.minuterie(fait, delai, ...args);
    const n = ++numero;
    const attente: Attente = { delai, echeance: (t ?? 0) + delai, fait: () => fait(...args) };
    attentes.set(n, attente);
    if (t === null) {
      attente.vraie = vrai.minuterie(() => {
        if (attentes.delete(n)) attente.fait();
      }, delai) as unknown as number;
    }
    return n;
  }) as unknown as typeof setTimeout;
  globalThis.setTimeout = pose;
  globalThis.clearTimeout = (n) => {
    const attente = attentes.get(n as number);
    if (!attente) return vrai.arrete(n);
    vrai.arrete(attente.vraie);
    attentes.delete(n as number);
  };

  /** Answers that threads owe: they work by the machine's own time, so the next image waits for them. */
  let attendues = 0;
  globalThis.Worker = class extends Worker {
    constructor(adresse: string | URL, options?: WorkerOptions) {
      super(adresse, options);
      this.addEventListener('message', () => attendues--);
      this.addEventListener('error', () => {
        attendues = 0;
      });
    }
    override postMessage(message: unknown): void {
      attendues++;
      super.postMessage(message);
    }
  };

  const suite = (): Promise<unknown> => new Promise((fait) => vrai.minuterie(fait, 0));

  /** How long each animation has run by this clock: before its first image it runs by the real one. */
  const vecu = new WeakMap<Animation, number>();

  /** Moves the styles' animations on; true when one of them has ended. */
  function anime(): boolean {
    let finie = false;
    for (const a of document.getAnimations()) {
      // What follows a list's scrolling has no time of its own.
      if (!(a.timeline instanceof DocumentTimeline)) continue;
      const fin = Number(a.effect?.getComputedTiming().endTime ?? 0);
      const ou = (vecu.get(a) ?? 0) + IMAGE_MS;
      if (a.playState === 'finished' || (a.playState === 'paused' && !vecu.has(a))) continue;
      vecu.set(a, ou);
      if (ou >= fin) {
        a.finish();
        finie = true;
      } else {
        a.pause();
        a.currentTime = ou;
      }
    }
    return finie;
  }

  async function image(): Promise<void> {
    t = (t ?? DEBUT_MS) + IMAGE_MS;
    const dues = [...attentes].filter(([, a]) => a.echeance <= t!);
    dues.sort(([n, a], [m, b]) => a.echeance - b.echeance || n - m);
    for (const [n, a] of dues) if (attentes.delete(n)) a.fait();
    // The browser tells of an ended animation with its next real image.
    if (anime()) await new Promise(vrai.image);
    const ceux = images;
    images = new Map();
    for (const fait of ceux.values()) fait(t);
    do await suite();
    while (attendues > 0);
  }

  globalThis.__horloge = {
    prend() {
      t = DEBUT_MS;
      graine = 1;
      for (const a of attentes.values()) {
        vrai.arrete(a.vraie);
        a.echeance = t + a.delai;
      }
    },
    async images(n, dessine) {
      for (let i = 1; i <= n; i++) {
        if (dessine && i === n) Reflect.deleteProperty(globalThis, '__silence');
        await image();
      }
      Object.assign(globalThis, { __silence: true });
    },
  };
}
