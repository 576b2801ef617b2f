// The last flights beside what the jump law says of them, on the console and in a corner of the screen:
// there an author reads them without stopping.

import { arrondi } from '../../commun/calcul';
import { modeAuteurActif } from '../../commun/mode-auteur';
import { muet } from '../../commun/muet';
import { VITESSE_MS } from '../../etat/etat-luge';
import { TREMPLIN_BOOST } from '../../ride/glisse/elans';
import { etatSauts, panneauSautsInstalle, SAUTS_CLE, sautJ } from '../../ride/vol/journal-sauts';
import { GRAVITE_DEFAUT, nomGravite } from '../../ride/vol/ollie';
import { G_SCALE, TREMPLIN_BOOST_KMH } from '../../ride/vol/saut';
import { G_SCALE_VOL } from '../../ride/vol/vol';
import { ajoute, feuille } from '../panneau';
import { autre, type Commandes, mot, prend } from '../prend';
import { moyenne } from './mesures';

export const reglages = { ENABLE_SAUT_HUD: true };

const STYLE = `#sautHud {
  position: fixed; left: 12px; top: 12px; z-index: 480; margin: 0; padding: 8px 12px;
  border-radius: 10px; background: #120e22b3; color: #fff; font: 13px/1.5 system-ui, Symboles, sans-serif;
  font-variant-numeric: tabular-nums; white-space: pre; pointer-events: none;
}
#sautHud[hidden] { display: none; }`;

let boite: HTMLElement | undefined;

export function sautHudBoite(): HTMLElement {
  if (!boite) {
    feuille(STYLE);
    boite = ajoute(document.body, 'pre', { id: 'sautHud' });
  }
  return boite;
}

/** Three lines: the weight of flight, the last flight under it, the best ones since the page began. */
export function texteSauts(): string {
  const g = G_SCALE_VOL / G_SCALE;
  const { sautDernier, sautMeilleur } = etatSauts;
  const dernier = sautDernier?.gravite === g ? sautDernier : null;
  const meilleur = sautMeilleur[g] ?? { h: 0, l: 0 };
  if (dernier) {
    meilleur.h = Math.max(meilleur.h, dernier.hauteur_m);
    meilleur.l = Math.max(meilleur.l, dernier.portee_mesuree_m);
    sautMeilleur[g] = meilleur;
  }
  const mesures = (h: number, l: number): string => `H ${h.toFixed(2)} m   L ${l.toFixed(1)} m`;
  return [
    `🌍 gravité ${nomGravite(g)}${g === GRAVITE_DEFAUT ? '' : '  (essai)'}`,
    dernier
      ? `🛫 ${mesures(dernier.hauteur_m, dernier.portee_mesuree_m)}   ${dernier.duree_s.toFixed(2)} s`
      : '🛫 saute pour mesurer',
    `🏅 max  ${mesures(meilleur.h, meilleur.l)}`,
  ].join('\n');
}

function montre(): void {
  const visible = reglages.ENABLE_SAUT_HUD && modeAuteurActif();
  if (visible) sautHudBoite().textContent = texteSauts();
  if (boite) boite.hidden = !visible;
}
panneauSautsInstalle(montre);

/** Shows the panel or hides it; flights are measured all the same. */
export function sautHudRegle(on: boolean): void {
  reglages.ENABLE_SAUT_HUD = on;
  montre();
}

function efface(): string {
  try {
    localStorage.removeItem(SAUTS_CLE);
  } catch (e) {
    muet(e, 'sauts:efface');
  }
  sautJ.length = 0;
  console.log('🛫 sauts effacés (jeu + éditeur)');
  return 'effacés';
}

/** Do tools that draw jumps know how much a kicker really adds? */
function boost() {
  const kmh = TREMPLIN_BOOST * VITESSE_MS * 3.6;
  const ok = Math.abs(kmh - TREMPLIN_BOOST_KMH) < 1.5;
  const r = { jeu_kmh: arrondi(kmh, 1), editeur_kmh: TREMPLIN_BOOST_KMH, ok };
  console.log(
    `${ok ? '✅' : '⛔ MIROIR FAUX — corriger TREMPLIN_BOOST_KMH dans ride/vol/saut.ts'} boost tremplin : jeu ${r.jeu_kmh} km/h · éditeur ${r.editeur_kmh}`,
  );
  return r;
}

function journal() {
  if (sautJ.length === 0) {
    console.log('🛫 aucun vol enregistré — fais un saut');
    return [];
  }
  const ecarts = sautJ.map((s) => Math.abs(s.ecart_m));
  const moyen = moyenne(ecarts);
  const pire = Math.max(...ecarts);
  console.table(sautJ);
  console.log(
    `🛫 ${sautJ.length} vol(s) · écart moyen |mesuré − calculé| = ${moyen.toFixed(1)} m · pire ${pire.toFixed(1)} m`,
  );
  return { vols: [...sautJ], ecart_moyen_m: arrondi(moyen), pire_m: arrondi(pire) };
}

/** The last flights; 'efface' forgets them, the stored ones too. */
function saut(forme?: 'efface' | 'boost') {
  if (forme === 'efface') return efface();
  return forme === 'boost' ? boost() : journal();
}

export const commandes = {
  saut: prend([[mot('efface', 'boost')], [autre]], saut),
} satisfies Commandes;
