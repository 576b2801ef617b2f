// What a part of the picture costs. States of the scene take turns, so that whatever drifts on the
// machine meanwhile weighs on all of them alike.
import { Box2, Box3, type Object3D, Vector2, Vector3, type WebGLRenderer } from 'three';
import { arrondi } from '../../../commun/calcul';
import { crMsg } from '../../../commun/message';
import { muet } from '../../../commun/muet';
import { snowfall } from '../../../effects/particules/chute-neige';
import { editObjects } from '../../../etat/etat-objets';
import { etatVue } from '../../../etat/etat-vue';
import { milkyway, stars } from '../../../render/ciel/ciel-nuit';
import { moonLight } from '../../../render/ciel/lumiere-nuit';
import { ombresConnues } from '../../../render/ombres/ombres-lune';
import { estEnLot, montreRacine } from '../../../world/decor/decor-regroupe';
import { mediane, tableau } from '../../bancs/mesures';
import { type Commandes, entier, motif, prend } from '../../prend';
import { nomsScene } from '../../prises/inspection';
import { parCle } from '../world/lieux';
import { type Dessin, parcourt } from './parcours';

export interface Mesure {
  /** Mean time of an image in milliseconds. */
  ms: number;
  /** Draw calls and triangles of the last image, shadows included. */
  calls: number;
  tris: number;
}

/** A name and what puts the scene into that state from any other. */
export type Etat = readonly [nom: string, applique: () => void];

const pixel = new Uint8Array(4);

/** Waits until the card has drawn all it was given. Only a pixel read back makes sure of it. */
export function attendCarte(renderer: WebGLRenderer): void {
  try {
    const gl = renderer.getContext();
    gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel);
  } catch (e) {
    muet(e, 'banc:carte');
  }
}

/**
 * Draws `N` images through the game's camera, without the upkeep of shadows and lights. The moon's
 * shadows are drawn in each while the game has them, though now and then an image leaves them out.
 */
export function bancImages(N: number): Mesure {
  const { renderer, scene, camera } = etatVue;
  if (!renderer) throw new Error('Rien ne se dessine encore.');
  const { shadow } = moonLight;
  const { autoUpdate } = shadow;
  shadow.autoUpdate = etatVue.ombresLune;
  attendCarte(renderer);
  const debut = performance.now();
  for (let i = 0; i < N; i++) renderer.render(scene, camera);
  attendCarte(renderer);
  const ms = (performance.now() - debut) / N;
  shadow.autoUpdate = autoUpdate;
  const { calls, triangles } = renderer.info.render;
  return { ms, calls, tris: triangles };
}

/**
 * Has the moon's live shadows drawn for the time of `fait`, whatever the player has chosen. Where the
 * processor draws, materials know of none: a bench would find that they cost nothing.
 */
export function avecOmbresVives<T>(fait: () => T): T | { note: string } {
  if (!ombresConnues()) {
    return {
      note: '⛔ JE NE PEUX PAS MESURER : sans carte graphique, rien ici ne connaît les ombres vives — ouvre la page avec ?rendu=webgl',
    };
  }
  const { ombresLune } = etatVue;
  etatVue.ombresLune = true;
  try {
    return fait();
  } finally {
    etatVue.ombresLune = ombresLune;
  }
}

/**
 * Compares states over `K` cycles of `N` images each and answers with the median of each state. Let
 * the second state repeat the first: their gap is the noise of the bench. `chauffe`: images drawn
 * after each change that don't count. The last state stays: the caller puts back what it found.
 */
export function bancAB(etats: readonly Etat[], N: number, K: number, chauffe = 0) {
  bancImages(N);
  const temps: number[][] = etats.map(() => []);
  const dernieres: Mesure[] = [];
  for (let k = 0; k < Math.max(1, K); k++) {
    etats.forEach(([, applique], i) => {
      applique();
      if (chauffe > 0) bancImages(chauffe);
      dernieres[i] = bancImages(N);
      temps[i].push(dernieres[i].ms);
    });
  }
  return etats.map(([nom], i) => ({ nom, ...dernieres[i], ms: mediane(temps[i]) }));
}

/**
 * What an image costs with something and without it. `remet` puts back what the caller found; a gain
 * below `bruit` is none.
 */
export function bancAvecSans(
  montre: (on: boolean) => void,
  remet: () => void,
  N: number,
  K: number,
) {
  const avecLui = (): void => montre(true);
  try {
    const [avec, temoin, sans] = bancAB(
      [
        ['avec', avecLui],
        ['témoin', avecLui],
        ['sans', () => montre(false)],
      ],
      N,
      K,
    );
    return { avec, temoin, sans, bruit: Math.abs(avec.ms - temoin.ms) };
  } finally {
    remet();
  }
}

/** Leaves objects out of the picture one list at a time, without what hangs under them. */
export function rideau() {
  const masques = new Map<Object3D, number>();
  const leve = (): void => {
    for (const [{ layers }, masque] of masques) layers.mask = masque;
    masques.clear();
  };
  const cache = (objets: readonly Object3D[]): void => {
    leve();
    for (const o of objets) {
      if (masques.has(o)) continue;
      masques.set(o, o.layers.mask);
      o.layers.disableAll();
    }
  };
  return { cache, leve };
}

const CADRE = new Box2(new Vector2(-1, -1), new Vector2(1, 1));

/** Share of the screen that an object covers at most; 0 when it isn't in view. */
export function partEcranDe(objet: Object3D): number {
  const { camera } = etatVue;
  const { min, max } = new Box3().setFromObject(objet);
  if (min.x > max.x) return 0;
  camera.updateMatrixWorld();
  // Three bits number the corners: an edge joins two that differ in one.
  const coins = Array.from({ length: 8 }, (_, k) =>
    new Vector3(k & 1 ? max.x : min.x, k & 2 ? max.y : min.y, k & 4 ? max.z : min.z).applyMatrix4(
      camera.matrixWorldInverse,
    ),
  );
  const ecran = new Box2();
  const voit = (p: Vector3): void => {
    const { x, y } = p.applyMatrix4(camera.projectionMatrix);
    ecran.expandByPoint(new Vector2(x, y));
  };
  // What lies behind the camera would be thrown back in front of it: edges end at the lens.
  const devant = ({ z }: Vector3): number => -camera.near - z;
  coins.forEach((a, k) => {
    if (devant(a) >= 0) voit(a.clone());
    for (const bit of [1, 2, 4]) {
      const b = coins[k | bit];
      const [da, db] = [devant(a), devant(b)];
      if (!(k & bit) && da >= 0 !== db >= 0) voit(a.clone().lerp(b, da / (da - db)));
    }
  });
  const { x, y } = ecran.intersect(CADRE).getSize(new Vector2());
  return (x * y) / 4;
}

/**
 * Objects whose name, or whose type in the edit file, matches, without those that hang under another
 * one of them.
 */
function racinesNommees(motif: RegExp): Object3D[] {
  const types = new Map(editObjects.map(({ root, type }) => [root, type]));
  const trouvees: Object3D[] = [];
  const visite = (o: Object3D): void => {
    const nom = `${o.name} ${types.get(o) ?? ''}`.trim();
    if (nom && motif.test(nom)) trouvees.push(o);
    // Parts of what a lot draws are hidden already: shown, they would be drawn twice.
    else if (!estEnLot(o)) o.children.forEach(visite);
  };
  etatVue.scene.children.forEach(visite);
  return trouvees;
}

const ms = (v: number): string => v.toFixed(2);

/** What an image would gain without the objects that `motif` names, over `K` cycles of `N` images. */
function coutDe(motif = '', N = 20, K = 5) {
  const racines = racinesNommees(new RegExp(motif, 'i'));
  if (!racines.length) {
    const connus = nomsScene().slice(0, 14).join(' · ');
    console.log(
      `🔬 rien qui s'appelle « ${motif} » dans la scène — ⛔ ce n'est PAS « ça ne coûte rien », c'est « je n'ai rien trouvé ». Noms connus : ${connus}`,
    );
    return undefined;
  }
  const visibles = racines.map(({ visible }) => visible);
  const partEcran = Math.max(...racines.map(partEcranDe));
  const {
    avec: tout,
    sans,
    bruit,
  } = bancAvecSans(
    (on) => {
      for (const o of racines) montreRacine(o, on);
    },
    () => {
      racines.forEach((o, i) => {
        montreRacine(o, visibles[i]);
      });
    },
    N,
    K,
  );
  const cout = tout.ms - sans.ms;
  const appels = tout.calls - sans.calls;
  const tris = tout.tris - sans.tris;
  const sousLeBruit = Math.abs(cout) <= bruit;
  const horsChamp = partEcran < 0.005;
  const image = (l: Mesure): string =>
    `${ms(l.ms)} ms (${Math.round(1000 / Math.max(0.01, l.ms))} img/s) · ${l.calls} appels · ${(l.tris / 1e6).toFixed(2)} M tri`;
  const sur = sousLeBruit
    ? `⚠️ SOUS LE BRUIT (±${ms(bruit)}) = on ne peut pas le distinguer de rien`
    : `(${Math.round((100 * cout) / Math.max(0.01, tout.ms))} % de l'image, bruit ±${ms(bruit)})`;
  const titre = `🔬 « ${motif} » — ${racines.length} objet(s) racine, ${N} images × ${K} tours`;
  const rangs = [
    ['image complète', image(tout)],
    ["sans l'effet", image(sans)],
    ['il coûte', `${ms(cout)} ms/image  ${sur}`],
    ['soit', `${appels} appel(s) de dessin et ${Math.round(tris / 1000)} k triangles`],
    ["à l'écran", `${(100 * partEcran).toFixed(1)} % de l'image (majoration : boîte englobante)`],
  ];
  if (horsChamp) {
    rangs.push(
      ['', "⛔⛔ IL N'EST PAS DEVANT LA CAMÉRA — LE CHIFFRE CI-DESSUS NE VEUT RIEN DIRE."],
      [
        '',
        "Un effet de ciel coûte par les PIXELS qu'il peint : relance en le REGARDANT (balade libre K, ou depuis une descente).",
      ],
    );
  }
  tableau(titre, rangs, [17]);
  crMsg(
    `🔬 « ${motif} » : ${ms(cout)} ms/image (bruit ±${ms(bruit)})\n${tout.ms.toFixed(1)} → ${sans.ms.toFixed(1)} ms sans lui\n${appels} appels · ${Math.round(tris / 1000)} k tri`,
    18_000,
  );
  const objets = racines.length;
  return {
    ...{ motif, objets, ms: tout.ms, cout, bruit, appels, tris },
    ...{ sousLeBruit, partEcran, horsChamp },
  };
}

/** What images cost without each of these lists; one image counts, one warms up. */
function sansListes(
  listes: readonly (readonly [nom: string, liste: readonly Dessin[]])[],
  K: number,
) {
  const { cache, leve } = rideau();
  try {
    const etats = listes.map(([nom, liste]): Etat => [nom, () => cache(objetsDe(liste))]);
    return bancAB([['normal', leve], ['témoin', leve], ...etats], 1, K, 1);
  } finally {
    leve();
  }
}

/** Cycles of a bench: with fewer than three a median says nothing, and 0 leaves the choice to it. */
export const tours = (n?: number, defaut = 7): number => Math.max(3, n || defaut);

/** Everything that is drawn, without the scene's own name. */
export function dessins(): Dessin[] {
  const tous: Dessin[] = [];
  for (const o of etatVue.scene.children) parcourt(o, (d) => tous.push(d));
  return tous;
}

export const objetsDe = (liste: readonly Dessin[]): Object3D[] => liste.map(({ objet }) => objet);

/** What shadows, ground, see-through things and decor cost. */
function coutRendu(n?: number) {
  const sol: Dessin[] = [];
  const transp: Dessin[] = [];
  const decor: Dessin[] = [];
  for (const d of dessins()) {
    const { objet, nom, materiaux } = d;
    if (objet === etatVue.terrainMesh || nom === 'massif') sol.push(d);
    else if (materiaux[0].transparent) transp.push(d);
    else if ('isInstancedMesh' in objet || 'isBatchedMesh' in objet) decor.push(d);
  }
  const { ombresLune } = etatVue;
  const { cache, leve } = rideau();
  const ombres =
    (on: boolean, objets: readonly Dessin[] = []) =>
    () => {
      cache(objetsDe(objets));
      // A light that stopped casting would compile every material anew.
      etatVue.ombresLune = on && ombresLune;
    };
  const K = tours(n);
  const etats: Etat[] = [
    ['normal', ombres(true)],
    ['temoin', ombres(true)],
    ['sansOmbres', ombres(false)],
    ['sansSol', ombres(true, sol)],
    ['sansTransp', ombres(true, transp)],
    ['sansDecor', ombres(true, decor)],
  ];
  let lignes: ReturnType<typeof bancAB>;
  try {
    lignes = bancAB(etats, 1, K, 1);
  } finally {
    leve();
    etatVue.ombresLune = ombresLune;
  }
  const temps = Object.fromEntries(lignes.map((l) => [l.nom, arrondi(l.ms)]));
  const bruit = arrondi(Math.abs(temps.normal - temps.temoin));
  const gain = (cle: string, liste?: readonly Dessin[]): string =>
    `${ms(temps[cle])}   (gain ${ms(temps.normal - temps[cle])})${liste ? `  [${liste.length} objet(s)]` : ''}`;
  tableau(
    `⏱️ COÛT DU RENDU — ${K} tours entrelacés · médiane par état, en ms`,
    [
      ['normal', ms(temps.normal)],
      ['témoin', `${ms(temps.temoin)}   → BRUIT DU BANC = ${ms(bruit)} ms`],
      ['sans ombres', gain('sansOmbres')],
      ['sans le sol', gain('sansSol', sol)],
      ['sans transp.', gain('sansTransp', transp)],
      ['sans décor', gain('sansDecor', decor)],
      [`⛔ tout gain inférieur à ${ms(2 * bruit)} ms (2× le bruit) ne veut RIEN dire.`],
    ],
    [14],
  );
  return {
    ms: temps,
    bruit_ms: bruit,
    nSol: sol.length,
    nTransp: transp.length,
    nDecor: decor.length,
  };
}

/** What kind of see-through thing this is. */
function familleTransparente({ objet, nom, materiaux }: Dessin): string {
  const noms = `${nom} ${materiaux[0].name}`;
  if (objet === snowfall || nom === 'neige-proche') return 'neige qui tombe';
  if (objet === stars || objet === milkyway) return 'étoiles';
  if ('isPoints' in objet) return 'particules (gerbe, étincelles…)';
  if ('isSprite' in objet) return 'sprites';
  if (/brume|fog|cloud|nuage|banc|auror/i.test(noms)) return 'brume / ciel';
  if (/flaque/i.test(noms)) return 'flaques de lumière au sol';
  if (/halo|glow|lueur|beam|faisceau|neon/i.test(noms)) return 'halos et faisceaux';
  return 'isInstancedMesh' in objet ? 'instances transparentes (billboards…)' : 'autres';
}

/** What each kind of see-through things costs. */
function coutTransp(n?: number) {
  const transparents = dessins().filter(({ materiaux }) => materiaux[0].transparent);
  const familles = parCle(transparents, familleTransparente);
  if (!familles.size) {
    console.log(
      "🫥 aucun transparent trouvé — ⛔ ce n'est pas « ça ne coûte rien », c'est « je n'ai rien vu ».",
    );
    return undefined;
  }
  const K = tours(n, 6);
  const [normal, temoin, ...sans] = sansListes([...familles], K);
  const bruit = Math.abs(normal.ms - temoin.ms);
  const lignes = sans
    .map((l) => ({ nom: l.nom, ms: l.ms, gain: normal.ms - l.ms }))
    .sort((a, b) => b.gain - a.gain);
  tableau(
    `⏱️ COÛT DES TRANSPARENTS — ${K} tours entrelacés · normal ${ms(normal.ms)} ms · BRUIT ${ms(bruit)} ms`,
    [
      ...lignes.map((l) => [
        `${familles.get(l.nom)!.length} × ${l.nom}`,
        `${ms(l.ms)} ms   gain ${ms(l.gain)}${l.gain < 2 * bruit ? '   (dans le bruit — ne veut rien dire)' : ''}`,
      ]),
      [`⛔ seuil de signification : ${ms(2 * bruit)} ms.`],
    ],
    [48],
  );
  return {
    normal: arrondi(normal.ms),
    bruit_ms: arrondi(bruit),
    familles: lignes.map(({ nom, gain }) => ({
      famille: nom,
      gain_ms: arrondi(gain),
      significatif: gain >= 2 * bruit,
    })),
  };
}

/** The page stands still meanwhile: both at their most take it half a minute. */
export const IMAGES_BANC = entier(1, 100, 'des images');
export const CYCLES_BANC = entier(0, 10, 'des cycles');
export const CYCLES = entier(0, 60, 'des cycles');

export const commandes = {
  coutDe: prend([motif, IMAGES_BANC, CYCLES_BANC], coutDe),
  coutRendu: prend(CYCLES, coutRendu),
  coutTransp: prend(CYCLES, coutTransp),
} satisfies Commandes;
