import { spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { freePort } from '../tools/free-port.mjs';
import { copyDataFolder } from './engine/testing/database-template.ts';

it('exits when the start fails after the port was opened', async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'shop-test-'));
  onTestFinished(() => rmSync(dataDir, { recursive: true }));
  await copyDataFolder(dataDir);
  mkdirSync(join(dataDir, 'back-office.json')); // Like a full disk, this prevents the server from writing the file.
  const { status, stderr } = spawnSync(process.execPath, [join(import.meta.dirname, 'main.ts')], {
    env: { ...process.env, DATA_DIR: dataDir, DATABASE_URL: '', PORT: String(await freePort()) },
    encoding: 'utf8',
    timeout: 40_000,
  });
  expect({ status, stderr }).toEqual({ status: 1, stderr: expect.stringContaining('back-office.json') });
});
