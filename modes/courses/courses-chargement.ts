// Icons of the screens about races. The races themselves aren't loaded yet.

export const ICN_COURSE = './assets/img/Icn/gate-96.png';
export const ICN_DOWNHILL = './assets/img/Icn/mountain-96.png';
