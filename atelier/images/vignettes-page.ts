// Runs in the page of `vignettes.ts`: one character, head and shoulders, by the fire.
import {
  DirectionalLight,
  HemisphereLight,
  NeutralToneMapping,
  PerspectiveCamera,
  Scene,
  Vector3,
  WebGLRenderer,
} from 'three';
import { parseRiggedGlb, styleRiderMaterials } from '../../ride/modeles/models-lugeur';
import { asseoit } from '../../world/vie/personnages';

/**
 * Decodes the base64 GLB, seats the figure and returns one frame as a PNG data URL; `tour` is in
 * radians, so 0.42 turns it about 24 degrees.
 */
async function portrait(glb: string, tour: number): Promise<string> {
  const octets = Uint8Array.from(atob(glb), (c) => c.charCodeAt(0));
  const { root, bones } = await parseRiggedGlb(octets.buffer);
  // Comes before seating: a reset afterwards would undo any bone rotation set there.
  for (const { os, restQuat } of bones.values()) os.quaternion.copy(restQuat);
  asseoit(bones);
  styleRiderMaterials(root, false);
  root.rotation.y = tour;
  const scene = new Scene();
  // Firelight from one side, the moon behind the other shoulder.
  const feu = new DirectionalLight(0xffc48a, 3.4);
  feu.position.set(2.4, 0.6, 2.6);
  const lune = new DirectionalLight(0x9fb4ff, 3.2);
  lune.position.set(-2.5, 2.2, -1.4);
  scene.add(root, feu, lune, new HemisphereLight(0xaab8ff, 0x6a5a8c, 2.1));
  root.updateMatrixWorld(true);
  // Read once the figure is turned and seated, because the camera is placed from it.
  const tete = bones.get('Head')!.os.getWorldPosition(new Vector3());

  const renderer = new WebGLRenderer({ alpha: true, antialias: true, preserveDrawingBuffer: true });
  // The empty background stays transparent, so the night sky can be laid behind the figure later.
  renderer.setClearAlpha(0);
  renderer.toneMapping = NeutralToneMapping;
  renderer.toneMappingExposure = 0.82;
  renderer.setSize(innerWidth, innerHeight);
  // Aspect 1 suits the square page; 16 degrees from 0.78 away cover about 0.22 units of height.
  const camera = new PerspectiveCamera(16, 1, 0.05, 10);
  camera.position.set(0, tete.y + 0.05, tete.z + 0.78);
  camera.lookAt(0, tete.y + 0.042, tete.z);
  renderer.render(scene, camera);
  const image = renderer.domElement.toDataURL('image/png');
  renderer.dispose();
  return image;
}

// Module functions aren't global, and the caller looks this one up on `window`.
Object.assign(window, { portrait });
