import { once } from 'node:events';
import { connect, createServer, type AddressInfo, type Server, type Socket } from 'node:net';

/** The way to a backend, which can be as bad as on a train. */
export class FlakyProxy {
  /** What is behind it seems to be here. */
  readonly address: string;
  private readonly server: Server;
  private readonly lines = new Set<Socket>();
  private state: 'good' | 'cut' | 'losing answers' = 'good';
  private lateness = 0;

  private constructor(server: Server, port: number) {
    this.server = server;
    this.address = `http://localhost:${(server.address() as AddressInfo).port}`;
    server.on('connection', near => {
      if (this.state === 'cut') return void near.destroy();
      const far = connect(port, '127.0.0.1');
      near.pipe(far);
      far.on('data', data => {
        if (this.state === 'good') setTimeout(() => near.write(data), this.lateness);
      });
      for (const line of [near, far]) {
        this.lines.add(line);
        line.on('error', () => {});
        line.on('close', () => [near, far].forEach(end => end.destroy()));
      }
    });
  }

  static async to(address: string): Promise<FlakyProxy> {
    const server = createServer().listen(0, '127.0.0.1');
    await once(server, 'listening');
    return new FlakyProxy(server, Number(new URL(address).port));
  }

  disconnect(): void {
    this.state = 'cut';
    for (const line of this.lines) line.destroy();
    this.lines.clear();
  }

  /** Requests still arrive, but nobody hears what became of them. */
  loseAnswers(): void {
    this.state = 'losing answers';
  }

  /** By so many milliseconds. Those that are still on their way are lost when the network is cut. */
  delayAnswers(by: number): void {
    this.lateness = by;
  }

  restore(): void {
    this.state = 'good';
    this.lateness = 0;
  }

  close(): void {
    this.disconnect();
    this.server.close();
  }
}
