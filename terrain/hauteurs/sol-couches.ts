// The live layers over a base height. Game and workshops stack them here, in this one order.

import { falaisesSol } from '../formes/falaises';
import { formesSur } from '../formes/formes-relief';
import { reliefBarresSol } from '../rochers/barres-relief';
import { carriereSol, cirqueSol, creteSol, davorizSol, glacierSol } from '../secteurs/secteurs';
import { reliefPistesSol } from './relief-pistes';
import { reliefPistesCuitAt, reliefPistesCuitHas } from './relief-pistes-cuit';
import { retoucheAt } from './retouche';
import { solAt, solHas } from './sol';

/** Ground without its pistes; `sansSecteur` stops before sectors, rocks and cliffs. */
export function solSansPistes(
  h: number,
  retouche: number,
  u: number,
  v: number,
  metres: number,
  sansSecteur = false,
): number {
  let sol = formesSur(h + retouche, u, v, metres);
  if (sansSecteur) return sol;
  sol = davorizSol(sol, u, v, metres);
  sol = cirqueSol(sol, u, v, metres);
  sol = creteSol(sol, u, v, metres);
  sol = glacierSol(sol, u, v, metres);
  sol = carriereSol(sol, u, v, metres);
  sol = reliefBarresSol(sol, u, v, metres);
  return falaisesSol(sol, u, v, metres);
}

/** Baked ground without its pistes, toward which they are flattened. */
function solNu(u: number, v: number, metres: number): number {
  return solSansPistes(solAt(u, v), retoucheAt(u, v), u, v, metres);
}

/** Ground from the base height h and the painted offset. Pistes only flatten the baked ground. */
export function solCouches(
  h: number,
  retouche: number,
  u: number,
  v: number,
  metres: number,
  sansSecteur = false,
): number {
  const nu = solSansPistes(h, retouche, u, v, metres, sansSecteur);
  if (sansSecteur || !solHas()) return nu;
  if (reliefPistesCuitHas()) return nu + reliefPistesCuitAt(u, v);
  return reliefPistesSol(nu, u, v, metres, solNu);
}

/** Metres by which the pistes change the baked ground: what their image holds. */
export function reliefPistesDeltaAuteur(u: number, v: number, metres: number): number {
  const nu = solNu(u, v, metres);
  return reliefPistesSol(nu, u, v, metres, solNu) - nu;
}
