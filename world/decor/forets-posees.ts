// Two small forests that one goes back to, each in a square of the map: one of glowing lamps, one of
// firs with fireflies between them. Map and riddles know them by name.
import { Box3, Color, Group, MeshStandardMaterial, Vector3 } from 'three';
import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { etatVue } from '../../etat/etat-vue';
import {
  type Flaque,
  geometrieFlaquesLampadaires,
  LAMPADAIRE_FLAQUE_M,
  materiauFlaqueLampadaire,
  poseLumieres,
} from '../../render/lampes/flaques';
import { halosPoses } from '../../render/lampes/halos';
import { lpxSources } from '../../render/lampes/lumiere-passage';
import { buildObstacleGrid, OBSTACLES } from '../../ride/chocs/obstacles';
import { pourChaqueMesh } from '../../ride/modeles/models';
import { hDessine } from '../../terrain/dessin/sol-dessine';
import { hU } from '../../terrain/hauteurs/elevation';
import { creeTirage } from '../../terrain/hauteurs/noise';
import type { placement } from '../../terrain/objets/decor-semis';
import { solSousPied } from '../../terrain/objets/pose-decor';
import { hautRocher } from '../objets/dessus-rochers';
import { edLoadCustom } from '../objets/modeles-custom';
import { ajouteEssaim } from '../vie/lucioles';
import { buildSapinsInstancies } from './decor-gabarits';
import { poseDecor } from './decor-instancie';
import { placeLibre } from './decor-semis-jeu';

export const reglages = { ENABLE_FORET_LAMPES: true, ENABLE_FORET_LUCIOLES: true };

interface Point {
  u: number;
  v: number;
}

/** Middles of the squares M4 and F12, and half the side of a square. */
const LUMIERES: Point = { u: 0.625, v: 0.175 };
const LUCIOLES: Point = { u: 0.275, v: 0.575 };
const DEMI = 0.025;

/** Metres from one to the next. A swarm keeps off trunks, but stays among them. */
const LAMPES = { n: 53, ecart: 9, hauteur: 1.5, candidats: 12, passage: 0xffe6b0 };
const SAPINS = { n: 260, ecart: 7 };
const ESSAIMS = { n: 26, ecart: 14, arbre: [4.5, 12] };

export interface ZoneNommee extends Point {
  nom: string;
  icone: string;
  /** Radius around u, v that holds all of it, as a share of the map. */
  r: number;
  /** What stands there. */
  pts: Point[];
}

const zones: ZoneNommee[] = [];

/** The named forests that stand. */
export function zonesNommees(): readonly ZoneNommee[] {
  return zones;
}

function plusProche(points: readonly Point[], { u, v }: Point): number {
  return points.reduce(
    (d, p) => Math.min(d, Math.hypot(p.u - u, p.v - v) * worldMeters),
    Number.POSITIVE_INFINITY,
  );
}

/** The nearest named forest, and the metres to the nearest thing in it; null while none stands. */
export function zoneNommeeEn(
  u: number,
  v: number,
): { nom: string; icone: string; d: number } | null {
  let proche: ReturnType<typeof zoneNommeeEn> = null;
  for (const { nom, icone, pts } of zones) {
    const d = plusProche(pts, { u, v });
    if (!proche || d < proche.d) proche = { nom, icone, d };
  }
  return proche;
}

function nomme(nom: string, icone: string, points: readonly Point[]): void {
  const pts = points.map(({ u, v }) => ({ u, v }));
  const u = pts.reduce((s, p) => s + p.u, 0) / pts.length;
  const v = pts.reduce((s, p) => s + p.v, 0) / pts.length;
  const r = Math.max(...pts.map((p) => Math.hypot(p.u - u, p.v - v)));
  zones.push({ nom, icone, u, v, r, pts });
}

type Tirage = () => number;

/** A point of a square where something may stand, `ecart` metres from the others; else null. */
function essaie(tire: Tirage, carre: Point, ecart: number, autres: readonly Point[]): Point | null {
  const u = carre.u + (2 * tire() - 1) * DEMI;
  const v = carre.v + (2 * tire() - 1) * DEMI;
  return placeLibre(u, v) && plusProche(autres, { u, v }) >= ecart ? { u, v } : null;
}

/** Of several places the one with most room: lamps spread evenly, and never in rows. */
function genLampes(): placement[] {
  const tire = creeTirage(20260813);
  const lampes: placement[] = [];
  for (let vides = 0; lampes.length < LAMPES.n && vides < 30; vides++) {
    let choix: placement | null = null;
    let loin = -1;
    for (let k = 0; k < LAMPES.candidats; k++) {
      const p = essaie(tire, LUMIERES, LAMPES.ecart, lampes);
      if (!p) continue;
      const rotY = 2 * Math.PI * tire();
      const d = plusProche(lampes, p);
      if (d > loin) [choix, loin] = [{ ...p, h: LAMPES.hauteur, rotY }, d];
    }
    if (!choix) continue;
    lampes.push(choix);
    vides = -1;
  }
  return lampes;
}

/** Light of a lamp, what it gives to the snow, and its glow in the air. */
const LUEUR = 0xffd9a0;
const NEIGE = new Color(1, 0.62, 0.12);
const HALO = { taille: 5, force: 0.5, couleur: 0xffa848 };

/** Stands the forest of lamps. */
export async function buildForetLampes(): Promise<void> {
  const gabarit = reglages.ENABLE_FORET_LAMPES && (await edLoadCustom('lampe.glb'));
  if (!gabarit) return;
  const lampes = genLampes();
  const modele = gabarit.clone(true);
  const lueur = new MeshStandardMaterial({ name: 'lanterne', color: LUEUR, flatShading: true });
  lueur.emissive.set(LUEUR).multiplyScalar(0.5);
  lueur.toneMapped = false;
  pourChaqueMesh(modele, (mesh) => {
    mesh.material = lueur;
  });
  const options = { sink: 0.03, portee: 1200, sansOmbre: true };
  if (!lampes.length || !poseDecor(() => modele, 1, lampes, false, options)) return;
  const taille = new Box3().setFromObject(modele, true).getSize(new Vector3());
  const rad = (Math.hypot(taille.x, taille.z) / 2) * (LAMPES.hauteur / taille.y);
  const flaques = lampes.map(({ u, v, h }, i): Flaque => {
    OBSTACLES.push({ u, v, rad, h, son: 'maison' });
    const pied = solSousPied(hDessine, u, v, rad, worldMeters);
    const y = Math.max(pied, hautRocher(u, v)) + 0.92 * h;
    const lampe = { x: wX(u), y, z: wZ(v) };
    lpxSources.push({ ...lampe, teinte: LAMPES.passage, force: 1 });
    return { lampe, cle: `foret:${i}` };
  });
  const matiere = materiauFlaqueLampadaire(NEIGE);
  poseLumieres('foret', flaques, geometrieFlaquesLampadaires, matiere, LAMPADAIRE_FLAQUE_M);
  halosPoses(
    'foret',
    flaques.map(({ lampe }) => ({ place: lampe, ...HALO })),
    true,
  );
  buildObstacleGrid();
  nomme('Forêt des lumières', '🏮', lampes);
}

/** Firs of the forest of fireflies, as they are drawn. */
function genSapinsLucioles(): placement[] {
  const tire = creeTirage(20260815);
  const sapins: placement[] = [];
  for (let reste = 40 * SAPINS.n; reste > 0 && sapins.length < SAPINS.n; reste--) {
    const p = essaie(tire, LUCIOLES, SAPINS.ecart, sapins);
    if (p) sapins.push({ ...p, h: 4 + 4 * tire(), rotY: 2 * Math.PI * tire() });
  }
  return sapins;
}

/** Stands the forest of fireflies: first its firs, then the swarms in the room that they leave. */
export function buildForetLucioles(): void {
  if (!reglages.ENABLE_FORET_LUCIOLES) return;
  const sapins = genSapinsLucioles();
  // This moves the firs into packets: swarms must keep off the trees as they stand.
  buildSapinsInstancies(sapins, 'forêt aux lucioles');
  const tire = creeTirage(20260813);
  const essaims: Point[] = [];
  for (let reste = 60 * ESSAIMS.n; reste > 0 && essaims.length < ESSAIMS.n; reste--) {
    const p = essaie(tire, LUCIOLES, ESSAIMS.ecart, essaims);
    const arbre = p ? plusProche(sapins, p) : 0;
    if (p && arbre >= ESSAIMS.arbre[0] && arbre < ESSAIMS.arbre[1]) essaims.push(p);
  }
  if (!essaims.length) return;
  for (const { u, v } of essaims) {
    const pied = new Group();
    pied.name = 'lucioles-foret';
    pied.position.set(wX(u), hU(u, v), wZ(v));
    pied.updateMatrixWorld(true);
    etatVue.scene.add(pied);
    ajouteEssaim(pied, tire);
  }
  nomme('Forêt des lucioles', '🧚', essaims);
}
