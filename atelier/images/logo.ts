// The game's name in carved letters, with snow on every ledge and a sled on its way down.
import { clampv, lerpv } from '../../commun/calcul';
import { bruit } from './bruit';
import { LUGEUR } from './icones';
import { type Contour, LETTRES, type Point } from './lettres';
import { figure } from './trait';

const MOT = 'CRIVANE';
const ECART = 9;
const LARGEUR =
  [...MOT].reduce((x, c) => x + LETTRES[c].l + ECART, 0) - ECART - 2 * 14; /* VA tuck together */

/** Outer letters stand taller than the middle ones, on a line that sags a little. */
function courbe([x, y]: Point): Point {
  const u = (2 * x) / LARGEUR - 1;
  const bas = 4 * (1 - u * u);
  const haut = -34 * u * u * (0.6 + 0.4 * Math.abs(u));
  return [x, lerpv(haut, 100 + bas, y / 100)];
}

const n1 = (n: number) => String(Math.round(n * 10) / 10);
const polygone = (c: Contour) => `M${c.map(([x, y]) => `${n1(x)} ${n1(y)}`).join('L')}z`;

/** Smooth closed line through the points. */
function souple(points: Contour): string {
  const n = points.length;
  let d = `M${n1(points[0][0])} ${n1(points[0][1])}`;
  for (let i = 0; i < n; i++) {
    const [a, b, c, e] = [
      points[(i + n - 1) % n],
      points[i],
      points[(i + 1) % n],
      points[(i + 2) % n],
    ];
    const p = (k: number) => [b[k] + (c[k] - a[k]) / 6, c[k] - (e[k] - b[k]) / 6];
    const [x, y] = [p(0), p(1)];
    d += `C${n1(x[0])} ${n1(y[0])} ${n1(x[1])} ${n1(y[1])} ${n1(c[0])} ${n1(c[1])}`;
  }
  return `${d}z`;
}

/** Longest runs of edges on which snow can lie; `dehors` is the side of the air. */
function rebords(contour: Contour): Contour[] {
  const n = contour.length;
  // The body turns clockwise on the screen, holes the other way: snow lies where x grows.
  const porte = contour.map((a, i) => {
    const b = contour[(i + 1) % n];
    return b[0] - a[0] > 2 && Math.abs(b[1] - a[1]) < 1.1 * (b[0] - a[0]);
  });
  const suites: Contour[] = [];
  for (let i = 0; i < n; i++) {
    if (!porte[i] || porte[(i + n - 1) % n]) continue;
    const suite = [contour[i]];
    for (let k = i; porte[k % n]; k++) suite.push(contour[(k + 1) % n]);
    suites.push(suite);
  }
  return suites;
}

/** `n` + 1 points along a line, closer together near its ends, which are round. */
function pas(ligne: Contour, n: number): Contour {
  const reperes = [0];
  for (let i = 1; i < ligne.length; i++) {
    const [a, b] = [ligne[i - 1], ligne[i]];
    reperes.push(reperes[i - 1] + Math.hypot(b[0] - a[0], b[1] - a[1]));
  }
  const total = reperes[reperes.length - 1];
  return Array.from({ length: n + 1 }, (_, k) => {
    const d = (total * (1 - Math.cos((Math.PI * k) / n))) / 2;
    const i = clampv(reperes.findIndex((r) => r >= d) - 1, 0, ligne.length - 2);
    const t = (d - reperes[i]) / (reperes[i + 1] - reperes[i]);
    const [a, b] = [ligne[i], ligne[i + 1]];
    return [lerpv(a[0], b[0], t), lerpv(a[1], b[1], t)];
  });
}

/** One cushion of snow on a ledge: [whole shape, its shaded lower part]. */
function coussin(ledge: Contour, graine: number): [string, string] {
  const long = ledge[ledge.length - 1][0] - ledge[0][0];
  const epais = Math.min(13, 4 + long * 0.17);
  const deborde = Math.min(4, long * 0.09);
  const ligne = pas(ledge, Math.max(7, Math.round(long / 4)));
  const dessus: Contour = [];
  const dessous: Contour = [];
  const ombre: Contour = [];
  ligne.forEach(([x, y], i) => {
    const t = (1 - Math.cos((Math.PI * i) / (ligne.length - 1))) / 2;
    const bombe = Math.min(1, 1.25 * Math.sqrt(Math.max(0, 4 * t * (1 - t))));
    const px = x + (2 * t - 1) * deborde;
    const leve = epais * bombe * (0.8 + 0.4 * bruit(x / 17, graine, 5));
    // Snow hangs over the face in round tongues of different length.
    const vague = bruit(x / 8, graine, 9) ** 1.5 * bruit(x / 21, graine, 11);
    const pend = (3 + Math.min(1, long / 45) * 32 * vague) * bombe;
    dessus.push([px, y - leve]);
    dessous.unshift([px, y + pend]);
    ombre.push([px, y - leve * 0.1 + pend * 0.35]);
  });
  return [souple([...dessus, ...dessous]), souple([...ombre, ...dessous])];
}

/** Large cuts across the letters, light and dark in turn, as on ice. */
function facettes(): string {
  let d = '';
  for (let x = -40, i = 0; x < LARGEUR + 60; i++) {
    const l = 16 + 34 * bruit(i * 3.7, 2, 6);
    const [teinte, force] = i % 2 ? ['#ffffff', 0.2] : ['#3b2a8c', 0.13];
    const biais = 34 + 30 * bruit(i * 2.3, 4, 6);
    d += `<path d="M${n1(x + biais)} -50h${n1(l)}L${n1(x + l * 0.7)} 110h${n1(-l * 0.7)}z" fill="${teinte}" opacity="${force}"/>`;
    x += l * 1.5;
  }
  return d;
}

export function logo(): string {
  let x = 0;
  let lettres = '';
  const neige: string[] = [];
  const ombres: string[] = [];
  let graine = 1;
  for (const [i, c] of [...MOT].entries()) {
    if (MOT[i - 1] === 'V' || c === 'V') x -= 14 * (c === 'V' ? 0.2 : 1.8);
    for (const contour of LETTRES[c].contours) {
      const place = contour.map(([px, py]) => courbe([px + x, py]));
      lettres += polygone(place);
      for (const r of rebords(place)) {
        const [forme, ombre] = coussin(r, graine++);
        neige.push(forme);
        ombres.push(ombre);
      }
    }
    x += LETTRES[c].l + ECART;
  }
  const mot = `<path id="m" fill-rule="evenodd" stroke-linejoin="round" d="${lettres}"/>`;
  const copie = (couleur: string, trait: number, y = 0) =>
    `<use href="#m" y="${y}" fill="${couleur}" stroke="${couleur}" stroke-width="${trait}"/>`;
  const blanc = neige.join('');
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="-24 -76 ${n1(LARGEUR + 48)} 218">
<defs>${mot}
<linearGradient id="f" x1="0" y1="-40" x2="0" y2="104" gradientUnits="userSpaceOnUse"><stop offset="0" stop-color="#f1ecff"/><stop offset=".45" stop-color="#c7b6ff"/><stop offset="1" stop-color="#7d63d8"/></linearGradient>
<clipPath id="c"><use href="#m"/></clipPath></defs>
<g stroke-linejoin="round"><path d="${blanc}" fill="#0a1226" stroke="#0a1226" stroke-width="11"/></g>
${copie('#0a1226', 15, 9)}${copie('#0a1226', 15)}${[9, 7, 5, 3].map((y) => copie('#43338c', 5, y)).join('')}${copie('url(#f)', 3)}
<g clip-path="url(#c)">${facettes()}</g>
<path d="${blanc}" fill="#ffffff"/><path d="${ombres.join('')}" fill="#cdd3fb"/>
<g transform="translate(214 -22) rotate(4) scale(2.5)">${figure(LUGEUR)}</g>
</svg>
`;
}
