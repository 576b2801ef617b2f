// What shapes a piece of the mountain, and where its decor comes from.
import { Box3, Vector3 } from 'three';
import { arrondi } from '../../../commun/calcul';
import { enCarte, worldMeters, wX, wZ } from '../../../commun/coordonnees';
import { muet } from '../../../commun/muet';
import { REP_M, repereVers } from '../../../commun/reperes';
import { editObjects } from '../../../etat/etat-objets';
import { FormeFoule } from '../../../render/scene/foule';
import { POST_AXES, POST_NOMS } from '../../../terrain/formes/versants';
import { hU, MF_FONDU, MF_R0, mfPoids, solBase } from '../../../terrain/hauteurs/elevation';
import { montFondAt, montFondHas } from '../../../terrain/hauteurs/mont-fond';
import { genre } from '../../../terrain/objets/genres';
import { estBatiment, estHabitation, platRayons } from '../../../terrain/objets/plats';
import { sapinsSemes } from '../../../world/decor/decor-gabarits';
import { BOIS_DU_MASSIF, SAPINS } from '../../../world/decor/sapins-registre';
import { chemineePoint } from '../../../world/vie/cheminee';
import { feuAllume } from '../../../world/vie/vie-chalets';
import { type Commandes, nombre, prend, RAYON, REPERE, requis, rien, U, V } from '../../prend';
import { nomCourt, ou, parCle, sansPlats } from './lieux';

// ---- ground under houses ----

const etendue = (hauteurs: readonly number[]): number =>
  Math.max(...hauteurs) - Math.min(...hauteurs);

/** How much the level pads under houses change the ground within `rayonM` metres of a place. */
function platEffet(u: number, v: number, rayonM?: number) {
  // Zero counts as no radius and also gives 40 m.
  const rayon = rayonM || 40;
  // 41 offsets from one edge to the other, a twentieth of the radius apart: for 40 m they run -40,
  // -38 and so on to 40. Crossed with themselves they make a square of 1681 points.
  const rangs = Array.from({ length: 41 }, (_, i) => (i / 20 - 1) * rayon);
  const points = rangs.flatMap((x) =>
    rangs.map((z) => {
      // Offsets are in metres and map coordinates are fractions of the map's width, hence the
      // division.
      const [pu, pv] = [u + x / worldMeters, v + z / worldMeters];
      // One place is read twice, as it stands and inside sansPlats. The second reading must happen
      // within the callback, for that is where the pads are left out.
      const [avec, sans] = [hU(pu, pv), sansPlats(() => hU(pu, pv))];
      // The heart is a circle of 0.45 times the radius, 18 m for 40. Only its points serve for the
      // two height spans, while the mean and the largest gap use the whole square.
      const coeur = Math.hypot(x, z) < 0.45 * rayon;
      return { u: pu, v: pv, avec, sans, d: Math.abs(avec - sans), coeur };
    }),
  );
  // The strict comparison keeps the first point when several tie. The grid is never empty, so
  // reduce needs no starting value.
  const pire = points.reduce((a, b) => (b.d > a.d ? b : a));
  const coeur = points.filter((p) => p.coeur);
  // Gaps are given in centimetres and height spans in metres. When no point differs there is no
  // worst place to name, and a dash stands for it.
  return {
    ...{ rep: ou(u, v), rayon_mesure_m: rayon },
    ecart_moyen_cm: arrondi((100 * points.reduce((s, p) => s + p.d, 0)) / points.length, 1),
    ecart_max_cm: arrondi(100 * pire.d, 1),
    ou: pire.d > 0 ? ou(pire.u, pire.v) : '—',
    denivele_AVEC_plat_m: arrondi(etendue(coeur.map((p) => p.avec)), 2),
    denivele_SANS_plat_m: arrondi(etendue(coeur.map((p) => p.sans)), 2),
  };
}

/** Each model of a building against the pad that its size gives it, the longest first. */
function emprises() {
  const batiments = editObjects.filter(({ type }) => estBatiment(type));
  // Buildings are grouped by type and only the first of each group is measured; it stands for the
  // rest.
  return [...parCle(batiments, ({ type }) => type)]
    .map(([type, [{ root }]]) => {
      // Parents and children are brought up to date first, so that the box is taken where the
      // building stands now. The second argument of setFromObject makes it go through the
      // vertices, which gives a tighter box than turning each part's own box would.
      root.updateWorldMatrix(true, true);
      const { x, y, z } = new Box3().setFromObject(root, true).getSize(new Vector3());
      const { rp, r, emprise } = platRayons(Math.max(x, z));
      // Half the diagonal is the distance from the centre to a corner: a house of 12 by 9 m needs
      // a flat heart of 7.5 m to cover its corners. plafonne is true when the footprint used for
      // the pad is below three quarters of the long side, so below 30 m for a building of 40.
      return {
        ...{ modele: nomCourt(type), long_m: arrondi(Math.max(x, z), 1) },
        ...{ larg_m: arrondi(Math.min(x, z), 1), haut_m: arrondi(y, 1) },
        demi_diagonale_m: arrondi(Math.hypot(x, z) / 2, 1),
        ...{ coeur_plat_r_m: arrondi(rp, 1), plat_total_r_m: arrondi(r, 1) },
        plafonne: emprise < 0.75 * Math.max(x, z),
        couvre_les_coins: rp >= Math.hypot(x, z) / 2,
      };
    })
    .sort((a, b) => b.long_m - a.long_m);
}

/** Does the smoke of lived-in houses leave by a chimney of their model? */
function cheminees() {
  const habites = editObjects.filter((rec) => estHabitation(rec.type) && feuAllume(rec));
  // Every lived-in house leaves one entry, null when it has no point or when its reading fails.
  // That keeps the count of houses without a point a plain subtraction.
  const sorties = habites.map(({ type, root, u, v }) => {
    try {
      const point = chemineePoint(root, u, v);
      if (!point) return null;
      // The gap to the centre is flat, and the height is taken from the top of the box: a negative
      // number means that the smoke leaves below the highest part of the model.
      const boite = new Box3().setFromObject(root, true);
      const [milieu, taille] = [boite.getCenter(new Vector3()), boite.getSize(new Vector3())];
      return {
        ...{ modele: nomCourt(type), quoi: point.quoi },
        ecart_au_centre_du_toit_m: arrondi(Math.hypot(point.x - milieu.x, point.z - milieu.z), 2),
        au_dessus_du_faite_m: arrondi(point.y - boite.max.y, 2),
        emprise_du_batiment_m: arrondi(Math.max(taille.x, taille.z), 1),
      };
    } catch (e) {
      // One model that cannot be read must not stop the reading of the others.
      muet(e, 'sonde:cheminees');
      return null;
    }
  });
  const points = sorties.filter((s) => s !== null);
  // Points whose quoi is anything but "cheminée" are counted as au_faite. The two counts and
  // sans_point add up to the number of lived-in houses with a fire.
  const vraies = points.filter(({ quoi }) => quoi === 'cheminée').length;
  return {
    ...{ vraies_cheminees: vraies, au_faite: points.length - vraies },
    ...{ sans_point: sorties.length - points.length, exemples: points.slice(0, 8) },
    note: vraies
      ? `✅ ${vraies} bâtiment(s) fument par une cheminée MESURÉE dans leur maillage`
      : '⛔ aucune cheminée trouvée dans les maillages — le critère de forme ne mord pas',
  };
}

// ---- trees ----

interface SourceArbres {
  /**
   * Counts are kept under this label, so two entries with the same label add up to one line.
   */
  source: string;
  arbres: readonly { u: number; v: number }[];
}

/** Firs on the ranges around the mountain, which stand in clumps. */
function boisDuMassif(): SourceArbres {
  const arbres = [...SAPINS].flatMap(([bois, { source, nombre }]) => {
    // The register holds other trees too. An empty list drops an entry from the flattened result,
    // and only a FormeFoule has the crowd that is read below.
    if (source !== BOIS_DU_MASSIF || !(bois instanceof FormeFoule)) return [];
    const lignes = bois.foule.places.value.image.data as Float32Array;
    // With 600 trees in 100 clumps this gives 6. Tree 13 then falls in clump 2, whose numbers
    // start at 24, and its place is read at 27 and 35.
    const parBouquet = nombre() / bois.foule.nombre;
    return Array.from({ length: nombre() }, (_, i) => {
      // Three rows of four numbers a clump; its place ends them.
      const k = 12 * Math.floor(i / parBouquet);
      // Index 3 ends the first row and 11 the third, which are x and z; the height between them at
      // 7 is not needed. Trees of one clump all get the clump's place, so they are counted
      // together on one side of a border.
      return { u: enCarte(lignes[k + 3]), v: enCarte(lignes[k + 11]) };
    });
  });
  return { source: BOIS_DU_MASSIF, arbres };
}

/** Who has put the trees into a map square like "P16", and into a band of `marge` metres around it? */
export function foret(code: string, marge = 45) {
  const centre = repereVers(code);
  if (!centre) {
    console.log(`carreau inconnu : ${code}`);
    return undefined;
  }
  // Dead trees too, but no bushes.
  const poses = editObjects.filter(({ type }) => {
    const { son, rond, rail } = genre(type);
    return son === 'sapin' && !rond && !rail;
  });
  // sapinsSemes already has this shape and is spread in; the trees of the ranges and those set by
  // hand are added to it.
  const sources: SourceArbres[] = [
    ...sapinsSemes,
    boisDuMassif(),
    { source: 'posé à la main', arbres: poses },
  ];
  const demi = REP_M / 2;
  // Counts, for each source, the trees further than de and no further than a from the centre of
  // the square. A source with none gets no key.
  const compte = (de: number, a: number): Record<string, number> => {
    const n: Record<string, number> = {};
    for (const { source, arbres } of sources) {
      for (const { u, v } of arbres) {
        // The larger of the two offsets makes square rings that fit the map square: a tree 30 m
        // off one way and 70 m the other is at 70.
        const d = Math.max(Math.abs(u - centre.u), Math.abs(v - centre.v)) * worldMeters;
        if (d > de && d <= a) n[source] = (n[source] ?? 0) + 1;
      }
    }
    return n;
  };
  // Starts at -1 because the lower bound is excluded: from 0, a tree exactly at the centre would
  // be missed.
  const coeur = compte(-1, demi);
  // Starts where the heart ends. A tree right on the border belongs to the heart alone, and a
  // margin of 0 leaves the band empty.
  const fondu = compte(demi, demi + marge);
  const dit = (titre: string, n: Record<string, number>): string[] => {
    const lignes = Object.entries(n).map(([s, k]) => `      ${String(k).padStart(5)}  ${s}`);
    return [`   ${titre}${lignes.length ? '' : ' : rien'}`, ...lignes];
  };
  const titre = `🌲 carreau ${code} (${REP_M} m) · fondu de ${marge} m autour`;
  console.log([titre, ...dit('CŒUR', coeur), ...dit('BANDE DE FONDU', fondu)].join('\n'));
  return { carreau: code, coeur, fondu };
}

/** The mountain has no mounds: its drifts are part of the snow's look. */
const monticules = () => ({
  ...{ total: 0, visible: false, aplatis: 0, a_moins_de_60m_d_un_axe: 0, a_moins_de_150m: 0 },
  les_10_plus_proches: [],
});

// ---- the horizon ----

/** Do the mountains of the horizon rise before the lines where descents end? */
export function montFond() {
  if (!montFondHas()) {
    console.log('[mont-fond] éteint ou image non chargée');
    return undefined;
  }
  /** Metres from the line of arrival to a radius. */
  const metres = (r: number): number => Math.round(((r - 1) * worldMeters) / 2);
  const fin = MF_R0 + MF_FONDU;
  const lignes = POST_AXES.map((a, p) => {
    // NaN stands for "not found yet". It has to be tested with Number.isNaN, since NaN equals
    // nothing, itself included.
    let [debut, avant] = [Number.NaN, 0];
    // Walks outwards along the axis from radius 0.8 to 1.3 in steps of 0.005. Radius 1 is the line
    // of arrival, so the walk covers both sides of it.
    for (let k = 0; k <= 100; k++) {
      const r = 0.8 + 0.005 * k;
      const [u, v] = [0.5 + (Math.cos(a) * r) / 2, 0.5 + (Math.sin(a) * r) / 2];
      // Only what stands above the base ground counts, times the weight at this radius: 10 m above
      // it at a weight of 0.5 raise the ground by 5 m.
      const leve = mfPoids(r) * Math.max(0, montFondAt(wX(u), wZ(v)) - solBase(u, v));
      // Going outwards, the first radius that passes 1 m is kept; later ones do not replace it.
      if (leve > 1 && Number.isNaN(debut)) debut = r;
      if (r < 1) avant = Math.max(avant, leve);
    }
    const des = Number.isNaN(debut) ? 'jamais' : `${`${metres(debut)} m`.padStart(6)} de la ligne`;
    // Uses the same 1 m as the search above, so a smaller rise before the line is let through.
    const verdict = avant > 1 ? '⛔ il monte dans la zone de jeu' : '✅';
    return `   ${POST_NOMS[p].padEnd(12)} : le décor relève de +1 m à partir de ${des} · au plus haut AVANT la ligne : ${avant.toFixed(1)} m  ${verdict}`;
  });
  const titre = `🏔️ montagnes du décor · MF_R0=${MF_R0} (fondu sur ${MF_FONDU}) → le poids monte de r=${MF_R0.toFixed(2)} (${metres(MF_R0)} m) à r=${fin.toFixed(2)} (${metres(fin)} m) — négatif = AVANT la ligne d'arrivée`;
  console.log([titre, ...lignes].join('\n'));
  return lignes;
}

/**
 * The radius of platEffet and the margin of foret may be left out, and their functions then supply
 * 40 and 45 m; the places and the square are required.
 */
export const commandes = {
  platEffet: prend([requis(U), requis(V), RAYON], platEffet),
  emprises: prend(rien, emprises),
  cheminees: prend(rien, cheminees),
  foret: prend([requis(REPERE), nombre(0, 2500, 'des mètres')], foret),
  monticules: prend(rien, monticules),
  montFond: prend(rien, montFond),
} satisfies Commandes;
