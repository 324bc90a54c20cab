import { chownSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { ToolError } from './bootstrap.mjs';
import { freePort } from './free-port.mjs';
import { run, start } from './run.mjs';

/** Runs `task` with the URL of a temporary PostgreSQL server on a free local port. */
export async function withPostgres(binDir, task, { fsync = 'off' } = {}) {
  const user = await postgresUser();
  const data = mkdtempSync(join(tmpdir(), 'velmora-postgres-'));
  const spawnOptions = { cwd: data, ...user };
  if (spawnOptions.uid) chownSync(data, spawnOptions.uid, spawnOptions.gid);
  try {
    const options = ['--encoding=UTF8', '--lc-collate=C', '--lc-ctype=C.UTF-8', '--auth=trust', '--no-sync'];
    const init = await run(join(binDir, 'initdb'), ['-D', data, '-U', 'postgres', ...options], spawnOptions);
    if (!init.ok) throw new ToolError(`initdb failed:\n${init.output}`);
    return await withServer(binDir, data, spawnOptions, fsync, task);
  } finally {
    rmSync(data, { recursive: true, force: true });
  }
}

async function withServer(binDir, data, spawnOptions, fsync, task) {
  const port = await freePort();
  const settings = {
    listen_addresses: '127.0.0.1',
    unix_socket_directories: '',
    max_connections: 300,
    fsync,
  };
  const args = Object.entries(settings).flatMap(([name, value]) => ['-c', `${name}=${value}`]);
  const server = start(join(binDir, 'postgres'), ['-D', data, '-p', port, ...args], {
    ...spawnOptions,
    stdio: ['ignore', 'ignore', 'pipe'],
  });
  const ended = new Promise(resolve => server.on('close', resolve));
  try {
    await waitUntilReady(server);
    return await task(`postgres://postgres@127.0.0.1:${port}/postgres`);
  } finally {
    server.kill('SIGINT');
    await ended;
  }
}

/** PostgreSQL refuses to run as root. */
async function postgresUser() {
  if (process.getuid?.() !== 0) return {};
  const id = async option => Number((await run('id', [option, 'postgres'])).output);
  return { uid: await id('-u'), gid: await id('-g') };
}

function waitUntilReady(server) {
  let output = '';
  return new Promise((resolve, reject) => {
    server.stderr.on('data', text => {
      output += text;
      if (output.includes('ready to accept connections')) resolve();
    });
    server.on('error', reject);
    server.on('close', () => reject(new ToolError(`PostgreSQL did not start:\n${output}`)));
  });
}
