// What the sled meets at its new place: the last part of `physics`, in a fixed order.

export function rencontres(): void {}
