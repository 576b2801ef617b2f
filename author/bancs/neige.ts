// How the sled meets the snow: what carries it where no snow is drawn, how deep it sinks, how it
// stands on a side slope.
import { Box3 } from 'three';
import { arrondi } from '../../commun/calcul';
import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { REP_M, repereVers } from '../../commun/reperes';
import { reglages as gerbe } from '../../effects/gerbe/gerbe-emission';
import {
  assise,
  chargeCreux,
  enfoncementM,
  etatEnfoncement,
  journalAssise,
} from '../../effects/traces/enfoncement';
import { etatLuge, LUGE_SEAT_HALFW, leanMax, VITESSE_MS } from '../../etat/etat-luge';
import { editObjects } from '../../etat/etat-objets';
import { solKickU } from '../../ride/appuis/sol-jouable';
import { RAILS, railDessus } from '../../ride/figures/rails';
import { SNOW_BITE } from '../../ride/lugeur/assise-luge';
import { reglages as luge } from '../../ride/lugeur/luge-affichee';
import { hDessine } from '../../terrain/dessin/sol-dessine';
import {
  type Commandes,
  champs,
  mot,
  nombre,
  oui,
  prend,
  REPERE,
  requis,
  rien,
  soit,
  U,
  V,
} from '../prend';
import { photo } from './essai';
import { moyenne, tableau } from './mesures';

const RAD = Math.PI / 180;
/** What carries the sled this far above the snow isn't snow. */
const PORTE_M = 0.1;

interface Lieu {
  u: number;
  v: number;
}

const enMetres = ({ u, v }: Lieu) => ({ x: Math.round(wX(u)), z: Math.round(wZ(v)) });

/** Places of a square of the grid where the sled rides above the drawn snow, the highest first. */
function points({ u, v }: Lieu, pas: number): { x: number; z: number; hauteur_m: number }[] {
  const trouves = [];
  for (let dx = -REP_M / 2; dx <= REP_M / 2; dx += pas) {
    for (let dz = -REP_M / 2; dz <= REP_M / 2; dz += pas) {
      const ici = { u: u + dx / worldMeters, v: v + dz / worldMeters };
      const sol = hDessine(ici.u, ici.v);
      const d = solKickU(ici.u, ici.v, sol, Number.POSITIVE_INFINITY) - sol;
      if (d > PORTE_M) trouves.push({ ...enMetres(ici), hauteur_m: arrondi(d) });
    }
  }
  return trouves.sort((a, b) => b.hauteur_m - a.hauteur_m);
}

/**
 * What throws the sled up around a square such as "E16" although no snow rises there: kickers and
 * rocks, rails, placed objects. Keep `pas` fine: a rail is 35 cm wide.
 */
function sousLaNeige(ou?: string | Lieu, pas = 2) {
  const centre = typeof ou === 'object' ? ou : repereVers(ou);
  if (!centre) return 'donne un repère, par exemple __M.sousLaNeige("E16")';
  const pas_m = Math.max(0.5, pas);
  const pres = (o: Lieu, marge = 0): boolean =>
    Math.max(Math.abs(o.u - centre.u), Math.abs(o.v - centre.v)) * worldMeters <= REP_M / 2 + marge;
  const portants = points(centre, pas_m);
  const rails = RAILS.filter((r) => pres(r, 30));
  const poses = editObjects.filter((o) => pres(o));
  const { x, z } = enMetres(centre);
  return {
    repere: typeof ou === 'string' ? ou : '?',
    centre: [x, z],
    carreau_m: REP_M,
    pas_m,
    points_portants: portants.length,
    le_pire: portants[0] ?? null,
    exemples: portants.slice(0, 8),
    rails_proches: rails.length,
    rails: rails.slice(0, 6).map((r) => {
      const dessus = railDessus(r, r.u, r.v);
      const dessus_m = dessus === null ? null : arrondi(dessus - hDessine(r.u, r.v));
      return { ...enMetres(r), dessus_m };
    }),
    objets_poses: poses.length,
    poses: poses.slice(0, 12).map((o) => {
      const { max } = new Box3().setFromObject(o.root, true);
      const depasse_m = Number.isFinite(max.y) ? arrondi(max.y - hDessine(o.u, o.v)) : null;
      return { type: o.type, ...enMetres(o), depasse_m };
    }),
  };
}

/** How deep powder has taken the sled in the last images on the snow. */
function enfoncement() {
  const { m, n } = journalAssise;
  if (n === 0) {
    console.log('[enfoncement] rien enregistré — fais quelques mètres puis relance');
    return;
  }
  const { ENABLE_POWDER_PLANE: on, POWDER_SINK, sinkDamLisse: damee } = etatEnfoncement;
  const log = [...m.subarray(0, Math.min(n, m.length))].map((x) => 100 * x);
  const [min, max] = [Math.min(...log), Math.max(...log)];
  const kmh = Math.round(etatLuge.s * VITESSE_MS * 3.6);
  const carre = Math.round((100 * Math.abs(etatLuge.carveLean)) / leanMax());
  const groomed = damee > 0.5 ? " (⛔ c'est pour ça qu'il n'y a pas d'enfoncement)" : '';
  tableau(
    `[enfoncement] à l'instant : ${(100 * assise.enfonceM).toFixed(1)} cm à ${kmh} km/h · interrupteur ${on ? 'ON' : 'OFF ⛔'} · parti ${etatLuge.started ? 'oui' : 'non ⛔'} · damée ${Math.round(100 * damee)} %${groomed} · carre ${carre} % · maximum réglé ${Math.round(100 * POWDER_SINK)} cm`,
    [
      [
        `sur les ${log.length} dernières images : de ${min.toFixed(1)} à ${max.toFixed(1)} cm, moyenne ${moyenne(log).toFixed(1)} cm ${max < 2 ? '⛔ jamais appliqué' : '✅ appliqué'}`,
      ],
      ["rappel : ce chiffre ABAISSE la luge. Il ne fait PAS monter la neige autour d'elle —"],
      ["   vu de derrière, la caméra descend avec la luge, donc l'effet est presque invisible."],
    ],
  );
  return 'fini (détail dans la console)';
}

interface Charge {
  k?: number;
  gerbe?: number;
  jet?: number;
  ref?: number;
  on?: boolean;
}

/** What a compression of the rider's suspension changes in powder. */
function mesureCharge(compression: number) {
  const remet = photo(etatEnfoncement);
  etatEnfoncement.suspComp = compression;
  const charge = chargeCreux();
  const cm = (kmh: number, carre = 0): number =>
    arrondi(100 * enfoncementM(kmh / 3.6, carre, 0), 1);
  const mesure = {
    compression: arrondi(compression),
    charge: arrondi(charge),
    enfoncement_30kmh_cm: cm(30),
    enfoncement_90kmh_cm: cm(90),
    enfoncement_90_en_carve_cm: cm(90, 0.8),
    debit_gerbe: arrondi(1 + gerbe.CHARGE_GERBE * charge),
    force_du_jet: arrondi(1 + gerbe.CHARGE_JET * charge),
  };
  remet();
  return mesure;
}

/** What the load at the bottom of a hollow changes, now or (`essai`) flat, half and full. */
function charge(mode?: 'essai' | Charge, compression = 0.25) {
  const e = etatEnfoncement;
  if (typeof mode === 'object') {
    if (mode.k !== undefined) e.CHARGE_K = Math.max(0, mode.k);
    if (mode.gerbe !== undefined) gerbe.CHARGE_GERBE = Math.max(0, mode.gerbe);
    if (mode.jet !== undefined) gerbe.CHARGE_JET = Math.max(0, mode.jet);
    if (mode.ref !== undefined) e.CHARGE_REF = Math.max(0.05, mode.ref);
    if (mode.on !== undefined) e.ENABLE_CHARGE_CREUX = mode.on;
  }
  const commun = {
    actif: e.ENABLE_CHARGE_CREUX,
    plafond_enfoncement_cm: arrondi(100 * e.POWDER_SINK, 1),
    compression_de_reference: e.CHARGE_REF,
    note: e.ENABLE_CHARGE_CREUX ? '✅ la charge creuse et alimente la gerbe' : '⛔ éteint',
  };
  if (mode !== 'essai') return { maintenant: mesureCharge(e.suspComp), ...commun };
  const [a_plat, creux_moyen, creux_plein] = [0, compression, e.CHARGE_REF].map(mesureCharge);
  const gain = creux_plein.enfoncement_90kmh_cm - a_plat.enfoncement_90kmh_cm;
  if (commun.actif && gain <= 0.1) {
    commun.note = "⛔ le plafond mange tout l'effet — baisser CHARGE_K ou revoir POWDER_SINK";
  }
  return { a_plat, creux_moyen, creux_plein, ...commun };
}

/** Side slope on which the sled is tried, and the steepest one of the mountain, in degrees. */
const DEVERS_DEG = 12;
const DEVERS_MAX_DEG = 19;

/** How the sled rolls as it enters a side slope, and whether its upper edge stays in the snow. */
function devers(): void {
  const { BANK_REDRESSE, BANK_TERRAIN } = luge;
  const reste = Array.from(
    { length: 240 },
    (_, k) => DEVERS_DEG * (1 - BANK_REDRESSE) ** (k + 1) * BANK_TERRAIN,
  );
  const droit = reste.findIndex((r) => r < DEVERS_DEG * 0.1);
  const fin = reste[reste.length - 1];
  const leve = LUGE_SEAT_HALFW * Math.sin(DEVERS_MAX_DEG * RAD);
  tableau(`⚖️ DÉVERS DE ${DEVERS_DEG}° — ce que fait la machine :`, [
    [
      `coup de roulis à l'entrée : ${reste[0].toFixed(1)}° · verticale retrouvée à 90 % en ${droit < 0 ? 'jamais ⛔' : `${((droit + 1) / 60).toFixed(2)} s ✅`}`,
    ],
    [
      `en traversée établie (4 s) : ${fin.toFixed(2)}° de roulis ${fin < 0.5 ? "✅ verticale, comme le dit l'équilibre des forces" : '⛔ elle reste penchée sur la neige'}`,
    ],
    [
      `carre amont levée sur le dévers le plus raide de la montagne (${DEVERS_MAX_DEG}°) : ${Math.round(100 * leve)} cm · la luge mord de ${Math.round(100 * SNOW_BITE)} cm ${leve < SNOW_BITE ? '✅ elle reste dans la neige' : '⛔ elle décolle'}`,
    ],
  ]);
}

export const commandes = {
  sousLaNeige: prend(
    [soit(REPERE, champs({ u: requis(U), v: requis(V) })), nombre(0, 250, 'un pas en mètres')],
    sousLaNeige,
  ),
  enfoncement: prend(rien, enfoncement),
  charge: prend(
    [
      [mot('essai'), nombre(0, 10, 'une compression')],
      [champs({ k: nombre(), gerbe: nombre(), jet: nombre(), ref: nombre(), on: oui })],
    ],
    charge,
  ),
  devers: prend(rien, devers),
} satisfies Commandes;
