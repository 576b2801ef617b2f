// Keys that ask the console without opening it: what it finds, or why it can't, shows on the screen.

import { clampv } from '../commun/calcul';
import { crMsg } from '../commun/message';
import { muet } from '../commun/muet';
import { etatJeu } from '../etat/etat-jeu';
import { etatVue } from '../etat/etat-vue';
import { casteursAutour } from '../render/ombres/ombres-casteurs';
import { casteurs } from './commandes/commandes-ombres';
import { toggleHideUI, uiHidden } from './outils-hud';

type Commande = (...args: unknown[]) => unknown;

/** Calls a command of `__M`; a failure shows behind `icone`, or is noted when there is none. */
export async function demande(nom: string, icone: string, ...args: unknown[]): Promise<unknown> {
  try {
    const { __M } = globalThis as { __M?: Record<string, Commande> };
    if (!__M?.[nom]) throw new Error(`__M.${nom} n’existe pas ici`);
    return await __M[nom](...args);
  } catch (e) {
    if (icone) crMsg(`${icone} ${(e as Error).message}`, 5000);
    else muet(e, `touche:${nom}`);
    return undefined;
  }
}

/** How the rider moved before the pause that this key has just made. */
export async function mouvementMontre(): Promise<void> {
  if (!etatJeu.paused) return;
  const r = (await demande('lugeur', '🛷')) as Record<string, number> | undefined;
  if (!r) return;
  crMsg(
    [
      `🛷 avance ${r.av_med} cm/image (mini ${r.av_min}, pire ${r.av_max}) · ${r.figees} image(s) figee(s)`,
      `⏱️ ${r.dt_med} ms entre images (pire ${r.dt_pire})`,
      `↕️ cassure de hauteur ${r.cy_med} cm (pire ${r.cy_max}, ${r.cy_sup3} au-dessus de 3)`,
    ].join('\n'),
    20_000,
  );
}

/** Most steps that the game plays for one. */
const ACCELERE_MAX = 8;

/** Makes the game run faster by one step for each, or slower. */
export function accelere(sens: 1 | -1): void {
  // There the same keys size what is chosen.
  if (etatJeu.editMode) return;
  const n = clampv(etatJeu.simSteps + sens, 1, ACCELERE_MAX);
  etatJeu.simSteps = n;
  crMsg(n > 1 ? `🚀 Jeu ${n} fois plus rapide` : '▶️ Vitesse normale', 1500);
}

let casteursVus = false;

/** Shows who throws the shadows of trees and stones, and says which is which; or hides them again. */
export function casteursBascule(): void {
  casteursVus = !casteursVus;
  crMsg(`🌑 ${casteurs(casteursVus)}`, 5000);
}

/** Under the free camera they stand around it. */
export function casteursSuivent(): void {
  if (casteursVus) casteursAutour(etatVue.camera.position);
}

/** Keeps the game's picture without its interface. */
export function photoNue(): void {
  const avant = uiHidden();
  if (!avant) toggleHideUI();
  setTimeout(async () => {
    await demande('photo', '📸', `photo-${Date.now() % 100_000}`, 'jeu');
    if (!avant) toggleHideUI();
  }, 30);
}
