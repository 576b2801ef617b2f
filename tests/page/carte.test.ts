// The plan of the mountain as somebody uses it who was told a race's name and a riddle: by keys, by
// mouse, with a gamepad that isn't there, and in the middle of a race.
import { afterAll, beforeAll, expect, test } from 'vitest';
import { vaA } from '../outils/menus';
import { type Jeu, ouvreJeu } from '../outils/page';
import { COURSES, type ConsoleJeu, nouvellePartie } from '../outils/partie';

/**
 * Drives the plan in one shared page by keyboard, mouse and a made-up gamepad, and checks the
 * result in the DOM, in the canvas pixels and in localStorage. The gamepad is a plain object on
 * `window` that the helpers change from outside and the game reads through
 * `navigator.getGamepads`. The tests depend on their order: each closes what it opened, and the
 * race test starts from the place to which the gamepad test travelled.
 */
declare const __M: ConsoleJeu;
declare const pad: { axes: number[]; buttons: { pressed: boolean }[]; la: boolean };

let jeu: Jeu;
beforeAll(async () => {
  jeu = await ouvreJeu({
    avant: () => {
      // The factory makes a separate object for each button; with one shared object, pressing one
      // would press all 17.
      const buttons = Array.from({ length: 17 }, () => ({ pressed: false, value: 0 }));
      const pad = { id: 'Xbox', index: 0, connected: true, axes: [0, 0, 0, 0], buttons, la: false };
      Object.assign(window, { pad });
      // Hands out the same object at each call, so a changed axis or button is seen at the next
      // poll. While `la` is false the list is empty, as with nothing plugged in.
      navigator.getGamepads = () => (pad.la ? [pad as unknown as Gamepad] : []);
    },
  });
  // The last test reads the clipboard back, which the browser refuses without this permission.
  await jeu.contexte.grantPermissions(['clipboard-read', 'clipboard-write']);
  await nouvellePartie(jeu.page);
});
afterAll(() => jeu?.ferme());

const visible = (selecteur: string) => jeu.page.locator(selecteur).isVisible();
const texte = (selecteur: string) => jeu.page.locator(selecteur).innerText();
const presse = async (...touches: string[]) => {
  for (const touche of touches) await jeu.page.keyboard.press(touche);
};

/** Holds a button for a few images. */
async function appuie(...boutons: number[]): Promise<void> {
  for (const bouton of boutons) {
    await jeu.page.evaluate(async (b) => {
      // First an image in which the screen that has just come sees it released.
      for (const tenu of [false, true, false]) {
        pad.buttons[b].pressed = tenu;
        // Two images for each state, because this callback may run before the game's own in the
        // first one; by the second, a loop that polls once an image has seen the change.
        for (let i = 0; i < 2; i++) await new Promise(requestAnimationFrame);
      }
    }, bouton);
  }
}
/**
 * Indices into `pad.buttons`, in the order of the standard gamepad layout: 12, 13 and 14 are up,
 * down and left on the cross.
 */
const [A, B, X, LB, SELECT, START, HAUT, BAS, GAUCHE] = [0, 1, 2, 4, 8, 9, 12, 13, 14];

/**
 * The browser sends no event for a made-up pad, so it is sent by hand, and the same one whether
 * the pad comes or goes.
 */
const branche = (la: boolean) =>
  jeu.page.evaluate((la) => {
    pad.la = la;
    window.dispatchEvent(new Event('gamepadconnected'));
  }, la);

/** Metres between the sled and the start of the race, once the ink has gone. */
async function arriveA(nom: string): Promise<number> {
  await jeu.page.waitForFunction(() => !document.querySelector('.cd-transition-layer.visible'));
  const { rx, rz } = await jeu.page.evaluate(() => __M.brut());
  const { depart } = COURSES.find((c) => c.nom === nom)!;
  // Turns shares of the map into metres from its middle before comparing: rx = 0.502 is 10 m.
  return Math.hypot((rx - 0.5) * 5000 - depart[0], (rz - 0.5) * 5000 - depart[1]);
}

/** Middle of the waypoint as drawn, in pixels of the plan on the screen. */
const epingle = () =>
  jeu.page.evaluate(() => {
    const cv = document.getElementById('carteCv') as HTMLCanvasElement;
    const { data } = cv.getContext('2d')!.getImageData(0, 0, cv.width, cv.height);
    let [n, x, y] = [0, 0, 0];
    for (let i = 0; i < data.length; i += 4) {
      // Counts only pixels of exactly this yellow, so blended edges stay out of the average.
      if (data[i] !== 255 || data[i + 1] !== 212 || data[i + 2] !== 0) continue;
      n++;
      // Four bytes make a pixel: on a canvas 800 wide, i = 6408 is pixel 1602, column 2 of row 2,
      // whose middle is 2.5, 2.5.
      x += ((i / 4) % cv.width) + 0.5;
      y += Math.floor(i / 4 / cv.width) + 0.5;
    }
    // Canvas pixels may be finer than those of the page: 1600 shown at a width of 800 gives 0.5,
    // which makes the result comparable with a mouse position.
    const echelle = cv.getBoundingClientRect().width / cv.width;
    return n ? [(x / n) * echelle, (y / n) * echelle] : null;
  });

test('each way of closing leads back to where the plan was opened', async () => {
  const ferme: Record<string, () => Promise<unknown>> = {
    Escape: () => presse('Escape'),
    M: () => presse('m'),
    '✕': () => jeu.page.click('#carteClose'),
    'beside the plan': () => jeu.page.mouse.click(3, 300),
    B: () => appuie(B),
    Start: () => appuie(START),
    Select: () => appuie(SELECT),
  };
  const devant = async () => ({
    plan: await visible('#cartePanel'),
    pause: await visible('#pause'),
  });
  await branche(true);
  // Goes through all ways of closing twice, first from the ride, then from the pause. Escape opens
  // the pause only once, since each closing must lead back to it.
  for (const enPause of [false, true]) {
    if (enPause) await presse('Escape');
    for (const [nom, fait] of Object.entries(ferme)) {
      if (enPause) await jeu.page.click('[data-act=carte]');
      else await presse('m');
      expect(await devant(), nom).toEqual({ plan: true, pause: false });
      await fait();
      expect(await devant(), nom).toEqual({ plan: false, pause: enPause });
    }
  }
  await branche(false);
  await presse('Escape');
});

test('by keys: from the pause to the start of a race that one knows by name', async () => {
  await presse('Escape');
  const choisi = () => jeu.page.locator('#pause .sel').getAttribute('data-act');
  // Bounded, so that a missing entry ends in a failed expectation below instead of an endless
  // loop.
  for (let i = 0; i < 8 && (await choisi()) !== 'carte'; i++) await presse('ArrowDown');
  await presse('Enter');
  expect(await jeu.page.locator('#carteListe .indice').count()).toBe(50);
  expect(await texte('#carteListe .indice.sel')).toMatch(/altimètre vers|piste|versant/i);
  await presse('ArrowLeft');
  await vaA(jeu.page, 'MACBA');
  await presse('Enter');
  expect(await arriveA('MACBA')).toBeLessThan(5);
  expect(await texte('#radarDist')).toMatch(/^MACBA · \d+ m$/);
  expect(await visible('#pause')).toBe(false);
});

test('by mouse: the waypoint lies under the click, in every window', async () => {
  await presse('m');
  // Moves on by 0.15 for each window, so a waypoint left from the previous click can't pass for
  // the new one.
  let part = 0.3;
  for (const [width, height] of [
    [1280, 720],
    [1600, 900],
    [1000, 800],
  ]) {
    const avant = await epingle();
    const large = () =>
      jeu.page.evaluate(() => document.getElementById('carteCv')!.getBoundingClientRect().width);
    const ancien = await large();
    await jeu.page.setViewportSize({ width, height });
    // Waits for the new layout and for a canvas resized to match it; measured earlier, the pin
    // would come from the old picture.
    await jeu.page.waitForFunction((a) => {
      const cv = document.getElementById('carteCv') as HTMLCanvasElement;
      return cv.clientWidth !== Math.round(a) && cv.width === cv.clientWidth * devicePixelRatio;
    }, ancien);
    const cote = await large();
    const ici = await epingle();
    // The waypoint keeps its share of the plan: at 240 on a plan 800 wide, it must lie at 300 on
    // one 1000 wide. Skipped while there is no pin to compare.
    if (avant && ici) expect(Math.abs(ici[0] - (avant[0] * cote) / ancien)).toBeLessThan(1);
    const [x, y] = [Math.round(part * cote), Math.round((1 - part) * cote)];
    await jeu.page.click('#carteCv', { position: { x, y } });
    const pose = (await epingle())!;
    expect(Math.hypot(pose[0] - x, pose[1] - y)).toBeLessThan(1);
    part += 0.15;
  }
  await presse('Delete');
  expect(await epingle()).toBe(null);
  await presse('m');
});

test('in the smallest window all that explains the plan is in sight', async () => {
  const { width, height } = jeu.page.viewportSize()!;
  await jeu.page.setViewportSize({ width: 1024, height: 576 });
  await presse('m');
  for (const la of [false, true]) {
    await branche(la);
    // Height of the text that sticks out below the box; 0 means that nobody has to scroll. Tried
    // with and without the gamepad.
    const coupe = await jeu.page
      .locator('#carteGauche')
      .evaluate((el) => el.scrollHeight - el.clientHeight);
    expect(coupe, `gamepad: ${la}`).toBe(0);
  }
  await branche(false);
  await presse('m');
  await jeu.page.setViewportSize({ width, height });
});

test('with a gamepad: aims, marks, erases, travels', async () => {
  const repere = () => jeu.page.evaluate(() => localStorage.getItem('crivane.waypoints'));
  await branche(true);
  await presse('Escape');
  // A worn stick rests beside its centre: the pause learns where, and no text scrolls by itself.
  await jeu.page.evaluate(async () => {
    pad.axes = [0.22, 0.22, 0, 0];
    for (let i = 0; i < 100; i++) await new Promise(requestAnimationFrame);
  });
  await jeu.page.click('[data-act=info]');
  const lu = await jeu.page.evaluate(async () => {
    for (let i = 0; i < 9; i++) await new Promise(requestAnimationFrame);
    return document.getElementById('infoCard')!.scrollTop;
  });
  expect(lu).toBe(0);
  await presse('Escape');
  await jeu.page.click('[data-act=carte]');
  expect(await texte('#carteAide')).toContain('poser le repère');
  const choisi = () => texte('#carteListe .sel');
  const premier = await choisi();
  await jeu.page.evaluate(() => {
    pad.axes[0] = 1;
  });
  await appuie(BAS);
  // Lets the stick go back to its worn rest, not to 0, and reads the sled's place, from which the
  // aim set out.
  const depart = await jeu.page.evaluate(() => {
    pad.axes[0] = 0.22;
    return __M.brut();
  });
  expect(await choisi()).not.toBe(premier);
  await appuie(LB);
  const [{ u, v }] = JSON.parse((await repere())!);
  // At least 50 m to the right on a map of 5000 m. The other axis rested at 0.22 all the while, so
  // v must not have moved at all.
  expect(u).toBeGreaterThan(depart.rx + 0.01);
  expect(v).toBe(depart.rz);
  await appuie(X);
  expect(await repere()).toBe('[]');
  await appuie(GAUCHE);
  // Same search as by keys, but each step is a press on the cross, down or up by the sign that
  // `vaA` passes.
  await vaA(jeu.page, 'Le CAC', (sens) => appuie(sens > 0 ? BAS : HAUT));
  await appuie(A);
  expect(await arriveA('Le CAC')).toBeLessThan(5);
  await branche(false);
});

test('in a race the plan says that it takes nobody away, and the clock waits', async () => {
  // The sled stands at the start of Le CAC since the last test; leaning forward while steps are
  // played takes it into the race, whose name then appears.
  await jeu.page.keyboard.down('ArrowUp');
  await jeu.page.evaluate(async () => {
    while (!document.querySelector('.crNom')?.textContent) {
      __M.step(4);
      await new Promise(requestAnimationFrame);
    }
  });
  await jeu.page.keyboard.up('ArrowUp');
  await presse('m');
  expect(await texte('#carteInfo')).toMatch(/^Termine ou abandonne ta course .* R .* départ\.$/);
  expect(await jeu.page.locator('#carteListe .cRow').count()).toBe(4 + COURSES.length);
  // Takes what follows the last colon and turns the comma into a point: "1:07,4" gives 7.4.
  const secondes = async () => Number((await texte('#timer')).split(':').pop()!.replace(',', '.'));
  const avant = await secondes();
  await presse('ArrowDown', 'Enter');
  await jeu.page.locator('.vRow').last().click();
  expect(await visible('#cartePanel')).toBe(true);
  await jeu.page.waitForTimeout(2000);
  await presse('Escape');
  // Two seconds passed with the plan open, so a clock that ran on would exceed 1.5; the margin
  // covers the moments around opening and closing.
  expect((await secondes()) - avant).toBeLessThan(1.5);
  expect(await texte('.crNom')).toBe('Le CAC');
});

test('the badge copies the name of the square', async () => {
  await presse('n');
  await jeu.page.click('#repBadge');
  // Copying is asynchronous: read before this message, the clipboard could still be empty.
  await jeu.page.waitForFunction(() => /copié/.test(document.querySelector('.crMsg')!.textContent));
  expect(await jeu.page.evaluate(() => navigator.clipboard.readText())).toMatch(/^[A-T]\d+$/);
});
