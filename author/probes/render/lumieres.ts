// What lights the night, and what a switch has really changed: all figures are read where they are drawn.
import {
  AdditiveBlending,
  type Color,
  type CylinderGeometry,
  type Light,
  type Mesh,
  type MeshStandardMaterial,
  type Object3D,
  type ShaderMaterial,
} from 'three';
import { arrondi } from '../../../commun/calcul';
import { wX, wZ } from '../../../commun/coordonnees';
import { regle } from '../../../commun/regle';
import { trkU } from '../../../effects/traces/traces-neige';
import { etatJeu } from '../../../etat/etat-jeu';
import { etatVue } from '../../../etat/etat-vue';
import { aurora2Group } from '../../../render/ciel/aurora';
import { etatBrume } from '../../../render/ciel/bancs-brume';
import { reglages as cielPhoto } from '../../../render/ciel/ciel-jour';
import { milkyway, moon, stars } from '../../../render/ciel/ciel-nuit';
import {
  cjU,
  contreJourRegle,
  reglages as fil,
  type ReglageContreJour,
} from '../../../render/ciel/fil-lune';
import { dirLumiere, fill, hemiLight, moonLight } from '../../../render/ciel/lumiere-nuit';
import { rimU } from '../../../render/ciel/lune-greffes';
import { appliqueModeJour } from '../../../render/ciel/mode-jour';
import { rimLuneMaj } from '../../../render/ciel/rim-lune';
import { vouteU } from '../../../render/ciel/voute-nuit';
import { flaquesAllumees } from '../../../render/lampes/eclairage';
import {
  etatPassage,
  lpxMaj,
  lpxSources,
  reglages as reglagesPassage,
} from '../../../render/lampes/lumiere-passage';
import { phareMaj, reglages as reglagesPhare } from '../../../render/lampes/phare';
import { phare as lampe, lumierePassage as lumiere } from '../../../render/lampes/reserve';
import {
  presetOmbre,
  reglages as reglagesOmbres,
  shadowPortee,
} from '../../../render/ombres/ombres-lune';
import { zonesNommees } from '../../../world/decor/forets-posees';
import { photo } from '../../bancs/essai';
import { CONTRE_JOUR } from '../../commandes/commandes-lumiere';
import { autre, type Commandes, comme, mot, motif, prend, rien, tout } from '../../prend';
import { avecSans } from '../../prises/avec-sans';
import { vueDe } from '../../prises/vues';
import { parCle, piecesDe } from '../world/lieux';
import { dessins, rideau } from './banc-cout';
import type { Dessinable } from './parcours';

const DEG = 180 / Math.PI;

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
  const note = !terrain
    ? '⛔ le terrain n a PAS la greffe — __M.contreJour({ filLune: true }) la lui donne'
    : cjU.sc.value <= 0.001
      ? '⛔ force terrain à zéro'
      : '✅ posé';
  return {
    ...{ cretes: fil.ENABLE_FIL_LUNE, aretes: fil.ENABLE_ARETES_TRANSLUCIDES },
    ...{ force_terrain_posee: cjU.sc.value, force_objets_posee: cjU.so.value },
    ...{ finesse_du_lisere: cjU.eb.value, il_faut_viser_la_lune: cjU.et.value },
    ...{ terrain_greffe: terrain, objets_greffes: greffees.size },
    lune_vue_camera: rimU.dir.value.toArray().map((c) => arrondi(c)),
    note,
  };
}

/** The passing light as its last update has left it. */
function passage() {
  const { courante, eclat } = etatPassage;
  return {
    source: courante && { x: Math.round(courante.x), z: Math.round(courante.z) },
    ...{ intensite: arrondi(eclat, 3), intensite_three: arrondi(lumiere.intensity, 3) },
  };
}

/** The one light that goes from lamp to lamp; "essai" stands the rider under the first and far away. */
function lumierePassage(quoi?: 'essai') {
  const [source] = lpxSources;
  if (quoi !== 'essai') {
    return {
      on: reglagesPassage.ENABLE_LUMIERE_PASSAGE,
      lampes_inscrites: lpxSources.length,
      source_courante: passage().source,
      intensite: arrondi(lumiere.intensity),
      portee_m: reglagesPassage.LPX_R,
      rayon_de_la_lumiere_m: lumiere.distance,
      ombre: lumiere.castShadow,
      note: 'UNE seule lumière, déplacée sur la source la plus proche : chacune de plus se paierait à chaque pixel',
    };
  }
  if (!source) return { erreur: 'aucune source inscrite' };
  const { position } = etatVue.rider;
  const { intensity } = lumiere;
  const remets = [position, etatPassage, lumiere.position, lumiere.color].map(photo);
  const en = (x: number, z: number) => {
    position.set(x, position.y, z);
    for (let k = 0; k < 40; k++) lpxMaj(0.2);
    return passage();
  };
  try {
    return {
      ...{ devant_une_lampe: en(source.x, source.z), loin_de_tout: en(1e5, 1e5) },
      sources: lpxSources.length,
      temoin: 'devant = intensité > 0 et une source désignée · loin = 0',
    };
  } finally {
    for (const remet of remets) remet();
    lumiere.intensity = intensity;
  }
}

/** The headlight: its light, and its beam, which fog thickens. `tilt`: how far that dips, in radians. */
function phare(o?: Partial<typeof reglagesPhare> & { tilt?: number }) {
  regle(reglagesPhare, { ...o, PHARE_TILT: o?.tilt ?? o?.PHARE_TILT });
  phareMaj();
  const faisceau = etatVue.rider.getObjectByName('faisceau') as
    | Mesh<CylinderGeometry, ShaderMaterial>
    | undefined;
  const vers = lampe.target.position.clone().sub(lampe.position);
  return {
    ...reglagesPhare,
    intensite: arrondi(lampe.intensity),
    // Read where it shines: it dips with the sled, too.
    tilt_lumiere_deg: arrondi(-Math.asin(vers.y / (vers.length() || 1)) * DEG, 1),
    faisceau: faisceau
      ? {
          visible: faisceau.visible,
          part_brume: arrondi(etatBrume.fogInside),
          opacite: arrondi(faisceau.material.uniforms.uOp.value, 3),
          long_m: faisceau.geometry.parameters.height,
          tilt_deg: arrondi(faisceau.rotation.x * DEG + 90, 1),
        }
      : null,
  };
}

/** What the sky gives, day or night, and what of it is put out. */
function ciel() {
  const cieux = { étoiles: stars, 'voie lactée': milkyway, lune: moon, aurores: aurora2Group };
  const eteints = Object.entries(cieux).flatMap(([nom, { visible }]) => (visible ? [] : [nom]));
  if (!flaquesAllumees()) eteints.push('flaques de lampes');
  return {
    mode: etatJeu.ENABLE_MODE_JOUR ? 'JOUR' : 'NUIT',
    cle: arrondi(moonLight.intensity),
    ambiante: arrondi(hemiLight.intensity),
    hauteur_deg: Math.round(Math.asin(dirLumiere().y) * DEG),
    eteints,
  };
}

/** Day (true), night (false), or the other one, and what that has changed. */
function jour(on: unknown = !etatJeu.ENABLE_MODE_JOUR) {
  appliqueModeJour(!!on);
  const releve = ciel();
  const { mode, cle, ambiante, hauteur_deg, eteints } = releve;
  const hexa = ({ color }: { color: Color }): string => `#${color.getHexString()}`;
  const { uPhoto, uPhotoCap, uPanorama } = vouteU;
  const fond = !cielPhoto.ENABLE_CIEL_PHOTO
    ? 'dégradé seul (ENABLE_CIEL_PHOTO=false)'
    : uPhoto.value
      ? `panorama affiché, tourné de ${arrondi(360 * uPhotoCap.value, 1)}° pour que son soleil soit celui du jeu`
      : `panorama ${uPanorama.value.image ? 'en attente du jour' : 'pas encore là — le dégradé tient la place'}`;
  console.log(
    [
      `☀️ mode ${mode} · clé ${cle} (${hexa(moonLight)}) · ambiante ${ambiante} (ciel ${hexa(hemiLight)}, sol #${hemiLight.groundColor.getHexString()}) · lumière à ${hauteur_deg}° de hauteur`,
      `éteints : ${eteints.join(', ') || 'rien'}`,
      `☁️ ciel : ${fond}`,
      '⛔ intacts : la physique, le terrain, le chrono, les records — et les repères de jeu (lucioles de la porte, étoiles à récolter, balises)',
    ].join('\n   '),
  );
  return releve;
}

/** The nearest parent with a name. */
function parentDe({ parent }: Object3D): string {
  for (let o = parent; o; o = o.parent) if (o.name && o !== etatVue.scene) return o.name;
  return '—';
}

/** Where the drawn copy nearest to the rider stands, in whole metres. */
function lieuDe(objet: Dessinable): string {
  const { x, z } = etatVue.rider.position;
  let pres = Number.POSITIVE_INFINITY;
  let lieu = '—';
  for (const { milieu } of piecesDe(objet)) {
    const d = Math.hypot(milieu.x - x, milieu.z - z);
    if (d >= pres) continue;
    pres = d;
    lieu = `x${milieu.x.toFixed(0)} y${milieu.y.toFixed(0)} z${milieu.z.toFixed(0)}`;
  }
  return lieu;
}

/** All that still shines: the sky, lights, glowing materials, and glows that are laid over the picture. */
function lumieres() {
  const lampes: object[] = [];
  etatVue.scene.traverse((o) => {
    if (!('isLight' in o) || o === hemiLight || o === moonLight || o === fill) return;
    const { name, type, intensity, visible } = o as Light;
    const objet = name || '(sans nom)';
    lampes.push({ objet, type, intensite: arrondi(intensity), visible, parent: parentDe(o) });
  });
  const vus = dessins().flatMap(({ objet, nom, materiaux }) =>
    materiaux.map((mat) => ({ objet, nom, mat })),
  );
  type Vu = (typeof vus)[0];
  /** One row for each key, the most frequent first, with what `dit` tells of its first object. */
  const range = <T>(
    liste: Vu[],
    cle: (vu: Vu) => string,
    dit: (cle: string, nombre: number, premier: Vu) => T,
  ) =>
    [...parCle(liste, cle)]
      .sort(([, a], [, b]) => b.length - a.length)
      .map(([quoi, tous]) => dit(quoi, tous.length, tous[0]));
  const emissifs = range(
    vus.filter(({ mat }) => {
      const { emissive, emissiveIntensity } = mat as MeshStandardMaterial;
      return emissive && emissive.getHex() > 0 && emissiveIntensity > 0;
    }),
    ({ mat }) => {
      const { name, emissive, emissiveIntensity } = mat as MeshStandardMaterial;
      return `${name || '(sans nom)'} #${emissive.getHexString()} ×${arrondi(emissiveIntensity)}`;
    },
    (matiere, meshes, { objet }) => ({
      ...{ matiere, meshes, exemple: `${objet.name || '?'} ← ${parentDe(objet)}` },
    }),
  );
  const halos = range(
    vus.filter(({ mat }) => mat.blending === AdditiveBlending),
    ({ objet, nom, mat }) => nom || mat.name || objet.type,
    (halo, nb, { objet, mat }) => ({
      ...{ halo, nb, ou: lieuDe(objet), marque: !!(objet.userData.lampe || mat.userData.lampe) },
    }),
  );
  console.log(
    `🏮 ${lampes.length} lumière(s) de scène · ✨ ${emissifs.length} matière(s) émissive(s) allumée(s) · 💫 ${halos.length} sorte(s) de halo additif VISIBLE`,
  );
  for (const liste of [lampes, emissifs, halos]) console.table(liste);
  return { ciel: ciel(), lumieres: lampes, emissifs, halos };
}

/**
 * The scene mirrors no sky. Who has one painted for itself? "qui" shows why the things of a name don't
 * shine: what they are made of, at most 30 of them.
 */
function envCiel(quoi?: 'qui', nomme = 'lamp') {
  const cherche = new RegExp(nomme, 'i');
  const trouves = dessins().flatMap(({ objet, nom, materiaux }) =>
    (materiaux as MeshStandardMaterial[])
      .filter((mat) => (quoi ? cherche.test(`${mat.name} ${nom}`) : mat.envMap))
      .map((mat) => ({
        ...{ objet: nom || '(sans nom)', type: objet.type, matiere: mat.name, genre: mat.type },
        ...{ metal: mat.metalness, rugosite: mat.roughness, force: mat.envMapIntensity },
        reflet: !!mat.envMap,
      })),
  );
  const reflets = trouves.slice(0, 30);
  console.table(reflets);
  return { on: !!etatVue.scene.environment, matieres: trouves.length, reflets };
}

/** What is drawn in many copies at once, with a shadow or without. */
function aLaChaine() {
  const lots = dessins().filter(({ objet }) => 'isInstancedMesh' in objet);
  const avec = lots.filter(({ objet }) => objet.castShadow);
  const copies = (liste: typeof lots): number => liste.reduce((n, d) => n + d.copies, 0);
  const seuil_m = reglagesOmbres.OMBRE_DEBOUT_M;
  console.log(
    `[lampes] objets posés à la chaîne : ${lots.length} lots · ${copies(avec)} copies PROJETTENT, ${copies(lots) - copies(avec)} non · seuil ${seuil_m} m`,
  );
  return {
    lots: lots.length,
    avec_ombre: avec.length,
    sans_ombre: lots.length - avec.length,
    seuil_m,
  };
}

/**
 * Two pictures of a lamp in its forest, to tell what a shape under it is: with and without the lamp, the
 * light on the snow, the tracks, or (`ab`) the lamp's shadow. Without a word two sides of it.
 */
async function lampes(quoi?: 'objet' | 'flaque' | 'trace' | 'ab') {
  const posees = zonesNommees().find(({ nom }) => nom.includes('lumières'))?.pts ?? [];
  const lampe = posees[Math.min(3, posees.length - 1)];
  const releve = { ...aLaChaine(), lampes_trouvees: posees.length };
  if (!lampe) return { ...releve, photo: null };
  const [x, z] = [wX(lampe.u), wZ(lampe.v)];
  const objets: Mesh[] = [];
  const matiere = quoi === 'flaque' ? /^flaque/ : /^lanterne/;
  etatVue.scene.traverse((o) => {
    if ('isMesh' in o && [(o as Mesh).material].flat().some((m) => matiere.test(m.name)))
      objets.push(o as Mesh);
  });
  const { cache, leve } = rideau();
  const { value: force } = trkU.uTrkStr;
  const projettent = objets.map(({ castShadow }) => castShadow);
  const change = (i: number) => {
    if (quoi === 'ab') for (const o of objets) o.castShadow = i === 0;
    else if (i && quoi === 'trace') trkU.uTrkStr.value = 0;
    else if (i && quoi) cache(objets);
    moonLight.shadow.needsUpdate = true;
    return () => {
      leve();
      trkU.uTrkStr.value = force;
      for (const [k, o] of objets.entries()) o.castShadow = projettent[k];
    };
  };
  const prises = quoi
    ? avecSans(vueDe(x, z, 150, 10, 4, 0.8), [`${quoi}-A-avec`, `${quoi}-B-sans`], change)
    : [
        ...avecSans(vueDe(x, z, 35, 11, 2.6, 1), ['lampe-devant'], change),
        ...avecSans(vueDe(x, z, 215, 18, 5.5, 1), ['lampe-derriere'], change),
      ];
  const ecrites = (await Promise.all(prises)).filter(Boolean).length;
  // Live shadows stay around the rider.
  const portee = shadowPortee(presetOmbre());
  const { position } = etatVue.rider;
  const loin = Math.round(Math.hypot(position.x - x, position.z - z));
  const note = `les deux images n’ont pas d’ombre : la luge est à ${loin} m, il la faut à moins de ${portee} m`;
  return {
    ...{ ...releve, photo: { x: Math.round(x), z: Math.round(z) }, ecrites },
    ...(quoi === 'ab' && loin > portee && { note }),
    // Nothing to leave out: both pictures are the same.
    ...(quoi === 'trace' ? { force_des_traces: force } : quoi && { objets_changes: objets.length }),
  };
}

export const commandes = {
  contreJour: prend([[mot('maj')], [CONTRE_JOUR]], contreJour),
  lumierePassage: prend([[mot('essai')], [autre]], lumierePassage),
  phare: prend(comme({ ...reglagesPhare, tilt: 0 }), phare),
  jour: prend(tout, jour),
  lumieres: prend(rien, lumieres),
  envCiel: prend([mot('qui'), motif], envCiel),
  lampes: prend(mot('objet', 'flaque', 'trace', 'ab'), lampes),
} satisfies Commandes;
