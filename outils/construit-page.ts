/*
 * Runs the build when loaded; a failed build fails the command.
 */
import { construit } from './construit';

await construit();
