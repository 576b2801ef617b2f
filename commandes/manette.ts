// Reads the gamepad that drives the sled, in the standard layout.
import { clampv } from '../commun/calcul';
import { etatJeu } from '../etat/etat-jeu';
import { shapeAxis } from './manette-axe';
import { choisitManette } from './manette-choix';

export const reglages = {
  /** Softens the first part of the steering stick's travel. */
  ENABLE_STICK_EXPO: true,
  STICK_EXPO: 1.25,
};

/** What the pad asks of the sled; the keyboard is added elsewhere. */
export interface PadInput {
  /** -1 left to 1 right. */
  steer: number;
  /** Right bumper, 0 to 1: GO. */
  tuck: number;
  /** A pad has no full brake of its own: always 0. */
  brake: number;
  /** Left stick pulled back, 0 to 1. */
  brakeStick: number;
  /** Right stick: 1 pushed forward, -1 pulled back. */
  lean: number;
  /** The same stick unshaped, forward negative, for stances on a rail. */
  grindY: number;
  /** Right stick sideways: turns the body in the air. */
  airX: number;
  /** Triggers, 1 left to -1 right: spin in the air. */
  spin: number;
}

/** `padActifIdx`: slot of the pad being read, to recognise it when it is unplugged. */
export const etatManette = { padActifIdx: -1 };

/** A stick that rests is never further from its centre: past this a hand holds it. */
const REPOS_MAX = 0.25;

/** Where each axis stands at rest. */
const biais = [0, 0, 0, 0];

/** A pad that nobody touches. */
export const PAD_AU_REPOS: Readonly<PadInput> = {
  steer: 0,
  tuck: 0,
  brake: 0,
  brakeStick: 0,
  lean: 0,
  grindY: 0,
  airX: 0,
  spin: 0,
};
const lecture: PadInput = { ...PAD_AU_REPOS };

const AUCUNE: (Gamepad | null)[] = [];

/** The pad that menus read, without noting it as the one that drives. */
export function padChoisi(): Gamepad | null {
  return choisitManette(navigator.getGamepads?.() ?? AUCUNE);
}

/** The pad that drives play. */
export function padActif(): Gamepad | null {
  const pad = padChoisi();
  etatManette.padActifIdx = pad?.index ?? -1;
  return pad;
}

/** Learns where the sticks rest. For the title and the pause only, once an image. */
export function padCalibrate(): void {
  // There a stick held a little is scrolling or pointing, not resting.
  if (etatJeu.carteOpen || etatJeu.infoOpen) return;
  const pad = padActif();
  if (!pad) return;
  for (let i = 0; i < biais.length; i++) {
    const a = axeBrut(pad, i);
    if (Math.abs(a) < REPOS_MAX) biais[i] += (a - biais[i]) * 0.02;
  }
}

/** An axis as the pad says it. Some drivers say what is no number. */
export function axeBrut(pad: Gamepad | null, i: number): number {
  const v = pad?.axes[i] ?? 0;
  return Number.isFinite(v) ? v : 0;
}

/** An axis from where it rests. */
export function axe(pad: Gamepad | null, i: number): number {
  return pad ? axeBrut(pad, i) - biais[i] : 0;
}

/** Some pads only tell that a trigger is pressed, not how far. */
function gachette(pad: Gamepad | null, i: number): number {
  const b = pad?.buttons[i];
  return b ? b.value || (b.pressed ? 1 : 0) : 0;
}

/** What the steering makes of a shaped axis. */
export function courbeDirection(v: number): number {
  if (!reglages.ENABLE_STICK_EXPO) return v;
  return Math.sign(v) * Math.abs(v) ** reglages.STICK_EXPO;
}

/** One reading for one simulation step; the record is reused by the next call. */
export function readPad(): PadInput {
  const pad = padActif();
  const croix = (pad?.buttons[15]?.pressed ? 1 : 0) - (pad?.buttons[14]?.pressed ? 1 : 0);
  lecture.steer = clampv(courbeDirection(shapeAxis(axe(pad, 0))) + croix, -1, 1);
  lecture.tuck = pad?.buttons[5]?.value ?? 0;
  lecture.brakeStick = Math.max(0, shapeAxis(axe(pad, 1)));
  lecture.lean = -shapeAxis(axe(pad, 3));
  lecture.grindY = clampv(axe(pad, 3), -1, 1);
  lecture.airX = shapeAxis(axe(pad, 2));
  lecture.spin = gachette(pad, 6) - gachette(pad, 7);
  return lecture;
}
