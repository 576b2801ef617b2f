// The snow of the pistes as the player sees it, looked at from above.
import sharp from 'sharp';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Jeu, ouvreJeu } from '../outils/page';
import { nouvellePartie } from '../outils/partie';
import { lieu } from '../outils/plateau';

/** Of the eye, so that a line is some pixels wide; and how far beside the piste's axis it looks down. */
const HAUTEUR_M = 9;
const A_COTE_M = 10;

interface Vue {
  photo(nom: string, altM: number, sans: string, x: number, z: number): Promise<string>;
}

let jeu: Jeu;
let png = Buffer.alloc(0);
beforeAll(async () => {
  jeu = await ouvreJeu({ auteur: true, largeur: 640, hauteur: 360 });
  await jeu.contexte.route('**/api/capture', async (r) => {
    png = Buffer.from(r.request().postDataJSON().png.split(',')[1], 'base64');
    await r.fulfill({ json: { ok: true } });
  });
  await nouvellePartie(jeu.page);
});
afterAll(() => jeu?.ferme());

/** Which way a picture's lines run, in degrees from its right edge down, and how many of them do, 0 to 1. */
async function lignes(image: Buffer): Promise<{ sens: number; accord: number }> {
  const { data, info } = await sharp(image).greyscale().raw().toBuffer({ resolveWithObject: true });
  let [xx, yy, xy] = [0, 0, 0];
  for (let k = info.width; k < data.length - info.width; k++) {
    const x = data[k + 1] - data[k - 1];
    const y = data[k + info.width] - data[k - info.width];
    xx += x * x;
    yy += y * y;
    xy += x * y;
  }
  // Light changes most across the lines.
  const travers = Math.atan2(2 * xy, xx - yy) / 2;
  return {
    sens: 90 + (travers * 180) / Math.PI,
    accord: Math.hypot(xx - yy, 2 * xy) / (xx + yy),
  };
}

test.each([
  ['east', 'bruyères@700'],
  ['south', 'zuvuriz@700'],
])('a groomer’s lines run along a piste that runs %s', async (_sens, nom) => {
  const { x, z, cap } = lieu(nom);
  const a = (cap * Math.PI) / 180;
  await jeu.page.evaluate(
    async ([m, x, z]) => {
      Reflect.deleteProperty(globalThis, '__silence');
      await (globalThis as unknown as { __M: Vue }).__M.photo('peigne', m, '', x, z);
      Object.assign(globalThis, { __silence: true });
    },
    [HAUTEUR_M, x + A_COTE_M * Math.cos(a), z - A_COTE_M * Math.sin(a)],
  );
  const { sens, accord } = await lignes(png);
  // Headings count from south to east, and a line has no front.
  const ecart = Math.abs(((((sens + cap) % 180) + 180) % 180) - 90);
  expect(accord).toBeGreaterThan(0.7);
  expect(ecart).toBeLessThan(10);
});
