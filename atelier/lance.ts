/*
 * Hands the command-line arguments to `fabriqueTout` and a rejection to `echoue`.
 */
import { echoue, fabriqueTout } from './atelier';

await fabriqueTout(process.argv.slice(2)).catch(echoue);
