// Altitude left to the foot of the mountain: a figure and a bar that fills on the way down.
import { etatJeu } from '../../etat/etat-jeu';
import { etatVue } from '../../etat/etat-vue';
import { ALTI_SOMMET, altiBrut, graduations, rayonNorm } from '../carte/altimetre';

let _top: HTMLElement | null = null;
let _fill: HTMLElement | null = null;
let pret = false;
/** Last metre shown: the page is written only when it changes. */
let affiche = -1;

function prepare(): void {
  pret = true;
  _top = document.getElementById('progressTop');
  _fill = document.getElementById('progressBarFill');
  const traits = graduations(500).map(({ alt }) => {
    const trait = document.createElement('i');
    trait.style.top = `${(1 - alt / ALTI_SOMMET) * 100}%`;
    return trait;
  });
  document.getElementById('progressTicks')?.replaceChildren(...traits);
}

/** Once an image, after the sled has been drawn. */
export function hudAltitudeMaj(): void {
  if (!etatJeu.playing) return;
  if (!pret) prepare();
  const r = Math.min(1, rayonNorm(etatVue.RX, etatVue.RZ));
  const alt = altiBrut(r);
  if (alt === affiche) return;
  affiche = alt;
  if (_top) _top.textContent = `${alt} m`;
  if (_fill) _fill.style.height = `${(r * 100).toFixed(1)}%`;
}
