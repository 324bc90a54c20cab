import { fork, type ChildProcess } from 'node:child_process';
import { mkdtemp, rm } from 'node:fs/promises';
import { createServer, type AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { callAdminEndpoint } from '#backend/cli/admin-endpoint';

/** The real backend with the demo shop, in a process and a data folder of its own. */
export class BackendProcess {
  readonly address: string;
  private readonly backend: ChildProcess;
  private readonly dataFolder: string;

  private constructor(address: string, backend: ChildProcess, dataFolder: string) {
    this.address = address;
    this.backend = backend;
    this.dataFolder = dataFolder;
  }

  static async open(settings: NodeJS.ProcessEnv = {}): Promise<BackendProcess> {
    const dataFolder = await mkdtemp(join(tmpdir(), 'velmora-shop-'));
    const own = { PORT: String(await freePort()), DATA_DIR: dataFolder, DATABASE_URL: '', DEMO_SHOP: 'yes' };
    const backend = fork('testing/run-backend.ts', {
      env: { ...process.env, ...own, ...settings },
      execArgv: [],
      silent: true,
    });
    return new BackendProcess(await addressOf(backend), backend, dataFolder);
  }

  /** The one-time code that was last sent to this phone. */
  async codeFor(phoneNo: string): Promise<string> {
    const answer = await fetch(`${this.address}/outbox`, { headers: { Accept: 'application/json' } });
    const sent = (await answer.json()) as { to: string; text: string }[];
    const code = sent.find(({ to }) => to === phoneNo)?.text.match(/\d{6}/)?.[0];
    if (!code) throw new Error(`No code was sent to ${phoneNo}`);
    return code;
  }

  /** Writes a record as whoever runs the shop's machine does: nobody's rights are asked for. */
  async put(path: string, data: object): Promise<void> {
    await callAdminEndpoint(this.dataFolder, { action: 'put', path, data });
  }

  /** The records of a collection as they are stored, by their ids. */
  list<T>(collection: string): Promise<Record<string, T>> {
    return callAdminEndpoint(this.dataFolder, { action: 'list', path: collection }) as Promise<
      Record<string, T>
    >;
  }

  async close(): Promise<void> {
    const closed = new Promise(done => this.backend.once('close', done));
    this.backend.kill();
    await closed;
    await rm(this.dataFolder, { recursive: true, force: true });
  }
}

function addressOf(backend: ChildProcess): Promise<string> {
  let said = '';
  return new Promise((found, failed) => {
    for (const stream of [backend.stdout, backend.stderr])
      stream?.on('data', (text: Buffer) => {
        said += text;
        const address = /http:\/\/localhost:\d+/.exec(said)?.[0];
        if (address) found(address);
      });
    backend.once('close', () => failed(new Error(`The backend did not start:\n${said}`)));
  });
}

function freePort(): Promise<number> {
  return new Promise((found, failed) => {
    const probe = createServer().on('error', failed);
    probe.listen(0, '127.0.0.1', () => {
      const { port } = probe.address() as AddressInfo;
      probe.close(() => found(port));
    });
  });
}
