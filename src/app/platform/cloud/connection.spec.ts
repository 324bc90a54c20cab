import { TestBed } from '@angular/core/testing';
import { Connection } from './connection.ts';

/** As on a phone without a network: it closes before it was ever open. */
class DeadSocket {
  onclose: (() => void) | undefined;
  readyState = 0;

  constructor() {
    setTimeout(() => this.onclose?.(), 50);
  }

  close(): void {}
}

class DeafSocket {
  static readonly OPEN = 1;
  onopen: (() => void) | undefined;
  readyState = 1;

  constructor() {
    setTimeout(() => this.onopen?.());
  }

  send(): void {}
  close(): void {}
}

it('tells at once that a call got lost with the network', async () => {
  vi.stubGlobal('WebSocket', DeafSocket);
  try {
    const connection = TestBed.inject(Connection);
    await vi.waitFor(() => expect(connection.isOpen).toBe(true));
    const answer = connection.ask({ do: 'call', name: 'orders-getOrderPaymentDetails', argument: {} });
    dispatchEvent(new Event('offline'));
    await expect(answer).rejects.toMatchObject({ code: 'unavailable' });
  } finally {
    vi.unstubAllGlobals();
  }
});

it('gives a request up after ten seconds, however often it has tried to connect', async () => {
  vi.stubGlobal('WebSocket', DeadSocket);
  vi.useFakeTimers();
  try {
    const refused = vi.fn();
    TestBed.inject(Connection).ask({ do: 'read', path: 'settings/store' }).catch(refused);
    await vi.advanceTimersByTimeAsync(9_900);
    expect(refused).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(200);
    expect(refused).toHaveBeenCalledWith(expect.objectContaining({ code: 'unavailable' }));
  } finally {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  }
});
