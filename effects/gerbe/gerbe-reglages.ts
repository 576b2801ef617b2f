// Settings of thrown snow: every engine reads them as it goes.

export const G3 = {
  /** Puffs that an engine holds unless it is told otherwise, and how much each covers. */
  MAX: 6400,
  OP: 0.1,

  // Drawing. A size unit is 1/9 m; on a picture 900 px high it is PERSP / distance pixels wide.
  M_TO_SIZE: 9,
  PERSP: 170,
  /** Metres from the camera within which a puff fades. */
  NEAR_FADE: 2.2,
  /** How much puffs before the moon light up. */
  BACKLIGHT: 1.15,

  // Air and ground.
  DRAG_QUAD: 0.225,
  SWIRL: 2.6,
  SPIN: 2.2,
  /** Speed that is left, each step, to what creeps along the ground. */
  SETTLE: 0.86,

  // Cloud: the finest snow, which hangs in the air.
  NU_OP: 0.6,
  NU_VOL: 1,
  /** Longest life in seconds. */
  NU_VIE_MAX: 6,
  SIZE_NUAGE: [3, 6.6] as [number, number],
  GROW_NUAGE: 2.2,
  G_NUAGE: 1.6,
  DRAG_NUAGE: 3.2,
  /** Seconds in which it appears. */
  NU_FONDU: 0.35,
};
