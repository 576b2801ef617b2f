// The window may close at any moment of a ride. What a game reaches is written at once to small live
// keys, and to the saved game at the next pause or finish only. So the game being played is marked: a
// start that finds the mark adds to that game what the live keys hold.
import { muet } from '../../commun/muet';
import { etatLuge } from '../../etat/etat-luge';
import { chasseCompte, chasseUnion, etatChasse } from './etoiles-trouvees';
import { medDesRecords } from './medailles-jeu';
import { nomParDefaut } from './parties-liste';
import { records } from './records';
import {
  CLE_EN_JEU,
  ecritParties,
  PARTIES_MAX,
  type Partie,
  texteEnJeu,
} from './sauvegarde-locale';
import { tempsPourSlot, tempsReunis } from './temps';

/** Marks the game whose progress the live keys hold; null when none is played. */
export function partieMarque(id: number | null): void {
  try {
    localStorage.setItem(CLE_EN_JEU, texteEnJeu(id ?? 0));
  } catch (e) {
    muet(e, 'parties:marque');
  }
}

/** Completes the marked game in the list, and stores it. Only while nobody plays. */
export function reprendInterrompue(parties: Partie[]): void {
  const id = Number(localStorage.getItem(CLE_EN_JEU));
  if (!(id > 0) || !complete(parties, id)) return;
  try {
    ecritParties(localStorage, parties);
    partieMarque(null);
  } catch (e) {
    // The mark stays: once there is room, the next reading stores it.
    muet(e, 'parties:interrompue');
  }
}

/** Adds the live progress to game `id`; false when there is nothing to keep. */
function complete(parties: Partie[], id: number): boolean {
  const place = parties.findIndex((p) => p.id === id);
  const avant: Partie | undefined = parties[place];
  const temps = tempsReunis(avant?.temps, records);
  const partie: Partie = {
    ...(avant ?? { id, neon: '', glass: false, nom: nomParDefaut(parties) }),
    ts: Date.now(),
    chasse: chasseUnion(avant?.chasse, etatChasse.chasseMask),
    temps: tempsPourSlot(temps),
    medailles: medDesRecords(temps),
    tricksBest: Math.max(Number(avant?.tricksBest) || 0, etatLuge.scoreRecord),
  };
  if (avant) {
    parties[place] = partie;
    return true;
  }
  const epreuves = Object.keys({ ...temps.d, ...temps.c }).length;
  const acquis = chasseCompte(partie.chasse) + epreuves + etatLuge.scoreRecord;
  if (acquis === 0 || parties.length >= PARTIES_MAX) return false;
  parties.unshift(partie);
  return true;
}
