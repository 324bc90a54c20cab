import { once } from 'node:events';
import { connect, createServer, type AddressInfo, type Server, type Socket } from 'node:net';

/** A TCP proxy in front of a backend that simulates disconnects and lost or delayed responses. */
export class FlakyProxy {
  /** The URL that clients use instead of the backend's. */
  readonly url: string;
  private readonly server: Server;
  private readonly sockets = new Set<Socket>();
  private state: 'connected' | 'disconnected' | 'dropping responses' = 'connected';
  private delayMs = 0;

  private constructor(server: Server, port: number) {
    this.server = server;
    this.url = `http://localhost:${(server.address() as AddressInfo).port}`;
    server.on('connection', client => {
      if (this.state === 'disconnected') return void client.destroy();
      const upstream = connect(port, '127.0.0.1');
      client.pipe(upstream);
      upstream.on('data', data => {
        if (this.state === 'connected') setTimeout(() => client.write(data), this.delayMs);
      });
      for (const socket of [client, upstream]) {
        this.sockets.add(socket);
        socket.on('error', () => {});
        socket.on('close', () => [client, upstream].forEach(side => side.destroy()));
      }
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
