// The 3D object of each type of placed object, before it is scaled, turned and set on the snow.
import { Group, type Object3D } from 'three';
import { edCustomTmpl } from '../../etat/etat-objets';
import { materiauxDe, pourChaqueMesh } from '../../ride/modeles/models';
import { genre } from '../../terrain/objets/genres';
import { estHabitation } from '../../terrain/objets/plats';
import { EDIT_DEFAULT_SCALE, HAIE_VARIANTS } from '../../terrain/objets/pose-decor';
import {
  estModeleCarriereRocheux,
  styliseCarriereRocheuse,
} from '../../terrain/rochers/barres-rocheuses';
import { estRocheRelief } from '../../terrain/rochers/relief-naturel';
import { buildRockCluster } from '../decor/builders';
import { sapinGabarit } from '../decor/decor-gabarits';
import { sapinVariantePosee } from '../decor/sapins-variantes';
import { construireFilet } from '../mobilier/filet';
import {
  estLampadaire,
  habilleLampadaire,
  LAMPADAIRE_ECHELLE,
  LAMPADAIRE_FILE,
} from '../mobilier/lampadaire';
import { ecorceDeNuit, matierePierre } from '../neige/matieres-decor';
import { applyFrostRim, applySnowCaps } from '../neige/neige-coiffes';
import { eclaireDameuse } from '../vie/dameuse';
import { cloudify } from './nuage-pose';

/** Height in metres of built-in types at scale 1; of the street lamp, the factor of its model. */
export const EDIT_DEFAULT_H: Readonly<Record<string, number>> = {
  tree: 5.5,
  rock: 2.2,
  streetlamp2: LAMPADAIRE_ECHELLE,
};

/** Steeper roofs hold no snow. */
const TOIT_SEUIL = 0.34;

/** A placed boulder always has the same shape. */
const ROCHER_POSE = ['RockStylized03'];

/** Scale of a new object that a hand places. */
export function edDefaultScale(type: string): number {
  return EDIT_DEFAULT_SCALE[type] ?? 1;
}

/** Files that objects of a type are copied from, under `assets/models/custom/`. */
export function fichiersDuType(type: string): readonly string[] {
  // "A hedge" is no file: any hedge will do.
  if (/haie-neige|Haie\.glb/i.test(type)) return HAIE_VARIANTS;
  if (type === 'streetlamp2') return [LAMPADAIRE_FILE];
  return type.startsWith('glb:') ? [type.slice(4)] : [];
}

/**
 * A new object of a type; null when no rule names it or its model isn't there. Its place decides whether
 * a tree is a fir or a beech.
 */
export function edMakeRaw(type: string, u: number, v: number): Object3D | null {
  if (type === 'tree') return sapinGabarit(sapinVariantePosee(u, v));
  if (type === 'rock') return buildRockCluster(ROCHER_POSE);
  if (type === 'filet') return construireFilet();
  if (type === 'villagelight') return marqueLumiereVillage();
  return copieCustom(type);
}

/** A mere mark: the light itself belongs to the far decor. */
function marqueLumiereVillage(): Object3D {
  const marque = new Group();
  marque.userData.villagelight = true;
  return marque;
}

function copieCustom(type: string): Object3D | null {
  const fichiers = fichiersDuType(type);
  const gabarit = edCustomTmpl.get(fichiers[Math.floor(Math.random() * fichiers.length)]);
  if (!gabarit) return null;
  const copie = gabarit.clone(true);
  // Seating writes the group's transform; the copy inside keeps the model's own.
  const groupe = new Group().add(copie);
  pourChaqueMesh(copie, (mesh) => {
    mesh.castShadow = true;
  });
  if (genre(type).dameuse) {
    eclaireDameuse(copie);
    groupe.userData.ombreDecidee = true;
  }
  if (type === 'streetlamp2') copie.scale.setScalar(LAMPADAIRE_ECHELLE);
  if (genre(type).nuage) cloudify(groupe);
  else if (estLampadaire(type)) {
    habilleLampadaire(copie);
    groupe.userData.ombreDecidee = true;
  } else habille(groupe, copie, type);
  return groupe;
}

/** Stone and snow by name. Copies share their materials, dressed once. */
function habille(groupe: Group, copie: Object3D, type: string): void {
  const releve = estRocheRelief(type);
  if (releve || estModeleCarriereRocheux(type)) {
    styliseCarriereRocheuse(copie);
    pourChaqueMesh(copie, (mesh) => {
      for (const mat of materiauxDe(mesh)) {
        if (/Pierre_(taillee|sombre|relief)/.test(mat.name)) matierePierre(mat);
      }
    });
  }
  if (/DeadTree/.test(type)) {
    pourChaqueMesh(copie, (mesh) => materiauxDe(mesh).forEach(ecorceDeNuit));
  }
  if (estHabitation(type)) {
    applyFrostRim(groupe, 0.5);
    applySnowCaps(groupe, 0.72, TOIT_SEUIL);
  } else if (!releve) {
    applyFrostRim(groupe);
    // Sleds sweep the rails.
    applySnowCaps(groupe, genre(type).rail ? 0 : undefined);
  }
}
