// What stands along the pistes and at their starts: what of it is drawn, where, and how it falls.
import {
  Box3,
  Frustum,
  InstancedMesh,
  type Material,
  Matrix4,
  type Mesh,
  type MeshStandardMaterial,
  type Object3D,
  Sphere,
  Vector3,
} from 'three';
import { arrondi } from '../../../commun/calcul';
import { enCarte, wX, wZ } from '../../../commun/coordonnees';
import { drapeaux as reglagesJeu } from '../../../commun/drapeaux';
import { muet } from '../../../commun/muet';
import { regle } from '../../../commun/regle';
import { etatDescente } from '../../../etat/etat-descente';
import { editObjects, type recObjet } from '../../../etat/etat-objets';
import { etatVue } from '../../../etat/etat-vue';
import { diagnosticOriflammes } from '../../../modes/courses/course';
import { phare } from '../../../render/lampes/reserve';
import { projette } from '../../../render/ombres/ombres-cadrage';
import { OBSTACLES } from '../../../ride/chocs/obstacles';
import { materiauxDe, pourChaqueMesh } from '../../../ride/modeles/models';
import { hDessineXZ } from '../../../terrain/dessin/sol-dessine';
import { angleProche } from '../../../terrain/formes/versants';
import { genre } from '../../../terrain/objets/genres';
import { nomPiste, pisteBalisee } from '../../../terrain/pistes/pistes';
import { tracesPosees } from '../../../terrain/pistes/pistes-grille';
import { sapinsSemes } from '../../../world/decor/decor-gabarits';
import { decorRegroupeBascule, estEnLot } from '../../../world/decor/decor-regroupe';
import {
  reglages as reglagesSapins,
  SAPINS,
  sapinsHorsRegistre,
  sapinsParRole,
} from '../../../world/decor/sapins-registre';
import {
  BAL_H,
  BAL_TEINTES,
  pasAPas,
  preparerTrace,
  type StationBalise,
  toutesLesStations,
} from '../../../world/mobilier/balises';
import { filetDiag } from '../../../world/mobilier/bords-pistes';
import {
  catadioptresEteint,
  catadioptresRegle,
  cataMaj,
  lueurDe,
  reglages as reglagesCata,
} from '../../../world/mobilier/catadioptres';
import { croixRedresse, croix as lesCroix } from '../../../world/mobilier/croix-chute';
import {
  CRX_HAUT,
  croixEstRocherMarque,
  type croixRegle,
  rochersMarques,
} from '../../../world/mobilier/croix-interdit';
import { type MAILLE, mailleRegle, matiereFilet } from '../../../world/mobilier/filet';
import { JAL_PAS } from '../../../world/mobilier/jalons';
import { JAL_R, jalonsFauches, jalons as lesJalons } from '../../../world/mobilier/jalons-chute';
import {
  abatPiquet,
  bougePiquets,
  EN_VOL,
  type Piquets,
  plantePiquet,
} from '../../../world/mobilier/piquets';
import { edPlaceRec } from '../../../world/objets/assise-objets';
import { MAP_FILE } from '../../../world/objets/fichier-montagne';
import { litMontagne } from '../../../world/objets/objets-precharges';
import { essaie, photo } from '../../bancs/essai';
import { quantile, tableau } from '../../bancs/mesures';
import { FILS, filetMaille } from '../../commandes/commandes-filets';
import { croixReglees } from '../../commandes/commandes-mobilier';
import {
  COULEUR,
  type Commandes,
  champs,
  doses,
  entier,
  mot,
  motif,
  nombre,
  oui,
  prend,
  rien,
} from '../../prend';
import { avecSans } from '../../prises/avec-sans';
import { capHorsEcran } from '../../prises/captures';
import { vueDe } from '../../prises/vues';
import { dessins, ou, parCle, parNombre, photoDe, piecesDe } from './lieux';

/**
 * Degrees in one radian: multiplying turns radians into degrees, dividing goes back. So `90 / DEG`
 * is 1.571 rad, as drapTourne and pixelsDe use it.
 */
const DEG = 180 / Math.PI;

// ---- poles and crosses ----

/** Knocks over a stake like the one in the middle of the list, toward +z. The list stays as it is. */
function chutes(piquets: Piquets, vitesses: readonly number[]) {
  const { liste } = piquets;
  // The middle entry is a real stake from the list. With five stakes the index is 2; an empty list
  // gives index 0 and so undefined, and the trial ends with no results.
  const modele = liste[Math.floor(liste.length / 2)];
  if (!modele) return [];
  const essais = essaie(() =>
    vitesses.map((kmh) => {
      // The spread is shallow, so the list, the grid and the list of moved stakes must be replaced
      // by new ones here. Otherwise the trial stake would be entered beside the real ones and
      // could be moved together with them.
      const seul: Piquets = { ...piquets, liste: [], grille: new Map(), bouges: [] };
      // The copy gets a mesh of its own with room for a single instance, hence index 0. With the
      // model's `lot` and `j` it would share the slot of the stake that stands on the mountain.
      const p = plantePiquet(seul, {
        ...modele,
        lot: new InstancedMesh(undefined, undefined, 1),
        j: 0,
      });
      // The direction (0, 1) is +z, and the speed goes from km/h to metres per second: 90 km/h
      // becomes 25.
      abatPiquet(seul, p, 0, 1, kmh / 3.6);
      let temps = 0;
      let haut = p.centre.y;
      // The fall is stepped by hand at 60 steps a second, without waiting for real images. It ends
      // when the stake leaves the state EN_VOL, or after 15 s, about 900 steps, so that one that
      // doesn't come to rest can't hang the page.
      for (; p.etat === EN_VOL && temps < 15; temps += 1 / 60) {
        bougePiquets(seul, 1 / 60);
        haut = Math.max(haut, p.centre.y);
      }
      // Distance is measured on the ground plane, while height is what the centre gained over its
      // place in an upright stake. The number of turns takes the value read at the end of the
      // flight as if it had held throughout.
      return {
        kmh,
        distance_m: arrondi(Math.hypot(p.centre.x - p.x, p.centre.z - p.z), 2),
        hauteur_m: arrondi(haut - p.y - p.H / 2, 2),
        temps_s: arrondi(temps, 2),
        tours: arrondi((p.w * temps) / (2 * Math.PI), 1),
        etat: ETATS[p.etat],
      };
    }),
  );
  console.table(essais);
  return essais;
}

/** Points along the middle of each named piste, 5 m apart. */
const axesPistes = () =>
  tracesPosees().flatMap((trace) => {
    // A piste without markers, or one that can't be prepared, ends as null here and adds no
    // points. The result can therefore be empty even when there are traces.
    const preparee = pisteBalisee(trace) ? preparerTrace(trace) : null;
    const nom = nomPiste(trace);
    return preparee ? pasAPas(preparee, 5).map(({ x, z }) => ({ x, z, nom })) : [];
  });

/**
 * A position on the ground plane in world metres. Stakes, axis points, nets and a Vector3 all fit
 * it by their shape, so lePlusPres takes them without conversion.
 */
interface Place {
  x: number;
  z: number;
}

/** The one of these places that is nearest to another, and its distance. */
function lePlusPres<T extends Place>(places: readonly T[], { x, z }: Place): [T, number] {
  const loin = (p: T): number => Math.hypot(p.x - x, p.z - z);
  // There is no start value, so an empty list makes reduce throw: callers must have at least one
  // place. The strict comparison keeps the earlier of two places that are equally near. Height
  // doesn't count.
  const pres = places.reduce((a, b) => (loin(b) < loin(a) ? b : a));
  return [pres, loin(pres)];
}

/** Which pole flashes most, and where the band of all of them is. */
function eclats() {
  // A hidden window shows no image, in which they would have answered the headlight.
  for (let i = 0; i < 8; i++) cataMaj(1 / 60);
  const { JAL_CATA_K: force, JAL_CATA_Y0, JAL_CATA_Y1 } = reglagesCata;
  const lueurs = lesJalons.liste.map(lueurDe);
  // The leading 0 keeps the maximum at 0 for an empty list, where Math.max alone would give
  // -Infinity. When nothing shines, the index becomes -1 and no piste is looked up; among equals,
  // indexOf takes the first pole.
  const max = Math.max(0, ...lueurs);
  const jalon = max > 0 ? lueurs.indexOf(max) : -1;
  return {
    total: lueurs.length,
    allumes: lueurs.filter((l) => l > 0).length,
    ...{ max: arrondi(max, 3), jalon },
    piste: jalon < 0 ? null : lePlusPres(axesPistes(), lesJalons.liste[jalon])[0].nom,
    ...{ force, bande_m: [JAL_CATA_Y0, JAL_CATA_Y1].map((y) => arrondi(BAL_H * y)) },
  };
}

function ditEclats({ total, allumes, max, jalon, piste }: ReturnType<typeof eclats>): string {
  // `max` is a share that was rounded to three decimals, so a single decimal of a percent shows
  // all of it: 0.123 reads 12.3 %. An index of -1 leaves out the pole and its piste.
  const laquelle = jalon < 0 ? '' : ` (jalon n°${jalon}, « ${piste} »)`;
  return `🔆 catadioptres · ${allumes} allumée(s) sur ${total} · la plus forte ${(100 * max).toFixed(1)} %${laquelle}`;
}

/** Reflectors, the headlight that they answer, and whether it can reach the nearest one. */
function catadioptres() {
  // This comes first because eclats steps the reflectors; the headlight is then read in the state
  // that they have just answered.
  const releve = eclats();
  const { position, target, intensity, distance } = phare;
  // The clone matters: `sub` writes into its vector, and without a copy the headlight's target
  // itself would move. The result is a unit vector from the lamp to its target.
  const axe = target.position.clone().sub(position).normalize();
  const [p] = lePlusPres(lesJalons.liste, position);
  const milieu = (reglagesCata.JAL_CATA_Y0 + reglagesCata.JAL_CATA_Y1) / 2;
  // From the lamp to the middle of the reflecting band on the nearest pole. The band's limits are
  // shares of the height, so bounds of 0.7 and 0.9 would aim at 0.8 of it.
  const vers = new Vector3(p.x, p.y + p.H * milieu, p.z).sub(position);
  const angle = vers.angleTo(axe);
  console.log(ditEclats(releve));
  // The dip is positive when the beam points downward: a y of -0.5 gives 30°. A cosine falls as
  // its angle grows, so the pole lies within the cone when its cosine is above the limit. `releve`
  // tells of the brightest pole, `plus_proche` of the nearest, and these may differ.
  return {
    ...releve,
    phare: {
      ...{ allume: intensity > 0, intensite: intensity, portee_m: Math.round(distance) },
      pique_deg: arrondi(Math.asin(-axe.y) * DEG, 1),
    },
    plus_proche: {
      piste: lePlusPres(axesPistes(), p)[0].nom,
      jalon: lesJalons.liste.indexOf(p),
      ...{ distance_m: arrondi(vers.length(), 1), angle_deg: arrondi(angle * DEG, 1) },
      dans_le_cone: Math.cos(angle) > reglagesCata.JAL_CATA_COS0,
      ...{ x: arrondi(p.x, 1), z: arrondi(p.z, 1) },
    },
  };
}

function coutCatadioptres() {
  // One call is too short for the browser's clock, so the time of 3000 is shared out: 45 ms in
  // total would read 0.015 ms per image. The loop blocks the page while it runs.
  const n = 3000;
  const debut = performance.now();
  for (let i = 0; i < n; i++) cataMaj(1 / 60);
  const ms_par_image = arrondi((performance.now() - debut) / n, 4);
  const suivies = lesJalons.liste.filter((p) => lueurDe(p) > 0).length;
  const total = lesJalons.liste.length;
  console.log(
    `⏱️ catadioptres : ${ms_par_image} ms par image · ${suivies} pastille(s) suivie(s) sur ${total}`,
  );
  return { ms_par_image, suivies, total };
}

/** Screen height in pixels and view angle for which markers and poles must be readable. */
const ECRAN = { px: 1080, fov: 55 };

/** Pixels on such a screen of what is `m` metres high, `d` metres away. */
const pixelsDe = (m: number, d: number): number =>
  Math.round((m * ECRAN.px) / (2 * Math.max(1, d) * Math.tan(ECRAN.fov / 2 / DEG)));

/** Metres between neighbours along a piste, from the closest to the farthest. */
function ecarts(stations: readonly StationBalise[]): string {
  // Dropping the first station shifts the indices by one, so `stations[i]` is the one before `b`.
  // The list must already be in order along the piste. A lone station has no neighbour and yields
  // a dash instead of Infinity.
  const pas = stations
    .slice(1)
    .map((b, i) => Math.round(Math.hypot(b.x - stations[i].x, b.z - stations[i].z)));
  return pas.length ? `${Math.min(...pas)} à ${Math.max(...pas)} m` : '—';
}

/** Markers as they stand: how tall, how far from the piste, how large their signs look from there. */
function balises() {
  const stations = toutesLesStations();
  // Looks at direct children of the scene and by name: a lot that is renamed or put into a group
  // would count as not built.
  const lots = etatVue.scene.children.filter(({ name }) => name === 'balises') as Mesh[];
  const posees = lots.flatMap((lot) => [...piecesDe(lot)]);
  if (!posees.length) {
    console.log('[balises] pas construit (ENABLE_BALISES=false, ou aucune piste nommée)');
    return null;
  }
  // For each drawn marker, the ground distance to the nearest station point. Drawn pieces and
  // stations are matched by nearness here, not by their order in the lists.
  const loin = posees.map(({ milieu: { x, z } }) =>
    Math.min(...stations.map((s) => Math.hypot(s.x - x, s.z - z))),
  );
  // Height of each foot over the drawn snow: the middle less half the height, less the ground
  // there. Zero is flush, a negative value is sunk. It supposes upright markers, since the size is
  // taken along a piece's own axes.
  const pieds = posees.map(
    ({ milieu: { x, y, z }, taille }) => y - taille.y / 2 - hDessineXZ(x, z),
  );
  // The first piece stands for the whole set, and its width is taken as the size of the sign.
  const { x: signe_m, y: haut } = posees[0].taille;
  const med = quantile(loin, 0.5);
  // Apparent size from the median distance. A sign of 1 m seen from 10 m gives 1080 / (2 × 10 ×
  // tan 27.5°), about 104 pixels, and counts as readable; from 20 m it has 52 and is borderline.
  const px = pixelsDe(signe_m, med);
  const lisible = px >= 60 ? '✅ lisible' : px >= 30 ? '⚠️ juste' : '⛔ illisible';
  const pistes = [...parCle(stations, ({ nom }) => nom)].map(([nom, toutes]) => {
    // Sorting by number gives `ecarts` its neighbours and puts the two ends of the piste first and
    // last. A group from parCle holds at least one item, so both ends exist; with a single station
    // they are the same one.
    const rangees = [...toutes].sort((p, q) => p.num - q.num);
    const [bas, sommet] = [rangees[0], rangees.at(-1)!];
    return {
      ...{ nom, couleur: BAL_TEINTES[bas.couleur]?.mot ?? '?', stations: toutes.length },
      ...{ ecarts: ecarts(rangees), bas_m: Math.round(bas.y), haut_m: Math.round(sommet.y) },
    };
  });
  const releve = {
    ...{ balises: posees.length, appels: lots.length, hauteur_m: arrondi(haut), voulue_m: BAL_H },
    pied_m: { bas: arrondi(Math.min(...pieds)), haut: arrondi(Math.max(...pieds)) },
    distance_axe_m: { mediane: arrondi(med, 1), max: arrondi(Math.max(...loin), 1) },
    ...{ signe_m: arrondi(signe_m), signe_px: px, lisible, pistes },
  };
  // The height that was measured on the drawn piece may differ from the wanted one by 2 cm before
  // it is reported as a deviation.
  console.log(
    `🪧 ${posees.length} balises de ${haut.toFixed(2)} m (voulu ${BAL_H} m ${Math.abs(haut - BAL_H) <= 0.02 ? '✅' : '⛔ ÉCART'})\n   👁️ signe de ${signe_m.toFixed(2)} m : ${px} px de haut à ${Math.round(med)} m  ${lisible}`,
  );
  console.table(pistes);
  return releve;
}

/**
 * Indexed by the state number of a stake, so the order must follow the numbers in the stakes'
 * module. It stands below `chutes`, which is fine because that function reads it when called,
 * after the module has loaded.
 */
const ETATS = ['debout', 'en vol', 'à terre', 'se relève'];

/** Where each stake stands, in the order in which they were planted. */
const placesDes = ({ liste }: Piquets) =>
  liste.map(({ x, z, cap, etat }) => {
    const [u, v] = [enCarte(x), enCarte(z)];
    // The map's centre is at 0.5, 0.5, so doubling the distance from it gives 1 at the middle of
    // an edge: 0.8, 0.9 gives 2 × 0.5 = 1. The remainder keeps its sign in JavaScript, hence the
    // added turn: -90° becomes 270°.
    return {
      ...{ ou: ou(u, v), u: arrondi(u, 4), v: arrondi(v, 4) },
      rayon_normalise: arrondi(2 * Math.hypot(u - 0.5, v - 0.5), 3),
      ...{ cap_deg: arrondi((((cap * DEG) % 360) + 360) % 360, 1), etat: ETATS[etat] },
    };
  });

/** Poles of each piste, how far from its axis they stand, and how tall they look from there. */
function placesJalons() {
  // Worked out once for the whole list, since each call walks along the pistes again and every
  // pole is then compared with all of the points.
  const axes = axesPistes();
  const places = lesJalons.liste.map((p) => lePlusPres(axes, p));
  const distances = places.map(([, d]) => d);
  const [min, med, max] = [0, 0.5, 1].map((q) => arrondi(quantile(distances, q), 1));
  const px = pixelsDe(BAL_H, med);
  const lisible = px >= 40 ? '✅ lisible' : px >= 20 ? '⚠️ juste' : '⛔ trop fin';
  // A pole counts for the piste whose axis is nearest, not for the one it was planted for. Where
  // two pistes run close together, some poles may therefore be counted with the neighbour.
  const par_piste = parNombre(places.map(([{ nom }]) => nom));
  // The factor 200 turns a radius in metres into a diameter in centimetres: 0.02 gives 4 cm. The
  // last line calls eclats, so printing this table also moves the reflectors on by eight steps.
  tableau(
    [
      `🚩 ${places.length} jalons · hauteur ${BAL_H.toFixed(2)} m (= celle des balises) · Ø ${Math.round(200 * JAL_R)} cm · un tous les ${JAL_PAS} m des deux côtés`,
      `📍 distance à l'axe : médiane ${med} m · min ${min} m · max ${max} m`,
      `👁️ ${px} px de haut à ${Math.round(med)} m  ${lisible}`,
      `💥 ${jalonsFauches} fauchés depuis le chargement · ${lesJalons.bouges.length} au sol en ce moment`,
      ditEclats(eclats()),
    ].join('\n   '),
    Object.entries(par_piste).map(([nom, n]) => [n, `  ${nom}`]),
    [-4],
  );
  return { distance_axe_m: { min, med, max }, hauteur_px: px, lisible, par_piste };
}

/**
 * Poles beside the pistes; `true` tries out how they fall. `cata` tells of their reflectors, `cout`
 * what these cost, `eteint` puts them out, `{ k, y0, y1, d0, couleur }` sets them.
 */
function jalons(
  o?: boolean | 'eteint' | 'cout' | 'cata' | Record<'k' | 'y0' | 'y1' | 'd0' | 'couleur', number>,
) {
  if (!reglagesJeu.ENABLE_JALONS) {
    console.log('[jalons] éteint (ENABLE_JALONS=false)');
    return undefined;
  }
  // Settings are handled before the check for an empty list, so reflectors can be set while the
  // mountain is still loading.
  if (typeof o === 'object') {
    const { k, y0, y1, d0, couleur } = o;
    regle(reglagesCata, {
      ...{ JAL_CATA_K: k, JAL_CATA_Y0: y0, JAL_CATA_Y1: y1, JAL_CATA_D0: d0 },
      JAL_CATA_COUL: couleur,
    });
    catadioptresRegle();
    console.log('🔆 catadioptres réglés :', reglagesCata);
    // A copy, so that the caller's result keeps these values when the shared settings change
    // later.
    return { ...reglagesCata };
  }
  // Everything below may count on at least one pole. The report on reflectors needs it, since its
  // search for the nearest pole throws on an empty list.
  if (!lesJalons.liste.length) {
    console.log('[jalons] pas construit (aucune piste nommée, ou la montagne se charge encore)');
    return undefined;
  }
  if (o === 'eteint') return `${catadioptresEteint()} pastille(s) éteinte(s)`;
  if (o === 'cout') return coutCatadioptres();
  if (o === 'cata') return catadioptres();
  // Entries are evaluated from top to bottom: placesJalons steps the reflectors before those
  // alight are counted just below it, so that count belongs to the same state as the printed
  // table.
  return {
    ...{ poses: lesJalons.liste.length, a_terre: lesJalons.bouges.length },
    ...{ fauches: jalonsFauches, hauteur_m: BAL_H, un_tous_les_m: JAL_PAS },
    ...placesJalons(),
    catadioptres_allumes: lesJalons.liste.filter((p) => lueurDe(p) > 0).length,
    essais: o ? chutes(lesJalons, [25, 60, 100]) : [],
    liste: placesDes(lesJalons),
  };
}

/**
 * No-entry crosses. `essai` knocks one over at `valeur` km/h, `raz` stands all up, `ombres` lets them
 * throw shadows or not, `{ uneSur, devant }` builds them anew.
 */
async function croix(
  o?: 'essai' | 'raz' | 'ombres' | Parameters<typeof croixRegle>[0],
  valeur?: number | boolean,
) {
  // A missing speed becomes NaN and falls back to 90 km/h; 0 does so too, so a trial at standstill
  // can't be asked for. It returns before the settings are touched.
  if (o === 'essai') return chutes(lesCroix, [Number(valeur) || 90]);
  if (o === 'raz') {
    const n = croixRedresse();
    console.log(`🚫 ${n} croix redressée(s)`);
    return n;
  }
  const tient = await croixReglees(typeof o === 'object' ? o : undefined);
  // Read after the await, because new settings build the crosses again and lots gathered earlier
  // could be out of date. Several crosses may share a lot, and the set keeps each lot once.
  const lots = new Set(lesCroix.liste.map(({ lot }) => lot));
  if (o === 'ombres') {
    // Anything but an explicit false switches shadows on, so leaving the value out does too.
    const on = valeur !== false;
    for (const lot of lots) projette(lot, on);
    console.log(`🌑 ombre ${on ? 'ALLUMÉE' : 'coupée'} sur ${lots.size} lot(s)`);
    return lots.size;
  }
  const marques = rochersMarques().length;
  const dont_poses = editObjects.filter(({ type }) => croixEstRocherMarque(type)).length;
  // Found by subtraction, not counted: 12 marked rocks of which 5 were placed leave 7 sown. This
  // holds as long as the list of marked rocks includes the placed ones.
  const dont_semes = marques - dont_poses;
  const [posees, a_terre] = [lesCroix.liste.length, lesCroix.bouges.length];
  console.log(
    `🚫 croix d'interdiction : ${posees} posée(s) sur ${marques} rocher(s) marqué(s) (${dont_poses} posé(s) + ${dont_semes} semé(s)), une sur ${tient.uneSur} · ${a_terre} à terre`,
  );
  return {
    ...{ posees, a_terre, rochers_marques: marques, dont_poses, dont_semes, lots: lots.size },
    ...{ projettent: [...lots].filter((l) => l.castShadow).length, hauteur_m: CRX_HAUT },
    cases_grille: lesCroix.grille.size,
    ...{ ...tient, liste: placesDes(lesCroix) },
  };
}

// ---- nets ----

/** Nets beside the pistes, and what those in view cost now. */
function filets() {
  // Printed before the check for an empty mountain, so the sowing figures can be read even when no
  // net came of them.
  console.log(`⏱️ semis : ${JSON.stringify(filetDiag)}`);
  const total = OBSTACLES.filter((o) => o.filet).length;
  if (!total) {
    console.log('[filets] rien de semé (ENABLE_PISTE_FILETS=false, ou tout est effacé à la gomme)');
    return undefined;
  }
  const { projectionMatrix, matrixWorldInverse } = etatVue.camera;
  // Projection times the inverse of the camera's world matrix gives the view volume in world
  // space. Both matrices are taken as they stand, so the count belongs to the camera's last
  // update.
  const vue = new Frustum().setFromProjectionMatrix(
    new Matrix4().multiplyMatrices(projectionMatrix, matrixWorldInverse),
  );
  let [appels, dessines, triangles, vus] = [0, 0, 0, 0];
  const [m, sphere] = [new Matrix4(), new Sphere()];
  for (const d of dessins()) {
    // Nets are recognised by the identity of their first material, not by a name. Drawings that
    // aren't instanced are passed over because the loop below needs a matrix for each copy.
    if (!('isInstancedMesh' in d.objet) || d.materiaux[0] !== matiereFilet()) continue;
    const lot = d.objet as unknown as InstancedMesh;
    appels += d.appels;
    dessines += d.copies;
    triangles += d.triangles;
    if (!lot.geometry.boundingSphere) lot.geometry.computeBoundingSphere();
    for (let i = 0; i < lot.count; i++) {
      lot.getMatrixAt(i, m);
      // The geometry's sphere is shared by the copies, so it is copied before being moved into
      // place. The copy's matrix is used without that of the lot, which takes the lots to lie at
      // the scene's origin.
      if (vue.intersectsSphere(sphere.copy(lot.geometry.boundingSphere!).applyMatrix4(m))) vus++;
    }
  }
  // An average over drawn copies, 0 when none is drawn, which avoids a division by zero. 120,000
  // triangles for 40 copies make 3,000 each; 500 nets in total would then be reported as 1.5 M.
  const un = dessines ? Math.round(triangles / dessines) : 0;
  const scene = etatVue.renderer!.info.render;
  const millions = (n: number, decimales = 2): string => `${(n / 1e6).toFixed(decimales)} M`;
  console.log(
    `🧡 ${total} filets · ${appels} appels de dessin · ${un} triangles pièce (${millions(total * un, 1)} au total)\n   dans le champ de vision MAINTENANT : ${vus} filets, ${millions(vus * un)} triangles — la scène entière en dessine ${millions(scene.triangles)} en ${scene.calls} appels`,
  );
  return { filets: total, appels, dessines, triangles_un: un, dans_le_champ: vus };
}

/** The net nearest to the camera, at a person's height: its mesh, then as one rides past. */
async function photosFilet() {
  const filets = OBSTACLES.filter((o) => o.filet).map(({ u, v }) => ({ x: wX(u), z: wZ(v) }));
  // Must stay ahead of the search for the nearest net, which throws on an empty list.
  if (!filets.length) return '[filet] aucun filet sur la montagne';
  const [{ x, z }, loin] = lePlusPres(filets, etatVue.camera.position);
  // A switch that changes nothing and returns an undo that does nothing: the pictures show the
  // nets as they are now.
  const telQuel = () => () => {};
  const ecrites = await Promise.all([
    ...avecSans(vueDe(x, z, 40, 7, 1.6, 1), ['filet-pres'], telQuel),
    ...avecSans(vueDe(x, z, 130, 13, 2.2, 1), ['filet-loin'], telQuel),
  ]);
  return { x: Math.round(x), z: Math.round(z), a_m: Math.round(loin), ecrites };
}

/**
 * Mesh of the nets; `voir` takes pictures of one. `{ colonnes, rangees }` sets its cells, `fils` parts
 * them again, `filPx` is the width of a cord: all nets show it at once.
 */
function filet(o?: 'voir' | Partial<typeof MAILLE>) {
  if (o === 'voir') return photosFilet();
  // Applied before the mesh is read, so the report describes the new cells and not the former
  // ones.
  if (o) mailleRegle(o);
  const releve = filetMaille();
  const { maille_cm, cordon_mm, colonnes, rangees, largeur_filet_m } = releve;
  console.log(
    `[filet] maille ${maille_cm} cm · cordon ${cordon_mm} mm · ${colonnes}×${rangees} mailles sur ${largeur_filet_m} m`,
  );
  const dessines = dessins().filter(({ materiaux }) => materiaux[0] === matiereFilet());
  return { ...releve, filets_autour: dessines.reduce((n, { copies }) => n + copies, 0) };
}

// ---- flags ----

const drapeauxPoses = (): recObjet[] => editObjects.filter(({ type }) => genre(type).oriflamme);

/** Do the flags at the starts stand on the gates of their races? */
export function oriflammesPorte() {
  // The heading comes from the object in the scene, not from the `rotY` of its record, so the
  // check sees the flag as it is turned now.
  const poses = drapeauxPoses().map(({ u, v, root }) => ({
    x: wX(u),
    z: wZ(v),
    r: root.rotation.y,
  }));
  return diagnosticOriflammes(etatDescente.COURSES, poses);
}

/** A flag `dist` metres in front of the camera, as a picture. It is back before the next image. */
async function oriflammeDevant(dist = 14) {
  const [rec] = drapeauxPoses();
  if (!rec) {
    console.log('⛔ aucun oriflamme');
    return undefined;
  }
  const { root } = rec;
  const { camera } = etatVue;
  const meshes: Mesh[] = [];
  pourChaqueMesh(root, (mesh) => meshes.push(mesh));
  const visibles = [root, ...meshes].map((o) => [o, o.visible] as const);
  // Position and both forms of the turn are kept. In three.js, rotation and quaternion rewrite
  // each other when set, so changing the one below changes the other as well.
  const remets = [root.position, root.quaternion, root.rotation].map(photo);
  const vers = camera.getWorldDirection(new Vector3()).setY(0).normalize();
  let envoi: Promise<boolean>;
  // Must be read before the flag joins the scene, since `add` takes an object away from its former
  // parent.
  const { parent } = root;
  try {
    // Nothing is drawn of what sleeps.
    etatVue.scene.add(root);
    root.position.copy(camera.position).addScaledVector(vers, dist);
    // Its foot stays out of the snow where the slope rises before the camera.
    const { x, y, z } = root.position;
    // Worked in numbers: with the camera at 1802 m the foot goes to 1799.8 m, but where the snow
    // lies at 1801 m it is set there.
    root.position.y = Math.max(y - 2.2, hDessineXZ(x, z));
    // Turns the flag's +z side back toward the camera. For a view along -z this gives 0, as the
    // camera then stands on its +z side.
    root.rotation.set(0, Math.atan2(-vers.x, -vers.z), 0);
    for (const [o] of visibles) o.visible = true;
    root.updateWorldMatrix(true, true);
    // The picture is drawn within this call; what remains pending is its delivery. That is why the
    // flag can be put back before the promise settles.
    envoi = capHorsEcran('oriflamme-devant', 1280, 720, camera);
  } finally {
    // Runs even when the capture throws. Parent first, then place and visibility, and the world
    // matrices last, because they depend on all of these.
    parent?.add(root);
    for (const remet of remets) remet();
    for (const [o, v] of visibles) o.visible = v;
    root.updateWorldMatrix(true, true);
  }
  return envoi;
}

/**
 * Indexed by the `side` of a three.js material: 0 is the front, 1 the back, 2 both.
 */
const COTES = ['avant', 'arriere', 'double'];

function imageDe(mat: MeshStandardMaterial | undefined): string {
  // Tells apart a material without a map from a map whose image isn't there, such as one still
  // loading. An image that doesn't give its size shows question marks.
  if (!mat?.map) return 'AUCUNE';
  const image = mat.map.image as { width?: number; height?: number } | null | undefined;
  return image ? `${image.width ?? '?'}x${image.height ?? '?'}` : 'objet sans image';
}

function piece(mesh: Mesh, en_lot: boolean) {
  // Where a mesh has several materials, the first one speaks for it. The scale below is read from
  // the world matrix, which the caller must have brought up to date.
  const mat = materiauxDe(mesh)[0] as MeshStandardMaterial | undefined;
  return {
    ...{ maillage: mesh.name || '(sans nom)', visible: mesh.visible },
    ...{ en_lot, projette: mesh.castShadow },
    echelle: arrondi(new Vector3().setFromMatrixScale(mesh.matrixWorld).x, 3),
    ...{ materiau: mat?.name || '(sans nom)', carte: imageDe(mat) },
    ...{ uv: mesh.geometry.hasAttribute('uv'), face: mat ? COTES[mat.side] : '?' },
    couleur: mat?.color ? `#${mat.color.getHexString()}` : '?',
    ...{ transparent: mat?.transparent ?? '?', opacite: mat?.opacity ?? '?' },
    rendu: mesh.frustumCulled ? 'triable' : 'toujours dessine',
  };
}

/** Each mesh of the placed objects of a type, with what decides whether one sees it. */
function oriflammes(type = 'plume') {
  // The type is a pattern, whatever the case of its letters, so `plume` also matches longer names.
  // Text that isn't a valid pattern throws here.
  const filtre = new RegExp(type, 'i');
  const liste = editObjects
    .filter((rec) => filtre.test(rec.type))
    .map(({ u, v, root }) => {
      root.updateWorldMatrix(true, true);
      let parents_visibles = true;
      // One hidden ancestor is enough to hide the flag. The walk starts above the root, whose own
      // visibility is therefore reported separately.
      root.traverseAncestors((o) => {
        parents_visibles &&= o.visible;
      });
      const parts: ReturnType<typeof piece>[] = [];
      pourChaqueMesh(root, (mesh) => parts.push(piece(mesh, estEnLot(root))));
      const place = { u: arrondi(u, 4), v: arrondi(v, 4) };
      return { ...place, racine_visible: root.visible, parents_visibles, parts };
    });
  const toiles = liste.flatMap(({ parts }) => parts.filter((p) => /toile/i.test(p.materiau)));
  // A lot draws what it hides.
  const cachees = toiles.filter((t) => !t.visible && !t.en_lot).length;
  // Counts cloths without a map at all; a map whose image is absent carries another text and isn't
  // included.
  const nues = toiles.filter(({ carte }) => carte === 'AUCUNE').length;
  console.log(`🪶 ${liste.length} oriflamme(s) :`, liste[0] ?? null);
  console.log(`   → ${toiles.length} toile(s) · ${nues} sans carte · ${cachees} masquée(s)`);
  return liste;
}

/** One flag's cloth with all else hidden, as a picture. */
async function drapSeul(i = 0) {
  const rec = drapeauxPoses()[Math.trunc(i)];
  if (!rec) return `⛔ pas de drapeau ${i}`;
  const toiles: Mesh[] = [];
  pourChaqueMesh(rec.root, (mesh) => {
    if (/toile/i.test(materiauxDe(mesh)[0].name)) toiles.push(mesh);
  });
  // When several meshes carry a cloth material, the last one found is taken.
  const toile = toiles.at(-1);
  if (!toile) return '⛔ pas de maillage de toile sur ce drapeau';
  const visibles = new Map<Object3D, boolean>();
  // The whole scene is noted before anything is hidden, so that what was hidden before stays
  // hidden afterwards.
  etatVue.scene.traverse((o) => visibles.set(o, o.visible));
  // The `true` measures the vertices themselves instead of turning the geometry's box, which would
  // come out too large for a slanted cloth.
  const boite = new Box3().setFromObject(toile, true);
  const [c, s] = [boite.getCenter(new Vector3()), boite.getSize(new Vector3())];
  const nom = `toile-seule-${i}`;
  let envoi: Promise<boolean>;
  try {
    for (const o of visibles.keys()) o.visible = false;
    toile.visible = true;
    // three.js skips everything under a hidden object, so the chain of parents must be visible
    // too. Lights elsewhere in the scene stay hidden with the rest.
    toile.traverseAncestors((o) => {
      o.visible = true;
    });
    // The camera backs off by 2.2 times the cloth's diagonal, at least 4 m: a box of 1 × 3 × 0.2 m
    // has a diagonal of 3.17 m and is seen from about 7 m. photoDe draws at once, so visibility
    // can be restored before the await.
    envoi = photoDe(nom, c, new Vector3(0, 1, Math.max(4, 2.2 * s.length())));
  } finally {
    for (const [o, v] of visibles) o.visible = v;
  }
  const taille = s.toArray().map((m) => m.toFixed(2));
  return `captures/${nom}.png ${(await envoi) ? 'écrite ✅' : 'refusée ⛔'} · taille du maillage ${taille.join('×')} m`;
}

/** Turns a flag to a heading in degrees, until the page is loaded again. */
function drapTourne(i = 0, deg = 0) {
  const poses = drapeauxPoses();
  const rec = poses[Math.trunc(i)];
  if (!rec) return `⛔ pas de drapeau ${i} (il y en a ${poses.length})`;
  // The record is changed first, in radians, and the object is then placed from it.
  rec.rotY = deg / DEG;
  edPlaceRec(rec);
  // Lots hold copies of the places.
  if (estEnLot(rec.root)) decorRegroupeBascule();
  return `drapeau ${i} tourné à ${deg}°`;
}

/** Point of an object that is farthest from its mast, in the world. */
function pointe(root: Object3D): Vector3 | null {
  // Stays null when there is no vertex off the mast's axis, as the comparison is strict and starts
  // at 0.
  let [loin, bout]: [number, Vector3 | null] = [0, null];
  const p = new Vector3();
  pourChaqueMesh(root, (mesh) => {
    const { position } = mesh.geometry.attributes;
    for (let i = 0; i < position.count; i++) {
      p.fromBufferAttribute(position, i);
      // Sum of the two offsets, not the true distance: (2, 2) counts 4 and beats (3, 0). It is
      // measured in each mesh's own coordinates, while the result goes through its world matrix,
      // which must be current.
      const d = Math.abs(p.x) + Math.abs(p.z);
      if (d > loin) [loin, bout] = [d, p.clone().applyMatrix4(mesh.matrixWorld)];
    }
  });
  return bout;
}

/** Where flags look as drawn, in memory and in the file that places them. */
async function drapeaux(type = 'Drapeau-plume') {
  const filtre = new RegExp(type, 'i');
  // A file that can't be read gives null and the report goes on without it. The result then says
  // `(non lu)`, which differs from 0, a file that holds no such flag.
  const fichier = await litMontagne(MAP_FILE).then(
    (objets) => objets.filter(({ t }) => filtre.test(t)),
    (e) => {
      muet(e, 'sonde:drapeaux');
      return null;
    },
  );
  const liste = editObjects
    .filter((rec) => filtre.test(rec.type))
    .map(({ u, v, root, rotY }) => {
      root.updateWorldMatrix(true, true);
      const avant = new Vector3(0, 0, 1).transformDirection(root.matrixWorld);
      // Heading of the object's +z axis as drawn: 0 toward +z, a quarter turn toward +x. Comparing
      // it with `rotY` shows whether the scene and the record agree.
      const cap = Math.atan2(avant.x, avant.z);
      const bout = pointe(root)?.sub(root.position);
      // An entry in the file is matched by place, within 0.0001 on both map axes; the first that
      // fits wins. No match gives null for its turn, whereas an entry that has none reads 0.
      const lu = fichier?.find((o) => Math.abs(o.u - u) < 1e-4 && Math.abs(o.v - v) < 1e-4);
      // The difference is reduced by angleProche before it becomes degrees. The second use
      // compares with the direction from the map's centre to the flag, which stands for downhill
      // here.
      const ecart = (a: number): number => arrondi(angleProche(cap - a) * DEG, 1);
      return {
        ...{ ou: ou(u, v), fichier_r: lu ? arrondi(lu.r ?? 0, 3) : null },
        ...{ registre_rotY: arrondi(rotY, 3), cap_rendu: arrondi(cap, 3) },
        pointe_deg: bout ? arrondi(Math.atan2(bout.x, bout.z) * DEG, 1) : null,
        ...{ ecart_deg: ecart(rotY), vs_descente_deg: ecart(Math.atan2(u - 0.5, v - 0.5)) },
      };
    });
  return { n: liste.length, dansLeFichier: fichier?.length ?? '(non lu)', liste };
}

// ---- grass and trees ----

/** White grass around the camera; `on` lets it throw shadows or not. */
function herbe(on?: boolean) {
  const lots = dessins().filter(({ materiaux: [m], copies }) => m.name === 'herbe' && copies > 0);
  if (!lots.length)
    return '⛔ aucune herbe autour de la caméra — le semis n’est pas passé, ou il n’y en a pas ici';
  // Tested against undefined, so that false can switch shadows off while a call without a value
  // changes nothing.
  if (on !== undefined) for (const { objet } of lots) projette(objet, on);
  const m = new Matrix4();
  return {
    lots: lots.length,
    copies: lots.reduce((n, l) => n + l.copies, 0),
    triangles_M: arrondi(lots.reduce((n, l) => n + l.triangles, 0) / 1e6, 2),
    voir: lots.slice(0, 3).map(({ objet }) => {
      // The first copy shows where a lot lies; its matrix gives the place within the lot's own
      // frame.
      (objet as unknown as InstancedMesh).getMatrixAt(0, m);
      const [x, y, z] = new Vector3().setFromMatrixPosition(m).toArray().map(Math.round);
      return { x, y, z };
    }),
    projette_une_ombre: lots.every(({ objet }) => objet.castShadow),
  };
}

/** Trees of the mountain, by what has put them there. */
function sapinsCompte() {
  const par_source = Object.fromEntries(sapinsSemes.map((s) => [s.source, s.arbres.length]));
  // Placed trees are added under a key of their own, next to the counts by source.
  par_source['posé à la main'] = editObjects.filter(({ type }) => type === 'tree').length;
  const roles = sapinsParRole();
  const { sapins, billboards, imposteurs, ombres } = roles;
  console.log(
    `🌲 ${sapins} SAPINS
   + ${billboards} dans les montagnes du fond, où personne ne glisse
   (${imposteurs} imposteurs et ${ombres} ombres : les mêmes arbres, dessinés autrement selon la distance)`,
    par_source,
  );
  return { ...roles, par_source };
}

/**
 * An unnamed material has an empty name, so its class, such as MeshStandardMaterial, is shown
 * instead.
 */
const matiereDe = ({ name, type }: Material): string => name || type;

/** The largest families of what is drawn: when trees are switched off, none of theirs may be left. */
function arbresVus() {
  const oublies = new Set<Object3D>(sapinsHorsRegistre());
  const familles = [
    ...parCle(dessins(), ({ nom, materiaux, objet }) => {
      // The row of text built here is also the key of the family: drawings that share origin,
      // name, material and number of vertices fall together.
      const points = objet.geometry.attributes.position?.count ?? 0;
      const note = SAPINS.get(objet);
      const orphelin = oublies.has(objet) ? 'estSapin HORS REGISTRE' : '—';
      const origine = note ? `REGISTRE ${note.source}/${note.role}` : orphelin;
      return `${origine} | ${nom || '(sans nom)'} | mat ${matiereDe(materiaux[0])} | ${points} pts`;
    }),
  ]
    .map(([quoi, siens]) => {
      // Place of the family's first object alone. For an instanced lot it is the lot's own origin,
      // not that of a copy.
      const [x, , z] = siens[0].objet.getWorldPosition(new Vector3()).toArray().map(Math.round);
      return { quoi, n: siens.reduce((n, d) => n + d.copies, 0), objets: siens.length, x, z };
    })
    .sort((a, b) => b.n - a.n);
  // Looks at the object's own flag and whether it still has a parent; a hidden ancestor isn't
  // noticed here.
  const vus = [...SAPINS].filter(([objet]) => objet.visible && objet.parent);
  const par_source = parNombre(vus.map(([, { source, role }]) => `${source}/${role}`));
  const [registre_visible, registre_total] = [vus.length, SAPINS.size];
  console.log(
    `🌲 sapins_visibles=${reglagesSapins.ENABLE_SAPINS} — registre : ${registre_visible} entrée(s) ENCORE VISIBLES sur ${registre_total}`,
    par_source,
    `\n🔎 les 25 plus grosses familles VISIBLES de la scene (sans aucun filtre de nom) :`,
  );
  console.table(familles.slice(0, 25));
  return { registre_visible, registre_total, par_source, familles: familles.slice(0, 25) };
}

/**
 * Limits what can be typed, not what exists: a rank beyond the list is answered by the commands
 * themselves with a message.
 */
const DRAPEAU = entier(0, 999, 'le rang d’un drapeau');

/**
 * Ties each command to the arguments it accepts. A list of lists holds alternatives, as for
 * `jalons`; a flat list holds arguments in sequence, as for `drapTourne`. A new form of call must
 * be entered here as well as in its function.
 */
export const commandes = {
  balises: prend(rien, balises),
  jalons: prend(
    [
      [oui],
      [mot('eteint', 'cout', 'cata')],
      [champs({ k: nombre(), y0: nombre(), y1: nombre(), d0: nombre(), couleur: COULEUR })],
    ],
    jalons,
  ),
  croix: prend(
    [
      [mot('essai'), nombre(0, 300, 'des km/h')],
      [mot('raz')],
      [mot('ombres'), oui],
      [doses('uneSur', 'devant', 'ray')],
    ],
    croix,
  ),
  filets: prend(rien, filets),
  filet: prend([[mot('voir')], [champs(FILS)]], filet),
  oriflammesPorte: prend(rien, oriflammesPorte),
  oriflammeDevant: prend(nombre(1, 1000, 'des mètres'), oriflammeDevant),
  oriflammes: prend(motif, oriflammes),
  drapSeul: prend(DRAPEAU, drapSeul),
  drapTourne: prend([DRAPEAU, nombre(-3600, 3600, 'des degrés')], drapTourne),
  drapeaux: prend(motif, drapeaux),
  herbe: prend(oui, herbe),
  sapinsCompte: prend(rien, sapinsCompte),
  arbresVus: prend(rien, arbresVus),
} satisfies Commandes;
