// The sound files of the game: who makes each, and at what level it is written.
import { avalanche, baton, maison, rocher, sapin } from './chocs';
import { dameuse, feu, glace } from './lieux';
import { carre, joie, poudre, rail, wouhou } from './luge';
import { chien, cloche, hibou, loup } from './nuit';
import type { Son } from './synthese';
import { vent } from './vent';

export interface Fichier {
  /** Path under `assets/audio/sfx/`. */
  nom: string;
  /** One sound, or a left and a right one. */
  fait: () => Son | Son[];
  /** Peak in dB; left out, the sound keeps its level. */
  crete?: number;
  boucle?: boolean;
}

export const FICHIERS: Fichier[] = [
  { nom: 'Ambiance-bbc_wind-atmos_nhu9322987.mp3', fait: vent },
  { nom: 'Hibou-bbc_comedy-sou_07005150.mp3', fait: hibou, crete: -3 },
  { nom: 'Clochet-bbc_copenhagen_07061006.mp3', fait: cloche, crete: -3 },
  { nom: 'Loup.mp3', fait: loup, crete: -3 },
  { nom: 'chien.mp3', fait: chien, crete: -3 },
  { nom: 'Collisions/sapin.wav', fait: sapin, crete: -1 },
  { nom: 'Collisions/rocher.wav', fait: rocher, crete: -1 },
  { nom: 'Collisions/maison.ogg', fait: maison, crete: -1 },
  { nom: 'Collisions/baton.wav', fait: baton, crete: -1 },
  // Two of them may sound at once.
  { nom: 'Yes.mp3', fait: joie, crete: -7 },
  { nom: 'Whouhoo.mp3', fait: wouhou, crete: -3 },
  { nom: 'poof_powder.mp3', fait: poudre, crete: -3 },
  { nom: 'carving-02.mp3', fait: carre, crete: -3 },
  { nom: 'slides.mp3', fait: rail, crete: -4, boucle: true },
  { nom: 'ice-cracking.mp3', fait: glace, crete: -3, boucle: true },
  { nom: 'Feu.mp3', fait: feu, crete: -0.5, boucle: true },
  { nom: 'dameuse.mp3', fait: dameuse, crete: -3, boucle: true },
  { nom: 'blocs-neige-tombent.wav', fait: avalanche, crete: -3 },
];
