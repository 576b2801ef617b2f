// All that a sled can run into, for rides without a page: seeded trees, houses, markers,
// placed objects.
import { readFile } from 'node:fs/promises';
import sharp from 'sharp';
import { chargeForet } from '../../atelier/montagne';
import { buildArrivalLandmarks } from '../../modes/descentes/chalets-arrivee';
import { preloadNatureModels } from '../../ride/modeles/models';
import { creeBordPisteVisible } from '../../terrain/pistes/bord-piste-visible';
import { tracesPosees } from '../../terrain/pistes/pistes-grille';
import { avalancheInstalle } from '../../world/avalanches/avalanches';
import { buildArbresMorts, SAPINS_SEMES, semePierres } from '../../world/decor/decor-semis-jeu';
import { buildForetLampes, buildForetLucioles } from '../../world/decor/forets-posees';
import { construireBalises } from '../../world/mobilier/balises-dessin';
import { buildPisteFilets } from '../../world/mobilier/bords-pistes';
import { construireCanons } from '../../world/mobilier/canons-poses';
import { construireJalons } from '../../world/mobilier/jalons';
import { loadMountainFile } from '../../world/objets/chargement-montagne';
import { MAP_FILE } from '../../world/objets/fichier-montagne';
import { chargeObjetsPoses } from '../../world/objets/objets-precharges';

/** Answers every call and every question with itself: decor that paints its pictures paints on it. */
const rien: unknown = new Proxy(() => {}, {
  get: (_, cle) => (cle === Symbol.toPrimitive ? () => 0 : cle === 'then' ? undefined : rien),
  set: () => true,
  apply: () => rien,
  construct: () => rien as object,
});

/** Lets features ask for the game's files without a page. Pictures stay out: nothing is drawn. */
export function dossierSansPage(): void {
  Object.assign(globalThis, { document: rien });
  globalThis.fetch = async (adresse) =>
    readFile(`en-ligne/${adresse}`).then(
      (octets) => new Response(new Uint8Array(octets)),
      () => new Response(null, { status: 404 }),
    );
}

/** Once, on the finished ground; its slabs break only with `avalanches`. */
export async function chargeDecor({ avalanches = false } = {}): Promise<void> {
  dossierSansPage();
  await Promise.all([chargeForet(), chargeObjetsPoses(), preloadNatureModels()]);
  const carte = sharp('en-ligne/assets/img/Relief/pistes.png').raw();
  const { data, info } = await carte.toBuffer({ resolveWithObject: true });
  const bord = creeBordPisteVisible({ data, ...info });
  await construireBalises(tracesPosees(), bord);
  construireJalons(tracesPosees(), bord);
  construireCanons(tracesPosees());
  await buildPisteFilets();
  // Before the trees, which leave it room or grow on it.
  await loadMountainFile(MAP_FILE);
  for (const seme of SAPINS_SEMES) seme();
  semePierres();
  await buildArbresMorts();
  buildForetLucioles();
  await buildForetLampes();
  await buildArrivalLandmarks();
  // Their signs wait for pictures that never come.
  if (avalanches) void avalancheInstalle();
  Reflect.deleteProperty(globalThis, 'document');
}
