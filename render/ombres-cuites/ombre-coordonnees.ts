// World x and z for a material that looks up something drawn on the ground.

interface Options {
  /** Name of the local variable, so that two grafts don't clash. */
  temp?: string;
  /** Uniform that holds the side in metres of a square around the summit: gives 0..1 instead. */
  diviseur?: string;
}

/**
 * Vertex shader lines that write the world x and z to the varying `cible`. Put them before
 * `#include <project_vertex>`: moved, instanced and batched meshes are right there.
 */
export function greffeXZMonde(
  cible: string,
  { temp = '_ombreMonde', diviseur }: Options = {},
): string {
  return `
  vec4 ${temp} = vec4(transformed, 1.0);
  #ifdef USE_BATCHING
    ${temp} = batchingMatrix * ${temp};
  #endif
  #ifdef USE_INSTANCING
    ${temp} = instanceMatrix * ${temp};
  #endif
  ${temp} = modelMatrix * ${temp};
  ${cible} = ${diviseur ? `${temp}.xz / ${diviseur} + 0.5` : `${temp}.xz`};
`;
}
