// Only root can give a file away, so only root can try what happens to the player after a start as root.
import { spawnSync } from 'node:child_process';
import { chownSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { dossierJoueur } from './dossier-joueur';
import { lieuMagasin } from './parties-gardees';

const essai = mkdtempSync(join(tmpdir(), 'crivane-'));
afterAll(() => rmSync(essai, { recursive: true }));

const JOUEUR = 1234;

test.runIf(process.getuid?.() === 0)('files that root has left in the store are named', () => {
  vi.stubEnv('XDG_DATA_HOME', essai);
  const store = lieuMagasin('fenetre');
  mkdirSync(store, { recursive: true });
  const journal = join(store, '000003.log');
  writeFileSync(journal, '', { mode: 0o600 });
  spawnSync('chown', ['-R', String(JOUEUR), essai]);

  const script = '.cache/essai-magasin.ts';
  const lignes = [
    `import { verifieMagasin } from '../shell/magasin-pret';`,
    `process.setuid(${JOUEUR});`,
    `verifieMagasin('fenetre');`,
  ];
  writeFileSync(script, lignes.join('\n'));
  const verifie = () => spawnSync(process.execPath, ['outils/lance.mjs', script]);
  expect(verifie().status).toBe(0);
  chownSync(journal, 0, 0);
  const remede = `à root, .*sudo chown -R "\\$USER" "${dossierJoueur('fenetre')}"`;
  expect(String(verifie().stderr)).toMatch(new RegExp(remede));
});
