// Does everything stand on the snow that the player sees? Objects are judged by their points and
// boxes, never by their origin, and on the drawn ground; the computed one stands beside it.
import {
  AdditiveBlending,
  type Blending,
  Box3,
  CustomBlending,
  type Mesh,
  type MeshStandardMaterial,
  MultiplyBlending,
  type Object3D,
  Vector3,
} from 'three';
import { arrondi } from '../../../commun/calcul';
import { enCarte, worldMeters, wX, wZ } from '../../../commun/coordonnees';
import { editObjects, type recObjet } from '../../../etat/etat-objets';
import { etatVue } from '../../../etat/etat-vue';
import { materiauxDe, pourChaqueMesh } from '../../../ride/modeles/models';
import { hDessine, hDessineXZ } from '../../../terrain/dessin/sol-dessine';
import { hU } from '../../../terrain/hauteurs/elevation';
import { genre } from '../../../terrain/objets/genres';
import { estBatiment } from '../../../terrain/objets/plats';
import { estNeigeParNom } from '../../../terrain/objets/pose-decor';
import { nomsDe } from '../../../terrain/objets/tremplin';
import type { Piece } from '../../../world/decor/decor-formes';
import { chaqueCopie } from '../../../world/decor/decor-paliers';
import { ARCHE_TYPE } from '../../../world/objets/arche-depart';
import { mediane, quantile, tableau } from '../../bancs/mesures';
import {
  type Commandes,
  entier,
  motif,
  nombre,
  prend,
  RAYON,
  requis,
  rien,
  U,
  V,
  X,
  Z,
} from '../../prend';
import { dessins, nomCourt, ou, parCle, parNombre, piecesDe } from './lieux';

const SANS_NOM = '(sans nom)';

function boiteDe(o: Object3D): Box3 {
  o.updateWorldMatrix(true, true);
  return new Box3().setFromObject(o, true);
}

const arrondis = (v: Vector3, decimales: number): number[] =>
  v.toArray().map((m) => arrondi(m, decimales));

// ---- the seat of one object ----

function coins(root: Object3D, prend: (mesh: Mesh) => boolean): Vector3[] {
  const liste: Vector3[] = [];
  pourChaqueMesh(root, (mesh) => {
    if (!prend(mesh)) return;
    const { position } = mesh.geometry.attributes;
    for (let i = 0; i < position.count; i++) {
      liste.push(new Vector3().fromBufferAttribute(position, i).applyMatrix4(mesh.matrixWorld));
    }
  });
  return liste;
}

/** An object as it stands: its corners without hanging snow, and its box along its own axes. */
export interface Pose {
  coins: readonly Vector3[];
  x: number;
  z: number;
  hx: number;
  hz: number;
}

export function poseDe({ root, rotY }: recObjet): Pose {
  const nus = coins(root, (mesh) => !estNeigeParNom(mesh));
  const tous = nus.length ? nus : coins(root, () => true);
  // In its own frame, a turned house is no larger than a straight one.
  const boite = new Box3();
  const [c, s] = [Math.cos(rotY), Math.sin(rotY)];
  const p = new Vector3();
  for (const { x, z } of tous) boite.expandByPoint(p.set(x * c - z * s, 0, x * s + z * c));
  const m = boite.getCenter(new Vector3());
  const { x, z } = boite.getSize(p);
  return { coins: tous, x: m.x * c + m.z * s, z: m.z * c - m.x * s, hx: x / 2, hz: z / 2 };
}

/** Gap in metres under a foot from which an object floats. */
const VIDE_M = 0.4;

/** What is wrong with the way in which an object stands; '' when all is well. */
export function fauteAssise(pose: Pose): string {
  const ys = pose.coins.map((p) => p.y);
  const bas = ys.reduce((a, b) => Math.min(a, b));
  const haut = ys.reduce((a, b) => Math.max(a, b)) - bas;
  // The lowest corner on each side is a foot; all of them must reach the snow.
  const pieds = new Map<string, number>();
  let sort = Number.NEGATIVE_INFINITY;
  for (const { x, y, z } of pose.coins) {
    const auDessus = y - hDessineXZ(x, z);
    sort = Math.max(sort, auDessus);
    if (y > bas + 0.1 * haut + 0.3) continue;
    const cote = `${x > pose.x} ${z > pose.z}`;
    pieds.set(cote, Math.min(pieds.get(cote) ?? Number.POSITIVE_INFINITY, auDessus));
  }
  const vide = Math.max(...pieds.values());
  if (vide > VIDE_M) return `${vide.toFixed(1)} m en l’air`;
  return sort < Math.min(0.3, 0.3 * haut) ? `sort de ${sort.toFixed(2)} m` : '';
}

/** Buildings: height of the lowest part of each kind above the computed ground, and how they stand. */
function bldgY() {
  const liste = editObjects
    .filter(({ type }) => estBatiment(type))
    .map((rec) => {
      const { root, type, u, v } = rec;
      const sol = hU(u, v);
      const bas = { bat_bas: null, neige_bas: null, autre_bas: null } as Record<
        'bat_bas' | 'neige_bas' | 'autre_bas',
        number | null
      >;
      pourChaqueMesh(root, (mesh) => {
        const noms = nomsDe(mesh);
        const neige = /neige|snow/i.test(noms);
        const classe = neige
          ? 'neige_bas'
          : /building|batiment/i.test(noms)
            ? 'bat_bas'
            : 'autre_bas';
        const y = arrondi(boiteDe(mesh).min.y - sol, 2);
        bas[classe] = Math.min(bas[classe] ?? y, y);
      });
      const faute = fauteAssise(poseDe(rec));
      return { ou: ou(u, v), t: nomCourt(type), ...bas, assise: faute ? `⛔ ${faute}` : '✅' };
    });
  const fautes = liste.filter(({ assise }) => assise !== '✅');
  tableau(
    `🏠 ${liste.length} bâtiments · ${fautes.length ? `${fautes.length} mal assis :` : '✅ tous bien assis'}`,
    fautes.map(({ ou, t, assise }) => [ou, t, assise]),
    [5, 30],
  );
  return liste;
}

/** How the height of up to three objects comes about. */
function calage(type = '') {
  const filtre = new RegExp(type, 'i');
  return editObjects
    .filter((rec) => filtre.test(rec.type))
    .slice(0, 3)
    .map(({ type: t, root, rotY, tilt, roll, sink, scale }) => {
      const { min, max } = boiteDe(root);
      const maillages: object[] = [];
      pourChaqueMesh(root, (mesh) => {
        const { min: bas, max: haut } = boiteDe(mesh);
        const parents: string[] = [];
        mesh.traverseAncestors(({ name }) => name && parents.push(name));
        const m = [mesh.name || SANS_NOM, ...parents].join(' < ');
        maillages.push({ m, minY: arrondi(bas.y, 3), h: arrondi(haut.y - bas.y, 3) });
      });
      return {
        t,
        y: arrondi(root.position.y, 3),
        rot: [rotY, tilt, roll].map((a) => arrondi(a, 4)),
        sink: arrondi(sink, 3),
        s: arrondi(scale, 4),
        bbox: [...arrondis(min, 2), ...arrondis(max, 2)],
        maillages,
      };
    });
}

/** The placed object nearest to x, z in metres, and where its lowest point is over the snow. */
function detail(x: number, z: number) {
  const loin = ({ root: { position: p } }: recObjet) => Math.hypot(p.x - x, p.z - z);
  if (!editObjects.length) return undefined;
  const rec = editObjects.reduce((a, b) => (loin(b) < loin(a) ? b : a));
  const boite = boiteDe(rec.root);
  const solDessine = hDessine(rec.u, rec.v);
  return {
    type: rec.type,
    pivot: arrondis(rec.root.position, 3),
    centreMasse: arrondis(boite.getCenter(new Vector3()), 3),
    taille: arrondis(boite.getSize(new Vector3()), 3),
    bas: arrondi(boite.min.y, 3),
    sol: arrondi(hU(rec.u, rec.v), 3),
    solDessine: arrondi(solDessine, 3),
    enfonce: arrondi(boite.min.y - solDessine, 3),
  };
}

/** Lamps, signs and hedges on both grounds, from the summit outwards. */
function poseSol(n?: number) {
  return editObjects
    .filter(({ type }) => /lamp|sign|panneau|borne|haie|direction|villagelight/i.test(type))
    .map(({ type, root, u, v }) => {
      const [g, m] = [hU(u, v), hDessine(u, v)];
      return {
        t: nomCourt(type),
        dSommetM: Math.round(Math.hypot(u - 0.5, v - 0.5) * worldMeters),
        hU: arrondi(g, 2),
        mesh: arrondi(m, 2),
        ecart_hU_mesh: arrondi(g - m, 3),
        basSurSolDessine: arrondi(boiteDe(root).min.y - m, 3),
      };
    })
    .sort((a, b) => a.dSommetM - b.dSommetM)
    .slice(0, n || 14);
}

// ---- what can't be seen ----

/** Is meant to have a body: fireflies and the glow of a village are only light. */
const aUnCorps = ({ type }: recObjet): boolean => !/lucioles|villagelight/.test(type);

/** Placed objects that are never drawn, wherever one stands. */
export function manquants() {
  const liste = editObjects.filter(aUnCorps).flatMap(({ type, root, u, v }) => {
    let meshes = 0;
    pourChaqueMesh(root, () => meshes++);
    let dansScene = false;
    root.traverseAncestors((o) => {
      dansScene ||= o === etatVue.scene;
    });
    if (meshes > 0 && dansScene) return [];
    const place = { u: arrondi(u, 4), v: arrondi(v, 4), rep: ou(u, v) };
    return [{ t: nomCourt(type), ...place, meshes, dansScene }];
  });
  return {
    total_objets: editObjects.length,
    non_rendus: liste.length,
    par_type: parNombre(liste.map(({ t }) => t)),
    liste: liste.slice(0, 40),
  };
}

/** Buildings that nobody can see, and why. */
export function batiments() {
  const examines = editObjects.filter(({ type }) => estBatiment(type));
  const liste = examines.flatMap(({ type, root, u, v }) => {
    let [meshes, sommets, opacite, eclaire] = [0, 0, 0, false];
    pourChaqueMesh(root, (mesh) => {
      meshes++;
      sommets += mesh.geometry.getAttribute('position')?.count ?? 0;
      for (const mat of materiauxDe(mesh)) {
        eclaire ||= mat.visible;
        opacite = Math.max(opacite, mat.opacity);
      }
    });
    const { min, max } = boiteDe(root);
    const taille = Math.max(0, max.y - min.y);
    const haut = max.y - hDessine(u, v);
    const causes: [boolean, string][] = [
      [sommets === 0, 'aucun sommet (modèle non chargé)'],
      [!eclaire, 'matériaux éteints'],
      [opacite < 0.02, 'opacité nulle'],
      [!(root.scale.x > 0.0001), 'échelle nulle'],
      [haut < 0.5, 'sous la neige'],
      [taille < 1.5, 'taille < 1,5 m'],
    ];
    const cause = causes.find(([vrai]) => vrai)?.[1];
    if (!cause) return [];
    return [
      {
        ...{ rep: ou(u, v), t: nomCourt(type), cause, meshes, sommets },
        haut_vs_sol_m: Number.isFinite(haut) ? arrondi(haut, 2) : null,
        taille_m: arrondi(taille, 2),
        echelle: arrondi(root.scale.x, 3),
      },
    ];
  });
  return { batiments_examines: examines.length, invisibles: liste.length, liste };
}

// ---- what lies under the snow ----

/** How much of a footprint lies over the top of what stands on it, and what still shows. */
function noyade(sols: readonly number[], haut: number, taille: number) {
  const reste = haut - mediane(sols);
  return {
    noye: sols.filter((s) => s > haut).length / sols.length,
    reste,
    visible: taille > 0.01 ? Math.max(0, reste) / taille : 1,
  };
}

/** Heights of the drawn snow on 5 × 5 points around a place, as far as `demi` metres. */
function solsAutour(u: number, v: number, demi: number): number[] {
  const pas = Math.max(1, demi) / 2 / worldMeters;
  const rangs = [-2, -1, 0, 1, 2];
  return rangs.flatMap((i) => rangs.map((j) => hDessine(u + i * pas, v + j * pas)));
}

/**
 * Placed objects whose footprint is buried by more than `part`. How deep they sit says nothing: that
 * differs from type to type.
 */
export function enterres(part = 0.6) {
  const juges = editObjects.filter((rec) => {
    const { nuage, chemin } = genre(rec.type);
    // Planks lie flush, and one rides under an arch.
    const vide = boiteDe(rec.root).isEmpty();
    return aUnCorps(rec) && !vide && !nuage && !chemin && rec.type !== ARCHE_TYPE;
  });
  let noyes = 0;
  const liste = juges
    .flatMap(({ type, root, u, v, sink }) => {
      const { min, max } = boiteDe(root);
      const taille = max.y - min.y;
      const sols = solsAutour(u, v, Math.max(max.x - min.x, max.z - min.z) / 2);
      const { noye, reste, visible } = noyade(sols, max.y, taille);
      if (noye >= 0.999) noyes++;
      if (noye < part) return [];
      return [
        {
          ...{ ou: ou(u, v), t: nomCourt(type), u: arrondi(u, 5), v: arrondi(v, 5) },
          noye_pct: Math.round(100 * noye),
          depasse_m: arrondi(reste, 2),
          part_visible: arrondi(visible, 3),
          taille_m: arrondi(taille, 2),
          denivele_emprise_m: arrondi(Math.max(...sols) - Math.min(...sols), 2),
          enfonce_main_m: arrondi(sink, 2),
        },
      ];
    })
    .sort((a, b) => b.noye_pct - a.noye_pct || a.depasse_m - b.depasse_m);
  const par_type = parNombre(liste.map(({ t }) => t));
  // Without a witness, a probe that has lost the ground would find nothing either.
  const s = hDessine(0.5, 0.5);
  const temoin_ok =
    noyade([s, s, s], s + 1000, 4).noye === 0 && noyade([s, s, s], s - 1000, 4).noye === 1;
  const ecartes = editObjects.length - juges.length;
  const lignes = [
    `🌨️ ${juges.length} objets posés examinés (${ecartes} écartés) · ${noyes} complètement sous la neige · ${liste.length} enterrés à plus de ${Math.round(100 * part)} %${temoin_ok ? ' · témoin ✅' : ' · ⛔ TÉMOIN EN ÉCHEC, ne pas croire ce chiffre'}`,
  ];
  if (liste.length) {
    const types = Object.entries(par_type).map(([t, n]) => `${t} ×${n}`);
    lignes.push(`par type : ${types.join(' · ')}`);
  }
  for (const o of liste.slice(0, 20)) {
    const main = o.enfonce_main_m ? ` · enfoncé à la main de ${o.enfonce_main_m} m` : '';
    lignes.push(
      `${o.ou} · ${o.t} · ${o.noye_pct} % de son emprise sous le sol · il dépasse de ${o.depasse_m} m sur ${o.taille_m} m · dénivelé sous lui ${o.denivele_emprise_m} m${main}`,
    );
  }
  console.log(lignes.join('\n   '));
  return {
    ...{ examines: juges.length, ecartes, noyes, enterres: liste.length, seuil_noye: part },
    ...{ temoin_ok, par_type, liste: liste.slice(0, 120) },
  };
}

/** Every seeded tree and stone, with the metres from the drawn snow to its foot and to its top. */
export function semes() {
  const liste: { lot: string; u: number; v: number; pied: number; sommet: number }[] = [];
  const lots = new Map<readonly Piece[], { lot: string; haut: number }>();
  chaqueCopie((modele, { elements: e }) => {
    let connu = lots.get(modele);
    if (!connu) {
      const hauts = modele.map(({ geo }) => {
        if (!geo.boundingBox) geo.computeBoundingBox();
        return geo.boundingBox!.max.y;
      });
      const noms = modele.map(({ mat }) => mat.name).filter(Boolean);
      connu = { lot: noms.join(' + ') || SANS_NOM, haut: Math.max(...hauts) };
      lots.set(modele, connu);
    }
    const [u, v] = [enCarte(e[12]), enCarte(e[14])];
    const pied = e[13] - hDessine(u, v);
    liste.push({ lot: connu.lot, u, v, pied, sommet: pied + e[5] * connu.haut });
  });
  return liste;
}

/** Seeded trees and stones that stand more than `profM` metres deep in the snow. */
export function semesEnterres(profM = 1) {
  // Farther out the drawn snow is too coarse to judge by.
  const tous = semes();
  const mesures = tous.filter(({ u, v }) => 2 * Math.hypot(u - 0.5, v - 0.5) <= 1.05);
  const par_lot = [...parCle(mesures, ({ lot }) => lot)]
    .map(([lot, copies]) => {
      const pieds = copies.map(({ pied }) => pied);
      const q = (p: number): number => arrondi(quantile(pieds, p), 2);
      const enfonces = pieds.filter((m) => m < -profM).length;
      return {
        ...{ lot, instances: tous.filter((t) => t.lot === lot).length },
        ...{ mesurees: copies.length, enfonces },
        ...{ median_m: q(0.5), p05_m: q(0.05), pire_m: q(0) },
        part_enfoncee_pct: arrondi((100 * enfonces) / copies.length, 1),
      };
    })
    .sort((a, b) => a.pire_m - b.pire_m);
  const profonds = mesures
    .filter(({ pied }) => pied < -profM)
    .map(({ lot, u, v, pied, sommet }) => ({
      ...{ lot, ou: ou(u, v), u: arrondi(u, 5), v: arrondi(v, 5), sous_m: arrondi(pied, 2) },
      formule_vs_dessine_m: arrondi(hU(u, v) - hDessine(u, v), 2),
      ...{ haut_m: arrondi(sommet - pied, 2), depasse_m: arrondi(sommet, 2) },
    }))
    .sort((a, b) => a.sous_m - b.sous_m);
  const noyes = profonds.filter(({ depasse_m }) => depasse_m <= 0);
  const ecart_median_m = par_lot.length ? mediane(par_lot.map((l) => l.median_m)) : 0;
  const temoin_ok = Math.abs(ecart_median_m) < 0.6;
  const temoin = temoin_ok
    ? '✅'
    : '⛔ TÉMOIN EN ÉCHEC : la sonde lit le mauvais repère, ne rien conclure';
  const caches = noyes.slice(0, 8).map((t) => `${t.lot} (${t.haut_m} m, ${t.ou})`);
  console.log(
    [
      `🌲 ${par_lot.length} lots instanciés · ${mesures.length} instances mesurées dans la zone de jeu · ${profonds.length} enfoncées de plus de ${profM.toFixed(1)} m · écart médian des lots ${ecart_median_m.toFixed(2)} m ${temoin}`,
      ...par_lot
        .slice(0, 12)
        .map(
          (l) =>
            `${l.lot} · ${l.instances} copies · médiane ${l.median_m} m · pire ${l.pire_m} m · ${l.enfonces} enfoncées (${l.part_enfoncee_pct} %)`,
        ),
      ...profonds
        .slice(0, 15)
        .map(
          (t) =>
            `   📍 ${t.ou} · ${t.lot} · ${t.sous_m} m sous le sol dessiné · écart formule/dessiné ${t.formule_vs_dessine_m} m`,
        ),
      `🌊 ${noyes.length} entierement sous la neige${caches.length ? ` : ${caches.join(', ')}` : ' ✅'}`,
    ].join('\n   '),
  );
  return {
    ...{ lots: par_lot.length, instances_totales: tous.length },
    ...{ mesurees: mesures.length, enfoncees: profonds.length },
    ...{ seuil_m: profM, ecart_median_m, temoin_ok, entierement_sous_la_neige: noyes.length },
    ...{ noyes: noyes.slice(0, 40), par_lot, ou: profonds.slice(0, 60) },
  };
}

// ---- what lies flat on the snow ----

const premiere = (o: Object3D) =>
  [(o as Mesh).material].flat()[0] as MeshStandardMaterial | undefined;

/** Flat things around the summit, the nearest first. */
function sommet(rayonM?: number) {
  const rayon = rayonM || 150;
  const sol = hU(0.5, 0.5);
  const liste = dessins()
    .flatMap(({ objet }) => {
      const boite = new Box3().setFromObject(objet);
      const [milieu, taille] = [boite.getCenter(new Vector3()), boite.getSize(new Vector3())];
      const d = Math.hypot(milieu.x, milieu.z);
      const larg = Math.max(taille.x, taille.z);
      // Smaller is a detail, larger is a sheet such as the terrain.
      if (!(d <= rayon && larg >= 1.5 && larg <= 200 && taille.y <= 4)) return [];
      if (Math.abs(milieu.y - sol) > 25) return [];
      const mat = premiere(objet);
      const image = (mat?.map?.image as { src?: string } | undefined)?.src;
      return [
        {
          ...{ d: Math.round(d), larg: arrondi(larg, 1), haut: arrondi(taille.y, 2) },
          ...{ nom: objet.name || SANS_NOM, type: objet.type, parent: objet.parent?.name || '-' },
          mat: `${mat?.type ?? '-'}${mat?.transparent ? ' transp' : ''}${mat?.vertexColors ? ' vcol' : ''}`,
          tex: image ? decodeURIComponent(image).split('/').slice(-2).join('/') : '-',
          ordre: objet.renderOrder,
        },
      ];
    })
    .sort((a, b) => a.d - b.d);
  console.log(
    `🔬 SOMMET — ${liste.length} objets plats (<4 m de haut, 1,5-200 m de large) à moins de ${rayon} m du centre :`,
  );
  console.table(liste);
  return liste;
}

/** Highest thing that still lies flat, in metres. */
const PLAT_M = 3;
/** How high above the snow it may begin. */
const PEND_M = 1;
const FUSIONS: Partial<Record<Blending, string>> = {
  [AdditiveBlending]: 'additive',
  [MultiplyBlending]: 'multiply',
  [CustomBlending]: 'custom',
};

/** What lies flat on the snow around a place, stretched shapes first; of many copies, the nearest. */
function surLaNeige(rayonM?: number, u = 0.5, v = 0.5) {
  const rayon = rayonM || 120;
  const [x, z] = [wX(u), wZ(v)];
  const sol = hDessine(u, v);
  const liste = dessins()
    .flatMap(({ objet, copies }) => {
      if (!('isMesh' in objet)) return [];
      let pres = rayon;
      let [a, b] = [0, 0];
      for (const { milieu, taille } of piecesDe(objet)) {
        const large = Math.max(taille.x, taille.z) / 2;
        const d = Math.max(0, Math.hypot(milieu.x - x, milieu.z - z) - large);
        if (d > pres || taille.y > PLAT_M || Math.abs(milieu.y - sol) > 60) continue;
        // What hangs in the air lies on nothing.
        if (milieu.y - taille.y / 2 - hDessineXZ(milieu.x, milieu.z) > PEND_M) continue;
        pres = d;
        [a, b] = [taille.x, taille.z];
      }
      if (!a && !b) return [];
      const mat = premiere(objet);
      const { min, max } = new Box3().setFromObject(objet);
      return [
        {
          ...{ nom: objet.name || mat?.name || SANS_NOM, parent: objet.parent?.name, n: copies },
          ...{ a_m: Math.round(pres), taille: `${a.toFixed(1)}×${b.toFixed(1)} m` },
          allonge: arrondi(Math.max(a, b) / Math.max(1e-6, Math.min(a, b)), 1),
          couleur: mat?.color ? `#${mat.color.getHexString()}` : '?',
          ...{ transp: !!mat?.transparent, op: arrondi(mat?.opacity ?? 1, 2) },
          fusion: mat ? (FUSIONS[mat.blending] ?? 'normale') : '?',
          ordre: objet.renderOrder,
          etendue: `${Math.round(Math.max(max.x - min.x, max.z - min.z))} m`,
        },
      ];
    })
    .sort((a, b) => b.allonge - a.allonge);
  console.log(
    `🔎 ce qui est PLAQUÉ AU SOL dans ${rayon} m autour de (${u}, ${v}) — trié par ALLONGEMENT\n   (une lentille allongée a un allongement > 2 ; une tache ronde vaut 1)`,
  );
  console.table(liste);
  return liste;
}

export const commandes = {
  calage: prend(motif, calage),
  detail: prend([requis(X), requis(Z)], detail),
  bldgY: prend(rien, bldgY),
  poseSol: prend(entier(0, 1e5, 'un nombre d’objets'), poseSol),
  manquants: prend(rien, manquants),
  batiments: prend(rien, batiments),
  enterres: prend(nombre(0, 1, 'une part'), enterres),
  semesEnterres: prend(nombre(-100, 100, 'des mètres'), semesEnterres),
  sommet: prend(RAYON, sommet),
  surLaNeige: prend([RAYON, U, V], surLaNeige),
} satisfies Commandes;
