import { WebSocket } from 'ws';
import '#app/platform/icons';
import '#testing/wait-limit';

// jsdom has no layout and therefore neither observer. Pages only need them to exist.
class NoopObserver {
  observe(): void {}
  unobserve(): void {}
  disconnect(): void {}
}
Object.assign(globalThis, { ResizeObserver: NoopObserver, IntersectionObserver: NoopObserver });

// It has no media queries either. None matches, as on a phone.
const matchMedia = (media: string) => ({ media, matches: false, addListener() {}, removeListener() {} });
Object.assign(globalThis, { matchMedia });

// jsdom's WebSocket conflicts with Node's Event class, so use `ws`. Like a browser's, it must not throw on an
// error event without a listener.
class QuietWebSocket extends WebSocket {
  constructor(url: string) {
    super(url);
    this.on('error', () => {});
  }
}
Object.assign(globalThis, { WebSocket: QuietWebSocket });

// jsdom requests a frame with the global `setTimeout`. If a test has faked that, jsdom waits for this frame for ever, and
// the later test files of the same worker never render.
const { setTimeout: startTimer, clearTimeout: stopTimer } = globalThis;
Object.assign(globalThis, {
  requestAnimationFrame: (callback: FrameRequestCallback) =>
    startTimer(() => callback(performance.now()), 1000 / 60),
  cancelAnimationFrame: stopTimer,
});
// Ionic can request a frame after the last test, when Vitest has removed the functions of jsdom from `globalThis`. This one stays.
Object.assign(Object.getPrototypeOf(globalThis), { requestAnimationFrame: () => 0 });

// Test files of one worker share their localStorage, so every test starts by clearing it.
beforeEach(() => localStorage.clear());
// A test that fails after faking the clock must not affect the next one.
afterEach(() => void vi.useRealTimers());

// Generous timeouts: the machine may be busy, and some tests start a backend.
vi.setConfig({ testTimeout: 180_000, hookTimeout: 180_000 });

// jsdom does not scroll either.
Element.prototype.scrollIntoView = () => {};
Element.prototype.scrollTo = () => {};
