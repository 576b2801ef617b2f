// Work that stands in no file yet. The page asks before it reloads or closes over it.

const outils = new Set<string>();

function demande(e: Event): void {
  e.preventDefault();
}

/** Says whether `outil` holds work that would be lost with the page. */
export function nonEnregistre(outil: string, oui: boolean): void {
  if (oui) outils.add(outil);
  else outils.delete(outil);
  // Only while it has something to ask: browsers keep pages without this listener ready to return to.
  if (outils.size) addEventListener('beforeunload', demande);
  else removeEventListener('beforeunload', demande);
}
