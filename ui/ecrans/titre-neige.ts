// Snow over the title, now and then a shooting star, and the entrance of the title's contents.
// A script of its own: it only watches whether the title shows.

import { clampv } from '../../commun/calcul';
import { hasardEntre } from '../../commun/hasard';

/**
 * Positions and radius are in canvas pixels, speeds in pixels per second.
 */
interface Flocon {
  x: number;
  y: number;
  r: number;
  vx: number;
  vy: number;
  /** Sway: phase, and radians per second. */
  sw: number;
  sws: number;
  opacite: number;
}

/**
 * `age` and `vie` are in seconds; the star is dropped once `age` reaches `vie`.
 */
interface Filante {
  x: number;
  y: number;
  vx: number;
  vy: number;
  age: number;
  vie: number;
}

function nouveauFlocon(largeur: number, hauteur: number): Flocon {
  return {
    x: hasardEntre(0, largeur),
    y: hasardEntre(0, hauteur),
    r: hasardEntre(0.8, 3.4),
    vx: hasardEntre(-6, 6),
    vy: hasardEntre(12, 42),
    sw: hasardEntre(0, 6.28),
    sws: hasardEntre(0.6, 1.8),
    opacite: hasardEntre(0.35, 0.85),
  };
}

/** Starts in the upper left and flies right, or the other way round. */
function nouvelleFilante(largeur: number, hauteur: number): Filante {
  const versDroite = Math.random() < 0.5;
  return {
    x: largeur * (versDroite ? hasardEntre(0.04, 0.28) : hasardEntre(0.72, 0.96)),
    y: hauteur * hasardEntre(0.04, 0.3),
    vx: hasardEntre(300, 500) * (versDroite ? 1 : -1),
    vy: hasardEntre(110, 200),
    age: 0,
    vie: hasardEntre(0.7, 1.1),
  };
}

/**
 * Runs the snow while the title shows. `raf` is both the pending image request and the sign that
 * the loop runs, so stopping the loop must also put it back to 0.
 */
function neige(titre: HTMLElement, toile: HTMLCanvasElement, ctx: CanvasRenderingContext2D): void {
  let flocons: Flocon[] = [];
  let filante: Filante | null = null;
  let prochaine = 0;
  let raf = 0;
  let avant = 0;

  function prepare(): void {
    // An element that isn't laid out measures 0, hence the window as a fallback. Setting the size
    // also empties the canvas.
    toile.width = titre.clientWidth || innerWidth;
    toile.height = titre.clientHeight || innerHeight;
    // One flake per 16,000 pixels, held between 40 and 320: 1920 by 1080 gives 130.
    const n = Math.round((toile.width * toile.height) / 16_000);
    flocons = Array.from({ length: clampv(n, 40, 320) }, () =>
      nouveauFlocon(toile.width, toile.height),
    );
  }

  function tombe(f: Flocon, dt: number): void {
    f.y += f.vy * dt;
    f.sw += f.sws * dt;
    // The sway adds at most 10 pixels a second either way to the flake's own drift.
    f.x += (f.vx + 10 * Math.sin(f.sw)) * dt;
    if (f.y > toile.height + 4) {
      f.y = -4;
      f.x = hasardEntre(0, toile.width);
    }
    if (f.x < -6) f.x = toile.width + 6;
    else if (f.x > toile.width + 6) f.x = -6;
  }

  function disque(x: number, y: number, r: number, couleur: string, opacite: number): void {
    ctx.globalAlpha = opacite;
    ctx.fillStyle = couleur;
    ctx.beginPath();
    ctx.arc(x, y, r, 0, 6.2832);
    ctx.fill();
    ctx.globalAlpha = 1;
  }

  // Moves and draws the star, and returns false once its time is up. Its brightness follows half a
  // sine wave: nothing at birth, full at half its life, nothing at the end.
  function file(f: Filante, dt: number): boolean {
    f.age += dt;
    f.x += f.vx * dt;
    f.y += f.vy * dt;
    if (f.age >= f.vie) return false;
    const eclat = Math.sin((f.age / f.vie) * Math.PI);
    // The tail reaches back over 0.13 s of flight: at 400 pixels a second, 52 pixels.
    const queueX = f.x - f.vx * 0.13;
    const queueY = f.y - f.vy * 0.13;
    const trait = ctx.createLinearGradient(queueX, queueY, f.x, f.y);
    trait.addColorStop(0, 'rgba(200, 224, 255, 0)');
    trait.addColorStop(1, `rgba(240, 248, 255, ${0.9 * eclat})`);
    ctx.strokeStyle = trait;
    ctx.lineWidth = 2;
    ctx.lineCap = 'round';
    ctx.beginPath();
    ctx.moveTo(queueX, queueY);
    ctx.lineTo(f.x, f.y);
    ctx.stroke();
    disque(f.x, f.y, 1.7, '#f4f9ff', eclat);
    return true;
  }

  function image(t: number): void {
    raf = requestAnimationFrame(image);
    // The first image after a start has no predecessor, so nothing moves. The cap of 0.05 s keeps
    // flakes from leaping after a pause.
    const dt = avant ? Math.min(0.05, (t - avant) / 1000) : 0;
    avant = t;
    ctx.clearRect(0, 0, toile.width, toile.height);
    for (const f of flocons) {
      tombe(f, dt);
      disque(f.x, f.y, f.r, '#eaf3ff', f.opacite);
    }
    // The countdown goes on while a star flies. A star lives 1.1 s at most and the next is at
    // least 12 s away, so one slot is enough.
    prochaine -= dt;
    if (!filante && prochaine <= 0) {
      filante = nouvelleFilante(toile.width, toile.height);
      prochaine = hasardEntre(12, 28);
    }
    if (filante && !file(filante, dt)) filante = null;
  }

  function suisTitre(): void {
    // Not the computed value: while the title fades away it still says that it shows.
    const montre = titre.style.display !== 'none';
    // Reads as `montre === (raf > 0)`: the loop is already in the wanted state. The observer also
    // reports changes that leave `display` alone, and those must not start a second loop.
    if (montre === raf > 0) return;
    const contenu = document.getElementById('titleInner');
    contenu?.classList.toggle('reveal', montre);
    if (montre) {
      prepare();
      filante = null;
      prochaine = hasardEntre(5, 12);
      avant = 0;
      raf = requestAnimationFrame(image);
    } else {
      cancelAnimationFrame(raf);
      raf = 0;
    }
  }

  new MutationObserver(suisTitre).observe(titre, { attributeFilter: ['style', 'class'] });
  addEventListener('resize', () => {
    // A hidden title needs nothing here, because `suisTitre` prepares the canvas afresh at the
    // next showing.
    if (raf) prepare();
  });
  // The observer tells only of later changes, so the present state is read once by hand.
  suisTitre();
}

const titre = document.getElementById('title');
const toile = document.getElementById('titleSnow') as HTMLCanvasElement | null;
const ctx = toile?.getContext('2d');
if (titre && toile && ctx) neige(titre, toile, ctx);
