// One core's share of the base relief.
import { donneesRecues } from './coeurs';
import { dresseRelief } from './relief';

dresseRelief(donneesRecues());
