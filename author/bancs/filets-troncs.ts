// Nets and logs: does a net hold, how deep is it dented, and where does a log go that was hit? The
// game's own functions answer, and what they have moved is put back.
import { Box3, Vector3 } from 'three';
import { arrondi, clampv, lerpv } from '../../commun/calcul';
import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { etatLuge, PAS_S, VITESSE_MS } from '../../etat/etat-luge';
import { editObjects, type recObjet } from '../../etat/etat-objets';
import { reglages as chocs } from '../../ride/chocs/choc';
import { hitObstacleAt } from '../../ride/chocs/collision';
import type { LogRecord, ObstacleRecord } from '../../ride/chocs/formes-chocs';
import { OBSTACLES } from '../../ride/chocs/obstacles';
import { estTour, TOURS, TRONCS } from '../../ride/chocs/troncs';
import {
  majTroncs,
  troncEssaie,
  troncPousse,
  troncsPeints,
  trScars,
} from '../../ride/chocs/troncs-jeu';
import { hU } from '../../terrain/hauteurs/elevation';
import { penteDeg } from '../../terrain/objets/pose-decor';
import { loinDePiste, surPiste } from '../../terrain/pistes/pistes-grille';
import { bougeRacine } from '../../world/decor/decor-regroupe';
import { filetsSouples, souple } from '../commandes/commandes-filets';
import { contexteConsole } from '../contexte-console';
import { type Commandes, champs, entier, mot, nombre, oui, prend, tout } from '../prend';
import { ou } from '../probes/world/lieux';
import { assiseBois } from './assise-bois';
import { parmi } from './collisions';
import { essaie, lance } from './essai';
import { mediane, quantile } from './mesures';

/**
 * Degrees in one radian. Multiply by it to get degrees for reports, divide by it to feed the Math
 * functions: 90 / DEG is about 1.571.
 */
const DEG = 180 / Math.PI;

interface Place {
  u: number;
  v: number;
}

/**
 * u and v are fractions of the map, so the distance becomes metres once multiplied by worldMeters.
 * The sled's place is read at the call, so the same list can sort differently after the sled has
 * moved.
 */
const aLaLuge = ({ u, v }: Place): number =>
  Math.hypot(u - etatLuge.rx, v - etatLuge.rz) * worldMeters;

/**
 * Sorts a copy, so the caller's list keeps its order, while the elements stay the same objects and
 * can still be compared by identity. An empty list gives an empty one, and callers that take the
 * first element must expect undefined.
 */
const proches = <T extends Place>(liste: readonly T[]): T[] =>
  [...liste].sort((a, b) => aLaLuge(a) - aLaLuge(b));

// ---- nets ----

const filetsPoses = (): recObjet[] => editObjects.filter(({ type }) => type === 'filet');

/** How nets give way, and which dents live now. */
function deformation(nets: typeof import('../../world/hors-jeu/filets-deforme')) {
  // Called without an argument, filetDeformeRegle serves here as a reading: the live dents are
  // split off and what stays in r are the tuning values.
  const { creux_m, etirements, ...r } = nets.filetDeformeRegle();
  return {
    actif: souple.on,
    creux_max_cm: Math.round(100 * r.FIL_DEF_PROF),
    rayon_m: r.FIL_DEF_RAYON,
    etirement_max: r.FIL_DEF_ETIRE,
    // By then less than a sixteenth is left.
    retour_s: arrondi(2.8 * r.FIL_DEF_AMORTI, 1),
    freq_hz: r.FIL_DEF_FREQ,
    en_mouvement: creux_m.length,
    creux_actuels_cm: creux_m.map((m) => arrondi(100 * m, 1)),
    etirements: etirements.map((e) => arrondi(e)),
  };
}

/**
 * Hands its argument back so that a command can print the report and return it in one expression.
 */
function ditDeformation(r: ReturnType<typeof deformation>): typeof r {
  console.log(
    `💥 déformation des filets : ${r.actif ? 'ACTIVE' : '⛔ éteinte'} · creux max ${r.creux_max_cm} cm sur un rayon de ${r.rayon_m} m, sillon jusqu'à ×${r.etirement_max}` +
      ` · retour en ${r.retour_s} s · ${r.en_mouvement} filet(s) en train de bouger` +
      (r.actif ? '' : '\n   ⛔ éteinte : aucun creux ne peut se dessiner.'),
  );
  return r;
}

/**
 * How a net gives way. "essai" hits the nearest one, `angle` degrees off its line at `kmh`; "creuse"
 * leaves the dent to be looked at, "plat" smooths all, "raz" wakes supple nets without a dent. A
 * record tunes them.
 */
async function filetDef(
  o?: 'essai' | 'creuse' | 'plat' | 'raz' | { on?: boolean },
  angle = 90,
  kmh = 90,
): Promise<object | string> {
  const nets = await import('../../world/hors-jeu/filets-deforme');
  if (typeof o === 'object') {
    // The on switch belongs to filetsSouples, so it is taken out before the rest goes to
    // filetDeformeRegle. Switching off also clears the dents, after the new tuning has been set.
    const { on, ...r } = o;
    if (on !== undefined) await filetsSouples(on);
    nets.filetDeformeRegle(r);
    if (on === false) nets.filetsRaz();
  }
  if (o === 'raz' || o === 'creuse') await filetsSouples();
  if (o === 'raz' || o === 'plat') nets.filetsRaz();
  // A record, "plat", "raz" and a call without an argument all end here with the report. What
  // follows is the simulated hit alone.
  if (o !== 'essai' && o !== 'creuse') return ditDeformation(deformation(nets));

  const poses = filetsPoses();
  // Sown nets and nets placed by hand compete in one list and the one nearest to the sled is hit.
  // The test for "posé à la main" below relies on getting the very same object back.
  const [cible] = proches<Place>([...OBSTACLES.filter(({ filet }) => filet), ...poses]);
  if (!cible) return '⛔ aucun filet, ni semé ni posé';
  const { u, v } = cible;
  const vitesse = kmh / 3.6;
  // Share of the speed that goes straight into the net, over the reference speed and held to 0..1.
  // At 90 km/h, which is 25 m/s, an angle of 90° counts all 25 and one of 20° about 8.6. An angle
  // whose sine is negative gives 0, so no dent.
  const dose = (deg: number): number =>
    clampv((vitesse * Math.sin(deg / DEG)) / chocs.IMPACT_V_REF, 0, 1);
  // dn is the clamped dose across the net, dt the whole speed over the same reference, not
  // clamped. Their ratio grows as the hit gets flatter, which is what stretches the groove.
  const [dn, dt] = [dose(angle), vitesse / chocs.IMPACT_V_REF];
  // Older dents go first, so that the values read after the hit belong to this hit.
  nets.filetsRaz();
  const point = { x: wX(u), y: hU(u, v) + 0.8, z: wZ(v) };
  nets.filetChoc(point.x, point.z, point, dn, dt);
  nets.majFilets(PAS_S);
  const etat = deformation(nets);
  const r = {
    ...etat,
    creux_max_mesure_cm: etat.creux_actuels_cm,
    ou: ou(u, v),
    pose: poses.some((p) => p === cible) ? 'posé à la main' : 'semé le long des pistes',
  };
  // Leaves before the settling loop and the final filetsRaz, as either would take away the dent
  // that is to be looked at.
  if (o === 'creuse') return { ...r, laisse_creuse: true };
  for (let n = 0; n < 90; n++) nets.majFilets(PAS_S);
  // Must be asked before the filetsRaz below: it tells whether the net came back by itself within
  // the 90 steps.
  const plat = nets.filetDeformeRegle().creux_m.length === 0;
  nets.filetsRaz();
  const { FIL_DEF_PROF, FIL_DEF_ETIRE } = nets.reglages;
  const cm = (d: number): string => (100 * FIL_DEF_PROF * d).toFixed(1);
  // Below full dose this is 1 / sin(angle), so 2 at 30°, unless FIL_DEF_ETIRE is lower. The 0.001
  // keeps a hit along the net, where dn is 0, from dividing by zero; the upper limit then applies.
  const sillon = clampv(dt / Math.max(0.001, dn), 1, FIL_DEF_ETIRE);
  console.log(
    `🧪 choc simulé : ${kmh} km/h à ${angle}° → vitesse NORMALE ${(vitesse * Math.sin(angle / DEG)).toFixed(1)} m/s` +
      ` (dose ${dn.toFixed(2)}) → creux ${cm(dn)} cm, sillon ×${sillon.toFixed(2)}\n` +
      `   ⚖️ même vitesse à 20° (rasant) : creux ${cm(dose(20))} cm — la meme vitesse rase la toile sans la creuser : voila « selon l angle ».`,
  );
  return { ...r, referme_a_plat: plat };
}

interface Abordage {
  /** null: the sled never got there. */
  traverse: boolean | null;
  /**
   * Highest speed seen on the way, not the speed at the moment of contact.
   */
  kmh: number;
}

/** Does a net stand at u, v? */
function dansUnFilet({ u, v, rotY, box }: recObjet, ici: Place): boolean {
  // Turns the offset from the net's centre into the net's own axes, where the box is upright and
  // its half sizes hx and hz can be compared directly. The net must have a box; filetPasse filters
  // for that.
  const [c, s] = [Math.cos(rotY), Math.sin(rotY)];
  const [du, dv] = [(ici.u - u) * worldMeters, (ici.v - v) * worldMeters];
  return Math.abs(du * c - dv * s) < box!.hx && Math.abs(du * s + dv * c) < box!.hz;
}

/**
 * Rides into a net from 14 m away, from the side that `sens` names. One that slides along the net and
 * off its end was held.
 */
function aborde(filet: recObjet, filets: readonly recObjet[], sens: 1 | -1, ppi: number): Abordage {
  const { u, v, rotY, box } = filet;
  // Unit vector across the net, along the thinner side of its box. With rotY 0 and hz the smaller
  // half, it is (0, 1), so the sled comes along v.
  const [nx, nz] =
    box!.hz <= box!.hx ? [Math.sin(rotY), Math.cos(rotY)] : [Math.cos(rotY), -Math.sin(rotY)];
  // Metres left to the plane of the net, counted from the starting side. Multiplying by sens makes
  // it start at 14 and fall to 0 or below at the crossing, whichever side is tried.
  const reste = (): number =>
    ((etatLuge.rx - u) * nx + (etatLuge.rz - v) * nz) * worldMeters * sens;
  const loin = (14 * sens) / worldMeters;
  // A heading points along (sin, cos) in u and v, so both signs are turned to make the sled face
  // the net.
  const cap = Math.atan2(-nx * sens, -nz * sens);
  // The start is at 21.6 m/s, about 78 km/h, converted to the sled's own speed unit.
  lance(u + nx * loin, v + nz * loin, cap, 21.6 / VITESSE_MS);
  let vite = 0;
  let pres = 14;
  // A larger ppi allows proportionally more calls of pas, so the sled has the chance to arrive
  // when each call moves it less.
  for (let n = 0; n < 140 * ppi; n++) {
    const { rx, rz } = etatLuge;
    // Place and distance before the step are kept because the crossing lies somewhere between them
    // and the values after it.
    const avant = reste();
    contexteConsole.pas();
    const d = reste();
    vite = Math.max(vite, etatLuge.s);
    pres = Math.min(pres, d);
    if (d > 0) continue;
    // Where it passed the plane of the net.
    const t = avant / Math.max(1e-9, avant - d);
    // With 0.3 m left before the step and -0.1 m after it, t is 0.3 / 0.4 = 0.75, so the crossing
    // is three quarters along the move. Testing the end point instead could miss a thin box.
    const ici = { u: lerpv(rx, etatLuge.rx, t), v: lerpv(rz, etatLuge.rz, t) };
    // All placed nets are tested, not just the target, so slipping through a neighbour in the same
    // row also counts as getting through. A crossing outside every box counts as held.
    const traverse = filets.some((f) => dansUnFilet(f, ici));
    return { traverse, kmh: vite * VITESSE_MS * 3.6 };
  }
  // The plane was not crossed. Having come within 2 m means the net stopped the sled; otherwise
  // something else did, and the null keeps this run out of the rate.
  return { traverse: pres < 2 ? false : null, kmh: vite * VITESSE_MS * 3.6 };
}

/** Does the sled get through placed nets? It rides into `n` of them from both sides. */
export function filetPasse({ n = 30, ppi = 1 }: { n?: number; ppi?: number } = {}) {
  // aborde and dansUnFilet read the box without a check, so nets without one must be dropped here.
  const filets = filetsPoses().filter(({ box }) => box);
  if (filets.length === 0) return 'aucun filet posé';
  const essayes = parmi(filets, Math.max(1, n));
  const vus = essaie(() =>
    essayes.flatMap((f) =>
      ([1, -1] as const).map((sens) => aborde(f, filets, sens, Math.max(1, Math.trunc(ppi) || 1))),
    ),
  );
  // Runs that did not arrive leave the rate and are reported as hors_sujet. With 60 runs, 4 of
  // them null and 7 through, the rate is 7 of 56, shown as 13.
  const arrives = vus.filter(({ traverse }) => traverse !== null);
  const traverses = arrives.filter(({ traverse }) => traverse).length;
  const passe = {
    filets: essayes.length,
    abordages: arrives.length,
    traverses,
    retenus: arrives.length - traverses,
    hors_sujet: vus.length - arrives.length,
    taux: Math.round((100 * traverses) / Math.max(1, arrives.length)),
    kmh_median: arrives.length ? Math.round(mediane(arrives.map(({ kmh }) => kmh))) : 0,
  };
  console.log(`🧡 traversée des filets — ${essayes.length} filets × 2 côtés`);
  console.table([passe]);
  return passe;
}

// ---- logs ----

const rondins = (): LogRecord[] => [
  ...new Set(OBSTACLES.flatMap(({ tronc }) => (tronc ? [tronc] : []))),
];

/** Pushes a log at 90 km/h where one of its circles is, and waits until it lies still. */
function pousse(T: LogRecord, o: ObstacleRecord, dx: number, dz: number) {
  // The start pose is copied out now because the push changes T itself, and every result below is
  // a difference from it.
  const { u, v, rotY, ca, sa } = T;
  const bras = o.tOff ?? 0;
  troncPousse(o, dx, dz, 25 / VITESSE_MS);
  let n = 0;
  // Stops when the log comes to rest, or after 900 steps if it does not. The count n becomes the
  // duration in seconds.
  for (; T.actif && n < 900; n++) majTroncs(PAS_S);
  // Movement of the middle projected on the push. This is in metres only if (dx, dz) has length 1,
  // as the cosine and sine from essaiPoussee do.
  const avance = ((T.u - u) * dx + (T.v - v) * dz) * worldMeters;
  // The hit place sits bras metres from the middle along the axis (ca, sa), so its way is that of
  // the middle plus bras times the turn of the axis along the push. A middle that moves 1 m, with
  // an arm of 2 m and an axis change of 0.3, gives 1.6 m.
  return {
    s: arrondi(n * PAS_S),
    bras_m: arrondi(bras),
    recul_m: arrondi(Math.hypot(T.u - u, T.v - v) * worldMeters),
    pivot_deg: arrondi((T.rotY - rotY) * DEG, 1),
    /** Way of the log's middle, and of the place that was hit, along the push. */
    milieu: arrondi(avance, 3),
    touche: arrondi(avance + bras * ((T.ca - ca) * dx + (T.sa - sa) * dz), 3),
  };
}

/**
 * 512 pixels over 16 m make 3.1 cm a pixel. The log line in toileTrace writes both figures out, so
 * they must be changed together.
 */
const CANEVAS = { px: 512, m: 16 };

/** What the snow shows around the last scar, painted as the game paints it. */
function toileTrace(): { couverture: object; image: string } | null {
  const trace = trScars.at(-1);
  // Nothing can be painted without a scar, or where there is no DOM. The null then adds no field
  // when joue spreads it.
  if (!trace || typeof document === 'undefined') return null;
  const { px, m } = CANEVAS;
  const toile = document.createElement('canvas');
  toile.width = toile.height = px;
  const g = toile.getContext('2d', { willReadFrequently: true })!;
  const peint = () => {
    // The canvas keeps what was painted before, so it is blackened first; otherwise one painting
    // would be counted in the next.
    g.fillStyle = '#000';
    g.fillRect(0, 0, px, px);
    const n = troncsPeints(g, (trace.x0 + trace.x1) / 2, (trace.z0 + trace.z1) / 2, m, px);
    const { data } = g.getImageData(0, 0, px, px);
    const compte = [0, 0];
    // Four bytes a pixel: red above 8 counts as hollow, green above 8 as ridge, and a pixel with
    // both counts in both.
    for (let i = 0; i < data.length; i += 4) {
      if (data[i] > 8) compte[0]++;
      if (data[i + 1] > 8) compte[1]++;
    }
    return { n, creux: compte[0], bourrelet: compte[1] };
  };
  // Empties the shared list in place for a reference painting without scars, then refills the same
  // array in the same order. The second painting comes last, so it is the one the image shows.
  const toutes = trScars.splice(0);
  const temoin = peint();
  trScars.push(...toutes);
  const vu = peint();
  // One pixel covers (16 / 512)² m², so 1024 pixels make 1 m².
  const m2 = (pixels: number): number => arrondi(pixels * (m / px) ** 2);
  const couverture = {
    peintes: vu.n,
    temoin_px: temoin.creux + temoin.bourrelet,
    creux_m2: m2(vu.creux),
    bourrelet_m2: m2(vu.bourrelet),
  };
  console.log(
    `   🖌️ toile de contrôle (16 m, 3.1 cm/px) : ${vu.n} trace(s) peinte(s) · creux ${couverture.creux_m2} m²` +
      ` · bourrelet ${couverture.bourrelet_m2} m² · témoin sans trace ${couverture.temoin_px} px` +
      (couverture.temoin_px ? ' ⛔ le témoin devrait être vide' : ' ✅'),
  );
  return { couverture, image: toile.toDataURL('image/png') };
}

/**
 * Centre of the drawn log's bounding box in world space. The tests use it to see what the eye
 * sees, apart from the u and v in the log's record.
 */
const milieuDe = (rec: recObjet): Vector3 =>
  new Box3().setFromObject(rec.root).getCenter(new Vector3());

function essaiPoussee(T: LogRecord, reste: boolean) {
  // The push goes 1.2 radians, about 69°, off the log's axis. The circles are copied because the
  // sort below would otherwise reorder T.obs, whose first element joue uses.
  const [cap, bouts] = [Math.atan2(T.sa, T.ca) + 1.2, [...T.obs]];
  const [dx, dz] = [Math.cos(cap), Math.sin(cap)];
  const bras = (o: ObstacleRecord): number => Math.abs(o.tOff ?? 0);
  bouts.sort((a, b) => bras(a) - bras(b));
  // Probed while the log still lies at its first place; once pushed, T.u and T.v are different.
  const sonde = hitObstacleAt(T.u, T.v);
  // The circle with the shortest arm, then the one with the longest, get the same push. Each runs
  // in its own troncEssaie, so the second doesn't start from where the first left the log.
  const [au_milieu, au_bout] = [bouts[0], bouts.at(-1)!].map((o) =>
    troncEssaie(T, () => pousse(T, o, dx, dz)),
  );
  const dit = ({ bras_m, recul_m, pivot_deg }: typeof au_bout): string =>
    `(bras ${Math.abs(bras_m)} m) : recul ${recul_m} m, pivot ${pivot_deg}°`;
  console.log(`🎯 même choc à 90 km/h — au MILIEU ${dit(au_milieu)} · au BOUT ${dit(au_bout)}`);

  // Everything that depends on the moved log or its scar is measured in here, because troncEssaie
  // puts the log back as soon as this returns.
  const joue = () => {
    const { roll } = T;
    const depart = milieuDe(T.rec);
    const p = pousse(T, T.obs[0], dx, dz);
    const fin = milieuDe(T.rec);
    const trace = trScars.at(-1);
    const { position } = T.rec.root;
    return {
      ...p,
      obstacle_atteint: sonde?.tronc === T,
      signe_ok: p.touche > p.milieu + 0.005,
      balaye_m: arrondi(Math.hypot(fin.x - depart.x, fin.z - depart.z)),
      tours: arrondi(Math.abs(T.roll - roll) / (2 * Math.PI)),
      trace_long_m: trace ? arrondi(Math.hypot(trace.x1 - trace.x0, trace.z1 - trace.z0)) : 0,
      trace_larg_m: trace ? arrondi(trace.L) : 0,
      // The model turns about its own middle, which isn't where its file starts.
      dessin_ecart_m: arrondi(Math.hypot(position.x - wX(T.u), position.z - wZ(T.v))),
      lot_maj: bougeRacine(T.rec.root),
      ...toileTrace(),
    };
  };
  // Taken after the two comparison pushes and before the main one, as the state to which the log
  // should return.
  const avant = { ...milieuDe(T.rec), traces: trScars.length };
  const r = reste ? joue() : troncEssaie(T, joue);
  const apres = milieuDe(T.rec);
  const ecart_m = arrondi(Math.hypot(apres.x - avant.x, apres.y - avant.y, apres.z - avant.z), 3);
  // Put back means both that the drawn log is within 1 cm of its old place and that no scar was
  // added or lost. In "pousse" mode a log that moved gives false, as intended.
  const remis = ecart_m < 0.01 && trScars.length === avant.traces;
  console.log(
    [
      `   signe du pivot : le point touché avance de ${r.touche.toFixed(2)} m dans le sens du choc, le milieu de ${r.milieu.toFixed(2)} m → ` +
        (r.signe_ok
          ? '✅ il part bien devant le lugeur'
          : '⛔ À CONTRE-SENS, le signe de `om` est à revoir'),
      `   le centre du rondin dessiné a bougé de ${r.balaye_m} m (recul du repère : ${r.recul_m} m) → ` +
        (r.balaye_m < r.recul_m + 0.35
          ? '✅ il tourne sur place'
          : '⛔ IL BALAIE : le pivot se fait autour du bout, pas du milieu'),
      `🧪 essai de poussée à 90 km/h sur un BOUT — obstacle atteint par hitObstacleAt : ${r.obstacle_atteint ? 'OUI' : 'NON !'}` +
        ` · le tronc recule de ${r.recul_m} m en ${r.s} s · il pivote de ${r.pivot_deg}° · il fait ${r.tours} tour(s) sur lui-même` +
        ` · trace laissée : ${r.trace_long_m} m de long sur ${r.trace_larg_m} m de large`,
      `   dessiné au bon endroit : écart objet↔donnée ${r.dessin_ecart_m} m · lot du décor remis à jour : ${r.lot_maj ? 'OUI' : 'non (pas regroupé)'}`,
      reste
        ? '   ⚠️ mode "pousse" : le tronc RESTE déplacé et la trace RESTE dans la neige'
        : `   ${remis ? '✅ remis en place' : '⛔ PAS remis en place'} : le tronc dessiné est à ${ecart_m} m d’où il était, ${trScars.length - avant.traces} trace(s) en plus`,
    ].join('\n'),
  );
  return { ...r, au_milieu, au_bout, remis, remis_ecart_m: ecart_m };
}

const pente = ({ u, v }: Place): number => penteDeg(hU, worldMeters, u, v);

/** Metres to the nearest piste, in steps of 20; 1200 when there is none. */
function aUnePiste({ u, v }: Place): number {
  // Widens the circle until it is no longer clear of pistes and returns the last clear radius. If
  // 20 and 40 are clear and 60 is not, the answer is 40, so it can be up to 20 m short.
  for (let m = 20; m <= 1200; m += 20) if (!loinDePiste(u, v, m)) return m - 20;
  return 1200;
}

function releve() {
  const troncs = rondins();
  const tours = editObjects.filter(({ type }) => estTour(type));
  const pentes = troncs.map(pente);
  // Distance from the middle of the map, doubled so that the middle of an edge is 1 and a corner
  // about 1.41.
  const loins = troncs.map(({ u, v }) => 2 * Math.hypot(u - 0.5, v - 0.5));
  const rayons = loins.length
    ? `${Math.min(...loins).toFixed(2)} → ${Math.max(...loins).toFixed(2)}`
    : '-';
  // Without logs there is nothing to take a quantile of, and the report shows 0.
  const q = (p: number): number => (pentes.length ? arrondi(quantile(pentes, p), 1) : 0);
  const adresses = (liste: readonly Place[]): string[] =>
    proches(liste)
      .slice(0, 3)
      .map(({ u, v }) => `${ou(u, v)} u=${u.toFixed(4)} v=${v.toFixed(4)}`);
  // The leading 0 keeps the maximum from being -Infinity when there is no tower.
  const haut = Math.max(
    0,
    ...tours.map(({ root }) => new Box3().setFromObject(root).getSize(new Vector3()).y),
  );
  // pente_max is the 0.999 quantile, which may lie a little below the steepest log. Without towers
  // their distance to a piste is null, since 0 would read as a tower right beside one.
  const r = {
    troncs: troncs.length,
    pente_p50: q(0.5),
    pente_p90: q(0.9),
    pente_max: q(0.999),
    troncs_trop_raides: pentes.filter((p) => p > TRONCS.penteMaxDeg).length,
    troncs_sur_piste: troncs.filter(({ u, v }) => surPiste(u, v)).length,
    ou_troncs: adresses(troncs),
    ou_tours: adresses(tours),
    pousses: troncs.filter(({ scar }) => scar).length,
    traces: trScars.length,
    tours: tours.length,
    tours_haut_m: arrondi(haut, 1),
    tours_dist_piste_min_m: tours.length ? Math.min(...tours.map(aUnePiste)) : null,
    tours_pente_max: tours.length ? arrondi(Math.max(...tours.map(pente)), 1) : 0,
  };
  console.log(
    [
      `🪵 ${r.troncs} troncs de ${(troncs[0]?.L ?? 0).toFixed(2)} m · pente sous eux : p50 ${r.pente_p50}° · p90 ${r.pente_p90}° · max ${r.pente_max}° · au-delà de ${TRONCS.penteMaxDeg}° : ${r.troncs_trop_raides} · sur une piste : ${r.troncs_sur_piste}`,
      `   rayon r : ${rayons} · poussés depuis le début : ${r.pousses} · traces dans la neige : ${r.traces}`,
      `🗼 ${r.tours} tours de ${r.tours_haut_m} m · distance au bord dégagé des pistes : ${r.tours_dist_piste_min_m} m au plus près (il en faut ${TOURS.loinPisteM}) · pente max ${r.tours_pente_max}°`,
      `   les 3 plus proches du lugeur — troncs : ${r.ou_troncs.join(' · ')}`,
      `   les 3 plus proches du lugeur — tours  : ${r.ou_tours.join(' · ')}`,
    ].join('\n'),
  );
  return r;
}

/**
 * Logs and towers. "assise" says which logs, dead trees and lamps float; "pousse" knocks the nearest log away for
 * good; anything else tries that out and puts it back.
 */
export function troncs(quoi?: unknown) {
  // Answered first because it looks at the whole set of logs and doesn't need a nearest one.
  if (quoi === 'assise') return assiseBois(rondins());
  const [T] = proches(rondins());
  // With no argument, or with no log on the map, the survey is returned instead of a push.
  return quoi && T ? essaiPoussee(T, quoi === 'pousse') : releve();
}

/**
 * filetDef takes a lone word, a word with angle and speed, or a record of tuning values; the units
 * are checked here, so the function itself doesn't check them again.
 */
export const commandes = {
  filetDef: prend(
    [
      [mot('plat', 'raz')],
      [mot('essai', 'creuse'), nombre(-360, 360, 'des degrés'), nombre(1, 300, 'des km/h')],
      [
        champs({
          ...{ prof: nombre(), rayon: nombre(), etire: nombre(), freq: nombre() },
          ...{ amorti: nombre(), on: oui },
        }),
      ],
    ],
    filetDef,
  ),
  filetPasse: prend(champs({ n: nombre(1, 1000), ppi: entier(1, 100) }), filetPasse),
  troncs: prend(tout, troncs),
} satisfies Commandes;
