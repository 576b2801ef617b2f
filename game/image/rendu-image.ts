// Last work of an image: shadows and lights, which must see where everything finally stands, then
// the one drawing.
import { etatJeu } from '../../etat/etat-jeu';
import { editObjects } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import type { SujetsContours } from '../../render/hors-jeu/contours-coques';
import { flaquesAllumees } from '../../render/lampes/eclairage';
import { lpxMaj } from '../../render/lampes/lumiere-passage';
import { ombreReverbereMaj, type PorteurOmbre } from '../../render/lampes/ombre-reverbere';
import { ombreCuiteMaj } from '../../render/lampes/ombre-reverbere-cuite';
import { opPasse } from '../../render/ombres/ombres-cadrage';
import { ombreLuneCede } from '../../render/ombres/ombres-lune';
import { ocuMaj } from '../../render/ombres-cuites/ombres-carte';
import { otMaj } from '../../render/ombres-cuites/ombres-tuiles';
import { contoursColoresMaj } from '../../render/scene/contours-colores';
import { etatLugeur } from '../../ride/lugeur/lugeur';
import { trieDecor } from '../../world/decor/decor-regroupe';
import { casteursFixes } from '../../world/mobilier/lumieres-posees';
import { joue, type Ligne } from './liste';

const porteur: PorteurOmbre = {
  actif: false,
  rider: etatVue.rider,
  os: { bassin: null, tete: null },
  luge: null,
};

function ombreReverbere(): void {
  const { riderBones: os, riderLuge } = etatLugeur;
  porteur.actif = !!os && etatVue.rider.visible;
  porteur.os.bassin = os?.get('Pelvis')?.os ?? null;
  porteur.os.tete = os?.get('Head')?.os ?? null;
  porteur.luge = riderLuge;
  ombreReverbereMaj(porteur);
}

const sujets: SujetsContours = { luge: null, decor: editObjects };

function contours(): void {
  sujets.luge = etatLugeur.riderLuge;
  contoursColoresMaj(sujets);
}

const ENTRETIEN: Ligne[] = [
  { nom: 'rendu:decor', fait: () => trieDecor(innerHeight) },
  { nom: 'rendu:ombres-proches', fait: opPasse },
  { nom: 'rendu:ombres-lune', fait: ombreLuneCede },
  { nom: 'rendu:lumiere-passage', fait: lpxMaj },
  { nom: 'rendu:contours', fait: contours },
  { nom: 'rendu:ombre-reverbere', fait: ombreReverbere },
];

function ombresLampes(): void {
  const { renderer } = etatVue;
  if (renderer) ombreCuiteMaj(renderer, casteursFixes, flaquesAllumees());
}

/** Behind the title too: what waits there costs the first second of a ride. */
const TOUJOURS: Ligne[] = [
  { nom: 'rendu:ombres-lampes', fait: ombresLampes },
  { nom: 'rendu:ombres-cuites', fait: otMaj },
  { nom: 'rendu:ombres-carte', fait: ocuMaj },
];

let titre: HTMLElement | null = null;

/** The title hides the whole scene: a weak machine needs its strength for the title itself. */
function cacheParLeTitre(): boolean {
  titre ??= document.getElementById('title');
  return !etatJeu.playing && !!titre && titre.style.display !== 'none';
}

export function renderScene(dt: number): void {
  joue(TOUJOURS, dt);
  const cache = cacheParLeTitre();
  // A canvas in the page makes every image of the title wait for all that the card was given to do.
  const toile = etatVue.renderer?.domElement;
  if (toile && toile.hidden !== cache) toile.hidden = cache;
  if (cache) return;
  joue(ENTRETIEN, dt);
  etatVue.renderer?.render(etatVue.scene, etatVue.camera);
}
