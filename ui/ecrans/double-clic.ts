// The second click of a double-click falls on whatever the first has put under the pointer: the next
// game's bin, a setting. It counts only where the first one fell.

const commande = (e: Event): Element => {
  const cible = e.target as Element;
  return cible.closest('button, a, label') ?? cible;
};

export function doubleClicInstalle(): void {
  let premiere: Element | null = null;
  const garde = (e: MouseEvent): void => {
    // Keys and scripts click without counting.
    if (e.detail === 1) premiere = commande(e);
    if (e.detail < 2 || commande(e) === premiere) return;
    // The editor redraws the very button that an author presses again and again.
    if ((e.target as Element).closest('aside')) return;
    e.preventDefault();
    e.stopPropagation();
  };
  window.addEventListener('click', garde, { capture: true });
}
