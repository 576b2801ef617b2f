// Pictures of races and descents: one for each role, on every screen that shows it.

export const ICN_COURSE = './assets/img/Icn/gate-96.png';
export const ICN_DOWNHILL = './assets/img/Icn/mountain-96.png';
/** Before the name of the race under way. */
export const CR_ICN_START = './assets/img/Icn/start-96.png';
export const TROPHEE_ICON = './assets/img/Icn/Trophe.png';
export const ICN_AIDE = './assets/img/Icn/Info.svg';
