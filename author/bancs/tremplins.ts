// Kickers and the pumptrack: is what the sled rides on what one sees, and where does it throw?
import { type Mesh, type MeshStandardMaterial, Raycaster, type Vector2, Vector3 } from 'three';
import { arrondi } from '../../commun/calcul';
import { enCarte, worldMeters, wX, wZ } from '../../commun/coordonnees';
import { drapeaux } from '../../commun/drapeaux';
import { etatLuge, VITESSE_MS } from '../../etat/etat-luge';
import { type CarteHauteurs, editObjects, type recObjet } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { axeLongMonde, sommetsModele } from '../../ride/appuis/axe-modele';
import { solKickU } from '../../ride/appuis/sol-jouable';
import { solSurSurfaces } from '../../ride/appuis/surfaces-portantes';
import { indexeAppuis, kickList } from '../../ride/appuis/tremplins-poses';
import { materiauxDe, pourChaqueMesh } from '../../ride/modeles/models';
import { VGRAV } from '../../ride/vol/vol';
import { hDessine, hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { estBossePumptrack, PT_LONG, pumptrackPoint } from '../../terrain/formes/pumptrack';
import {
  carteTremplin,
  estTremplin,
  hauteurSurCarte,
  PONT_PENTE_MAX,
} from '../../terrain/objets/tremplin';
import { edDeleteRec, spawnEditorObject } from '../../world/objets/objets-poses';
import { step } from '../commandes/commandes-luge';
import { type Commandes, nombre, oui, prend } from '../prend';
import { nomCourt, ou, parCle } from '../probes/world/lieux';
import { essaie, lance } from './essai';

const rayon = new Raycaster();
const BAS = new Vector3(0, -1, 0);

/** How a surface compares with its kicker as drawn, and with the ground around it. */
function compare(K: CarteHauteurs, { root }: recObjet) {
  let [releve, points, maillage] = [0, 0, 0];
  for (let j = 0; j < K.nz; j++) {
    for (let i = 0; i < K.nx; i++) {
      const [x, z] = [K.x0 + i * K.pas, K.z0 + j * K.pasZ];
      const sol = hDessineXZ(x, z);
      releve = Math.max(releve, solSurSurfaces([K], x, z, sol) - sol);
      if (i % 7 || j % 7) continue;
      const y = hauteurSurCarte(K, x, z);
      if (!Number.isFinite(y)) continue;
      rayon.set(new Vector3(x, K.hMax + 5, z), BAS);
      const [touche] = rayon.intersectObject(root, true);
      if (!touche?.face) continue;
      // Flanks carry nobody.
      const n = touche.face.normal.transformDirection(touche.object.matrixWorld);
      if (Math.hypot(n.x, n.z) > PONT_PENTE_MAX * n.y) continue;
      points++;
      maillage = Math.max(maillage, Math.abs(touche.point.y - y));
    }
  }
  const d = 3 * Math.sqrt(K.r2);
  const sol = hDessineXZ(K.cx + d, K.cz + d);
  const hors = Math.abs(solSurSurfaces([K], K.cx + d, K.cz + d, sol) - sol);
  return { releve, points, maillage, hors };
}

/** Metres by which each end of a kicker floats: the corner that is nearest to the snow counts. */
function bouts({ root }: recObjet): [a: number, b: number] {
  const axe = axeLongMonde(root);
  const pres: [number, number] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
  if (!axe) return pres;
  const points = sommetsModele(root, 600);
  for (let i = 0; i < points.length; i += 3) {
    const [x, y, z] = points.slice(i, i + 3);
    const l = (x - axe.x) * axe.hx + (z - axe.z) * axe.hz;
    if (Math.abs(l) < 0.375 * axe.long) continue;
    const bout = l > 0 ? 0 : 1;
    pres[bout] = Math.min(pres[bout], y - hDessineXZ(x, z));
  }
  return pres;
}

/** Speed in km/h at which a kicker must throw the sled, metres of run-up, and the shortest flight. */
const ELAN_KMH = 60;
const ELAN_M = 8;
const VOL_M = 10;

interface Tremplin extends CarteHauteurs {
  rec: recObjet;
}

/** Bumps of the pumptrack are there to be pumped; all else throws the sled. */
const estLanceur = (K: CarteHauteurs): K is Tremplin => !!K.rec && !estBossePumptrack(K.rec.type);

/** Placed kickers and ramps. */
export const tremplins = (): Tremplin[] => kickList.filter(estLanceur);

/** Sets a trial's sled off toward the front of a kicker. */
export function lanceSur({ cx: x, cz: z, r2, rec: { rotY } }: Tremplin, kmh: number): void {
  const [dx, dz, recul] = [Math.sin(rotY), Math.cos(rotY), Math.sqrt(r2) + ELAN_M];
  lance(enCarte(x - dx * recul), enCarte(z - dz * recul), rotY, kmh / 3.6 / VITESSE_MS);
}

/** Length in metres of the flight that a kicker gives a sled which rides up its front. */
function vol(K: Tremplin): number {
  return essaie(() => {
    lanceSur(K, ELAN_KMH);
    let depart: { rx: number; rz: number } | null = null;
    for (let i = 0; i < 300; i++) {
      step();
      const { rx, rz, airborne } = etatLuge;
      if (airborne) depart ??= { rx, rz };
      else if (depart) return worldMeters * Math.hypot(rx - depart.rx, rz - depart.rz);
    }
    return 0;
  });
}

/** A kicker 100 m ahead of the rider, for the time of a trial. */
function poseEssai(): recObjet | null {
  const { rx, rz, ryaw } = etatLuge;
  const d = 100 / worldMeters;
  const [u, v] = [rx + Math.sin(ryaw) * d, rz + Math.cos(ryaw) * d];
  try {
    const rec = spawnEditorObject({ t: 'glb:Kicker.glb', u, v, r: ryaw });
    console.log(
      rec
        ? '🛫 module d’essai posé à 100 m devant le lugeur (il sera retiré à la fin)'
        : '🛫 pose d’essai impossible : le modèle Kicker.glb n’est pas préchargé (aucun n’est posé dans le village)',
    );
    return rec;
  } catch (e) {
    console.log(`🛫 pose d’essai impossible : ${(e as Error).message}`);
    return null;
  }
}

/** Highest gap under an end, and between surface and picture, in metres. */
const BOUT_M = 0.2;
const MAILLAGE_M = 0.3;

function controle() {
  const poses = editObjects.filter(({ type }) => estTremplin(type));
  const refus = poses.filter((rec) => !kickList.some((K) => K.rec === rec));
  const modules = kickList.flatMap((K, i) => {
    if (!K.rec) return [];
    const { u, v, type } = K.rec;
    const [a, b] = bouts(K.rec).map((m) => Math.round(100 * m));
    const place = { ou: ou(u, v), x: Math.round(wX(u)), z: Math.round(wZ(v)) };
    const mesure = compare(K, K.rec);
    const ligne = {
      ...{ module: i + 1, type: nomCourt(type), ...place, bout_A_cm: a, bout_B_cm: b },
      releve_m: arrondi(mesure.releve, 2),
      vol_m: estLanceur(K) ? arrondi(vol(K), 1) : null,
    };
    return [{ ligne, K, haut: Math.max(a, b), ...mesure }];
  });
  modules.sort((a, b) => b.haut - a.haut);
  const [{ ligne: pire, haut }] = modules;
  const hors = Math.max(...modules.map((m) => m.hors));
  const maillage = Math.max(...modules.map((m) => m.maillage));
  const points = modules.reduce((n, m) => n + m.points, 0);
  const deborde = modules.find((m) => m.hors >= 1e-9);
  const ou_pire = `module ${pire.module} (${pire.type})`;
  const pose = drapeaux.ENABLE_KICKER_CORDE ? 'corde' : 'pose à plat';
  const mous = modules.filter(({ ligne }) => ligne.vol_m !== null && ligne.vol_m < VOL_M);
  const sansElan = mous.map(({ ligne }) => `module ${ligne.module} (${ligne.ou})`).join(', ');
  console.log(
    [
      ...modules.map(
        ({ ligne, releve, K }) =>
          `module ${ligne.module} : relève la luge de ${releve.toFixed(2)} m au plus haut · carte ${K.nx}×${K.nz} (${K.pas.toFixed(2)} m par case, ${K.plein} cases portantes)`,
      ),
      `🛷 à ${ELAN_KMH} km/h : ${mous.length ? `⛔ ne lance personne : ${sansElan}` : '✅ tous les tremplins lancent la luge'}`,
      `🛫 bouts au-dessus du sol : pire ${haut} cm — ${ou_pire}  ${haut < 100 * BOUT_M ? '✅ sous 20 cm partout' : '⛔ un bout lévite'}  (${pose})`,
      `🧪 témoin hors emprise : écart ${hors.toFixed(4)} m ${deborde ? `⛔ module ${deborde.ligne.module} déborde` : '✅ le terrain n’est pas touché'}`,
      `🔬 carte vs maillage (${points} points, lancer de rayon) : écart max ${(100 * maillage).toFixed(1)} cm ${maillage < MAILLAGE_M ? '✅ on roule sur ce qu’on voit' : '⛔ la carte ne décrit pas le maillage'}`,
    ].join('\n   '),
  );
  return {
    ...{ n: modules.length, horsEmprise: arrondi(hors, 6), carteVsMaillage: arrondi(maillage, 4) },
    ...{ corde: drapeaux.ENABLE_KICKER_CORDE, pire_bout_cm: haut, ou_pire },
    bouts: modules.map(({ ligne }) => ligne),
    ...{ recs: editObjects.length, vus: poses.length, refuses: refus.length },
    pourquoi: refus.slice(0, 6).map(({ type }) => `${nomCourt(type)} : carte vide`),
  };
}

/** Do kickers carry the sled where one sees them, and nowhere else? `true` tries one more out. */
export function kicker(essai = false) {
  const rec = essai ? poseEssai() : null;
  const carte = rec && carteTremplin(rec.root);
  try {
    if (carte) {
      kickList.push({ ...carte, rec });
      indexeAppuis();
    }
    if (kickList.length) return controle();
    console.log('🛫 aucun tremplin posé — relance avec __M.kicker(true) pour en poser un d’essai');
    return { n: 0 };
  } finally {
    if (rec) edDeleteRec(rec);
    if (carte) {
      kickList.pop();
      indexeAppuis();
    }
  }
}

// ---- the pumptrack ----

/** Ground that carries the sled `t` metres from the start of the pumptrack. */
function solPumptrack(t: number): { nu: number; porte: number } {
  const { x, z } = pumptrackPoint(t);
  const [u, v] = [enCarte(x), enCarte(z)];
  const nu = hDessine(u, v);
  return { nu, porte: solKickU(u, v, nu, Number.POSITIVE_INFINITY) };
}

interface Matiere {
  mat: MeshStandardMaterial;
  /** The mesh that wears it is drawn. */
  vu: boolean;
}

/** What each piece of the bumps is drawn with. */
function matieresBosses(): Matiere[] {
  const vus: Matiere[] = [];
  const compte = (mesh: Mesh): void => {
    let vu = mesh.visible;
    mesh.traverseAncestors((o) => {
      vu &&= o.visible;
    });
    for (const mat of materiauxDe(mesh)) vus.push({ mat: mat as MeshStandardMaterial, vu });
  };
  for (const { type, root } of editObjects)
    if (estBossePumptrack(type)) pourChaqueMesh(root, compte);
  // The snow of all ramps is one mesh.
  const neige = etatVue.scene.getObjectByName('neige-tremplins');
  if (neige) compte(neige as Mesh);
  return vus;
}

function matieres(vus: readonly Matiere[]) {
  return [...parCle(vus, ({ mat }) => mat.name).values()].map((siens) => {
    const [{ mat }] = siens;
    const dessines = siens.filter(({ vu }) => vu).length;
    return {
      ...{ nom: mat.name || '(sans nom)', damee: !!mat.userData.pistes },
      ...{ couleur: `#${mat.color?.getHexString()}`, rugosite: mat.roughness },
      ...{ dessines, masques: siens.length - dessines },
    };
  });
}

interface Programme {
  uniforms?: Record<string, { value: unknown }>;
  currentProgram?: { getUniforms(): { map: Record<string, unknown> } };
}

/** The groomed look as the card really draws it on the bumps. */
function velours(vus: readonly Matiere[]) {
  const { properties } = etatVue.renderer ?? {};
  const programmes = vus.map(({ mat }) => properties?.get(mat) as Programme | undefined);
  const trouve = programmes.find((p) => p?.currentProgram && p.uniforms?.uPisOn);
  if (!trouve) return { compilee: false };
  const u = trouve.uniforms!;
  const lus = trouve.currentProgram!.getUniforms().map;
  const { x, y, z } = u.uPisVel.value as Vector3;
  const { x: debut, y: fin } = u.uPisFar.value as Vector2;
  return {
    compilee: true,
    // What no line of the shader reads has not found its place in it.
    ancres: { velours: 'uPisVel' in lus, grain: 'uPisGrain' in lus, rugosite: 'uPisRgh' in lus },
    ...{ on: !!u.uPisOn.value, velours: x, tuile_m: y, aplat: z, portee_m: [debut, fin] },
    ...{ carte: !!u.uPisMap.value, normales: !!u.uPisNrm.value },
  };
}

/** Centimetres of snow over the end of each bump that lies less deep: one that floats is a step. */
const enfoncements = (): number[] =>
  editObjects
    .filter(({ type }) => estBossePumptrack(type))
    .map((rec) => Math.round(-100 * Math.max(...bouts(rec))));

/** Speed in m/s at which a break of slope is judged. */
const REPERE_MS = 110 / 3.6;

/** Where does the pumptrack break under the sled? With `t0` and `t1`, its profile between them. */
export function pumptrack(p = 0.5, t0?: number, t1?: number) {
  const pas = Math.max(0.25, p || 0.5);
  if (t0 !== undefined && t1 !== undefined) {
    const profil = Array.from({ length: Math.floor((t1 - t0) / pas) + 1 }, (_, i) => {
      const { nu, porte } = solPumptrack(t0 + i * pas);
      return { t: arrondi(t0 + i * pas, 2), sol: arrondi(nu, 3), avec_modules: arrondi(porte, 3) };
    });
    console.log(`🛹 profil de ${t0} à ${t1} m`);
    console.table(profil);
    return profil;
  }
  const n = Math.round(PT_LONG / pas);
  let avant = solPumptrack(-pas).porte;
  let pente = (avant - solPumptrack(-2 * pas).porte) / pas;
  const cassure = { m: 0, t: 0 };
  const marche = { m: 0, t: 0 };
  for (let i = 0; i <= n; i++) {
    const t = i * pas;
    const { porte } = solPumptrack(t);
    const ici = (porte - avant) / pas;
    const c = Math.abs(ici - pente) / pas;
    const m = Math.abs(porte - avant) - Math.abs(pente * pas);
    if (c > cassure.m) Object.assign(cassure, { m: c, t });
    if (m > marche.m) Object.assign(marche, { m, t });
    avant = porte;
    pente = ici;
  }
  const vus = matieresBosses();
  const mesure = {
    ...{ pas_m: pas, points: n + 1, pire_cassure_cm_par_m: arrondi(100 * cassure.m, 1) },
    ...{ a_m_du_depart: Math.round(cassure.t), pire_marche_cm: arrondi(100 * marche.m, 1) },
    ...{ marche_a_m: Math.round(marche.t), modules_portants: kickList.length },
    enfoncements_cm: enfoncements(),
  };
  const decolle = arrondi((100 * VGRAV * 3600) / REPERE_MS ** 2, 1);
  console.log(
    `🛹 la marche du pumptrack — sur le sol que la luge LIT (terrain + modules), tous les ${pas} m`,
    mesure,
    `\n⚖️ repère : à 110 km/h il faut environ ${decolle} cm/m de cassure pour décoller.`,
  );
  return { ...mesure, matieres: matieres(vus), velours: velours(vus) };
}

export const commandes = {
  kicker: prend(oui, kicker),
  pumptrack: prend(
    [nombre(0, 100, 'un pas en mètres'), nombre(-200, 2000, 't0'), nombre(-200, 2000, 't1')],
    pumptrack,
  ),
} satisfies Commandes;
