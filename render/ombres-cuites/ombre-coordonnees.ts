// World position for a material that looks up something drawn on the ground.

/**
 * Vertex shader lines that declare `temp`, the vertex's world position (vec4). Put them next to
 * `#include <project_vertex>`: moved, instanced and batched meshes are right there.
 */
export function positionMonde(temp: string): string {
  return `
  vec4 ${temp} = vec4(transformed, 1.0);
  #ifdef USE_BATCHING
    ${temp} = batchingMatrix * ${temp};
  #endif
  #ifdef USE_INSTANCING
    ${temp} = instanceMatrix * ${temp};
  #endif
  ${temp} = modelMatrix * ${temp};
`;
}

interface Options {
  /** Name of the local variable, so that two grafts don't clash. */
  temp?: string;
  /** Uniform that holds the side in metres of a square around the summit: gives 0..1 instead. */
  diviseur?: string;
}

/** Vertex shader lines that write the world x and z to the varying `cible`. */
export function greffeXZMonde(
  cible: string,
  { temp = '_ombreMonde', diviseur }: Options = {},
): string {
  const xz = diviseur ? `${temp}.xz / ${diviseur} + 0.5` : `${temp}.xz`;
  return `${positionMonde(temp)}  ${cible} = ${xz};
`;
}
