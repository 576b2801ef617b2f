// Only root can give a file away, so only root can try what happens to the player after a start as root.
import { spawnSync } from 'node:child_process';
import { chmodSync, chownSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { dossierJoueur } from './dossier-joueur';
import { verifieEcriture } from './magasin-pret';
import { lieuMagasin } from './parties-gardees';

// Everything that exists now counts as closed to the player, so in this process `verifieEcriture`
// decides by the mode bits alone. The script started below runs in a process of its own, with the
// real function.
vi.mock('../outils/fichiers.mjs', () => ({ peutEcrire: () => false }));

const essai = mkdtempSync(join(tmpdir(), 'crivane-'));
afterAll(() => rmSync(essai, { recursive: true }));

const JOUEUR = 1234;

test.runIf(process.getuid?.() === 0)('files that the player can’t write are named', () => {
  vi.stubEnv('XDG_DATA_HOME', essai);
  const store = lieuMagasin('fenetre');
  mkdirSync(store, { recursive: true });
  const journal = join(store, '000003.log');
  const verrou = join(store, 'LOCK');
  for (const fichier of [journal, verrou]) writeFileSync(fichier, '', { mode: 0o600 });
  spawnSync('chown', ['-R', String(JOUEUR), essai]);

  const script = '.cache/essai-magasin.ts';
  // The script gives up root for good, so it needs its own process: this one must stay root to
  // change modes and owners between the runs.
  const lignes = [
    `import { verifieEcriture, verifieMagasin } from '../shell/magasin-pret';`,
    `process.setuid(${JOUEUR});`,
    `verifieMagasin('fenetre');`,
    `verifieEcriture('fenetre');`,
  ];
  writeFileSync(script, lignes.join('\n'));
  const verifie = () => spawnSync(process.execPath, ['outils/lance.mjs', script]);
  // A journal that is read-only but the player's own passes: `verifieMagasin` looks for other
  // owners, `verifieEcriture` only at the folder and `LOCK`.
  chmodSync(journal, 0o400);
  expect(verifie().status).toBe(0);
  for (const [ferme, mode] of [
    [verrou, 0o600],
    [store, 0o755],
  ] as const) {
    // One place is closed at a time and then gets its mode back, so each round fails for its own
    // place.
    chmodSync(ferme, 0);
    expect(String(verifie().stderr)).toContain(`chmod -R u+rwX "${dossierJoueur('fenetre')}"`);
    chmodSync(ferme, mode);
  }
  // Still at mode 0o400 and now root's, the journal is both closed and somebody else's, which
  // `fichierEtranger` asks for.
  chownSync(journal, 0, 0);
  const remede = `à root, .*sudo chown -R "\\$USER" "${dossierJoueur('fenetre')}"`;
  expect(String(verifie().stderr)).toMatch(new RegExp(remede));
});

test('a disk that the system has closed is no matter of rights', () => {
  vi.stubEnv('XDG_DATA_HOME', mkdtempSync(join(essai, 'disque-')));
  const store = lieuMagasin('fenetre');
  mkdirSync(store, { recursive: true });
  // The new folder has its owner's write bit, so the refusal isn't put down to rights; 0o500 below
  // takes away just that bit, 0o200.
  expect(() => verifieEcriture('fenetre')).not.toThrow();
  chmodSync(store, 0o500);
  expect(() => verifieEcriture('fenetre')).toThrow('chmod');
});
