// Short messages over the game: the box at the top, and the toast of the saves.
import { element, enCapitales, image, soude } from './elements';
import { essai } from './essai';
import { muet } from './muet';

const DUREE_MS = 5000;

let boite: HTMLElement | undefined;
let dit = '';
let boiteMinuterie: ReturnType<typeof setTimeout> | undefined;
let toast: HTMLElement | undefined;
let toastMinuterie: ReturnType<typeof setTimeout> | undefined;

function ajoute(classe: string): HTMLElement {
  const el = element('div', classe);
  el.setAttribute('role', 'status');
  document.body.append(el);
  return el;
}

/** Shows `txt` for `duree` ms (0: until the next message), behind the icon at `src` if given. */
export function crMsg(txt: string, duree = DUREE_MS, src?: string): void {
  if (essai.enCours) return;
  boite ??= ajoute('crMsg');
  dit = txt;
  boite.replaceChildren(...(src ? [image(src)] : []), ...enCapitales(txt));
  // Authors' tools dress those of several lines.
  boite.dataset.lignes = `${txt.split('\n').length}`;
  boite.classList.add('visible');
  clearTimeout(boiteMinuterie);
  if (duree > 0) boiteMinuterie = setTimeout(crMsgCache, duree);
}

/** What the message box says now; empty while it hides. */
export const crMsgDit = (): string => (boite?.classList.contains('visible') ? dit : '');

/** Takes the message box away at once. */
export function crMsgCache(): void {
  clearTimeout(boiteMinuterie);
  boite?.classList.remove('visible');
}

/** Tells how a save ended; `ok` false for a failure, which stays longer. */
export function showSaveToast(msg = 'Enregistré', ok = true): void {
  if (essai.enCours) return;
  if (!toast) {
    toast = ajoute('');
    toast.id = 'saveToast';
    void toast.offsetWidth; // It enters from its hidden state.
  }
  const el = toast;
  el.replaceChildren(image(`./assets/img/Icn/${ok ? 'valide' : 'Enregistrer'}.png`), soude(msg));
  el.className = ok ? 'visible' : 'visible echec';
  clearTimeout(toastMinuterie);
  toastMinuterie = setTimeout(() => el.classList.remove('visible'), ok ? 1400 : 2400);
}

/** Lets a label fly from the middle of the screen to a counter, which jumps as it arrives. */
export function hudFlyPop(
  texte: string,
  cible: HTMLElement | null,
  couleur: string,
  lueur: string,
): void {
  try {
    const place = cible?.getBoundingClientRect() ?? new DOMRect(innerWidth - 90, 36, 70, 34);
    const x = place.x + place.width / 2;
    const y = place.y + place.height / 2;
    const vol = element('div', 'hudVol', texte);
    vol.style.color = couleur;
    vol.style.setProperty('--lueur', lueur);
    document.body.append(vol);
    const ici = '0 0';
    const trajet = [
      { opacity: 0, scale: 0.6, translate: ici },
      { opacity: 1, scale: 1.25, translate: ici, offset: 0.2 },
      { opacity: 1, scale: 1, translate: ici, offset: 0.5 },
      {
        opacity: 0.15,
        scale: 0.4,
        translate: `${x - 0.5 * innerWidth}px ${y - 0.42 * innerHeight}px`,
      },
    ];
    vol.animate(trajet, { duration: 1150, easing: 'cubic-bezier(.4,0,.25,1)' }).onfinish = () => {
      vol.remove();
      arrive(cible, x, y, couleur, lueur);
    };
  } catch (e) {
    muet(e, 'hud:vol');
  }
}

function arrive(
  cible: HTMLElement | null,
  x: number,
  y: number,
  couleur: string,
  lueur: string,
): void {
  cible?.animate(
    [{ scale: 1 }, { scale: 1.7, color: couleur, offset: 0.4 }, { scale: 0.92 }, { scale: 1 }],
    { duration: 560, easing: 'cubic-bezier(.2,1.6,.35,1)' },
  );
  const anneau = element('div', 'hudAnneau');
  Object.assign(anneau.style, { left: `${x}px`, top: `${y}px` });
  anneau.style.setProperty('--lueur', lueur);
  document.body.append(anneau);
  anneau.animate(
    [
      { opacity: 0.95, scale: 0.4 },
      { opacity: 0, scale: 2.8 },
    ],
    { duration: 480, easing: 'cubic-bezier(.15,.7,.3,1)' },
  ).onfinish = () => anneau.remove();
}
