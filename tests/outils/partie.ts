// Steps that every journey through the game begins with.
import { readFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import type { Course } from '../../etat/etat-descente';

/** The author console, as tests use it. */
export interface ConsoleJeu {
  tp(u: number, v: number): unknown;
  setYaw(degres: number): unknown;
  setPump(v: number | null): unknown;
  step(n: number): unknown;
  state(): Record<string, number | boolean | string>;
  silences(v?: 'raz'): unknown;
  brut(): { rx: number; rz: number; yaw: number; s: number; air: boolean };
  objets(type: string): { u: number; v: number }[];
}

/** The races as the page loads them. */
export const COURSES: Course[] = JSON.parse(
  readFileSync('en-ligne/assets/img/Relief/courses.json', 'utf8'),
);

/** The title is up, and behind it the whole game is ready. */
export async function attendTitre(page: Page): Promise<void> {
  await page.locator('#title.pret').waitFor({ state: 'attached', timeout: 120_000 });
}

/** From the title into play, by the keyboard. */
export async function nouvellePartie(page: Page): Promise<void> {
  await attendTitre(page);
  await presseJouer(page);
}

/** The same as soon as the button shows, however much is missing behind the title. */
export async function presseJouer(page: Page): Promise<void> {
  await page.locator('#titlePlay').focus();
  await page.keyboard.press('Enter');
  await page.waitForFunction(
    () => document.getElementById('title')?.style.display === 'none',
    null,
    { timeout: 180_000 },
  );
}
