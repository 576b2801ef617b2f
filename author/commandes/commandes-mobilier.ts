// What stands along the pistes: how much of it, how far a knocked pole or cross flies, and settings
// to try.
import { herbeProcheEtat } from '../../world/decor/herbe-blanche';
import { sapinsTraversesRegle } from '../../world/decor/sapins-traverses';
import { toutesLesStations, uneBalise } from '../../world/mobilier/balises';
import { canonsPoses } from '../../world/mobilier/canons-poses';
import { lueurDe } from '../../world/mobilier/catadioptres';
import { croix as lesCroix } from '../../world/mobilier/croix-chute';
import { croixRegle } from '../../world/mobilier/croix-interdit';
import { jalons as lesJalons } from '../../world/mobilier/jalons-chute';
import {
  abatPiquet,
  bougePiquets,
  EN_VOL,
  type Piquet,
  type Piquets,
  redressePiquets,
} from '../../world/mobilier/piquets';
import { pumptrackLumRegle, sondePumptrackLum } from '../../world/mobilier/pumptrack-lumiere';
import { arrondi, mediane } from '../bancs/mesures';

/** Knocks one over toward +z, follows its flight to the end and stands it up again. */
function essai(piquets: Piquets, p: Piquet, kmh: number) {
  redressePiquets(piquets);
  abatPiquet(piquets, p, 0, 1, kmh / 3.6);
  let temps_s = 0;
  let haut = p.centre.y;
  for (; p.etat === EN_VOL && temps_s < 15; temps_s += 1 / 60) {
    bougePiquets(piquets, 1 / 60);
    haut = Math.max(haut, p.centre.y);
  }
  const distance_m = arrondi(Math.hypot(p.centre.x - p.x, p.centre.z - p.z));
  const hauteur_m = arrondi(haut - p.y - p.H / 2);
  redressePiquets(piquets);
  return { kmh, distance_m, hauteur_m, temps_s: arrondi(temps_s) };
}

function sonde(piquets: Piquets, vitesses: readonly number[]) {
  const { liste, bouges } = piquets;
  const temoin = liste[Math.floor(liste.length / 2)];
  const essais = temoin ? vitesses.map((kmh) => essai(piquets, temoin, kmh)) : [];
  if (essais.length) console.table(essais);
  return { poses: liste.length, a_terre: bouges.length, essais };
}

/** Pistes, with how many stations each has and the colour that it wears. */
function balises() {
  const hauts = toutesLesStations().filter(({ num, total }) => num === total);
  const pistes = hauts.map(({ nom, couleur, total, y }) => ({ nom, couleur, total, haut_m: y }));
  console.table(pistes);
  return pistes;
}

/** Speeds in km/h try out falls, which stands all poles up again. */
function jalons(...vitesses: number[]) {
  const allumes = lesJalons.liste.filter((p) => lueurDe(p) > 0).length;
  return { ...sonde(lesJalons, vitesses), catadioptres_allumes: allumes };
}

function croix(...vitesses: number[]) {
  return sonde(lesCroix, vitesses);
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
  jalons,
  croix,
  croixRegle,
  canons: sondeCanons,
  pumptrackLum,
  herbeProche: herbeProcheEtat,
  sapinsTraverses,
};
