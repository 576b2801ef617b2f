import { clampv } from '../../commun/calcul';
import type { ContoursColores, SujetsContours } from '../hors-jeu/contours-coques';

export const reglages = {
  ENABLE_CONTOURS_COLORES: false,
  /** Width in pixels. */
  CONTOURS_COLORES_EPAISSEUR: 1.15,
  CONTOURS_COLORES_INTENSITE: 0.72,
};

let _contoursColores: ContoursColores | null = null;
/** Those of the last image. */
let _sujets: SujetsContours | null = null;

const nombre = (v: number, max: number): number => clampv(Number(v) || 0, 0, max);

export interface ReglageContours {
  actif?: boolean;
  epaisseur?: number;
  intensite?: number;
}

/** Tunes them: a record, or a switch, or a strength from 0 to 1. Tells how things stand. */
export async function contoursColoresRegle(o: ReglageContours | boolean | number = {}) {
  if (typeof o === 'boolean') o = { actif: o };
  else if (typeof o === 'number') o = { intensite: o };
  const r = reglages;
  r.ENABLE_CONTOURS_COLORES = o.actif ?? r.ENABLE_CONTOURS_COLORES;
  if (o.epaisseur !== undefined) r.CONTOURS_COLORES_EPAISSEUR = nombre(o.epaisseur, 4);
  if (o.intensite !== undefined) r.CONTOURS_COLORES_INTENSITE = nombre(o.intensite, 1);
  if (r.ENABLE_CONTOURS_COLORES && !_contoursColores) {
    const { ContoursColores } = await import('../hors-jeu/contours-coques');
    _contoursColores = new ContoursColores();
  }
  // Else it would count the outlines of the image before.
  if (_sujets) contoursColoresMaj(_sujets);
  const coques = _contoursColores?.etat() ?? { coques_luge: 0, coques_decor: 0, visibles: 0 };
  return {
    actif: r.ENABLE_CONTOURS_COLORES,
    epaisseur_px: r.CONTOURS_COLORES_EPAISSEUR,
    intensite: r.CONTOURS_COLORES_INTENSITE,
    ...coques,
  };
}

/** Each image, right before it is drawn. */
export function contoursColoresMaj(sujets: SujetsContours): void {
  _sujets = sujets;
  const { ENABLE_CONTOURS_COLORES, CONTOURS_COLORES_EPAISSEUR, CONTOURS_COLORES_INTENSITE } =
    reglages;
  const intensite = ENABLE_CONTOURS_COLORES ? CONTOURS_COLORES_INTENSITE : 0;
  _contoursColores?.maj(sujets, CONTOURS_COLORES_EPAISSEUR, intensite);
}
