// Trial: the rider's snow flies on the graphics card instead of in the game's own engine, and one
// can switch between both while riding. Nothing of it is stored.
import { muet } from '../../commun/muet';
import { _gerbe3, gerbeConfie } from '../gerbe/gerbe-jeu';
import type { GerbeV3 } from '../gerbe/gerbe-v3';
import { ouvreCalcul } from './calcul-neige';
import { type ContexteNeige, FLAGS_NEIGE_JEU, type FlagsNeige, GerbeWebGPU } from './gerbe-webgpu';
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
let jumelle: GerbeWebGPU | null = null;
let erreur: string | null = null;
let attente: Promise<void> | null = null;
let panneau: { cases: Map<Cle, HTMLInputElement>; mot: HTMLElement } | null = null;

export type ContexteEssaiNeige = Pick<ContexteNeige, 'objets' | 'avalanche'>;

/** The world is still being built when the page's address asks for the trial. */
async function gerbeBatie(): Promise<GerbeV3> {
  for (;;) {
    const gerbe = _gerbe3();
    if (gerbe) return gerbe;
    await new Promise((suite) => setTimeout(suite, 250));
  }
}

async function prepare(ctx: ContexteEssaiNeige): Promise<void> {
  const reference = await gerbeBatie();
  const sol = solNeige();
  const calcul = await ouvreCalcul(reference.max, sol, echec);
  jumelle = new GerbeWebGPU(reference, calcul, sol, { ...ctx, echec, flags });
}

/** Back to the game's own snow. The next start opens the card anew. */
function echec(e: unknown): void {
  muet(e, 'neige-webgpu-jeu');
  erreur = String((e as Error | null)?.message ?? e);
  flags.webgpu = false;
  applique();
  jumelle?.jette();
  jumelle = null;
}

function applique(): void {
  gerbeConfie(flags.webgpu ? jumelle : null);
  rafraichis();
}

/** Changes the given switches; answers once they act. */
export async function neigeConfigure(ctx: ContexteEssaiNeige, patch: Partial<FlagsNeige> = {}) {
  while (attente) await attente;
  for (const cle of CLES) if (patch[cle] !== undefined) flags[cle] = !!patch[cle];
  erreur = null;
  if (flags.webgpu && !jumelle) {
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
    pret: !!jumelle && !attente,
    viviers: jumelle ? [{ role: 'gerbe', actif: flags.webgpu, ...jumelle.releve() }] : [],
  };
}

/** The same, once the card has reckoned all that it was given. */
export async function neigeSynchronise() {
  if (flags.webgpu) await jumelle?.synchronise();
  return neigeEtat();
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
