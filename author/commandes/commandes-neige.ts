// Console commands for snow, decor and the ground under it. Without an answer each only tells how things
// stand.
import { arrondi } from '../../commun/calcul';
import { enCarte, worldMeters } from '../../commun/coordonnees';
import { drapeaux } from '../../commun/drapeaux';
import { regle } from '../../commun/regle';
import { type EntreeModele, modelePanacheRegle } from '../../effects/gerbe/panache-modele';
import { etatLuge } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { rebuildTerrain } from '../../terrain/dessin/geometrie-terrain';
import { hDessine } from '../../terrain/dessin/sol-dessine';
import { fnBossesAt, setFnBosses } from '../../terrain/formes/relief-fin';
import { hU } from '../../terrain/hauteurs/elevation';
import { housePads } from '../../terrain/hauteurs/sculptures';
import { solCuit, solMetres, solPose } from '../../terrain/hauteurs/sol';
import type { Piece } from '../../world/decor/decor-formes';
import { reglages as paliers, peuples } from '../../world/decor/decor-paliers';
import { decorRegroupeBascule } from '../../world/decor/decor-regroupe';
import { sapinsParRole, setSapins } from '../../world/decor/sapins-registre';
import { avalanchePierres } from '../../world/hors-jeu/avalanche-releve';
import { sondeDameuses } from '../../world/hors-jeu/dameuse-releve';
import { pistesLisibles } from '../../world/pistes/pistes-lisibles';
import { pentePlateAt, ROCK_S0 } from '../../world/roche/roche';
import { dit, moyenne } from '../bancs/mesures';
import {
  type Commandes,
  comme,
  DOSE,
  nombre,
  oui,
  prend,
  requis,
  rien,
  tout,
  U,
  V,
} from '../prend';
import { trianglesDe } from '../probes/render/parcours';
import { ou } from '../probes/world/lieux';

/** The baked ground, which holds undulations, and the same without them. */
let sols: { bosse: Float32Array; plat: Float32Array } | null = null;

function solAvecButtes(on: boolean): void {
  const cuit = solCuit();
  if (!cuit) return;
  const { d, n, fiche } = cuit;
  if (!sols) {
    // Switched off they would measure nothing.
    setFnBosses(true);
    const places = Array.from({ length: n }, (_, i) =>
      enCarte(solMetres((2 * i) / (n - 1) - 1, fiche)),
    );
    const butte = (k: number) => fnBossesAt(places[k % n], places[Math.floor(k / n)], worldMeters);
    sols = { bosse: d, plat: d.map((h, k) => h - butte(k)) };
  }
  solPose(on ? sols.bosse : sols.plat, n, fiche);
}

/** Undulations at the foot of the slopes: 0 flattens them. What stands there keeps its height. */
function fnb(n?: number): string {
  if (n === undefined) return 'usage : __M.fnb(0) éteint · __M.fnb(240) · __M.fnb(600)';
  const buttes = Math.floor(n);
  try {
    solAvecButtes(buttes > 0);
    setFnBosses(buttes > 0);
    rebuildTerrain();
  } catch (e) {
    console.warn('[fnb] reconstruction', e);
    return `⛔ buttes = ${buttes} — terrain non refait : ${(e as Error).message}`;
  }
  return `⛰️ buttes = ${buttes} — terrain refait`;
}

/** Placed objects drawn in lots, or one by one. */
function lotBascule(on: unknown): string {
  decorRegroupeBascule(!!on);
  return `regroupement ${on ? 'ALLUMÉ' : 'ÉTEINT'}`;
}

/** Only `false` hides them. */
function sapins(v?: unknown) {
  const on = v !== false;
  const masques = setSapins(on);
  console.log(on ? '🌲 sapins rendus' : `🌲 ${masques} objet(s) d’arbre masqués`, sapinsParRole());
  return { sapins_visibles: on, masques };
}

/** Where the groomers are, how they sit and how they sound. */
function dameuses(): void {
  if (drapeaux.ENABLE_DAMEUSES) sondeDameuses();
  else console.log('[dameuse] éteint (ENABLE_DAMEUSES=false)');
}

/** Level ground under houses, from the summit down. */
function pads() {
  return housePads
    .map(({ wx, wz, rp }) => {
      const [u, v] = [enCarte(wx), enCarte(wz)];
      return {
        rep: ou(u, v),
        r: arrondi(2 * Math.hypot(u - 0.5, v - 0.5), 3),
        rayon_m: arrondi(rp, 1),
        u: arrondi(u, 4),
        v: arrondi(v, 4),
      };
    })
    .sort((a, b) => a.r - b.r);
}

/** Heights of the relief and of the drawn snow, in metres; the sled's own place if none is given. */
function solEn(u = etatLuge.rx, v = etatLuge.rz) {
  return { calcule: arrondi(hU(u, v), 3), dessine: arrondi(hDessine(u, v), 3) };
}

const TRANCHE_DEG = 10;

/** How steep the drawn snow is, by its vertices, and whether the relief has as much for rock to show. */
function pentes() {
  const geo = etatVue.terrainMesh?.geometry;
  if (!geo) return 'pas encore de terrain';
  const [places, normales] = [geo.getAttribute('position'), geo.getAttribute('normal')];
  const tranches = new Array<number>(90 / TRANCHE_DEG).fill(0);
  const degres = (cos: number): number => (Math.acos(Math.min(1, cos)) * 180) / Math.PI;
  let [n, max, dessinee, calculee] = [0, 0, 0, 0];
  for (let i = 0; i < places.count; i++) {
    const [x, z] = [places.getX(i), places.getZ(i)];
    if (Math.max(Math.abs(x), Math.abs(z)) > worldMeters / 2) continue;
    const pente = degres(normales.getY(i));
    tranches[Math.min(tranches.length - 1, Math.floor(pente / TRANCHE_DEG))]++;
    max = Math.max(max, pente);
    n++;
    if (pente > ROCK_S0) dessinee++;
    if (degres(pentePlateAt(hU, enCarte(x), enCarte(z), worldMeters)) > ROCK_S0) calculee++;
  }
  const part = (combien: number): string => `${arrondi((100 * combien) / n, 1)} %`;
  const parts = tranches.map((t, i) => ({
    pente: `${i * TRANCHE_DEG} à ${(i + 1) * TRANCHE_DEG}°`,
    part: part(t),
  }));
  console.table(parts);
  const roche = { des_deg: ROCK_S0, dessinee: part(dessinee), calculee: part(calculee) };
  return { sommets: n, max_deg: arrondi(max, 1), parts, roche };
}

const trianglesEnTout = (pieces: readonly Piece[]): number =>
  pieces.reduce((n, { geo }) => n + trianglesDe(geo), 0);

/** How far whole models, simple forms and pictures of the decor are drawn, and what that spares. */
function lodLointain(o?: object) {
  const groupes = peuples.map(({ aspect, cases, entiers }) => {
    const { modeles, portee, simple } = aspect;
    const copies = [...cases.values()].reduce((n, { sortes }) => n + sortes.length, 0);
    const triangles_proches = Math.round(moyenne(modeles.map(trianglesEnTout)));
    const triangles_lointains = simple ? trianglesEnTout([simple]) : 0;
    return {
      ...{ nom: modeles[0][0].mat.name, copies, portee_m: portee },
      entiers: entiers.reduce((n, [mesh]) => n + mesh.count, 0),
      ...{ triangles_proches, triangles_lointains },
      part_gardee: arrondi(triangles_lointains / Math.max(1, triangles_proches), 3),
    };
  });
  console.table(groupes);
  return { ...regle(paliers, o), groupes };
}

export const commandes = {
  panacheModele: prend(DOSE, (o?: EntreeModele) => dit('[modelé panache]', modelePanacheRegle(o))),
  pistesLisibles: prend(oui, pistesLisibles.regle),
  fnb: prend(nombre(0, 5000, 'un nombre de buttes'), fnb),
  lotBascule: prend(requis(tout), lotBascule),
  sapins: prend(tout, sapins),
  dameuses: prend(rien, dameuses),
  pads: prend(rien, pads),
  solEn: prend([U, V], solEn),
  pentes: prend(rien, pentes),
  lodLointain: prend(comme(paliers), lodLointain),
  pierresAvalanche: prend(rien, avalanchePierres),
} satisfies Commandes;
