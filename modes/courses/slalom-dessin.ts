// The gates of a slalom as drawn: two flags each, whose cloths point at each other. The gate that is
// due shines, with a glow around its flags that is seen from the gate before.
import { Color, SRGBColorSpace } from 'three';
import { clampv } from '../../commun/calcul';
import { etatVue } from '../../etat/etat-vue';
import { creeNuee, type Nuee } from '../../render/scene/nuee';
import { texturePeinte } from '../../render/scene/textures';
import {
  appliqueObjetsGeneres,
  type objetGenere,
} from '../../world/objets/objets-generes-editables';
import { CR_DRAPEAU_SINK, type Fanion, fanionsPeint, ROUGE } from './course-drapeaux';
import type { PorteSlalom } from './slalom-courses';

const BLEU = new Color(0x4f8fdd);
/** Gates still to come are darker than the one that is due. */
const FUTUR_ROUGE = new Color(0x913b3b);
const FUTUR_BLEU = new Color(0x355f91);
const REUSSIE = new Color(0x72a181);
const RATEE = new Color(0xd17b5c);

interface Piquet extends objetGenere {
  x: number;
  z: number;
  rotY: number;
  /** Index of its gate. */
  porte: number;
}

/** Where the flags of a race stand, with what people changed by hand. The gates count where they were. */
export function placementsPiquetsSlalom(portes: readonly PorteSlalom[], nom: string): Piquet[] {
  const piquets = portes.flatMap(({ x, z, dx, dz, largeur }, porte) =>
    [-1, 1].map((cote) => ({
      x: x - (dz * largeur * cote) / 2,
      z: z + (dx * largeur * cote) / 2,
      rotY: Math.atan2(dx * cote, dz * cote),
      porte,
      _genereSource: `${nom}:${porte}:${cote}`,
    })),
  );
  return appliqueObjetsGeneres('piquet-slalom', piquets);
}

export interface RenduSlalom {
  fanions: Fanion[];
  /** Colours the gates by how they went so far; the next one shines while a race runs. */
  montre(resultats: readonly boolean[], lumiere: boolean): void;
}

/** Flags of race `course`, to be planted with all others. */
export function construitSlalomCourse(
  course: number,
  portes: readonly PorteSlalom[],
  nom: string,
): RenduSlalom {
  const piquets = placementsPiquetsSlalom(portes, nom);
  const fanions = piquets.map(
    ({ x, z, rotY, echelle = 1, sink = 0 }): Fanion => ({
      course,
      x,
      y: 0,
      z,
      enfonce: CR_DRAPEAU_SINK + sink,
      rotY,
      echelle,
      couleur: ROUGE,
      luit: false,
      tourne: false,
    }),
  );
  const rendu: RenduSlalom = {
    fanions,
    montre(resultats, lumiere) {
      fanions.forEach((f, i) => {
        const { porte } = piquets[i];
        f.couleur = couleur(porte, resultats);
        f.luit = lumiere && porte === resultats.length;
      });
      lueurPose(fanions.filter((f) => f.luit));
      fanionsPeint();
    },
  };
  rendu.montre([], false);
  return rendu;
}

function couleur(porte: number, resultats: readonly boolean[]): Color {
  if (porte < resultats.length) return resultats[porte] ? REUSSIE : RATEE;
  const bleue = porte % 2 === 1;
  if (porte === resultats.length) return bleue ? BLEU : ROUGE;
  return bleue ? FUTUR_BLEU : FUTUR_ROUGE;
}

/** Flags that glow now. */
let allumes: Fanion[] = [];
let lueur: Nuee | null = null;

/** Once, before the warm-up. */
export function slalomLueurPrepare(): void {
  const image = texturePeinte(160, 96, (trait) => {
    trait.fillStyle = '#ffffff';
    for (const [flou, force] of [
      [13, 0.85],
      [0, 0.34],
    ]) {
      trait.filter = `blur(${flou}px)`;
      trait.globalAlpha = force;
      trait.beginPath();
      trait.moveTo(30, 18);
      trait.lineTo(132, 48);
      trait.lineTo(30, 78);
      trait.fill();
    }
  });
  image.colorSpace = SRGBColorSpace;
  lueur = creeNuee(2, image, { rang: 1 });
  lueur.objet.visible = false;
  etatVue.scene.add(lueur.objet);
}

function lueurPose(fanions: Fanion[]): void {
  allumes = fanions;
  if (!lueur) return;
  lueur.objet.visible = fanions.length > 0;
  fanions.forEach((f, i) => {
    lueur?.teinte(i, f.couleur);
  });
}

/** Once per image of a race: far away the glow stays large enough to be found, and near it fades. */
export function slalomLueurMaj(): void {
  if (!lueur || allumes.length === 0) return;
  const { position } = etatVue.camera;
  for (let i = 0; i < 2; i++) {
    const f = allumes[i];
    if (!f) {
      lueur.pose(i, 0, 0, 0, 0, 0);
      continue;
    }
    const x = f.x + 0.5 * Math.cos(f.rotY);
    const z = f.z - 0.5 * Math.sin(f.rotY);
    const y = f.y + 2.6 * f.echelle;
    const loin = Math.hypot(x - position.x, y - position.y, z - position.z);
    const taille = clampv(1.72, loin / 28, loin / 6);
    lueur.pose(i, x, y, z, 0.76, i ? -taille : taille, taille);
  }
  lueur.envoie();
}
