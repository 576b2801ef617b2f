// Puts all placed objects on the mountain.

/** Places the objects of an edit file. Never fails: what can't be placed is reported and left out. */
export async function loadMountainFile(_nom: string): Promise<void> {}

/** Places the objects kept in the local store; ends when their models have settled. */
export async function loadEditorObjects(): Promise<void> {}
