// Tracks in the snow: how wide and sharp they are, what painting them costs, and what a landing
// digs. The game's painters paint into a picture of our own, so that the snow stays as it is.
import { arrondi, clampv } from '../../../commun/calcul';
import { wX, wZ } from '../../../commun/coordonnees';
import { CHOC_ELONG_MAX, type Choc, chocs } from '../../../effects/gerbe/neige-atterrissage';
import { trkBuildCurves } from '../../../effects/hors-jeu/traces-autres';
import { enfoncementM } from '../../../effects/traces/enfoncement';
import { type Peintre, type Toile, TUILE_PX, toileTuile } from '../../../effects/traces/toile';
import { jusquALaLuge, reglages as ligne, ppath } from '../../../effects/traces/trace-lugeur';
import { peintLoin } from '../../../effects/traces/traces-lointaines';
import { reglages, trkL, trkU, trvL } from '../../../effects/traces/traces-neige';
import {
  peintChocs,
  peintProche,
  reglages as proches,
  trvMs,
} from '../../../effects/traces/traces-proches';
import { etatLuge, LUGE_SEAT_HALFW } from '../../../etat/etat-luge';
import { etatVue } from '../../../etat/etat-vue';
import { materiauxDe, pourChaqueMesh } from '../../../ride/modeles/models';
import { mediane, moyenne, quantile } from '../../bancs/mesures';
import { type Commandes, nombre, oui, prend, rien } from '../../prend';

const ici = (): [x: number, z: number] => [wX(etatLuge.rx), wZ(etatLuge.rz)];
const pixelsParMetre = ({ cote }: Toile): number => TUILE_PX / cote;

/** What a painter shows around x, z, `px` pixels wide: tile by tile, as it paints for the game. */
function peinte(peint: Peintre, { cote }: Toile, [x, z]: [number, number], px: number) {
  const toile = document.createElement('canvas');
  toile.width = toile.height = px;
  const g = toile.getContext('2d', { willReadFrequently: true })!;
  const tuile = toileTuile();
  // How far the middle of tile `i` lies from the middle of the picture, in metres. With px = 2 *
  // TUILE_PX the two tiles sit at -0.5 and +0.5 times `cote`, so the picture stays centred on x,
  // z. When px is no multiple of TUILE_PX, the last tile runs over the edge and is cut.
  const centre = (i: number): number => (((i + 0.5) * TUILE_PX - px / 2) * cote) / TUILE_PX;
  jusquALaLuge(() => {
    for (let i = 0; i * TUILE_PX < px; i++) {
      for (let j = 0; j * TUILE_PX < px; j++) {
        // The same tile serves for the whole picture: without clearing, what the painter leaves
        // untouched would keep the pixels of the tile before.
        tuile.clearRect(0, 0, TUILE_PX, TUILE_PX);
        peint(tuile, x + centre(i), z + centre(j), cote, TUILE_PX);
        g.drawImage(tuile.canvas, i * TUILE_PX, j * TUILE_PX);
      }
    }
  });
  // Four bytes for each pixel, row by row: the callers find pixel i at 4 * i. The painting has to
  // be done by the time jusquALaLuge returns.
  return { toile, data: g.getImageData(0, 0, px, px).data };
}

// ---- landings ----

/** A full landing where the sled is. */
function empreinte(lean: number): Choc {
  const [x, z] = ici();
  const forme = { k: 1, elong: CHOC_ELONG_MAX, lean, profondeur: 1, g: 7 };
  return { x, z, yaw: etatLuge.ryaw, ...forme };
}

/**
 * How large is the hollow of a landing on edge `lean`, -1 to 1? `garde` leaves one under the sled;
 * `degrade` chooses for all of them between a smooth hollow and one in steps.
 */
function choc(lean = 0, garde = false, degrade?: boolean) {
  const essai = empreinte(Number(lean) || 0);
  if (degrade !== undefined) proches.ENABLE_CHOC_DEGRADE = degrade;
  if (garde) {
    // Emptied and filled in place, since `chocs` is one array shared with the effects. The
    // landings before are dropped for good here, and nothing is measured.
    chocs.splice(0, chocs.length, essai);
    return { x: essai.x, z: essai.z, yaw: essai.yaw, degrade: proches.ENABLE_CHOC_DEGRADE };
  }
  const on = ligne.ENABLE_CUVETTE;
  console.log(
    `[choc] interrupteur « réception » : ${on ? 'ON' : "OFF ⛔ — c'est pour ça qu'il n'y a rien"}` +
      ` · empreintes en mémoire : ${chocs.length} · profondeur CHOC_PROF=${reglages.CHOC_PROF} · allongement max=${CHOC_ELONG_MAX}`,
  );
  if (!on) return '⛔ décoché';
  // The trial stands alone while it is painted, so that the box below measures no other landing.
  // splice hands back the ones it removes, and `finally` restores them even when painting throws.
  const avant = chocs.splice(0, chocs.length, essai);
  const px = Math.round(8 * pixelsParMetre(trvL));
  let data: Uint8ClampedArray;
  try {
    ({ data } = peinte(peintChocs, trvL, ici(), px));
  } finally {
    chocs.splice(0, chocs.length, ...avant);
  }
  // Along the sled and across it, whatever its heading.
  const [s, c] = [Math.sin(essai.yaw), Math.cos(essai.yaw)];
  const bornes = { long: [Infinity, -Infinity], large: [Infinity, -Infinity] };
  let n = 0;
  for (let i = 0; i < px * px; i++) {
    // Only blue tells a landing here: a pixel counts from 9 of 255 up, so faint edges stay out of
    // the measured size.
    if (data[4 * i + 2] <= 8) continue;
    n++;
    const [x, z] = [i % px, Math.floor(i / px)];
    // Columns run along x and rows along z, so the heading in the picture is (s, c). At yaw 0 that
    // is (0, 1): the length is read down the rows and the width across the columns. The origin in
    // the corner doesn't matter, as only differences are used.
    for (const [axe, v] of [
      [bornes.long, x * s + z * c],
      [bornes.large, x * c - z * s],
    ] as const) {
      axe[0] = Math.min(axe[0], v);
      axe[1] = Math.max(axe[1], v);
    }
  }
  if (n === 0) {
    console.log("   ⛔ AUCUN pixel bleu : l'empreinte n'est pas dessinée du tout.");
    return '⛔ rien dessiné';
  }
  // Both end pixels belong to the hollow, hence the + 1: from 10 to 14 there are five.
  const [long, large] = [bornes.long, bornes.large].map(
    ([a, b]) => (b - a + 1) / pixelsParMetre(trvL),
  );
  const rapport = long / large;
  const lisible = rapport > 1.6 && rapport < 3.2;
  console.log(
    `   ✅ dessinée : ${n} pixels · ${long.toFixed(2)} m sur ${large.toFixed(2)} m → rapport ${rapport.toFixed(2)} pour 1 ` +
      `${lisible ? "✅ proportion d'une goutte" : '⛔ hors de la plage lisible (1,6 à 3,2)'}\n` +
      `   pour comparaison : le sillon d'un patin fait ${Math.round(100 * reglages.TRACK_W)} cm de large,` +
      ` l'écart des patins ${Math.round(200 * LUGE_SEAT_HALFW)} cm`,
  );
  return { long_m: arrondi(long), large_m: arrondi(large), rapport: arrondi(rapport), lisible };
}

// ---- furrows ----

/** The tracks around the sled as a picture, as fine as the game paints them; `agrandi` times larger. */
function traceImg(metres = 56, agrandi = 1): string {
  const p = pixelsParMetre(trvL);
  // Held between 8 and 2048 pixels, so a long stretch is cut short: the log gives the width really
  // painted, px / p, instead of `metres`. It also leaves room for the enlargement below, whose
  // upper limit is 4 even at 2048 pixels.
  const px = clampv(Math.round(metres * p), 8, 2048);
  // No browser keeps a larger picture.
  const k = clampv(Math.round(agrandi), 1, Math.floor(8192 / px));
  const { toile, data } = peinte(peintProche, trvL, ici(), px);
  const larges: number[] = [];
  const marches: number[] = [];
  // Red counts up and green down, green weighted by TRACK_BOURRELET: a pixel of full red gives 1,
  // one of full green gives -TRACK_BOURRELET. raccord reads heights by the same formula, and both
  // must stay alike.
  const hauteur = (i: number): number =>
    (data[4 * i] - data[4 * i + 1] * reglages.TRACK_BOURRELET) / 255;
  for (let y = 0; y < px; y++) {
    let n = 0;
    for (let x = 0; x < px; x++) {
      const i = y * px + x;
      if (Math.max(data[4 * i], data[4 * i + 1], data[4 * i + 2]) > 8) n++;
      const marche = x ? Math.abs(hauteur(i) - hauteur(i - 1)) : 0;
      // One level of red is 1 / 255 = 0.0039 and stays below the limit, two levels are 0.0078 and
      // count. So the mean is taken over edges and not over flat snow. The first column has no
      // left neighbour and gives 0.
      if (marche > 0.004) marches.push(marche);
    }
    if (n) larges.push(n);
  }
  // reduce without a start value throws on an empty list, hence the 0. A spread into Math.max
  // could pass too many arguments, as `marches` may hold millions of steps; and `f` is wrapped
  // because reduce would also hand it the index and the array.
  const extreme = (f: (a: number, b: number) => number, v: readonly number[]): number =>
    v.length ? v.reduce((a, b) => f(a, b)) : 0;
  const sillon = reglages.TRACK_W;
  console.log(
    `[trace img] largeur MESURÉE sur l'image : ${extreme(Math.min, larges)} à ${extreme(Math.max, larges)} px par ligne` +
      ` (moyenne ${(moyenne(larges) || 0).toFixed(1)}) sur ${larges.length} lignes\n` +
      `[trace img] franchise du bord : marche MAX ${(100 * extreme(Math.max, marches)).toFixed(1)} % de hauteur par pixel` +
      ` (moyenne ${(100 * (moyenne(marches) || 0)).toFixed(1)} % sur ${marches.length} bords) — plus c'est bas, plus la neige s'éboule\n` +
      `[trace img] ${(px / p).toFixed(1)} m en ${px} px (x${k}) · ${(100 / p).toFixed(2)} cm/px` +
      ` · sillon ${Math.round(100 * sillon)} cm = ${(sillon * p).toFixed(1)} px`,
  );
  if (k === 1) return toile.toDataURL('image/png');
  const grande = document.createElement('canvas');
  grande.width = grande.height = px * k;
  const g = grande.getContext('2d')!;
  // Pixels must stay countable.
  g.imageSmoothingEnabled = false;
  g.drawImage(toile, 0, 0, px * k, px * k);
  return grande.toDataURL('image/png');
}

/** Milliseconds for each of `n` tiles around the sled. */
export function coutTuiles(n: number): number[] {
  const { cote } = trvL;
  const g = toileTuile();
  const [x, z] = ici();
  return Array.from({ length: n }, (_, i) => {
    const debut = performance.now();
    // Offsets count in tile widths from the sled: four columns at -1.5 to 1.5, and rows from -1
    // on. Twelve tiles make a grid of four by three centred on it; a larger `n` adds rows on one
    // side only.
    peintProche(g, x + ((i % 4) - 1.5) * cote, z + (Math.floor(i / 4) - 1) * cote, cote, TUILE_PX);
    return performance.now() - debut;
  });
}

/** Do the sharp picture and the coarse one show the same, where one takes over from the other? */
function raccord(): string {
  const r = (reglages.TRV2_R0 + reglages.TRV2_R1) / 2;
  const [x, z] = ici();
  const hauteurs = (peint: Peintre, toile: Toile): number[] => {
    const p = pixelsParMetre(toile);
    const px = Math.ceil((2 * r + 4) * p);
    const { data } = peinte(peint, toile, [x, z], px);
    return Array.from({ length: 120 }, (_, k) => {
      // Steps of 3 degrees. At k = 30 the sine is 1 and the cosine 0, so the point lies r metres
      // from the middle along x. Both pictures use the same angles, each at its own scale, so
      // index k names the same place in both.
      const a = (k * Math.PI) / 60;
      const [i, j] = [Math.sin(a), Math.cos(a)].map((c) => Math.round(px / 2 + c * r * p));
      const o = 4 * (j * px + i);
      return (data[o] - data[o + 1] * reglages.TRACK_BOURRELET) / 255;
    });
  };
  const pres = hauteurs(peintProche, trvL);
  const loin = hauteurs(peintLoin, trkL);
  // Points where both pictures are flatter than 2 % are dropped: counted, bare snow would pull the
  // mean towards 0.
  const sur = pres.flatMap((h, k) =>
    Math.max(Math.abs(h), Math.abs(loin[k])) > 0.02 ? Math.abs(h - loin[k]) : [],
  );
  const tete = `   raccord a ${Math.round(r)} m (120 points, dont ${sur.length} sur une trace)`;
  // Math.max of nothing is -Infinity, which would pass below as a perfect match.
  if (!sur.length) {
    return `${tete}\n   ⚠️ aucun point du cercle ne tombe sur une trace : mesure NON CONCLUANTE, refais-la en descente`;
  }
  const pire = Math.max(...sur);
  const verdict =
    pire < 0.25
      ? '✅ pas de bande visible'
      : '⛔ le fondu se verra — regarder TRACK_W / TRACK_BOURRELET';
  return `${tete} : ecart moyen ${(100 * moyenne(sur)).toFixed(1)} %, PIRE ${(100 * pire).toFixed(1)} % ${verdict}`;
}

/** The whole chain of the tracks: switches, depth, who shows them, how fine they are, what they cost. */
function traceV2() {
  const { ENABLE_TRACE_V2, ENABLE_SOL_EFFETS } = reglages;
  // enfoncementM takes metres per second: 25 is shown as 90 km/h. Its last argument is 0 off the
  // piste and 1 on groomed snow, as the log line below uses it.
  const creux = [5, 10, 20, 25, 30].map(
    (v) => `${Math.round(100 * enfoncementM(v, 0, 0))} cm a ${Math.round(3.6 * v)} km/h`,
  );
  console.log(
    `[trace V2] chaîne : V2=${ENABLE_TRACE_V2} · effets sol=${ENABLE_SOL_EFFETS} · force=${trkU.uTrkStr.value.toFixed(2)} · points de parcours=${ppath.length / 2}\n` +
      `   enfoncement hors-piste : ${creux.join(' · ')} · sur la damee : ${Math.round(100 * enfoncementM(25, 0, 1))} cm`,
  );
  if (!ENABLE_TRACE_V2) {
    console.log('[trace V2] éteinte (ENABLE_TRACE_V2=false)');
    return undefined;
  }
  const lisent = new Map<string, string>();
  pourChaqueMesh(etatVue.scene, (mesh) => {
    for (const m of materiauxDe(mesh)) {
      // All snow wears one material: the first to wear it is the ground.
      if (!m?.userData.skiTracks || lisent.has(m.uuid)) continue;
      lisent.set(m.uuid, mesh.name || m.name || '(sans nom)');
    }
  });
  const [fin, gros] = [trvL, trkL].map((t) => 100 / pixelsParMetre(t));
  const couts = coutTuiles(12);
  const pire = Math.max(...couts);
  const octets = [trvL, trkL].reduce((n, t) => n + 4 * (t.n * TUILE_PX) ** 2, 0);
  const noms = [...lisent.values()].slice(0, 6).join(', ');
  console.log(
    [
      `[trace V2] matieres qui lisent les traces : ${lisent.size}${lisent.size ? ` ✅ (${noms})` : " ⛔ AUCUNE — la greffe n'a pas eu lieu"}`,
      `[trace V2] ${fin.toFixed(2)} cm/px sous les patins contre ${gros.toFixed(2)} pour la toile lointaine = ${(gros / fin).toFixed(1)}× plus net · ${(octets / 2 ** 20).toFixed(1)} Mo de memoire graphique`,
      `   une tuile : ${moyenne(couts).toFixed(2)} ms en moyenne, PIRE ${pire.toFixed(2)} ms` +
        `${pire < 2 ? " ✅ sous le seuil d'a-coup (2 ms)" : ' ⛔ A ETALER'} · derniere image ${trvMs.toFixed(2)} ms`,
      raccord(),
    ].join('\n'),
  );
  return { matieres: lisent.size, pire_ms: arrondi(pire), image_ms: arrondi(trvMs) };
}

/** Heading of a piece of a line, in degrees. */
const capDe = (dx: number, dz: number): number => (Math.atan2(dx, dz) * 180) / Math.PI;

/** Degrees from one heading to another, 0 to 180. */
const virage = (a: number, b: number): number => Math.abs(((((b - a) % 360) + 540) % 360) - 180);

/** How sharply do the lines of earlier riders turn, and how far across the slope do they go? */
export function traces() {
  const travers: number[] = [];
  const coins: number[] = [];
  const courbes = trkBuildCurves();
  if (!courbes.length) return { err: 'aucune courbe' };
  for (const c of courbes) {
    // A curve is a flat list x, z, x, z, so point i sits at 2 * i and 2 * i + 1.
    const n = c.length / 2;
    const axe = capDe(c[2 * n - 2] - c[0], c[2 * n - 1] - c[1]);
    let avant: number | undefined;
    for (let i = 0; i + 2 < n; i++) {
      const cap = capDe(c[2 * i + 2] - c[2 * i], c[2 * i + 3] - c[2 * i + 1]);
      travers.push(virage(axe, cap));
      // A corner needs two headings, so the first piece gives none. From 350 to 10 degrees: -340 +
      // 540 = 200, less 180 is 20, the short way round.
      if (avant !== undefined) coins.push(virage(avant, cap));
      avant = cap;
    }
  }
  return {
    courbes: courbes.length,
    points: travers.length,
    travers_median_deg: arrondi(mediane(travers), 1),
    travers_p99_deg: arrondi(quantile(travers, 0.99), 1),
    coin_median_deg: arrondi(mediane(coins)),
    coin_p99_deg: arrondi(quantile(coins, 0.99)),
    coin_pire_deg: arrondi(quantile(coins, 1)),
  };
}

export const commandes = {
  choc: prend([nombre(-1, 1, 'une carre'), oui, oui], choc),
  traceImg: prend([nombre(0.1, 500, 'des mètres'), nombre(1, 16, 'un grossissement')], traceImg),
  traceV2: prend(rien, traceV2),
  traces: prend(rien, traces),
} satisfies Commandes;
