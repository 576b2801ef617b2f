// Night behind the title: moon, ridges that fade into the distance, a lit village.
import { bruit, nuage, tirage } from './bruit';

const L = 1920;
const H = 1080;

interface Crete {
  y: number;
  ampleur: number;
  pas: number;
  haut: string;
  bas: string;
}

const CRETES: Crete[] = [
  { y: 560, ampleur: 260, pas: 420, haut: '#3d4a80', bas: '#2b3866' },
  { y: 660, ampleur: 250, pas: 330, haut: '#33407a', bas: '#222e5a' },
  { y: 780, ampleur: 200, pas: 280, haut: '#47548f', bas: '#1d2850' },
  { y: 930, ampleur: 130, pas: 340, haut: '#6a74b4', bas: '#1a2347' },
];

const hauteur = (c: Crete, x: number, i: number) => {
  const bords = Math.abs(x / L - 0.5) * 1.4;
  return c.y - c.ampleur * (1 - Math.abs(2 * nuage(x / c.pas, i, 4, i) - 1)) * (0.25 + bords);
};

export function titre(): string {
  const t = tirage(5);
  let d = '';
  for (let i = 0; i < 420; i++) {
    const r = 0.5 + 1.3 * t() ** 5;
    d += `<circle cx="${(t() * L).toFixed(1)}" cy="${(t() * 560).toFixed(1)}" r="${r.toFixed(2)}" fill="#e4dcff" opacity="${(0.25 + 0.7 * t()).toFixed(2)}"/>`;
  }
  CRETES.forEach((c, i) => {
    let bord = `M0 ${H}`;
    for (let x = 0; x <= L; x += 6) bord += `L${x} ${hauteur(c, x, i + 1).toFixed(1)}`;
    d += `<linearGradient id="c${i}" x2="0" y2="1"><stop stop-color="${c.haut}"/><stop offset="1" stop-color="${c.bas}"/></linearGradient><path d="${bord}L${L} ${H}z" fill="url(#c${i})"/>`;
  });
  for (let i = 0; i < 26; i++) {
    const x = 1180 + 520 * t();
    const y = hauteur(CRETES[3], x, 4) + 26 + 40 * bruit(i, 1);
    d += `<circle cx="${x.toFixed(0)}" cy="${y.toFixed(0)}" r="26" fill="url(#l)"/><rect x="${(x - 3).toFixed(0)}" y="${(y - 3).toFixed(0)}" width="6" height="7" fill="#ffe2a8"/>`;
  }
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${L} ${H}"><defs>
<linearGradient id="s" x2="0" y2="1"><stop stop-color="#070d1f"/><stop offset=".6" stop-color="#2a3568"/></linearGradient>
<radialGradient id="g"><stop stop-color="#cfd0ff" stop-opacity=".5"/><stop offset="1" stop-color="#cfd0ff" stop-opacity="0"/></radialGradient>
<radialGradient id="l"><stop stop-color="#ffb765" stop-opacity=".5"/><stop offset="1" stop-color="#ffb765" stop-opacity="0"/></radialGradient></defs>
<rect width="${L}" height="${H}" fill="url(#s)"/><circle cx="1560" cy="210" r="330" fill="url(#g)"/><circle cx="1560" cy="210" r="62" fill="#f4efff"/>${d}</svg>`;
}
