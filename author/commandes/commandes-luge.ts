// Console commands that read, turn and step the sled. What they change stays changed.
import { arrondi } from '../../commun/calcul';
import { worldMeters } from '../../commun/coordonnees';
import { etatLuge, lugeEcrite, VITESSE_MS } from '../../etat/etat-luge';
import { hauteurReliefU } from '../../ride/appuis/sol-jouable';
import { poidsImpose } from '../../ride/glisse/physique-lugeur';
import { hDessine } from '../../terrain/dessin/sol-dessine';
import { hU } from '../../terrain/hauteurs/elevation';
import { sondeLuge } from '../bancs/journal-luge';
import { contexteConsole } from '../contexte-console';
import { type Commandes, entier, nombre, nul, prend, requis, rien, U, V } from '../prend';

const DEG = 180 / Math.PI;

/** The sled rounded for reading; for measures take `brut`. */
function state() {
  const { rx, rz, ry, s, ryaw, airborne, elapsed } = etatLuge;
  return {
    kmh: Math.round(s * VITESSE_MS * 3.6),
    s: arrondi(s, 3),
    airborne,
    jumpH: arrondi(hauteurReliefU(rx, rz, ry), 1),
    elapsed: arrondi(elapsed, 1),
    gy: Math.round(hU(rx, rz)),
    distM: Math.round(Math.hypot(rx - 0.5, rz - 0.5) * worldMeters),
    cap: Math.round(ryaw * DEG),
    rx: arrondi(rx, 3),
    rz: arrondi(rz, 3),
    bumpVel: arrondi(sondeLuge.bumpVel, 4),
    centri: arrondi(sondeLuge.centri, 3),
    gN: arrondi(sondeLuge.gN, 3),
    vy: arrondi(sondeLuge.vy, 4),
    launchN: sondeLuge.launchN,
    launchKind: sondeLuge.launchKind,
    groundVel: arrondi(sondeLuge.groundVel, 4),
  };
}

function brut() {
  const { rx, rz, ry, s, ryaw, airborne } = etatLuge;
  return { t: performance.now(), rx, rz, ry, gy: hU(rx, rz), s, yaw: ryaw, air: airborne };
}

/** Nose and path together: on the snow it is the path that carries the motion. */
function setYaw(degres: number): void {
  lugeEcrite.ryaw = lugeEcrite.tyaw = degres / DEG;
  lugeEcrite.carveLean = 0;
}

/** Leans the body in the player's place until it is called without a number. */
function setPump(v?: number | null): void {
  poidsImpose.fp = v ?? null;
}

/** Plays `n` simulation steps without drawing. */
export function step(n?: number): void {
  for (let i = 0; i < (n || 1); i++) contexteConsole.pas();
}

export const commandesLuge = {
  state: prend(rien, state),
  brut: prend(rien, brut),
  setYaw: prend(requis(nombre(-1e6, 1e6, 'un cap en degrés')), setYaw),
  setPump: prend([[nombre(-1, 1, 'un appui')], [nul]], setPump),
  step: prend(entier(0, 36_000, 'des pas'), step),
  physH: prend([requis(U), requis(V)], hU),
  meshH: prend([requis(U), requis(V)], hDessine),
} satisfies Commandes;
