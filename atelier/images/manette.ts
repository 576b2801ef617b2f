// Pictures of the gamepad's buttons. Keys are paths in `assets/img/Icn/`.
import { boite, type Forme, ligne, marque, plein, rond, type Teinte } from './trait';

/**
 * Shared by the round buttons. It spans 2.6 to 21.4 on both axes, centred on 12, so signs and
 * letters are placed around that point.
 */
const DISQUE = rond(12, 12, 9.4);

/** Coloured button with a dark letter. */
const lettre = (d: string, teinte: Teinte): Forme[] => [
  plein(DISQUE, teinte),
  marque(ligne(d, 2.6, 'contour')),
];
/** Dark button with a coloured sign. */
const signe = (d: string, teinte: Teinte): Forme[] => [
  plein(DISQUE, 'nuit'),
  marque(ligne(rond(12, 12, 9), 1.2, 'sombre')),
  marque(ligne(d, 2.2, teinte)),
];
/** Stick seen from above; the arrows show where it goes. */
const manche = (fleches: string, marqueCentre: string): Forme[] => [
  plein(rond(12, 12, 6)),
  marque(ligne(rond(12, 12, 3.8), 1, 'sombre')),
  marque(ligne(marqueCentre, 1.6, 'contour')),
  plein(fleches, 'or'),
];
/**
 * Arrowheads for `manche`. The stick has a radius of 6 around 12, so its left edge is at 6; this
 * base stands at 4.2 and its tip at 1.4, which leaves a gap of 1.8. Each path starts with an
 * absolute M and closes with z, so they can be joined by plain concatenation, as in GAUCHE +
 * DROITE.
 */
const GAUCHE = 'M4.2 9v6L1.4 12z';
const DROITE = 'M19.8 9v6l2.8-3z';
const HAUT = 'M9 4.200h6L12 1.400z';
const BAS = 'M9 19.800h6l-3 2.800z';
/**
 * Small letters for the middle of a stick: they must stay inside the ring of radius 3.8 that
 * `manche` draws, from 8.2 to 15.8.
 */
const L = 'M11 10.200v3.600h2.2';
const R = 'M11 14v-3.800h1.200a1.1 1.1 0 0 1 0 2.200H11l2.2 1.6';

/** Shoulder button: a bar for the upper one, a taller key for the trigger. */
const epaule = (cote: 'L' | 'R', gachette: boolean, texte: string): Forme[] => {
  // Both outlines are drawn for the left hand. The trigger runs from y = 3 to 21, the upper button
  // only from 6.6 to 17.4.
  const haut = gachette
    ? 'M4 20V10.400C4 5.8 7.6 3 12.4 3H18.600a1.4 1.4 0 0 1 1.4 1.400V20a1 1 0 0 1-1 1H5a1 1 0 0 1-1-1z'
    : 'M2.6 16.400V12.800C2.6 9 5.8 6.6 10 6.600H20a1.4 1.4 0 0 1 1.4 1.400v8.400a1 1 0 0 1-1 1H3.600a1 1 0 0 1-1-1z';
  const forme = plein(haut);
  // Mirrors the key for the right hand: x becomes 24 - x, so the edge at 4 goes to 20. The pose is
  // set on the key alone, because a mirrored text would read backwards.
  if (cote === 'R') forme.pose = 'matrix(-1 0 0 1 24 0)';
  return [forme, marque(ligne(texte, 2, 'contour'))];
};
/**
 * Strokes, not filled letters. The trigger texts sit between y = 10 and 16, the others between
 * about 9.6 and 14.8, to suit the two heights of key in `epaule`; a text moved from one kind to
 * the other needs new coordinates.
 */
const TEXTE = {
  LB: 'M6.8 9.800v5h3M13.4 9.800v5h1.900a1.4 1.4 0 0 0 0-2.700H13.400h1.600a1.2 1.2 0 0 0 0-2.300z',
  RB: 'M7 14.800v-5h1.700a1.4 1.4 0 0 1 0 2.800H7l2.9 2.200M13.6 9.800v5h1.900a1.4 1.4 0 0 0 0-2.700H13.600h1.600a1.2 1.2 0 0 0 0-2.300z',
  LT: 'M7.6 10v6h3M13 10h4M15 10v6',
  RT: 'M7.4 16v-6h1.800a1.6 1.6 0 0 1 0 3.200H7.400l3 2.800M13 10h4M15 10v6',
  L1: 'M8 9.600v5.200h3M14.4 10.600l1.6-1v5.2',
  R1: 'M7.6 14.800v-5.200h1.800a1.450 1.450 0 0 1 0 2.900H7.600l3 2.300M14.4 10.600l1.6-1v5.2',
  L2: 'M7.6 10v6h3M13.4 11.200a1.7 1.7 0 0 1 3.4 .2c0 1.6-3.2 3-3.4 4.600h3.6',
  R2: 'M7.2 16v-6h1.800a1.6 1.6 0 0 1 0 3.200H7.200l3 2.800M13.4 11.200a1.7 1.7 0 0 1 3.4 .2c0 1.6-3.2 3-3.4 4.600h3.6',
};

/**
 * Arms 6 wide that reach from 3 to 21, centred on 12 like the dot laid on it.
 */
const CROIX = 'M9 3h6v6h6v6h-6v6H9v-6H3V9h6z';

/**
 * Keys must match the picture paths letter for letter, including the space in `b-filled red`. Xbox
 * and Playstation entries may share a drawing, as `Tourner` and `direction-L` do.
 */
export const MANETTE: Record<string, Forme[]> = {
  'Xbox/a-filled-green': lettre('M8.4 16.400L12 7.400l3.6 9M9.8 13.600h4.4', 'vert'),
  'Xbox/b-filled red': lettre(
    'M9.4 7.600v8.800h3.200a2.5 2.5 0 0 0 0-4.800H9.400h2.800a2 2 0 0 0 0-4z',
    'corail',
  ),
  'Xbox/x-filled-blue': lettre('M8.8 7.800l6.4 8.400M15.2 7.800l-6.4 8.4', 'bleu'),
  'Xbox/y-filled-yellow': lettre('M8.4 7.600L12 12.200l3.6-4.600M12 12.200v4.4', 'or'),
  'Xbox/menu': [plein(DISQUE), marque(ligne('M8 8.400h8M8 12h8M8 15.600h8', 2, 'contour'))],
  'Xbox/view': [
    plein(DISQUE),
    marque(ligne('M10.6 14.800H7.400V8h6.600v2.4', 1.8, 'contour')),
    marque(ligne(boite(10.6, 10.8, 6, 5.4), 1.8, 'contour')),
  ],
  'Xbox/Tourner': manche(GAUCHE + DROITE, L),
  'Xbox/Pomper': manche(HAUT + BAS, R),
  'Xbox/left-joystick-down': manche(BAS, L),
  'Xbox/left-joystick-all': manche(GAUCHE + DROITE + HAUT + BAS, L),
  'Xbox/dpad': [plein(CROIX), marque(plein(rond(12, 12, 1.8), 'sombre'))],
  'Xbox/left-bumper': epaule('L', false, TEXTE.LB),
  'Xbox/right-bumper': epaule('R', false, TEXTE.RB),
  'Xbox/left-trigger': epaule('L', true, TEXTE.LT),
  'Xbox/right-trigger': epaule('R', true, TEXTE.RT),
  'Playstation/direction-L': manche(GAUCHE + DROITE, L),
  'Playstation/direction-R': manche(HAUT + BAS, R),
  'Playstation/outline-L1': epaule('L', false, TEXTE.L1),
  'Playstation/outline-R1': epaule('R', false, TEXTE.R1),
  'Playstation/outline-L2': epaule('L', true, TEXTE.L2),
  'Playstation/outline-R2': epaule('R', true, TEXTE.R2),
  'Playstation/plain-small-option': [
    plein(boite(7, 3, 10, 18, 5)),
    marque(ligne('M10.2 8.600h3.600M10.2 12h3.600M10.2 15.400h3.6', 1.8, 'contour')),
  ],
  'Playstation/outline-share': [
    plein(boite(7, 3, 10, 18, 5)),
    marque(ligne('M12 16V8.400M9.8 10.400L12 8l2.2 2.4', 1.8, 'contour')),
  ],
  'Playstation/outline-blue-cross': signe('M8 8l8 8M16 8l-8 8', 'bleu'),
  'Playstation/outline-red-circle': signe(rond(12, 12, 4.6), 'corail'),
  'Playstation/outline-purple-square': signe(boite(7.8, 7.8, 8.4, 8.4), 'rose'),
  'Playstation/outline-green-triangle': signe('M12 6.600l5 8.600H7z', 'vert'),
};
