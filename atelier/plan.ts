export function dessinePlan(..._a: unknown[]): Uint8Array {
  return new Uint8Array(0);
}
