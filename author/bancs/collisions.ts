// What the sled runs into: whether the game finds it there, what a hit costs, and whether a tree that
// was hit stands as before.
import { type InstancedMesh, Matrix4, Vector3 } from 'three';
import { reglages as camera } from '../../camera/camera-suivi';
import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { etatLuge, lugeEcrite, PAS_S, VITESSE_MS } from '../../etat/etat-luge';
import { editObjects, type recObjet } from '../../etat/etat-objets';
import { chocForce, reglages, reponseChoc } from '../../ride/chocs/choc';
import { FREIN_ECART_M, hitObstacleAt } from '../../ride/chocs/collision';
import type { ObstacleRecord } from '../../ride/chocs/formes-chocs';
import { OBSTACLES, obGrid } from '../../ride/chocs/obstacles';
import { majSapinsSecoues, sapinSecoue } from '../../ride/chocs/sapins-secoues';
import { type Commandes, prend, rien } from '../prend';
import { parCle } from '../probes/world/lieux';
import { essaie, photo } from './essai';
import { mediane } from './mesures';

/** The mark that a report puts after a check. */
export const coche = (ok: boolean): string => (ok ? '✅' : '⛔');

type Famille = 'filet' | 'haie' | 'sapin' | 'pierre/bâti';

function famille({ filet, haie, tree }: ObstacleRecord): Famille {
  if (filet) return 'filet';
  if (haie) return 'haie';
  return tree ? 'sapin' : 'pierre/bâti';
}

/** At most about `n` of a list, from all over it. */
export function parmi<T>(liste: readonly T[], n: number): T[] {
  const pas = Math.max(1, Math.floor(liste.length / n));
  return liste.filter((_, i) => i % pas === 0);
}

const m = (metres: number): number => metres / worldMeters;
const pct = (part: number): string => `${Math.round(100 * part)} %`;

/** What a hit of a family costs. Only nets and the walls of the mountain turn the sled. */
function recu(f: Famille): string {
  const { FILET_GLISSE_MIN, SAPIN_FREIN, CHOC_FREIN } = reglages;
  const reste = { filet: FILET_GLISSE_MIN, sapin: SAPIN_FREIN }[f as string] ?? CHOC_FREIN;
  const face = ` · pris de FACE il reste ${pct(reste)} de la vitesse`;
  if (f === 'filet') return `${face} · punition : AUCUNE, SANS secousse de caméra`;
  const secoue = camera.ENABLE_HIT_SHAKE && f !== 'sapin';
  const punition =
    f === 'sapin' ? `vitesse ×${SAPIN_FREIN.toFixed(2)} une seule fois` : '½ vitesse';
  return (
    `${face} · AUCUNE déviation, aucun renvoi : il ne fait que FREINER (ressorti à ${FREIN_ECART_M.toFixed(2)} m)` +
    ` · punition : ${punition}${secoue ? ' + secousse de caméra' : ', SANS secousse de caméra'}`
  );
}

function recensement(familles: ReadonlyMap<Famille, ObstacleRecord[]>): string[] {
  const grille = obGrid ? `${obGrid.size} cases` : '⛔ PAS BÂTIE';
  return [
    `💥 ${OBSTACLES.length} obstacles · grille ${grille} · repoussement à CHAQUE image (dur)`,
    ...[...familles].map(([f, liste]) => {
      const rayon = mediane(liste.map((o) => o.rad ?? 0)).toFixed(2);
      const n = String(liste.length).padStart(6);
      return `   ${f.padEnd(12)} ${n} · rayon médian ${rayon} m${recu(f)}`;
    }),
  ];
}

/** Does the game's own question find them, at their middle and near their edge? */
function retrouves(familles: ReadonlyMap<Famille, ObstacleRecord[]>): string[] {
  return [...familles].map(([f, liste]) => {
    const essais = parmi(liste, 300);
    const n = essais.length;
    const centre = essais.filter(({ u, v }) => hitObstacleAt(u, v)).length;
    // A net holds along its line alone.
    const bord = essais.filter(({ u, v, rad, long = { x: 1, z: 0 } }) =>
      hitObstacleAt(u + m(0.8 * rad * long.x), v + m(0.8 * rad * long.z)),
    ).length;
    return (
      `   ${f.padEnd(12)} retrouvés par hitObstacleAt : ${centre}/${n} au centre ${coche(centre === n)}` +
      ` · ${bord}/${n} à 80 % du rayon ${coche(bord === n)}`
    );
  });
}

const distance = (a: recObjet, b: recObjet): number =>
  Math.hypot(a.u - b.u, a.v - b.v) * worldMeters;

/** Neighbours that a sled could pass between, and how far apart they stand. */
function trous(filets: readonly recObjet[]): { paires: number; larges: number[] } {
  const larges: number[] = [];
  let paires = 0;
  for (const a of filets) {
    const autres = filets.filter((b) => b !== a);
    if (autres.length === 0) break;
    const b = autres.reduce((x, y) => (distance(a, y) < distance(a, x) ? y : x));
    if (distance(a, b) > 6) continue;
    paires++;
    if (!hitObstacleAt((a.u + b.u) / 2, (a.v + b.v) / 2)) larges.push(distance(a, b));
  }
  return { paires, larges };
}

/** Nets that people have placed: held at their middle and across, one beside the other. */
function filetsPoses(): string[] {
  const filets = editObjects.filter(({ type }) => type === 'filet');
  if (filets.length === 0) return ['   filet POSÉ  aucun dans editObjects'];
  const avec = parmi(filets, 200).filter(({ box }) => box);
  const sans = filets.filter(({ box }) => !box).length;
  const centre = avec.filter(({ u, v }) => hitObstacleAt(u, v));
  const siens = avec.filter(({ u, v }) => hitObstacleAt(u, v)?.filet);
  const travers = avec.filter(({ u, v, rotY, box }) => {
    const d = m(0.8 * box!.hz);
    return hitObstacleAt(u + Math.sin(rotY) * d, v + Math.cos(rotY) * d);
  });
  // A dent finds its net by the place of its foot.
  const creux = siens.filter(({ u, v }) => {
    const o = hitObstacleAt(u, v)!;
    return filets.some(
      ({ root: { position: p } }) => Math.hypot(p.x - wX(o.u), p.z - wZ(o.v)) < 0.3,
    );
  });
  const n = avec.length;
  const autres = centre.length - siens.length;
  const juges = n - autres;
  const { paires, larges } = trous(filets);
  const hauts = filets.flatMap(({ h }) => (h === undefined ? [] : h)).sort((a, b) => a - b);
  return [
    `   filet POSÉ  ${filets.length} au total · retrouvés : ${centre.length}/${n} au centre ${coche(centre.length === n)}` +
      ` · ${travers.length}/${n} en travers ${coche(travers.length === n)}${sans ? ` · ⛔ ${sans} sans boîte` : ''}`,
    ...(hauts.length
      ? [
          `      on leur passe PAR-DESSUS au-dessus de ${mediane(hauts).toFixed(2)} m du sol` +
            ` (médiane · de ${hauts[0].toFixed(2)} à ${hauts.at(-1)!.toFixed(2)} m)`,
        ]
      : []),
    `      continuité : ${larges.length}/${paires} trous entre deux filets voisins ` +
      (larges.length
        ? `⛔ on passe entre les deux (ecart jusqu a ${Math.max(...larges).toFixed(2)} m)`
        : '✅ aucun passage'),
    `      régime : ${siens.length}/${juges} marqués filet ` +
      (siens.length === juges
        ? '✅ (on glisse contre, aucune punition)'
        : '⛔ traités comme un ROCHER (½ vitesse, secousse)') +
      ` · creux : ${creux.length}/${juges} ${creux.length === juges ? '✅' : '⛔ ils ne se déforment pas'}` +
      (autres ? ` · (${autres} ont un autre obstacle planté sur leur centre — normal)` : ''),
  ];
}

/** Heads toward a wall whose way out is +x, `deg` degrees off its line. */
function vise(deg: number): number {
  const a = (deg * Math.PI) / 180;
  const cap = Math.atan2(-Math.sin(a), Math.cos(a));
  Object.assign(lugeEcrite, { ryaw: cap, tyaw: cap, airborne: false, carveLean: 0 });
  return cap;
}

function loiDuChoc(nom: string, reste: number, rebond: number): string {
  const cases = [0, 30, 60, 85].map((deg) => {
    const cap = vise(deg);
    lugeEcrite.s = 1;
    reponseChoc(1, 0, reste, rebond, { u: 0.5, v: 0.5 });
    const { s, ryaw } = etatLuge;
    const sortie = (Math.asin(Math.min(1, Math.abs(Math.sin(ryaw)))) * 180) / Math.PI;
    const suite = ryaw === cap ? 'cap inchangé' : `sortie à ${Math.round(sortie)}°`;
    return `${deg}° → ${pct(s)} · ${suite}`;
  });
  return `      ${nom} : ${cases.join('  |  ')}`;
}

function dose(kmh: number): string {
  const cases = [5, 20, 45, 90].map((deg) => {
    vise(deg);
    lugeEcrite.s = kmh / 3.6 / VITESSE_MS;
    const f = chocForce({ u: etatLuge.rx - 0.001, v: etatLuge.rz });
    return `${deg}° → ${pct(f)} (vitesse ×${(1 - (1 - reglages.CHOC_FREIN) * f).toFixed(2)})`;
  });
  return `      à ${String(kmh).padStart(3)} km/h : ${cases.join('  |  ')}`;
}

/** What the sled can hit, whether the game finds all of it, and what a hit takes from its speed. */
function collision(): void {
  const familles = parCle(OBSTACLES, famille);
  const { FILET_GLISSE_MIN, OBSTACLE_SLIDE_MIN, OBSTACLE_REBOND } = reglages;
  const lignes = essaie(() => [
    ...recensement(familles),
    ...retrouves(familles),
    ...filetsPoses(),
    '   ── la loi du choc (mur en face, angle mesuré depuis LE MUR : 0° = on longe, 90° = plein renvoi)',
    loiDuChoc('falaise', OBSTACLE_SLIDE_MIN, OBSTACLE_REBOND),
    loiDuChoc('filet ', FILET_GLISSE_MIN, 0),
    '   ── la DOSE (angle depuis le mur : 0° = on longe · 90° = plein fouet) — ' +
      (reglages.ENABLE_IMPACT_DOSE ? 'ACTIVE' : '⛔ éteinte, tout vaut 1'),
    ...[30, 60, 100].map(dose),
  ]);
  console.log(lignes.join('\n'));
}

const _matrice = new Matrix4();

/** Hits one tree at 90 km/h and follows its top until it stands still again. */
function secoue(arbre: ObstacleRecord): string[] {
  const [mesh] = arbre.ims as InstancedMesh[];
  const h = arbre.h || 8;
  const cime = (): Vector3 => {
    mesh.getMatrixAt(arbre.idx!, _matrice);
    // The tree's own height, whatever its scale.
    const echelle = new Vector3().setFromMatrixColumn(_matrice, 1).length();
    return new Vector3(0, h / echelle, 0).applyMatrix4(_matrice);
  };
  const repos = cime();
  const remet = photo(mesh.instanceMatrix);
  let loin = 0;
  let calme = 0;
  sapinSecoue(arbre, 1, 0, 25 / VITESSE_MS);
  for (let n = 1; n <= 600; n++) {
    majSapinsSecoues(PAS_S);
    const d = cime().distanceTo(repos);
    loin = Math.max(loin, d);
    if (d > 0) calme = n * PAS_S;
  }
  const ecart = 1000 * cime().distanceTo(repos);
  // The card holds the tree as it stands again.
  if (ecart === 0) remet();
  return [
    `   sapin de ${h.toFixed(1)} m percuté à 90 km/h : la cime se déplace de ${loin.toFixed(2)} m` +
      `${loin > 0.35 ? ' ✅ visible' : ' ⛔ trop peu pour se voir'} · calmé en ${calme.toFixed(1)} s`,
    `   retour à la pose de repos : écart final ${ecart.toFixed(2)} mm ` +
      (ecart < 1 ? '✅' : '⛔ le sapin reste penché'),
  ];
}

/** Does a tree that was hit shake so that one sees it, and stand as before afterwards? */
function sapin(): void {
  const arbres = OBSTACLES.filter(({ tree }) => tree);
  const relies = arbres.filter(({ ims, idx }) => ims?.length && idx !== undefined);
  const seuls = arbres.length - relies.length;
  const temoin = relies[Math.floor(relies.length / 2)];
  const lignes = [
    `🌲 ${arbres.length} sapins · ${relies.length} reliés à leur instance dessinée ` +
      (seuls ? `⛔ ${seuls} sans lien = ils ne bougeront pas` : '✅'),
    ...(temoin ? secoue(temoin) : []),
  ];
  console.log(lignes.join('\n'));
}

export const commandes = {
  collision: prend(rien, collision),
  sapin: prend(rien, sapin),
} satisfies Commandes;
