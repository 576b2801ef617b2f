// Lines of the last descents, kept for tools. Nothing is recorded yet.

/** Once per image, after the track. */
export function _descNote(): void {}

/** Closes the line under way and opens the next. */
export function _descRepart(): void {}
