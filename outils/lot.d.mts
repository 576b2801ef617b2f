/**
 * Types `lot.mjs`, which is plain JavaScript, for its TypeScript callers.
 */
export function assemble(entree: string): Promise<{ fichier: string; marque: string }>;
