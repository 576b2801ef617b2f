// Draws the ground of the plan and of the radar: relief, contours, pistes, altimeter circles.
// It carries no text, for the radar turns it.

import { Resvg } from '@resvg/resvg-js';
import { clampv, lerpv } from '../commun/calcul';
import { enCarte, worldMeters } from '../commun/coordonnees';
import { hU } from '../terrain/hauteurs/elevation';
import { couleurPiste, largSeg, type TracePiste, tracesLues } from '../terrain/pistes/pistes';
import { graduations } from '../ui/carte/altimetre';
import { couleurCarte } from '../world/mobilier/balises';
import type { Ecris } from './atelier';
import { ecrisPng } from './images/png';
import { chargeMontagne, lisJson } from './montagne';
import { DOSSIER } from './produits';

/** Metres and pixels of a side; the summit is in the middle. */
interface Format {
  monde: number;
  cote: number;
}
const PLAN: Format = { monde: 6000, cote: 2048 };
/** Stands in when the plan is missing. */
const SECOURS: Format = { monde: worldMeters, cote: 500 };

/** Metres of height between two contours; every second one is stronger. */
const COURBE = 50;
/** Metres from the summit to the foot of the mountain. */
const PIED = worldMeters / 2;

const BAS = [247, 249, 254];
const HAUT = [203, 211, 240];

const MINIMAP = 'en-ligne/assets/img/Minimap/carte-minimap';
const RELIEF = 'en-ligne/assets/img/Minimap/Relief-carte.svg';
const LUS = [
  'sol.png',
  'sol.json',
  'relief-pistes-cuit.png',
  'relief-pistes-cuit.json',
  'pistes.json',
];
export const entrees = LUS.map((f) => `${DOSSIER}/${f}`);
export const sorties = [`${MINIMAP}.png`, `${MINIMAP}.json`, RELIEF];

/** Share of a pixel `large` metres wide that a contour covers, on ground of that slope. */
function trait(alt: number, pente: number, large: number): number {
  const courbe = Math.round(alt / COURBE);
  if (courbe < 1) return 0;
  const ecart = Math.abs(alt - COURBE * courbe);
  const pixels = ecart / Math.max(0.1, pente) / large;
  return clampv(1.3 - pixels, 0, 1);
}

/** Ground lit from the upper left, as on printed maps, one height for two pixels. */
function relief({ monde, cote }: Format): string {
  const n = cote / 2 + 1;
  const pas = monde / (n - 1);
  const carte = (k: number): number => enCarte(k * pas - monde / 2);
  const h = Float32Array.from({ length: n * n }, (_, k) => hU(carte(k % n), carte((k / n) | 0)));
  const px = new Uint8Array(3 * cote * cote);
  for (let j = 0; j < cote; j++) {
    for (let i = 0; i < cote; i++) {
      const a = (j >> 1) * n + (i >> 1);
      const tx = 0.25 + (i & 1) / 2;
      const tz = 0.25 + (j & 1) / 2;
      const nord = lerpv(h[a], h[a + 1], tx);
      const sud = lerpv(h[a + n], h[a + n + 1], tx);
      const alt = lerpv(nord, sud, tz);
      const gx = ((h[a + 1] - h[a]) * (1 - tz) + (h[a + n + 1] - h[a + n]) * tz) / pas;
      const gz = (sud - nord) / pas;
      const lumiere = (1 + 0.55 * (gx + gz)) / Math.hypot(1, gx, gz);
      const fort = Math.round(alt / COURBE) % 2 === 0 ? 0.3 : 0.16;
      const clair =
        Math.min(1.06, 0.45 + 0.55 * Math.max(0, lumiere)) *
        (1 - fort * trait(alt, Math.hypot(gx, gz), pas / 2));
      const t = clampv(alt / 700, 0, 1);
      const x = ((i + 0.5 - cote / 2) * pas) / 2;
      const z = ((j + 0.5 - cote / 2) * pas) / 2;
      // Beyond the foot nobody rides: the paper stays white.
      const dehors = clampv((Math.hypot(x, z) - PIED) / 60, 0, 1);
      for (let c = 0; c < 3; c++) {
        // Shade turns blue, as snow does.
        const part = c === 2 ? 0.4 + 0.6 * clair : clair;
        const neige = Math.min(255, lerpv(BAS[c], HAUT[c], t) * part);
        px[3 * (j * cote + i) + c] = lerpv(neige, 255, dehors);
      }
    }
  }
  return Buffer.from(ecrisPng(px, cote, 3)).toString('base64');
}

function dessinePiste(piste: TracePiste): string {
  const d = `M${piste.map(([x, z]) => `${x} ${z}`).join('L')}`;
  const milieu = piste.length >> 1;
  const large = clampv(largSeg(piste[milieu - 1], piste[milieu], 0.5), 20, 38);
  return `<path d="${d}" stroke="#fff" stroke-opacity=".8" stroke-width="${large + 12}"/><path d="${d}" stroke="${couleurCarte(couleurPiste(piste))}" stroke-width="${large}"/>`;
}

function dessine(format: Format): string {
  const { monde, cote } = format;
  const pistes = tracesLues(lisJson('pistes')).filter((p) => p.length > 1);
  const cercles = graduations().map(
    ({ r, maitre }) =>
      `<circle r="${(r * worldMeters) / 2}" stroke="#3b2a66" stroke-opacity="${maitre ? 0.42 : 0.24}" stroke-width="4"/>`,
  );
  const bord = -monde / 2;
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${cote}" height="${cote}" viewBox="${bord} ${bord} ${monde} ${monde}"><image x="${bord}" y="${bord}" width="${monde}" height="${monde}" href="data:image/png;base64,${relief(format)}"/><g fill="none" stroke-linejoin="round" stroke-linecap="round">${cercles.join('')}${pistes.map(dessinePiste).join('')}</g></svg>`;
}

export async function fabrique(ecris: Ecris): Promise<void> {
  await chargeMontagne();
  ecris(`${MINIMAP}.png`, new Resvg(dessine(PLAN)).render().asPng());
  ecris(`${MINIMAP}.json`, `${JSON.stringify({ monde_m: PLAN.monde })}\n`);
  ecris(RELIEF, dessine(SECOURS));
}
