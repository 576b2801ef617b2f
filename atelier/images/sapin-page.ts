// Runs in the page of `sapin.ts`: the fir from the side, foot and tip on the borders.
import { AgXToneMapping, Mesh, OrthographicCamera, Scene, Vector3, WebGLRenderer } from 'three';
import {
  applyNight,
  etatNuit,
  hemiLight,
  moonDir,
  moonLight,
  rebondNeigeApplique,
} from '../../render/ciel/lumiere-nuit';
import { loadNatureModel, NATURE_MODEL_URLS, SIDE_TREE_KEYS } from '../../ride/modeles/models';
import { decorEffects, sapinMatiere } from '../../world/neige/matieres-decor';

/** Woods are seen from all sides: this one shows a lit edge and much shade. */
const COTE_LUNE = (115 * Math.PI) / 180;

async function photographie(): Promise<string> {
  const [cle] = SIDE_TREE_KEYS;
  const sapin = await loadNatureModel(cle, NATURE_MODEL_URLS[cle]);
  if (!sapin) throw new Error('Pas de sapin');
  decorEffects(sapin, true);
  sapin.traverse((o) => {
    if (o instanceof Mesh) o.material = sapinMatiere(o.material);
  });
  const scene = new Scene();
  scene.add(sapin, hemiLight, moonLight, moonLight.target);
  rebondNeigeApplique();
  applyNight();
  // Only the direction from the light to its target counts for a directional light, so the
  // distance of 50 does not change the shading.
  moonLight.position.copy(moonDir).multiplyScalar(50);

  const renderer = new WebGLRenderer({ alpha: true, antialias: true, preserveDrawingBuffer: true });
  renderer.setClearAlpha(0);
  renderer.toneMapping = AgXToneMapping;
  renderer.toneMappingExposure = etatNuit.expoUI;
  renderer.setSize(innerWidth, innerHeight);
  const haut = sapin.userData.normalizedHeight as number;
  // The frame is as wide as it is high, to suit a square page, and starts at 0: with a level
  // camera at y = 0, the foot lies on the lower border.
  const camera = new OrthographicCamera(-haut / 2, haut / 2, haut, 0, 0.1, 40);
  // Height is dropped so that the turn about the vertical axis keeps the camera level.
  const vers = new Vector3(moonDir.x, 0, moonDir.z).normalize();
  // At 115 degrees from the moon the camera is just past side-on. Its distance of 20 lies midway
  // in the 0.1 to 40 depth range.
  camera.position.copy(vers.applyAxisAngle(new Vector3(0, 1, 0), COTE_LUNE)).multiplyScalar(20);
  camera.lookAt(0, 0, 0);
  renderer.render(scene, camera);
  return renderer.domElement.toDataURL('image/png');
}

Object.assign(window, { photographie });
