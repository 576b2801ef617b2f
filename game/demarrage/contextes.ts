// Hands to features on the left what they need from features on the right.
import { tracesInstalle } from '../../effects/traces/contexte';
import { etatDescente } from '../../etat/etat-descente';
import { etatParties } from '../../modes/progres/parties';
import { horizonLune } from '../../render/ombres/horizon-lune';
import { hauteurReliefU } from '../../ride/appuis/sol-jouable';
import { troncsInstalle, troncsPeints } from '../../ride/chocs/troncs-jeu';
import { chaineInstalle } from '../../ride/figures/chaine-tricks';
import { gapInstalle } from '../../ride/figures/gap-balayage';
import { terrainInstalle } from '../../terrain/dessin/geometrie-terrain';
import { lancementInstalle } from '../../ui/ecrans/lancement';
import { avalancheBlocs } from '../../world/avalanches/avalanche-blocs';
import { avalanchePierresObstacles } from '../../world/avalanches/avalanche-pierres';
import { avalanchesContexte } from '../../world/avalanches/avalanches';
import { avalanchePierresPeint } from '../../world/avalanches/pierres-traces';
import { bougeRacine } from '../../world/decor/decor-regroupe';
import { reseatSummitDecor } from '../../world/decor/decor-sommet';
import { applyIceTint } from '../../world/neige/glace-aspect';
import { edPlaceRec } from '../../world/objets/assise-objets';
import { prints } from '../../world/vie/empreintes-betes';
import { prepareShaders } from './prechauffe';

/** Once, before anything is built. */
export function contextesInstalle(): void {
  // These calls only pass references on. None of the functions handed over runs here, so nothing
  // needs to stand yet.
  troncsInstalle({ edPlaceRec, bougeRacine });
  tracesInstalle({
    hauteurReliefU,
    troncsPeints,
    prints,
    avalanchePierresPeint,
    // The list is fetched anew at each call, so a caller meets the blocks of that moment, not
    // those of the start.
    blocs(visite) {
      // A block counts once its time `t` has reached its own `delai`; until then it is skipped.
      // The visitor gets half the size, as a reach from the centre: a `taille` of 3 gives 1.5.
      for (const b of avalancheBlocs()) if (b.t >= b.delai) visite(b.x, b.z, b.taille / 2);
    },
  });
  gapInstalle({ avalanchePierresObstacles });
  // A function, not a value: `crEnCours` changes during play, so the race is looked up at each
  // call. An index without an entry gives undefined.
  avalanchesContexte({ course: () => etatDescente.COURSES[etatDescente.crEnCours] });
  // `aSauver` merely lowers the `gameSaved` flag; it writes nothing itself.
  chaineInstalle({
    aSauver() {
      etatParties.gameSaved = false;
    },
  });
  terrainInstalle({
    horizonLune,
    applyIceTint,
    reseatSummitDecor,
  });
  lancementInstalle({ prepareShaders });
}
