// The moon's live shadow map: its state, who is drawn into it, and what that costs.
import { type DirectionalLight, Matrix4, type Mesh, type Object3D } from 'three';
import { arrondi } from '../../../commun/calcul';
import { editObjects } from '../../../etat/etat-objets';
import { etatVue } from '../../../etat/etat-vue';
import { moonLight } from '../../../render/ciel/lumiere-nuit';
import { lumiereFeu } from '../../../render/lampes/reserve';
import {
  applyMoonShadowRes,
  presetOmbre,
  reglages as reglagesOmbres,
  shadowPortee,
} from '../../../render/ombres/ombres-lune';
import { reglages as reglagesSapins } from '../../../world/decor/sapins-registre';
import { tableau } from '../../bancs/mesures';
import { type Commandes, nombre, prend, rien } from '../../prend';
import { parCle } from '../world/lieux';
import {
  avecOmbresVives,
  bancAB,
  bancImages,
  CYCLES,
  dessins,
  type Etat,
  type Mesure,
  objetsDe,
  tours,
} from './banc-cout';
import { familleDe, nomsDe, postes, SANS_NOM, sommes } from './inventaires';
import type { Dessin } from './parcours';

/**
 * Centimetres of snow under one texel. The map reaches as far to either side, so it spans twice
 * the reach: 50 m over 2048 px give 10000 / 2048, about 4.9. It goes by the preset, not by the
 * size that the map has at the moment.
 */
const cmParTexel = (): number => arrondi((200 * shadowPortee(presetOmbre())) / presetOmbre().px, 1);

/** How the renderer softens their edges, by its own numbers. */
const FILTRES = ['sans', 'PCF', 'PCF doux', 'VSM'];

/** How live shadows stand, in one look. */
function diagOmbre() {
  // Needs a renderer. `type` is three's own number for the filter and serves as the index into
  // `FILTRES`, whose order must therefore stay.
  const { shadowMap } = etatVue.renderer!;
  const { castShadow, intensity, shadow, position, target } = moonLight;
  const { left, right, bottom, top, near, far } = shadow.camera;
  const tous: Mesh[] = [];
  // `traverse` also enters hidden objects, so casters that are switched off are counted, and
  // marked as invisible among the examples. The `jamaisVu` flag leaves out the mesh that bears it,
  // not its children.
  etatVue.scene.traverse((o) => {
    if ('isMesh' in o && !o.userData.jamaisVu) tous.push(o as Mesh);
  });
  const casteurs = tous.filter((o) => o.castShadow);
  const { x, z } = etatVue.rider.position;
  return {
    rendu: {
      ...{ actif: shadowMap.enabled, type: FILTRES[shadowMap.type], dessinees: etatVue.ombresLune },
      ...{ auto: shadow.autoUpdate, besoin: shadow.needsUpdate },
    },
    lune: {
      ...{ dansLaScene: !!moonLight.parent, pos: position.toArray().map(Math.trunc) },
      cible: target.position.toArray().map(Math.trunc),
      projette: castShadow,
      intensite: arrondi(intensity),
      carte: shadow.mapSize.x,
      carteCreee: !!shadow.map,
      cadre: [left, right, bottom, top, near, far],
      biais: shadow.bias,
      biaisNormale: arrondi(shadow.normalBias, 3),
      cm_par_texel: cmParTexel(),
    },
    scene: {
      casteurs: casteurs.length,
      recoit: tous.filter((o) => o.receiveShadow).length,
      exemples: casteurs
        .slice(0, 8)
        .map((o) => `${o.name || o.type}${o.visible ? '' : ' (invisible)'}`),
    },
    lugeur: [Math.trunc(x), Math.trunc(z)],
  };
}

/** One map, of one fineness, serves all live shadows of the moon. */
function cascades() {
  // `actif` is fixed at false, and only the reach and fineness in the message are read from the
  // current preset.
  const portee = shadowPortee(presetOmbre());
  console.log(
    `🌑 ombres en cascade : ÉTEINTES (carte unique ${cmParTexel()} cm/texel, ±${portee} m)`,
  );
  return { actif: false };
}

/** Metres from the rider that live shadows reach: fewer make them finer. 0 takes the level's own. */
function ombreFine(m?: number) {
  // Without a number this only reports. Otherwise the setting has to be written before
  // `applyMoonShadowRes` runs, and the reach is read after both, so that the answer describes the
  // new state.
  if (m !== undefined) {
    reglagesOmbres.OMBRE_VIVANTE_M = Math.max(0, Number(m) || 0);
    applyMoonShadowRes();
  }
  const portee = shadowPortee(presetOmbre());
  // `lugeur_texels` says how many texels 1.7 m cover: with 2048 px over ±50 m, 1.7 × 2048 / 100
  // makes 35. Halving the reach doubles it.
  return {
    on: reglagesOmbres.OMBRE_VIVANTE_M > 0,
    portee_m: portee,
    cm_par_texel: cmParTexel(),
    lugeur_texels: Math.round((1.7 * presetOmbre().px) / (2 * portee)),
  };
}

/**
 * Both the family given to what `familleDe` can't place and the key by which that group is fetched
 * again for the detailed list.
 */
const AUTRES = 'autres';

/** Who is drawn into the live shadow map, wherever the camera looks. */
function ombreQui() {
  const tous = postes(true);
  // At least 1, so that the shares below never divide by zero when nothing casts.
  const total = Math.max(
    1,
    tous.reduce((n, { triangles }) => n + triangles, 0),
  );
  const groupes = parCle(tous, ({ noms }) => familleDe(noms, AUTRES));
  const familles = [...groupes]
    .map(([famille, siens]) => {
      // Sums stay unrounded until they are written out, so the shares don't gather rounding
      // errors. `objets` counts entries and `instances` their copies: one entry with 40 copies
      // adds 1 and 40.
      const triangles = siens.reduce((n, p) => n + p.triangles, 0);
      const instances = siens.reduce((n, { copies }) => n + copies, 0);
      return {
        ...{ famille, objets: siens.length, instances, triangles: Math.round(triangles) },
        part: arrondi((100 * triangles) / total, 1),
      };
    })
    .sort((a, b) => b.triangles - a.triangles);
  // The group is missing when every caster found its family. Sorting reorders the array inside
  // `groupes` itself, which is harmless since `familles` is already built. An entry of 12000
  // triangles in 40 copies shows 300 for each.
  const autres = (groupes.get(AUTRES) ?? [])
    .sort((a, b) => b.triangles - a.triangles)
    .slice(0, 15)
    .map(({ noms, copies, triangles }) => ({
      ...{ ou: noms.slice(0, 4).join(' < ') || SANS_NOM, instances: copies },
      ...{ triangles: Math.round(triangles), par_instance: Math.round(triangles / copies) },
    }));
  console.log(`🌑 CASTEURS D OMBRE — ${(total / 1e6).toFixed(2)} M de triangles soumis au total`);
  console.table(familles);
  console.log('🔎 le détail des « autres » :');
  console.table(autres);
  return { total_triangles: Math.round(total), familles, autres };
}

/** Live shadows by the name of what throws them, and spots that are only painted on the snow. */
function quiCaste() {
  // Makes `sommes` add up copies, so an instanced mesh weighs as much as its instances and not as
  // one object.
  const copies = ({ copies: n }: { copies: number }): number => n;
  const projetees = sommes(postes(true), ({ noms }) => noms[0] ?? SANS_NOM, copies);
  // Painted spots are told by the name of their first material. They throw nothing, so
  // `postes(true)` is not where to look for them.
  const peintes = sommes(
    dessins().filter(({ materiaux: [mat] }) => mat.name === 'pastille'),
    ({ nom }) => nom || 'sous les arbres',
    copies,
  );
  for (const [titre, liste] of [
    ['🌑 OMBRES PROJETEES (castShadow)', projetees],
    ['🌑 OMBRES DESSINEES AU SOL (decals a plat)', peintes],
  ] as const) {
    // The title gives the number of all names, though 14 at most are listed.
    tableau(
      `${titre} — ${liste.length} familles`,
      liste.slice(0, 14).map(([nom, n]) => [n, ` × ${nom}`]),
      [-5],
    );
  }
  // These count names, not copies: 300 trees under one name add 1.
  return {
    ...{ projetees: projetees.length, decals: peintes.length },
    sapins_visibles: reglagesSapins.ENABLE_SAPINS,
  };
}

/** Those whose shadow an author has switched: they are still his to switch back. */
const eteints = new WeakSet<Object3D>();

/**
 * Placed things that throw live shadows by themselves, because too few others are dressed alike to be
 * drawn as one with them. `basculer` switches these shadows, to compare two pictures.
 */
function lotOmbreRestants() {
  // Only the roots of placed things are known here, while what is drawn may hang deep beneath
  // them. Hence the climb through the ancestors for each drawn object.
  const poses = new Set<Object3D>(editObjects.map(({ root }) => root));
  const restes = dessins()
    .map(({ objet }) => objet as Object3D)
    .filter((o) => {
      let place = poses.has(o);
      o.traverseAncestors((parent) => {
        place ||= poses.has(parent);
      });
      // Without `eteints`, a second call would miss what the first one switched off, and its
      // `basculer(true)` could not bring those shadows back.
      return place && (o.castShadow || eteints.has(o));
    });
  // Works on the list as it was when the probe was called: things placed later are not touched.
  // Each is remembered whichever way it is switched.
  const basculer = (v: boolean): number => {
    for (const o of restes) {
      o.castShadow = v;
      eteints.add(o);
    }
    // Asks for a fresh map even while `autoUpdate` is off: the old one would go on showing the
    // former shadows.
    moonLight.shadow.needsUpdate = true;
    return restes.length;
  };
  // Counted once, at the call: `allumes` doesn't follow later switches.
  const allumes = restes.filter((o) => o.castShadow).length;
  return { n: restes.length, allumes, basculer };
}

/** Share of an image's calls and triangles that its shadows take: the moon's, and the fire's. */
function coutOmbre() {
  // Runs inside `avecOmbresVives`, so the value kept here is already true. The player's own choice
  // is put back by that wrapper.
  const { ombresLune } = etatVue;
  const feu = lumiereFeu.shadow;
  const { needsUpdate } = feu;
  // `bancImages` turns `ombresLune` into the moon's `autoUpdate`. The fire's flag must be set anew
  // for each image, because three clears it once the map is drawn.
  const image = (lune: boolean, duFeu: boolean): Mesure => {
    etatVue.ombresLune = lune;
    feu.needsUpdate = duFeu;
    return bancImages(1);
  };
  let images: Mesure[];
  try {
    // Each image drops one more shadow pass: both, then the moon's alone, then neither. The first
    // less the second is thus the fire's part. The order must match the names that take them apart
    // below.
    images = [image(true, true), image(true, false), image(false, false)];
  } finally {
    // In `finally`, so a failed draw can't leave the game without its shadows.
    etatVue.ombresLune = ombresLune;
    feu.needsUpdate = needsUpdate;
  }
  const lesquelles: object[] = [];
  etatVue.scene.traverse((o) => {
    if (!('isLight' in o && o.castShadow)) return;
    const { name, type, intensity, shadow } = o as DirectionalLight;
    const carte = shadow.mapSize.x;
    lesquelles.push({ type, nom: name || '?', carte, intensite: arrondi(intensity) });
  });
  const [avec, sansFeu, sans] = images.map(({ calls, tris }) => ({ tri: tris, appels: calls }));
  // The share that disappears: 800 calls with shadows and 200 without give 1 − 200 / 800 = 75 %.
  // Handing in `sansFeu` gives the part of the fire alone.
  const part = (cle: 'tri' | 'appels', reste = sans): string =>
    `${Math.round(100 * (1 - reste[cle] / Math.max(1, avec[cle])))} %`;
  console.log(`🌑 la passe d’ombre : ${part('tri')} des triangles, ${part('appels')} des appels`);
  return {
    ...{ avec_ombres: avec, sans_ombres: sans, sans_la_ponctuelle: sansFeu },
    part_des_triangles: part('tri'),
    part_des_appels: part('appels'),
    part_de_la_ponctuelle: part('appels', sansFeu),
    ...{ lumieres_a_ombre: lesquelles.length, lesquelles },
    portee_m: shadowPortee(presetOmbre()),
    carte_px: presetOmbre().px,
  };
}

/** Name of the highest parent that has one. */
function racine(objet: Object3D): string {
  // Climbs from the object itself and lets each name found replace the one before, while nameless
  // parents change nothing. It stops short of the scene, whose name would otherwise win every
  // time.
  let nom = '';
  for (let o: Object3D | null = objet; o && o !== etatVue.scene; o = o.parent) nom = o.name || nom;
  return nom || SANS_NOM;
}

/** Those that share a name, the largest groups first. */
const parFrequence = (liste: readonly Dessin[], nom: (d: Dessin) => string | undefined) =>
  [...parCle(liste, (d) => nom(d) ?? SANS_NOM)]
    .sort(([, a], [, b]) => b.length - a.length)
    .slice(0, 12);

/** Every place lies beyond the end of the map: nobody looks into it. */
const HORS_CARTE = new Matrix4().set(0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 2, 0, 0, 0, 1);

/**
 * What each way to make the moon's shadows cheaper would gain. None of them compiles a material, which
 * would take longer than all of them.
 */
function coutOmbres(n?: number) {
  const { shadow } = moonLight;
  const { ombresLune } = etatVue;
  const { OMBRE_VIVANTE_M } = reglagesOmbres;
  // A copy, since `sansOmbres` overwrites the matrix in place and each redraw of the map writes it
  // too.
  const carte = shadow.matrix.clone();
  // One snapshot taken before any lever is pulled. The lists drawn from it say what cast, received
  // or escaped culling at the start; taken later, they would lack what a lever had just switched
  // off.
  const vus = dessins();
  const tous = objetsDe(vus);
  const projettent = vus.filter(({ objet }) => objet.castShadow);
  const casteurs = objetsDe(projettent);
  const decor = casteurs.filter((o) => 'isInstancedMesh' in o || 'isBatchedMesh' in o);
  // The rider's bones move him out of the ball that he is judged by.
  const jamaisTries = casteurs.filter(
    (o) => !o.frustumCulled && !('isSkinnedMesh' in o) && !/rider|lugeur/i.test(o.parent!.name),
  );
  const sol = etatVue.terrainMesh!;
  const receveurs = [sol, ...tous.filter((o) => o.receiveShadow)];
  // Undoes every lever, whichever ran last. No earlier values are kept for `decor` and
  // `jamaisTries`: being in the list means that the flag was true for the first and false for the
  // second.
  const remet = (): void => {
    for (const o of receveurs) o.receiveShadow = true;
    for (const o of decor) o.castShadow = true;
    for (const o of jamaisTries) o.frustumCulled = false;
    shadow.matrix.copy(carte);
    etatVue.ombresLune = ombresLune;
    // Map size and reach are applied anew only if a lever changed them, which `carte1024` and
    // `portee30` alone can do. The other states skip that work.
    if (
      reglagesOmbres.OMBRE_VIVANTE_M === OMBRE_VIVANTE_M &&
      shadow.mapSize.x === presetOmbre().px
    ) {
      return;
    }
    // First the setting, then the call, which would otherwise work from the lever's reach of 30 m.
    reglagesOmbres.OMBRE_VIVANTE_M = OMBRE_VIVANTE_M;
    applyMoonShadowRes();
  };
  // `normal` and `temoin` must stay first: the results are taken apart by position, and the gap
  // between these two identical states is the noise.
  const leviers: Record<string, () => void> = {
    normal() {},
    temoin() {},
    // Without redraws, nothing writes the matrix again, so the one set here holds and sends each
    // point to a depth of 2, past the map's end at 1.
    sansOmbres() {
      etatVue.ombresLune = false;
      shadow.matrix.copy(HORS_CARTE);
    },
    // The map keeps its last content and materials still read it, so the gain is that of redrawing
    // alone. What `sansOmbres` gains beyond it comes from no longer reading the map.
    carteFigee() {
      etatVue.ombresLune = false;
    },
    carte1024() {
      // A new size has no effect on a map that exists. Once it is disposed of and null, the
      // renderer makes another at the next draw, which is the warm-up image and isn't timed.
      shadow.mapSize.set(1024, 1024);
      shadow.map?.dispose();
      shadow.map = null;
    },
    portee30() {
      reglagesOmbres.OMBRE_VIVANTE_M = 30;
      applyMoonShadowRes();
    },
    sansDecor() {
      for (const o of decor) o.castShadow = false;
    },
    solNeRecoitPas() {
      sol.receiveShadow = false;
    },
    rienNeRecoit() {
      for (const o of receveurs) o.receiveShadow = false;
    },
    // Lets the renderer skip them wherever their bounds lie outside the view, or outside the
    // shadow camera in the shadow pass.
    triRendu() {
      for (const o of jamaisTries) o.frustumCulled = true;
    },
  };
  const etats = Object.entries(leviers).map(
    ([nom, fait]): Etat => [
      nom,
      () => {
        // Every state starts from the one found, so levers never add up and their order can't sway
        // the result.
        remet();
        fait();
      },
    ],
  );
  // Seven cycles unless told otherwise, and at least three. Ten states with a warm-up and a timed
  // image each make 140 images for seven cycles.
  const K = tours(n);
  let lignes: ReturnType<typeof bancAB>;
  try {
    lignes = bancAB(etats, 1, K, 1);
  } finally {
    // Also after a failure. The extra image comes after `remet`, so the map and its matrix are
    // drawn again from the restored state and no trace of the last lever remains.
    remet();
    bancImages(1);
  }
  const [normal, temoin, ...autres] = lignes;
  const bruit = arrondi(Math.abs(normal.ms - temoin.ms));
  // A positive gain means that the image got cheaper without it: 12 ms normally and 10.5 with the
  // lever give 1.5. Calls and triangles come from the last cycle, while times are medians.
  const gains = autres
    .map(({ nom, ms, calls, tris }) => ({
      ...{ levier: nom, ms: arrondi(ms), gain: arrondi(normal.ms - ms) },
      ...{ appels: normal.calls - calls, triangles: normal.tris - tris },
    }))
    .sort((a, b) => b.gain - a.gain);
  const triangles_k = (liste: readonly Dessin[]): number =>
    Math.round(liste.reduce((k, { triangles }) => k + triangles, 0) / 1000);
  // Wider than `jamaisTries`: the rider and skinned meshes count here too, though the lever leaves
  // them alone.
  const horsChamp = projettent.filter(({ objet }) => !objet.frustumCulled);
  const casteursParNom = parFrequence(projettent, (d) => nomsDe(d)[0]).map(([nom, siens]) => {
    const k = siens.filter(({ objet }) => !objet.frustumCulled).length;
    return `${nom} ×${siens.length}${k ? ` (dont ${k} jamais ecartes)` : ''}`;
  });
  // Read after `remet`, so these describe the game's own map and not the one of a lever.
  const { px } = presetOmbre();
  const portee = shadowPortee(presetOmbre());
  // A gain below twice the noise is marked as meaningless: with a noise of 0.3 ms, 0.5 is marked
  // and 0.6 is not. Losses, being negative, are marked as well.
  tableau(
    `🌑 COÛT DES OMBRES — ${K} tours entrelacés · normal ${normal.ms.toFixed(2)} ms · BRUIT ${bruit} ms`,
    [
      [
        `carte ${px} px sur ±${portee} m = ${cmParTexel()} cm par texel · ${casteurs.length} objets projettent (~${triangles_k(projettent)} k triangles redessinés)`,
      ],
      [
        `${horsChamp.length} dessines MEME HORS CHAMP · les plus nombreux : ${casteursParNom.join(' · ')}`,
      ],
      ...gains.map(({ levier, ms, gain, appels, triangles }) => [
        levier,
        `${ms} ms   gain ${gain} · −${appels} appels · −${Math.round(triangles / 1000)} k tri`,
        gain < 2 * bruit ? '   (dans le bruit — ne veut rien dire)' : '',
      ]),
    ],
    [16],
  );
  // The ground is counted by itself and filtered out of the other receivers, since it can stand
  // twice in that list: put there by hand, and found among what is drawn.
  return {
    ms: Object.fromEntries(lignes.map(({ nom, ms }) => [nom, arrondi(ms)])),
    ...{ bruit_ms: bruit, seuil_ms: arrondi(2 * bruit), gains },
    ...{ carte_px: px, portee_m: portee, cm_par_texel: cmParTexel() },
    ...{ objets_qui_projettent: casteurs.length, triangles_redessines_k: triangles_k(projettent) },
    ...{ receveurs_sol: 1, receveurs_autres: receveurs.filter((o) => o !== sol).length },
    compteurs: Object.fromEntries(lignes.map(({ nom, calls, tris }) => [nom, { calls, tris }])),
    ...{ casteurs_hors_champ: horsChamp.length, casteurs_par_nom: casteursParNom },
    hors_champ_racines: parFrequence(horsChamp, (d) => racine(d.objet)).map(
      ([nom, siens]) => `${nom} ×${siens.length} (${triangles_k(siens)}k tri)`,
    ),
    ...{ objets_du_decor: decor.length, candidats_au_tri: jamaisTries.length },
  };
}

/**
 * Only the two benches force live shadows on, and they answer with a note where materials know of
 * none. The others report or change things as they stand.
 */
export const commandes = {
  diagOmbre: prend(rien, diagOmbre),
  cascades: prend(rien, cascades),
  ombreFine: prend(nombre(0, 2500, 'des mètres'), ombreFine),
  ombreQui: prend(rien, ombreQui),
  quiCaste: prend(rien, quiCaste),
  lotOmbreRestants: prend(rien, lotOmbreRestants),
  coutOmbre: prend(rien, () => avecOmbresVives(coutOmbre)),
  coutOmbres: prend(CYCLES, (n?: number) => avecOmbresVives(() => coutOmbres(n))),
} satisfies Commandes;
