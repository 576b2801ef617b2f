// Tiles of baked shadows around the rider: which are on the card, what they cost, and whether the
// snow shows them.
import { arrondi } from '../../../commun/calcul';
import { worldMeters, wX, wZ } from '../../../commun/coordonnees';
import { etatJeu } from '../../../etat/etat-jeu';
import { etatLuge } from '../../../etat/etat-luge';
import { etatVue } from '../../../etat/etat-vue';
import { applyNight, fill, hemiLight } from '../../../render/ciel/lumiere-nuit';
import { ocuU } from '../../../render/ombres-cuites/ombres-carte';
import {
  BANDE,
  OT_VOISINS,
  otEnvoie,
  otEtat,
  otMaj,
  otReserve,
  otU,
} from '../../../render/ombres-cuites/ombres-tuiles';
import { OT_FORMES, otAncre, otForme } from '../../../render/ombres-cuites/ombres-tuiles-forme';
import { mediane } from '../../bancs/mesures';
import { contexteConsole } from '../../contexte-console';
import { type Commandes, mot, oui, prend, U, V } from '../../prend';
import { tuilesMontre } from '../../prises/cuisson-ombres';
import { attendCarte, dessins } from './banc-cout';
import { poidsTexture, texturesDe } from './inventaires';

const COTE = 8;
const TUILE_M = worldMeters / COTE;
const ABSENTES = { erreur: 'tuiles non montées' };

// ---- long images ----

export interface ImageTuiles {
  ms: number;
  /** What tiles did in it. */
  tuiles: string;
}

const JOURNAL_MAX = 900;
let journal: ImageTuiles[] | null = null;

/** Did tiles arrive in the images that took long? */
export function jugeSaccades(images: readonly ImageTuiles[]) {
  if (images.length < 30) {
    return { images: images.length, raison: 'pas assez d images — joue 5 secondes' };
  }
  const med = mediane(images.map(({ ms }) => ms));
  const seuil = Math.max(2 * med, med + 8);
  const longues = images.flatMap(({ ms, tuiles }, i) =>
    arrondi(ms, 1) > seuil ? [{ i, ms: arrondi(ms, 1), tuiles: tuiles || 'rien' }] : [],
  );
  const avec = images.filter(({ tuiles }) => tuiles).map(({ ms }) => ms);
  const pire = images.find(({ ms, tuiles }) => tuiles && ms === Math.max(...avec));
  const sansTuiles = longues.filter(({ tuiles }) => tuiles === 'rien').length;
  return {
    ...{ images: images.length, mediane_ms: arrondi(med, 1), seuil_ms: arrondi(seuil, 1) },
    ...{ longues: longues.length, longues_avec_tuiles: longues.length - sansTuiles },
    ...{ longues_sans_tuiles: sansTuiles, images_avec_evenement_tuile: avec.length },
    cout_moyen_image_tuile_ms: avec.length
      ? arrondi(avec.reduce((a, b) => a + b) / avec.length, 1)
      : 0,
    pire_image_tuile: pire ? { ms: arrondi(pire.ms, 1), tuiles: pire.tuiles } : null,
    longues_detail: longues.slice(0, 20),
  };
}

/** The first question begins to write images down. */
function saccades() {
  if (!journal) {
    const images: ImageTuiles[] = [];
    const evenements: string[] = [];
    let avant = Number.NaN;
    journal = images;
    otEtat.notes.add((evenement) => void evenements.push(evenement));
    // No image is shown while the page is hidden: that is no long one.
    document.addEventListener('visibilitychange', () => {
      avant = Number.NaN;
    });
    contexteConsole.chaqueImage({
      nom: 'auteur:saccades',
      fait() {
        const t = performance.now();
        const tuiles = evenements.splice(0).join(' ');
        if (avant < t) images.push({ ms: t - avant, tuiles });
        if (images.length > JOURNAL_MAX) images.shift();
        avant = t;
      },
    });
  }
  const bilan = jugeSaccades(journal);
  if ('longues_detail' in bilan) console.table(bilan.longues_detail);
  return bilan;
}

// ---- places ----

/** Materials that were built to take the tiles, and those of them that have them at hand. */
function greffes() {
  const greffees = new Set(
    dessins().flatMap(({ materiaux }) => materiaux.filter(({ userData }) => userData.ombreTuiles)),
  );
  const liees = [...greffees].filter((mat) => {
    let liee = false;
    texturesDe(mat, (t) => {
      liee ||= t === otU.carte.value;
    });
    return liee;
  });
  return { greffees: greffees.size, liees: liees.length };
}

const numero = (m: number): number => Math.floor((m + worldMeters / 2) / TUILE_M);

/** Is the rider's place among the tiles that are drawn, in which layer, and what do they say there? */
function ici() {
  const { x, z } = etatVue.rider.position;
  const [tx, tz] = [numero(x), numero(z)];
  const { x: ax, y: az, z: base } = otU.neuf.value;
  const trouvee = otForme(OT_VOISINS).off.find(([dx, dz]) => ax + dx === tx && az + dz === tz);
  const lieu = { tuile_du_lugeur: [tx, tz], centre: [ax, az] };
  if (!trouvee) return { ...lieu, couche: -1, note: '⛔ le lugeur est HORS du voisinage monté' };
  const n = otU.carte.value!.image.width;
  const uv = [x, z].map((m, i) => (m + worldMeters / 2) / TUILE_M - [tx, tz][i]);
  const texel = uv.map((t) => Math.floor(t * n));
  const octets = otReserve().decodees.get(`${tx},${tz}`)?.[0];
  const k = 2 * (texel[1] * n + texel[0]);
  let noirs = 0;
  for (let i = 0; i < (octets?.length ?? 0); i += 14) if (octets![i] < 64) noirs++;
  const { greffees, liees } = greffes();
  return {
    ...{ ...lieu, couche: base + trouvee[2], uv: uv.map((t) => arrondi(t, 3)), texel },
    // 255 is all of it.
    ...(octets && { lune: octets[k], ciel: octets[k + 1], noirs_echantillonnes: noirs }),
    carte_liee: `${liees}/${greffees}`,
    temoin: 'noirs_echantillonnes > 0 = la donnée est là · carte_liee doit valoir tout/tout',
  };
}

/** Brings the tiles around a place, as if the rider stood there; the next images bring his own back. */
async function essaieTuiles(u = etatLuge.rx, v = etatLuge.rz) {
  const { position } = etatVue.rider;
  const [x, z] = [wX(u), wZ(v)];
  const [ax, az] = otAncre(OT_VOISINS, x, z, TUILE_M, worldMeters, COTE);
  const monte = (): boolean => otU.neuf.value.x === ax && otU.neuf.value.y === az;
  const debut = performance.now();
  for (let pas = 0; pas < 40 && !monte(); pas++) {
    if (pas) await new Promise((suite) => setTimeout(suite, 60));
    const avant = position.clone();
    position.set(x, avant.y, z);
    // A set that waits for no file is whole after so many pieces.
    for (let k = 0; k < 64 && !monte(); k++) otMaj();
    position.copy(avant);
  }
  const { off } = otForme(OT_VOISINS);
  const { decodees } = otReserve();
  const pretes = off.filter(([dx, dz]) => decodees.has(`${ax + dx},${az + dz}`)).length;
  return {
    ...{ centre: [ax, az], montees: monte(), couches_pretes: monte() ? off.length : pretes },
    ms: Math.round(performance.now() - debut),
  };
}

// ---- costs ----

/** What sending a tile costs, and the part of it that one image sends. The hidden set takes them. */
function coutTuile() {
  const carte = otU.carte.value!;
  if (otU.part.value.x < 1 || otReserve().attendues.length) {
    return { erreur: 'des tuiles arrivent : redemande dans quelques secondes' };
  }
  const { width: n, depth } = carte.image;
  const couche = otU.neuf.value.z === 0 ? depth / 2 : 0;
  const octets = new Uint8Array(2 * n * n).fill(255);
  const temps = (lignes: number): number => {
    const debut = performance.now();
    for (let ligne = 0; ligne < lignes; ligne += BANDE) otEnvoie(octets, n, 0, couche, ligne);
    attendCarte(etatVue.renderer!);
    return arrondi(performance.now() - debut, 1);
  };
  temps(BANDE);
  return {
    envoi_par_image_ms: [BANDE, BANDE, BANDE].map(temps),
    envoi_une_couche_ms: [n, n, n].map(temps),
    ...{ couches: depth, Mo_par_couche: arrondi(octets.length / 2 ** 20, 1) },
  };
}

/**
 * Leaves the moon alone in the sky: what shadows hide of her turns black, baked ones too. If nothing
 * does, the snow that one sees doesn't read them.
 */
export function plafond(on: boolean): void {
  if (on) hemiLight.intensity = fill.intensity = 0;
  else applyNight();
}

function releve() {
  const carte = otU.carte.value;
  const { width: px = 0, depth = 0 } = carte?.image ?? {};
  const demi = OT_VOISINS === 4 ? TUILE_M / 2 : TUILE_M;
  const raison = etatJeu.ENABLE_MODE_JOUR ? 'il fait jour' : otEtat.raison;
  return {
    ...{ on: otU.part.value.y > 0, raison },
    ...{ tuile_px: px, tuile_m: TUILE_M, cm_par_texel: px && arrondi((100 * TUILE_M) / px, 1) },
    ...{ centre: otU.neuf.value.toArray().slice(0, 2), forme: OT_VOISINS, couches: depth },
    memoire_video_Mo: carte ? arrondi(poidsTexture(carte), 1) : 0,
    ...{ distance_garantie_m: demi, diagonale_garantie_m: OT_VOISINS === 5 ? 0 : demi },
    porte: "__M.tuiles('voisins', 9|5|4) — recharge et compare",
    textures_dans_le_rendu: etatVue.renderer!.info.memory.textures,
    uniformes_greffes: greffes().greffees,
    carte_unique_encore_active: ocuU.uOcuOn.value > 0,
  };
}

type Mode = 'ou' | 'voisins' | 'saccades' | 'reserve' | 'cout' | 'plafond' | 'normal' | 'essai';

/**
 * The tiles around the rider. `false` shows the single picture in their place, or live shadows where
 * nobody has painted one; `true` shows the tiles again. "ou" tells what they say under the rider,
 * "reserve" what is at hand, "cout" what sending one takes, "saccades" whether they made images long.
 * "essai" brings those of the place u, v. "plafond" blackens all shadows until "normal". "voisins"
 * with 9, 5 or 4 opens the page anew with as many tiles.
 */
function tuiles(quoi?: boolean | Mode, a?: number, b?: number) {
  if (typeof quoi === 'boolean') return tuilesMontre(quoi);
  if (quoi === 'saccades') return saccades();
  if (quoi === 'plafond' || quoi === 'normal') {
    plafond(quoi === 'plafond');
    // Where none has them, nothing turns black.
    return { plafond: quoi === 'plafond', uniformes: greffes().liees };
  }
  if (quoi === 'voisins') {
    if (!a || !OT_FORMES[a]) return { erreur: '9, 5 ou 4 seulement', actuel: OT_VOISINS };
    const adresse = new URL(location.href);
    adresse.searchParams.set('tuiles', String(a));
    location.href = adresse.href;
    return { recharge: a };
  }
  if (quoi && otEtat.raison !== 'ok') return { ...ABSENTES, raison: otEtat.raison };
  if (quoi === 'ou') return ici();
  if (quoi === 'cout') return coutTuile();
  if (quoi === 'essai') return essaieTuiles(a, b);
  if (quoi === 'reserve') {
    const { decodees, attendues } = otReserve();
    return {
      bloc: otU.neuf.value.toArray().slice(0, 2),
      decodees: [...decodees.keys()],
      en_attente_necessaires: attendues,
    };
  }
  return releve();
}

export const commandes = {
  tuiles: prend(
    [
      [oui],
      [mot('ou', 'reserve', 'cout', 'saccades', 'plafond', 'normal')],
      [mot('essai'), U, V],
      [mot('voisins'), mot(9, 5, 4)],
    ],
    tuiles,
  ),
} satisfies Commandes;
