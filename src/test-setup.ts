import './app/platform/icons.ts';

// jsdom lays nothing out, so it has neither of these; screens only need them to exist.
class NeverObserves {
  observe(): void {}
  unobserve(): void {}
  disconnect(): void {}
}
Object.assign(globalThis, { ResizeObserver: NeverObserves, IntersectionObserver: NeverObserves });
