// Makes one record a live object, or removes it. Every placed object passes here, so a feature
// that must know about a kind of object is told here and nowhere else.

import { editObjects, type objetPose, type recObjet } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { makeCloudShadow, nuageParti } from '../../render/ciel/nuages';
import { lumieresPerimees } from '../../render/lampes/eclairage';
import { genre } from '../../terrain/objets/genres';
import { montreRacine } from '../decor/decor-regroupe';
import { sapinNote, sapinOublie } from '../decor/sapins-registre';
import { MANCHES, mancheAttache, mancheRetiree } from '../mobilier/manche-a-air';
import { decorEffects } from '../neige/matieres-decor';
import { buildCampfire } from '../vie/feu-de-camp';
import { luciolesParties, spawnLuciolesRec } from '../vie/lucioles';
import { personnageParti, spawnMavineRec } from '../vie/personnages';
import { edPlaceRec } from './assise-objets';
import { edMigreTypes } from './fichier-montagne';
import { edMakeRaw } from './objets-types';

/** Types that build themselves and join the placed objects on their own. */
const AUTONOMES: Record<string, (u: number, v: number, echelle: number, cap: number) => unknown> = {
  campfire: buildCampfire,
  mavine: (...place) => spawnMavineRec(...place),
  rudo: (...place) => spawnMavineRec(...place, 'rudo', './assets/models/custom/Rudo.glb'),
  lucioles: spawnLuciolesRec,
};

function creeRec(objet: objetPose): recObjet | null {
  const { t: type, u, v, s, r = 0, k = 0, p = 0, l = 0, secteur } = objet;
  const root = edMakeRaw(type, u, v);
  return root && { root, type, u, v, scale: s || 1, rotY: r, sink: k, tilt: p, roll: l, secteur };
}

function enregistreManche({ root }: recObjet): void {
  const manche = mancheAttache(root);
  if (manche) MANCHES.push(manche);
  else console.warn('[manche à air] pièces manche-mat / manche-chaussette introuvables');
}

/**
 * Stands one stored object on the mountain. Null when its type or its model is missing, and for
 * types that stand on their own, such as the campfire.
 */
export function spawnEditorObject(objet: objetPose): recObjet | null {
  const { u, v, s = 1, r = 0 } = objet;
  const autonome = AUTONOMES[objet.t];
  if (autonome) {
    autonome(u, v, s, r);
    return null;
  }
  // Not every record comes from a file that was brought up to date.
  const rec = creeRec(edMigreTypes([objet])[0]);
  if (!rec) return null;
  const { type, root } = rec;
  if (type === 'rock') decorEffects(root, false);
  edPlaceRec(rec);
  if (genre(type).manche) enregistreManche(rec);
  if (genre(type).nuage) makeCloudShadow(root);
  etatVue.scene.add(root);
  editObjects.push(rec);
  if (type === 'tree')
    sapinNote(root, 'sapin', 'posé à la main', undefined, (on) => montreRacine(root, on));
  lumieresPerimees();
  return rec;
}

/** Takes one object off the mountain; unknown records are ignored. */
export function edDeleteRec(rec: recObjet): void {
  const i = editObjects.indexOf(rec);
  if (i < 0) return;
  editObjects.splice(i, 1);
  rec.root.removeFromParent();
  personnageParti(rec);
  luciolesParties(rec.root);
  nuageParti(rec.root);
  mancheRetiree(rec.root);
  sapinOublie(rec.root);
  lumieresPerimees();
}
