// Five sliders that tune the follow camera while one looks at the picture, also in a pause. They
// store nothing: what is found goes into the camera's `reglages` by hand.
import { reglages } from '../camera/camera-suivi';
import { muet } from '../commun/muet';

const CURSEURS = {
  back: { texte: 'Recul', regle: 'CAM_BACK', min: 1.5, max: 120, pas: 0.5 },
  up: { texte: 'Hauteur', regle: 'CAM_UP', min: 1, max: 80, pas: 0.5 },
  fov: { texte: 'FOV', regle: 'CAM_FOV', min: 30, max: 95, pas: 1 },
  turn: { texte: 'Suivi virage', regle: 'CAM_TURN', min: 0.003, max: 0.25, pas: 0.001 },
  look: { texte: 'Lugeur (haut↔bas)', regle: 'CAM_LOOK', min: 0.05, max: 0.48, pas: 0.01 },
} as const;

type Cle = keyof typeof CURSEURS;
const CLES = Object.keys(CURSEURS) as Cle[];

/** The settings as one line to copy. */
export function texteCamera(): string {
  return `CAMERA {${CLES.map((cle) => `${cle}:${reglages[CURSEURS[cle].regle]}`).join(', ')}}`;
}

function cree<K extends keyof HTMLElementTagNameMap>(
  nom: K,
  parent: HTMLElement,
  proprietes: Partial<HTMLElementTagNameMap[K]> = {},
): HTMLElementTagNameMap[K] {
  const element = Object.assign(document.createElement(nom), proprietes);
  parent.append(element);
  return element;
}

/** Copies through the clipboard, or through the page when that refuses. */
async function copie(champ: HTMLInputElement): Promise<boolean> {
  champ.select();
  try {
    await navigator.clipboard.writeText(champ.value);
    return true;
  } catch {
    if (document.execCommand('copy')) return true;
    muet(new Error('presse-papiers refusé'), 'camera:copie');
    return false;
  }
}

function construit(): HTMLElement {
  const panneau = cree('div', document.body, { id: 'cam', className: 'hudPanel' });
  panneau.style.cssText =
    'display:none;position:fixed;left:12px;top:12px;z-index:710;width:min(380px,90vw);' +
    'box-sizing:border-box;padding:14px;border-radius:12px;background:#120e22e6;color:#fff;' +
    'font-size:13px';
  cree('b', panneau, { textContent: '🎥 Caméra — règle en direct' });
  const valeurs = CLES.map((cle) => {
    const { texte, regle, min, max, pas } = CURSEURS[cle];
    const rangee = cree('label', panneau);
    rangee.style.cssText = 'display:grid;grid-template-columns:130px 1fr 50px;gap:8px;margin:8px 0';
    cree('span', rangee, { textContent: texte });
    const curseur = cree('input', rangee, { id: `s_${cle}`, type: 'range' });
    Object.assign(curseur, { min: `${min}`, max: `${max}`, step: `${pas}` });
    const valeur = cree('span', rangee, { id: `v_${cle}` });
    curseur.addEventListener('input', () => {
      reglages[regle] = Number(curseur.value);
      valeur.textContent = curseur.value;
      ligne.value = texteCamera();
    });
    return () => {
      curseur.value = `${reglages[regle]}`;
      valeur.textContent = curseur.value;
    };
  });
  const ligne = cree('input', panneau, { id: 'camExport', readOnly: true, value: texteCamera() });
  ligne.style.width = '75%';
  const bouton = cree('button', panneau, { id: 'camCopy', textContent: 'Copier' });
  bouton.addEventListener('click', async () => {
    if (!(await copie(ligne))) return;
    bouton.textContent = 'Copié ✓';
    setTimeout(() => {
      bouton.textContent = 'Copier';
    }, 1200);
  });
  for (const montre of valeurs) montre();
  return panneau;
}

let panneau: HTMLElement | null = null;

/** Shows or hides the panel. */
export function curseursCamera(): void {
  panneau ??= construit();
  panneau.style.display = panneau.style.display === 'none' ? 'block' : 'none';
}
