import { TestBed } from '@angular/core/testing';
import { TRY_AGAIN_LATER } from '#domain/cloud/protocol';
import { Connection } from './connection.ts';
import { Connectivity } from './connectivity.ts';
import { ServerClock } from './server-clock.ts';
import { SessionStore } from './session-store.ts';
import { UnansweredError } from './unanswered-error.ts';

/** Simulates an offline device: the socket closes without ever opening. */
class OfflineSocket {
  onclose: ((event: { code?: number }) => void) | undefined;
  readyState = 0;

  constructor() {
    setTimeout(() => this.onclose?.({}), 50);
  }

  close(): void {}
}

class UnresponsiveSocket {
  static readonly OPEN = 1;
  onopen: (() => void) | undefined;
  readyState = 1;

  constructor() {
    setTimeout(() => this.onopen?.());
  }

  send(): void {}
  close(): void {}
}

it('rejects a pending call as soon as the device goes offline', async () => {
  vi.stubGlobal('WebSocket', UnresponsiveSocket);
  try {
    const connection = TestBed.inject(Connection);
    await vi.waitFor(() => expect(connection.isOpen).toBe(true));
    const response = connection.request({ do: 'call', name: 'payments-startPayment', argument: {} });
    dispatchEvent(new Event('offline'));
    await expect(response).rejects.toBeInstanceOf(UnansweredError);
  } finally {
    vi.unstubAllGlobals();
  }
});

it('times out a request after ten seconds, regardless of reconnect attempts', async () => {
  vi.stubGlobal('WebSocket', OfflineSocket);
  vi.useFakeTimers();
  try {
    const onError = vi.fn();
    TestBed.inject(Connection).request({ do: 'read', path: 'settings/store' }).catch(onError);
    await vi.advanceTimersByTimeAsync(9_900);
    expect(onError).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(200);
    expect(onError).toHaveBeenCalledWith(expect.objectContaining({ code: 'unavailable' }));
    expect(onError).not.toHaveBeenCalledWith(expect.any(UnansweredError));
  } finally {
    vi.unstubAllGlobals();
  }
});

it('is offline when a request fails because the network accepts a new connection but never answers', async () => {
  const sockets: SilentSocket[] = [];
  class SilentSocket {
    static readonly OPEN = 1;
    onopen: (() => void) | undefined;
    onclose: ((event: { code?: number }) => void) | undefined;
    readyState = 1;

    constructor() {
      sockets.push(this);
    }

    send(): void {}
    close(): void {}
  }
  vi.stubGlobal('WebSocket', SilentSocket);
  vi.useFakeTimers();
  try {
    const connection = TestBed.inject(Connection);
    const { isOffline } = TestBed.inject(Connectivity);
    sockets[0]!.onopen!();
    await vi.waitFor(() => expect(connection.isOpen).toBe(true));
    const failure = connection
      .request({ do: 'write', writeId: 'lost', writes: [] })
      .catch((error: unknown) => [isOffline(), error]);
    sockets[0]!.onclose!({});
    await vi.advanceTimersByTimeAsync(12_000);
    expect(sockets.length).toBeGreaterThan(1);
    expect(await failure).toEqual([true, expect.any(UnansweredError)]);
  } finally {
    vi.unstubAllGlobals();
  }
});

describe('with a server that can be out of reach', () => {
  let isReachable: boolean;
  let sockets: AnsweringSocket[];
  class AnsweringSocket {
    static readonly OPEN = 1;
    onopen: (() => void) | undefined;
    onclose: ((event: { code?: number }) => void) | undefined;
    onmessage: ((event: { data: string }) => void) | undefined;
    readyState = 1;

    constructor() {
      sockets.push(this);
      setTimeout(() => (isReachable ? this.onopen?.() : this.onclose?.({})));
    }

    send(text: string): void {
      const { id } = JSON.parse(text) as { id: number };
      this.onmessage?.({ data: JSON.stringify({ id, ok: 'sent' }) });
    }
    close(): void {}
  }

  beforeEach(() => {
    sockets = [];
    vi.stubGlobal('WebSocket', AnsweringSocket);
    vi.spyOn(Math, 'random').mockReturnValue(1); // the longest delays
    vi.useFakeTimers();
  });

  afterEach(() => {
    vi.restoreAllMocks();
    vi.unstubAllGlobals();
  });

  async function requestAtOnce(connection: Connection) {
    const onResult = vi.fn();
    void connection.request({ do: 'read', path: 'settings/store' }).then(onResult);
    await vi.advanceTimersByTimeAsync(1_000);
    expect(onResult).toHaveBeenCalledWith('sent');
  }

  it('sends a new request soon after a long outage, and not only at the next scheduled attempt', async () => {
    isReachable = false;
    const connection = TestBed.inject(Connection);
    await vi.advanceTimersByTimeAsync(16_000); // the next attempt is 15 seconds away
    isReachable = true;
    await requestAtOnce(connection);
  });

  it('leaves its place on a crowded server to others until there is a request', async () => {
    isReachable = true;
    const connection = TestBed.inject(Connection);
    await vi.advanceTimersByTimeAsync(100);
    sockets[0]!.onclose!({ code: TRY_AGAIN_LATER });
    await vi.advanceTimersByTimeAsync(4_000);
    expect(sockets).toHaveLength(1);
    await requestAtOnce(connection);
  });
});

/** Answers every request, but can resume a session only on the third connection. */
class RecoveringSocket {
  static readonly OPEN = 1;
  static connections = 0;
  onopen: (() => void) | undefined;
  onmessage: ((event: { data: string }) => void) | undefined;
  readyState = 1;
  private readonly canResume = ++RecoveringSocket.connections === 3;

  constructor() {
    setTimeout(() => this.onopen?.());
  }

  send(text: string): void {
    const request = JSON.parse(text) as { id: number; do: string };
    const isRefused = request.do === 'resume' && !this.canResume;
    const outcome = isRefused
      ? { error: 'internal', message: '' }
      : { ok: this.canResume ? 'user' : 'guest' };
    setTimeout(() => this.onmessage?.({ data: JSON.stringify({ id: request.id, ...outcome }) }));
  }

  close(): void {}
}

it('sends no request as a guest when the server cannot check the session', async () => {
  vi.stubGlobal('WebSocket', RecoveringSocket);
  try {
    const signedIn = { uid: 'asha', displayName: '', email: '', session: 'asha.secret' };
    TestBed.overrideProvider(SessionStore, { useValue: { read: async () => signedIn } });
    const response = TestBed.inject(Connection).request({ do: 'read', path: 'users/asha' });
    expect(await response).toBe('user');
    expect(RecoveringSocket.connections).toBe(3);
  } finally {
    vi.unstubAllGlobals();
  }
});

it.each([
  ['a guest', undefined],
  ['a user', { uid: 'asha', displayName: '', email: '', session: 'asha.secret' }],
])('learns the time of the server when %s connects', async (_, signedIn) => {
  const serverTime = Date.now() - 5 * 60 * 60_000;
  class PunctualSocket {
    static readonly OPEN = 1;
    onopen: (() => void) | undefined;
    onmessage: ((event: { data: string }) => void) | undefined;
    readyState = 1;

    constructor() {
      setTimeout(() => this.onopen?.());
    }

    send(text: string): void {
      const { id, do: kind } = JSON.parse(text) as { id: number; do: string };
      const ok = kind === 'ping' ? serverTime : signedIn;
      setTimeout(() => this.onmessage?.({ data: JSON.stringify({ id, ok }) }));
    }
    close(): void {}
  }
  vi.stubGlobal('WebSocket', PunctualSocket);
  try {
    TestBed.overrideProvider(SessionStore, { useValue: { read: async () => signedIn } });
    TestBed.inject(Connection);
    const clock = TestBed.inject(ServerClock);
    await vi.waitFor(() => expect(clock.now().getTime() - serverTime).toBeLessThan(60_000));
  } finally {
    vi.unstubAllGlobals();
  }
});
