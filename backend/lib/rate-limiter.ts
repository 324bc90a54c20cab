/** So many times within a span of milliseconds, for each key by itself. Kept in memory: a limit may forget. */
export class RateLimiter {
  private readonly times: number;
  private readonly span: number;
  private readonly windows = new Map<string, { ends: number; left: number }>();

  constructor(times: number, span: number) {
    this.times = times;
    this.span = span;
  }

  /** False when the key has had its share. */
  tryConsume(key: string): boolean {
    const now = Date.now();
    // All last equally long and stand in the order of their beginning, so the ended ones come first.
    for (const [old, { ends }] of this.windows) {
      if (ends > now) break;
      this.windows.delete(old);
    }
    const window = this.windows.get(key) ?? { ends: now + this.span, left: this.times };
    this.windows.set(key, window);
    window.left--;
    return window.left >= 0;
  }
}

export const minutes = (count: number) => count * 60_000;
