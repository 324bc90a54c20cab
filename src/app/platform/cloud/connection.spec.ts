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
