// Short messages over the game: the box at the top, and the toast of the saves.
import { element, image } from '../../commun/elements';

const DUREE_MS = 5000;

let boite: HTMLElement | undefined;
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
export function _crMsg(txt: string, duree = DUREE_MS, src?: string): void {
  boite ??= ajoute('crMsg');
  boite.replaceChildren(...(src ? [image(src)] : []), txt);
  boite.classList.add('visible');
  clearTimeout(boiteMinuterie);
  if (duree > 0) boiteMinuterie = setTimeout(_crMsgCache, duree);
}

/** Takes the message box away at once. */
export function _crMsgCache(): void {
  clearTimeout(boiteMinuterie);
  boite?.classList.remove('visible');
}

/** Tells how a save ended; `ok` false for a failure, which stays longer. */
export function _showSaveToast(msg = 'Enregistré', ok = true): void {
  if (!toast) {
    toast = ajoute('');
    toast.id = 'saveToast';
    void toast.offsetWidth; // It enters from its hidden state.
  }
  const el = toast;
  el.replaceChildren(image(`./assets/img/Icn/${ok ? 'valide' : 'Enregistrer'}.png`), msg);
  el.className = ok ? 'visible' : 'visible echec';
  clearTimeout(toastMinuterie);
  toastMinuterie = setTimeout(() => el.classList.remove('visible'), ok ? 1400 : 2400);
}
