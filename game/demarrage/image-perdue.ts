// A new driver, a long sleep or a crash can take from the graphics card all that it holds: shaders,
// baked maps, tracks. Only a new start makes them again, and until then the rider would be blind.
import { pauseAuto } from '../../ui/ecrans/pause-actions';

/** A card that fails so soon would fail again: starting anew would never end. */
const RECHUTE_MS = 60_000;
/** Time to read why. The card may take minutes to say that it is back, so nobody waits for that. */
const LECTURE_MS = 4000;

/** Call it once, on the canvas that the game is drawn on. */
export function imagePerdueInstalle(canvas: HTMLCanvasElement): void {
  canvas.addEventListener('webglcontextlost', () => {
    // The pause saves the game.
    pauseAuto();
    window.__crivaneBootGuard?.(
      'La carte graphique s’est interrompue.',
      'Ta partie est enregistrée. Si le jeu ne revient pas tout seul, relance Crivane.',
    );
    if (performance.now() > RECHUTE_MS) setTimeout(() => location.reload(), LECTURE_MS);
  });
}
