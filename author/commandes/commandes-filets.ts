// Console commands for nets that give way, and for the bulbs around the summit.
import { wX, wZ } from '../../commun/coordonnees';
import { WIND_DIR } from '../../effects/particules/vent';
import { etatVue } from '../../render/scene/scene';
import { ecouteFilet } from '../../ride/chocs/choc';
import { etatLuge, VITESSE_MS } from '../../ride/glisse/etat-luge';
import { guirlandesFanions } from '../../world/mobilier/guirlandes';
import { contexteConsole } from '../contexte-console';

const souple = { on: false, pret: false };

/** Lets nets give way to the sled and sway in the wind, or stand stiff again. */
async function filetsSouples(on = true): Promise<void> {
  souple.on = on;
  if (souple.pret) return;
  souple.pret = true;
  const nets = await import('../../world/mobilier/filets-deforme');
  nets.filetsSouples();
  ecouteFilet.dit = ({ u, v }, force) => {
    const vitesse = (etatLuge.s * VITESSE_MS) / 18;
    if (souple.on) nets.filetChoc(wX(u), wZ(v), etatVue.rider.position, force, vitesse);
  };
  contexteConsole.chaqueImage({
    nom: 'auteur:filets',
    fait(dt) {
      nets.majFilets(dt);
      nets.majFiletsVent(dt, souple.on ? etatLuge.windNow : 0, WIND_DIR.x, WIND_DIR.z);
    },
  });
}

/** Coloured bulbs around the summit in place of the pennants. */
function guirlandes(ampoules = true): void {
  guirlandesFanions(!ampoules);
}

export const commandes = { filetsSouples, guirlandes };
