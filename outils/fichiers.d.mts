/**
 * Lets TypeScript check calls into the plain JavaScript of `fichiers.mjs`. Nothing derives these
 * signatures from it: whoever changes a function there changes it here.
 */
export function peutEcrire(dossier: string): boolean;
export function disquePlein(e: Error): string;
export function refusDuDisque(e: Error): string;
export function vit(processus: number): boolean;
export function remplace(fichier: string, octets: string | Uint8Array): void;
export function lisMemoire(fichier: string): unknown;
export function sommes(fichiers: string[]): Record<string, string>;
export function inchanges(connues: Record<string, string>): boolean;
export function entiers(tailles: Record<string, number>): boolean;
