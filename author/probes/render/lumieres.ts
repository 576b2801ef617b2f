// What lights the night, and what a switch has really changed: all figures are read where they are drawn.
import { AdditiveBlending, type Light, type Mesh, type MeshStandardMaterial } from 'three';
import { regle } from '../../../commun/regle';
import { _trkU } from '../../../effects/traces/traces-neige';
import { etatJeu } from '../../../etat/etat-jeu';
import { etatVue } from '../../../etat/etat-vue';
import { aurora2Group } from '../../../render/ciel/aurora';
import { etatBrume } from '../../../render/ciel/bancs-brume';
import { milkyway, moon, stars } from '../../../render/ciel/ciel-nuit';
import { _cjU, contreJourRegle, type ReglageContreJour } from '../../../render/ciel/fil-lune';
import { dirLumiere, fill, hemiLight, moonLight } from '../../../render/ciel/lumiere-nuit';
import { _rimU } from '../../../render/ciel/lune-greffes';
import { rimLuneMaj } from '../../../render/ciel/rim-lune';
import {
  _lpxMaj,
  _lpxSources,
  etatPassage,
  reglages as reglagesPassage,
} from '../../../render/lampes/lumiere-passage';
import { _phareMaj, reglages as reglagesPhare } from '../../../render/lampes/phare';
import { phare as lampe, lumierePassage as lumiere } from '../../../render/lampes/reserve';
import { photo } from '../../bancs/essai';
import { arrondi } from '../../bancs/mesures';
import { CONTRE_JOUR } from '../../commandes/commandes-lumiere';
import { autre, type Commandes, comme, mot, prend, rien } from '../../prend';
import { avecSans } from '../../prises/avec-sans';
import { dessins, rideau } from './banc-cout';
import { vueIci } from './contraste-ombres';
import { sommes } from './inventaires';

/**
 * Moonlight through thin edges of snow: its strengths as they are drawn, and who has it. "maj" looks for
 * the moon anew, in a hidden window.
 */
function contreJour(o?: ReglageContreJour | 'maj') {
  if (o === 'maj') rimLuneMaj();
  else if (o) contreJourRegle(o);
  const greffees = new Set(
    dessins()
      .flatMap(({ materiaux }) => materiaux)
      .filter(({ userData }) => userData._filLune),
  );
  const terrain = greffees.delete(etatVue.snowMat!);
  return {
    ...{ force_terrain_posee: _cjU.sc.value, force_objets_posee: _cjU.so.value },
    ...{ finesse_du_lisere: _cjU.eb.value, il_faut_viser_la_lune: _cjU.et.value },
    ...{ terrain_greffe: terrain, objets_greffes: greffees.size },
    lune_vue_camera: _rimU.dir.value.toArray().map((c) => arrondi(c)),
  };
}

/** The one light that goes from lamp to lamp; "essai" stands the rider under the first and far away. */
function lumierePassage(quoi?: 'essai') {
  const [source] = _lpxSources;
  if (quoi !== 'essai') {
    return {
      on: reglagesPassage.ENABLE_LUMIERE_PASSAGE,
      lampes_inscrites: _lpxSources.length,
      intensite: arrondi(lumiere.intensity),
      portee_m: reglagesPassage.LPX_R,
      rayon_de_la_lumiere_m: lumiere.distance,
    };
  }
  if (!source) return { erreur: 'aucune source inscrite' };
  const { position } = etatVue.rider;
  const { intensity } = lumiere;
  const remets = [position, etatPassage, lumiere.position, lumiere.color].map(photo);
  const en = (x: number, z: number): number => {
    position.set(x, position.y, z);
    for (let k = 0; k < 40; k++) _lpxMaj(0.2);
    return arrondi(lumiere.intensity, 3);
  };
  try {
    return {
      ...{ devant_une_lampe: en(source.x, source.z), loin_de_tout: en(1e5, 1e5) },
      temoin: 'devant = intensité > 0 · loin = 0',
    };
  } finally {
    for (const remet of remets) remet();
    lumiere.intensity = intensity;
  }
}

/** The headlight: its light, and its beam, which fog thickens. `tilt`: how far that dips, in radians. */
function phare(o?: Partial<typeof reglagesPhare> & { tilt?: number }) {
  regle(reglagesPhare, { ...o, PHARE_TILT: o?.tilt ?? o?.PHARE_TILT });
  _phareMaj();
  const faisceau = etatVue.rider.getObjectByName('faisceau') as Mesh | undefined;
  return {
    ...reglagesPhare,
    intensite: arrondi(lampe.intensity),
    faisceau: faisceau
      ? {
          visible: faisceau.visible,
          part_brume: arrondi(etatBrume.fogInside),
          tilt_deg: arrondi((faisceau.rotation.x * 180) / Math.PI + 90, 1),
        }
      : null,
  };
}

/** What the sky gives, day or night, and what of it is put out. */
function ciel() {
  const cieux = { étoiles: stars, 'voie lactée': milkyway, lune: moon, aurores: aurora2Group };
  return {
    mode: etatJeu.ENABLE_MODE_JOUR ? 'JOUR' : 'NUIT',
    cle: arrondi(moonLight.intensity),
    ambiante: arrondi(hemiLight.intensity),
    hauteur_deg: Math.round((Math.asin(dirLumiere().y) * 180) / Math.PI),
    eteints: Object.entries(cieux).flatMap(([nom, { visible }]) => (visible ? [] : [nom])),
  };
}

/** All that still shines: the sky, lights, glowing materials, and glows that are laid over the picture. */
function lumieres() {
  const lampes: { objet: string; type: string; intensite: number }[] = [];
  etatVue.scene.traverse((o) => {
    if (!('isLight' in o) || o === hemiLight || o === moonLight || o === fill) return;
    const { name, type, intensity } = o as Light;
    lampes.push({ objet: name || '(sans nom)', type, intensite: arrondi(intensity) });
  });
  const vus = dessins().flatMap(({ nom, materiaux }) => materiaux.map((mat) => ({ nom, mat })));
  const compte = (liste: typeof vus, cle: (x: (typeof vus)[0]) => string) =>
    sommes(liste, cle, () => 1).map(([quoi, meshes]) => ({ quoi, meshes }));
  const emissifs = compte(
    vus.filter(({ mat }) => {
      const { emissive, emissiveIntensity } = mat as MeshStandardMaterial;
      return emissive && emissive.getHex() > 0 && emissiveIntensity > 0;
    }),
    ({ mat }) => {
      const { name, emissive, emissiveIntensity } = mat as MeshStandardMaterial;
      return `${name || '(sans nom)'} #${emissive.getHexString()} ×${arrondi(emissiveIntensity)}`;
    },
  );
  const halos = compte(
    vus.filter(({ mat }) => mat.blending === AdditiveBlending),
    ({ nom, mat }) => nom || mat.name || '?',
  );
  console.log(
    `🏮 ${lampes.length} lumière(s) de scène · ✨ ${emissifs.length} matière(s) émissive(s) allumée(s) · 💫 ${halos.length} sorte(s) de halo additif VISIBLE`,
  );
  for (const liste of [lampes, emissifs, halos]) console.table(liste);
  return { ciel: ciel(), lumieres: lampes, emissifs, halos };
}

/** The scene mirrors no sky. Who has one painted for itself? */
function envCiel() {
  const reflets = dessins().flatMap(({ nom, materiaux }) =>
    (materiaux as MeshStandardMaterial[])
      .filter(({ envMap }) => envMap)
      .map(({ name, envMapIntensity: force, metalness: metal, roughness: rugosite }) => ({
        ...{ objet: nom || '(sans nom)', matiere: name, force, metal, rugosite },
      })),
  );
  console.table(reflets);
  return { on: !!etatVue.scene.environment, reflets };
}

/**
 * Two pictures from where the camera stands, to tell what a shape under a lamp is: with and without
 * the lamp, the light on the snow, or the tracks.
 */
async function lampes(quoi: 'objet' | 'flaque' | 'trace' = 'objet') {
  const motif = quoi === 'objet' ? /^(lanterne|bulb)/i : /^flaque/;
  const objets = dessins()
    .filter(({ materiaux }) => materiaux.some(({ name }) => motif.test(name)))
    .map(({ objet }) => objet);
  if (quoi !== 'trace' && !objets.length) return { erreur: 'aucune lampe dans la scène' };
  const { cache, leve } = rideau();
  const force = _trkU.uTrkStr.value;
  const prises = avecSans(vueIci, [`${quoi}-A-avec`, `${quoi}-B-sans`], (i) => {
    if (i && quoi === 'trace') _trkU.uTrkStr.value = 0;
    else if (i) cache(objets);
    return () => {
      leve();
      _trkU.uTrkStr.value = force;
    };
  });
  return { objets: objets.length, ecrites: (await Promise.all(prises)).filter(Boolean).length };
}

export const commandes = {
  contreJour: prend([[mot('maj')], [CONTRE_JOUR]], contreJour),
  lumierePassage: prend([[mot('essai')], [autre]], lumierePassage),
  phare: prend(comme({ ...reglagesPhare, tilt: 0 }), phare),
  lumieres: prend(rien, lumieres),
  envCiel: prend(rien, envCiel),
  lampes: prend(mot('objet', 'flaque', 'trace'), lampes),
} satisfies Commandes;
