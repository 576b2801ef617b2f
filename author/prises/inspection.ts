// Names what lies under the mouse (T), opens the game in front of a chosen thing (`?vue=lampe`), and
// makes the drawn ice plates those of every game.
import type { BatchedMesh, Intersection, Material, Mesh, Object3D } from 'three';
import { enCarte, wX, wZ } from '../../commun/coordonnees';
import { crMsg } from '../../commun/message';
import { snowfall } from '../../effects/particules/chute-neige';
import { etatDescente } from '../../etat/etat-descente';
import { etatJeu } from '../../etat/etat-jeu';
import { editObjects } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { milkyway, stars } from '../../render/ciel/ciel-nuit';
import { voute } from '../../render/ciel/voute-nuit';
import { hDessine } from '../../terrain/dessin/sol-dessine';
import { iceData } from '../../terrain/neige/glace-ici';
import { racineEnLot } from '../../world/decor/decor-regroupe';
import { etatLibre } from '../camera-libre';
import { edRayTo } from '../editeur/visee';
import { envoie } from '../envoi';
import { type Commandes, prend, rien } from '../prend';
import type { Dessinable } from '../probes/render/parcours';
import { nomCourt, piecesDe } from '../probes/world/lieux';

const souris = { x: 0, y: 0 };

export function sourisSuivie(): void {
  const note = ({ clientX, clientY }: MouseEvent): void => {
    souris.x = clientX;
    souris.y = clientY;
  };
  addEventListener('pointermove', note, { passive: true });
}

function* lignee(o: Object3D | null): Generator<Object3D> {
  for (; o && o !== etatVue.scene; o = o.parent) yield o;
}

/** What an author placed bears the name by which he placed it. */
function nomDe(o: Object3D): string {
  const connus = new Map<Object3D | null, string>([
    [etatVue.terrainMesh, 'LE TERRAIN'],
    [etatVue.rider, 'LE LUGEUR'],
  ]);
  const parents = [...lignee(o)];
  const connu = parents.find((p) => connus.has(p));
  if (connu) return connus.get(connu)!;
  const pose = editObjects.find(({ root }) => parents.includes(root));
  return (
    (pose && nomCourt(pose.type)) ||
    o.name ||
    parents
      .slice(0, 3)
      .map((p) => p.name || p.type)
      .join(' ← ')
  );
}

/** One of the objects that a lot draws together. */
function dansLot(o: Object3D, id: number): [nom: string, sommets: number] {
  const lot = o as BatchedMesh;
  const { vertexCount } = lot.getGeometryRangeAt(lot.getGeometryIdAt(id))!;
  return [nomDe(racineEnLot(lot, id) ?? lot), vertexCount];
}

function decrit({ object: o, distance, point, batchId }: Intersection): string {
  const { geometry, material } = o as Partial<Mesh>;
  const mat: Material | undefined = [material].flat()[0];
  const [nom, sommets] =
    batchId === undefined
      ? [nomDe(o), geometry?.getAttribute('position')?.count ?? 0]
      : dansLot(o, batchId);
  return [
    `${Math.round(distance)} m`,
    nom,
    `${sommets} sommets`,
    `y=${point.y.toFixed(1)}`,
    mat?.name || mat?.type || '?',
    `transp=${mat?.transparent ?? '?'} op=${mat?.opacity ?? '?'} dW=${mat?.depthWrite ?? '?'} ro=${o.renderOrder}`,
  ].join(' · ');
}

/** Sky, and the flakes and stars that lie before and behind everything. */
const estFond = (o: Object3D): boolean =>
  [voute, stars, milkyway, snowfall].includes(o as never) || o.name === 'neige-proche';

/** Up to four things under the mouse, the nearest first, with what decides how they are drawn. */
export function sousLaSouris(): string[] | 'rien' {
  const vus = new Set<string>();
  const touches = edRayTo(souris.x, souris.y)
    .intersectObject(etatVue.scene, true)
    // A hidden group hides its children, which the ray doesn't know.
    .filter(({ object }) => !estFond(object) && [...lignee(object)].every((o) => o.visible))
    // It goes in and out again.
    .filter(({ object, batchId, instanceId }) => {
      const cle = `${object.id} ${batchId ?? instanceId}`;
      return !vus.has(cle) && vus.add(cle);
    });
  if (!touches.length) {
    crMsg('🔎 Rien sous la souris (le ciel)', 3000);
    return 'rien';
  }
  const lignes = touches.slice(0, 4).map(decrit);
  const dit = ['🔎 sous la souris, du plus proche au plus loin :', ...lignes].join('\n   ');
  console.log(dit);
  crMsg(dit, 9000);
  return lignes;
}

/** Names of all that is in the scene, for searches that found nothing. */
export function nomsScene(): string[] {
  const noms = new Set<string>();
  etatVue.scene.traverse(({ name }) => name && noms.add(name));
  return [...noms].sort();
}

interface Vue {
  x: number;
  y: number;
  z: number;
  recul: number;
  haut: number;
}

const auSol = (u: number, v: number) => ({ x: wX(u), y: hDessine(u, v), z: wZ(v) });

/** What `?vue=` names, and from how far it is looked at. */
function cibleVue(texte: string): Vue | undefined {
  if (texte === 'lampe') {
    const lampe = editObjects.find(({ type }) => type === 'streetlamp2');
    return lampe && { ...auSol(lampe.u, lampe.v), recul: 16, haut: 7 };
  }
  if (texte === 'balise') {
    // A station lies on the axis of its piste: what it is known by stands at the edges.
    const lot = etatVue.scene.getObjectByName('balises');
    const [balise] = lot ? piecesDe(lot as Dessinable) : [];
    return balise && { ...balise.milieu, recul: 12, haut: 3 };
  }
  if (texte === 'porte') {
    const [x, z] = etatDescente.COURSES[0]?.depart.map((m) => enCarte(m)) ?? [];
    return x === undefined ? undefined : { ...auSol(x, z), recul: 46, haut: 16 };
  }
  const [u, v, haut, recul] = texte.split(',').map(Number);
  if (!Number.isFinite(u) || !Number.isFinite(v)) return undefined;
  return {
    ...auSol(u, v),
    haut: Number.isFinite(haut) ? haut : 7,
    recul: Number.isFinite(recul) ? recul : 16,
  };
}

/** Opens the game with the free camera in front of what the page's address names. */
export function vueAuteur(): void {
  const texte = new URLSearchParams(location.search).get('vue');
  if (texte === null) return;
  const vue = cibleVue(texte);
  if (!vue) {
    console.warn(`[vue] cible « ${texte} » introuvable`);
    return;
  }
  const { x, y, z, recul, haut } = vue;
  document.getElementById('title')!.style.display = 'none';
  etatLibre.fcPos.set(x, y + haut, z + recul);
  etatLibre.fcYaw = Math.PI;
  etatLibre.fcPitch = -Math.atan2(haut, recul);
  etatJeu.freeCam = true;
  console.log(`[vue] ${texte} → caméra à ${recul} m et ${haut} m de haut`);
}

/** Writes the ice plates of this game into the file that all games read. */
export async function figerGlace(): Promise<boolean> {
  if (!iceData.length) {
    console.warn("[glace] aucune plaque en mémoire — le semis n'a pas encore tourné");
    return false;
  }
  const plaques = iceData.map(({ u, v, rad }) => ({ u, v, rad }));
  try {
    const r = await envoie('glace-save', plaques);
    if (!r.ok) console.warn("[glace] échec de l'enregistrement", r);
    else {
      console.log(
        `[glace] ✅ ${plaques.length} plaques écrites dans glace.json. ⚠️ Le tirage au sort ne repassera plus tant que le fichier n'est pas vidé.`,
      );
    }
    return r.ok === true;
  } catch {
    console.warn('[glace] serveur local injoignable : npm run dev');
    return false;
  }
}

export const commandes = {
  sous: prend(rien, sousLaSouris),
} satisfies Commandes;
