// Avalanches: where they start, whom they meet, and how often. Virtual riders go down the mountain
// while the game's own snow flows.
import { arrondi, clampv } from '../../../commun/calcul';
import { worldMeters, wX, wZ } from '../../../commun/coordonnees';
import { etatLuge, VITESSE_MS } from '../../../etat/etat-luge';
import { dirDeplacement } from '../../../ride/chocs/choc';
import { POST_AXES, POST_NOMS } from '../../../terrain/formes/versants';
import { avalancheBlocs } from '../../../world/avalanches/avalanche-blocs';
import { COULOIRS } from '../../../world/avalanches/avalanche-couloirs';
import type { JoueurAvalanche } from '../../../world/avalanches/avalanche-pierres';
import { AVAL } from '../../../world/avalanches/avalanche-reglages';
import {
  avalancheRendezVous,
  rendezVousVit,
} from '../../../world/avalanches/avalanche-rendez-vous';
import {
  avalancheArme,
  avalancheDeclenche,
  avalancheVit,
  partis,
} from '../../../world/avalanches/avalanches';
import { reglages as plaques, plaquesPasse } from '../../../world/avalanches/plaques-fragiles';
import { avalancheNuage } from '../../../world/hors-jeu/avalanche-nuage';
import { essaie } from '../../bancs/essai';

/** Snow that still rolls faster than this, in m/s, can hit. */
const VIF_MS = 3;
const DEMI_MONDE = worldMeters / 2;

const vitesse = (kmh: unknown): number => (typeof kmh === 'number' && kmh > 5 ? kmh : 80);

/** A rider on the snow who heads along `cap`, an angle of x and z. */
function lugeur(x: number, z: number, cap: number, v: number): JoueurAvalanche {
  return { x, z, dx: Math.cos(cap), dz: Math.sin(cap), v, auSol: true, actif: true };
}

/** Dust changes nothing to whom the snow meets, and takes its time. */
function sansNuage<T>(fait: () => T): T {
  const { NU_TAUX } = AVAL;
  AVAL.NU_TAUX = 0;
  try {
    return fait();
  } finally {
    AVAL.NU_TAUX = NU_TAUX;
  }
}

// ---- encounters ----

const ECARTS_M = [0, 35, -35, 80, -80, 130, -130];
const CARVE = { angle: (22 * Math.PI) / 180, periode: 5 };
const PAS = 1 / 30;

interface Rencontre {
  versant: string;
  ligne: string;
  mode: 'droit' | 'carve';
  'part à (s)': number | '—';
  TOUCHÉ: '✅' | '⛔';
  'à (s)': number | '—';
  'vitesse du bloc m/s': number | '—';
  'taille m': number | '—';
  'raté de (m)': number | '—';
  'à (s)_': number | '—';
}

/** One ride from the summit down slope `a`, `ecart` metres beside its line. */
function descend(a: number, ecart: number, mode: 'droit' | 'carve', v: number): Rencontre {
  const r: Rencontre = {
    ...{ versant: POST_NOMS[a], ligne: `${ecart > 0 ? '+' : ''}${ecart} m`, mode },
    ...{ 'part à (s)': '—', TOUCHÉ: '⛔', 'à (s)': '—' },
    ...{ 'vitesse du bloc m/s': '—', 'taille m': '—' },
    ...{ 'raté de (m)': '—', 'à (s)_': '—' },
  };
  const axe = POST_AXES[a];
  const [cos, sin] = [Math.cos(axe), Math.sin(axe)];
  const onde = (2 * Math.PI) / CARVE.periode;
  let pres = Infinity;
  let avant: JoueurAvalanche | null = null;
  avalancheArme();
  let d = 0.06 * DEMI_MONDE;
  for (let n = 0; n < 2400 && d < DEMI_MONDE; n++, d += v * PAS) {
    const t = n * PAS;
    const phi = mode === 'carve' ? CARVE.angle * Math.sin(onde * t) : 0;
    const cote =
      ecart + (mode === 'carve' ? (CARVE.angle * v * (1 - Math.cos(onde * t))) / onde : 0);
    const j = lugeur(cos * d - sin * cote, sin * d + cos * cote, axe + phi, v);
    // What releases snow in play releases it here.
    if (!plaques.ENABLE_PLAQUE_FRAGILE) rendezVousVit(j, partis, avalancheDeclenche);
    else if (avant) plaquesPasse(avant.x, avant.z, j.x, j.z, j, avalancheDeclenche);
    avant = j;
    if (partis.size === 0) continue;
    if (r['part à (s)'] === '—') r['part à (s)'] = arrondi(t, 1);
    const { touche } = avalancheVit(PAS, j);
    for (const b of avalancheBlocs()) {
      const loin = b.v > VIF_MS ? Math.hypot(b.x - j.x, b.z - j.z) : pres;
      if (loin >= pres) continue;
      pres = loin;
      r['à (s)_'] = arrondi(t, 1);
    }
    if (!touche) continue;
    r.TOUCHÉ = '✅';
    r['à (s)'] = arrondi(t, 1);
    r['vitesse du bloc m/s'] = arrondi(touche.v, 1);
    r['taille m'] = arrondi(touche.taille);
    break;
  }
  if (Number.isFinite(pres)) r['raté de (m)'] = arrondi(pres, 1);
  return r;
}

/** How many of 56 rides from the summit does an avalanche hit? */
function rencontre(kmh: number): Rencontre[] {
  const lignes = sansNuage(() =>
    essaie(() =>
      POST_AXES.flatMap((_, a) =>
        ECARTS_M.flatMap((ecart) =>
          (['droit', 'carve'] as const).map((mode) => descend(a, ecart, mode, kmh / 3.6)),
        ),
      ),
    ),
  );
  avalancheArme();
  const touchees = lignes.filter(({ TOUCHÉ }) => TOUCHÉ === '✅');
  const versants = new Set(touchees.map(({ versant }) => versant)).size;
  console.table(lignes);
  console.log(
    `[avalanche · rencontre] descente droite a ${kmh} km/h — ${touchees.length} ligne(s) touchee(s) sur ${lignes.length}` +
      ` (${Math.round((100 * touchees.length) / lignes.length)} %), reparties sur ${versants} versant(s) sur 4.\n` +
      '   ⚖️ C est le TAUX qui repond a « ca m arrive souvent ? » — ⛔ pas le nombre de versants ou c est POSSIBLE.',
  );
  return lignes;
}

// ---- aim ----

/** Which corridors would go for a rider on each line of descent? */
function balaie(kmh: number) {
  const lignes = POST_AXES.map((axe, a) => {
    const trouves = new Set<string>();
    let coupe = Infinity;
    let n = 0;
    for (let r = 0.06; r <= 0.96; r += 0.012, n++) {
      const d = r * DEMI_MONDE;
      const j = lugeur(Math.cos(axe) * d, Math.sin(axe) * d, axe, kmh / 3.6);
      for (const { partirait, repere, a_cote_m } of avalancheRendezVous(j)) {
        if (!partirait) continue;
        trouves.add(repere);
        coupe = Math.min(coupe, a_cote_m ?? coupe);
      }
    }
    return {
      versant: POST_NOMS[a],
      'points testés': n,
      'couloirs qui partiraient': trouves.size,
      lesquels: [...trouves].join(' ') || '—',
      'coupe à (m)': Number.isFinite(coupe) ? coupe : '—',
    };
  });
  console.table(lignes);
  console.log(`[avalanche · visée] balayage des 4 lignes de descente à ${kmh} km/h`);
  return lignes;
}

/** The same for the sled as it rides now; at rest all lines are swept. */
function vise(kmh: number) {
  const v = etatLuge.s * VITESSE_MS;
  if (v < AVAL.INT_VMIN) return balaie(kmh);
  const { x, z } = dirDeplacement({ x: 0, z: 1 });
  const j = lugeur(wX(etatLuge.rx), wZ(etatLuge.rz), Math.atan2(z, x), v);
  const lignes = avalancheRendezVous(j);
  const n = (cle: 'croise' | 'partirait'): number => lignes.filter((l) => l[cle]).length;
  console.table(lignes);
  console.log(
    `[avalanche · visée] à ${Math.round(v * 3.6)} km/h : ${n('croise')} couloir(s) coupent ma route,` +
      ` ${n('partirait')} partirai(en)t maintenant (fenêtre ±${AVAL.INT_FEN} s)`,
  );
  return lignes;
}

// ---- one avalanche ----

/** Plays `s` seconds of corridor `i`, with nobody near, and answers what `lis` reads then. */
function coule<T>(i: number, s: number, lis: () => T): T {
  const { u, v } = COULOIRS[i];
  const j = { ...lugeur(wX(u), wZ(v), 0, 0), auSol: false, actif: false };
  return essaie(() => {
    avalancheArme();
    avalancheDeclenche(i);
    for (let n = 0; n < Math.round(60 * s); n++) avalancheVit(1 / 60, j);
    const lu = lis();
    avalancheArme();
    return lu;
  });
}

/** Lets the corridor nearest to a line of descent go, with its dust and without. */
function essai(s: number) {
  const duree = clampv(s || 3, 1, 30);
  const armes = COULOIRS.filter(({ on }) => on);
  const c = armes.reduce((a, b) => (b.axe < a.axe ? b : a), armes[0] ?? COULOIRS[0]);
  const i = COULOIRS.indexOf(c);
  const { blocs, nuage } = coule(i, duree, () => {
    return { blocs: avalancheBlocs().length, nuage: avalancheNuage() };
  });
  const temoin = sansNuage(() => coule(i, duree, () => avalancheNuage().vivants));
  const poudre = nuage.installe
    ? [
        `☁️ ${nuage.vivants} bouffées vivantes sur ${nuage.vivier} · Ø moyen ${nuage.diametre_moyen_m} m · le nuage couvre ${nuage.emprise_nuage_m} m pour ${nuage.emprise_blocs_m} m de blocs (×${nuage.couvre}) · haut de ${nuage.hauteur_m} m`,
        `🔬 témoin (NU_TAUX = 0) : ${temoin} bouffée(s) — doit valoir 0`,
      ]
    : ['☁️ aucun nuage : avalanche({ taux: 1 }) en fait un'];
  console.log(
    [
      `[avalanche · essai] couloir ${i} (${c.rep}, à ${c.axe} m de l'axe) · ${blocs} blocs après ${duree} s`,
      ...poudre,
      "⚠️ rien de tout cela ne dit si c'est beau : à regarder en descente.",
    ].join('\n  '),
  );
  return { nuage, temoin, blocs };
}

/**
 * "rencontre" rides 56 times past the corridors at `part` km/h, "vise" tells which would meet the
 * sled, "essai" lets one go for `part` seconds and takes it back. Anything else is no bench: undefined.
 */
export function bancAvalanche(quoi: unknown, part: unknown) {
  if (quoi === 'rencontre') return rencontre(vitesse(part));
  if (quoi === 'vise') return vise(vitesse(part));
  return quoi === 'essai' ? essai(Number(part)) : undefined;
}
