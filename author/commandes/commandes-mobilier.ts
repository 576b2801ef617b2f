// What stands along the pistes: how much of it, and settings to try.
import { arrondi } from '../../commun/calcul';
import { enCarte, wX, wZ } from '../../commun/coordonnees';
import { drapeaux } from '../../commun/drapeaux';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge, PAS_S } from '../../etat/etat-luge';
import { pumptrackPoint } from '../../terrain/formes/pumptrack';
import { updateDecorLod } from '../../world/decor/decor-paliers';
import { HERBE_PROCHE, herbeProcheEtat } from '../../world/decor/herbe-blanche';
import { sapinsTraversesRegle } from '../../world/decor/sapins-traverses';
import { uneBalise } from '../../world/mobilier/balises';
import { canonsPoses } from '../../world/mobilier/canons-poses';
import { batirCroix, croixRegle } from '../../world/mobilier/croix-interdit';
import {
  majPumptrackLumiere,
  pumptrackLumActif,
  pumptrackLumRegle,
  sondePumptrackLum,
} from '../../world/mobilier/pumptrack-lumiere';
import { dit, mediane } from '../bancs/mesures';
import {
  COULEUR,
  type Commandes,
  champs,
  comme,
  doses,
  entier,
  mot,
  nombre,
  oui,
  prend,
  requis,
  rien,
} from '../prend';
import { tp } from '../sondes-auteur';

/** Guns on each piste, and metres along it from one to the next. */
function canons() {
  const places = canonsPoses();
  if (!places.length) {
    const pourquoi = drapeaux.ENABLE_CANONS ? 'pas encore posés' : 'éteint (ENABLE_CANONS=false)';
    console.log(`[canons] ${pourquoi}`);
    return undefined;
  }
  const par_piste: Record<string, number> = {};
  for (const { piste } of places) par_piste[piste] = (par_piste[piste] ?? 0) + 1;
  const ecarts = places.flatMap(({ piste, s }, i) =>
    i && places[i - 1].piste === piste ? [Math.abs(s - places[i - 1].s)] : [],
  );
  return dit('[canons]', {
    ...{ canons: places.length, pistes: Object.keys(par_piste).length },
    par_piste,
    ecart_median_m: ecarts.length ? arrondi(mediane(ecarts), 1) : null,
    ou: places
      .slice(0, 3)
      .map(({ piste, x, z }) => ({ piste, x: arrondi(x, 0), z: arrondi(z, 0) })),
  });
}

/** Lets the pumptrack's lamps follow the sled through `n` images. */
function suitLampes(n: number): void {
  const { rx, rz } = etatLuge;
  for (let i = 0; i < n; i++) majPumptrackLumiere(PAS_S, wX(rx), wZ(rz));
}

function coutLampes() {
  const n = 3000;
  const debut = performance.now();
  suitLampes(n);
  const ms_par_image = arrondi((performance.now() - debut) / n, 4);
  const allumes = sondePumptrackLum()?.allumes ?? 0;
  console.log(`⏱️ pumptrack : ${ms_par_image} ms par image · ${allumes} projecteur(s) allumé(s)`);
  return { ms_par_image, allumes };
}

/**
 * Lamps of the pumptrack, after the settings that `o` holds for them. "allume" and "eteint" show them
 * so until the next image, "essai" sets the sled `t` metres from the track's start, "cout" tells what
 * they cost.
 */
function pumptrackLum(o?: 'essai' | 'eteint' | 'allume' | 'cout' | object, t = 600) {
  if (!sondePumptrackLum()) return { actif: false, raison: 'pas construit' };
  if (o === 'cout') return coutLampes();
  if (o === 'essai') {
    const { x, z } = pumptrackPoint(t);
    tp(enCarte(x), enCarte(z));
  }
  if (typeof o === 'string') {
    pumptrackLumActif(o !== 'eteint' && !etatJeu.ENABLE_MODE_JOUR);
    suitLampes(45);
  }
  const reglages = pumptrackLumRegle(typeof o === 'object' ? o : {});
  return { ...sondePumptrackLum(), reglages };
}

/** Settings of the crosses; new ones build them anew. */
export async function croixReglees(o?: Parameters<typeof croixRegle>[0]) {
  const tient = croixRegle(o);
  if (o) await batirCroix();
  return tient;
}

/** Grass around the camera, gathered anew after settings that `o` holds for it. */
function herbeProche(o?: Partial<typeof HERBE_PROCHE>) {
  if (o) {
    herbeProcheEtat(o);
    updateDecorLod();
  }
  return herbeProcheEtat();
}

/** Trees before the rider: on, off, or other settings. */
function sapinsTraverses(o?: boolean | object) {
  return sapinsTraversesRegle(typeof o === 'boolean' ? { actif: o } : o);
}

export const commandes = {
  uneBalise: prend(requis(entier(0, 1e4, 'le numéro d’une balise')), uneBalise),
  croixRegle: prend(doses('uneSur', 'devant', 'ray'), croixReglees),
  canons: prend(rien, canons),
  pumptrackLum: prend(
    [
      [mot('eteint', 'allume', 'cout')],
      [mot('essai'), nombre(0, 1500, 'des mètres')],
      [
        champs({
          ...{ sol: nombre(), avant: nombre(), arriere: nombre() },
          ...{ halo: nombre(), taille: nombre(), couleur: COULEUR },
        }),
      ],
    ],
    pumptrackLum,
  ),
  herbeProche: prend(comme(HERBE_PROCHE), herbeProche),
  sapinsTraverses: prend(
    [[oui], [champs({ actif: oui, rayon: nombre(), perce: nombre(), marge: nombre() })]],
    sapinsTraverses,
  ),
} satisfies Commandes;
