// Hands to features on the left what they need from features on the right.
import { tracesInstalle } from '../../effects/traces/contexte';
import { etatParties } from '../../modes/progres/parties';
import { horizonLune } from '../../render/ombres/horizon-lune';
import { hauteurReliefU } from '../../ride/appuis/sol-jouable';
import { _troncsPeints, troncsInstalle } from '../../ride/chocs/troncs-jeu';
import { chaineInstalle } from '../../ride/figures/chaine-tricks';
import { physiqueInstalle } from '../../ride/glisse/physique-lugeur';
import { terrainInstalle } from '../../terrain/dessin/geometrie-terrain';
import { lancementInstalle } from '../../ui/ecrans/lancement';
import { bougeRacine } from '../../world/decor/decor-regroupe';
import { reseatSummitDecor } from '../../world/decor/decor-sommet';
import { applyIceTint } from '../../world/neige/glace-aspect';
import { _edPlaceRec } from '../../world/objets/assise-objets';
import { prints } from '../../world/vie/empreintes-betes';
import { rencontres } from '../image/rencontres';
import { _prepareShaders } from './prechauffe';

/** Once, before anything is built. */
export function contextesInstalle(): void {
  physiqueInstalle({ rencontres });
  troncsInstalle({ _edPlaceRec, bougeRacine });
  tracesInstalle({ hauteurReliefU, _troncsPeints, prints });
  chaineInstalle({
    aSauver() {
      etatParties._gameSaved = false;
    },
  });
  terrainInstalle({
    horizonLune,
    applyIceTint,
    reseatSummitDecor,
  });
  lancementInstalle({ _prepareShaders });
}
