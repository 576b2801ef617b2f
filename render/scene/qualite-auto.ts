// Lowers resolution, shadows and snowfall when a descent runs slowly, one step at a time, and
// tries a step back up once it has run smoothly for a while. It measures real descents only, and
// never goes above what the player has chosen.
import { muet } from '../../commun/muet';

export interface BaseQualite {
  /** Resolution factor, up to 1. */
  resolution: number;
  /** Shadow level: -1 off, else 0 (finest) and up. */
  ombres: number;
}

export interface ProfilQualite extends BaseQualite {
  /** Share of the falling flakes that is drawn. */
  flocons: number;
}

/** From the full picture to the lightest. */
const PROFILS_AUTO: readonly ProfilQualite[] = [
  { resolution: 1, ombres: 0, flocons: 1 },
  { resolution: 0.85, ombres: 0, flocons: 1 },
  { resolution: 0.7, ombres: 2, flocons: 0.8 },
  { resolution: 0.55, ombres: 2, flocons: 0.6 },
  { resolution: 0.55, ombres: -1, flocons: 0.45 },
];
const DERNIER = PROFILS_AUTO.length - 1;

/** A level found good is remembered for a week, for one screen and one set of manual choices. */
export const CLE_QUALITE_AUTO = 'crivane.qualiteAuto.v1';
const VALIDITE_MS = 7 * 24 * 3600 * 1000;

/** A window of measure, and the time after an interruption that no window sees. */
const FENETRE_MS = 2500;
const IMAGES_MIN = 20;
const CHAUFFE_MS = 2500;
/** An image that lasts longer is a stall; that many in a row are a slow machine. */
const ACCROC_MS = 1000;
const ACCROCS_DE_SUITE = 3;

/** Images a second, and 75th percentile of their length in ms, on a screen that shows `RYTHME`. */
const RYTHME = 60;
const LENT = { fps: 55, p75: 18.2 };
const RAPIDE = { fps: 58, p75: 18.5 };
const EFFONDRE_FPS = 35;
const LENTES_DE_SUITE = 2;
/** A level is faster than another when its images last less than this part of the other's. */
const PLUS_VITE = 0.98;
/** Images come evenly when the long ones last less than this many short ones. */
const REGULIER = 1.2;
/** Smooth time before a try one step up, before that try has passed, and lock after a failed one. */
const MONTEE_MS = 30_000;
const REUSSITE_MS = 10_000;
const VERROU_MS = 120_000;

/** What a level applies over the player's own choices. */
export function profilAuto(niveau: number, base: BaseQualite): ProfilQualite {
  const p = PROFILS_AUTO[niveau];
  const coupees = base.ombres === -1 || p.ombres === -1;
  return {
    resolution: Math.min(base.resolution, p.resolution),
    ombres: coupees ? -1 : Math.max(base.ombres, p.ombres),
    flocons: p.flocons,
  };
}

interface Options {
  base: BaseQualite;
  actif?: boolean;
  /** Without a remembered level it starts with the lightest picture. */
  leger?: boolean;
  /** Text that changes with the screen and with the manual choices. */
  signature: string;
  stockage: Pick<Storage, 'getItem' | 'setItem'>;
  applique: (profil: ProfilQualite) => void;
  /** Milliseconds since 1970. */
  maintenant?: () => number;
}

export type QualiteAuto = ReturnType<typeof creeQualiteAuto>;

/** Applies the remembered level, or the full picture, at once. */
export function creeQualiteAuto(o: Options) {
  const { stockage, applique, maintenant = Date.now } = o;
  let { base, signature, actif = true } = o;
  const connu = litNiveau();
  let niveau = connu?.niveau ?? (o.leger ? DERNIER : 0);
  /** Images that the screen shows in a second, as far as they are fewer than usual. */
  let rythme = connu?.rythme ?? RYTHME;
  let restaure = connu !== null;
  let confirme = restaure;
  let changements = 0;
  let mesure: { fps: number; p75_ms: number; images: number } | null = null;

  let avant: number | null = null;
  let chauffe = CHAUFFE_MS;
  const images: number[] = [];
  let total = 0;
  let accrocs = 0;
  let lentes = 0;
  let fluide = 0;
  /** How long images lasted on each level when it was left for a lighter one, on this screen. */
  const durees: number[] = [];
  let essai = false;
  let verrou = 0;

  function litNiveau(): { niveau: number; rythme: number } | null {
    try {
      const m = JSON.parse(stockage.getItem(CLE_QUALITE_AUTO) ?? 'null');
      const age = maintenant() - m?.date;
      const valable = m?.signature === signature && age >= 0 && age < VALIDITE_MS;
      const { niveau: n, rythme: r } = m ?? {};
      // Without a pace, a slow screen may have been taken for a slow card.
      if (!valable || !Number.isInteger(n) || n < 0 || n > DERNIER || !(r > 0)) return null;
      return { niveau: n, rythme: Math.min(r, RYTHME) };
    } catch (e) {
      muet(e, 'qualite-auto:lecture');
      return null;
    }
  }

  function retient(): void {
    confirme = true;
    try {
      const date = maintenant();
      stockage.setItem(CLE_QUALITE_AUTO, JSON.stringify({ signature, niveau, date, rythme }));
    } catch (e) {
      muet(e, 'qualite-auto:ecriture');
    }
  }

  const profil = (): ProfilQualite => (actif ? profilAuto(niveau, base) : { ...base, flocons: 1 });

  function videFenetre(): void {
    images.length = 0;
    total = 0;
  }

  function interrompt(): void {
    avant = null;
    chauffe = CHAUFFE_MS;
    accrocs = 0;
    lentes = 0;
    fluide = 0;
    videFenetre();
  }

  function change(n: number): void {
    niveau = n;
    changements++;
    confirme = false;
    interrompt();
    applique(profil());
  }

  function baisse(duree: number): void {
    if (essai) verrou = VERROU_MS;
    essai = false;
    durees[niveau] = duree;
    change(niveau + 1);
  }

  /**
   * The lightest picture is slow, too. When the first was no slower, it isn't the card that holds them
   * up: the first returns, and is judged by what the screen shows. A card that is too weak for the first
   * may reach that pace further down: then images come evenly, and the finest of such levels returns.
   */
  function suitEcran(duree: number, regulier: boolean): boolean {
    const premier = durees.findIndex((d) => d > 0);
    const aussiVite = durees.findIndex((d) => duree >= d * PLUS_VITE);
    if (aussiVite < 0 || (aussiVite > premier && !regulier)) return false;
    rythme = 1000 / duree;
    essai = false;
    change(aussiVite);
    return true;
  }

  function accroc(t: number, duree: number): void {
    const deSuite = accrocs + 1;
    interrompt();
    if (deSuite >= ACCROCS_DE_SUITE && niveau < DERNIER) baisse(duree);
    else [avant, accrocs] = [t, deSuite];
  }

  function juge(): void {
    images.sort((a, b) => a - b);
    const part = (p: number): number => images[Math.floor(p * images.length)];
    const p75 = part(0.75);
    const regulier = part(0.9) < REGULIER * part(0.1);
    // Without the few longest, which may be hitches.
    const courantes = images.slice(0, Math.ceil(0.96 * images.length));
    const duree = courantes.reduce((a, b) => a + b) / courantes.length;
    const fps = (images.length * 1000) / total;
    mesure = {
      fps: Math.round(fps * 10) / 10,
      p75_ms: Math.round(p75 * 100) / 100,
      images: images.length,
    };
    if (fps >= RAPIDE.fps) rythme = RYTHME;
    const lenteur = RYTHME / rythme;
    const lente = fps * lenteur < LENT.fps && p75 > LENT.p75 * lenteur;
    lentes = lente ? lentes + 1 : 0;
    fluide = fps * lenteur >= RAPIDE.fps && p75 < RAPIDE.p75 * lenteur ? fluide + total : 0;
    videFenetre();
    const effondree = fps * lenteur < EFFONDRE_FPS;
    if (lente && niveau < DERNIER && (essai || lentes >= LENTES_DE_SUITE || effondree)) {
      baisse(duree);
    } else if (lente && niveau === DERNIER && !confirme && suitEcran(duree, regulier)) {
      // Its level has just begun.
    } else if (fluide >= MONTEE_MS && niveau > 0 && verrou === 0) {
      essai = true;
      change(niveau - 1);
    } else if (!lente || niveau === DERNIER) {
      if (!confirme) retient();
      if (fluide >= REUSSITE_MS) essai = false;
    }
  }

  applique(profil());

  return {
    /** One displayed image at `t` ms; `eligible` while a descent is really being ridden. */
    note(t: number, eligible: boolean): void {
      if (!actif || !eligible || !Number.isFinite(t)) {
        if (avant !== null) interrompt();
        return;
      }
      const duree = avant === null ? null : t - avant;
      avant = t;
      if (duree === null) return;
      if (duree > ACCROC_MS) {
        accroc(t, duree);
        return;
      }
      accrocs = 0;
      if (duree <= 0) {
        interrompt();
        return;
      }
      if (chauffe > 0) {
        chauffe -= duree;
        return;
      }
      verrou = Math.max(0, verrou - duree);
      images.push(duree);
      total += duree;
      if (total >= FENETRE_MS && images.length >= IMAGES_MIN) juge();
    },
    interrompt,
    active(on: boolean): void {
      if (on === actif) return;
      actif = on;
      interrompt();
      applique(profil());
    },
    /**
     * The player has chosen by hand. Under light settings a weak card looks like a slow screen, so the pace
     * is measured anew.
     */
    base(choix: BaseQualite): void {
      base = { ...choix };
      confirme = false;
      rythme = RYTHME;
      durees.length = 0;
      interrompt();
      applique(profil());
    },
    /**
     * The screen or the manual choices have changed: the level that is remembered for them applies, as
     * for whoever begins in a window and rides in full screen. Without one the level stays, but must
     * prove itself.
     */
    redimensionne(nouvelle: string): void {
      signature = nouvelle;
      durees.length = 0;
      interrompt();
      const retenu = litNiveau();
      confirme = restaure = retenu !== null;
      if (!retenu) return;
      ({ niveau, rythme } = retenu);
      essai = false;
      applique(profil());
    },
    etat: () => ({
      actif,
      niveau,
      restaure,
      confirme,
      changements,
      rythme,
      mesure,
      profil: profil(),
    }),
  };
}

let qualite: QualiteAuto | null = null;

/** The game's controller; null until the page has started. */
export function qualiteAuto(): QualiteAuto | null {
  return qualite;
}

export function qualiteAutoPose(q: QualiteAuto): void {
  qualite = q;
}
