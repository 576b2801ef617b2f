import { expect, test } from 'vitest';
import { rassemble } from './rassemble';

const fichier = (commandes?: object) => async () => ({ commandes });

test('commands of all files join the core, and their values stay live', async () => {
  const M = { step: () => 'noyau' };
  let vent = 1;
  const lecteur = {
    get vent() {
      return vent;
    },
  };
  await rassemble(M, {
    './a.ts': fichier({ abri: () => 'abri' }),
    './b.ts': fichier(lecteur),
    './c.ts': fichier(),
  });
  vent = 2;
  expect(M).toMatchObject({ vent: 2 });
  expect(Object.keys(M)).toEqual(['step', 'abri', 'vent']);
});

test.each([
  ['of two files', {}, { './a.ts': fichier({ photo: 1 }), './b.ts': fichier({ photo: 2 }) }],
  ['of a file and the core', { photo: 0 }, { './b.ts': fichier({ photo: 2 }) }],
])('two commands %s with one name are an error', async (_nom, M, fichiers) => {
  await expect(rassemble(M, fichiers)).rejects.toThrow(/photo.*b\.ts/);
});
