/** Fixed-window rate limiter: `limit` calls, or units of weight, per key and window. Counts are per process and reset on restart. */
export class RateLimiter {
  private readonly limit: number;
  private readonly windowMs: number;
  private readonly windows = new Map<string, { endsAt: number; remaining: number }>();

  constructor(limit: number, windowMs: number) {
    this.limit = limit;
    this.windowMs = windowMs;
  }

  /** Counts a call and returns false if the key has exceeded its limit. */
  tryConsume(key: string, weight = 1): boolean {
    const now = performance.now(); // unlike the time of day, it is never set back
    // Windows have equal length and are stored in start order, so the expired ones come first.
    for (const [oldKey, { endsAt }] of this.windows) {
      if (endsAt > now) break;
      this.windows.delete(oldKey);
    }
    const window = this.windows.get(key) ?? { endsAt: now + this.windowMs, remaining: this.limit };
    this.windows.set(key, window);
    window.remaining -= weight;
    return window.remaining >= 0;
  }
}

export const minutes = (count: number) => count * 60_000;
