// Keys that ask the console without opening it: what it finds, or why it can't, shows on the screen.

import { _crMsg } from '../commun/message';
import { muet } from '../commun/muet';
import { etatJeu } from '../etat/etat-jeu';
import { toggleHideUI, uiHidden } from './outils-hud';

type Commande = (...args: unknown[]) => unknown;

/** Calls a command of `__M`; a failure shows behind `icone`, or is noted when there is none. */
export async function demande(nom: string, icone: string, ...args: unknown[]): Promise<unknown> {
  try {
    const { __M } = globalThis as { __M?: Record<string, Commande> };
    if (!__M?.[nom]) throw new Error(`__M.${nom} n’existe pas ici`);
    return await __M[nom](...args);
  } catch (e) {
    if (icone) _crMsg(`${icone} ${(e as Error).message}`, 5000);
    else muet(e, `touche:${nom}`);
    return undefined;
  }
}

/** How the rider moved before the pause that this key has just made. */
export async function mouvementMontre(): Promise<void> {
  if (!etatJeu.paused) return;
  const r = (await demande('lugeur', '🛷')) as Record<string, number> | undefined;
  if (!r) return;
  _crMsg(
    [
      `🛷 avance ${r.av_med} cm/image (mini ${r.av_min}, pire ${r.av_max}) · ${r.figees} image(s) figee(s)`,
      `⏱️ ${r.dt_med} ms entre images (pire ${r.dt_pire})`,
      `↕️ cassure de hauteur ${r.cy_med} cm (pire ${r.cy_max}, ${r.cy_sup3} au-dessus de 3)`,
    ].join('\n'),
    20_000,
  );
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
