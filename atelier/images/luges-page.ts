// Runs in the page of `luges.ts`: the sled from its front corner, on nothing.
import {
  Box3,
  DirectionalLight,
  HemisphereLight,
  PerspectiveCamera,
  Scene,
  Vector3,
  WebGLRenderer,
} from 'three';
import {
  addSledNeon,
  habilleMetalLuge,
  LONGUEUR_M,
  lugeAspectRaz,
  setNeonColor,
  setSledGlass,
  setSledNeon,
} from '../../ride/lugeur/luge-aspect';
import { parseGlb } from '../../ride/modeles/glb-parser';

/** With neon of this colour, or of glass. */
async function luge(glb: string, neon: number | null): Promise<string> {
  const octets = Uint8Array.from(atob(glb), (c) => c.charCodeAt(0));
  const objet = await parseGlb(octets.buffer);
  const boite = new Box3().setFromObject(objet);
  const taille = boite.getSize(new Vector3());
  // Brings the longer horizontal side to LONGUEUR_M whichever axis the model lies along: a model 4
  // units long gets the factor LONGUEUR_M / 4.
  objet.scale.setScalar(LONGUEUR_M / Math.max(taille.x, taille.z));
  lugeAspectRaz();
  habilleMetalLuge(objet);
  addSledNeon(objet);
  if (neon === null) setSledGlass(true, objet);
  else setNeonColor(neon);
  setSledNeon(neon !== null);

  const soleil = new DirectionalLight(0xffffff, 2);
  soleil.position.set(1, 3, 2);
  const scene = new Scene().add(objet, soleil, new HemisphereLight(0xffffff, 0x8890b0, 1.3));
  // The box was measured before the scaling, so its centre needs the same factor to fall on the
  // sled as drawn.
  const milieu = boite.getCenter(new Vector3()).multiplyScalar(objet.scale.x);
  const camera = new PerspectiveCamera(46, innerWidth / innerHeight, 0.05, 20);
  // The larger part of the offset goes along the sled's shorter side, so a model laid along x or
  // along z shows as much of its flank.
  const cote = taille.x >= taille.z ? new Vector3(0.8, 0.62, 1) : new Vector3(1, 0.62, 0.8);
  camera.position.copy(milieu).addScaledVector(cote.normalize(), 1.7);
  // The light on the snow needs less room than the sled's bow.
  camera.lookAt(milieu.setY(milieu.y - 0.12));

  const renderer = new WebGLRenderer({ alpha: true, antialias: true, preserveDrawingBuffer: true });
  renderer.setClearAlpha(0);
  renderer.setSize(innerWidth, innerHeight);
  renderer.render(scene, camera);
  const image = renderer.domElement.toDataURL('image/png');
  renderer.dispose();
  return image;
}

// The script is bundled into a function of its own, so `page.evaluate` can reach this one only
// through `window`.
Object.assign(window, { luge });
