import { TestBed } from '@angular/core/testing';
import { Connection } from './connection.ts';

/** Simulates an offline device: the socket closes without ever opening. */
class OfflineSocket {
  onclose: (() => void) | undefined;
  readyState = 0;

  constructor() {
    setTimeout(() => this.onclose?.(), 50);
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
    const response = connection.request({ do: 'call', name: 'orders-getOrderPaymentDetails', argument: {} });
    dispatchEvent(new Event('offline'));
    await expect(response).rejects.toMatchObject({ code: 'unavailable' });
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
  } finally {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  }
});
