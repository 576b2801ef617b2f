// Where does the sled jolt up and down, and which layer of the ground does it? A jolt is how much a
// height departs, from one image to the next, from the rise of the image before.
import { arrondi, clampv } from '../../commun/calcul';
import { enCarte, worldMeters } from '../../commun/coordonnees';
import { crMsg } from '../../commun/message';
import { muet } from '../../commun/muet';
import { descLit } from '../../modes/descentes/lignes-descente';
import { hJeuU } from '../../ride/appuis/sol-jouable';
import { SNOW_BITE } from '../../ride/lugeur/assise-luge';
import { hDessine } from '../../terrain/dessin/sol-dessine';
import { POST_AXES } from '../../terrain/formes/versants';
import { catmullRom } from '../../terrain/hauteurs/echantillon';
import { hU } from '../../terrain/hauteurs/elevation';
import { type Commandes, entier, nombre, prend, requis, U, V } from '../prend';
import { ou, sansPlats } from '../probes/world/lieux';
import { BONDS_N, vecu } from './journal-luge';
import { mediane, quantileProche } from './mesures';

/** Metres from which a jolt is felt. */
const SENTI_M = 0.03;
/** A longer image is a hiccup of the machine, not of the ground. */
const ACCROC_MS = 120;
/** Farther from one image to the next, the sled was set down elsewhere: it didn't ride there. */
const POSE_M = 15;
const V_CROISIERE = 25;

type Hauteur = (u: number, v: number) => number;

interface Secousse {
  /** Metres. */
  a: number;
  u: number;
  v: number;
}

const secousseDe = (a: number, b: number, c: number): number => Math.abs(a - 2 * b + c);
const rayon = (u: number, v: number): number => 2 * Math.hypot(u - 0.5, v - 0.5);
const adresse = ({ u, v }: Secousse): string => `${ou(u, v)} (r=${rayon(u, v).toFixed(2)})`;
const cm = (m: number, decimales: number): string => (100 * m).toFixed(decimales);

/** Mean, worst and felt ones, the strongest first. */
function resume(secousses: readonly Secousse[]) {
  const total = secousses.reduce((somme, s) => somme + s.a, 0);
  const fortes = secousses.filter((s) => s.a > SENTI_M).sort((x, y) => y.a - x.a);
  const pire = secousses.reduce((x, y) => (y.a > x.a ? y : x));
  return { moyenne: total / secousses.length, pire, fortes };
}

/** Jolts of the sled as shown in the last minute; null when it hardly rode. */
export function bondsVecu() {
  const { bondsY: Y, bondsU: U, bondsV: V, bondsT: T, bondsI, bondsPlein } = vecu;
  const n = bondsPlein ? BONDS_N : bondsI;
  if (n < 30) return null;
  const rang = (k: number): number => (bondsPlein ? (bondsI + k) % BONDS_N : k);
  const suite = (a: number, b: number): boolean => {
    const ms = T[b] - T[a];
    const metres = Math.hypot(U[b] - U[a], V[b] - V[a]) * worldMeters;
    return ms > 0 && ms <= ACCROC_MS && metres < POSE_M;
  };
  const secousses: Secousse[] = [];
  for (let k = 2; k < n; k++) {
    const [a, b, c] = [rang(k - 2), rang(k - 1), rang(k)];
    if (!suite(a, b) || !suite(b, c)) continue;
    secousses.push({ a: secousseDe(Y[a], Y[b], Y[c]), u: U[c], v: V[c] });
  }
  if (secousses.length === 0) return null;
  const { moyenne, pire, fortes } = resume(secousses);
  return {
    images: secousses.length,
    moy_cm: arrondi(100 * moyenne),
    pire_cm: arrondi(100 * pire.a, 1),
    pire_ou: adresse(pire),
    gros: fortes.length,
    top: fortes.slice(0, 3).map((s) => ({ cm: arrondi(100 * s.a, 1), ou: adresse(s) })),
  };
}

/** Older lines hold no times: two numbers for each point instead of three. */
interface Ligne {
  quand: number;
  pas?: number;
  pts: number[];
}

/** Metres between two points of a line beyond which the sled was set down elsewhere. */
const COUPE_M = 60;

/** A line's stretches between the places where the sled was set down. */
export function troncons({ quand, pas = 2, pts }: Ligne): Ligne[] {
  const parties: number[][] = [];
  for (let i = 0; i < pts.length; i += pas) {
    const metres = Math.hypot(pts[i] - pts[i - pas], pts[i + 1] - pts[i - pas + 1]);
    if (i === 0 || metres > COUPE_M) parties.push([]);
    parties[parties.length - 1].push(...pts.slice(i, i + pas));
  }
  return parties.map((siens) => ({ quand, pas, pts: siens }));
}

/** Where a recorded line was at each image of a 60th of a second; nowhere when it is too short. */
export function rejoue({ pas = 2, pts }: Ligne) {
  const n = Math.floor(pts.length / pas);
  const borne = (k: number): number => clampv(k, 0, n - 1);
  const x = (k: number): number => pts[pas * borne(k)];
  const z = (k: number): number => pts[pas * borne(k) + 1];
  const t = (k: number): number => (pas === 2 ? 0.5 * k : pts[pas * k + 2]);
  const chemin = [0];
  for (let k = 1; k < n; k++) {
    chemin.push(chemin[k - 1] + Math.hypot(x(k) - x(k - 1), z(k) - z(k - 1)));
  }
  const metres = chemin[n - 1];
  // A ride for its own sake has no time: its clock stands still.
  const chrono = t(n - 1) - t(0) > 1;
  const duree = chrono ? t(n - 1) - t(0) : metres / V_CROISIERE;
  const lieux: { u: number; v: number }[] = [];
  if (!(duree > 1 && metres > 50)) return { n, metres, duree, chrono, lieux };
  const jalon = chrono ? t : (k: number): number => chemin[k];
  const vitesse = chrono ? 1 : V_CROISIERE;
  for (let f = 0, k = 0; f < 60 * duree; f++) {
    const ici = jalon(0) + (f / 60) * vitesse;
    while (k < n - 2 && jalon(k + 1) < ici) k++;
    const long = jalon(k + 1) - jalon(k);
    const q = long > 0 ? clampv((ici - jalon(k)) / long, 0, 1) : 0;
    const courbe = (c: (k: number) => number): number =>
      enCarte(catmullRom(c(k - 1), c(k), c(k + 1), c(k + 2), q));
    lieux.push({ u: courbe(x), v: courbe(z) });
  }
  return { n, metres, duree, chrono, lieux };
}

/**
 * A key asks this too, and whoever presses it sees no console. In the middle of his first descent no line
 * is recorded yet, but what he has just seen is.
 */
function renonce(raison: string): 'rien' {
  console.log(raison);
  crMsg([...ditVecu(), raison].join('\n'), 14_000);
  return 'rien';
}

/** Rides a recorded descent again over the ground that carries the sled; 0 is the newest. */
function descente(idx = 0) {
  const lignes = (descLit() as Ligne[]).filter((l) => l?.pts?.length / (l?.pas ?? 2) > 60);
  const ligne = lignes[clampv(Math.trunc(idx) || 0, 0, lignes.length - 1)];
  if (!ligne) {
    return renonce('🛷 aucune descente enregistrée assez longue — fais une descente puis relance');
  }
  const toutes = troncons(ligne).map(rejoue);
  const parties = toutes.filter(({ lieux }) => lieux.length > 2);
  const total = (quoi: 'n' | 'metres' | 'duree', de = parties): number =>
    de.reduce((somme, partie) => somme + partie[quoi], 0);
  if (parties.length === 0) {
    return renonce(`🛷 descente trop courte (${Math.round(total('metres', toutes))} m)`);
  }
  if (parties.some(({ chrono }) => !chrono)) {
    console.log('   (pas de chrono dans cette descente — mode Freeride : rejouée à 25 m/s)');
  }
  const sols = parties.map(({ lieux }) => lieux.map((l) => ({ ...l, y: hJeuU(l.u, l.v) })));
  const secousses = sols.flatMap((sol) =>
    sol.slice(2).map(({ u, v, y }, i) => ({ u, v, a: secousseDe(sol[i].y, sol[i + 1].y, y) })),
  );
  const enfonce = sols.flat().map(({ u, v, y }) => ({ u, v, a: y - hDessine(u, v) }));
  const { moyenne, pire, fortes } = resume(secousses);
  const lieuDe = ({ u, v }: Secousse): string => `r=${rayon(u, v).toFixed(3)} · repère ${ou(u, v)}`;
  console.log(
    [
      `🛷 descente du ${new Date(ligne.quand).toLocaleString()} · ${total('n')} points · ${total('duree').toFixed(1)} s`,
      `   secousse moyenne : ${cm(moyenne, 2)} cm/image · PIRE ${cm(pire.a, 1)} cm${pire.a > 0 ? ` (${lieuDe(pire)})` : ''}`,
      `   ${fortes.length} secousse(s) au-dessus de 3 cm sur ${secousses.length} images`,
      ...fortes.slice(0, 6).map((s) => `      ${cm(s.a, 1)} cm · ${lieuDe(s)}`),
    ].join('\n'),
  );
  try {
    crMsg([...ditVecu(), ...ditRejoue(moyenne, pire, fortes, enfonce)].join('\n'), 14_000);
  } catch (e) {
    muet(e, 'descente:message');
  }
  return {
    moyenne_cm: arrondi(100 * moyenne),
    pire_cm: arrondi(100 * pire.a, 1),
    gros: fortes.length,
    images: secousses.length,
  };
}

function ditVecu(): string[] {
  const v = bondsVecu();
  if (!v) return [];
  const pires = v.top.map((s) => `${s.cm} cm en ${s.ou}`).join(' · ');
  return [
    `👁️ VÉCU (ta luge à l'écran) : moyenne ${v.moy_cm} cm/img · pire ${v.pire_cm} cm en ${v.pire_ou} · ${v.gros} au-dessus de 3 cm sur ${v.images} images`,
    ...(pires ? [`   les pires : ${pires}`] : []),
    '───────────',
  ];
}

function ditRejoue(
  moyenne: number,
  pire: Secousse,
  fortes: readonly Secousse[],
  enfonce: readonly Secousse[],
): string[] {
  const fond = enfonce.reduce((a, b) => (b.a > a.a ? b : a));
  const dessous = enfonce.filter((e) => e.a > SNOW_BITE).length;
  const pires = fortes.slice(0, 3).map((s) => `${cm(s.a, 1)} cm en ${adresse(s)}`);
  return [
    `🛷 (sol rejoué) secousse moyenne ${cm(moyenne, 2)} cm/img · pire ${cm(pire.a, 1)} cm · ${fortes.length} au-dessus de 3 cm`,
    ...(dessous
      ? [
          `enfoncement : jusqu'à ${cm(fond.a, 0)} cm en ${adresse(fond)} · ${dessous} images sous la neige`,
        ]
      : []),
    ...(pires.length ? [`les pires : ${pires.join(`\n${' '.repeat(16)}`)}`] : []),
  ];
}

/** Metres between two breaks tell which layer of the ground makes them. */
export function coucheDe(g: number): string {
  if (g === 0) return 'aucune cassure au-dessus du seuil';
  if (g > 7 && g < 11) return 'le MAILLAGE du terrain (~9 m)';
  if (g > 4 && g < 6.2) return 'une image 1024 : relief peint ou retouche (4,9 m/px)';
  if (g > 3 && g < 4) return 'le sol cuit, ancien format (3,4 m)';
  if (g > 1.8 && g < 3.2) return 'le sol cuit 2048 (2,4 m/px)';
  return `inconnu (${g.toFixed(2)} m entre deux cassures)`;
}

/**
 * Sweeps straight down a slope, over the snow as drawn and over the ground that carries the sled. With
 * `borneCm` the latter follows the exact ground instead, but leaves the drawn snow by that much at most.
 */
function bonds(metres = 1500, kmh = 90, axe = 0, borneCm?: number) {
  const pas = kmh / 3.6 / 60;
  const versant = Math.min(3, axe);
  const angle = POST_AXES[versant];
  const n = Math.floor(metres / pas);
  if (!(n >= 3)) {
    console.log('SECOUSSES — trop court : RIEN MESURÉ');
    return 'rien';
  }
  const lieux = Array.from({ length: n }, (_, i) => {
    const r = 0.16 + (i * pas) / worldMeters;
    return { u: 0.5 + r * Math.cos(angle), v: 0.5 + r * Math.sin(angle) };
  });
  const nappe = lieux.map(({ u, v }) => hDessine(u, v));
  const assise = lieux.map(({ u, v }, i) => {
    if (borneCm === undefined) return hJeuU(u, v);
    const b = borneCm / 100;
    return clampv(hU(u, v), nappe[i] - b, nappe[i] + b);
  });
  const secousses = (h: readonly number[]): Secousse[] =>
    lieux.slice(1, -1).map((l, i) => ({ ...l, a: secousseDe(h[i], h[i + 1], h[i + 2]) }));
  const avant = bilan(secousses(nappe));
  const apres = bilan(secousses(assise));

  const ecarts = assise.map((h, i) => Math.abs(h - nappe[i]));
  const eff = Math.sqrt(ecarts.reduce((somme, e) => somme + e * e, 0) / n);
  const pire = Math.max(...ecarts);
  const aSecousse = secousses(assise).map((s, i) => ({ ...s, m: (i + 1) * pas }));
  const cassures = aSecousse.filter((s) => s.a > SENTI_M).map((s) => s.m);
  const entre = cassures.slice(1).map((m, i) => m - cassures[i]);
  const ecart = mediane(entre.filter((m) => m > 0.3)) || 0;
  const couche = coucheDe(ecart);
  const pires = aSecousse.sort((x, y) => y.a - x.a).slice(0, 12);
  const dit = (b: typeof avant): string =>
    `p95 ${b.p95} - MAX ${b.max} cm - ${b.secouees} images secouees`;
  console.log(
    [
      `SECOUSSES — axe ${versant}, ${metres} m a ${kmh} km/h, ${n} images`,
      `   NAPPE SEULE (avant) : ${dit(avant)}`,
      `   ASSISE DU JEU       : ${dit(apres)}`,
      `   ecart a la neige dessinee : ${cm(eff, 1)} cm efficaces, ${cm(pire, 0)} cm au pire (morsure ${100 * SNOW_BITE} cm)`,
      `   ecart median entre deux cassures : ${arrondi(ecart)} m -> ${couche}`,
      '   les 6 pires cassures — cm @ metres depuis le depart (r) :',
      ...pires
        .slice(0, 6)
        .map(
          (s) => `      ${cm(s.a, 1)} cm @ ${Math.round(s.m)} m  (r=${rayon(s.u, s.v).toFixed(3)})`,
        ),
    ].join('\n'),
  );
  return {
    avant,
    apres,
    pires: pires.map((s) => ({
      cm: arrondi(100 * s.a, 1),
      m: Math.round(s.m),
      r: arrondi(rayon(s.u, s.v), 3),
      u: arrondi(s.u, 5),
      v: arrondi(s.v, 5),
    })),
    sur: n - 2,
    ecart_neige_eff_cm: arrondi(100 * eff, 1),
    ecart_neige_max_cm: Math.round(100 * pire),
    ecart_median_m: arrondi(ecart),
    couche,
  };
}

function bilan(secousses: readonly Secousse[]) {
  const tailles = secousses.map((s) => 100 * s.a);
  return {
    p95: arrondi(quantileProche(tailles, 0.95)),
    max: arrondi(Math.max(...tailles)),
    secouees: secousses.filter((s) => s.a > SENTI_M).length,
  };
}

const PAS_UV = V_CROISIERE / 60 / worldMeters;
const DROIT = [
  [1, 0],
  [0, 1],
] as const;
/** An edge of the mesh may be felt only by who crosses it at a slant. */
const BIAIS = [
  [Math.SQRT1_2, Math.SQRT1_2],
  [Math.SQRT1_2, -Math.SQRT1_2],
] as const;

/** Worst jolt in centimetres of a sled that passes u, v at 25 m/s. */
function casse(h: Hauteur, u: number, v: number, sens: readonly (readonly number[])[]): number {
  const en = (k: number, [du, dv]: readonly number[]): number =>
    h(u + k * PAS_UV * du, v + k * PAS_UV * dv);
  return 100 * Math.max(...sens.map((s) => secousseDe(en(-1, s), en(0, s), en(1, s))));
}

const place = (u: number, v: number) => ({ rep: ou(u, v), r: arrondi(rayon(u, v), 3) });

/** How much of the jolt at a place does the mesh of the terrain make? */
function secousse(u: number, v: number) {
  const sens = [...DROIT, ...BIAIS];
  const assise = casse(hDessine, u, v, sens);
  const champ = casse(hU, u, v, sens);
  return {
    ...place(u, v),
    assise_cm: arrondi(assise),
    champ_lisse_cm: arrondi(champ),
    du_maillage_cm: arrondi(Math.max(0, assise - champ)),
  };
}

/** How much of it stays without the ground that was levelled under houses? */
function couche(u: number, v: number) {
  const totale = casse(hU, u, v, DROIT);
  return {
    ...place(u, v),
    casse_totale_cm: arrondi(totale),
    sans_plats_cm: arrondi(sansPlats(() => casse(hU, u, v, DROIT))),
  };
}

export const commandes = {
  descente: prend(entier(0, 1e4, 'le rang d’une descente'), descente),
  bonds: prend(
    [
      nombre(10, 10_000, 'des mètres'),
      nombre(1, 500, 'des km/h'),
      // Beyond the last slope it is the last.
      { ...entier(0, 3, 'un versant'), va: entier(0, 1e6).va },
      nombre(0, 1e4, 'des centimètres'),
    ],
    bonds,
  ),
  secousse: prend([requis(U), requis(V)], secousse),
  couche: prend([requis(U), requis(V)], couche),
} satisfies Commandes;
