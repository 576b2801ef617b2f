// The authors' rock brush: rings on the snow show where it paints, a drag paints or wipes, and the wheel
// sets its size. What it paints lives in `roche-peinte.ts`.
import {
  BufferAttribute,
  BufferGeometry,
  DoubleSide,
  Mesh,
  MeshBasicMaterial,
  Raycaster,
  Vector2,
  Vector3,
} from 'three';
import { clampv } from '../../commun/calcul';
import { enCarte } from '../../commun/coordonnees';
import { etatVue } from '../../etat/etat-vue';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import {
  type CanauxRoche,
  ROP_DUR,
  rochePeinteBrosse,
  rochePeinteCanal,
  rochePeinteCompte,
  rochePeinteEncode,
  rochePeinteRecompte,
} from '../../world/hors-jeu/roche-peinte';
import { nonEnregistre } from '../travail';
import { enregistreCouche } from './enregistrement-editeur';
import { creePanneauPinceau, FORCE, type PanneauPinceau, RAYON } from './pinceau-panneau';
import { viseSol } from './vise-sol';

/** Strokes that can be undone: each keeps the whole mask. */
const PILE_MAX = 12;
/**
 * Pieces of a ring. Each bound between them has an inner and an outer vertex, and the first pair
 * is repeated at the end to close the ring: 2 × 97 = 194 vertices.
 */
const SEG = 96;

type Message = (texte: string, duree: number) => void;
type Anneau = Mesh<BufferGeometry, MeshBasicMaterial>;

/**
 * Set by `pinceauRocheInstalle` before any listener is added; the functions below count on it.
 */
let toile: HTMLElement;
let message: Message;
/** Core and rim. */
let anneaux: Anneau[] = [];
let panneau: PanneauPinceau | null = null;

const pile: CanauxRoche[] = [];
/**
 * The panel gets this very object and writes into it, so it must be changed in place and not
 * replaced.
 */
const reglage = { rayon: 3, force: 1, gomme: false };
const main = { actif: false, tenue: false, change: false };
/** Pointer on the page; without one, the brush aims at the middle of the picture. */
let curseur: { x: number; y: number } | null = null;
/**
 * Last point of the snow that was aimed at. It keeps its place when the sight misses; `touche`
 * tells whether the latest aim met the snow.
 */
const cible = new Vector3();
let touche = false;

const _rayon = new Raycaster();
const _ecran = new Vector2();
const _point = new Vector3();

// ---- rings ----

function creeAnneau(couleur: number, opacity: number): Anneau {
  const geo = new BufferGeometry();
  geo.setAttribute('position', new BufferAttribute(new Float32Array(6 * (SEG + 1)), 3));
  // A band of 192 triangles between even (inner) and odd (outer) vertices. Odd triangles swap
  // their last two corners, so that neighbours turn the same way round.
  const faces = Array.from({ length: 2 * SEG }, (_, k) =>
    k % 2 ? [k, k + 2, k + 1] : [k, k + 1, k + 2],
  );
  geo.setIndex(faces.flat());
  const mat = new MeshBasicMaterial({ color: couleur, opacity, transparent: true });
  // Seen through ridges, and in its own colour at night.
  Object.assign(mat, { side: DoubleSide, depthTest: false, depthWrite: false });
  Object.assign(mat, { toneMapped: false, fog: false });
  const anneau = new Mesh(geo, mat);
  anneau.name = 'pinceau-roche';
  // `trace` moves the vertices at each image without renewing the bounds, so culling would judge
  // the ring by an old place.
  anneau.frustumCulled = anneau.visible = false;
  anneau.renderOrder = 9999;
  etatVue.scene.add(anneau);
  return anneau;
}

/** Width in metres of a line that is `px` pixels wide on the screen, `d` metres away. */
export function largeurTrait(px: number, d: number, fov: number, hauteur: number): number {
  // At distance d the picture is 2·d·tan(fov/2) metres high, and π/360 turns the full angle into
  // half of it in radians. For 3 px at 100 m, 60° and 720 px: 3 × 115.5 / 720 ≈ 0.48 m. A height
  // of zero counts as 720.
  return Math.max(0.04, (px * 2 * d * Math.tan((fov * Math.PI) / 360)) / (hauteur || 720));
}

function trace({ geometry }: Anneau, r: number, px: number): void {
  const { camera } = etatVue;
  const d = camera.position.distanceTo(cible);
  // Half the width. The cap keeps a small ring seen from afar open: its inner edge stays at 0.775
  // r or more.
  const e = Math.min(largeurTrait(px, d, camera.fov, toile.clientHeight), 0.45 * r) / 2;
  const place = geometry.getAttribute('position');
  for (let k = 0; k < place.count; k++) {
    // Both vertices of a pair share an angle; the last pair, 192 and 193, comes to a full turn and
    // meets the first.
    const a = (2 * Math.PI * (k >> 1)) / SEG;
    const l = k % 2 ? r + e : r - e;
    const x = cible.x + l * Math.cos(a);
    const z = cible.z + l * Math.sin(a);
    place.setXYZ(k, x, hDessineXZ(x, z) + 0.35, z);
  }
  place.needsUpdate = true;
}

function vise(): void {
  const { left, top, width, height } = toile.getBoundingClientRect();
  if (curseur) {
    _ecran.set((2 * (curseur.x - left)) / width - 1, 1 - (2 * (curseur.y - top)) / height);
  } else _ecran.set(0, 0);
  _rayon.setFromCamera(_ecran, etatVue.camera);
  // `viseSol` writes into its point even when it finds nothing, hence the detour through `_point`.
  touche = viseSol(_rayon.ray, _point);
  if (touche) cible.copy(_point);
}

/** Each image. */
function maj(): void {
  // Aims anew even when the pointer rests, since the camera may have moved under it.
  if (!main.actif) return;
  vise();
  for (const anneau of anneaux) anneau.visible = touche;
  if (!touche) return;
  trace(anneaux[0], reglage.rayon * ROP_DUR, 1.6);
  trace(anneaux[1], reglage.rayon, 3);
}

// ---- strokes ----

function marque(change: boolean): void {
  main.change = change;
  nonEnregistre('roche', change);
}

function etat(): void {
  panneau?.montre(rochePeinteCompte(), main.change, pile.length);
}

function tamponne(maj: boolean): void {
  // Shift reverses the mode: without it, painting gives 1 and wiping -1; with it, wiping gives 1
  // and painting -1.
  const sens = maj === reglage.gomme ? 1 : -1;
  const u = enCarte(cible.x);
  const v = enCarte(cible.z);
  if (rochePeinteBrosse(u, v, reglage.rayon, reglage.force * sens, ROP_DUR)) marque(true);
}

function annule(): void {
  const avant = pile.pop();
  const { amt, gom } = rochePeinteCanal();
  if (!avant?.amt || !amt) {
    message('↩️ rien à annuler', 1600);
    return;
  }
  // Copies into the live arrays instead of replacing them, and before the recount, which has to
  // see the restored mask. An undo counts as a change to be saved.
  amt.set(avant.amt);
  if (gom && avant.gom) gom.set(avant.gom);
  const peints = rochePeinteRecompte();
  marque(true);
  message(`↩️ trait annulé · ${pile.length} encore en réserve\n${peints} pixels peints`, 2200);
}

async function enregistre(): Promise<void> {
  if (!main.change) {
    message('🪨 rien de nouveau à enregistrer', 1800);
    return;
  }
  // Errors end here as a message, so the promise still resolves and the panel's button can refresh
  // the status after a failure too.
  try {
    await enregistreCouche({
      url: './api/roche-save',
      type: 'text/plain',
      encode: rochePeinteEncode,
      confirme: (inchange) => marque(!inchange),
    });
    message(`🪨 roche enregistrée · ${rochePeinteCompte()} pixels`, 2600);
  } catch (e) {
    console.warn('[pinceau roche]', e);
    message(`🪨 ⛔ RIEN n’est enregistré : ${(e as Error).message}`, 3600);
  }
}

// ---- hand ----

function arrete(e: Event): void {
  e.preventDefault();
  e.stopImmediatePropagation();
}

function appuie(e: PointerEvent): void {
  if (!main.actif || e.button !== 0) return;
  arrete(e);
  main.tenue = true;
  const { amt, gom, n } = rochePeinteCanal();
  // The copy must be taken before `glisse` stamps for the first time, or undoing would leave that
  // stamp behind. `slice` is needed because the stored mask must not follow later strokes.
  if (amt) pile.push({ amt: amt.slice(), gom: gom?.slice() ?? null, n });
  if (pile.length > PILE_MAX) pile.shift();
  glisse(e);
  etat();
}

function glisse({ clientX, clientY, shiftKey }: PointerEvent): void {
  if (!main.actif) return;
  curseur = { x: clientX, y: clientY };
  if (!main.tenue) return;
  // Several moves can arrive between two images, so the stamp needs an aim of its own rather than
  // the one from `maj`.
  vise();
  tamponne(shiftKey);
}

function molette(e: WheelEvent): void {
  if (!main.actif) return;
  arrete(e);
  const plus = e.deltaY < 0;
  const { rayon, force } = reglage;
  // Strength moves by a fixed amount, the radius by a factor: one notch takes 3 m to 3.36 m, which
  // the slider then rounds to 3.25 m.
  if (e.ctrlKey) reglage.force = clampv(force + (plus ? 0.05 : -0.05), FORCE.min, FORCE.max);
  else reglage.rayon = clampv(plus ? rayon * 1.12 : rayon / 1.12, RAYON.min, RAYON.max);
  panneau?.suit();
}

/** Takes the brush out, or puts it away; returns whether it is out. */
function bascule(): boolean {
  main.actif = !main.actif;
  toile.style.cursor = main.actif ? 'crosshair' : '';
  panneau ??= creePanneauPinceau(
    reglage,
    () => {
      annule();
      etat();
    },
    () => void enregistre().then(etat),
  );
  panneau.racine.hidden = !main.actif;
  if (main.actif) {
    panneau.suit();
    etat();
    message(
      '🪨 PINCEAU À ROCHE\nclic : peindre · Maj+clic : gommer · molette : rayon\n' +
        'Ctrl+molette : opacité · Ctrl+S : enregistrer',
      3200,
    );
  } else {
    // `maj` returns early once the brush is away, so it would leave the rings standing. Dropping
    // `tenue` and `curseur` ends a held stroke and lets the next outing begin at the middle of the
    // picture.
    for (const anneau of anneaux) anneau.visible = false;
    main.tenue = false;
    curseur = null;
    message('🪨 pinceau rangé', 3200);
  }
  return main.actif;
}

const poignee = {
  bascule,
  actif: () => main.actif,
  enregistre,
  annule,
  /** Refreshes the panel's last lines. */
  etat,
  panneau: () => panneau?.racine ?? null,
  /** Strokes that can be undone. */
  enReserve: () => pile.length,
  dbg: () => ({
    dedans: touche,
    x: Number(cible.x.toFixed(1)),
    z: Number(cible.z.toFixed(1)),
    curX: curseur?.x,
    curY: curseur?.y,
    rayon: reglage.rayon,
    dur: ROP_DUR,
  }),
  maj,
  // Without an argument it just reads. The panel isn't told of a new value.
  rayon(v = reglage.rayon) {
    reglage.rayon = clampv(v, RAYON.min, RAYON.max);
    return reglage.rayon;
  },
  force(v = reglage.force) {
    reglage.force = clampv(v, 0.02, 1);
    return reglage.force;
  },
  durete: () => ROP_DUR,
};
export type PinceauRoche = typeof poignee;

/** Makes the brush, once; null while there is no ground to paint on. */
export function pinceauRocheInstalle(dit: Message): PinceauRoche | null {
  const { renderer, terrainMesh } = etatVue;
  if (!renderer || !terrainMesh) return null;
  toile = renderer.domElement;
  message = dit;
  // The order counts: `maj` draws the first as the core and the second as the rim.
  anneaux = [creeAnneau(0xfff3d0, 0.95), creeAnneau(0xff6a3d, 0.9)];
  // Before all that turns a view by dragging.
  toile.addEventListener('pointerdown', appuie, true);
  toile.addEventListener('pointermove', glisse);
  // On the window, so that letting go outside the canvas ends the stroke too.
  addEventListener('pointerup', () => {
    main.tenue = false;
  });
  // Not passive, because `preventDefault` must work here to keep Ctrl+wheel from zooming the page.
  toile.addEventListener('wheel', molette, { capture: true, passive: false });
  return poignee;
}
