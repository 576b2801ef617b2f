// Gold star over an obstacle that the rider has cleared. It is off: whoever credits a cleared
// obstacle calls `oeAllume`, which does nothing until the switch is on.

import { CanvasTexture, type Object3D, Sprite, SpriteMaterial, SRGBColorSpace } from 'three';
import { wX, wZ } from '../../commun/coordonnees';
import { muet } from '../../commun/muet';
import { etatVue } from '../../etat/etat-vue';
import { hU } from '../../terrain/hauteurs/elevation';

export const reglages = { ENABLE_OLLIE_EFFET: false };

const DUREE_S = 0.85;
const FONDU_S = 0.35;
const TAILLE_M = 2.4;
const CROISSANCE_M = 1.2;
/** Height of the star above the point that it marks. */
const DESSUS_M = 1.5;

/** Look of the star with `restant` seconds to live. */
function aspectEtoile(restant: number): { taille: number; opacite: number } {
  return {
    taille: TAILLE_M + CROISSANCE_M * (1 - restant / DUREE_S),
    opacite: Math.min(1, restant / FONDU_S),
  };
}

/** Four points between short rays, outlined so that it reads on bright snow. */
function dessineEtoile(): HTMLCanvasElement {
  const toile = document.createElement('canvas');
  toile.width = toile.height = 256;
  const g = toile.getContext('2d');
  if (!g) return toile;
  g.translate(128, 128);
  g.beginPath();
  for (let i = 0; i < 8; i++) {
    const a = (i * Math.PI) / 4 - Math.PI / 2;
    const r = i % 2 ? 21 : 89;
    g.lineTo(Math.cos(a) * r, Math.sin(a) * r);
  }
  g.closePath();
  g.lineJoin = 'round';
  g.lineWidth = 10;
  g.strokeStyle = '#714819';
  g.stroke();
  g.fillStyle = '#ffce64';
  g.fill();
  for (const [couleur, largeur] of [
    ['#714819', 8],
    ['#ffe3a0', 4],
  ] as const) {
    g.strokeStyle = couleur;
    g.lineWidth = largeur;
    g.beginPath();
    for (let i = 0; i < 4; i++) {
      const a = (i * Math.PI) / 2 + Math.PI / 4;
      g.moveTo(Math.cos(a) * 77, Math.sin(a) * 77);
      g.lineTo(Math.cos(a) * 111, Math.sin(a) * 111);
    }
    g.stroke();
  }
  return toile;
}

/** One star, lit again and again. */
export function creeEffetOllie(scene: Object3D) {
  const map = new CanvasTexture(dessineEtoile());
  map.colorSpace = SRGBColorSpace;
  const material = new SpriteMaterial({
    map,
    transparent: true,
    opacity: 0,
    depthWrite: false,
    fog: false,
    toneMapped: false,
  });
  const etoile = new Sprite(material);
  etoile.visible = false;
  etoile.renderOrder = 3;
  scene.add(etoile);
  let restant = 0;

  function montre(): void {
    const { taille, opacite } = aspectEtoile(restant);
    etoile.scale.set(taille, taille, 1);
    material.opacity = opacite;
    etoile.visible = restant > 0;
  }

  return {
    allume(x: number, y: number, z: number): void {
      etoile.position.set(x, y + DESSUS_M, z);
      restant = DUREE_S;
      montre();
    },
    /** `dt` in seconds, 0 in a pause. */
    maj(dt: number): void {
      if (restant <= 0) return;
      restant = Math.max(0, restant - dt);
      montre();
    },
    eteint(): void {
      restant = 0;
      montre();
    },
  };
}

let effet: ReturnType<typeof creeEffetOllie> | null = null;

/** Lights the star over the map point u, v, above an obstacle `haut` metres high. */
export function oeAllume(u: number, v: number, haut: number): void {
  if (!reglages.ENABLE_OLLIE_EFFET) return;
  try {
    effet ??= creeEffetOllie(etatVue.scene);
    effet.allume(wX(u), hU(u, v) + haut, wZ(v));
  } catch (e) {
    muet(e, 'ollie-effet');
  }
}

export function oeEteint(): void {
  effet?.eteint();
}

/** Once an image, with 0 in a pause. */
export function oeMaj(dt: number): void {
  if (reglages.ENABLE_OLLIE_EFFET) effet?.maj(dt);
  else oeEteint();
}
