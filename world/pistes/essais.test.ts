/*
 * Tests two trials that are switched by the page's address: readable pistes with their checkbox,
 * and snow light by slope, which edits shader text. A stubbed document stands in for the page, and
 * shaders are plain strings, so neither browser nor renderer is needed.
 */
import { Color, MeshLambertMaterial, MeshStandardMaterial, Vector3 } from 'three';
import { afterEach, expect, test, vi } from 'vitest';
import {
  cleLumiereNeige,
  greffeLumiereNeige,
  lumiereNeigeRegle,
  lumiereNeigeSource,
} from '../../render/neige/neige-lumiere';
import type { Shader } from '../../render/scene/greffe-cle';
import { creeEssaiPistes } from './pistes-lisibles';

interface Faux {
  id: string;
  checked: boolean;
  change?: () => void;
  append(...enfants: unknown[]): void;
  addEventListener(nom: string, fait: () => void): void;
}

/** As much of a page as a panel needs; answers all that is made in it. */
function page(): Faux[] {
  const faits: Faux[] = [];
  const createElement = (): Faux => {
    const faux: Faux = {
      id: '',
      checked: false,
      append() {},
      // Keeps the last listener whatever the event's name, so that a test can fire it by hand.
      addEventListener: (_nom, fait) => void (faux.change = fait),
    };
    faits.push(faux);
    return faux;
  };
  vi.stubGlobal('document', { createElement, body: { append() {} } });
  return faits;
}
afterEach(() => vi.unstubAllGlobals());

test.each([
  ['', 0, true],
  ['?pistes=oui', 0, true],
  ['?pistes=essai', 1, false],
  ['?pistes=lisibles', 1, true],
])('readable pistes at the address "%s"', (adresse, panneaux, actif) => {
  const faits = page();
  const essai = creeEssaiPistes();
  essai.installe(adresse);
  expect(faits.filter(({ id }) => id === 'essai-pistes')).toHaveLength(panneaux);
  expect(essai.regle().actif).toBe(actif);
  const coche = faits.find(({ id }) => id === 'pistes-lisibles');
  // Addresses that open no panel make no checkbox, so their rows end here.
  if (!coche) return;
  expect(coche.checked).toBe(actif);
  // Setting the fake's checked fires nothing, so the handler is called next. For "?pistes=essai"
  // the box goes from false to true and the uniform to 1.
  coche.checked = !actif;
  coche.change?.();
  expect(essai.uniforme.value).toBe(actif ? 0 : 1);
});

const LUSTRE = 'gl_FragColor.rgb += uRimCol*rim*uRimStr*gOtLum;';

/** Program of a material after the trial's edit. */
function programme(mat: MeshStandardMaterial | MeshLambertMaterial, texte = LUSTRE): string {
  // The edit writes into this object, so its text is read back afterwards.
  const shader = { uniforms: {}, fragmentShader: texte } as Shader;
  greffeLumiereNeige(mat, shader);
  return shader.fragmentShader;
}

test('light by slope costs nothing unless the address asks, and then reaches snow alone', () => {
  const [neige, pierre, couronne] = [
    new MeshStandardMaterial(),
    new MeshStandardMaterial(),
    new MeshLambertMaterial(),
  ];
  // This flag marks a material as snow; pierre goes without it and must stay untouched.
  neige.userData.neigeSurface = couronne.userData.neigeSurface = true;
  const source = (adresse: string) =>
    lumiereNeigeSource({ value: new Vector3(0, 0, 1) }, new Color(0xffffff), adresse);

  expect(source('?neige-lumiere=oui')).toMatchObject({ disponible: false, actif: false });
  // Asking for the light cannot turn it on while the address has not made it available.
  expect(lumiereNeigeRegle(true).actif).toBe(false);
  expect([cleLumiereNeige(neige), programme(neige)]).toEqual(['', LUSTRE]);

  expect(source('?neige-lumiere=1')).toMatchObject({ disponible: true, actif: true });
  expect(source('?neige-lumiere=essai')).toMatchObject({ disponible: true, actif: false });
  // The last address left the light available but off, and the key is still set: key and edit
  // follow availability, not the switch.
  expect(cleLumiereNeige(neige)).not.toBe('');
  expect([cleLumiereNeige(pierre), programme(pierre)]).toEqual(['', LUSTRE]);
  expect(programme(neige)).toContain('USE_SHEEN');
  expect(programme(couronne)).not.toContain('USE_SHEEN');
  expect(programme(couronne)).toContain('uNeigeLumDir');
  // The line to be edited must occur just once; doubled, it throws.
  expect(() => programme(neige, LUSTRE + LUSTRE)).toThrow('ambigu');
  // The source outlives each call, so an empty address puts it back for whatever runs next.
  source('');
});
