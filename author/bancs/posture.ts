// How the rider holds himself: what bends his back, which way he leans, how he turns round. Signs
// are measured on his real bones, never reasoned out.
import { Vector3 } from 'three';
import { arrondi } from '../../commun/calcul';
import { etatLuge, lugeEcrite, PAS_S, VITESSE_MS } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { reglages as luge } from '../../ride/lugeur/luge-affichee';
import { etatLugeur } from '../../ride/lugeur/lugeur';
import { corps, gestes, reglages as lugeur } from '../../ride/lugeur/lugeur-corps';
import { applyVeskoSeatedPose, type Gestes, IMMOBILE } from '../../ride/lugeur/lugeur-pose';
import { reglages as rotations, switchMaj } from '../../ride/vol/rotations';
import { contexteConsole } from '../contexte-console';
import { autre, type Commandes, doses, entier, mot, nombre, prend, tout } from '../prend';
import { essaie, lance, photo, roule } from './essai';
import { quantile } from './mesures';

const DEG = 180 / Math.PI;
const SANS_LUGEUR = 'lugeur pas construit';
/** Roll of the sled in a full turn, for comparison: what shows without being looked for. */
const REPERE_BANKING_DEG = 3.67;
/** Under a millimetre a measure says nothing. */
const ECART_MIN_M = 0.001;

const deg = (rad: number, decimales = 1): number => arrondi(rad * DEG, decimales);
const { rider } = etatVue;

/** Puts the head where `g` puts it and answers where that is, in the rider's own frame. */
function tete(g: Partial<Gestes>): Vector3 | null {
  const bones = etatLugeur.riderBones;
  const os = bones?.get('Head');
  if (!bones || !os) return null;
  applyVeskoSeatedPose(bones, etatLugeur.posePerso, { ...IMMOBILE, ...g });
  rider.updateMatrixWorld(true);
  return rider.worldToLocal(os.os.getWorldPosition(new Vector3()));
}

/** Way of the head between two poses, in metres; the rider then sits as before. */
function deportTete(de: Partial<Gestes>, a: Partial<Gestes>): Vector3 | null {
  const remets = [...(etatLugeur.riderBones?.values() ?? [])].flatMap(({ os }) => [
    photo(os.quaternion),
    photo(os.rotation),
  ]);
  try {
    const depart = tete(de);
    return depart && (tete(a)?.sub(depart) ?? null);
  } finally {
    for (const remet of remets) remet();
    rider.updateMatrixWorld(true);
  }
}

/** Pitch and roll found before a pose was imposed. */
let trouves: { x: number; z: number } | null = null;

function impose(axe: 'x' | 'z', angle: number): void {
  const { x, z } = rider.rotation;
  trouves ??= { x, z };
  rider.rotation[axe] = angle;
  rider.updateMatrixWorld(true);
}

function repose(): string {
  if (trouves) Object.assign(rider.rotation, trouves);
  trouves = null;
  rider.updateMatrixWorld(true);
  return 'reposé';
}

/** What bends the back, as the last image showed it. `voir` holds a pitch until `repose`. */
function dos(mode?: 'voir' | 'repose', angle = 0.4) {
  if (mode === 'repose') return repose();
  if (mode === 'voir') {
    if (!etatLugeur.riderBones) return SANS_LUGEUR;
    impose('x', angle);
    const [x, y, z] = rider.position.toArray().map((m) => arrondi(m));
    return { tangage_impose: angle, x, y, z, cap_deg: deg(rider.rotation.y) };
  }
  const { spine, breathe, crouch } = gestes;
  const termes = {
    tangage_de_la_luge: deg(rider.rotation.x),
    transfert_de_poids: deg(0.6 * spine),
    souffle: deg(breathe),
  };
  const [[qui_domine]] = Object.entries(termes).sort(([, a], [, b]) => Math.abs(b) - Math.abs(a));
  return {
    spine01_total_deg: deg(0.6 * spine),
    spine02_total_deg: deg(0.4 * spine + breathe),
    termes_deg: termes,
    // Landings fold the thighs, not the back.
    cuisses_deg: deg(0.6 * crouch),
    qui_domine,
    sens: "+ = dos vers l'ARRIÈRE · − = vers l'AVANT",
    brut: {
      pWeightVis: arrondi(corps.pWeightVis, 3),
      frein: arrondi(etatLuge.brakePosture, 3),
      BACK_LEAN: lugeur.BACK_LEAN,
      SPINE_PUMP: lugeur.SPINE_PUMP,
    },
  };
}

/** The rider looks along +z: his right is -x. */
const cote = (x: number): string =>
  Math.abs(x) < ECART_MIN_M ? 'nulle part' : `vers la ${x < 0 ? 'DROITE' : 'GAUCHE'} du lugeur`;

function inclinaison() {
  return {
    sens: Math.sign(lugeur.RIDER_BANK_AMT),
    amplitude: Math.abs(lugeur.RIDER_BANK_AMT),
    cascade: {
      hanches: arrondi(gestes.bankHip, 3),
      buste: arrondi(gestes.bankChest, 3),
      tete: arrondi(corps.bankHead, 3),
    },
    sens_luge: Math.sign(luge.BANK_LUGE_AMT),
  };
}

/** Where the rider's bust goes when the sled rolls by a positive angle. */
function signeLuge() {
  const { z } = rider.rotation;
  const buste = (roulis: number): Vector3 => {
    rider.rotation.z = roulis;
    rider.updateMatrixWorld(true);
    return rider.localToWorld(new Vector3(0, 1.2, 0));
  };
  const ecart = buste(0).sub(buste(0.3)).negate();
  buste(z);
  const x = ecart.x * Math.cos(rider.rotation.y) - ecart.z * Math.sin(rider.rotation.y);
  return {
    ...inclinaison(),
    roulis_positif_penche: cote(x),
    deport_haut_du_corps_cm: arrondi(100 * Math.abs(x), 1),
    en_virage_a_droite: `roulis ${luge.BANK_LUGE_AMT > 0 ? 'POSITIF' : 'NÉGATIF'}`,
  };
}

/** Where his head goes when the bones lean by a positive angle. */
function signeOs() {
  const d = deportTete({}, { bankHip: 0.4, bankChest: 0.4 });
  if (!d) return { ...inclinaison(), erreur: SANS_LUGEUR };
  return {
    ...inclinaison(),
    deport_tete_cm: arrondi(100 * Math.abs(d.x), 1),
    banking_positif_penche: cote(d.x),
    attendu: "vers l'INTÉRIEUR du virage (centrifuge : tan θ = v²/rg)",
  };
}

const signe = (v: number, comme: number): number => (comme < 0 ? -1 : 1) * Math.abs(v);

/**
 * Which way sled and rider lean in a turn. `{ luge: -1, os: -1 }` turns both over, `voir` holds a
 * roll until `repose`, `luge` and `signe` measure what a positive angle does.
 */
function banking(
  mode?: 'voir' | 'repose' | 'luge' | 'signe' | { luge?: number; os?: number },
  roulis = 0.4,
) {
  if (typeof mode === 'object') {
    if (mode.luge !== undefined) luge.BANK_LUGE_AMT = signe(luge.BANK_LUGE_AMT, mode.luge);
    if (mode.os !== undefined) lugeur.RIDER_BANK_AMT = signe(lugeur.RIDER_BANK_AMT, mode.os);
    const { sens, sens_luge } = inclinaison();
    const vers = sens_luge > 0 ? "l'INTÉRIEUR du virage (physique)" : "l'EXTÉRIEUR";
    return { sens_luge, sens_os: sens, penche: `vers ${vers}` };
  }
  if (mode === 'repose') return repose();
  if (mode === 'luge') return signeLuge();
  if (mode === 'signe') return signeOs();
  if (mode !== 'voir') return inclinaison();
  impose('z', roulis);
  return {
    roulis_impose: roulis,
    note: 'photographie avec __M.regarde, puis __M.banking("repose")',
  };
}

/** Acceleration along the way in m/s² over one step; 0 in the air. */
function acceleration(): number {
  const { s } = etatLuge;
  contexteConsole.pas();
  return etatLuge.airborne ? 0 : (etatLuge.s - s) * VITESSE_MS * 60;
}

/** Which way the head goes when the back bends by a negative angle, as braking would ask for. */
function signeDos() {
  const d = deportTete({ spine: 0.2 }, { spine: -0.2 });
  if (!d) return '⛔ pas de lugeur en scene — le controle du signe demande les os';
  const ecart_cm = arrondi(100 * d.z);
  if (Math.abs(d.z) < ECART_MIN_M) {
    console.log('⚠️ ecart sous le millimetre : la mesure ne tranche pas.');
    return { ecart_cm, signe: null };
  }
  const vers = d.z > 0 ? "l'AVANT" : "l'ARRIERE";
  console.log(
    `🧭 controle du signe — un rotateX NEGATIF envoie la tete de ${Math.abs(ecart_cm)} cm vers ${vers}`,
  );
  return { ecart_cm, signe: Math.sign(d.z) };
}

/**
 * How hard the ride pushes and pulls the rider's bust, now or over `n` steps of a descent (`essai`).
 * His pose doesn't answer to it.
 */
function inertie(mode?: 'signe' | 'essai', n = 1800) {
  if (mode === 'signe') return signeDos();
  if (mode !== 'essai') {
    const acceleration_ms2 = arrondi(essaie(acceleration));
    console.log(
      `🛷 inertie du buste — ⛔ OFF · acceleration ${acceleration_ms2} m/s²\n   ⛔ eteinte : rien n'est ajoute a la pose.`,
    );
    return { actif: false, acceleration_ms2 };
  }
  const N = Math.max(1, n);
  const a = essaie(
    () => {
      if (etatLuge.s < 0.05) lance(etatLuge.rx, etatLuge.rz, etatLuge.ryaw, 0.4);
      return roule(() => Array.from({ length: N }, acceleration));
    },
    { reste: true },
  );
  const q = (p: number): number => arrondi(quantile(a, p));
  return {
    pas: N,
    secondes: arrondi(N * PAS_S, 1),
    acceleration_ms2: { p05: q(0.05), mediane: q(0.5), p95: q(0.95), min: q(0), max: q(1) },
    repere_banking_deg: REPERE_BANKING_DEG,
  };
}

/** Turns the rider to a stance (1 backwards) from where he is, image by image. */
function tourneVers(cible: number) {
  lugeEcrite.switchOn = cible;
  return Array.from({ length: 26 }, (_, k) => {
    switchMaj(PAS_S);
    return {
      ms: Math.round(((k + 1) * 1000) / 60),
      corps_deg: deg(etatLuge.switchVis, 0),
      regard_deg: deg(etatLuge.switchTete * rotations.SWITCH_REGARD, 0),
    };
  });
}

/** Both half-turns of the rider. Body and look should go together: their gap is in percent. */
function demiTours() {
  const rd = rotations.SWITCH_REGARD * DEG;
  const desaccord = (suite: ReturnType<typeof tourneVers>): number =>
    rd < 1
      ? 0
      : arrondi(
          Math.max(...suite.map((l) => Math.abs(l.corps_deg / 1.8 - l.regard_deg / (rd / 100)))),
          1,
        );
  const remet = photo(lugeEcrite);
  try {
    Object.assign(lugeEcrite, {
      switchOn: 0,
      switchVis: 0,
      switchTete: 0,
      swT: 1,
      swCible: 0,
    });
    const aller = tourneVers(1);
    const retour = tourneVers(0);
    return {
      duree_s: rotations.SWITCH_DUREE,
      regard_arriere_deg: Math.round(rd),
      gestes: rd < 1 ? 1 : 2,
      aller,
      retour,
      desaccord_corps_tete_pts: { aller: desaccord(aller), retour: desaccord(retour) },
      note:
        rd < 1
          ? 'un SEUL geste : le corps tourne, aucun os ne bouge'
          : 'desaccord 0 = corps et regard avancent ensemble',
    };
  } finally {
    remet();
  }
}

/** Does the rider ride backwards? 1 turns him so, 0 back; `anim` plays both half-turns. */
function stance(mode?: number | boolean | 'anim') {
  if (mode !== undefined && mode !== 'anim') lugeEcrite.switchOn = mode ? 1 : 0;
  const { switchOn, switchVis, switchTete, switchCote } = etatLuge;
  const etat = {
    switch: !!switchOn,
    vise_deg: 180 * switchOn,
    actuel_deg: deg(switchVis, 0),
    regard_arriere_deg: deg(switchTete * rotations.SWITCH_REGARD, 0),
    cote: switchCote,
    actif: rotations.ENABLE_SWITCH,
  };
  console.log(
    `🔄 lugeur ${switchOn ? 'EN ARRIERE (switch)' : 'dans le sens de la marche'} · demi-tour visuel vise ${etat.vise_deg}°, actuel ${etat.actuel_deg}°`,
  );
  return mode === 'anim' ? demiTours() : etat;
}

const RADIANS = nombre(-10, 10, 'des radians');

export const commandes = {
  dos: prend([[mot('voir'), RADIANS], [mot('repose')]], dos),
  banking: prend(
    [[mot('voir'), RADIANS], [mot('repose', 'luge', 'signe')], [doses('luge', 'os')], [autre]],
    banking,
  ),
  inertie: prend([[mot('signe')], [mot('essai'), entier(1, 36_000, 'des pas')]], inertie),
  switch: prend([[mot('anim')], [tout]], stance),
} satisfies Commandes;
