// Groomers that roam the pistes.
import type { Camera } from 'three';

/**
 * Each image, at the title too; `gele`: they stand still. Their engine is heard from `camera`.
 * Neutral: no groomer.
 */
export function majDameuses(_camera: Camera, _gele: boolean): void {}
