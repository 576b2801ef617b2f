// Tabs share the browser's store, and on the author's machine the copy on the disk: two games at once
// would write over each other.

/** A page that is being reloaded or closed gives way a moment later. */
const CEDE_MS = 1500;

/** Is the game open in another tab? This page then says so, and may not start. */
export function ouvertAilleurs(): Promise<boolean> {
  return new Promise((reponse) => {
    const tenu = navigator.locks.request(
      'crivane',
      { signal: AbortSignal.timeout(CEDE_MS) },
      () => {
        reponse(false);
        // Held as long as the page is open.
        return new Promise(() => {});
      },
    );
    tenu.catch(() => {
      window.__crivaneBootGuard?.(
        'Crivane est déjà ouvert.',
        'Le jeu tourne dans un autre onglet, et les deux parties se mélangeraient. Ferme d’abord l’autre, puis recharge cette page.',
      );
      reponse(true);
    });
  });
}
