// How the game asks for a model file.

/** A model's bytes on their way, by address: the rider's files are asked for before they are needed. */
export const riderPrefetch = new Map<string, Promise<ArrayBuffer | null>>();

/**
 * Asks for a model file. The stored copy serves only after the server has confirmed it, since
 * models keep their names when they change.
 */
export function requeteGlb(url: string): Promise<Response> {
  return fetch(url, { cache: 'no-cache' });
}
