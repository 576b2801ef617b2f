// The console object `__M`: commands that authors type, and the handle by which tests drive the
// game. The core stands here and in `commandes-luge.ts`, and exists in every run. All other commands
// load in author mode only: a file in one of the folders below exports `commandes`, a record of
// functions, and needs no line elsewhere.
import { arrondi } from '../commun/calcul';
import { wX, wZ } from '../commun/coordonnees';
import { CLE_MODE_AUTEUR, estMachineAuteur, modeAuteurActif } from '../commun/mode-auteur';
import { muet, muetReset, muetSites, setCatchVoix } from '../commun/muet';
import { repereDe } from '../commun/reperes';
import { etatDescente } from '../etat/etat-descente';
import { etatLuge } from '../etat/etat-luge';
import { editObjects } from '../etat/etat-objets';
import { etatVue } from '../etat/etat-vue';
import { lugePosee } from '../ride/glisse/remise-luge';
import { commandesLuge } from './commandes/commandes-luge';
import { type ContexteConsole, contexteConsole } from './contexte-console';
import { type Commandes, ditCommande, mot, motif, oui, prend, requis, tout, U, V } from './prend';
import { ajoute, type FichierCommandes, rassemble } from './rassemble';

const FICHIERS = import.meta.glob<FichierCommandes>([
  './commandes/*.ts',
  './bancs/*.ts',
  './prises/*.ts',
  './probes/**/*.ts',
  './dev-panneau-rapide.ts',
  '!./**/*.test.ts',
  // Parts of the game itself.
  '!./commandes/commandes-luge.ts',
  '!./bancs/journal-luge.ts',
]);

/** What failed without stopping the game, the noisiest place first. */
function silences(v?: 'raz' | boolean) {
  if (v === 'raz') {
    muetReset();
    return 'compteurs remis à zéro';
  }
  if (typeof v === 'boolean') {
    setCatchVoix(v);
    return v ? 'la console parle' : 'la console se tait (le compte continue)';
  }
  const sites = muetSites();
  if (sites.length === 0) return '🔇 aucun catch n a rien avalé depuis le chargement';
  console.table(sites.map(({ site, n, message }) => ({ site, n, message })));
  return sites;
}

/**
 * Opens the author's tools here whatever the place (true), closes them (false), or lets the place decide
 * ('auto'). They come and go with the page.
 */
function dev(v?: unknown) {
  let cle = '?';
  try {
    if (v === null || v === 'auto') localStorage.removeItem(CLE_MODE_AUTEUR);
    else if (v !== undefined) localStorage.setItem(CLE_MODE_AUTEUR, v ? '1' : '0');
    cle = localStorage.getItem(CLE_MODE_AUTEUR) ?? '(aucune — c est le lieu qui décide)';
  } catch (e) {
    muet(e, 'auteur:dev');
  }
  import('./boutons-auteur').then((b) => b.applyDevUI()).catch((e) => muet(e, 'auteur:boutons'));
  const etat = {
    outils_actifs: modeAuteurActif(),
    sur_ta_machine: estMachineAuteur(),
    hote: location.hostname || '(fichier local)',
    cle,
  };
  console.log('🔑 outils d auteur :', etat);
  if (v !== undefined)
    console.log('   recharge la page pour les voir venir ou partir tout entiers');
  return etat;
}

/** Sets the sled at rest at u, v, with the camera beside it: far decor is chosen by the camera. */
export function tp(u: number, v: number) {
  lugePosee(u, v, etatLuge.ryaw);
  // A jump crosses no arch and no gate.
  etatDescente.chrPrevOk = false;
  etatDescente.crPrev = null;
  etatVue.camInit = false;
  etatVue.ipHas = false;
  const { ry } = etatLuge;
  etatVue.camera.position.set(wX(u), ry + 12, wZ(v) - 18);
  etatVue.camera.lookAt(wX(u), ry + 2, wZ(v));
  return {
    ou: repereDe(u, v) ?? '—',
    r: arrondi(2 * Math.hypot(u - 0.5, v - 0.5), 3),
  };
}

/** Placed objects whose type matches, with where their model really stands. */
function objets(type = '') {
  const filtre = new RegExp(type, 'i');
  const a = (x: number | undefined, n: number): number | undefined =>
    x === undefined ? undefined : arrondi(x, n);
  return editObjects
    .filter((rec) => filtre.test(rec.type))
    .map(({ type: t, u, v, scale, root }) => ({
      t,
      u: a(u, 6),
      v: a(v, 6),
      s: a(scale, 4),
      x: a(root?.position.x, 3),
      y: a(root?.position.y, 3),
      z: a(root?.position.z, 3),
      ex: a(root?.scale.x, 5),
    }));
}

/** What a command takes: the one of this name, or else all whose name holds it. */
function aide(nom = ''): string | string[] {
  const M = (globalThis as unknown as { __M: Commandes }).__M;
  if (Object.hasOwn(M, nom)) return ditCommande(nom, M[nom]);
  const cherche = new RegExp(nom, 'i');
  const trouvees = Object.keys(M).filter((cle) => cherche.test(cle));
  return trouvees.sort().map((cle) => ditCommande(cle, M[cle]));
}

const noyau = {
  aide: prend(motif, aide),
  silences: prend([[oui], [mot('raz')]], silences),
  dev: prend(tout, dev),
  tp: prend([requis(U), requis(V)], tp),
  objets: prend(motif, objets),
  ...commandesLuge,
} satisfies Commandes;

/**
 * Creates `__M`, and the tools of authors where they are at home. Whoever waits for the object may
 * call any of its commands, so it comes once all are there.
 */
export async function sondesAuteurPose(contexte: ContexteConsole): Promise<void> {
  Object.assign(contexteConsole, contexte);
  const __M = {};
  ajoute(__M, noyau, './sondes-auteur.ts');
  if (modeAuteurActif()) {
    await rassemble(__M, FICHIERS);
    (await import('./touches-auteur')).touchesAuteurInstalle();
  }
  Object.assign(globalThis, { __M });
}
