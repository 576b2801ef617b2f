// What steering and weight do: radius of turns, change of edge, response of the stick, weight of
// flights, heading at the start.

import { courbeDirection, reglages as manette } from '../../commandes/manette';
import { SHAPE_DZ, shapeAxis } from '../../commandes/manette-axe';
import { arrondi, clampv } from '../../commun/calcul';
import { worldMeters } from '../../commun/coordonnees';
import { drapeaux } from '../../commun/drapeaux';
import { etatDescente } from '../../etat/etat-descente';
import { CARVE_LEAN_MAX, etatLuge, G2_LEAN_MAX, leanMax, VITESSE_MS } from '../../etat/etat-luge';
import { capVers } from '../../modes/descentes/depart-pose';
import { choisitVersant } from '../../modes/descentes/descente';
import { carveLeanV2, reglages as glisse2, omegaCarre } from '../../ride/glisse/glisse-v2';
import { carveLeanV1, reglages as glisse1, omegaV1 } from '../../ride/hors-jeu/carve-v1';
import { GRAVITE_ESSAIS, hauteurDeVy, volDeVy } from '../../ride/vol/ollie';
import {
  graviteEssai,
  OLLIE_CREST_MAX,
  OLLIE_K,
  POP_JUMP_GAIN,
} from '../../ride/vol/ollie-reglages';
import { G_JEU, G_SCALE, G_WORLD } from '../../ride/vol/saut';
import { G_SCALE_VOL, VGRAV } from '../../ride/vol/vol';
import { angleProche, axeDuVersant, POST_NOMS } from '../../terrain/formes/versants';
import { contexteConsole } from '../contexte-console';
import { type Commandes, mot, nombre, oui, prend, rien } from '../prend';
import { essaie, lance, photo } from './essai';
import { tableau } from './mesures';

const DEG = 180 / Math.PI;
const KMH = VITESSE_MS * 3.6;

/** Turn of the path in rad/s at `kmh`, with the sled leaned by `lean` radians on good snow. */
function omega2(kmh: number, lean: number): number {
  return omegaCarre(Math.min(G_JEU * Math.tan(lean), glisse2.G2_GRIP), kmh / 3.6);
}

/** The same by the first carve. */
const omega1 = (kmh: number, lean: number): number =>
  omegaV1(Math.min(G_JEU * Math.tan(lean), glisse1.CARVE_GRIP_ALAT), kmh / 3.6);

/** Radius in metres of the tightest turn at `kmh`, by the first carve and by the second. */
function rayons(kmh: number): [number, number] {
  const v = kmh / 3.6;
  return [v / omega1(kmh, CARVE_LEAN_MAX), v / omega2(kmh, G2_LEAN_MAX)];
}

/** How tight the sled turns, and what a clean carve pays. */
function glisse(): void {
  const { G2_GRIP, G2_CARVE_GAIN, G2_FLOW_K, G2_FLOW_MAX, G2_EXIT_KICK } = glisse2;
  const { g2Flow, g2Slip, g2Gain } = etatLuge;
  const parS = (gain: number): string => (gain * 60 * KMH).toFixed(1);
  const V2 = drapeaux.ENABLE_GLISSE_V2;
  const virages = [30, 60, 90, 120].map((kmh) => {
    const [v1, v2] = rayons(kmh).map(Math.round);
    return [`à ${kmh} km/h`, `: rayon ${v1} m (V1) → ${v2} m (V2)`];
  });
  tableau(
    `[glisse] V2=${V2} · inclinaison max ${Math.round(leanMax() * DEG)}° · accroche ${V2 ? G2_GRIP : glisse1.CARVE_GRIP_ALAT} m/s²`,
    [
      ...virages,
      [
        `carve à fond : +${parS(G2_CARVE_GAIN)} km/h par seconde · avec le flow plein +${parS(G2_CARVE_GAIN * (1 + G2_FLOW_K))} km/h/s · sortie de dérapage +${(G2_EXIT_KICK * KMH).toFixed(1)} km/h`,
      ],
      [
        `état : flow ${g2Flow}/${G2_FLOW_MAX} · décrochage ${Math.round(100 * g2Slip)} % · gain de ce pas ${(g2Gain * 60 * KMH).toFixed(2)} km/h/s`,
      ],
    ],
    [12],
  );
}

/** Seconds until the sled that leans by `depart` is upright, and fully on the edge of `steer`. */
function bascule(depart: number, steer: number, frein: boolean) {
  const remets = [glisse1, glisse2].map(photo);
  glisse1.ENABLE_CHANGE_CARRE = glisse2.ENABLE_CHANGE_CARRE_V2 = frein;
  const penche = drapeaux.ENABLE_GLISSE_V2 ? carveLeanV2 : carveLeanV1;
  let lean = depart;
  let [neutre_s, plein_s] = [-1, -1];
  for (let i = 1; i <= 600 && (neutre_s < 0 || plein_s < 0); i++) {
    lean = penche(lean, steer);
    const t = arrondi(i / 60, 3);
    if (neutre_s < 0 && lean * depart <= 0) neutre_s = t;
    if (plein_s < 0 && lean * steer >= 0.9 * leanMax()) plein_s = t;
  }
  for (const remet of remets) remet();
  return { neutre_s, plein_s };
}

/** What the law that slows a change of edge costs. Pressing on in a turn must cost nothing. */
function carre() {
  const M = leanMax();
  const V2 = drapeaux.ENABLE_GLISSE_V2;
  const avec = bascule(M, -1, true);
  const sans = bascule(M, -1, false);
  return {
    actif: V2 ? glisse2.ENABLE_CHANGE_CARRE_V2 : glisse1.ENABLE_CHANGE_CARRE,
    glisse: V2 ? 'V2' : 'V1',
    k: glisse2.CHANGE_CARRE_K,
    rate: V2 ? glisse2.G2_LEAN_RATE : glisse1.CARVE_LEAN_RATE,
    bascule_avec: avec,
    bascule_sans: sans,
    cout_neutre_s: arrondi(avec.neutre_s - sans.neutre_s, 3),
    cout_plein_s: arrondi(avec.plein_s - sans.plein_s, 3),
    temoin_appui_meme_cote: {
      avec: bascule(M / 2, 1, true).plein_s,
      sans: bascule(M / 2, 1, false).plein_s,
    },
    note: 'le temoin doit etre IDENTIQUE : appuyer un virage deja engage ne change pas',
  };
}

/** Response of the steering stick; a number is its exponent, `false` switches it off. */
function stick(expo?: number | boolean) {
  if (expo !== undefined) manette.ENABLE_STICK_EXPO = expo !== false;
  if (expo !== undefined && expo !== false) {
    manette.STICK_EXPO = clampv(Number(expo) || 0, 0.5, 3);
  }
  const courbe = (lit: (x: number) => number) => ({
    un_quart: arrondi(lit(0.25), 3),
    moitie: arrondi(lit(0.5), 3),
    trois_quarts: arrondi(lit(0.75), 3),
    plein: arrondi(lit(1), 3),
  });
  return {
    on: manette.ENABLE_STICK_EXPO,
    expo: manette.STICK_EXPO,
    deadzone: SHAPE_DZ,
    courbe: courbe((x) => courbeDirection(shapeAxis(x))),
    sans_exposant: courbe(shapeAxis),
    note: 'le plein de stick ne change jamais',
  };
}

/**
 * Tries another weight of flight: 1, 1.5, 2 or 3 times the world's; any other number is 1. Steering must
 * not feel it.
 */
function gravite(f?: number) {
  const vy = POP_JUMP_GAIN * OLLIE_CREST_MAX;
  const g =
    f === undefined
      ? {
          gravite: G_SCALE_VOL / G_SCALE,
          g_jeu_vol: arrondi(G_WORLD * G_SCALE_VOL),
          g_jeu_pilotage: arrondi(G_JEU),
          ollie_hauteur_m: arrondi(hauteurDeVy(vy, VGRAV)),
          ollie_vol_s: arrondi(volDeVy(vy, VGRAV)),
          sortie_rail_m: arrondi(hauteurDeVy(vy * OLLIE_K, VGRAV)),
        }
      : graviteEssai(f);
  const omega = drapeaux.ENABLE_GLISSE_V2 ? omega2 : omega1;
  const rotation_carve_deg_s = arrondi(omega(80, 20 / DEG) * DEG, 1);
  tableau(
    `🌍 gravité d essai ×${g.gravite} · VOL ${g.g_jeu_vol} m/s² · PILOTAGE ${g.g_jeu_pilotage} m/s² (inchangé)`,
    [
      [
        `🦘 ollie ${g.ollie_hauteur_m} m (${g.ollie_vol_s} s de vol) · 🎮 carve ${rotation_carve_deg_s} °/s à 20° / 80 km/h`,
      ],
      ["la hauteur de l'ollie ne bouge pas, seulement sa durée, donc sa portée ;"],
      ['le pilotage ne bouge pas du tout.'],
      ['mesures :  __M.saut()   ·  au rechargement tout redevient comme avant'],
    ],
  );
  return { ...g, rotation_carve_deg_s };
}

/** Lets the sled leave the summit by itself: does it go down its slope? */
function departEssai() {
  const axe = axeDuVersant();
  const [du, dv] = essaie(() => {
    lance(0.5, 0.5, capVers(Math.cos(axe), Math.sin(axe)), 0.35);
    for (let i = 0; i < 40; i++) contexteConsole.pas();
    return [etatLuge.rx - 0.5, etatLuge.rz - 0.5];
  });
  const n = Math.hypot(du, dv);
  const ecart = n > 0 ? Math.abs(angleProche(Math.atan2(dv, du) - axe)) * DEG : 180;
  const essai = {
    versant: POST_NOMS[etatDescente.versantCible],
    parcouru_m: arrondi(n * worldMeters, 1),
    ecart_a_l_axe_deg: arrondi(ecart, 1),
    verdict:
      ecart < 25
        ? 'OK il part bien vers son versant'
        : 'IL PART AILLEURS — le signe de la conversion est faux',
  };
  console.log('🧭 essai :', essai);
  return essai;
}

/** How often the game draws each slope. */
function tirages(): Record<string, number> {
  const { versantCible } = etatDescente;
  const n: Record<string, number> = {};
  for (let i = 0; i < 200; i++) {
    choisitVersant();
    const nom = POST_NOMS[etatDescente.versantCible];
    n[nom] = (n[nom] ?? 0) + 1;
  }
  choisitVersant(versantCible);
  console.log('🎲 sur 200 retours au sommet :', n);
  return n;
}

/** Does the rider look down the slope that was drawn for him? */
function capDepart(mode?: 'essai' | 'tirages') {
  if (mode === 'essai') return departEssai();
  if (mode === 'tirages') return tirages();
  const axe = axeDuVersant();
  const attendu = capVers(Math.cos(axe), Math.sin(axe));
  const ecart = angleProche(etatLuge.ryaw - attendu) * DEG;
  const tour = (rad: number): number => arrondi((((rad * DEG) % 360) + 360) % 360, 1);
  const etat = {
    versant: POST_NOMS[etatDescente.versantCible],
    cible: etatDescente.versantCible,
    cap_actuel_deg: tour(etatLuge.ryaw),
    cap_attendu_deg: tour(attendu),
    ecart_deg: arrondi(ecart, 1),
    note:
      Math.abs(ecart) < 1
        ? 'le lugeur regarde son versant'
        : 'le cap ne correspond PAS au versant courant',
  };
  console.log('🧭 cap de départ :', etat);
  console.log(
    '   contrôle du signe :  __M.capDepart("essai")   ·  répartition :  __M.capDepart("tirages")',
  );
  return etat;
}

export const commandes = {
  glisse: prend(rien, glisse),
  carre: prend(rien, carre),
  stick: prend([[oui], [nombre()]], stick),
  gravite: prend({ ...mot(...GRAVITE_ESSAIS), va: nombre().va }, gravite),
  capDepart: prend(mot('essai', 'tirages'), capDepart),
} satisfies Commandes;
