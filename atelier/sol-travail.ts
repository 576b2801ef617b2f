// One core's share of the baked ground.
import { donneesRecues } from './coeurs';
import { cuitSol } from './sol';

cuitSol(donneesRecues());
