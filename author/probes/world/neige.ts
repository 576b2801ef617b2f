// How the snow looks, told by what the card really receives: materials that carry a graft, values sent
// to shaders, colours of vertices. A switch that says "on" proves nothing.
import {
  Color,
  LinearSRGBColorSpace,
  type Material,
  type Mesh,
  MeshStandardMaterial,
  type Object3D,
  Vector3,
} from 'three';
import { arrondi } from '../../../commun/calcul';
import { wX, wZ } from '../../../commun/coordonnees';
import { crMsg } from '../../../commun/message';
import { muet } from '../../../commun/muet';
import { regle } from '../../../commun/regle';
import { editObjects } from '../../../etat/etat-objets';
import { etatVue } from '../../../etat/etat-vue';
import { WIND_DIR } from '../../../etat/vent';
import {
  applyBrumeVallee,
  bvU,
  reglages as reglagesBrume,
} from '../../../render/ciel/brume-vallee';
import {
  applyMoonSheen,
  neigeMatRegle,
  neigeObjMin,
  reglages as reglagesMatiere,
} from '../../../render/neige/neige-matiere';
import { applyOmbreSol } from '../../../render/ombres/horizon-lune';
import { materiauxDe, pourChaqueMesh } from '../../../ride/modeles/models';
import { couleurNeigeIci } from '../../../terrain/dessin/couleur-sol';
import { rebuildTerrain } from '../../../terrain/dessin/geometrie-terrain';
import { hDessine } from '../../../terrain/dessin/sol-dessine';
import { iceData } from '../../../terrain/neige/glace-ici';
import {
  neigeEmissifPorte,
  neigeLustre,
  neigeMatiereMaj,
  neigeRugosite,
  POUDREUSE,
  POUDREUSE_OMBRE,
} from '../../../terrain/neige/neige';
import { estTremplin } from '../../../terrain/objets/tremplin';
import { dameeAt } from '../../../terrain/pistes/pistes-grille';
import { rnU } from '../../../world/hors-jeu/effets-neige';
import { uniformes as imagesGlace, TUILE_M } from '../../../world/neige/glace-aspect';
import { applyFrostRim, applySnowCaps } from '../../../world/neige/neige-coiffes';
import {
  applySnowSparkleObjet,
  reglages as reglagesEclats,
  sparkU,
} from '../../../world/neige/neige-eclats';
import { matiereEstNeige, neigeSurNeige, snowU } from '../../../world/neige/neige-objets';
import { sastrugiRegle, sastU } from '../../../world/neige/sastrugi';
import { habilleTremplins } from '../../../world/objets/tremplins-neige';
import { majPistes, reglages as reglagesPistes } from '../../../world/pistes/pistes-matiere';
import { photo } from '../../bancs/essai';
import { quantile } from '../../bancs/mesures';
import {
  autre,
  type Commandes,
  champs,
  entier,
  mot,
  nombre,
  oui,
  PAIRE,
  prend,
  rien,
  texte,
  tout,
} from '../../prend';
import { avecSans } from '../../prises/avec-sans';
import { nomCourt, ou, parNombre, photoDe } from './lieux';

/**
 * Both headings in `sastrugi` go through this factor, so that their gap can be judged in degrees.
 */
const DEG = 180 / Math.PI;
const hex = (c: Color): string => `#${c.getHexString()}`;

/** Materials that carry a graft's mark, counted once for each mesh that wears them. */
function greffes(marque: string): number {
  // A mesh with several materials can add more than one, and a material shared by three meshes
  // adds three. The result therefore counts wearings, not distinct materials.
  let n = 0;
  pourChaqueMesh(etatVue.scene, (mesh) => {
    // The mark counts when its entry in `userData` is truthy, so one left there as `false` or 0 is
    // not counted. The `?.` lets an empty slot in the list pass.
    n += materiauxDe(mesh).filter((m) => m?.userData[marque]).length;
  });
  return n;
}

/** Thin snow and its sparkle on objects. */
function neigeObjets() {
  // The texture may have no picture yet, or one without a `src`; both end as "(aucune)" in the
  // report.
  const image = snowU.tex.value?.image as { src?: string } | undefined;
  // Sparkle is reported as active only if the setting allows it and the uniform stands above 0.5.
  // The setting alone would not show that the value had reached the shader's side.
  const releve = {
    ...{ interrupteur: false, materiauxEnneiges: greffes('snowCapped') },
    paillettes_greffees: greffes('__sparkObj'),
    paillettes_actives: reglagesEclats.ENABLE_PAILLETTES_OBJETS && sparkU.on.value > 0.5,
    texture: image?.src?.replace(/^.*\/assets\//, 'assets/') ?? '(aucune)',
    ...{ textureActive: snowU.texK.value > 0, dosageTexture: snowU.texMix.value },
    motifTousLes_m: snowU.texEch.value,
  };
  const { materiauxEnneiges: n, motifTousLes_m: motif } = releve;
  console.log(
    [
      `❄️ neige des objets — texture OFF · ${n} matériaux`,
      `texture : ${releve.texture}`,
      `motif tous les ${motif} m · dosage ${releve.dosageTexture}`,
    ].join('\n   '),
  );
  crMsg(`❄️ neige des objets : texture OFF\n${n} matériaux · motif ${motif} m`, 15_000);
  return releve;
}

/** Nobody has trampled the snow of the summit. */
function pietinements(): void {
  console.log('👣 pas de piétinements : la nappe n’est pas construite');
}

/** Rim of light and valley haze: are they on, strong enough, and on any material? */
function effetsNeige() {
  // The rim has no separate flag here: a strength above zero in the uniform is what counts as on.
  // The haze below is judged by its setting, which is why its density needs a check of its own.
  const lisere = {
    ...{ interrupteur: rnU.str.value > 0, force: arrondi(rnU.str.value, 2) },
    ...{ reserve_aretes: arrondi(rnU.arete.value, 2), materiaux: greffes('__rimNeige') },
  };
  const brume = {
    ...{ interrupteur: reglagesBrume.ENABLE_BRUME_VALLEE, densite: arrondi(bvU.max.value, 2) },
    ...{ monte_jusqua_m: bvU.haut.value, commence_a_m: bvU.d0.value },
    materiaux: greffes('__brumeVal'),
  };
  // Each test gives a sentence or `false`, and `filter(Boolean)` keeps the sentences. Haze
  // switched on with a density of 0.0005 gives the first one; an effect that is on but counted on
  // zero materials gives the second.
  const fautes = [
    brume.interrupteur && bvU.max.value < 0.001 && 'brume allumée mais densité nulle',
    [lisere, brume].some((e) => e.interrupteur && !e.materiaux) &&
      'un effet n’est greffé sur AUCUN matériau',
  ].filter(Boolean);
  // With no sentence the length is 0, and spreading 0 adds nothing, so the key `avertissement` is
  // absent from a report without warnings.
  const releve = { lisere, brume, ...(fautes.length && { avertissement: fautes.join(' · ') }) };
  console.log('[effets neige]', releve);
  return releve;
}

/** Plates of bare ice, and whether their pictures have reached the card. */
function glace() {
  // Uniforms are picked by a part of their name, so one that holds a picture but has none of these
  // four syllables in its name is left out of the test below.
  const images = Object.entries(imagesGlace ?? {}).filter(([nom]) => /Col|Norm|Rgh|Occ/.test(nom));
  // The length is tested first because `every` is true on an empty list, which would announce
  // loaded pictures when there are none. `plaques` counts all plates, while `ou` places the first
  // five at most.
  const releve = {
    plaques: iceData.length,
    texture_chargee: images.length > 0 && images.every(([, u]) => u.value?.image),
    echantillonnee: imagesGlace ? true : 'pas de nuanceur',
    taille_tuile_m: TUILE_M,
    ou: iceData.slice(0, 5).map(({ u, v, rad }) => ({
      ...{ x: Math.round(wX(u)), z: Math.round(wZ(v)), rayon_m: Math.round(rad) },
    })),
  };
  console.log('🧊 GLACE :', releve);
  return releve;
}

// ---- the terrain's vertices ----

/** About `n` vertices of the terrain, evenly picked. */
function* sommets(total: number, n = 120_000): Generator<number> {
  // The step is rounded down, so the walk can give more than `n` vertices: 300,000 in total with
  // `n` at 120,000 makes a step of 2 and yields 150,000. A small terrain gets a step of 1 and is
  // read whole.
  const pas = Math.max(1, Math.floor(total / n));
  for (let i = 0; i < total; i += pas) yield i;
}

/** Ripples of the wind: would they show anywhere on this ground, and do they lie across the wind? */
function sastrugi(o?: Parameters<typeof sastrugiRegle>[0]) {
  // The rule is called before anything is read, so the uniforms and grafts reported below are
  // those it leaves behind. The thresholds and wavelength come from its answer, not from `o`.
  const { onde_m, asymetrie, part_du_vent, courbure, eteints_entre_m } = sastrugiRegle(o || {});
  const attribut = etatVue.terrainMesh?.geometry.getAttribute('aCourb');
  // Stays null while there is no terrain mesh or its geometry has no `aCourb`; the report then
  // goes without the line on curvature.
  let plage_courbure = null;
  if (attribut) {
    const valeurs = [...sommets(attribut.count)].map((i) => attribut.getX(i));
    const q = (p: number): number => arrondi(quantile(valeurs, p), 4);
    // Share of the sampled vertices strictly above a threshold, in percent: 1,200 out of 120,000
    // gives 1.
    const part = (s: number): number =>
      arrondi((100 * valeurs.filter((c) => c > s).length) / valeurs.length, 1);
    // `max` is the 0.9999 quantile, so a few extreme vertices of a large sample may lie above it.
    // The two shares tell how much ground passes the lower threshold of `courbure` and how much
    // passes the upper one.
    plage_courbure = {
      ...{ mediane: q(0.5), p90: q(0.9), p95: q(0.95), p99: q(0.99), max: q(0.9999) },
      ...{ part_qui_ouvre_pct: part(courbure[0]), part_a_plein_pct: part(courbure[1]) },
      sommets: valeurs.length,
    };
  }
  // Angle from the x axis towards the second component. The uniform is a flat vector with x and y,
  // whereas the wind lies in x and z, so z must be handed over as y for the two angles to be
  // comparable.
  const cap = ({ x, y }: { x: number; y: number }): number => Math.atan2(y, x) * DEG;
  const sculpte = cap(sastU.uSastDir.value);
  const vent = cap({ x: WIND_DIR.x, y: WIND_DIR.z });
  const ecart = sculpte - vent;
  // Angles wrap at 360°, so whole turns are taken off before the gap is judged. With 179.8 and
  // -179.9 the raw gap is 359.7; one turn less leaves -0.3, which is within 0.6 and counts as the
  // same heading.
  const suit_le_vent = Math.abs(ecart - 360 * Math.round(ecart / 360)) < 0.6;
  const releve = {
    ...{ interrupteur: false, force_envoyee: arrondi(sastU.uSastStr.value, 3) },
    ...{ materiaux_greffes: greffes('sastrugi'), onde_m, asymetrie, part_du_vent },
    ...{ courbure: [...courbure], eteints_entre_m: [...eteints_entre_m] },
    ...{ cap_sculpte_deg: arrondi(sculpte, 1), cap_du_vent_deg: arrondi(vent, 1) },
    ...{ suit_le_vent, plage_courbure },
  };
  const { force_envoyee: force, materiaux_greffes: n, cap_sculpte_deg, cap_du_vent_deg } = releve;
  const caps = suit_le_vent
    ? '✅ la neige est sculptée dans le vent du jeu'
    : '⛔ DEUX CAPS DIFFÉRENTS';
  const lignes = [
    `🌬️ sastrugi : OFF · force envoyée ${force} · ${n} matériau(x) greffé(s) · onde ${onde_m} m · asymétrie ${asymetrie}`,
    `cap sculpté ${cap_sculpte_deg}° · cap du vent ${cap_du_vent_deg}° → ${caps}`,
  ];
  if (plage_courbure) {
    const { mediane, p95, p99, max, part_qui_ouvre_pct, part_a_plein_pct } = plage_courbure;
    // If less than 0.2 % of the sampled ground reaches the upper threshold, the line says that the
    // threshold lies outside the terrain's range.
    const hors = part_a_plein_pct < 0.2 ? '  ⛔ LE SEUIL EST HORS DE LA PLAGE DU TERRAIN' : '';
    lignes.push(
      `📐 courbure du terrain : médiane ${mediane} · p95 ${p95} · p99 ${p99} · max ${max} → la porte [${courbure.join(' ; ')}] ouvre sur ${part_qui_ouvre_pct} % du terrain, dont ${part_a_plein_pct} % à pleine force${hors}`,
    );
  }
  console.log(lignes.join('\n   '));
  return releve;
}

/**
 * The keys are the labels shown in the report; each number is the place of that channel's pair of
 * digits after the "#".
 */
const CANAUX = { r: 0, v: 1, b: 2 };

/** How far a colour like "#bcd0ff" lies from powder, channel by channel. */
function ecartPoudreuse(couleur: string, poudreuse: string) {
  // Both texts must be written the same way, in the same colour space and the same letter case,
  // since they are compared as they stand. `neigeCouleurs` gets both from one function for that
  // reason.
  if (couleur === poudreuse) return '— (c est elle)';
  // Channel `i` takes two hexadecimal digits from position 1 + 2i. In "#bcd0ff", channel 1 is the
  // slice from 3 to 5, "d0", which is 208.
  const canal = (c: string, i: number): number =>
    Number.parseInt(c.slice(1 + 2 * i, 3 + 2 * i), 16);
  // The differences keep their sign: above zero, the colour has more of that channel than powder.
  // `max` drops the sign and tells the widest gap. "#bcd0ff" against "#c0d0f0" gives r -4, v 0, b
  // 15 and max 15.
  const ecarts = Object.entries(CANAUX).map(
    ([nom, i]) => [nom, canal(couleur, i) - canal(poudreuse, i)] as const,
  );
  const max = Math.max(...ecarts.map(([, d]) => Math.abs(d)));
  return { ...Object.fromEntries(ecarts), max };
}

/** Colours of the terrain's vertices: there should be one, that of powder, but around ice. */
export function neigeCouleurs(n?: number) {
  // Without a terrain mesh, or with one that has no vertex colours, the answer is a sentence
  // instead of an object. `aIce` may be missing too; then no vertex is left out.
  const { color, aIce } = etatVue.terrainMesh?.geometry.attributes ?? {};
  if (!color) return 'pas de couleurs de sommets';
  // Vertex colours are held as linear values. Asking for the linear space writes them without the
  // sRGB curve, and powder goes through the same function, so equal colours give equal texts.
  // Eight bits per channel remain, so differences much smaller than 1/255 can vanish.
  const lineaire = (c: Color): string => `#${c.getHexString(LinearSRGBColorSpace)}`;
  // One colour object serves every vertex. This works because each value becomes text before the
  // next vertex overwrites it.
  const c = new Color();
  // A count of 0 becomes `undefined`, so that the default of `sommets` applies. Vertices with any
  // ice at all are skipped, since their colour is allowed to differ from powder.
  const vus = [...sommets(color.count, n || undefined)]
    .filter((i) => !aIce?.getX(i))
    .map((i) => lineaire(c.setRGB(color.getX(i), color.getY(i), color.getZ(i))));
  const poudreuse = lineaire(new Color(POUDREUSE));
  const parts = parNombre(vus);
  // Powder may be missing from the counts altogether; it then counts as 0 and all vertices read
  // are outside it. With 1,000 read and 990 in powder, 10 are outside, which is 1 %.
  const hors = vus.length - (parts[poudreuse] ?? 0);
  const sortes = Object.keys(parts).length;
  const pct = (k: number): number => arrondi((100 * k) / vus.length, 2);
  return {
    ...{ sommets_lus: vus.length, sur: color.count, couleurs_distinctes: sortes },
    ...{ poudreuse_srgb: hex(new Color(POUDREUSE)), poudreuse_lineaire: poudreuse },
    hors_poudreuse_pct: pct(hors),
    les_plus_frequentes: Object.entries(parts)
      .slice(0, 8)
      .map(([couleur, k]) => {
        const ecart_a_la_poudreuse = ecartPoudreuse(couleur, poudreuse);
        return { couleur, part_pct: pct(k), ecart_a_la_poudreuse };
      }),
    verdict: hors
      ? `⛔ ${sortes} couleurs — il reste un écrivain de la couleur du sol`
      : '✅ UNE seule couleur, et c est la poudreuse',
  };
}

/** Colour of the ground high and low; any value builds it anew, and the snow of ramps with it. */
function neigeUnie(v?: unknown) {
  // Any value but `undefined` rebuilds, `false` and 0 included. The terrain comes before the
  // ramps, and a failure in either is only warned about, so the colours below are read in any
  // case.
  if (v !== undefined) {
    try {
      rebuildTerrain();
      habilleTremplins();
      const n = editObjects.filter(({ type }) => estTremplin(type)).length;
      console.log(`[neige unie] sol recoloré, POUDREUSE partout · ${n} kicker(s) repassé(s)`);
    } catch (e) {
      console.warn('[neige unie] terrain :', (e as Error).message);
    }
  }
  // Both points lie at u = 0.5, at v = 0.94 and v = 0.55. Each colour becomes text at once, so the
  // note can compare them with `===`.
  const [sol_en_bas, sol_en_haut] = [0.94, 0.55].map((y) => hex(couleurNeigeIci(0.5, y)));
  return {
    ...{ unie: true, poudreuse: hex(new Color(POUDREUSE)) },
    ...{ poudreuse_ombre: hex(new Color(POUDREUSE_OMBRE)), sol_en_bas, sol_en_haut },
    note:
      sol_en_bas === sol_en_haut
        ? '✅ une seule couleur de sol — blocs et congères la suivent, les kickers sont teintés exprès'
        : "⚠️ deux couleurs de sol : tout ce qui s'y fond hérite de l'écart",
  };
}

// ---- settings ----

/** Matter of the snow: a matte level from 0 to 1, or one of its doors. */
function neigeMat(v?: number | 'unique' | 'emissif' | 'damee', b?: boolean) {
  // The report reads the setting back after `regle` instead of repeating `b`, which may be
  // undefined. It shows what is in force, not what was asked for.
  if (v === 'unique') {
    regle(reglagesMatiere, { ENABLE_NEIGE_MATIERE_UNIQUE: b });
    const matiere_unique = reglagesMatiere.ENABLE_NEIGE_MATIERE_UNIQUE;
    const releve = { matiere_unique, ...neigeMatiereMaj() };
    console.log('❄️ matière unique :', releve);
    return releve;
  }
  if (v === 'emissif') {
    regle(reglagesMatiere, { ENABLE_NEIGE_EMISSIF_OBJETS: b });
    // The door receives the setting as it now stands, and has done so before `neigeMatiereMaj` is
    // called for the report.
    neigeEmissifPorte(reglagesMatiere.ENABLE_NEIGE_EMISSIF_OBJETS);
    const emissif_objets = reglagesMatiere.ENABLE_NEIGE_EMISSIF_OBJETS;
    const releve = { emissif_objets, ...neigeMatiereMaj() };
    console.log('⚪ émissif des objets :', releve);
    return releve;
  }
  if (v === 'damee') {
    // Without `b` the setting keeps its value, but the materials of the pistes are brought up to
    // date all the same. The boolean is stored as 1 or 0, and `damee_a_part` is read from that
    // number.
    if (b !== undefined) reglagesPistes.PISTE_RUGOSITE_PROPRE = b ? 1 : 0;
    majPistes();
    const { PISTE_RUGOSITE_PROPRE: rugosite_propre } = reglagesPistes;
    const releve = { damee_a_part: rugosite_propre > 0, couleur: 'poudreuse', rugosite_propre };
    console.log('🎿 damée à part :', releve);
    return releve;
  }
  // The three named doors have returned by now, so `v` is a level or undefined here.
  const releve = neigeMatRegle(v);
  console.log('❄️ matité de la poudreuse :', releve);
  if (!releve.uniforme_vivant) {
    console.warn('⚠️ le lustre n’est pas encore compilé : la valeur mordra au prochain rendu');
  }
  return releve;
}

/** Groomed snow without its grain, with it, and without again: the first and the last must be alike. */
async function photosGrain() {
  // Searches for the best groomed spot along a spiral, starting from the middle of the map with a
  // level of 0. It stops at the first spot above 0.98, or after 20,000 tries with the best one
  // met.
  let [mieux, u, v] = [0, 0.5, 0.5];
  for (let i = 0; i < 20_000 && mieux <= 0.98; i++) {
    // The radius runs from 0.1 to just under 0.48, so the points stay inside the unit square. The
    // root spreads them more evenly over the area. The angle grows by the golden angle and does
    // not restart with the radius after 997 steps, so later rounds fall on other points.
    const r = 0.1 + 0.38 * Math.sqrt((i % 997) / 997);
    const [pu, pv] = [0.5 + Math.cos(i * 2.399963) * r, 0.5 + Math.sin(i * 2.399963) * r];
    const damee = dameeAt(pu, pv);
    if (damee > mieux) [mieux, u, v] = [damee, pu, pv];
  }
  // Below half groomed there is nothing worth comparing, so the search ends in a sentence and no
  // picture is taken.
  if (mieux < 0.5) return `⛔ aucune neige damée trouvée (damage max ${mieux.toFixed(2)})`;
  const cible = new Vector3(wX(u), hDessine(u, v), wZ(v));
  const images = ['piste-SANS-grain', 'piste-AVEC-grain', 'piste-SANS-grain-bis'];
  // The last function prepares picture `i` and returns what undoes it. The grain is on for index 1
  // alone, so the first and third pictures show the same state and act as a control.
  const envois = avecSans(
    (nom) => photoDe(nom, cible, new Vector3(-8.9, 7, -24.4)),
    images,
    (i) => {
      // `photo` keeps the settings as they are now and returns the function that puts them back,
      // so it must come before the change. `majPistes` follows both the change and the return,
      // because the materials have to learn of each.
      const remet = photo(reglagesPistes);
      reglagesPistes.ENABLE_PISTE_GRAIN = i === 1;
      majPistes();
      return () => {
        remet();
        majPistes();
      };
    },
  );
  const place = { damage: arrondi(mieux, 3), u: arrondi(u, 4), v: arrondi(v, 4) };
  const ecrites = await Promise.all(envois);
  const temoin = 'les deux SANS doivent être identiques';
  const releve = { ...place, images: images.map((nom) => `captures/${nom}.png`), ecrites, temoin };
  console.log('🧂 piste photographiée :', releve);
  return releve;
}

/** Grain of groomed snow, after the settings that `o` holds for it; `voir` compares it in pictures. */
function pisteGrain(
  o: 'voir' | { on?: boolean; force?: number; taille?: number; rugo?: number } = {},
) {
  // This branch answers with a promise, the rest of the function with a plain report.
  if (o === 'voir') return photosGrain();
  // An option left out stays undefined instead of turning into NaN through `Math.max`. A negative
  // value is raised to the floor: a force of -2 becomes 0, and a size of 0.001 becomes 0.01.
  const r = regle(reglagesPistes, {
    ENABLE_PISTE_GRAIN: o.on,
    PISTE_GRAIN: o.force && Math.max(0, o.force),
    PISTE_GRAIN_M: o.taille && Math.max(0.01, o.taille),
    PISTE_GRAIN_RGH: o.rugo && Math.max(0, o.rugo),
  });
  majPistes();
  // The values come from what `regle` returns, so they include the settings that `o` did not
  // mention.
  const releve = {
    ...{ actif: r.ENABLE_PISTE_GRAIN, force: r.PISTE_GRAIN, taille_m: r.PISTE_GRAIN_M },
    ...{ rugosite_ajoutee: r.PISTE_GRAIN_RGH, rugosite_piste: r.PISTE_LISSE },
    velours: r.PISTE_VELOURS,
  };
  console.log('🧂 grain de la neige damée :', releve);
  return releve;
}

// ---- snow of ramps ----

type Neige = Mesh<Mesh['geometry'], Material>;

/** The one mesh that shows the snow of all ramps. */
const neigeRampes = (): Neige | undefined =>
  etatVue.scene.getObjectByName('neige-tremplins') as Neige | undefined;

/** What a trial has changed on it. */
const avant = new WeakMap<Object3D, { couleurs: ArrayLike<number>; mat: Material }>();

/**
 * The keys are the words looked for after "nu:". Four grafts take the material; `caps` and `givre`
 * take the mesh and see whatever it wears at that moment, so the bare material must be on it
 * before they run.
 */
const GREFFES: Record<string, (mat: Material, mesh: Mesh) => void> = {
  sheen: (mat) => applyMoonSheen(mat, neigeLustre(), neigeObjMin()),
  spark: (mat) => applySnowSparkleObjet(mat),
  brume: (mat) => applyBrumeVallee(mat),
  ombre: (mat) => applyOmbreSol(mat),
  caps: (_, mesh) => applySnowCaps(mesh),
  givre: (_, mesh) => applyFrostRim(mesh),
};

/** Red materials of ramps, with the colours that they had. */
const rougis = new Map<MeshStandardMaterial, Color>();

/** Every mesh of a ramp with its first material, the snow over all of them included. */
function pieces(neige: Neige): [type: string, mesh: Mesh, mat: MeshStandardMaterial][] {
  // The snow comes first, then the meshes of each ramp in the order of `editObjects`. A mesh with
  // several materials is represented by its first one, so the others are neither listed nor
  // painted red.
  const toutes: ReturnType<typeof pieces> = [];
  const ajoute = (type: string) => (mesh: Mesh) => {
    toutes.push([type, mesh, materiauxDe(mesh)[0] as MeshStandardMaterial]);
  };
  ajoute('neige')(neige);
  for (const { type, root } of editObjects) {
    if (estTremplin(type)) pourChaqueMesh(root, ajoute(type.replace(/^glb:/, '')));
  }
  return toutes;
}

function decritPieces(neige: Neige) {
  // Materials of other kinds may lack a colour or an emissive, hence the dashes. `du_sol` asks
  // whether it is the very same object as the ground's material; an identical copy would answer
  // no.
  const lignes = pieces(neige).map(([type, mesh, mat]) => ({
    ...{ type, objet: mesh.name || '?', visible: mesh.visible },
    ...{ mat: mat.name || '?', mat_type: mat.type, uuid: mat.uuid.slice(0, 8) },
    ...{ couleur: mat.color ? hex(mat.color) : '—', vertexColors: mat.vertexColors },
    emissif: mat.emissive ? `${hex(mat.emissive)} x${mat.emissiveIntensity}` : '—',
    ...{ map: !!mat.map, transparent: mat.transparent, opacity: mat.opacity },
    ...{ toneMapped: mat.toneMapped, attributs: Object.keys(mesh.geometry.attributes).join('+') },
    greffes: Object.keys(mat.userData).join('+'),
    ...{ du_sol: mat === etatVue.snowMat, touche_par_matrouge: rougis.has(mat) },
  }));
  console.table(lignes);
  return lignes;
}

function rougit(neige: Neige) {
  for (const [, , mat] of pieces(neige)) {
    // A material is often shared by several meshes, and the command can be given twice. Without
    // the test in `rougis`, the second pass would save red as the original colour and `remets`
    // could no longer undo it.
    if (!mat.color || rougis.has(mat)) continue;
    rougis.set(mat, mat.color.clone());
    mat.color.set(0xff0000);
  }
  console.log(
    `🟥 ${rougis.size} matériau(x) passés en rouge — si le module ne rougit pas, ce n’est pas ce matériau qu’on regarde`,
  );
  // Counts all materials that are red now, those of earlier calls included.
  return { materiaux: rougis.size };
}

/**
 * Undoes two independent trials: the red materials kept in `rougis`, then the vertex colours and
 * material kept in `avant`. Either may be empty. Visibility is not touched; `montre` sees to that.
 */
function remets(neige: Neige): void {
  for (const [mat, couleur] of rougis) mat.color.copy(couleur);
  rougis.clear();
  const garde = avant.get(neige);
  if (!garde) return;
  const { color } = neige.geometry.attributes;
  // The saved values are copied into the array already in use, so the attribute stays the same
  // object. `needsUpdate` is what makes three send them to the card again.
  color.array.set(garde.couleurs);
  color.needsUpdate = true;
  neige.material = garde.mat;
  // Forgetting the copy lets the next trial save the state of its own time instead of falling back
  // on this one.
  avant.delete(neige);
}

/** Do ramps wear the ground's own snow, and which materials of objects need none? */
function compareRampes(neige: Neige | undefined) {
  const rampes = editObjects.filter(({ type }) => estTremplin(type));
  const n = rampes.length;
  if (!n) {
    console.log('🛫 aucun tremplin posé — __M.kicker(true) en pose un d’essai');
    return { n };
  }
  const li = rampes.map(({ type, root, u, v }, i) => {
    // One mesh whose materials are all snow is enough for the ramp to count as snowy; after that
    // the others are not examined.
    let enneige = false;
    pourChaqueMesh(root, (mesh) => {
      enneige ||= materiauxDe(mesh).every(matiereEstNeige);
    });
    // `r` is the distance from the centre of the map, scaled so that the middle of an edge lies at
    // 1. For u = 0.8 and v = 0.9 the offsets are 0.3 and 0.4, the distance 0.5, and `r` is 1.
    return {
      ...{ module: i + 1, type: nomCourt(type), repere: ou(u, v) },
      r: arrondi(2 * Math.hypot(u - 0.5, v - 0.5)),
      matiere: enneige ? '❄️ neige' : '🪵 pas de la neige',
      ...{ x: Math.round(wX(u)), z: Math.round(wZ(v)) },
    };
  });
  // Identity is tested, not looks: a clone of the ground's material would answer no, and so does a
  // missing mesh.
  const neige_du_sol = !!neige && neige.material === etatVue.snowMat;
  const neige_sur_neige_ecartee = parNombre(neigeSurNeige);
  console.log(
    `🛫❄️ le tremplin porte-t-il la neige du sol ? ${neige_du_sol ? '✅ la même matière' : '⛔ une autre, ou aucune'}\n❄️ « pas de neige sur la neige » : ${neigeSurNeige.length} matériau(x) écartés`,
  );
  console.table(li);
  const cout_ms = neige ? arrondi(neige.userData.faite_en_ms, 1) : null;
  return { n, neige_du_sol, li, cout_ms, neige_sur_neige_ecartee };
}

/**
 * Snow of ramps against that of the ground. To find out what one looks at, `rouge` and `vert` paint
 * its vertices, `matrouge` its material, with all else that wears it, `nu` gives it a bare red one
 * (`nu:sheen+givre` with these grafts), `cache` hides it until `montre`; `remets` undoes the rest.
 * `quoi` lists what ramps wear.
 */
function tremplinNeige(mode = '') {
  // While the snow mesh does not exist there is nothing to paint or hide, so every mode falls back
  // to the comparison.
  const neige = neigeRampes();
  if (!neige || !mode) return compareRampes(neige);
  if (mode === 'cache' || mode === 'montre') {
    neige.visible = mode === 'montre';
    return { visible: neige.visible };
  }
  if (mode === 'remets' || mode === 'rends') {
    remets(neige);
    return { remis: true };
  }
  if (mode === 'quoi') return decritPieces(neige);
  if (mode === 'matrouge') return rougit(neige);
  const { color } = neige.geometry.attributes;
  // The copy is taken once, before the first trial. Asking for `rouge` and then `vert` must not
  // save the red as the original. The colours are copied because painting overwrites them in
  // place; the material is only swapped, so its reference is enough.
  if (!avant.has(neige)) {
    avant.set(neige, { couleurs: color.array.slice(), mat: neige.material });
  }
  if (mode === 'rouge' || mode === 'vert') {
    const [r, g] = mode === 'rouge' ? [1, 0] : [0, 1];
    for (let i = 0; i < color.count; i++) color.setXYZ(i, r, g, 0);
    color.needsUpdate = true;
    console.log(
      `🔴 neige des rampes peinte en ${mode} — regarde l’image, puis __M.tremplinNeige('remets')`,
    );
    return { sommets: color.count };
  }
  // Modes not handled above end here, with a new material at each call.
  const nu = new MeshStandardMaterial({ color: 0xff0000, roughness: neigeRugosite() });
  neige.material = nu;
  // The order is that of `GREFFES`, whatever the order in the mode: "nu:givre+sheen" lays `sheen`
  // first, then `givre`. Plain "nu" contains none of the words and stays bare.
  const posees = Object.keys(GREFFES).filter((g) => mode.includes(g));
  // An error ends the loop and is passed to `muet`. Grafts laid before it stay, and the mesh keeps
  // the bare material until `remets`.
  try {
    for (const g of posees) GREFFES[g](nu, neige);
  } catch (e) {
    muet(e, 'sonde:tremplinNeige');
  }
  console.log(
    `⬜ matériau nu + [${posees.join('+')}] — s’il ne rougit pas, ce n’est pas une rampe`,
  );
  return { greffes: posees };
}

/**
 * Each entry joins the arguments a command accepts to the function that receives them. `satisfies`
 * checks the table against `Commandes` without widening the types of its entries.
 */
export const commandes = {
  neigeObjets: prend(rien, neigeObjets),
  pietinements: prend(nombre(), pietinements),
  effetsNeige: prend(rien, effetsNeige),
  glace: prend(rien, glace),
  sastrugi: prend(
    champs({
      ...{ len: nombre(0.01, 1000), force: nombre(0, 100), vent: nombre(), asym: nombre() },
      ...{ courb: PAIRE, loin: PAIRE, plaque: PAIRE },
    }),
    sastrugi,
  ),
  neigeCouleurs: prend(entier(1, 1e7, 'un nombre de sommets'), neigeCouleurs),
  neigeUnie: prend(tout, neigeUnie),
  neigeMat: prend(
    [[nombre(0, 1, 'un niveau de mat')], [mot('unique', 'emissif', 'damee'), oui]],
    neigeMat,
  ),
  pisteGrain: prend(
    [[mot('voir')], [champs({ on: oui, force: nombre(), taille: nombre(), rugo: nombre() })]],
    pisteGrain,
  ),
  tremplinNeige: prend(
    [
      [mot('rouge', 'vert', 'nu', 'rends', 'quoi', 'cache', 'montre', 'matrouge', 'remets')],
      [texte("'nu:' avec des greffes", /^nu:/)],
      [autre],
    ],
    tremplinNeige,
  ),
} satisfies Commandes;
