// How long each displayed image really lasted, and what was drawn in it: an author starts it before a
// ride and reads it afterwards. Nothing is smoothed, and a hidden page is no slow image.
import { wX, wZ } from '../../commun/coordonnees';
import { repereDe } from '../../commun/reperes';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { type Commandes, mot, oui, prend } from '../prend';

/** What the renderer has made so far. */
const TOTAUX = ['programmes', 'textures', 'geometries'] as const;
/** What it has drawn in the image. */
const DESSINS = ['appels', 'triangles', 'points'] as const;

export type ContexteImage = Record<(typeof TOTAUX)[number] | (typeof DESSINS)[number], number> & {
  mode: string;
  repere: string | null;
  x: number;
  z: number;
  air: boolean;
};

export interface LigneImage extends ContexteImage {
  i: number;
  t_ms: number;
  ms: number;
}

const a2 = (v: number): number => Math.round(100 * v) / 100;

/** The value below which a share `p` of the sorted values lies. */
const quantile = (tries: readonly number[], p: number): number | null =>
  tries.length ? a2(tries[Math.ceil(tries.length * p) - 1]) : null;

const trie = (valeurs: number[]): number[] => valeurs.sort((a, b) => a - b);

function dessin(lignes: readonly LigneImage[], cle: (typeof DESSINS)[number]) {
  const v = trie(lignes.map((l) => l[cle]).filter(Number.isFinite));
  if (!v.length) return null;
  return {
    moyenne: a2(v.reduce((t, n) => t + n, 0) / v.length),
    mediane: quantile(v, 0.5),
    p95: quantile(v, 0.95),
    maximum: a2(v.at(-1)!),
  };
}

function statistiques(lignes: readonly LigneImage[]) {
  const ms = trie(lignes.map((l) => l.ms));
  const duree = ms.reduce((t, n) => t + n, 0);
  const mediane = ms[Math.ceil(ms.length / 2) - 1];
  return {
    images: ms.length,
    duree_ms: a2(duree),
    fps_moyen: ms.length ? a2((ms.length * 1000) / duree) : null,
    fps_median: ms.length ? a2(1000 / mediane) : null,
    mediane_ms: quantile(ms, 0.5),
    p95_ms: quantile(ms, 0.95),
    p99_ms: quantile(ms, 0.99),
    maximum_ms: quantile(ms, 1),
    plus_de_33_ms: ms.filter((n) => n > 1000 / 30).length,
    plus_de_50_ms: ms.filter((n) => n > 50).length,
    rendu: Object.fromEntries(DESSINS.map((cle) => [cle, dessin(lignes, cle)])),
  };
}

/** Keeps the last `capacite` images; a minute at 60 a second if not given. */
export function creeJournalImages(capacite = 3600) {
  if (!Number.isInteger(capacite) || capacite < 1) {
    throw new RangeError('Capacité du journal invalide');
  }
  let actif = false;
  let lignes: LigneImage[] = [];
  let total = 0;
  let debut: number | null = null;
  let avant: { temps: number; contexte: ContexteImage } | null = null;
  return {
    get actif() {
      return actif;
    },
    demarre() {
      actif = true;
      lignes = [];
      total = 0;
      debut = avant = null;
    },
    arrete() {
      actif = false;
      avant = null;
    },
    /** The time until the next image isn't counted. */
    interrompt() {
      avant = null;
    },
    /** One displayed image, at `temps` in milliseconds. */
    note(temps: number, contexte: ContexteImage) {
      if (!actif || !Number.isFinite(temps)) return;
      const precedente = avant;
      avant = { temps, contexte };
      debut ??= temps;
      if (!precedente || temps <= precedente.temps) return;
      const ligne = {
        ...contexte,
        i: total + 1,
        t_ms: a2(temps - debut),
        ms: temps - precedente.temps,
      };
      for (const cle of TOTAUX) ligne[cle] -= precedente.contexte[cle];
      lignes[total++ % capacite] = ligne;
    },
    resume() {
      const modes = [...new Set(lignes.map((l) => l.mode))];
      return {
        actif,
        ...statistiques(lignes),
        images_total: total,
        capacite,
        mesure:
          'Intervalles réels entre boucles d’affichage ; onglet masqué exclu. Statistiques sur les images conservées.',
        modes: Object.fromEntries(
          modes.map((mode) => [mode, statistiques(lignes.filter((l) => l.mode === mode))]),
        ),
        pires: lignes
          .toSorted((a, b) => b.ms - a.ms)
          .slice(0, 10)
          .map((l) => ({ ...l, ms: a2(l.ms) })),
      };
    },
  };
}

function mode(): string {
  const j = etatJeu;
  if (!j.ready) return 'chargement';
  if (j.editMode) return 'editeur';
  if (j.freeCam) return 'balade';
  if (j.posLugOpen) return 'pose';
  if (!j.playing) return 'titre';
  if (j.paused) return 'pause';
  if (j.arriveeOuverte) return 'arrivee';
  return etatLuge.started ? 'descente' : 'depart';
}

function contexte(): ContexteImage {
  const { rx, rz, airborne } = etatLuge;
  const { programs, memory, render } = etatVue.renderer!.info;
  return {
    mode: mode(),
    repere: repereDe(rx, rz) || null,
    x: wX(rx),
    z: wZ(rz),
    air: airborne,
    programmes: programs?.length ?? 0,
    textures: memory.textures,
    geometries: memory.geometries,
    appels: render.calls,
    triangles: render.triangles,
    points: render.points,
  };
}

const _journalImages = creeJournalImages();

/** By a clock of its own: images that a bench plays by hand aren't displayed. */
function suit(): void {
  if (!_journalImages.actif) return;
  _journalImages.note(performance.now(), contexte());
  requestAnimationFrame(suit);
}

const masquee = (): void => _journalImages.interrompt();

/** Starts the journal (true), stops it (false), and says what it holds. */
function images(on?: boolean | 'on' | 'off') {
  if (on === true || on === 'on') {
    const tourne = _journalImages.actif;
    _journalImages.demarre();
    document.addEventListener('visibilitychange', masquee);
    if (!tourne) requestAnimationFrame(suit);
  } else if (on === false || on === 'off') {
    _journalImages.arrete();
  }
  const r = _journalImages.resume();
  console.log(
    `📈 journal des images ${r.actif ? 'actif' : 'arrêté'} — ${r.images} images conservées / ${r.images_total}`,
  );
  return r;
}

export const commandes = {
  images: prend([[oui], [mot('on', 'off')]], images),
} satisfies Commandes;
