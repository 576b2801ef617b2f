// The mountain's editor inside the game, which no control opens: it raises and digs the ground by hand.
import { wX, wZ } from '../../commun/coordonnees';
import { rebuildTerrain, sculptApplyRegion } from '../../terrain/dessin/geometrie-terrain';
import { SCULPTS, saveSculpts } from '../../terrain/hauteurs/sculptures';
import { reseatSummitDecor } from '../decor/decor-sommet';

/** Raises the ground by `str` metres at a map point, and less up to `r` metres around; negative digs. */
export function sculptDab(u: number, v: number, r: number, str: number): void {
  SCULPTS.push({ wx: wX(u), wz: wZ(v), r2: r * r, str, u, v, r });
  sculptApplyRegion(wX(u), wZ(v), r);
}

/** Ends a stroke: light, store and what stands on the summit follow the new ground. */
export function sculptFinish(): void {
  rebuildTerrain();
  saveSculpts();
  reseatSummitDecor();
}
