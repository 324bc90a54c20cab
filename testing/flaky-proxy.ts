import { once } from 'node:events';
import { connect, createServer, type AddressInfo, type Server, type Socket } from 'node:net';

/** A TCP proxy in front of a backend that simulates disconnects and lost or delayed responses. */
export class FlakyProxy {
  /** The URL that clients use instead of the backend's. */
  readonly url: string;
  private readonly server: Server;
  private readonly sockets = new Set<Socket>();
  private readonly upstreams = new Set<Socket>();
  private state: 'connected' | 'disconnected' | 'dropping responses' | 'vanished' = 'connected';
  private delayMs = 0;

  private constructor(server: Server, port: number) {
    this.server = server;
    this.url = `http://localhost:${(server.address() as AddressInfo).port}`;
    server.on('connection', client => {
      if (this.state === 'disconnected') return void client.destroy();
      this.sockets.add(client.on('error', () => {}));
      if (this.state === 'vanished') return;
      const upstream = connect(port, '127.0.0.1');
      client.pipe(upstream);
      upstream.on('data', data => {
        if (this.state === 'connected') setTimeout(() => client.write(data), this.delayMs);
      });
      this.sockets.add(upstream.on('error', () => {}));
      this.upstreams.add(upstream);
      client.on('close', () => upstream.destroy());
      upstream.on('close', () => this.state === 'vanished' || client.destroy());
    });
  }

  static async to(url: string): Promise<FlakyProxy> {
    const server = createServer().listen(0, '127.0.0.1');
    await once(server, 'listening');
    return new FlakyProxy(server, Number(new URL(url).port));
  }

  disconnect(): void {
    this.state = 'disconnected';
    for (const socket of this.sockets) socket.destroy();
    this.sockets.clear();
  }

  /** Requests still reach the backend, but its responses are dropped. */
  dropResponses(): void {
    this.state = 'dropping responses';
  }

  /** The backend's host is gone without closing its connections. They stay silent even after `restore()`. */
  vanish(): void {
    this.state = 'vanished';
    for (const upstream of this.upstreams) upstream.destroy();
  }

  /** Responses that are still delayed when `disconnect()` is called are lost. */
  delayResponses(delayMs: number): void {
    this.delayMs = delayMs;
  }

  restore(): void {
    this.state = 'connected';
    this.delayMs = 0;
  }

  close(): void {
    this.disconnect();
    this.server.close();
  }
}
