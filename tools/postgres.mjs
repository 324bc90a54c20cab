import { chownSync, mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Failure } from './bootstrap.mjs';
import { run, start } from './run.mjs';

/** A PostgreSQL server of our own, on a free port of this machine, that is gone after the work. */
export async function withPostgres(programs, work) {
  const person = await owner();
  const data = mkdtempSync(join(tmpdir(), 'velmora-postgres-'));
  const as = { cwd: data, ...person };
  if (as.uid) chownSync(data, as.uid, as.gid);
  try {
    const options = ['--encoding=UTF8', '--lc-collate=C', '--lc-ctype=C.UTF-8', '--auth=trust', '--no-sync'];
    const made = await run(join(programs, 'initdb'), ['-D', data, '-U', 'postgres', ...options], as);
    if (!made.ok) throw new Failure(`initdb failed:\n${made.output}`);
    return await served(programs, data, as, work);
  } finally {
    rmSync(data, { recursive: true, force: true });
  }
}

async function served(programs, data, as, work) {
  const port = await freePort();
  const settings = {
    listen_addresses: '127.0.0.1',
    unix_socket_directories: '',
    max_connections: 300,
    fsync: 'off',
  };
  const args = Object.entries(settings).flatMap(([name, value]) => ['-c', `${name}=${value}`]);
  const server = start(join(programs, 'postgres'), ['-D', data, '-p', port, ...args], {
    ...as,
    stdio: ['ignore', 'ignore', 'pipe'],
  });
  const ended = new Promise(done => server.on('close', done));
  try {
    await accepting(server);
    return await work(`postgres://postgres@127.0.0.1:${port}/postgres`);
  } finally {
    server.kill('SIGINT');
    await ended;
  }
}

/** PostgreSQL refuses to run as root. */
async function owner() {
  if (process.getuid?.() !== 0) return {};
  const id = async option => Number((await run('id', [option, 'postgres'])).output);
  return { uid: await id('-u'), gid: await id('-g') };
}

function accepting(server) {
  let said = '';
  return new Promise((done, failed) => {
    server.stderr.on('data', text => {
      said += text;
      if (said.includes('ready to accept connections')) done();
    });
    server.on('error', failed);
    server.on('close', () => failed(new Failure(`PostgreSQL did not start:\n${said}`)));
  });
}

function freePort() {
  return new Promise((done, failed) => {
    const probe = createServer().on('error', failed);
    probe.listen(0, '127.0.0.1', () => {
      const { port } = probe.address();
      probe.close(() => done(port));
    });
  });
}
