// What authors read of the avalanches, and the switches that they turn while they ride.
import { avalancheBlocs } from '../avalanches/avalanche-blocs';
import { COULOIRS } from '../avalanches/avalanche-couloirs';
import { avalanchePierresObstacles, chocsPierres, PIERRES } from '../avalanches/avalanche-pierres';
import { AVAL } from '../avalanches/avalanche-reglages';
import { avalanchePrete, partis } from '../avalanches/avalanches';
import { nombreMarques } from '../avalanches/pierres-traces';
import {
  plaquesPosees,
  plaquesVisibles,
  reglages,
  vaguesAspect,
  vaguesVives,
} from '../avalanches/plaques-fragiles';
import { nappeAspect } from './avalanche-nappe';
import { avalancheNuage } from './avalanche-nuage';
import { fissuresSuivent } from './fissure';

const dixieme = (v: number): number => Number(v.toFixed(1));

/** Corridors and blocks; `voir` is a place from which to look at the snow that flows. */
export function avalancheEtat() {
  const blocs = avalancheBlocs();
  const moyenne = (de: (b: (typeof blocs)[number]) => number): number =>
    dixieme(blocs.reduce((s, b) => s + de(b), 0) / blocs.length);
  return {
    couloirs: COULOIRS.length,
    armes: COULOIRS.filter((c) => c.on).length,
    partis: [...partis],
    blocs: blocs.length,
    libres: AVAL.MAX - blocs.length,
    installe: avalanchePrete(),
    blocs_dessines: AVAL.BLOCS_DESSINES,
    nuage: avalancheNuage().vivants,
    nuage_taux: AVAL.NU_TAUX,
    voir: blocs.length ? { x: moyenne((b) => b.x), z: moyenne((b) => b.z) } : null,
  };
}

export function avalanchePierres() {
  const pierres = avalanchePierresObstacles();
  return {
    actif: PIERRES.ACTIF,
    total: pierres.length,
    chocs: chocsPierres,
    roulent: pierres.filter((b) => b.t >= b.delai && !b.arret).length,
    marques: nombreMarques(),
    blocs: pierres.map(({ x, y, z, v, dx, dz, taille, zone, t, delai, arret, hb, ...p }) => ({
      x: dixieme(x),
      y: dixieme(y),
      z: dixieme(z),
      v: dixieme(v),
      taille,
      zone,
      dx: dixieme(dx),
      dz: dixieme(dz),
      delai: dixieme(delai),
      arret: dixieme(arret),
      age: dixieme(t),
      hauteur: dixieme(hb),
      distance: dixieme(p.roule),
      tours: dixieme(p.tours),
      bonds: p.bonds,
      /** Still being aimed at the rider's way. */
      depart: !!p.depart,
    })),
  };
}

export function plaquesEtat() {
  return {
    on: reglages.ENABLE_PLAQUE_FRAGILE,
    volume: reglages.ENABLE_AVALANCHE_VOLUME,
    panneaux: reglages.ENABLE_PANNEAUX_AVALANCHE,
    pretes: avalanchePrete(),
    zones: plaquesPosees().map(({ i, c, x, z, dx, dz, a, b, temps, panneau }) => ({
      i,
      rep: c.rep,
      x,
      z,
      dx,
      dz,
      largeur: 2 * a,
      profondeur: 2 * b,
      temps,
      panneau,
      etat: temps < 0 ? 'fragile' : 'rompue',
    })),
    vagues: vaguesVives().length,
  };
}

/**
 * Without slabs cracks open in the snow; the first time they take a moment to load. Without `volume` snow
 * flows as one sheet; slabs keep the size with which the mountain began.
 */
export function plaquesRegle(o: { on?: unknown; panneaux?: unknown; volume?: unknown } = {}) {
  if (typeof o.on === 'boolean') reglages.ENABLE_PLAQUE_FRAGILE = o.on;
  if (typeof o.panneaux === 'boolean') reglages.ENABLE_PANNEAUX_AVALANCHE = o.panneaux;
  if (typeof o.volume === 'boolean') {
    reglages.ENABLE_AVALANCHE_VOLUME = o.volume;
    vaguesAspect(o.volume ? undefined : nappeAspect());
  }
  plaquesVisibles();
  void fissuresSuivent();
  return plaquesEtat();
}
