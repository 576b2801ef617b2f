// Who throws baked shadows, who was left out and why, and where a shape's shadow falls.

import { type BufferGeometry, Matrix4, Vector3 } from 'three';
import { arrondi } from '../../../commun/calcul';
import { enCarte } from '../../../commun/coordonnees';
import { etatVue } from '../../../etat/etat-vue';
import { moonDir } from '../../../render/ciel/lumiere-nuit';
import { basMonde, projetteAuSol, sommetsMonde } from '../../../render/hors-jeu/ombre-projection';
import { decritCasteur, reglages, versLaLune } from '../../../render/hors-jeu/ombres-balayage';
import { chaqueCasteurCuit } from '../../../world/hors-jeu/casteurs-cuits';
import { type Commandes, entier, prend, rien } from '../../prend';
import { nomCourt, ou } from '../world/lieux';

/**
 * One entry per reason for refusal: `combien` counts every refused shape, while `exemples` keeps
 * three places at most.
 */
interface Motif {
  combien: number;
  exemples: { nom: string; ou: string; x: number; z: number; taille_m: number[] }[];
}

/** Which shapes throw no baked shadow? */
function ombresManquent() {
  const par_motif: Record<string, Motif> = {};
  const compte = (raison: string, nom: string, geo: BufferGeometry, mat: Matrix4): void => {
    const { elements } = mat;
    const motif = (par_motif[raison] ??= { combien: 0, exemples: [] });
    motif.combien++;
    // Matrix elements are stored column by column, so 12 and 14 hold the x and z of the
    // translation.
    const [x, z] = [elements[12], elements[14]];
    const place = { x: Math.round(x), z: Math.round(z) };
    // A model has many shapes.
    const dernier = motif.exemples.at(-1);
    // Just the last example is compared, since shapes of one model tend to come one after another.
    // Shapes at x 10.2 and 10.4 both round to 10 and, with the same z, give one example. `combien`
    // has already gone up by then, so skipped examples still count.
    const connu = dernier?.x === place.x && dernier.z === place.z;
    if (connu || motif.exemples.length >= 3) return;
    // `computeBoundingBox` stores its box on the geometry, which other meshes may share; the clone
    // keeps `applyMatrix4` from altering it. The size follows the world axes, so a long shape
    // turned by 45° reads wider than it is.
    if (!geo.boundingBox) geo.computeBoundingBox();
    const taille = geo.boundingBox!.clone().applyMatrix4(mat).getSize(new Vector3());
    motif.exemples.push({
      ...{ nom: nomCourt(nom), ou: ou(enCarte(x), enCarte(z)), ...place },
      taille_m: taille.toArray().map((m) => arrondi(m, 1)),
    });
  };
  let cuits = 0;
  chaqueCasteurCuit(
    (geo, place, nom) => {
      // A shape that `decritCasteur` then turns down stays in `cuits` and is also counted in
      // `ecartes`: the two figures overlap and don't add up to a total.
      cuits++;
      if (!decritCasteur(geo, place, nom))
        compte('trop grand pour la carte unique', nom, geo, place);
    },
    (raison, { geometry, matrixWorld }, nom) => compte(raison, nom, geometry, matrixWorld),
  );
  console.table(Object.entries(par_motif).map(([motif, { combien }]) => ({ motif, combien })));
  const { OCU_LARGEUR_MAX, OCU_EMPRISE_MAX, OCU_HAUT_MAX } = reglages;
  return {
    cuits,
    ecartes: Object.values(par_motif).reduce((n, { combien }) => n + combien, 0),
    par_motif,
    gardes: {
      ...{ largeur_max_m: OCU_LARGEUR_MAX, emprise_max_m: OCU_EMPRISE_MAX },
      haut_max_m: OCU_HAUT_MAX,
    },
    note: 'un rejet n’est pas forcément une faute : un tremplin est du sol, une vitre laisse passer la lune',
  };
}

/**
 * Needs at least one value: an empty list would give -Infinity here and NaN in `moyenne`.
 */
const etendue = (v: readonly number[]): number => Math.max(...v) - Math.min(...v);
const moyenne = (v: readonly number[]): number => v.reduce((a, b) => a + b, 0) / v.length;

/** Where a painter lays the shadows of the `n` shapes nearest to the rider. */
function silhouette(n = 6) {
  const { x, z } = etatVue.rider.position;
  const formes: { d: number; geo: BufferGeometry; mat: Matrix4; nom: string }[] = [];
  chaqueCasteurCuit((geo, place, nom) => {
    const d = Math.hypot(place.elements[12] - x, place.elements[14] - z);
    // The list outlives the walk, so each entry owns a copy of its matrix and doesn't depend on
    // what happens to `place` afterwards.
    formes.push({ d, geo, mat: new Matrix4().copy(place), nom });
  });
  const { ax, az, pente } = versLaLune(moonDir);
  // Sorting comes before the cut, so the costly description below runs on the kept shapes alone.
  // For `n`, 3.7 gives 3, 0 or NaN falls back to 6, and -2 gives 1.
  const objets = formes
    .sort((a, b) => a.d - b.d)
    .slice(0, Math.max(1, Math.trunc(n) || 6))
    .map(({ geo, mat, nom }) => {
      const c = decritCasteur(geo, mat, nom);
      if (!c) return { nom: nomCourt(nom), note: 'trop grand pour la carte unique' };
      const points = sommetsMonde(c.mat, c.sil);
      // The same `bas` serves the projection and `hauteur_lue_m`, so both count from one level.
      const bas = basMonde(points);
      const sol = projetteAuSol(points, ax, az, pente, Infinity, bas);
      // Turns a list of pairs into two columns: [1, 2] and [3, 5] become xs [1, 3] and zs [2, 5].
      const [xs, zs] = [0, 1].map((i) => sol.map((p) => p[i]));
      // This is the mean of the projected points, not the middle of the outline: a side with many
      // vertices pulls it closer. `ecart_m` measures from here to the shape's own x, z.
      const centre = [moyenne(xs), moyenne(zs)];
      return {
        ...{ nom: nomCourt(nom), x: Math.round(c.x), z: Math.round(c.z) },
        ...{ haut: arrondi(c.haut, 1), rayon: arrondi(c.ray), fam: c.fam, sommets: points.length },
        echelle: new Vector3()
          .setFromMatrixScale(mat)
          .toArray()
          .map((k) => arrondi(k)),
        y0: arrondi(mat.elements[13]),
        hauteur_lue_m: arrondi(Math.max(...points.map(([, y]) => y)) - bas),
        enveloppe_m: [xs, zs].map((v) => arrondi(etendue(v), 1)),
        centre_ombre: centre.map(Math.round),
        ecart_m: arrondi(Math.hypot(centre[0] - c.x, centre[1] - c.z), 1),
      };
    });
  console.table(objets);
  // The arcsine gives the moon's height only while `moonDir` has length 1: a y of 0.5 then reads
  // as 30°.
  return {
    lune_elevation_deg: arrondi((Math.asin(moonDir.y) * 180) / Math.PI, 1),
    temoin:
      'hauteur_lue_m doit valoir haut (0,5 au moins) · enveloppe_m de l’ordre de la hauteur · ecart_m quelques mètres',
    objets,
  };
}

export const commandes = {
  ombresManquent: prend(rien, ombresManquent),
  silhouette: prend(entier(1, 200, 'un nombre d’objets'), silhouette),
} satisfies Commandes;
