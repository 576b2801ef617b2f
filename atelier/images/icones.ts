// The icons of the menus and of the HUD. Keys are the files' names in `assets/img/Icn/`.
import {
  boite,
  COULEURS,
  etoile,
  type Forme,
  figure,
  ligne,
  marque,
  plein,
  pose,
  rond,
} from './trait';

/**
 * The shaft stops at x = 18, half a unit short of the tip at 18.5, so that its end stays within
 * the point of the head.
 */
const FLECHE_DROITE = 'M4 12H18M12.5 6l6 6l-6 6';
/**
 * Mirror image of the arrow above about x = 12: each x becomes 24 - x, so the tip at 18.5 lands on
 * 5.5. A change to one has to be mirrored in the other, or the pair no longer matches.
 */
const FLECHE_GAUCHE = 'M20 12H6M11.5 6l-6 6l6 6';
/**
 * Its foot lies on y = 20 and an arc of radius 1.2 rounds the top between x = 9.3 and 11.4. The
 * white cap in 'mountain-96' repeats that arc and starts at 6.7 11, a point on this left slope, so
 * moving the peak means moving the cap too.
 */
const SOMMET = 'M2.5 20L9.3 5.400a1.2 1.2 0 0 1 2.1 0L18.4 20z';
/**
 * An open line, meant for a stroke and not for a fill. It spans 15 units; 'Check' has a tick of
 * its own, 9 units wide, because this one would crowd its disc.
 */
const COCHE = 'M4.5 12.8l5 5L19.5 6.8';

/** Sled seen from the side, 17 units long, centred, its front to the right. */
export const LUGE: Forme[] = [
  ligne('M-8 4.2h11c3.4 0 4.8-2.2 4.8-4.600c0-1.6-1-2.4-2.2-2.2', 2, 'or'),
  ligne('M-5 0v3.600M1.4 0v3.6', 1.8, 'moyen'),
  ligne('M-7 -.6h10', 2.8),
];

/** The same sled with its rider, his scarf in the wind. */
export const LUGEUR: Forme[] = [
  ...LUGE,
  ligne('M-3.4 -10.400c-2.6 -1.4 -3.8 1 -6.6 -.8', 2, 'laine'),
  ligne('M-2.6 -3.400L1.4 -5.600L5.4 -2.6', 2.6, 'moyen'),
  ligne('M-3.4 -4.200L-2.4 -8.2', 5, 'veste'),
  ligne('M-2 -7.800L1.8 -5.8', 2.2, 'clair'),
  plein(rond(-1.4, -12.4, 2.3), 'peau'),
  ligne('M-3.4 -11L-.6 -10.2', 1.8, 'laine'),
  plein('M-4.3 -13.200a3 3 0 0 1 5.8 -.8z', 'laine'),
  plein(rond(-2.6, -17, 1.2), 'blanc'),
];

/**
 * Pennant on a pole whose top is at (x, y). The cloth reaches 8 to the right and 6.6 down; the
 * pole goes `h` down. In 'gate-96' the first tip ends at 4 + 8 = 12, and the second pole, 2 wide
 * around x = 14, starts at 13, which leaves a gap of one unit.
 */
const drapeau = (x: number, y: number, h: number): Forme[] => [
  plein(`M${x} ${y}l8 3.2l-8 3.4z`, 'or'),
  ligne(`M${x} ${y}v${h}`, 2),
];

/**
 * Shapes are laid out in a square of 24 units around 12 12, and each list goes from back to front:
 * in `Medaille` the disc precedes its star. `LUGE` is centred on 0 0 instead, so an icon that
 * borrows it has to move it with `pose`: in `Customisation`, translate(11 16.6) takes its x from
 * -8..7.8 to 3..18.8. In `Medaille`, 'or' also marks what takes the metal's colour, so a part that
 * should look alike on all medals needs another tint.
 */
export const ICONES: Record<string, Forme[]> = {
  Jouer: [
    plein('M6.5 4.6v14.8a1 1 0 0 0 1.5 .9l12.2-7.4a1 1 0 0 0 0-1.8L8 3.7a1 1 0 0 0-1.5 .9z', 'or'),
  ],
  Replay: [ligne('M18.6 7.6A8 8 0 1 0 20 12.6', 3), plein('M21.4 3v7.2h-7.2z', 'or')],
  Customisation: [
    ...pose('translate(11 16.6)', LUGE),
    plein('M14.2 10.600l-2.8-2.800L18.2 2a1.5 1.5 0 0 1 2.1 2.100z', 'clair'),
    plein('M6.6 10.400c2.2 0 2.2-1.8 3.8-2.400l3.2 3.200c-1 1.8-4.8 2-7-.8z', 'or'),
  ],
  'slider-96': [
    ligne('M3.6 6.5h16.8M3.6 12h16.8M3.6 17.5h16.8', 2, 'moyen'),
    plein(rond(15.5, 6.5, 2.2), 'or'),
    plein(rond(8, 12, 2.2)),
    plein(rond(14, 17.5, 2.2)),
  ],
  Fermer: [
    plein(boite(4.2, 3, 10.6, 18, 1), 'moyen'),
    plein('M4.2 3.6l7 2.6v15.6l-7-2z'),
    marque(plein(rond(9, 13.6, 0.7), 'contour')),
    ligne('M15 12h6M18.6 9.2l2.8 2.8l-2.8 2.8', 2, 'or'),
  ],
  map: [
    plein('M3 6l6-2.4v14.6L3 20.6z'),
    plein('M9 3.6l6 2.4v14.6l-6-2.4z', 'sombre'),
    plein('M15 6l6-2.4v14.6l-6 2.4z'),
    marque(ligne('M5.8 15.4l3.4-3l4 2.4l4.6-6', 1.8, 'or')),
  ],
  'full-screen-96': [ligne('M4 9V4h5M20 15v5h-5', 2.8), ligne('M15 4h5v5M9 20H4v-5', 2.8, 'or')],
  Medaille: [
    plein('M6 2.8h5l3 7.4H9.4z', 'moyen'),
    plein('M18 2.8h-5L10 10.2h4.6z'),
    plein(rond(12, 15.4, 5.6), 'or'),
    marque(plein(etoile(12, 15.6, 3.1, 0.48), 'contour')),
  ],
  Enregistrer: [
    plein(
      'M3 4.2a1.2 1.2 0 0 1 1.2-1.2H15L19 7v12.8a1.2 1.2 0 0 1-1.2 1.2H4.2A1.2 1.2 0 0 1 3 19.8z',
    ),
    marque(plein(boite(6.6, 3.4, 6.6, 4.4), 'contour')),
    marque(plein(boite(6, 12.6, 9.6, 8), 'sombre')),
    plein('M12.4 16.8l7-7l2.4 2.4l-7 7l-3 .6z', 'or'),
  ],
  valide: [ligne(COCHE, 3.6, 'or')],
  Son: [
    plein('M3 9.2h3.8L12 4.6v14.8L6.8 14.8H3z'),
    ligne('M15.4 9a4.2 4.2 0 0 1 0 6M18.4 6.2a8.2 8.2 0 0 1 0 11.6', 2, 'or'),
  ],
  'back-96': [ligne(FLECHE_GAUCHE, 3.2)],
  'forward-96': [ligne(FLECHE_DROITE, 3.2)],
  Ajouter: [ligne('M12 4.5v15M4.5 12h15', 3.8, 'or')],
  'pencil-96': [
    plein('M4.2 15.6L14.6 5.2l4.2 4.2L8.4 19.8z'),
    plein('M15.6 4.2l1.2-1.2a1.4 1.4 0 0 1 2 0l2.2 2.2a1.4 1.4 0 0 1 0 2l-1.2 1.2z', 'moyen'),
    plein('M3.8 16.8l3.4 3.4L2.8 21.2z', 'or'),
  ],
  Poubelle: [
    plein('M5 8.2h14L17.8 20.2a1.2 1.2 0 0 1-1.2 1H7.4a1.2 1.2 0 0 1-1.2-1z'),
    marque(ligne('M9.6 11.4v6.4M14.4 11.4v6.4', 1.6, 'sombre')),
    ligne('M4 6h16', 2.4, 'moyen'),
    ligne('M9.6 5.2V3.4h4.8v1.8', 1.6, 'moyen'),
  ],
  Etoile: [plein(etoile(12, 12.8, 9.8, 0.5), 'or')],
  'Boost-vol': [
    ...pose('translate(13 8.8) rotate(-16)', LUGE),
    ligne('M9 20h7M3.4 17.4h3M2.6 21h1.4', 2, 'moyen'),
  ],
  Trophe: [
    ligne('M7 5.4H3.6c0 4 1.6 5.8 4.2 6.2M17 5.4h3.4c0 4-1.6 5.8-4.2 6.2', 2, 'or'),
    plein('M6.6 3h10.8v5.6a5.4 5.4 0 0 1-10.8 0z', 'or'),
    ligne('M12 14v4', 2.4, 'moyen'),
    plein(boite(7.4, 18, 9.2, 3, 0.8)),
  ],
  electrique: [plein('M13.8 2.4L5 13.4h5.6L8.8 21.8L19 9.8h-6z', 'or')],
  'mountain-96': [
    plein('M12 20L16.8 11.400a.9 .9 0 0 1 1.6 0L22 18.600a1 1 0 0 1-.8 1.400z', 'sombre'),
    plein(SOMMET, 'moyen'),
    marque(
      plein(
        'M6.7 11l2.6-5.600a1.2 1.2 0 0 1 2.1 0l2.6 5.400l-1.8 1.600l-1.8-1.600l-1.8 1.800z',
        'blanc',
      ),
    ),
    plein(rond(18.8, 5.2, 2), 'or'),
  ],
  tricks: [
    ligne('M20.4 10.800A8.8 8.8 0 0 0 4.4 7.800M3.6 13.200A8.8 8.8 0 0 0 19.6 16.2', 2, 'moyen'),
    plein('M3 3.800v5.600h5.600z', 'moyen'),
    plein('M21 20.200v-5.600h-5.600z', 'moyen'),
    ...pose('translate(12 11.4) rotate(-32) scale(.74)', LUGE),
  ],
  'ghost-96': [
    plein('M4.6 20.8V11a7.4 7.4 0 0 1 14.8 0v9.8l-2.5-2l-2.4 2l-2.5-2l-2.5 2l-2.4-2z'),
    marque(plein(rond(9.4, 10.8, 1.3), 'contour')),
    marque(plein(rond(14.6, 10.8, 1.3), 'contour')),
  ],
  'start-96': [
    plein('M6.6 3.6c4-1.8 6.8 2 13 .2v9.4c-6.2 1.8-9-2-13-.2z', 'or'),
    marque(
      plein(
        'M6.8 8.2c2.2-.8 4-.2 6.2 .3v-4.4c2 .5 4 .6 6.4 0v4.4c-2.4 .6-4.4 .5-6.4 0v4.5c-2.2-.6-4-1.1-6.2-.4z',
        'contour',
      ),
    ),
    ligne('M5.6 3.4v17.6', 2.2),
  ],
  'gate-96': [...drapeau(4, 4.4, 16), ...drapeau(14, 4.4, 16)],
  'signpost-96': [
    ligne('M11.6 3v18', 2.2, 'sombre'),
    plein('M5 4.6h11.6l3.4 2.8l-3.4 2.8H5z', 'or'),
    plein('M19 11.8H7.4L4 14.4l3.4 2.6H19z'),
  ],
  Check: [plein(rond(12, 12, 9), 'vert'), marque(ligne('M7.6 12.4l3.2 3.2l5.8-6.4', 2.6, 'blanc'))],
  lock: [
    ligne('M7.8 11V7.8a4.2 4.2 0 0 1 8.4 0V11', 2.4, 'blanc'),
    plein(boite(5, 10.6, 14, 10, 1.4), 'blanc'),
    marque(ligne('M12 14.6v2.2', 2.2, 'contour')),
  ],
};

/**
 * Kept out of `ICONES`, so a loop over that record doesn't meet it and it has to be drawn by name.
 * The dot ends at y = 9.1 and the stem starts at 11.6, far enough apart to stay two marks in a
 * small picture.
 */
export const INFO: Forme[] = [
  plein(rond(12, 12, 9.2), 'moyen'),
  marque(plein(rond(12, 7.6, 1.5), 'contour')),
  marque(ligne('M12 11.6v5', 2.6, 'contour')),
];

/** Medal with its ribbon, in the metal's colour. */
export const MEDAILLES: Record<string, string> = {
  'medaille-or': '#f3c34a',
  'medaille-argent': '#c9d3e0',
  'medaille-bronze': '#c98a52',
};

/**
 * Takes a colour, not a key of `MEDAILLES`. It draws the gold medal, then swaps the gold in the
 * finished text, which works only while `figure` writes `COULEURS.or` exactly as it stands there;
 * otherwise the medal silently keeps its first colour.
 */
export const medaille = (metal: string): string =>
  figure(ICONES.Medaille).replaceAll(COULEURS.or, metal);
