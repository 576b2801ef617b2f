// The only way into play.

export interface ContexteLancement {
  /** Compiles the shaders that the warm-up of the loading screen didn't know. */
  _prepareShaders(): Promise<void>;
}

export function lancementInstalle(_ctx: ContexteLancement): void {}

/** Starts the game chosen on the title as soon as everything it needs is there. */
export async function play(): Promise<void> {}
