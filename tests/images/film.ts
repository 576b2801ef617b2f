// Films a ride, at sixty images a second of the game's own time, however slowly this machine draws.
//
//   npm run build
//   node outils/lance.mjs tests/images/film.ts PLACE… [options]
//
// A place is `x,z,heading` in metres from the summit and degrees (0 looks toward +z, 90 toward +x),
// or a part of a piste's name: `combe` starts just below its arch, `combe@600` 600 m down it. On a
// piste the ride steers itself along the axis unless --touches is given.
//
//   --touches "ArrowUp, ArrowLeft 2-2.6"   keys, held all the time or from second to second
//   --duree 10        seconds of the ride
//   --ips 5           drawn images per second
//   --a 2,4.5,8       draws only these moments, as stills
//   --elan 3          seconds ridden before the film begins
//   --console "M.setPump(1)"   author commands, run when the sled stands at its place (M is __M)
//   --taille 640x360  --sans-hud  --nom essai/virage
//   --brut            rough edges, at half the cost of an image
//   --leger           the picture that a machine without a card gets
//
// Writes .cache/images/NAME.webp (the film, for any browser) and NAME.jpg (a sheet of its stills);
// with --a the sheet and NAME-2s.png …
//
// Without a graphics card, in seconds of one processor core (a drawn image keeps them all busy): 30
// to open the game, 6 to 9 for the first image, then 3.3 for each (1.8 with --brut), and 2 for each
// second of the ride. Size hardly matters: corners cost more than pixels. So take several places in
// one run.
import { parseArgs } from 'node:util';
import sharp from 'sharp';
import { ecris, type Lieu, type Luge, lieu, OPTIONS, ouvrePlateau } from '../outils/plateau';

const { values: o, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    ...OPTIONS,
    touches: { type: 'string' },
    duree: { type: 'string', default: '10' },
    ips: { type: 'string', default: '5' },
    a: { type: 'string' },
    elan: { type: 'string', default: '0' },
  },
});
if (positionals.length === 0) throw new Error('Which place? See the top of tests/images/film.ts.');

/** Images between two looks of the pilot at the piste. */
const REGARD = 6;
const secondes = (texte: string): number => Math.round(Number(texte) * 60);

interface Geste {
  image: number;
  touche: string;
  enfonce: boolean;
}

/** `ArrowUp, ArrowLeft 2-2.6` as presses and releases, in order. */
function gestes(texte: string): Geste[] {
  return texte
    .split(',')
    .flatMap((g) => {
      const [touche, quand = '0-'] = g.trim().split(/\s+/);
      const [de, a] = quand.split('-');
      const presse = { image: secondes(de), touche, enfonce: true };
      return a ? [presse, { image: secondes(a), touche, enfonce: false }] : [presse];
    })
    .sort((a, b) => a.image - b.image);
}

/** The key that brings the sled back to the axis, which it looks at 20 m and half a second ahead. */
function versAxe(axe: [number, number][], { rx, rz, yaw, kmh }: Luge): string | null {
  const x = (rx - 0.5) * 5000;
  const z = (rz - 0.5) * 5000;
  const loin = axe.map(([ax, az]) => Math.hypot(ax - x, az - z));
  let k = loin.indexOf(Math.min(...loin));
  while (k < axe.length - 1 && loin[k] < 20 + kmh / 7) k++;
  const ecart = Math.atan2(axe[k][0] - x, axe[k][1] - z) - yaw;
  const court = Math.atan2(Math.sin(ecart), Math.cos(ecart));
  if (Math.abs(court) < 0.04) return null;
  return court > 0 ? 'ArrowLeft' : 'ArrowRight';
}

const plateau = await ouvrePlateau(o);
const { keyboard } = plateau.page;

async function filme(l: Lieu, nom: string): Promise<void> {
  let luge = await plateau.pose(l, o.console);
  const pilote = l.axe && o.touches === undefined ? l.axe : null;
  const suite = gestes(o.touches ?? 'ArrowUp');
  const elan = secondes(o.elan);
  const pas = Math.max(1, Math.round(60 / Number(o.ips)));
  const fin = elan + secondes(o.duree);
  const choisies = o.a?.split(',').map((s) => Math.max(1, elan + secondes(s)));
  const prises: { image: Buffer; note: string }[] = [];
  const tenues = new Set<string>();
  const tiens = async (touche: string, oui: boolean): Promise<void> => {
    if (tenues.has(touche) === oui) return;
    await (oui ? keyboard.down(touche) : keyboard.up(touche));
    if (oui) tenues.add(touche);
    else tenues.delete(touche);
  };

  const derniere = choisies ? Math.max(...choisies) : fin;
  let vecues = 0;
  for (let i = 0; i <= derniere; i++) {
    const prise = choisies ? choisies.includes(i) : i > elan && (i - elan) % pas === 0;
    const agit = suite[0]?.image <= i || (pilote && i % REGARD === 0);
    if (!prise && !agit && i < derniere) continue;
    if (prise) {
      const p = await plateau.photo(i - vecues);
      luge = p.luge;
      const s = ((i - elan) / 60).toFixed(1);
      prises.push({ image: p.image, note: `${s} s  ${luge.kmh} km/h` });
      if (choisies) ecris(`${nom}-${s}s.png`, p.image, `${luge.kmh} km/h`);
    } else luge = await plateau.vit(i - vecues);
    vecues = i;
    while (suite[0]?.image <= i) {
      const g = suite.shift()!;
      await tiens(g.touche, g.enfonce);
    }
    if (pilote) {
      const cote = versAxe(pilote, luge);
      for (const t of ['ArrowLeft', 'ArrowRight']) await tiens(t, t === cote);
    }
  }
  for (const t of tenues) await keyboard.up(t);

  const images = prises.map((p) => p.image);
  if (!choisies) {
    const film = sharp(images, { join: { animated: true } });
    // One for each image: a single one would be the first's alone.
    const delay = images.map(() => Math.round((pas * 1000) / 60));
    ecris(`${nom}.webp`, await film.webp({ quality: 80, delay }).toBuffer());
  }
  ecris(`${nom}.jpg`, await planche(prises));
}

/** The stills side by side, each with its time and speed. */
async function planche(prises: { image: Buffer; note: string }[]): Promise<Buffer> {
  const colonnes = prises.length > 6 ? 5 : 2;
  const large = prises.length > 6 ? 384 : 640;
  const { width = 16, height = 9 } = await sharp(prises[0].image).metadata();
  const haut = Math.round((large * height) / width);
  const cases = await Promise.all(
    prises.map(async ({ image, note }, i) => {
      const texte = `<svg width="${large}" height="${haut}"><text x="6" y="${haut - 7}" fill="#fff"
        stroke="#000" stroke-width="3" paint-order="stroke" font-family="sans-serif"
        font-size="15">${note}</text></svg>`;
      const vignette = sharp(image).resize(large, haut);
      return {
        input: await vignette
          .composite([{ input: Buffer.from(texte) }])
          .png()
          .toBuffer(),
        left: (i % colonnes) * large,
        top: Math.floor(i / colonnes) * haut,
      };
    }),
  );
  const fond = {
    width: large * Math.min(colonnes, prises.length),
    height: haut * Math.ceil(prises.length / colonnes),
    channels: 3 as const,
    background: '#000',
  };
  return sharp({ create: fond }).composite(cases).jpeg({ quality: 85 }).toBuffer();
}

for (const texte of positionals) {
  const l = lieu(texte);
  const base = o.nom || 'film';
  await filme(l, positionals.length > 1 || !o.nom ? `${base}-${l.nom}` : base);
}
await plateau.ferme();
