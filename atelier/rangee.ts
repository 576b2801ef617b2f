// One row of workshops, beside another.
import { workerData } from 'node:worker_threads';
import { enchaine } from './atelier';

await enchaine(workerData);
