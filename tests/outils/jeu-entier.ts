// Compares the whole game before and after something: every variable of its modules and all that
// hangs from them, the page and the store. So a test sees what no list of records would.
//
//   const avant = await photographie(page, ['step', 'pump']);
//   await page.evaluate(() => __M.pump());
//   const ecarts = await avant.compare();   // ['Z.score: 0 → 120']
//
// Time must stand still meanwhile (`horloge.ts`). Names of variables are those of the built page:
// fields keep theirs.
import type { CDPSession, Page } from 'playwright-core';

interface Photo {
  /** What differs now, by its path; at most a few hundred. */
  compare(): Promise<string[]>;
}

/** Handles of the variables of each module that one of the console's `commandes` is written in. */
async function modules(cdp: CDPSession, commandes: readonly string[]): Promise<string[]> {
  const trouves = new Map<string, string>();
  for (const nom of commandes) {
    const { result } = await cdp.send('Runtime.evaluate', {
      expression: `__M[${JSON.stringify(nom)}]`,
    });
    if (result.type !== 'function' || !result.objectId) continue;
    const { internalProperties } = await cdp.send('Runtime.getProperties', {
      objectId: result.objectId,
      ownProperties: true,
    });
    const liste = internalProperties?.find((p) => p.name === '[[Scopes]]')?.value?.objectId;
    const lieu = internalProperties?.find((p) => p.name === '[[FunctionLocation]]')?.value?.value;
    if (!liste) continue;
    const portees = await cdp.send('Runtime.getProperties', {
      objectId: liste,
      ownProperties: true,
    });
    for (const { value } of portees.result) {
      // The last one is the page's own.
      if (!value?.objectId || !/^Module/.test(value.description ?? '')) continue;
      trouves.set(lieu?.scriptId ?? nom, value.objectId);
    }
  }
  return [...trouves.values()];
}

/**
 * Runs in the page. Without an earlier picture it takes one; with one it tells what differs, except
 * what `permis` matches. Each module comes as a record of its variables.
 */
function releve(
  permis: string[],
  ...scopes: { object: Record<string, unknown> }[]
): string[] | number {
  const portees = scopes.map((s) => s.object);
  type Contenu = Map<unknown, unknown>;
  interface Vu {
    chemin: string;
    contenu: Contenu;
  }
  const global = globalThis as unknown as {
    __photo?: { racines: Contenu[]; vus: Map<object, Vu> };
  };

  const somme = (a: ArrayBufferView): number => {
    const n = a.byteLength >> 2;
    const mots =
      a.byteOffset % 4 === 0
        ? new Uint32Array(a.buffer, a.byteOffset, n)
        : new Uint8Array(a.buffer, a.byteOffset, a.byteLength);
    let h = a.byteLength;
    for (let i = 0; i < mots.length; i++) h = Math.imul(h ^ mots[i], 0x01000193);
    return h;
  };
  const contenu = (o: object): Contenu => {
    if (ArrayBuffer.isView(o)) return new Map([[`${o.byteLength} octets`, somme(o)]]);
    if (o instanceof Map) return new Map(o);
    if (o instanceof Set) return new Map([...o].map((v, i) => [i, v]));
    if (o instanceof Element) {
      const textes = [...o.childNodes].filter((n) => n.nodeType === Node.TEXT_NODE);
      const attributs = [...o.attributes].map((a) => [a.name, a.value] as const);
      return new Map<unknown, unknown>([
        ...attributs,
        ['texte', textes.map((n) => n.nodeValue).join('')],
        ...[...o.children].map((e, i) => [`${i}:${e.id || e.className || e.tagName}`, e] as const),
      ]);
    }
    const c: Contenu = new Map();
    for (const cle of Object.keys(o)) c.set(cle, (o as Record<string, unknown>)[cle]);
    return c;
  };
  const suit = (v: unknown): v is object =>
    typeof v === 'object' && v !== null && !(v instanceof Element && !document.body.contains(v));
  const dit = (v: unknown): string => {
    if (!suit(v)) return String(v).slice(0, 60);
    const nom = v.constructor?.name ?? 'Object';
    return nom === 'Object' ? `{${Object.keys(v).slice(0, 4)}}` : nom;
  };

  const racines = [
    ...portees.map((p) => new Map<unknown, unknown>(Object.keys(p).map((cle) => [cle, p[cle]]))),
    new Map<unknown, unknown>([['page', document.body]]),
    new Map<unknown, unknown>(
      Object.entries(localStorage).map(([cle, v]) => [`magasin ${cle}`, v]),
    ),
  ];

  if (global.__photo) {
    const { racines: avant, vus } = global.__photo;
    delete global.__photo;
    const ecarts: string[] = [];
    const tus = permis.map((p) => new RegExp(p));
    const compare = (chemin: string, a: Contenu, b: Contenu): void => {
      for (const cle of new Set([...a.keys(), ...b.keys()])) {
        const [x, y] = [a.get(cle), b.get(cle)];
        if (Object.is(x, y) || typeof x === 'function') continue;
        // The same, but for its last digits.
        if (typeof x === 'number' && Math.abs(x - Number(y)) < 1e-6) continue;
        const nom = typeof cle === 'object' ? dit(cle) : String(cle);
        const ecart = `${chemin}${nom}: ${dit(x)} → ${dit(y)}`;
        if (ecarts.length < 400 && !tus.some((p) => p.test(ecart))) ecarts.push(ecart);
      }
    };
    racines.forEach((r, i) => {
      compare('', avant[i], r);
    });
    for (const [o, vu] of vus) compare(`${vu.chemin}.`, vu.contenu, contenu(o));
    return ecarts;
  }

  const vus = new Map<object, Vu>();
  const file: [string, unknown][] = racines.flatMap((r) =>
    [...r].map(([cle, v]): [string, unknown] => [String(cle), v]),
  );
  for (let i = 0; i < file.length; i++) {
    const [chemin, o] = file[i];
    if (!suit(o) || o === globalThis || vus.has(o)) continue;
    const c = contenu(o);
    vus.set(o, { chemin, contenu: c });
    for (const [cle, v] of c) {
      if (suit(v) && !vus.has(v))
        file.push([`${chemin}.${typeof cle === 'object' ? '…' : String(cle)}`, v]);
    }
  }
  global.__photo = { racines, vus };
  return vus.size;
}

/**
 * Pictures the game. `commandes`: one command of each file whose variables count; `permis`: differences
 * that may be.
 */
export async function photographie(
  page: Page,
  commandes: readonly string[],
  permis: readonly RegExp[] = [],
): Promise<Photo> {
  const cdp = await page.context().newCDPSession(page);
  const appelle = async (): Promise<unknown> => {
    const ids = await modules(cdp, commandes);
    const { result, exceptionDetails } = await cdp.send('Runtime.callFunctionOn', {
      functionDeclaration: releve.toString(),
      objectId: ids[0],
      arguments: [{ value: permis.map((p) => p.source) }, ...ids.map((objectId) => ({ objectId }))],
      returnByValue: true,
    });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description);
    return result.value;
  };
  const n = await appelle();
  if (!(Number(n) > 10_000)) throw new Error(`Only ${n} objects of the game were found.`);
  return {
    async compare() {
      const ecarts = (await appelle()) as string[];
      await cdp.detach();
      return ecarts;
    },
  };
}
