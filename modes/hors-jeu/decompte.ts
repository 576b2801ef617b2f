// Seconds that are left to come back into a race's corridor. In play nobody has to: the way outside
// costs time instead. It counts in the same place on the screen, with a tone for each second.
import { crBip, reglages } from '../courses/course-chrono';

/** Seconds that one has. */
export const CR_RETOUR_S = 3;

/** Pitch of the tone with `n` seconds left, in hertz; with none left, that of giving up. */
export const hauteurDecompte = (n: number): number => (n > 0 ? 700 + (CR_RETOUR_S - n) * 90 : 300);

/** Second that shows now. */
let seconde = 0;
let cage: HTMLElement | null = null;

/** What is left of the time, under the number. */
function barre(): HTMLElement {
  if (!cage) {
    cage = document.createElement('div');
    cage.style.cssText = 'width:190px;height:6px;margin:8px auto 0;background:#060e1e99';
    const reste = document.createElement('div');
    reste.style.height = '100%';
    cage.append(reste);
  }
  return cage;
}

/** Shows how many seconds are left; 0 hides it. */
export function crDecompte(reste: number): void {
  const panneau = document.getElementById('crDehors');
  const nombre = panneau?.querySelector('strong');
  if (!panneau || !nombre) return;
  panneau.hidden = !(reste > 0);
  if (panneau.hidden) {
    seconde = 0;
    cage?.remove();
    nombre.removeAttribute('style');
    return;
  }
  const part = Math.min(1, reste / CR_RETOUR_S);
  panneau.dataset.prix = part > 0.66 ? 'peu' : part > 0.33 ? 'moyen' : 'cher';
  const trait = barre().firstElementChild as HTMLElement;
  trait.style.width = `${(100 * part).toFixed(1)}%`;
  trait.style.background = getComputedStyle(nombre).color;
  const n = Math.ceil(reste);
  if (n === seconde) return;
  seconde = n;
  panneau.append(barre());
  nombre.textContent = String(n);
  nombre.style.fontSize = 'calc(52px * var(--tailleTextes))';
  const sursaut = [
    { scale: 1.55, opacity: 0.35 },
    { scale: 0.94, opacity: 1, offset: 0.6 },
    { scale: 1, opacity: 1 },
  ];
  nombre.animate(sursaut, { duration: 300, easing: 'ease-out' });
  crBip(hauteurDecompte(n), 0.1, reglages.CR_BIP_VOL);
}

/** The time is up. */
export function decompteFini(): void {
  crBip(hauteurDecompte(0), 0.45, 0.9 * reglages.CR_BIP_VOL);
  crDecompte(0);
}
