import { spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { freePort } from '../tools/free-port.mjs';
import { copyDataFolder } from './engine/testing/database-template.ts';

const startWith = (env: NodeJS.ProcessEnv) =>
  spawnSync(process.execPath, [join(import.meta.dirname, 'main.ts')], {
    env: { ...process.env, DATABASE_URL: '', ...env },
    encoding: 'utf8',
    timeout: 40_000,
  });

it('exits with one line that names the misspelled variable', () => {
  const { status, stdout, stderr } = startWith({ TEXT_MESSAGE_URL: 'https://sms.example/send' });
  expect({ status, stdout, lines: stderr.split('\n') }).toEqual({
    status: 1,
    stdout: '',
    lines: [expect.stringContaining('Rename it to TEXT_MESSAGES_URL'), ''],
  });
});

it('exits when the start fails after the port was opened', async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'shop-test-'));
  onTestFinished(() => rmSync(dataDir, { recursive: true }));
  await copyDataFolder(dataDir);
  mkdirSync(join(dataDir, 'back-office.json')); // Like a full disk, this prevents the server from writing the file.
  const { status, stderr } = startWith({ DATA_DIR: dataDir, PORT: String(await freePort()) });
  expect({ status, stderr }).toEqual({ status: 1, stderr: expect.stringContaining('back-office.json') });
});

it('says that a shop has no customers only once it is open', async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'shop-test-'));
  onTestFinished(() => rmSync(dataDir, { recursive: true }));
  await copyDataFolder(dataDir);
  const { status, stdout, stderr } = startWith({ DATA_DIR: dataDir, PUSH_ACCOUNT_FILE: 'missing.json' });
  expect({ status, stdout, stderr }).toEqual({
    status: 1,
    stdout: '',
    stderr: expect.stringContaining('PUSH_ACCOUNT_FILE'),
  });
});
