// Sounds that go on: ice, campfire, rail. They are silent yet.

/** Each image: ice under the runners. */
export function updateIceSound(_dt: number): void {}

/** Each image: the campfire, by its distance. */
export function updateFeuSound(_dt: number): void {}
