// The ground itself: how finely it is drawn, whether all tools read the same heights, how steep and
// how sharp it is.
import { arrondi, smooth } from '../../../commun/calcul';
import { enCarte, worldMeters } from '../../../commun/coordonnees';
import { creeSuite } from '../../../commun/hasard';
import { regle } from '../../../commun/regle';
import { etatVue } from '../../../etat/etat-vue';
import { brumeCombesPose, epU } from '../../../render/hors-jeu/brume-combes';
import { poseFormes } from '../../../render/ombres/galbe-sol';
import { solCassure } from '../../../terrain/dessin/couleur-sol';
import { setTerrainDensity } from '../../../terrain/dessin/geometrie-terrain';
import { carreauM, TERRAIN_G, TERRAIN_G_MAX } from '../../../terrain/dessin/maillage-terrain';
import { prefiltre as prefiltreSol } from '../../../terrain/dessin/relief-prefiltre';
import { hDessine } from '../../../terrain/dessin/sol-dessine';
import {
  ENABLE_FORMES_RELIEF,
  formeProfil,
  formesCoins,
  formesInjecte,
  formesListe,
  formesPenteMax,
} from '../../../terrain/formes/formes-relief';
import { fnBossesAt } from '../../../terrain/formes/relief-fin';
import { elevAt, hU, minE } from '../../../terrain/hauteurs/elevation';
import { ROCK_S0 } from '../../../world/roche/roche';
import { mediane, quantile } from '../../bancs/mesures';
import { type Commandes, doses, entier, nombre, prend, rien } from '../../prend';
import { ou } from './lieux';

const DEG = 180 / Math.PI;

/** A point drawn evenly over the slopes. */
function tirePoint(tire: () => number): [u: number, v: number] {
  // The angle is drawn before the radius. With a seeded source, swapping the two draws would give
  // other points and break comparison with earlier results.
  const a = 2 * Math.PI * tire();
  // The area of a disc grows with the square of its radius, so the root is what spreads the points
  // evenly; without it they would crowd at the centre. A draw of 0.25 gives 0.25, half the largest
  // radius, inside which lies a quarter of the area.
  const r = Math.sqrt(tire()) / 2;
  return [0.5 + Math.cos(a) * r, 0.5 + Math.sin(a) * r];
}

// ---- the mesh ----

function etatMaillage() {
  const geo = etatVue.terrainMesh?.geometry;
  // The index is an attribute apart and has to be added by hand for the memory to be complete; the
  // geometry is expected to have one. Without a mesh the list is empty and the sizes come out as
  // 0.
  const tableaux = geo ? [...Object.values(geo.attributes), geo.index!].map((a) => a.array) : [];
  const octets = tableaux.reduce((n, t) => n + t.byteLength, 0);
  // Three index entries make a triangle, and a megabyte is counted here as 2 to the power 20
  // bytes.
  return {
    G: TERRAIN_G,
    carreau_m: arrondi(carreauM(worldMeters, TERRAIN_G), 2),
    triangles: (geo?.index?.count ?? 0) / 3,
    memoire_Mo: arrondi(octets / 2 ** 20, 1),
  };
}

/** Size of the terrain mesh; with a density, what building it anew costs. It keeps the new one. */
function maillage(g?: number) {
  const avant = etatMaillage();
  // Without a density nothing is rebuilt, so the plain command can be used in the middle of a
  // ride.
  if (g === undefined) return avant;
  const debut = performance.now();
  // The geometry is fetched again after this call, so that the shading of the forms is laid on the
  // new mesh and not on the one it replaces. The time measured covers both, and the mist when it
  // is laid again.
  setTerrainDensity(g);
  const geo = etatVue.terrainMesh?.geometry;
  if (geo) poseFormes(geo);
  // The mist is laid again only if it shows; at 0 the work would only lengthen the time measured.
  if (epU.value > 0) brumeCombesPose();
  const reconstruction_ms = Math.round(performance.now() - debut);
  const apres = etatMaillage();
  // Going from 2 to 8 million triangles gives a factor of 4. The floor of 1 avoids a division by
  // zero when there was no mesh before.
  return {
    ...{ avant, apres, reconstruction_ms },
    facteur_triangles: arrondi(apres.triangles / Math.max(1, avant.triangles), 2),
    note: '⚠️ la pose du décor lit le sol DESSINÉ : à maillage plus fin les objets se rassoient un peu plus bas dans les creux',
  };
}

// ---- one mountain for all ----

/** Gap in metres from which two grounds are two. */
const MEME_SOL_M = 0.0005;

/** Do the game and the tools that show or bake the mountain read the same heights? */
export async function solPreuve(n?: number) {
  let editeur: typeof elevAt;
  try {
    // Loaded only when the command is called. A failure is turned into a line of text, so the
    // caller gets an answer instead of a rejected promise.
    editeur = (await import('../../../terrain/hors-jeu/mountain')).elevAt;
  } catch (e) {
    return `⛔ éditeur illisible : ${(e as Error).message}`;
  }
  // Zero, which the command admits, also means 4000.
  const points = n || 4000;
  // The fixed seed draws the same points at each run, so two results can be compared number by
  // number.
  const tire = creeSuite(12345);
  let [differents, pire] = [0, 0];
  let place: number[] | null = null;
  for (let i = 0; i < points; i++) {
    const [u, v] = tirePoint(tire);
    const d = Math.abs(elevAt(u, v) - editeur(u, v));
    // Counts any difference, however tiny, while the verdict looks only at the worst gap. A run
    // may thus report 12 different points with a worst gap of 0.0001 m and still find the grounds
    // the same.
    if (d > 0) differents++;
    // The place is kept together with the worst gap; it stays null when no point differs.
    if (d > pire) {
      pire = d;
      place = [arrondi(u, 4), arrondi(v, 4)];
    }
  }
  const ecart_max_m = arrondi(pire, 4);
  const meme =
    pire < MEME_SOL_M ? '✅ le jeu et l éditeur disent la même chose' : '⛔ ILS DIVERGENT';
  console.log(
    `🗻 SOL : ${points} points · ${differents} différent(s) · écart max ${ecart_max_m} m  ${meme}`,
  );
  return { points, points_differents: differents, ecart_max_m, ou: place };
}

/** Placed landforms: their size, whether all tools see them, and what they cost each reading. */
async function formes() {
  // Copied because the timing below swaps the list in use for an empty one; this copy is what gets
  // put back at the end.
  const liste = [...formesListe()];
  // A failed import becomes null and a warning, so that sizes and timings can still be worked out
  // without the editor.
  const editeur = await import('../../../terrain/hors-jeu/mountain').catch((e) => {
    console.warn('[formes] éditeur illisible', e);
    return null;
  });
  const ecart = (u: number, v: number): number =>
    editeur ? Math.abs(elevAt(u, v) - editeur.elevAt(u, v)) : 0;
  // The gap shown for a form is the largest found at its centre and its corners, which are given
  // in metres and must be turned into map coordinates first.
  const lignes = liste.map((f) => ({
    ...{ type: f.type, ou: ou(f.u, f.v) },
    emprise: `${Math.round(f.lx)}×${Math.round(f.lz)} m`,
    ...{ h_m: arrondi(f.h, 2), bord_m: Math.round(f.bord) },
    pente_max_deg: arrondi(formesPenteMax(f), 1),
    ecart_jeu_editeur_m: arrondi(
      Math.max(ecart(f.u, f.v), ...formesCoins(f).map(([x, z]) => ecart(enCarte(x), enCarte(z)))),
      2,
    ),
    loi: formeProfil(f.type).loi,
  }));
  // Drawn before any timing, so the cost of chance is not measured, and shared by all passes, so
  // they do the same work.
  const points = Array.from({ length: 100_000 }, () => tirePoint(Math.random));
  // The list is put in place before the clock starts. Milliseconds times 1000 over the number of
  // points give microseconds a call: 50 ms for 100,000 points are 0.5.
  const passe = (avec: boolean): number => {
    formesInjecte(avec ? liste : []);
    const debut = performance.now();
    for (const [u, v] of points) elevAt(u, v);
    return ((performance.now() - debut) * 1000) / points.length;
  };
  const temps: [avec: number, sans: number][] = [];
  try {
    // This result is dropped: the first pass also pays for the engine warming up, which would
    // burden one side of the comparison.
    passe(true);
    // Passes with and without forms take turns, so a slow spell of the machine weighs on both
    // sides alike.
    for (let i = 0; i < 3; i++) temps.push([passe(true), passe(false)]);
  } finally {
    // The last pass leaves the list empty, and a pass may also throw. In both cases the real forms
    // must come back, or the game would go on without them.
    formesInjecte(liste);
  }
  // The median of three lets one disturbed pass go by without effect. Column 0 holds the times
  // with forms, column 1 those without.
  const [avec, sans] = [0, 1].map((i) => mediane(temps.map((t) => t[i])));
  // The leading 0 gives a result when no form is placed, where Math.max of nothing would be
  // -Infinity.
  const pire = Math.max(0, ...lignes.map((l) => l.ecart_jeu_editeur_m));
  if (lignes.length) console.table(lignes);
  console.log(
    [
      `⛰️ FORMES DE RELIEF — ${lignes.length} posée(s) · drapeau ${ENABLE_FORMES_RELIEF ? 'ON' : 'OFF'}`,
      `⚖️ écart jeu ↔ éditeur : ${pire.toFixed(2)} m  ${pire < 0.005 ? '✅ les deux disent la même chose' : '⛔ ILS DIVERGENT — une ligne manque d un côté'}`,
      `⏱️ elevAt : ${avec.toFixed(3)} µs/appel avec, ${sans.toFixed(3)} sans — surcoût ${(avec - sans).toFixed(3)} µs`,
    ].join('\n   '),
  );
  const [avec_us, sans_us, surcout_us] = [avec, sans, avec - sans].map((t) => arrondi(t, 3));
  const cout = { avec_us, sans_us, surcout_us, appels: points.length };
  return { formes: lignes, ecart_max_m: arrondi(pire, 3), cout };
}

// ---- how steep, how sharp ----

/** Slope in degrees of the relief between points `m` metres away on each side. */
function penteRelief(u: number, v: number, m: number): number {
  // The heights are read m metres before and after the point, so each difference spans 2m metres,
  // which the division below takes into account.
  const e = m / worldMeters;
  const dx = hU(u + e, v) - hU(u - e, v);
  const dz = hU(u, v + e) - hU(u, v - e);
  // With m at 1, a rise of 2 m along x and none along z gives 2 over 2, a slope of 45 degrees.
  return Math.atan(Math.hypot(dx, dz) / (2 * m)) * DEG;
}

/** How much of the relief's steepest places the drawn mesh flattens. */
function penteFine(n = 300) {
  const geo = etatVue.terrainMesh?.geometry;
  if (!geo) {
    console.log('⛔ pas de terrain');
    return undefined;
  }
  const { position, normal } = geo.attributes;
  // The ranges around the mountain are steeper than all of it.
  const bord = worldMeters / 2 - 2;
  // The larger of the two offsets makes a square limit, which stops 2 m short of the map's edge.
  const loin = (i: number): number =>
    Math.max(Math.abs(position.getX(i)), Math.abs(position.getZ(i)));
  // The upward part of a unit normal is the cosine of the slope, so the smallest values are the
  // steepest and an ascending sort puts them first. The bound of 0.999 drops what is flatter than
  // about 2.6 degrees.
  const raides = Array.from({ length: normal.count }, (_, i) => i)
    .filter((i) => normal.getY(i) < 0.999 && loin(i) <= bord)
    .sort((a, b) => normal.getY(a) - normal.getY(b))
    .slice(0, n);
  const points = raides.map((i) => {
    const [x, z] = [position.getX(i), position.getZ(i)];
    // acos gives NaN below -1, which rounding could reach; the filter above already keeps values
    // away from 1.
    const maille = Math.acos(Math.max(-1, normal.getY(i))) * DEG;
    // The relief is read 1 m around the same vertex, finer than a coarse mesh can follow. A
    // positive gap means that the mesh is flatter than the relief.
    const releve = penteRelief(enCarte(x), enCarte(z), 1);
    return { maillage: maille, releve, ecart: releve - maille };
  });
  if (!points.length) {
    console.log('⛔ aucun point exploitable');
    return undefined;
  }
  const tous = (cle: keyof (typeof points)[number]): number[] => points.map((p) => p[cle]);
  // ecart_median is the median of the gaps point by point, which need not equal the difference
  // between the other two medians.
  const bilan = {
    points: points.length,
    maillage_median: arrondi(mediane(tous('maillage')), 1),
    releve_median: arrondi(mediane(tous('releve')), 1),
    ecart_median: arrondi(mediane(tous('ecart')), 1),
    maillage_max: arrondi(Math.max(...tous('maillage')), 1),
    releve_max: arrondi(Math.max(...tous('releve')), 1),
  };
  const { ecart_median: e } = bilan;
  console.log(
    `📐 PENTE — maillage (ce que lit le nuanceur) contre relief a 1 m, sur les ${points.length} points les plus raides :`,
    bilan,
  );
  // The gap is taken off the 58 degrees: with a median gap of 6, a threshold of 52 on the mesh
  // stands for them.
  console.log(
    e > 4
      ? `   → le maillage SOUS-ESTIME de ${e}° : un seuil de ${Math.round(58 - e)}° sur le maillage vaut les 58° physiques.`
      : '   → ecart negligeable : le relief n a pas de parois, baisser le seuil serait une rustine. Il faut creuser.',
  );
  return bilan;
}

/** Do ridges stand out from the rest, seen over `ech` metres? */
function courbure(ech = 12) {
  const e = ech / worldMeters;
  const points: { convexe: number; pente: number }[] = [];
  // Goes through a grid of 140 by 140 cells and reads each at its middle. The grid spans 0.08 to
  // 0.92 of the map, and the disc test below drops what lies beyond the slopes.
  for (let k = 0; k < 140 * 140; k++) {
    const u = 0.08 + (0.84 * ((k % 140) + 0.5)) / 140;
    const v = 0.08 + (0.84 * (Math.floor(k / 140) + 0.5)) / 140;
    if (2 * Math.hypot(u - 0.5, v - 0.5) > 1) continue;
    const autour = hU(u + e, v) + hU(u - e, v) + hU(u, v + e) + hU(u, v - e);
    // Compares the point with its four neighbours. A top 1 m above all four at 12 m gives 4 over
    // 144, about 0.028; an even slope gives 0, however steep, and a hollow is negative.
    const convexe = (4 * hU(u, v) - autour) / ech ** 2;
    // Slope and curvature are read over the same distance, so that they describe the same shapes.
    points.push({ convexe, pente: penteRelief(u, v, ech) });
  }
  const convexes = points.map((p) => p.convexe).sort((a, b) => a - b);
  // Relies on the ascending sort just above. The rank is rounded down, so the result is a value
  // really found and p = 1 gives the largest.
  const q = (p: number): number => convexes[Math.floor(p * (convexes.length - 1))];
  // Equal values all count, so the share above the p95 can exceed 5 %.
  const part = (s: number): number =>
    arrondi((100 * convexes.filter((c) => c >= s).length) / convexes.length, 2);
  const cretes = points.filter((p) => p.convexe >= q(0.95)).map((p) => p.pente);
  const [p50, p80, p90, p95, p99, max] = [0.5, 0.8, 0.9, 0.95, 0.99, 1].map((p) =>
    arrondi(q(p), 5),
  );
  const bilan = {
    ...{ echelle_m: ech, points: points.length, p50, p80, p90, p95, p99, max },
    ...{ part_au_dessus_du_p95_pct: part(q(0.95)), part_au_dessus_du_p99_pct: part(q(0.99)) },
    pente_mediane_des_convexes: arrondi(mediane(cretes), 1),
    pente_mediane_generale: arrondi(mediane(points.map((p) => p.pente)), 1),
    // From this slope on, rock shows through the snow.
    pente_requise_deg: ROCK_S0,
  };
  // On ground that is even on the whole the median can be next to 0, and the floor keeps the ratio
  // finite. With p50 at 0.0001 and p99 at 0.003 it is 30.
  const fois = Math.round(p99 / Math.max(1e-6, Math.abs(p50)));
  const convexe = bilan.pente_mediane_des_convexes;
  console.log(
    `🏔️ COURBURE DU TERRAIN a ${ech} m (convexite = -laplacien, en 1/m) :`,
    bilan,
    p99 > 0.0002
      ? `\n   → le signal SEPARE : le p99 vaut ${p99}, soit ${fois}x la mediane. Un terme d arete est jouable.`
      : '\n   → le signal ne separe PAS (tout tasse autour de zero) : ne pas ecrire de terme d arete.',
    `\n   ℹ️ pente mediane des 5 % les plus convexes : ${convexe}° · pente mediane generale : ${bilan.pente_mediane_generale}°`,
    convexe < ROCK_S0 - 6
      ? `  → LOIN des ${ROCK_S0}° requis : les cretes ne peuvent PAS sortir par la pente. Il faut un terme de convexite.`
      : `  → elles frolent les ${ROCK_S0}° requis : baisser un peu le seuil suffirait peut-etre.`,
  );
  return bilan;
}

/** How much of the mountain would be stone if its breaks were, from curvature `a` to `b` in 1/m. */
function cassure(a = 0.008, b = 0.028) {
  const position = etatVue.terrainMesh?.geometry.attributes.position;
  if (!position) return '⛔ pas de terrain';
  // The neighbours of a vertex are found from its index and the length of a row, so the vertices
  // must form a full square; a side that is not whole is turned down here.
  const n = Math.sqrt(position.count);
  if (!Number.isInteger(n)) return '⛔ maillage non carré';
  const convexes: number[] = [];
  for (let i = 0; i < position.count; i++) {
    // Leaves out the corners of the square, beyond the circle that touches the map's edges.
    if (2 * Math.hypot(position.getX(i), position.getZ(i)) > worldMeters) continue;
    const c = solCassure(position.array, i, n);
    // Hollows and flat ground are not kept, so the quantiles below describe the convex vertices
    // alone.
    if (c > 0) convexes.push(c);
  }
  // Keeps the upper threshold just above the lower one, so that the passage between them has a
  // width even when b is not above a.
  const plein = Math.max(a + 1e-6, b);
  // Adds up shares and not whole vertices: one that lies between the thresholds may count for a
  // part.
  const pierre = convexes.reduce((s, c) => s + smooth(a, plein, c), 0);
  // The base is every vertex of the mesh, not only the convex ones: a sum of 150 over 10,000
  // vertices is 1.50 %.
  const pct = (k: number): string => ((100 * k) / position.count).toFixed(2);
  // The value called max is the 0.999 quantile, so a few extreme vertices do not set it. With no
  // convex vertex all five are 0.
  const [p50, p90, p97, p99, max] = [0.5, 0.9, 0.97, 0.99, 0.999].map((f) =>
    convexes.length ? arrondi(quantile(convexes, f), 3) : 0,
  );
  console.log(
    [
      `⛰️ courbure convexe (1/m) sur ${convexes.length} sommets de la zone de jeu : p50 ${p50} · p90 ${p90} · p97 ${p97} · p99 ${p99} · max ${max}`,
      `seuils ${a} → ${b} : ${pct(pierre)} % de la montagne en pierre (${pct(convexes.filter((c) => c >= b).length)} % à PLEINE pierre)`,
    ].join('\n   '),
  );
  const part_pierre_pct = Number(pct(pierre));
  return { convexes: convexes.length, p50, p90, p97, p99, max, seuils: [a, b], part_pierre_pct };
}

/** Mounds at the foot of the slopes, and how much of each the coarse mesh out there still draws. */
function buttes() {
  const trouvees: { x: number; z: number; h: number }[] = [];
  for (let a = 0; a < 2 * Math.PI; a += 0.004) {
    // Searches a ring on both sides of radius 1, which is half the map's width; the steps are fine
    // enough for a mound to be met many times.
    for (let r = 0.86; r < 1.18; r += 0.004) {
      const [x, z] = [(Math.cos(a) * r * worldMeters) / 2, (Math.sin(a) * r * worldMeters) / 2];
      const h = fnBossesAt(enCarte(x), enCarte(z), worldMeters);
      if (h < 1) continue;
      // Points within 170 m of a mound already found belong to it. A higher one moves the entry to
      // its own place, so each entry ends up at the highest point met; two tops closer than that
      // may count as one.
      const voisine = trouvees.find((b) => Math.hypot(b.x - x, b.z - z) <= 170);
      if (!voisine) trouvees.push({ x, z, h });
      else if (h > voisine.h) Object.assign(voisine, { x, z, h });
    }
  }
  const lignes = trouvees.map(({ x, z, h }) => {
    const [u, v] = [enCarte(x), enCarte(z)];
    // Takes from the wanted height what the drawn ground lacks. elevAt is brought down by minE to
    // share the zero of hDessine. If a mound of 10 m has its ground wanted at 42 m and drawn at
    // 39, then 7 m of it are drawn, or 70 %.
    const dessinee = h - (elevAt(u, v) - minE - hDessine(u, v));
    const r = (2 * Math.hypot(x, z)) / worldMeters;
    // Descents end on the four axes.
    const axe = Math.round(Math.min(Math.abs(x), Math.abs(z)));
    return `   r=${r.toFixed(3)} · voulue ${h.toFixed(1)} m · DESSINÉE ${dessinee.toFixed(1)} m (${Math.round((100 * dessinee) / h)} %) · à ${axe} m de l'axe d'arrivée`;
  });
  console.log([`⛰️ ${trouvees.length} butte(s) sur le front de neige`, ...lignes].join('\n'));
  return `${trouvees.length} butte(s)`;
}

// ---- what the mountain does without ----

/** The softened relief is off: its settings only wait for whoever switches it on. */
function prefiltre({ n, rayon }: { n?: number; rayon?: number } = {}) {
  // The default {} allows a call with no argument. CELL_MAX_M is only read back, as neither dose
  // sets it.
  const { N, RAYON, CELL_MAX_M } = regle(prefiltreSol, { N: n, RAYON: rayon }, ['N', 'RAYON']);
  console.log('🪒 PRÉFILTRE — ÉTEINT (sol identique à avant)');
  return { actif: prefiltreSol.ACTIF, n: N, rayon: RAYON, cellMaxM: CELL_MAX_M };
}

/**
 * A constant answer, as for torrent below: neither reads the ground or any setting.
 */
const lit = () => ({ erreur: 'aucun lit — ENABLE_TORRENT_CREUSE=false, ou tracé absent' });
const torrent = () => ({ actif: false, note: 'torrent refusé, éteint : aucun cours semé' });
/**
 * The bounds keep out values the functions could not use, such as a mesh density of 0 or one above
 * TERRAIN_G_MAX. An argument left out arrives as undefined, so the defaults in each signature
 * apply.
 */
export const commandes = {
  maillage: prend(entier(1, TERRAIN_G_MAX, 'des mailles'), maillage),
  solPreuve: prend(entier(0, 1e6, 'un nombre de points'), solPreuve),
  formes: prend(rien, formes),
  penteFine: prend(entier(1, 1e5, 'un nombre de points'), penteFine),
  courbure: prend(nombre(0.1, 1000, 'des mètres'), courbure),
  cassure: prend([nombre(0, 10, 'a'), nombre(0, 10, 'b')], cassure),
  buttes: prend(rien, buttes),
  prefiltre: prend(doses('n', 'rayon'), prefiltre),
  lit: prend(rien, lit),
  torrent: prend(rien, torrent),
} satisfies Commandes;
