// `npm run dev`: builds the page again at each change and serves it with the author's tools open.
import { resolve } from 'node:path';
import { build, type InlineConfig } from 'vite';
import { echoue, fabriqueTout } from '../atelier/atelier';
import { ouvreServeur } from '../shell/serveur';
import { reglagesVite, SCRIPTS, videConstruction } from './construit';

/** Always the same, since the browser keeps an author's games by address. */
const PORT = 4173;

await fabriqueTout().catch(echoue);
const serveur = await ouvreServeur(resolve('en-ligne'), PORT).catch((e: NodeJS.ErrnoException) => {
  if (e.code !== 'EADDRINUSE') throw e;
  console.error(`Port ${PORT} is taken: is the game served already, in another terminal?`);
  process.exit(1);
});
videConstruction();
for (const script of SCRIPTS) {
  const reglages: InlineConfig = reglagesVite(script);
  const veille = await build({
    ...reglages,
    build: { ...reglages.build, watch: {}, minify: false },
    plugins: [{ name: 'recharge', writeBundle: () => serveur.recharge() }],
  });
  // Whoever opens the address as soon as it is printed finds the whole game.
  await new Promise<void>((pret) => {
    if (!('on' in veille)) return pret();
    veille.on('event', ({ code }) => {
      if (code === 'END') pret();
    });
  });
}
console.log(`Crivane : ${serveur.adresse}`);
