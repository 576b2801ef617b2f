// What game code expects of a page, for scripts that run its simulation without one. Import it
// before the game.

/** The gamepad that the game finds: write its sticks and buttons, then play a step. */
export const manette = {
  connected: true,
  index: 0,
  id: 'pilote',
  mapping: 'standard',
  axes: [0, 0, 0, 0],
  buttons: Array.from({ length: 17 }, () => ({ value: 0, pressed: false })),
};

const magasin = new Map<string, string>();

for (const [nom, value] of Object.entries({
  navigator: { getGamepads: () => [manette] },
  localStorage: {
    getItem: (cle: string) => magasin.get(cle) ?? null,
    setItem: (cle: string, texte: string) => void magasin.set(cle, texte),
    removeItem: (cle: string) => void magasin.delete(cle),
  },
})) {
  Object.defineProperty(globalThis, nom, { configurable: true, value });
}
