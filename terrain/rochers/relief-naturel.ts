// The object types that are rock of the mountain rather than decor: they raise the ground under
// them, carry the sled on top and stop it at their walls.

export const TYPE_ROCHE_RELIEF = 'glb:roche-relief-01.glb';
export const TYPE_ROCHE_RELIEF_02 = 'glb:roche-relief-02.glb';
export const TYPE_ROCHE_AFFLEUREMENT = 'glb:roche-affleurement-01.glb';
export const TYPE_ROCHE_EPERON = 'glb:roche-eperon-01.glb';
export const TYPE_ROCHE_MASSIF = 'glb:roche-massif-01.glb';
export const TYPE_ROCHE_RACCORD = 'glb:roche-raccord-01.glb';
export const TYPE_ROCHE_DORSALE = 'glb:roche-dorsale-01.glb';

const TYPES: ReadonlySet<unknown> = new Set([
  TYPE_ROCHE_RELIEF,
  TYPE_ROCHE_RELIEF_02,
  TYPE_ROCHE_AFFLEUREMENT,
  TYPE_ROCHE_EPERON,
  TYPE_ROCHE_MASSIF,
  TYPE_ROCHE_RACCORD,
  TYPE_ROCHE_DORSALE,
]);

export function estReliefNaturel(type: unknown): boolean {
  return TYPES.has(type);
}

export const estRocheRelief = estReliefNaturel;
