import { fabriqueTout } from './atelier';

await fabriqueTout(process.argv.slice(2));
