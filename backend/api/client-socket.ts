import type { Socket } from 'node:net';
import type { WebSocket } from 'ws';

/** With more unsent data than this, the client is reading too slowly and the socket is backpressured. */
const MAX_BUFFERED_BYTES = 256 * 1024;

/** A client's WebSocket with backpressure. Terminates the connection if the client stops reading. */
export class ClientSocket {
  private readonly socket: WebSocket;
  private drainWaiters: (() => void)[] = [];

  /** `sendTimeoutMs`: how long the client may leave pending data unread before it is disconnected. */
  constructor(socket: WebSocket, tcpSocket: Socket, sendTimeoutMs: number) {
    this.socket = socket;
    // A partial write counts as activity, so a large response on a slow network does not time out.
    tcpSocket.setTimeout(sendTimeoutMs);
    // A callback passed to setTimeout would fire only once, at the first idle period.
    tcpSocket.on('timeout', () => tcpSocket.writableLength > 0 && socket.terminate());
    socket.on('close', () => this.notifyDrained());
  }

  get isBackpressured(): boolean {
    return this.socket.bufferedAmount > MAX_BUFFERED_BYTES;
  }

  send(text: string | Buffer, options: { compress?: boolean } = {}): void {
    if (this.socket.readyState !== this.socket.OPEN) return;
    this.socket.send(text, { binary: false, ...options }, () => {
      if (this.socket.bufferedAmount < MAX_BUFFERED_BYTES / 4) this.notifyDrained();
    });
  }

  /** Bytes that the client has not read yet. */
  get bufferedBytes(): number {
    return this.socket.bufferedAmount;
  }

  close(code: number, reason: string): void {
    // A paused socket would not notice that the client agrees.
    this.socket.resume();
    this.socket.close(code, reason);
  }

  terminate(): void {
    this.socket.terminate();
  }

  /** Resolves when the backpressure ends or the socket closes; immediately if there is no backpressure. */
  async drained(): Promise<void> {
    if (this.isBackpressured) await new Promise<void>(resolve => this.drainWaiters.push(resolve));
  }

  private notifyDrained(): void {
    for (const resolve of this.drainWaiters.splice(0)) resolve();
  }
}
