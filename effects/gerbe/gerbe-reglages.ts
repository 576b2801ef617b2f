// Settings of thrown snow. All who throw or move some read them at each use, so that an author can
// turn them while riding; only those marked "once" wait for the next engine.
//
// The model: a runner that slips sideways pushes a wedge of snow, which breaks off along a plane
// and leaves along it, outward. The sled carries part of it along.

const rad = (degres: number): number => (degres * Math.PI) / 180;

/** Rise of the plane along which snow breaks, from its inner friction of 30°. */
const RUPTURE = 45 - 30 / 2;
/** Share of the wedge's speed that packing and friction leave. */
const RENDEMENT = 0.75;

type Plage = [number, number];

export const G3 = {
  /** Once: puffs that an engine holds unless it is told otherwise. */
  MAX: 6400,
  /** Once: how much a puff covers. Thinner, the snow of a turn is lost on the snow beside it at speed. */
  OP: 0.3,
  /** Puffs a second from one runner at its fullest, and the weakest intensity that throws any. */
  RATE: 3400,
  RATE_MIN: 0.04,

  // Drawing. A size unit is 1/9 m; on a picture 900 px high it is PERSP / distance pixels wide.
  M_TO_SIZE: 9,
  /** Once. */
  PERSP: 170,
  /** Once: metres from the camera within which a puff fades. */
  NEAR_FADE: 2.2,
  /** Once: how much puffs before the moon light up. */
  BACKLIGHT: 1.15,
  /** Once: the ground cuts puffs along a curve. */
  BOULE: true,

  // Runner, in metres: length in the snow, and distance from the sled's axis.
  EDGE_LEN: 0.8,
  EDGE_OFF: 0.33,

  // Throw. Angles are how steeply snow leaves, flat and on the edge.
  EJ_K: RENDEMENT / Math.cos(rad(RUPTURE)),
  PHI_FLAT: rad(RUPTURE * 0.7),
  PHI_EDGE: rad(RUPTURE),
  FAIL_ANG: rad(RUPTURE),
  /** Share of the sled's speed that snow keeps, and what chunks keep of that. */
  CARRY: 0.34,
  CARRY_MOT: 0.22,
  /** Snow spreads outward and rises more than it would, to be seen from behind the sled. */
  ETALE_EXAG: 2.4,
  HAUT_EXAG: 2.2,

  // Shares of one throw. Chunks come with what is ploughed, in full from VOL_REF m³/s on.
  MOTTE: 0.3,
  VOL_REF: 0.35,
  GRAIN: 0.3,
  NU_PART: 0.31,

  // Air and ground. SETTLE is the speed left, each sixtieth of a second, to what
  // creeps along the ground.
  DRAG_QUAD: 0.225,
  SWIRL: 2.6,
  SPIN: 2.2,
  SETTLE: 0.86,
  SETTLE_MOT: 0.12,

  // Chunks: heavy, they fall and stay. Most are MED_MOTTE metres wide.
  MOT_SLOW: 0.55,
  /** Slip in m/s at which breaking up eats half of their speed. */
  FRAG_REF: 3,
  MED_MOTTE: 0.3,
  SIG_MOTTE: 0.55,
  MAX_MOTTE: 0.88,
  GROW_MOTTE: 0,
  LIFE_MOTTE: [3.2, 6] as Plage,
  G_MOTTE: 9.81,
  DRAG_MOTTE: 0.06,
  OP_MOTTE: 3.1,

  // Grains: fast and short.
  SIZE_GRAIN: [0.9, 2] as Plage,
  GROW_GRAIN: 0.25,
  LIFE_GRAIN: [0.3, 0.62] as Plage,
  G_GRAIN: 9.4,
  DRAG_GRAIN: 0.9,

  // Powder: the body of the plume.
  SIZE_POWD: [2, 4.6] as Plage,
  GROW_POWD: 1.3,
  LIFE_POWD: [0.8, 1.75] as Plage,
  G_POWDER: 8.64,
  DRAG_POWD: 1.3,

  // Cloud: the finest snow, which hangs in the air.
  NU_OP: 0.6,
  NU_VOL: 1,
  /** Metres of trail behind the sled, and its longest life in seconds. */
  NU_DIST: 35,
  NU_VIE_MAX: 6,
  SIZE_NUAGE: [3, 6.6] as Plage,
  GROW_NUAGE: 2.2,
  G_NUAGE: 1.6,
  DRAG_NUAGE: 3.2,
  NU_VEJ: 0.3,
  /** Seconds in which it appears. */
  NU_FONDU: 0.35,

  // A quick change of edge throws a burst: from this lean in rad/s and this speed in m/s on.
  CHECK_D: 1.7,
  CHECK_V: 7,
  CHECK_N: 90,
  /** Seconds that it lasts. */
  CHECK_S: 0.25,

  // Clods: how many a second at most, and their size in metres.
  MB_DEBIT: 45,
  MB_TMIN: 0.04,
  MB_TMAX: 0.08,

  // Factors for authors on size, rise, life and fall.
  SIZE_MUL: 1,
  PHI_MUL: 1,
  VIE_MUL: 1,
  CHUTE_MUL: 1,
};
