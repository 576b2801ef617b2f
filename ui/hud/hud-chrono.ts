// Running time and boost gauge, at the top of the screen.

import { etatDescente } from '../../etat/etat-descente';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge } from '../../etat/etat-luge';
import { crMsCourse } from '../../modes/courses/course-chrono';
import { crNomMaj } from '../../modes/courses/course-jeu';
import { chronoHUD, enDixiemes } from '../../modes/progres/statistiques';
import { GLIDE_PUMP_REQ } from '../../ride/glisse/pompage';

let _timer: HTMLElement | null | undefined;
let _glide: HTMLElement | null | undefined;
let _icone: HTMLElement | null = null;
let _badge: HTMLElement | null = null;

/** What shows now, so that the page is written only when a figure changes. */
let dixieme = Number.NaN;
let pompes = Number.NaN;
let saut = 0;

/** Tenths of a second to show, -1 for none: while nothing is timed the timer says nothing. */
function temps(): number {
  if (!etatJeu.playing) return -1;
  if (etatDescente.crEnCours >= 0) return enDixiemes(crMsCourse() / 1000);
  return etatDescente.chrono ? enDixiemes(etatLuge.elapsed) : -1;
}

/** Once an image, after the camera. */
export function chronoHudMaj(): void {
  crNomMaj();
  const d = temps();
  if (d === dixieme) return;
  dixieme = d;
  _timer ??= document.getElementById('timer');
  if (_timer) _timer.textContent = d < 0 ? '' : chronoHUD(d / 10);
}

/** Once an image: pumps of the chain, or GO. */
export function updateGlideHud(): void {
  if (!etatJeu.playing) return;
  if (_glide === undefined) {
    _glide = document.getElementById('glideHud');
    _icone = _glide?.querySelector('img') ?? null;
    _badge = document.getElementById('glideBadge');
  }
  const arme = etatLuge.pumpStreak >= GLIDE_PUMP_REQ || etatLuge.boostFlash > 0;
  const n = arme ? -1 : Math.floor(etatLuge.pumpStreak);
  if (n !== pompes) {
    pompes = n;
    if (_badge) _badge.textContent = arme ? 'GO' : String(n);
    _glide?.classList.toggle('armed', arme);
  }
  sauteIcone();
}

/** The icon jumps at each good pump and settles. */
function sauteIcone(): void {
  const { glideBump } = etatLuge;
  if (!_icone || glideBump === saut) return;
  saut = glideBump;
  _icone.style.transform = saut > 0 ? `scale(${1 + 0.45 * saut})` : '';
}
