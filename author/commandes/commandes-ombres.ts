// Quick answers about what the renderer draws, and why.
import { BackSide, type Color, DoubleSide, type Material, type Mesh, REVISION } from 'three';
import { arrondi } from '../../commun/calcul';
import { etatJeu } from '../../etat/etat-jeu';
import { editObjects } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import {
  AMB_GROUND,
  etatNuit,
  hemiLight,
  REBOND_NEIGE_COL,
  rebondNeigeApplique,
} from '../../render/ciel/lumiere-nuit';
import { ocuEmpRaison, ocuEmpreinte } from '../../render/hors-jeu/ombre-empreinte-jeu';
import { casteursMontre } from '../../render/ombres/ombres-casteurs';
import { cielObjetsCharge } from '../../render/ombres-cuites/ciel-objets';
import { OT_VOISINS, otEtat, otU } from '../../render/ombres-cuites/ombres-tuiles';
import { materiauxDe, pourChaqueMesh } from '../../ride/modeles/models';
import { pierresReleve } from '../../world/decor/decor-gabarits';
import { mediane } from '../bancs/mesures';
import { type Commandes, nombre, prend, rien, tout } from '../prend';
import { pasPret } from '../prises/cuisson-ombres';

/** Shows the simple forms that throw the shadows of trees and stones, or hides them again. */
export function casteurs(on = true): string {
  if (!casteursMontre(on !== false)) {
    return 'aucun porteur : sapins et pierres portent leur ombre eux-mêmes — __M.ombreQui() les nomme';
  }
  return on === false
    ? 'remis normal'
    : "porteurs d'ombre en ROSE (sapins) / CYAN (pierres) — ombres gardées";
}

/** Why no baked shadows are drawn now; null when they are. */
function sansTuiles(): string | null {
  if (otU.part.value.y > 0) return null;
  if (etatJeu.ENABLE_MODE_JOUR) return 'il fait jour';
  return otEtat.raison === 'ok' ? 'les tuiles arrivent' : otEtat.raison;
}

/** Can the mountain be baked, from which files, and are baked shadows drawn? */
async function ombresCuissonEtat() {
  const [refus, empreinte, ciel] = await Promise.all([
    pasPret(),
    ocuEmpreinte(true),
    cielObjetsCharge(),
  ]);
  const raison = sansTuiles();
  return {
    ...{ pret: etatJeu.ready && !refus, empreinte, raison: ocuEmpRaison ?? refus ?? raison },
    ...{ tuiles: !raison, canaux: otEtat.canaux, voisins: OT_VOISINS },
    ...{ objets: otEtat.objets, objetsCiel: ciel.size },
  };
}

/** A colour; one that is brighter than white says how many times. */
function hexa(c: Color): string {
  const eclat = Math.max(1, ...c.toArray());
  const texte = `#${c
    .clone()
    .multiplyScalar(1 / eclat)
    .getHexString()}`;
  return eclat > 1 ? `${texte} × ${arrondi(eclat, 1)}` : texte;
}

/** Share of the light that snow throws back into the shade, 0 to 1. */
function rebond(k?: number) {
  if (k != null) {
    const tient = rebondNeigeApplique(k);
    return { k: tient.k, sol: hexa(hemiLight.groundColor) };
  }
  return {
    on: etatNuit.REBOND_NEIGE_K > 0,
    k: etatNuit.REBOND_NEIGE_K,
    sol: hexa(hemiLight.groundColor),
    neige: hexa(REBOND_NEIGE_COL),
    origine: hexa(AMB_GROUND),
  };
}

/** What the last picture cost. */
function info() {
  const { render, memory } = etatVue.renderer!.info;
  return { three: REVISION, calls: render.calls, tris: render.triangles, geos: memory.geometries };
}

/** How high the boulders of each model stand in the middle, and how high the one left out would. */
function pierres() {
  const { hauteurs, parts } = pierresReleve();
  if (!hauteurs.length) return { gabarits_gardes_m: null, gabarit_jete_m: null };
  const debout = parts.map((part) => arrondi(part * mediane(hauteurs)));
  return {
    ...{ variantes: parts.length - 1, pierres: hauteurs.length },
    ...{ gabarits_gardes_m: debout.slice(0, -1), gabarit_jete_m: debout.at(-1) },
    de_a_m: [Math.min(...hauteurs), Math.max(...hauteurs)].map((m) => arrondi(m)),
  };
}

/** A line for each race flag, made of what `dit` tells of its parts. */
function drapeaux(dit: (mesh: Mesh, mat: Material) => string | false): string[][] {
  return editObjects
    .filter(({ type }) => /drapeau-plume/i.test(type))
    .map(({ root }) => {
      const dits: string[] = [];
      pourChaqueMesh(root, (mesh) => {
        const texte = dit(mesh, materiauxDe(mesh)[0]);
        if (texte) dits.push(texte);
      });
      return dits;
    });
}

const face = ({ side }: Material): string =>
  side === DoubleSide ? 'DOUBLE' : side === BackSide ? 'BACK' : 'FRONT';

/** Which sides of the flags' cloths are drawn. */
const drapSide = (): string[] =>
  drapeaux(
    (_, mat) => /toile/i.test(mat.name) && `toile ${face(mat)} · ${mat.type} · mat#${mat.id}`,
  ).map((dits, i) => `${i} → ${dits.join(' / ') || 'pas de toile'}`);

/** Which parts of the flags show; those drawn in a lot are hidden themselves. */
const drapDetail = (): string[] =>
  drapeaux(
    (mesh, mat) =>
      `${mat.name || '?'}:${mesh.visible ? 'vu' : 'MASQUÉ'}${mesh.frustumCulled ? '' : '/nofrust'}`,
  ).map((dits, i) => `${i} ${dits.join(' · ')}`);

export const commandes = {
  casteurs: prend(tout, casteurs),
  ombresCuissonEtat: prend(rien, ombresCuissonEtat),
  rebond: prend(nombre(), rebond),
  info: prend(rien, info),
  pierres: prend(rien, pierres),
  drapSide: prend(rien, drapSide),
  drapDetail: prend(rien, drapDetail),
} satisfies Commandes;
