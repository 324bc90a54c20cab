const shortestPause = 250;
const longestPause = 15_000;
const quietTime = 25_000;
/** Long enough for the largest document over a poor network: the answer to a ping waits behind it. */
const patience = 20_000;
const ping = JSON.stringify({ id: 0, do: 'ping' });

export interface SocketEvents {
  opened(): void;
  closed(): void;
  heard(text: string): void;
}

/**
 * One WebSocket that comes back by itself, for as long as the app runs. A phone that lost its network may see an
 * open socket for minutes, so silence is questioned.
 */
export class ReconnectingSocket {
  private readonly address: string;
  private readonly events: SocketEvents;
  private socket: WebSocket | undefined;
  private failures = 0;
  private expecting = false;
  private nextTry: ReturnType<typeof setTimeout> | undefined;
  private quiet: ReturnType<typeof setTimeout> | undefined;
  private deadline: ReturnType<typeof setTimeout> | undefined;

  constructor(address: string, events: SocketEvents) {
    this.address = address;
    this.events = events;
    globalThis.addEventListener('online', this.changeNetwork);
    globalThis.addEventListener('offline', this.tryLater); // sooner than its silence would tell
    document.addEventListener('visibilitychange', this.comeBack);
    this.connect();
  }

  get isOpen(): boolean {
    return this.socket?.readyState === WebSocket.OPEN;
  }

  send(text: string): void {
    this.socket?.send(text);
    if (!this.expecting) this.questionAfter(quietTime / 5);
    this.expecting = true;
  }

  end(): void {
    globalThis.removeEventListener('online', this.changeNetwork);
    globalThis.removeEventListener('offline', this.tryLater);
    document.removeEventListener('visibilitychange', this.comeBack);
    this.leave();
  }

  /** Also to leave the connection that there is for a new one. */
  connect(): void {
    this.leave();
    const socket = new WebSocket(this.address);
    this.socket = socket;
    this.deadline = setTimeout(this.tryLater, patience / 2);
    socket.onopen = () => {
      this.hear();
      this.events.opened();
    };
    socket.onmessage = ({ data }) => {
      this.failures = 0;
      this.hear();
      this.events.heard(data as string);
    };
    socket.onclose = this.tryLater;
  }

  /** The browser goes on saying goodbye over a dead network for long, so nobody waits for its 'close'. */
  private leave(): void {
    for (const timer of [this.nextTry, this.quiet, this.deadline]) clearTimeout(timer);
    const socket = this.socket;
    if (!socket) return;
    this.socket = undefined;
    socket.onopen = socket.onmessage = socket.onclose = null;
    socket.close();
    this.events.closed();
  }

  private readonly tryLater = (): void => {
    this.leave();
    // By chance a little sooner or later, else every phone returns in the same moment after an interruption.
    const pause = Math.min(shortestPause * 2 ** this.failures++, longestPause) * (0.5 + Math.random() / 2);
    this.nextTry = setTimeout(() => this.connect(), pause);
  };

  private hear(): void {
    clearTimeout(this.deadline);
    this.deadline = undefined;
    this.expecting = false;
    this.questionAfter(quietTime);
  }

  private questionAfter(time: number): void {
    clearTimeout(this.quiet);
    this.quiet = setTimeout(() => this.question(patience), time);
  }

  private question(time: number): void {
    this.socket?.send(ping);
    this.deadline ??= setTimeout(this.tryLater, time);
  }

  /** What was open before a change of network seldom works after it. */
  private readonly changeNetwork = (): void => this.connect();

  private readonly comeBack = (): void => {
    if (document.visibilityState === 'hidden') return;
    if (this.isOpen) this.question(patience / 4);
    else if (!this.socket) this.connect();
  };
}
