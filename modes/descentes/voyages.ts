// Places to travel to, races then slopes, and the travel itself.

export interface Destination {
  fam: 'course' | 'sommet';
  /** Index of the race or of the slope. */
  i: number;
  nom: string;
  u: number;
  v: number;
  detail: string;
  /** Best time as text, empty without one. */
  rec: string;
}

/** Every destination, from the live tables. */
export function _carteCoursesListe(): Destination[] {
  return [];
}

export function _voyEtiquette(e: Destination | undefined): string {
  return e?.nom ?? '';
}

/** Address of the destination's icon. */
export function _voyIcone(_e: Destination | undefined): string {
  return '';
}

/** Takes the rider there behind the ink, then calls `apres` at full ink. */
export function _voyageVers(_e: Destination | undefined, _apres?: () => void): void {}
