// The palette (🎨): colours and strengths of the night, and the ambiences that authors keep. All else
// here lasts until the page is loaded anew.
import type { Color } from 'three';
import { crMsg } from '../commun/message';
import { etatVue } from '../etat/etat-vue';
import { moonMesh } from '../render/ciel/ciel-nuit';
import {
  applyNight,
  etatNuit,
  hemiLight,
  moonLight,
  REBOND_NEIGE_COL,
  setMoonIntensity,
} from '../render/ciel/lumiere-nuit';
import { lumieresPerimees } from '../render/lampes/eclairage';
import { reglages as fenetres } from '../render/lampes/fenetres-neige';
import { traitementTonal } from '../render/scene/traitement-tonal';
import { majPistes, reglages as pistes } from '../world/pistes/pistes-matiere';
import { ambianceGarde, ambianceRetire, ambiances, type recAmbiance } from './ambiances';
import { boutonPanneau } from './outils-hud';
import {
  ajoute,
  bouton,
  coche,
  couleur,
  creePanneau,
  curseur,
  type Panneau,
  titre,
} from './panneau';

/** Snow throws up more light than a colour can say: its own is this many times as bright. */
const ECLAT_SOL = Math.max(...REBOND_NEIGE_COL.toArray());

/**
 * Works on a clone, because multiplyScalar changes a colour in place and the light itself would
 * otherwise dim at each reading, which happens once per image while the panel shows.
 */
const texteDe = (c: Color, eclat = 1): string =>
  `#${c
    .clone()
    .multiplyScalar(1 / eclat)
    .getHexString()}`;

/**
 * Each light has a reader and a writer that deal in #rrggbb text. The panel's colour rows and the
 * saved ambiences share these pairs, so both see a light in the same way.
 */
const teintes = {
  sky: {
    lis: () => texteDe(hemiLight.color),
    regle: (v: string) => void hemiLight.color.set(v),
  },
  ground: {
    // Reading divides by the factor that writing multiplies by, so the two must stay a pair. A
    // channel standing at ECLAT_SOL reads as ff, and ff written back gives ECLAT_SOL again.
    // Undivided, every channel above 1 would be cut to ff and its hue lost.
    lis: () => texteDe(hemiLight.groundColor, ECLAT_SOL),
    regle: (v: string) => void hemiLight.groundColor.set(v).multiplyScalar(ECLAT_SOL),
  },
  moon: {
    lis: () => texteDe(moonLight.color),
    // Light and visible disc take the same colour here, while the reader asks the light alone: a
    // colour set on only one of them would make the two drift apart.
    regle(v: string) {
      moonLight.color.set(v);
      moonMesh.material.color.set(v);
    },
  },
};

/** The night as it stands. */
function ambiance(name: string): recAmbiance {
  // The live settings take the shorter names of the saved record here; apply() maps them back, so
  // a new strength has to be added in both places.
  const { NIGHT: night, moonTotal: moonInt, HEMI_BASE: hemi } = etatNuit;
  const { sky, ground, moon } = teintes;
  return { name, sky: sky.lis(), ground: ground.lis(), moon: moon.lis(), night, moonInt, hemi };
}

/** Makes the night that of `a`; strengths that it doesn't know stay. */
function apply(a: recAmbiance): void {
  for (const cle of ['sky', 'ground', 'moon'] as const) teintes[cle].regle(a[cle]);
  etatNuit.NIGHT = a.night ?? 0;
  // Only a missing strength falls back to the current one: a saved 0 is a real value and is
  // applied.
  etatNuit.HEMI_BASE = a.hemi ?? etatNuit.HEMI_BASE;
  setMoonIntensity(a.moonInt ?? etatNuit.moonTotal);
}

/** What is laid over the displayed picture: hue in degrees, saturation, warmth. */
const teinte = { hue: 0, sat: 1, warm: 0 };

/** Captures read the picture itself, without it. */
function etalonne(): void {
  const { hue, sat, warm } = teinte;
  // Exact comparison will do, since the sliders' steps land on the neutral values: 0.4 + 30 × 0.02
  // = 1 for saturation.
  const neutre = hue === 0 && sat === 1 && warm === 0;
  const toile = etatVue.renderer?.domElement;
  // Before there is a renderer nothing is drawn over, but `teinte` keeps the numbers for the next
  // call.
  if (!toile) return;
  // At neutral the property goes away entirely instead of holding a filter without effect.
  if (neutre) toile.style.removeProperty('--teinte');
  else toile.style.setProperty('--teinte', `hue-rotate(${hue}deg) saturate(${sat}) sepia(${warm})`);
}

/** A slider on a number of `r`; `suite` shows the change. */
function nombre<K extends string>(
  panneau: Panneau,
  [id, texte]: [string, string],
  [min, max, pas]: [number, number, number],
  r: Record<K, number>,
  cle: K,
  suite: () => void,
): void {
  curseur(panneau, {
    ...{ id, texte, min, max, pas },
    lis: () => r[cle],
    regle(v) {
      // Written first, because `suite` is handed no value and has to find the new one in `r`, as
      // etalonne() does in `teinte`.
      r[cle] = v;
      suite();
    },
  });
}

/**
 * Rebuilds the whole list from what is stored, so it has to run after each change to the
 * ambiences.
 */
function liste(boite: HTMLElement): void {
  const gardees = ambiances();
  // Old rows leave together with their buttons and listeners; an empty list gets a sentence
  // instead.
  boite.replaceChildren(...(gardees.length ? [] : ['Aucune ambiance enregistrée.']));
  gardees.forEach((a, rang) => {
    const ligne = ajoute(boite, 'div');
    const charge = ajoute(ligne, 'button', { type: 'button', title: 'Charger' });
    const carre = ajoute(charge, 'span');
    carre.style.cssText = `display:inline-block;width:12px;height:12px;margin-right:6px;background:${a.sky}`;
    charge.append(a.name);
    // Nothing here moves the sliders: their rows read the new settings in the next image.
    charge.addEventListener('click', () => apply(a));
    const retire = ajoute(ligne, 'button', {
      type: 'button',
      title: 'Supprimer',
      textContent: '✕',
    });
    // `rang` is the place in the list as it was read for this drawing. Once row 0 of three is
    // removed, the former row 1 is at 0, so old buttons would remove the wrong one without the
    // redraw.
    retire.addEventListener('click', () => {
      ambianceRetire(rang);
      liste(boite);
    });
  });
}

function enregistrees(panneau: Panneau): void {
  titre(panneau, 'Ambiances enregistrées');
  const { boite } = panneau;
  const nom = ajoute(boite, 'input', { id: 'paName', type: 'text', placeholder: 'Nom' });
  // The callback names `rangs`, which is declared further down. That works because it runs only on
  // a click, when the list already exists; the button thus stands above the list.
  const garde = bouton(panneau, '💾 Enregistrer', () => {
    // The name is cleared only once the ambience is kept, so after a failure it needn't be typed
    // again.
    if (ambianceGarde(ambiance(nom.value))) nom.value = '';
    else crMsg('Ambiance non enregistrée : stockage plein ou illisible');
    liste(rangs);
  });
  garde.id = 'paSave';
  const rangs = ajoute(boite, 'div', { id: 'paList' });
  liste(rangs);
}

export function setupPalette(): void {
  const p = creePanneau('palette', "🎨 Palette d'ambiance");
  p.boite.style.width = '340px';
  coche(p, {
    id: 'paAgX',
    texte: '🕯️ Garder la couleur des lumières fortes',
    // Without a tonal treatment the optional call gives undefined, which the comparison turns into
    // an unticked box.
    lis: () => traitementTonal?.etat().actif === true,
    regle: (on) => void traitementTonal?.regle(on),
  });
  titre(p, 'Couleurs des lumières');
  // Spreading hands over `lis` and `regle` detached from their object, so neither may use `this`.
  couleur(p, { id: 'paSky', texte: 'Ciel (ambiant)', ...teintes.sky });
  couleur(p, { id: 'paGround', texte: 'Couleur des ombres', ...teintes.ground });
  couleur(p, { id: 'paMoon', texte: 'Lune (lumière)', ...teintes.moon });
  titre(p, 'Nuit & lune');
  const nuit = etatNuit;
  nombre(p, ['paNight', '🌙 Nuit (0 → quasi noir)'], [0, 1, 0.02], nuit, 'NIGHT', applyNight);
  nombre(p, ['paMoonInt', '🌕 Clarté de la lune'], [0, 4, 0.05], nuit, 'moonTotal', applyNight);
  const force = '☁️ Force ambiante (Ciel/Ombres)';
  nombre(p, ['paHemi', force], [0, 2.5, 0.02], nuit, 'HEMI_BASE', applyNight);
  titre(p, '🎿 Neige damée (pistes)');
  const lissage = '🪞 Lissage (la lune y accroche)';
  // Each group pairs its own record with the call that makes a change visible: a row with the
  // wrong pair would store its number and show nothing.
  nombre(p, ['piLisse', lissage], [0, 1, 0.02], pistes, 'PISTE_LISSE', majPistes);
  nombre(p, ['piVel', '🚜 Force des sillons'], [0, 2, 0.05], pistes, 'PISTE_VELOURS', majPistes);
  const ecart = '📏 Écartement des sillons (m)';
  nombre(p, ['piTex', ecart], [1, 8, 0.25], pistes, 'PISTE_TEX_M', majPistes);
  titre(p, '🔆 Flaques des fenêtres');
  const f = fenetres;
  nombre(
    p,
    ['spLen', '📏 Portée devant le mur (m)'],
    [0.5, 16, 0.1],
    f,
    'SPILL_LEN',
    lumieresPerimees,
  );
  nombre(
    p,
    ['spWide', '↔️ Largeur (× la vitre)'],
    [0.5, 6, 0.05],
    f,
    'SPILL_WIDE',
    lumieresPerimees,
  );
  nombre(p, ['spOut', '📍 Recul du mur (m)'], [0, 4, 0.05], f, 'SPILL_OUT', lumieresPerimees);
  nombre(p, ['spOp', '💡 Intensité'], [0, 2, 0.01], f, 'SPILL_OP', lumieresPerimees);
  titre(p, 'Grading image (teinte globale)');
  nombre(p, ['paHue', 'Teinte'], [-60, 60, 1], teinte, 'hue', etalonne);
  nombre(p, ['paSat', 'Saturation'], [0.4, 1.8, 0.02], teinte, 'sat', etalonne);
  nombre(p, ['paWarm', 'Chaleur'], [0, 0.6, 0.02], teinte, 'warm', etalonne);
  enregistrees(p);
  boutonPanneau(256, '🎨', "Palette : couleurs d'ambiance, lune, nuit", 'Palette', p.boite);
}
