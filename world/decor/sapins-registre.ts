// All that draws trees says so here, and one switch hides it. Whatever decides in each image what is
// visible reads the switch there, too; the rest, and what comes later, is hidden from here.

import type { Mesh, Object3D } from 'three';
import { etatVue } from '../../etat/etat-vue';
import { reglages as casteurs } from '../../render/ombres/ombres-casteurs';
import { materiauxDe } from '../../ride/modeles/models';

export const reglages = { ENABLE_SAPINS: true };

/** Trees; another piece of the same trees; what stands for them far away; their shade. */
export type RoleSapin = 'sapin' | 'part' | 'imposteur' | 'ombre';

export interface DessinSapins {
  role: RoleSapin;
  /** Who has planted them. */
  source: string;
  /** How many trees it can draw. */
  nombre: () => number;
  montre: (on: boolean) => void;
}

export const SAPINS = new Map<Object3D, DessinSapins>();

/** The woods of the ranges, where nobody rides. */
export const BOIS_DU_MASSIF = 'bois du massif';
const OUBLIE = 'semeur qui ne s’est pas inscrit';

/** What the switch has hidden. */
const caches = new Set<Object3D>();

function cache(objet: Object3D, { montre }: DessinSapins): void {
  if (!objet.visible) return;
  caches.add(objet);
  montre(false);
}

/** To be called by whoever makes something that draws trees. */
export function sapinNote(
  objet: Object3D,
  role: RoleSapin,
  source: string,
  nombre: () => number = () => 1,
  montre = (on: boolean): void => {
    objet.visible = on;
  },
): void {
  if (SAPINS.has(objet)) return;
  const dessin = { role, source, nombre, montre };
  SAPINS.set(objet, dessin);
  if (!reglages.ENABLE_SAPINS) cache(objet, dessin);
}

export function sapinOublie(objet: Object3D): void {
  SAPINS.delete(objet);
  caches.delete(objet);
}

/** Copies of trees, in their form and their dress, that nobody has noted. */
export function sapinsHorsRegistre(): Mesh[] {
  const connus = [...SAPINS.keys()].filter((o): o is Mesh => 'geometry' in o);
  const formes = new Set(connus.map(({ geometry }) => geometry));
  const habits = new Set(connus.flatMap(materiauxDe));
  const trouves: Mesh[] = [];
  etatVue.scene.traverse((o) => {
    const mesh = o as Mesh;
    if (!formes.has(mesh.geometry) || SAPINS.has(mesh)) return;
    if (materiauxDe(mesh).some((m) => habits.has(m))) trouves.push(mesh);
  });
  return trouves;
}

function rattrape(): void {
  const trouves = sapinsHorsRegistre();
  if (!trouves.length) return;
  for (const mesh of trouves) sapinNote(mesh, 'sapin', OUBLIE);
  const noms = trouves.map(({ name, parent }) => name || parent?.name || '(sans nom)');
  console.warn(`🌲 ${trouves.length} arbre(s) hors du registre :`, ...new Set(noms));
}

/** Shows trees, or hides them all. Answers how many things it has hidden. */
export function setSapins(on: boolean): number {
  reglages.ENABLE_SAPINS = casteurs.ENABLE_SC_ARBRES = on;
  if (on) {
    for (const objet of caches) SAPINS.get(objet)?.montre(true);
    caches.clear();
    return 0;
  }
  const avant = caches.size;
  rattrape();
  for (const [objet, dessin] of SAPINS) cache(objet, dessin);
  return caches.size - avant;
}

/** Trees that can be drawn, by role; those of the ranges apart. */
export function sapinsParRole(): Record<'sapins' | 'billboards' | 'imposteurs' | 'ombres', number> {
  const compte = { sapins: 0, billboards: 0, imposteurs: 0, ombres: 0 };
  for (const { role, source, nombre } of SAPINS.values()) {
    if (role === 'imposteur') compte.imposteurs += nombre();
    else if (role === 'ombre') compte.ombres += nombre();
    else if (role === 'sapin')
      compte[source === BOIS_DU_MASSIF ? 'billboards' : 'sapins'] += nombre();
  }
  return compte;
}
