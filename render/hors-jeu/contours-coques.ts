// An outline is a shell: the same shape again, seen from its back and pushed outwards by a few pixels,
// so that it shows as a rim around the thing. It needs no pass over the picture.
import {
  BackSide,
  Color,
  type IUniform,
  type Material,
  Mesh,
  type Object3D,
  ShaderMaterial,
  Vector2,
} from 'three';
import { smooth } from '../../commun/calcul';
import { etatVue } from '../../etat/etat-vue';

/** What may be outlined, asked when it is needed. */
export interface SujetsContours {
  luge: Object3D | null;
  decor: readonly { type: string; root: Object3D }[];
}

/** Metres from the rider between which the outline of decor fades out. */
const DISTANCE_PLEINE = 44;
const DISTANCE_FIN = 72;
const DECOR_OBJETS = 4;
const MAILLAGES_PAR_OBJET = 2;
/** Images between two looks at what stands around. */
const INVENTAIRE = 30;
const DECOR = /rock|rocher|tronc|rail|muret|kicker|tremplin|banc|bench|table|haie|attention|tour/i;

const PRUNE = new Color(0x4b244f);
const SANS_COULEUR = new Color(0x9d789b);

/** Plum with a touch of the thing's own colour. Mixed as light, a pale one would leave no plum. */
export function couleurMatiere(matiere: Material | Material[]): Color {
  // Materials without a colour don't count; if none has one, SANS_COULEUR is taken.
  const couleurs = [matiere].flat().flatMap((m) => ('color' in m ? [m.color as Color] : []));
  const moyenne = new Color(0);
  for (const c of couleurs) moyenne.add(c);
  if (couleurs.length) moyenne.multiplyScalar(1 / couleurs.length);
  else moyenne.copy(SANS_COULEUR);
  // Mixed in sRGB, white lifts plum's red from 75 to 75 + 0.18 × 180 ≈ 107; mixed in linear light
  // it would reach about 134. PRUNE is cloned because the conversion rewrites a colour in place.
  const melange = PRUNE.clone().convertLinearToSRGB().lerp(moyenne.convertLinearToSRGB(), 0.18);
  return melange.convertSRGBToLinear();
}

interface Coque {
  mesh: Mesh<Mesh['geometry'], ShaderMaterial>;
  /** Root of the outlined object; null for the sled, which is never far. */
  decor: Object3D | null;
  /**
   * The source's material as last seen; suit recolours the shell when a different object takes its
   * place.
   */
  matiere: Material | Material[];
}

/**
 * A shell is a plain mesh that follows one matrix, so it can't follow bones or batches, and its
 * shader needs normals. The contourColore mark keeps shells from being outlined in turn.
 */
function estContournable(o: Object3D): o is Mesh {
  const { isMesh, geometry, userData } = o as Mesh;
  if (!isMesh || 'isSkinnedMesh' in o || 'isBatchedMesh' in o) return false;
  return !!geometry.attributes.normal && !userData.contourColore && !userData.kind;
}

function maillages(racine: Object3D): Mesh[] {
  const trouves: Mesh[] = [];
  racine.traverse((o) => {
    if (estContournable(o)) trouves.push(o);
  });
  return trouves;
}

/**
 * Keeps one shell for each outlined mesh, keyed by that mesh. maj renews the choice through
 * inventaire at one call in thirty, and at each call that draws outlines lets suit bring the
 * shells to their sources' place, strength and colour.
 */
export class ContoursColores {
  private readonly coques = new Map<Mesh, Coque>();
  /**
   * One object shared by the materials of the shells, so a single write in maj reaches them all.
   * It stays at least 1 × 1, since the shader divides by it.
   */
  private readonly taille: IUniform<Vector2> = { value: new Vector2(1, 1) };
  private appels = 0;

  maj(sujets: SujetsContours, epaisseur: number, intensite: number): void {
    if (epaisseur <= 0 || intensite <= 0) {
      for (const { mesh } of this.coques.values()) mesh.visible = false;
      // The shells are kept but hidden; the next call that shows them takes an inventory at once.
      this.appels = 0;
      return;
    }
    etatVue.renderer?.getDrawingBufferSize(this.taille.value).max(new Vector2(1, 1));
    if (this.appels++ % INVENTAIRE === 0) this.inventaire(sujets);
    // suit may retire the very entry it is given; a Map allows that while it is walked.
    for (const [source, coque] of this.coques) this.suit(source, coque, epaisseur, intensite);
  }

  etat() {
    const coques = [...this.coques.values()];
    const decor = coques.filter((c) => c.decor).length;
    return {
      coques_luge: coques.length - decor,
      coques_decor: decor,
      visibles: coques.filter((c) => c.mesh.visible).length,
    };
  }

  private inventaire({ luge, decor }: SujetsContours): void {
    const voulus = new Map<Mesh, Object3D | null>();
    for (const source of luge ? maillages(luge) : []) voulus.set(source, null);
    // filter returns a new array, so the sort leaves the caller's list in its order.
    const proches = decor
      .filter(({ type, root }) => DECOR.test(type) && distance(root) <= DISTANCE_FIN)
      .sort((a, b) => distance(a.root) - distance(b.root))
      .slice(0, DECOR_OBJETS);
    for (const { root } of proches) {
      const sommets = (m: Mesh): number => m.geometry.attributes.position.count;
      // The meshes with the most corners come first and two are kept, so decor has at most 4 × 2 =
      // 8 shells.
      const grands = maillages(root).sort((a, b) => sommets(b) - sommets(a));
      for (const source of grands.slice(0, MAILLAGES_PAR_OBJET)) voulus.set(source, root);
    }
    for (const source of this.coques.keys()) if (!voulus.has(source)) this.retire(source);
    for (const [source, racine] of voulus) {
      if (!this.coques.has(source)) this.ajoute(source, racine);
    }
  }

  private ajoute(source: Mesh, decor: Object3D | null): void {
    const mesh = new Mesh(source.geometry, this.matiere(source));
    mesh.name = `Contour colore — ${source.name}`;
    // suit writes the matrix directly; an automatic update would rebuild it from the shell's own
    // position, which stays at the origin.
    mesh.matrixAutoUpdate = false;
    mesh.frustumCulled = false;
    mesh.renderOrder = 26;
    mesh.userData.contourColore = mesh.userData.pasDeTri = true;
    etatVue.scene.add(mesh);
    this.coques.set(source, { mesh, decor, matiere: source.material });
  }

  private retire(source: Mesh): void {
    const { mesh } = this.coques.get(source)!;
    mesh.removeFromParent();
    // The shape belongs to the thing.
    mesh.material.dispose();
    this.coques.delete(source);
  }

  private suit(source: Mesh, coque: Coque, epaisseur: number, intensite: number): void {
    const { mesh, decor } = coque;
    // A thing taken out of the scene loses its shell at once, not at the next inventory.
    if (!dansLaScene(source)) {
      this.retire(source);
      return;
    }
    const part = decor ? 1 - smooth(DISTANCE_PLEINE, DISTANCE_FIN, distance(decor)) : 1;
    // Brings the source and its parents up to date first: if they moved in this image, the shell
    // would otherwise trail behind.
    source.updateWorldMatrix(true, false);
    mesh.matrix.copy(source.matrixWorld);
    // The scene asks each of its children whether it has moved.
    mesh.matrixWorldNeedsUpdate = true;
    mesh.visible = part > 0.002;
    const { uEpaisseur, uIntensite, uCouleur } = mesh.material.uniforms;
    uEpaisseur.value = epaisseur;
    uIntensite.value = intensite * part;
    if (coque.matiere === source.material) return;
    coque.matiere = source.material;
    uCouleur.value.copy(couleurMatiere(source.material));
  }

  /**
   * The push happens in clip space, which spans 2 across the picture: 3 pixels at a width of 1920
   * are 2 × 3 / 1920 = 0.003125. Multiplying by w cancels the later division, so the rim keeps its
   * width at a distance. A normal with no direction on the screen, such as one pointing straight
   * at the eye, falls back to upwards.
   */
  private matiere(source: Mesh): ShaderMaterial {
    return new ShaderMaterial({
      name: 'contour',
      uniforms: {
        uTaille: this.taille,
        uEpaisseur: { value: 0 },
        uIntensite: { value: 0 },
        uCouleur: { value: couleurMatiere(source.material) },
      },
      vertexShader: `
uniform vec2 uTaille;
uniform float uEpaisseur;
void main() {
  vec4 vue = modelViewMatrix * vec4(position, 1.0);
  vec4 ici = projectionMatrix * vue;
  vec4 dehors = projectionMatrix * (vue + vec4(normalize(normalMatrix * normal), 0.0));
  vec2 vers = dehors.xy / max(0.0001, dehors.w) - ici.xy / max(0.0001, ici.w);
  vers = length(vers) > 0.00001 ? normalize(vers) : vec2(0.0, 1.0);
  ici.xy += vers * (2.0 * uEpaisseur / uTaille) * ici.w;
  gl_Position = ici;
}`,
      fragmentShader: `
uniform vec3 uCouleur;
uniform float uIntensite;
void main() {
  gl_FragColor = vec4(uCouleur, uIntensite);
  #include <colorspace_fragment>
}`,
      transparent: true,
      depthWrite: false,
      side: BackSide,
      toneMapped: false,
    });
  }
}

/** On the ground, from the rider. */
function distance({ position }: Object3D): number {
  // Height doesn't count: decor far above or below the rider is as near as its x and z say.
  const { x, z } = etatVue.rider.position;
  return Math.hypot(position.x - x, position.z - z);
}

/**
 * Climbs to the topmost parent, so a thing whose group was taken out counts as gone too.
 */
function dansLaScene(o: Object3D): boolean {
  let racine = o;
  while (racine.parent) racine = racine.parent;
  return racine === etatVue.scene;
}
