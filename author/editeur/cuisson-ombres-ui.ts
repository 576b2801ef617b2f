// The button of an editing page that has all shadows baked anew. The server bakes; the page starts it,
// follows it, and finds it again after a reload. Waiting: no editing page has one.

const ETAT = '/api/ombres-recuire/etat';
const DEPART = '/api/ombres-recuire';
const VERSION = 2;
/**
 * Counted from the handling of one answer to the next request, so a slow server never gets
 * overlapping ones from the follow-up.
 */
const SUITE_MS = 1000;
/** Answers that may fail to come in a row before the page gives up. */
const ECHECS_MAX = 4;

interface EtatCuisson {
  version: number;
  /** Times in milliseconds; none before the first bake. */
  debut?: number;
  fin?: number;
  enCours?: boolean;
  code?: number;
  erreur?: string;
  progression?: { pourcent?: number; fait?: number; total?: number; etape?: string };
}

export interface CommandeCuisson {
  bouton: HTMLButtonElement | null;
  panneau: HTMLElement;
  barre: HTMLProgressElement;
  etat: HTMLElement;
  temps: HTMLElement;
  /** Says why no bake may start now; an empty text allows it. */
  avantDemarrage?(): string;
}

/**
 * A network error, a timeout, a refused status and unreadable JSON all become null, which then
 * fails the version check. Callers therefore have a single kind of failure to handle. `no-store`
 * keeps a poll from getting an old state out of the cache.
 */
async function lisEtat(): Promise<EtatCuisson> {
  const signal = AbortSignal.timeout(10_000);
  const lu = await fetch(ETAT, { cache: 'no-store', signal })
    .then((r) => (r.ok ? r.json() : null))
    .catch(() => null);
  if (lu?.version !== VERSION) {
    throw new Error('Redémarre le serveur local puis recharge l’éditeur.');
  }
  return lu;
}

/** Starts a bake; one that runs already counts as started. */
async function demarre(): Promise<void> {
  const r = await fetch(DEPART, { method: 'POST', signal: AbortSignal.timeout(30_000) });
  // Read before the status is judged, because a refusal carries its reason in the body. A reply
  // that isn't JSON rejects here, even with a good status.
  const { raison } = await r.json();
  if (!r.ok && r.status !== 409) throw new Error(raison || 'La cuisson n’a pas démarré.');
}

export function duree(ms: number): string {
  // 187 000 ms gives 187 s, so 3 min 07 s. A start later than the present, possible when two
  // clocks differ, reads as zero.
  const s = Math.max(0, Math.floor(ms / 1000));
  return `${Math.floor(s / 60)} min ${String(s % 60).padStart(2, '0')} s`;
}

export function installeCuissonOmbres(commande: CommandeCuisson): void {
  const { bouton, panneau, barre, etat, temps, avantDemarrage = () => '' } = commande;
  if (!bouton) return;
  // Kept so that the button gets its own label back after a bake.
  const nom = bouton.textContent;
  let occupe = false;
  let presse = false;
  let echecs = 0;
  let minuterie: ReturnType<typeof setTimeout> | undefined;

  function occupeSelon(oui: boolean): void {
    occupe = bouton!.disabled = oui;
    bouton!.textContent = oui ? 'Cuisson en cours…' : nom;
    panneau.setAttribute('aria-busy', `${oui}`);
  }

  function avance(pourcent: number | undefined): void {
    // A progress element without a value shows an undetermined bar, unlike one at 0.
    if (pourcent === undefined) barre.removeAttribute('value');
    else barre.value = pourcent;
  }

  function finit(texte: string, bien = false): void {
    panneau.hidden = false;
    panneau.dataset.resultat = bien ? 'ok' : 'erreur';
    etat.textContent = texte;
  }

  // Shows a state without touching the button or the timer; `prend` does that. The old result is
  // removed before `finit` may set a new one. Percentages are rounded down, so 99.5 shows as 99 %,
  // and success needs both exit code 0 and exactly 100.
  function montre({ debut, fin, enCours, code, erreur, progression = {} }: EtatCuisson): void {
    if (!debut) return;
    const { fait, total = 0, etape = 'Préparation' } = progression;
    const pourcent = Number.isFinite(progression.pourcent) ? progression.pourcent : undefined;
    panneau.hidden = false;
    avance(pourcent);
    etat.textContent = total > 0 ? `${etape} (${fait}/${total})` : etape;
    const part = pourcent === undefined ? '' : ` · ${Math.floor(pourcent)} %`;
    temps.textContent = duree((fin ?? Date.now()) - debut) + part;
    delete panneau.dataset.resultat;
    if (enCours) return;
    if (code === 0 && pourcent === 100) {
      finit('Toutes les ombres sont cuites et vérifiées. Recharge le jeu.', true);
    } else finit(`Cuisson interrompue : ${erreur || 'le résultat n’a pas pu être vérifié.'}`);
  }

  function prend(lu: EtatCuisson): void {
    // A good answer clears the count, so only failures in a row add up to ECHECS_MAX.
    echecs = 0;
    montre(lu);
    occupeSelon(!!lu.enCours);
    if (lu.enCours) replanifie();
  }

  function replanifie(): void {
    // Dropping the pending timer first keeps at most one follow-up waiting.
    clearTimeout(minuterie);
    minuterie = setTimeout(suit, SUITE_MS);
  }

  async function suit(): Promise<void> {
    try {
      prend(await lisEtat());
    } catch {
      panneau.hidden = false;
      etat.textContent = 'Suivi momentanément indisponible…';
      // The first three failures try again and leave the button busy. The fourth sets no timer and
      // frees the button, though the bake may still run on the server.
      if (++echecs < ECHECS_MAX) {
        replanifie();
        return;
      }
      occupeSelon(false);
      finit('Suivi interrompu. Recharge l’éditeur pour retrouver la cuisson.');
    }
  }

  async function lance(): Promise<void> {
    if (occupe) return;
    // Set before the first await: a second click then stops at `occupe`, and a late opening answer
    // is ignored thanks to `presse`.
    presse = true;
    occupeSelon(true);
    clearTimeout(minuterie);
    panneau.hidden = false;
    delete panneau.dataset.resultat;
    avance(undefined);
    etat.textContent = 'Préparation…';
    temps.textContent = '';
    try {
      let lu = await lisEtat();
      // A bake that already runs is simply followed, without asking avantDemarrage or posting.
      // Otherwise the state is read again after the start, since the first reading predates it.
      if (!lu.enCours) {
        const refus = avantDemarrage();
        if (refus) throw new Error(refus);
        await demarre();
        lu = await lisEtat();
      }
      prend(lu);
    } catch (e) {
      occupeSelon(false);
      // Ends the undetermined animation that began with the click.
      avance(0);
      finit((e as Error).message);
    }
  }

  bouton.addEventListener('click', () => void lance());
  // Silent when it fails: the button will tell.
  lisEtat().then(
    (lu) => {
      // Without this check, an opening answer that arrives after a click could free the button
      // while `lance` is still starting the bake.
      if (!presse) prend(lu);
    },
    () => {},
  );
}
