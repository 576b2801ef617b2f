// How times are written on the screens of the game.

/** Best time: "44.00 s", "1:01.2", "—" without one. */
export function formatTemps(ms: number | undefined): string {
  if (!ms || !(ms > 0)) return '—';
  const centiemes = Math.round(ms / 10);
  if (centiemes < 6000) return `${(centiemes / 100).toFixed(2)} s`;
  return _chronoHUD(ms / 1000);
}

/** Running time: "0:45.2", "1:05.3". */
export function _chronoHUD(s: number): string {
  const dixiemes = Math.round(Math.max(0, s) * 10);
  const reste = ((dixiemes % 600) / 10).toFixed(1).padStart(4, '0');
  return `${Math.floor(dixiemes / 600)}:${reste}`;
}
