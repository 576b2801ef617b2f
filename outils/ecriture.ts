// How workshops and the authors' server write files that people change by hand.

const estRecord = (v: unknown): boolean => typeof v === 'object' && v !== null;

/** JSON with one record a line, so that git shows the one that changed. */
export function jsonEnLignes(doc: object): string {
  const lignes = (liste: unknown[], retrait: string): string =>
    `[\n${liste.map((v) => retrait + JSON.stringify(v)).join(',\n')}\n`;
  if (Array.isArray(doc)) return doc.length ? `${lignes(doc, '')}]\n` : '[]\n';
  const champs = Object.entries(doc).map(([cle, v]) => {
    const texte =
      Array.isArray(v) && v.some(estRecord) ? `${lignes(v, '    ')}  ]` : JSON.stringify(v);
    return `  ${JSON.stringify(cle)}: ${texte}`;
  });
  return `{\n${champs.join(',\n')}\n}\n`;
}
