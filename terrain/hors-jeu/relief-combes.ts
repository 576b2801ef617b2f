// Combes as a layer of the recipe. Waiting: they come from the relief image.

export let CB_MIX = 1;

export function combesAt(_u: number, _v: number): number {
  return 0;
}

export function setCombes(_on: boolean, mix?: number): void {
  if (mix != null) CB_MIX = mix;
}
