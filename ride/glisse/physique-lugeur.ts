// Horizontal half of a simulation step: controls, wind, steering, brakes, pumping, speed, and the
// way over the map. The vertical half is `ride/vol/pas-vertical.ts`.

import { readPad } from '../../commandes/manette';
import { ax, keys } from '../../commandes/touches';
import { clampv } from '../../commun/calcul';
import { wX, wZ } from '../../commun/coordonnees';
import { drapeaux } from '../../commun/drapeaux';
import { duPas } from '../../commun/essai';
import { muet } from '../../commun/muet';
import { etatLuge, lugeEcrite, PAS_S, VITESSE_MS } from '../../etat/etat-luge';
import { controleAerienPas } from '../vol/vol';
import { broutagePas } from './broutage';
import { directionDirectePas } from './direction-directe';
import { elanGoPas, elanTremplinPas } from './elans';
import { derapageFreinPas, tenueFreinPas } from './freinage';
import {
  adherencePas,
  carreActive,
  derivePas,
  glisseV2Pas,
  lignePentePas,
  pentePas,
} from './glisse-v2';
import { pasLuge, pasNeuf } from './pas-luge';
import { bonnePompePas, goArme, pompagePas } from './pompage';
import { receptionGlissePas } from './reception';
import { avancePas, coutViragePas, profilPas, vitessePas } from './vitesse';

export const reglages = { ENABLE_WIND: true };

/** For benches: the player's lean is replaced by this value while it isn't null. */
export const poidsImpose = duPas({ fp: null as number | null });

/**
 * One step of 1/60 s, up to the sled's new place on the map. `vstep` must follow. The stages speak
 * through `lugeEcrite`, which outlives the step, and `pasLuge`, which doesn't.
 */
export function physics(): void {
  const e = lugeEcrite;
  pasNeuf();
  e.avantRelief.x = wX(e.rx);
  e.avantRelief.z = wZ(e.rz);
  // What the player wants, and speed given outright: turns are judged by the speed after it.
  commandesPas();
  elanTremplinPas();
  elanGoPas(goArme());
  ventPas();
  pasLuge.vMS = e.s * VITESSE_MS;

  // Where path and nose point. A skid after a landing first takes its share of the steering, and ice
  // its share of the grip; the turn then says what it asks of the edge.
  receptionGlissePas();
  adherencePas();
  if (!e.started || e.airborne || !carreActive()) directionDirectePas();
  else if (drapeaux.ENABLE_GLISSE_V2) glisseV2Pas();
  else glisseV1Pas();
  broutagePas();
  e.lastSteer = pasLuge.steer;
  // What bends that course afterwards. The brake's own skid adds to the price of the turn.
  tenueFreinPas();
  derapageFreinPas();
  derivePas();
  controleAerienPas();
  coutViragePas();
  pentePas();
  lignePentePas();

  // How fast, along the course that now stands: the shape of the snow there says what a pump is worth.
  profilPas();
  pompagePas();
  bonnePompePas();
  if (!e.retenue) {
    vitessePas();
    avancePas();
  }
}

let glisseV1: (() => void) | null = null;

/** The first carve loads when it is first asked for. Until it is there, the sled steers as ever. */
function glisseV1Pas(): void {
  if (!glisseV1) {
    glisseV1 = glisseV2Pas;
    import('../hors-jeu/carve-v1')
      .then(({ carveV1Pas }) => {
        glisseV1 = carveV1Pas;
      })
      .catch((e) => muet(e, 'glisse:v1'));
  }
  glisseV1();
}

/** Reads keys and pad once. */
function commandesPas(): void {
  const e = lugeEcrite;
  const p = pasLuge;
  p.pad = readPad();
  const lettres = (keys.KeyD ? 1 : 0) - (keys.KeyQ || keys.KeyA ? 1 : 0);
  p.steer = clampv(ax('ArrowLeft', 'ArrowRight') + lettres + p.pad.steer, -1, 1);
  p.go = p.pad.tuck > 0.5 || !!keys.ShiftLeft || !!keys.ShiftRight;
  p.freinTouche = keys.KeyS ? 1 : p.pad.brake;
  e.lastBrake = p.freinTouche;
  e.pWeight = poidsImpose.fp ?? clampv(ax('ArrowDown', 'ArrowUp') + p.pad.lean, -1, 1);
  e.grindY = p.pad.grindY;
  if (Math.abs(e.pWeight) > 0.05) e.moving = true;
  if (e.retenue && geste()) e.retenue = false;
}

/** Does the player touch a control? */
function geste(): boolean {
  const { steer, go, freinTouche, pad } = pasLuge;
  const frein = Math.max(freinTouche, pad.brakeStick);
  return go || frein > 0.05 || Math.abs(steer) > 0.06 || Math.abs(etatLuge.pWeight) > 0.05;
}

/** Strength of the gusts at `t` seconds. */
function rafale(t: number): number {
  const g = 0.6 * Math.sin(0.5 * t) + 0.4 * Math.sin(1.1 * t + 2) + 0.25 * Math.sin(2.3 * t);
  return clampv(0.45 + 0.55 * g, 0.15, 1);
}

function ventPas(): void {
  if (!reglages.ENABLE_WIND) return;
  lugeEcrite.windT += PAS_S;
  lugeEcrite.windNow = rafale(lugeEcrite.windT);
}
