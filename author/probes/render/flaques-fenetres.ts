// The warm light on the snow. Where snow stays dark: is there no light, is it hidden, too small on the
// screen, or under the snow?

import { type BufferAttribute, Color, type Mesh, Vector3 } from 'three';
import { arrondi } from '../../../commun/calcul';
import { worldMeters } from '../../../commun/coordonnees';
import { regle } from '../../../commun/regle';
import { etatJeu } from '../../../etat/etat-jeu';
import { editObjects } from '../../../etat/etat-objets';
import { etatVue } from '../../../etat/etat-vue';
import { dirLumiere } from '../../../render/ciel/lumiere-nuit';
import { lumieresPerimees, reglages as reglagesLumieres } from '../../../render/lampes/eclairage';
import { FENETRE_DESSIN, masquesReleve } from '../../../render/lampes/fenetre-dessin';
import { reglages as reglagesFenetres } from '../../../render/lampes/fenetres-neige';
import {
  flaquesLoinMaj,
  LAMPADAIRE_FLAQUE_M,
  reglages as reglagesFlaques,
} from '../../../render/lampes/flaques';
import { hDessineXZ } from '../../../terrain/dessin/sol-dessine';
import { estEclaire } from '../../../terrain/objets/plats';
import { racinesFixes } from '../../../world/decor/decor-regroupe';
import { estLampadaire, LAMPADAIRE_FILE } from '../../../world/mobilier/lampadaire';
import { sondePumptrackLum } from '../../../world/mobilier/pumptrack-lumiere';
import { tableau } from '../../bancs/mesures';
import {
  type Commandes,
  champs,
  comme,
  doses,
  entier,
  nombre,
  nul,
  oui,
  prend,
  rien,
  soit,
  texte,
} from '../../prend';
import { nomModele } from './inventaires';

/** Vertices know their light by this attribute: that of a lamp, or of a pane. */
type Source = 'aLampe' | 'aVitre';

/** One pool of light in a mesh of many: its vertices from `debut` to `fin`. */
interface Nappe {
  mesh: Mesh;
  lampe: Vector3;
  debut: number;
  fin: number;
}

export function nappesDe(mesh: Mesh, source: Source): Nappe[] {
  const lampes = mesh.geometry.getAttribute(source) as BufferAttribute | undefined;
  const nappes: Nappe[] = [];
  const ici = new Vector3();
  for (let k = 0; k < (lampes?.count ?? 0); k++) {
    ici.fromBufferAttribute(lampes!, k);
    const derniere = nappes.at(-1);
    if (derniere?.lampe.equals(ici)) derniere.fin = k + 1;
    else nappes.push({ mesh, lampe: ici.clone(), debut: k, fin: k + 1 });
  }
  return nappes;
}

function nappes(source: Source): Nappe[] {
  const meshes = etatVue.scene.children.filter((o) => o.userData.lampe && 'isMesh' in o);
  return meshes.flatMap((mesh) => nappesDe(mesh as Mesh, source));
}

/** Lights by their distance from the rider. */
export function flaquesProches(source: Source) {
  const { x, z } = etatVue.rider.position;
  return nappes(source)
    .map((n) => ({ ...n, dist: Math.hypot(n.lampe.x - x, n.lampe.z - z) }))
    .sort((a, b) => a.dist - b.dist);
}

/**
 * How much of a pool the drawn snow hides: how many of its faces, also by eighths of the disc from the
 * east on, and which one lies deepest.
 */
export function enfouie({ mesh, lampe, debut, fin }: Nappe, sol = hDessineXZ) {
  const { index } = mesh.geometry;
  const places = mesh.geometry.getAttribute('position') as BufferAttribute;
  const milieu = new Vector3();
  const coin = new Vector3();
  const pire = new Vector3();
  const secteurs = Array.from({ length: 8 }, () => ({ faces: 0, sous: 0 }));
  let faces = 0;
  let sous = 0;
  let marge = Number.POSITIVE_INFINITY;
  for (let k = 0; k < index!.count; k += 3) {
    const a = index!.getX(k);
    if (a < debut || a >= fin) continue;
    milieu.set(0, 0, 0);
    for (const j of [0, 1, 2]) milieu.add(coin.fromBufferAttribute(places, index!.getX(k + j)));
    milieu.divideScalar(3);
    const d = milieu.y - sol(milieu.x, milieu.z);
    const tour = Math.atan2(milieu.z - lampe.z, milieu.x - lampe.x) / (2 * Math.PI);
    const secteur = secteurs[Math.floor(8 * (tour + 1)) % 8];
    secteur.faces++;
    faces++;
    if (d < 0) {
      secteur.sous++;
      sous++;
    }
    if (d >= marge) continue;
    marge = d;
    pire.copy(milieu);
  }
  return { faces, sous, marge, pire, secteurs };
}

/** Which lights on the snow are drawn; `seuil`: size in pixels below which one isn't. */
function flaques(a?: boolean | { seuil?: number; on?: boolean }) {
  const { seuil, on } = typeof a === 'object' ? a : { on: a };
  regle(reglagesFlaques, { FLAQUE_CULL_PX: seuil });
  regle(reglagesLumieres, { ENABLE_LIGHT_POOLS: on });
  flaquesLoinMaj();
  const toutes = [...nappes('aLampe'), ...nappes('aVitre')];
  const vues = toutes.filter(({ mesh }) => mesh.visible);
  const { camera, renderer } = etatVue;
  const distances = vues.map(({ lampe }) => lampe.distanceTo(camera.position));
  const parMetre = renderer!.domElement.height / 2 / Math.tan((camera.fov * Math.PI) / 360);
  return {
    ...{ posees: toutes.length, dessinees: vues.length },
    ...{ allumees: reglagesLumieres.ENABLE_LIGHT_POOLS, jour: etatJeu.ENABLE_MODE_JOUR },
    seuil_px: reglagesFlaques.FLAQUE_CULL_PX,
    coupe_a_m: Math.round((LAMPADAIRE_FLAQUE_M * parMetre) / reglagesFlaques.FLAQUE_CULL_PX),
    plus_proche_m: vues.length ? arrondi(Math.min(...distances), 1) : null,
    plus_loin_m: vues.length ? arrondi(Math.max(...distances), 1) : null,
  };
}

const DELTA_M = 3;

/** Share of the moon's light that falls on the drawn snow at x, z. */
function eclairement(x: number, z: number): number {
  const pente = (dx: number, dz: number): number =>
    (hDessineXZ(x - dx, z - dz) - hDessineXZ(x + dx, z + dz)) / (2 * DELTA_M);
  const normale = new Vector3(pente(DELTA_M, 0), 1, pente(0, DELTA_M)).normalize();
  return Math.max(0, normale.dot(dirLumiere()));
}

/** Does the light of the n-th nearest lamp show as a whole disc? */
function flaqueLampe(n = 0) {
  const proches = flaquesProches('aLampe');
  const flaque = proches[Math.trunc(Number(n))] ?? proches[0];
  if (!flaque) {
    console.log('[flaque] aucune flaque de réverbère');
    return null;
  }
  const { faces, sous, marge, pire, secteurs } = enfouie(flaque);
  const places = flaque.mesh.geometry.getAttribute('position');
  const lus: number[] = [];
  for (let k = flaque.debut; k < flaque.fin; k++) {
    lus.push(eclairement(places.getX(k), places.getZ(k)));
  }
  const [sombre, clair] = [Math.min(...lus), Math.max(...lus)];
  const rapport = clair / Math.max(0.001, sombre);
  const enfonce = sous
    ? ` · enfoncement max ${Math.round(-100 * marge)} cm en x=${Math.trunc(pire.x)} z=${Math.trunc(pire.z)}`
    : '';
  const { x, z } = flaque.lampe;
  tableau(`🔆 flaque à ${flaque.dist.toFixed(0)} m, en x=${Math.round(x)} z=${Math.round(z)}`, [
    [
      `${sous} faces sur ${faces} SOUS la neige dessinée (${Math.round((100 * sous) / faces)} %) · marge ${(100 * marge).toFixed(1)} cm${enfonce}`,
    ],
    [
      `par secteur (8 quartiers, 0 = est, vers le sud) : ${secteurs.map((s) => `${s.sous}/${s.faces}`).join(' · ')}`,
    ],
    [
      `🌗 éclairement du SOL sous le disque : de ${sombre.toFixed(2)} à ${clair.toFixed(2)} → rapport ${rapport.toFixed(1)}× ${rapport > 1.6 ? '⛔ la flaque hérite de cet écart : elle ne se lit pas comme un rond' : '✅ assez uniforme pour que le rond se lise entier'}`,
    ],
  ]);
  return { faces, sous, minMarge: marge, rapport: arrondi(rapport) };
}

/** Windows whose light lies partly under the drawn snow, the worst first. */
function halosSol() {
  const toutes = nappes('aVitre');
  if (!toutes.length) {
    console.log('[halos] aucune flaque de fenêtre');
    return null;
  }
  const coupees = toutes
    .map((nappe) => ({ ...nappe, ...enfouie(nappe) }))
    .filter(({ sous }) => sous > 0)
    .sort((a, b) => b.sous / b.faces - a.sous / a.faces);
  const pires = coupees.slice(0, 8).map(({ lampe, faces, sous, marge }) => ({
    voir: { x: Math.round(lampe.x), z: Math.round(lampe.z) },
    masque_pct: Math.round((100 * sous) / faces),
    enfonce_cm: Math.round(-100 * marge),
  }));
  console.log(
    `🪟 ${toutes.length} flaques de fenêtre · ${coupees.length} COUPÉES par la neige (${Math.round((100 * coupees.length) / toutes.length)} %)`,
  );
  return { total: toutes.length, coupees: coupees.length, pires };
}

/** Number of the mask by which a window draws its bars on the snow; below 0 it gives soft light alone. */
const masque = ({ mesh, debut }: Nappe): number => mesh.geometry.getAttribute('aCadre').getW(debut);

/** Name of the house that stands nearest to a place. */
function maisonDe({ x, z }: Vector3): string {
  const maisons = [
    ...editObjects
      .filter(({ type }) => estEclaire(type))
      .map(({ type, root }) => ({ nom: nomModele(type), place: root.position })),
    ...racinesFixes.map(({ name, position }) => ({ nom: name || 'décor fixe', place: position })),
  ];
  const loin = ({ place }: (typeof maisons)[0]): number => Math.hypot(place.x - x, place.z - z);
  return maisons.reduce((a, b) => (loin(b) < loin(a) ? b : a)).nom;
}

/** The windows nearest to the rider, and what becomes of their light. */
function pools(n = 5) {
  const { SPILL_WIDE, SPILL_OUT, SPILL_LEN, SPILL_OP } = reglagesFenetres;
  return flaquesProches('aVitre')
    .slice(0, n || 5)
    .map(({ dist, ...nappe }) => {
      const { lampe, mesh, debut } = nappe;
      const sol = hDessineXZ(lampe.x, lampe.z);
      const { faces, sous } = enfouie(nappe);
      const large = 2 * SPILL_WIDE * mesh.geometry.getAttribute('aVitre').getW(debut);
      return {
        ...{ t: maisonDe(lampe), dist: arrondi(dist, 1) },
        ...{ y: arrondi(lampe.y), sol: arrondi(sol), dY: arrondi(lampe.y - sol) },
        ...{ vis: mesh.visible, dessinee: masque(nappe) >= 0, op: SPILL_OP },
        masque_pct: Math.round((100 * sous) / faces),
        taille: `${large.toFixed(1)}x${(SPILL_LEN - SPILL_OUT).toFixed(1)}`,
      };
    });
}

/** Tunes the light of windows; what isn't given stays. */
function fenetres(o: Partial<typeof reglagesFenetres>): typeof reglagesFenetres {
  regle(reglagesFenetres, o);
  if (Object.values(o).some((v) => v !== undefined)) lumieresPerimees();
  return reglagesFenetres;
}

type Doses<T extends string> = Partial<Record<T, number>>;

/** Glows around windows: sizes as shares of the pane's, a wide one and its core. */
function halos(o: Doses<'taille' | 'intensite' | 'coeur' | 'intensiteCoeur' | 'decalage'> = {}) {
  const r = fenetres({
    WIN_HALO_SIZE: o.taille,
    WIN_HALO_OP: o.intensite,
    WIN_CORE_SIZE: o.coeur,
    WIN_CORE_OP: o.intensiteCoeur,
    WIN_OFFSET: o.decalage,
  });
  const vitres = flaquesProches('aVitre');
  return {
    halos: 2 * vitres.length,
    ...{ taille: r.WIN_HALO_SIZE, intensite: r.WIN_HALO_OP, decalage: r.WIN_OFFSET },
    ...{ coeur: r.WIN_CORE_SIZE, intensite_coeur: r.WIN_CORE_OP },
    exemples: vitres.slice(0, 3).map(({ mesh, debut }) => {
      const { aVitre, aCadre } = mesh.geometry.attributes;
      const vitre = 2 * Math.max(aVitre.getW(debut), aCadre.getZ(debut));
      return {
        vitre_m: arrondi(vitre),
        aura_m: arrondi(vitre * r.WIN_HALO_SIZE),
        coeur_m: arrondi(vitre * r.WIN_CORE_SIZE),
      };
    }),
    batiments_poses: editObjects.filter(({ type }) => estEclaire(type)).length,
  };
}

/**
 * Light of windows on the snow: its strength, how far it reaches, its colour ("#ffd08a"), how many panes
 * wide it is, and how far before the wall it begins. What is null stays.
 */
function spill(
  force?: number | null,
  portee?: number | null,
  couleur?: string | number | null,
  large?: number | null,
  recul?: number | null,
) {
  const r = fenetres({
    SPILL_OP: force ?? undefined,
    SPILL_LEN: portee ?? undefined,
    SPILL_COL: couleur == null ? undefined : new Color(couleur).getHex(),
    SPILL_WIDE: large ?? undefined,
    SPILL_OUT: recul ?? undefined,
  });
  return {
    ...{ flaques: nappes('aVitre').length, portee_m: r.SPILL_LEN, largeur: r.SPILL_WIDE },
    ...{ recul_m: r.SPILL_OUT, intensite: r.SPILL_OP },
    couleur: `#${new Color(r.SPILL_COL).getHexString()}`,
    exemples: pools(3),
    curseurs: 'panneau 🎨 (auteur) — 🔆 Flaques des fenêtres',
  };
}

/**
 * How many windows draw their bars on the snow; the others give soft light alone. False draws none; a
 * record tunes the room's lamp and how strong both lights are.
 */
function fenetreDessin(v?: boolean | Partial<typeof FENETRE_DESSIN>) {
  regle(FENETRE_DESSIN, v);
  const { ENABLE_FENETRE_DESSIN } = fenetres(
    typeof v === 'boolean' ? { ENABLE_FENETRE_DESSIN: v } : {},
  );
  if (v !== undefined) lumieresPerimees();
  const toutes = nappes('aVitre');
  const dessinees = ENABLE_FENETRE_DESSIN ? toutes.filter((n) => masque(n) >= 0).length : 0;
  const masques = masquesReleve();
  const pourquoi = !ENABLE_FENETRE_DESSIN
    ? 'éteint'
    : masques.vitres_masquees === masques.places
      ? 'plus de place pour leur masque'
      : 'leur verre se lit mal';
  return {
    ...{ drapeau: ENABLE_FENETRE_DESSIN, flaques_dessinees: dessinees },
    ...{ flaques_douces: toutes.length - dessinees, ...masques },
    reglages: { ...FENETRE_DESSIN },
    ...(dessinees < toutes.length && { douces_parce_que: pourquoi }),
    ...(Object.hasOwn(Object(v), 'CADRE_M') && {
      note: 'CADRE_M ne vaut que pour les modèles de maison lus ensuite',
    }),
  };
}

const SOMMET_M = 125;

function lampadaires() {
  const poses = editObjects.filter(({ type }) => estLampadaire(type));
  const sommet = poses.filter(
    ({ u, v }) => Math.hypot(u - 0.5, v - 0.5) * worldMeters <= SOMMET_M,
  ).length;
  return {
    ...{ poses: poses.length, sommet, vallee: poses.length - sommet },
    ...{ modele: LAMPADAIRE_FILE, flaques_posees: nappes('aLampe').length },
    pumptrack: sondePumptrackLum(),
  };
}

/** Null leaves it as it is. */
const NOMBRE = soit(nombre(), nul);

export const commandes = {
  flaques: prend([[oui], [champs({ seuil: nombre(), on: oui })]], flaques),
  flaqueLampe: prend(nombre(0, 1e4, 'le rang d’une lampe'), flaqueLampe),
  halosSol: prend(rien, halosSol),
  pools: prend(entier(0, 1e4, 'un nombre de fenêtres'), pools),
  halos: prend(doses('taille', 'intensite', 'coeur', 'intensiteCoeur', 'decalage'), halos),
  spill: prend(
    [
      NOMBRE,
      NOMBRE,
      soit(texte("une couleur comme '#ffd08a'", /^#[\da-f]{6}$/i), entier(0, 0xffffff), nul),
      NOMBRE,
      NOMBRE,
    ],
    spill,
  ),
  fenetreDessin: prend([[oui], [comme(FENETRE_DESSIN)]], fenetreDessin),
  lampadaires: prend(rien, lampadaires),
} satisfies Commandes;
