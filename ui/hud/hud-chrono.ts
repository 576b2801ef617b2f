// Running time and boost gauge, at the top of the screen.
import { etatJeu } from '../../commun/etat-jeu';
import { _crMsCourse, _crNomMaj } from '../../modes/courses/course-jeu';
import { etatDescente } from '../../modes/descentes/etat-descente';
import { _chronoHUD } from '../../modes/progres/statistiques';
import { etatVue } from '../../render/scene/scene';
import { etatLuge } from '../../ride/glisse/etat-luge';
import { GLIDE_PUMP_REQ } from '../../ride/glisse/pompage';

let _timer: HTMLElement | null | undefined;
let _glide: HTMLElement | null | undefined;
let _icone: HTMLElement | null = null;
let _badge: HTMLElement | null = null;

function ecrit(el: HTMLElement, texte: string): void {
  if (el.textContent !== texte) el.textContent = texte;
}

/** Nothing at all while nothing is timed: no dash, no frozen zero. */
function texteChrono(): string {
  if (!etatJeu.playing) return '';
  if (etatDescente._crEnCours >= 0) return _chronoHUD(_crMsCourse() / 1000);
  return etatDescente._chrono ? _chronoHUD(etatLuge.elapsed) : '';
}

/** Once an image, after the camera. */
export function chronoHudMaj(): void {
  _timer ??= document.getElementById('timer');
  if (!_timer) return;
  _crNomMaj();
  ecrit(_timer, texteChrono());
}

/** Once an image: pumps of the chain, or GO. */
export function updateGlideHud(): void {
  if (_glide === undefined) {
    _glide = document.getElementById('glideHud');
    _icone = _glide?.querySelector('img') ?? null;
    _badge = document.getElementById('glideBadge');
  }
  if (!_glide || !_badge || !etatJeu.playing) return;
  // Measured time, so that the flash lasts as long on any display.
  if (etatLuge._boostFlash > 0) etatLuge._boostFlash -= etatVue._pasImgCur / 60;
  const arme = etatLuge._pumpStreak >= GLIDE_PUMP_REQ || etatLuge._boostFlash > 0;
  ecrit(_badge, arme ? 'GO' : String(Math.floor(etatLuge._pumpStreak)));
  if (_glide.classList.contains('armed') !== arme) _glide.classList.toggle('armed', arme);
  sauteIcone();
}

/** The icon jumps at each good pump and settles. */
function sauteIcone(): void {
  if (!_icone || etatLuge._glideBump === 0) return;
  if (etatLuge._glideBump > 0.02) {
    _icone.style.transform = `scale(${1 + 0.45 * etatLuge._glideBump})`;
    etatLuge._glideBump *= 0.85;
  } else {
    _icone.style.transform = '';
    etatLuge._glideBump = 0;
  }
}
