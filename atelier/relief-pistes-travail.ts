// One core's share of the piste relief.
import { chaqueLigne, donneesRecues } from './coeurs';
import { creeLigneRelief, N, type TravailRelief } from './relief-pistes';

chaqueLigne(N, creeLigneRelief(donneesRecues<TravailRelief>()));
