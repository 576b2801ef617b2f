// How the stones of avalanches came down in former days: none chases the rider. They roll by the same law
// from blocks that lie in his way, or flow like the snow and hop on it.
import { worldMeters } from '../../commun/coordonnees';
import { hDessine } from '../../terrain/dessin/sol-dessine';
import type { BlocAvalanche } from '../avalanches/avalanche-blocs';
import { rebondBloc } from '../avalanches/avalanche-contact';
import { type CorpsAvalanche, pasBloc } from '../avalanches/avalanche-ecoulement';
import {
  type AllurePierres,
  PIERRES,
  type PierreAvalanche,
  pierresAllure,
} from '../avalanches/avalanche-pierres';
import type { Passage } from '../avalanches/pierre-depassement';
import { creeTerrain, pasPierre, ROULEMENT, terrainPierre } from '../avalanches/pierre-roulante';
import { pierresReforme } from '../avalanches/pierres-dessin';

/** Stones that flow. */
export const COULANTES = {
  MU: 0.31,
  XI: 1050,
  V_MAX: 15,
  REBOND: 0.27,
  ASPERITE: 0.14,
  /** They are thrown at the rider's way, faster than snow can flow. */
  PASSAGE: false,
  PASSAGE_ELAN: 1.45,
  PASSAGE_MU: 0.12,
  PASSAGE_XI: 16_000,
  PASSAGE_V_MAX: 65,
  INERTIE: 0.08,
};

const ROCS = { coupes: 0, creux: 0.17, haut: 1.12, large: 0.06, bas: 0.07, gris: 0 };

const G = 9.81;
/** Speed into the ground in m/s under which a stone doesn't bounce, and at which it stops. */
const V_CHOC = 0.35;
const V_ARRET = 0.12;
/** Height in metres under which it lies on the snow. */
const RAS_M = 0.025;
const V_DEPART = 1.6;

/** The stones that shall cross the rider's way, and after how many seconds. */
const CROISENT = [
  [3, 1.2],
  [6, 2],
] as const;
/** Shortest time in which he is met, since the break and since the stone's start. */
const TEMPS_MIN = 0.65;
const ELAN_MIN = 0.3;
const ECART_M = 6;

/** When each stone that is thrown at him meets his way, and how far to his right. */
const TEMPS = [3.1, 4.3, 5.6, 6.8, 4.9, 7.7, 8.8, 10];
const COTES = [-7, 2, 7, -1, -4, 5, 0, 9];
const PAS_VISEE_S = 1 / 15;

const sol = creeTerrain();

/** Whether somebody came by who can be met. */
const rencontre = (p?: Passage): p is Passage => !!p && p.v > 1;

/** When a block that rolls on meets the rider's way, and how far beside him. */
function croisement(b: BlocAvalanche, p: Passage): { t: number; cote: number } {
  const x = b.x - p.x;
  const z = b.z - p.z;
  const t = (x * p.dx + z * p.dz) / Math.max(1, p.v - b.v * (b.dx * p.dx + b.dz * p.dz));
  const roule = Math.max(0, t - b.delai);
  terrainPierre(hDessine, worldMeters, b.x, b.z, 1, sol);
  const chute = ((ROULEMENT.G / (1 + ROULEMENT.INERTIE)) * sol.ny * roule * roule) / 2;
  const mx = x + b.dx * b.v * roule + sol.nx * chute;
  const mz = z + b.dz * b.v * roule + sol.nz * chute;
  return { t, cote: mz * p.dx - mx * p.dz };
}

/** Two stones start from the blocks that will come nearest to the rider. */
export function choisisCroisements(
  blocs: readonly BlocAvalanche[],
  sources: number[],
  p: Passage,
): void {
  const possibles = blocs
    .map((b, k) => ({ b, k, ...croisement(b, p) }))
    .filter(({ b, t }) => t >= TEMPS_MIN && t > b.delai + ELAN_MIN);
  const pris: BlocAvalanche[] = [];
  for (const [rang, quand] of CROISENT) {
    let mieux = Number.POSITIVE_INFINITY;
    let choix: (typeof possibles)[number] | null = null;
    for (const c of possibles) {
      const ecart = Math.abs(c.cote) + 3 * Math.abs(c.t - quand);
      if (ecart >= mieux || sources.some((k, r) => k === c.k && r !== rang)) continue;
      if (pris.some((b) => Math.hypot(b.x - c.b.x, b.z - c.b.z) < ECART_M)) continue;
      mieux = ecart;
      choix = c;
    }
    if (!choix) continue;
    sources[rang] = choix.k;
    pris.push(choix.b);
  }
}

/** Throws a stone so that it meets the rider's way. */
export function viseCoulante(b: PierreAvalanche, p: Passage): void {
  const t = TEMPS[b.rang % TEMPS.length];
  const cote = COTES[b.rang % COTES.length];
  const duree = Math.max(1, t - b.delai);
  const loin = p.v * COULANTES.PASSAGE_ELAN * t;
  const x = p.x + p.dx * loin - p.dz * cote;
  const z = p.z + p.dz * loin + p.dx * cote;
  b.mu = COULANTES.PASSAGE_MU;
  b.xi = COULANTES.PASSAGE_XI;
  b.vMax = COULANTES.PASSAGE_V_MAX;
  b.inertie = COULANTES.INERTIE;
  b.directionnelle = true;
  b.lat = 0;
  let vx = (x - b.x) / duree;
  let vz = (z - b.z) / duree;
  for (let essai = 0; ; essai++) {
    const v = Math.hypot(vx, vz);
    b.v = Math.min(b.vMax, v);
    if (v > 0) {
      b.dx = vx / v;
      b.dz = vz / v;
    }
    if (essai === 2) return;
    const copie: CorpsAvalanche = { ...b };
    for (let reste = duree; reste > 1e-9; reste -= PAS_VISEE_S) {
      pasBloc(hDessine, worldMeters, copie, Math.min(reste, PAS_VISEE_S));
    }
    vx += (x - copie.x) / duree;
    vz += (z - copie.z) / duree;
  }
}

function coule(b: PierreAvalanche, dt: number): boolean {
  pasBloc(hDessine, worldMeters, b, dt);
  const choc = rebondBloc(b, dt, G, COULANTES.REBOND, COULANTES.ASPERITE, V_CHOC);
  b.vx = b.dx * b.v;
  b.vz = b.dz * b.v;
  const tour = b.v / Math.max(0.2, 0.44 * b.taille);
  b.wx = b.dz * tour;
  b.wy = 0;
  b.wz = -b.dx * tour;
  b.repos = b.v < V_ARRET && b.t > 1 && b.hb < RAS_M;
  return choc;
}

const allure: AllurePierres = {
  choisit(blocs, sources, passage) {
    if (PIERRES.PHYSIQUE && !PIERRES.DEPASSEMENT && rencontre(passage)) {
      choisisCroisements(blocs, sources, passage);
    }
  },
  lance(neuves, sources, passage) {
    if (PIERRES.PHYSIQUE) return;
    for (const [k, b] of neuves.entries()) {
      b.v = Math.max(V_DEPART, b.v);
      b.lat = sources[k].lat;
      b.delai += 0.35 + 0.16 * (b.rang % 3);
      b.mu = COULANTES.MU;
      b.xi = COULANTES.XI;
      b.vMax = COULANTES.V_MAX;
      if (COULANTES.PASSAGE && rencontre(passage)) viseCoulante(b, passage);
    }
  },
  pas: (b, dt) => (PIERRES.PHYSIQUE ? pasPierre(hDessine, worldMeters, b, dt) : coule(b, dt)),
};

/** Stones come down as the switches of `PIERRES` say. */
export function pierresAnciennes(): void {
  if (!PIERRES.BALLES) pierresReforme(ROCS);
  if (!(PIERRES.PHYSIQUE && PIERRES.DEPASSEMENT)) pierresAllure(allure);
}
