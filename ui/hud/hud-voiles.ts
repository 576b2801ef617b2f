// Veils over the picture: frost on ice, and a blurred ring around the rider after a boost.
import { Vector3 } from 'three';
import { partEn } from '../../commun/cadence';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { angleProche } from '../../terrain/formes/versants';
import { iceFactorAt } from '../../terrain/neige/glace-ici';

export const reglages = {
  ENABLE_ICE_FROST: true,
  /** Ice under the sled, 0 to 1, from which the frost is whole. */
  ICE_FROST_THRESH: 0.3,
  ICE_FROST_MAX: 1,
  /** Share of the way per sixtieth of a second at which frost comes and goes. */
  FROST_IN: 0.022,
  FROST_OUT: 0.05,
  ENABLE_BOOST_BLUR: true,
};

/** Writes an opacity that changed: the page lays its screens out anew at each writing. */
function opacite(id: string): (part: number) => void {
  let element: HTMLElement | null = null;
  let ecrite = '0.000';
  return (part) => {
    const texte = part.toFixed(3);
    if (texte === ecrite) return;
    element ??= document.getElementById(id);
    if (element) element.style.opacity = ecrite = texte;
  };
}

const montreGivre = opacite('frostFx');
const montreFlou = opacite('speedblur');

/** Opacity that the frost makes for, with ice of 0 to 1 under the runners. */
export const cibleGivre = (glace: number): number =>
  Math.min(1, glace / reglages.ICE_FROST_THRESH) * reglages.ICE_FROST_MAX;

let _frostCur = 0;

/** Each image: frost creeps in from the borders while the sled is on ice. */
export function updateIceFrost(dt: number): void {
  const { started, airborne, rx, rz } = etatLuge;
  const givre = reglages.ENABLE_ICE_FROST && etatJeu.playing && started && !airborne;
  const cible = givre ? cibleGivre(iceFactorAt(rx, rz)) : 0;
  const part = cible > _frostCur ? reglages.FROST_IN : reglages.FROST_OUT;
  _frostCur += (cible - _frostCur) * partEn(60 * dt, part);
  montreGivre(_frostCur);
}

const _tete = new Vector3();
/** Where the rider was on the screen, in pixels, and the way in which he moves there. */
let _sbPX = 0;
let _sbPY = 0;
let _sbAng = Math.PI / 2;

/** Each image, after the camera: all but the rider blurs along his way after a boost. */
export function updateBoostBlur(): void {
  const force = reglages.ENABLE_BOOST_BLUR ? etatLuge.pumpBlur : 0;
  const { x, y, z } = etatVue.rider.position;
  if (force > 0.04) _tete.set(x, y + 1, z).project(etatVue.camera);
  if (force <= 0.04 || _tete.z >= 1) {
    montreFlou(0);
    return;
  }
  const px = (0.5 + 0.5 * _tete.x) * innerWidth;
  const py = (0.5 - 0.5 * _tete.y) * innerHeight;
  const dx = px - _sbPX;
  const dy = py - _sbPY;
  _sbPX = px;
  _sbPY = py;
  if (Math.hypot(dx, dy) > 1.2) {
    _sbAng += 0.3 * angleProche(Math.atan2(dy, dx) - _sbAng);
  }
  // The veil keeps still and only its mask turns: Chromium blurs nothing behind a turned element.
  const long = Math.round(0.29 * innerWidth);
  const large = Math.round(0.07 * innerHeight);
  document
    .getElementById('speedblurForme')
    ?.setAttribute(
      'gradientTransform',
      `translate(${px} ${py}) rotate(${(_sbAng * 180) / Math.PI}) scale(${long} ${large})`,
    );
  const voile = document.getElementById('speedblur');
  if (voile) voile.style.backdropFilter = `blur(${Math.min(12, 8 * force).toFixed(1)}px)`;
  montreFlou(Math.min(1, force));
}
