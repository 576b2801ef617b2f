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
  /** In seconds. */
  duree: number;
  /** Peak in dB, or else loudness in LUFS; without either the sound keeps its level. */
  crete?: number;
  sonie?: number;
  boucle?: boolean;
}

/** Every sound is made here. Some names speak of a broadcaster's archive: they are only names. */
export const FICHIERS: Fichier[] = [
  { nom: 'Ambiance-bbc_wind-atmos_nhu9322987.mp3', fait: vent, duree: 90 },
  // Whoever calls in the night is as loud as his distance says, whatever his voice is like.
  { nom: 'Hibou-bbc_comedy-sou_07005150.mp3', fait: hibou, duree: 2.6, sonie: -18 },
  { nom: 'Clochet-bbc_copenhagen_07061006.mp3', fait: cloche, duree: 7, sonie: -20 },
  { nom: 'Loup.mp3', fait: loup, duree: 4.2, sonie: -13 },
  { nom: 'chien.mp3', fait: chien, duree: 0.22, crete: -3 },
  { nom: 'Collisions/sapin.wav', fait: sapin, duree: 0.7, crete: -1 },
  { nom: 'Collisions/rocher.wav', fait: rocher, duree: 0.4, crete: -1 },
  { nom: 'Collisions/maison.ogg', fait: maison, duree: 0.7, crete: -1 },
  { nom: 'Collisions/baton.wav', fait: baton, duree: 0.25, crete: -1 },
  // Two of them may sound at once.
  { nom: 'Yes.mp3', fait: joie, duree: 1.3, crete: -7 },
  { nom: 'Whouhoo.mp3', fait: wouhou, duree: 1.25, crete: -8 },
  { nom: 'poof_powder.mp3', fait: poudre, duree: 0.5, crete: -7.5 },
  { nom: 'carving-02.mp3', fait: carre, duree: 0.6, crete: -3 },
  { nom: 'slides.mp3', fait: rail, duree: 3, crete: -4, boucle: true },
  { nom: 'ice-cracking.mp3', fait: glace, duree: 6, crete: -3, boucle: true },
  { nom: 'Feu.mp3', fait: feu, duree: 15, crete: -0.5, boucle: true },
  { nom: 'dameuse.mp3', fait: dameuse, duree: 12.88, crete: -3, boucle: true },
  { nom: 'blocs-neige-tombent.wav', fait: avalanche, duree: 8.5, crete: -3 },
];
