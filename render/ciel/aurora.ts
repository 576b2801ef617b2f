// Aurora curtains over the mountain.

/** Each image: moves the aurora's light on the snow; `t` in seconds. Neutral: no aurora. */
export function updateAuroraSnow(_t: number): void {}
