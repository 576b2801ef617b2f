// Through the menus as a player goes: by keys, then with a gamepad that isn't there.
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { choisi as ligneChoisie, vaA } from '../outils/menus';
import { type Jeu, ouvreJeu } from '../outils/page';
import { attendTitre } from '../outils/partie';

/**
 * Shared by the groups in turn. The helpers below read it when they are called, so they follow
 * whichever page was opened last.
 */
let jeu: Jeu;

/**
 * Answers at once, without waiting. It suits states that a key press has already settled; for
 * anything that takes time use `attend`.
 */
const visible = (selecteur: string) => jeu.page.locator(selecteur).first().isVisible();
const choisi = () => ligneChoisie(jeu.page);
/** Goes to the line that says this, and presses it. */
const ouvreLigne = async (texte: string) => {
  await vaA(jeu.page, texte);
  await presse('Enter');
};
/**
 * Waits up to two minutes, which leaves room for loading. An element that isn't in the page at all
 * also counts as hidden.
 */
const attend = (selecteur: string, state: 'visible' | 'hidden' = 'visible') =>
  jeu.page.locator(selecteur).first().waitFor({ state, timeout: 120_000 });
const presse = async (...touches: string[]) => {
  for (const touche of touches) await jeu.page.keyboard.press(touche);
};

/** Nothing can be stored until `magasinRendu`. */
const magasinPlein = () =>
  jeu.page.evaluate(() => {
    // The real method is kept by `rend` on the window, since the call that restores it is a
    // separate one. Calling `magasinPlein` twice without `magasinRendu` between them would keep
    // the failing method as the real one.
    const vrai = Storage.prototype.setItem;
    Object.assign(window, { rend: () => Object.assign(Storage.prototype, { setItem: vrai }) });
    Storage.prototype.setItem = () => {
      throw new Error('plein');
    };
  });
const magasinRendu = () => jeu.page.evaluate(() => (window as unknown as { rend(): void }).rend());

async function ouvre(avant?: () => void, stockage?: Record<string, string>): Promise<void> {
  // `jeu` is set before the wait for the title, so the page can be closed even if the title
  // doesn't come.
  jeu = await ouvreJeu({ avant, stockage });
  await attendTitre(jeu.page);
}

describe('by keys', () => {
  // One page serves the whole group. Each test starts on the screen where the one before it
  // stopped, so their order counts and none can be run alone.
  beforeAll(() => ouvre());
  afterAll(() => jeu?.ferme());

  test('a new game, paused by a window that loses the focus, and by nothing twice', async () => {
    expect(await visible('#titleContinue')).toBe(false);
    await presse('Enter', 'Enter');
    await attend('#title', 'hidden');
    expect(await visible('#glideHud')).toBe(true);
    // Both events come in one go. If losing the focus toggled the pause instead of setting it, the
    // second would take it away again.
    await jeu.page.evaluate(() => {
      window.dispatchEvent(new Event('blur'));
      window.dispatchEvent(new Event('blur'));
    });
    await attend('#pause');
    expect(await choisi().innerText()).toBe('Reprendre');
  });

  test('settings change at once and stay', async () => {
    await ouvreLigne('Réglages');
    await vaA(jeu.page, 'Résolution');
    await presse('ArrowLeft');
    await vaA(jeu.page, 'Textes');
    await presse('ArrowRight', 'ArrowRight', 'ArrowRight');
    // A no-break space stands between the number and the percent sign; an ordinary one here
    // wouldn't match.
    expect(await jeu.page.locator('#setResLabel').innerText()).toContain('85\u00a0%');
    expect(await jeu.page.locator('#setTextesLabel').innerText()).toContain('150\u00a0%');
    // The two settings are stored apart: the resolution as a number inside the JSON of the
    // preferences, the text size as a string under its own key.
    const stocke = await jeu.page.evaluate(() => [
      JSON.parse(localStorage.getItem('crivane.prefs') ?? '').renderScale,
      localStorage.getItem('crivane.tailleTextes'),
    ]);
    expect(stocke).toEqual([0.85, '1.5']);
    // With the store full, one step left takes the texts from 150 % to 125 %. The write fails and
    // the player is told, but the page keeps the new size, which is written further down.
    await magasinPlein();
    await presse('ArrowLeft');
    await jeu.page.getByText('Réglage non enregistré').waitFor();
    await magasinRendu();
    await presse('Escape');
    // The first Escape goes from the settings back to the main list, the second closes the pause.
    expect(await visible('#pause h2.mainOnly')).toBe(true);
    await presse('Escape');
    expect(await visible('#pause')).toBe(false);
    // The next saved game finds room for both.
    await presse('p');
    expect(await jeu.page.evaluate(() => localStorage.getItem('crivane.tailleTextes'))).toBe(
      '1.25',
    );
    // Back to the ride, where the next test presses `p`.
    await presse('Escape');
  });

  test('the second click of a double-click spares what the first put there', async () => {
    const { page } = jeu;
    await presse('p');
    // The list that opens has other buttons at the same place.
    const { x, y, width, height } = (await page
      .locator('#pause [data-act=settings]')
      .boundingBox())!;
    // Joins the texts of the settings' buttons into one string with single spaces, so that a
    // change in any of them shows.
    const reglages = async () =>
      (await page.locator('#pause .pbtn.setOnly').allTextContents()).join().replace(/\s+/g, ' ');
    const avant = await reglages();
    // Clicks a point, not an element: the second click lands on whatever button has taken that
    // place by then. A locator's double-click wouldn't state this as plainly.
    await page.mouse.dblclick(x + width / 2, y + height / 2);
    expect(await visible('#pause h2.setOnly')).toBe(true);
    expect(await reglages()).toBe(avant);
    // On one button each click counts: sound off and on again.
    await page.locator('#pause [data-act=sound]').dblclick();
    expect(await reglages()).toBe(avant);
    // Three clicks are an odd number, so the sound ends up switched over; the two before brought
    // it back to where it was.
    await page.locator('#pause [data-act=sound]').click({ clickCount: 3 });
    expect(await reglages()).not.toBe(avant);
    // Once the press has been seen the button stays as it is.
    const bouge = await page.locator('#pause [data-act=sound]').evaluate(async (b: HTMLElement) => {
      // Follows the press image by image until its class is gone, then counts the animations that
      // still run. Taking the class off must not set off another one.
      b.click();
      while (b.classList.contains('press')) await new Promise(requestAnimationFrame);
      return b.getAnimations().filter((a) => a.playState === 'running').length;
    });
    expect(bouge).toBe(0);
    await presse('Escape', 'Escape');
  });

  test('a held key never answers the question; when the save fails the player decides', async () => {
    await presse('p');
    await vaA(jeu.page, 'Quitter');
    await magasinPlein();
    // A second `down` without an `up` reaches the page as the repeat of a held key. The first
    // opens the question; the repeat must leave it unanswered, with its line still selected.
    await jeu.page.keyboard.down('Enter');
    await jeu.page.keyboard.down('Enter');
    await jeu.page.keyboard.up('Enter');
    expect(await choisi().innerText()).toBe('Quitter');
    // A fresh press does answer. The save throws, so instead of leaving, the game shows what
    // failed and offers a choice.
    await presse('Enter');
    await attend('[data-qc=savequit]');
    expect(await jeu.page.locator('#qcText').innerText()).toContain('échoué');
    await magasinRendu();
    // With the store working again, the same press saves and leads to the title, which now has a
    // game to continue.
    await presse('Enter');
    await attend('#title');
    expect(await choisi().innerText()).toMatch(/continuer/i);
    // Nothing stands there before its turn, with the others still to come.
    const enAvance = await jeu.page
      .locator('#titleInner > *')
      .evaluateAll(
        (tous) => tous.filter((el) => getComputedStyle(el).animationName === 'none').length,
      );
    // `none` is the computed name for an element without an animation, and such an element would
    // stand there from the first image.
    expect(enAvance).toBe(0);
    const [partie] = await jeu.page.evaluate(() =>
      JSON.parse(localStorage.getItem('crivane.saves') ?? ''),
    );
    // Looks that no star has unlocked yet don't enter the game.
    expect(partie).toMatchObject({ neon: '', glass: false });
  });

  test('a saved game is renamed as plain text, deleted and taken back', async () => {
    await ouvreLigne('Comment jouer');
    expect(await visible('#credits')).toBe(true);
    await presse('Enter');
    await ouvreLigne('mes parties');
    await presse('F2');
    // Read as markup, the name would show as `Nuit` alone. Finding the tags in the visible text
    // proves that it was put in as text.
    await jeu.page.keyboard.type('<b>Nuit</b>');
    await presse('Enter');
    const nom = jeu.page.locator('#savesList strong');
    expect(await nom.innerText()).toBe('<b>Nuit</b>');
    await presse('Delete');
    // `count` doesn't wait, so the line must be gone by the time the key press returns.
    expect(await nom.count()).toBe(0);
    await presse('Control+z');
    expect(await nom.innerText()).toBe('<b>Nuit</b>');
  });

  test('a click beside the list closes it, but not one that only ends the writing of a name', async () => {
    const cliqueACote = () => jeu.page.mouse.click(5, 5);
    // F2 opens the field for the name. The first click outside ends the writing and leaves the
    // list open; the second, with nothing being written, closes it.
    await presse('F2');
    await cliqueACote();
    expect(await visible('#savesModal')).toBe(true);
    await cliqueACote();
    expect(await visible('#savesModal')).toBe(false);
    // The next test needs the list open.
    await ouvreLigne('mes parties');
  });

  test('games leave in a file, and come back from it', async () => {
    const { page } = jeu;
    // Nobody would answer the dialog that asks for a place.
    await page.evaluate(() => Object.assign(window, { showSaveFilePicker: undefined }));
    // Listens before the click, or the download could start unheard.
    const telechargement = page.waitForEvent('download');
    await page.getByText('Exporter mes parties').last().click();
    const fichier = await (await telechargement).path();
    expect((await telechargement).suggestedFilename()).toMatch(/^crivane-\d{4}-\d\d-\d\d\.json$/);
    // The game is deleted so that the file has one to bring back; the message below counts it.
    await page.locator('#savesList .svDel').click();
    const choix = page.locator('input[type=file]');
    // JSON cut off in the middle: it must be refused with a message, and the same field must then
    // accept the good file.
    await choix.setInputFiles({ name: 'x.json', mimeType: '', buffer: Buffer.from('{"a":') });
    const message = page.locator('#savesMessage');
    await message.getByText('Fichier de parties invalide').waitFor();
    await choix.setInputFiles(fichier);
    await message.getByText('1 partie(s) à importer').waitFor();
    // The next press does what the player came for, not the contrary.
    await presse('ArrowRight');
    expect(await choisi().innerText()).toBe('Annuler l’import');
    // Right on the last button stays there, so Left then leads to the import. If the two buttons
    // went round in a circle, this pair of keys would end on the cancelling one.
    await presse('ArrowRight', 'ArrowLeft');
    expect(await choisi().innerText()).toBe('Importer ces parties');
    // An import that finds no room must leave its offer standing: once the store is back, the same
    // button works without choosing the file again.
    await magasinPlein();
    await presse('Enter');
    await message.getByText('La place manque').waitFor();
    await magasinRendu();
    // A successful import loads the page anew. The wait starts before the click so that the event
    // isn't missed.
    const rouvert = page.waitForEvent('load');
    await page.getByText('Importer ces parties').click();
    await rouvert;
    await attendTitre(page);
    await ouvreLigne('mes parties');
    expect(await page.locator('#savesList strong').innerText()).toBe('<b>Nuit</b>');
    expect(await page.getByText('Revenir avant le dernier import').count()).toBe(1);
  });

  test('in a long list no selected line hides, and a game that came back is selected', async () => {
    // Multiplies the one saved game into eight, each with its own id and name, straight in the
    // store. Closing and reopening the list below makes it show them.
    await jeu.page.evaluate(() => {
      const [partie] = JSON.parse(localStorage.getItem('crivane.saves') ?? '');
      const parties = Array.from({ length: 8 }, (_, i) => {
        return { ...partie, id: i + 1, nom: `Partie ${i + 1}` };
      });
      localStorage.setItem('crivane.saves', JSON.stringify(parties));
    });
    await presse('Escape');
    await ouvreLigne('mes parties');
    // Looks at what lies on top at the middle of the line, 4 pixels inside each edge: for a line
    // from 100 to 140, at 104 and 136. Outside the window `elementFromPoint` gives null, which no
    // line contains, so a line scrolled away fails too.
    const auJour = () =>
      choisi().evaluate((ligne) => {
        const { x, width, top, bottom } = ligne.getBoundingClientRect();
        const dessus = (y: number) => document.elementFromPoint(x + width / 2, y);
        return [top + 4, bottom - 4].every((y) => ligne.contains(dessus(y)));
      });
    await vaA(jeu.page, 'Partie 8');
    // Deleting the last game moves the selection to another line, which may lie outside the
    // visible part and has to be scrolled to.
    await presse('Delete');
    expect(await choisi().innerText()).toBe('Nouvelle partie');
    expect(await auJour()).toBe(true);
    await vaA(jeu.page, 'Annuler la suppression');
    await presse('Enter');
    expect(await choisi().innerText()).toContain('Partie 8');
    expect(await auJour()).toBe(true);
  });
});

describe('with a gamepad', () => {
  beforeAll(() =>
    ouvre(() => {
      // Each button is an object of its own. With `fill` all 17 would share one, and pressing one
      // would press them all.
      const boutons = Array.from({ length: 17 }, () => ({ pressed: false, value: 0 }));
      const pad = {
        id: 'DualSense',
        index: 0,
        connected: true,
        axes: [0, 0, 0, 0],
        buttons: boutons,
      };
      // The same object is handed to the game and kept on the window, so a later call can change a
      // button and the game finds it at its next reading.
      Object.assign(window, { pad });
      navigator.getGamepads = () => [pad as unknown as Gamepad];
    }),
  );
  afterAll(() => jeu?.ferme());

  /** Holds a button for a few images. */
  const appuie = async (bouton: number, suite?: () => Promise<unknown>) => {
    // Sets the button, then waits two images, so that a game which reads the pad once per image
    // has seen the change before the test goes on.
    const pose = (tenu: boolean) =>
      jeu.page.evaluate(
        ([b, t]) => {
          const { pad } = window as unknown as { pad: { buttons: { pressed: boolean }[] } };
          pad.buttons[b as number].pressed = t as boolean;
          return new Promise((fin) => requestAnimationFrame(() => requestAnimationFrame(fin)));
        },
        [bouton, tenu],
      );
    await pose(true);
    // Runs while the button is still down, for the cases where a screen changes under a held
    // button.
    await suite?.();
    await pose(false);
  };
  // Positions in the browser's standard layout for gamepads.
  const A = 0;
  const B = 1;
  const Y = 3;
  const START = 9;
  const BAS = 13;
  const HAUT = 12;
  // Hides the helper of the same name above: the same way to a line, with the cross and A in place
  // of the arrows and Enter.
  const ouvreLigne = async (texte: string) => {
    await vaA(jeu.page, texte, (sens) => appuie(sens > 0 ? BAS : HAUT));
    await appuie(A);
  };

  test('from the title to the settings and back to the title', async () => {
    expect(await jeu.page.locator('#titleHint img').first().getAttribute('src')).toContain('cross');
    // Start is still held when the game begins: it must not pause it.
    await appuie(START, () => attend('#title', 'hidden'));
    expect(await visible('#pause')).toBe(false);
    // A new press, after the release, does pause.
    await appuie(START);
    expect(await visible('#pause')).toBe(true);
    await ouvreLigne('Réglages');
    expect(await visible('#pause h2.setOnly')).toBe(true);
    await appuie(B);
    expect(await visible('#pause h2.mainOnly')).toBe(true);
    await ouvreLigne('Quitter');
    expect(await visible('#quitConfirm')).toBe(true);
    // A is still held on the title: it must not start the next game.
    await appuie(A, () => attend('#title'));
    // Leaves time for a game started by mistake to hide the title.
    await jeu.page.waitForTimeout(300);
    expect(await visible('#titleContinue')).toBe(true);
    expect(await visible('#title')).toBe(true);
  });

  test('a game gets its name without a keyboard', async () => {
    await ouvreLigne('mes parties');
    await appuie(Y);
    const valeur = jeu.page.locator('#padKbVal');
    expect(await valeur.innerText()).toBe('Partie 1');
    expect(await jeu.page.locator('#padKbTitre').innerText()).toBe('Nom de la partie');
    await appuie(Y);
    await appuie(A);
    expect(await valeur.innerText()).toBe('Partie 1A');
    // B leaves the keyboard and keeps what was written; the next B closes the list.
    await appuie(B);
    expect(await jeu.page.locator('#savesList strong').innerText()).toBe('Partie 1A');
    await appuie(B);
    expect(await visible('#savesModal')).toBe(false);
  });

  test('unplugging the pad that is read pauses the game', async () => {
    await ouvreLigne('Continuer');
    await attend('#title', 'hidden');
    await jeu.page.waitForTimeout(200);
    const debranche = (index: number) =>
      jeu.page.evaluate((i) => {
        // A plain event has no `gamepad`, so one is added with the index alone. The pad in use is
        // number 0: losing number 3 changes nothing, losing 0 pauses.
        const e = Object.assign(new Event('gamepaddisconnected'), { gamepad: { index: i } });
        window.dispatchEvent(e);
      }, index);
    await debranche(3);
    expect(await visible('#pause')).toBe(false);
    await debranche(0);
    expect(await visible('#pause')).toBe(true);
  });
});

describe('when nothing starts, the page says why', () => {
  afterAll(() => jeu?.ferme());

  test('without 3D, at once', async () => {
    jeu = await ouvreJeu({
      avant: () => {
        // What a browser answers when it can't give the kind of context asked for.
        HTMLCanvasElement.prototype.getContext = () => null;
      },
    });
    expect(await jeu.page.locator('.fatalTitre').innerText()).toMatch(
      /arrive pas à afficher la 3D/,
    );
    await jeu.ferme();
  });

  test('after an error, once the loading has stood still', async () => {
    jeu = await ouvreJeu({
      absents: /game\.js/,
      avant: () => {
        // The game's script is missing, yet the percentage grows ten times a second, as in a slow
        // loading. `cale` stops it and leaves the last number standing.
        let n = 0;
        const avance = setInterval(() => {
          const barre = document.getElementById('loadingPercent');
          if (barre) barre.textContent = `${++n} %`;
        }, 100);
        Object.assign(window, { cale: () => clearInterval(avance) });
      },
    });
    // Some forty steps of progress: as long as the number moves, no failure may be announced.
    await jeu.page.waitForTimeout(4000);
    expect(await visible('.fatalTitre')).toBe(false);
    await jeu.page.evaluate(() => (window as unknown as { cale(): void }).cale());
    await attend('.fatalTitre');
    expect(await jeu.page.locator('.fatalTitre').innerText()).toMatch(/pas réussi à se lancer/);
    // A player's window has no key that loads anew.
    expect(await jeu.page.locator('.fatalDetail').innerText()).not.toMatch(/Ctrl|page/);
    // Enter presses the button of the failure, which loads the page anew.
    await Promise.all([jeu.page.waitForEvent('load'), jeu.page.keyboard.press('Enter')]);
  });

  test('over the title, whose keys then press the button of the failure', async () => {
    // The page of the test before is still open, and its variable is about to be overwritten.
    await jeu?.ferme();
    jeu = await ouvreJeu();
    // The title must be there first, since the point is that Enter no longer goes to it. Were it
    // still to start a game, no load would follow and the wait would run out.
    await attend('#titlePlay');
    await jeu.page.evaluate(() => window.__crivaneBootGuard?.('La carte s’est interrompue.'));
    await Promise.all([jeu.page.waitForEvent('load'), jeu.page.keyboard.press('Enter')]);
  });
});
