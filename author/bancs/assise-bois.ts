// Do logs, dead trees and lamps touch the snow that one sees?
import { Group, Mesh } from 'three';
import { enCarte, wX, wZ } from '../../commun/coordonnees';
import { editObjects } from '../../etat/etat-objets';
import { sommetsModele } from '../../ride/appuis/axe-modele';
import type { LogRecord } from '../../ride/chocs/formes-chocs';
import { peuples } from '../../world/decor/decor-paliers';
import { hautDecor } from '../../world/objets/dessus-rochers';
import { ou } from '../probes/world/lieux';
import { coche } from './collisions';
import { touche } from './rails';

/** What stands higher than this above the snow floats. */
const SEUIL_M = 0.15;
/** Corners this near to the lowest one are the foot. */
const PIED_M = 0.1;
/** Points along a log, as shares of half its length: its ends are cut at a slant. */
const LE_LONG = [-0.75, -0.5, -0.25, 0, 0.25, 0.5, 0.75];

/** Place on the map, and metres of air under it where there are most. */
interface Assise {
  u: number;
  v: number;
  air: number;
}

const sol = (x: number, z: number): number => hautDecor(enCarte(x), enCarte(z));

/** Most air under the foot of a model, from its corners in the world. */
function airSous(points: readonly number[]): number {
  let bas = Number.POSITIVE_INFINITY;
  for (let i = 1; i < points.length; i += 3) bas = Math.min(bas, points[i]);
  let air = Number.NEGATIVE_INFINITY;
  for (let i = 0; i < points.length; i += 3) {
    const [x, y, z] = [points[i], points[i + 1], points[i + 2]];
    if (y <= bas + PIED_M) air = Math.max(air, y - sol(x, z));
  }
  return air;
}

function airSousTronc({ rec: { root }, u, v, ca, sa, L }: LogRecord): number {
  root.updateWorldMatrix(true, true);
  const airs = LE_LONG.map((f) => {
    const [x, z] = [wX(u) + (ca * f * L) / 2, wZ(v) + (sa * f * L) / 2];
    const neige = sol(x, z);
    return (touche(root, x, neige - 30, z, 1) ?? Number.NEGATIVE_INFINITY) - neige;
  });
  return Math.max(...airs);
}

/** Placed objects of these types, and seeded copies that wear this material. */
function debout(type: RegExp, matiere: string): Assise[] {
  const poses = editObjects
    .filter((rec) => type.test(rec.type))
    .map(({ root, u, v }) => {
      root.updateWorldMatrix(true, true);
      return { u, v, air: airSous(sommetsModele(root)) };
    });
  const semes = peuples.flatMap(({ aspect, cases }) => {
    if (!aspect.modeles.flat().some(({ mat }) => mat.name === matiere)) return [];
    const modeles = aspect.modeles.map((pieces) =>
      new Group().add(...pieces.map(({ geo, mat }) => new Mesh(geo, mat))),
    );
    return [...cases.values()].flatMap(({ mesh, sortes }) =>
      sortes.map((sorte, i) => {
        const modele = modeles[sorte];
        for (const { matrixWorld } of modele.children) mesh.getMatrixAt(i, matrixWorld);
        const { elements: e } = modele.children[0].matrixWorld;
        return { u: enCarte(e[12]), v: enCarte(e[14]), air: airSous(sommetsModele(modele)) };
      }),
    );
  });
  return [...poses, ...semes];
}

function famille(liste: readonly Assise[]) {
  const cm = (m: number): number => Math.round(100 * m);
  const flottent = liste.filter(({ air }) => air > SEUIL_M);
  return {
    n: liste.length,
    flottent: flottent.length,
    pire_cm: liste.length ? cm(Math.max(...liste.map(({ air }) => air))) : null,
    ou: flottent
      .slice(0, 8)
      .map(
        ({ u, v, air }) =>
          `${ou(u, v)} (${Math.round(wX(u))}, ${Math.round(wZ(v))}) +${cm(air)} cm`,
      ),
  };
}

/** A measure that works sees a log that was lifted by a metre. */
function temoin(tronc: LogRecord): boolean {
  const { position } = tronc.rec.root;
  const { y } = position;
  const avant = airSousTronc(tronc);
  position.y = y + 1;
  const apres = airSousTronc(tronc);
  position.y = y;
  tronc.rec.root.updateWorldMatrix(true, true);
  return apres - avant > 0.9;
}

export function assiseBois(troncs: readonly LogRecord[]) {
  if (!troncs.length) return { pret: false, raison: 'aucun rondin chargé' };
  const r = {
    ...{ pret: true, seuil_cm: 100 * SEUIL_M, temoin_detecte: temoin(troncs[0]) },
    rondins: famille(troncs.map((T) => ({ u: T.u, v: T.v, air: airSousTronc(T) }))),
    arbres_morts: famille(debout(/DeadTree/, 'ecorce')),
    lampes: famille(debout(/lamp/i, 'lanterne')),
  };
  const { rondins, arbres_morts, lampes } = r;
  const flottent = rondins.flottent + arbres_morts.flottent + lampes.flottent;
  console.log(
    `🪵 ${rondins.n} rondins · ${arbres_morts.n} arbres morts · ${lampes.n} lampes · ${flottent} en l'air ${coche(flottent === 0)}${r.temoin_detecte ? '' : ' · ⛔ TÉMOIN EN ÉCHEC, ne pas croire ce chiffre'}`,
  );
  return r;
}
