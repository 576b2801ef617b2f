// What stands along the pistes: how much of it, and settings to try.
import { herbeProcheEtat } from '../../world/decor/herbe-blanche';
import { sapinsTraversesRegle } from '../../world/decor/sapins-traverses';
import { toutesLesStations, uneBalise } from '../../world/mobilier/balises';
import { canonsPoses } from '../../world/mobilier/canons-poses';
import { croixRegle } from '../../world/mobilier/croix-interdit';
import { pumptrackLumRegle, sondePumptrackLum } from '../../world/mobilier/pumptrack-lumiere';
import { arrondi, mediane } from '../bancs/mesures';

/** Pistes, with how many stations each has and the colour that it wears. */
function balises() {
  const hauts = toutesLesStations().filter(({ num, total }) => num === total);
  const pistes = hauts.map(({ nom, couleur, total, y }) => ({ nom, couleur, total, haut_m: y }));
  console.table(pistes);
  return pistes;
}

/** Guns on each piste, and metres along it from one to the next. */
export function sondeCanons(places = canonsPoses()) {
  const par_piste: Record<string, number> = {};
  for (const { piste } of places) par_piste[piste] = (par_piste[piste] ?? 0) + 1;
  const ecarts = places.flatMap(({ piste, s }, i) =>
    i && places[i - 1].piste === piste ? [Math.abs(s - places[i - 1].s)] : [],
  );
  return {
    canons: places.length,
    par_piste,
    ecart_median_m: ecarts.length ? arrondi(mediane(ecarts), 1) : null,
    ou: places
      .slice(0, 3)
      .map(({ piste, x, z }) => ({ piste, x: arrondi(x, 0), z: arrondi(z, 0) })),
  };
}

/** Lamps of the pumptrack, after the settings that `o` holds for them. */
function pumptrackLum(o?: object) {
  return { ...sondePumptrackLum(), reglages: pumptrackLumRegle(o) };
}

/** Trees before the rider: on, off, or other settings. */
function sapinsTraverses(o?: boolean | object) {
  return sapinsTraversesRegle(typeof o === 'boolean' ? { actif: o } : o);
}

export const commandes = {
  balises,
  uneBalise,
  croixRegle,
  canons: sondeCanons,
  pumptrackLum,
  herbeProche: herbeProcheEtat,
  sapinsTraverses,
};
