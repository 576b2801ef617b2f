// Trial: the rider's snow flies on the graphics card instead of in the game's own engine, and one
// can switch between both while riding. Nothing of it is stored.
import { muet } from '../../commun/muet';
import { etatVue } from '../../etat/etat-vue';
import { gerbe3, gerbeConfie } from '../gerbe/gerbe-jeu';
import type { GerbeV3 } from '../gerbe/gerbe-v3';
import { ouvreCalcul } from './calcul-neige';
import { type ContexteNeige, FLAGS_NEIGE_JEU, type FlagsNeige, GerbeWebGPU } from './gerbe-webgpu';
import { type Dessin, dessinPoudre } from './neige-matiere-jeu';
import { solNeige } from './neige-terrain-gpu';

type Cle = keyof FlagsNeige;

const CHOIX: Record<Cle, string> = {
  webgpu: 'Neige WebGPU',
  pouf: 'Pouf physique',
  ombres: 'Ombres sur la poudre',
  obstacles: 'Arrêt contre le décor',
  avalanche: 'Poudre d’avalanche physique',
  gerbeAmple: 'Gerbe plus ample (+15 %)',
  poufAmple: 'Pouf plus ample (+25 %)',
};
const CLES = Object.keys(CHOIX) as Cle[];

const PREPARE = 'Préparation de la neige…';
const ACTIF = 'Essai actif. Décocher « Neige WebGPU » pour retrouver les effets actuels.';
const ARRETE = 'Effets actuels. Cocher « Neige WebGPU » pour comparer.';

const flags: FlagsNeige = { ...FLAGS_NEIGE_JEU };
/** An engine of the game, and its twin on the graphics card. */
interface Vivier {
  role: 'gerbe' | 'avalanche';
  jumelle: GerbeWebGPU;
  /** Hands the engine's snow to the twin, or back. */
  confie(essai: GerbeV3 | null): void;
}

const viviers: Vivier[] = [];
/** Failures so far: what was being opened then is closed again. */
let echecs = 0;
let erreur: string | null = null;
let attente: Promise<void> | null = null;
let panneau: { cases: Map<Cle, HTMLInputElement>; mot: HTMLElement } | null = null;

export interface ContexteEssaiNeige extends Pick<ContexteNeige, 'objets' | 'avalanche'> {
  /** Calls back with the engine of the avalanches' dust, as soon as there is one. */
  nuageSuivi(suit: (propre: GerbeV3) => void): void;
  nuageConfie(essai: GerbeV3 | null): void;
  /** What draws such dust. */
  cartesNuage(gerbe: GerbeV3): Dessin['cartes'];
}

/** The world is still being built when the page's address asks for the trial. */
async function gerbeBatie(): Promise<GerbeV3> {
  for (;;) {
    const gerbe = gerbe3();
    if (gerbe) return gerbe;
    await new Promise((suite) => setTimeout(suite, 250));
  }
}

async function ouvre(
  role: Vivier['role'],
  reference: GerbeV3,
  ctx: ContexteEssaiNeige,
  confie: Vivier['confie'],
): Promise<void> {
  const avant = echecs;
  const sol = solNeige();
  const calcul = await ouvreCalcul(reference.max, sol, echec);
  if (avant !== echecs) {
    calcul.ferme();
    return;
  }
  const poudre = (g: GerbeV3): Dessin => dessinPoudre(g, ctx.cartesNuage(g), sol);
  const dessine = role === 'avalanche' ? poudre : undefined;
  const jumelle = new GerbeWebGPU(reference, calcul, sol, { ...ctx, echec, flags, dessine });
  viviers.push({ role, jumelle, confie });
}

async function prepare(ctx: ContexteEssaiNeige): Promise<void> {
  await ouvre('gerbe', await gerbeBatie(), ctx, gerbeConfie);
  let nuage: Promise<void> | undefined;
  ctx.nuageSuivi((propre) => {
    if (viviers.length !== 1) return;
    nuage = ouvre('avalanche', propre, ctx, ctx.nuageConfie).then(applique).catch(echec);
  });
  await nuage;
}

/** Back to the game's own snow. The next start opens the card anew. */
function echec(e: unknown): void {
  muet(e, 'neige-webgpu-jeu');
  erreur = String((e as Error | null)?.message ?? e);
  flags.webgpu = false;
  echecs++;
  applique();
  for (const { jumelle } of viviers.splice(0)) jumelle.jette();
}

function applique(): void {
  for (const { jumelle, confie } of viviers) confie(flags.webgpu ? jumelle : null);
  rafraichis();
}

/** Changes the given switches; answers once they act. */
export async function neigeConfigure(ctx: ContexteEssaiNeige, patch: Partial<FlagsNeige> = {}) {
  while (attente) await attente;
  for (const cle of CLES) if (patch[cle] !== undefined) flags[cle] = !!patch[cle];
  erreur = null;
  if (flags.webgpu && !viviers.length) {
    attente = prepare(ctx)
      .catch(echec)
      .finally(() => {
        attente = null;
      });
    rafraichis();
    await attente;
  }
  applique();
  return neigeEtat();
}

export function neigeEtat() {
  return {
    flags: { ...flags },
    erreur,
    pret: viviers.length > 0 && !attente,
    viviers: viviers.map(({ role, jumelle }) => ({
      role,
      actif: flags.webgpu,
      ...jumelle.releve(),
    })),
  };
}

/**
 * The same, once the card has reckoned all that it was given; and how far the ground that it reads around
 * the rider is from the drawn one.
 */
export async function neigeSynchronise() {
  if (flags.webgpu) for (const { jumelle } of viviers) await jumelle.synchronise();
  return { ...neigeEtat(), sol: await viviers[0]?.jumelle.controle(etatVue.rider.position) };
}

function rafraichis(): void {
  if (!panneau) return;
  for (const [cle, coche] of panneau.cases) {
    coche.checked = flags[cle];
    coche.disabled = !!attente || (cle !== 'webgpu' && !flags.webgpu);
  }
  panneau.mot.textContent = attente ? PREPARE : (erreur ?? (flags.webgpu ? ACTIF : ARRETE));
}

/** A small box of switches over the game. */
export function neigePanneau(ctx: ContexteEssaiNeige): void {
  if (panneau) return;
  const boite = document.createElement('details');
  boite.id = 'essais-neige-jeu';
  boite.open = true;
  boite.style.cssText =
    'position:fixed;right:16px;bottom:110px;z-index:9999;max-width:290px;overflow:auto;' +
    'max-height:max(120px,calc(100vh - 400px));box-sizing:border-box;padding:10px 14px;' +
    'border-radius:10px;background:#0b1730e6;color:#e8efff;font:14px/1.6 system-ui,sans-serif';
  const titre = document.createElement('summary');
  titre.textContent = 'Essais de neige en jeu';
  titre.style.cursor = 'pointer';
  const mot = document.createElement('p');
  mot.style.margin = '8px 0 0';
  const cases = new Map<Cle, HTMLInputElement>();
  const lignes = CLES.map((cle) => {
    const ligne = document.createElement('label');
    ligne.style.display = 'block';
    const coche = document.createElement('input');
    coche.type = 'checkbox';
    coche.dataset.neige = cle;
    coche.addEventListener('change', () => {
      // Keys steer the sled again, not the box.
      coche.blur();
      void neigeConfigure(ctx, { [cle]: coche.checked }).catch(echec);
    });
    cases.set(cle, coche);
    ligne.append(coche, ` ${CHOIX[cle]}`);
    return ligne;
  });
  const liste = document.createElement('a');
  liste.textContent = 'Liste des choses à tester';
  liste.href = './outils/tester-neige.html';
  liste.target = '_blank';
  liste.style.color = 'inherit';
  boite.append(titre, ...lignes, mot, liste);
  document.body.append(boite);
  panneau = { cases, mot };
  rafraichis();
}
