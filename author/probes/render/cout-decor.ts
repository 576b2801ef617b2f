// What decor and shaders cost, and whether lots draw what stands there.
import { Matrix4, type Mesh, type Object3D, Quaternion, type Texture, Vector3 } from 'three';
import { arrondi } from '../../../commun/calcul';
import { editObjects } from '../../../etat/etat-objets';
import { etatVue } from '../../../etat/etat-vue';
import { reglages as flaques, flaquesLoinMaj } from '../../../render/lampes/flaques';
import { ombresConnues } from '../../../render/ombres/ombres-lune';
import { updateDecorLod } from '../../../world/decor/decor-paliers';
import {
  decorRegroupeBascule,
  entreesDe,
  estEnLot,
  lotsFaits,
  montreRacine,
  racinesFixes,
  sansLots,
  trieDecor,
} from '../../../world/decor/decor-regroupe';
import {
  endormis,
  endortDecor,
  reveilleDecor,
  sommeilEtat,
} from '../../../world/decor/decor-sommeil';
import { reglages as reglagesSapins, setSapins } from '../../../world/decor/sapins-registre';
import { tableau } from '../../bancs/mesures';
import { contexteConsole } from '../../contexte-console';
import { type Commandes, mot, motif, oui, prend, rien } from '../../prend';
import { parNombre } from '../world/lieux';
import { bancAB, bancAvecSans, bancImages, CYCLES_BANC, type Etat, IMAGES_BANC } from './banc-cout';
import { nomModele, texturesDe } from './inventaires';

/** Draw calls with the lots of placed decor and without them; both are drawn, whichever is on. */
function lots() {
  // Draws twice and keeps the second count, because the first image after a switch may include
  // calls spent on sorting the lots anew.
  const compte = (): number => {
    bancImages(1);
    return bancImages(1).calls;
  };
  // The state found here decides what has to be switched and what must be put back at the end.
  const on = lotsFaits();
  const ici = compte();
  if (!on) decorRegroupeBascule(true);
  const autre = on ? sansLots(compte) : compte();
  if (!on) decorRegroupeBascule(false);
  // Puts the counts in a fixed order whatever the start. Beginning without lots, 900 calls here
  // and 300 after the switch give avec 300, sans 900 and a gain of 600.
  const [avec, sans] = on ? [ici, autre] : [autre, ici];
  // A third count, after the switch back: if it differs from `ici`, either the former state didn't
  // return or the view changed meanwhile.
  const remis = compte();
  const gain = sans - avec;
  // Gathered after the state was put back, so it describes that state; when there are no entries,
  // the line about lots is left out. Several meshes can share a lot, hence the `Set`.
  const entrees = [...editObjects.map(({ root }) => root), ...racinesFixes].flatMap(entreesDe);
  tableau(`📦 appels de dessin — regroupé : ${avec} · non regroupé : ${sans}`, [
    [`${gain} en moins, ${Math.round((100 * gain) / Math.max(1, sans))} %`],
    ...(entrees.length
      ? [[`${entrees.length} maillages dans ${new Set(entrees.map(({ lot }) => lot)).size} lot(s)`]]
      : []),
    [
      `🧪 remis ${on ? 'REGROUPÉ' : 'non regroupé'} : ${remis} appels${remis === ici ? ' ✅ identique au départ' : ' ⚠️ ÉCART'}`,
    ],
  ]);
  return { avec, sans, gain };
}

/**
 * Working space for `decompose`, in the order that it fills: position, rotation, scale. Each call
 * of `placeDe` overwrites it.
 */
const PLACE = [new Vector3(), new Quaternion(), new Vector3()] as const;

function placeDe(m: Matrix4): { place: Vector3; cap: Vector3 } {
  m.decompose(...PLACE);
  // The position is cloned because `lotVerif` holds two results at once, and the second call would
  // otherwise change the first. `cap` is the forward axis after rotation: a roll around that axis
  // doesn't show in it, nor does a difference in scale.
  return { place: PLACE[0].clone(), cap: new Vector3(0, 0, 1).applyQuaternion(PLACE[1]) };
}

/** Do lots draw each object where it stands? */
function lotVerif(motif = '') {
  // An empty pattern matches every type, so the bare command checks everything; case is ignored.
  const cherche = new RegExp(motif, 'i');
  const objets = editObjects.filter(({ type }) => cherche.test(type));
  const enLot = objets.filter(({ root }) => estEnLot(root));
  // Looks at all objects and not just those that match: a pattern without a match gives a report
  // of zeros, not this message.
  if (!editObjects.some(({ root }) => estEnLot(root))) return '📦 aucun lot actif';
  // The worst distance and the worst angle are kept apart and may come from different objects;
  // `objet` names the one for the distance.
  const pire = { cm: 0, deg: 0, objet: '—' };
  let masques = 0;
  const dessinee = new Matrix4();
  for (const { root, type } of enLot) {
    // Brings the parents and the object itself up to date, but not its children. With an old
    // matrix, an object that has just moved would show a gap that isn't there.
    root.updateWorldMatrix(true, false);
    const vraie = placeDe(root.matrixWorld);
    // Hidden objects are counted but still compared, since their entries keep a matrix.
    if (!root.visible) masques++;
    for (const { lot, id } of entreesDe(root)) {
      // The lot's matrix is relative to the lot, and it is compared with a place in the world:
      // this holds as long as the lot itself is neither moved nor turned.
      const { place, cap } = placeDe(lot.getMatrixAt(id, dessinee) as Matrix4);
      const cm = 100 * place.distanceTo(vraie.place);
      // Has to come before the next line raises `pire.cm`; after it, the comparison could no
      // longer be true and the name would stay "—".
      if (cm > pire.cm) pire.objet = nomModele(type);
      pire.cm = Math.max(pire.cm, cm);
      pire.deg = Math.max(pire.deg, (cap.angleTo(vraie.cap) * 180) / Math.PI);
    }
  }
  const parType = parNombre(enLot.map(({ type }) => nomModele(type)));
  console.log(
    `📦 ${enLot.length} objet(s) regroupé(s) · pire écart de position ${pire.cm.toFixed(1)} cm (${pire.objet}) · de cap ${pire.deg.toFixed(2)}° · ${masques} masqué(s) : trop petit(s) à l’écran`,
  );
  return {
    regroupes: enLot.length,
    parType,
    ecart_position_cm: arrondi(pire.cm),
    ecart_cap_deg: arrondi(pire.deg, 3),
    masques_par_le_lot: masques,
    des_objets_hors_lot: objets.length - enLot.length,
  };
}

/** What an image costs with each size below which light on the snow isn't drawn. */
function flaquesBanc(N = 18, K = 4) {
  const { FLAQUE_CULL_PX: actuel } = flaques;
  // Returns a function and changes nothing yet, so the bench can apply each state when its turn
  // comes. The update makes the new threshold take effect at once.
  const seuil = (px: number) => () => {
    flaques.FLAQUE_CULL_PX = px;
    flaquesLoinMaj();
  };
  // The first two rows are the same state on purpose: what separates them is noise. Their places
  // matter, because `bruit` reads rows 0 and 1. The last threshold is far larger than a screen, so
  // nothing passes it.
  const etats: Etat[] = [
    [`seuil ${actuel} (actuel)`, seuil(actuel)],
    ['temoin', seuil(actuel)],
    ...[3, 6, 16, 26].map((px): Etat => [`seuil ${px}`, seuil(px)]),
    ['aucune flaque', seuil(1e9)],
  ];
  let lignes: ReturnType<typeof bancAB>;
  try {
    lignes = bancAB(etats, N, K);
  } finally {
    // Puts the threshold back even when the bench throws.
    seuil(actuel)();
  }
  const bruit = Math.abs(lignes[0].ms - lignes[1].ms);
  tableau(
    `🔦 FLAQUES — seuil de portee · ${N} images × ${K} tours · BRUIT ${bruit.toFixed(2)} ms`,
    [
      ...lignes
        .filter(({ nom }) => nom !== 'temoin')
        .map(({ nom, ms }) => {
          // Measured against the first row and positive when cheaper: 10.0 ms now and 9.2 ms at
          // another threshold give 0.80.
          const gain = lignes[0].ms - ms;
          const dit = Math.abs(gain) <= bruit ? '  (dans le bruit)' : '';
          return [nom, `${ms.toFixed(2)} ms   gain ${gain.toFixed(2)} ms${dit}`];
        }),
      [`⛔ en dessous de ${(2 * bruit).toFixed(2)} ms, un gain ne veut rien dire.`],
    ],
    [18],
  );
  // The control row, hidden in the table, stays in the result so that the noise can be worked out
  // again.
  return lignes.map(({ nom, ms }) => ({ etat: nom, ms: arrondi(ms) }));
}

/** What all trees of the mountain cost in an image. */
function sapinsBanc(N = 18, K = 4) {
  const { ENABLE_SAPINS } = reglagesSapins;
  // A tree on the verge of vanishing would stay away.
  const plantes = editObjects.filter(({ type }) => type === 'tree').map(({ root }) => root);
  const visibles = plantes.map(({ visible }) => visible);
  // The switch comes first, and then the levels of detail and the sorting are worked out from it,
  // without waiting for the game's own updates.
  const montre = (on: boolean): void => {
    setSapins(on);
    updateDecorLod();
    trieDecor(innerHeight);
  };
  // `montre` works out visibility anew, so the saved values must be written after it; the other
  // way round, it could overwrite them.
  const remet = (): void => {
    montre(ENABLE_SAPINS);
    plantes.forEach((root, i) => {
      montreRacine(root, visibles[i]);
    });
  };
  const { avec, sans, bruit } = bancAvecSans(montre, remet, N, K);
  const gain = avec.ms - sans.ms;
  // The floor of 0.01 ms keeps the share finite if the image measures as 0.
  const part = Math.round((100 * gain) / Math.max(0.01, avec.ms));
  tableau(
    `🌲 SAPINS — ${N} images × ${K} tours · BRUIT ${bruit.toFixed(2)} ms`,
    [
      ...[avec, sans].map((l) => [
        l.nom,
        `${l.ms.toFixed(2)} ms · ${l.calls} appels · ${(l.tris / 1e6).toFixed(2)} M tri`,
      ]),
      [
        'GAIN',
        `${gain.toFixed(2)} ms  ${Math.abs(gain) <= 2 * bruit ? '⚠️ dans le bruit' : `(${part} % de l image)`}`,
      ],
    ],
    [6],
  );
  return {
    avec: arrondi(avec.ms),
    sans: arrondi(sans.ms),
    gain: arrondi(gain),
    bruit: arrondi(bruit),
  };
}

/** Whether still objects sleep; "mesure" compares what all places of the scene cost an image. */
function sommeil(v?: boolean | 'mesure') {
  const { scene } = etatVue;
  // One sleeping object is enough for the scene to count as asleep, and that is the state put back
  // after a measurement.
  const dort = endormis(scene) > 0;
  const pose = (on: boolean): void => (on ? endortDecor(scene) : reveilleDecor(scene));
  // A boolean sets the state and no argument just reads it; either way the count is taken
  // afterwards.
  if (v !== 'mesure') {
    if (v !== undefined) pose(v);
    return { on: endormis(scene) > 0, endormis: endormis(scene), ...sommeilEtat };
  }
  const mesure = (on: boolean): number => {
    pose(on);
    // Thirty rounds without a clock let the change of state and the engine's warm-up pass. The
    // next 200 are timed and averaged: 40 ms in all gives 0.2 ms.
    for (let i = 0; i < 30; i++) scene.updateMatrixWorld();
    const debut = performance.now();
    for (let i = 0; i < 200; i++) scene.updateMatrixWorld();
    return arrondi((performance.now() - debut) / 200, 3);
  };
  const eveille = mesure(false);
  const endormi = mesure(true);
  // Counted while the scene still sleeps; after the next line it could be 0.
  const n = endormis(scene);
  pose(dort);
  return { A_eveille_ms: eveille, B_endormi_ms: endormi, endormis: n, ...sommeilEtat };
}

/** Does every shader of the scene compile? What doesn't is drawn by nobody, without a word. */
function compile(): string {
  const { scene, camera } = etatVue;
  const renderer = etatVue.renderer!;
  const gl = renderer.getContext();
  const debut = performance.now();
  renderer.compile(scene, camera);
  const programmes = renderer.info.programs ?? [];
  // Asking for the link status makes the driver finish its work, so the time taken below includes
  // linking and not just the launch of the compilation.
  const casses = programmes.filter(
    ({ program }) => program && !gl.getProgramParameter(program as WebGLProgram, gl.LINK_STATUS),
  );
  const ms = Math.round(performance.now() - debut);
  // Reading the error also clears it, and it may date from before this command. 0 means none; 1282
  // would be shown as 0x502.
  const erreur = gl.getError();
  console.log(
    `[compile] ${programmes.length} programmes compiles en ${ms} ms · erreur GL ${erreur ? `0x${erreur.toString(16)} ⛔` : 'aucune ✅'}`,
  );
  // With nothing broken, the walk through the scene isn't needed.
  if (!casses.length) return '✅ tout compile';
  // From each program in use to the materials and objects that draw with it, so that a broken one
  // can be named by what disappears.
  const utilises = new Map<unknown, string[]>();
  /** What materials of the scene were drawn with once, before the lights around them changed. */
  const anciens = new Set<unknown>();
  const lumieres: string[] = [];
  scene.traverse((o: Object3D) => {
    if ('isLight' in o && o.castShadow) lumieres.push(o.type);
    // A mesh can have one material or a list, and other objects have none; flattening turns the
    // three cases into one loop.
    for (const mat of [(o as Mesh).material ?? []].flat()) {
      // The renderer's own record on a material. One that it hasn't prepared yet has neither
      // field; it lands under the key `undefined`, which matches no broken program.
      const { currentProgram, programs } = renderer.properties.get(mat) as {
        currentProgram?: unknown;
        programs?: Map<string, unknown>;
      };
      // This takes in the current program too, so being in `anciens` doesn't prove that a program
      // is out of use.
      for (const p of programs?.values() ?? []) anciens.add(p);
      const textures = new Set<Texture>();
      texturesDe(mat, (t) => void textures.add(t));
      const qui = `${mat.name || mat.type} sur ${o.name || o.type} — ${textures.size} texture(s)`;
      utilises.set(currentProgram, [...(utilises.get(currentProgram) ?? []), qui]);
    }
  });
  // The scene doesn't know the materials of shadows and of effects on the whole picture.
  const vivants = casses.filter((p) => utilises.has(p) || !anciens.has(p));
  for (const p of casses) {
    // Names four users at most, and the log below is cut to 200 characters, to keep the console
    // readable.
    const qui =
      utilises.get(p)?.slice(0, 4).join(' · ') ?? 'hors de la scène : ombre, effet d’image';
    const nom = p.name || (p as { type?: string }).type;
    const log = gl.getProgramInfoLog(p.program as WebGLProgram)?.slice(0, 200);
    const etat = vivants.includes(p)
      ? `⛔ VIVANT ${nom} → ${qui}`
      : `💤 périmé ${nom} : ne dessine plus rien`;
    console.log(`   ${etat}\n      ${log}`);
  }
  // Each of them takes a texture of every material that it lights.
  console.log(`   lumières à ombre : ${lumieres.join(', ') || 'aucune'}`);
  // Outdated programs are listed above but don't change the verdict, which counts living ones.
  return vivants.length ? `⛔ ${vivants.length} nuanceur(s) casse(s)` : '✅ tout compile';
}

/** What the warm-up of shaders did while the game was loading. */
function precompile() {
  // `fait` turns true as soon as a result is stored, whatever it says; `programmes` is the present
  // number and not that of the warm-up.
  return {
    fait: !!contexteConsole.prechauffe,
    // Where the processor draws, materials know nothing of them.
    prechauffe_ombres: ombresConnues(),
    bilan: contexteConsole.prechauffe ?? '(pas encore)',
    programmes: etatVue.renderer?.info.programs?.length ?? 0,
  };
}

export const commandes = {
  lots: prend(rien, lots),
  lotVerif: prend(motif, lotVerif),
  flaquesBanc: prend([IMAGES_BANC, CYCLES_BANC], flaquesBanc),
  sapinsBanc: prend([IMAGES_BANC, CYCLES_BANC], sapinsBanc),
  sommeil: prend([[oui], [mot('mesure')]], sommeil),
  compile: prend(rien, compile),
  precompile: prend(rien, precompile),
} satisfies Commandes;
