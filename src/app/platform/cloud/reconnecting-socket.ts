import { TRY_AGAIN_LATER } from '#domain/cloud/protocol';
import { readDeviceToken } from './session-store.ts';

const MIN_RETRY_DELAY_MS = 250;
const MAX_RETRY_DELAY_MS = 15_000;
/** After this many failures in a row, the next attempt can be later than a request waits for a connection. */
const MANY_FAILURES = 5;
const PING_INTERVAL_MS = 25_000;
/** Long enough for the largest document on a slow network, since the ping response queues behind it. */
const PING_TIMEOUT_MS = 20_000;
/** The id of every heartbeat ping. */
export const PING_ID = 0;
const PING_MESSAGE = JSON.stringify({ id: PING_ID, do: 'ping' });

interface SocketEvents {
  opened(): void;
  closed(): void;
  message(text: string): void;
}

/**
 * A WebSocket that reconnects automatically, with exponential backoff. After a network loss a socket can look open
 * for minutes, so an idle connection is checked with a heartbeat ping.
 */
export class ReconnectingSocket {
  private readonly url: string;
  private readonly events: SocketEvents;
  private socket: WebSocket | undefined;
  private failures = 0;
  private isAwaitingResponse = false;
  private retryTimer: ReturnType<typeof setTimeout> | undefined;
  private pingTimer: ReturnType<typeof setTimeout> | undefined;
  private timeoutTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(url: string, events: SocketEvents) {
    this.url = url;
    this.events = events;
    globalThis.addEventListener('online', this.handleOnline);
    globalThis.addEventListener('offline', this.scheduleReconnect); // faster than waiting for the heartbeat
    document.addEventListener('visibilitychange', this.handleVisibilityChange);
    this.connect();
  }

  get isOpen(): boolean {
    return this.socket?.readyState === WebSocket.OPEN;
  }

  send(text: string): void {
    this.socket?.send(text);
    if (!this.isAwaitingResponse) this.schedulePing(PING_INTERVAL_MS / 5);
    this.isAwaitingResponse = true;
  }

  ping(): void {
    this.sendPing(PING_TIMEOUT_MS);
  }

  close(): void {
    globalThis.removeEventListener('online', this.handleOnline);
    globalThis.removeEventListener('offline', this.scheduleReconnect);
    document.removeEventListener('visibilitychange', this.handleVisibilityChange);
    this.disconnect();
  }

  /** Opens a new connection, replacing the current one if there is any. */
  connect(): void {
    this.disconnect();
    const socket = new WebSocket(this.url, readDeviceToken() ?? []);
    this.socket = socket;
    this.timeoutTimer = setTimeout(this.scheduleReconnect, PING_TIMEOUT_MS / 2);
    socket.onopen = () => {
      this.recordActivity();
      this.events.opened();
    };
    socket.onmessage = ({ data }) => {
      this.recordActivity();
      this.events.message(data as string);
      if (this.socket === socket) this.failures = 0; // unless the message led to `retry`
    };
    socket.onclose = ({ code }) => {
      if (code === TRY_AGAIN_LATER) this.failures = MANY_FAILURES;
      this.scheduleReconnect();
    };
  }

  /** Replaces a connection that cannot be used, after a delay that grows with each failure. */
  retry(): void {
    this.scheduleReconnect();
  }

  /** Restarts the backoff after a long outage. Otherwise a new request could time out before the next attempt. */
  retrySoon(): void {
    if (this.socket || this.failures < MANY_FAILURES) return;
    this.failures = 0;
    this.scheduleReconnect();
  }

  /** Does not wait for the 'close' event, because the closing handshake hangs for a long time on a dead network. */
  private disconnect(): void {
    for (const timer of [this.retryTimer, this.pingTimer, this.timeoutTimer]) clearTimeout(timer);
    const socket = this.socket;
    if (!socket) return;
    this.socket = undefined;
    socket.onopen = socket.onmessage = socket.onclose = null;
    socket.close();
    this.events.closed();
  }

  private readonly scheduleReconnect = (): void => {
    this.disconnect();
    // Add jitter, so that clients do not all reconnect at once after an outage.
    const delayMs =
      Math.min(MIN_RETRY_DELAY_MS * 2 ** this.failures++, MAX_RETRY_DELAY_MS) * (0.5 + Math.random() / 2);
    this.retryTimer = setTimeout(() => this.connect(), delayMs);
  };

  private recordActivity(): void {
    clearTimeout(this.timeoutTimer);
    this.timeoutTimer = undefined;
    this.isAwaitingResponse = false;
    this.schedulePing(PING_INTERVAL_MS);
  }

  private schedulePing(ms: number): void {
    clearTimeout(this.pingTimer);
    this.pingTimer = setTimeout(() => this.sendPing(PING_TIMEOUT_MS), ms);
  }

  private sendPing(ms: number): void {
    this.socket?.send(PING_MESSAGE);
    this.timeoutTimer ??= setTimeout(this.scheduleReconnect, ms);
  }

  /** A socket rarely survives a network change. */
  private readonly handleOnline = (): void => this.connect();

  private readonly handleVisibilityChange = (): void => {
    if (document.visibilityState === 'hidden') return;
    if (this.isOpen) this.sendPing(PING_TIMEOUT_MS / 4);
    else if (!this.socket) this.connect();
  };
}
