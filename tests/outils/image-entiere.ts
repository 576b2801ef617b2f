// How long the whole of an image takes, with the work of the graphics card or of what stands for it.
import { lieu, ouvrePlateau } from './plateau';

/** At the summit, and on the slopes. */
const LIEUX = ['0,0,0', 'combe@300'];
const IMAGES = 5;

/** Milliseconds at each place, 1280 × 720; `leger` as a player without a card gets it. */
export async function mesureImages(leger: boolean): Promise<number[]> {
  const options = { taille: '1280x720', 'sans-hud': false, brut: false, auteur: false, leger };
  const plateau = await ouvrePlateau(options);
  const image = async (): Promise<number> => {
    const debut = performance.now();
    await plateau.page.evaluate(async () => {
      await __horloge.images(1, true);
      const gl = (document.getElementById('c') as HTMLCanvasElement).getContext('webgl2')!;
      // Only a pixel read back waits for the card.
      gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4));
    });
    return performance.now() - debut;
  };
  const temps: number[] = [];
  for (const texte of LIEUX) {
    await plateau.pose(lieu(texte));
    await image();
    const durees: number[] = [];
    for (let i = 0; i < IMAGES; i++) durees.push(await image());
    temps.push(durees.sort((a, b) => a - b)[IMAGES >> 1]);
  }
  await plateau.ferme();
  return temps;
}
