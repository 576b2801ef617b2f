// Law of the jump: the one weight of this world, the path of a flight over any ground, and the
// lip from which a kicker throws the sled. Numbers in, numbers out.

import { GRAVITE_DEFAUT } from './ollie';

export const G_WORLD = 9.81;
/** The world weighs this much more than the earth: it makes carving and pumping bite. */
export const G_SCALE = 2.5;
export const G_JEU = G_WORLD * G_SCALE;
/** Weight in flight, m/s². */
export const G_VOL = G_JEU * GRAVITE_DEFAUT;

/** Speed that a kicker adds, for tools that draw jumps. */
export const TREMPLIN_BOOST_KMH = 45;
/** Speeds at the lip for which such tools draw a jump. */
export const SAUT_VITESSES_KMH = [60, 90, 120] as const;

const DEG = Math.PI / 180;

export interface Envol {
  /** The lip, in metres. */
  x0: number;
  y0: number;
  z0: number;
  /** Unit direction of the flight on the map. */
  hx: number;
  hz: number;
  vKmh: number;
  /** Angle of the speed at the lip, positive upwards. */
  angleDeg: number;
  sol: (x: number, z: number) => number;
  g?: number;
  /** Horizontal step in metres. */
  pas?: number;
  maxM?: number;
}

type Point = [number, number, number];

export interface Trajectoire {
  /** The flight met the ground. */
  ok: boolean;
  points: Point[];
  portee: number;
  duree: number;
  hauteurMax: number;
  arrivee: { x: number; y: number; z: number } | null;
  vArriveeKmh?: number;
  /** Slope of the ground at the landing, positive when it falls away. */
  penteSolDeg: number;
  /** Angle between path and ground: the smaller, the softer. */
  angleChocDeg: number;
}

/** Path of a flight without drag, up to the ground or `maxM` metres. */
export function trajectoire(o: Envol): Trajectoire {
  const g = o.g ?? G_VOL;
  const pas = o.pas || 0.25;
  const maxM = o.maxM || 400;
  const v = Math.max(0.1, (o.vKmh || 0) / 3.6);
  const vh = v * Math.cos(o.angleDeg * DEG);
  const vy0 = v * Math.sin(o.angleDeg * DEG);
  const sol = (d: number): number => o.sol(o.x0 + o.hx * d, o.z0 + o.hz * d);
  const solLevre = sol(0);
  // A lip read under the snow must not start already landed.
  const y0 = Number.isFinite(solLevre) && solLevre > o.y0 ? solLevre : o.y0;

  const points: Point[] = [[o.x0, y0, o.z0]];
  let haut = y0;
  let d = 0;
  let ecart = 0;
  for (let i = 1; i * pas <= maxM; i++) {
    const avant = d;
    const ecartAvant = ecart;
    d = i * pas;
    const t = d / vh;
    const y = y0 + vy0 * t - 0.5 * g * t * t;
    ecart = y - sol(d);
    haut = Math.max(haut, y);
    if (i >= 2 && ecart <= 0) {
      const part = ecartAvant / Math.max(1e-6, ecartAvant - ecart);
      return pose(o, points, sol, avant + pas * part, { vh, vy0, g, montee: haut - y0 });
    }
    points.push([o.x0 + o.hx * d, y, o.z0 + o.hz * d]);
  }
  return {
    ok: false,
    points,
    portee: d,
    duree: d / vh,
    hauteurMax: haut - y0,
    arrivee: null,
    penteSolDeg: 0,
    angleChocDeg: 0,
  };
}

function pose(
  o: Envol,
  points: Point[],
  sol: (d: number) => number,
  portee: number,
  vol: { vh: number; vy0: number; g: number; montee: number },
): Trajectoire {
  const duree = portee / vol.vh;
  const arrivee = { x: o.x0 + o.hx * portee, y: sol(portee), z: o.z0 + o.hz * portee };
  points.push([arrivee.x, arrivee.y, arrivee.z]);
  const vy = vol.vy0 - vol.g * duree;
  const angleSol = Math.atan2(sol(portee + 0.5) - sol(portee - 0.5), 1) / DEG;
  return {
    ok: true,
    points,
    portee,
    duree,
    hauteurMax: vol.montee,
    arrivee,
    vArriveeKmh: Math.hypot(vol.vh, vy) * 3.6,
    penteSolDeg: -angleSol,
    angleChocDeg: angleSol - Math.atan2(vy, vol.vh) / DEG,
  };
}

export interface Levre {
  /** Where the sled leaves, in metres from the module's centre along its axis. */
  s: number;
  h: number;
  /** Side toward which it leaves. */
  sens: 1 | -1;
  angleDeg: number;
  /** The profile that was read, about every half metre. */
  profil: [number, number][];
}

export interface OptionsLevre {
  /** A pumptrack bump: left toward the side where the ground falls. */
  bosse?: boolean;
  solPente?: (s: number) => number;
  pas?: number;
  /** Length over which a slope is measured. */
  dAngle?: number;
  /** How far before the top the steepest slope is sought. */
  fenetre?: number;
}

/**
 * Lip of a kicker whose surface stands `h(s)` metres high. A sled doesn't follow a lip that rounds
 * off: it leaves where the ramp is steepest, a little before the top.
 */
export function levre(
  h: (s: number) => number,
  demi: number,
  opt: OptionsLevre = {},
): Levre | null {
  const pas = opt.pas || 0.1;
  const profil: [number, number][] = [];
  for (let i = 0; -demi + i * pas <= demi + 1e-9; i++) {
    const s = -demi + i * pas;
    const y = h(s);
    if (Number.isFinite(y)) profil.push([s, y]);
  }
  if (profil.length < 4) return null;
  let sommet = profil[0];
  for (const p of profil) if (p[1] > sommet[1]) sommet = p;
  const sens = sensSortie(sommet[0], demi, opt);

  const dAngle = opt.dAngle || 0.5;
  const fenetre = opt.fenetre || 4;
  let meilleure = Number.NEGATIVE_INFINITY;
  let fin = 0;
  for (let i = 0; fenetre - i * pas >= dAngle - 1e-9; i++) {
    const debut = sommet[0] - sens * (fenetre - i * pas);
    const pente = (h(debut + sens * dAngle) - h(debut)) / dAngle;
    if (Number.isFinite(pente) && pente > meilleure) {
      meilleure = pente;
      fin = debut + sens * dAngle;
    }
  }
  if (meilleure === Number.NEGATIVE_INFINITY) return null;
  const saut = Math.max(1, Math.round(0.5 / pas));
  return {
    s: fin,
    h: h(fin),
    sens,
    angleDeg: Math.atan(meilleure) / DEG,
    profil: profil
      .filter((_, i) => i % saut === 0)
      .map(([s, y]) => [Math.round(s * 100) / 100, Math.round(y * 100) / 100]),
  };
}

function sensSortie(sommet: number, demi: number, opt: OptionsLevre): 1 | -1 {
  if (!opt.bosse) return sommet >= 0 ? 1 : -1;
  if (!opt.solPente) return 1;
  return opt.solPente(demi) <= opt.solPente(-demi) ? 1 : -1;
}
