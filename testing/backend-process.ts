import { fork, type ChildProcess } from 'node:child_process';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { callAdminEndpoint } from '#backend/cli/admin-client';
import { freePort } from '../tools/free-port.mjs';

/** Runs the real backend with demo data in a child process with a temporary data directory. */
export class BackendProcess {
  readonly url: string;
  private readonly child: ChildProcess;
  private readonly dataFolder: string;

  private constructor(url: string, child: ChildProcess, dataFolder: string) {
    this.url = url;
    this.child = child;
    this.dataFolder = dataFolder;
  }

  static async open(env: NodeJS.ProcessEnv = {}, script = 'testing/run-backend.ts'): Promise<BackendProcess> {
    const dataFolder = await mkdtemp(join(tmpdir(), 'velmora-shop-'));
    const defaults = {
      PORT: String(await freePort()),
      DATA_DIR: dataFolder,
      DATABASE_URL: '',
      DEMO_SHOP: 'yes',
    };
    const child = fork(script, {
      env: { ...process.env, ...defaults, ...env },
      execArgv: [],
      silent: true,
    });
    return new BackendProcess(await waitForUrl(child), child, dataFolder);
  }

  get processId(): number {
    return this.child.pid!;
  }

  /** Returns the OTP most recently sent to this phone number. */
  async lastOtp(phoneNo: string): Promise<string> {
    const response = await fetch(`${this.url}/outbox`, { headers: { Accept: 'application/json' } });
    const sent = (await response.json()) as { to: string; text: string }[];
    const code = sent.find(({ to }) => to === phoneNo)?.text.match(/\d{6}/)?.[0];
    if (!code) throw new Error(`No code was sent to ${phoneNo}`);
    return code;
  }

  /** Writes a document through the admin endpoint, bypassing the access rules. */
  async put(path: string, data: object): Promise<void> {
    await callAdminEndpoint(this.dataFolder, { action: 'put', path, data });
  }

  /** Changes fields of a stored document, bypassing the access rules. */
  async change(path: string, fields: object): Promise<void> {
    const slash = path.lastIndexOf('/');
    const stored = (await this.list<object>(path.slice(0, slash)))[path.slice(slash + 1)];
    await this.put(path, { ...stored, ...fields });
  }

  async delete(path: string): Promise<void> {
    await callAdminEndpoint(this.dataFolder, { action: 'delete', path });
  }

  /** Returns the stored documents of a collection, keyed by id. */
  list<T>(collection: string): Promise<Record<string, T>> {
    return callAdminEndpoint(this.dataFolder, { action: 'list', path: collection }) as Promise<
      Record<string, T>
    >;
  }

  /** Sets the clock, which then runs on. Needs the script `testing/run-movable-clock.ts`. */
  setClock(now: Date): void {
    this.child.send(now.getTime());
  }

  /** Stops the process. SIGKILL simulates a crash. */
  async close(signal: NodeJS.Signals = 'SIGTERM'): Promise<void> {
    if (this.child.killed) return;
    const closed = new Promise(resolve => this.child.once('close', resolve));
    this.child.kill(signal);
    await closed;
    await rm(this.dataFolder, { recursive: true, force: true });
  }
}

export function waitForUrl(child: ChildProcess): Promise<string> {
  let output = '';
  return new Promise((resolve, reject) => {
    for (const stream of [child.stdout, child.stderr])
      stream?.on('data', (text: Buffer) => {
        output += text.toString();
        const url = /http:\/\/localhost:\d+/.exec(output)?.[0];
        if (url) resolve(url);
      });
    child.once('close', () => reject(new Error(`The backend did not start:\n${output}`)));
  });
}
