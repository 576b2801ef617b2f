// Five sliders that tune the follow camera while one looks at the picture, also in a pause. They
// store nothing: what is found goes into the camera's `reglages` by hand.
import { reglages } from '../camera/camera-suivi';
import { muet } from '../commun/muet';
import { ajoute, bouton, creePanneau, curseur } from './panneau';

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
function texteCamera(): string {
  return `CAMERA {${CLES.map((cle) => `${cle}:${reglages[CURSEURS[cle].regle]}`).join(', ')}}`;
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

/** Builds the panel, hidden. */
export function curseursCamera(): HTMLElement {
  const panneau = creePanneau('cam', '🎥 Caméra — règle en direct');
  const { boite, rangs } = panneau;
  for (const cle of CLES) {
    const { texte, regle, min, max, pas } = CURSEURS[cle];
    curseur(panneau, {
      ...{ id: `s_${cle}`, texte, min, max, pas },
      lis: () => reglages[regle],
      regle(v) {
        reglages[regle] = v;
      },
    });
  }
  const ligne = ajoute(boite, 'input', { id: 'camExport', readOnly: true });
  ligne.style.width = '75%';
  rangs.push(() => {
    const texte = texteCamera();
    // Writing the same anew would drop what is selected.
    if (ligne.value !== texte) ligne.value = texte;
  });
  const copier = bouton(panneau, 'Copier', async () => {
    if (!(await copie(ligne))) return;
    copier.textContent = 'Copié ✓';
    setTimeout(() => {
      copier.textContent = 'Copier';
    }, 1200);
  });
  copier.id = 'camCopy';
  return boite;
}
