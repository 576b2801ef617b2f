// Finds a line of a menu by what it says, so that a new line turns no journey red.
import type { Page } from 'playwright-core';

/** The selected line of whatever menu lies in front. */
const CHOISI = [
  '#pause .sel',
  '#quitConfirm .sel',
  '#savesList .sel',
  // The saved games lie over the title, whose line stays lit; it also fades for a while over the game.
  'body:not(:has(#savesList .sel:visible)) #title:not([style*="none"]) .foc',
  // The plan keeps a line in each of its two lists.
  '#cartePanel.aGauche .vRow.sel',
  '#cartePanel:not(.aGauche) .cRow.sel',
].join();

export const choisi = (page: Page) => page.locator(CHOISI).filter({ visible: true }).last();

/**
 * Goes from line to line, first down, then up, until the one that holds this text is selected.
 * `pas` moves by one line down (1) or up (-1): by keys, unless a journey has other means.
 */
export async function vaA(
  page: Page,
  texte: string | RegExp,
  pas = (sens: number): Promise<unknown> => page.keyboard.press(sens > 0 ? 'ArrowDown' : 'ArrowUp'),
): Promise<void> {
  const lues: string[] = [];
  for (const sens of [1, -1]) {
    for (let n = 0; n < 60; n++) {
      // As written in the page, whatever the styles make of it.
      const ligne = (await choisi(page).textContent())?.trim() ?? '';
      if (typeof texte === 'string' ? ligne.includes(texte) : texte.test(ligne)) return;
      // The end of a menu that doesn't go round.
      if (n > 0 && ligne === lues.at(-1)) break;
      lues.push(ligne);
      await pas(sens);
    }
  }
  throw new Error(`No line says ${texte}: ${[...new Set(lues)].join(' | ')}`);
}
