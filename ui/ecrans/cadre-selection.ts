// One gold frame per screen lies over the selected button and slides to the next. It measures
// the button on every displayed image, so no late font, label or resize leaves it behind.

/** Slightly longer than the slide of the styles, which must not be cut short. */
const GLISSE_MS = 260;

interface Cadre {
  el: HTMLElement;
  raf: number;
  get: () => Element | null | undefined;
  cible: Element | null;
  /** The frame may slide until then; after it, it sticks to its button. */
  tGlisse: number;
  fixe: boolean;
}

const _hiMap = new WeakMap<HTMLElement, Cadre>();

function creeCadre(boite: HTMLElement): Cadre {
  if (getComputedStyle(boite).position === 'static') boite.style.position = 'relative';
  const el = boite.querySelector<HTMLElement>(':scope > .uiHi') ?? document.createElement('div');
  el.classList.add('uiHi');
  el.style.opacity = '0';
  const cadre = { el, raf: 0, get: () => null, cible: null, tGlisse: 0, fixe: false };
  _hiMap.set(boite, cadre);
  return cadre;
}

/** Frames what `get` answers inside `boite`, from the next image on, while `boite` shows. */
export function hiFollow(boite: HTMLElement | null, get: Cadre['get']): void {
  if (!boite) return;
  const cadre = _hiMap.get(boite) ?? creeCadre(boite);
  if (cadre.el.parentElement !== boite) boite.append(cadre.el);
  cadre.get = get;
  cadre.raf ||= requestAnimationFrame(() => suit(boite, cadre));
}

function suit(boite: HTMLElement, cadre: Cadre): void {
  cadre.raf = 0;
  const b = boite.getBoundingClientRect();
  if (b.width === 0 || b.height === 0) {
    cadre.el.style.opacity = '0';
    return;
  }
  const choisi = cadre.get();
  if (choisi) place(boite, b, cadre, choisi);
  else cadre.el.style.opacity = '0';
  cadre.raf = requestAnimationFrame(() => suit(boite, cadre));
}

function place(boite: HTMLElement, b: DOMRect, cadre: Cadre, choisi: Element): void {
  const { el } = cadre;
  const maintenant = performance.now();
  if (choisi !== cadre.cible || el.style.opacity !== '1') {
    // A frame that appears does so in place, without crawling from a corner.
    cadre.tGlisse = el.style.opacity === '1' ? maintenant + GLISSE_MS : 0;
    cadre.cible = choisi;
  }
  const fixe = maintenant > cadre.tGlisse;
  if (fixe !== cadre.fixe) {
    cadre.fixe = fixe;
    el.classList.toggle('hiFixe', fixe);
  }
  const r = choisi.getBoundingClientRect();
  el.style.width = `${r.width}px`;
  el.style.height = `${r.height}px`;
  const x = r.left - b.left - boite.clientLeft + boite.scrollLeft;
  const y = r.top - b.top - boite.clientTop + boite.scrollTop;
  el.style.transform = `translate(${x}px, ${y}px)`;
  el.style.opacity = '1';
}
