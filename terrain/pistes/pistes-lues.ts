// The file of the pistes' traces, read once for all who ask for it at the start.
import { type TracePiste, tracesLues } from './pistes';

let lecture: Promise<TracePiste[]> | null = null;

async function lis(): Promise<TracePiste[]> {
  const reponse = await fetch('./assets/img/Relief/pistes.json', { cache: 'no-store' });
  if (!reponse.ok) throw new Error(`pistes.json : HTTP ${reponse.status}`);
  return tracesLues(await reponse.json());
}

/** Fails when the file can't be read; whoever asks next tries again. */
export function pistesLues(): Promise<TracePiste[]> {
  lecture ??= lis().catch((e) => {
    lecture = null;
    throw e;
  });
  return lecture;
}
