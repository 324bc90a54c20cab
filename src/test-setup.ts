import { WebSocket } from 'ws';
import '#app/platform/icons';

// jsdom lays nothing out, so it has neither of these; screens only need them to exist.
class NeverObserves {
  observe(): void {}
  unobserve(): void {}
  disconnect(): void {}
}
Object.assign(globalThis, { ResizeObserver: NeverObserves, IntersectionObserver: NeverObserves });

// Its own WebSocket mixes up its events with Node's. A browser's says nothing of an error that nobody listens to.
class QuietWebSocket extends WebSocket {
  constructor(address: string) {
    super(address);
    this.on('error', () => {});
  }
}
Object.assign(globalThis, { WebSocket: QuietWebSocket });

// Time enough on a busy machine; some tests start a whole backend.
vi.setConfig({ testTimeout: 20_000, hookTimeout: 60_000 });
