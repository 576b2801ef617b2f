// The question before a timed descent. The window is made for the questions of races too.
import { element } from '../../commun/elements';
import { etatJeu } from '../../commun/etat-jeu';
import { POST_NOMS } from '../../terrain/formes/versants';
import { applyPadGlyphs } from '../../ui/commandes/pad-glyphes';
import { keys } from '../../ui/commandes/touches';
import { type Ecran, joueTouche, type Touches } from '../../ui/ecrans/devant';
import { _pausePose } from '../../ui/ecrans/pause-etat';
import { _poseDevantArche } from '../descentes/depart-commun';
import { etatDescente } from '../descentes/etat-descente';
import { records } from '../progres/records';
import { formatTemps } from '../progres/statistiques';

const QUESTION = 'Prêt pour descendre le plus vite possible en bas ?';

/** Selected button: 0 says no, 1 says yes. */
let _raSel = 1;

function boutons(): HTMLElement[] {
  return [...document.querySelectorAll<HTMLElement>('#raceAgain .qcbtn')];
}

/** Asks whether the current slope is to be timed; the game waits for the answer. */
export function openDescenteStart(): void {
  const versant = etatDescente.versantCible;
  const record = records.d[versant];
  document.getElementById('raTitre')?.replaceChildren(POST_NOMS[versant]);
  document
    .getElementById('raTemps')
    ?.replaceChildren(
      element('div', '', QUESTION),
      element(
        'div',
        'record',
        record ? `ton record : ${formatTemps(record)}` : 'aucun temps encore',
      ),
    );
  const [non, oui] = boutons();
  if (non) non.textContent = 'Une autre fois';
  if (oui) oui.textContent = 'Yes';
  _raSel = 1;
  etatJeu._raOpen = true;
  _pausePose(true);
  renderRaceAgain();
  applyPadGlyphs();
}

function renderRaceAgain(): void {
  const fenetre = document.getElementById('raceAgain');
  if (fenetre) fenetre.style.display = etatJeu._raOpen ? 'flex' : 'none';
  boutons().forEach((b, i) => {
    b.classList.toggle('sel', i === _raSel);
  });
}

/** Closes without an answer. That counts as a no, or the arch would ask again at once. */
export function closeRaceAgain(): void {
  etatDescente._chrRefus = true;
  etatJeu._raOpen = false;
  _pausePose(false);
  renderRaceAgain();
}

/** Answers with the selected button. A yes starts from rest before the arch. */
export function raceAgainActivate(): void {
  closeRaceAgain();
  if (_raSel === 0) return;
  etatDescente._chrArme = true;
  etatDescente._chrRefus = false;
  _poseDevantArche(etatDescente.versantCible);
}

/** Moves the selection by -1, 0 or 1 across and down. */
export function _raMove(dx: number, _dy: number): void {
  if (dx !== 0) _raSel = 1 - _raSel;
  renderRaceAgain();
}

const TOUCHES: Touches = {
  ArrowLeft: () => _raMove(-1, 0),
  ArrowRight: () => _raMove(1, 0),
  ArrowUp: () => _raMove(0, -1),
  ArrowDown: () => _raMove(0, 1),
  Enter: raceAgainActivate,
  Escape: closeRaceAgain,
};

export const ecranQuestion: Ecran = {
  installe() {
    boutons().forEach((bouton, i) => {
      bouton.addEventListener('click', () => {
        _raSel = i;
        raceAgainActivate();
      });
    });
  },
  ouvert: () => etatJeu._raOpen,
  // An arrow held since the ride steers the sled; it chooses nothing here.
  touche: (e) => joueTouche(TOUCHES, e, !keys[e.code]),
  manette(appuis) {
    const dx = appuis.dx();
    const dy = appuis.dy();
    if (dx || dy) _raMove(dx, dy);
    if (appuis.presse('a')) raceAgainActivate();
    else if (appuis.presse('b')) closeRaceAgain();
  },
};
