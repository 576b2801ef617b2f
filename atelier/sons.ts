// Makes the game's sounds. They are committed, so that nobody else needs the encoders:
//   npm run atelier -- sons       needs lame and oggenc
import type { Ecris } from './atelier';
import { encode, exigeEncodeurs } from './sons/ecriture';
import { FICHIERS } from './sons/fichiers';
import { aLaCrete, aLaSonie } from './sons/synthese';

const DOSSIER = 'en-ligne/assets/audio/sfx';

export const entrees: string[] = [];
export const sorties = FICHIERS.map((f) => `${DOSSIER}/${f.nom}`);

export function fabrique(ecris: Ecris): void {
  exigeEncodeurs();
  for (const { nom, fait, crete, sonie } of FICHIERS) {
    const x = fait();
    const canaux = Array.isArray(x) ? x : [x];
    if (crete !== undefined) for (const canal of canaux) aLaCrete(canal, crete);
    if (sonie !== undefined) for (const canal of canaux) aLaSonie(canal, sonie);
    ecris(`${DOSSIER}/${nom}`, encode(nom, canaux));
  }
}
