// All settings of the avalanches. They are read when they are used, so that the author console
// can change them. Metres, seconds, m/s; a pair is a range to draw from.

export const AVAL = {
  // How snow flows: friction, gravity, turbulence, greatest speed
  MU: 0.35,
  G: 9.81,
  XI: 2500,
  V_MAX: 32,
  /** Degrees at which a slab breaks; for whoever searches places. */
  SEUIL_DEG: 35,

  // Blocks
  /** Blocks of a release without a slab, and of the whole pool. */
  N_BLOCS: 64,
  MAX: 512,
  /** Median size and spread of the sizes. */
  T_MED: 0.85,
  T_SIG: 0.55,
  /** Greatest share of a block's speed that carries it sideways. */
  DISPERSE: 0.22,
  ROULE: 1.6,
  VIE_MAX: 45,
  /** How long a block lies where it stopped. */
  DEPOT: 12,
  BLOCS_DESSINES: false,
  EMISSIF: 0.25,

  // What releases a corridor while the fragile slabs are off
  ARME_AXE: 150,
  R_TRIG: 70,
  SOUS_MOI: true,
  SOUS_MOI_PENTE: 25,

  // Avalanches that time their way to meet the rider's
  INT_ON: false,
  INT_LARG: 45,
  INT_MIN: 45,
  INT_MAX: 650,
  INT_FEN: 3,
  INT_VMIN: 6,
  R_VEILLE: 900,
  TRAJ_PAS: 0.1,
  TRAJ_MAX: 600,
  TRAJ_ECH: 4,

  /** Distance at which a block hits the rider. */
  R_TOUCHE: 3.2,

  // Bounce of the blocks that no slab carries
  REBOND: 0.32,
  REBOND_MIN: 0.35,
  REBOND_SOL: 0.22,

  // Dust: without a rate there is no cloud
  NU_TAUX: 0,
  NU_VREF: 18,
  NU_EMPORT: 0.8,
  NU_MONTE: 3.4,
  NU_LARGE: 0.3,
  NU_ETAL: 2.2,
  NU_HAUT: 1.5,
  NU_TAILLE: [4.4, 9.4] as [number, number],
  NU_VIE: [2.6, 4.6] as [number, number],
  NU_OP: 3.2,
  NU_MAX: 2900,
  NU_LOIN: 420,
  NU_RUPT: 48,
  POUDRE_CARTES: true,

  // Avalanches far away
  LOIN_MIN: 520,
  LOIN_MAX: 1700,
  NU_LOIN_L: 2000,
  NU_PART_L: 0.22,
  NU_ECH_L: 3.4,
  NU_VIE_L: 1.7,
  NU_DENS_L: 2.1,
  GRONDE_S: 2.6,
};
