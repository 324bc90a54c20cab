import type { Socket } from 'node:net';
import type { WebSocket } from 'ws';

/** From here on a client counts as behind: it takes less than it asks for. */
const mostWaiting = 1024 * 1024;

/** The way to one client. What a slow one has not taken yet stays small, and one that takes nothing is cut off. */
export class ClientSocket {
  private readonly socket: WebSocket;
  private waiting: (() => void)[] = [];

  /** `patience`, in milliseconds, is for a client that takes nothing of what waits for it. */
  constructor(socket: WebSocket, network: Socket, patience: number) {
    this.socket = socket;
    // Partly sent data counts as activity, so that a large answer over a poor network is no reason.
    network.setTimeout(patience);
    // Not as the callback of setTimeout, which would be used up by the first quiet spell.
    network.on('timeout', () => network.writableLength > 0 && socket.terminate());
    socket.on('close', () => this.goOn());
  }

  get isBackpressured(): boolean {
    return this.socket.bufferedAmount > mostWaiting;
  }

  send(text: string | Buffer, options: { compress?: boolean } = {}): void {
    if (this.socket.readyState !== this.socket.OPEN) return;
    this.socket.send(text, { binary: false, ...options }, () => {
      if (this.socket.bufferedAmount < mostWaiting / 4) this.goOn();
    });
  }

  end(): void {
    this.socket.terminate();
  }

  /** Resolves at once for a client that keeps up, and also when the line is closed. */
  async drained(): Promise<void> {
    if (this.isBackpressured) await new Promise<void>(go => this.waiting.push(go));
  }

  private goOn(): void {
    for (const go of this.waiting.splice(0)) go();
  }
}
