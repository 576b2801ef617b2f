// What each feature costs in an image of a ride that carves from edge to edge:
//
//   npm run build
//   node outils/lance.mjs tests/profil.ts [PLACE [WORD]]
//
// Places are those of tests/images/film.ts. Files whose name holds WORD are told by function; — stands
// for the renderer and the browser.
import { lieu, ouvrePlateau } from './outils/plateau';
import { profile } from './outils/profil';

const VIRAGE = 40;
const VIRAGES = 12;

const plateau = await ouvrePlateau({
  taille: '960x540',
  'sans-hud': false,
  brut: true,
  auteur: false,
});
const { keyboard } = plateau.page;
const [, , place = 'combe@300', detail] = process.argv;
const ou = lieu(place);

async function descend(): Promise<void> {
  await plateau.pose(ou);
  await keyboard.down('ArrowUp');
  await plateau.vit(180);
}

async function vire(): Promise<void> {
  for (let n = 0; n < VIRAGES; n++) {
    const touche = n % 2 ? 'ArrowLeft' : 'ArrowRight';
    await keyboard.down(touche);
    await plateau.vit(VIRAGE);
    await keyboard.up(touche);
  }
}

await descend();
const couts = await profile(plateau.page, VIRAGE * VIRAGES, vire, detail);
const lignes = [...couts].sort(([, a], [, b]) => b.ms - a.ms);
console.log('  ms/image  bytes/image');
for (const [fichier, { ms, octets }] of lignes) {
  if (ms < 0.002 && octets < 50) continue;
  console.log(`${ms.toFixed(3).padStart(10)}${octets.toFixed(0).padStart(13)}  ${fichier}`);
}
await plateau.ferme();
