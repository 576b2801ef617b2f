// Switches that several features read. A switch that only its own feature reads stands in
// that feature's `reglages`. A switch acts from the day on which its feature stands.

export const drapeaux = {
  // Along the pistes.
  ENABLE_BALISES: true,
  ENABLE_JALONS: true,
  ENABLE_JALON_CATA: true,
  ENABLE_PUMPTRACK_LUMIERE: true,
  ENABLE_CANONS: true,
  ENABLE_GUIRLANDES: true,
  ENABLE_FANIONS: true,
  ENABLE_CROIX_INTERDIT: true,
  ENABLE_CROIX_SEMES: true,
  ENABLE_CROIX_FISSURE: true,

  // Descents.
  ENABLE_COURSES: true,
  /** Riding for its own sake: the radar points to no village, and no race engages the rider. */
  MODE_BALADE: false,

  // Hazards.
  ENABLE_AVALANCHE: true,
  /** From time to time snow comes down far away, from corridors that aren't armed. */
  ENABLE_AVAL_LOINTAINE: false,
  ENABLE_FISSURE: true,
  ENABLE_FISSURE_DECLENCHE: true,

  // Living world.
  ENABLE_ANIMAUX: true,
  ENABLE_DAMEUSES: true,

  // Ride.
  /** The game's time is that of the clock; off, each image plays one step, however long it lasted. */
  ENABLE_HORLOGE_REELLE: true,
  /** Off, the sled steers on the snow by the game's first carve (`ride/hors-jeu/carve-v1.ts`). */
  ENABLE_GLISSE_V2: true,
  /** A crooked landing skids before the sled grips; the stick can shorten it. */
  ENABLE_RECEP_GLISSE: true,
  ENABLE_RECEP_RATTRAPAGE: true,
  ENABLE_PIQUET_POINTS: true,
  /** A kicker sits on its chord, like a pumptrack bump, instead of its lowest point. */
  ENABLE_KICKER_CORDE: true,
  ENABLE_CARVE_SON_V2: true,
};
