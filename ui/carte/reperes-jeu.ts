// Switch of the named squares on the snow (N), and the badge that names the player's.
import { enCarte } from '../../commun/coordonnees';
import { crMsg } from '../../commun/message';
import { REP_M, repereDe } from '../../commun/reperes';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { montreReperes } from '../../world/neige/reperes-neige';

export let MODE_REPERES = false;
let _repBadgeEl: HTMLElement | null = null;
/** Name that the badge shows; empty while it hides. */
let _repDernier = '';

const ici = { u: 0, v: 0 };

/** Where the sled is, or the free camera while it flies. The record is reused by the next call. */
export function placeRegardee(): Readonly<typeof ici> {
  const { freeCam } = etatJeu;
  const { x, z } = etatVue.camera.position;
  ici.u = freeCam ? enCarte(x) : etatLuge.rx;
  ici.v = freeCam ? enCarte(z) : etatLuge.rz;
  return ici;
}

async function copie(): Promise<void> {
  const code = _repDernier;
  try {
    await navigator.clipboard.writeText(code);
    crMsg(`🔤 ${code} copié`, 1600);
  } catch {
    crMsg(`🔤 ${code}`, 1600);
  }
}

export function reperesBascule(): void {
  MODE_REPERES = !MODE_REPERES;
  montreReperes(MODE_REPERES);
  if (!_repBadgeEl) {
    _repBadgeEl = document.getElementById('repBadge');
    _repBadgeEl?.addEventListener('click', copie);
  }
  const texte = MODE_REPERES ? `🔤 Repères\ncarreaux de ${REP_M} m` : '🔤 Repères masqués';
  crMsg(texte, 2600);
}

/** Each image; the page is written only when the square changes. */
export function repBadgeMaj(): void {
  const visible = MODE_REPERES && (etatJeu.playing || etatJeu.freeCam);
  const { u, v } = placeRegardee();
  const code = (visible && repereDe(u, v)) || '';
  if (code === _repDernier || !_repBadgeEl) return;
  _repDernier = code;
  _repBadgeEl.hidden = !code;
  _repBadgeEl.textContent = `🔤 ${code}`;
}
