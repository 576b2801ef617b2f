// Icon of the window: the sled in front of the moon.
import { LUGE } from './icones';
import { figure, svg } from './trait';

/**
 * The sky, moon and two snow bands are cut to the rounded square; the sled comes after that group,
 * so its corners can't clip it. Its 15° follows the upper band: 6.4 down over 24 across is 14.9°.
 */
export const favicon = () =>
  svg(`<defs><linearGradient id="n" x2="0" y2="1"><stop stop-color="#15233f"/><stop offset="1" stop-color="#3b4586"/></linearGradient>
<clipPath id="c"><rect x=".5" y=".5" width="23" height="23" rx="5.4"/></clipPath></defs>
<g clip-path="url(#c)"><rect width="24" height="24" fill="url(#n)"/>
<circle cx="12.6" cy="9.6" r="7" fill="#ffe9bd"/><circle cx="10" cy="6.6" r="1.3" fill="#f6d08a"/><circle cx="16" cy="8" r=".9" fill="#f6d08a"/>
<path d="M0 15.4L24 21.8V24H0z" fill="#e4dcff"/><path d="M0 18L24 23.400V24H0z" fill="#c7b6ff"/></g>
<g transform="translate(11.6 13.3) rotate(15) scale(.92)">${figure(LUGE)}</g>`);
