// The seated pose: a small record of joint angles, and the gestures that belong to it. Every call
// starts from the seated bones, so nothing adds up from image to image.
import { Quaternion, Vector3 } from 'three';
import { muet } from '../../commun/muet';
import type { Os, OsParNom } from '../modeles/models-lugeur';

/** Angles in radians. */
export interface RiderPose {
  legThigh: number;
  legCalf: number;
  armUp: number;
  armBend: number;
  armSpread: number;
  hand: number;
  handTwist: number;
}

const PELLAN_POSE: Readonly<RiderPose> = {
  legThigh: 1.6,
  legCalf: -0.48,
  armUp: 0.36,
  armBend: 0.3,
  armSpread: -1.56,
  hand: 0.96,
  handTwist: 1.4,
};

/** What a rider does his own way; whoever isn't listed sits like everyone. */
const POSE_LUG_DEF_BY_RIDER: Record<string, Partial<RiderPose>> = {
  tobrik: {
    legThigh: 2.13,
    legCalf: -0.91,
    armUp: 0.29,
    armBend: 0.23,
    armSpread: -1.58,
    hand: 1.13,
    handTwist: 1.65,
  },
};

/** A fresh record of a rider's own pose. */
export function poseDefFor(choix: string): RiderPose {
  return { ...PELLAN_POSE, ...POSE_LUG_DEF_BY_RIDER[choix] };
}

/** The stored pose of a rider; what isn't a finite number keeps its default. */
export function loadPosePerso(choix: string): RiderPose {
  const pose = poseDefFor(choix);
  try {
    const garde: unknown = JSON.parse(
      localStorage.getItem(`crivane.poseLugeur.${choix}`) ?? 'null',
    );
    if (typeof garde !== 'object' || !garde) return pose;
    for (const cle of Object.keys(pose) as (keyof RiderPose)[]) {
      const angle = (garde as Record<string, unknown>)[cle];
      if (Number.isFinite(angle)) pose[cle] = angle as number;
    }
  } catch (e) {
    muet(e, 'lugeur:pose');
  }
  return pose;
}

export const reglagesChoc = {
  ENABLE_RIDER_REACT: true,
  /** He springs back beyond his place. Off, he shakes and settles. */
  ENABLE_FLINCH_RESSORT: true,
  FLINCH_FREQ: 7.2,
  FLINCH_TAU: 0.109,
};

const choc = { force: 0, t: 0, cote: 1 };

/** The rider flinches from a hit of strength `force` (0 to 1) on the left (-1) or right side. */
export function flinchChoc(force: number, cote: number): void {
  if (!reglagesChoc.ENABLE_RIDER_REACT) return;
  choc.force = Math.max(choc.force, force);
  choc.t = 0;
  if (cote) choc.cote = Math.sign(cote);
}

/** Changes how he takes a hit, and ends the one under way. */
export function flinchRessort(on: boolean): void {
  reglagesChoc.ENABLE_FLINCH_RESSORT = on;
  choc.force = 0;
}

/** What is left of the last hit, 0 to 1. */
export const flinchForce = (): number => choc.force * Math.exp(-choc.t / reglagesChoc.FLINCH_TAU);

export function flinchMaj(dt: number): void {
  if (!choc.force) return;
  choc.t += dt;
  // The envelope decides, not the swing: cut at its first zero, the rebound would be missing.
  if (flinchForce() < 0.004) choc.force = 0;
}

/** Forward nod of the flinch: forward first, then back, then still. */
export function flinchValX(): number {
  if (!reglagesChoc.ENABLE_FLINCH_RESSORT) return flinchForce();
  return flinchForce() * Math.cos(2 * Math.PI * reglagesChoc.FLINCH_FREQ * choc.t);
}

/** Sideways part of the flinch, away from the hit. */
export function flinchVal(): number {
  if (!reglagesChoc.ENABLE_FLINCH_RESSORT) return flinchForce() * Math.sin(45 * choc.t);
  return choc.cote * flinchValX();
}

export interface Gestes {
  /** Bend of the back in radians, negative forward. */
  spine: number;
  /** Arms opened toward the resting pose, 0 to 1. */
  tpose: number;
  crouch: number;
  bankHip: number;
  bankChest: number;
  breathe: number;
}
export const IMMOBILE: Readonly<Gestes> = {
  spine: 0,
  tpose: 0,
  crouch: 0,
  bankHip: 0,
  bankChest: 0,
  breathe: 0,
};

const X = new Vector3(1, 0, 0);
const Y = new Vector3(0, 1, 0);
const Z = new Vector3(0, 0, 1);
const coude = new Vector3();
const poignet = new Vector3();
const versParent = new Quaternion();

function membres(cote: string, signe: number) {
  return {
    signe,
    bras: `${cote}Upperarm`,
    avantBras: `${cote}Forearm`,
    main: `${cote}Hand`,
    /** Bones of the sleeve, with their share of the hand's twist. */
    twists: [
      { nom: `${cote}ForearmTwist01`, part: 0.33 },
      { nom: `${cote}ForearmTwist02`, part: 0.66 },
    ],
    cuisse: `${cote}Thigh`,
    mollet: `${cote}Calf`,
  };
}
type Membres = ReturnType<typeof membres>;
const COTES = [membres('L_', 1), membres('R_', -1)];

function reprend(bones: OsParNom, nom: string): Os | undefined {
  const b = bones.get(nom);
  b?.os.quaternion.copy(b.seatedQuat);
  return b;
}

/** Turns a bone about one of its own axes. */
export function tourne(b: Os | undefined, axe: 'x' | 'y' | 'z', angle: number): void {
  if (b && angle) b.os.rotateOnAxis(axe === 'x' ? X : axe === 'y' ? Y : Z, angle);
}

/** Shares the twist of the hand along the forearm, so that the sleeve doesn't pinch. */
function twistArm(bones: OsParNom, m: Membres, angle: number): void {
  const bras = bones.get(m.avantBras)?.os;
  const main = bones.get(m.main)?.os;
  for (const { nom, part } of m.twists) {
    const twist = reprend(bones, nom)?.os;
    if (!twist?.parent || !angle || !bras || !main) continue;
    bras.getWorldPosition(coude);
    main.getWorldPosition(poignet).sub(coude).normalize();
    twist.parent.getWorldQuaternion(versParent).invert();
    twist.rotateOnAxis(poignet.applyQuaternion(versParent).normalize(), angle * part);
  }
}

function poseBras(bones: OsParNom, pose: RiderPose): void {
  for (const m of COTES) {
    const bras = reprend(bones, m.bras);
    tourne(bras, 'x', pose.armUp);
    tourne(bras, 'z', m.signe * pose.armSpread);
    tourne(reprend(bones, m.avantBras), 'x', pose.armBend);
    twistArm(bones, m, m.signe * pose.handTwist);
    const main = reprend(bones, m.main);
    tourne(main, 'x', pose.hand);
    tourne(main, 'y', m.signe * pose.handTwist);
  }
}

function versRepos(bones: OsParNom, nom: string, part: number): void {
  const b = bones.get(nom);
  b?.os.quaternion.slerp(b.restQuat, part);
}

function ouvreBras(bones: OsParNom, tpose: number): void {
  const bras = Math.min(1, tpose);
  // Hands line up with the arm before it is open.
  const mains = Math.min(1, 2.2 * tpose);
  for (const m of COTES) {
    versRepos(bones, m.bras, bras);
    versRepos(bones, m.avantBras, bras);
    versRepos(bones, m.main, mains);
    for (const { nom } of m.twists) versRepos(bones, nom, mains);
  }
}

/** Sits the rider, with the gestures of this image. */
export function applyVeskoSeatedPose(
  bones: OsParNom,
  pose: RiderPose,
  gestes: Readonly<Gestes> = IMMOBILE,
): void {
  const { spine, tpose, crouch, bankHip, bankChest, breathe } = gestes;
  poseBras(bones, pose);
  for (const { cuisse, mollet } of COTES) {
    tourne(reprend(bones, cuisse), 'x', pose.legThigh + 0.6 * crouch);
    tourne(reprend(bones, mollet), 'x', pose.legCalf);
  }
  const bas = reprend(bones, 'Spine01');
  const haut = reprend(bones, 'Spine02');
  tourne(bas, 'x', 0.6 * spine);
  tourne(haut, 'x', 0.4 * spine + breathe);
  tourne(bas, 'z', 0.16 * bankHip);
  tourne(haut, 'z', 0.12 * bankChest);
  if (choc.force > 0.001) {
    tourne(bas, 'z', 0.18 * flinchVal());
    tourne(bas, 'x', -0.12 * flinchValX());
    tourne(haut, 'z', 0.12 * flinchVal());
  }
  reprend(bones, 'Neck');
  tourne(reprend(bones, 'Head'), 'x', -0.72 * spine);
  if (tpose > 0.001) ouvreBras(bones, tpose);
}
