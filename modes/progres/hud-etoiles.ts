// How many stars are found: in the ride, on the screens, and the banner of every tenth.
import { element, image } from '../../commun/elements';
import { muet } from '../../commun/muet';
import { CHASSE_TOTAL, chasseTrouves, reglages } from './etoiles-trouvees';

export const ETOILE_ICN = './assets/img/Icn/Etoile.png';

export const compteurEtoiles = (): HTMLElement | null => document.getElementById('chasseHud');

/** Writes the counter of the ride. */
export function hudChasseMaj(): void {
  const el = compteurEtoiles();
  if (!el) return;
  el.hidden = !reglages.ENABLE_CHASSE;
  el.textContent = `${chasseTrouves()} / ${CHASSE_TOTAL}`;
}

/** One line and a bar for the screens; nothing while there is no hunt. */
export function chasseResume(): Node[] {
  if (!reglages.ENABLE_CHASSE) return [];
  const n = chasseTrouves();
  const fin = n >= CHASSE_TOTAL ? '\u00a0· tout est débloqué 🎉' : '';
  const part = element('i');
  part.style.width = `${Math.round((100 * n) / CHASSE_TOTAL)}%`;
  return [
    element(
      'div',
      'chasseLigne',
      image(ETOILE_ICN),
      element('b', '', `${n} / ${CHASSE_TOTAL}`),
      ` étoiles récoltées${fin}`,
    ),
    element('div', 'chasseBarre', part),
  ];
}

/** Tells what `n` stars have earned; it goes by itself. */
export function banniereEtoiles(n: number, titre: string, suite = ''): void {
  try {
    const lignes = [
      element('span', '', `${n} étoiles récoltées`),
      element('strong', '', titre),
      ...(suite ? [element('small', '', suite)] : []),
    ];
    const banniere = element('div', 'palier', ...lignes);
    banniere.setAttribute('role', 'status');
    banniere.addEventListener('animationend', () => banniere.remove());
    document.body.append(banniere);
  } catch (e) {
    muet(e, 'chasse:banniere');
  }
}
