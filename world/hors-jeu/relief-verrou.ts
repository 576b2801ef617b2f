// Locks the mountain's relief once it is final, with one rule for the tools that edit it and the server
// that saves for them. Waiting: no tool edits the relief in the page.
export const ENABLE_RELIEF_VERROU = false;

export const RELIEF_VERROU_ROUTES: readonly string[] = [
  '/api/sol-save',
  '/api/retouche-save',
  '/api/formes-relief-save',
  '/api/relief-pistes-save',
];

/** What a locked tool says. */
export const RELIEF_VERROU_MSG =
  '🔒 Relief définitif figé — outil désactivé. Pour le rouvrir : ENABLE_RELIEF_VERROU=false dans src/relief-verrou';

/** Whether a tool of the editing page may not touch the relief. */
export function reliefOutilVerrouille(outil: unknown, verrou = ENABLE_RELIEF_VERROU): boolean {
  return verrou && typeof outil === 'string' && /^(relief|forme:)/.test(outil);
}

/** Whether the server may not save there. */
export function reliefRouteVerrouillee(url: string, verrou = ENABLE_RELIEF_VERROU): boolean {
  return verrou && RELIEF_VERROU_ROUTES.includes(url);
}
