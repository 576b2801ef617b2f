// Console commands for nets, and for what hangs around the summit.

import type { InstancedMesh } from 'three';
import { arrondi } from '../../commun/calcul';
import { wX, wZ } from '../../commun/coordonnees';
import { drapeaux } from '../../commun/drapeaux';
import { etatLuge, VITESSE_MS } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { WIND_DIR } from '../../etat/vent';
import { ecouteFilet } from '../../ride/chocs/choc';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { CELLULE_PX, dimsFilet, MAILLE } from '../../world/mobilier/filet';
import { guirlandesFanions, guirlandesPosees, reglages } from '../../world/mobilier/guirlandes';
import { contexteConsole } from '../contexte-console';
import { type Commandes, champs, doses, entier, mot, nombre, oui, prend } from '../prend';
import { parcourt } from '../probes/render/parcours';

export const souple = { on: false, pret: false };

/** Lets nets give way to the sled and sway in the wind, or stand stiff again. */
export async function filetsSouples(on = true): Promise<{ souples: boolean }> {
  souple.on = on;
  if (!souple.pret) await assouplit();
  return { souples: on };
}

async function assouplit(): Promise<void> {
  souple.pret = true;
  const nets = await import('../../world/hors-jeu/filets-deforme');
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

/** Settings of supple nets: their dents, and how they sway. */
async function filetDeforme(o?: object) {
  const nets = await import('../../world/hors-jeu/filets-deforme');
  return { ...nets.filetDeformeRegle(o), ...nets.filetVentRegle(o) };
}

/** The wind in the nets: "essai" blows a gust through them, a record tunes it. */
async function filetVent(o?: 'essai' | object) {
  const nets = await import('../../world/hors-jeu/filets-deforme');
  if (o === 'essai') {
    await filetsSouples();
    nets.majFiletsVent(0.5, 1, WIND_DIR.x, WIND_DIR.z);
  }
  const vent = nets.filetVentRegle(Object(o));
  const raide = souple.on ? 'le vent est nul' : 'les filets sont raides — __M.filetsSouples()';
  const note =
    vent.amplitude_posee_cm > 0 ? '✅ posé dans le nuanceur' : `⛔ amplitude 0 : ${raide}`;
  return { souples: souple.on, ...vent, note };
}

/** Cells and cords of a net with this mesh. */
export function filetMaille(options?: Partial<typeof MAILLE & { hauteur: number }>) {
  const { colonnes, rangees, fils, filPx, hauteur } = { hauteur: undefined, ...MAILLE, ...options };
  const { portee } = dimsFilet(hauteur);
  const maille = portee / (colonnes * fils);
  return {
    ...{ fils, colonnes: colonnes * fils, rangees: rangees * fils },
    maille_cm: arrondi(100 * maille, 1),
    cordon_mm: arrondi((1000 * maille * filPx) / CELLULE_PX, 1),
    largeur_filet_m: arrondi(portee, 2),
  };
}

/** Metres from which a pennant is judged, and the view's angle in degrees. */
const VUS_DE = [15, 30, 100];
const FOV = 60;

/** Spans of the cable, and how much room is left under each; then what hangs there. */
function sondeGuirlandes() {
  const posees = guirlandesPosees();
  if (!posees) {
    const pourquoi = drapeaux.ENABLE_GUIRLANDES
      ? 'pas construites'
      : 'éteintes (ENABLE_GUIRLANDES=false)';
    console.log(`[guirlandes] ${pourquoi}`);
    return undefined;
  }
  const { GUI_FLECHE, GUI_GARDE, FAN_LARG, FAN_HAUT, FAN_ESP, FAN_GITE } = reglages;
  const portees = posees.portees.map((p) => {
    const libres = Array.from({ length: 25 }, (_, k) => {
      const { x, y, z } = p.getPoint(k / 24);
      return y - hDessineXZ(x, z);
    });
    return {
      long_m: arrondi(p.L, 1),
      fleche_m: arrondi(p.fleche, 1),
      /** The ground lets it hang no lower. */
      tendue: p.fleche < GUI_FLECHE * p.L - 0.001,
      crochet_m: arrondi(libres[0], 2),
      libre_m: arrondi(Math.min(...libres), 2),
    };
  });
  const bas = Math.min(...portees.map(({ libre_m }) => libre_m));
  const { groupe, fanions, ampoules } = posees;
  const pendues = ampoules?.visible ? (ampoules.children[0] as InstancedMesh).count : 0;
  let appels = 0;
  parcourt(groupe, (d) => {
    appels += d.appels;
  });
  const parMetre = innerHeight / 2 / Math.tan((FOV * Math.PI) / 360);
  const releve = {
    passage: {
      ...{ libre_m: bas, portee: portees.findIndex((p) => p.libre_m === bas), voulu_m: GUI_GARDE },
      trop_basses: portees.filter((p) => p.libre_m < GUI_GARDE - 0.05).length,
    },
    ...{ fanions: fanions.count, fanions_montres: fanions.visible, ampoules: pendues },
    fanion: {
      ...{ taille_m: [FAN_LARG, FAN_HAUT], ecart_m: FAN_ESP, gite_deg: FAN_GITE },
      pixels: Object.fromEntries(
        VUS_DE.map((d) => [`${d} m`, arrondi((FAN_HAUT * parMetre) / d, 1)]),
      ),
    },
    appels,
  };
  console.table(portees);
  console.log('[guirlandes]', releve);
  return { portees, ...releve };
}

/** What hangs around the summit; true puts coloured bulbs there in place of the pennants. */
function guirlandes(ampoules?: boolean) {
  if (ampoules === undefined) return sondeGuirlandes();
  return guirlandesFanions(!ampoules).then(sondeGuirlandes);
}

/** Of a net's mesh. */
export const FILS = {
  ...{ colonnes: entier(1, 400), rangees: entier(1, 400) },
  ...{ fils: entier(1, 16), filPx: nombre(0, 64) },
};

export const commandes = {
  filetsSouples: prend(oui, filetsSouples),
  filetDeforme: prend(
    doses('prof', 'rayon', 'etire', 'freq', 'amorti', 'amp', 'vit'),
    filetDeforme,
  ),
  filetVent: prend(
    [[mot('essai')], [champs({ amp: nombre(), vit: nombre(), on: oui })]],
    filetVent,
  ),
  filetMaille: prend(champs({ ...FILS, hauteur: nombre(0.1, 50) }), filetMaille),
  guirlandes: prend(oui, guirlandes),
} satisfies Commandes;
