// How much shadows show. Pictures are kept in `captures/`; which of two is the better one is the author's
// to judge.

import { Vector3, type Vector4 } from 'three';
import { arrondi, clampv } from '../../../commun/calcul';
import { etatVue } from '../../../etat/etat-vue';
import { NUANCIER_OMBRES } from '../../../render/ciel/eclairage-nuit';
import { applyNight, etatNuit, hemiLight, moonLight } from '../../../render/ciel/lumiere-nuit';
import {
  OMBRE_REVERBERE,
  portesOmbre,
  uniformesOmbreReverbere,
} from '../../../render/lampes/ombre-reverbere';
import {
  etatOmbreCuite,
  ombreCuiteRedemande,
  reglages as reglagesCuite,
} from '../../../render/lampes/ombre-reverbere-cuite';
import { ombresConnues } from '../../../render/ombres/ombres-lune';
import { photo } from '../../bancs/essai';
import { type Commandes, mot, oui, prend, rien } from '../../prend';
import { avecSans } from '../../prises/avec-sans';
import { pixels } from '../../prises/captures';
import { VUE_DE, vueDe } from '../../prises/vues';
import { flaquesProches } from './flaques-fenetres';

/** Compares two pictures of RGBA bytes; what differs by 6 in all may be noise. */
export function ecartImages(a: ArrayLike<number>, b: ArrayLike<number>) {
  let changent = 0;
  let somme = 0;
  let max = 0;
  // Steps over four bytes at a time and leaves alpha out. Both pictures must have the same size:
  // past the end of `b` the difference would be NaN, which passes the test below and spoils the
  // sum.
  for (let k = 0; k < a.length; k += 4) {
    const d = Math.abs(a[k] - b[k]) + Math.abs(a[k + 1] - b[k + 1]) + Math.abs(a[k + 2] - b[k + 2]);
    // The threshold applies to the sum of three channels: a change of 2, 2, 2 makes 6 and is
    // skipped, 3, 2, 2 makes 7 and counts.
    if (d <= 6) continue;
    changent++;
    somme += d;
    max = Math.max(max, d);
  }
  // A pixel takes four bytes, hence 400 rather than 100: 5 changed pixels in 1000 bytes, which are
  // 250 pixels, give 2.00 %. The mean covers changed pixels alone, and is 0 when there are none.
  return {
    pixels_qui_changent: changent,
    part: `${((400 * changent) / Math.max(1, a.length)).toFixed(2)} %`,
    ecart_moyen: changent && arrondi(somme / changent, 1),
    ecart_max: max,
  };
}

/**
 * The order matters: a changed pixel settles the question, and the later cases explain a zero from
 * the broadest cause to the most local one.
 */
function verdict(changent: number): string {
  if (changent) return 'la carte d ombre produit quelque chose';
  if (!ombresConnues()) return 'AUCUN pixel ne change : sans carte graphique, pas d ombres vives';
  if (!etatVue.ombresLune) return 'AUCUN pixel ne change : les ombres sont coupées';
  return 'AUCUN pixel ne change : rien n est ombre ici';
}

/** Do live shadows change the picture at all? */
function diffOmbre() {
  const { camera, renderer } = etatVue;
  const { width, height } = renderer!.domElement;
  const { shadow } = moonLight;
  // Read before the pictures are taken, so that the restoring function below gives back the
  // strength found here and not a trial value.
  const { intensity } = shadow;
  const [avec, sans] = avecSans(
    () => pixels(camera, width, height),
    ['avec', 'sans'],
    (i) => {
      // Index 0 sets the strength to 1 and index 1 sets it to 0, in the order of the two names.
      // The first picture thus shows shadows at full strength, whatever was set before.
      shadow.intensity = 1 - i;
      return () => {
        shadow.intensity = intensity;
      };
    },
  );
  const ecart = ecartImages(avec, sans);
  return { pixels: `${width}x${height}`, ...ecart, verdict: verdict(ecart.pixels_qui_changent) };
}

/**
 * Two pictures of x, z, with the moon and without her: no shadow can take more than their difference.
 */
async function plafondOmbre(x = 0, z = 0, azimut = 0, distance = 24, hauteur = 3) {
  const { intensity } = moonLight;
  const noms = ['plafond-avec-lune', 'plafond-sans-lune'];
  // Only the moon's own intensity changes; the sky light stays as it is in both pictures. Their
  // difference is therefore the moon's share, and that is what a shadow of hers can take away.
  const prises = avecSans(vueDe(x, z, azimut, distance, hauteur), noms, (i) => {
    moonLight.intensity = i ? 0 : intensity;
    return () => {
      moonLight.intensity = intensity;
    };
  });
  // The pictures come back as promises, and a falsy result means that one wasn't written. The file
  // names are given only when both were.
  const ecrites = (await Promise.all(prises)).filter(Boolean).length;
  return {
    rendu: ecrites === 2 ? `captures/${noms.join('.png et ')}.png` : '⛔ refusé',
    ...{ lune_intensite: intensity, ambiante: hemiLight.intensity },
    note: 'compare les deux images : aucune ombre ne peut retirer plus que leur écart',
  };
}

/** A picture of x, z for each way to share the same light between sky and moon. */
async function plancheOmbres(x = 0, z = 0, azimut?: number, distance?: number, hauteur?: number) {
  const prises = avecSans(
    vueDe(x, z, azimut, distance, hauteur),
    NUANCIER_OMBRES.map(({ nom }) => `planche-${nom}`),
    (i) => {
      // The copy must be taken before `Object.assign` overwrites the two settings.
      const remet = photo(etatNuit);
      const { ciel, lune } = NUANCIER_OMBRES[i];
      Object.assign(etatNuit, { HEMI_BASE: ciel, moonTotal: lune });
      applyNight();
      // Putting the settings back isn't enough by itself: `applyNight` runs again so that what it
      // set from the trial values doesn't stay.
      return () => {
        remet();
        applyNight();
      };
    },
  );
  const ecrites = await Promise.all(prises);
  // `ecrites` keeps the order of `NUANCIER_OMBRES`, so index i links a picture to its setting.
  // `rapport` is moon over sky: 2 over 0.5 gives 4. `remis` is read after the pictures, and so
  // shows what really was put back.
  return {
    images: NUANCIER_OMBRES.map(({ nom, ciel, lune }, i) => ({
      ...{ reglage: nom, ciel, lune, rapport: arrondi(lune / ciel, 1) },
      ecrite: ecrites[i] ? `captures/planche-${nom}.png` : '⛔ refusée',
    })),
    remis: { ciel: etatNuit.HEMI_BASE, lune: etatNuit.moonTotal },
  };
}

const metres = (v: readonly number[]): number[] => v.map((m) => arrondi(m));

/** The light nearest to the rider, and how far it is. */
function plusProche(source: Parameters<typeof flaquesProches>[0]) {
  // Takes the first entry, so this relies on `flaquesProches` listing the nearest one first. An
  // empty list gives null, which the report passes on.
  const [flaque] = flaquesProches(source);
  if (!flaque) return null;
  const [d, x, y, z] = [flaque.dist, ...flaque.lampe.toArray()].map((m) => arrondi(m, 1));
  const { BULBE_M, FENETRE_R_MIN, FENETRE_R_MAX } = OMBRE_REVERBERE;
  const vitre = flaque.mesh.geometry.getAttribute(source).getW(flaque.debut);
  // A lamp has one fixed radius. A window's comes from the fourth component of its vertex
  // attribute, held between the two limits, so the report gives the limit when the stored value
  // lies outside.
  const rayon = source === 'aLampe' ? BULBE_M : clampv(vitre, FENETRE_R_MIN, FENETRE_R_MAX);
  return { d, x, y, z, rayon_source_m: arrondi(rayon) };
}

/** The three bodies that throw the rider's shadow: torso, head, sled. */
function capsules() {
  // The two uniforms run in parallel: `uOrA` holds one end in xyz and the radius in w, `uOrB` the
  // other end at the same index. `longueur` goes from end to end without the round caps: ends 0.6
  // apart with radius 0.2 give 0.6, though the body spans 1.0.
  const { uOrA, uOrB } = uniformesOmbreReverbere;
  return (uOrA.value as Vector4[]).map((a, i) => {
    const b: Vector3 = uOrB.value[i];
    const longueur = arrondi(b.distanceTo(new Vector3(a.x, a.y, a.z)));
    return {
      ...{ a: metres([a.x, a.y, a.z]), b: metres(b.toArray()) },
      ...{ rayon: arrondi(a.w), longueur },
    };
  });
}

/**
 * Shadows under lamps: the rider's (`true`, `false`), and those of what stands there ("cuite-on",
 * "cuite-off", "cuire" bakes them anew).
 */
function ombreReverbere(on?: boolean | 'cuire' | 'cuite' | 'cuite-on' | 'cuite-off') {
  if (on === 'cuire') ombreCuiteRedemande();
  // The plain word "cuite" matches neither test and just reads the state.
  if (on === 'cuite-on' || on === 'cuite-off') {
    reglagesCuite.ENABLE_OMBRE_REVERBERE_CUITE = on === 'cuite-on';
  }
  // Read after the switches above, so the answer shows their effect.
  const cuite = { drapeau: reglagesCuite.ENABLE_OMBRE_REVERBERE_CUITE, ...etatOmbreCuite() };
  // Words concern baked shadows and end here; a boolean or no argument goes on to the rider's.
  if (typeof on === 'string') return cuite;
  // Without an argument the uniform is left alone, which makes the bare command a pure reading. It
  // holds a number, hence 1 and 0, and `drapeau` below reads it back as a boolean.
  if (on !== undefined) portesOmbre.lampes.value = on ? 1 : 0;
  const corps = capsules();
  const centre: Vector4 = uniformesOmbreReverbere.uOrC.value;
  return {
    drapeau: portesOmbre.lampes.value > 0,
    fenetres: {
      drapeau: portesOmbre.fenetres.value > 0,
      flaques: flaquesProches('aVitre').length,
      la_plus_proche: plusProche('aVitre'),
    },
    cuite,
    actif: uniformesOmbreReverbere.uOrOn.value > 0,
    ...{ luge_rayon_m: corps[2].rayon, centre: metres(centre.toArray().slice(0, 3)) },
    ...{ capsules: corps, flaques: flaquesProches('aLampe').length },
    ...{ reverbere_le_plus_proche: plusProche('aLampe'), reglages: OMBRE_REVERBERE },
  };
}

/**
 * The four words accepted here are those in the signature of `ombreReverbere`; a new one has to be
 * added in both places.
 */
export const commandes = {
  diffOmbre: prend(rien, diffOmbre),
  plafondOmbre: prend(VUE_DE, plafondOmbre),
  plancheOmbres: prend(VUE_DE, plancheOmbres),
  ombreReverbere: prend([[oui], [mot('cuire', 'cuite', 'cuite-on', 'cuite-off')]], ombreReverbere),
} satisfies Commandes;
