/*
 * Checks the cutting of bytes into messages by itself, then how a line behaves whose program can't
 * be started.
 */
import { expect, test } from 'vitest';
import { decoupe, ouvreFil } from './fil-chromium';

test('messages are whole, however the bytes come', () => {
  const recus: string[] = [];
  const octets = Buffer.from('{"a":"é"}\0{}\0{"b":1}\0');
  // Size 1 parts the two bytes of `é`, 8 puts two zeros into one chunk, 11 ends a chunk right on a
  // zero, and 100 brings all 22 bytes at once.
  for (const taille of [1, 8, 11, 100]) {
    recus.length = 0;
    const lit = decoupe((message) => recus.push(message));
    for (let i = 0; i < octets.length; i += taille) lit(octets.subarray(i, i + taille));
    expect(recus).toEqual(['{"a":"é"}', '{}', '{"b":1}']);
  }
});

test('a browser that ends leaves no demand without an answer', async () => {
  const fil = ouvreFil('absent-de-cette-machine', []);
  // Asked before the failed start is reported, so it waits until `finit` answers it with null; the
  // one below comes after the end and is answered at once.
  expect(await fil.demande('Fetch.enable')).toBeNull();
  expect(await fil.fin).toEqual({ code: null, dit: expect.stringContaining('ENOENT') });
  expect(await fil.demande('Fetch.enable')).toBeNull();
});
